#pragma once

#include <compare>
#include <vector>

#include "math/geometry/Shape.h"
#include "plinth/Text.h"

namespace geom {

// The edge of every outline: straight (height 0), curved, or a full circle (start equals end, height not 0).
// A height below 0 turns counter-clockwise and bulges to the right of the chord; above 0 clockwise and to the left.
// For a full circle |height| is the diameter, and the centre azimuth leads from the start to the centre. Other arcs
// don't use that azimuth.
// A straight arc whose ends are equal is a point. Without an accuracy, ends and heights are compared exactly.
class Arc : public Relations<Arc> {
public:
    Arc() = default;
    Arc(Point start, Point end, Unit height = 0, Azimuth centerAzimuth = {})
        : m_Start(start), m_End(end), m_Height(height), m_CenterAzimuth(centerAzimuth) {}
    auto operator<=>(const Arc&) const = default;

    Point GetStart() const { return m_Start; }
    Point GetEnd() const { return m_End; }
    Unit GetHeight() const { return m_Height; }  // signed, from the middle of the chord to the middle of the arc
    Azimuth GetCenterAzimuth() const { return m_CenterAzimuth; }
    Segment GetStartEndSegment() const;  // the chord

    // The circle. A point is a circle of radius 0; other straight arcs have no circle.
    Unit GetRadius() const;
    Circumference GetCircumference() const;
    Point GetCenter() const;

    Unit GetLength() const;
    Angle GetSweepAngle() const;  // positive counter-clockwise; a full circle sweeps 360 degrees
    Area GetSectorArea() const;   // signed like the sweep; k_InfiniteArea for straight arcs that are no points
    Area GetSliceArea() const;    // between arc and chord, signed like the sweep; accurate for flat arcs, too
    // The reversed arc has the same midpoint, bit for bit.
    Point GetMidPoint() const;
    Box GetBBox() const;
    Box GetQuickBBox() const;  // cheap but larger: the box of the ends, grown by the height
    Unit GetEpsilon() const;   // the tolerance that the size of its coordinates asks for

    // For arcs that turn; the azimuths lead from the centre to the ends.
    void GetCircleAndEndAzimuths(Circumference& circle, Azimuth& start, Azimuth& end) const;

    // The start and end azimuths lead from the centre to the ends; straight arcs have none. The tangents point the way
    // that the arc runs at its ends. They are as long as the radius, or as the chord of a straight arc.
    Azimuth GetStartAzimuth() const;
    Azimuth GetEndAzimuth() const;
    Azimuth GetStartTangentAzimuth() const;
    Azimuth GetEndTangentAzimuth() const;
    Vector GetStartTangent() const;
    Vector GetEndTangent() const;

    // Where along the arc a point or a direction from the centre lies: 0 at the start, 1 at the end, and above 1 on the
    // rest of the circle.
    double GetRelativeAngle(const Point& p, Unit accuracy) const;
    double GetRelativeAngle(Azimuth fromCenter) const;
    // The same for points that should lie on the arc. A point a little before the start gives a little less than 0.
    double GetPosition(const Point& p) const;
    bool IsBefore(const Point& p, const Point& q) const { return GetPosition(p) < GetPosition(q); }

    // What kind of arc it is. The optional targets are written only when the result is true.
    CwCcw GetCwCcw() const { return m_Height < 0 ? k_CCW : m_Height > 0 ? k_CW : k_NoTurn; }
    bool IsCCW() const;  // for arcs that turn
    bool IsBig() const;  // sweeps more than half a circle
    // Whether it sweeps more than 300 degrees, but is no full circle. A small error in the ends of such an arc moves
    // its circle far.
    bool HasShortChord() const;
    bool IsFullCircle(Circumference* circle = nullptr) const;
    bool IsCircumference(Circumference* circle = nullptr) const;  // a full circle or a point
    bool IsHalfCircle(Unit accuracy, Circumference* circle = nullptr) const;
    bool IsSegment(Unit accuracy, Segment* chord = nullptr) const;
    bool IsPoint(Unit accuracy, Point* point = nullptr) const;
    bool IsEndPoint(const Point& p, Unit accuracy) const;  // whether an end is at most this far away
    // Compares the directions from the starts of full circles to their centres exactly. So a via that was turned forth
    // and back may differ.
    bool IsEqualTo(const Arc& other, Unit accuracy) const;
    bool IsSameDirectionAs(const Arc& other) const;  // by the way they turn, or by their chords if one is straight

    // Whether the ray from the centre through the point meets the arc. For a straight arc, whether the foot of the
    // point lies on the arc.
    bool IsProjectionInside(const Point& p, Unit accuracy) const;
    bool IsAzimuthInside(Azimuth fromCenter) const;

    // What this arc adds, as an edge of a closed chain, to the chain's winding number round `p`. `p` may lie anywhere,
    // even level with a vertex.
    int GetWinding(Point p) const;
    // How many quarter turns counter-clockwise the way from start to end makes round a point. Without success when the
    // point lies within the accuracy of the arc, or level with or straight above or below one of its ends.
    SuccessValue_T<int> GetQuadrants(const Point& p, Unit accuracy) const;

    // The same points travelled the other way.
    Arc GetReversed() const;
    // This arc moved, turned, scaled, mirrored or transformed.
    Arc GetImage(const Motion& motion) const;
    // This arc with other ends. The height stays, so a straight arc stays straight. A full circle keeps its size and
    // moves as a whole to the end that changed. When the ends of any other arc fall together, an arc that is higher
    // than its chord is long becomes a full circle of the same radius, and a lower one a point.
    Arc GetWithEnds(Point start, Point end) const;
    // The piece from one point of the arc on to another; its ends are exactly these points. The same point twice gives
    // the whole turn of a full circle, and just that point on other arcs.
    Arc GetPiece(const Point& from, const Point& to) const;
    Point GetPointAtRelativeAngle(double place) const;  // 0 at the start, 1 at the end
    // The piece between two relative angles, or between the points of the arc that are nearest to `from` and `to`. It
    // runs backwards when its start comes after its end on this arc.
    Arc GetSubArc(double from, double to) const;
    Arc GetSubArc(const Point& from, const Point& to) const;
    // This arc in pieces that meet exactly at the given points. `Split` uses every point that lies between the ends as
    // seen from the centre, however far away it is. `SplitNearPoints` uses only those within the accuracy of the arc.
    // It also makes flat pieces straight, lets a full circle start at one of the points, and cuts pieces over 300
    // degrees in two.
    std::vector<Arc> Split(const std::vector<Point>& points) const;
    std::vector<Arc> SplitNearPoints(const std::vector<Point>& points, Unit accuracy) const;
    // Like `SplitNearPoints`, but a full circle keeps its start. Without success when nothing is cut.
    SuccessValue_T<std::vector<Arc>> SplitAtPointSet(const PointTree& points, Unit accuracy) const;
    // The ends snap like those of a `Segment`; the arc follows them as in `GetWithEnds`.
    Arc SnapVerticesToPoint(const Point& p, Unit accuracy, bool* moved = nullptr) const;
    Arc SnapVerticesToPoints(const std::vector<Point>& points, Unit accuracy, bool* moved = nullptr) const;
    SuccessValue_T<Arc> SnapVerticesToPoints(const PointTree& points, Unit accuracy) const;
    SuccessValue_T<Arc> SnapVerticesToArcs(const EdgeTree& arcs, Unit accuracy) const;
    // The first arc that equals this one within the accuracy, reversed if it runs the other way. `SnapEdgeToArcs` takes
    // only an arc with exactly the same start and end.
    SuccessValue_T<Arc> SnapToArcs(const EdgeTree& arcs, Unit accuracy) const;
    SuccessValue_T<Arc> SnapEdgeToArcs(const EdgeTree& arcs, Unit accuracy) const;
    // The arc between exactly the same ends whose height is nearest to the height of this arc. If none is within the
    // accuracy, it is this arc.
    Arc SnapHeightToArcs(const std::vector<Arc>& arcs, Unit accuracy, bool* changed = nullptr) const;
    // One arc in place of this one and `next`, which must start within `jointAccuracy` of this one's end. The new arc
    // must pass their joint within the accuracy and run along both. It is never a full circle.
    SuccessValue_T<Arc> JoinWith(const Arc& next, Unit accuracy, Unit jointAccuracy) const;
    // x and y exchanged.
    Arc SwapXY() const;
    // From the end along the rest of the circle back to the start; a full circle leaves a point.
    Arc GetComplement() const;
    // The arc of another circle between the points that are nearest to the ends, in the same direction.
    Arc ProjectOnCircumference(const Circumference& to) const;
    // An arc between this one (rate 0) and the other (rate 1), member by member.
    Arc Interpolate(const Arc& other, double rate) const;
    // Moves the ends, the height and the start of a full circle to multiples of `grid`.
    Arc SnapToGrid(Unit grid) const;
    // Scaled about `center` by two factors. Unless they are equally large, a curved arc becomes straight edges within
    // the accuracy of its ellipse; an accuracy of 0 stands for 1.5 percent of the smaller semi-axis. A whole turn gives
    // a closed chain.
    PolyArc Scale(const Point& center, double x_scale, double y_scale, Unit accuracy) const;
    // Arcs about the same centre and between the same directions, with a larger or smaller radius.
    Arc Expand(Unit distance) const;
    Arc Shrink(Unit distance) const;
    // The parallel arc at `distance` to the right of this one, seen in its direction; to the left when negative. Points
    // have no parallel arc, and neither have arcs whose radius would shrink to nothing.
    SuccessValue_T<Arc> GetOffset(Unit distance, Unit accuracy) const;

    // These append points on the arc to `points`, beginning with its start. The steps are at most `maxStep`, the chords
    // stay within `error` of the arc, the number of points is given, or the settings decide. The last function returns
    // how many points it appended. The end of the arc is left out unless `lastPointToo`, since it begins the next edge.
    // More than `maxCount` points throw k_BudgetExceeded and append nothing.
    void GetApproximationPoints(Angle maxStep, bool lastPointToo, int maxCount, std::vector<Point>& points) const;
    void GetApproximationPointsByError(Unit error, bool lastPointToo, int maxCount, std::vector<Point>& points) const;
    void GetApproximationPointsByCount(int count, bool lastPointToo, std::vector<Point>& points) const;
    int GetApproximationPoints(bool lastPointToo, const CurveApproximation& settings, std::vector<Point>& points) const;
    // The chords between such points. More than `maxCount` chords throw k_BudgetExceeded.
    std::vector<Segment> GetApproximationSegmentsByError(Unit error, int maxCount) const;

    using Relations::GetDistance;
    // Called very often, so it has code of its own.
    Unit GetDistance(const Point& p, Unit bound = k_InfiniteUnit) const;
    using Relations::IntersectsWith;
    bool IntersectsWith(const Point& p, Unit accuracy) const;
    Point GetNearestPoint(const Point& p) const;  // `p` itself when it lies on the arc
    // Whether any point, or arc, of a tree meets this arc.
    bool IntersectsWithPoints(const PointTree& points, Unit accuracy) const;
    bool IntersectsWithArcs(const EdgeTree& arcs, Unit accuracy) const;

    // The given point, or the start and end of the other shape, but only where they are also ends of this arc.
    SuccessValue_T<Point> GetEndPointIntersection(const Point& p, Unit accuracy) const;
    Crossings GetEndPointCrossings(const Arc& a, Unit accuracy) const;
    Crossings GetEndPointCrossings(const Segment& s, Unit accuracy) const;
    // Whether this arc and the next one, which starts at its end, surely meet only at that joint, because they lie in
    // different directions from there. Always false for full circles, and when the next one folds back along this arc.
    bool MeetsOnlyAtJoint(const Arc& next) const;
    bool MeetsOnlyAtJoint(const Segment& next) const;

    // Where another shape meets this arc within the accuracy: points, and pieces where the two run side by side. All of
    // these lie halfway between the two shapes. For a disc or triangle, the result is the first two pieces inside it.
    ArcIntersections GetIntersectionsWith(const Arc& a, Unit accuracy) const;
    ArcIntersections GetIntersectionsWith(const Circumference& c, Unit accuracy) const;
    ArcIntersections GetIntersectionsWith(const Circle& c, Unit accuracy) const;
    ArcIntersections GetIntersectionsWith(const Triangle& t, Unit accuracy) const;
    SegmentIntersections GetIntersectionsWith(const Segment& s, Unit accuracy) const;
    SegmentIntersections GetIntersectionsWith(const Line& l, Unit accuracy) const;
    SuccessValue_T<Point> GetIntersectionsWith(const Point& p, Unit accuracy) const;
    // The results for each arc in turn.
    std::vector<Arc> GetIntersectionsWithArcs(const std::vector<Arc>& arcs, Unit accuracy) const;

    // Stored as the items "start" and, where they matter, "end", "height" and "center_azimuth". Reading returns
    // k_ItemRead, or k_ItemBad and leaves the arc as it was. Everything comes back exactly except the centre azimuth of
    // a full circle. It is stored in degrees, and the conversion changes the last digit for one circle in seven.
    // `IsEqualTo` then finds a difference. To find out whether a circle has changed, compare the results of
    // `GetCircumference` within an accuracy.
    io::ReadError ReadFromBlock(const io::CBlock& block);
    bool WriteToBlock(io::CBlock& block) const;
    // Prints while geometry debugging is on.
    void DebugPrint(const AString& title) const;

private:
    // The arc about the same centre and between the same directions, with a radius larger by `growth`.
    Arc GetConcentric(Unit growth) const;
    // The centre of a flat arc is so far away that its coordinates are inaccurate. These functions do without them.
    // `GetOppositeHeight` is the height of the rest of the circle, with the sign of this arc's height; not for full
    // circles.
    Unit GetOppositeHeight() const;
    Vector GetCenterFromChord() const;  // from the chord's middle; the same, bit for bit, for the reversed arc
    Vector GetCenterFromStart() const;
    bool IsInsideCircle(Point p) const;     // strictly
    bool IsInSector(const Point& p) const;  // seen from the centre, ends included; not for full circles

    Point m_Start, m_End;
    Unit m_Height;
    Azimuth m_CenterAzimuth;
};

// The arc over a chord about a centre, which need not be equally far from both ends.
Arc MakeArc_G(const Segment& chord, CwCcw direction, const Point& center);
// There are two arcs of that radius and direction; `big` picks the one of more than half a circle.
Arc MakeArcFromRadius_G(const Segment& chord, Unit radius, CwCcw direction, bool big);
// Straight when the points are collinear.
Arc MakeArcThroughPoints_G(const Point& start, const Point& middle, const Point& end);
// The arc that leaves the start of its chord in the given direction.
Arc MakeArcFromTangent_G(const Segment& chord, Azimuth startDirection);
// The arc between two directions from the centre.
Arc MakeArcOnCircumference_G(const Circumference& circle, Azimuth start, Azimuth end, CwCcw direction);
Arc MakeFullCircleArc_G(const Circumference& circle, Azimuth start, CwCcw direction);
// The signed height of the piece of a circle from `start` to `end`, accurate for flat pieces and near half a circle.
Unit GetPieceHeight_G(const Point& start, const Point& end, CwCcw direction, const Point& center, Unit radius);
// The sweep of an arc whose height is `height` times the radius, 0 to 1.
Angle GetSagittaAngle_G(double height);

// The arc's items are stored in a sub-block of the given name; reading returns k_ItemMissing when there is none.
io::ReadError ReadArcItem_G(Arc& arc, const io::CBlock& block, std::wstring_view name);
bool WriteArcItem_G(const Arc& arc, io::CBlock& block, std::wstring_view name);

// The area inside a closed loop of two or three arcs; positive when it runs counter-clockwise.
Area GetTwoArcRegionArea_G(const Arc& a1, const Arc& a2);
Area GetThreeArcRegionArea_G(const Arc& a1, const Arc& a2, const Arc& a3);

}  // namespace geom

#include "math/geometry/Results.h"  // what its operations return
