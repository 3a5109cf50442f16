/*
 * Holds the attributes of one layer and answers questions about them: equality, stacking, zones,
 * sides and qualified ids or names. Many answers depend on mCollection, which may be null: a
 * detached layer goes by its own mZones, one in a collection outside k_Multizone mode follows the
 * collection, and one in a k_Multizone collection changes its zones through SetInZone so that the
 * collection is told. Copying runs through Assign, which leaves mCollection alone, and IsEqual
 * leaves name, appearance and zones to IsGeneralEqual.
 */
#include "LayerCollection/LCLayer.h"

#include <algorithm>

#include "LayerCollection/LCUtility.h"
#include "math/geometry/Palette.h"

namespace {
constexpr AssertSource Assert{"lib/LayerCollection/source/LCLayer"};

int GetNextColor_F(bool dielectric) { return int(geom::GetPaletteColor_G(-1, dielectric)); }
}  // namespace

LCLayer::LCLayer() : mColor(GetNextColor_F(false)) {}

LCLayer::LCLayer(AString name, layer::LayerType type)
    : mColor(GetNextColor_F(type == layer::k_DielectricLayer)), mType(type), mName(std::move(name)) {}

LCLayer::LCLayer(AString name, layer::LayerType type, TopBottomAssociation side, int pattern, int color)
    : mTopBottom(side), mPattern(pattern), mColor(color), mType(type), mName(std::move(name)) {}

// The fixed colour 0 spares a palette request, as Assign overwrites it at once.
LCLayer::LCLayer(const LCLayer& other) : LCLayer({}, layer::k_NoLayerType, k_Neither, 1, 0) { LCLayer::Assign(other); }

std::unique_ptr<LCLayer> LCLayer::Clone(bool keepId) const {
    auto copy = std::make_unique<LCLayer>(*this);
    copy->FinishClone(*this, keepId);
    return copy;
}

void LCLayer::FinishClone(const LCLayer& original, bool keepId) {
    // Assign does not copy mIsComponentLayer, so a clone gets it here.
    mIsComponentLayer = original.mIsComponentLayer;
    if (!keepId) mId = k_NoId;
}

void LCLayer::Assign(const LCLayer& other) {
    ProdPropOwner::operator=(other);
    mId = other.mId;
    mName = other.mName;
    mType = other.mType;
    mTopBottom = other.mTopBottom;
    mPattern = other.mPattern;
    mColor = other.mColor;
    mTransparency = other.mTransparency;
    mVisFlag = other.mVisFlag;
    mLocked = other.mLocked;
    mDrawOverride = other.mDrawOverride;
    mOrderIndex = other.mOrderIndex;
    mZones = other.mZones;
}

layer::LayerType LCLayer::GetType() const {
    Assert(mType != layer::k_ConductingLayer, "mType != layer::k_ConductingLayer");
    return mType;
}

void LCLayer::SetType(layer::LayerType type) {
    Assert(type != layer::k_ConductingLayer, "type != layer::k_ConductingLayer");
    mType = type;
}

void LCLayer::SetCollection(LCCollection* collection) { mCollection = collection; }

bool LCLayer::IsEqual(const LCLayer& other, int& differences, int flags) const {
    // This layer's type alone selects the bits, so a.IsEqual(b) and b.IsEqual(a) may report
    // different ones. Bits are only added to `differences`, so the caller must initialise it.
    const bool isStackup = k_StackupLayerTypes.Contains(GetType());
    const int identityDiffers = isStackup ? k_StackupIdentityDiffers : k_PlainLayerDiffers;
    bool isEqual = true;
    if (!(flags & k_IgnoreIds) && mId != other.mId) {
        differences |= identityDiffers;
        isEqual = false;
    }
    if (!HasSameType(other)) differences |= identityDiffers;
    if (mTopBottom != other.mTopBottom) {
        differences |= k_SideDiffers;
        isEqual = false;
    }
    if (!IsGeneralEqual(other, flags)) {
        differences |= isStackup ? k_StackupLayerDiffers : k_PlainLayerDiffers;
        isEqual = false;
    }
    return isEqual;
}

bool LCLayer::IsGeneralEqual(const LCLayer& other, int flags) const {
    const bool compareAppearance = !(flags & k_IgnoreAppearance);
    if (!(flags & k_IgnoreName) && mName != other.mName) return false;
    if (compareAppearance &&
        (mColor != other.mColor || mTransparency != other.mTransparency || mPattern != other.mPattern ||
         mVisFlag != other.mVisFlag || mLocked != other.mLocked || mDrawOverride != other.mDrawOverride))
        return false;
    if (flags & k_IgnoreZones) return true;
    if (IsZoneIndependent() || other.IsZoneIndependent()) return IsZoneIndependent() == other.IsZoneIndependent();
    if (mZones != other.mZones) return false;
    if (!compareAppearance || (!mCollection && !other.mCollection)) return true;
    const std::vector<const LCLayer*> layers = GetZoneLayers(), others = other.GetZoneLayers();
    return Assert(layers.size() == others.size(), "zoneToLayers.size() == numZones") &&
           std::ranges::equal(layers, others, [&](const LCLayer* a, const LCLayer* b) {
               // Setting k_IgnoreZones ends the recursion after one level.
               return a->IsGeneralEqual(*b, flags | k_IgnoreZones);
           });
}

StackOrder LCLayer::CompareStackOrder(const LCLayer& other) const {
    // There are three tiers from the top: stackup types, other valid types, invalid ones. Order
    // indexes count only between valid layers of the same tier, where the smaller lies above: 2 is
    // above 5, but a stackup layer with 7 is still above a non-stackup one with 0.
    const layer::LayerType type = GetType(), otherType = other.GetType();
    if (!IsValidLayerType(type) || !IsValidLayerType(otherType))
        return IsValidLayerType(type) ? k_LiesAbove : IsValidLayerType(otherType) ? k_LiesBelow : k_LiesLevel;
    if (IsStackupLayerType(type) != IsStackupLayerType(otherType))
        return IsStackupLayerType(type) ? k_LiesAbove : k_LiesBelow;
    return mOrderIndex < other.mOrderIndex ? k_LiesAbove : mOrderIndex > other.mOrderIndex ? k_LiesBelow : k_LiesLevel;
}

bool LCLayer::IsInZone(ZoneIndex zone) const {
    if (k_ZoneIndependentLayerTypes.Contains(GetType())) return true;
    if (mCollection && mCollection->GetMode() != k_Multizone) return zone == mCollection->GetZoneIndex();
    return mZones.contains(zone);
}

bool LCLayer::IsZoneIndependent() const {
    // An empty mZones means independence only for a detached layer; in a k_Multizone collection
    // the type alone decides.
    if (mCollection ? mCollection->GetMode() != k_Multizone : mZones.empty()) return true;
    return k_ZoneIndependentLayerTypes.Contains(GetType());
}

bool LCLayer::SetInZone(ZoneIndex zone, bool add) {
    if (!k_ZoneLayerTypes.Contains(GetType())) return true;
    const bool ofMaster = mCollection && mCollection->GetMode() == k_Multizone;
    // A k_Multizone collection refuses zones it does not have, for adding and removing alike; any
    // other collection refuses additions; a detached layer accepts both.
    if (ofMaster ? !mCollection->GetMultizoneData().HasZone(zone) : mCollection && add) return false;
    if (!(add ? mZones.insert(zone).second : mZones.erase(zone) > 0)) return false;
    if (ofMaster) mCollection->InvalidateZone(zone);
    return true;
}

void LCLayer::SetZones(const ZoneSet& zones) {
    const ZoneSet before = mZones, after = zones;  // `zones` may be our own
    // If the master has zones 0 and 1, changing a zone layer from {1, 5} to {0, 7} removes 1
    // through SetInZone, erases 5 directly, adds 0 and silently drops 7, leaving {0}. The loop
    // walks a copy because mZones shrinks meanwhile.
    for (ZoneIndex zone : before)
        if (!SetInZone(zone, false)) mZones.erase(zone);  // a zone that the master does not know
    for (ZoneIndex zone : after) SetInZone(zone, true);
}

ZoneIndex LCLayer::GetZoneIndex() const {
    if (!mCollection) return k_NoZone;
    return k_ZoneLayerTypes.Contains(GetType()) ? mCollection->GetZoneIndex() : 0;
}

int LCLayer::GetQualifiedId() const {
    const ZoneIndex zone = GetZoneIndex();
    // A zone or id out of range yields the plain id. Otherwise the zone goes into the higher bits:
    // zone 3 and id 12 give (3 << k_PlainIdBits) | 12.
    if (zone < 1 || zone > k_LastIdZone || mId < 0 || mId > k_LastLayerId) return mId;
    return int(zone << k_PlainIdBits) | mId;
}

AString LCLayer::GetQualifiedName(bool plainForZoneZero) const {
    if (!mCollection) return mName;
    return lcu::GetZoneQualifiedName(mCollection->GetMultizoneData(), mName, mCollection->GetZoneIndex(),
                                     plainForZoneZero);
}

std::vector<const LCLayer*> LCLayer::GetZoneLayers() const {
    if (mCollection) return lcu::GetZoneLayers(*mCollection, *this);
    // A detached layer stands for itself in each of its zones: three zones give three pointers to
    // it. IsGeneralEqual can thus compare it position by position with a layer in a collection.
    return std::vector<const LCLayer*>(mZones.size(), this);
}

LCCollection* LCLayer::GetFamilyMaster(bool orOwnCollection) const {
    if (!mCollection) return nullptr;
    LCCollection* master = mCollection->GetMultizoneData().GetMaster();
    return master || !orOwnCollection ? master : mCollection;
}

bool LCLayer::IsSideCompatible(const LCLayer& other, bool mirror, bool checkSide) const {
    if (!HasSameType(other)) return false;
    if (mTopBottom == k_Template || other.mTopBottom == k_Template || (!checkSide && !mirror)) return true;
    const TopBottomAssociation side = mirror ? FlipTopBottomAssociation(other.mTopBottom) : other.mTopBottom;
    // k_Neither is a wildcard on the other layer only: without mirroring, k_Neither there fits
    // k_Top here, but k_Top there does not fit k_Neither here.
    return side == k_Neither || side == mTopBottom;
}

bool LCLayer::IsSameKind(const LCLayer& other, bool checkSide, bool opposite) const {
    if (!HasSameType(other)) return false;
    // Sides count only if both are set; `opposite` then demands different ones, so two k_Top
    // layers fail.
    if (checkSide && mTopBottom != k_Neither && other.mTopBottom != k_Neither &&
        (mTopBottom != other.mTopBottom) != opposite)
        return false;
    return GetType() != layer::k_UserLayer || mName.CompareNoCase(other.mName) == 0;
}

int GetPaletteColorForSide(layer::LayerType type, TopBottomAssociation side) {
    // The factor 10 keeps type and side apart in the request: type 3 with side 1 asks for 31.
    return int(geom::GetPaletteColor_G(side + 10 * type, false));
}
