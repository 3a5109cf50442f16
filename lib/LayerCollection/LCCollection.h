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

// The layer stackup of a cell. Its layers run from the top down: first those with a thickness, then the plain ones. The
// layers of component packages are kept apart from them.
//
// What always holds between two operations:
// - ids are unique, and so are names, even if case is ignored;
// - order indexes count 0, 1, 2 ... in stack order;
// - in a laminate each stackup layer starts where the one below it ends; in an overlapping stack each dielectric does.
//
// The collection owns its layers and hands them out as plain pointers. Even a constant collection hands out layers and
// zones that can be changed. Adding a layer copies it. Where an operation returns a layer, null means that it refused.
//
// A removed layer waits in an orphanage. If it is added again meanwhile, it is the same object as before (see
// COrphanage). It waits until the operation ends, or with `keepOrphans` as long as the collection lives.
//
// A multizone stackup is a family: a master with all layers, and a laminate for each zone. Every operation may be
// called on any of them; see MultizoneData. The other zones line up with zone 0 at the lowest metal layer that they
// share with it, or else at the lowest dielectric. Zone 0 starts at elevation 0 when it is made, and the height to
// which it is moved is not stored.
class LCCollection : public IReceiver, public tov::ProdPropOwner {
public:
    explicit LCCollection(StackupMode mode = k_Laminate, bool keepOrphans = false);
    LCCollection(LCCollection& master, ZoneIndex zone);  // a zone, still empty
    LCCollection(const LCCollection& source);
    LCCollection(LCCollection&& source);
    // Layers that both have (same id and class) stay the same objects. The notify target and the choice to keep orphans
    // stay, too. Assigning to a zone does nothing. Expressions stay bound to the variables of the source, so a stackup
    // goes into a design with other variables as stored text, through Write and Read.
    LCCollection& operator=(const LCCollection& source);
    // Takes everything from the source, which is empty afterwards. If the source is a zone of this collection, it is
    // copied instead. Zones and design variables have to learn the new address, which takes memory. If that runs out,
    // both collections are left as they were, or both are empty.
    LCCollection& operator=(LCCollection&& source);
    ~LCCollection() override;
    void Clear();
    // Moves all layers to the orphanage. They wait there, even without `keepOrphans`, until the next operation that
    // removes or replaces layers. The zones of a master do the same.
    void ReleaseStackLayers();
    void ReleaseComponentLayers();

    // Messages. A changed design variable moves the layers. Then every message goes on to the target, if there is one.
    void ReceiveMsg(const Msg& message) override;
    void SetNotifyTarget(IReceiver* target);  // not owned; the zones get the same

    // --- Finding layers ---

    // Names are found whatever their case. Ids and names may be qualified with a zone, as zone << 20 | id and
    // "zone;name". A layer whose own name contains the ";" comes first. A master returns its own layer. With
    // `masterLayer` false it returns a zone's copy of that layer: from the zone that was named, or else from the first
    // zone that has the layer.
    LCLayer* FindById(int id, bool masterLayer = true) const;
    LCLayer* FindByName(const AString& name, bool masterLayer = true) const;

    LCLayerRange Layers(LayerFilter filter = {}) const { return m_StackLayers.Layers(std::move(filter)); }
    LCLayerReverseRange ReverseLayers(LayerFilter filter = {}) const {
        return m_StackLayers.ReverseLayers(std::move(filter));
    }
    // Starts at the layer with this id, or at the first accepted one after it. At the end when no layer has the id.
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
    // The same within a family. A master returns the layer of a zone, or with `masterLayer` its own.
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
    LCSLayer* GetOuterSignalLayer(bool top) const;                          // null when something else lies further out
    LCSLayer* FindEnclosingDielectric(const LCLayer& layer) const;          // of a metal layer of an overlapping stack
    std::vector<int> GetReferencingViaLayerIds(const AString& name) const;  // of the via layers that name this layer

    // --- Adding layers ---

    enum Admission : int {
        k_MayJoin = 1,
        k_UnsuitableType = 2,  // unknown, or wrong for the class of the layer
        k_IdTaken = 3,
        k_Nameless = 5,
        k_NameTaken = 6,
        k_TypeTaken = 11,  // there can be only one layer of its type
        k_SideTaken = 13   // there can be only one of its type on each side
    };
    Admission CanAddLayer(const LCLayer& layer) const;
    int GetUnusedLayerId(int from = 0) const;                // the smallest one that is not below `from`
    AString MakeUniqueLayerName(const AString& base) const;  // the base itself, or with a number

    // Puts a layer next to the named one and lifts the layers above by its thickness. Without a name AddLayerAbove puts
    // it at the bottom of the stack and AddLayerBelow on top. If no layer of the same kind (stackup or plain) has the
    // name, both put it at the bottom. Via layers are refused: use AppendLayer for them.
    //
    // In an overlapping stack only dielectrics lift others. Metal that is put below a layer lies on the next layer
    // further down, and follows the variables of that layer. But it begins where the named layer begins if a dielectric
    // encloses that one, if the next layer reaches as high, or if either of the two is a via layer.
    LCLayer* AddLayerAbove(const LCLayer& layer, const AString& reference = {});
    LCLayer* AddLayerBelow(const LCLayer& layer, const AString& reference = {});
    static bool CheckNotViaLayer(const LCLayer& layer);  // false, with an assertion, for a via layer
    // Does what AddLayerAbove or AddLayerBelow does, but also accepts via layers. `updateElevations` is passed on to
    // UpdateElevations as `propagate`.
    LCLayer* AddLayer(const LCLayer& layer, const AString& reference, bool above, bool updateElevations);
    LCLayer* AppendLayer(const LCLayer& layer);  // at the elevation that it has
    // Add stored layers at the elevations that they have. If a stackup layer holds an expression, whose variables may
    // have changed since, the stack is put together again, which closes gaps. So pass all stackup layers in one call.
    // False when the stack is not valid afterwards. A zone refuses layers.
    bool AddStackupLayers(const std::vector<LCSLayer>& layers);
    bool AddLayers(const std::vector<LCLayer>& layers);
    // Adds component layers to those that are there; in a family the master gets them. Leaves out a layer whose id or
    // name is taken. Always returns true.
    bool SetComponentLayers(const std::vector<LCSLayer>& layers);
    void AddComponentLayer(std::unique_ptr<LCLayer> layer);

    // --- Changing layers ---

    // Gives the data of `layer` to the collection's layer with the same id, and updates the stack. False when no layer
    // has the id, when the name is empty or taken, or when only one of the two is a stackup layer. In a family all
    // zones of the layer get the data. But each zone goes on displaying the layer as before, unless its visibility or
    // draw override is what changes. Data without zones leaves the layer in its zones. To take it out of the last one,
    // call LCLayer::SetInZone on the master's own layer.
    bool UpdateLayer(const LCLayer& layer);
    LCLayer* UpdateAndFindLayer(const LCLayer& layer);
    // Renames the collection's layer with the same id. Via layers that refer to it follow the new name. False as above.
    // If the names differ only in case, this returns true and changes nothing; UpdateLayer changes the case.
    bool RenameLayer(const LCLayer& layer, const AString& newName);
    // False when no layer has the name or a via layer refers to it. With `updateElevations` the layers above come down.
    // In an overlapping stack only dielectrics do, and they stay if the lowest one goes and metal is the lowest layer.
    bool RemoveLayer(const AString& name, bool updateElevations);
    bool RemoveComponentLayer(const AString& name);
    void OrphanStackupLayers();  // removes all layers of the stackup types, also from the zones of a master
    // Replaces old layers by new stackup layers. These get new ids and lie at the elevations that they have; no other
    // layer moves. Returns an empty list, without change, in a family of zones, when a via layer refers to an old
    // layer, or when one of the new layers cannot join.
    std::vector<LCLayer*> ReplaceLayers(const std::vector<LCLayer*>& oldLayers, std::vector<LCSLayer> newLayers);
    // Puts a plain layer before the plain layer that is now at this position, or behind all of them. If the collection
    // has a layer with the same id, that layer moves there and takes over the data. A zone refuses: ask its master.
    bool PlaceLayerAt(std::unique_ptr<LCLayer> layer, int position);

    // --- Taking over whole stackups ---

    // These take over all layers of the source. A layer here stays the same object if a new one has its id;
    // MergeLayersFrom compares names first, then ids. A zone only follows its master, so on a zone these operations do
    // nothing.
    // Component layers stay, unless CopyLayersFrom or SetLayersFrom brings others. A new layer gets another id or name
    // if a component layer that stays has the same. Expressions stay bound to the variables of the source, as with
    // operator=.
    void CopyLayersFrom(const LCCollection& source);
    void MergeLayersFrom(const LCCollection& source);  // keeps the ids of this collection where it can
    void SetLayersFrom(StackupMode mode, const std::vector<const LCLayer*>& layers,
                       const std::vector<AString>& zoneNames);
    // Takes over an edited copy of this collection. The map leads from ids of the copy to ids here. Returns whether ids
    // differ.
    using LayerIdMap = std::unordered_map<int, int>;
    bool SynchronizeLayers(const LCCollection& other, const LayerIdMap& ids);
    bool DiffersFrom(const LCCollection& other, const LayerIdMap& ids, bool* minorDifference = nullptr) const;
    // Compares the layers of the stack. The mode, the names and the number of the zones, component layers, product
    // properties and the order of plain layers don't count. Adds LayerDifferences to `differences`; `options` are
    // LayerCompareOptions.
    bool IsEqual(const LCCollection& other, int& differences, int options) const;
    void CopyAndFreeze(const LCCollection& source);  // with numbers in place of expressions

    // --- Modes ---

    StackupMode GetMode() const { return m_Mode; }
    // Rebuilds the stack for another mode. False when it cannot be done.
    bool SetMode(StackupMode mode);
    bool ToggleOverlap();
    // ConvertToOverlapping may make one layer of dielectrics and fills of one material that touch. Variables in their
    // thickness are then lost, so keep a copy to go back.
    bool ConvertToOverlapping();  // embeds metal layers in dielectrics of their fill material
    bool ConvertToLaminate();     // cuts dielectrics around metal layers, fills gaps with air
    bool ConvertToMultizone();    // all layers in zone 0
    enum OverlapState : int { k_Convertible, k_ConvertibleWithRemarks, k_NotConvertible };
    enum OverlapFlag : int { k_ParametricLayers = 1, k_MetalCrossesDielectric = 2 };
    OverlapState GetOverlapState(int& flags) const;  // adds OverlapFlags to `flags`
    StackupMode DeduceMode();                        // sets the mode that fits the layers and their zones
    static AString ModeName(StackupMode mode);
    static StackupMode ModeFromName(const AString& name);  // Overlap for every unknown name

    // --- Default layers ---

    bool CreateDefaultLayers(int metalLayers);  // all of the following, or nothing if that is not valid
    bool AddDefaultStackup(int metalLayers);
    bool AddDefaultSideLayers(bool bothSides);
    bool AddSystemLayers(bool ignoreRefusals);
    bool HasUniqueSideLayers(bool allowTemplate) const;

    // --- Elevations ---

    // Puts the layers on each other again, from the bottom up. A layer with a negative thickness takes no room, and the
    // stack is not valid while it has one. With `propagate` zone 0 also updates the other zones.
    void UpdateElevations(bool propagate);
    void UpdateElevationAbove(const AString& name, double delta);  // moves what lies above a layer that grew
    void ShiftElevations(double delta);                            // all layers whose elevation is a plain number
    void MoveBottomToZero();
    // Runs `change`, which may give the stackup layers here other elevations and thicknesses. Then the layers are
    // sorted, but not put on each other again.
    void ChangeGeometry(const std::function<void()>& change);
    bool AlignComponentLayer(const LCSLayer& layer);  // moves the component layer with the same id to this elevation
    void SetStackupUnits(int unit);                   // the same lengths, shown in this unit
    bool AreElevationPeers(const LCLayer& a, const LCLayer& b) const;  // both are of types that lie on each other
    void SyncOrderIdxToStackOrder();  // ends every change: renumbers, and forgets all that was derived from the layers

    bool GetElevationExtent(double& low, double& high, LayerTypeSet types = k_StackupLayerTypes) const;
    bool GetCollectionExtent(LayerTypeSet types, LCSLayer*& lowLayer, double& low, LCSLayer*& highLayer,
                             double& high) const;    // of this collection alone, with its outermost layers
    std::vector<double> GetLayerBoundaries() const;  // lower and upper face of each stackup and component layer
    bool HasParametricStackupLayers() const;
    bool HasEtchedConductors() const;

    // Whether the stackup keeps all rules. If not, the message names the first broken one, for the host to show.
    // Whether two layers have the same side is for HasUniqueSideLayers to say.
    bool Validate(LayerTypeSet types = k_AllLayerTypes, MorvaneMessage* message = nullptr) const;

    // The uniform view shows the distinct boundaries of the layers evenly spaced (see LCSLayer).
    bool UsesUniformElevations() const { return m_UseUniformElevations; }
    void SetUseUniformElevations(bool on, bool allowOff);
    bool UpdateUniformElevations();  // false, without change, when there is no grid
    bool BuildBoundaryElevations();
    // Computes the elevation and thickness of a layer in the uniform view. Does nothing for null or without a grid.
    void SnapLayerToUniformGrid(LCSLayer* layer) const;
    bool HasCrowdedGridInterval() const;  // whether over half of the signal layers lie in one interval
    bool LocateOnGrid(const Value& elevation, int& index, double& fraction) const;
    bool SnapToGrid(const Value& elevation, Value& uniform, double base, bool clamp) const;
    Value ToUniformElevation(const Value& elevation) const;  // 0 above the grid and without one

    // --- Zones ---

    LCCollection* GetMaster() const { return m_Mode == k_Laminate ? m_Master : nullptr; }  // null for all but zones
    ZoneIndex GetZoneIndex() const;           // 0 outside a family, k_NoZone for a master
    MultizoneData& GetMultizoneData() const;  // of the family
    // The collection of a zone of the family. If there is no such zone, `fallback` chooses zone 0 instead. If there is
    // still none, this collection is returned.
    LCCollection& GetZoneCollection(ZoneIndex zone, bool fallback) const;
    LCCollection& GetZoneCollectionByName(const AString& zoneName, bool fallback) const;
    LCCollection& GetDefaultZoneCollection() const { return GetZoneCollection(0, true); }
    LCCollection* GetOrCreateZoneCollection(ZoneIndex zone) const;  // null outside a family and for an unknown zone
    // The elevation at which this stack has to start to line up with zone 0, or k_NoElevation.
    double GetBaseElevation(bool includeMaster) const;

    // These do nothing unless the collection is a master.
    ZoneIndex AddZone(ZoneIndex from = k_NoZone);  // with the layers of another zone; k_NoZone when refused
    bool RemoveZone(ZoneIndex zone);               // and takes all layers out of it
    bool RenameZone(ZoneIndex zone, const AString& name);
    bool InvalidateZone(ZoneIndex zone);
    void RefreshZoneCollections();

    // --- Storing ---

    // The operations with a name work on the sub-block of that name. Reading replaces everything. It returns
    // kReadMissing when that block or the layers are missing, and otherwise the error of the first layer that cannot be
    // used. All readers know the long form, too.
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

    struct ElevationExtent {  // of the layers of these types; the layers are null while it is unknown
        LayerTypeSet types;
        LCSLayer* lowLayer = nullptr;
        LCSLayer* highLayer = nullptr;
        double low = 0, high = -1;
    };
    // A list of layers that is to replace all layers.
    struct LayerEntry {
        std::unique_ptr<LCLayer> layer;
        // The present layer that this one succeeds. It stays the same object and takes over the data. Null: the present
        // layer with the same id and class, if there is one.
        const LCLayer* successorOf = nullptr;
    };
    using LayerList = std::vector<LayerEntry>;

    // Zones are made on first use, also by constant operations.
    LCCollection& Self() const { return const_cast<LCCollection&>(*this); }
    LCCollection& GetRoot() const;
    // The layer that keeps others from having this name, or null. In a family "zone;name" may name a layer, too;
    // elsewhere only the whole name counts.
    LCLayer* FindNamesake(const AString& name) const;
    MultizoneData& GetOrCreateMultizone(const std::vector<AString>& zoneNames = {}) const;

    static void ReleaseLayers(LCContainer& layers, COrphanage& orphans);
    void SwitchMode(StackupMode mode);  // and sets the zones of the former mode aside
    void DropOrphans();                 // unless `keepOrphans` is set; the last step of removing layers
    void ForgetDerived();               // type mask, extent, via references, parametric flag
    void ForgetViaReferences() { m_ViaReferences.reset(); }  // call it when a via layer or its references change

    // Source LCCollectionEdit.cpp
    // A copy of the layer that is ready to be added, or null when the layer is refused. If it has no id, it gets an
    // unused one from `firstId` on.
    std::unique_ptr<LCLayer> PrepareLayerForAdd(const LCLayer& layer, bool toStack, int firstId = 0);
    bool PlaceNewLayer(LCLayer& layer, const AString& reference, bool above);  // true: layers above must move
    void MakeRoom(int orderIndex);
    bool AddLayerList(const std::vector<const LCLayer*>& layers, bool plain);
    bool CanReplaceLayers(const std::vector<LCLayer*>& oldLayers, const std::vector<LCSLayer>& newLayers) const;
    // Returns the stack layers in the order of the list. For `keepDisplay` see TakeOverLayer.
    std::vector<LCLayer*> SetLayers(StackupMode mode, LayerList layers, bool keepDisplay = false);
    void SetLayersLike(const LCCollection& source, LayerList layers);  // with its mode and its zones
    // Gives a layer another id or name if a component layer has it, and an id if it has none.
    void MakeKeysUnique(LayerList& layers) const;
    // Copies the layers of a zone from its master. Without `afresh` the zone keeps its lowest elevation, its uniform
    // view, and the visibility and draw override of its layers.
    void CopyZoneLayers(bool afresh);
    void RenameViaReferences(const AString& oldName, const AString& newName);

    // Source LCCollectionElevations.cpp
    void NoteLayer(const LCLayer& layer);  // updates what is derived from the layers
    bool OnValueChanged();
    // Layers that come with their elevations may have got them when the design variables had other values. If one of
    // them holds an expression, this puts all of them on each other again, in the order of the list.
    void RestackAsListed(const std::vector<LCLayer*>& fromTop);
    void RefreshViaReferences();  // fits all via layers between their reference layers
    // The types that lie on each other without gap; other stackup layers stay where they are.
    LayerTypeSet GetStackedTypes() const {
        return m_Mode == k_Overlap ? LayerTypeSet{layer::k_DielectricLayer} : k_StackupLayerTypes;
    }
    // The lowest stackup layer of these types. Plain layers never count.
    LCSLayer* FindBottomLayer(LayerTypeSet types = k_StackupLayerTypes) const;
    double GetBottomElevation() const;                  // 0 without stackup layers
    std::vector<LCSLayer*> GetStackFromBottom() const;  // by order index, even if elevations have changed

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
