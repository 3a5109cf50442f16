#pragma once

#include <utility>

#include "math/geometry/Arc.h"
#include "math/geometry/Results.h"
#include "math/geometry/detail/BoxTree.h"

namespace geom {

// The line or circle that carries an edge: the points where round |w|^2 + slope w + offset = 0, w being counted from an
// origin near the edge. So nothing large cancels, however far the centre is away.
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
    explicit Edge(const Circumference& circle);  // all of it, from its leftmost point
    Edge(const Line& line, const Box& box);      // the piece that holds the feet of all points of the box

    const Arc& GetArc() const { return m_Arc; }
    Point GetStart() const { return m_Arc.GetStart(); }
    Point GetEnd() const { return m_Arc.GetEnd(); }
    bool IsStraight() const { return m_Arc.GetHeight() == k_NullUnit; }
    bool IsPoint() const { return IsStraight() && GetStart() == GetEnd(); }
    Point GetCenter() const { return m_Center; }  // of a curved edge, like the radius
    Unit GetRadius() const { return m_Radius; }
    Box GetBBox() const;      // cheap; may be larger
    Strip GetStrip() const {  // the same, and no farther from the chord than the height
        return {GetBBox(), GetStart(), GetChord(), m_Arc.GetHeight().GetAbs()};
    }

    // The point of this edge that is nearest to `p`: `p` itself when it lies on the edge.
    Point GetNearestPoint(Point p) const;

    // A point is beside this edge when its foot lies strictly between the ends and within the accuracy. It is near this
    // edge when it is beside it or within the accuracy of an end.
    bool IsBeside(Point p, Unit accuracy) const;
    bool IsNear(Point p, Unit accuracy) const;
    // A quick test that settles most such questions: whether the line or circle of this edge is surely farther away
    // than `distance`.
    bool IsClearOf(Point p, Unit distance) const;

    // The line or circle that carries this edge, the foot of `p` on it, and whether a point of it lies between the ends
    // or on one. The edge must not be a point.
    Carrier GetCarrier(Point origin) const;
    Point GetFoot(Point p) const;
    bool Reaches(Point onCarrier) const;

    // What this edge adds to the winding number of a point on it, which counts as lying on the given side. For the
    // other edges it is an ordinary point.
    int GetWindingBeside(Point p, bool isOnRight) const;

private:
    void FindCircle();
    Vector GetChord() const { return GetEnd() - GetStart(); }

    Arc m_Arc;
    Point m_Center;
    double m_Radius = 0;
    double m_Skew = 0;  // the centre lies half as many chords to the right of the chord's middle
};

// Whether a point has coordinates of its own: corners of unbounded boxes lie so far out that their squares overflow.
inline bool IsFinite_G(Point p) { return std::abs(p.m_X) < 1e150 && std::abs(p.m_Y) < 1e150; }

// What a few roundings leave in the place of a point that was computed from lengths of that size. A gap or an overlap
// no wider than this is a touch: its root would be the width of a crossing that isn't there.
inline Unit GetRounding_G(Point p, Unit size) { return (std::abs(p.m_X) + std::abs(p.m_Y) + size) * 0x1p-50; }

// Where the lines or circles that carry two edges cross; once where the edges touch, and never when they are the same.
Crossings GetCarrierCrossings_G(const Edge& p, const Edge& q);

// The closest approach of two shapes while a search goes on. The search adds pairs of points or edges as it finds them.
class Approach {
public:
    // Approaches longer than `bound` don't matter; one no longer than `enough` ends the search. Without `enough` all
    // are compared, so that of equally short ones always the same is found.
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

    // Raises the bound by the rounding of both boxes, so that shapes that just touch aren't passed over for the last
    // digits of their boxes.
    void AllowForRounding(const Box& a, const Box& b) {
        const auto getSize = [](const Box& box) {
            const double size = (std::abs(box.GetMinX()) + std::abs(box.GetMaxX())) +
                                (std::abs(box.GetMinY()) + std::abs(box.GetMaxY()));
            return size < 1e150 ? size : 0;  // bounds that stand for none are exact
        };
        if (!m_IsFound) m_Bound = std::max(m_Bound, m_Length + std::max(getSize(a), getSize(b)) * 0x1p-50);
    }

    // How near a box must be to matter; negative when the search is over.
    const Unit& GetBound() const { return m_Bound; }

    bool IsFound() const { return m_IsFound; }
    Unit GetLength() const { return m_Length; }  // of the best so far; before there is one, the bound
    Segment GetSegment() const { return {m_From, m_To}; }

private:
    // Whether two arcs are farther apart than the best approach so far, measured in its direction. This quick test
    // settles most edges of two long outlines side by side.
    bool AreApart(const Arc& from, const Arc& to) const;

    Unit m_Length, m_Enough, m_Bound;
    Point m_From, m_To;
    bool m_IsFound = false;
};

// Where two edges meet within an accuracy: the ends that are near the other edge, then the crossings of their lines or
// circles that are near both; where these only come within the accuracy or barely cross, the point halfway between
// them. A crossing doesn't count when the edges run together from one of those ends to it, nor does the start of a
// full circle beside a touch.
struct MeetingPoints {
    Point m_Points[6];
    int m_Count = 0;

    const Point* begin() const { return m_Points; }
    const Point* end() const { return m_Points + m_Count; }
};
MeetingPoints GetMeetingPoints_G(const Edge& p, const Edge& q, Unit accuracy);

// What two edges have in common within an accuracy: points, and where they run side by side pieces in the direction of
// `p`; each halfway between the two. Of two pieces, the one that ends where `p` ends comes first. Two points stand in
// the order of `q` if it is straight or if they are its ends. Otherwise the point on the left of the way from the
// centre of `p` to that of `q` comes first.
ArcIntersections GetCommonPieces_G(const Edge& p, const Edge& q, Unit accuracy);

}  // namespace geom
