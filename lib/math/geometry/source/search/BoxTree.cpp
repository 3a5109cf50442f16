#include "math/geometry/detail/BoxTree.h"

#include <array>
#include <cmath>
#include <numeric>

#include "math/geometry/Arc.h"

namespace geom {

// Octagons

// A length of 1 becomes at most 1.415 in slanted coordinates.
static constexpr double k_SlantedLength = 1.5;

// The box of a piece of up to half a circle; `up` leads from the middle of its chord to the middle of the piece.
static Box GetPieceBox_F(Point start, Point end, Vector up) {
    // The piece lies in the rectangle between its chord and the tangent at its middle.
    return Box(start, end) | Box(start + up, end + up);
}

Octagon::Octagon(Point start, Point end, Unit height) : Octagon(start, end) {
    if (height == k_NullUnit) return;
    const Vector chord = end - start;
    const Vector up = chord.GetTurnedLeft() * (height.ToDouble() / std::sqrt(chord.GetLengthSquare().ToDouble()));
    m_Box = GetPieceBox_F(start, end, up);
    m_Slanted = GetPieceBox_F(GetSlanted(start), GetSlanted(end), GetSlanted(up.ToPoint()).ToVector());
}

Octagon::Octagon(const Box& box)
    : m_Box(box),
      m_Slanted(box.GetMinX() + box.GetMinY(), box.GetMinX() - box.GetMaxY(), box.GetMaxX() + box.GetMaxY(),
                box.GetMaxX() - box.GetMinY()) {}

Octagon::Octagon(const Box& box, std::span<const Arc> edges) : m_Box(box) {
    if (edges.empty()) return;
    Point low = GetSlanted(edges.front().GetStart()), high = low;
    Unit height = 0;
    for (const Arc& edge : edges) {
        const Point end = GetSlanted(edge.GetEnd());
        low = {std::min(low.m_X, end.m_X), std::min(low.m_Y, end.m_Y)};
        high = {std::max(high.m_X, end.m_X), std::max(high.m_Y, end.m_Y)};
        height = std::max(height, edge.GetHeight().GetAbs());
    }
    m_Slanted = Box(low, high).GetExpanded(height * k_SlantedLength);
}

Octagon Octagon::GetExpanded(Unit amount) const {
    Octagon expanded = *this;
    expanded.m_Box.Expand(amount);
    expanded.m_Slanted.Expand(amount * k_SlantedLength);
    return expanded;
}

// The Hilbert curve

namespace {

// A table for four steps down the curve at once. Within a square the curve is mirrored in one diagonal, the other, both
// or none. There is an entry for each of these four orientations and each four bits of x and of y. The lowest two bits
// of an entry are the orientation in the small square. The other eight bits belong to the position.
constexpr auto k_HilbertSteps = [] {
    std::array<uint16_t, 4 * 16 * 16> steps{};
    for (unsigned i = 0; i < steps.size(); ++i) {
        unsigned isSwapped = i >> 8 & 1, isFlipped = i >> 9, position = 0;
        for (int bit = 3; bit >= 0; --bit) {
            const unsigned x = (i >> (4 + bit) & 1) ^ isFlipped, y = (i >> bit & 1) ^ isFlipped;
            const unsigned right = isSwapped ? y : x, upper = isSwapped ? x : y;
            position = position << 2 | ((3 * right) ^ upper);
            isSwapped ^= !upper;
            isFlipped ^= !upper && right;
        }
        steps[i] = static_cast<uint16_t>(position << 2 | isFlipped << 1 | isSwapped);
    }
    return steps;
}();

// The position of a cell of a 65536 x 65536 grid on the Hilbert curve through all cells.
uint32_t GetHilbertPosition_F(uint32_t x, uint32_t y) {
    uint32_t position = 0, way = 0;
    for (int shift = 12; shift >= 0; shift -= 4) {
        const uint32_t step = k_HilbertSteps[way << 8 | (x >> shift & 15) << 4 | (y >> shift & 15)];
        position = position << 8 | step >> 2;
        way = step & 3;
    }
    return position;
}

// Which of 65536 equal cells lies at this share of the whole width. NaN, the share for empty boxes and for a set
// without size, gives the first cell.
uint32_t GetCell_F(double share) { return share > 0 ? static_cast<uint32_t>(std::min(share, 1.0) * 65535) : 0; }

// Sorts keys whose lower halves are in order already.
void SortKeys_F(std::vector<uint64_t>& keys) {
    constexpr size_t k_Few = 256;
    if (keys.size() < k_Few) return std::sort(keys.begin(), keys.end());
    constexpr int k_Bits = 11;
    std::vector<uint64_t> sorted;
    memory::Reserve(sorted, keys.size());
    sorted.resize(keys.size());
    for (int shift = 32; shift < 64; shift += k_Bits) {
        std::array<uint32_t, 1 << k_Bits> next{};
        for (const uint64_t key : keys) ++next[(key >> shift) % next.size()];
        std::exclusive_scan(next.begin(), next.end(), next.begin(), 0u);
        for (const uint64_t key : keys) sorted[next[(key >> shift) % next.size()]++] = key;
        keys.swap(sorted);
    }
}

}  // namespace

// The tree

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
      m_Size(std::abs(strip.m_Start.m_X) + std::abs(strip.m_Start.m_Y)),
      m_IsNarrow(strip.m_Way.m_X != 0 && strip.m_Way.m_Y != 0) {
    if (m_IsNarrow) m_Normal = strip.m_Way.GetNormal(1);
}

// Sorts the extents along the Hilbert curve.
void BoxTree::Sort() {
    m_IsSorted = true;
    Extent all;
    for (const Extent& e : m_Extents) all.Add(e);
    // The cells are square. So in a long, low set of boxes, the order follows its length.
    const double scale = 1 / std::max(all.right - all.left, all.top - all.bottom);
    // The upper half of a key is the position on the curve, the lower half the index. So one sort is enough, and the
    // order is always the same.
    std::vector<uint64_t> keys;
    memory::Reserve(keys, m_Extents.size());
    for (size_t i = 0; i < m_Extents.size(); ++i) {
        const Extent& e = m_Extents[i];
        const uint32_t x = GetCell_F((e.left / 2 + e.right / 2 - all.left) * scale);
        const uint32_t y = GetCell_F((e.bottom / 2 + e.top / 2 - all.bottom) * scale);
        keys.push_back(uint64_t{GetHilbertPosition_F(x, y)} << 32 | i);
    }
    SortKeys_F(keys);
    std::ranges::transform(keys, m_Order.begin(), [](uint64_t key) { return static_cast<uint32_t>(key); });
    keys = std::vector<uint64_t>();
    std::vector<Extent> sorted;
    for (std::vector<Extent>* extents : {&m_Extents, &m_Slanted}) {
        if (extents->empty()) continue;
        sorted.clear();
        memory::Reserve(sorted, extents->capacity());
        for (const uint32_t i : m_Order) sorted.push_back((*extents)[i]);
        extents->swap(sorted);
    }
}

void BoxTree::Build() {
    m_Order.resize(m_Extents.size());
    std::iota(m_Order.begin(), m_Order.end(), 0u);
    const auto areApart = [](const Extent& a, const Extent& b) { return !a.Meets(b); };
    if (m_Extents.size() > 2 * k_NodeSize && std::ranges::adjacent_find(m_Extents, areApart) != m_Extents.end()) Sort();
    m_Levels[1] = static_cast<uint32_t>(m_Extents.size());
    for (; m_Levels[m_Height + 1] - m_Levels[m_Height] > 1; ++m_Height) {
        const uint32_t first = m_Levels[m_Height], last = m_Levels[m_Height + 1];
        for (std::vector<Extent>* extents : {&m_Extents, &m_Slanted})
            for (uint32_t i = first; i < last && !extents->empty(); i += k_NodeSize) {
                Extent node;
                for (uint32_t child = i; child < std::min(i + k_NodeSize, last); ++child) node.Add((*extents)[child]);
                extents->push_back(node);
            }
        m_Levels[m_Height + 2] = static_cast<uint32_t>(m_Extents.size());
    }
}

}  // namespace geom
