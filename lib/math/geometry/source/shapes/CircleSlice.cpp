/*
 * Handles the region between an arc and its chord, and adds up areas bounded by two or three arcs.
 * The arc is the only data used: the chord is rebuilt from its ends whenever the outline is
 * needed, and clipping works on that outline.
 */
#include "math/geometry/CircleSlice.h"
#include "math/geometry/ArcList.h"
#include "math/geometry/Box.h"
#include "math/geometry/Circle.h"
#include "math/geometry/Results.h"
#include "math/geometry/Triangle.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/CircleSlice"};

// The chord joins two points of the arc, so the arc's box holds it too.
Box CircleSlice::GetBBox() const { return m_Arc.GetBBox(); }

bool CircleSlice::IsCircle(Circle* disc) const {
    if (!m_Arc.IsFullCircle()) return false;
    // The caller may pass null to ask only whether the slice is a full circle; `disc` is left
    // unchanged when it isn't.
    if (disc) *disc = GetCircle();
    return true;
}

Circle CircleSlice::GetCircle() const {
    // A straight arc belongs to no circle.
    Assert(!m_Arc.IsSegment(0), "!IsSegment(0, NULL)");
    return m_Arc.GetCircumference().GetCircle();
}

// The second arc is straight and leads back to the start, which closes the outline.
std::vector<Arc> CircleSlice::GetEdges() const { return {m_Arc, Arc(m_Arc.GetEnd(), m_Arc.GetStart())}; }

SuccessValue_T<Segment> CircleSlice::GetIntersectionWithSegment(const Segment& s, Unit accuracy) const {
    return ClipSegment_G(*this, GetEdges(), s, accuracy);
}

std::vector<Arc> CircleSlice::GetIntersectionsWithArc(const Arc& arc, Unit accuracy) const {
    return ClipArc_G(*this, GetEdges(), arc, accuracy);
}

io::ReadError CircleSlice::ReadFromBlock(const io::CBlock& block, std::wstring_view name) {
    return ReadArcItem_G(m_Arc, block, name);
}
bool CircleSlice::WriteToBlock(io::CBlock& block, std::wstring_view name) const {
    return WriteArcItem_G(m_Arc, block, name);
}

Area GetTwoArcRegionArea_G(const Arc& a1, const Arc& a2) {
    Assert(IsPolyArcSequence_G({a1, a2}, k_Closed), "a1.GetEnd() == a2.GetStart() && a2.GetEnd() == a1.GetStart()");
    // Both arcs have the same chord, run there and back, so no polygon remains between the slices.
    return a1.GetSliceArea() + a2.GetSliceArea();
}

Area GetThreeArcRegionArea_G(const Arc& a1, const Arc& a2, const Arc& a3) {
    Assert(IsPolyArcSequence_G({a1, a2, a3}, k_Closed),
           "a1.GetEnd() == a2.GetStart() && a2.GetEnd() == a3.GetStart() && a3.GetEnd() == a1.GetStart()");
    // The triangle joins the corners and each slice adds what lies between a side and its arc.
    // Straight sides through (0, 0), (4, 0) and (0, 3) leave just the triangle's 6.
    return Triangle(a1.GetStart(), a2.GetStart(), a3.GetStart()).GetSignedArea() + a1.GetSliceArea() +
           a2.GetSliceArea() + a3.GetSliceArea();
}

}  // namespace geom
