/*
 * Checks the tree against plain vectors that hold the same nodes in the expected order.
 * ExpectTree_F does most of the work: it compares stored balances and counts with measured ones
 * and walks the sequence both ways. One test makes thousands of random changes and asks for places
 * and steps after them, one follows the height as nodes join and leave at the ends, and one builds
 * trees of 0 to 100 nodes, mirrors them and compares a drawing.
 */
#include "containers/AvlNode.h"

#include <gtest/gtest.h>

#include <random>
#include <sstream>
#include <vector>

namespace {

std::vector<AvlNode*> Walk_F(AvlNode* root) {
    std::vector<AvlNode*> nodes;
    for (AvlNode* n = root ? root->GetFirstInSubtree() : nullptr; n; n = n->GetNext()) nodes.push_back(n);
    return nodes;
}

// Expects a valid tree that holds these nodes in this order.
void ExpectTree_F(AvlNode* root, const std::vector<AvlNode*>& nodes) {
    ASSERT_TRUE(AvlNode::IsValid(root));
    ASSERT_EQ(Walk_F(root), nodes);
    ASSERT_EQ(AvlNode::GetHeight(root), AvlNode::GetHeightByBalance(root));
    ASSERT_EQ(AvlNode::CountNodes(root), static_cast<int>(nodes.size()));
    AvlNode* previous = nullptr;
    for (AvlNode* n : nodes) {
        // The walk above went forward. This goes back and up, so it also checks the links to
        // parents and siblings, and that the first node has no predecessor.
        ASSERT_EQ(n->GetPrevious(), previous);
        ASSERT_EQ(n->_getRoot(), root);
        previous = n;
    }
}

TEST(AvlNode, KeepsASequenceUnderRandomChanges) {
    std::mt19937 random(1);
    // `count` must not be 0, as the upper bound would wrap around.
    const auto pick = [&random](size_t count) { return std::uniform_int_distribution<size_t>(0, count - 1)(random); };
    std::vector<AvlNode> pool(300);
    std::vector<AvlNode*> unused, sequence;
    for (AvlNode& n : pool) unused.push_back(&n);
    AvlNode* root = nullptr;
    for (int step = 0; step < 6000; ++step) {
        const bool grows = step / 1000 % 2 == 0;  // grow to a few hundred, shrink to nothing, again
        // An empty sequence has to grow, and an exhausted pool forces a removal. Otherwise about 7
        // of 10 steps insert in a growing phase, and 2 of 10 in a shrinking one.
        if (sequence.empty() || (!unused.empty() && pick(10) < (grows ? 7u : 2u))) {
            AvlNode* node = unused.back();
            unused.pop_back();
            const size_t place = pick(sequence.size() + 1);
            // The place behind the last node has no node to insert before. In an empty sequence
            // the null position starts a new tree.
            if (place < sequence.size())
                root = AvlNode::InsertBefore(node, sequence[place]);
            else
                root = AvlNode::InsertAfter(node, sequence.empty() ? nullptr : sequence.back());
            sequence.insert(sequence.begin() + static_cast<std::ptrdiff_t>(place), node);
        } else {
            const size_t place = pick(sequence.size());
            root = AvlNode::Remove(sequence[place]);
            unused.push_back(sequence[place]);
            sequence.erase(sequence.begin() + static_cast<std::ptrdiff_t>(place));
        }
        if (step % 7 == 0) ExpectTree_F(root, sequence);
        if (sequence.empty()) continue;
        const size_t from = pick(sequence.size()), to = pick(sequence.size());
        const int steps = static_cast<int>(to) - static_cast<int>(from);
        EXPECT_EQ(sequence[from]->GetIndex(), static_cast<int>(from));
        EXPECT_EQ(root->Select(static_cast<int>(from)), sequence[from]);
        EXPECT_EQ(sequence[from]->Advance(steps), sequence[to]);
        EXPECT_EQ(sequence[to]->Retreat(steps), sequence[from]);
        if (steps > 0) {
            EXPECT_EQ(sequence[from]->GetForward(steps), sequence[to]);
            EXPECT_EQ(sequence[to]->GetBackward(steps), sequence[from]);
        }
        // Both lead just outside: with 5 nodes and `from` 3, 2 steps give index 5, and -4 steps
        // give -1.
        EXPECT_EQ(sequence[from]->Advance(static_cast<int>(sequence.size() - from)), nullptr);
        EXPECT_EQ(sequence[from]->Advance(-static_cast<int>(from) - 1), nullptr);
    }
}

TEST(AvlNode, TellsWhenItsEndsChangeItsHeight) {
    AvlNode a, b, c, *root = &b;
    EXPECT_TRUE(AvlNode::InsertAsLastInSubtree(&c, root));
    // `a` fills the free left side of `b`, so the height stays 2.
    EXPECT_FALSE(AvlNode::InsertAsFirstInSubtree(&a, root));
    ExpectTree_F(root, {&a, &b, &c});
    // Starts as true, so that the call has to set it to false: `b` keeps `a`, and with it the
    // height 2.
    bool shrank = true;
    EXPECT_EQ(AvlNode::DetachLastInSubtree(root, shrank), &c);
    EXPECT_FALSE(shrank);
    ExpectTree_F(&c, {&c});
    EXPECT_EQ(AvlNode::DetachFirstInSubtree(root, shrank), &a);
    EXPECT_TRUE(shrank);
    AvlNode::ResetSubtree(AvlNode::InsertLast(&a, AvlNode::InsertLast(&c, root)));
    for (AvlNode* node : {&a, &b, &c}) ExpectTree_F(node, {node});
}

TEST(AvlNode, BuildsMirrorsAndDraws) {
    std::vector<AvlNode> pool(100);
    for (unsigned count = 0; count <= 100; ++count) {
        std::vector<AvlNode*> nodes;
        auto next = [&] {
            // The pool is used again for each count, so the node may still have links from the
            // tree before.
            pool[nodes.size()].Reset();
            return nodes.emplace_back(&pool[nodes.size()]);
        };
        AvlNode* root = AvlNode::BuildBalanced(count, next);
        ExpectTree_F(root, nodes);
        AvlNode::Mirror(root);
        ExpectTree_F(root, {nodes.rbegin(), nodes.rend()});
    }

    AvlNode first, second;
    AvlNode* root = AvlNode::InsertLast(&second, AvlNode::InsertFirst(&first, nullptr));
    EXPECT_TRUE(AvlNode::Contains(root, &second));
    EXPECT_FALSE(AvlNode::Contains(root, &pool[0]));
    EXPECT_EQ(AvlNode::GetCountImbalance(root), 1);
    std::ostringstream drawing, none, expected;
    AvlNode::Print(root, drawing);
    // The right child is at depth 1, so its line is indented by 10 blanks, and the root's by 1.
    expected << "\n------------------\n           C=1 D=" << static_cast<void*>(&second)
             << "\n _______/\n  C=2 D=" << static_cast<void*>(&first) << '\n';
    EXPECT_EQ(drawing.str(), expected.str());
    AvlNode::Print(nullptr, none);
    EXPECT_EQ(none.str(), "\n------------------\n< Empty Tree >\n");
}

}  // namespace
