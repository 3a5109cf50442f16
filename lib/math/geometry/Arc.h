#pragma once

#include <compare>
#include <vector>

#include "math/geometry/Shape.h"
#include "plinth/Text.h"

namespace geom {

// The edge of every outline: straight (height 0), curved, or a full circle (start equals end, height not 0).
// A height below 0 turns counter-clockwise and bulges to the right of the chord; above 0 clockwise and to the left.
// |height| of a full circle is its diameter, and only then does the centre azimuth, from the start, mean anything.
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

    // The circle. A point is a circle of radius 0; another straight arc has none.
    Unit GetRadius() const;
    Circumference GetCircumference() const;
    Point GetCenter() const;

    Unit GetLength() const;
    Angle GetSweepAngle() const;  // positive counter-clockwise; a full circle sweeps 360 degrees
    Area GetSectorArea() const;   // signed like the sweep; k_InfiniteArea for straight arcs that are no points
    Area GetSliceArea() const;    // between arc and chord, signed like the sweep; accurate for flat arcs, too
    Point GetMidPoint() const;    // the same point, bit for bit, in both directions
    Box GetBBox() const;
    Box GetQuickBBox() const;  // cheap, and larger: the ends grown by the height
    Unit GetEpsilon() const;   // the tolerance that the size of its coordinates asks for

    // Of arcs that turn; the azimuths lead from the centre to the ends.
    void GetCircleAndEndAzimuths(Circumference& circle, Azimuth& start, Azimuth& end) const;

    // Directions from the centre to the ends, and of travel at the ends; the tangents are as long as the radius, or the
    // chord of a straight arc. Straight arcs have no azimuths of the first kind.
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
    // The same for points that should lie on the arc: one a little before its start is a little below 0.
    double GetPosition(const Point& p) const;
    bool IsBefore(const Point& p, const Point& q) const { return GetPosition(p) < GetPosition(q); }

    // What it is. The optional targets are written only when the answer is yes.
    CwCcw GetCwCcw() const { return m_Height < 0 ? k_CCW : m_Height > 0 ? k_CW : k_NoTurn; }
    bool IsCCW() const;  // for arcs that turn
    bool IsBig() const;  // sweeps more than half a circle
    // Sweeps more than 300 degrees, but no full circle: its circle is vague when its ends may be a little off.
    bool HasShortChord() const;
    bool IsFullCircle(Circumference* circle = nullptr) const;
    bool IsCircumference(Circumference* circle = nullptr) const;  // a full circle or a point
    bool IsHalfCircle(Unit accuracy, Circumference* circle = nullptr) const;
    bool IsSegment(Unit accuracy, Segment* chord = nullptr) const;
    bool IsPoint(Unit accuracy, Point* point = nullptr) const;
    bool IsEndPoint(const Point& p, Unit accuracy) const;  // by distance
    bool IsEqualTo(const Arc& other, Unit accuracy) const;
    bool IsSameDirectionAs(const Arc& other) const;  // both turn the same way; with a straight one, by their chords

    // Whether the way from the centre through the point meets the arc; of a straight arc, whether its foot lies on it.
    bool IsProjectionInside(const Point& p, Unit accuracy) const;
    bool IsAzimuthInside(Azimuth fromCenter) const;

    // What a closed chain winds round `p` is the sum of this over its edges; no point needs a second try.
    int GetWinding(Point p) const;
    // How many quarter turns counter-clockwise the way from start to end makes round a point. Without success when the
    // point lies within the accuracy of the arc, or level with or straight above or below one of its ends.
    SuccessValue_T<int> GetQuadrants(const Point& p, Unit accuracy) const;

    // The same points travelled the other way.
    Arc GetReversed() const;
    // This arc moved, turned, scaled, mirrored or transformed.
    Arc GetImage(const Motion& motion) const;
    // The one way to replace an end: the height stays, so a straight arc stays straight. A full circle keeps its size
    // and moves as a whole to the end that changed. When the ends of another arc fall together, one that is higher than
    // its chord is long closes to a full circle of its radius, a lower one becomes a point.
    Arc GetWithEnds(Point start, Point end) const;
    // From one point of the arc on to another, which become its ends exactly as given. The same point twice stands for
    // the whole turn of a full circle, and for itself on other arcs.
    Arc GetPiece(const Point& from, const Point& to) const;
    Point GetPointAtRelativeAngle(double place) const;  // 0 at the start, 1 at the end
    // The piece between two such places, or between the points that are nearest to two given ones; backwards when the
    // first lies behind the second.
    Arc GetSubArc(double from, double to) const;
    Arc GetSubArc(const Point& from, const Point& to) const;
    // The pieces from start to end by way of the points that lie between the ends, seen from the centre, however far
    // away they are, or only of those on the arc within the accuracy, which makes flat pieces straight. They end
    // exactly there. A full circle then starts at one of those points, and pieces over 300 degrees are cut in two.
    std::vector<Arc> Split(const std::vector<Point>& points) const;
    std::vector<Arc> SplitNearPoints(const std::vector<Point>& points, Unit accuracy) const;
    // The same, if that changes it; here a full circle keeps its start.
    SuccessValue_T<std::vector<Arc>> SplitAtPointSet(const PointTree& points, Unit accuracy) const;
    // The arc over its chord snapped as `Segment` does it, with the height that `GetWithEnds` leaves it.
    Arc SnapVerticesToPoint(const Point& p, Unit accuracy, bool* moved = nullptr) const;
    Arc SnapVerticesToPoints(const std::vector<Point>& points, Unit accuracy, bool* moved = nullptr) const;
    SuccessValue_T<Arc> SnapVerticesToPoints(const PointTree& points, Unit accuracy) const;
    SuccessValue_T<Arc> SnapVerticesToArcs(const EdgeTree& arcs, Unit accuracy) const;
    // The first arc that equals this one within the accuracy, whichever way it runs, in this one's direction; or only
    // one that runs between exactly the same ends the same way.
    SuccessValue_T<Arc> SnapToArcs(const EdgeTree& arcs, Unit accuracy) const;
    SuccessValue_T<Arc> SnapEdgeToArcs(const EdgeTree& arcs, Unit accuracy) const;
    // Of the arcs between exactly the same ends the nearest, when its height differs by no more than the accuracy.
    Arc SnapHeightToArcs(const std::vector<Arc>& arcs, Unit accuracy, bool* changed = nullptr) const;
    // One arc for this one and the next, which starts within `jointAccuracy` of its end, if it stays within the
    // accuracy of their joint and runs along both; never for a full circle.
    SuccessValue_T<Arc> JoinWith(const Arc& next, Unit accuracy, Unit jointAccuracy) const;
    // x and y exchanged.
    Arc SwapXY() const;
    // From the end along the rest of the circle back to the start; a full circle leaves a point.
    Arc GetComplement() const;
    // The arc of another circle between the points that are nearest to the ends, in the same direction.
    Arc ProjectOnCircumference(const Circumference& to) const;
    // Between this arc (rate 0) and the other (rate 1), member by member.
    Arc Interpolate(const Arc& other, double rate) const;
    // Ends, height and the start of a full circle on multiples of `grid`.
    Arc SnapToGrid(Unit grid) const;
    // Scaled about `center` by two factors. Unless they are equally large, a curved arc becomes straight edges within
    // the accuracy of its ellipse; 0 takes 1.5 percent of the smaller semi-axis. A whole turn gives a closed chain.
    PolyArc Scale(const Point& center, double x_scale, double y_scale, Unit accuracy) const;
    // Arcs about the same centre and between the same directions, with a larger or smaller radius.
    Arc Expand(Unit distance) const;
    Arc Shrink(Unit distance) const;
    // The parallel arc at `distance` to the right of the way, to the left when negative. Points have none, nor has an
    // arc whose radius runs out.
    SuccessValue_T<Arc> GetOffset(Unit distance, Unit accuracy) const;

    // Points on the arc from its start on, appended to `points`: at most an angle apart, with chords no farther than
    // `error` from the arc, evenly spaced, or as the settings say (which answers how many). The last point is left out
    // unless asked for, since it begins the next edge. More than `maxCount` points throw k_BudgetExceeded and append
    // nothing.
    void GetApproximationPoints(Angle maxStep, bool lastPointToo, int maxCount, std::vector<Point>& points) const;
    void GetApproximationPointsByError(Unit error, bool lastPointToo, int maxCount, std::vector<Point>& points) const;
    void GetApproximationPointsByCount(int count, bool lastPointToo, std::vector<Point>& points) const;
    int GetApproximationPoints(bool lastPointToo, const CurveApproximation& settings, std::vector<Point>& points) const;
    // The chords within `error`; more than `maxCount` throw k_BudgetExceeded.
    std::vector<Segment> GetApproximationSegmentsByError(Unit error, int maxCount) const;

    using Relations::GetDistance;
    Unit GetDistance(const Point& p, Unit bound = k_InfiniteUnit) const;  // hot, so written out
    using Relations::IntersectsWith;
    bool IntersectsWith(const Point& p, Unit accuracy) const;
    Point GetNearestPoint(const Point& p) const;  // `p` itself when it lies on the arc
    // Whether any point, or arc, of a tree meets this arc.
    bool IntersectsWithPoints(const PointTree& points, Unit accuracy) const;
    bool IntersectsWithArcs(const EdgeTree& arcs, Unit accuracy) const;

    // The point, or the ends of the other shape from its start on, when they are ends of this arc, too.
    SuccessValue_T<Point> GetEndPointIntersection(const Point& p, Unit accuracy) const;
    Crossings GetEndPointCrossings(const Arc& a, Unit accuracy) const;
    Crossings GetEndPointCrossings(const Segment& s, Unit accuracy) const;
    // Whether it is sure that this arc and the next one, which starts at its end, meet only at that joint: seen from
    // there they lie in different directions. It never is for full circles, nor where one folds back along the other.
    bool MeetsOnlyAtJoint(const Arc& next) const;
    bool MeetsOnlyAtJoint(const Segment& next) const;

    // Where another shape meets this arc within the accuracy: points, and pieces where the two run side by side, each
    // halfway between them; of a disc or triangle the first two pieces inside it.
    ArcIntersections GetIntersectionsWith(const Arc& a, Unit accuracy) const;
    ArcIntersections GetIntersectionsWith(const Circumference& c, Unit accuracy) const;
    ArcIntersections GetIntersectionsWith(const Circle& c, Unit accuracy) const;
    ArcIntersections GetIntersectionsWith(const Triangle& t, Unit accuracy) const;
    SegmentIntersections GetIntersectionsWith(const Segment& s, Unit accuracy) const;
    SegmentIntersections GetIntersectionsWith(const Line& l, Unit accuracy) const;
    SuccessValue_T<Point> GetIntersectionsWith(const Point& p, Unit accuracy) const;
    std::vector<Arc> GetIntersectionsWithArcs(const std::vector<Arc>& arcs, Unit accuracy) const;  // with each in turn

    // The items "start", and where they matter "end", "height" and "center_azimuth". Reading answers k_ItemRead,
    // or k_ItemBad and leaves the arc as it was. Everything comes back exactly except the centre azimuth of a full
    // circle. It is stored in degrees, where some numbers stand for two directions, so one circle in seven reads back
    // with another last digit, and `IsEqualTo` tells the two apart. Whoever looks for changes compares what
    // `GetCircumference` gives, within an accuracy.
    io::ReadError ReadFromBlock(const io::CBlock& block);
    bool WriteToBlock(io::CBlock& block) const;
    // Prints while geometry debugging is on.
    void DebugPrint(const AString& title) const;

private:
    Arc GetConcentric(Unit growth) const;  // between the same directions
    // Flat arcs have their centre so far away that its coordinates say little; these do without them.
    Unit GetOppositeHeight() const;     // of the rest of the circle, signed like the height; not of a full circle
    Vector GetCenterFromChord() const;  // from its middle; the same, bit for bit, in both directions
    Vector GetCenterFromStart() const;
    bool IsInsideCircle(Point p) const;     // strictly
    bool IsInSector(const Point& p) const;  // seen from the centre, ends included; not of a full circle

    Point m_Start, m_End;
    Unit m_Height;
    Azimuth m_CenterAzimuth;
};

// The arc over a chord about a centre, which need not be equally far from both ends.
Arc MakeArc_G(const Segment& chord, CwCcw direction, const Point& center);
// Of the two arcs of that radius and direction the one below or above half a circle.
Arc MakeArcFromRadius_G(const Segment& chord, Unit radius, CwCcw direction, bool big);
// Straight when the points are collinear.
Arc MakeArcThroughPoints_G(const Point& start, const Point& middle, const Point& end);
// Leaves the start of the chord in the given direction.
Arc MakeArcFromTangent_G(const Segment& chord, Azimuth startDirection);
// Between two directions from the centre.
Arc MakeArcOnCircumference_G(const Circumference& circle, Azimuth start, Azimuth end, CwCcw direction);
Arc MakeFullCircleArc_G(const Circumference& circle, Azimuth start, CwCcw direction);
// The signed height of the piece of a circle from `start` to `end`, accurate for flat pieces and near half a circle.
Unit GetPieceHeight_G(const Point& start, const Point& end, CwCcw direction, const Point& center, Unit radius);
// The sweep of a chord whose height is `height` times the radius, 0 to 1.
Angle GetSagittaAngle_G(double height);

// A sub-block of the given name holding the arc's items; reading answers k_ItemMissing when there is none.
io::ReadError ReadArcItem_G(Arc& arc, const io::CBlock& block, std::wstring_view name);
bool WriteArcItem_G(const Arc& arc, io::CBlock& block, std::wstring_view name);

// What two or three arcs enclose that lead from one to the next and back; positive when they run counter-clockwise.
Area GetTwoArcRegionArea_G(const Arc& a1, const Arc& a2);
Area GetThreeArcRegionArea_G(const Arc& a1, const Arc& a2, const Arc& a3);

}  // namespace geom

#include "math/geometry/Results.h"  // what its operations answer with
