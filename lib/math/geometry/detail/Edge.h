#pragma once

#include <utility>

#include "math/geometry/Arc.h"
#include "math/geometry/Results.h"
#include "math/geometry/detail/BoxTree.h"

namespace geom {

// The line or circle that carries an edge. It consists of the points where round |w|^2 + slope w + offset = 0. Here w
// leads to the point from an origin near the edge, so no large numbers cancel, however far away the centre is.
struct Carrier {
    double m_Round;  // 1 for a circle, 0 for a line
    Vector m_Slope;
    double m_Offset;
};

// An arc with its circle at hand, for code that asks many questions about it: what is near it, and where it meets
// another arc. It measures from its ends rather than from its centre, so very flat arcs are as exact as straight ones.
class Edge {
public:
    explicit Edge(const Arc& arc) : m_Arc(arc) {
        if (!IsStraight()) FindCircle();
    }
    explicit Edge(const Circumference& circle);  // the whole circle, from its leftmost point
    // The piece of the line that holds, for every point of the box, the nearest point of the line.
    Edge(const Line& line, const Box& box);

    const Arc& GetArc() const { return m_Arc; }
    Point GetStart() const { return m_Arc.GetStart(); }
    Point GetEnd() const { return m_Arc.GetEnd(); }
    bool IsStraight() const { return m_Arc.GetHeight() == k_NullUnit; }
    bool IsPoint() const { return IsStraight() && GetStart() == GetEnd(); }
    Point GetCenter() const { return m_Center; }  // only curved edges have a centre and a radius
    Unit GetRadius() const { return m_Radius; }
    Box GetBBox() const;  // cheap, but may be too large
    // The same box, narrowed to the points no farther from the chord than the height.
    Strip GetStrip() const { return {GetBBox(), GetStart(), GetChord(), m_Arc.GetHeight().GetAbs()}; }

    // The point of this edge that is nearest to `p`: `p` itself when it lies on the edge.
    Point GetNearestPoint(Point p) const;

    // A point is beside this edge when its foot lies strictly between the ends and within the accuracy. It is near this
    // edge when it is beside it or within the accuracy of an end.
    bool IsBeside(Point p, Unit accuracy) const;
    bool IsNear(Point p, Unit accuracy) const;
    // A quick test that settles most such questions: whether the line or circle of this edge is surely farther away
    // than `distance`.
    bool IsClearOf(Point p, Unit distance) const;

    // The line or circle that carries this edge, the foot of `p` on that carrier, and whether a point of the carrier
    // lies between the ends or on one of them. The edge must not be a point.
    Carrier GetCarrier(Point origin) const;
    Point GetFoot(Point p) const;
    bool Reaches(Point onCarrier) const;

    // What this edge adds to the winding number of a point that lies on it, when the point counts as lying on the given
    // side. The other edges add what `Arc::GetWinding` returns.
    int GetWindingBeside(Point p, bool isOnRight) const;

private:
    void FindCircle();
    Vector GetChord() const { return GetEnd() - GetStart(); }

    Arc m_Arc;
    Point m_Center;
    double m_Radius = 0;
    double m_Skew = 0;  // twice how far the centre lies to the right of the chord's middle, in chords
};

// False for the corners of unbounded boxes, which lie so far out that the squares of their coordinates overflow.
inline bool IsFinite_G(Point p) { return std::abs(p.m_X) < 1e150 && std::abs(p.m_Y) < 1e150; }

// How far a few roundings may displace a point that was computed from lengths of this size. A gap or an overlap no
// wider than that counts as a touch. Treated as a crossing, such an overlap would have two points far apart, since
// their distance grows with the root of the overlap.
inline Unit GetRounding_G(Point p, Unit size) { return (std::abs(p.m_X) + std::abs(p.m_Y) + size) * 0x1p-50; }

// The same for all that lies in a box.
inline Unit GetRounding_G(const Box& box) {
    const double size =
        (std::abs(box.GetMinX()) + std::abs(box.GetMaxX())) + (std::abs(box.GetMinY()) + std::abs(box.GetMaxY()));
    return size < 1e150 ? size * 0x1p-50 : 0;  // unbounded boxes aren't rounded
}

// Where the lines or circles that carry two edges cross. There is one point where they touch, and none when they are
// the same.
Crossings GetCarrierCrossings_G(const Edge& p, const Edge& q);

// The closest approach of two shapes while a search goes on. The search adds pairs of points or edges as it finds them.
class Approach {
public:
    // Approaches longer than `bound` don't matter. An approach no longer than `enough` ends the search. Without
    // `enough` all approaches are compared, so the search always finds the same one of several equally short ones.
    explicit Approach(Unit bound, Unit enough = -1)
        : m_Length(bound), m_Enough(enough), m_Bound(bound * (1 + 0x1p-50)) {}

    void Add(Point from, Point to);
    void Add(const Edge& from, const Edge& to);
    // The same, but makes edges only of arcs that aren't clearly too far apart.
    void Add(const Arc& from, const Arc& to) {
        if (!AreApart(from, to)) Add(Edge(from), Edge(to));
    }
    void Add(const Edge& from, const Arc& to) {
        if (!AreApart(from.GetArc(), to)) Add(from, Edge(to));
    }
    // Turns the approach round, for code that exchanges the two shapes for a while.
    void Reverse() { std::swap(m_From, m_To); }

    // Raises the bound by the rounding of the boxes. Otherwise shapes that just touch might be passed over because of
    // the last digits of their boxes.
    void AllowForRounding(const Box& a, const Box& b) {
        if (!m_IsFound) m_Bound = std::max(m_Bound, m_Length + std::max(GetRounding_G(a), GetRounding_G(b)));
    }

    // How near a box must be to matter; negative when the search is over.
    const Unit& GetBound() const { return m_Bound; }

    bool ComparesAll() const { return m_Enough < k_NullUnit; }  // so the place matters, not only the length
    bool IsFound() const { return m_IsFound; }
    Unit GetLength() const { return m_Length; }  // of the best approach so far, or the bound before there is one
    Segment GetSegment() const { return {m_From, m_To}; }

private:
    // Whether two arcs are farther apart than the best approach so far, measured in its direction. This quick test
    // settles most edges of two long outlines side by side.
    bool AreApart(const Arc& from, const Arc& to) const;

    Unit m_Length, m_Enough, m_Bound;
    Point m_From, m_To;
    bool m_IsFound = false;
};

// The points where two edges meet within an accuracy. First come the ends that are near the other edge, then the
// crossings of the two lines or circles that are near both edges. Where the lines or circles barely cross, or only come
// within the accuracy of each other, the point halfway between them is used. A crossing doesn't count when the edges
// run together from one of the ends up to it. Neither does the start of a full circle beside a touch.
struct MeetingPoints {
    Point m_Points[6];
    int m_Count = 0;

    const Point* begin() const { return m_Points; }
    const Point* end() const { return m_Points + m_Count; }
};
MeetingPoints GetMeetingPoints_G(const Edge& p, const Edge& q, Unit accuracy);

// What two edges have in common within an accuracy: points where they meet, and pieces where they run side by side. All
// lie halfway between the two edges, and pieces run in the direction of `p`. When there are two pieces, the one that
// ends where `p` ends comes first. Two points are sorted along `q` if `q` is straight or if they are its ends, and else
// along `p` if `p` is straight. Between two curved edges, the point on the left of the way from the centre of `p` to
// that of `q` comes first.
ArcIntersections GetCommonPieces_G(const Edge& p, const Edge& q, Unit accuracy);

}  // namespace geom
