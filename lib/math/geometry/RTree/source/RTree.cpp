/*
 * Keeps entries in a tree of nested boxes and owns them through its root. Reinsert puts an entry
 * into a leaf and hands a split upwards until a parent has room or a new root is needed; Remove
 * takes an entry out and lets CondenseTree clear up what has become too small. Searches start at
 * the root and give out plain pointers to entries that the tree still owns. Visits share a counter
 * of stamps, by which entries already reported are known again, and CollectConnected is built on
 * them.
 */
#include "math/geometry/RTree/RTree.h"

#include <unordered_set>

#include "math/geometry/RTree/RTNode.h"

namespace geom {

RTree::RTree(const GeomTolerance& tolerance) : m_Tolerance(tolerance.m_Unit) {}
RTree::~RTree() = default;

// Changes

bool RTree::Reinsert(std::unique_ptr<IRTGeometry> entry) {
    if (!Assert(entry != nullptr, "geometry != 0")) return false;
    entry->SetQueryStamp(-1);  // a copy may bring the number of a search in another tree
    if (!m_Root) m_Root = std::make_unique<RTLeaf>();
    auto* leaf = static_cast<RTLeaf*>(m_Root->ChooseLeaf(*entry, m_Tolerance));
    std::unique_ptr<IRTNode> sibling;
    // A full leaf leaves the entry with the caller, so Split can still take it. The new leaf that
    // comes back needs a place in a parent.
    if (!leaf->AddGeometry(entry)) sibling = leaf->Split(std::move(entry), m_Tolerance);
    // The walk reaches the root even without a split, since the entry may enlarge the box of each
    // node above it.
    for (IRTNode* above = leaf->GetParent(); above; above = above->GetParent()) {
        auto* node = static_cast<RTNode*>(above);
        // This relies on AddChild emptying the pointer when there is room; otherwise the next
        // level would place the sibling again.
        if (sibling && !node->AddChild(sibling)) sibling = node->Split(std::move(sibling), m_Tolerance);
        node->RecomputeBBox();
    }
    // A sibling left over here is the other half of the old root. The new root must take the old
    // one before m_Root is replaced, because m_Root owns it.
    if (sibling) {
        auto root = std::make_unique<RTNode>();
        root->AddChild(m_Root);
        root->AddChild(sibling);
        m_Root = std::move(root);
    }
    return true;
}

std::unique_ptr<IRTGeometry> RTree::Remove(const IRTGeometry& entry) {
    auto* leaf = static_cast<RTLeaf*>(FindLeaf(entry));
    if (!leaf) return nullptr;
    // The stored entry itself goes back to the caller and outlives the clearing up, so the
    // argument may be that very entry.
    std::unique_ptr<IRTGeometry> removed = leaf->RemoveGeometry(entry);
    CondenseTree(leaf);
    return removed;
}

// Dissolves nodes that hold too few members, from a leaf upwards. Their child nodes move one level up; the entries of a
// leaf are inserted again.
void RTree::CondenseTree(IRTNode* leaf) {
    std::unique_ptr<IRTNode> looseLeaf;
    IRTNode* node = leaf;
    while (IRTNode* above = node->GetParent()) {
        auto* parent = static_cast<RTNode*>(above);
        if (node->IsUnderfull()) {
            // Taking the node out first frees its place for a child that moves up. The pointer
            // also keeps the node alive while its children are taken from it.
            std::unique_ptr<IRTNode> dissolved = parent->RemoveChildNode(node);
            if (node->IsLeaf())
                looseLeaf = std::move(dissolved);
            else
                while (std::unique_ptr<IRTNode> child = static_cast<RTNode*>(node)->PopChild())
                    parent->AddChild(child);  // the node has one child at most, so there is room
        }
        parent->RecomputeBBox();
        node = parent;
    }
    // The walk stops below the root, so a root with a single child stays. It goes only when it is
    // empty.
    if (m_Root->GetCount() == 0) m_Root.reset();
    // This waits for the end of the walk, because inserting may split nodes or replace the root.
    if (looseLeaf) static_cast<RTLeaf&>(*looseLeaf).ReinsertAll(*this);
}

// Searches

Box RTree::GetBBox() const { return m_Root ? m_Root->GetBBox() : Box(); }

// The leaf with an entry equal to this one, or null.
IRTNode* RTree::FindLeaf(const IRTGeometry& entry) const {
    if (!m_Root) return nullptr;
    // A stored entry knows its leaf, which saves the search. Climbing to the root shows whether
    // that leaf belongs to this tree; if not, the entry is looked for by its box.
    if (IRTNode* leaf = entry.GetLeaf()) {
        const IRTNode* root = leaf;
        while (root->GetParent()) root = root->GetParent();
        if (Assert(root == m_Root.get(), "node == m_Root") &&
            static_cast<const RTLeaf*>(leaf)->Find(entry) < leaf->GetCount())
            return leaf;
    }
    return m_Root->FindLeaf(entry, entry.GetBBox(), m_Tolerance);
}

IRTGeometry* RTree::Find(const IRTGeometry& entry) const {
    const auto* leaf = static_cast<const RTLeaf*>(FindLeaf(entry));
    return leaf ? leaf->GetGeometryAt(static_cast<int>(leaf->Find(entry))) : nullptr;
}

void RTree::Search(const Box& box, bool boxOnly, std::vector<IRTGeometry*>& found) const {
    if (m_Root) m_Root->Search(box, boxOnly, &found, m_Tolerance);
}

bool RTree::Intersects(const Box& box, bool boxOnly) const {
    return m_Root && m_Root->Search(box, boxOnly, nullptr, m_Tolerance);
}

IRTGeometry* RTree::FindNearest(const IRTGeometry& query, DistanceSegment& approach) const {
    // Starting from an infinite length lets a real approach win, whatever the caller passed in.
    approach = DistanceSegment();
    IRTGeometry* nearest = nullptr;
    if (m_Root) m_Root->FindNearest(query, approach, nearest);
    return nearest;
}

bool RTree::Visit(const IRTGeometry& query, std::vector<IRTGeometry*>* found, bool newStamp) {
    if (!m_Root) return false;
    // A new number makes entries from earlier visits count as unseen. Without it, the visit goes
    // on from the last one and passes over what that has met.
    if (newStamp) ++m_QueryStamp;
    return m_Root->Visit(query, found, m_Tolerance, m_QueryStamp);
}

bool RTree::CollectConnected(const IRTGeometry& start, std::vector<IRTGeometry*>& found, bool newStamp) {
    // Entries don't have to remember stamps, so `known` recognises entries that are found again.
    std::unordered_set<const IRTGeometry*> known(found.begin(), found.end());
    std::vector<IRTGeometry*> met;
    Visit(start, &met, newStamp);
    // The list is also the queue: each entry appended here becomes a query in its turn. Entries
    // that the caller passed in are not followed, but they do count for the result. The loop ends
    // because `known` lets an entry in only once.
    for (size_t next = found.size();; ++next) {
        for (IRTGeometry* entry : met)
            if (known.insert(entry).second) found.push_back(entry);
        if (next == found.size()) return !found.empty();
        met.clear();
        Visit(*found[next], &met, false);
    }
}

// Walks

RTree::Iterator RTree::begin() const { return Iterator(m_Root.get()); }

RTree::Iterator::Iterator(const IRTNode* root) {
    // A null leaf stands for the end of the walk.
    if (root) m_Leaf = root->GetNextGeometry(nullptr, m_Index);
}

IRTGeometry* RTree::Iterator::operator*() const {
    return Assert(m_Leaf, "geom != 0") ? m_Leaf->GetGeometry(m_Index) : nullptr;
}

RTree::Iterator& RTree::Iterator::operator++() {
    if (Assert(m_Leaf, "geom != 0")) m_Leaf = m_Leaf->GetNextGeometry(nullptr, m_Index);
    return *this;
}

// Debugging

void RTree::CollectBoxes(std::vector<RTBoxInfo>& boxes) const {
    if (m_Root) m_Root->CollectBoxes(boxes);
}

bool RTree::IsValid(int expectedCount) const {
    if (!m_Root) return true;
    int count = 0;
    const bool isValid = m_Root->IsValid(m_Tolerance, count);
    // The count is compared first, so a wrong one is reported even if the nodes are invalid too.
    return Assert(expectedCount <= 0 || count == expectedCount, "n_geometry == geom_count") && isValid;
}

AString RTree::ToString() const {
    if (!m_Root) return {};
    // Only the low 32 bits fit the eight digits, so this is a label rather than a full address.
    AString text = AString::Format(L"ROOT:%8.8x\n", static_cast<uint32_t>(reinterpret_cast<uintptr_t>(m_Root.get())));
    m_Root->Dump(text);
    return text;
}

void RTree::Dump() const { HvxDebug(0, L"%s", ToString()); }

}  // namespace geom
