#pragma once

#include <memory>
#include <vector>

#include "LayerCollection/LayerTypes.h"
#include "LayerCollection/ProdPropOwner.h"

class LCCollection;
class LCSLayer;
struct LayerBlockForm;

// What the comparison of layers and collections leaves aside.
enum LayerCompareOption : int {
    k_IgnoreName = 0x01,
    k_IgnoreAppearance = 0x02,    // also skips the layer's copies in the zones
    k_IgnoreSystemLayers = 0x04,  // only for collections
    k_IgnoreZones = 0x08,
    k_IgnoreIds = 0x10  // collections then pair their layers by stack order
};

// Where two layers differ, as bits.
enum LayerDifference : int {
    k_StackupLayerDiffers = 0x01,
    k_PlanarSolverDiffers = 0x02,
    k_FieldSolverDiffers = 0x04,  // also set when the roughness of the side walls differs
    k_StackupIdentityDiffers = 0x08,
    k_GeometryDiffers = 0x20,
    k_MaterialDiffers = 0x40,
    k_SideDiffers = 0x80,
    k_PlainLayerDiffers = 0x100,
    k_TSVDiffers = 0x200000,
    k_ClassDiffers = 0x7F  // only one of the two is a stackup layer; sets all bits up to k_MaterialDiffers
};

enum StackOrder : int { k_LiesBelow = -1, k_LiesLevel, k_LiesAbove };  // where a layer lies, compared with another

// One layer of a stackup. Layers with a thickness and an elevation are LCSLayers.
//
// A layer lives alone or belongs to one collection, which keeps it in a container. Containers look layers up by id,
// name and place in the stack. These keys may change only while the layer is outside its container, best through
// LCContainer::ModifyLayer. Everything else may change at any time.
class LCLayer : public tov::ProdPropOwner {
public:
    static constexpr int k_NoId = -100;
    static constexpr int k_NoOrderIndex = -1;
    static constexpr int k_WaitingToBePlaced = 1000000;  // the order index that sorts after every numbered layer

    // Visibility is a flag for each part of what is drawn on a layer.
    static constexpr int k_Hidden = 0;
    static constexpr int k_MainPartsVisible = 0x1F;   // with any of these a layer counts as visible
    static constexpr int k_NewerPartsVisible = 0x60;  // older hosts had no flags for them
    static constexpr int k_Visible = k_MainPartsVisible | k_NewerPartsVisible;

    LCLayer();  // has no valid type; takes the next colour of the palette
    LCLayer(AString name, layer::LayerType type);
    LCLayer(AString name, layer::LayerType type, TopBottomAssociation side, int pattern, int color);
    LCLayer(const LCLayer& other);       // the copy is in no collection and is no component layer
    LCLayer(LCLayer&& other) = default;  // keeps the collection, since vectors move layers when they grow
    LCLayer& operator=(const LCLayer& other) {
        Assign(other);
        return *this;
    }

    // Hosts call these virtual functions on our objects, so their order must stay the same.
    virtual ~LCLayer() = default;
    virtual std::unique_ptr<LCLayer> Clone(bool keepId) const;  // the copy is a component layer if this one is
    virtual const LCSLayer* AsStackupLayer() const { return nullptr; }
    virtual LCSLayer* AsStackupLayer() { return nullptr; }
    // `flags` are LayerCompareOptions. The LayerDifferences that are found are added to `differences`. Layers that
    // differ only in type still count as equal; only `differences` shows it.
    virtual bool IsEqual(const LCLayer& other, int& differences, int flags) const;
    virtual StackOrder CompareStackOrder(const LCLayer& other) const;
    virtual layer::LayerType GetType() const;
    virtual void SetType(layer::LayerType type);  // the type is a key
    virtual void SetCollection(LCCollection* collection);
    virtual io::ReadError DoDataExchange(io::CBlock& item, bool read);    // the lenient short form, see below
    virtual bool WriteLayerItem(io::CBlock& block, double offset) const;  // false for types that write no item
    virtual void Assign(const LCLayer& other);  // copies all data but the collection and the component flag
    virtual void ResolveParameters() {}         // replaces expressions and references by their values

    // Block forms. A stored stackup holds its layers as function items with short keys or as blocks with long keys. The
    // readers return kReadMissing for a layer without a name and DeleteObjectReturner_G for a layer that cannot be
    // used; what they have read by then stays in the layer. With `update` a value that the block lacks stays as it is.
    // DoDataExchange has all short keys side by side in one item. It reads what it can, and throws std::out_of_range
    // only when the type is missing or unknown.
    virtual io::ReadError ReadFunctionBlock(io::CBlock& item);
    virtual bool WriteFunctionBlock(io::CBlock& item) const;
    virtual io::ReadError ReadBlock(io::CBlock& block, bool update);
    virtual bool WriteBlock(io::CBlock& block) const;

    // Keys. The type is a key, too, and so is the geometry of an LCSLayer.
    int GetId() const { return mId; }
    void SetId(int id) { mId = id; }
    const AString& GetName() const { return mName; }
    void SetName(AString name) { mName = std::move(name); }
    int GetOrderIndex() const { return mOrderIndex; }
    void SetOrderIndex(int index) { mOrderIndex = index; }

    AString GetTypeName() const { return LayerTypeName(GetType()); }
    LCCollection* GetCollection() const { return mCollection; }
    bool IsComponentLayer() const { return mIsComponentLayer; }  // whether its collection keeps it among the components
    void SetIsComponentLayer(bool is) { mIsComponentLayer = is; }
    bool IsGeneralEqual(const LCLayer& other, int flags) const;  // compares all common data but id, type and side

    // Zones. A layer of a multizone master belongs to the zones of its own set. A layer of any other collection belongs
    // to the zone of that collection. Layers of zone-independent types belong to every zone.
    const ZoneSet& GetZones() const { return mZones; }
    bool IsInZone(ZoneIndex zone) const;
    bool IsZoneIndependent() const;
    // Adds the layer to a zone or removes it; the master then rebuilds that zone when it is next asked for. Returns
    // false when nothing changed or the master has no such zone. For zone-independent types it returns true and changes
    // nothing.
    bool SetInZone(ZoneIndex zone, bool add);
    void SetZones(const ZoneSet& zones);
    void ClearZones() { SetZones({}); }

    // The zone of the layer's collection. It is 0 for zone-independent types, and k_NoZone without a collection.
    ZoneIndex GetZoneIndex() const;
    int GetQualifiedId() const;                             // zone << 20 | id if both are in range, else the id
    AString GetQualifiedName(bool plainForZoneZero) const;  // "zone;name" in a zone, else the name
    std::vector<const LCLayer*> GetZoneLayers() const;      // see lcu::GetZoneLayers
    // Outside a family this is null, or with `orOwnCollection` the layer's own collection.
    LCCollection* GetFamilyMaster(bool orOwnCollection) const;

    // Questions that hosts ask when they match the layers of two stackups.
    bool HasSameType(const LCLayer& other) const { return GetType() == other.GetType(); }
    bool IsSideCompatible(const LCLayer& other, bool mirror, bool checkSide) const;
    bool IsSameKind(const LCLayer& other, bool checkSide, bool opposite) const;

    TopBottomAssociation mTopBottom = k_Neither;
    int mPattern = 1;
    int mColor;              // 0x00BBGGRR
    int mTransparency = 60;  // percent
    int mVisFlag = k_Visible;
    bool mLocked = false;
    int mDrawOverride = 0;

protected:
    void FinishClone(const LCLayer& original, bool keepId);
    io::CBlock& WriteItemHead(io::CBlock& block, const wchar_t* name) const;  // writes what all layer items begin with

    layer::LayerType mType = layer::k_NoLayerType;  // as stored; GetType may report another

private:
    io::ReadError ReadForm(io::CBlock& item, const LayerBlockForm& form, bool update);
    void WriteForm(io::CBlock& item, const LayerBlockForm& form) const;

    int mId = k_NoId;
    AString mName;
    int mOrderIndex = k_NoOrderIndex;
    LCCollection* mCollection = nullptr;
    bool mIsComponentLayer = false;
    ZoneSet mZones;
};

// The colour of a layer whose stored record has none.
int GetPaletteColorForSide(layer::LayerType type, TopBottomAssociation side);
