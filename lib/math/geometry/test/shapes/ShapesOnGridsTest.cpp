#include <gtest/gtest.h>

#include <random>
#include <sstream>
#include <variant>

#include "math/geometry/CircleSlice.h"
#include "math/geometry/PolygonWithHolesCollection.h"
#include "math/geometry/Triangle.h"
#include "math/geometry/test/Print.h"

namespace geom {
namespace {

using AnyShape = std::variant<Point, Segment, Line, Box, Circle, Circumference, Triangle, CircleSlice, Arc, PolyArc,
                              Polygon, PolygonWithHoles, PolygonCollection, PolygonWithHolesCollection>;

Shape AsShape_F(const AnyShape& any) {
    return std::visit([](const auto& shape) { return Shape(shape); }, any);
}

// A grid on a board. `Place` turns whole coordinates into a point of the grid.
struct Grid {
    double m_Step = 1;
    Vector m_Origin;  // in steps
    bool m_IsTurned = false;
    bool m_IsOther = false;  // swaps the two formulas in `Place`, which round differently

    Point Place(Point p) const {
        const bool isOther = m_IsOther != (int(p.m_X + p.m_Y) % 2 != 0);  // neighbouring points use different formulas
        const Vector place = isOther ? p.ToVector() * m_Step + m_Origin * m_Step : (p.ToVector() + m_Origin) * m_Step;
        return m_IsTurned ? place.ToPoint().GetImage(Rotation(Point(), Angle(k_Degrees, 30))) : place.ToPoint();
    }
};

// A shape of any kind, described by whole numbers: three points, often on one line, and a radius. `m_Bow` tells how
// bent its edges are.
struct Drawing {
    size_t m_Kind;
    Point m_A, m_B, m_C;
    int m_Radius;
    double m_Bow;

    AnyShape PutOn(const Grid& grid) const {
        const Point a = grid.Place(m_A), b = grid.Place(m_B), c = grid.Place(m_C);
        const Unit radius = m_Radius * grid.m_Step;
        const Arc arc(a, b, (b - a).GetLength() * m_Bow);
        switch (m_Kind) {
            case 0: return a;
            case 1: return Segment(a, b);
            case 2: return Line(a, b);
            case 3: return Box(a, b);
            case 4: return Circle(a, radius);
            case 5: return Circumference(a, radius);
            case 6: return Triangle(a, b, c);
            case 7: return CircleSlice(arc);
            case 8: return arc;
            case 9: return PolyArc(k_Open, {arc, Arc(b, c)});
        }
        const Vector up = (m_B - m_A).GetTurnedLeft();
        const Polygon square({a, b, grid.Place(m_B + up), grid.Place(m_A + up)});
        const Polygon polygon = m_Bow == 0  ? square
                                : m_Bow > 0 ? Polygon(Circumference(a, radius))
                                            : Polygon(Segment(a, b), radius);
        if (m_Kind == 10) return polygon;
        if (m_Kind == 11) return PolygonWithHoles(polygon);
        const Triangle far(grid.Place({60, 60}), grid.Place({61, 60}), grid.Place({60, 61}));
        const PolygonCollection pair(std::vector<Polygon>{polygon, Polygon(far)});
        if (m_Kind == 12) return pair;
        return PolygonWithHolesCollection(pair);
    }
};

class Source {
public:
    int GetInt(int low, int high) { return low + int(m_Random() % unsigned(high - low + 1)); }
    void StartPair() {
        static constexpr Vector k_Ways[] = {{1, 0}, {0, 1}, {1, 1}, {2, 3}, {3, 4}, {-4, 3}, {-1, 2}, {5, -3}};
        m_Base = {double(GetInt(-8, 8)), double(GetInt(-8, 8))};
        m_Way = k_Ways[GetInt(0, 7)];
    }
    Drawing Draw() {
        static constexpr double k_Bows[] = {0, 0.5, -0.5, 0.25, -1.5};
        static constexpr size_t k_Common[] = {1, 3, 10};  // segments, boxes and polygons
        const size_t kind = GetInt(0, 1) ? k_Common[GetInt(0, 2)] : size_t(GetInt(0, 13));
        Drawing d{kind, DrawPoint(), DrawPoint(), DrawPoint(), GetInt(1, 6), k_Bows[GetInt(0, 4)]};
        if (d.m_A == d.m_B) d.m_B.m_X += 1;
        if (d.m_C == d.m_B) d.m_C.m_Y += 1;
        return d;
    }

private:
    Point DrawPoint() {
        if (GetInt(0, 3) == 0) return m_Base + Vector(GetInt(-9, 9), GetInt(-9, 9));
        return m_Base + m_Way * GetInt(-4, 4);
    }

    std::mt19937 m_Random{1};
    Point m_Base;
    Vector m_Way;
};

// Puts a polygon or segment among others that are far away. There are so many that a search index is built after some
// queries. Any other shape is returned as it is.
AnyShape PutAmongMany_F(const AnyShape& any, double step) {
    const auto getFar = [step](int i) { return Vector(200 * i * step, 300 * step); };
    if (const auto* polygon = std::get_if<Polygon>(&any)) {
        std::vector<Polygon> row{*polygon};
        for (int i = 1; i < 20; ++i) row.push_back(polygon->GetMoved(getFar(i)));
        return PolygonCollection(row);
    }
    if (const auto* segment = std::get_if<Segment>(&any)) {
        std::vector<Arc> edges{Arc(segment->GetStart(), segment->GetEnd())};
        for (int i = 1; i < 20; ++i) edges.emplace_back(edges.back().GetEnd(), segment->GetEnd() + getFar(i));
        return PolyArc(k_Open, edges);
    }
    return any;
}

void CheckPair_F(const AnyShape& a, const AnyShape& b, Unit expected, IntersectionType relation, double step) {
    const Shape first = AsShape_F(a), second = AsShape_F(b);
    const Unit rounding = step / 1000;
    const Unit distance = GetDistance_G(first, second, k_InfiniteUnit);
    EXPECT_NEAR(distance.ToDouble(), expected.ToDouble(), rounding.ToDouble());
    EXPECT_EQ(GetDistance_G(second, first, k_InfiniteUnit), distance);

    const bool isMet = distance == k_NullUnit;
    EXPECT_EQ(IntersectsWith_G(first, second, 0), isMet);
    EXPECT_EQ(IntersectsWith_G(second, first, 0), isMet);
    const IntersectionType type = GetIntersectionType_G(first, second, 0);
    EXPECT_EQ(type != k_NoIntersection, isMet);
    // The sides of boxes are exact, so rounding decides whether what lies in a box also touches its border.
    const bool isBox = std::holds_alternative<Box>(a) || std::holds_alternative<Box>(b);
    if (isMet && !isBox) {
        EXPECT_EQ(type, relation);
    }

    const auto checkPlace = [&](const DistanceSegment& nearest) {
        EXPECT_EQ(nearest.GetLength(), distance);
        EXPECT_LE(GetDistance_G(first, nearest.m_Segment.GetStart(), k_InfiniteUnit), rounding);
        EXPECT_LE(GetDistance_G(second, nearest.m_Segment.GetEnd(), k_InfiniteUnit), rounding);
    };
    const DistanceSegment approach = GetDistanceSegment_G(first, second, DistanceSegment());
    checkPlace(approach);
    // A polygon may meet another shape at the other's first point, so the place depends on which of them is asked.
    constexpr size_t k_FirstPolygon = 10;  // in `AnyShape`
    if (!isMet || std::max(a.index(), b.index()) < k_FirstPolygon) {
        EXPECT_EQ(GetDistanceSegment_G(second, first, DistanceSegment()).GetReversed(), approach);
    }
    // The member functions must agree, since some shapes have code of their own for them.
    const auto ask = [&]<class One>(const One& one, const auto& other) {
        if constexpr (!std::is_same_v<One, Point>) {
            checkPlace(one.GetDistanceSegment(other, DistanceSegment()));
            EXPECT_EQ(one.GetDistance(other) == k_NullUnit, isMet);
            EXPECT_EQ(one.IntersectsWith(other, k_NullUnit), isMet);
        }
    };
    std::visit(ask, a, b);
}

// Checks that the answers are the same before and after the search index is built.
void CheckAmongMany_F(const AnyShape& a, const AnyShape& b, double step) {
    const AnyShape many = PutAmongMany_F(a, step);
    const Shape one = AsShape_F(many), other = AsShape_F(b);
    const Unit distance = GetDistance_G(one, other, k_InfiniteUnit);
    const bool isMet = IntersectsWith_G(one, other, 0);
    for (int i = 0; i < 70; ++i) IntersectsWith_G(one, other, step);
    EXPECT_EQ(GetDistance_G(one, other, k_InfiniteUnit), distance);
    EXPECT_EQ(IntersectsWith_G(one, other, 0), isMet);
}

TEST(Shape, AnswersOnBoardGridsAsOnWholeNumbers) {
    constexpr double k_Mil = 25.4e-6, k_Micrometre = 1e-6;
    const Grid grids[] = {{k_Mil, {}},
                          {50 * k_Micrometre, {7, -11}},
                          {k_Mil, {3700, -2900}},
                          {100 * k_Micrometre, {1420, 2030}},
                          {k_Mil, {-5, 3}, true},
                          {k_Micrometre, {-3100, 987}, true}};
    Source source;
    for (int round = 0; round < 20000; ++round) {
        source.StartPair();
        const Drawing a = source.Draw(), b = source.Draw();
        // Boxes can't lie on the last two grids, which are turned.
        Grid grid = grids[source.GetInt(0, a.m_Kind == 3 || b.m_Kind == 3 ? 3 : 5)];
        std::ostringstream trace;
        for (const Drawing& d : {a, b})
            trace << "kind " << d.m_Kind << testing::PrintToString(std::vector{d.m_A, d.m_B, d.m_C}) << " radius "
                  << d.m_Radius << " bow " << d.m_Bow << ", ";
        SCOPED_TRACE(trace.str() + "step " + std::to_string(grid.m_Step * 1e6));
        const AnyShape wholeOne = a.PutOn({}), wholeOther = b.PutOn({});
        const Unit expected = GetDistance_G(AsShape_F(wholeOne), AsShape_F(wholeOther), k_InfiniteUnit) * grid.m_Step;
        const IntersectionType relation = GetIntersectionType_G(AsShape_F(wholeOne), AsShape_F(wholeOther), 0);
        const AnyShape one = a.PutOn(grid);
        grid.m_IsOther = source.GetInt(0, 1);
        const AnyShape other = b.PutOn(grid);
        CheckPair_F(one, other, expected, relation, grid.m_Step);
        CheckAmongMany_F(one, other, grid.m_Step);
        if (testing::Test::HasFailure()) return;
    }
}

}  // namespace
}  // namespace geom
