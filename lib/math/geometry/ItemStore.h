#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "math/geometry/BoxTree.h"

namespace geom {

template <class Item>
class ItemStore {  // items in their order, each found by its box
public:
    explicit ItemStore(std::vector<Item> items = {});
    std::span<const Item> GetItems() const;
    const Box& GetBBox() const;
    void PushBack(Item item);
    void Replace(size_t index, Item item);
    template <class F>
    void ForEachNear(const Box& box, F visit) const;  // visit(index) in order, while it answers true
};
template <class Owner>
class StoreIterator {  // a plain value: owner, position, filter
public:
    const auto& operator*() const;
    const auto* operator->() const;
    StoreIterator& operator++();  // to the next item that passes the filter
    StoreIterator GetNext() const,
        GetPrevious() const;  // to the neighbour, whatever the filter; closed chains go round
    void SetFilterBox(const Box& box);
    const Owner* GetContainerCPtr() const;
    bool operator==(const StoreIterator& i) const;
    auto operator<=>(const StoreIterator& i) const;  // by position
};

}  // namespace geom
