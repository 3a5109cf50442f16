/*
 * Measures distances and tells how two shapes lie to each other, without code for each pair of
 * kinds. A table row per kind gives a box, a sample point, the edges and a test for the inside,
 * and a reader calls the row of its shape. For distances, pairs with boxes too far apart are
 * dropped, then one shape is sought in the other, and at last edges are compared. The best
 * approach so far is handed along, so that its bound can cut the work short.
 */
#include "math/geometry/Shape.h"

#include <cmath>

#include "math/geometry/Edge.h"

namespace geom {

namespace {

constexpr AssertSource Assert{"lib/math/geometry/GeomStl"};

// Looks at the function that a walk calls.
template <class Argument>
class Visitor {
public:
    // Keeps just the function's address and a call that knows its type, so that walks need not be
    // templates and can stand in the table. The function must outlive the visitor, as a lambda
    // written in the call does.
    template <class F>
    Visitor(const F& function)
        : m_Function(&function), m_Call([](const void* f, const Argument& a) { (*static_cast<const F*>(f))(a); }) {}
    void operator()(const Argument& a) const { m_Call(m_Function, a); }

private:
    const void* m_Function;
    void (*m_Call)(const void*, const Argument&);
};

// What a walk looks for: what lies farther than the bound from the box does not matter. The bound may shrink.
struct Vicinity {
    const Box& box;
    const Unit& bound;
};

// The table: each kind tells its box, which may be larger, a point that belongs to it, its edges near a box, and
// whether a point lies in what these enclose. On the edges themselves that answer does not matter.

template <class T>
bool Holds_F(const T&, Point) {
    // Serves kinds without an inside, such as points, segments and arcs. A kind that has one
    // brings its own overload, which is preferred to the template.
    return false;
}

Box GetBox_F(const Point& s) { return Box(s.m_X, s.m_Y, s.m_X, s.m_Y); }
Point GetSample_F(const Point& s) { return s; }
void ForEachEdge_F(const Point& s, Vicinity, Visitor<Edge> visit) { visit(Edge(Arc(s, s))); }

Box GetBox_F(const Segment& s) { return GetBox_F(s.GetStart()) | s.GetEnd(); }
Point GetSample_F(const Segment& s) { return s.GetStart(); }
void ForEachEdge_F(const Segment& s, Vicinity, Visitor<Edge> visit) { visit(Edge(Arc(s.GetStart(), s.GetEnd()))); }

Box GetBox_F(const Arc& s) { return s.GetQuickBBox(); }
Point GetSample_F(const Arc& s) { return s.GetStart(); }
void ForEachEdge_F(const Arc& s, Vicinity, Visitor<Edge> visit) { visit(Edge(s)); }

Box GetBox_F(const Line&) {
    const double all = k_InfiniteUnit.ToDouble();
    return Box(-all, -all, all, all);
}
// If A * A + B * B is 1, this is the foot of the perpendicular from the origin: A = 0, B = 1, C =
// -5 gives (0, 5).
Point GetSample_F(const Line& s) { return Point(-s.m_A * s.m_C, -s.m_B * s.m_C); }
void ForEachEdge_F(const Line& s, Vicinity near, Visitor<Edge> visit) { visit(Edge(s, near.box)); }

Box GetBox_F(const Box& s) { return s; }
Point GetSample_F(const Box& s) { return Point(s.GetMinX(), s.GetMinY()); }
bool Holds_F(const Box& s, Point p) { return s.IntersectsWith(p); }
void ForEachEdge_F(const Box& s, Vicinity, Visitor<Edge> visit) {
    const Point corners[] = {
        {s.GetMinX(), s.GetMinY()}, {s.GetMaxX(), s.GetMinY()}, {s.GetMaxX(), s.GetMaxY()}, {s.GetMinX(), s.GetMaxY()}};
    for (int i = 0; i < 4; ++i) visit(Edge(Arc(corners[i], corners[(i + 1) % 4])));
}

Box GetBox_F(const Circumference& s) { return Edge(s).GetBBox(); }
Point GetSample_F(const Circumference& s) { return s.m_Center - Vector(s.m_Radius.ToDouble(), 0); }
void ForEachEdge_F(const Circumference& s, Vicinity, Visitor<Edge> visit) { visit(Edge(s)); }

Box GetBox_F(const Circle& s) { return GetBox_F(Circumference(s.m_Center, s.m_Radius)); }
Point GetSample_F(const Circle& s) { return s.m_Center; }
bool Holds_F(const Circle& s, Point p) { return (p - s.m_Center).GetLength() <= s.m_Radius; }
void ForEachEdge_F(const Circle& s, Vicinity, Visitor<Edge> visit) {
    visit(Edge(Circumference(s.m_Center, s.m_Radius)));
}

Box GetBox_F(const Triangle& s) { return GetBox_F(s.m_P1) | s.m_P2 | s.m_P3; }
Point GetSample_F(const Triangle& s) { return s.m_P1; }
bool Holds_F(const Triangle& s, Point p) {
    // The corners may run either way, so the outside is the turn opposite to theirs. A point on a
    // side makes no turn there and is held; corners in one line hold nothing. For (0,0), (4,0),
    // (0,4) the point (5,1) fails at the second side.
    const CwCcw turn = GetOrientation_G(s.m_P1, s.m_P2, s.m_P3), outside = turn == k_CCW ? k_CW : k_CCW;
    return turn != k_NoTurn && GetOrientation_G(s.m_P1, s.m_P2, p) != outside &&
           GetOrientation_G(s.m_P2, s.m_P3, p) != outside && GetOrientation_G(s.m_P3, s.m_P1, p) != outside;
}
void ForEachEdge_F(const Triangle& s, Vicinity, Visitor<Edge> visit) {
    for (const auto& [from, to] : {std::pair(s.m_P1, s.m_P2), {s.m_P2, s.m_P3}, {s.m_P3, s.m_P1}})
        visit(Edge(Arc(from, to)));
}

// Runs back from the arc's end to its start, so that both form one closed loop whose windings can
// be added.
Arc GetChord_F(const CircleSlice& s) { return Arc(s.m_Arc.GetEnd(), s.m_Arc.GetStart()); }
Box GetBox_F(const CircleSlice& s) { return s.m_Arc.GetQuickBBox(); }
Point GetSample_F(const CircleSlice& s) { return s.m_Arc.GetStart(); }
bool Holds_F(const CircleSlice& s, Point p) { return s.m_Arc.GetWinding(p) + GetChord_F(s).GetWinding(p) != 0; }
void ForEachEdge_F(const CircleSlice& s, Vicinity, Visitor<Edge> visit) {
    visit(Edge(s.m_Arc));
    visit(Edge(GetChord_F(s)));
}

// A point of the edges: the sample, but of a disc.
template <class T>
Point GetBorderPoint_F(const T& s) {
    return GetSample_F(s);
}
// The centre will not do: if it lay in a small box amid a large disc, the disc would pass for
// being inside the box.
Point GetBorderPoint_F(const Circle& s) { return s.m_Center - Vector(s.m_Radius.ToDouble(), 0); }

}  // namespace

// Shapes lose their type here, and each function casts back to the type of its row, so a shape
// must be paired with the row of its own kind.
struct Shape::Kind {
    Box (*m_GetBox)(const void* shape);
    Point (*m_GetSample)(const void* shape);
    Point (*m_GetBorderPoint)(const void* shape);
    bool (*m_Holds)(const void* shape, Point p);
    void (*m_ForEachEdge)(const void* shape, Vicinity near, Visitor<Edge> visit);

    template <class T>
    static constexpr Kind MakeRow() {
        return {
            [](const void* s) { return GetBox_F(*static_cast<const T*>(s)); },
            [](const void* s) { return GetSample_F(*static_cast<const T*>(s)); },
            [](const void* s) { return GetBorderPoint_F(*static_cast<const T*>(s)); },
            [](const void* s, Point p) { return Holds_F(*static_cast<const T*>(s), p); },
            [](const void* s, Vicinity n, Visitor<Edge> visit) { ForEachEdge_F(*static_cast<const T*>(s), n, visit); },
        };
    }
};

// Initialised at compile time, so the rows are ready while other static objects are still being
// set up. The address of a row also tells the kind, as `Reader::GetLine` uses.
constinit const Shape::Kind Shape::k_Point = Kind::MakeRow<Point>();
constinit const Shape::Kind Shape::k_Segment = Kind::MakeRow<Segment>();
constinit const Shape::Kind Shape::k_Line = Kind::MakeRow<Line>();
constinit const Shape::Kind Shape::k_Box = Kind::MakeRow<Box>();
constinit const Shape::Kind Shape::k_Circle = Kind::MakeRow<Circle>();
constinit const Shape::Kind Shape::k_Circumference = Kind::MakeRow<Circumference>();
constinit const Shape::Kind Shape::k_Triangle = Kind::MakeRow<Triangle>();
constinit const Shape::Kind Shape::k_CircleSlice = Kind::MakeRow<CircleSlice>();
constinit const Shape::Kind Shape::k_Arc = Kind::MakeRow<Arc>();

// Holds pointers and no copy, so the shape's object has to outlive it. The implicit conversion
// lets callers pass shapes straight to `Compare_F`.
class Reader {  // a shape with its row of the table
public:
    Reader(Shape s) : m_Object(s.m_Object), m_Kind(s.m_Kind) {}
    Box GetBox() const { return m_Kind->m_GetBox(m_Object); }
    Point GetSample() const { return m_Kind->m_GetSample(m_Object); }
    Point GetBorderPoint() const { return m_Kind->m_GetBorderPoint(m_Object); }
    bool Holds(Point p) const { return m_Kind->m_Holds(m_Object, p); }
    const Line* GetLine() const { return m_Kind == &Shape::k_Line ? static_cast<const Line*>(m_Object) : nullptr; }
    void ForEachEdge(Vicinity near, Visitor<Edge> visit) const { m_Kind->m_ForEachEdge(m_Object, near, visit); }

private:
    const void* m_Object;
    const Shape::Kind* m_Kind;
};

namespace {

void CompareLines_F(const Line& a, const Line& b, Approach& best) {
    const auto getPiece = [](const Line& line) {
        const Point base = GetSample_F(line);
        return Edge(Arc(base, base + Vector(line.m_B, -line.m_A)));
    };
    // For parallel lines the samples are the feet from the origin, so their distance is that of
    // the lines. With A = 0, B = 1, the values C = 0 and C = -5 give (0, 0) and (0, 5), which are
    // 5 apart.
    if (a.m_A * b.m_B == a.m_B * b.m_A) return best.Add(GetSample_F(a), GetSample_F(b));
    if (const Crossings x = GetCarrierCrossings_G(getPiece(a), getPiece(b)); x.first.m_Success)
        best.Add(x.first.m_Value, x.first.m_Value);
}

void CompareEdges_F(const Reader& a, const Reader& b, const Box& boxOfA, const Box& boxOfB, Approach& best) {
    // A line comes first: its piece by the other shape is the same for all edges then.
    const bool isSwapped = b.GetLine();
    const Reader& outer = isSwapped ? b : a;
    const Reader& inner = isSwapped ? a : b;
    outer.ForEachEdge({isSwapped ? boxOfA : boxOfB, best.GetBound()}, [&](const Edge& one) {
        const Box box = one.GetBBox();
        // Puts the arguments back in the caller's order, so that the first is an edge of `a`
        // whichever shape is the outer one.
        inner.ForEachEdge({box, best.GetBound()},
                          [&](const Edge& other) { isSwapped ? best.Add(other, one) : best.Add(one, other); });
    });
}

// Looks for approaches of the two that are better than the best so far.
void Compare_F(const Reader& a, const Reader& b, Approach& best) {
    // Neither line has a finite box to cut the other with, so two lines can't go through the walk
    // over edges.
    if (a.GetLine() && b.GetLine()) return CompareLines_F(*a.GetLine(), *b.GetLine(), best);
    const Box boxOfA = a.GetBox(), boxOfB = b.GetBox();
    if (!boxOfA.IsWithin(boxOfB, best.GetBound())) return;
    // Unless their edges meet, two connected shapes are apart or one holds all of the other.
    const Point ofA = a.GetSample(), ofB = b.GetSample();
    if (a.Holds(ofB)) return best.Add(ofB, ofB);
    if (b.Holds(ofA)) return best.Add(ofA, ofA);
    // A first pair of points can lower the bound before the edges are walked.
    best.Add(ofA, ofB);
    CompareEdges_F(a, b, boxOfA, boxOfB, best);
}

}  // namespace

Unit GetDistance_G(Shape a, Shape b, Unit bound) {
    Assert(bound >= k_NullUnit, "cur_distance >= k_NullUnit");
    Approach best(bound, k_NullUnit);
    Compare_F(a, b, best);
    return best.GetLength();
}

DistanceSegment GetDistanceSegment_G(Shape a, Shape b, const DistanceSegment& best) {
    Assert(best.GetLength() >= k_NullUnit, "len >= k_NullUnit");
    if (best.GetLength() == k_NullUnit) return best;
    Approach found(best.GetLength());
    Compare_F(a, b, found);
    return found.IsFound() ? std::min(DistanceSegment(found.GetSegment()), best) : best;
}

bool IntersectsWith_G(Shape a, Shape b, Unit accuracy) {
    Assert(accuracy >= k_NullUnit, "accuracy >= 0");
    Approach found(accuracy, accuracy);
    Compare_F(a, b, found);
    return found.IsFound();
}

IntersectionType GetIntersectionType_G(Shape first, Shape second, Unit accuracy) {
    Assert(accuracy >= k_NullUnit, "accuracy >= 0");
    const Reader a(first), b(second);
    if (a.GetLine() || b.GetLine())  // nothing holds a line
        return IntersectsWith_G(first, second, accuracy) ? k_Intersecting : k_NoIntersection;
    const Box boxOfA = a.GetBox(), boxOfB = b.GetBox();
    if (!boxOfA.IsWithin(boxOfB, accuracy)) return k_NoIntersection;
    Approach meeting(accuracy, accuracy);
    // Edges come first here, unlike in `Compare_F`: a held sample would not tell whether the
    // shapes also cross.
    CompareEdges_F(a, b, boxOfA, boxOfB, meeting);
    if (meeting.IsFound()) return k_Intersecting;
    // No edges meet, so one border point speaks for the whole shape. With discs of radius 5 and 1
    // about one centre, the small one's point lies 1 from it, and 1 <= 5 gives
    // `k_OtherInsideThis`.
    return a.Holds(b.GetBorderPoint())   ? k_OtherInsideThis
           : b.Holds(a.GetBorderPoint()) ? k_ThisInsideOther
                                         : k_NoIntersection;
}

}  // namespace geom
