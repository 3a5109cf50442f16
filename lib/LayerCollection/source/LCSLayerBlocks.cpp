/*
 * Reads and writes a stackup layer in three layouts. The lenient form handles both directions in
 * one function; the short and long stored forms share ReadStackupForm and WriteStackupForm and
 * differ by the SublayerForm passed in. Stored forms keep geometry, materials and Groisse lengths
 * in a sublayer record, with flags, solver settings and roughness kinds beside it. Roughness is
 * therefore read in two steps: ReadSublayer collects the lengths, and ReadRoughness joins them
 * with the kinds once it is known whether roughness is in use. A completed read ends with
 * AttachValues, which gives the new values their owner.
 */
#include <algorithm>

#include "LayerCollection/LCSLayer.h"
#include "LayerCollection/source/LayerBlockForms.h"
#include "plinth/Exchange.h"

namespace {
const wchar_t* const k_SolverItem = L"Sp";
const wchar_t* const k_SolverName = L"Sn";
const wchar_t* const k_SolverText = L"Sv";

void ReadSolverProp_F(const io::CBlock& item, LCSLayer& layer) {
    AString solver, text;
    io::QueryNamedValue_G(item, k_SolverName, solver);
    io::QueryNamedValue_G(item, k_SolverText, text);
    layer.SetSolverPropFromText(solver, text);
}

void WriteSolverProps_F(io::CBlock& block, bool asBlocks, const LCSolverProps& props) {
    for (const auto& [solver, prop] : props.GetAll()) {
        if (!prop) continue;
        AString text;
        prop->Write(text);
        // One record per solver, holding its name and its settings as a single text. Only the long
        // stored form uses blocks for this.
        io::CBlock& item = asBlocks ? block.AddBlock(k_SolverItem) : block.AddFunc(k_SolverItem);
        item.Add(k_SolverName, solver);
        item.Add(k_SolverText, text);
    }
}

// The model to write under the keys of one kind: the given one, or no roughness if it is of another kind.
const RoughnessModel& AsKind_F(const RoughnessModel& model, RoughnessKind kind) {
    // Lets a writer fill the keys of both kinds for a side. A Huray model asked for as Groisse
    // yields the length of no roughness, so its real size does not end up under the wrong key.
    return model.GetKind() == kind ? model : NoRoughnessModel();
}

void WriteRoughnessKind_F(io::CBlock& item, const RoughnessKeys& keys, const RoughnessModel& model) {
    // No roughness is stored as a Groisse model of length 0. If the kind were missing, a reader would take that of the
    // top side.
    const int kind = std::max<int>(model.GetKind(), k_Groisse);
    io::DoDataExchangeEnum(item, false, keys.model, kind, k_RoughnessModelNames);
}

void WriteHuray_F(io::CBlock& item, const RoughnessKeys& keys, const RoughnessModel& model) {
    item.Add(keys.radius, AsKind_F(model, k_Huray).m_Size);
    item.Add(keys.ratio, AsKind_F(model, k_Huray).m_Ratio);
}
}  // namespace

// --- The lenient form

io::ReadError LCSLayer::DoDataExchange(io::CBlock& item, bool read) {
    io::CReadError error;
    error += LCLayer::DoDataExchange(item, read);
    // The result covers only the common data, thickness, elevation and material. The outcome of
    // the later items is dropped, so a record without them is still accepted.
    error += io::DoDataExchange(item, read, L"Th", mThickness);
    error += io::DoDataExchange(item, read, L"LElev", mLowerElevation);
    error += io::DoDataExchange(item, read, L"Mat", mMaterial);
    io::DoDataExchange(item, read, L"FMat", mFillMaterial);
    io::DoDataExchange(item, read, L"Neg", mNegative);
    io::DoDataExchange(item, read, L"Ign", mIgnore);
    io::DoDataExchange(item, read, L"Usp", mUseSolverProps);
    // Solver settings are repeated items under one key, so they do not fit the two-way exchange:
    // writing happens here, and reading in the loop below.
    if (!read) WriteSolverProps_F(item, false, mSolverProps);
    for (const io::CBlock_item& part : item.Items())
        if (read && part.AsFunc() && part.GetItemName().CompareNoCase(k_SolverItem) == 0)
            ReadSolverProp_F(*part.AsFunc(), *this);

    io::DoDataExchange(item, read, L"UseR", mUseRoughness);
    if (read && !mUseRoughness) io::DoDataExchange(item, read, L"BUseR", mUseRoughness);  // a key of older records
    // The top side has to come first in AllRoughnessSides, because the others copy from it what
    // the record lacks.
    for (int side : AllRoughnessSides) {
        const RoughnessKeys& keys = k_RoughnessKeys[side];
        RoughnessModel& model = mRoughness[size_t(side)];
        if (!read) {
            WriteRoughnessKind_F(item, keys, model);
            item.Add(keys.groisse, AsKind_F(model, k_Groisse).m_Size);
            WriteHuray_F(item, keys, model);
            continue;
        }
        // The other sides take from the top what they lack. Older records do not name the kind, which was Groisse.
        const RoughnessModel& top = mRoughness[k_TopSide];
        // A nonzero result means that no kind was read. A record with nothing but a Groisse length
        // of 0.5 for the top makes the top a Groisse model of 0.5, and the other sides then take
        // both kind and length from it.
        if (io::DoDataExchangeEnum(item, read, keys.model, model.m_Kind, k_RoughnessModelNames))
            model.m_Kind = side == k_TopSide && item.FindValue(keys.groisse) ? k_Groisse : top.m_Kind;
        // Has to come before the next line, where the kind decides which key holds the size.
        model.NormalizeKind();
        const wchar_t* size = model.m_Kind == k_Huray ? keys.radius : keys.groisse;
        if (io::DoDataExchange(item, read, size, model.m_Size)) model.m_Size = top.m_Size;
        if (io::DoDataExchange(item, read, keys.ratio, model.m_Ratio)) model.m_Ratio = top.m_Ratio;
    }

    io::DoDataExchange(item, read, L"UseEtch", mUseEtch);
    io::DoDataExchange(item, read, L"Etch", mEtch);
    io::DoDataExchange(item, read, L"IsViaLayer", mIsViaLayer);
    // Despite their keys, these two items hold names of layers.
    io::DoDataExchange(item, read, L"ViaLayerUpperRefLayerId", mViaLayerUpperRef);
    io::DoDataExchange(item, read, L"ViaLayerLowerRefLayerId", mViaLayerLowerRef);
    io::DoDataExchange(item, read, L"IsTSV", mIsTSV);
    io::ExchangeValueVector(item, read, L"OxideThicknesses", mOxideThicknesses);
    io::ExchangeStringVector(item, read, L"OxideMaterials", mOxideMaterials);
    // Waits until the oxides and the names of the via layer are in, since it sets the owner of the
    // former and makes the collection forget references based on old names.
    if (read) AttachValues();
    return error;
}

// --- The two forms of stored collections

io::ReadError LCSLayer::ReadFunctionBlock(io::CBlock& item) {
    // The short form keeps the common data in a nested function. Without it nothing is read.
    io::CBlock* layer = item.FindFunc(L"Layer");
    if (!layer) return io::kReadMissing;
    if (const io::ReadError result = LCLayer::ReadFunctionBlock(*layer)) return result;
    // Sides do not take missing roughness from the top in this form; they keep what the layer has.
    return ReadStackupForm(item, k_ShortSublayerForm, false);
}

io::ReadError LCSLayer::ReadBlock(io::CBlock& block, bool update) {
    if (const io::ReadError result = LCLayer::ReadBlock(block, update)) return result;
    // In a fresh read the sides take missing roughness from the top. In an update they keep their
    // present models.
    return ReadStackupForm(block, k_LongSublayerForm, !update);
}

io::ReadError LCSLayer::ReadStackupForm(io::CBlock& item, const SublayerForm& form, bool inherit) {
    // Remembered before the type changes, because the plane still has to be made negative further
    // down.
    const bool isPlane = mType == layer::k_ConductingLayer;
    if (isPlane) SetType(layer::k_SignalLayer);  // sets a fill material, so it comes before the stored one is read
    int sublayers = 0;
    // An entry stays empty if the record has no length for that side, which is not the same as a
    // length of 0.
    RoughnessLengths lengths;
    for (io::CBlock_item& part : item.Items()) {
        io::CBlock* record = form.isLong ? part.AsBlock() : part.AsFunc();
        if (!record) continue;
        if (record->Name().CompareNoCase(k_SolverItem) == 0) ReadSolverProp_F(*record, *this);
        if (record->Name().CompareNoCase(form.item) != 0) continue;
        // A fourth sublayer ends the read with an error. Up to three are accepted, and as they are
        // read into the same members, items of a later one replace those of an earlier one.
        if (++sublayers > 3) return io::DeleteObjectReturner_G();
        ReadSublayer(*record, form, lengths);
    }

    // Older records keep the settings of the planar solver here.
    bool flag = false;
    if (io::DoDataExchange(item, true, L"ModelAsInfGround", flag) == io::kReadOk) {
        SetFmdInfiniteGround(flag);
        // Without this the setting would be stored but its getter would ignore it. The Usp item is
        // read later, so it has the last word where it is present.
        mUseSolverProps |= flag;
    }
    if (io::DoDataExchange(item, true, L"Via", flag) == io::kReadOk) {
        SetFmdViaLayer(flag);
        mUseSolverProps |= flag;
    }
    if (io::QueryNamedValue_G(item, L"IsViaLayer", mIsViaLayer) == io::kReadOk) {
        io::DoDataExchange(item, true, L"ViaLayerUpperRefLayerId", mViaLayerUpperRef);
        io::DoDataExchange(item, true, L"ViaLayerLowerRefLayerId", mViaLayerLowerRef);
    }
    // The short form writes these items for other layers as well, but only a via layer takes them.
    if (mIsViaLayer) {
        io::DoDataExchange(item, true, L"IsTSV", mIsTSV);
        io::ExchangeValueVector(item, true, L"OxideThicknesses", mOxideThicknesses);
        io::ExchangeStringVector(item, true, L"OxideMaterials", mOxideMaterials);
    }

    io::DoDataExchange(item, true, L"Neg", mNegative);
    // Comes after the Neg item so that a plane ends up negative whatever is stored there. GetType
    // then reports it as a conducting layer again, although mType is now k_SignalLayer.
    if (isPlane && !mIsViaLayer) mNegative = true;
    io::DoDataExchange(item, true, L"Ign", mIgnore);
    io::DoDataExchange(item, true, L"Usp", mUseSolverProps);
    io::DoDataExchange(item, true, L"Etch", mEtch);
    io::DoDataExchange(item, true, L"UseEtch", mUseEtch);
    // Without a UseR item, a length other than 0 on some side means that roughness is in use: 0
    // and 0.5 switch it on, while 0 and 0 leave the flag as it was.
    if (io::DoDataExchange(item, true, L"UseR", mUseRoughness) != io::kReadOk)
        mUseRoughness |= std::ranges::any_of(lengths, [](const auto& length) { return length && *length != Value(); });
    // Needs the final mUseRoughness, which decides what a length of 0 means.
    ReadRoughness(item, lengths, inherit);
    AttachValues();
    return io::kReadOk;
}

void LCSLayer::ReadSublayer(io::CBlock& sublayer, const SublayerForm& form, RoughnessLengths& lengths) {
    io::DoDataExchange(sublayer, true, form.thickness, mThickness);
    io::DoDataExchange(sublayer, true, form.lowerElevation, mLowerElevation);
    io::DoDataExchange(sublayer, true, form.material, mMaterial);
    const bool isDielectric = mType == layer::k_DielectricLayer;
    // Clears the fill first, so a dielectric has one only if the long form stores it. A plane has
    // become a signal layer by now and keeps its default fill until the record gives another.
    if (isDielectric) mFillMaterial = {};
    if (!isDielectric || form.isLong) io::DoDataExchange(sublayer, true, form.fillMaterial, mFillMaterial);
    for (int side : AllRoughnessSides) {
        const RoughnessKeys& keys = k_RoughnessKeys[side];
        Value length = NoRoughnessModel().m_Size;
        // Recorded only when the item was read, so that ReadRoughness can tell a missing length
        // from one of 0.
        if (io::DoDataExchange(sublayer, true, form.isLong ? keys.longGroisse : keys.groisse, length) == io::kReadOk)
            lengths[size_t(side)] = length;
    }
}

void LCSLayer::ReadRoughness(io::CBlock& item, const RoughnessLengths& lengths, bool inherit) {
    // A reference, not a copy: the top side is handled first, so the others see the model just
    // read for it.
    const RoughnessModel& top = mRoughness[k_TopSide];
    const bool namesTopModel = item.FindValue(k_RoughnessKeys[k_TopSide].model);
    for (int side : AllRoughnessSides) {
        const RoughnessKeys& keys = k_RoughnessKeys[side];
        const std::optional<Value>& length = lengths[size_t(side)];
        RoughnessModel& model = mRoughness[size_t(side)];
        // With no kind read, an inheriting side copies the top if it has no length, or if the top
        // names its kind and this is another side. Otherwise a length makes a Groisse model,
        // except that 0 with roughness off leaves the model alone. So a lone length of 0.5 on the
        // top gives Groisse 0.5.
        if (io::DoDataExchangeEnum(item, true, keys.model, model.m_Kind, k_RoughnessModelNames)) {
            // Older records name no kind, and neither does the long form while roughness is off. A length then belongs
            // to a Groisse model, but a length of 0 may stand for a model of another kind.
            if (inherit && (!length || (namesTopModel && side != k_TopSide)))
                model = top;
            else if (length && (mUseRoughness || *length != Value()))
                model = RoughnessModel(*length);
            continue;
        }
        model.NormalizeKind();
        // The length of a Groisse model comes from the sublayer, collected earlier. If it is
        // missing, the side takes the size of the top when inheriting, or else keeps its own.
        if (model.m_Kind == k_Groisse) {
            model = RoughnessModel(length.value_or(inherit ? top.m_Size : model.m_Size));
            continue;
        }
        // Huray sizes lie beside the sublayer, so they are read here. A missing one is replaced
        // only when inheriting.
        if (io::DoDataExchange(item, true, keys.radius, model.m_Size) && inherit) model.m_Size = top.m_Size;
        if (io::DoDataExchange(item, true, keys.ratio, model.m_Ratio) && inherit) model.m_Ratio = top.m_Ratio;
    }
}

bool LCSLayer::WriteFunctionBlock(io::CBlock& item) const {
    // The short form nests the common data in a function of its own, where ReadFunctionBlock looks
    // for it; the long form writes it straight into the block.
    LCLayer::WriteFunctionBlock(item.AddFunc(L"Layer"));
    WriteStackupForm(item, k_ShortSublayerForm);
    return true;
}

bool LCSLayer::WriteBlock(io::CBlock& block) const {
    LCLayer::WriteBlock(block);
    WriteStackupForm(block, k_LongSublayerForm);
    return true;
}

void LCSLayer::WriteStackupForm(io::CBlock& item, const SublayerForm& form) const {
    // One sublayer is written, although the reader accepts up to three.
    io::CBlock& sublayer = form.isLong ? item.AddBlock(form.item) : item.AddFunc(form.item);
    sublayer.Add(form.thickness, mThickness);
    sublayer.Add(form.lowerElevation, mLowerElevation);
    for (int side : AllRoughnessSides) {
        const RoughnessKeys& keys = k_RoughnessKeys[side];
        // Written for each side whatever its kind. A Huray side gets the length of no roughness
        // here, so the reader needs the kind to tell it from a smooth one.
        sublayer.Add(form.isLong ? keys.longGroisse : keys.groisse,
                     AsKind_F(mRoughness[size_t(side)], k_Groisse).m_Size);
    }
    sublayer.Add(form.material, mMaterial);
    // Without this item a reader gives metal the default fill material.
    if (!mFillMaterial.empty() || k_ConductorLayerTypes.Contains(mType)) sublayer.Add(form.fillMaterial, mFillMaterial);

    // Flags that are off leave no item. UseR does not go through this helper, because its absence
    // has a meaning of its own.
    auto addIfSet = [&](const wchar_t* key, bool flag) {
        if (flag) item.Add(key, flag);
    };
    addIfSet(L"Neg", mNegative);
    addIfSet(L"Ign", mIgnore);
    addIfSet(L"Usp", mUseSolverProps);
    WriteSolverProps_F(item, form.isLong, mSolverProps);
    if (mEtch != Value()) item.Add(L"Etch", mEtch);
    addIfSet(L"UseEtch", mUseEtch);
    item.Add(L"UseR", mUseRoughness);  // without it a reader takes any length in the sublayer for roughness in use
    // The long form names no kinds while roughness is off, leaving just the lengths in the
    // sublayer. ReadRoughness has its branch for a missing kind for such records.
    if (!form.isLong || mUseRoughness) {
        for (int side : AllRoughnessSides) {
            WriteRoughnessKind_F(item, k_RoughnessKeys[side], mRoughness[size_t(side)]);
            WriteHuray_F(item, k_RoughnessKeys[side], mRoughness[size_t(side)]);
        }
    }
    addIfSet(L"IsViaLayer", mIsViaLayer);
    if (!mViaLayerUpperRef.empty()) item.Add(L"ViaLayerUpperRefLayerId", mViaLayerUpperRef);
    if (!mViaLayerLowerRef.empty()) item.Add(L"ViaLayerLowerRefLayerId", mViaLayerLowerRef);
    // The long form stores oxides for via layers only, which matches the condition under which
    // ReadStackupForm reads them.
    if (!form.isLong || mIsViaLayer) {
        item.Add(L"IsTSV", mIsTSV);
        io::ExchangeValueVector(item, false, L"OxideThicknesses", mOxideThicknesses);
        io::ExchangeStringVector(item, false, L"OxideMaterials", mOxideMaterials);
    }
}
