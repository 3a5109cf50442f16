#include "math/geometry/RTree/RTree.h"

#include <algorithm>
#include <unordered_set>

#include "math/geometry/RTree/RTNode.h"

namespace geom {

RTree::RTree(const GeomTolerance& tolerance) : m_Tolerance(tolerance.m_Unit) {}
RTree::~RTree() = default;

static const RTNode& ToNode_F(const IRTNode& node) { return static_cast<const RTNode&>(node); }
static const RTLeaf& ToLeaf_F(const IRTNode& node) { return static_cast<const RTLeaf&>(node); }

// Members lie anywhere in memory: all of a node's are sent for before the first is looked at.
template <class Member>
static auto FetchMembers_F(const RTMembers_T<Member>& node) {
#if defined(__GNUC__)
    for (const auto& member : node.GetMembers()) {
        __builtin_prefetch(member.get());
        __builtin_prefetch(reinterpret_cast<const char*>(member.get()) + 64);
    }
#endif
    return node.GetMembers();
}

// Calls visit(entry, leaf) for the entries below a node, as long as it answers true, and leaves out all nodes and
// entries for whose boxes isNear(box) is false.
template <class Near, class F>
static bool ForEachEntryBelow_F(IRTNode& node, const Near& isNear, const F& visit) {
    if (node.IsLeaf()) {
        for (const auto& entry : FetchMembers_F(ToLeaf_F(node)))
            if (isNear(entry->GetBBox()) && !visit(*entry, node)) return false;
    } else {
        for (const auto& child : FetchMembers_F(ToNode_F(node)))
            if (isNear(child->GetBBox()) && !ForEachEntryBelow_F(*child, isNear, visit)) return false;
    }
    return true;
}

template <class Near, class F>
static bool ForEachEntry_F(IRTNode& root, const Near& isNear, const F& visit) {
    return !isNear(root.GetBBox()) || ForEachEntryBelow_F(root, isNear, visit);
}

// The test whether boxes meet one that was grown once for all of them.
static auto MakeWindow_F(const Box& box, Unit tolerance) {
    return [window = box.GetExpanded(tolerance)](const Box& b) {
        return !window.IsEmpty() && !b.IsEmpty() &&
               ((b.GetMinX() <= window.GetMaxX()) & (window.GetMinX() <= b.GetMaxX()) &
                (b.GetMinY() <= window.GetMaxY()) & (window.GetMinY() <= b.GetMaxY()));
    };
}

// Changes

static Area GetArea_F(const Box& box) { return box.IsEmpty() ? k_NullArea : box.GetArea(); }

// The leaf whose box, and those above it, grow least by a new one; of two that grow alike the smaller box takes it.
static IRTNode* ChooseLeaf_F(IRTNode* node, const Box& box, Unit tolerance) {
    while (!node->IsLeaf()) {
        IRTNode* best = nullptr;
        Area bestGrowth;
        for (const auto& child : ToNode_F(*node).GetMembers()) {
            const Area growth = GetArea_F(child->GetBBox() | box) - GetArea_F(child->GetBBox());
            const bool isAlike = best && (growth - bestGrowth).GetAbs() <= tolerance.GetSquare();
            if (best && !(growth < bestGrowth) && !(isAlike && child->GetBBox() < best->GetBBox())) continue;
            best = child.get();
            bestGrowth = growth;
        }
        node = best;
    }
    return node;
}

bool RTree::Reinsert(std::unique_ptr<IRTGeometry> entry) {
    if (!Assert(entry != nullptr, "geometry != 0")) return false;
    if (!m_Root) m_Root = std::make_unique<RTLeaf>();
    IRTNode* leaf = ChooseLeaf_F(m_Root.get(), entry->GetBBox(), m_Tolerance);
    std::unique_ptr<IRTNode> sibling = static_cast<RTLeaf*>(leaf)->Add(std::move(entry), m_Tolerance);
    for (IRTNode* above = leaf->GetParent(); above; above = above->GetParent()) {
        auto* node = static_cast<RTNode*>(above);
        if (sibling) sibling = node->Add(std::move(sibling), m_Tolerance);
        node->RecomputeBBox();
    }
    if (sibling) {
        auto root = std::make_unique<RTNode>();
        root->Add(std::move(m_Root), m_Tolerance);
        root->Add(std::move(sibling), m_Tolerance);
        m_Root = std::move(root);
    }
    return true;
}

std::unique_ptr<IRTGeometry> RTree::Remove(const IRTGeometry& entry) {
    auto* leaf = static_cast<RTLeaf*>(FindLeaf(entry));
    if (!leaf) return nullptr;
    std::unique_ptr<IRTGeometry> removed = leaf->Take(leaf->Find(entry));
    CondenseTree(leaf);
    return removed;
}

// Dissolves nodes that hold too little, from a leaf on upwards: their nodes go one level up, their entries back in.
void RTree::CondenseTree(IRTNode* leaf) {
    std::vector<std::unique_ptr<IRTGeometry>> loose;
    IRTNode* node = leaf;
    while (IRTNode* above = node->GetParent()) {
        auto* parent = static_cast<RTNode*>(above);
        if (node->IsUnderfull()) {
            const std::unique_ptr<IRTNode> dissolved = parent->Take(parent->Find(*node));
            while (node->GetCount() > 0)
                if (node->IsLeaf())
                    loose.push_back(static_cast<RTLeaf*>(node)->Take(0));
                else
                    parent->Add(static_cast<RTNode*>(node)->Take(0), m_Tolerance);  // one at most, so there is room
        }
        parent->RecomputeBBox();
        node = parent;
    }
    if (m_Root->GetCount() == 0) m_Root.reset();
    for (std::unique_ptr<IRTGeometry>& entry : loose) Reinsert(std::move(entry));
}

// Searches

Box RTree::GetBBox() const { return m_Root ? m_Root->GetBBox() : Box(); }

// The leaf with an entry equal to this one, or null.
IRTNode* RTree::FindLeaf(const IRTGeometry& entry) const {
    if (!m_Root) return nullptr;
    if (IRTNode* leaf = entry.GetLeaf()) {
        const IRTNode* root = leaf;
        while (root->GetParent()) root = root->GetParent();
        if (Assert(root == m_Root.get(), "node == m_Root") && ToLeaf_F(*leaf).Find(entry) < leaf->GetCount())
            return leaf;
    }
    const Box box = entry.GetBBox();
    const double t = m_Tolerance.ToDouble();
    const auto holdsBox = [&](const Box& around) {
        return box.IsEmpty() || (!around.IsEmpty() &&
                                 ((around.GetMinX() - t <= box.GetMinX()) & (box.GetMaxX() <= around.GetMaxX() + t) &
                                  (around.GetMinY() - t <= box.GetMinY()) & (box.GetMaxY() <= around.GetMaxY() + t)));
    };
    IRTNode* found = nullptr;
    ForEachEntry_F(*m_Root, holdsBox, [&](const IRTGeometry& candidate, IRTNode& leaf) {
        if (candidate.IsEqualTo(entry)) found = &leaf;
        return !found;
    });
    return found;
}

IRTGeometry* RTree::Find(const IRTGeometry& entry) const {
    const IRTNode* leaf = FindLeaf(entry);
    return leaf ? ToLeaf_F(*leaf).GetMembers()[ToLeaf_F(*leaf).Find(entry)].get() : nullptr;
}

void RTree::Search(const Box& box, bool boxOnly, std::vector<IRTGeometry*>& found) const {
    if (!m_Root) return;
    ForEachEntry_F(*m_Root, MakeWindow_F(box, m_Tolerance), [&](IRTGeometry& entry, IRTNode&) {
        if (boxOnly || entry.IntersectsWith(box, m_Tolerance)) found.push_back(&entry);
        return true;
    });
}

bool RTree::Intersects(const Box& box, bool boxOnly) const {
    return m_Root && !ForEachEntry_F(*m_Root, MakeWindow_F(box, m_Tolerance), [&](IRTGeometry& entry, IRTNode&) {
               return !boxOnly && !entry.IntersectsWith(box, m_Tolerance);
           });
}

// Improves on the nearest entry so far.
static void FindNearest_F(const IRTNode& node, const IRTGeometry& query, DistanceSegment& best, IRTGeometry*& nearest) {
    // Equally near ones count, so that the approach alone decides between them, not the order of visits.
    const auto matters = [&](Unit distance) {
        return distance < best.GetLength() || (nearest && distance == best.GetLength());
    };
    const Box box = query.GetBBox();
    if (node.IsLeaf()) {
        for (const auto& entry : ToLeaf_F(node).GetMembers()) {
            if (entry->IsEqualTo(query) || !matters(entry->GetDistance(box))) continue;
            const DistanceSegment approach = query.GetDistanceSegment(*entry);
            if (!(approach < best)) continue;
            best = approach;
            nearest = entry.get();
        }
        return;
    }
    using Candidate = std::pair<Unit, const IRTNode*>;
    std::array<Candidate, IRTNode::k_MaxMembers> children;  // the nearer ones first
    auto last = children.begin();
    for (const auto& child : ToNode_F(node).GetMembers()) {
        const Candidate candidate(box.GetDistance(child->GetBBox()), child.get());
        const auto place =
            std::find_if(children.begin(), last, [&](const Candidate& c) { return candidate.first < c.first; });
        std::move_backward(place, last, last + 1);
        *place = candidate;
        ++last;
    }
    for (auto child = children.begin(); child != last; ++child)
        if (matters(child->first) && matters(query.GetDistance(child->second->GetBBox())))
            FindNearest_F(*child->second, query, best, nearest);
}

IRTGeometry* RTree::FindNearest(const IRTGeometry& query, DistanceSegment& approach) const {
    approach = DistanceSegment();
    IRTGeometry* nearest = nullptr;
    if (m_Root) FindNearest_F(*m_Root, query, approach, nearest);
    return nearest;
}

bool RTree::Visit(const IRTGeometry& query, std::vector<IRTGeometry*>* found, bool newStamp) {
    if (!m_Root) return false;
    if (newStamp) ++m_QueryStamp;
    bool isAny = false;
    ForEachEntry_F(
        *m_Root, [&](const Box& box) { return query.IntersectsWith(box, m_Tolerance); },
        [&](IRTGeometry& entry, IRTNode&) {
            if (entry.GetQueryStamp() == m_QueryStamp || query.IsEqualTo(entry)) return true;
            if (!query.IntersectsWith(entry, m_Tolerance)) return true;
            isAny = true;
            if (!found) return false;
            entry.SetQueryStamp(m_QueryStamp);
            found->push_back(&entry);
            return true;
        });
    return isAny;
}

bool RTree::CollectConnected(const IRTGeometry& start, std::vector<IRTGeometry*>& found, bool newStamp) {
    // Entries need not remember stamps.
    std::unordered_set<const IRTGeometry*> known(found.begin(), found.end());
    std::vector<IRTGeometry*> met;
    Visit(start, &met, newStamp);
    for (size_t next = found.size();; ++next) {
        for (IRTGeometry* entry : met)
            if (known.insert(entry).second) found.push_back(entry);
        if (next == found.size()) return !found.empty();
        met.clear();
        Visit(*found[next], &met, false);
    }
}

// Walks

static const IRTNode* GetFirstLeaf_F(const IRTNode* node) {
    while (node && !node->IsLeaf()) node = ToNode_F(*node).GetMembers().front().get();
    return node;
}

RTree::Iterator RTree::begin() const { return Iterator(GetFirstLeaf_F(m_Root.get())); }

IRTGeometry* RTree::Iterator::operator*() const {
    return Assert(m_Leaf, "geom != 0") ? ToLeaf_F(*m_Leaf).GetMembers()[m_Place].get() : nullptr;
}

RTree::Iterator& RTree::Iterator::operator++() {
    if (!Assert(m_Leaf, "geom != 0") || ++m_Place < m_Leaf->GetCount()) return *this;
    const IRTNode* node = m_Leaf;
    while (const IRTNode* parent = node->GetParent()) {
        const size_t next = ToNode_F(*parent).Find(*node) + 1;
        if (next < parent->GetCount())
            return *this = Iterator(GetFirstLeaf_F(ToNode_F(*parent).GetMembers()[next].get()));
        node = parent;
    }
    return *this = Iterator();
}

// Looking for faults

static void CollectBoxes_F(const IRTNode& node, std::vector<RTBoxInfo>& boxes) {
    if (node.IsLeaf())
        for (const auto& entry : ToLeaf_F(node).GetMembers()) boxes.push_back({entry->GetBBox(), IRTNode::k_Entry});
    else
        for (const auto& child : ToNode_F(node).GetMembers()) CollectBoxes_F(*child, boxes);
    boxes.push_back({node.GetBBox(), node.GetNodeType()});
}

void RTree::CollectBoxes(std::vector<RTBoxInfo>& boxes) const {
    if (m_Root) CollectBoxes_F(*m_Root, boxes);
}

static constexpr AssertSource AssertNode{"lib/math/geometry/RTree/source/RTNode"};

// Whether a node and all below it are sound; counts the entries.
static bool IsValid_F(const IRTNode& node, Unit tolerance, int& count) {
    bool isValid =
        AssertNode(node.GetCount() > 0, "m_NChildren > 0") &&
        AssertNode(!node.GetParent() || !node.IsUnderfull(), "m_Parent == 0 || m_NChildren >= kRTMinNodeChildren");
    Box all;
    const auto check = [&](const Box& box) {
        const bool isInside = (node.GetBBox().GetExpanded(tolerance) & box) == box;
        isValid &= AssertNode(isInside, "it == geom::k_OtherInsideThis");
        all |= box;
    };
    if (node.IsLeaf()) {
        for (const auto& entry : ToLeaf_F(node).GetMembers()) {
            check(entry->GetBBox());
            const IRTNode* leaf = entry->GetLeaf();
            isValid &= AssertNode(!leaf || leaf == &node, "node == 0 || node == this");
            ++count;
        }
    } else {
        for (const auto& child : ToNode_F(node).GetMembers()) {
            check(child->GetBBox());
            isValid &= IsValid_F(*child, tolerance, count);
        }
    }
    return AssertNode(GetArea_F(all) - GetArea_F(node.GetBBox()) <= tolerance.GetSquare(),
                      "area.ToDouble() <= tol.m_Unit.ToDouble()*tol.m_Unit.ToDouble()") &&
           isValid;
}

bool RTree::IsValid(int expectedCount) const {
    if (!m_Root) return true;
    int count = 0;
    const bool isValid = IsValid_F(*m_Root, m_Tolerance, count);
    return Assert(expectedCount <= 0 || count == expectedCount, "n_geometry == geom_count") && isValid;
}

static void Dump_F(const IRTNode& node, AString& text) {
    if (node.IsLeaf()) {
        for (const auto& entry : ToLeaf_F(node).GetMembers()) entry->Dump(text);
        text += L"\n";
        return;
    }
    const auto getName = [](const IRTNode& child) {
        const auto address = static_cast<uint32_t>(reinterpret_cast<uintptr_t>(&child));
        return AString::Format(L"%s:%8.8x", AString(child.IsLeaf() ? L"LEAF" : L"NODE"), address);
    };
    text += L"\t";
    for (const auto& child : ToNode_F(node).GetMembers()) text += getName(*child) + L"\t";
    text += L"\n";
    for (const auto& child : ToNode_F(node).GetMembers()) {
        text += getName(*child) + L"\n";
        Dump_F(*child, text);
    }
}

AString RTree::ToString() const {
    if (!m_Root) return {};
    AString text = AString::Format(L"ROOT:%8.8x\n", static_cast<uint32_t>(reinterpret_cast<uintptr_t>(m_Root.get())));
    Dump_F(*m_Root, text);
    return text;
}

void RTree::Dump() const { HvxDebug(0, L"%s", ToString()); }

}  // namespace geom
