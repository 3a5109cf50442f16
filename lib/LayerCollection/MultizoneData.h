#pragma once

#include <memory>
#include <optional>
#include <type_traits>
#include <vector>

#include "LayerCollection/LayerTypes.h"
#include "LayerCollection/UniqueNameList.h"

class LCCollection;
class LCLayer;

struct LayerPlacing {  // where a new layer goes, see LCCollection::AddLayer
    AString reference;
    bool above;
    bool updateElevations;
};

// The zones of a multizone stackup: their names and, for each zone that somebody asked for, a laminate collection with
// copies of the master's layers of that zone. The master and these collections are called a family.
//
// The master holds every layer once. A change that is asked of any member of the family runs once, on the master, which
// then brings the zones up to date. So the changing operations of LCCollection begin with a line such as
//
//     if (auto done = GetMultizoneData().RenameLayerThroughMaster(layer, newName)) return *done;
//
// While such a run lasts the family is busy, and the operations that it calls work on the very collection that they are
// called on.
//
// One shared instance without master serves all collections outside a family; on it every operation does nothing.
class MultizoneData {
public:
    explicit MultizoneData(LCCollection* master = nullptr, const std::vector<AString>& zoneNames = {});
    ~MultizoneData();
    MultizoneData(const MultizoneData&) = delete;
    // Takes the zone names, but not the collections, and resets all zones. Does nothing without a master or while the
    // family is busy.
    MultizoneData& operator=(const MultizoneData& source);
    // Takes the zone names and the collections, which belong to this master from now on. Does nothing unless both have
    // a master. The source keeps one zone, "Primary".
    MultizoneData& operator=(MultizoneData&& source);
    static MultizoneData& Empty();

    LCCollection* GetMaster() const { return m_Master; }

    // The index of a zone is the index of its name in GetZoneNames. Zone 0 always exists. It is called "Primary" when
    // no names are given.
    const std::vector<AString>& GetZoneNames() const { return m_ZoneNames.GetNames(); }  // empty for a removed zone
    void SetZoneNames(const std::vector<AString>& names);                                // also resets all zones
    const AString& GetZoneName(ZoneIndex zone) const;                                    // empty for an unknown zone
    ZoneIndex FindZoneIndex(const AString& name) const;  // 0 for an empty name, k_NoZone for an unknown one
    bool HasZone(ZoneIndex zone) const { return m_ZoneNames.IsUsed(zone); }
    bool HasZoneName(const AString& name) const { return m_ZoneNames.Find(name) != UniqueNameList::npos; }
    std::vector<ZoneIndex> GetZones() const;  // the zones in use, ascending

    // LCCollection has the operations that also change the layers.
    ZoneIndex AddZone();              // with a new name "ZoneN"
    bool RemoveZone(ZoneIndex zone);  // refuses zone 0
    bool RenameZone(ZoneIndex zone, const AString& name);
    void EnsureZones(const ZoneSet& zones);  // adds zones until all of these exist, up to k_LastIdZone

    // The collection of a zone. Null when there is no such zone. Without `create` it is also null when the collection
    // has yet to be made or to catch up with the master.
    LCCollection* GetZoneCollection(ZoneIndex zone, bool create);
    bool InvalidateZone(ZoneIndex zone);  // the zone catches up with the master when it is next asked for
    // Does the same for all zones. When a zone is next asked for, it is filled as if it were new. Its old layers live
    // until then.
    void ResetZoneCollections();

    // Runs body(collection) on the master and returns its result. The result is empty when there is no master or the
    // family is busy; the caller then does the work itself. If *propagate is true after the run on the master, the body
    // also runs on the zones. The body may set it.
    template <class Body>
    auto RunOnMaster(Body body, const bool* propagate = nullptr)
        -> std::optional<std::invoke_result_t<Body&, LCCollection&>> {
        if (!m_Master || m_Busy) return {};
        BusyGuard guard(*this);
        std::optional<std::invoke_result_t<Body&, LCCollection&>> result = body(*m_Master);
        if (propagate && *propagate) ForEachZoneCollection(body);
        return result;
    }
    // Calls step(collection) for every zone that is up to date with the master, the highest zone first.
    template <class Step>
    void ForEachZoneCollection(Step step) {
        for (size_t zone = m_Zones.size(); zone-- > 0;)
            if (LCCollection* collection = GetZoneCollection(zone, false)) step(*collection);
    }

    // These operations do more than call the same operation on the master. `zone` is the zone of the collection that
    // was called. They return an empty result where RunOnMaster does.
    //
    // Adds a layer where `placing` says, or appends it if `placing` is null. If the master already has a layer of that
    // name and type, that layer joins the zone instead. Returns the layer of the zone, or null when the master refuses.
    std::optional<LCLayer*> AddThroughMaster(ZoneIndex zone, const LCLayer& layer, const LayerPlacing* placing);
    std::optional<bool> UpdateLayerThroughMaster(ZoneIndex zone, const LCLayer& data, const LCLayer& replaced);
    // If other zones have the layer, too, it is removed from this zone only.
    std::optional<bool> RemoveLayerThroughMaster(ZoneIndex zone, const AString& name, bool updateElevations);
    std::optional<bool> RenameLayerThroughMaster(const LCLayer& layer, const AString& newName);
    std::optional<bool> ShiftThroughMaster(double delta);

    // Lets a master take over the stackup of another family. The master gets the zone names of `source`, and
    // `setLayers` runs while the family is busy. Then each zone that `source` has built passes on its elevation and how
    // it displays its layers.
    template <class SetLayers>
    void AdoptZones(MultizoneData& source, SetLayers setLayers) {
        *this = source;
        BusyGuard guard(*this);
        setLayers();
        CopyZoneDisplayFlags(source);
    }
    void RefreshZoneCollections();  // updates the existing collections from the master

private:
    class BusyGuard {
    public:
        explicit BusyGuard(MultizoneData& data) : m_Data(data), m_Before(data.m_Busy) { data.m_Busy = true; }
        ~BusyGuard() { m_Data.m_Busy = m_Before; }
        BusyGuard(const BusyGuard&) = delete;

    private:
        MultizoneData& m_Data;
        bool m_Before;
    };

    // Never takes `id` for a qualified id, however high it is.
    LCLayer* FindMasterLayer(int id) const;

    // Steps of the operations above; they run while the family is busy.
    LCCollection* TakeSpareZone(ZoneIndex zone);  // updates the zone's collection; null if it has none
    LCCollection& Follow(ZoneIndex zone);         // fills the zone's collection from the master
    void CatchUp();                               // brings all zones that somebody asked for up to date with the master
    std::unique_ptr<LCLayer> MakeZoneCopy(const LCLayer& layer, ZoneIndex zone, const ZoneSet& zones) const;
    LCLayer* JoinZone(ZoneIndex zone, const LCLayer& layer);
    bool UpdateOnMaster(ZoneIndex zone, const LCLayer& data, const LCLayer& replaced);
    // Changes, adds or removes the layer in each zone. With `keepDisplay` each zone goes on displaying it as before.
    void PropagateLayer(const LCLayer& changed, bool keepDisplay = false);
    void CopyZoneDisplayFlags(MultizoneData& source);

    struct Zone {
        enum State {
            k_New,    // the collection is missing, or its content is left from another zone
            k_Stale,  // it has yet to catch up with the master
            k_Follows
        } state = k_New;
        // Null until somebody asks for it. From then on it is kept, because others may hold its layers.
        std::unique_ptr<LCCollection> collection;
    };
    bool m_Busy = false;
    LCCollection* m_Master;
    UniqueNameList m_ZoneNames;
    std::vector<Zone> m_Zones;  // indexed by zone
};
