#pragma once

#include <array>
#include <memory>
#include <span>
#include <vector>

#include "math/geometry/RTree/RTDefs.h"

namespace geom {

class RTree;
struct RTBoxInfo;

// An R-tree is made of nodes, which hold other nodes, and leaves, which hold entries. Each of them owns up to four
// members, and at least two unless it is the root. It knows the box around its members.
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
    // Returns null, and reports it, when `child` isn't a child of this node.
    std::unique_ptr<IRTNode> RemoveChildNode(const IRTNode* child);

    // These do the work of `RTree` on everything below a node. Without `found` a search ends at its first hit.
    bool Search(const Box& box, bool boxOnly, std::vector<IRTGeometry*>* found, Unit tolerance);
    bool Visit(const IRTGeometry& query, std::vector<IRTGeometry*>* found, Unit tolerance, int32_t stamp);
    // Updates `best` and `nearest` when it finds a better entry.
    void FindNearest(const IRTGeometry& query, DistanceSegment& best, IRTGeometry*& nearest) const;
    // The leaf with an equal entry, or null.
    IRTNode* FindLeaf(const IRTGeometry& entry, const Box& box, Unit tolerance);
    // The leaf for a new entry. On every level the search goes on in the child whose box grows least in area. Among
    // several that grow alike, the box with the smallest area counts, then the one that grows least in width and height
    // together, then their order by x range, then y range.
    IRTNode* ChooseLeaf(const IRTGeometry& entry, Unit tolerance);

    // One step of a walk over all entries, which begins with k_NoIndex. Returns the leaf that holds the next entry, and
    // sets `index` to the entry's place there; null at the end. In a leaf the next entry is the one after `index`; in a
    // node it is the first one after everything below `child`.
    static constexpr int k_NoIndex = -1;
    const IRTNode* GetNextGeometry(const IRTNode* child, int& index) const;
    IRTGeometry* GetGeometry(int index) const;  // only for leaves

    void CollectBoxes(std::vector<RTBoxInfo>& boxes) const;
    bool IsValid(Unit tolerance, int& count) const;  // adds the number of entries to `count`
    void Dump(AString& text) const;

protected:
    IRTNode* m_Parent = nullptr;
    Box m_BBox;
};

struct RTBoxInfo {  // the box of a node or an entry, for drawing the tree
    Box m_Box;
    IRTNode::Type m_NodeType = IRTNode::k_Root;
};

template <class Self, class Member>
class RTMembers_T : public IRTNode {
public:
    bool IsLeaf() const override { return std::is_same_v<Member, IRTGeometry>; }
    size_t GetCount() const override { return m_Count; }
    std::span<const std::unique_ptr<Member>> GetMembers() const { return {m_Members.data(), m_Count}; }
    size_t Find(const Member& member) const;  // the place of an equal member; the count if there is none

    // Takes a member for which there is no room. It and the others are divided between this node and a new one, which
    // is returned.
    std::unique_ptr<IRTNode> Split(std::unique_ptr<Member> member, Unit tolerance);
    void RecomputeBBox() override;

protected:
    bool Append(std::unique_ptr<Member>& member);  // takes the member if there is room
    std::unique_ptr<Member> Take(size_t place);

private:
    std::array<std::unique_ptr<Member>, k_MaxMembers> m_Members;
    size_t m_Count = 0;
};

class RTNode final : public RTMembers_T<RTNode, IRTNode> {
public:
    bool AddChild(std::unique_ptr<IRTNode>& node);  // false when it is full: the caller keeps the node then
    std::unique_ptr<IRTNode> PopChild();            // the last child, or null

private:
    friend IRTNode;  // removes children
};

class RTLeaf final : public RTMembers_T<RTLeaf, IRTGeometry> {
public:
    bool AddGeometry(std::unique_ptr<IRTGeometry>& entry) { return Append(entry); }  // like `RTNode::AddChild`
    // Removes an equal entry, which must be there.
    std::unique_ptr<IRTGeometry> RemoveGeometry(const IRTGeometry& entry);
    IRTGeometry* GetGeometryAt(int index) const;
    void ReinsertAll(RTree& tree);  // puts all entries back into the tree that the leaf has left
};

}  // namespace geom
