/*
 * Compares the distance, intersection and relation functions for shapes with slow, independent
 * calculations. Source draws random figures of 14 kinds, each with its outlines and a test of
 * which points belong to it; Bow and Chain do this for arcs and for rings of edges. CheckPair_F
 * puts a pair through the free functions and compares them with sampled points and with each
 * other, and CheckMembers_F then holds the member functions against the free ones. Further tests
 * search long outlines edge by edge and use fixed tables for holes, empty collections, negative
 * bounds and the place of a zero distance.
 */
#include "math/geometry/Shape.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <numbers>
#include <optional>
#include <random>
#include <sstream>
#include <variant>

#include "math/geometry/CircleSlice.h"
#include "math/geometry/PolygonWithHolesCollection.h"
#include "math/geometry/Triangle.h"
#include "scratch/AssertLog.h"

namespace geom {
namespace {

constexpr double k_Accuracy = 1e-11;  // of all coordinates below

// Returns the point of an outline at a parameter that runs from 0 at the start to 1 at the end.
using Outline = std::function<Point(double)>;

// A shape together with a second, independent description: its outlines, and a function that tells which points belong
// to it.
struct Figure {
    // The order matters: it matches the kinds that Source::Draw is asked for, and the two index
    // checks below rest on it. Polygon has index 10 and PolygonCollection index 12.
    std::variant<Point, Segment, Line, Box, Circle, Circumference, Triangle, CircleSlice, Arc, PolyArc, Polygon,
                 PolygonWithHoles, PolygonCollection, PolygonWithHolesCollection>
        m_Shape;
    std::vector<Outline> m_Outlines;
    std::function<bool(Point)> m_Contains;
    std::string m_Name;

    bool IsMadeOfPolygons() const { return m_Shape.index() >= 10; }
    bool IsCollection() const { return m_Shape.index() >= 12; }
};

// A t outside 0 to 1 goes on past the ends; the outline of a line relies on that.
Point Between_F(Point a, Point b, double t) { return {a.m_X + (b.m_X - a.m_X) * t, a.m_Y + (b.m_Y - a.m_Y) * t}; }

double Distance_F(Point a, Point b) { return std::hypot(a.m_X - b.m_X, a.m_Y - b.m_Y); }

// An outline of straight edges from point to point and back to the first.
Outline MakeLoop_F(std::vector<Point> p) {
    return [p](double t) {
        // The whole part of place picks the edge and the rest the point on it: with 4 corners, t =
        // 0.375 gives 1.5, the middle of the second edge. At t = 1 the index is held at the last
        // edge, which then ends at the first corner.
        const double place = t * double(p.size());
        const size_t i = std::min(size_t(place), p.size() - 1);
        return Between_F(p[i], p[(i + 1) % p.size()], place - double(i));
    };
}

bool IsOnSegment_F(Point a, Point b, Point p) {
    const double length = Distance_F(a, b);
    // A segment without length would divide 0 by 0 below.
    if (length == 0) return Distance_F(a, p) < k_Accuracy;
    // The foot of the point on the line through a and b, as a share of the length; held to 0 to 1,
    // it gives the nearest point of the segment.
    const double t = ((p.m_X - a.m_X) * (b.m_X - a.m_X) + (p.m_Y - a.m_Y) * (b.m_Y - a.m_Y)) / length / length;
    return Distance_F(Between_F(a, b, std::clamp(t, 0.0, 1.0)), p) < k_Accuracy;
}

bool IsInTriangle_F(Point a, Point b, Point c, Point p) {
    const auto area = [](Point u, Point v, Point w) {
        return (v.m_X - u.m_X) * (w.m_Y - u.m_Y) - (v.m_Y - u.m_Y) * (w.m_X - u.m_X);
    };
    // Twice the signed area. Dividing by it makes the test independent of the turning sense of the
    // corners, and a flat triangle, with area 0, consists of its edges alone.
    const double whole = area(a, b, c);
    const auto isInside = [&](Point u, Point v) { return area(u, v, p) / whole >= 0; };
    return (whole != 0 && isInside(a, b) && isInside(b, c) && isInside(c, a)) || IsOnSegment_F(a, b, p) ||
           IsOnSegment_F(b, c, p) || IsOnSegment_F(c, a, p);
}

// An arc in the frame of its chord, so that flat arcs are exact, too. An angle of 0 stands for its middle.
struct Bow {
    // The middle of the chord. The unit vector (m_UpX, m_UpY) points from here to the middle of
    // the arc, m_Height away.
    Point m_Origin;
    double m_Height = 0, m_Radius = 0, m_HalfSweep = 0, m_UpX = 0, m_UpY = 0;
    explicit Bow(const Arc& arc) {
        const Point s = arc.GetStart(), e = arc.GetEnd();
        const double h = arc.GetHeight().ToDouble(), chord = Distance_F(s, e);
        m_Origin = Between_F(s, e, 0.5);
        m_Height = std::abs(h);
        // From the chord and the height: chord 8 and height 2 give (16 + 4) / 4 = 5. The height
        // must not be 0, so callers pass a bent substitute for straight edges and do not ask it.
        m_Radius = (chord * chord / 4 + h * h) / (2 * m_Height);
        // For the same arc this is 2 * atan(0.5), about 0.927, whose sine is 0.8, and 5 * 0.8 is
        // half the chord. Equal ends mean a full circle, whose height is its diameter.
        m_HalfSweep = chord == 0 ? std::numbers::pi : 2 * std::atan(2 * m_Height / chord);
        const double azimuth = arc.GetCenterAzimuth().ToDouble(), left = h > 0 ? 1 : -1;
        m_UpX = chord == 0 ? std::cos(azimuth) : -left * (e.m_Y - s.m_Y) / chord;
        m_UpY = chord == 0 ? std::sin(azimuth) : left * (e.m_X - s.m_X) / chord;
    }
    Point AtAngle(double angle) const {
        const double along = m_Radius * std::sin(angle);
        // This is the height less radius * (1 - cos(angle)). The half angle keeps the digits that
        // the difference from 1 would lose when a flat arc has a huge radius and a tiny angle.
        const double up = m_Height - 2 * m_Radius * std::pow(std::sin(angle / 2), 2);
        return {m_Origin.m_X + up * m_UpX + along * m_UpY, m_Origin.m_Y + up * m_UpY - along * m_UpX};
    }
    Point At(double t) const { return AtAngle((2 * t - 1) * m_HalfSweep); }
    double GetAngle(Point p) const {
        const double x = p.m_X - m_Origin.m_X, y = p.m_Y - m_Origin.m_Y;
        // The angle is taken at the centre of the circle, which lies at m_Height - m_Radius above
        // the chord.
        return std::atan2(x * m_UpY - y * m_UpX, x * m_UpX + y * m_UpY - m_Height + m_Radius);
    }
    bool Contains(Point p) const {
        // An angle past the sweep is held at the end of the arc, so points there are measured
        // against that end.
        return Distance_F(p, AtAngle(std::clamp(GetAngle(p), -m_HalfSweep, m_HalfSweep))) < k_Accuracy;
    }
    // Whether the point lies between the arc and its chord.
    bool Holds(Point p) const {
        // The point of the full circle in the same direction from the centre. The offset from it,
        // taken along the radius, is negative or 0 inside the circle; this avoids comparing two
        // huge radii for flat arcs. The chord cuts off the rest, as points below it have a
        // negative up.
        const Point over = AtAngle(GetAngle(p));
        const auto getUp = [&](Point q) { return (q.m_X - m_Origin.m_X) * m_UpX + (q.m_Y - m_Origin.m_Y) * m_UpY; };
        const double x = p.m_X - over.m_X, y = p.m_Y - over.m_Y, angle = GetAngle(p);
        const double outwards = x * (std::cos(angle) * m_UpX + std::sin(angle) * m_UpY) +
                                y * (std::cos(angle) * m_UpY - std::sin(angle) * m_UpX);
        return outwards <= 0 && getUp(p) >= 0;
    }
};

// The edges of a chain one after the other, and what they enclose when they are closed.
class Chain {
public:
    explicit Chain(const std::vector<Arc>& edges) : m_Edges(edges) {
        // Bows are kept for straight edges too, so that both lists share their index. The arc with
        // height 1 fills the place there, since a height of 0 has no radius; At, IsOn and Holds
        // look at the height first and pass it by.
        for (const Arc& e : edges)
            m_Bows.emplace_back(e.GetHeight() == k_NullUnit ? Arc(e.GetStart(), {99, 99}, 1) : e);
    }
    Point At(double t) const {
        const double place = t * double(m_Edges.size());
        const size_t i = std::min(size_t(place), m_Edges.size() - 1);
        if (m_Edges[i].GetHeight() != k_NullUnit) return m_Bows[i].At(place - double(i));
        return Between_F(m_Edges[i].GetStart(), m_Edges[i].GetEnd(), place - double(i));
    }
    bool IsOn(Point p) const {
        for (size_t i = 0; i < m_Edges.size(); ++i)
            if (m_Edges[i].GetHeight() != k_NullUnit ? m_Bows[i].Contains(p)
                                                     : IsOnSegment_F(m_Edges[i].GetStart(), m_Edges[i].GetEnd(), p))
                return true;
        return false;
    }
    // The chords turn once round every point inside their polygon. Each bow between arc and chord then adds its points
    // or takes them away.
    bool Holds(Point p) const {
        double turned = 0;
        bool isInBows = false;
        for (size_t i = 0; i < m_Edges.size(); ++i) {
            const Point s = m_Edges[i].GetStart(), e = m_Edges[i].GetEnd();
            // The angle that each chord spans as seen from p, brought into -pi to pi. Round a
            // point inside they add up to a full turn, 2 * pi either way, and outside to 0, so pi
            // tells the two apart.
            turned +=
                std::remainder(std::atan2(e.m_Y - p.m_Y, e.m_X - p.m_X) - std::atan2(s.m_Y - p.m_Y, s.m_X - p.m_X),
                               2 * std::numbers::pi);
            // A bow bent outwards holds points outside the polygon of chords and one bent inwards
            // points within it, so flipping is right for both.
            isInBows ^= m_Edges[i].GetHeight() != k_NullUnit && m_Bows[i].Holds(p);
        }
        return (std::abs(turned) > std::numbers::pi) != isInBows;
    }

private:
    std::vector<Arc> m_Edges;
    std::vector<Bow> m_Bows;
};

// Draws random shapes, either anywhere or on a small grid, where they often touch, coincide or have no size.
class Source {
public:
    // The same seed gives the same figures, as long as the draws keep their order.
    Source(bool isOnGrid, unsigned seed) : m_IsOnGrid(isOnGrid), m_Random(seed) {}

    Figure Draw(int kind) {
        // Drawn for each kind, even where fewer points are needed.
        const Point a = DrawPoint(), b = DrawPoint(), c = DrawPoint();
        std::ostringstream name;
        name.precision(17);
        const auto describe = [&](const char* what, auto... numbers) {
            name << what;
            ((name << ' ' << numbers), ...);
            return name.str();
        };
        const double r = m_IsOnGrid ? Pick({0, 1, 2, 3, 5}) : std::abs(DrawNumber());
        const auto isAtRadius = [a, r](Point p) { return std::abs(Distance_F(a, p) - r) < k_Accuracy; };
        const auto isInRadius = [a, r](Point p) { return Distance_F(a, p) < r + k_Accuracy; };
        const auto circle = [a, r](double t) {
            const double angle = 2 * std::numbers::pi * t;
            return Point(a.m_X + r * std::cos(angle), a.m_Y + r * std::sin(angle));
        };
        switch (kind) {
            case 0:
                return {a,
                        {[a](double) { return a; }},
                        [a](Point p) { return Distance_F(a, p) < k_Accuracy; },
                        describe("Point", a.m_X, a.m_Y)};
            case 1:
                return {Segment(a, b),
                        {[a, b](double t) { return Between_F(a, b, t); }},
                        [a, b](Point p) { return IsOnSegment_F(a, b, p); },
                        describe("Segment", a.m_X, a.m_Y, b.m_X, b.m_Y)};
            case 2: {
                // On the grid both points can coincide, and the line would have no direction.
                const Point to = a == b ? Point(a.m_X + 1, a.m_Y) : b;
                // The outline below covers 100 units of the line to either side of a, whatever
                // this length is.
                const double length = Distance_F(a, to);
                Line line;
                line.m_A = -(to.m_Y - a.m_Y) / length;
                line.m_B = (to.m_X - a.m_X) / length;
                line.m_C = -(line.m_A * a.m_X + line.m_B * a.m_Y);
                return {
                    line,
                    {[a, to, length](double t) { return Between_F(a, to, (t - 0.5) * 200 / length); }},
                    [line](Point p) { return std::abs(line.m_A * p.m_X + line.m_B * p.m_Y + line.m_C) < k_Accuracy; },
                    describe("Line", line.m_A, line.m_B, line.m_C)};
            }
            case 3: {
                const Box box(a.m_X, a.m_Y, b.m_X, b.m_Y);
                return {box,
                        {MakeLoop_F({a, {b.m_X, a.m_Y}, b, {a.m_X, b.m_Y}})},
                        [box](Point p) { return box.IntersectsWith(p, k_Accuracy); },
                        describe("Box", a.m_X, a.m_Y, b.m_X, b.m_Y)};
            }
            case 4: return {Circle(a, r), {circle}, isInRadius, describe("Circle", a.m_X, a.m_Y, r)};
            case 5: return {Circumference(a, r), {circle}, isAtRadius, describe("Circumference", a.m_X, a.m_Y, r)};
            case 6:
                return {Triangle(a, b, c),
                        {MakeLoop_F({a, b, c})},
                        [a, b, c](Point p) { return IsInTriangle_F(a, b, c, p); },
                        describe("Triangle", a.m_X, a.m_Y, b.m_X, b.m_Y, c.m_X, c.m_Y)};
        }
        if (kind > 8) return DrawChains(kind, a, b, c);
        const Arc arc = DrawArc(a, b);
        const std::string shown =
            describe(kind == 7 ? "Slice" : "Arc", arc.GetStart().m_X, arc.GetStart().m_Y, arc.GetEnd().m_X,
                     arc.GetEnd().m_Y, arc.GetHeight().ToDouble(), arc.GetCenterAzimuth().ToDegrees());
        const Point start = arc.GetStart(), end = arc.GetEnd();
        const bool isStraight = arc.GetHeight() == k_NullUnit;
        // For a straight arc this bow is a filler that the functions below do not ask.
        const Bow bow(isStraight ? Arc(a, a, 1) : arc);
        // The functions outlive this call, so they copy what they use.
        const auto outline = [=](double t) { return isStraight ? Between_F(start, end, t) : bow.At(t); };
        const auto contains = [=](Point p) { return isStraight ? IsOnSegment_F(start, end, p) : bow.Contains(p); };
        if (kind == 8) return {arc, {outline}, contains, shown};
        return {CircleSlice(arc),
                {outline, [=](double t) { return Between_F(start, end, t); }},
                [=](Point p) { return (!isStraight && bow.Holds(p)) || contains(p) || IsOnSegment_F(start, end, p); },
                shown};
    }
    // One for each alternative of Figure::m_Shape, which the test counts through.
    static constexpr int k_Kinds = 14;

private:
    // Chains and what they bound: a polygon, a polygon with a hole, or two of these side by side.
    Figure DrawChains(int kind, Point a, Point b, Point c) {
        if (kind == 9) {
            std::vector<Arc> edges = {DrawArc(a, b), DrawArc(b, c), DrawArc(c, a)};
            if (edges[0].GetEnd() != b) edges[0] = Arc(a, b);  // a full circle ends where it starts, not at b
            if (edges[1].GetEnd() != c) edges[1] = Arc(b, c);
            const Chain chain(edges);
            return {PolyArc(k_Open, edges),
                    {[=](double t) { return chain.At(t); }},
                    [=](Point p) { return chain.IsOn(p); },
                    Describe("PolyArc", edges)};
        }
        const std::vector<Arc> edges = DrawRing(a);
        std::vector<Arc> hole;
        for (const Arc& e : edges) {
            // The hole is a copy of the ring at a fifth of its size, with straight edges. It stays
            // clear of inward bends: in a ring 6 by 2, a long edge bends in by at most 0.75 and
            // leaves 0.25 to the centre, where the hole reaches 0.2.
            const auto shrink = [a](Point p) { return Between_F(a, p, 0.2); };
            hole.emplace_back(shrink(e.GetStart()), shrink(e.GetEnd()));
        }
        const bool hasHole = kind == 11 || kind == 13;
        // Puts the second member 20 to the right. A ring reaches at most 6 from its centre, so the
        // two do not touch.
        const Vector aside(kind > 11 ? 20 : 0, 0);
        std::vector<Chain> outer, inner;
        std::vector<Outline> outlines;
        const auto add = [&](const std::vector<Arc>& ring, std::vector<Chain>& to) {
            const Chain chain(ring);
            to.push_back(chain);
            outlines.push_back([=](double t) { return chain.At(t); });
        };
        const auto getMoved = [&](std::vector<Arc> ring) {
            for (Arc& e : ring) e = e.GetMoved(aside);
            return ring;
        };
        add(edges, outer);
        if (hasHole) add(hole, inner);
        if (kind > 11) add(getMoved(edges), outer);
        if (kind == 13) add(getMoved(hole), inner);
        // A point belongs if it is in an outer ring and in no hole, tested at two places close by,
        // or if it is on the border of a ring or hole. The winding is uncertain right on a chord,
        // and chords can run through the inside where an edge is bent outwards. The shift has a
        // slant, so it leaves level and upright chords alike.
        const auto contains = [=](Point exact) {
            for (const double shift : {-0.3 * k_Accuracy, 0.3 * k_Accuracy}) {  // moves the point off the chords
                const Point p(exact.m_X + shift, exact.m_Y + shift / 3);
                const auto holds = [p](const Chain& ring) { return ring.Holds(p); };
                if (std::any_of(outer.begin(), outer.end(), holds) && !std::any_of(inner.begin(), inner.end(), holds))
                    return true;
            }
            const auto isOn = [exact](const Chain& ring) { return ring.IsOn(exact); };
            return std::any_of(outer.begin(), outer.end(), isOn) || std::any_of(inner.begin(), inner.end(), isOn);
        };

        const Polygon polygon(edges);
        const PolygonWithHoles ring(polygon, PolygonCollection(Polygon(hole)));
        const std::string name = Describe(kind == 10   ? "Polygon"
                                          : kind == 11 ? "PolygonWithHoles"
                                          : kind == 12 ? "PolygonCollection"
                                                       : "PolygonWithHolesCollection",
                                          edges);
        if (kind == 10) return {polygon, outlines, contains, name};
        if (kind == 11) return {ring, outlines, contains, name};
        if (kind == 12) return {PolygonCollection({polygon, polygon.GetMoved(aside)}), outlines, contains, name};
        return {PolygonWithHolesCollection({ring, ring.GetMoved(aside)}), outlines, contains, name};
    }
    // A ring that runs counter-clockwise round a point, with some edges bent.
    std::vector<Arc> DrawRing(Point center) {
        std::vector<Point> corners;
        if (m_IsOnGrid) {
            const double x = Pick({1, 2, 3}), y = Pick({1, 2, 3});
            for (const Vector v : {Vector(x, y), Vector(-x, y), Vector(-x, -y), Vector(x, -y)})
                corners.push_back(center + v);
        } else {
            const double size = 0.1 + std::abs(DrawNumber()), turn = DrawNumber();
            // The corners stand 1.25 radians apart, which leaves 2 * pi - 5, about 1.28, for the
            // closing edge: the ring goes round once. Each lies at 0.9 to 1 times the size from
            // the centre.
            for (int i = 0; i < 5; ++i)
                corners.push_back(center + Vector(std::cos(turn + 1.25 * i), std::sin(turn + 1.25 * i)) *
                                               (size * (0.9 + 0.02 * std::abs(DrawNumber()))));
        }
        std::vector<Arc> edges;
        for (size_t i = 0; i < corners.size(); ++i) {
            const Point to = corners[(i + 1) % corners.size()];
            // Heights are shares of the edge. As the ring runs counter-clockwise, positive ones
            // bend inwards and negative ones outwards; -0.5 makes a half circle and -1e-9 an
            // almost flat arc.
            edges.emplace_back(corners[i], to,
                               Distance_F(corners[i], to) * Pick({0, 0, 0.125, -0.125, m_IsOnGrid ? -0.5 : -1e-9}));
        }
        return edges;
    }
    static std::string Describe(const char* what, const std::vector<Arc>& edges) {
        std::ostringstream name;
        name.precision(17);
        name << what;
        for (const Arc& e : edges)
            name << " (" << e.GetStart().m_X << ' ' << e.GetStart().m_Y << ' ' << e.GetEnd().m_X << ' '
                 << e.GetEnd().m_Y << ' ' << e.GetHeight().ToDouble() << ")";
        return name.str();
    }

    double Pick(std::initializer_list<double> values) { return values.begin()[m_Random() % values.size()]; }
    double DrawNumber() {
        return m_IsOnGrid ? Pick({-3, -2, -1, 0, 1, 2, 3}) : std::uniform_real_distribution<>(-5, 5)(m_Random);
    }
    Point DrawPoint() {
        const double x = DrawNumber();
        return {x, DrawNumber()};
    }
    Arc DrawArc(Point a, Point b) {
        const double chord = Distance_F(a, b);
        // Braces fix the order of the two draws from left to right, which parentheses would leave
        // to the compiler. Equal ends make a full circle with its height as diameter, or a point
        // at height 0.
        if (m_IsOnGrid && a == b) return Arc{a, b, Pick({0, -2, 4}), Azimuth(k_Degrees, Pick({0, 90, 180, 270}))};
        if (m_IsOnGrid) return Arc(a, b, chord * Pick({0, 0.5, -0.5, 0.25, -1.5}));
        if (m_Random() % 8 == 0) return Arc{a, a, DrawNumber(), Azimuth(k_Degrees, 50 * DrawNumber() + 250)};
        return Arc(a, b, chord * Pick({1e-9, -1e-4, 0.1, -0.3, 0.5, -0.8, 2, -30}));
    }

    bool m_IsOnGrid;
    std::mt19937 m_Random;
};

// Finds the distance of two outlines: compares many of their points, and then points ever closer to the best pair.
double SampleDistance_F(const Outline& a, const Outline& b) {
    double best = 1e9, bestT = 0.5, bestU = 0.5, width = 0.5;
    // The first round compares 41 by 41 points over the whole of both outlines, the later ones 11
    // by 11. The width shrinks from 0.5 to 0.2, 0.08 and so on while it is above 1e-5, which makes
    // 12 rounds.
    for (int steps = 20; width > 1e-5; steps = 5, width /= 2.5) {
        // The best pair changes during the round, but its grid must stay where it is.
        const double t = bestT, u = bestU;
        std::vector<Point> pointsOfB;
        for (int j = -steps; j <= steps; ++j) pointsOfB.push_back(b(std::clamp(u + width * j / steps, 0.0, 1.0)));
        for (int i = -steps; i <= steps; ++i) {
            const double atA = std::clamp(t + width * i / steps, 0.0, 1.0);
            const Point p = a(atA);
            for (int j = -steps; j <= steps; ++j) {
                const double distance = Distance_F(p, pointsOfB[size_t(j + steps)]);
                if (distance >= best) continue;
                best = distance;
                bestT = atA;
                bestU = std::clamp(u + width * j / steps, 0.0, 1.0);
            }
        }
    }
    // A distance between two real points, hence not below the true one, apart from rounding.
    return best;
}

void CheckPair_F(const Figure& a, const Figure& b) {
    const auto asShape = [](const Figure& f) { return std::visit([](const auto& s) { return Shape(s); }, f.m_Shape); };
    const Shape first = asShape(a), second = asShape(b);
    const DistanceSegment nearest = GetDistanceSegment_G(first, second, DistanceSegment());
    const Unit distance = nearest.GetLength();
    const Point from = nearest.m_Segment.GetStart(), to = nearest.m_Segment.GetEnd();

    EXPECT_TRUE(a.m_Contains(from)) << from.m_X << ' ' << from.m_Y;
    EXPECT_TRUE(b.m_Contains(to)) << to.m_X << ' ' << to.m_Y;
    for (const Outline& ofA : a.m_Outlines)
        for (const Outline& ofB : b.m_Outlines) {
            // Only an upper limit: the distance can be smaller, down to 0, where one shape holds
            // the other.
            EXPECT_LE(distance.ToDouble(), SampleDistance_F(ofA, ofB) + k_Accuracy);
            const bool isHeld = a.m_Contains(ofB(0)) || b.m_Contains(ofA(0));
            EXPECT_TRUE(!isHeld || distance <= k_Accuracy);
        }

    const DistanceSegment reversed = GetDistanceSegment_G(second, first, DistanceSegment()).GetReversed();
    EXPECT_EQ(reversed.GetLength(), distance);
    // Shapes that touch may do so in many places, so at distance 0 the two orders may name
    // different ones.
    EXPECT_TRUE(distance == k_NullUnit || reversed == nearest);
    EXPECT_EQ(GetDistance_G(first, second, k_InfiniteUnit), distance);

    // Polygons that share a part of their borders are at distance 0, whatever rounding says.
    const Unit accuracy = distance == k_NullUnit && (a.IsMadeOfPolygons() || b.IsMadeOfPolygons()) ? k_Accuracy : 0;
    EXPECT_EQ(IntersectsWith_G(first, second, accuracy), distance == k_NullUnit);
    EXPECT_TRUE(IntersectsWith_G(first, second, distance + k_Accuracy));
    if (distance > k_NullUnit) {
        // Nothing is nearer than half the distance, so both functions must hand back their bound
        // unchanged.
        const DistanceSegment bound(distance * 0.5);
        EXPECT_EQ(GetDistanceSegment_G(first, second, bound), bound);
        EXPECT_EQ(GetDistance_G(first, second, bound.GetLength()), bound.GetLength());
        EXPECT_FALSE(IntersectsWith_G(first, second, bound.GetLength()));
    }

    const IntersectionType relation = GetIntersectionType_G(first, second, accuracy);
    EXPECT_EQ(relation == k_NoIntersection, distance > k_NullUnit);
    const auto isInside = [](const Figure& inner, const Figure& outer) {
        for (const Outline& outline : inner.m_Outlines)
            for (double t = 0; t < 1; t += 0.09)
                if (!outer.m_Contains(outline(t))) return false;
        return true;
    };
    // This goes one way: a claim of lying inside must hold for the sampled points, but samples
    // inside prove no such claim.
    EXPECT_TRUE(relation != k_ThisInsideOther || isInside(a, b));
    EXPECT_TRUE(relation != k_OtherInsideThis || isInside(b, a));
    // The relation serves as index, so the list follows the values of the enum: the entry at
    // k_ThisInsideOther is its opposite.
    const int mirrored[] = {k_NoIntersection, k_OtherInsideThis, k_ThisInsideOther, k_Intersecting};
    if (!a.IsCollection() || !b.IsCollection()) {  // between two collections the answer depends on the order
        EXPECT_EQ(GetIntersectionType_G(second, first, accuracy), mirrored[relation]);
    }
}

// What the member functions of a shape return for another shape.
struct Answers {
    Unit m_Distance, m_Half;  // GetDistance without a bound, and with half the distance as its bound
    DistanceSegment m_Nearest;
    bool m_IsMet, m_IsMetEarlier;  // IntersectsWith with the distance as accuracy, and with half of it
};

// The member functions of a shape return the same as the functions for any two shapes, though some of them have code of
// their own.
void CheckMembers_F(const Figure& a, const Figure& b) {
    const Unit distance =
        std::visit([](const auto& one, const auto& other) { return GetDistance_G(one, other, k_InfiniteUnit); },
                   a.m_Shape, b.m_Shape);
    // The checks stand outside this lambda, since it is compiled for 182 pairs.
    const auto ask = [distance]<class One>(const One& one, const auto& other) -> std::optional<Answers> {
        if constexpr (std::is_same_v<One, Point>)
            return {};
        else
            return Answers{one.GetDistance(other), one.GetDistance(other, distance * 0.5),
                           one.GetDistanceSegment(other, DistanceSegment()),
                           one.IntersectsWith(other, distance + k_Accuracy), one.IntersectsWith(other, distance * 0.5)};
    };
    const std::optional<Answers> answers = std::visit(ask, a.m_Shape, b.m_Shape);
    if (!answers) return;
    EXPECT_NEAR(answers->m_Distance.ToDouble(), distance.ToDouble(), k_Accuracy);
    EXPECT_EQ(answers->m_Half, distance * 0.5);
    EXPECT_EQ(answers->m_Nearest.GetLength(), distance);
    EXPECT_TRUE(a.m_Contains(answers->m_Nearest.m_Segment.GetStart()));
    EXPECT_TRUE(b.m_Contains(answers->m_Nearest.m_Segment.GetEnd()));
    EXPECT_TRUE(answers->m_IsMet);
    // For touching shapes half the distance is still 0 and they do meet, so they are left out.
    EXPECT_TRUE(distance <= k_Accuracy || !answers->m_IsMetEarlier);
}

TEST(Shape, AnswersForAllPairsOfKinds) {
    for (const bool isOnGrid : {false, true}) {
        Source source(isOnGrid, 5);
        for (int round = 0; round < 15; ++round)
            for (int kind = 0; kind < Source::k_Kinds; ++kind)
                for (int other = 0; other < Source::k_Kinds; ++other) {
                    const Figure a = source.Draw(kind), b = source.Draw(other);
                    SCOPED_TRACE(a.m_Name + " and " + b.m_Name);
                    CheckPair_F(a, b);
                    CheckMembers_F(a, b);
                    // Stops at the first bad pair, whose names the trace shows, instead of
                    // reporting thousands.
                    if (testing::Test::HasFailure()) return;
                }
    }
}

// Searches among many edges or members find the same as comparing each with each.
TEST(Shape, SearchesLongOutlinesAndManyMembers) {
    std::mt19937 random(7);
    const auto draw = [&](double low, double high) { return std::uniform_real_distribution<>(low, high)(random); };
    const auto drawOutline = [&](Point center) {
        std::vector<Point> corners;
        // 300 corners, 1.2 degrees apart, at distances of 4 to 6.1: a slow wave with a little
        // noise. One edge in three is bent.
        for (int i = 0; i < 300; ++i)
            corners.push_back(center + Vector(Azimuth(k_Degrees, 1.2 * i), 5 + draw(0, 0.1) + std::sin(i * 0.1)));
        std::vector<Arc> edges;
        for (size_t i = 0; i < corners.size(); ++i) {
            const Point to = corners[(i + 1) % corners.size()];
            edges.emplace_back(corners[i], to, i % 3 == 0 ? draw(-0.05, 0.05) : 0);
        }
        return Polygon(edges);
    };
    for (int round = 0; round < 20; ++round) {
        // The second outline stands 12 away and moves round the first in steps of 18 degrees, so
        // that other edges come nearest from round to round.
        const Polygon one = drawOutline({0, 0}),
                      other = drawOutline(Point() + Vector(Azimuth(k_Degrees, 18 * round), 12));
        // Makes each edge a member of its own, so that the collection follows the border in 300
        // pieces and does not hold what the outline encloses.
        const auto cut = [](const Polygon& whole) {
            std::vector<Polygon> pieces;
            for (const Arc& edge : whole.GetEdges()) pieces.emplace_back(edge);
            return PolygonCollection(pieces);
        };
        // The nearest pair so far is the bound for the next comparison and comes back if nothing
        // is nearer.
        DistanceSegment nearest;
        for (const Arc& edge : one.GetEdges())
            for (const Arc& near : other.GetEdges()) nearest = edge.GetDistanceSegment(near, nearest);
        EXPECT_EQ(one.GetDistanceSegment(other, DistanceSegment()), nearest) << round;
        EXPECT_EQ(other.GetDistanceSegment(one, DistanceSegment()), nearest.GetReversed()) << round;
        EXPECT_NEAR(cut(one).GetDistance(cut(other)).ToDouble(), nearest.GetLength().ToDouble(), k_Accuracy) << round;
        EXPECT_TRUE(one.IntersectsWith(cut(other), nearest.GetLength() + k_Accuracy)) << round;
        EXPECT_EQ(one.IntersectsWith(other, nearest.GetLength() * 0.999), nearest.GetLength() == k_NullUnit) << round;

        // Slanting edges that start inside, cross or lie outside.
        const Arc way{Point{draw(-9, 9), draw(-9, 9)}, Point{draw(-9, 9), draw(-9, 9)}, round % 2 * draw(-1, 1)};
        nearest = DistanceSegment();
        std::vector<Arc> pieces;
        for (const Arc& edge : one.GetEdges()) {
            nearest = edge.GetDistanceSegment(way, nearest);
            for (const Arc& piece : edge.GetIntersectionsWith(way, k_Accuracy).GetArcs()) pieces.push_back(piece);
        }
        EXPECT_EQ(one.GetPolyArc().GetDistanceSegment(way, DistanceSegment()).GetLength(), nearest.GetLength())
            << round;
        EXPECT_EQ(cut(one).GetDistance(way) > k_NullUnit, pieces.empty()) << round;
        EXPECT_EQ(one.GetPolyArc().GetIntersectionsWith(way, k_Accuracy).size(), pieces.size()) << round;
    }
}

Polygon MakeSquare_F(double x, double y, double size) {
    // Counter-clockwise from the lower left corner, which is the first vertex; the test for zero
    // distances relies on that.
    return Polygon({Point(x, y), Point(x + size, y), Point(x + size, y + size), Point(x, y + size)});
}

TEST(Shape, RelationsWithHolesAndMembers) {
    const PolygonWithHoles plate(MakeSquare_F(0, 0, 10), PolygonCollection({MakeSquare_F(4, 4, 2)}));
    const PolygonCollection pair({MakeSquare_F(0, 0, 2), MakeSquare_F(5, 0, 2)});
    // Both lie round the middle of the plate: inHole spans 4.5 to 5.5, within the hole from 4 to
    // 6, and the frame spans 3 to 7 but is open from 3.5 to 6.5, so it goes round the hole.
    const PolygonWithHoles inHole(MakeSquare_F(4.5, 4.5, 1)),
        frame(MakeSquare_F(3, 3, 4), PolygonCollection({MakeSquare_F(3.5, 3.5, 3)}));
    const Polygon around = MakeSquare_F(-1, -1, 20), overOne = MakeSquare_F(-1, -1, 4), nothing;
    const PolygonCollection none;
    const auto inside = k_ThisInsideOther, holds = k_OtherInsideThis, meets = k_Intersecting, apart = k_NoIntersection;
    // `disc` covers the hole of the plate.
    const Circle disc({5, 5}, 2), smallDisc({1, 1}, 0.5), largeDisc({5, 5}, 50);
    const Segment inTheHole({4.5, 5}, {5.5, 5}), inThePlate({1, 1}, {2, 1});
    const Box board(-1, -1, 19, 19);
    const Triangle wedge({-9, -9}, {50, -9}, {-9, 50});
    // The large disc, the box and the triangle also cover plate, pair or around completely, but
    // the table expects k_Intersecting for them: k_ThisInsideOther comes only with a polygon, as
    // for pair with around. An empty shape is apart from the others and gives back the bound 99.
    const struct {
        Shape first, second;
        IntersectionType relation;
        double distance;
    } cases[] = {
        {plate, inTheHole, apart, 0.5}, {plate, inThePlate, holds, 0}, {plate, disc, meets, 0},
        {plate, inHole, apart, 0.5},    {plate, frame, holds, 0},      {frame, inHole, apart, 1},
        {plate, around, inside, 0},     {plate, largeDisc, meets, 0},  {around, pair, holds, 0},
        {around, wedge, meets, 0},      {wedge, plate, meets, 0},      {pair, board, meets, 0},
        {pair, smallDisc, holds, 0},    {pair, around, inside, 0},     {pair, overOne, meets, 0},
        {pair, inHole, apart, 2.5},     {pair, none, apart, 99},       {nothing, plate, apart, 99},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        EXPECT_EQ(GetIntersectionType_G(c.first, c.second, 1e-9), c.relation);
        EXPECT_EQ(IntersectsWith_G(c.first, c.second, 1e-9), c.relation != apart);
        EXPECT_EQ(GetDistance_G(c.first, c.second, 99), c.distance);
    }
}

// Member functions that have code of their own report negative bounds, too.
TEST(Shape, ReportsNegativeBounds) {
    const Point p(5, 5);
    const Segment s({0, 0}, {1, 0});
    const Circle disc({0, 0}, 1);
    // Catches the assertions of the nine calls below, one text from each.
    AssertLog log;
    GetDistance_G(p, s, -1);
    p.GetDistance(p, -1);
    s.GetDistance(p, -1);
    s.GetDistance(s, -1);
    Line().GetDistance(p, -1);
    Box(0, 0, 1, 1).GetDistance(p, -1);
    disc.GetDistance(p, -1);
    disc.GetDistance(disc, -1);
    Arc({0, 0}, {1, 0}, 0.25).GetDistance(p, -1);
    EXPECT_EQ(log.Take(), std::vector<std::string>(9, "cur_distance >= k_NullUnit"));
}

TEST(Shape, ZeroDistanceHasAPlace) {
    const DistanceSegment far;
    EXPECT_EQ(GetDistanceSegment_G(MakeSquare_F(0, 0, 9), MakeSquare_F(2, 3, 1), far), DistanceSegment({2, 3}, {2, 3}));
    // Each of these holds the first vertex of the others, which may lie on its border.
    const Polygon square = MakeSquare_F(0, 0, 9);
    const Point ofSquare(0, 0), ofWedge(1, 1), ofRoof(9, 5);
    const Polygon wedge(std::vector<Point>{ofWedge, {-9, 0}, {0, -9}}),
        roof(std::vector<Point>{ofRoof, {-9, 5}, {0, -9}});
    const PolygonCollection wedges(std::vector<Polygon>{wedge});
    const PolygonWithHoles plate(square);
    // Where each holds a vertex of the other, the place comes from the second shape, so swapping
    // the two changes it.
    const struct {
        Shape first, second;
        Point place;
    } cases[] = {
        {square, wedge, ofWedge},  {wedge, square, ofSquare},  {square, roof, ofRoof},  {roof, square, ofSquare},
        {square, wedges, ofWedge}, {wedges, square, ofSquare}, {plate, wedge, ofWedge},
    };
    for (const auto& c : cases)
        EXPECT_EQ(GetDistanceSegment_G(c.first, c.second, far), DistanceSegment(c.place, c.place)) << &c - cases;
    // All directions are equally near on concentric circles; the expected pair is the one on the
    // left.
    EXPECT_EQ(GetDistanceSegment_G(Circumference({0, 0}, 3), Circumference({0, 0}, 1), far),
              DistanceSegment({-3, 0}, {-1, 0}));
    EXPECT_EQ(GetDistanceSegment_G(Triangle({0, 0}, {4, 0}, {0, 4}), Segment({1, 1}, {1, 1.5}), far),
              DistanceSegment({1, 1}, {1, 1}));
}

}  // namespace
}  // namespace geom
