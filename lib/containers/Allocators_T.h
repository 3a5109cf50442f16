#pragma once

#include <vector>

#include "containers/AvlNode.h"

// Room for the nodes of one tree: arrays of doubling size, given back all at once. A node that is freed is the next to
// be handed out again.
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
    // Makes the next array this large. What is left of the last one stays unused.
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
