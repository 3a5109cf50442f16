/*
 * Tests the tree and its way of splitting. Random boxes and segments go both into a tree and into
 * a plain container, and a scan of the container gives the answer that the tree must match. Small
 * fixed layouts pin down splitting, dissolving, stamps and the shape of the tree. Boxes with a
 * number serve for searches by box, while Stroke, a segment, serves where an entry has to answer
 * for its own shape.
 */
#include "math/geometry/RTree/RTree.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <random>

#include "math/geometry/RTree/RTNode.h"
#include "math/geometry/RTree/RTSplit.h"
#include "math/geometry/detail/Edge.h"
#include "scratch/AssertLog.h"

namespace geom {
namespace {

using Entry = RTGeometryAttrib<Box, int>;
const GeomTolerance k_Exact, k_Tenth(0.1, Angle(), 0);

// Whole coordinates make shared edges and equal boxes likely, and a size of 0 gives boxes
// flattened to a line or a point. A box can reach 5 beyond the room.
Box MakeBox_F(std::mt19937& random, int room) {
    std::uniform_int_distribution<int> place(0, room), size(0, 5);
    const double x = place(random), y = place(random);
    return {x, y, x + size(random), y + size(random)};
}

// The order of a search result depends on the shape of the tree, so the values are sorted before
// they are compared.
std::vector<int> GetValues_F(const std::vector<IRTGeometry*>& entries) {
    std::vector<int> values;
    for (const IRTGeometry* entry : entries) values.push_back(dynamic_cast<const Entry&>(*entry).GetAttribute());
    std::sort(values.begin(), values.end());
    return values;
}

TEST(RTree, FindsWhatAScanFindsWhileEntriesComeAndGo) {
    for (const GeomTolerance& tolerance : {k_Exact, k_Tenth}) {
        std::mt19937 random(1);
        RTree tree(tolerance);
        // The step serves as a unique value, so entries with equal boxes still differ. The map
        // also yields the expected values in ascending order, as GetValues_F does.
        std::map<int, Box> all;
        for (int step = 0; step < 3000; ++step) {
            // Phases of 500 steps alternate. A growing one adds about 200 entries on balance, with
            // 7 of 10 steps inserting; a shrinking one would take away about 300, so the tree runs
            // down before it grows again.
            const bool grows = step / 500 % 2 == 0;
            if (all.empty() || random() % 10 < (grows ? 7 : 2)) {
                const Box box = MakeBox_F(random, 60);
                tree.Insert(Entry(box, step));
                all[step] = box;
            } else {
                const auto gone = std::next(all.begin(), static_cast<std::ptrdiff_t>(random() % all.size()));
                // This is an equal entry that was never stored, so it knows no leaf and has to be
                // found by its box.
                const Entry entry(gone->second, gone->first);
                EXPECT_TRUE(tree.Contains(entry));
                EXPECT_TRUE(tree.Remove(entry)->IsEqualTo(entry));
                EXPECT_FALSE(tree.Remove(entry));
                all.erase(gone);
            }
            // The checks below scan all entries, so they run only at every twentieth step.
            if (step % 20 != 0) continue;
            ASSERT_TRUE(tree.IsValid(static_cast<int>(all.size())));
            ASSERT_EQ(std::distance(tree.begin(), tree.end()), static_cast<std::ptrdiff_t>(all.size()));
            const Box sought = MakeBox_F(random, 60);
            std::vector<int> expected;
            Box hull;
            for (const auto& [value, box] : all) {
                if (box.IntersectsWith(sought, tolerance.m_Unit)) expected.push_back(value);
                hull |= box;
            }
            std::vector<IRTGeometry*> found;
            tree.Search(sought, true, found);
            ASSERT_EQ(GetValues_F(found), expected);
            ASSERT_EQ(tree.Intersects(sought, true), !expected.empty());
            // The box must be equal and not merely large enough, which shows that removals shrink
            // it again.
            ASSERT_EQ(tree.GetBBox(), hull);
        }
        for (const auto& [value, box] : all) tree.Remove(Entry(box, value));
        EXPECT_TRUE(tree.IsEmpty() && tree.GetBBox().IsEmpty() && tree.ToString().empty() &&
                    tree.begin() == tree.end());
    }
}

TEST(RTree, SplitsFullNodes) {
    RTree tree(k_Exact);
    // The fifth entry is one too many for a leaf. The split puts 0 and 1 into one leaf and 10, 11
    // and 12 into the other.
    for (const int x : {0, 1, 10, 11, 12}) tree.Insert(Entry(Box(x, 0, x + 1, 1), x));
    std::vector<RTBoxInfo> boxes;
    tree.CollectBoxes(boxes);
    std::vector<int> types;
    for (const RTBoxInfo& info : boxes) types.push_back(info.m_NodeType);
    // Members come before the node that holds them: two entries (3) and their leaf (2), three
    // entries and their leaf, and the root (0) last.
    EXPECT_EQ(types, (std::vector{3, 3, 2, 3, 3, 3, 2, 0}));
    EXPECT_EQ(boxes[2].m_Box, Box(0, 0, 2, 1));
    tree.Remove(Entry(Box(0, 0, 1, 1), 0));  // the entry left beside it moves to the other leaf
    boxes.clear();
    tree.CollectBoxes(boxes);
    // Four entries, one leaf and the root, which stays although it has a single child.
    EXPECT_EQ(boxes.size(), 6u);
    EXPECT_TRUE(tree.ToString().Match(L"ROOT:*\n\tLEAF:*\t\nLEAF:*\n\tGEOM:*\tGEOM:*\tGEOM:*\tGEOM:*\n"));
    AssertLog log;
    EXPECT_FALSE(tree.IsValid(5));
    EXPECT_EQ(log.Take(), std::vector<std::string>{"n_geometry == geom_count"});
}

// An entry for exact searches: a segment.
class Stroke : public IRTGeometry {
public:
    explicit Stroke(const Segment& s) : m_Segment(s) {}
    const Segment& GetSegment() const { return m_Segment; }
    Box GetBBox() const override { return m_Segment.GetBBox(); }
    // Comparing with an entry of another type throws std::bad_cast, so a tree in these tests holds
    // strokes alone.
    bool IsEqualTo(const IRTGeometry& other) const override { return Get(other) == m_Segment; }
    std::unique_ptr<IRTGeometry> Clone() const override {
        auto copy = std::make_unique<Stroke>(*this);
        // The leaf belongs to the tree of the original. A copy that kept it would send
        // RTree::FindLeaf to a leaf that does not hold the copy.
        copy->m_Leaf = nullptr;
        return copy;
    }
    void SetLeaf(IRTNode* leaf) override { m_Leaf = leaf; }
    IRTNode* GetLeaf() const override { return m_Leaf; }
    void SetQueryStamp(int32_t stamp) override { m_Stamp = stamp; }
    int32_t GetQueryStamp() const override { return m_Stamp; }
    bool IntersectsWith(const IRTGeometry& other, Unit accuracy) const override {
        return m_Segment.IntersectsWith(Get(other), accuracy);
    }
    bool IntersectsWith(const Box& box, Unit accuracy) const override {
        return m_Segment.IntersectsWith(box, accuracy);
    }
    Unit GetDistance(const Box& box) const override { return m_Segment.GetDistance(box); }
    DistanceSegment GetDistanceSegment(const IRTGeometry& other) const override {
        // An infinite bound means that the true approach comes back, however long it is.
        return m_Segment.GetDistanceSegment(Get(other), DistanceSegment());
    }
    static const Segment& Get(const IRTGeometry& entry) { return dynamic_cast<const Stroke&>(entry).m_Segment; }

private:
    Segment m_Segment;
    // Not owned; the tree sets it and clears it again on removal.
    IRTNode* m_Leaf = nullptr;
    int32_t m_Stamp = -1;
};

TEST(RTree, AsksEntriesThemselves) {
    std::mt19937 random(2);
    std::vector<Segment> strokes;
    RTree tree(k_Exact);
    for (int i = 0; i < 300; ++i) {
        strokes.push_back(MakeBox_F(random, 100).GetDiagonal(1 + i % 4));
        tree.Insert(Stroke(strokes.back()));
    }
    for (int i = 0; i < 100; ++i) {
        const Stroke query(MakeBox_F(random, 110).GetDiagonal(1 + i % 4));
        // The scan passes over a segment equal to the query, as the search is expected to do.
        // Approaches of equal length are ordered by their ends, so there is one right answer even
        // on a tie.
        DistanceSegment expected, approach;
        for (const Segment& s : strokes)
            if (s != query.GetSegment()) expected = std::min(expected, query.GetDistanceSegment(Stroke(s)));
        EXPECT_TRUE(tree.FindNearest(query, approach));
        EXPECT_EQ(approach, expected);

        const Box box = query.GetBBox();
        std::vector<IRTGeometry*> found;
        tree.Search(box, false, found);
        EXPECT_EQ(found.size(), static_cast<size_t>(std::ranges::count_if(
                                    strokes, [&](const Segment& s) { return s.IntersectsWith(box, 0); })));
    }
    IRTGeometry* stored = tree.Find(Stroke(strokes[0]));
    EXPECT_TRUE(stored->GetLeaf() && stored->GetLeaf()->IsLeaf());
    const std::unique_ptr<IRTGeometry> removed = tree.Remove(*stored);
    // The tree hands out the stored object and no copy, so `stored` may still be used while
    // `removed` lives.
    EXPECT_EQ(removed.get(), stored);
    EXPECT_FALSE(stored->GetLeaf());
}

TEST(RTree, CollectsWhatHangsTogether) {
    RTree tree(k_Exact);
    constexpr int k_Count = 20000;  // each stroke meets the next
    // The strokes zigzag between y = 0 and y = 1: the first runs from (0, 0) to (1, 1), the second
    // from there to (2, 0).
    for (int i = 0; i < k_Count; ++i) tree.Insert(Stroke(Segment(Point(i, i % 2), Point(i + 1, (i + 1) % 2))));
    // Lies above the chain and meets none of it, so it must not be collected.
    tree.Insert(Stroke(Segment({0, 5}, {9, 5})));
    // Touches only the first stroke, at (0, 0); the others have to be reached through their
    // neighbours.
    const Stroke start(Segment({0, -1}, {0, 1}));
    std::vector<IRTGeometry*> found;
    EXPECT_TRUE(tree.CollectConnected(start, found, true));
    EXPECT_EQ(found.size(), static_cast<size_t>(k_Count));
    found.clear();
    EXPECT_FALSE(tree.CollectConnected(Stroke(Segment({0, 9}, {9, 9})), found, true));
    // The chain still bears the stamp of the first collection, so only a new stamp lets the visit
    // report it again.
    EXPECT_TRUE(tree.Visit(start, nullptr, true));
}

TEST(RTree, ReportsEntriesOnceInEachOfTwoTrees) {
    RTree tree(k_Exact), copy(k_Exact);
    for (int i = 0; i < 20; ++i) tree.Insert(Stroke(Segment(Point(i, 0), Point(i + 1, 0))));
    const Stroke start(Segment({0, 0}, {20, 0}));
    std::vector<IRTGeometry*> found, again;
    EXPECT_TRUE(tree.Visit(start, &found, true));
    // Both trees have counted equally far when they are searched, and a clone brings its stamp
    // along. If inserting did not reset it, the copies would pass for already reported.
    for (const IRTGeometry* entry : tree) copy.Insert(*entry);
    EXPECT_TRUE(copy.Visit(start, &again, true));
    EXPECT_EQ(again.size(), found.size());
    // A removal puts other entries into new leaves, but a visit that goes on still knows them.
    for (int i = 0; i < 15; ++i) tree.Remove(Stroke(Segment(Point(i, 0), Point(i + 1, 0))));
    // Five strokes are left and still meet the start, but they were reported under this stamp.
    // False means that there is nothing new.
    EXPECT_FALSE(tree.Visit(start, nullptr, false));
}

// Vias below a plane lie in small leaves of their own, not in one with the plane.
TEST(RTree, KeepsLargeEntriesApart) {
    std::mt19937 random(3);
    RTree tree(k_Exact);
    tree.Insert(Entry(Box(0, 0, 1000, 1000), 0));
    // With a room of 990 and sizes up to 5, these boxes end at 995 at most and so lie within the
    // large one.
    for (int i = 1; i < 2000; ++i) tree.Insert(Entry(MakeBox_F(random, 990), i));
    std::vector<RTBoxInfo> boxes;
    tree.CollectBoxes(boxes);
    const Box sought(500, 500, 501, 501);
    // Counts the boxes of nodes as well as entries. A node stretched by the large entry would
    // cover the spot without need and raise the number.
    EXPECT_LT(std::ranges::count_if(boxes, [&](const RTBoxInfo& b) { return b.m_Box.IntersectsWith(sought); }), 60);
}

TEST(RTSplit, PartsMembers) {
    const auto makeRow = [](std::vector<double> places) {
        std::vector<Box> boxes;
        for (const double x : places) boxes.emplace_back(x, 0, x + 1, 1);
        return boxes;
    };
    // Swapping the axes keeps the indices, so the same groups are expected from a column as from a
    // row.
    const auto turn = [](std::vector<Box> boxes) {
        for (Box& box : boxes) box = box.GetSwappedXY();
        return boxes;
    };
    using Group = std::vector<size_t>;
    // The order within a group counts too. Six members are dealt from both ends, so the second
    // group begins with the farthest: the places 15, 12 and 9 are the members 5, 4 and 2.
    const struct {
        std::vector<Box> boxes;
        Group first, second;
    } cases[] = {
        {makeRow({0, 1, 10, 11, 12}), {0, 1}, {2, 3, 4}},
        {makeRow({5, 5, 5, 5, 5}), {0, 1}, {2, 3, 4}},
        {makeRow({0, 9, 5}), {0}, {1, 2}},  // no division leaves two in each group
        {makeRow({0, 9, 4}), {0, 2}, {1}},
        {makeRow({3, 0, 9, 6, 12, 15}), {1, 0, 3}, {5, 4, 2}},
        {turn(makeRow({3, 0, 9, 6, 12, 15})), {1, 0, 3}, {5, 4, 2}},
    };
    // The row is 1 high. A tolerance of 2 rules that direction out at once, while 0.001 leaves the
    // choice to the gaps between the seeds; both must lead to the same groups.
    for (const auto& [boxes, first, second] : cases)
        for (const Unit tolerance : {0.001, 2.0})
            EXPECT_EQ(RTSplit::Split(boxes, 2, tolerance), std::pair(first, second));
    AssertLog log;
    EXPECT_EQ(RTSplit::Split(makeRow({1}), 2, 0), RTSplit::Groups());
    EXPECT_EQ(log.Take(), std::vector<std::string>{"n >= 2"});
}

}  // namespace
}  // namespace geom
