#include "math/geometry/detail/BoxTree.h"

#include <cmath>
#include <limits>
#include <numeric>

namespace geom {

namespace {

constexpr double k_Infinity = std::numeric_limits<double>::infinity();

// Where a cell of a 65536 x 65536 grid stands on the Hilbert curve through all of them.
uint32_t GetHilbertPosition_F(uint32_t x, uint32_t y) {
    uint32_t position = 0;
    for (uint32_t half = 1u << 15; half > 0; half /= 2) {
        const bool right = x & half, upper = y & half;
        position += half * half * ((3 * right) ^ upper);
        if (upper) continue;
        if (right) {
            x = ~x;
            y = ~y;
        }
        std::swap(x, y);
    }
    return position;
}

// The cell of `value` among 65536 equal ones from `low` to `high`.
uint32_t GetCell_F(double value, double low, double high) {
    const double share = (value - low) / (high - low);
    return share > 0 ? static_cast<uint32_t>(std::min(share, 1.0) * 65535)
                     : 0;  // also for a single value, where it is NaN
}

}  // namespace

BoxTree::Extent::Extent() : left(k_Infinity), bottom(k_Infinity), right(-k_Infinity), top(-k_Infinity) {}

BoxTree::Extent::Extent(const Box& box) : Extent() {
    if (!box.IsEmpty()) *this = Extent(box.GetMinX(), box.GetMinY(), box.GetMaxX(), box.GetMaxY());
}

void BoxTree::Extent::Add(const Extent& e) {
    left = std::min(left, e.left);
    bottom = std::min(bottom, e.bottom);
    right = std::max(right, e.right);
    top = std::max(top, e.top);
}

BoxTree::Sought::Sought(const Strip& strip)
    : m_Extent(strip.m_Box),
      m_Start(strip.m_Start),
      m_Width(strip.m_Width.ToDouble()),
      m_IsNarrow(strip.m_Way.m_X != 0 && strip.m_Way.m_Y != 0) {
    if (m_IsNarrow) m_Normal = strip.m_Way.GetNormal(1);
}

// Sorts the extents along the Hilbert curve.
void BoxTree::Sort() {
    Extent all;
    for (const Extent& e : m_Extents) all.Add(e);
    // Position on the curve above, index below: one sort, and always the same order.
    std::vector<uint64_t> keys(m_Extents.size());
    for (size_t i = 0; i < keys.size(); ++i) {
        const Extent& e = m_Extents[i];
        const uint32_t x = GetCell_F(e.left / 2 + e.right / 2, all.left, all.right);
        const uint32_t y = GetCell_F(e.bottom / 2 + e.top / 2, all.bottom, all.top);
        keys[i] = uint64_t{GetHilbertPosition_F(x, y)} << 32 | i;
    }
    std::sort(keys.begin(), keys.end());
    const std::vector<Extent> extents = m_Extents;
    for (size_t i = 0; i < keys.size(); ++i) {
        m_Order[i] = static_cast<uint32_t>(keys[i]);
        m_Extents[i] = extents[m_Order[i]];
    }
}

void BoxTree::Build() {
    if (m_Extents.empty()) return;
    m_Order.resize(m_Extents.size());
    std::iota(m_Order.begin(), m_Order.end(), 0u);
    const auto areApart = [](const Extent& a, const Extent& b) { return !a.Meets(b); };
    if (std::ranges::adjacent_find(m_Extents, areApart) != m_Extents.end()) Sort();
    m_Levels = {0, static_cast<uint32_t>(m_Extents.size())};
    while (m_Levels.back() - m_Levels.end()[-2] > 1) {
        const uint32_t first = m_Levels.end()[-2], last = m_Levels.back();
        for (uint32_t i = first; i < last; ++i) {
            if ((i - first) % k_NodeSize == 0) m_Extents.emplace_back();
            m_Extents.back().Add(m_Extents[i]);
        }
        m_Levels.push_back(static_cast<uint32_t>(m_Extents.size()));
    }
}

}  // namespace geom
