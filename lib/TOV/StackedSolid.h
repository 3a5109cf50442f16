#pragma once

#include "LayerCollection/LCSLayer.h"
#include "math/geometry/2dgraphics/FastPolygon.h"

// Bodies that stand on a layer of the stackup. Each is given as an outline, a lower face and a height.
namespace tov {

struct StackedSolid {
    geom::CFastPolygon m_Outline;  // without expressions
    double m_BaseZ = 0;            // the elevation of the lower face, in metres
    double m_Height = 0;           // never negative
    int m_Kind = 8;                // the code by which the host knows these solids
};

// A slab on the far face of a body, and on the slab a row of parallel strips, like the fins of a heat sink.
struct StripPattern {
    static constexpr int k_AcrossX = 1;  // the row runs along x; with any other value along y

    Value m_StripWidth, m_StripGap;  // when either is 0, there is neither slab nor strip
    Value m_SlabHeight, m_StripHeight;
    int m_StripDirection = 0;
};

struct StackedSolidSource {
    geom::CFastPolygon m_Outline;
    Value m_Height;
    const StripPattern* m_StripPattern = nullptr;  // not owned; may be null
};

// Appends the body, the slab and the strips. They are stacked away from the layer, beginning `offset` beyond its face:
// upwards from a layer of the top side, downwards from one of the bottom side. If the layer has neither side, the
// nearer side of the board counts. The face is where the stackup shows it, also in its uniform view. Without a layer
// they go upwards from elevation 0.
//
// The strips span the box of the outline. The last one ends before the border of that box.
void AppendStackedSolids(const StackedSolidSource& source, const LCSLayer* layer, double offset,
                         std::vector<StackedSolid>& solids);

// Whether fewer layers of these types lie below the layer than above it. False for null.
bool IsNearerBottom(const LCSLayer* layer, LayerTypeSet types);

// Follows `step` from object to object until it returns null. Adds the number of objects after `start` to `count`.
template <class T, class Next, class Argument>
void CountChain_F(const T* start, int& count, Next* (T::*step)(Argument) const,
                  std::type_identity_t<Argument> argument) {
    if (!start || !step) return;
    for (const T* next = (start->*step)(argument); next; next = (next->*step)(argument)) ++count;
}

}  // namespace tov
