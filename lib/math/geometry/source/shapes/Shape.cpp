#include "math/geometry/Shape.h"

#include <cmath>

#include "math/geometry/CircleSlice.h"
#include "math/geometry/PointSet.h"
#include "math/geometry/PolygonWithHolesCollection.h"
#include "math/geometry/Triangle.h"
#include "math/geometry/detail/Edge.h"

namespace geom {

namespace {

constexpr AssertSource Assert{"lib/math/geometry/GeomStl"};

// Refers to the function that a walk calls.
template <class Argument>
class Visitor {
public:
    template <class F>
    Visitor(const F& function)
        : m_Function(&function), m_Call([](const void* f, const Argument& a) { (*static_cast<const F*>(f))(a); }) {}
    void operator()(const Argument& a) const { m_Call(m_Function, a); }

private:
    const void* m_Function;
    void (*m_Call)(const void*, const Argument&);
};

// Where a walk looks: what lies farther than the bound from the strip doesn't matter. The bound may shrink during the
// walk.
struct Vicinity {
    const Strip& strip;
    const Unit& bound;
};

// The table of kinds. Each kind has a function for its box, which may be larger than necessary. Connected kinds also
// have functions for a point that belongs to them, for their edges, and for whether a point lies inside the edges. For
// a point on an edge, the result of that last function doesn't matter.

template <class T>
Box GetBox_F(const T& s) {
    return GetBBox_T(s);
}

Point GetSample_F(const Point& s) { return s; }
void ForEachEdge_F(const Point& s, const Box&, Visitor<Edge> visit) { visit(Edge(Arc(s, s))); }

Point GetSample_F(const Segment& s) { return s.GetStart(); }
void ForEachEdge_F(const Segment& s, const Box&, Visitor<Edge> visit) { visit(Edge(Arc(s.GetStart(), s.GetEnd()))); }

Point GetSample_F(const Arc& s) { return s.GetStart(); }
void ForEachEdge_F(const Arc& s, const Box&, Visitor<Edge> visit) { visit(Edge(s)); }

Point GetSample_F(const Line& s) { return s.GetBasePoint(); }
void ForEachEdge_F(const Line& s, const Box& near, Visitor<Edge> visit) { visit(Edge(s, near)); }

Box GetBox_F(const Box& s) { return s; }
Point GetSample_F(const Box& s) { return s.GetMinPoint(); }
bool Holds_F(const Box& s, Point p) { return s.IntersectsWith(p); }
void ForEachEdge_F(const Box& s, const Box& near, Visitor<Edge> visit) {
    // Only the part of each side near the other shape is visited, since the rest may be endless.
    const Box room = near.GetExpanded(near.GetMaxDimension());
    const auto cut = [&](Point end, const Box& side) { return side.GetNearestPoint(room.GetNearestPoint(end)); };
    for (int n = Box::k_Right; n <= Box::k_Bottom; ++n) {
        const Segment side = s.GetSide(n);
        const Box all(side);
        if (IsFinite_G(all.GetNearestPoint({}))) visit(Edge(Arc(cut(side.GetStart(), all), cut(side.GetEnd(), all))));
    }
}

Point GetSample_F(const Circumference& s) { return s.GetLeftmostPoint(); }
void ForEachEdge_F(const Circumference& s, const Box&, Visitor<Edge> visit) { visit(Edge(s)); }

Point GetSample_F(const Circle& s) { return s.m_Center; }
bool Holds_F(const Circle& s, Point p) { return (p - s.m_Center).GetLength() <= s.m_Radius; }
void ForEachEdge_F(const Circle& s, const Box&, Visitor<Edge> visit) { visit(Edge(s.GetCircumference())); }

Point GetSample_F(const Triangle& s) { return s.GetFirstVertex(); }
bool Holds_F(const Triangle& s, Point p) {
    // If a triangle is flat apart from rounding, all points along its line seem to lie on the inner side of each edge.
    // So the box is checked first.
    if (!s.GetBBox().IntersectsWith(p)) return false;
    const CwCcw turn = s.GetOrientation(), outside = turn == k_CCW ? k_CW : k_CCW;
    return turn != k_NoTurn && GetOrientation_G(s.m_P1, s.m_P2, p) != outside &&
           GetOrientation_G(s.m_P2, s.m_P3, p) != outside && GetOrientation_G(s.m_P3, s.m_P1, p) != outside;
}
void ForEachEdge_F(const Triangle& s, const Box& near, Visitor<Edge> visit) {
    for (int n = 1; n <= 3; ++n) ForEachEdge_F(s.GetSide(n), near, visit);
}

Arc GetChord_F(const CircleSlice& s) { return Arc(s.m_Arc.GetEnd(), s.m_Arc.GetStart()); }
Point GetSample_F(const CircleSlice& s) { return s.m_Arc.GetStart(); }
bool Holds_F(const CircleSlice& s, Point p) { return s.m_Arc.GetWinding(p) + GetChord_F(s).GetWinding(p) != 0; }
void ForEachEdge_F(const CircleSlice& s, const Box&, Visitor<Edge> visit) {
    visit(Edge(s.m_Arc));
    visit(Edge(GetChord_F(s)));
}

// The kinds from here on keep their edges in chains.
using Chain = ItemStore<Arc>;

Point GetSample_F(const PolyArc& s) { return s.GetFirstVertex(); }
void ForEachChain_F(const PolyArc& s, Vicinity near, Visitor<Chain> visit) {
    if (s.GetStore() && s.GetBBox().IsWithin(near.strip.m_Box, near.bound)) visit(*s.GetStore());
}

Point GetSample_F(const Polygon& s) { return s.GetFirstVertex(); }
bool Holds_F(const Polygon& s, Point p) { return s.GetPolyArc().GetWinding(p) != 0; }
void ForEachChain_F(const Polygon& s, Vicinity near, Visitor<Chain> visit) {
    ForEachChain_F(s.GetPolyArc(), near, visit);
}

// Calls visit(member) for the members of a collection that are near, the nearer ones first when there are many.
template <class Self, class Member>
void ForEachMember_F(const Collection_T<Self, Member>& s, Vicinity near, const auto& visit) {
    const ItemStore<Member>* const store = s.GetStore();
    if (store) store->ForEachWithin(near.strip, near.bound, [&](size_t i) { visit(store->GetItems()[i]); });
}
template <class Item>
void ForEachMember_F(const RangeAvlTree<Item, IteratorFilter>& s, Vicinity near, const auto& visit) {
    ForEachWithin_T(s, near.strip.m_Box, near.bound, visit);
}

Point GetSample_F(const PolygonWithHoles& s) { return s.GetFirstVertex(); }
bool Holds_F(const PolygonWithHoles& s, Point p) {
    bool isHeld = Holds_F(s.GetPolygon(), p);
    if (isHeld)
        ForEachMember_F(s.GetHoles(), {GetBox_F(p), k_NullUnit},
                        [&](const Polygon& hole) { isHeld &= !Holds_F(hole, p); });
    return isHeld;
}
void ForEachChain_F(const PolygonWithHoles& s, Vicinity near, Visitor<Chain> visit) {
    ForEachChain_F(s.GetPolygon(), near, visit);
    ForEachMember_F(s.GetHoles(), near, [&](const Polygon& hole) { ForEachChain_F(hole, near, visit); });
}

// A point on the edges: the sample point, except for a disc.
template <class T>
Point GetBorderPoint_F(const T& s) {
    return GetSample_F(s);
}
Point GetBorderPoint_F(const Circle& s) { return s.GetLeftmostPoint(); }

}  // namespace

struct Shape::Kind {
    Box (*m_GetBox)(const void* shape) = nullptr;
    // For connected shapes; null where a kind has no such function.
    Point (*m_GetSample)(const void* shape) = nullptr;
    Point (*m_GetBorderPoint)(const void* shape) = nullptr;
    bool (*m_Holds)(const void* shape, Point p) = nullptr;
    void (*m_ForEachEdge)(const void* shape, const Box& near, Visitor<Edge> visit) = nullptr;
    void (*m_ForEachChain)(const void* shape, Vicinity near, Visitor<Chain> visit) = nullptr;

    template <class T>
    static constexpr Kind MakeRow() {
        Kind row;
        row.m_GetBox = [](const void* s) { return GetBox_F(*static_cast<const T*>(s)); };
        if constexpr (requires(const T& s) { GetSample_F(s); }) {
            row.m_GetSample = [](const void* s) { return GetSample_F(*static_cast<const T*>(s)); };
            row.m_GetBorderPoint = [](const void* s) { return GetBorderPoint_F(*static_cast<const T*>(s)); };
        }
        if constexpr (requires(const T& s) { Holds_F(s, Point()); })
            row.m_Holds = [](const void* s, Point p) { return Holds_F(*static_cast<const T*>(s), p); };
        if constexpr (requires(const T& s, Visitor<Edge> visit) { ForEachEdge_F(s, Box(), visit); })
            row.m_ForEachEdge = [](const void* s, const Box& near, Visitor<Edge> visit) {
                ForEachEdge_F(*static_cast<const T*>(s), near, visit);
            };
        if constexpr (requires(const T& s, Vicinity near, Visitor<Chain> visit) { ForEachChain_F(s, near, visit); })
            row.m_ForEachChain = [](const void* s, Vicinity near, Visitor<Chain> visit) {
                ForEachChain_F(*static_cast<const T*>(s), near, visit);
            };
        return row;
    }
};

constinit const Shape::Kind Shape::k_Point = Kind::MakeRow<Point>();
constinit const Shape::Kind Shape::k_Segment = Kind::MakeRow<Segment>();
constinit const Shape::Kind Shape::k_Line = Kind::MakeRow<Line>();
constinit const Shape::Kind Shape::k_Box = Kind::MakeRow<Box>();
constinit const Shape::Kind Shape::k_Circle = Kind::MakeRow<Circle>();
constinit const Shape::Kind Shape::k_Circumference = Kind::MakeRow<Circumference>();
constinit const Shape::Kind Shape::k_Triangle = Kind::MakeRow<Triangle>();
constinit const Shape::Kind Shape::k_CircleSlice = Kind::MakeRow<CircleSlice>();
constinit const Shape::Kind Shape::k_Arc = Kind::MakeRow<Arc>();
constinit const Shape::Kind Shape::k_PolyArc = Kind::MakeRow<PolyArc>();
constinit const Shape::Kind Shape::k_Polygon = Kind::MakeRow<Polygon>();
constinit const Shape::Kind Shape::k_PolygonWithHoles = Kind::MakeRow<PolygonWithHoles>();
constinit const Shape::Kind Shape::k_PolygonCollection = Kind::MakeRow<PolygonCollection>();
constinit const Shape::Kind Shape::k_PolygonWithHolesCollection = Kind::MakeRow<PolygonWithHolesCollection>();
template <>
constinit const Shape::Kind Shape::k_Tree<Point> = Kind::MakeRow<PointTree>();
template <>
constinit const Shape::Kind Shape::k_Tree<Arc> = Kind::MakeRow<EdgeTree>();

class Reader {  // a shape with its row of the table
public:
    Reader(Shape s) : m_Object(s.m_Object), m_Kind(s.m_Kind) {}
    const Point* GetPoint() const { return Get<Point>(Shape::k_Point); }
    const Line* GetLine() const { return Get<Line>(Shape::k_Line); }
    const Box* GetPlainBox() const { return Get<Box>(Shape::k_Box); }
    const Polygon* GetPolygon() const { return Get<Polygon>(Shape::k_Polygon); }
    const PolygonWithHoles* GetPolygonWithHoles() const { return Get<PolygonWithHoles>(Shape::k_PolygonWithHoles); }
    bool IsPolygon() const { return IsChain() && IsFilled(); }
    bool IsChain() const { return m_Kind->m_ForEachChain; }  // so it may have very many edges
    bool IsCollection() const { return !m_Kind->m_GetSample; }
    bool IsFilled() const { return m_Kind->m_Holds; }

    Box GetBox() const { return m_Kind->m_GetBox(m_Object); }
    Point GetSample() const { return m_Kind->m_GetSample(m_Object); }
    Point GetBorderPoint() const { return m_Kind->m_GetBorderPoint(m_Object); }
    bool Holds(Point p) const { return m_Kind->m_Holds && m_Kind->m_Holds(m_Object, p); }
    void ForEachEdge(const Box& near, Visitor<Edge> visit) const { m_Kind->m_ForEachEdge(m_Object, near, visit); }
    void ForEachChain(Vicinity near, Visitor<Chain> visit) const { m_Kind->m_ForEachChain(m_Object, near, visit); }

    // Calls use(collection) with the collection in its own type.
    template <class F>
    void WithCollection(F use) const {
        if (const auto* const c = Get<PolygonCollection>(Shape::k_PolygonCollection)) use(*c);
        if (const auto* const c = Get<PolygonWithHolesCollection>(Shape::k_PolygonWithHolesCollection)) use(*c);
        if (const auto* const c = Get<PointTree>(Shape::k_Tree<Point>)) use(*c);
        if (const auto* const c = Get<EdgeTree>(Shape::k_Tree<Arc>)) use(*c);
    }

private:
    template <class T>
    const T* Get(const Shape::Kind& kind) const {
        return m_Kind == &kind ? static_cast<const T*>(m_Object) : nullptr;
    }

    const void* m_Object;
    const Shape::Kind* m_Kind;
};

namespace {

void CompareLines_F(const Line& a, const Line& b, Approach& best) {
    // The numbers of a line through two near points of a board contain the rounding of the points' coordinates, many
    // times enlarged.
    constexpr double k_Rounding = 0x1p-36;
    const double sine = std::abs(a.m_A * b.m_B - a.m_B * b.m_A);
    const Point baseOfA = a.GetBasePoint(), baseOfB = b.GetBasePoint();
    const bool areParallel = sine < k_Rounding && (baseOfB - baseOfA).GetLength() > k_Rounding;
    if (sine == 0 || areParallel) return best.Add(baseOfA, baseOfB);
    if (const Point crossing = a.GetIntersectionWithLine(b); k_BigBox.IntersectsWith(crossing))
        best.Add(crossing, crossing);
}

// Compares boxes axis by axis: the approach leads across their gap, or lies where their overlap begins.
void CompareBoxes_F(const Box& a, const Box& b, Approach& best) {
    const Point common(std::max(a.GetMinX(), b.GetMinX()), std::max(a.GetMinY(), b.GetMinY()));
    const auto orZero = [](double x) { return IsFinite_G({x, 0}) ? x : 0; };
    const Point onA = a.GetNearestPoint(b.GetNearestPoint({orZero(common.m_X), orZero(common.m_Y)}));
    best.Add(onA, b.GetNearestPoint(onA));
}

// Looks on which sides of the line the ends of an edge lie. This is more exact than a piece of the line, whose ends
// would be rounded.
void CompareLineAndEdge_F(const Line& line, const Arc& edge, Approach& best) {
    const Segment chord = edge.GetStartEndSegment();
    if (!edge.IsSegment(0)) {
        best.Add(Edge(line, edge.GetQuickBBox()), edge);
    } else if (line.GetSideDistance(chord.GetStart()).GetSign() != line.GetSideDistance(chord.GetEnd()).GetSign()) {
        const Point crossing = line.GetCrossingPoint(chord);
        return best.Add(crossing, crossing);
    }
    for (Point end : {chord.GetStart(), chord.GetEnd()}) {
        if (!IsFinite_G(end)) end = Box(chord).GetNearestPoint(line.GetBasePoint());  // the side of an unbounded box
        best.Add(line.IntersectsWith(end, 0) ? end : line.GetNearestPoint(end), end);
    }
}

void CompareLineAndEdges_F(const Line& line, const Reader& b, const Box& boxOfB, Approach& best) {
    if (!b.IsChain())
        return b.ForEachEdge(k_BigBox, [&](const Edge& edge) { CompareLineAndEdge_F(line, edge.GetArc(), best); });
    const Strip strip = Edge(line, boxOfB).GetStrip().GetExpanded(boxOfB.GetEpsilon());
    b.ForEachChain({strip, best.GetBound()}, [&](const Chain& chain) {
        chain.ForEachWithin(strip, best.GetBound(),
                            [&](size_t i) { CompareLineAndEdge_F(line, chain.GetItems()[i], best); });
    });
}

void CompareEdges_F(const Reader& a, const Reader& b, const Box& boxOfA, const Box& boxOfB, Approach& best) {
    if (b.GetLine() || (a.IsChain() && !b.IsChain())) {  // lines first, and chains last
        best.Reverse();
        CompareEdges_F(b, a, boxOfB, boxOfA, best);
        return best.Reverse();
    }
    if (a.GetLine()) return CompareLineAndEdges_F(*a.GetLine(), b, boxOfB, best);
    if (!b.IsChain())
        return a.ForEachEdge(
            boxOfB, [&](const Edge& one) { b.ForEachEdge(boxOfA, [&](const Edge& other) { best.Add(one, other); }); });
    b.ForEachChain({boxOfA, best.GetBound()}, [&](const Chain& chain) {
        const auto addEdge = [&](const Edge& one) {
            chain.ForEachWithin(one.GetStrip(), best.GetBound(), [&](size_t i) { best.Add(one, chain.GetItems()[i]); });
        };
        const auto addChain = [&](const Chain& one) {
            one.ForEachPairWithin(chain, best.GetBound(),
                                  [&](size_t i, size_t j) { best.Add(one.GetItems()[i], chain.GetItems()[j]); });
        };
        a.IsChain() ? a.ForEachChain({chain.GetBBox(), best.GetBound()}, addChain) : a.ForEachEdge(boxOfB, addEdge);
    });
}

// A vertex of a hole of `a` that lies inside the other shape. The two shapes meet there, even if their edges don't.
SuccessValue_T<Point> FindHeldHole_F(const Reader& a, const Reader& b, const Box& boxOfB) {
    SuccessValue_T<Point> held;
    const PolygonWithHoles* const polygon = a.GetPolygonWithHoles();
    if (polygon && polygon->HasHoles() && b.IsFilled())
        polygon->GetHoles().GetStore()->ForEachNear(boxOfB, [&](size_t i) {
            const Point p = polygon->GetHoles().GetMembers()[i].GetFirstVertex();
            if (b.Holds(p)) held = {true, p};
            return !held.m_Success;
        });
    return held;
}

// Where a shape lies: in its box or, for a single edge, in the strip that holds the edge.
Strip GetStrip_F(const Reader& s, const Box& box, const Box& near) {
    Strip strip = box;
    if (!s.IsCollection() && !s.IsChain() && !s.IsFilled())
        s.ForEachEdge(near, [&](const Edge& edge) { strip = edge.GetStrip(); });
    return strip;
}

void Compare_F(const Reader& a, const Reader& b, Approach& best);

// Calls compare(member) for the members of `a`, a collection, to compare them with all of `b`. Two collections of
// polygons are searched together.
void CompareMembers_F(const Reader& a, const Reader& b, const Box& boxOfA, const Box& boxOfB, Approach& best,
                      Visitor<Shape> compare) {
    a.WithCollection([&](const auto& one) {
        const auto compareEach = [&] {
            ForEachMember_F(one, {GetStrip_F(b, boxOfB, boxOfA), best.GetBound()}, compare);
        };
        if (!b.IsCollection()) return compareEach();
        b.WithCollection([&](const auto& other) {
            if constexpr (requires { one.GetStore(), other.GetStore(); })
                one.GetStore()->ForEachPairWithin(*other.GetStore(), best.GetBound(), [&](size_t i, size_t j) {
                    Compare_F(Shape(one.GetMembers()[i]), Shape(other.GetMembers()[j]), best);
                });
            else
                compareEach();
        });
    });
}

// Whether a point belongs to a shape. To a polygon it does so on the border, too, where rounding may have moved it.
// That matters only for the place of an approach: the edges tell the length.
bool Contains_F(const Reader& s, Point p, const Approach& best) {
    if (s.Holds(p)) return true;
    const Polygon* const polygon = best.ComparesAll() ? s.GetPolygon() : nullptr;
    return polygon && polygon->GetPolyArc().Encloses(p, polygon->GetEpsilon());
}

// Looks for approaches of the two shapes that are better than the best so far.
void Compare_F(const Reader& a, const Reader& b, Approach& best) {
    if (a.GetLine() && b.GetLine()) return CompareLines_F(*a.GetLine(), *b.GetLine(), best);
    const Box boxOfA = a.GetBox(), boxOfB = b.GetBox();
    if (boxOfA.IsEmpty() || boxOfB.IsEmpty()) return;
    if (best.GetBound() < k_InfiniteUnit) {
        best.AllowForRounding(boxOfA, boxOfB);
        if (!boxOfA.IsWithin(boxOfB, best.GetBound())) return;
    }
    if (a.IsCollection())
        return CompareMembers_F(a, b, boxOfA, boxOfB, best, [&](const Shape& one) { Compare_F(one, b, best); });
    if (b.IsCollection())
        return CompareMembers_F(b, a, boxOfB, boxOfA, best, [&](const Shape& one) { Compare_F(a, one, best); });

    // Unless their edges meet, two connected shapes are apart, or one of them holds all of the other, or all of a hole
    // in the other.
    if (a.IsFilled() || b.IsFilled()) {
        const Point ofA = a.GetSample(), ofB = b.GetSample();
        const bool isOfBHeld = Contains_F(a, ofB, best);
        if (isOfBHeld) best.Add(ofB, ofB);
        // When each shape holds the other's point, a polygon meets the other shape at the other's point. Simple shapes,
        // and two polygons with holes, must meet at the same point whichever of them is asked.
        const bool isDecided = isOfBHeld && a.IsPolygon() && !b.GetPolygonWithHoles();
        if (!isDecided && best.GetBound() >= k_NullUnit && Contains_F(b, ofA, best)) return best.Add(ofA, ofA);
        if (isOfBHeld) return;
        for (const auto& [isHeld, p] : {FindHeldHole_F(a, b, boxOfB), FindHeldHole_F(b, a, boxOfA)})
            if (isHeld) return best.Add(p, p);
    }
    a.GetPlainBox() && b.GetPlainBox() ? CompareBoxes_F(boxOfA, boxOfB, best)
                                       : CompareEdges_F(a, b, boxOfA, boxOfB, best);
}

IntersectionType Relate_F(const Reader& a, const Reader& b, Unit accuracy);

// The relation of a collection to another shape. The first member that meets or holds the other shape decides. If no
// member does, the collection lies inside the other shape when all its members do.
IntersectionType RelateMembers_F(const Reader& collection, const Reader& b, Unit accuracy) {
    IntersectionType relation = k_NoIntersection;
    int count = 0, inside = 0;
    const auto isUndecided = [&](const Shape& member) {
        const IntersectionType r = Relate_F(member, b, accuracy);
        r == k_ThisInsideOther ? void(++inside) : void(relation = r);
        return relation == k_NoIntersection;
    };
    const Box near = b.GetBox().GetExpanded(accuracy);
    collection.WithCollection([&](const auto& members) {
        if constexpr (requires { members.GetStore(); }) {
            count = members.size();
            if (count > 0)
                members.GetStore()->ForEachNear(near, [&](size_t i) { return isUndecided(members.GetMembers()[i]); });
        } else {
            count = members.GetCount();
            for (auto i = members.begin({base::k_SkipOutside, near}); !i.IsAtEnd() && isUndecided(*i);) ++i;
        }
    });
    if (relation != k_NoIntersection || inside == 0) return relation;
    return inside == count ? k_ThisInsideOther : k_Intersecting;
}

IntersectionType Relate_F(const Reader& a, const Reader& b, Unit accuracy) {
    constexpr IntersectionType k_Reversed[] = {k_NoIntersection, k_OtherInsideThis, k_ThisInsideOther, k_Intersecting};
    if (a.IsCollection()) return RelateMembers_F(a, b, accuracy);
    if (b.IsCollection()) return k_Reversed[RelateMembers_F(b, a, accuracy)];

    const Box boxOfA = a.GetBox(), boxOfB = b.GetBox();
    if (boxOfA.IsEmpty() || boxOfB.IsEmpty()) return k_NoIntersection;
    Approach meeting(accuracy, accuracy);
    meeting.AllowForRounding(boxOfA, boxOfB);
    if (!boxOfA.IsWithin(boxOfB, meeting.GetBound())) return k_NoIntersection;
    if (a.GetLine() || b.GetLine())  // nothing holds a line
        Compare_F(a, b, meeting);
    else
        CompareEdges_F(a, b, boxOfA, boxOfB, meeting);
    if (meeting.IsFound()) return k_Intersecting;

    const bool isHoleInB = FindHeldHole_F(a, b, boxOfB).m_Success, isHoleInA = FindHeldHole_F(b, a, boxOfA).m_Success;
    // A polygon inside a simple shape counts as crossing it.
    if (b.Holds(a.GetBorderPoint()))
        return isHoleInA || (a.IsPolygon() && !b.IsPolygon()) ? k_Intersecting : k_ThisInsideOther;
    if (a.Holds(b.GetBorderPoint()))
        return isHoleInB || (b.IsPolygon() && !a.IsPolygon()) ? k_Intersecting : k_OtherInsideThis;
    return isHoleInA || isHoleInB ? k_Intersecting : k_NoIntersection;
}

// The distance up to which two shapes count as meeting, however small the accuracy is. Otherwise rounding could part
// regions from shapes that touch them. Polygons get more room than other regions, since their sides are often computed.
Unit GetTouch_F(const Reader& a, const Reader& b) {
    const auto isMadeOfPolygons = [](const Reader& s) { return s.IsPolygon() || s.IsCollection(); };
    const auto isExact = [](const Reader& s) { return !s.IsFilled() || s.GetPlainBox(); };
    const bool arePolygons = isMadeOfPolygons(a) || isMadeOfPolygons(b);
    if (!arePolygons && isExact(a) && isExact(b)) return k_NullUnit;
    const auto getTouch = [arePolygons](const Reader& s) {
        if (s.GetPlainBox()) return k_NullUnit;  // its sides are exact, however far they reach
        if (!arePolygons) return GetRounding_G(s.GetBox());
        return s.GetLine() ? s.GetLine()->GetEpsilon() : s.GetBox().GetEpsilon();
    };
    return std::max(getTouch(a), getTouch(b));
}

// The accuracy with which two shapes are asked whether they meet.
Unit RaiseToTouch_F(const Reader& a, const Reader& b, Unit accuracy) {
    constexpr Unit k_Enough = 1e-9;  // above the rounding of any board, which then needn't be computed
    return accuracy >= k_Enough ? accuracy : std::max(accuracy, GetTouch_F(a, b));
}

bool AreTouching_F(const Reader& a, const Reader& b, const Approach& best) {
    return best.IsFound() && best.GetLength() <= GetTouch_F(a, b);
}

}  // namespace

Unit GetDistance_G(Shape a, Shape b, Unit bound) {
    Assert(bound >= k_NullUnit, "cur_distance >= k_NullUnit");
    if (bound == k_NullUnit) return bound;
    Approach best(bound, k_NullUnit);
    Compare_F(a, b, best);
    return AreTouching_F(a, b, best) ? k_NullUnit : best.GetLength();
}

DistanceSegment GetDistanceSegment_G(Shape a, Shape b, const DistanceSegment& best) {
    Assert(best.GetLength() >= k_NullUnit, "len >= k_NullUnit");
    if (best.GetLength() == k_NullUnit) return best;
    Approach found(best.GetLength());
    Compare_F(a, b, found);
    if (!found.IsFound()) return best;
    const Segment approach = found.GetSegment();
    if (!AreTouching_F(a, b, found)) return std::min(DistanceSegment(approach), best);
    const Point middle = approach.GetStart().GetMidPoint(approach.GetEnd());
    return DistanceSegment(middle, middle);
}

bool IntersectsWith_G(Shape a, Shape b, Unit accuracy) {
    Assert(accuracy >= k_NullUnit, "accuracy >= 0");
    if (const Polygon* polygon = Reader(a).GetPolygon(); polygon && Reader(b).GetPoint()) {
        // This question is the most frequent one, so the rounding isn't computed for it. On boards the rounding is
        // always less than this.
        constexpr Unit k_Touch = 1e-14;
        return polygon->GetPolyArc().Encloses(*Reader(b).GetPoint(), std::max(accuracy, k_Touch));
    }
    accuracy = RaiseToTouch_F(a, b, accuracy);
    Approach found(accuracy, accuracy);
    Compare_F(a, b, found);
    return found.IsFound();
}

IntersectionType GetIntersectionType_G(Shape a, Shape b, Unit accuracy) {
    Assert(accuracy >= k_NullUnit, "accuracy >= 0");
    return Relate_F(a, b, RaiseToTouch_F(a, b, accuracy));
}

}  // namespace geom
