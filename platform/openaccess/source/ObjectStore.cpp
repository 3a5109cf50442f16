#include <algorithm>
#include <memory>

#include "Internals.h"

namespace OpenAccess_4 {

void NameIndex::Add(const std::string& name, std::uint32_t index) {
    if (m_Indices) (*m_Indices)[name].insert(index);
}

void NameIndex::Remove(const std::string& name, std::uint32_t index) {
    if (!m_Indices) return;
    const auto found = m_Indices->find(name);
    found->second.erase(index);
    if (found->second.empty()) m_Indices->erase(found);
}

ObjectStore::ObjectStore() : tables(k_KindCount, &pool) {}

ObjectStore::~ObjectStore() { DestroyObjects(OwningClasses()); }

template <class... Classes>
void ObjectStore::DestroyObjects(ClassList<Classes...>) {
    for (std::size_t kind = 0; kind < k_KindCount; ++kind) {
        if (((oaKind(kind) != Classes::kKind) && ...)) continue;
        for (oaObject* object : tables[kind]) {
            (void)((as<Classes>(object) && (std::destroy_at(static_cast<Classes*>(object)), true)) || ...);
        }
    }
}

ObjectStore::Property& ObjectStore::Add(const oaAppDef* def, std::uint32_t definition, Values values) {
    if (definition >= places.size()) places.resize(definition + 1);
    properties.push_back({def, std::move(values)});
    places[definition] = static_cast<std::uint32_t>(properties.size());
    return properties.back();
}

std::span<const std::uint32_t> ObjectStore::GetCandidates(oaKind kind, std::uint32_t object) const {
    const auto& blocks = m_Candidates[std::size_t(kind)];
    if (object / k_BlockSize >= blocks.size()) return {};
    return blocks[object / k_BlockSize];
}

void ObjectStore::AddCandidate(oaKind kind, std::uint32_t block, const Property& property) {
    auto& blocks = m_Candidates[std::size_t(kind)];
    if (block >= blocks.size()) blocks.resize(block + 1);
    std::vector<std::uint32_t>& candidates = blocks[block];
    const auto place = static_cast<std::uint32_t>(&property - properties.data());
    const auto next = std::ranges::lower_bound(candidates, place);
    if (next == candidates.end() || *next != place) candidates.insert(next, place);
}

std::span<oaPoint> ObjectStore::MakePoints(std::size_t count) {
    if (count * sizeof(oaPoint) > Pool::k_LargestSmall) return m_LongOutlines.emplace_back(count);
    oaPoint* points = std::pmr::polymorphic_allocator<oaPoint>(&pool).allocate(count);
    std::uninitialized_default_construct_n(points, count);
    return {points, count};
}

std::span<const oaPoint> ObjectStore::Keep(std::span<const oaPoint> points) {
    const std::span<oaPoint> kept = MakePoints(points.size());
    std::ranges::copy(points, kept.begin());
    return kept;
}

}  // namespace OpenAccess_4
