/*
 * Does the work inside the R-tree: it adds, splits and removes the members of a node, and searches
 * or walks everything below it. Changes to a node's members also set their links to the holder and
 * the node's own box, but the boxes of the nodes above are left to the caller. Window searches,
 * visits and the search for an equal entry share one recursive descent, which skips members by
 * their boxes and ends when a callback returns false. The nearest search has its own descent,
 * nearer children first, and the walk climbs by parent links instead of keeping a stack.
 */
#include "math/geometry/RTree/RTNode.h"

#include <algorithm>

#include "math/geometry/RTree/RTSplit.h"
#include "math/geometry/RTree/RTree.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/RTree/source/RTNode"};
static constexpr AssertSource AssertInLeaf{"lib/math/geometry/RTree/source/RTLeaf"};

// Members are nodes or entries. These functions do what differs between the two.
static void SetHolder_F(IRTNode& node, IRTNode* holder) { node.SetParent(holder); }
static void SetHolder_F(IRTGeometry& entry, IRTNode* holder) { entry.SetLeaf(holder); }
// Nodes are compared by identity but entries by value, so a search for an entry can find another
// object with equal data.
static bool AreEqual_F(const IRTNode& a, const IRTNode& b) { return &a == &b; }
static bool AreEqual_F(const IRTGeometry& a, const IRTGeometry& b) { return a.IsEqualTo(b); }

template <class Self, class Member>
size_t RTMembers_T<Self, Member>::Find(const Member& member) const {
    const auto isEqual = [&](const std::unique_ptr<Member>& m) { return AreEqual_F(*m, member); };
    return static_cast<size_t>(std::ranges::find_if(GetMembers(), isEqual) - GetMembers().begin());
}

// Takes a reference so that a refused member stays with the caller. The box only grows here, which
// needs no look at the other members.
template <class Self, class Member>
bool RTMembers_T<Self, Member>::Append(std::unique_ptr<Member>& member) {
    if (m_Count == k_MaxMembers) return false;
    SetHolder_F(*member, this);
    m_BBox |= member->GetBBox();
    m_Members[m_Count++] = std::move(member);
    return true;
}

template <class Self, class Member>
std::unique_ptr<IRTNode> RTMembers_T<Self, Member>::Split(std::unique_ptr<Member> member, Unit tolerance) {
    // Four members and the new one make five. With at least two in each group the division is 2 +
    // 3 or 3 + 2, so both groups fit into a node.
    std::array<std::unique_ptr<Member>, k_MaxMembers + 1> all;
    std::ranges::move(m_Members, all.begin());
    all.back() = std::move(member);
    std::array<Box, k_MaxMembers + 1> boxes;
    std::ranges::transform(all, boxes.begin(), [](const std::unique_ptr<Member>& m) { return m->GetBBox(); });

    const RTSplit::Groups groups = RTSplit::Split(boxes, k_MinMembers, tolerance);
    // All slots have been emptied by the move. The count must go back to 0 first, or `Append`
    // would find the node full and refuse the members.
    m_Count = 0;
    m_BBox = Box();
    // The sibling has no parent yet; the caller must link it into the tree. `Append` points the
    // members that change sides to their new holder.
    auto sibling = std::make_unique<Self>();
    for (const size_t i : groups.first) Append(all[i]);
    for (const size_t i : groups.second) sibling->Append(all[i]);
    return sibling;
}

// Needs a place below the count. The members behind it move up and keep their order: taking place
// 1 of 4 moves 2 and 3 to 1 and 2.
template <class Self, class Member>
std::unique_ptr<Member> RTMembers_T<Self, Member>::Take(size_t place) {
    std::unique_ptr<Member> taken = std::move(m_Members[place]);
    std::move(m_Members.begin() + place + 1, m_Members.begin() + m_Count, m_Members.begin() + place);
    // Must come before the box is recomputed, which would otherwise reach the last slot, now null.
    --m_Count;
    SetHolder_F(*taken, nullptr);
    RecomputeBBox();
    return taken;
}

template <class Self, class Member>
void RTMembers_T<Self, Member>::RecomputeBBox() {
    m_BBox = Box();
    for (const std::unique_ptr<Member>& member : GetMembers()) m_BBox |= member->GetBBox();
}

// The member functions are defined in this source file, so both instances are created here for
// other files to link to.
template class RTMembers_T<RTNode, IRTNode>;
template class RTMembers_T<RTLeaf, IRTGeometry>;

// Nodes and leaves

bool RTNode::AddChild(std::unique_ptr<IRTNode>& node) { return Assert(node != nullptr, "node != 0") && Append(node); }

std::unique_ptr<IRTNode> RTNode::PopChild() { return GetCount() > 0 ? Take(GetCount() - 1) : nullptr; }

// `Append` and `Take` keep the parent link in step with membership. So the check of the parent
// also ensures that `Find` gives a valid place for `Take`.
std::unique_ptr<IRTNode> IRTNode::RemoveChildNode(const IRTNode* child) {
    if (!AssertInLeaf(!IsLeaf(), "!\"RTLeaf::RemoveChildNode, A leaf does not contain child nodes\"") ||
        !Assert(child, "child != 0") || !Assert(child->GetParent() == this, "child->GetParent() == this"))
        return nullptr;
    auto& node = static_cast<RTNode&>(*this);
    return node.Take(node.Find(*child));
}

std::unique_ptr<IRTGeometry> RTLeaf::RemoveGeometry(const IRTGeometry& entry) {
    const size_t place = Find(entry);
    return AssertInLeaf(place < GetCount(), "n+1 == m_NChildren") ? Take(place) : nullptr;
}

IRTGeometry* RTLeaf::GetGeometryAt(int index) const {
    // A negative index turns into a huge number, so one comparison covers both ends of the range.
    const auto place = static_cast<size_t>(index);
    return AssertInLeaf(place < GetCount(), "index >= 0 && index < m_NChildren") ? GetMembers()[place].get() : nullptr;
}

// Each entry is taken out before the tree gets it, so the count falls with every round and the
// loop ends.
void RTLeaf::ReinsertAll(RTree& tree) {
    if (!AssertInLeaf(!m_Parent, "m_Parent == 0 && this != tree.m_Root")) return;
    while (GetCount() > 0) {
        std::unique_ptr<IRTGeometry> entry = Take(0);
        IRTGeometry& moved = *entry;
        // Going into a tree resets the stamp to -1. Without the old one a visit that continues
        // under the same stamp would report the entry twice. The reference stays valid because the
        // tree takes over the object itself.
        const int32_t stamp = moved.GetQueryStamp();
        tree.Reinsert(std::move(entry));
        moved.SetQueryStamp(stamp);  // it has never left the tree
    }
}

// Searches

static const RTNode& ToNode_F(const IRTNode& node) { return static_cast<const RTNode&>(node); }
// These casts are unchecked: ask `IsLeaf` first.
static const RTLeaf& ToLeaf_F(const IRTNode& node) { return static_cast<const RTLeaf&>(node); }

// Members lie anywhere in memory, so all members of a node are prefetched before the first is looked at.
template <class Self, class Member>
static auto FetchMembers_F(const RTMembers_T<Self, Member>& node) {
#if defined(__GNUC__)
    // A prefetch is only a hint to the processor and doesn't change the result.
    for (const auto& member : node.GetMembers()) {
        __builtin_prefetch(member.get());
        __builtin_prefetch(reinterpret_cast<const char*>(member.get()) + 64);
    }
#endif
    return node.GetMembers();
}

// Calls visit(entry, leaf) for the entries below a node, as long as it returns true. Nodes and entries for whose boxes
// isNear(box) is false are left out.
template <class Near, class F>
static bool ForEachEntryBelow_F(IRTNode& node, const Near& isNear, const F& visit) {
    // The node's own box isn't tested here. A false from `visit` passes up through every level and
    // ends the whole descent. `visit` must not add or remove members, since the loops run over the
    // live arrays.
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

// Returns a test whether a box comes within the tolerance of the given one, which is expanded only once.
static auto MakeWindow_F(const Box& box, Unit tolerance) {
    // Touching counts as near: with a box from 0 to 10 and a tolerance of 1, the window reaches
    // from -1 to 11, and a box that starts at 11 still passes. The comparisons are joined by & on
    // integers, which evaluates all four without a branch after each.
    return [window = box.GetExpanded(tolerance)](const Box& b) {
        return !window.IsEmpty() && !b.IsEmpty() &&
               (int(b.GetMinX() <= window.GetMaxX()) & int(window.GetMinX() <= b.GetMaxX()) &
                int(b.GetMinY() <= window.GetMaxY()) & int(window.GetMinY() <= b.GetMaxY()));
    };
}

// An empty box counts as area 0, so its growth is the whole area of what is added.
static Area GetArea_F(const Box& box) { return box.IsEmpty() ? k_NullArea : box.GetArea(); }
static Unit GetHalfPerimeter_F(const Box& box) {
    return box.IsEmpty() ? 0 : box.GetXRange().GetLength() + box.GetYRange().GetLength();
}

IRTNode* IRTNode::ChooseLeaf(const IRTGeometry& entry, Unit tolerance) {
    const Box box = entry.GetBBox();
    // Decides between boxes that grow alike. By growth alone, a node with a large entry would take all that lies in it.
    const auto getRank = [&](const Box& child) {
        // If an entry lies inside both a 10 x 10 and a 4 x 4 box, neither grows, and the area of
        // 16 wins over 100.
        return std::tuple(GetArea_F(child), GetHalfPerimeter_F(child | box) - GetHalfPerimeter_F(child), child);
    };
    IRTNode* node = this;
    while (!node->IsLeaf()) {
        IRTNode* best = nullptr;
        Area bestGrowth;
        // The first child is taken without comparison, so `best` is set as long as the node has a
        // child. A later one replaces it if it grows less, or if it grows alike and ranks lower.
        for (const auto& child : ToNode_F(*node).GetMembers()) {
            const Area growth = GetArea_F(child->GetBBox() | box) - GetArea_F(child->GetBBox());
            const bool isAlike = best && (growth - bestGrowth).GetAbs() <= tolerance.GetSquare();
            if (best && !(growth < bestGrowth) && !(isAlike && getRank(child->GetBBox()) < getRank(best->GetBBox())))
                continue;
            best = child.get();
            bestGrowth = growth;
        }
        node = best;
    }
    return node;
}

IRTNode* IRTNode::FindLeaf(const IRTGeometry& entry, const Box& box, Unit tolerance) {
    const double t = tolerance.ToDouble();
    // Asks for containment, not mere overlap, because a node's box surrounds its entries. The
    // tolerance allows for rounding: with 0.5, a box up to 10.4 still fits into one up to 10. An
    // empty box gives no hint, so every leaf is searched.
    const auto holdsBox = [&](const Box& around) {
        return box.IsEmpty() ||
               (!around.IsEmpty() &&
                (int(around.GetMinX() - t <= box.GetMinX()) & int(box.GetMaxX() <= around.GetMaxX() + t) &
                 int(around.GetMinY() - t <= box.GetMinY()) & int(box.GetMaxY() <= around.GetMaxY() + t)));
    };
    IRTNode* found = nullptr;
    ForEachEntry_F(*this, holdsBox, [&](const IRTGeometry& candidate, IRTNode& leaf) {
        if (candidate.IsEqualTo(entry)) found = &leaf;
        return !found;
    });
    return found;
}

bool IRTNode::Search(const Box& box, bool boxOnly, std::vector<IRTGeometry*>* found, Unit tolerance) {
    bool isAny = false;
    ForEachEntry_F(*this, MakeWindow_F(box, tolerance), [&](IRTGeometry& entry, IRTNode&) {
        // Returning true here means "go on", not "hit".
        if (!boxOnly && !entry.IntersectsWith(box, tolerance)) return true;
        isAny = true;
        if (found) found->push_back(&entry);
        // Without a list the first hit settles the answer, so the descent ends.
        return found != nullptr;
    });
    return isAny;
}

void IRTNode::FindNearest(const IRTGeometry& query, DistanceSegment& best, IRTGeometry*& nearest) const {
    // Equally near entries are compared, too. So the approaches decide between them, and not the order of visits.
    const auto matters = [&](Unit distance) {
        return distance < best.GetLength() || (nearest && distance == best.GetLength());
    };
    const Box box = query.GetBBox();
    if (IsLeaf()) {
        for (const auto& entry : ToLeaf_F(*this).GetMembers()) {
            // The distance to the box may be too small but not too large, so nothing nearer is
            // lost by skipping on it before the costlier exact segment is computed.
            if (entry->IsEqualTo(query) || !matters(entry->GetDistance(box))) continue;
            const DistanceSegment approach = query.GetDistanceSegment(*entry);
            if (!(approach < best)) continue;
            best = approach;
            nearest = entry.get();
        }
        return;
    }
    using Candidate = std::pair<Unit, const IRTNode*>;
    std::array<Candidate, k_MaxMembers> children;  // the nearer ones first
    auto last = children.begin();
    for (const auto& child : ToNode_F(*this).GetMembers()) {
        const Candidate candidate(box.GetDistance(child->GetBBox()), child.get());
        // Insertion sort: distances 5, 2, 3 become 5, then 2 5, then 2 3 5. The strict comparison
        // keeps equally distant children in member order.
        const auto place =
            std::find_if(children.begin(), last, [&](const Candidate& c) { return candidate.first < c.first; });
        std::move_backward(place, last, last + 1);
        *place = candidate;
        ++last;
    }
    // The test is made again for each child because the ones before may have improved `best`. The
    // query's own distance to the box is asked only if the distance between the boxes doesn't rule
    // the child out.
    for (auto child = children.begin(); child != last; ++child)
        if (matters(child->first) && matters(query.GetDistance(child->second->GetBBox())))
            child->second->FindNearest(query, best, nearest);
}

bool IRTNode::Visit(const IRTGeometry& query, std::vector<IRTGeometry*>* found, Unit tolerance, int32_t stamp) {
    bool isAny = false;
    ForEachEntry_F(
        *this, [&](const Box& box) { return query.IntersectsWith(box, tolerance); },
        [&](IRTGeometry& entry, IRTNode&) {
            // The stamp is compared first, which spares known entries the exact test.
            if (entry.GetQueryStamp() == stamp || query.IsEqualTo(entry)) return true;
            if (!query.IntersectsWith(entry, tolerance)) return true;
            isAny = true;
            // A mere question leaves no stamp, so a later visit can still report this entry.
            if (!found) return false;
            entry.SetQueryStamp(stamp);
            found->push_back(&entry);
            return true;
        });
    return isAny;
}

// Walks

IRTGeometry* IRTNode::GetGeometry(int index) const {
    const bool isThere =
        Assert(IsLeaf(), "!\"Node is not a leaf node\"") &&
        Assert(index >= 0 && static_cast<size_t>(index) < GetCount(), "geom_index >= 0 && geom_index < m_NChildren");
    return isThere ? ToLeaf_F(*this).GetMembers()[static_cast<size_t>(index)].get() : nullptr;
}

const IRTNode* IRTNode::GetNextGeometry(const IRTNode* child, int& index) const {
    // The index moves only in a leaf: -1 becomes 0, the first entry. After the last of three
    // entries it becomes 3, which fails the test, and the walk climbs.
    if (IsLeaf() && static_cast<size_t>(++index) < GetCount()) return this;
    // The next leaf counts up from this value. At the end of the walk it also makes the iterator
    // equal to `end()`, which compares the index too.
    index = k_NoIndex;
    if (!IsLeaf()) {
        // Coming up from a child, the walk continues with its next sibling; coming down, with the
        // first child.
        const size_t next = child ? ToNode_F(*this).Find(*child) + 1 : 0;
        if (next < GetCount()) return ToNode_F(*this).GetMembers()[next]->GetNextGeometry(nullptr, index);
    }
    return m_Parent ? m_Parent->GetNextGeometry(this, index) : nullptr;
}

// Debugging

void IRTNode::CollectBoxes(std::vector<RTBoxInfo>& boxes) const {
    if (IsLeaf())
        for (const auto& entry : ToLeaf_F(*this).GetMembers()) boxes.push_back({entry->GetBBox(), k_Entry});
    else
        for (const auto& child : ToNode_F(*this).GetMembers()) child->CollectBoxes(boxes);
    boxes.push_back({GetBBox(), GetNodeType()});
}

bool IRTNode::IsValid(Unit tolerance, int& count) const {
    bool isValid = Assert(GetCount() > 0, "m_NChildren > 0") &&
                   Assert(!GetParent() || !IsUnderfull(), "m_Parent == 0 || m_NChildren >= kRTMinNodeChildren");
    Box all;
    const auto check = [&](const Box& box) {
        // What the expanded box cuts off makes the intersection differ: with a node from 0 to 10
        // and a tolerance of 1, a member up to 10.5 passes and one up to 12 fails.
        const bool isInside = (GetBBox().GetExpanded(tolerance) & box) == box;
        isValid &= Assert(isInside, "it == geom::k_OtherInsideThis");
        all |= box;
    };
    if (IsLeaf()) {
        for (const auto& entry : ToLeaf_F(*this).GetMembers()) {
            check(entry->GetBBox());
            // Null is allowed, since an entry need not remember its leaf.
            const IRTNode* leaf = entry->GetLeaf();
            isValid &= Assert(!leaf || leaf == this, "node == 0 || node == this");
            ++count;
        }
    } else {
        for (const auto& child : ToNode_F(*this).GetMembers()) {
            check(child->GetBBox());
            // The recursive call doesn't depend on earlier results, so one failure doesn't hide
            // others further down, and the count stays complete.
            isValid &= child->IsValid(tolerance, count);
        }
    }
    // `isValid` comes last so that this check runs even after a failure.
    return Assert(GetArea_F(all) - GetArea_F(GetBBox()) <= tolerance.GetSquare(),
                  "area.ToDouble() <= tol.m_Unit.ToDouble()*tol.m_Unit.ToDouble()") &&
           isValid;
}

void IRTNode::Dump(AString& text) const {
    if (IsLeaf()) {
        for (const auto& entry : ToLeaf_F(*this).GetMembers()) entry->Dump(text);
        text += L"\n";
        return;
    }
    // The name holds the low 32 bits of the address, which links a child's place in its parent's
    // row to its own section below.
    const auto getName = [](const IRTNode& child) {
        const auto address = static_cast<uint32_t>(reinterpret_cast<uintptr_t>(&child));
        return AString::Format(L"%s:%8.8x", AString(child.IsLeaf() ? L"LEAF" : L"NODE"), address);
    };
    text += L"\t";
    for (const auto& child : ToNode_F(*this).GetMembers()) text += getName(*child) + L"\t";
    text += L"\n";
    for (const auto& child : ToNode_F(*this).GetMembers()) {
        text += getName(*child) + L"\n";
        child->Dump(text);
    }
}

}  // namespace geom
