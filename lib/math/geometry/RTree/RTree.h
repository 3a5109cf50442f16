#pragma once

#include <cstddef>
#include <iterator>
#include <memory>
#include <vector>

#include "math/geometry/RTree/RTNode.h"

namespace geom {

// A spatial index for entries of any kind, which may come and go between searches. The tree owns its entries: `Insert`
// stores a copy, `Reinsert` takes the entry itself. Searches find what lies within the tolerance. They compare boxes
// first; unless `boxOnly` is set, they then ask the entries themselves. With a tolerance of 0, a search can miss an
// entry that only rounding parts from the window.
//
// To change the box of an entry, `Remove` it, change the entry that this returns, and `Reinsert` that one. Searches can
// miss an entry that is changed in the tree.
class RTree {
public:
    class Iterator;

    explicit RTree(const GeomTolerance& tolerance);
    ~RTree();

    void Insert(const IRTGeometry& entry) { Reinsert(entry.Clone()); }
    bool Reinsert(std::unique_ptr<IRTGeometry> entry);              // false for null
    std::unique_ptr<IRTGeometry> Remove(const IRTGeometry& entry);  // returns the equal entry that it removed, or null

    bool IsEmpty() const { return !m_Root; }
    Box GetBBox() const;
    Iterator begin() const;  // over all entries, in no order
    Iterator end() const;

    IRTGeometry* Find(const IRTGeometry& entry) const;  // an equal entry, or null
    bool Contains(const IRTGeometry& entry) const { return Find(entry); }
    // Appends the entries that meet the box.
    void Search(const Box& box, bool boxOnly, std::vector<IRTGeometry*>& found) const;
    bool Intersects(const Box& box, bool boxOnly) const;
    // The entry nearest to `query`, or null; entries equal to the query don't count. `approach` becomes the shortest
    // way from the query to this entry.
    IRTGeometry* FindNearest(const IRTGeometry& query, DistanceSegment& approach) const;

    // Appends the entries that meet `query`. This leaves out entries equal to the query, and entries that a visit has
    // already reported since the last call with `newStamp`. Without `found` it only tells whether there are any.
    bool Visit(const IRTGeometry& query, std::vector<IRTGeometry*>* found, bool newStamp);
    // Appends all entries that are connected with `start`, directly or by way of other entries that meet. Entries
    // equal to `start` are among them only if they meet a different entry. True when `found` is not empty afterwards.
    bool CollectConnected(const IRTGeometry& start, std::vector<IRTGeometry*>& found, bool newStamp);

    // Debugging
    void CollectBoxes(std::vector<RTBoxInfo>& boxes) const;  // of entries and nodes; a node follows its members
    bool IsValid(int expectedCount = 0) const;               // also checks the number of entries, unless 0 is expected
    AString ToString() const;
    void Dump() const;  // prints the text of `ToString`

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
    // These report an iterator at the end.
    IRTGeometry* operator*() const;
    Iterator& operator++();
    Iterator operator++(int) {
        const Iterator before = *this;
        ++*this;
        return before;
    }
    bool operator==(const Iterator&) const = default;

private:
    const IRTNode* m_Leaf = nullptr;  // null at the end
    int m_Index = IRTNode::k_NoIndex;
};

inline RTree::Iterator RTree::end() const { return {}; }

}  // namespace geom
