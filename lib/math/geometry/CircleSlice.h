#pragma once

#include <vector>

#include "math/geometry/Arc.h"

namespace geom {

// The region between an arc and its chord: convex, the whole disc of a full circle, the chord alone of a straight arc.
class CircleSlice : public Relations<CircleSlice> {
public:
    explicit CircleSlice(const Arc& arc) : m_Arc(arc) {}
    CircleSlice GetImage(const Motion& motion) const { return CircleSlice(m_Arc.GetImage(motion)); }
    CircleSlice GetReversed() const { return CircleSlice(m_Arc.GetReversed()); }
    CircleSlice GetComplement() const { return CircleSlice(m_Arc.GetComplement()); }  // the rest of the disc
    CircleSlice SnapToGrid(Unit grid) const { return CircleSlice(m_Arc.SnapToGrid(grid)); }

    Box GetBBox() const;
    Box GetQuickBBox() const { return m_Arc.GetQuickBBox(); }
    CwCcw GetCwCcw() const { return m_Arc.GetCwCcw(); }
    bool IsCircle(Circle* disc = nullptr) const;           // when the arc is a full circle
    Circle GetCircle() const;                              // the disc that it is cut from; not for a straight arc
    std::vector<Arc> GetEdges() const;                     // the arc, and the way back along the chord
    Area GetArea() const { return m_Arc.GetSliceArea(); }  // positive when the arc runs counter-clockwise
    Area GetAbsArea() const { return GetArea().GetAbs(); }

    // The part of a segment or arc that lies in the slice within the accuracy, in the same direction. Where the segment
    // or arc only touches the slice, the part is a point.
    SuccessValue_T<Segment> GetIntersectionWithSegment(const Segment& s, Unit accuracy) const;
    std::vector<Arc> GetIntersectionsWithArc(const Arc& arc, Unit accuracy) const;

    // The arc is stored under this name; reading returns k_ItemMissing when there is none.
    io::ReadError ReadFromBlock(const io::CBlock& block, std::wstring_view name);
    bool WriteToBlock(io::CBlock& block, std::wstring_view name) const;

    Arc m_Arc;
};

}  // namespace geom
