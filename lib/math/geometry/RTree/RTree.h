#pragma once

#include <cstddef>
#include <iterator>
#include <memory>
#include <vector>

#include "math/geometry/RTree/RTNode.h"

namespace geom {

// Entries of any kind, found by their boxes while they come and go. The tree owns its entries; it keeps copies of those
// given to it. Searches take what lies within the tolerance; unless they go by boxes only, they also ask the entries.
class RTree {
public:
    class Iterator;

    explicit RTree(const GeomTolerance& tolerance);
    ~RTree();

    void Insert(const IRTGeometry& entry) { Reinsert(entry.Clone()); }
    bool Reinsert(std::unique_ptr<IRTGeometry> entry);              // the entry itself; false without one
    std::unique_ptr<IRTGeometry> Remove(const IRTGeometry& entry);  // an equal one; null when there is none

    bool IsEmpty() const { return !m_Root; }
    Box GetBBox() const;
    Iterator begin() const;  // over all entries, in no order
    Iterator end() const;

    IRTGeometry* Find(const IRTGeometry& entry) const;  // an equal one, or null
    bool Contains(const IRTGeometry& entry) const { return Find(entry); }
    // Appends the entries that meet the box.
    void Search(const Box& box, bool boxOnly, std::vector<IRTGeometry*>& found) const;
    bool Intersects(const Box& box, bool boxOnly) const;
    // The entry nearest to `query`, not counting those equal to it, or null; `approach` leads there.
    IRTGeometry* FindNearest(const IRTGeometry& query, DistanceSegment& approach) const;

    // Appends the entries that meet `query`, but for those equal to it, and those that a visit has reported already
    // since the last one with `newStamp`. Without `found` it only answers whether there are any.
    bool Visit(const IRTGeometry& query, std::vector<IRTGeometry*>* found, bool newStamp);
    // Appends all that is joined to `start` by a row of entries that meet. True unless nothing is found then.
    bool CollectConnected(const IRTGeometry& start, std::vector<IRTGeometry*>& found, bool newStamp);

    // For those who look for faults
    void CollectBoxes(std::vector<RTBoxInfo>& boxes) const;  // of entries and nodes, those above later
    bool IsValid(int expectedCount = 0) const;               // also whether there are so many entries, unless 0
    AString ToString() const;
    void Dump() const;  // prints the same

private:
    static constexpr AssertSource Assert{"lib/math/geometry/RTree/source/RTree"};

    IRTNode* FindLeaf(const IRTGeometry& entry) const;
    void CondenseTree(IRTNode* leaf);

    Unit m_Tolerance;
    std::unique_ptr<IRTNode> m_Root;  // null when empty
    int32_t m_QueryStamp = 0;
};

class RTree::Iterator {
public:
    using iterator_category = std::forward_iterator_tag;
    using value_type = IRTGeometry*;
    using difference_type = std::ptrdiff_t;
    using pointer = IRTGeometry**;
    using reference = IRTGeometry*;

    Iterator() = default;
    explicit Iterator(const IRTNode* root);
    IRTGeometry* operator*() const;  // asserts that it isn't at the end, like the next
    Iterator& operator++();
    Iterator operator++(int) {
        const Iterator before = *this;
        ++*this;
        return before;
    }
    bool operator==(const Iterator&) const = default;

private:
    const IRTNode* m_Leaf = nullptr;  // none at the end
    int m_Index = IRTNode::k_NoIndex;
};

inline RTree::Iterator RTree::end() const { return {}; }

}  // namespace geom
