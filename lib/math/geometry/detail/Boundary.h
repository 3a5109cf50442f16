#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "containers/ScratchTable.h"
#include "math/geometry/Booleans.h"
#include "math/geometry/PolyArc.h"

namespace geom {

// A closed chain of one of two operands. A point belongs to an operand when the operand's outlines run round it more
// often than its holes do; clockwise turns count negative.
struct Boundary {
    enum Operand : uint8_t { k_First = 0, k_Second = 1 };
    enum Kind : int8_t { k_Outline = 1, k_Hole = -1 };

    PolyArc m_Chain;
    Operand m_Operand = k_First;
    Kind m_Kind = k_Outline;
};

// Appends the boundaries of a region member by member, each outline before its holes.
void AppendBoundaries_G(Region region, Boundary::Operand operand, std::vector<Boundary>& boundaries);

// Tells for each edge, boundary by boundary, whether it may be restless. The other edges are calm: only their two
// neighbours come within `gap` of them, and only round the shared vertex. On real copper, four edges in five are calm.
ScratchTable<uint8_t> FindRestlessEdges_G(std::span<const Boundary> boundaries, Unit gap);

}  // namespace geom
