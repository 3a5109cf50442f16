/*
 * Compares the answers of a box tree, an item store and its iterator with those of plain loops
 * over the same boxes, and limits how many items may be looked at, so that a search that is right
 * but slow fails as well. The random boxes come from fixed seeds and have whole-number
 * coordinates, which makes touching boxes frequent and lets distances be compared exactly. The
 * counter of looks is shared by all tiles, so the tests that read it set it to 0 right before the
 * part they measure.
 */
#include "math/geometry/detail/BoxTree.h"

#include <gtest/gtest.h>

#include <random>

#include "math/geometry/detail/ItemStore.h"

namespace geom {
namespace {

struct Tile {  // an item that is nothing but its box
    Box m_Box;
    static inline size_t s_Looks = 0;  // how often the box of any tile was asked for
    // Implicit, so that a plain box can be passed where a tile is expected.
    Tile(const Box& box = {}) : m_Box(box) {}
    Box GetBBox() const { return ++s_Looks, m_Box; }
    // Reads m_Box itself, so this test does not add to s_Looks.
    bool IntersectsWith(const Box& box, Unit) const { return m_Box.IntersectsWith(box); }
};

// Sizes go from 0 to 6, so a box may be a line or a point. Position 5 and each 17th after it hold
// an empty box.
std::vector<Box> MakeBoxes_F(int count, std::mt19937& random) {
    std::uniform_int_distribution<int> place(-50, 50), size(0, 6);
    std::vector<Box> boxes;
    for (int i = 0; i < count; ++i) {
        const double x = place(random), y = place(random);
        // Braces make the width be drawn before the height. In parentheses the order of the two
        // draws would be unspecified.
        boxes.push_back(i % 17 == 5 ? Box() : Box{x, y, x + size(random), y + size(random)});
    }
    return boxes;
}

std::vector<size_t> Scan_F(const std::vector<Box>& boxes, const Box& sought) {
    std::vector<size_t> hits;
    for (size_t i = 0; i < boxes.size(); ++i)
        if (boxes[i].IntersectsWith(sought)) hits.push_back(i);
    return hits;
}

TEST(BoxTree, FindsWhatAScanFinds) {
    std::mt19937 random(1);
    for (int count : {0, 1, 7, 8, 9, 64, 65, 1000}) {
        const std::vector<Box> boxes = MakeBoxes_F(count, random);
        const BoxTree tree(boxes);
        EXPECT_EQ(tree.GetOrder().size(), boxes.size());
        for (const Box& sought : MakeBoxes_F(100, random)) {
            std::vector<size_t> hits;
            tree.Search(sought, [&](size_t i) { hits.push_back(i); });
            // Hits may come in any order, while Scan_F lists them ascending.
            std::sort(hits.begin(), hits.end());
            EXPECT_EQ(hits, Scan_F(boxes, sought));
        }
    }
}

using Pairs = std::vector<std::pair<size_t, size_t>>;

// The tree may name a pair either way round, so the smaller position is put first. std::minmax
// returns references to i and j, which push_back must turn into values before the lambda returns.
// The walk yields true as no callback asks it to stop.
Pairs GetPairs_F(const BoxTree& tree, Unit reach) {
    Pairs pairs;
    EXPECT_TRUE(tree.ForEachPair(reach, [&](size_t i, size_t j) { return pairs.push_back(std::minmax(i, j)), true; }));
    std::ranges::sort(pairs);
    return pairs;
}

TEST(BoxTree, NamesEachNearPairOnce) {
    std::mt19937 random(5);
    for (int count : {0, 1, 2, 8, 9, 24, 65, 1000}) {
        const std::vector<Box> boxes = MakeBoxes_F(count, random);
        // Boxes are near if one, grown by 2 on each side, meets the other. So gaps of 2 in both x
        // and y still count, though the corners are 2.83 apart. Comparing whole lists reveals
        // pairs named twice as well as missing ones.
        Pairs expected;
        for (size_t i = 0; i < boxes.size(); ++i)
            for (const size_t j : Scan_F(boxes, boxes[i].GetExpanded(2)))
                if (i < j) expected.emplace_back(i, j);
        const BoxTree tree(boxes);
        EXPECT_EQ(GetPairs_F(tree, 2), expected);
        size_t calls = 0;
        // The callback asks to stop at the third pair. With 2 pairs there are 2 calls and the
        // result is true, with 5 there are 3 calls and it is false.
        EXPECT_EQ(tree.ForEachPair(2, [&](size_t, size_t) { return ++calls < 3; }), expected.size() < 3);
        EXPECT_EQ(calls, std::min<size_t>(expected.size(), 3));

        Pairs pairs;
        const auto getOctagon = [&](size_t i) { return Octagon(boxes[i]); };
        BoxTree::ForEachPairOf(boxes.size(), getOctagon, 2,
                               [&](size_t i, size_t j) { pairs.push_back(std::minmax(i, j)); });
        std::ranges::sort(pairs);
        EXPECT_EQ(pairs, expected);
    }
}

TEST(BoxTree, TellsLongSlantingEdgesApart) {
    // The edges lie side by side; only the last one bulges so far that it reaches its neighbour.
    const BoxTree tree(100, [](size_t i) { return Octagon({1.0 * i, 0}, {500.0 + i, 500}, i == 99 ? 1 : 0); });
    EXPECT_EQ(GetPairs_F(tree, 0.1), (Pairs{{98, 99}}));
}

TEST(BoxTree, FindsWhatASlantingStripTouches) {
    std::vector<Box> pads;
    for (int i = 0; i < 17; ++i) pads.emplace_back(0.2 + i * 2e-3, 0.14, 0.2005 + i * 2e-3, 0.1403);
    const Point start(0.2005, 0.1403), end(0.2006, 0.1402);  // the strip starts at a corner of the first pad
    // The strip leads away from the first pad and ends at x = 0.2006, before the second pad starts
    // at 0.202. The corner is the sole contact, and rounding must not lose it.
    EXPECT_TRUE(BoxTree(pads).IsMet(Strip(Box(start, end), start, end - start, 0)));
}

// Gives 0 for boxes that touch or overlap. For (0, 0, 1, 1) and (4, 5, 6, 6) the differences are 3
// and 4, which makes 5. The loops that compute expected values leave out empty boxes.
double GetGap_F(const Box& a, const Box& b) {
    const double dx = std::max({0.0, a.GetMinX() - b.GetMaxX(), b.GetMinX() - a.GetMaxX()});
    const double dy = std::max({0.0, a.GetMinY() - b.GetMaxY(), b.GetMinY() - a.GetMaxY()});
    return std::hypot(dx, dy);
}

TEST(BoxTree, FindsTheNearestWithFewLooks) {
    std::mt19937 random(2);
    const std::vector<Box> boxes = MakeBoxes_F(1000, random);
    const BoxTree tree(boxes);
    size_t looks = 0;
    for (const Box& sought : MakeBoxes_F(100, random)) {
        if (sought.IsEmpty()) continue;
        double expected = 1000;
        for (const Box& box : boxes)
            if (!box.IsEmpty()) expected = std::min(expected, GetGap_F(box, sought));
        // The callback lowers the bound during the search, which lets the tree pass over whatever
        // is farther away. The start value exceeds the largest possible gap, about 141.
        Unit bound = 1000;
        tree.SearchNearest(sought, bound, [&](size_t i) {
            ++looks;
            bound = std::min(bound.ToDouble(), GetGap_F(boxes[i], sought));
        });
        EXPECT_EQ(bound.ToDouble(), expected);
    }
    EXPECT_LT(looks, 100u * 50);
}

// A search for pairs looks at few of them, with an index for both stores, for one of them, or for neither.
TEST(ItemStore, FindsPairsWithFewLooks) {
    std::mt19937 random(4);
    for (const int count : {5, 30, 1000})
        for (const int otherCount : {5, 30, 1000}) {
            const std::vector<Box> boxes = MakeBoxes_F(count, random);
            std::vector<Box> others = MakeBoxes_F(otherCount, random);
            // Moves the second set 99 to the right, to where the first one ends, so that few pairs
            // are close.
            for (Box& box : others)
                if (!box.IsEmpty()) box = Box(box.GetMinX() + 99, box.GetMinY(), box.GetMaxX() + 99, box.GetMaxY());
            const ItemStore<Tile> store(std::vector<Tile>(boxes.begin(), boxes.end())),
                other(std::vector<Tile>(others.begin(), others.end()));

            // The gap comes first, so sorting puts the nearest pair in front. There is one for
            // each count, because the first five boxes are not empty.
            std::vector<std::pair<double, std::pair<size_t, size_t>>> expected;
            for (size_t i = 0; i < boxes.size(); ++i)
                for (size_t j = 0; j < others.size(); ++j)
                    if (!boxes[i].IsEmpty() && !others[j].IsEmpty())
                        expected.push_back({GetGap_F(boxes[i], others[j]), {i, j}});
            std::sort(expected.begin(), expected.end());
            const double nearest = expected.front().first;
            std::erase_if(expected, [&](const auto& pair) { return pair.first > nearest + 3; });

            Unit bound = nearest + 3;
            std::vector<std::pair<double, std::pair<size_t, size_t>>> found;
            // The bound stays fixed here, so each pair up to it must be named, those exactly at it
            // included.
            store.ForEachPairWithin(other, bound, [&](size_t i, size_t j) {
                found.push_back({GetGap_F(boxes[i], others[j]), {i, j}});
            });
            std::sort(found.begin(), found.end());
            EXPECT_EQ(found, expected);

            size_t looks = 0;
            // Now the bound shrinks with each nearer pair, and fewer than 100 looks must do even
            // for 1000 times 1000 pairs.
            bound = 1000;
            store.ForEachPairWithin(other, bound, [&](size_t i, size_t j) {
                ++looks;
                bound = std::min(bound.ToDouble(), GetGap_F(boxes[i], others[j]));
            });
            EXPECT_EQ(bound.ToDouble(), nearest);
            EXPECT_LT(looks, 100u);
        }
}

TEST(ItemStore, FindsTheSameBeforeAndAfterChanges) {
    std::mt19937 random(3);
    std::vector<Box> boxes = MakeBoxes_F(200, random);
    ItemStore<Tile> store(std::vector<Tile>(boxes.begin(), boxes.end()));
    for (int round = 0; round < 3; ++round) {
        for (const Box& sought : MakeBoxes_F(100, random)) {  // more than enough to have the index made
            std::vector<size_t> hits;
            store.ForEachNear(sought, [&](size_t i) {
                hits.push_back(i);
                return true;
            });
            // ForEachNear names positions in ascending order, so the hits are compared unsorted.
            EXPECT_EQ(hits, Scan_F(boxes, sought));
        }
        // These changes follow the searches, so the next round shows whether the store still finds
        // what it holds. The new boxes lie far outside the others and set the store's box. In
        // round 2 the sides are 202 and 201, so the maximum is 201 + 1.
        boxes[10 + round] = Box(200 + round, 0, 201, 1);
        store.Replace(10 + round, {boxes[10 + round]});
        boxes.push_back(Box(-200 - round, 0, -201, 1));
        store.PushBack({boxes.back()});
        EXPECT_EQ(store.GetBBox().GetMaxX(), 201 + std::max(0, round - 1));
        EXPECT_EQ(store.GetBBox().GetMinX(), -201 - std::max(0, round - 1));
    }
    int visits = 0;
    store.ForEachNear(store.GetBBox(), [&](size_t) { return ++visits < 5; });
    EXPECT_EQ(visits, 5);
}

struct Ring {  // an owner whose items form a closed ring
    ItemStore<Tile> m_Store;
    OpenClosed m_OpenClosed = k_Closed;
    const ItemStore<Tile>* GetStore() const { return &m_Store; }
    OpenClosed GetOpenClosed() const { return m_OpenClosed; }
};

// A walk looks at few items, even when it runs inside another walk.
TEST(StoreIterator, FindsNeighboursWithFewLooks) {
    std::mt19937 random(6);
    std::vector<Box> boxes = MakeBoxes_F(5000, random);
    // Spreads the boxes over 40 columns 150 apart. A column is at most 106 wide, so boxes of
    // different columns don't meet.
    for (size_t i = 0; i < boxes.size(); ++i)
        if (!boxes[i].IsEmpty()) boxes[i] = boxes[i] + Vector(150.0 * (i % 40), 0);
    const Ring ring{ItemStore<Tile>(std::vector<Tile>(boxes.begin(), boxes.end()))};
    const auto walk = [&](const Box& box, auto visit) {
        std::vector<size_t> positions;
        for (StoreIterator<Ring> i(&ring, 0, {base::k_SkipOutside, box}); i.IsDereferenceable(); ++i) {
            positions.push_back(i.GetPosition());
            visit(i->m_Box);
        }
        return positions;
    };
    const auto rest = [](const Box&) {};
    for (int i = 0; i < 70; ++i) walk(boxes[0], rest);  // more than enough to have the index made
    // Reset after the index was made, so that making it is not counted.
    Tile::s_Looks = 0;
    size_t walks = 0;
    const Box column(-50, -50, 50, 50);
    // Inner walks run while the outer one is under way, and each must still find what a scan
    // finds. Column 0 has 125 positions, a few of them empty, hence more than 100 walks.
    EXPECT_EQ(walk(column,
                   [&](const Box& box) {
                       ++walks;
                       EXPECT_EQ(walk(box, rest), Scan_F(boxes, box));
                   }),
              Scan_F(boxes, column));
    EXPECT_GT(walks, 100u);
    EXPECT_LT(Tile::s_Looks, walks * 500);
}

// Two rows, one of which is replaced on the way. Both lie at the border of the store.
TEST(StoreIterator, ReplacesItemsWithFewLooks) {
    Ring ring;
    for (int i = 0; i < 1000; ++i) ring.m_Store.PushBack(Box(i, i % 2 * 5, i + 1, i % 2 * 5 + 1));
    Tile::s_Looks = 0;
    size_t replaced = 0;
    for (StoreIterator<Ring> i(&ring, 0, {base::k_SkipOutside, Box(0, 0, 1000, 1)}); i.IsDereferenceable(); ++i) {
        EXPECT_EQ(i.GetPosition(), 2 * replaced++);
        // The moved tile still meets the sought box, yet the walk goes on to the next. Computing
        // the store's box anew from 1000 tiles for each of the 500 changes would take 500000
        // looks.
        ring.m_Store.Replace(i.GetPosition(), i->m_Box + Vector(0, 0.5));
    }
    EXPECT_EQ(replaced, 500u);
    EXPECT_LT(Tile::s_Looks, 10000u);
}

TEST(StoreIterator, FiltersAndGoesRound) {
    const Ring ring{ItemStore<Tile>({{Box(0, 0, 1, 1)}, {Box(5, 0, 6, 1)}, {Box(1, 0, 2, 1)}})};
    const auto walk = [&](base::FilterMode mode, const Box& box) {
        std::vector<size_t> positions;
        for (StoreIterator<Ring> i(&ring, 0, {mode, box}); i.IsDereferenceable(); ++i)
            positions.push_back(i.GetPosition());
        return positions;
    };
    using Positions = std::vector<size_t>;
    EXPECT_EQ(walk(base::k_SkipNone, {}), (Positions{0, 1, 2}));
    // The third tile touches the sought box at x = 1, which is enough to be kept.
    EXPECT_EQ(walk(base::k_SkipOutside, Box(-1, 0, 1, 1)), (Positions{0, 2}));
    EXPECT_EQ(walk(base::k_SkipOutside, {}), Positions());
    EXPECT_EQ(walk(base::k_SkipInside, Box(-1, -1, 2, 2)), (Positions{1, 2}));  // the third touches the border
    EXPECT_EQ(walk(base::k_SkipInside, {}), (Positions{0, 1, 2}));

    const StoreIterator<Ring> last(&ring, 2);
    // GetNext goes round from the last item of a closed ring to the first, whereas the walks above
    // end after one round. In an open chain the last item has no successor.
    EXPECT_EQ(last.GetNext().GetPosition(), 0u);
    EXPECT_EQ(last.GetNext().GetPrevious(), last);
    const Ring chain{ring.m_Store, k_Open};
    EXPECT_FALSE(StoreIterator<Ring>(&chain, 2).GetNext().IsDereferenceable());
}

}  // namespace
}  // namespace geom
