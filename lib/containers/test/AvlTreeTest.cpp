/*
 * Checks an AVL tree used as a sequence, where items stay in the place they were given instead of
 * being sorted by value. The function passed to the constructor derives data of an item from its
 * children, so the sum at the root shows whether changes and rebalancing reach all nodes above
 * them. The first test repeats random edits on a std::vector and compares both after each step.
 * The others pin down the two ends, the root, items changed from outside, and the release of
 * nodes.
 */
#include "containers/AvlTree.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <numeric>
#include <random>
#include <vector>

namespace {

using Sequence = std::vector<int>;

struct Summed {  // knows the sum of its subtree
    int m_Value = 0, m_Sum = 0;
    Summed() = default;
    Summed(int value) : m_Value(value) {}
    // The sum stays out of the comparison because it depends on how the tree is balanced, which
    // may differ between equal sequences.
    bool operator==(const Summed& other) const { return m_Value == other.m_Value; }
    static void Update(Summed& item, const Summed* left, const Summed* right) {
        item.m_Sum = item.m_Value + (left ? left->m_Sum : 0) + (right ? right->m_Sum : 0);
    }
};

class SummedTree : public AvlTree<Summed> {
public:
    SummedTree() : AvlTree(&Summed::Update) {}
    int GetSum() const { return IsEmpty() ? 0 : GetItem(GetRootNode()).m_Sum; }
    Sequence GetValues() const {
        Sequence values;
        for (const Summed& item : *this) values.push_back(item.m_Value);
        return values;
    }
};

TEST(AvlTree, KeepsASequenceUnderRandomChanges) {
    std::mt19937 random(1);
    // The count must be at least 1, since 0 - 1 would wrap round to the largest size_t.
    const auto pick = [&random](size_t count) { return std::uniform_int_distribution<size_t>(0, count - 1)(random); };
    SummedTree tree;
    Sequence expected;
    // Steps 0 to 499 insert with a chance of 3 in 5, steps 500 to 999 with 1 in 5, and so on in
    // turn. Two thirds of the remaining edits erase, so the tree grows and shrinks by turns. At
    // the end position only inserting is possible.
    for (int step = 0; step < 4000; ++step) {
        const size_t place = pick(expected.size() + 1);
        const auto here = expected.begin() + static_cast<std::ptrdiff_t>(place);
        const auto inTree = place < expected.size() ? tree.begin() + static_cast<int>(place) : tree.end();
        if (pick(100) == 0) {
            tree.Reverse();
            std::reverse(expected.begin(), expected.end());
        } else if (here == expected.end() || pick(5) < (step / 500 % 2 == 0 ? 3u : 1u)) {
            // The step number makes all values differ, so items in the wrong order can't go
            // unnoticed.
            EXPECT_EQ(tree.InsertBefore(inTree, step)->m_Value, step);
            expected.insert(here, step);
        } else if (pick(3) == 0) {
            tree.Replace(inTree, -step);
            *here = -step;
        } else {
            const auto next = tree.Erase(inTree);
            // This must come before the vector erases its item, which invalidates `here`.
            EXPECT_EQ(next.IsAtEnd(), here + 1 == expected.end());
            expected.erase(here);
        }
        ASSERT_EQ(tree.GetValues(), expected);
        ASSERT_EQ(tree.GetSum(), std::accumulate(expected.begin(), expected.end(), 0));
    }
    SummedTree copy = tree;
    EXPECT_TRUE(copy == tree);
    copy.push_back(1);
    EXPECT_FALSE(copy == tree);
    EXPECT_EQ(copy.GetSum(), tree.GetSum() + 1);
    const SummedTree moved = std::move(copy);
    EXPECT_EQ(moved.GetCount(), tree.GetCount() + 1);
}

TEST(AvlTree, TreatsBothEndsAlike) {
    SummedTree tree;
    tree.Reverse();
    EXPECT_TRUE(tree.IsEmpty() && tree.begin() == tree.end());
    // The end position also counts as the place before the first item, so 1 lands in front of 2.
    tree.InsertAfter(tree.end(), 2);
    tree.InsertAfter(tree.end(), 1);
    tree.InsertBefore(tree.end(), 3);
    tree.InsertAfter(tree.GetLastIterator(), 4);
    EXPECT_EQ(tree.GetValues(), (Sequence{1, 2, 3, 4}));
    EXPECT_EQ((tree.end() + -1)->m_Value, 4);
    EXPECT_EQ((tree.end() + -4)->m_Value, 1);
    EXPECT_TRUE(tree.begin() < tree.GetLastIterator());
    EXPECT_TRUE(tree.Erase(tree.GetLastIterator()).IsAtEnd());
    tree.Erase(tree.begin());
    EXPECT_EQ(tree.begin()->m_Value, 2);
    EXPECT_EQ(tree.GetLastIterator()->m_Value, 3);
    tree.Clear();
    EXPECT_TRUE(tree.IsEmpty() && tree.begin().IsAtEnd() && tree.GetLastIterator().IsAtEnd());
}

TEST(AvlTree, IsWalkedFromItsRootAndLetsNodesGo) {
    SummedTree tree;
    for (const int value : {1, 2, 4}) tree.push_back(value);
    const auto root = tree.GetRootIterator(), first = root.GetLeft();
    EXPECT_TRUE(first == tree.begin() && root.GetRight() == tree.GetLastIterator() && first.GetLeft().IsAtEnd());
    // The node leaves the tree but stays alive, so `first` can still be read below, even after
    // another insertion.
    tree.Detach(first.GetNode());
    tree.push_back(8);
    EXPECT_EQ(tree.GetValues(), (Sequence{2, 4, 8}));
    EXPECT_EQ(tree.GetSum(), 14);
    EXPECT_EQ(first->m_Value, 1);
}

TEST(AvlTree, SumsUpItemsThatChangedByThemselves) {
    struct Item {
        const int* value = nullptr;
        int sum = 0;
    };
    AvlTree<Item> tree([](Item& item, const Item* left, const Item* right) {
        item.sum = *item.value + (left ? left->sum : 0) + (right ? right->sum : 0);
    });
    std::vector<int> values(7, 1);
    // Items point into the vector, which therefore must not reallocate while the tree is in use.
    for (const int& value : values) tree.push_back({&value});
    values.front() = 11;
    values.back() = 101;
    // Only the nodes from the first item up to the root are summed again: 11 + 6 * 1 = 17. The
    // last item still counts as 1 until everything is updated, which gives 11 + 5 + 101 = 117.
    tree.UpdatePath(tree.begin());
    EXPECT_EQ(tree.GetRootIterator()->sum, 17);
    tree.UpdateAllRanges();
    EXPECT_EQ(tree.GetRootIterator()->sum, 117);
}

TEST(AvlTree, FreesWhatItemsHoldAndUsesTheirRoomAgain) {
    AvlTree<std::shared_ptr<int>> tree;
    const auto held = std::make_shared<int>(1);
    const std::shared_ptr<int>* room = &*tree.push_back(held);
    tree.push_back(held);
    tree.Erase(tree.begin());
    // One reference is `held` itself, the other is the item left in the tree.
    EXPECT_EQ(held.use_count(), 2);
    EXPECT_EQ(&*tree.push_front(held), room);
    tree.Clear();
    EXPECT_EQ(held.use_count(), 1);
}

}  // namespace
