#pragma once

#include <cstddef>
#include <iterator>
#include <utility>

#include "containers/Allocators_T.h"
#include "plinth/Report.h"

// A sequence in which every operation takes log n steps: inserting and erasing anywhere, finding the n-th item, and
// finding the place of an item. An iterator stays valid as long as its item is in the tree, whatever happens to others.
template <class T>
class AvlTree {
public:
    class Iterator;

    // Called for every item whose subtree changed, after the calls for the items below it, so that an item can sum up
    // its subtree. `left` and `right` are the items at the top of its two halves, or null.
    using UpdateCallback = void (*)(T& item, const T* left, const T* right);

    explicit AvlTree(UpdateCallback update = nullptr) : m_UpdateCallback(update) {}
    AvlTree(const AvlTree& other) : AvlTree(other.m_UpdateCallback) { Plant(CloneSubtree(other.m_RootNode)); }
    AvlTree(AvlTree&& other) noexcept : AvlTree(other.m_UpdateCallback) { swap(other); }
    AvlTree& operator=(AvlTree other) noexcept {
        swap(other);
        return *this;
    }
    void swap(AvlTree& other) noexcept;

    bool IsEmpty() const { return !m_RootNode; }
    int GetCount() const { return m_RootNode ? m_RootNode->GetCount() : 0; }

    Iterator begin() const { return {this, m_FirstNode}; }
    Iterator end() const { return {this, nullptr}; }
    Iterator GetLastIterator() const { return {this, m_LastNode}; }
    Iterator GetRootIterator() const { return {this, m_RootNode}; }

    Iterator push_front(T item) { return Insert(m_FirstNode, AvlNode::k_Left, std::move(item)); }
    Iterator push_back(T item) { return Insert(m_LastNode, AvlNode::k_Right, std::move(item)); }
    // Inserting before the end puts the item last, inserting after the end puts it first.
    Iterator InsertBefore(const Iterator& place, T item);
    Iterator InsertAfter(const Iterator& place, T item);
    void Replace(const Iterator& place, T item);
    Iterator Erase(const Iterator& place);  // returns the place of the next item
    void Erase(AvlNode* node);
    // Takes a node out of the sequence, but keeps its item until the tree is destroyed.
    void Detach(AvlNode* node) {
        if (Unlink(node)) node->Reset();
    }
    void Clear() { *this = AvlTree(m_UpdateCallback); }
    void Reverse();

    // These run the callback again after items were changed in place.
    void UpdatePath(const Iterator& place);  // for this item and all above it
    void UpdateAllRanges();

    bool operator==(const AvlTree& other) const;  // the same items in the same order

protected:
    struct Node : AvlNode {
        T m_Item{};
    };
    static const T& GetItem(const AvlNode* node) { return static_cast<const Node*>(node)->m_Item; }

    AvlNode* GetRootNode() const { return m_RootNode; }
    // Inserts an item beside `place`, which may be null only when the tree is empty.
    Iterator Insert(AvlNode* place, AvlNode::Side side, T item);
    // Fills an empty tree with `count` items from `first` on.
    template <class I>
    void Build(I first, int count);
    void UpdateRanges(AvlNode* node) const;  // runs the callback on the nodes that are marked as modified

private:
    static constexpr AssertSource Assert{"lib/containers/AvlTree"};

    Node* NewNode(T item);
    // Makes a subtree of the least height, with all nodes in one array of this tree. It is null without items.
    template <class I>
    AvlNode* BuildBalanced(I first, int count);
    AvlNode* CloneSubtree(AvlNode* top);  // the same items in the same order
    void Plant(AvlNode* root);            // makes such a subtree the content of an empty tree
    bool Unlink(AvlNode* node);           // reports a node that isn't in this tree
    void SetRootNode(AvlNode* root);

    AvlNode* m_FirstNode = nullptr;
    AvlNode* m_LastNode = nullptr;
    AvlNode* m_RootNode = nullptr;
    UpdateCallback m_UpdateCallback;
    Allocators_T<Node> m_Allocator;
};

// Iterators are equal when they stand on the same item, or when both stand at an end. An operation that needs an item
// reports an assertion at the end.
template <class T>
class AvlTree<T>::Iterator {
public:
    using iterator_category = std::bidirectional_iterator_tag;
    using value_type = T;
    using difference_type = std::ptrdiff_t;
    using pointer = const T*;
    using reference = const T&;

    Iterator() = default;
    Iterator(const AvlTree* tree, AvlNode* node) : m_TreePtr(tree), m_CurrentNode(node) {}

    const T& operator*() const {
        if (Assert(m_CurrentNode, "m_CurrentNode")) return GetItem(m_CurrentNode);
        static const T none{};
        return none;
    }
    const T* operator->() const { return &**this; }
    bool IsAtEnd() const { return !m_CurrentNode; }
    AvlNode* GetNode() const { return m_CurrentNode; }

    // The items at the top of the two halves of this item's subtree, or the end.
    Iterator GetLeft() const { return GetChild(AvlNode::k_Left); }
    Iterator GetRight() const { return GetChild(AvlNode::k_Right); }

    Iterator& operator++() {
        if (Assert(m_CurrentNode, "m_CurrentNode")) m_CurrentNode = m_CurrentNode->GetNext();
        return *this;
    }
    Iterator& operator--() { return *this = *this + -1; }
    Iterator operator++(int) { return std::exchange(*this, *this + 1); }
    Iterator operator--(int) { return std::exchange(*this, *this + -1); }
    // Negative steps go back, also from the end. Steps that leave the sequence lead to the end.
    Iterator operator+(int steps) const;

    int GetIndex() const { return Assert(m_CurrentNode, "m_CurrentNode") ? m_CurrentNode->GetIndex() : 0; }
    bool operator==(const Iterator& other) const { return m_CurrentNode == other.m_CurrentNode; }
    bool operator<(const Iterator& other) const {  // by place
        Assert(m_TreePtr == other.m_TreePtr, "m_TreePtr == to.m_TreePtr");
        return GetIndex() < other.GetIndex();
    }

protected:
    friend AvlTree;
    Iterator GetChild(AvlNode::Side side) const {
        const bool isOnItem = Assert(m_TreePtr && m_CurrentNode, "m_TreePtr && m_CurrentNode");
        return {m_TreePtr, isOnItem ? m_CurrentNode->GetChild(side) : nullptr};
    }

    const AvlTree* m_TreePtr = nullptr;
    AvlNode* m_CurrentNode = nullptr;
};

template <class T>
auto AvlTree<T>::Iterator::operator+(int steps) const -> Iterator {
    if (steps == 0) return *this;
    if (m_CurrentNode) return {m_TreePtr, m_CurrentNode->Advance(steps)};
    const bool isInside = Assert(m_TreePtr && !m_TreePtr->IsEmpty(), "this && m_TreePtr && !m_TreePtr->IsEmpty()") &&
                          Assert(steps < 0, "incr < 0") && Assert(-steps <= m_TreePtr->GetCount(), "ret.m_CurrentNode");
    return {m_TreePtr, isInside ? m_TreePtr->m_RootNode->SelectFromEnd(-steps - 1) : nullptr};
}

template <class T>
void AvlTree<T>::swap(AvlTree& other) noexcept {
    std::swap(m_FirstNode, other.m_FirstNode);
    std::swap(m_LastNode, other.m_LastNode);
    std::swap(m_RootNode, other.m_RootNode);
    std::swap(m_UpdateCallback, other.m_UpdateCallback);
    std::swap(m_Allocator, other.m_Allocator);
}

template <class T>
auto AvlTree<T>::NewNode(T item) -> Node* {
    Node* node = m_Allocator.Allocate();
    node->m_Item = std::move(item);
    return node;
}

template <class T>
void AvlTree<T>::SetRootNode(AvlNode* root) {
    m_RootNode = root;
    UpdateRanges(root);
}

template <class T>
void AvlTree<T>::UpdatePath(const Iterator& place) {
    if (!Assert(!place.IsAtEnd(), "i.m_CurrentNode")) return;
    place.m_CurrentNode->MarkPathModified();
    UpdateRanges(m_RootNode);
}

template <class T>
void AvlTree<T>::UpdateAllRanges() {
    AvlNode::MarkSubtreeModified(m_RootNode);
    UpdateRanges(m_RootNode);
}

template <class T>
void AvlTree<T>::UpdateRanges(AvlNode* node) const {
    if (!m_UpdateCallback || !node || !node->IsModified()) return;
    AvlNode *left = node->GetLeft(), *right = node->GetRight();
    UpdateRanges(left);
    UpdateRanges(right);
    m_UpdateCallback(static_cast<Node*>(node)->m_Item, left ? &GetItem(left) : nullptr,
                     right ? &GetItem(right) : nullptr);
    node->SetUpToDate();
}

template <class T>
auto AvlTree<T>::Insert(AvlNode* place, AvlNode::Side side, T item) -> Iterator {
    Node* node = NewNode(std::move(item));
    AvlNode* root = AvlNode::Insert(node, place, side);
    if (!place || (place == m_FirstNode && side == AvlNode::k_Left)) m_FirstNode = node;
    if (!place || (place == m_LastNode && side == AvlNode::k_Right)) m_LastNode = node;
    SetRootNode(root);
    return {this, node};
}

template <class T>
auto AvlTree<T>::InsertBefore(const Iterator& place, T item) -> Iterator {
    Assert(place.m_TreePtr == this, "before_what_it.m_TreePtr == this");
    if (place.IsAtEnd()) return push_back(std::move(item));
    return Insert(place.m_CurrentNode, AvlNode::k_Left, std::move(item));
}

template <class T>
auto AvlTree<T>::InsertAfter(const Iterator& place, T item) -> Iterator {
    Assert(place.m_TreePtr == this, "after_what_it.m_TreePtr == this");
    if (place.IsAtEnd()) return push_front(std::move(item));
    return Insert(place.m_CurrentNode, AvlNode::k_Right, std::move(item));
}

template <class T>
void AvlTree<T>::Replace(const Iterator& place, T item) {
    if (!place.IsAtEnd()) static_cast<Node*>(place.m_CurrentNode)->m_Item = std::move(item);
    UpdatePath(place);
}

template <class T>
auto AvlTree<T>::Erase(const Iterator& place) -> Iterator {
    Assert(place.m_TreePtr == this, "i.m_TreePtr == this");
    if (!Assert(!place.IsAtEnd(), "node")) return end();
    AvlNode* next = place.m_CurrentNode->GetNext();
    Erase(place.m_CurrentNode);
    return {this, next};
}

template <class T>
void AvlTree<T>::Erase(AvlNode* node) {
    if (!Unlink(node)) return;
    static_cast<Node*>(node)->m_Item = T();  // frees what it holds
    m_Allocator.Free(static_cast<Node*>(node));
}

template <class T>
bool AvlTree<T>::Unlink(AvlNode* node) {
    if (!Assert(node, "node") || !Assert(node->_getRoot() == m_RootNode, "node->_getRoot() == m_RootNode"))
        return false;
    if (node == m_FirstNode) m_FirstNode = node->GetNext();
    if (node == m_LastNode) m_LastNode = node->GetPrevious();
    SetRootNode(AvlNode::Remove(node));
    return true;
}

template <class T>
template <class I>
void AvlTree<T>::Build(I first, int count) {
    Assert(IsEmpty(), "IsEmpty()");
    Plant(BuildBalanced(first, count));
}

template <class T>
template <class I>
AvlNode* AvlTree<T>::BuildBalanced(I first, int count) {
    if (count == 0) return nullptr;
    m_Allocator.Reserve(static_cast<size_t>(count));
    auto next = [&] { return NewNode(*first++); };
    return AvlNode::BuildBalanced(static_cast<unsigned>(count), next);
}

template <class T>
AvlNode* AvlTree<T>::CloneSubtree(AvlNode* top) {
    return top ? BuildBalanced(Iterator(nullptr, top->GetFirstInSubtree()), top->GetCount()) : nullptr;
}

template <class T>
void AvlTree<T>::Plant(AvlNode* root) {
    if (!root) return;
    m_FirstNode = root->GetFirstInSubtree();
    m_LastNode = root->GetLastInSubtree();
    SetRootNode(root);
}

template <class T>
void AvlTree<T>::Reverse() {
    AvlNode::Mirror(m_RootNode);
    std::swap(m_FirstNode, m_LastNode);
    SetRootNode(m_RootNode);
}

template <class T>
bool AvlTree<T>::operator==(const AvlTree& other) const {
    if (GetCount() != other.GetCount()) return false;
    for (Iterator i = begin(), j = other.begin(); !i.IsAtEnd(); ++i, ++j)
        if (!(*i == *j)) return false;
    return true;
}
