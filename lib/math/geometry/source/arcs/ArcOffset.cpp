#include "math/geometry/ArcOffset.h"

#include <algorithm>
#include <optional>
#include <tuple>

#include "math/geometry/ArcJoin.h"
#include "math/geometry/ArcList.h"
#include "math/geometry/ArcSplit.h"
#include "math/geometry/PolygonWithHolesCollection.h"
#include "plinth/Report.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Arc"};

// Joints

Arc GetRoundJointArc_G(const Arc& before, const Arc& after, Unit accuracy) {
    const Segment gap(before.GetEnd(), after.GetStart());
    const Vector way = before.GetEndTangent().GetWithLength(1);
    if (Vector(gap).GetVectorProductWith(way).GetAbs() < accuracy * Unit(1)) return Arc(gap.GetStart(), gap.GetEnd());
    return MakeArcFromTangent_G(gap, before.GetEndTangentAzimuth());
}

bool IntersectRays_G(const Point& a, const Vector& u, const Point& b, const Vector& v, Unit accuracy, double& t,
                     double& s) {
    const Vector apart = b - a;
    t = s = 0;
    if (apart.GetLengthSquare() < accuracy.GetSquare()) return true;
    if (u.IsNull() || v.IsNull()) return false;
    const Area turn = u.GetVectorProductWith(v);
    const Area parallel = std::min(u.GetLengthSquare(), v.GetLengthSquare()) * accuracy.GetSquare().ToDouble();
    if (turn.GetAbs() > parallel) {
        t = apart.GetVectorProductWith(v) / turn;
        s = apart.GetVectorProductWith(u) / turn;
    } else if (apart.GetVectorProductWith(v).GetAbs() > parallel) {
        return false;
    } else if (apart.GetScalarProductWith(u) >= k_NullArea) {
        t = apart.GetScalarProductWith(u) / u.GetLengthSquare();
    } else {
        s = -apart.GetScalarProductWith(v) / v.GetLengthSquare();
    }
    return t >= 0 && s >= 0;
}

// Continues both tangents to their crossing. If that lies farther from the corner than the limit, the tangents are cut
// off at the limit and joined there. The corner lies at `distance` from both ends.
std::vector<Arc> GetMiterJointArcs_G(const Arc& before, const Arc& after, Unit distance, double limit, Unit accuracy) {
    const Point from = before.GetEnd(), to = after.GetStart();
    const std::vector<Arc> cut = {Arc(from, to)};
    const Vector ahead = before.GetEndTangent(), back = -after.GetStartTangent();
    if (limit == 0) return cut;
    const Angle half = ahead.GetAzimuth().GetMinAngleTo(back.GetAzimuth()) * 0.5;
    const double sine = half.GetSin(), cosine = half.GetCos(), toEnds = distance.ToDouble();
    // At a cusp the tangents are parallel, though rounding may let them cross far away.
    const bool isCusp = sine < 0.0001;
    if (limit < 0 && isCusp) return cut;
    if (limit > 0) {
        // Seen from the corner, the chord between the ends is nearer than the ends, and the miter's point is farther
        // away.
        double length = limit;
        if (!isCusp) {
            if (limit < sine * toEnds) return cut;
            length = limit >= toEnds / sine || cosine <= 0.0001 ? 0 : (limit - sine * toEnds) / cosine;
        }
        if (length > 0) {
            const Point first = from + ahead.GetWithLength(length), second = to + back.GetWithLength(length);
            if (first.GetDistanceSquareTo(second) > accuracy.GetSquare())
                return {Arc(from, first), Arc(first, second), Arc(second, to)};
        }
    }
    double t, s;
    if (!IntersectRays_G(from, ahead, to, back, accuracy, t, s)) return cut;
    const Point point = from + ahead * t;
    return {Arc(from, point), Arc(point, to)};
}

std::pair<Point, Point> GetChamferJointPoints_G(const Arc& before, const Arc& after, Unit distance, double share,
                                                Unit accuracy) {
    const std::pair cut(before.GetEnd(), after.GetStart());
    if (!before.IsSegment(0) || !after.IsSegment(0)) return cut;
    const std::vector<Arc> miter = GetMiterJointArcs_G(before, after, distance, -1, accuracy);
    if (miter.size() != 2) return cut;
    const Point tip = miter.front().GetEnd();
    const Vector toBefore = before.GetEnd() - tip, toAfter = after.GetStart() - tip;
    if (toBefore.IsNull() || toAfter.IsNull()) return cut;
    const Angle half = toBefore.GetAzimuth().GetMinAngleTo(toAfter.GetAzimuth()) * 0.5;
    const double sine = half.GetSin(), cosine = half.GetCos();
    if (sine < 0.001 || cosine < 0.001) return cut;
    const Unit length = distance * (2 * share / (sine * cosine)), toEnds = distance * (cosine / sine);
    // Two ends at one corner lie `toEnds` away from the tip. When an arc between them was too small to move, the ends
    // belong to two corners, and their tip may be anywhere.
    constexpr double k_Rounding = 1.2;  // a factor for squared lengths; the accuracy adds far less
    if (std::max(toBefore.GetLengthSquare(), toAfter.GetLengthSquare()) > toEnds.GetSquare() * k_Rounding) return cut;
    const Area room = std::min(tip.GetDistanceSquareTo(before.GetStart()), tip.GetDistanceSquareTo(after.GetEnd()));
    if (length.GetSquare() > 0.99 * room || (toEnds.GetSquare() > room && share > 0.5)) return cut;
    return {tip + toBefore.GetWithLength(length), tip + toAfter.GetWithLength(length)};
}

std::vector<Arc> BuildOffsetJoint_G(const Arc& before, const Arc& after, JointType joint, Unit distance, double limit,
                                    Unit accuracy) {
    if (before.GetEnd() == after.GetStart()) return {};
    switch (joint) {
        case k_RoundJoint: {
            // No arc about a corner is higher than its circle. But when an arc between the two was too small to move,
            // they share no corner, and the arc that leads from one to the other may be of any size.
            const Arc arc = GetRoundJointArc_G(before, after, accuracy);
            if (arc.GetHeight().GetAbs() <= 2 * distance.GetAbs()) return {arc};
            return {Arc(before.GetEnd(), after.GetStart())};
        }
        case k_StraightJoint: return {Arc(before.GetEnd(), after.GetStart())};
        case k_MiterJoint: return GetMiterJointArcs_G(before, after, distance.GetAbs(), limit, accuracy);
        case k_ChamferJoint:
            return {
                std::make_from_tuple<Arc>(GetChamferJointPoints_G(before, after, distance.GetAbs(), limit, accuracy))};
    }
    Assert(false, "!\"There is something to do here!\"");
    return {};
}

bool IsOuterJoint_G(const Arc& before, const Arc& after, Unit distance) {
    const Vector way = before.GetEndTangent(), next = after.GetStartTangent();
    const Area turn = distance < k_NullUnit ? next.GetVectorProductWith(way) : way.GetVectorProductWith(next);
    if (turn > k_NullArea || way.GetScalarProductWith(next) >= k_NullArea) return turn > k_NullArea;
    // Where the way leads straight back, the corner opens on both sides, whatever rounding makes of it.
    const Unit rounding = std::max(before.GetEnd().GetEpsilon(), after.GetStart().GetEpsilon());
    return -turn <= rounding * (way.GetLength() + next.GetLength());
}

// Offset arcs joined

SuccessValue_T<Point> GetNearestCrossing_G(const Arc& before, const Arc& after, Unit accuracy) {
    const auto [first, second] = before.GetIntersectionsWith(after, accuracy);
    const Point corner = before.GetEnd(), one = first.m_Value.GetStart(), other = second.m_Value.GetStart();
    const bool isOtherNearer = second.m_Success && other.GetDistanceSquareTo(corner) < one.GetDistanceSquareTo(corner);
    return {first.m_Success, isOtherNearer ? other : one};
}

TrimmedArcPair TrimOffsetArcPair_G(const Arc& before, const Arc& after, Unit distance, Unit accuracy, bool& opened) {
    if (before.GetEnd().IsEqualTo(after.GetStart(), accuracy))
        return {true, before, after.GetWithEnds(before.GetEnd(), after.GetEnd())};
    opened = IsOuterJoint_G(before, after, distance);
    if (opened) return {};
    const auto [isMet, crossing] = GetNearestCrossing_G(before, after, accuracy);
    if (!isMet) return {};
    const Arc first = before.Split({crossing}).front(), second = after.Split({crossing}).back();
    opened = !first.GetEnd().IsEqualTo(second.GetStart(), accuracy);
    return opened ? TrimmedArcPair() : TrimmedArcPair{true, first, second};
}

bool RemoveConnectorLoops_G(const std::vector<size_t>& connectors, Unit accuracy, OpenClosed openClosed,
                            std::vector<Arc>& arcs) {
    const size_t count = arcs.size();
    // Goes round closed sequences. Past the end of an open one it returns `count`.
    const auto getIndex = [&](size_t from, size_t steps) {
        return from + steps < count ? from + steps : openClosed == k_Closed ? from + steps - count : count;
    };
    // If the crossed arc is bent and longer than the connector, both are cut off at their crossing. Otherwise one
    // straight arc replaces all three arcs of the loop.
    const auto shrink = [&](size_t first, size_t middle, size_t last) {
        const Arc one = arcs[first], other = arcs[last], bent = one.IsSegment(accuracy) ? other : one;
        const bool isLong =
            !bent.IsSegment(accuracy) && bent.GetLength() > std::min(one.GetLength(), other.GetLength());
        const auto [isMet, crossing] = isLong ? GetNearestCrossing_G(one, other, accuracy) : SuccessValue_T<Point>();
        const Point from = isMet ? crossing : one.GetStart(), to = isMet ? crossing : other.GetEnd();
        arcs[first] = isMet ? one.GetPiece(one.GetStart(), from) : Arc(from, from);
        arcs[middle] = Arc(from, to);
        arcs[last] = isMet ? other.GetPiece(to, other.GetEnd()) : Arc(to, to);
    };
    // With a bent arc, the loop may be a part of the track itself, and then it leads round a hole or round copper. A
    // track's outline may overlap itself, so such loops stay. But where the arc between is no longer than the
    // connector, it is only the rest of a short edge. Its loop may run clockwise and would take copper away.
    const auto isLoop = [&](size_t connector, size_t middle, size_t other) {
        const auto isStraight = [&](size_t i) { return arcs[i].IsSegment(accuracy); };
        if (openClosed == k_Open && arcs[middle].GetLength() > arcs[connector].GetLength() &&
            !(isStraight(connector) && isStraight(middle) && isStraight(other)))
            return false;
        return arcs[connector].IntersectsWith(arcs[other], accuracy);
    };
    for (const size_t b : connectors) {
        if (b >= count || count < 4) continue;  // a later corner has removed this connector
        const size_t before = b >= 2 ? b - 2 : openClosed == k_Closed ? b + count - 2 : count, after = getIndex(b, 2);
        if (before < count && isLoop(b, getIndex(before, 1), before))
            shrink(before, getIndex(before, 1), b);
        else if (after < count && isLoop(b, getIndex(b, 1), after))
            shrink(b, getIndex(b, 1), after);
    }
    return true;
}

namespace {

class OffsetJoiner {
public:
    OffsetJoiner(const Arc& first, Unit distance, Unit accuracy, JointType joint, double limit,
                 std::span<const Point> flatEnds, std::vector<Arc>& joined)
        : m_Distance(distance),
          m_Accuracy(accuracy),
          m_Joint(joint),
          m_Limit(limit),
          m_FlatEnds(flatEnds),
          m_Current(first),
          m_Whole(first),
          m_Joined(joined) {}

    void Add(Arc next);
    void Close(const Arc& first);
    void Finish(OpenClosed openClosed);

private:
    void Push(const Arc& arc) { PushBackToArcSequence_G(m_Joined, arc); }
    bool OpensAtCutOff(const Arc& next) const;
    bool IsCornerShort(const Arc& next) const;
    std::optional<Point> GetBendCenter(const Arc& next) const;
    void LeadOverCorner(const Arc& next);
    void RemoveLoops(OpenClosed openClosed);

    const Unit m_Distance, m_Accuracy;
    const JointType m_Joint;
    const double m_Limit;
    const std::span<const Point> m_FlatEnds;  // of the track whose side this is
    Arc m_Current;                            // not yet joined to the next arc
    Arc m_Whole;                              // the same before its first corner shortened it
    // The direction and end of an arc that its first corner cuts off whole. If its other corner opens, the joint there
    // starts from them, and not from the arc before.
    std::optional<Arc> m_CutOff;
    std::vector<Arc>& m_Joined;
    std::vector<size_t> m_Connectors;  // straight arcs at corners that close without a crossing
    size_t m_PartStart = 0;            // the place after the last detour over a corner, from which connectors count
};

// The corner of the way before an arc, found from the arc's parallel.
static Point GetCorner_F(const Arc& parallel, Unit distance) {
    return parallel.GetStart() + parallel.GetStartTangent().GetWithLength(distance).GetTurnedLeft();
}

// The tangent of the angle by which a way turns to the right at a corner, or 0 if it doesn't do so slightly.
static double GetSlightTurn_F(const Arc& before, const Arc& after) {
    constexpr double k_Slight = 0.1;  // about six degrees
    const Vector way = before.GetEndTangent(), next = after.GetStartTangent();
    const Area turn = next.GetVectorProductWith(way), ahead = way.GetScalarProductWith(next);
    return turn > k_NullArea && turn < k_Slight * ahead ? turn / ahead : 0;
}

// Whether a corner lies within one width of a flat end.
static bool IsNearFlatEnd_F(std::span<const Point> flatEnds, const Point& corner, Unit distance) {
    const Area near = (2 * distance).GetSquare();
    return std::ranges::any_of(flatEnds, [&](const Point& end) { return end.GetDistanceSquareTo(corner) < near; });
}

// Whether the corner opens between the arc that was cut off and the next one. The two share no corner when an arc
// between them was too small to be moved, and a joint from one to the other could reach too far.
bool OffsetJoiner::OpensAtCutOff(const Arc& next) const {
    if (!m_CutOff || !IsOuterJoint_G(*m_CutOff, next, m_Distance)) return false;
    const Point corner = GetCorner_F(m_CutOff->GetReversed(), -m_Distance);
    return corner.IsEqualTo(GetCorner_F(next, m_Distance), m_Accuracy * 2);
}

// Whether a corner closes, but one of its two arcs is too short to lie beside the end of the other's parallel.
bool OffsetJoiner::IsCornerShort(const Arc& next) const {
    const Point from = m_Current.GetEnd(), to = next.GetStart();
    // Rounding may turn what is left of a shortened arc, so the whole one tells its direction.
    if (from.IsEqualTo(to, m_Accuracy) || IsOuterJoint_G(m_Whole, next, m_Distance)) return false;
    const Arc& current = m_Joint == k_ChamferJoint ? m_Whole : m_Current;  // chamfers shorten arcs, not the way
    return !next.IsProjectionInside(from, m_Accuracy) || !current.IsProjectionInside(to, m_Accuracy);
}

// Where the normals at both ends of a fine bend cross, if ThinBends_F has left out the chords between.
std::optional<Point> OffsetJoiner::GetBendCenter(const Arc& next) const {
    const Point from = m_Current.GetEnd(), to = next.GetStart();
    const Point first = GetCorner_F(m_Whole.GetReversed(), -m_Distance), last = GetCorner_F(next, m_Distance);
    if (first.IsEqualTo(last, m_Accuracy * 2) || GetSlightTurn_F(m_Current, next) == 0) return {};
    double t, s;
    if (!IntersectRays_G(from, first - from, to, last - to, m_Accuracy, t, s) || t > 1 || s > 1) return {};
    return from + (first - from) * t;
}

// Leads the side from the end of one parallel over the corner itself to the start of the next, so that it takes nothing
// from what the two arcs cover.
void OffsetJoiner::LeadOverCorner(const Arc& next) {
    const Point from = m_Current.GetEnd(), to = next.GetStart();
    const std::optional<Point> center = GetBendCenter(next);
    const Point corner = center ? *center : GetCorner_F(next, m_Distance);
    Push(m_Current);
    RemoveLoops(k_Open);
    Push(Arc(from, corner));
    if (center) {
        // The bands of the chords that were left out cross at the centre. Beyond it they leave gaps, which get wider
        // than the bands at twice the bend's radius. So the side covers the space between the normals up to there.
        const Unit radius = corner.GetDistance(GetCorner_F(next, m_Distance)), beyond = corner.GetDistance(to);
        const double share = radius * 2 < beyond ? radius * 2 / beyond : 1;
        const Point first = corner + (from - corner) * share, last = corner + (to - corner) * share;
        for (const Arc& arc : {Arc(corner, last), Arc(last, first), Arc(first, corner)}) Push(arc);
    }
    Push(Arc(corner, to));
    m_Current = m_Whole = next;
    m_PartStart = m_Joined.size();
}

// Connectors may cross a detour over a corner, and yet the two make no loop. So each part between such detours is
// searched by itself.
void OffsetJoiner::RemoveLoops(OpenClosed openClosed) {
    if (m_Connectors.empty()) return;
    std::vector<Arc> part(m_Joined.begin() + m_PartStart, m_Joined.end());
    RemoveConnectorLoops_G(m_Connectors, m_Accuracy, openClosed, part);  // leaves points, which merging removes
    std::ranges::copy(part, m_Joined.begin() + m_PartStart);
    m_Connectors.clear();
}

void OffsetJoiner::Add(Arc next) {
    if (next.IsPoint(m_Accuracy)) return;
    const bool isCutOff = OpensAtCutOff(next);
    if (isCutOff) {
        Push(m_Current);
        m_Current = m_Whole = *m_CutOff;
    }
    m_CutOff.reset();
    if (m_Current.IsPoint(m_Accuracy)) {
        m_Current = m_Whole = next;
        return;
    }
    // Trimming or connecting the parallels at a short corner takes away copper, which only the neighbours cover. Near a
    // flat end there may be none, and an arc about the corner would reach beyond the end.
    if (!m_FlatEnds.empty() && IsNearFlatEnd_F(m_FlatEnds, GetCorner_F(next, m_Distance), m_Distance) &&
        IsCornerShort(next)) {
        LeadOverCorner(next);
        return;
    }
    const Arc whole = next;
    bool opened = false;
    if (const auto [isTrimmed, first, second] = TrimOffsetArcPair_G(m_Current, next, m_Distance, m_Accuracy, opened);
        isTrimmed) {
        Push(first);
        if (second.IsPoint(m_Accuracy)) m_CutOff = Arc(next.GetEnd() - next.GetEndTangent(), next.GetEnd());
        next = second;
    } else if (opened) {
        // What is left of an arc that was cut off has no room for a chamfer.
        const JointType type = isCutOff && m_Joint == k_ChamferJoint ? k_StraightJoint : m_Joint;
        const std::vector<Arc> joint = BuildOffsetJoint_G(m_Current, next, type, m_Distance, m_Limit, m_Accuracy);
        if (m_Joint == k_ChamferJoint && !joint.empty()) {
            // A small chamfer lies beyond the ends of the two arcs.
            m_Current = m_Current.GetWithEnds(m_Current.GetStart(), joint.front().GetStart());
            next = next.GetWithEnds(joint.back().GetEnd(), next.GetEnd());
        }
        Push(m_Current);
        for (const Arc& arc : joint) Push(arc);
    } else {
        Push(m_Current);
        if (m_Joint != k_RoundJoint) m_Connectors.push_back(m_Joined.size() - m_PartStart);
        const JointType connector = m_Joint == k_RoundJoint ? k_RoundJoint : k_StraightJoint;
        for (const Arc& arc : BuildOffsetJoint_G(m_Current, next, connector, m_Distance, m_Limit, m_Accuracy))
            Push(arc);
    }
    m_Current = next;
    m_Whole = whole;
    if (m_Current.IsPoint(m_Accuracy) && !m_Joined.empty()) {
        m_Current = m_Whole = m_Joined.back();
        m_Joined.pop_back();
        m_PartStart = std::min(m_PartStart, m_Joined.size());
    }
}

void OffsetJoiner::Close(const Arc& first) {
    Add(m_Joined.empty() ? first : m_Joined.front());
    // What is left of the first arc takes its place again, tied to its neighbours.
    const Point start = m_Joined.size() > 1 ? m_Joined.back().GetEnd() : m_Current.GetStart();
    const Point end = m_Joined.size() > 1 && !m_Current.IsFullCircle() ? m_Joined[1].GetStart() : start;
    if (m_Joined.empty()) m_Joined.emplace_back();
    m_Joined.front() = m_Current.GetWithEnds(start, end);
    if (m_Joined.size() > 1) m_Joined[1] = m_Joined[1].GetWithEnds(end, m_Joined[1].GetEnd());
}

void OffsetJoiner::Finish(OpenClosed openClosed) {
    if (openClosed == k_Open) Push(m_Current);
    RemoveLoops(openClosed);
    SuccessValue_T<std::vector<Arc>> merged = MergeArcChain_G(m_Joined, openClosed, m_Accuracy);
    if (merged.m_Success) m_Joined = std::move(merged.m_Value);
    Assert(IsPolyArcSequence_G(m_Joined, openClosed), "IsPolyArcSequence_G (ret, open_or_closed)");
}

}  // namespace

static bool JoinOffsets_F(const std::vector<Arc>& offsets, Unit distance, Unit accuracy, OpenClosed openClosed,
                          JointType joint, double limit, std::span<const Point> flatEnds, std::vector<Arc>& joined) {
    if (offsets.empty()) return false;
    accuracy = std::max(accuracy, GetArcsBBox_G(offsets).GetEpsilon());  // offsets of one line differ by rounding
    joined.clear();
    if (offsets.size() == 1 && offsets[0].GetStart().IsEqualTo(offsets[0].GetEnd(), accuracy)) {
        joined = offsets;
        if (openClosed == k_Closed) joined[0] = joined[0].GetWithEnds(joined[0].GetStart(), joined[0].GetStart());
        return true;
    }
    joined.reserve(offsets.size() * (joint == k_MiterJoint ? 4 : joint == k_ChamferJoint ? 3 : 2));
    OffsetJoiner joiner(offsets.front(), distance, accuracy, joint, limit, flatEnds, joined);
    for (size_t i = 1; i < offsets.size(); ++i) joiner.Add(offsets[i]);
    if (openClosed == k_Closed) joiner.Close(offsets.front());
    joiner.Finish(openClosed);
    return true;
}

bool JoinOffsetArcs_G(const std::vector<Arc>& offsets, Unit distance, Unit accuracy, OpenClosed openClosed,
                      JointType joint, double limit, std::vector<Arc>& joined) {
    return JoinOffsets_F(offsets, distance, accuracy, openClosed, joint, limit, /*flatEnds=*/{}, joined);
}

// The arcs that are left when all move to the right.
static std::vector<Arc> GetOffsets_F(std::span<const Arc> arcs, Unit distance, Unit accuracy) {
    std::vector<Arc> offsets;
    offsets.reserve(arcs.size());
    for (const Arc& arc : arcs)
        if (const auto [isLeft, offset] = arc.GetOffset(distance, accuracy); isLeft) offsets.push_back(offset);
    return offsets;
}

bool ExpandPolyArcEdges_G(const PolyArc& chain, Unit distance, Unit accuracy, JointType joint, double limit,
                          std::vector<Arc>& joined) {
    if (chain.empty() || distance == k_NullUnit) return false;
    return JoinOffsetArcs_G(GetOffsets_F(chain.GetEdges(), distance, accuracy), distance, accuracy, k_Closed, joint,
                            limit, joined);
}

// Chains with a width

// Leaves out chords where a way bends finely to the right near a flat end. The side would lead over each of their
// corners, and uniting hundreds of such ways takes seconds. The bend is tighter than the distance, so its normals
// cross, and `LeadOverCorner` fills in what the chords cover. The first and last edges stay as they are, since the caps
// need them.
static std::vector<Arc> ThinBends_F(const std::vector<Arc>& way, Unit distance, Unit accuracy,
                                    std::span<const Point> flatEnds) {
    const auto isStraight = [=](const Arc& arc) { return arc.IsSegment(accuracy); };
    std::vector<Arc> thin;
    thin.reserve(way.size());
    for (size_t i = 0; i < way.size(); ++i) {
        if (i > 1 && i + 2 < way.size() && std::all_of(&way[i - 1], &way[i + 2], isStraight)) {
            const double turn = std::min(GetSlightTurn_F(way[i - 1], way[i]), GetSlightTurn_F(way[i], way[i + 1]));
            if (way[i].GetLength() < distance * turn && GetSlightTurn_F(thin.back(), way[i + 1]) > 0 &&
                IsNearFlatEnd_F(flatEnds, way[i].GetStart(), distance))
                continue;
        }
        thin.push_back(way[i]);
    }
    return thin;
}

static bool OffsetWay_F(const std::vector<Arc>& way, Unit width, JointType joint, double limit, Unit accuracy,
                        std::span<const Point> flatEnds, std::vector<Arc>& joined) {
    if (width == k_NullUnit) {
        joined = way;
        return true;
    }
    const Unit half = width * 0.5;
    const std::vector<Arc> offsets = flatEnds.empty()
                                         ? GetOffsets_F(way, half, accuracy)
                                         : GetOffsets_F(ThinBends_F(way, half, accuracy, flatEnds), half, accuracy);
    return JoinOffsets_F(offsets, half, accuracy, k_Open, joint, limit, flatEnds, joined);
}

bool OffsetArcChainSide_G(const std::vector<Arc>& arcs, Unit width, JointType joint, double limit, Unit accuracy,
                          ChainSide side, std::vector<Arc>& joined) {
    Assert(width >= k_NullUnit, "width >= 0");
    if (arcs.empty()) return false;
    return OffsetWay_F(side == k_RightSide ? arcs : GetReversedArcs_G(arcs), width, joint, limit, accuracy,
                       /*flatEnds=*/{}, joined);
}

std::vector<Arc> GetCapArcs_G(const Arc& arc, Unit width, CapStyle cap) {
    Assert(width >= k_NullUnit && !arc.IsPoint(0), "width >= 0 && !arc.IsPoint (0, NULL)");
    if (width == k_NullUnit) return {};
    const Vector ahead(arc.GetStartTangentAzimuth(), width * 0.5), left = ahead.GetTurnedLeft();
    const Point from = arc.GetStart() + left, to = arc.GetStart() - left;
    switch (cap) {
        case k_FlatCap: return {Arc(from, to)};
        case k_SquareCap: return {Arc(from, from - ahead), Arc(from - ahead, to - ahead), Arc(to - ahead, to)};
        case k_RoundCap: return {Arc(from, to, width * -0.5)};
    }
    Assert(false, "!\"There is something to do here!\"");
    return {};
}

// Chains with tight arcs. The radius of such an arc is at most half the width, so it has no parallel on its inner side.

static bool IsTight_F(const Arc& arc, Unit distance, Unit accuracy) {
    if (arc.IsSegment(accuracy)) return false;
    const auto [isLeft, inner] = arc.GetOffset(arc.IsCCW() ? -distance : distance, accuracy);
    return !isLeft || inner.IsPoint(accuracy);
}

static bool HasTightArc_F(const std::vector<Arc>& way, Unit distance, Unit accuracy) {
    const auto mayBeTight = [=](const Arc& arc) { return !arc.IsSegment(0) && arc.GetRadius() < 1.1 * distance; };
    if (std::ranges::none_of(way, mayBeTight)) return false;
    accuracy = std::max(accuracy, GetArcsBBox_G(way).GetEpsilon());
    return std::ranges::any_of(way, [=](const Arc& arc) { return IsTight_F(arc, distance, accuracy); });
}

// Whether the parallels to the right of a chain can be joined to a side of its outline, although tight arcs may have
// none. Two parallels must cross wherever the corner between them closes, or an arc between them has no parallel. They
// must cross in the halves next to that place, so that no part is cut off from both ends. A tight arc covers so little
// that only a blunt corner may cut off some of its parallel.
static bool MakesSide_F(const std::vector<Arc>& way, Unit distance, Unit accuracy) {
    Arc before;
    bool isNext = false, wasTight = false;
    for (const Arc& arc : way) {
        const auto [isLeft, after] = arc.GetOffset(distance, accuracy);
        const bool isThere = isLeft && !after.IsPoint(accuracy), isTight = IsTight_F(arc, distance, accuracy);
        const bool isFirst = &arc == &way.front(), isLast = &arc == &way.back();
        if ((isFirst || isLast) && (!isThere || arc.GetLength() < distance)) return false;
        if (isThere && !isFirst && !(isNext && IsOuterJoint_G(before, after, distance))) {
            bool opened = false;
            const Arc half = before.GetSubArc(0.5, 1), nextHalf = after.GetSubArc(0, 0.5);
            const bool isBlunt = before.GetEnd().GetDistance(after.GetStart()) < distance * 0.25;
            if ((wasTight || isTight) && !isBlunt) return false;
            if (!TrimOffsetArcPair_G(half, nextHalf, distance, accuracy, opened).m_Success) return false;
        }
        isNext = isThere;
        if (!isThere) continue;
        before = after;
        wasTight = isTight;
    }
    return true;
}

// The right border of the band that an edge covers. The normals of a tight arc end at its centre.
static std::vector<Arc> GetBandSide_F(const Arc& arc, Unit distance, Unit accuracy) {
    if (const auto [isLeft, moved] = arc.GetOffset(distance, accuracy); isLeft) return {moved};
    const auto [center, radius] = arc.GetCircumference();
    const auto move = [&, c = center, share = distance / radius](Point p) { return p + (c - p) * share; };
    return {Arc(move(arc.GetStart()), center), Arc(center, move(arc.GetEnd()))};
}

// The borders of all bands. Between them lies a joint where the corner opens, and else the corner itself.
static std::vector<Arc> GetBandSides_F(const std::vector<Arc>& way, Unit distance, JointType joint, double limit,
                                       Unit accuracy) {
    std::vector<Arc> sides = GetBandSide_F(way.front(), distance, accuracy);
    for (size_t i = 1; i < way.size(); ++i) {
        std::vector<Arc> side = GetBandSide_F(way[i], distance, accuracy);
        const Point corner = way[i].GetStart(), from = sides.back().GetEnd(), to = side.front().GetStart();
        // A border that leads over a centre doesn't run in the direction of the chain. So the directions come from the
        // normals at the corner.
        const Arc before(from - (from - corner).GetTurnedLeft(), from), after(to, to + (to - corner).GetTurnedLeft());
        std::vector<Arc> bridge = {Arc(from, to)};
        if (!IsOuterJoint_G(before, after, distance)) {
            if (from != to) bridge = {Arc(from, corner), Arc(corner, to)};
        } else if (joint != k_ChamferJoint) {
            bridge = BuildOffsetJoint_G(before, after, joint, distance, limit, accuracy);
        } else if (way[i - 1].IsSegment(accuracy) && way[i].IsSegment(accuracy)) {
            const auto [first, last] = GetChamferJointPoints_G(sides.back(), side.front(), distance, limit, accuracy);
            sides.back() = sides.back().GetWithEnds(sides.back().GetStart(), first);
            side.front() = side.front().GetWithEnds(last, side.front().GetEnd());
            bridge = {Arc(first, last)};
        }
        AppendToArcSequence_G(sides, bridge);
        AppendToArcSequence_G(sides, side);
    }
    return sides;
}

// An outline without its overlaps. It stays as it is when that would leave holes or several parts.
static std::vector<Arc> RemoveOverlaps_F(std::vector<Arc> outline, Unit accuracy) {
    try {
        const PolygonWithHolesCollection covered =
            Polygon(outline).RemoveSelfIntersections(accuracy, /*largest_only=*/false, /*without_holes=*/false);
        if (covered.size() != 1 || covered.GetNumHoles() > 0) return outline;
        const std::span<const Arc> edges = covered.GetMembers().front().GetPolygon().GetEdges();
        return {edges.begin(), edges.end()};
    } catch (Exception) {
        return outline;
    }
}

// Runs round the band of each edge, each joint and each cap, all counter-clockwise. So none of these takes anything
// from another, however tight and short the edges are.
static std::vector<Arc> GetSweptOutline_F(std::vector<Arc> way, Unit width, CapStyle cap, JointType joint, double limit,
                                          Unit accuracy) {
    std::erase_if(way, [accuracy](const Arc& arc) { return arc.IsPoint(accuracy); });
    std::vector<Arc> outline;
    for (const std::vector<Arc>& side : {way, GetReversedArcs_G(way)}) {
        AppendToArcSequence_G(outline, GetCapArcs_G(side.front(), width, cap));
        AppendToArcSequence_G(outline, GetBandSides_F(side, width * 0.5, joint, limit, accuracy));
    }
    outline.front() = outline.front().GetWithEnds(outline.back().GetEnd(), outline.front().GetEnd());
    return RemoveOverlaps_F(std::move(outline), accuracy);
}

// Cuts rings, and arcs that nearly are rings, into halves. Where a corner trims the parallel of a whole ring, a chord
// of hardly any length would be left, and its rounding would turn the ring about.
static std::vector<Arc> HalveRings_F(const std::vector<Arc>& way) {
    std::vector<Arc> halved;
    halved.reserve(way.size());
    for (const Arc& arc : way) {
        if (arc.IsFullCircle() || arc.HasShortChord())
            halved.insert(halved.end(), {arc.GetSubArc(0, 0.5), arc.GetSubArc(0.5, 1)});
        else
            halved.push_back(arc);
    }
    return halved;
}

// Drops edges at the ends that are shorter than the accuracy. Joining leaves out their parallels, so they would only
// turn the caps.
static void DropTinyEnds_F(std::vector<Arc>& way, Unit accuracy) {
    const auto isTiny = [=](const Arc& arc) { return arc.IsPoint(accuracy * 1.01); };  // parallels differ by rounding
    while (way.size() > 1 && isTiny(way.back())) way.pop_back();
    way.erase(way.begin(), std::find_if_not(way.begin(), way.end() - 1, isTiny));
}

static void DrawChain_F(const std::vector<Arc>& arcs, bool hasTightArc, Unit width, CapStyle cap, JointType joint,
                        double limit, Unit accuracy, std::vector<Arc>& outline) {
    outline.clear();
    if (arcs.empty()) return;
    Assert(IsPolyArcSequence_G(arcs, k_Open), "IsPolyArcSequence_G(p_arcs, k_Open)");
    std::vector<Arc> way = HalveRings_F(MergeArcChain_G(arcs, k_Open, accuracy).m_Value);
    const Unit half = width * 0.5, working = std::max(accuracy, GetArcsBBox_G(way).GetEpsilon());
    DropTinyEnds_F(way, working);
    const std::vector<Arc> back = GetReversedArcs_G(way);
    bool makesSides = true;
    if (hasTightArc && HasTightArc_F(way, half, accuracy))  // merging may have removed that arc
        makesSides = MakesSide_F(way, half, working) && MakesSide_F(back, half, working);
    if (!makesSides) {
        outline = GetSweptOutline_F(way, width, cap, joint, limit, working);
        return;
    }
    const std::vector<Arc> startCap = GetCapArcs_G(way.front(), width, cap),
                           endCap = GetCapArcs_G(back.front(), width, cap);
    const Point ends[] = {way.front().GetStart(), back.front().GetStart()};
    const std::span flatEnds(ends, cap == k_FlatCap ? 2 : 0);
    std::vector<Arc> right, left;
    OffsetWay_F(way, width, joint, limit, accuracy, flatEnds, right);
    OffsetWay_F(back, width, joint, limit, accuracy, flatEnds, left);
    outline.reserve(startCap.size() + right.size() + endCap.size() + left.size());
    for (const auto& part : {startCap, right, endCap, left}) AppendToArcSequence_G(outline, part);
    if (outline.empty()) return;
    outline.front() = outline.front().GetWithEnds(outline.back().GetEnd(), outline.front().GetEnd());
    Assert(IsPolyArcSequence_G(outline, k_Closed), "IsPolyArcSequence_G(arcvector, k_Closed)");
}

void ComputeThickArcChainOutline_G(const std::vector<Arc>& arcs, Unit width, CapStyle cap, JointType joint,
                                   double limit, Unit accuracy, std::vector<Arc>& outline) {
    DrawChain_F(arcs, HasTightArc_F(arcs, width * 0.5, accuracy), width, cap, joint, limit, accuracy, outline);
}

bool ComputeThickArcChain_G(const std::vector<Arc>& arcs, Unit width, Unit accuracy, JointType joint, CapStyle cap,
                            std::vector<Arc>& outline) {
    if (arcs.empty()) return false;
    // A miter as long as that of a right angle.
    const double limit = joint == k_MiterJoint ? width.ToDouble() * (1.41421356237309 * 0.5) : 0.6;
    const std::vector<Arc> way =
        joint == k_StraightJoint ? FilletArcChain_G(arcs, width * 2.5, width * 0.5, k_Open) : arcs;
    // The new fillets don't count as tight: their radius is at least half the width, and beside them the parallels of
    // their neighbours meet.
    DrawChain_F(way, HasTightArc_F(arcs, width * 0.5, accuracy), width, cap, joint, limit, accuracy, outline);
    return true;
}

static JointType GetJointOfCode_F(LineJointCode code) {
    switch (code) {
        case k_MiterLineJoint: return k_MiterJoint;
        case k_ChamferLineJoint: return k_ChamferJoint;
        case k_StraightLineJoint: return k_StraightJoint;
        case k_RoundLineJoint: return k_RoundJoint;
    }
    Assert(false, "ComputeThickLinePolygonFast_G invalid joint type");
    return k_MiterJoint;
}

bool ComputeThickLinePolygonFast_G(const std::vector<Arc>& arcs, Unit width, Unit accuracy, LineJointCode joint,
                                   CapStyle cap, Polygon& polygon) {
    polygon = Polygon();
    const bool isCap = Assert(cap >= k_FlatCap && cap <= k_RoundCap, "ComputeThickLinePolygonFast_G invalid cap style");
    std::vector<Arc> outline;
    if (!ComputeThickArcChain_G(arcs, width, accuracy, GetJointOfCode_F(joint), isCap ? cap : k_FlatCap, outline))
        return false;
    polygon = Polygon(std::move(outline), true);
    return true;
}

bool ComputeArcBand_G(const Arc& arc, Unit width, Unit accuracy, BandStyle style, std::vector<Arc>& outline) {
    if (style == k_PlainBand) {
        const auto [isThere, middle] = arc.GetOffset(width * 0.5, accuracy);
        if (isThere) ComputeThickArcChainOutline_G({middle}, width, k_FlatCap, k_RoundJoint, 0.6, accuracy, outline);
        return isThere;
    }
    const auto [isThere, parallel] = arc.GetOffset(width, accuracy);
    if (!isThere || (style != k_SquareBand && style != k_RoundBand)) return false;
    const Vector behind = arc.GetStartTangent().GetWithLength(-width), ahead = arc.GetEndTangent().GetWithLength(width);
    const Point first = arc.GetStart() + behind, last = arc.GetEnd() + ahead;
    outline = {Arc(last, arc.GetEnd()), arc.GetReversed(), Arc(arc.GetStart(), first)};
    if (style == k_RoundBand) {
        const Unit height = width * -0.29289321881345;  // of a quarter circle
        outline.insert(outline.end(),
                       {Arc(first, parallel.GetStart(), height), parallel, Arc(parallel.GetEnd(), last, height)});
    } else {
        const Point corner = parallel.GetStart() + behind, lastCorner = parallel.GetEnd() + ahead;
        outline.insert(outline.end(), {Arc(first, corner), Arc(corner, parallel.GetStart()), parallel,
                                       Arc(parallel.GetEnd(), lastCorner), Arc(lastCorner, last)});
    }
    return true;
}

}  // namespace geom
