#pragma once

#include <cstdint>
#include <span>

#include "math/geometry/Box.h"

namespace geom {

class BoxTree {  // a fixed set of boxes in one flat array, found by box in log n + hits
public:
    BoxTree() = default;
    explicit BoxTree(std::span<const Box> boxes);
    template <class F>
    void Search(const Box& box, F hit) const;    // hit(index), in no order
    std::span<const uint32_t> GetOrder() const;  // the indexes along a Hilbert curve: neighbours in space
};

}  // namespace geom
