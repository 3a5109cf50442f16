/*
 * Holds what a layer of a stack needs: its geometry, materials, roughness, solver settings and
 * oxides, with comparison, ordering and resolving of expressions on top. Values that may be
 * expressions need the collection as their owner, so code that replaces them or moves the layer
 * ends in AttachValues. A via layer is the special case: it names two other layers, and
 * CheckViaLayerReferences derives its elevation and thickness from them, which is why the ordinary
 * geometry setters ignore it. The collection is told to forget its via references when such a
 * layer changes its names, its kind or its collection.
 */
#include "LayerCollection/LCSLayer.h"

#include <algorithm>
#include <cmath>

#include "LayerCollection/LCUtility.h"
#include "LayerCollection/LayerFaces.h"
#include "plinth/Quantities.h"

namespace {
constexpr AssertSource Assert{"lib/LayerCollection/source/LCSLayer"};
const wchar_t* const k_DefaultFillMaterial = L"FR4_epoxy";

// A difference of exactly the tolerance still counts as equal.
bool Differ_F(double a, double b) { return std::abs(a - b) > k_ElevationTolerance; }

// Lengths that differ only by rounding are the same, as after a shift of the stack or a conversion of units.
bool IsSameLength_F(const Value& a, const Value& b) {
    // The tolerance applies only when both are plain numbers. If either is an expression,
    // IsSameAmount alone decides, even where the two evaluate to nearly the same length.
    return IsSameAmount(a, b) ||
           (a.IsPlainNumber() && b.IsPlainNumber() && IsSameElevation_F(a.GetValue(), b.GetValue()));
}

// A side without roughness is stored as one with a roughness of 0, so the two are equal.
bool AreSidesEqual_F(const RoughnessModel& a, const RoughnessModel& b) {
    // Smooth has two spellings: the kind k_NoRoughness, and a model built from the length of no
    // roughness, which is what a stored side comes back as.
    const auto isSmooth = [](const RoughnessModel& model) {
        return model.GetKind() == k_NoRoughness || model == RoughnessModel(NoRoughnessModel().m_Size);
    };
    // A smooth side matches another smooth side in either spelling. Two rough sides have to agree
    // in the whole model.
    return isSmooth(a) ? isSmooth(b) : a == b;
}

// The settings of a solver for the layer. Null when they are not in use, or when layers of its type have none.
template <class Prop>
const Prop* Find_F(const LCSLayer& layer, LayerTypeSet types) {
    // Settings stay stored while mUseSolverProps is off; the getters built on this then report
    // their defaults.
    if (!layer.mUseSolverProps || !types.Contains(layer.GetType())) return nullptr;
    // The cast relies on the entry under Prop::k_Solver being a Prop. A missing entry stays null
    // through the cast.
    return static_cast<const Prop*>(layer.mSolverProps.Find(Prop::k_Solver));
}

// Gives the stored settings for writing and creates them if there are none. Neither
// mUseSolverProps nor the type of the layer is checked here, so a setter can store a value that
// its getter reports only once the settings are in use.
template <class Prop>
Prop& Make_F(LCSLayer& layer) {
    return static_cast<Prop&>(*layer.GetSolverProp(Prop::k_Solver, /*create=*/true));
}
}  // namespace

// The constructors call SetDefaults in the body, when the base class has already set mType,
// because the fill material depends on it.
LCSLayer::LCSLayer() { SetDefaults(); }

LCSLayer::LCSLayer(AString name, layer::LayerType type) : LCLayer(std::move(name), type) { SetDefaults(); }

LCSLayer::LCSLayer(AString name, layer::LayerType type, const Value& thickness, AString material)
    : LCLayer(std::move(name), type), mMaterial(std::move(material)), mThickness(thickness) {
    SetDefaults();
}

LCSLayer::LCSLayer(AString name, layer::LayerType type, TopBottomAssociation side, int pattern, int color,
                   const Value& thickness, AString material)
    : LCLayer(std::move(name), type, side, pattern, color), mMaterial(std::move(material)), mThickness(thickness) {
    SetDefaults();
}

// Makes a via layer. It takes no thickness or elevation, as CheckViaLayerReferences works them out
// from the two referenced layers.
LCSLayer::LCSLayer(AString name, AString upperReference, AString lowerReference, AString material)
    : LCLayer(std::move(name), layer::k_SignalLayer),
      mMaterial(std::move(material)),
      mIsViaLayer(true),
      mViaLayerUpperRef(std::move(upperReference)),
      mViaLayerLowerRef(std::move(lowerReference)) {
    // With an empty name CheckViaLayerReferences could never place the layer.
    Assert(!mViaLayerUpperRef.empty() && !mViaLayerLowerRef.empty(),
           "!viaLayerUpperRefName.empty() && !viaLayerLowerRefName.empty()");
    SetDefaults();
}

void LCSLayer::SetDefaults() {
    // Fill is the material between the metal of a signal layer, so other types get no default
    // here.
    if (mType == layer::k_SignalLayer) mFillMaterial = k_DefaultFillMaterial;
    mRoughness.fill(DefaultHurayModel());
}

std::unique_ptr<LCLayer> LCSLayer::Clone(bool keepId) const {
    auto copy = std::make_unique<LCSLayer>(*this);
    copy->FinishClone(*this, keepId);
    return copy;
}

// Visits the values that need an owner and can hold expressions. Layer is deduced as const or not,
// so that HasUnresolvedParameters can read what ResolveParameters changes. A value left out here
// gets no owner from AttachValues and is missed by both. The alternate geometry is left out
// because it is computed from the collection.
template <class Layer, class Function>
void LCSLayer::ForEachValue(Layer& layer, Function function) {
    function(layer.mThickness);
    function(layer.mLowerElevation);
    for (auto& roughness : layer.mRoughness) {
        function(roughness.m_Size);
        function(roughness.m_Ratio);
    }
    for (auto& thickness : layer.mOxideThicknesses) function(thickness);
}

// Has to run after values were replaced or added, and after the names of a via layer were read or
// copied.
void LCSLayer::AttachValues() {
    if (mIsViaLayer && GetCollection()) GetCollection()->ForgetViaReferences();
    // The owner becomes null when the layer has no collection, so a detached layer does not keep
    // pointing to its former one.
    ForEachValue(*this, [&](Value& value) { value.SetOwner(GetCollection()); });
}

void LCSLayer::SetCollection(LCCollection* collection) {
    if (collection == GetCollection()) return;
    // The old collection has to be told before the base class replaces the pointer. AttachValues
    // then tells the new one.
    if (mIsViaLayer && GetCollection()) GetCollection()->ForgetViaReferences();
    LCLayer::SetCollection(collection);
    AttachValues();
}

void LCSLayer::Assign(const LCLayer& other) {
    // The common part is copied first. If the source is not a stackup layer, the assertion below
    // fails and the copy ends with that part.
    LCLayer::Assign(other);
    const LCSLayer* source = other.AsStackupLayer();
    if (!Assert(source, "slyr")) return;
    mThickness = source->mThickness;
    mLowerElevation = source->mLowerElevation;
    mAltThickness = source->mAltThickness;
    mAltLowerElevation = source->mAltLowerElevation;
    mMaterial = source->mMaterial;
    mFillMaterial = source->mFillMaterial;
    mNegative = source->mNegative;
    mIgnore = source->mIgnore;
    mUseEtch = source->mUseEtch;
    mEtch = source->mEtch;
    mUseRoughness = source->mUseRoughness;
    mRoughness = source->mRoughness;
    mUseSolverProps = source->mUseSolverProps;
    CopySolverProps(source->mSolverProps);
    if (mIsViaLayer && GetCollection()) GetCollection()->ForgetViaReferences();  // it may become another kind of layer
    mIsViaLayer = source->mIsViaLayer;
    mViaLayerUpperRef = source->mViaLayerUpperRef;
    mViaLayerLowerRef = source->mViaLayerLowerRef;
    mIsTSV = source->mIsTSV;
    mOxideThicknesses = source->mOxideThicknesses;
    mOxideMaterials = source->mOxideMaterials;
    // Ties the copied values to the collection of this layer, and makes the collection forget its
    // via references if the layer has just become a via layer.
    AttachValues();
}

// Tests each group of data even after a mismatch, so that the caller learns all the kinds of
// difference and not just the first. Bits are only added to differences, never cleared, so the
// caller chooses the starting value. Only a layer of another class ends the comparison early.
bool LCSLayer::IsEqual(const LCLayer& other, int& differences, int flags) const {
    const LCSLayer* layer = other.AsStackupLayer();
    if (!layer) {
        differences |= k_ClassDiffers;
        return false;
    }
    bool isEqual = LCLayer::IsEqual(other, differences, flags);
    auto compare = [&](bool same, int difference) {
        if (same) return;
        differences |= difference;
        isEqual = false;
    };
    compare(IsSameLength_F(mThickness, layer->mThickness) && IsSameLength_F(mLowerElevation, layer->mLowerElevation),
            k_GeometryDiffers);
    // Compared through the getters, so settings that are stored but not in use make no difference.
    compare(GetFmdViaLayer() == layer->GetFmdViaLayer() && GetFmdInfiniteGround() == layer->GetFmdInfiniteGround(),
            k_PlanarSolverDiffers);

    LCVORTSolverProp::ThicknessMode mode, otherMode;
    Value thickness, otherThickness;
    GetVortThicknessSetting(mode, thickness);
    layer->GetVortThicknessSetting(otherMode, otherThickness);
    // The thickness counts only in the explicit mode. In the other modes it follows from the
    // thickness of the layer, which the geometry test has covered. The roughness of the walls is
    // reported here and not with the material.
    compare(GetVortSiFlag() == layer->GetVortSiFlag() && mode == otherMode &&
                (mode != LCVORTSolverProp::k_Explicit || IsSameLength_F(thickness, otherThickness)) &&
                AreSidesEqual_F(mRoughness[k_WallSide], layer->mRoughness[k_WallSide]),
            k_FieldSolverDiffers);
    // Lists of different length are unequal too; the tolerance for lengths applies to each pair.
    compare(mIsTSV == layer->mIsTSV && mOxideMaterials == layer->mOxideMaterials &&
                std::ranges::equal(mOxideThicknesses, layer->mOxideThicknesses, IsSameLength_F),
            k_TSVDiffers);
    compare(IsStackupDataEqual(*layer), k_MaterialDiffers);
    return isEqual;
}

// Leaves out thickness and elevation, which IsEqual reports as geometry, and the roughness of the
// walls. Roughness models are compared even when both layers have roughness switched off.
bool LCSLayer::IsStackupDataEqual(const LCSLayer& other) const {
    // A plane may come from a database with a type of its own. Once stored and read, it is a negative signal layer.
    const auto isNegative = [](const LCSLayer& layer) {
        return layer.mNegative || layer.mType == layer::k_ConductingLayer;
    };
    return mMaterial == other.mMaterial && mFillMaterial == other.mFillMaterial &&
           isNegative(*this) == isNegative(other) && mIgnore == other.mIgnore && mUseRoughness == other.mUseRoughness &&
           AreSidesEqual_F(mRoughness[k_TopSide], other.mRoughness[k_TopSide]) &&
           AreSidesEqual_F(mRoughness[k_BottomSide], other.mRoughness[k_BottomSide]) && mUseEtch == other.mUseEtch &&
           mEtch == other.mEtch && mIsViaLayer == other.mIsViaLayer && mViaLayerUpperRef == other.mViaLayerUpperRef &&
           mViaLayerLowerRef == other.mViaLayerLowerRef;
}

// Decides by elevation, then thickness, then type, and leaves ties to the base class. Two layers
// at elevation 1 with thicknesses 0 and 0.2 are told apart in the second step: the one without
// thickness lies below.
StackOrder LCSLayer::CompareStackOrder(const LCLayer& other) const {
    const LCSLayer* layer = other.AsStackupLayer();
    if (!layer) return LCLayer::CompareStackOrder(other);
    const double elevation = mLowerElevation.GetValue(), otherElevation = layer->mLowerElevation.GetValue();
    if (Differ_F(elevation, otherElevation)) return elevation < otherElevation ? k_LiesBelow : k_LiesAbove;
    // A negative thickness, which an expression can yield, ranks as 0.
    const double thickness = std::max(mThickness.GetValue(), 0.0);
    const double otherThickness = std::max(layer->mThickness.GetValue(), 0.0);
    if (Differ_F(thickness, otherThickness)) return thickness < otherThickness ? k_LiesBelow : k_LiesAbove;
    // Layers without a thickness keep the order that they have, because a variable may give them a thickness again.
    const bool isDielectric = GetType() == layer::k_DielectricLayer;
    // At equal elevation and thickness a dielectric lies above a layer of another type. This holds
    // only if both have a real thickness, or if their order indexes are equal and so give no order
    // to keep.
    if (isDielectric != (layer->GetType() == layer::k_DielectricLayer) &&
        (std::min(thickness, otherThickness) > k_ElevationTolerance || GetOrderIndex() == layer->GetOrderIndex()))
        return isDielectric ? k_LiesAbove : k_LiesBelow;
    return LCLayer::CompareStackOrder(other);
}

// A negative signal layer shows itself as k_ConductingLayer, while mType remains k_SignalLayer.
// Code in this class that needs the stored type has to read mType.
layer::LayerType LCSLayer::GetType() const {
    return mType == layer::k_SignalLayer && mNegative ? layer::k_ConductingLayer : mType;
}

void LCSLayer::SetType(layer::LayerType type) {
    LCLayer::SetType(type);
    // A dielectric has no fill. Changing a signal layer to a dielectric and back therefore ends
    // with the default fill, not with the earlier one.
    if (type == layer::k_DielectricLayer) mFillMaterial = {};
    if (type == layer::k_SignalLayer && mFillMaterial.empty()) mFillMaterial = k_DefaultFillMaterial;
}

void LCSLayer::ResolveParameters() {
    ForEachValue(*this, [](Value& value) {
        // Expressions that give a number are frozen at their present value. Those that do not are
        // left as they are, and HasUnresolvedParameters goes on reporting them.
        if (!value.IsPlainNumber() && value.IsNumeric()) value = value.GetValue();
    });
    mMaterial = GetResolvedMaterial();
    mFillMaterial = GetResolvedFillMaterial();
}

bool LCSLayer::HasUnresolvedParameters() const {
    bool isPlain = true;
    ForEachValue(*this, [&](const Value& value) { isPlain = isPlain && value.IsPlainNumber(); });
    // A material counts as unresolved when resolving it changes the text by more than upper or
    // lower case.
    return !isPlain || mMaterial.CompareNoCase(GetResolvedMaterial()) != 0 ||
           mFillMaterial.CompareNoCase(GetResolvedFillMaterial()) != 0;
}

AString LCSLayer::GetResolvedMaterial() const { return ResolveTextArrayReference(mMaterial); }
AString LCSLayer::GetResolvedFillMaterial() const { return ResolveTextArrayReference(mFillMaterial); }

bool LCSLayer::WriteLayerItem(io::CBlock& block, double offset) const {
    io::CBlock& item = WriteItemHead(block, L"StackupLayer");
    // Writes evaluated numbers, not expressions. The items carry no names, so their order has to
    // stay as it is.
    item.Add({}, mThickness.GetValue());
    item.Add({}, mMaterial);
    // Where layers may overlap, the order in the stack does not fix the height of a conductor, so
    // its elevation is written out. With an offset of 5 and a lower elevation of 0.2 the item
    // holds 5.2.
    if (GetCollection() && GetCollection()->GetMode() == k_Overlap && k_ConductorLayerTypes.Contains(GetType())) {
        item.Add({}, L"manual");
        item.Add({}, offset + mLowerElevation.GetValue());
    }
    return true;
}

// --- Geometry

Value LCSLayer::GetUpperElevationValue() const { return lcu::AddValues(mLowerElevation, mThickness); }

void LCSLayer::SetThickness(const Value& thickness) {
    // The thickness of a via layer is derived, so a value set here would be lost at the next check
    // of its references.
    if (!mIsViaLayer) mThickness = thickness;
}

void LCSLayer::SetLowerElevation(const Value& elevation) {
    if (!mIsViaLayer) mLowerElevation = elevation;
}

void LCSLayer::ShiftLowerElevation(double dx) {
    // An expression is not shifted, since adding a number would mean rewriting it.
    if (!mIsViaLayer && mLowerElevation.IsPlainNumber()) mLowerElevation += dx;
}

bool LCSLayer::UsesAlternateGeometry() const { return GetCollection() && GetCollection()->UsesUniformElevations(); }

void LCSLayer::UpdateAlternateGeometry(const LCCollection& collection) {
    lcu::ComputeAlternateGeometry(&collection, this, mAltLowerElevation, mAltThickness);
}

LCSLayer* LCSLayer::NextInStackOrder(LayerTypeSet types) const {
    return GetCollection() ? GetCollection()->FindAdjacentStackupLayer(*this, types, false) : nullptr;
}

LCSLayer* LCSLayer::PreviousInStackOrder(LayerTypeSet types) const {
    return GetCollection() ? GetCollection()->FindAdjacentStackupLayer(*this, types, true) : nullptr;
}

// --- Via layers

bool IsViaLayer_G(const LCLayer* layer) {
    const LCSLayer* stackupLayer = AsStackupLayer_G(layer);
    return stackupLayer && stackupLayer->IsViaLayer();
}

void LCSLayer::SetViaLayerRefName(const AString& name, bool upper) {
    // The name is stored without a check that such a layer exists; SetViaLayerRefFrom is the way
    // in that checks the layer first.
    if (!mIsViaLayer) return;
    (upper ? mViaLayerUpperRef : mViaLayerLowerRef) = name;
    if (GetCollection()) GetCollection()->ForgetViaReferences();
}

bool LCSLayer::CanReferenceLayer(const LCLayer* layer) const {
    // Via layers are ruled out as references, so that the geometry of one does not depend on that
    // of another.
    return mIsViaLayer && layer && !IsViaLayer_G(layer) && layer->GetType() == layer::k_SignalLayer;
}

bool LCSLayer::SetViaLayerRefFrom(const LCLayer* layer, bool upper) {
    if (!CanReferenceLayer(layer)) return false;
    SetViaLayerRefName(layer->GetName(), upper);
    return true;
}

// More than a check: it puts exchanged references in order and overwrites the layer's elevation
// and thickness where they do not fit. Layers of another kind pass untouched. The collection may
// be given by the caller, and null means the layer's own. On false, nothing has been changed.
bool LCSLayer::CheckViaLayerReferences(const LCCollection* collection) {
    if (!mIsViaLayer) return true;
    if (!collection) collection = GetCollection();
    if (!collection || mViaLayerUpperRef.empty() || mViaLayerLowerRef.empty()) return false;
    const LCSLayer* upper = lcu::FindStackupLayerByName(*collection, mViaLayerUpperRef, true);
    const LCSLayer* lower = lcu::FindStackupLayerByName(*collection, mViaLayerLowerRef, true);
    if (!upper || !lower) return false;

    // The upper reference starts below the top of the lower one. If it also ends at or below the
    // bottom of the lower one, the names are merely exchanged: with upper at 0 to 0.1 and lower at
    // 1 to 1.1, 0.1 <= 1 and they are swapped. Otherwise the two overlap and leave no gap for a
    // via.
    if (upper->mLowerElevation.GetValue() < lower->GetStoredUpperElevation() - k_ElevationTolerance) {
        const bool areExchanged =
            upper->GetStoredUpperElevation() <= lower->mLowerElevation.GetValue() + k_ElevationTolerance;
        if (!Assert(areExchanged, "!\"Via layer reference layers cannot overlap.\"")) return false;
        std::swap(mViaLayerUpperRef, mViaLayerLowerRef);
        std::swap(upper, lower);
    }
    // An expression that gives the right length stays.
    const int unit = upper->mLowerElevation.GetUnits();
    // The via layer fills the gap from the top of the lower layer to the bottom of the upper one.
    // With lower at 0 to 0.1 and upper starting at 1.1, it gets elevation 0.1 and thickness 1.
    const double bottom = lower->GetStoredUpperElevation();
    if (Differ_F(mLowerElevation.GetValue(), bottom)) mLowerElevation = Value(bottom, unit);
    // Measured from the stored elevation, which may differ from bottom within the tolerance, so
    // that elevation and thickness add up to the upper layer.
    const double gap = upper->mLowerElevation.GetValue() - mLowerElevation.GetValue();
    if (Differ_F(mThickness.GetValue(), gap)) mThickness = Value(gap, unit);
    // The alternate geometry was computed from the old values, so it has to follow.
    if (collection->UsesUniformElevations()) UpdateAlternateGeometry(*collection);
    return true;
}

std::vector<int> LCSLayer::GetReferencingViaLayerIds() const {
    return GetCollection() ? GetCollection()->GetReferencingViaLayerIds(GetName()) : std::vector<int>();
}

// --- Solver settings

bool LCSLayer::GetVortThicknessSetting(LCVORTSolverProp::ThicknessMode& mode, Value& thickness) const {
    // Both outputs are filled before the first return, so IsEqual can compare them even when the
    // result is false.
    mode = LCVORTSolverProp::k_FromLayer;
    thickness = Value(k_SolverChoosesThickness, Units::kNone);
    const auto* prop = Find_F<LCVORTSolverProp>(*this, k_ConductorLayerTypes);
    if (!prop) return false;
    mode = LCVORTSolverProp::ThicknessMode(prop->m_ThicknessMode);
    switch (mode) {
        case LCVORTSolverProp::k_FromLayer:
            // A layer without thickness reports 0 here; any other leaves the choice to the solver.
            if (mThickness.GetValue() <= 0) thickness = Value();
            return true;
        case LCVORTSolverProp::k_LayerThickness: thickness = mThickness; return true;
        case LCVORTSolverProp::k_Explicit:
            thickness = prop->m_Thickness;
            Assert(thickness.GetValue() > 0, "dt.GetValue() > 0");
            return true;
    }
    // Reached when the stored mode is none of the three above.
    return false;
}

void LCSLayer::SetVortThicknessSetting(LCVORTSolverProp::ThicknessMode mode, const Value& thickness) {
    auto& prop = Make_F<LCVORTSolverProp>(*this);
    // The thickness is stored in whatever mode, but it is read back only in the explicit one.
    prop.m_ThicknessMode = mode;
    prop.m_Thickness = thickness;
}

bool LCSLayer::GetVortSiFlag() const {
    const auto* prop = Find_F<LCVORTSolverProp>(*this, k_ConductorLayerTypes);
    return prop && prop->m_Si;
}

void LCSLayer::SetVortSiFlag(bool set) { Make_F<LCVORTSolverProp>(*this).m_Si = set; }

bool LCSLayer::GetFmdInfiniteGround() const {
    // Find_F asks GetType, so a negative signal layer, which shows itself as a conducting layer,
    // gets false here.
    const auto* prop = Find_F<LCFMDSolverProp>(*this, {layer::k_SignalLayer});
    return prop && prop->m_InfiniteGround;
}

void LCSLayer::SetFmdInfiniteGround(bool set) {
    if (!mIsViaLayer) Make_F<LCFMDSolverProp>(*this).m_InfiniteGround = set;
}

bool LCSLayer::GetFmdViaLayer() const {
    const auto* prop = Find_F<LCFMDSolverProp>(*this, {layer::k_SignalLayer});
    return prop && prop->m_ViaLayer;
}

void LCSLayer::SetFmdViaLayer(bool set) { Make_F<LCFMDSolverProp>(*this).m_ViaLayer = set; }

// --- Oxides

Value LCSLayer::GetOxideThickness(size_t index) const {
    // An index past the end gives an empty value instead of an error.
    return index < mOxideThicknesses.size() ? mOxideThicknesses[index] : Value();
}

AString LCSLayer::GetOxideMaterial(size_t index) const {
    return index < mOxideMaterials.size() ? mOxideMaterials[index] : AString();
}

void LCSLayer::SetOxides(const std::vector<Value>& thicknesses, const std::vector<AString>& materials) {
    // The lists belong together by index: thickness 0 goes with material 0. Their lengths are not
    // compared here.
    mOxideThicknesses = thicknesses;
    mOxideMaterials = materials;
    AttachValues();
}

void LCSLayer::AddOxide(const Value& thickness, const AString& material) {
    mOxideThicknesses.push_back(thickness);
    mOxideMaterials.push_back(material);
    AttachValues();
}

bool LCSLayer::RemoveOxide(size_t index) {
    // The index has to exist in both lists, since removing from one alone would shift its later
    // entries against the other.
    if (index >= mOxideThicknesses.size() || index >= mOxideMaterials.size()) return false;
    mOxideThicknesses.erase(mOxideThicknesses.begin() + std::ptrdiff_t(index));
    mOxideMaterials.erase(mOxideMaterials.begin() + std::ptrdiff_t(index));
    return true;
}

// --- Materials and defaults

AString ResolveTextArrayReference(const AString& text) {
    const std::wstring_view name = text;
    // Only text that starts with + or $ is a reference; ordinary material names come back
    // unchanged.
    if (!name.starts_with(L'+') && !name.starts_with(L'$')) return text;
    Value value;
    // The + merely marks an expression and is dropped, while the $ is part of the name: "+x" is
    // evaluated as "x", but "$x" as "$x".
    const bool isKnown = value.SetValueText(name.starts_with(L'+') ? text.Mid(1) : text, Units::kNone);
    if (!Assert(isKnown, "!\"ResolveTextArrayReference - can't resolve text array ref.  Need vns?\"")) return text;
    return value.GetStringValue();
}

const Value& GetDefaultStackupLayerThickness(layer::LayerType type) {
    // Static, so that the returned references stay valid after the call.
    static const Value dielectric(0.0016, Units::kMillimetre), other(Units::kMillimetre);
    return type == layer::k_DielectricLayer ? dielectric : other;
}
