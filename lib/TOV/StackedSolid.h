#pragma once

#include "LayerCollection/LCSLayer.h"
#include "math/geometry/2dgraphics/FastPolygon.h"

// Bodies that stand on a layer of the stackup, as a list of outlines that are drawn upwards.
namespace tov {

struct StackedSolid {
    geom::CFastPolygon m_Outline;  // of plain numbers
    double m_BaseZ = 0;            // its lower face, in metres
    double m_Height = 0;           // never negative
    int m_Kind = 8;                // the code by which the host knows these solids
};

// A slab on the far face of a body, and on the slab a row of parallel strips, like the fins of a heat sink.
struct StripPattern {
    static constexpr int k_AcrossX = 1;  // the row runs along x; with any other direction along y

    Value m_StripWidth, m_StripGap;  // when either is 0, there is neither slab nor strip
    Value m_SlabHeight, m_StripHeight;
    int m_StripDirection = 0;
};

struct StackedSolidSource {
    geom::CFastPolygon m_Outline;
    Value m_Height;
    const StripPattern* m_StripPattern = nullptr;  // not owned; may be null
};

// Appends body, slab and strips. They grow away from the layer, beginning `offset` beyond its face: downwards from a
// layer of the bottom side, upwards from one of the top side or, without a layer, from elevation 0. A layer of neither
// side belongs to the nearer one. Strips span the box of the outline; the last one ends before its border.
void AppendStackedSolids(const StackedSolidSource& source, const LCSLayer* layer, double offset,
                         std::vector<StackedSolid>& solids);

// Whether fewer layers of these types lie below the layer than above it. False for null.
bool IsNearerBottom(const LCSLayer* layer, LayerTypeSet types);

// Adds to `count` how many objects follow `start` when `step` leads from each to the next, until it gives null.
template <class T, class Next, class Argument>
void CountChain_F(const T* start, int& count, Next* (T::*step)(Argument) const,
                  std::type_identity_t<Argument> argument) {
    if (!start || !step) return;
    for (const T* next = (start->*step)(argument); next; next = (next->*step)(argument)) ++count;
}

}  // namespace tov
