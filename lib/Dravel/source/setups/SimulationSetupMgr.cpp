/*
 * Setups are owned by id in m_ById, while m_ByName holds plain pointers to them for lookup by
 * name. New, copied, read and restored setups all go through File, which keeps both maps and the
 * id counter in step. A removed setup moves to m_Removed instead of being destroyed, so pointers
 * to it stay valid and it can be restored. Writing and copying go by m_ByName and so leave removed
 * setups out.
 */
#include "Dravel/SimulationSetupMgr.h"

#include "plinth/Report.h"

namespace {
constexpr AssertSource Assert{"lib/Dravel/source/SimulationSetupMgr"};
constexpr char k_HasId[] = "simSetup->GetId() >= 0", k_NotFound[] = "!\"Simulation setup not found.\"",
               k_NameExists[] = "!\"Simulation setup name exists.\"",
               k_SameNameExists[] = "!\"Simulation setup with same name exists.\"";

// A setup as it is stored.
struct StoredSetup {
    int id = SimSetup::k_NoId;
    AString name;
    int type = int(SimSetupType::kVORT);
    AString info;  // packed

    void Exchange(io::CBlock& func, bool read) {
        io::DoDataExchange(func, read, L"id", id);
        io::DoDataExchange(func, read, L"n", name);
        io::DoDataExchange(func, read, L"t", type);
        io::DoDataExchange(func, read, L"v", info);
    }
};
}  // namespace

// Each setup is cloned and keeps its id. Removed setups aren't copied, but the counter is, so
// their ids aren't handed out while it still fits an int.
SimulationSetupMgr::SimulationSetupMgr(const SimulationSetupMgr& other) : m_NextId(other.m_NextId) {
    for (const auto& [name, setup] : other.m_ByName) File(std::make_unique<SimSetup>(*setup), setup->m_Id);
}

// Ids count upwards until the counter leaves the range of int. From then on the lowest id that
// neither a live nor a removed setup has is taken. That id isn't reserved: the caller has to file
// a setup under it before asking for another.
int SimulationSetupMgr::TakeId() {
    if (std::in_range<int>(m_NextId)) return int(m_NextId++);
    while (m_ById.contains(m_LowestFreeId) || m_Removed.contains(m_LowestFreeId)) ++m_LowestFreeId;
    return m_LowestFreeId;
}

// Gives the setup that has this id a new one, so that the id is free. `setups` are the live or the removed ones.
void SimulationSetupMgr::GiveNewId(SetupsById& setups, int id) {
    if (!setups.contains(id)) return;
    const int newId = TakeId();
    // Moving the map node leaves the setup at its address, so m_ByName and the callers' pointers
    // still hold. The key and the setup's own id have to change together.
    auto moved = setups.extract(id);
    moved.key() = moved.mapped()->m_Id = newId;
    setups.insert(std::move(moved));
}

SimSetup* SimulationSetupMgr::File(std::unique_ptr<SimSetup> setup, int id) {
    // The sum is made in 64 bits, since an id of 2147483647 would overflow an int. The counter
    // passes `id` before GiveNewId below may ask for another one.
    m_NextId = std::max(m_NextId, std::int64_t(id) + 1);
    const SimSetup* earlier = FindSimSetup(id);
    // A setup with another name gives way and gets a new id. One with the same name, whatever its
    // case, is replaced and destroyed by the assignment to m_ById below.
    if (earlier && earlier->m_Name.CompareNoCase(setup->m_Name) != 0) GiveNewId(m_ById, id);
    setup->m_Id = id;
    SimSetup* filed = (m_ById[id] = std::move(setup)).get();
    return m_ByName[filed->m_Name] = filed;
}

SimSetup* SimulationSetupMgr::AddSimSetup(const AString& name, SimSetupType type) {
    return m_ByName.contains(name) ? nullptr : File(std::make_unique<SimSetup>(name, type), TakeId());
}

SimSetup* SimulationSetupMgr::FindSimSetup(int id) const {
    const auto found = m_ById.find(id);
    return found == m_ById.end() ? nullptr : found->second.get();
}

SimSetup* SimulationSetupMgr::FindSimSetup(const AString& name) const {
    const auto found = m_ByName.find(name);
    return found == m_ByName.end() ? nullptr : found->second;
}

// The new name must be free, so renaming a setup to the name it has fails as well.
bool SimulationSetupMgr::RenameSimSetup(SimSetup* simSetup, const AString& name) {
    if (!simSetup || name.empty()) return false;
    Assert(simSetup->GetId() >= 0, k_HasId);
    if (!Assert(FindSimSetup(simSetup->m_Name) == simSetup && FindSimSetup(simSetup->m_Id) == simSetup, k_NotFound))
        return false;
    if (!Assert(!m_ByName.contains(name), k_NameExists)) return false;
    m_ByName.emplace(name, simSetup);
    // The old name is the key to erase, so it has to go before m_Name changes.
    m_ByName.erase(simSetup->m_Name);
    simSetup->m_Name = name;
    return true;
}

bool SimulationSetupMgr::MoveSimSetup(SimSetup* simSetup, bool remove) {
    if (!simSetup) return false;
    Assert(simSetup->GetId() >= 0, k_HasId);
    return remove ? Remove(*simSetup) : Restore(*simSetup);
}

bool SimulationSetupMgr::Remove(SimSetup& setup) {
    if (!Assert(m_ByName.contains(setup.m_Name) && FindSimSetup(setup.m_Id) == &setup, k_NotFound)) return false;
    // A later setup may have taken over the name in File; its entry stays then.
    if (FindSimSetup(setup.m_Name) == &setup) m_ByName.erase(setup.m_Name);
    // An earlier removed setup may have the same id, for example when a setup 3 was removed and
    // another 3 was read since. The earlier one gets a new id, as insert would not take a second
    // 3.
    GiveNewId(m_Removed, setup.m_Id);
    m_Removed.insert(m_ById.extract(setup.m_Id));
    return true;
}

bool SimulationSetupMgr::Restore(SimSetup& setup) {
    const auto removed = m_Removed.find(setup.m_Id);
    if (!Assert(removed != m_Removed.end() && removed->second.get() == &setup, k_NotFound)) return false;
    // These two checks just report. File settles a clash of ids between setups with different
    // names.
    Assert(!m_ByName.contains(setup.m_Name), k_SameNameExists);
    Assert(!m_ById.contains(setup.m_Id), k_SameNameExists);
    File(std::move(m_Removed.extract(removed).mapped()), setup.m_Id);
    return true;
}

int SimulationSetupMgr::Read(const io::CBlock& block, std::vector<AString>* damaged) {
    for (const io::CBlock_item& item : block.Items()) {
        if (!item.AsFunc()) continue;
        StoredSetup stored;
        stored.Exchange(const_cast<io::CBlock&>(*item.AsFunc()), /*read=*/true);  // reading doesn't change it
        auto setup = std::make_unique<SimSetup>(stored.name, SimSetupType(stored.type));
        // The text of an older setup may lack some items; that is no damage.
        const bool isWhole =
            setup->m_Info.Unpack(stored.info) || stored.info.empty() || io::CBlock().Unpack(stored.info);
        if (!isWhole && damaged) damaged->push_back(stored.name);
        // Unpacking bypasses SetSimSetupInfo, so the meshing parameters have to be derived here.
        setup->UpdateMeshingParams();
        // A damaged setup is filed too, with what could be read.
        File(std::move(setup), stored.id < 0 ? TakeId() : stored.id);
    }
    return io::kReadOk;
}

bool SimulationSetupMgr::Write(io::CBlock& block) const {
    for (const auto& [name, setup] : m_ByName) {
        StoredSetup stored{setup->m_Id, setup->m_Name, int(setup->m_Info.GetSimSetupType()), setup->m_Info.Pack()};
        stored.Exchange(block.AddFunc(L"SimSetup"), /*read=*/false);
    }
    return true;
}
