#pragma once

#include <array>
#include <memory>
#include <span>

#include "math/geometry/RTree/RTDefs.h"

namespace geom {

// What an R-tree is made of: nodes that hold nodes, and leaves that hold entries. Both own up to four, and at least two
// unless they are the root, and know the box around them.
class IRTNode {
public:
    static constexpr size_t k_MaxMembers = 4, k_MinMembers = 2;
    enum Type : int { k_Root = 0, k_Inner = 1, k_Leaf = 2, k_Entry = 3 };

    virtual ~IRTNode() = default;
    virtual bool IsLeaf() const = 0;
    virtual size_t GetCount() const = 0;
    bool IsUnderfull() const { return GetCount() < k_MinMembers; }
    Type GetNodeType() const { return !m_Parent ? k_Root : IsLeaf() ? k_Leaf : k_Inner; }

    IRTNode* GetParent() const { return m_Parent; }
    void SetParent(IRTNode* parent) { m_Parent = parent; }
    const Box& GetBBox() const { return m_BBox; }

protected:
    IRTNode* m_Parent = nullptr;
    Box m_BBox;
};

template <class Member>
class RTMembers_T : public IRTNode {
public:
    bool IsLeaf() const override { return std::is_same_v<Member, IRTGeometry>; }
    size_t GetCount() const override { return m_Count; }
    std::span<const std::unique_ptr<Member>> GetMembers() const { return {m_Members.data(), m_Count}; }
    size_t Find(const Member& member) const;  // the place of an equal one, or the count

    // When there is no room, the members are parted: some go to a new node, which is the answer.
    std::unique_ptr<IRTNode> Add(std::unique_ptr<Member> member, Unit tolerance);
    std::unique_ptr<Member> Take(size_t place);
    void RecomputeBBox();

private:
    void Append(std::unique_ptr<Member> member);

    std::array<std::unique_ptr<Member>, k_MaxMembers> m_Members;
    size_t m_Count = 0;
};
using RTNode = RTMembers_T<IRTNode>;
using RTLeaf = RTMembers_T<IRTGeometry>;

}  // namespace geom
