#include "math/geometry/RTree/RTNode.h"

#include <algorithm>

#include "math/geometry/RTree/RTSplit.h"

namespace geom {

// What members differ in
static void SetHolder_F(IRTNode& node, IRTNode* holder) { node.SetParent(holder); }
static void SetHolder_F(IRTGeometry& entry, IRTNode* holder) { entry.SetLeaf(holder); }
static bool AreEqual_F(const IRTNode& a, const IRTNode& b) { return &a == &b; }
static bool AreEqual_F(const IRTGeometry& a, const IRTGeometry& b) { return a.IsEqualTo(b); }

template <class Member>
size_t RTMembers_T<Member>::Find(const Member& member) const {
    const auto isEqual = [&](const std::unique_ptr<Member>& m) { return AreEqual_F(*m, member); };
    return static_cast<size_t>(std::ranges::find_if(GetMembers(), isEqual) - GetMembers().begin());
}

template <class Member>
void RTMembers_T<Member>::Append(std::unique_ptr<Member> member) {
    SetHolder_F(*member, this);
    m_BBox |= member->GetBBox();
    m_Members[m_Count++] = std::move(member);
}

template <class Member>
std::unique_ptr<IRTNode> RTMembers_T<Member>::Add(std::unique_ptr<Member> member, Unit tolerance) {
    if (m_Count < k_MaxMembers) {
        Append(std::move(member));
        return nullptr;
    }
    std::array<std::unique_ptr<Member>, k_MaxMembers + 1> all;
    std::ranges::move(m_Members, all.begin());
    all.back() = std::move(member);
    std::array<Box, k_MaxMembers + 1> boxes;
    std::ranges::transform(all, boxes.begin(), [](const std::unique_ptr<Member>& m) { return m->GetBBox(); });

    const RTSplit::Groups groups = RTSplit::Split(boxes, k_MinMembers, tolerance);
    m_Count = 0;
    m_BBox = Box();
    auto sibling = std::make_unique<RTMembers_T>();
    for (const size_t i : groups.first) Append(std::move(all[i]));
    for (const size_t i : groups.second) sibling->Append(std::move(all[i]));
    return sibling;
}

template <class Member>
std::unique_ptr<Member> RTMembers_T<Member>::Take(size_t place) {
    std::unique_ptr<Member> taken = std::move(m_Members[place]);
    std::move(m_Members.begin() + place + 1, m_Members.begin() + m_Count, m_Members.begin() + place);
    --m_Count;
    SetHolder_F(*taken, nullptr);
    RecomputeBBox();
    return taken;
}

template <class Member>
void RTMembers_T<Member>::RecomputeBBox() {
    m_BBox = Box();
    for (const std::unique_ptr<Member>& member : GetMembers()) m_BBox |= member->GetBBox();
}

template class RTMembers_T<IRTNode>;
template class RTMembers_T<IRTGeometry>;

}  // namespace geom
