#pragma once

#include <array>
#include <memory>
#include <span>
#include <vector>

#include "math/geometry/RTree/RTDefs.h"

namespace geom {

class RTree;
struct RTBoxInfo;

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
    virtual void RecomputeBBox() = 0;
    std::unique_ptr<IRTNode> RemoveChildNode(const IRTNode* child);  // null, and reported, for what is no child

    // The work of `RTree` on what lies below a node. Without `found` a search ends at its first hit.
    bool Search(const Box& box, bool boxOnly, std::vector<IRTGeometry*>* found, Unit tolerance);
    bool Visit(const IRTGeometry& query, std::vector<IRTGeometry*>* found, Unit tolerance, int32_t stamp);
    void FindNearest(const IRTGeometry& query, DistanceSegment& best, IRTGeometry*& nearest) const;  // improves both
    IRTNode* FindLeaf(const IRTGeometry& entry, const Box& box, Unit tolerance);  // with an equal entry; or null
    // The leaf whose box, and those above it, grow least by a new entry; of two that grow alike the smaller box takes
    // it.
    IRTNode* ChooseLeaf(const IRTGeometry& entry, Unit tolerance);

    // A walk over the whole tree begins with k_NoIndex. A step answers the leaf of the entry after `index`, or after
    // all below `child`, and sets its index; null at the end.
    static constexpr int k_NoIndex = -1;
    const IRTNode* GetNextGeometry(const IRTNode* child, int& index) const;
    IRTGeometry* GetGeometry(int index) const;  // of a leaf

    void CollectBoxes(std::vector<RTBoxInfo>& boxes) const;
    bool IsValid(Unit tolerance, int& count) const;  // adds the number of entries
    void Dump(AString& text) const;

protected:
    IRTNode* m_Parent = nullptr;
    Box m_BBox;
};

struct RTBoxInfo {  // of a node or an entry, for those who draw the tree
    Box m_Box;
    IRTNode::Type m_NodeType = IRTNode::k_Root;
};

template <class Self, class Member>
class RTMembers_T : public IRTNode {
public:
    bool IsLeaf() const override { return std::is_same_v<Member, IRTGeometry>; }
    size_t GetCount() const override { return m_Count; }
    std::span<const std::unique_ptr<Member>> GetMembers() const { return {m_Members.data(), m_Count}; }
    size_t Find(const Member& member) const;  // the place of an equal one, or the count

    // For a member that finds no room: it and the others are parted. Some go to a new node, which is the answer.
    std::unique_ptr<IRTNode> Split(std::unique_ptr<Member> member, Unit tolerance);
    void RecomputeBBox() override;

protected:
    bool Append(std::unique_ptr<Member>& member);  // takes it, if there is room
    std::unique_ptr<Member> Take(size_t place);

private:
    std::array<std::unique_ptr<Member>, k_MaxMembers> m_Members;
    size_t m_Count = 0;
};

class RTNode final : public RTMembers_T<RTNode, IRTNode> {
public:
    bool AddChild(std::unique_ptr<IRTNode>& node);  // false when it is full: the caller keeps the node then
    std::unique_ptr<IRTNode> PopChild();            // the last, or null

private:
    friend IRTNode;  // removes children
};

class RTLeaf final : public RTMembers_T<RTLeaf, IRTGeometry> {
public:
    bool AddGeometry(std::unique_ptr<IRTGeometry>& entry) { return Append(entry); }  // like `RTNode::AddChild`
    std::unique_ptr<IRTGeometry> RemoveGeometry(const IRTGeometry& entry);  // an equal one, which must be there
    IRTGeometry* GetGeometryAt(int index) const;
    void ReinsertAll(RTree& tree);  // the leaf has left that tree; its entries go back
};

}  // namespace geom
