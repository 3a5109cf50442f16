#pragma once

#include <span>
#include <utility>
#include <vector>

#include "math/geometry/Arc.h"
#include "math/geometry/Box.h"

namespace geom {

// Cuts arcs into pieces wherever they come within an accuracy of each other or of themselves. Then every contact is
// exactly a common end, and pieces that run together are equal. A chain stays a chain, though its vertices may move a
// little and edges no larger than the accuracy vanish. Arcs that nothing meets stay as they were, and splitting the
// pieces again changes nothing.
class ArcPieces {
public:
    ArcPieces(std::span<const Arc> arcs, Unit accuracy);

    std::span<const Arc> GetPieces(size_t arc) const {
        return {m_Pieces.data() + m_First[arc], m_First[arc + 1] - m_First[arc]};
    }
    // Whether more than two ends of pieces meet where this piece starts.
    bool IsMetAtStart(size_t arc, size_t piece) const { return m_IsMetAtStart[m_First[arc] + piece]; }

private:
    ArcPieces(std::span<const Arc> arcs, Unit accuracy, const Box& extent);  // cuts in one round
    std::vector<Arc> GetPiecesNearDoubts() const;
    bool Join(const Arc& arc, Point end);

    std::vector<Arc> m_Pieces;
    std::vector<bool> m_IsMetAtStart;
    std::vector<size_t> m_First;  // the first piece of each arc, and the end of the last arc's pieces
    std::vector<Box> m_Doubts;    // where another round might cut again
};

// A list, or two lists, with their arcs replaced by such pieces; points are left out. `changed` tells whether that made
// a difference.
std::vector<Arc> SplitArcsAtSelfIntersections_G(const std::vector<Arc>& arcs, Unit accuracy, bool* changed = nullptr);
void SplitArcsAtIntersections_G(std::vector<Arc>& arcs, std::vector<Arc>& others, Unit accuracy,
                                bool* changed = nullptr);
// A simpler way, in one pass: ends move onto the points where the lists meet, and arcs are cut there. Points are kept,
// and arcs are not cut where they meet others of their own list.
void SplitArcSetsAtMutualIntersections_G(std::vector<Arc>& arcs, std::vector<Arc>& others, Unit accuracy,
                                         bool* changed = nullptr);
// Every arc cut as by `Arc::SplitNearPoints`.
std::vector<Arc> SplitArcsNearPoints_G(const std::vector<Arc>& arcs, const std::vector<Point>& points, Unit accuracy,
                                       bool* changed = nullptr);

// What arcs have in common, as `Arc::GetIntersectionsWith` gives it. The first function compares each arc of one list
// with each of the other. The second compares the arcs of one list with each other; when they meet only at common ends,
// it returns the arcs themselves.
std::vector<Arc> GetIntersectionsBetweenArcSets_G(const std::vector<Arc>& arcs, const std::vector<Arc>& others,
                                                  Unit accuracy);
std::vector<Arc> GetMutualIntersections_G(const std::vector<Arc>& arcs, Unit accuracy);
// Whether any two arcs meet elsewhere than in a point that is exactly an end of both.
bool ArcsCrossBesidesSharedEnds_G(const std::vector<Arc>& arcs, Unit accuracy);
// For each of two arcs its ends, the points where it meets the other and the ends of the pieces that they have in
// common, sorted along the arc. If several points lie within the accuracy of each other, only the first is given.
std::pair<std::vector<Point>, std::vector<Point>> GetMutualSplitPoints_G(const Arc& a1, const Arc& a2, Unit accuracy);

// The arcs put head to tail, reversed where necessary; ends within the accuracy of each other move together. Without
// success when they don't form one chain.
SuccessValue_T<std::vector<Arc>> ChainArcs_G(const std::vector<Arc>& arcs, OpenClosed openClosed, Unit accuracy);

}  // namespace geom
