// links: geometry plinth
// Booleans and offsets: how their cost grows. Where Clipper is installed, its time for the same work on chords is
// shown, too.
#include <benchmark/benchmark.h>

#include <climits>
#include <cmath>
#include <ctime>
#include <numbers>
#include <random>

#include "math/geometry/PolygonWithHolesCollection.h"

#ifdef PONTIS_WITH_CLIPPER
#include <polyclipping/clipper.hpp>
#endif

namespace {

using namespace geom;
using Polygons = PolygonWithHolesCollection;

// Lengths are in metres, so these two factors turn millimetres and nanometres into the unit of the
// coordinates.
constexpr double k_Millimetre = 1e-3, k_Nanometre = 1e-9;
constexpr Unit k_Accuracy = k_Nanometre, k_TrackWidth = 0.1 * k_Millimetre, k_Clearance = 0.2 * k_Millimetre;

// What is measured

Vector Towards(double degrees, Unit length) { return Vector(Azimuth(k_Degrees, degrees), length); }
PolygonWithHoles MakeDisc(Point center, Unit radius) {
    return PolygonWithHoles(Polygon(Circumference(center, radius)));
}
PolygonWithHoles MakeTrack(Point from, Point to, Unit width = k_TrackWidth) {
    return PolygonWithHoles(Polygon(Segment(from, to), width));
}
PolygonWithHoles MakePad(Point center) {
    return PolygonWithHoles(Polygon(Box(center, 0.8 * k_Millimetre, 0.4 * k_Millimetre), 0.1 * k_Millimetre));
}

// Discs at random places, so dense that each meets about `neighbours` others.
Polygons MakeDiscs(int64_t count, double neighbours) {
    // Two discs meet if their centres are less than 2 * k_Radius apart. The square below is just
    // so large that a circle of that radius holds about `neighbours` centres. For 1000 discs and 4
    // neighbours its side is 0.6 mm * sqrt(785), about 16.8 mm. Discs near its border meet fewer.
    constexpr double k_Radius = 0.3 * k_Millimetre;
    // The fixed seed gives the same discs in each run, so that times can be compared.
    std::mt19937 random(1);
    std::uniform_real_distribution<double> place(
        0, 2 * k_Radius * std::sqrt(double(count) * std::numbers::pi / neighbours));
    // The braces of Point{...} make sure that x is drawn before y. In a call with parentheses the
    // order would be open.
    Polygons discs;
    while (discs.size() < count) discs.Add(MakeDisc(Point{place(random), place(random)}, k_Radius));
    return discs;
}

// Makes a square sheet, so the count is rounded down to a square number: 900 gives 30 * 30, but
// 9000 gives 94 * 94 = 8836. The corners are whole numbers, so neighbours share their sides
// exactly.
Polygons MakeSquares(int64_t count) {
    const int size = int(std::sqrt(double(count)));
    Polygons squares;
    for (int x = 0; x < size; ++x)
        for (int y = 0; y < size; ++y) squares.Add(PolygonWithHoles(Polygon(Box(x, y, x + 1, y + 1), 0)));
    return squares;
}

// A ring of straight edges round a circle whose radius goes up and down. Its vertices lie on a nanometre grid.
Polygon MakeRing(Point center, double radius, int64_t edges, int waves = 0, double swing = 0) {
    std::vector<Point> vertices;
    for (int64_t i = 0; i < edges; ++i) {
        const double degrees = 360.0 * double(i) / double(edges);
        // `waves` is a whole number, so the wave ends where it began and the ring closes without a
        // step. The radius stays between radius - swing and radius + swing.
        const double wave = swing * Angle(k_Degrees, degrees * waves).GetSin();
        vertices.push_back((center + Towards(degrees, radius + wave)).SnapToGrid(k_Nanometre));
    }
    return Polygon(vertices);
}

// All tracks start at one point and are spread evenly over the full turn. With 250 of them,
// neighbours are 1.44 degrees apart, so they overlap for some way out from the centre.
Polygons MakeStar(int64_t count) {
    Polygons tracks;
    for (const Point center(0.3, 0.3); tracks.size() < count;)
        tracks.Add(MakeTrack(center, center + Towards(360.0 * tracks.size() / double(count), 20 * k_Millimetre)));
    return tracks;
}

// Parallel tracks at 45 degrees, 0.3 mm apart along an axis and so about 0.21 mm from centre line
// to centre line. At a width of 0.1 mm they don't touch, yet the box of each, 100 mm wide,
// overlaps those of some 333 tracks on either side. Boxes alone can't tell such tracks apart.
Polygons MakeSlantingTracks(int64_t count) {
    Polygons tracks;
    for (Point start; tracks.size() < count; start += Towards(0, 3 * k_TrackWidth))
        tracks.Add(MakeTrack(start, start + Vector(0.1, 0.1)));
    return tracks;
}

// Tracks whose round ends consist of facets, as they do in files of formats without arcs.
Polygons MakeFacetedTracks(int64_t count) {
    Polygons tracks;
    while (tracks.size() < count) {
        const Point start(k_Millimetre * tracks.size(), 0.3);
        // The heading turns by 7 degrees from track to track, so the facets don't all lie in the
        // same directions.
        const PolygonWithHoles track = MakeTrack(start, start + Towards(7 * tracks.size(), 2 * k_Millimetre));
        // A track has no holes, so the first list of points is its whole outline.
        tracks.Add(
            PolygonWithHoles(Polygon(track.GetApproximationPoints(Angle(k_Degrees, 2), false, INT_MAX).front())));
    }
    return tracks;
}

// A made-up layer of a board, in square fields. Each field holds a plane with some two thousand holes, half of them
// round a via, and tracks all over it, each from a pad to a via. Four edges in five belong to the planes.
struct Board {
    // Four fields make a row: field 5 has its centre at 1.5 * k_Field in both directions. All
    // fields draw from the same m_Random one after the other, so the order of the calls decides
    // what the board looks like.
    explicit Board(int64_t fields) {
        for (int i = 0; i < fields; ++i) {
            const Point center(k_Field * (i % 4 + 0.5), k_Field * (i / 4 + 0.5));
            AddPlane(center);
            for (int route = 0; route < 550; ++route) AddRoute(center);
        }
        // m_GrownTracks stays out: it holds the same routes as m_Tracks, only wider, and would
        // swallow them in a union.
        for (const Polygons* kind : {&m_Planes, &m_Tracks, &m_Pads})
            for (const PolygonWithHoles& shape : *kind) m_All.Add(shape);
    }

    // Puts holes on a grid of 61 * 61 places and keeps those well inside the ring. Centres may be
    // up to 65 mm from the middle, which leaves about pi * 26 * 26, or 2100, holes. With 32 edges
    // each they have some 68000 edges, against 6000 of the outline.
    void AddPlane(Point center) {
        constexpr double k_Radius = 0.45 * k_Field, k_Pitch = 2.5 * k_Millimetre;
        PolygonWithHoles plane(MakeRing(center, k_Radius, 6000, 60, k_Millimetre));
        for (int x = -30; x <= 30; ++x)
            for (int y = -30; y <= 30; ++y) {
                // Drawn in a statement of its own, because two calls of Pick in one expression
                // could run in either order.
                const int heading = Pick(0, 7);
                // Moves the hole off its grid place by at most 0.7 mm. Two neighbours thus stay at
                // least 2.5 - 1.4 = 1.1 mm apart, more than twice the largest hole radius of 0.5
                // mm, so holes don't overlap.
                const Vector off = Vector(x, y) * k_Pitch + Towards(45 * heading, 0.1 * k_Millimetre * Pick(0, 7));
                // The outline swings inwards by 1 mm and a hole reaches out by up to 0.5 mm. The
                // margin of 2.5 mm keeps about 1 mm of plane between them.
                if (off.GetLength() > k_Radius - k_Pitch) continue;
                plane.AddHole(MakeRing(center + off, 0.05 * k_Millimetre * Pick(7, 10), 32));
                // The radius of 0.2 mm is less than the smallest hole radius, 0.35 mm, so the via
                // doesn't touch the plane.
                if (Pick(0, 1)) m_Pads.Add(MakeDisc((center + off).SnapToGrid(k_Nanometre), 0.2 * k_Millimetre));
            }
        m_Planes.Add(plane);
    }

    // Lays a pad, six legs and a via. Each leg is stored twice, once as it is and once grown by
    // the clearance, and both must get the same ends.
    void AddRoute(Point center) {
        constexpr double k_Grid = 0.05 * k_Millimetre;
        // About 1410 grid steps, or 70.5 mm, from the centre, so a route starts inside its field
        // of 150 mm. Its legs may lead out of it.
        constexpr int k_Reach = int(0.47 * k_Field / k_Grid);
        // Braces again, so that the two draws happen from left to right and the board is the same
        // wherever it is built.
        Point at = center + Vector{k_Grid * Pick(-k_Reach, k_Reach), k_Grid * Pick(-k_Reach, k_Reach)};
        m_Pads.Add(MakePad(at));
        // The heading counts steps of 45 degrees. 2 * Pick(0, 1) - 1 is -1 or 1, so each leg turns
        // by 45 degrees to one side and none goes straight on or back.
        for (int leg = 0, heading = Pick(0, 7); leg < 6; ++leg, heading += 2 * Pick(0, 1) - 1) {
            // A leg is 4 to 50 grid steps long, 0.2 to 2.5 mm. The end of a diagonal leg falls
            // between grid points, hence the snap.
            const Point next = (at + Towards(45 * heading, k_Grid * Pick(4, 50))).SnapToGrid(k_Grid);
            m_Tracks.Add(MakeTrack(at, next));
            // 0.1 + 2 * 0.2 = 0.5 mm wide. Taking this from a plane leaves the clearance on both
            // sides of the track.
            m_GrownTracks.Add(MakeTrack(at, next, k_TrackWidth + 2 * k_Clearance));
            at = next;
        }
        m_Pads.Add(MakeDisc(at, 0.2 * k_Millimetre));
    }

    // Both ends are included: Pick(7, 10) gives 7, 8, 9 or 10. `high` must not be less than `low`;
    // at low - 1 the divisor would be 0.
    int Pick(int low, int high) { return low + int(m_Random() % unsigned(high - low + 1)); }

    static constexpr double k_Field = 0.15;
    std::mt19937 m_Random{1};
    Polygons m_Planes, m_Tracks, m_GrownTracks, m_Pads, m_All;
};

// Planes as they come from files. Rounding to a grid leaves an edge of a few nanometres here and there, which can make
// offsets slow. Here one edge in nine is that short.
Polygons AddShortEdges(const Polygons& planes) {
    Polygons result;
    for (const PolygonWithHoles& plane : planes) {
        const auto edited = plane.MapChains([](const PolyArc& chain) {
            std::vector<Point> vertices;
            for (const Point& p : chain.GetVertices()) {
                vertices.push_back(p);
                // The size counts the added points, too. Points are added at sizes 2, 11, 20 and
                // so on, after 8 old vertices each time, so a hole of 32 vertices gets 4 more and
                // has 36.
                if (vertices.size() % 9 == 2)
                    vertices.push_back((p + Vector(2 * k_Nanometre, 0)).SnapToGrid(k_Nanometre));
            }
            return SuccessValue_T<PolyArc>{true, PolyArc(k_Closed, vertices)};
        });
        result.Add(edited.m_Value);
    }
    return result;
}

// A boolean of two operands, or an offset of the first.
struct Work {
    // An empty m_Second means that the members of m_First are united with each other.
    Polygons m_First, m_Second = {};
    BooleanOperation m_Operation = k_Unite;
    Unit m_Offset = 0;

    // The offset goes first: if it isn't zero, the second operand and the operation are ignored.
    // Then an empty second operand leads to UniteMembers, whatever the operation is.
    Polygons Run() const {
        if (m_Offset != k_NullUnit) {
            Polygons all;
            // Each member is offset by itself, and the results are put side by side without being
            // united. The sign picks the call: -0.2 mm becomes GetShrunk with 0.2 mm.
            for (const PolygonWithHoles& member : m_First)
                all.Append(m_Offset > k_NullUnit ? member.GetExpanded(m_Offset, k_Accuracy, k_RoundJoint, 0)
                                                 : member.GetShrunk(-m_Offset, k_Accuracy, k_RoundJoint, 0));
            return all;
        }
        if (m_Second.empty()) return Polygons::UniteMembers(m_First, k_Accuracy);
        return m_Operation == k_Unite       ? m_First.Unite(m_Second, k_Accuracy)
               : m_Operation == k_Intersect ? m_First.Intersect(m_Second, k_Accuracy)
                                            : m_First.Subtract(m_Second, k_Accuracy);
    }
};

Work DiscsMeetingFour(int64_t count) { return {MakeDiscs(count, 4)}; }
Work DiscsMeetingEight(int64_t count) { return {MakeDiscs(count, 8)}; }
Work AbuttingSquares(int64_t count) { return {MakeSquares(count)}; }
// The two waves, 100 and 70 to a turn, cross about 200 times however many edges the rings have. So
// the edges grow and the number of crossings doesn't.
Work TwoOutlines(int64_t edges) {
    return {Polygons(MakeRing({}, 0.1, edges, 100, 1e-3)), Polygons(MakeRing({}, 0.1, edges, 70, 1e-3)), k_Intersect};
}
Work TracksFromOnePoint(int64_t count) { return {MakeStar(count)}; }
Work SlantingTracks(int64_t count) { return {MakeSlantingTracks(count)}; }
Work BoardUnited(int64_t fields) { return {Board(fields).m_All}; }
Work PlanesLessTracks(int64_t fields) {
    const Board board(fields);
    // The grown tracks, not m_Tracks, so that the result keeps the clearance.
    return {board.m_Planes, board.m_GrownTracks, k_Subtract};
}
Work PlanesGrown(int64_t fields) { return {.m_First = AddShortEdges(Board(fields).m_Planes), .m_Offset = k_Clearance}; }
Work PlanesShrunk(int64_t fields) {
    return {.m_First = AddShortEdges(Board(fields).m_Planes), .m_Offset = -k_Clearance};
}
// The planes without the short edges. Short edges should at most double the time.
Work SmoothPlanesGrown(int64_t fields) { return {.m_First = Board(fields).m_Planes, .m_Offset = k_Clearance}; }
Work SmoothPlanesShrunk(int64_t fields) { return {.m_First = Board(fields).m_Planes, .m_Offset = -k_Clearance}; }
// Only a hairline of each track is left, and all facets of an end move to its centre.
Work FacetedTracksShrunk(int64_t count) {
    // Half the width would be 0.5. This leaves 0.0001 of the width of 0.1 mm, a strip of 10 nm,
    // which is ten times k_Accuracy.
    return {.m_First = MakeFacetedTracks(count), .m_Offset = k_TrackWidth * -0.49995};
}
// The size is ignored here and in the cases below. The parameter is there because Measure and
// Compare take functions of this form. The two tracks share one end point.
Work TwoTracks(int64_t) {
    return {Polygons(MakeTrack({0.3, 0.3}, {0.302, 0.3})), Polygons(MakeTrack({0.302, 0.3}, {0.303, 0.301}))};
}
Work TwoCrossingTracks(int64_t) {
    return {Polygons(MakeTrack({0.3, 0.3}, {0.302, 0.3})), Polygons(MakeTrack({0.301, 0.299}, {0.3015, 0.301})),
            k_Intersect};
}
Work TrackLessTrack(int64_t) {
    return {Polygons(MakeTrack({0.3, 0.3}, {0.302, 0.3})), Polygons(MakeTrack({0.302, 0.3}, {0.302, 0.301})),
            k_Subtract};
}
// The track starts at the centre of the pad, so it cuts into the pad from within.
Work PadLessTrack(int64_t) {
    return {Polygons(MakePad({0.3, 0.3})), Polygons(MakeTrack({0.3, 0.3}, {0.301, 0.301})), k_Subtract};
}
Work TwoPads(int64_t) { return {Polygons(MakePad({0.3, 0.3})), Polygons(MakePad({0.3005, 0.3002})), k_Intersect}; }

// Growth

void Measure(benchmark::State& state, Work (*make)(int64_t)) {
    // The shapes are made once, before the loop, so that only Run is timed.
    const Work work = make(state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(work.Run());
    // The fit uses the size that was asked for, such as the number of fields. The edges are shown
    // beside it, because they tell how large the work really is.
    state.SetComplexityN(state.range(0));
    state.counters["edges"] = work.m_First.GetNumVertices() + work.m_Second.GetNumVertices();
}

// Registers one benchmark with the sizes least, least * factor and so on up to `most`, which is
// included if it is hit. `least` must be above 0 and `factor` above 1, or the loop doesn't end.
void Grow(const char* name, Work (*make)(int64_t), int64_t least, int64_t most, int factor,
          benchmark::BigO growth = benchmark::oNLogN) {
    benchmark::internal::Benchmark* const b = benchmark::RegisterBenchmark(name, Measure, make);
    for (int64_t size = least; size <= most; size *= factor) b->Arg(size);
    b->Unit(benchmark::kMillisecond)->Complexity(growth);
}

// The cases are registered while this constant is initialised, at the start of the program, so no
// call is needed. The value itself tells nothing.
const bool k_Growth = [] {
    Grow("DiscsMeetingFour", DiscsMeetingFour, 1000, 100000, 10);
    Grow("DiscsMeetingEight", DiscsMeetingEight, 1000, 100000, 10);
    Grow("AbuttingSquares", AbuttingSquares, 900, 90000, 10);
    Grow("TwoOutlines", TwoOutlines, 1000, 100000, 10);
    // The number of crossings grows with the square of the number of tracks.
    Grow("TracksFromOnePoint", TracksFromOnePoint, 250, 1000, 2, benchmark::oNSquared);
    Grow("SlantingTracks", SlantingTracks, 2000, 8000, 2);
    Grow("BoardUnited", BoardUnited, 1, 16, 4);
    Grow("PlanesLessTracks", PlanesLessTracks, 1, 16, 4);
    Grow("PlanesGrown", PlanesGrown, 1, 16, 4);
    Grow("PlanesShrunk", PlanesShrunk, 1, 16, 4);
    Grow("SmoothPlanesGrown", SmoothPlanesGrown, 1, 16, 4);
    Grow("SmoothPlanesShrunk", SmoothPlanesShrunk, 1, 16, 4);
    // The tracks are offset one by one and have the same form, so the cost should grow in step
    // with their number.
    Grow("FacetedTracksShrunk", FacetedTracksShrunk, 100, 10000, 10, benchmark::oN);
    // These have one size each, so no growth is fitted.
    benchmark::RegisterBenchmark("TwoTracks", Measure, TwoTracks)->Arg(1);
    benchmark::RegisterBenchmark("TwoCrossingTracks", Measure, TwoCrossingTracks)->Arg(1);
    benchmark::RegisterBenchmark("TrackLessTrack", Measure, TrackLessTrack)->Arg(1);
    benchmark::RegisterBenchmark("PadLessTrack", Measure, PadLessTrack)->Arg(1);
    benchmark::RegisterBenchmark("TwoPads", Measure, TwoPads)->Arg(1);
    return true;
}();

// Side by side

#ifdef PONTIS_WITH_CLIPPER

constexpr double k_ChordError = 1e-6;

// Clipper works on whole numbers. One unit is a nanometre here, and chords may be off the curve by
// 1000 units.
ClipperLib::Paths GetChords(const Polygons& polygons) {
    ClipperLib::Paths paths;
    // The reference is good only until the next path is added, since `paths` may then move its
    // elements. Below it is used at once.
    const auto add = [&](const Polygon& loop) -> ClipperLib::Path& {
        ClipperLib::Path& path = paths.emplace_back();
        for (const Point& p : loop.GetPolyArc().GetApproximationPointsByError(k_ChordError, /*closed=*/false, INT_MAX))
            path.emplace_back(std::llround(p.m_X / k_Nanometre), std::llround(p.m_Y / k_Nanometre));
        return path;
    };
    for (const PolygonWithHoles& member : polygons) {
        add(member.GetPolygon());
        // A hole has to run against its outline. With the positive fill rule the winding inside it
        // is then 1 - 1 = 0, which counts as outside.
        for (const Polygon& hole : member.GetHoles()) ClipperLib::ReversePath(add(hole));
    }
    return paths;
}

// Clipper in its fastest form, which doesn't tell to which outline a hole belongs. The time to make the chords isn't
// counted.
ClipperLib::Paths RunClipper(const Work& work, const ClipperLib::Paths& first, const ClipperLib::Paths& second) {
    using namespace ClipperLib;
    Paths result;
    if (work.m_Offset != k_NullUnit) {
        // The second argument is the arc tolerance in units, 1000, the same error as that of the
        // chords. The first, the mitre limit, has no effect on round joints.
        ClipperOffset offset(2, k_ChordError / k_Nanometre);
        offset.AddPaths(first, jtRound, etClosedPolygon);
        offset.Execute(result, work.m_Offset.ToDouble() / k_Nanometre);
    } else {
        // Indexed by BooleanOperation, so the order must follow the values of that enumeration and
        // not those of ClipType.
        constexpr ClipType k_Types[] = {ctUnion, ctIntersection, ctXor, ctDifference};
        Clipper clipper;
        clipper.AddPaths(first, ptSubject, true);
        // If the second operand is empty, only the subjects are left and their union is the
        // counterpart of UniteMembers.
        clipper.AddPaths(second, ptClip, true);
        clipper.Execute(k_Types[work.m_Operation], result, pftPositive, pftPositive);
    }
    return result;
}

// Returns the processor time that one run takes on average.
template <class F>
double GetSeconds(int64_t times, F run) {
    // std::clock is too coarse for a single short run, which is why the caller has small cases
    // repeated.
    const std::clock_t start = std::clock();
    for (int64_t i = 0; i < times; ++i) run();
    return double(std::clock() - start) / CLOCKS_PER_SEC / double(times);
}

// Runs both on the same work in turn within each round, so that a change in the speed of the
// machine hits both. The last results are kept for the check of the areas.
void Compare(benchmark::State& state, Work (*make)(int64_t), int64_t times) {
    const Work work = make(state.range(0));
    const ClipperLib::Paths first = GetChords(work.m_First), second = GetChords(work.m_Second);
    Polygons ours;
    ClipperLib::Paths theirs;
    double ourSeconds = 0, theirSeconds = 0;
    for (auto _ : state) {
        ourSeconds += GetSeconds(times, [&] { ours = work.Run(); });
        theirSeconds += GetSeconds(times, [&] { theirs = RunClipper(work, first, second); });
    }
    state.counters["ours_s"] = ourSeconds / double(state.iterations());
    state.counters["clipper_s"] = theirSeconds / double(state.iterations());
    // Above 1 if Clipper takes longer. Both sums cover the same number of runs, so they needn't be
    // averaged first.
    state.counters["times_faster"] = theirSeconds / ourSeconds;

    // The areas may differ only because chords replace curves.
    double area = 0, curved = 0;
    // Area is signed and holes count as negative, so the sum is the area without the holes.
    for (const ClipperLib::Path& path : theirs) area += ClipperLib::Area(path) * k_Nanometre * k_Nanometre;
    // The allowed difference is length times chord error. Curves count in full and straight edges
    // with a hundredth, for rounding: 100 mm of arc allows 1e-7 square metres, 100 mm of straight
    // edge 1e-9.
    for (const Arc& edge : ours.GetEdges()) curved += edge.GetLength().ToDouble() * (edge.IsSegment(0) ? 0.01 : 1);
    state.counters["area_ratio"] = area / ours.GetArea().ToDouble();
    if (std::abs(area - ours.GetArea().ToDouble()) > curved * k_ChordError) state.SkipWithError("the areas differ");
}

const bool k_SideBySide = [] {
    // `times` is the number of runs within a round and `rounds` the fixed number of rounds:
    // TwoTracks runs 10 * 2000 times on either side.
    const auto add = [](const std::string& name, Work (*make)(int64_t), int64_t size, int64_t times, int rounds) {
        benchmark::RegisterBenchmark(("BesideClipper/" + name).c_str(), Compare, make, times)
            ->Arg(size)
            ->Iterations(rounds)
            ->Unit(benchmark::kSecond);
    };
    add("BoardUnited", BoardUnited, 4, 1, 3);
    add("PlanesLessTracks", PlanesLessTracks, 4, 1, 3);
    add("PlanesGrown", PlanesGrown, 4, 1, 3);
    add("PlanesShrunk", PlanesShrunk, 4, 1, 3);
    add("FacetedTracksShrunk", FacetedTracksShrunk, 20, 1, 3);
    add("TwoTracks", TwoTracks, 1, 2000, 10);
    add("TwoCrossingTracks", TwoCrossingTracks, 1, 2000, 10);
    add("TrackLessTrack", TrackLessTrack, 1, 2000, 10);
    add("PadLessTrack", PadLessTrack, 1, 2000, 10);
    add("TwoPads", TwoPads, 1, 2000, 10);
    add("DiscsMeetingFour", DiscsMeetingFour, 100000, 1, 1);
    return true;
}();

#endif

}  // namespace
