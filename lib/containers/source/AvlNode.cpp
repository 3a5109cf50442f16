/*
 * Keeps a sequence of nodes in a height-balanced binary tree. Each node stores its balance, the
 * height of its right subtree minus that of its left, and the number of nodes in its subtree.
 * Insert and Remove change the links at one spot and then use Settle, which climbs to the root,
 * rotates where a balance passes 1 or -1, and refreshes the counts. Select, GetIndex and Advance
 * use the counts to find places without walking the sequence. Insert and Remove return the root,
 * which may be another node than before, so callers must keep the result.
 */
#include "containers/AvlNode.h"

#include <cstdlib>
#include <iostream>
#include <string>

#include "plinth/Report.h"

static constexpr AssertSource Assert{"lib/containers/AvlNode"};

using Side = AvlNode::Side;
static Side GetOther_F(Side side) { return side == AvlNode::k_Left ? AvlNode::k_Right : AvlNode::k_Left; }

// Moving about

AvlNode* AvlNode::GetSibling() const {
    AvlNode* parent = GetParent();
    return parent ? parent->GetChild(GetOther_F(GetSide())) : nullptr;
}

AvlNode* AvlNode::_getRoot() {
    AvlNode* node = this;
    while (AvlNode* parent = node->GetParent()) node = parent;
    return node;
}

AvlNode* AvlNode::GetOutermost(Side side) {
    AvlNode* node = this;
    while (AvlNode* child = node->GetChild(side)) node = child;
    return node;
}

AvlNode* AvlNode::GetNeighbor(Side side) const {
    AvlNode* child = GetChild(side);
    return child ? child->GetOutermost(GetOther_F(side)) : GetAncestor(side);
}

// Climbs while the node is its parent's child on `side`. The first ancestor reached from the other
// side is the nearest one towards `side` in the sequence.
AvlNode* AvlNode::GetAncestor(Side side) const {
    const AvlNode* node = this;
    AvlNode* parent = node->GetParent();
    while (parent && node->GetSide() == side) {
        node = parent;
        parent = node->GetParent();
    }
    return parent;
}

// Places in the sequence

static int GetCount_F(const AvlNode* subtree) { return subtree ? subtree->GetCount() : 0; }

AvlNode* AvlNode::Select(int place) {
    if (!Assert(place >= 0, "j >= 0") || !Assert(place < m_SubTreeNodesCount, "j < m_SubTreeNodesCount"))
        return nullptr;
    AvlNode* node = this;
    for (;;) {
        const int before = GetCount_F(node->GetLeft());
        if (place == before) return node;
        node = node->GetChild(place < before ? k_Left : k_Right);
        // Going right leaves out the left subtree and the node itself. With 2 nodes before it,
        // place 5 becomes place 2 in the right subtree.
        if (place > before) place -= before + 1;
    }
}

int AvlNode::GetIndex() const {
    int index = GetCount_F(GetLeft());
    const AvlNode* node = this;
    while (const AvlNode* parent = node->GetParent()) {
        // A right child comes after its parent and the parent's whole left subtree, so both are
        // added. Coming from the left adds nothing.
        if (!node->m_IsLeft) index += GetCount_F(parent->GetLeft()) + 1;
        node = parent;
    }
    return index;
}

AvlNode* AvlNode::Advance(int steps) {
    if (steps == 0) return this;
    if (std::abs(steps) == 1) return GetNeighbor(steps > 0 ? k_Right : k_Left);
    AvlNode* root = _getRoot();
    // The sum has 64 bits, so an index plus a large step can't overflow before the range check
    // turns it into null.
    const int64_t place = int64_t{GetIndex()} + steps;
    return place >= 0 && place < root->m_SubTreeNodesCount ? root->Select(static_cast<int>(place)) : nullptr;
}

AvlNode* AvlNode::GetForward(int steps) { return Assert(steps > 0, "j > 0") ? Advance(steps) : nullptr; }
AvlNode* AvlNode::GetBackward(int steps) { return Assert(steps > 0, "j > 0") ? Retreat(steps) : nullptr; }

// Links and counts

void AvlNode::SetChildren(AvlNode* left, AvlNode* right) {
    m_Child = left ? left : right;
    if (right) {
        right->m_IsLeft = false;
        right->m_Parent = this;
    }
    if (left) {
        left->m_IsLeft = true;
        // With two children, the left one's m_Parent holds its sibling, and the right one's holds
        // the parent. Changing one child can thus affect the link of the other, so both are passed
        // together.
        left->m_Parent = right ? right : this;
    }
    UpdateCount();
}

void AvlNode::SetChildren(Side side, AvlNode* here, AvlNode* there) {
    if (side == k_Right) std::swap(here, there);
    SetChildren(here, there);
}

void AvlNode::UpdateCount() {
    m_SubTreeNodesCount = 1 + GetCount_F(GetLeft()) + GetCount_F(GetRight());
    m_IsModified = true;
}

AvlNode* AvlNode::UpdateCountsToRoot() {
    AvlNode* node = this;
    node->UpdateCount();
    while (AvlNode* parent = node->GetParent()) {
        node = parent;
        node->UpdateCount();
    }
    return node;
}

// Makes the node a tree of its own. Nodes that still link to it aren't told, so it must already be
// out of its tree, unless the whole tree is reset.
void AvlNode::Reset() {
    m_Child = m_Parent = nullptr;
    m_SubTreeNodesCount = 1;
    m_Balance = 0;
    m_IsModified = true;
}

void AvlNode::Retire(AvlNode* next) {
    Reset();
    m_Child = next;
    m_SubTreeNodesCount = k_DeadCount;
}

// Balance

AvlNode* AvlNode::Rebalance() {
    return m_Balance > 1 ? RebalanceRightHeavy() : m_Balance < -1 ? RebalanceLeftHeavy() : this;
}

// The child on the heavy side comes to the top.
AvlNode* AvlNode::Rotate(Side heavy) {
    const Side light = GetOther_F(heavy);
    const int lean = heavy == k_Right ? 1 : -1;
    AvlNode *child = GetChild(heavy), *outer = child->GetChild(heavy), *inner = child->GetChild(light);
    // This node goes first, since the child includes its count right after.
    SetChildren(heavy, inner, GetChild(light));
    child->SetChildren(light, this, outer);
    // Uses the child's old balance, so it must come before the next line. With `lean` 1, a child
    // at 1 leaves both at 0. A child at 0, which a removal can cause, leaves this node at 1 and
    // the child at -1.
    SetBalance(lean - child->m_Balance);
    child->SetBalance(child->m_Balance - lean);
    return child;
}

// The inner child of the child on the heavy side comes to the top, between the two.
AvlNode* AvlNode::RotateTwice(Side heavy) {
    const Side light = GetOther_F(heavy);
    const int lean = heavy == k_Right ? 1 : -1;
    AvlNode *child = GetChild(heavy), *outer = child->GetChild(heavy), *inner = child->GetChild(light);
    AvlNode *forThis = inner->GetChild(light), *forChild = inner->GetChild(heavy);
    SetChildren(heavy, forThis, GetChild(light));
    child->SetChildren(light, forChild, outer);
    inner->SetChildren(light, this, child);
    // If the inner node leaned to the heavy side, the part that this node takes over is one lower,
    // so this node now leans to the light side. In the opposite case the child leans to the heavy
    // side. Both lines need the inner balance, so it is cleared last.
    SetBalance(inner->m_Balance == lean ? -lean : 0);
    child->SetBalance(inner->m_Balance == -lean ? lean : 0);
    inner->SetBalance(0);
    return inner;
}

// Brings balances and counts up to date from this node up to the root, and returns the root. `growth` tells by how much
// the subtree on one side of the node became higher: 1, 0 or -1.
AvlNode* AvlNode::Settle(Side side, int growth) {
    AvlNode* node = this;
    while (growth != 0) {
        // Read before Rebalance, because a rotation rewrites these links.
        AvlNode *parent = node->GetParent(), *sibling = node->GetSibling();
        const Side place = node->GetSide();
        node->SetBalance(node->m_Balance + (side == k_Right ? growth : -growth));
        node = node->Rebalance();
        // If one side grew and the subtree is balanced now, it is as high as before. The same holds if one side shrank
        // and the subtree leans now. Then the nodes above keep their balance.
        if ((node->m_Balance == 0) == (growth > 0)) growth = 0;
        if (!parent) {
            // A rotation may have brought up a node that still links to its former parent.
            node->m_Parent = nullptr;
            return node;
        }
        parent->SetChildren(place, node, sibling);
        node = parent;
        side = place;
    }
    // From here on the heights stay the same, but the counts still change up to the root.
    return node->UpdateCountsToRoot();
}

// Changing a tree

AvlNode* AvlNode::Insert(AvlNode* node, AvlNode* position, Side side) {
    if (!Assert(node, "node_to_insert")) return position ? position->_getRoot() : nullptr;
    node->Reset();
    if (!position) return node;
    // If that side is taken, the free spot next to `position` is at the near end of the subtree
    // there. To come before a node with a left child, the new node becomes the right child of the
    // last node in that left subtree.
    if (AvlNode* child = position->GetChild(side)) {
        side = GetOther_F(side);
        position = child->GetOutermost(side);
    }
    position->SetChildren(side, node, position->GetChild(GetOther_F(side)));
    return position->Settle(side, 1);
}

AvlNode* AvlNode::InsertFirst(AvlNode* node, AvlNode* member) {
    return InsertBefore(node, member ? member->_getRoot()->GetFirstInSubtree() : nullptr);
}

AvlNode* AvlNode::InsertLast(AvlNode* node, AvlNode* member) {
    return InsertAfter(node, member ? member->_getRoot()->GetLastInSubtree() : nullptr);
}

// Leaves the links of the removed node as they were. Insert and DetachOutermost reset them.
AvlNode* AvlNode::Remove(AvlNode* node) {
    AvlNode* heir = node->m_Child;
    const bool hasBoth = node->GetLeft() && node->GetRight();
    if (hasBoth) {  // the neighbour on the higher side, which has one child at most, takes this node's place
        heir = node->GetNeighbor(node->m_Balance < 0 ? k_Left : k_Right);
        // Settles the heights as if the heir were gone. This can rotate nodes further up, so the
        // parent and the sibling are read only afterwards.
        Remove(heir);
    }
    AvlNode *parent = node->GetParent(), *sibling = node->GetSibling();
    if (hasBoth) {
        heir->SetChildren(node->GetLeft(), node->GetRight());
        heir->m_Balance = node->m_Balance;
    }
    if (!parent) {
        if (heir) heir->m_Parent = nullptr;
        return heir;
    }
    parent->SetChildren(node->GetSide(), heir, sibling);
    // With two children, the inner Remove has already settled the heights and the heir has taken
    // over the balance, so only the counts remain to be updated.
    return parent->Settle(node->GetSide(), hasBoth ? 0 : -1);
}

bool AvlNode::InsertOutermost(AvlNode* node, AvlNode*& root, Side side) {
    if (!Assert(root, "root")) return false;
    const int height = GetHeightByBalance(root);
    root = Insert(node, root->GetOutermost(side), side);
    return GetHeightByBalance(root) > height;
}

AvlNode* AvlNode::DetachOutermost(AvlNode*& root, Side side, bool& shrank) {
    shrank = false;
    if (!Assert(root, "root")) return nullptr;
    const int height = GetHeightByBalance(root);
    AvlNode* node = root->GetOutermost(side);
    root = Remove(node);
    node->Reset();
    shrank = GetHeightByBalance(root) < height;
    return node;
}

// Calls visit(node) for all nodes of a subtree, children first.
template <class F>
static void VisitSubtree_F(AvlNode* subtree, const F& visit) {
    if (!subtree) return;
    // Both children are read before any visit, since a visit may clear the left child's link,
    // through which the right one is found.
    AvlNode *left = subtree->GetLeft(), *right = subtree->GetRight();
    VisitSubtree_F(left, visit);
    VisitSubtree_F(right, visit);
    visit(subtree);
}

void AvlNode::ResetSubtree(AvlNode* subtree) {
    VisitSubtree_F(subtree, [](AvlNode* node) { node->Reset(); });
}

void AvlNode::Mirror(AvlNode* subtree) {
    VisitSubtree_F(subtree, [](AvlNode* node) {
        node->SetChildren(node->GetRight(), node->GetLeft());
        node->SetBalance(-node->m_Balance);
    });
}

void AvlNode::MarkPathModified() {
    for (AvlNode* node = this; node; node = node->GetParent()) {
        Assert(node->m_SubTreeNodesCount > 0, "n->m_SubTreeNodesCount > 0");
        node->m_IsModified = true;
    }
}

void AvlNode::MarkSubtreeModified(AvlNode* subtree) {
    VisitSubtree_F(subtree, [](AvlNode* node) {
        Assert(node->m_SubTreeNodesCount > 0, "this->m_SubTreeNodesCount > 0");
        node->m_IsModified = true;
    });
}

// Looking for faults

bool AvlNode::IsValid(AvlNode* subtree) {
    if (!subtree) return true;
    AvlNode *left = subtree->GetLeft(), *right = subtree->GetRight();
    if (left == subtree || right == subtree || !IsValid(left) || !IsValid(right)) return false;
    // Heights are measured from the links and not derived from the balances, so that wrong
    // balances show.
    const int lean = GetHeight(right) - GetHeight(left), count = 1 + GetCount_F(left) + GetCount_F(right);
    if (lean != subtree->m_Balance)
        std::cerr << "Height difference: " << lean << " !=  balance:" << int{subtree->m_Balance} << std::endl;
    else if (std::abs(lean) > 1)
        std::cerr << "Height difference bad: " << lean << std::endl;
    else if (count != subtree->m_SubTreeNodesCount)
        std::cerr << "Count difference: " << count << " !=  balance:" << subtree->m_SubTreeNodesCount << std::endl;
    else
        return true;
    return false;
}

int AvlNode::GetHeight(AvlNode* subtree) {
    return subtree ? 1 + std::max(GetHeight(subtree->GetLeft()), GetHeight(subtree->GetRight())) : 0;
}

int AvlNode::GetHeightByBalance(AvlNode* subtree) {
    int height = 0;
    // The higher side leads to a deepest leaf, so one path is enough, provided that the balances
    // are right.
    for (; subtree; subtree = subtree->GetChild(subtree->m_Balance > 0 ? k_Right : k_Left)) ++height;
    return height;
}

int AvlNode::CountNodes(AvlNode* subtree) {
    int count = 0;
    VisitSubtree_F(subtree, [&](AvlNode*) { ++count; });
    return count;
}

int AvlNode::GetCountImbalance(AvlNode* subtree) {
    int sum = 0;
    VisitSubtree_F(subtree, [&](AvlNode* n) { sum += std::abs(GetCount_F(n->GetLeft()) - GetCount_F(n->GetRight())); });
    return sum;
}

bool AvlNode::Contains(AvlNode* subtree, const AvlNode* node) {
    bool isFound = false;
    // Compares addresses only, so the node may belong to another tree or to none.
    VisitSubtree_F(subtree, [&](AvlNode* each) { isFound |= each == node; });
    return isFound;
}

// Draws the tree turned on its side: right subtrees above their parent, left ones below, each
// level nine columns further in.
void AvlNode::Print(AvlNode* subtree, std::ostream& stream, int depth) {
    if (depth == 0) stream << '\n' << std::string(18, '-') << '\n';
    if (!subtree) {
        if (depth == 0) stream << "< Empty Tree >\n";
        return;
    }
    const std::string indent(9 * static_cast<size_t>(depth) + 1, ' ');
    if (AvlNode* right = subtree->GetRight()) {
        Print(right, stream, depth + 1);
        stream << indent << "_______/\n";
    }
    stream << indent << " C=" << subtree->m_SubTreeNodesCount << " D=" << static_cast<void*>(subtree) << '\n';
    if (AvlNode* left = subtree->GetLeft()) {
        stream << indent << "~~~~~~~\\\n";
        Print(left, stream, depth + 1);
    }
}
