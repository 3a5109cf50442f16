#pragma once

#include <functional>
#include <limits>
#include <unordered_map>
#include <utility>

#include "LayerCollection/LCContainer.h"
#include "LayerCollection/MultizoneData.h"
#include "plinth/Report.h"

class LCCollection;
struct MorvaneMessage;

inline constexpr double k_NoElevation = std::numeric_limits<double>::max();

struct FormatVersion {  // of a stored stackup
    static constexpr int k_Current = -1;
    int major = k_Current;
    int minor = k_Current;
};

// The layer stackup of a cell: its layers from the top down, first those with a thickness, then the plain ones, and
// besides them the layers of component packages.
//
// What always holds between two operations:
// - ids are unique, names too when case is ignored;
// - order indexes count 0, 1, 2 ... in stack order;
// - in a laminate each stackup layer starts where the one below it ends (in an overlapping stack each dielectric).
//
// Layers are handed out as plain pointers that the collection owns; a constant collection hands them out like any
// other, and its zones as well. Adding copies the caller's layer. Where an operation gives a layer, null means that it
// refused. A layer that leaves waits in an orphanage and comes back as the same object (see COrphanage): until the end
// of the operation, or with `keepOrphans` as long as the collection lives.
//
// A multizone stackup is a family: a master with all layers, and a laminate for each zone. Any of them may be asked for
// anything; see MultizoneData.
class LCCollection : public IReceiver, public tov::ProdPropOwner {
public:
    explicit LCCollection(StackupMode mode = k_Laminate, bool keepOrphans = false);
    LCCollection(LCCollection& master, ZoneIndex zone);  // a zone, still empty
    LCCollection(const LCCollection& source);
    LCCollection(LCCollection&& source);
    // Layers that both have (same id and class) stay the same objects; the notify target and the choice to keep orphans
    // stay too. A zone is not assigned to. Expressions stay bound to the variables of the source: into a design with
    // variables of its own a stackup goes as stored text, through Write and Read.
    LCCollection& operator=(const LCCollection& source);
    // All of the source, which is empty afterwards; a zone of its own is copied. Zones and design variables must learn
    // the new address, which takes memory: when that runs out, both are left as they were, or both empty.
    LCCollection& operator=(LCCollection&& source);
    ~LCCollection() override;
    void Clear();
    // The layers wait in the orphanage, whatever the choice to keep orphans, until the next operation that makes some.
    // The zones of a master do the same.
    void ReleaseStackLayers();
    void ReleaseComponentLayers();

    // Messages. A changed design variable moves the layers; then every message goes on to the target, if there is one.
    void ReceiveMsg(const Msg& message) override;
    void SetNotifyTarget(IReceiver* target);  // not owned; the zones get the same

    // --- Finding layers ---

    // Layer names are found in any case. Ids and names may be qualified with a zone: zone << 20 | id, "zone;name"; a
    // layer whose own name holds the ";" comes first. A master gives its own layer, or with `masterLayer` false the one
    // that stands for it there or in its first zone.
    LCLayer* FindById(int id, bool masterLayer = true) const;
    LCLayer* FindByName(const AString& name, bool masterLayer = true) const;

    LCLayerRange Layers(LayerFilter filter = {}) const { return m_StackLayers.Layers(std::move(filter)); }
    LCLayerReverseRange ReverseLayers(LayerFilter filter = {}) const {
        return m_StackLayers.ReverseLayers(std::move(filter));
    }
    // From the layer with this id on, or the first accepted one after it; the end when no layer has the id.
    LCLayerIterator LayersAt(int id, const LayerFilter& filter = {}) const;
    LCLayerReverseIterator ReverseLayersAt(int id, const LayerFilter& filter = {}) const;
    LCLayerIterator LayersEnd() const;
    LCLayerReverseIterator ReverseLayersEnd() const;

    void AppendLayers(std::vector<LCLayer*>& list, const LayerFilter& filter = {}) const;
    void AppendStackupLayers(std::vector<LCSLayer*>& list, const LayerFilter& filter = {}) const;
    std::vector<int> GetStackLayerIds() const;  // ascending
    size_t CountLayers(const LayerFilter& filter = {}) const { return m_StackLayers.CountLayers(filter); }
    size_t CountComponentLayers(const LayerFilter& filter = {}) const {
        return GetComponentLayers().CountLayers(filter);
    }
    size_t CountLayersOfType(layer::LayerType type) const;
    const LCContainer& GetStackLayers() const { return m_StackLayers; }
    const LCContainer& GetComponentLayers() const { return GetRoot().m_ComponentLayers; }

    LCLayer* FindFirstLayer(const LayerFilter& filter, bool fromTop) const;
    // The same for a member of a family: a master looks into its zones, unless it shall give its own layer.
    LCLayer* FindFirstLayerInFamily(const LayerFilter& filter, bool masterLayer, bool fromTop) const;
    LCLayer* FindTopLayerInFamily(const LayerFilter& filter, bool masterLayer) const {
        return FindFirstLayerInFamily(filter, masterLayer, true);
    }
    LCLayer* FindBottomLayerInFamily(const LayerFilter& filter, bool masterLayer) const {
        return FindFirstLayerInFamily(filter, masterLayer, false);
    }
    LCSLayer* FindAdjacentStackupLayer(const LCLayer& layer, LayerTypeSet types, bool below) const;
    std::vector<LCSLayer*> GetLowestStackupLayers(const LayerFilter& filter = {}) const;   // all at the same elevation
    std::vector<LCSLayer*> GetHighestStackupLayers(const LayerFilter& filter = {}) const;  // by their upper faces
    LCSLayer* GetOuterSignalLayer(bool top) const;                          // null when something else lies outermost
    LCSLayer* FindEnclosingDielectric(const LCLayer& layer) const;          // of a metal layer of an overlapping stack
    std::vector<int> GetReferencingViaLayerIds(const AString& name) const;  // of the via layers that name this layer

    // --- Adding layers ---

    enum Admission : int {
        k_MayJoin = 1,
        k_UnsuitableType = 2,  // unknown, or not one for the class of the layer
        k_IdTaken = 3,
        k_Nameless = 5,
        k_NameTaken = 6,
        k_TypeTaken = 11,  // there can be only one layer of its type
        k_SideTaken = 13   // or only one for each side
    };
    Admission CanAddLayer(const LCLayer& layer) const;
    int GetUnusedLayerId(int from = 0) const;                // the smallest one from there on
    AString MakeUniqueLayerName(const AString& base) const;  // the base itself, or with a number

    // Puts a layer next to the named one and lifts what lies above by its thickness. Without a name "above" means the
    // bottom of the stack and "below" its top; a name that no layer of its kind has means the bottom. Via layers are
    // refused: append them.
    LCLayer* AddLayerAbove(const LCLayer& layer, const AString& reference = {});
    LCLayer* AddLayerBelow(const LCLayer& layer, const AString& reference = {});
    static bool CheckNotViaLayer(const LCLayer& layer);  // reports one
    // Both of them, for all layers; the flag is that of UpdateElevations.
    LCLayer* AddLayer(const LCLayer& layer, const AString& reference, bool above, bool updateElevations);
    LCLayer* AppendLayer(const LCLayer& layer);  // at the elevation that it has
    // Stored layers, at the elevations that they have. False when the stack is not valid afterwards, or for a zone.
    bool AddStackupLayers(const std::vector<LCSLayer>& layers);
    bool AddLayers(const std::vector<LCLayer>& layers);
    // Component layers belong to the master of a family.
    bool SetComponentLayers(const std::vector<LCSLayer>& layers);
    void AddComponentLayer(std::unique_ptr<LCLayer> layer);

    // --- Changing layers ---

    // The layer with the id of the given one takes over its data; the stack follows. False when there is none, when the
    // name is empty or taken, or when only one of both is a stackup layer.
    bool UpdateLayer(const LCLayer& layer);
    LCLayer* UpdateAndFindLayer(const LCLayer& layer);
    // By its id; via layers follow. False as above. Where only the case differs it answers true and changes nothing;
    // UpdateLayer does.
    bool RenameLayer(const LCLayer& layer, const AString& newName);
    // False when there is none or a via layer refers to it. The layers above come down, unless told otherwise.
    bool RemoveLayer(const AString& name, bool updateElevations);
    bool RemoveComponentLayer(const AString& name);
    void OrphanStackupLayers();  // removes all layers of the stackup types, also from the zones of a master
    // Puts new stackup layers, which get new ids, in the place of old ones, at the elevations that they have; nothing
    // else moves. All or nothing: empty, without change, in a family of zones, when a via layer refers to an old layer,
    // or when the new ones could not all join.
    std::vector<LCLayer*> ReplaceLayers(const std::vector<LCLayer*>& oldLayers, std::vector<LCSLayer> newLayers);
    // Puts a plain layer before the one that is at this position among the plain ones, or behind them all. A layer with
    // its id moves there and takes it over.
    bool PlaceLayerAt(std::unique_ptr<LCLayer> layer, int position);

    // --- Taking over whole stackups ---

    // All layers of the source, which stay the same objects where ids (MergeLayersFrom: names, then ids) agree. A zone
    // follows its master alone: on it these operations do nothing. Component layers stay unless CopyLayersFrom or
    // SetLayersFrom brings others; a layer that comes with the id or name of one that stays gets another. Expressions
    // stay bound to the variables of the source, as with operator=.
    void CopyLayersFrom(const LCCollection& source);
    void MergeLayersFrom(const LCCollection& source);  // keeps the ids of this collection where it can
    void SetLayersFrom(StackupMode mode, const std::vector<const LCLayer*>& layers,
                       const std::vector<AString>& zoneNames);
    // Follows an edited copy of this collection. The map leads from its ids to the ids here. Whether ids differ.
    using LayerIdMap = std::unordered_map<int, int>;
    bool SynchronizeLayers(const LCCollection& other, const LayerIdMap& ids);
    bool DiffersFrom(const LCCollection& other, const LayerIdMap& ids, bool* minorDifference = nullptr) const;
    bool IsEqual(const LCCollection& other, int& differences,
                 int options) const;                 // LayerDifference, LayerCompareOption
    void CopyAndFreeze(const LCCollection& source);  // with numbers in place of expressions

    // --- Modes ---

    StackupMode GetMode() const { return m_Mode; }
    // Rebuilds the stack for another mode. False when it cannot be done.
    bool SetMode(StackupMode mode);
    bool ToggleOverlap();
    bool ConvertToOverlapping();  // embeds metal layers in dielectrics of their fill material
    bool ConvertToLaminate();     // cuts dielectrics around metal layers, fills gaps with air
    bool ConvertToMultizone();    // all layers in zone 0
    enum OverlapState : int { k_Convertible, k_ConvertibleWithRemarks, k_NotConvertible };
    enum OverlapFlag : int { k_ParametricLayers = 1, k_MetalCrossesDielectric = 2 };
    OverlapState GetOverlapState(int& flags) const;  // adds the remarks to `flags`
    StackupMode DeduceMode();                        // sets the mode that the layers and their zones speak for
    static AString ModeName(StackupMode mode);
    static StackupMode ModeFromName(const AString& name);  // Overlap for every unknown name

    // --- Default layers ---

    bool CreateDefaultLayers(int metalLayers);  // all of the following; nothing if that would not be valid
    bool AddDefaultStackup(int metalLayers);
    bool AddDefaultSideLayers(bool bothSides);
    bool AddSystemLayers(bool ignoreRefusals);
    bool HasUniqueSideLayers(bool allowTemplate) const;

    // --- Elevations ---

    // Restacks from the bottom. A layer with a negative thickness takes no room; the stack is not valid with it. With
    // `propagate` zone 0 takes the other zones along.
    void UpdateElevations(bool propagate);
    void UpdateElevationAbove(const AString& name, double delta);  // that layer grew
    void ShiftElevations(double delta);                            // all layers whose elevation is a plain number
    void MoveBottomToZero();
    // Runs `change`, which may give the stackup layers here other elevations and thicknesses. Nothing is restacked.
    void ChangeGeometry(const std::function<void()>& change);
    bool AlignComponentLayer(const LCSLayer& layer);  // the component layer of its id comes to its elevation
    void SetStackupUnits(int unit);                   // the same lengths, shown in this unit
    bool AreElevationPeers(const LCLayer& a, const LCLayer& b) const;  // they are stacked on each other
    void SyncOrderIdxToStackOrder();  // ends every change: renumbers, and forgets all that was derived from the layers

    bool GetElevationExtent(double& low, double& high, LayerTypeSet types = k_StackupLayerTypes) const;
    bool GetCollectionExtent(LayerTypeSet types, LCSLayer*& lowLayer, double& low, LCSLayer*& highLayer,
                             double& high) const;    // the same without zones, and with the layers
    std::vector<double> GetLayerBoundaries() const;  // lower and upper of each stackup and component layer
    bool HasParametricStackupLayers() const;
    bool HasEtchedConductors() const;

    // The first violated rule, for the host to show, or true.
    bool Validate(LayerTypeSet types = k_AllLayerTypes, MorvaneMessage* message = nullptr) const;

    // The uniform view: the distinct boundaries of the layers, evenly spaced (see LCSLayer).
    bool UsesUniformElevations() const { return m_UseUniformElevations; }
    void SetUseUniformElevations(bool on, bool allowOff);
    bool UpdateUniformElevations();  // false: no grid, no change
    bool BuildBoundaryElevations();
    void SnapLayerToUniformGrid(
        LCSLayer* layer) const;           // gives it its uniform pair; nothing for null or without a grid
    bool HasCrowdedGridInterval() const;  // over half of the signal layers would lie in one interval
    bool LocateOnGrid(const Value& elevation, int& index, double& fraction) const;
    bool SnapToGrid(const Value& elevation, Value& uniform, double base, bool clamp) const;
    Value ToUniformElevation(const Value& elevation) const;  // 0 above the grid and without one

    // --- Zones ---

    LCCollection* GetMaster() const { return m_Mode == k_Laminate ? m_Master : nullptr; }  // of a zone, else null
    ZoneIndex GetZoneIndex() const;           // 0 outside a family, k_NoZone for a master
    MultizoneData& GetMultizoneData() const;  // of the family
    // The collection of a zone of the family; failing that the one of zone 0 with `fallback`; failing that this one.
    LCCollection& GetZoneCollection(ZoneIndex zone, bool fallback) const;
    LCCollection& GetZoneCollectionByName(const AString& zoneName, bool fallback) const;
    LCCollection& GetDefaultZoneCollection() const { return GetZoneCollection(0, true); }
    LCCollection* GetOrCreateZoneCollection(ZoneIndex zone) const;  // null outside a family and for an unknown zone
    double GetBaseElevation(bool includeMaster) const;  // where a zone starts to line up with zone 0; or k_NoElevation

    // These do nothing unless the collection is a master.
    ZoneIndex AddZone(ZoneIndex from = k_NoZone);  // with the layers of another zone; k_NoZone when refused
    bool RemoveZone(ZoneIndex zone);               // and all layers from it
    bool RenameZone(ZoneIndex zone, const AString& name);
    bool InvalidateZone(ZoneIndex zone);
    void RefreshZoneCollections();

    // --- Storing ---

    // The named forms work on a sub-block. Reading replaces everything; it gives kReadMissing without that block or
    // without layers, or what was wrong with the first layer that cannot be used. Both readers know both forms.
    bool Write(io::CBlock& block, FormatVersion version = {}) const;
    bool WriteNamed(io::CBlock& parent, const AString& name) const;
    bool WriteWithComponents(io::CBlock& block, FormatVersion version = {}) const;
    bool WriteLongForm(io::CBlock& block) const;
    bool WriteLongFormNamed(io::CBlock& parent, const AString& name) const;
    io::ReadError Read(io::CBlock& block);
    io::ReadError ReadNamed(io::CBlock& parent, const AString& name);
    io::ReadError ReadWithComponents(io::CBlock& block);

    // Debug output through HvxDebug.
    void Dump() const;
    void DumpVariableUse() const;

private:
    friend class LCSLayer;       // ForgetViaReferences
    friend class MultizoneData;  // m_Master

    struct ElevationExtent {  // of the layers of these types; without layers when unknown
        LayerTypeSet types;
        LCSLayer* lowLayer = nullptr;
        LCSLayer* highLayer = nullptr;
        double low = 0, high = -1;
    };
    // A list of layers that is to replace all layers.
    struct LayerEntry {
        std::unique_ptr<LCLayer> layer;
        const LCLayer* successorOf = nullptr;  // this one takes it over; else the present layer of its id and class
    };
    using LayerList = std::vector<LayerEntry>;

    LCCollection& Self() const {
        return const_cast<LCCollection&>(*this);
    }  // zones are made on first use, also by queries
    LCCollection& GetRoot() const;
    // The layer because of which no other one can have this name. Only in a family does a ";" end the name of a zone.
    LCLayer* FindNamesake(const AString& name) const;
    MultizoneData& GetOrCreateMultizone(const std::vector<AString>& zoneNames = {}) const;

    static void ReleaseLayers(LCContainer& layers, COrphanage& orphans);
    void SwitchMode(StackupMode mode);  // and sets the zones of the former mode aside
    void DropOrphans();                 // unless they are kept; ends every operation that made some
    void ForgetDerived();               // type mask, extent, via references, parametric flag
    void ForgetViaReferences() { m_ViaReferences.reset(); }  // a via layer came, went or changed its references

    // Source LCCollectionEdit.cpp
    // An admitted layer with an id, a new one from `firstId` on if it had none. Or null
    std::unique_ptr<LCLayer> PrepareLayerForAdd(const LCLayer& layer, bool toStack, int firstId = 0);
    bool PlaceNewLayer(LCLayer& layer, const AString& reference, bool above);  // whether those above must move
    void MakeRoom(int orderIndex);
    bool AddLayerList(const std::vector<const LCLayer*>& layers, bool plain);
    bool CanReplaceLayers(const std::vector<LCLayer*>& oldLayers, const std::vector<LCSLayer>& newLayers) const;
    // Gives the stack layers as they were listed. For `keepDisplay` see TakeOverLayer.
    std::vector<LCLayer*> SetLayers(StackupMode mode, LayerList layers, bool keepDisplay = false);
    void SetLayersLike(const LCCollection& source, LayerList layers);  // with its mode and its zones
    // Gives a layer another id or name if a component layer has it, and an id if it has none.
    void MakeKeysUnique(LayerList& layers) const;
    void CopyZoneLayers(
        bool afresh);  // of a zone, from the master; else it keeps its bottom and how it shows its layers
    void RenameViaReferences(const AString& oldName, const AString& newName);

    // Source LCCollectionElevations.cpp
    void NoteLayer(const LCLayer& layer);  // for what is derived from the layers
    bool OnValueChanged();
    // Layers that come with their elevations may have got them when the design variables had other values. If one of
    // them holds an expression, this puts all of them on each other again, in the order of the list.
    void RestackAsListed(const std::vector<LCLayer*>& fromTop);
    void RefreshViaReferences();  // fits all via layers between their reference layers
    // The types that lie on each other without gap; other stackup layers stay where they are.
    LayerTypeSet GetStackedTypes() const {
        return m_Mode == k_Overlap ? LayerTypeSet{layer::k_DielectricLayer} : k_StackupLayerTypes;
    }
    LCSLayer* FindBottomLayer(
        LayerTypeSet types = k_StackupLayerTypes) const;  // passes over plain layers of such a type
    double GetBottomElevation() const;                    // 0 without stackup layers
    std::vector<LCSLayer*> GetStackFromBottom() const;    // as the order indexes have it, whatever changed since

    // Source LCCollectionBlocks.cpp
    io::ReadError ReadLayers(io::CBlock& block, bool asBlocks, std::vector<LCLayer*>& layers);  // adds what it reads
    bool EnsureOutlineLayer();  // an assembly layer named "Outline" becomes the outline layer; false when there is none
    LCLayer* AddOutlineLayer();

    IReceiver* m_NotifyTarget = nullptr;
    StackupMode m_Mode;
    bool m_KeepOrphans;
    ZoneIndex m_ZoneIndex = 0;
    LCCollection* m_Master = nullptr;  // of a zone
    LCContainer m_StackLayers, m_ComponentLayers;
    COrphanage m_StackOrphans{this}, m_ComponentOrphans{this};

    // Derived from the stack layers
    LayerTypeSet m_LayerTypeMask;
    bool m_HasParametricGeometry = false;
    mutable ElevationExtent m_Extent;
    // By the name of a reference layer: the ids of its via layers
    mutable std::optional<std::map<AString, std::vector<int>, NoCaseLess>> m_ViaReferences;

    std::vector<double> m_BoundaryElevations;  // ascending
    double m_UniformPitch = 0;
    bool m_UseUniformElevations = false;

    mutable std::unique_ptr<MultizoneData> m_Multizone;  // last, so that the zones go before their master
};
