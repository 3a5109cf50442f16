#pragma once

#include <map>
#include <vector>

#include "Dravel/SimSetup.h"

// The simulation setups of a cell (see SimulationSettings/SimSetupInfo.h), by id and by name without regard to case.
// It owns them, also the removed ones, which can be restored. No two live setups have the same id. Where reading or
// restoring brings a name twice, it means the later setup; the earlier is then found by its id alone, and is neither
// written nor copied.
//
// A copy of the manager shares the mesh operations of its setups with the original. SimSetupInfo.h shows how a setup
// gets operations of its own.
class SimulationSetupMgr {
public:
    static constexpr auto k_ItemName = L"SimSetups";

    SimulationSetupMgr() = default;
    SimulationSetupMgr(const SimulationSetupMgr& other);  // the live setups, with their ids
    SimulationSetupMgr& operator=(const SimulationSetupMgr&) = delete;

    SimSetup* AddSimSetup(const AString& name, SimSetupType type);  // null when the name is taken

    // A live setup, or null.
    SimSetup* FindSimSetup(int id) const;
    SimSetup* FindSimSetup(const AString& name) const;

    // These two answer false for null, and also assert for a setup that is not where they expect it. A new name must be
    // neither empty nor taken, not even by the setup itself.
    bool RenameSimSetup(SimSetup* simSetup, const AString& name);
    bool MoveSimSetup(SimSetup* simSetup, bool remove);  // takes a live setup out, or restores a removed one

    // Adds a setup for each function block; always 0. A setup that is read or restored keeps its id. A live one that
    // has that id too is deleted when it has the same name, and otherwise gets a new id. A setup whose own text is
    // damaged has what stands before the damage; its name is added to `damaged`.
    int Read(const io::CBlock& block, std::vector<AString>* damaged = nullptr);
    bool Write(io::CBlock& block) const;  // in the order of the names; always true

private:
    using SetupsById = std::map<int, std::unique_ptr<SimSetup>>;

    int TakeId();
    SimSetup* File(std::unique_ptr<SimSetup> setup, int id);
    void GiveNewId(SetupsById& setups, int id);
    bool Remove(SimSetup& setup);
    bool Restore(SimSetup& setup);

    std::map<AString, SimSetup*, NoCaseLess> m_ByName;
    SetupsById m_ById, m_Removed;
    std::int64_t m_NextId = 0;  // above all ids so far
    int m_LowestFreeId = 0;     // no id below it is free; serves once there is no int above all ids
};
