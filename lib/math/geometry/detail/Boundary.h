#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "containers/ScratchTable.h"
#include "math/geometry/Booleans.h"
#include "math/geometry/PolyArc.h"

namespace geom {

// A closed chain of one of two operands. An operand covers the points round which its outlines run more often than its
// holes, counter-clockwise counted positive.
struct Boundary {
    enum Operand : uint8_t { k_First = 0, k_Second = 1 };
    enum Kind : int8_t { k_Outline = 1, k_Hole = -1 };

    PolyArc m_Chain;
    Operand m_Operand = k_First;
    Kind m_Kind = k_Outline;
};

// Member by member, each outline before its holes.
void AppendBoundaries_G(Region region, Boundary::Operand operand, std::vector<Boundary>& boundaries);

// For each edge of all boundaries in turn whether it may be restless. The others, on real copper four in five, are
// calm: nothing comes within `gap` of them but their two neighbours, and these only round the vertex that they share.
ScratchTable<uint8_t> FindRestlessEdges_G(std::span<const Boundary> boundaries, Unit gap);

}  // namespace geom
