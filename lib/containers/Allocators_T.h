#pragma once

#include <vector>

#include "containers/AvlNode.h"

// Allocates the nodes of one tree in arrays of doubling size, which are freed all at once. The node that was freed last
// is handed out first.
template <class Node>
class Allocators_T {
public:
    Node* Allocate() {
        if (m_FreeList) {
            Node* node = m_FreeList;
            m_FreeList = static_cast<Node*>(node->GetNextRetired());
            return node;
        }
        if (m_UsedOfNewest == m_NewestSize) Reserve(m_Arrays.empty() ? k_FirstSize : 2 * m_NewestSize);
        return &m_Arrays.back()[m_UsedOfNewest++];
    }
    void Free(Node* node) {
        node->Retire(m_FreeList);
        m_FreeList = node;
    }
    // Allocates an array of this size now. What is left of the one before stays unused.
    void Reserve(size_t size) {
        m_Arrays.emplace_back(size);
        m_NewestSize = size;
        m_UsedOfNewest = 0;
    }

private:
    static constexpr size_t k_FirstSize = 4;

    std::vector<std::vector<Node>> m_Arrays;
    size_t m_NewestSize = 0, m_UsedOfNewest = 0;
    Node* m_FreeList = nullptr;
};
