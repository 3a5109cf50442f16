#pragma once

#include <map>
#include <vector>

#include "Dravel/SimSetup.h"

// Owns the simulation setups of a cell (see SimulationSettings/SimSetupInfo.h), and finds them by id or by name. The
// case of a name doesn't matter. Removed setups are kept, too, and can be restored. No two live setups have the same
// id.
//
// Reading or restoring can add a second setup with the name of a live one. The later setup is then found by the name.
// The earlier one is found by its id only, and is neither written nor copied.
//
// A copy of the manager shares the mesh operations of its setups with the original. SimSetupInfo.h shows how a setup
// gets operations of its own.
class SimulationSetupMgr {
public:
    static constexpr auto k_ItemName = L"SimSetups";

    SimulationSetupMgr() = default;
    SimulationSetupMgr(const SimulationSetupMgr& other);  // copies the live setups, with their ids
    SimulationSetupMgr& operator=(const SimulationSetupMgr&) = delete;

    SimSetup* AddSimSetup(const AString& name, SimSetupType type);  // null when the name is taken

    // A live setup, or null.
    SimSetup* FindSimSetup(int id) const;
    SimSetup* FindSimSetup(const AString& name) const;

    // Both functions return false for null. They also return false, and assert, when this manager doesn't have the
    // setup. Only live setups can be renamed or removed, and only removed ones restored. A setup that isn't found by
    // its name can't be renamed. The new name must not be empty, and no live setup may have it, not even this one.
    bool RenameSimSetup(SimSetup* simSetup, const AString& name);
    bool MoveSimSetup(SimSetup* simSetup, bool remove);  // takes a live setup out, or restores a removed one

    // Adds a setup for each function block. Always returns 0. A setup that is read or restored keeps its id. A live
    // setup with the same id is deleted if it also has the same name; otherwise it gets a new id. If the text of a
    // setup is damaged, the setup gets what stands before the damage, and its name is added to `damaged`.
    int Read(const io::CBlock& block, std::vector<AString>* damaged = nullptr);
    bool Write(io::CBlock& block) const;  // sorted by name; always returns true

private:
    using SetupsById = std::map<int, std::unique_ptr<SimSetup>>;

    int TakeId();
    SimSetup* File(std::unique_ptr<SimSetup> setup, int id);
    void GiveNewId(SetupsById& setups, int id);
    bool Remove(SimSetup& setup);
    bool Restore(SimSetup& setup);

    std::map<AString, SimSetup*, NoCaseLess> m_ByName;
    SetupsById m_ById, m_Removed;
    std::int64_t m_NextId = 0;  // greater than every id so far
    int m_LowestFreeId = 0;     // no smaller id is free; used once `m_NextId` is too large for an int
};
