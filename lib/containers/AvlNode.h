#pragma once

#include <bit>
#include <cstdint>
#include <iosfwd>

// The head of a node in a balanced tree that keeps a sequence: the nodes have no keys, only an order. Each node knows
// how many nodes its subtree holds, so finding a place in the sequence takes log n steps, like everything else here.
// Containers derive their nodes from it and add what these carry.
//
// A null pointer stands for no node. Operations that change a tree return its new root.
class AvlNode {
public:
    enum Side : bool { k_Left, k_Right };

    AvlNode() = default;
    AvlNode(const AvlNode&) = delete;
    AvlNode& operator=(const AvlNode&) = delete;

    // Moving about

    AvlNode* GetChild(Side side) const { return side == k_Left ? GetLeft() : GetRight(); }
    AvlNode* GetLeft() const { return m_Child && m_Child->m_IsLeft ? m_Child : nullptr; }
    AvlNode* GetRight() const;
    AvlNode* GetParent() const;
    AvlNode* GetSibling() const;
    AvlNode* _getRoot();

    AvlNode* GetOutermost(Side side);  // the first or last node of its subtree
    AvlNode* GetFirstInSubtree() { return GetOutermost(k_Left); }
    AvlNode* GetLastInSubtree() { return GetOutermost(k_Right); }

    // GetNeighbor returns the next node of the sequence on the given side. GetAncestor does the same, but skips the
    // subtree of this node. Both return null past the ends.
    AvlNode* GetNeighbor(Side side) const;
    AvlNode* GetNext() const { return GetNeighbor(k_Right); }
    AvlNode* GetPrevious() const { return GetNeighbor(k_Left); }
    AvlNode* GetAncestor(Side side) const;
    AvlNode* GetNextAncestor() const { return GetAncestor(k_Right); }
    AvlNode* GetPrevAncestor() const { return GetAncestor(k_Left); }

    // Places in the sequence, counted from 0

    int GetCount() const { return m_SubTreeNodesCount; }  // of the subtree
    AvlNode* Select(int place);                           // in the subtree; null outside it
    AvlNode* SelectFromEnd(int place) { return Select(m_SubTreeNodesCount - place - 1); }
    int GetIndex() const;         // in the whole tree
    AvlNode* Advance(int steps);  // negative steps go back; null past the ends
    AvlNode* Retreat(int steps) { return Advance(-steps); }
    AvlNode* GetForward(int steps);  // `steps` must be at least 1 for these two
    AvlNode* GetBackward(int steps);

    // Changing a tree

    // Puts a node beside `position`. When that is null, the node becomes a tree of its own.
    static AvlNode* Insert(AvlNode* node, AvlNode* position, Side side);
    static AvlNode* InsertAfter(AvlNode* node, AvlNode* position) { return Insert(node, position, k_Right); }
    static AvlNode* InsertBefore(AvlNode* node, AvlNode* position) { return Insert(node, position, k_Left); }
    // Puts a node at an end of the tree that holds `member`.
    static AvlNode* InsertFirst(AvlNode* node, AvlNode* member);
    static AvlNode* InsertLast(AvlNode* node, AvlNode* member);
    // Takes a node out, but leaves it as it was; `Reset` makes it a new one.
    static AvlNode* Remove(AvlNode* node);
    void Reset();
    static void ResetSubtree(AvlNode* subtree);
    // These insert and detach at the ends of a subtree that has no parent, and keep `root` up to date. They tell
    // whether its height changed, which matters to a caller who hangs it into another tree. A detached node is like a
    // new one.
    static bool InsertAsFirstInSubtree(AvlNode* node, AvlNode*& root) { return InsertOutermost(node, root, k_Left); }
    static bool InsertAsLastInSubtree(AvlNode* node, AvlNode*& root) { return InsertOutermost(node, root, k_Right); }
    static AvlNode* DetachFirstInSubtree(AvlNode*& root, bool& shrank) { return DetachOutermost(root, k_Left, shrank); }
    static AvlNode* DetachLastInSubtree(AvlNode*& root, bool& shrank) { return DetachOutermost(root, k_Right, shrank); }
    // Reverses the sequence of a subtree.
    static void Mirror(AvlNode* subtree);
    // Makes a tree of `count` nodes. next() returns them one by one, in their order.
    template <class F>
    static AvlNode* BuildBalanced(unsigned count, F& next);

    // Containers may sum something up over subtrees, which has to follow every change. So a node is marked when its
    // subtree changed, and then all nodes above it are marked, too.

    bool IsModified() const { return m_IsModified; }
    void SetUpToDate() { m_IsModified = false; }
    void MarkPathModified();
    static void MarkSubtreeModified(AvlNode* subtree);

    // Nodes out of use are kept in a list. GetCount returns k_DeadCount for them, so that assertions can notice when
    // one is still used.
    static constexpr int k_DeadCount = -12345;
    void Retire(AvlNode* next);
    AvlNode* GetNextRetired() const { return m_Child; }

    // For those who look for faults

    static bool IsValid(AvlNode* subtree);  // prints the first fault to the standard error stream
    static int GetHeight(AvlNode* subtree);
    static int GetHeightByBalance(AvlNode* subtree);  // computed from the balances
    static int CountNodes(AvlNode* subtree);
    static int GetCountImbalance(
        AvlNode* subtree);  // the sum over all nodes of how much the counts on both sides differ
    static bool Contains(AvlNode* subtree, const AvlNode* node);
    static void Print(AvlNode* subtree, std::ostream& stream,
                      int depth = 0);  // the root on the left, the last node on top

private:
    void SetChildren(AvlNode* left, AvlNode* right);
    void SetChildren(Side side, AvlNode* here, AvlNode* there);
    void UpdateCount();
    AvlNode* UpdateCountsToRoot();
    static bool InsertOutermost(AvlNode* node, AvlNode*& root, Side side);
    static AvlNode* DetachOutermost(AvlNode*& root, Side side, bool& shrank);
    AvlNode* Settle(Side side, int growth);

    // These balance the subtree with this top, whose halves may differ by 2 in height, and return its new top.
    AvlNode* Rebalance();
    AvlNode* RebalanceRightHeavy() { return GetRight()->m_Balance < 0 ? RotateRightLeft() : RotateLeft(); }
    AvlNode* RebalanceLeftHeavy() { return GetLeft()->m_Balance > 0 ? RotateLeftRight() : RotateRight(); }
    AvlNode* RotateLeft() { return Rotate(k_Right); }
    AvlNode* RotateRight() { return Rotate(k_Left); }
    AvlNode* RotateRightLeft() { return RotateTwice(k_Right); }
    AvlNode* RotateLeftRight() { return RotateTwice(k_Left); }
    AvlNode* Rotate(Side heavy);
    AvlNode* RotateTwice(Side heavy);

    void SetBalance(int balance) { m_Balance = static_cast<int8_t>(balance); }
    Side GetSide() const { return m_IsLeft ? k_Left : k_Right; }

    // Two pointers do for parent and children: a node points to its left child or, without one, to the right. The left
    // child points to its sibling or, without one, to the parent; the right child to the parent.
    AvlNode* m_Child = nullptr;
    AvlNode* m_Parent = nullptr;
    int32_t m_SubTreeNodesCount = 1;
    int8_t m_Balance = 0;   // the height of the right subtree less that of the left one
    bool m_IsLeft = false;  // means nothing for a root
    bool m_IsModified = true;
};

inline AvlNode* AvlNode::GetRight() const {
    if (!m_Child || !m_Child->m_IsLeft) return m_Child;
    return m_Child->m_Parent == this ? nullptr : m_Child->m_Parent;
}

inline AvlNode* AvlNode::GetParent() const {
    const bool isSibling = m_Parent && m_IsLeft && m_Parent->m_Child != this;
    return isSibling ? m_Parent->m_Parent : m_Parent;
}

template <class F>
AvlNode* AvlNode::BuildBalanced(unsigned count, F& next) {
    if (count == 0) return nullptr;
    const unsigned onLeft = count / 2, onRight = count - 1 - onLeft;
    AvlNode* left = BuildBalanced(onLeft, next);
    AvlNode* top = next();
    top->SetChildren(left, BuildBalanced(onRight, next));
    top->SetBalance(static_cast<int>(std::bit_width(onRight)) - static_cast<int>(std::bit_width(onLeft)));  // heights
    return top;
}
