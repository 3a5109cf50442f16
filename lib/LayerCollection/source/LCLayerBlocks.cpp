/*
 * Converts layers to and from io::CBlock items. DoDataExchange runs one sequence of fields for
 * both directions, while ReadForm and WriteForm share a LayerBlockForm that supplies the keys and,
 * through isLong, tells the full block from the short function item. Type and side are read before
 * the fields that depend on them. With `update` set, ReadForm keeps most members the block does
 * not give; otherwise they get defaults or the read fails.
 */
#include "LayerCollection/LCLayer.h"
#include "LayerCollection/source/LayerBlockForms.h"
#include "math/geometry/Palette.h"
#include "plinth/Exchange.h"
#include "plinth/Report.h"

namespace {
constexpr AssertSource Assert{"lib/LayerCollection/source/LCLayer"};

// A missing keyword counts as an unknown one, and the parser reports it with an assertion.
template <class Enum>
Enum QueryKeyword_F(const io::CBlock& item, const wchar_t* key, Enum (*parse)(const AString&)) {
    AString keyword;
    io::QueryNamedValue_G(item, key, keyword);
    return parse(keyword);
}
}  // namespace

io::ReadError LCLayer::DoDataExchange(io::CBlock& item, bool read) {
    const LayerBlockForm& keys = k_ShortLayerForm;
    io::CReadError error;
    error += io::DoDataExchange(item, read, keys.name, mName);
    error += io::DoDataExchange(item, read, keys.id, mId);

    AString type = read ? AString() : LayerTypeName(mType);
    error += io::DoDataExchange(item, read, keys.type, type);
    if (read) {
        mType = LayerTypeFromKeyword(type);
        // An item without this key leaves mTopBottom as it was, so the layer should start with
        // k_Neither, the value the writer omits.
        if (item.FindValue(keys.side)) mTopBottom = QueryKeyword_F(item, keys.side, TopBottomAssociationFromKeyword);
    } else if (mTopBottom != k_Neither) {
        item.Add(keys.side, TopBottomAssociationName(mTopBottom));
    }

    // Results from here on do not enter `error`, so a failing appearance value does not fail the
    // exchange.
    io::DoDataExchange(item, read, keys.color, mColor);
    io::DoDataExchange(item, read, keys.transparency, mTransparency);
    io::DoDataExchange(item, read, keys.pattern, mPattern);
    io::DoDataExchange(item, read, keys.visFlag, mVisFlag);
    io::DoDataExchange(item, read, keys.locked, mLocked);
    io::DoDataExchange(item, read, keys.drawOverride, mDrawOverride);
    // Only stackup layers show their parts one by one.
    if (read && !k_StackupLayerTypes.Contains(GetType()) && mVisFlag != k_Hidden) mVisFlag = k_Visible;

    if (k_ZoneLayerTypes.Contains(mType)) io::ExchangeIntSet(item, read, L"Zones", mZones);
    ExchangeProdPropText(item, read);
    return error;
}

io::ReadError LCLayer::ReadForm(io::CBlock& item, const LayerBlockForm& form, bool update) {
    // The name is mandatory even for an update; failing here leaves the other members untouched.
    if (const io::ReadError result = io::QueryNamedValue_G(item, form.name, mName)) return result;

    auto read = [&](const wchar_t* key, auto& member, auto missing) {
        if (io::QueryNamedValue_G(item, key, member) != io::kReadOk && !update) member = missing;
    };
    read(form.id, mId, k_NoId);
    const layer::LayerType type = QueryKeyword_F(item, form.type, LayerTypeFromKeyword);
    if (type != layer::k_NoLayerType) mType = type;
    // A short item may omit the side, which then means k_Neither. In the long form a missing side
    // counts as unknown and fails a new layer.
    const bool needsSide = form.isLong || item.FindValue(form.side);
    const TopBottomAssociation side =
        needsSide ? QueryKeyword_F(item, form.side, TopBottomAssociationFromKeyword) : k_Neither;
    if (side != k_UnknownSide) mTopBottom = side;
    // Name and id, and perhaps the type, are already changed here, so this error leaves the layer
    // half read. An update goes on with its old type or side instead.
    if ((type == layer::k_NoLayerType || side == k_UnknownSide) && !update) return io::DeleteObjectReturner_G();
    if (!form.isLong && mId < 0) return io::DeleteObjectReturner_G();

    // WriteForm stores the colour as unsigned, so that reading is tried first: -1 is written as
    // 4294967295 and turns back into -1. The default colour needs mType and mTopBottom as set
    // above.
    if (std::uint32_t color; io::QueryNamedValue_G(item, form.color, color) == io::kReadOk)
        mColor = int(color);
    else
        read(form.color, mColor, GetPaletteColorForSide(mType, mTopBottom));  // the colour may also be signed
    read(form.transparency, mTransparency, 0);
    read(form.pattern, mPattern, geom::GetPalettePattern_G(0));
    read(form.locked, mLocked, false);
    read(form.drawOverride, mDrawOverride, 0);

    // Bits of mVisFlag outside k_Visible are never cleared.
    bool isVisible = true;
    const bool tellsVisible = io::QueryNamedValue_G(item, form.visible, isVisible) == io::kReadOk;
    int flags = isVisible ? k_Visible : k_Hidden;
    // visFlag is read into the same variable and so wins over visible. An update that gives
    // neither key leaves mVisFlag alone.
    if (io::QueryNamedValue_G(item, form.visFlag, flags) == io::kReadOk || tellsVisible || !update)
        mVisFlag = (mVisFlag & ~k_Visible) | flags;

    if (!form.isLong)
        ExchangeProdPropText(item, true);
    else if (const io::CBlock* props = item.FindBlock(L"pps"))
        ReadProdProps(*props);

    // In the long form a side that the type does not allow becomes k_Top if permitted, else
    // k_Neither. If that is not permitted either, the assertion fails and the side stays.
    if (form.isLong && !IsTopBottomAssociationAllowed(mType, mTopBottom)) {
        const TopBottomAssociation allowed = IsTopBottomAssociationAllowed(mType, k_Top) ? k_Top : k_Neither;
        if (Assert(IsTopBottomAssociationAllowed(mType, allowed), "!\"There is something to do here!\""))
            mTopBottom = allowed;
    }
    if (k_ZoneLayerTypes.Contains(mType)) io::ExchangeIntSet(item, true, L"Zones", mZones);
    return io::kReadOk;
}

void LCLayer::WriteForm(io::CBlock& item, const LayerBlockForm& form) const {
    item.Add(form.name, mName);
    item.Add(form.id, mId);
    // GetType asserts that the type is not k_ConductingLayer; the long form writes the stored type
    // without that check.
    item.Add(form.type, LayerTypeName(form.isLong ? mType : GetType()));
    if (form.isLong || mTopBottom != k_Neither) item.Add(form.side, TopBottomAssociationName(mTopBottom));
    item.Add(form.color, std::uint32_t(mColor));
    item.Add(form.transparency, mTransparency);
    item.Add(form.pattern, mPattern);
    item.Add(form.visFlag, mVisFlag);
    // The short form omits false here, and likewise k_Neither and a zero draw override; ReadForm
    // fills them in again for a new layer.
    if (form.isLong || mLocked) item.Add(form.locked, mLocked);
    if (form.isLong || mDrawOverride != 0) item.Add(form.drawOverride, mDrawOverride);
    if (form.isLong && HasProdProps()) WriteProdProps(item.AddBlock(L"pps"));
    if (k_ZoneLayerTypes.Contains(mType)) io::ExchangeIntSet(item, false, L"Zones", mZones);
    // Writing leaves the layer as it is.
    if (!form.isLong) const_cast<LCLayer*>(this)->ExchangeProdPropText(item, false);
}

io::ReadError LCLayer::ReadFunctionBlock(io::CBlock& item) { return ReadForm(item, k_ShortLayerForm, false); }
io::ReadError LCLayer::ReadBlock(io::CBlock& block, bool update) { return ReadForm(block, k_LongLayerForm, update); }

bool LCLayer::WriteFunctionBlock(io::CBlock& item) const {
    WriteForm(item, k_ShortLayerForm);
    return true;
}

bool LCLayer::WriteBlock(io::CBlock& block) const {
    WriteForm(block, k_LongLayerForm);
    return true;
}

bool LCLayer::WriteLayerItem(io::CBlock& block, double) const {
    constexpr LayerTypeSet written = k_DocumentationLayerTypes | LayerTypeSet{layer::k_ErrorLayer, layer::k_UserLayer};
    // Other types leave the block untouched, and the result tells the caller so.
    if (!IsValidLayerType(mType) || !written.Contains(mType)) return false;
    WriteItemHead(block, L"Layer");
    return true;
}

io::CBlock& LCLayer::WriteItemHead(io::CBlock& block, const wchar_t* name) const {
    // Name, type and side are added in this fixed order, and the item is handed back so that a
    // caller can append to it.
    io::CBlock& item = block.AddFunc(name);
    item.Add({}, mName);
    item.Add({}, GetTypeName());
    item.Add({}, TopBottomAssociationName(mTopBottom));
    return item;
}
