#pragma once

#include <compare>
#include <concepts>
#include <variant>

#include "math/geometry/Transformation.h"

namespace geom {

class Shape {  // looks at any shape without owning it, as a string_view looks at any text
public:
    Shape(const Point& s) : Shape(&s, k_Point) {}
    Shape(const Segment& s) : Shape(&s, k_Segment) {}
    Shape(const Line& s) : Shape(&s, k_Line) {}
    Shape(const Box& s) : Shape(&s, k_Box) {}
    Shape(const Circle& s) : Shape(&s, k_Circle) {}
    Shape(const Circumference& s) : Shape(&s, k_Circumference) {}
    Shape(const Triangle& s) : Shape(&s, k_Triangle) {}
    Shape(const CircleSlice& s) : Shape(&s, k_CircleSlice) {}
    Shape(const Arc& s) : Shape(&s, k_Arc) {}
    Shape(const PolyArc& s) : Shape(&s, k_PolyArc) {}
    Shape(const Polygon& s) : Shape(&s, k_Polygon) {}
    Shape(const PolygonWithHoles& s) : Shape(&s, k_PolygonWithHoles) {}
    Shape(const PolygonCollection& s) : Shape(&s, k_PolygonCollection) {}
    Shape(const PolygonWithHolesCollection& s) : Shape(&s, k_PolygonWithHolesCollection) {}
    template <class T>  // points or arcs
    Shape(const RangeAvlTree<T, IteratorFilter>& s) : Shape(&s, k_Tree<T>) {}

private:
    struct Kind;  // the functions that find the box, the edges and the inside of a kind; in Shape.cpp
    Shape(const void* object, const Kind& kind) : m_Object(object), m_Kind(&kind) {}
    static const Kind k_Point, k_Segment, k_Line, k_Box, k_Circle, k_Circumference, k_Triangle, k_CircleSlice, k_Arc,
        k_PolyArc, k_Polygon, k_PolygonWithHoles, k_PolygonCollection, k_PolygonWithHolesCollection;
    template <class T>
    static const Kind k_Tree;
    friend class Reader;  // calls these functions, in Shape.cpp
    const void* m_Object;
    const Kind* m_Kind;
};
template <>
const Shape::Kind Shape::k_Tree<Point>;
template <>
const Shape::Kind Shape::k_Tree<Arc>;

// The four questions, for any two shapes.
Unit GetDistance_G(Shape a, Shape b, Unit bound);  // never more than the bound
// From `a` to `b`; the best so far unless beaten. A `Polygon` that holds the first vertex of another one meets it
// there.
DistanceSegment GetDistanceSegment_G(Shape a, Shape b, const DistanceSegment& best);
bool IntersectsWith_G(Shape a, Shape b, Unit accuracy);
// A polygon inside a simple shape, such as a box or a disc, counts as crossing it: only polygons can hold polygons.
// Between collections the answer depends on the order: `a` is inside `b` when each of its members lies in some member
// of `b`, but `b` is inside `a` only when a single member of `a` holds all of `b`.
IntersectionType GetIntersectionType_G(Shape a, Shape b, Unit accuracy);

// A move, turn, scaling, reflection or transformation. Moves, scalings and reflections have formulas of their own, so
// that moved points don't lose their last digit in a general transformation. Scaling by a negative factor is half a
// turn, not a reflection.
class Motion {
public:
    Motion(const Vector& move) : m_Way(move) {}
    Motion(const Rotation& turn) : m_Way(Transformation(turn)) {}
    Motion(const Scaling& about) : m_Way(about) {}
    Motion(const Line& mirror);
    Motion(const Transformation& t) : m_Way(t) {}

    bool IsIdentity() const;
    bool IsMirroring() const;
    Point operator()(Point p) const;
    Unit operator()(Unit height) const;  // signed, so a reflection negates it
    Azimuth operator()(Azimuth direction) const;
    Vector TransformVector(const Vector& way) const;  // from one point to another

private:
    struct Mirror {
        Vector normal;
        Unit offset;
        Azimuth direction;
    };
    std::variant<Vector, Scaling, Mirror, Transformation> m_Way;
};

// The base of all kinds of shapes. It has no data, only the functions that ask the four questions or move the shape.
template <class Self>
class Relations : public BlockForm<Self> {
public:
    Unit GetDistance(Shape other, Unit bound = k_InfiniteUnit) const { return GetDistance_G(Me(), other, bound); }
    // Leads from this shape to the other; gives `best` back unless the two are nearer. The type is `DistanceSegment`,
    // which is only declared here.
    auto GetDistanceSegment(Shape other, const DistanceSegment& best) const {
        return GetDistanceSegment_G(Me(), other, best);
    }
    bool IntersectsWith(Shape other, Unit accuracy) const { return IntersectsWith_G(Me(), other, accuracy); }
    IntersectionType GetIntersectionType(Shape other, Unit accuracy) const {
        return GetIntersectionType_G(Me(), other, accuracy);
    }

    // The same questions, with the kind of the other shape in the name.
    Unit GetDistanceToPoint(const Point& s, Unit bound = k_InfiniteUnit) const { return Me().GetDistance(s, bound); }
    Unit GetDistanceToSegment(const Segment& s, Unit bound = k_InfiniteUnit) const {
        return Me().GetDistance(s, bound);
    }
    Unit GetDistanceToLine(const Line& s, Unit bound = k_InfiniteUnit) const { return Me().GetDistance(s, bound); }
    Unit GetDistanceToBox(const Box& s, Unit bound = k_InfiniteUnit) const { return Me().GetDistance(s, bound); }
    Unit GetDistanceToCircle(const Circle& s, Unit bound = k_InfiniteUnit) const { return Me().GetDistance(s, bound); }
    Unit GetDistanceToCircumference(const Circumference& s, Unit bound = k_InfiniteUnit) const {
        return Me().GetDistance(s, bound);
    }
    Unit GetDistanceToTriangle(const Triangle& s, Unit bound = k_InfiniteUnit) const {
        return Me().GetDistance(s, bound);
    }
    Unit GetDistanceToArc(const Arc& s, Unit bound = k_InfiniteUnit) const { return Me().GetDistance(s, bound); }
    auto GetDistanceSegmentToPoint(const Point& s, const DistanceSegment& best) const {
        return Me().GetDistanceSegment(s, best);
    }
    auto GetDistanceSegmentToSegment(const Segment& s, const DistanceSegment& best) const {
        return Me().GetDistanceSegment(s, best);
    }
    auto GetDistanceSegmentToLine(const Line& s, const DistanceSegment& best) const {
        return Me().GetDistanceSegment(s, best);
    }
    auto GetDistanceSegmentToBox(const Box& s, const DistanceSegment& best) const {
        return Me().GetDistanceSegment(s, best);
    }
    auto GetDistanceSegmentToCircle(const Circle& s, const DistanceSegment& best) const {
        return Me().GetDistanceSegment(s, best);
    }
    auto GetDistanceSegmentToCircumference(const Circumference& s, const DistanceSegment& best) const {
        return Me().GetDistanceSegment(s, best);
    }
    auto GetDistanceSegmentToTriangle(const Triangle& s, const DistanceSegment& best) const {
        return Me().GetDistanceSegment(s, best);
    }
    auto GetDistanceSegmentToArc(const Arc& s, const DistanceSegment& best) const {
        return Me().GetDistanceSegment(s, best);
    }
    bool IntersectsWithPoint(const Point& s, Unit accuracy) const { return Me().IntersectsWith(s, accuracy); }
    bool IntersectsWithSegment(const Segment& s, Unit accuracy) const { return Me().IntersectsWith(s, accuracy); }
    bool IntersectsWithLine(const Line& s, Unit accuracy) const { return Me().IntersectsWith(s, accuracy); }
    bool IntersectsWithBox(const Box& s, Unit accuracy) const { return Me().IntersectsWith(s, accuracy); }
    bool IntersectsWithCircle(const Circle& s, Unit accuracy) const { return Me().IntersectsWith(s, accuracy); }
    bool IntersectsWithCircumference(const Circumference& s, Unit accuracy) const {
        return Me().IntersectsWith(s, accuracy);
    }
    bool IntersectsWithTriangle(const Triangle& s, Unit accuracy) const { return Me().IntersectsWith(s, accuracy); }
    bool IntersectsWithArc(const Arc& s, Unit accuracy) const { return Me().IntersectsWith(s, accuracy); }
    bool IntersectsWithPointTree(const PointTree& s, Unit accuracy) const { return Me().IntersectsWith(s, accuracy); }
    bool IntersectsWithEdgeTree(const EdgeTree& s, Unit accuracy) const { return Me().IntersectsWith(s, accuracy); }
    IntersectionType GetIntersectionTypeWithPoint(const Point& s, Unit accuracy) const {
        return Me().GetIntersectionType(s, accuracy);
    }
    IntersectionType GetIntersectionTypeWithSegment(const Segment& s, Unit accuracy) const {
        return Me().GetIntersectionType(s, accuracy);
    }
    IntersectionType GetIntersectionTypeWithLine(const Line& s, Unit accuracy) const {
        return Me().GetIntersectionType(s, accuracy);
    }
    IntersectionType GetIntersectionTypeWithBox(const Box& s, Unit accuracy) const {
        return Me().GetIntersectionType(s, accuracy);
    }
    IntersectionType GetIntersectionTypeWithCircle(const Circle& s, Unit accuracy) const {
        return Me().GetIntersectionType(s, accuracy);
    }
    IntersectionType GetIntersectionTypeWithCircumference(const Circumference& s, Unit accuracy) const {
        return Me().GetIntersectionType(s, accuracy);
    }
    IntersectionType GetIntersectionTypeWithTriangle(const Triangle& s, Unit accuracy) const {
        return Me().GetIntersectionType(s, accuracy);
    }
    IntersectionType GetIntersectionTypeWithArc(const Arc& s, Unit accuracy) const {
        return Me().GetIntersectionType(s, accuracy);
    }

    // Taken from the box, for all kinds that have one; callers include `Box.h`.
    auto GetXRange() const { return Me().GetBBox().GetXRange(); }
    auto GetYRange() const { return Me().GetBBox().GetYRange(); }
    Unit GetEpsilon() const { return Me().GetBBox().GetEpsilon(); }  // the tolerance that its coordinates ask for

    Self GetMoved(const Vector& by) const { return Me().GetImage(by); }
    Self GetRotated(const Rotation& turn) const { return Me().GetImage(turn); }
    Self GetScaled(const Scaling& about) const { return Me().GetImage(about); }
    Self GetMirrored(const Line& axis) const { return Me().GetImage(axis); }
    Self GetTransformed(const Transformation& t) const { return Me().GetImage(t); }
    Self GetMovedBack(const Vector& by) const { return Me().GetImage(-by); }
    Self GetRotatedBack(const Rotation& turn) const { return Me().GetImage(turn.GetInverse()); }
    Self GetInverseRotated(const Rotation& turn) const { return GetRotatedBack(turn); }
    Self operator+(const Vector& by) const { return Me().GetImage(by); }
    Self operator-(const Vector& by) const { return GetMovedBack(by); }

private:
    // These compare only the empty base, so that a kind can default its own comparisons. A kind that declares none
    // can't be compared.
    friend constexpr bool operator==(const std::same_as<Relations> auto&, const std::same_as<Relations> auto&) {
        return true;
    }
    friend constexpr auto operator<=>(const std::same_as<Relations> auto&, const std::same_as<Relations> auto&) {
        return std::strong_ordering::equal;
    }
    const Self& Me() const { return static_cast<const Self&>(*this); }
};

}  // namespace geom
