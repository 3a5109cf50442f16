#include "math/geometry/ArcSplit.h"

#include <algorithm>

#include "math/geometry/ArcList.h"
#include "math/geometry/ArcSnap.h"
#include "math/geometry/Circle.h"
#include "math/geometry/PointSet.h"
#include "math/geometry/Results.h"
#include "math/geometry/detail/Clearance.h"
#include "math/geometry/detail/EdgeNet.h"
#include "math/geometry/detail/ItemStore.h"
#include "plinth/Report.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/source/Arc"};

// Pieces of one arc

void Arc::GetCircleAndEndAzimuths(Circumference& circle, Azimuth& start, Azimuth& end) const {
    if (!Assert(!IsSegment(0), "!IsSegment(0, NULL)")) return;
    circle = GetCircumference();
    start = GetStartAzimuth();
    end = GetEndAzimuth();
}

Point Arc::GetPointAtRelativeAngle(double place) const {
    if (place == 0) return m_Start;
    if (place == 1) return m_End;
    if (m_Height == k_NullUnit) return Segment(m_Start, m_End).GetPointAtParameter(place);
    if (place == 0.5) return GetMidPoint();
    const Angle sweep = GetSweepAngle();
    if (IsBig()) {
        const Point center = GetCenter();
        return center + (m_Start - center).GetRotated(sweep * place);
    }
    // Goes from the start along the chord to that place, so that flat arcs need no centre.
    const double length = (sweep * (place * 0.5)).GetSin() / (sweep * 0.5).GetSin();
    return m_Start + (m_End - m_Start).GetRotated(sweep * ((place - 1) * 0.5)) * length;
}

Arc Arc::GetSubArc(double from, double to) const {
    if (from == 0 && to == 1) return *this;
    if (from == 1 && to == 0) return GetReversed();
    const Point start = GetPointAtRelativeAngle(from), end = GetPointAtRelativeAngle(to);
    if (start == end) return {start, start};
    return (from < to ? *this : GetReversed()).GetPiece(start, end);
}

Arc Arc::GetSubArc(const Point& from, const Point& to) const {
    const Point start = GetNearestPoint(from), end = GetNearestPoint(to);
    if (start == end) return {start, start};
    return (IsBefore(start, end) ? *this : GetReversed()).GetPiece(start, end);
}

// The points strictly between the ends in the order of the arc, each once.
static std::vector<Point> GetCuts_F(const Arc& arc, const std::vector<Point>& points) {
    std::vector<std::pair<double, Point>> placed;
    for (const Point& p : points)
        if (const double place = arc.GetPosition(p); place > 0 && place < 1) placed.emplace_back(place, p);
    std::sort(placed.begin(), placed.end());
    std::vector<Point> cuts;
    for (const auto& [place, p] : placed)
        if (cuts.empty() || cuts.back() != p) cuts.push_back(p);
    return cuts;
}

// The pieces from the first point to the last by way of the others.
static std::vector<Arc> GetPieces_F(const Arc& arc, const std::vector<Point>& ends) {
    std::vector<Arc> pieces;
    pieces.reserve(ends.size());
    for (size_t i = 1; i < ends.size(); ++i) pieces.push_back(arc.GetPiece(ends[i - 1], ends[i]));
    return pieces;
}

std::vector<Arc> Arc::Split(const std::vector<Point>& points) const {
    std::vector<Point> ends = GetCuts_F(*this, points);
    ends.insert(ends.begin(), m_Start);
    ends.push_back(m_End);
    return GetPieces_F(*this, ends);
}

// Splits an arc at points that lie on it within the accuracy.
static std::vector<Arc> SplitNear_F(const Arc& arc, std::vector<Point> near, Unit accuracy) {
    if (near.empty()) return {arc};
    if (arc.IsSegment(accuracy * 0.5)) return Arc(arc.GetStart(), arc.GetEnd()).Split(near);
    std::vector<Arc> pieces = arc.Split(near);
    if (pieces.size() > 1 && std::ranges::any_of(pieces, &Arc::HasShortChord)) {
        // The points lie on the arc only nearly, so a short chord between them would turn a large piece about.
        near.push_back(arc.GetMidPoint());
        pieces = arc.Split(near);
    }
    for (Arc& piece : pieces)
        if (piece.IsSegment(accuracy)) piece = Arc(piece.GetStart(), piece.GetEnd());
    return pieces;
}

static std::vector<Point> KeepNear_F(const Arc& arc, std::vector<Point> points, Unit accuracy) {
    std::erase_if(points, [&](const Point& p) { return !arc.IntersectsWith(p, accuracy); });
    return points;
}

std::vector<Arc> Arc::SplitNearPoints(const std::vector<Point>& points, Unit accuracy) const {
    std::vector<Point> near = KeepNear_F(*this, points, accuracy);
    const Arc whole = IsFullCircle() && !near.empty() ? GetWithEnds(near.front(), near.front()) : *this;
    return SplitNear_F(whole, std::move(near), accuracy);
}

SuccessValue_T<std::vector<Arc>> Arc::SplitAtPointSet(const PointTree& points, Unit accuracy) const {
    std::vector<Point> near = KeepNear_F(*this, GetNearItems_T(points, GetQuickBBox(), accuracy), accuracy);
    if (near.empty()) return {};
    std::vector<Arc> pieces = SplitNear_F(*this, std::move(near), accuracy);
    if (pieces.size() == 1 && (pieces.front() == *this || IsSegment(accuracy * 0.5))) return {};  // nothing was cut
    return {true, std::move(pieces)};
}

// Pieces of many arcs

// Where arcs lie just about the accuracy apart, their pieces may meet at other places than the arcs did. So the pieces
// are split again until nothing changes; more than one further round is very rare.
ArcPieces::ArcPieces(std::span<const Arc> arcs, Unit accuracy) : ArcPieces(arcs, accuracy, GetArcsBBox_G(arcs)) {
    constexpr int k_MaxRounds = 16;
    for (int round = 0; round < k_MaxRounds && !m_Doubts.empty(); ++round) {
        const Box extent = GetArcsBBox_G(m_Pieces);
        const std::vector<Arc> near = GetPiecesNearDoubts();
        const bool areFew = near.size() < m_Pieces.size() / 4;  // few enough to be worth a look on their own
        if (areFew && ArcPieces(near, accuracy, extent).m_Pieces == near) return;
        ArcPieces finer(m_Pieces, accuracy, extent);
        for (size_t& first : m_First) first = finer.m_First[first];
        finer.m_First = std::move(m_First);
        *this = std::move(finer);
    }
}

std::vector<Arc> ArcPieces::GetPiecesNearDoubts() const {
    const BoxTree doubts(m_Doubts);
    std::vector<Arc> near;
    for (const Arc& piece : m_Pieces)
        if (doubts.IsMet(piece.GetQuickBBox())) near.push_back(piece);
    return near;
}

namespace {

// Tells which pieces come together at the vertices of a net.
class Junctions {
public:
    explicit Junctions(const EdgeNet& net) : m_Net(net), m_At(net.GetVertices().size(), Junction()) {
        for (const EdgeNet::Piece& piece : net.GetPieces()) {
            ++m_At[piece.m_End].m_Ends;
            Junction& start = m_At[piece.m_Start];
            ++start.m_Ends;
            if (const EdgeNet::Piece* other = std::exchange(start.m_Leaving, &piece))
                start.m_IsSteep = LeaveSteeply(piece, *other);
        }
    }

    uint32_t CountEnds(uint32_t vertex) const { return m_At[vertex].m_Ends; }

    // Whether a piece is long, lies on its arc exactly, and was cut only where one other arc clearly crosses it. Such a
    // piece meets all others as its arc did.
    bool IsPlain(const EdgeNet::Piece& piece, const Edge& source) const {
        const auto isPlain = [&](uint32_t vertex, Point ownEnd) {
            const Point p = m_Net.GetVertices()[vertex];
            return p == ownEnd || (CountEnds(vertex) == 4 && m_At[vertex].m_IsSteep && !source.IsClearOf(p, 0));
        };
        const Arc arc = m_Net.GetArc(piece);
        return !piece.m_IsDouble && (piece.m_Height == k_NullUnit) == source.IsStraight() &&
               !arc.GetStart().IsEqualTo(arc.GetEnd(), m_Net.GetAccuracy() * k_Long) &&
               isPlain(piece.m_Start, source.GetStart()) && isPlain(piece.m_End, source.GetEnd());
    }

private:
    static constexpr double k_Long = 1024;   // times the accuracy
    static constexpr double k_Steep = 0.01;  // the tangent of an angle

    struct Junction {
        const EdgeNet::Piece* m_Leaving = nullptr;  // the last piece that starts here
        uint32_t m_Ends = 0;                        // how many pieces start or end here
        bool m_IsSteep = false;                     // whether the last two pieces that start here part steeply
    };

    bool LeaveSteeply(const EdgeNet::Piece& p, const EdgeNet::Piece& q) const {
        const Vector u = Ray::FromStart(m_Net.GetArc(p)).GetTangent(), v = Ray::FromStart(m_Net.GetArc(q)).GetTangent();
        return u.GetVectorProductWith(v).GetAbs() > u.GetScalarProductWith(v).GetAbs() * k_Steep;
    }

    const EdgeNet& m_Net;
    ScratchTable<Junction> m_At;
};

}  // namespace

ArcPieces::ArcPieces(std::span<const Arc> arcs, Unit accuracy, const Box& extent) {
    const EdgeNet net(arcs, std::max(accuracy, extent.GetEpsilon()), extent);
    const Junctions junctions(net);
    std::vector<std::span<const EdgeNet::Piece>> found(arcs.size());
    for (const EdgeNet::Piece& piece : net.GetPieces()) {
        std::span<const EdgeNet::Piece>& pieces = found[piece.m_Source];
        pieces = {pieces.empty() ? &piece : pieces.data(), pieces.size() + 1};
    }

    memory::Reserve(m_Pieces, net.GetPieces().size());
    m_IsMetAtStart.reserve(net.GetPieces().size());
    m_First.reserve(arcs.size() + 1);
    for (size_t i = 0; i < arcs.size(); ++i) {
        m_First.push_back(m_Pieces.size());
        const Arc& arc = arcs[i];
        // The net has cut large arcs at their middle. Their halves are joined again unless something meets them there.
        const Point middle = arc.IsBig() ? arc.GetMidPoint() : arc.GetStart();
        const auto isJoined = [&](const EdgeNet::Piece& piece) {
            return &piece != &found[i].front() && net.GetVertices()[piece.m_Start] == middle &&
                   junctions.CountEnds(piece.m_Start) == 2;
        };
        for (const EdgeNet::Piece& piece : found[i]) {
            const Arc whole = net.GetArc(piece);
            if (isJoined(piece) && Join(arc, whole.GetEnd())) continue;
            m_Pieces.push_back(whole);
            m_IsMetAtStart.push_back(junctions.CountEnds(piece.m_Start) > 2);
        }
        const bool isWhole = m_Pieces.size() == m_First.back() + 1 && !found[i].front().m_IsDouble;
        if (isWhole && m_Pieces.back().GetStart() == arc.GetStart() && m_Pieces.back().GetEnd() == arc.GetEnd())
            m_Pieces.back() = arc;
        if (m_Pieces.size() == m_First.back() + 1 && m_Pieces.back() == arc) continue;
        const Edge source(arc);
        for (const EdgeNet::Piece& piece : found[i])
            if (!junctions.IsPlain(piece, source))
                m_Doubts.push_back(net.GetArc(piece).GetQuickBBox().GetExpanded(2 * net.GetAccuracy()));
    }
    m_First.push_back(m_Pieces.size());
}

// Lets the last piece run on to `end`, unless the chord would then be too short to tell the circle exactly.
bool ArcPieces::Join(const Arc& arc, Point end) {
    const Point start = m_Pieces.back().GetStart(), joint = m_Pieces.back().GetEnd();
    const Arc joined = arc.GetPiece(start, end);
    // Ends that moved may have met or passed each other, so only the joint tells whether the arc goes all the way
    // round.
    const bool goesRound = start.GetDistanceSquareTo(joint) > 4 * start.GetDistanceSquareTo(end);
    if (joined != arc && !joined.IsFullCircle() && (goesRound || joined.HasShortChord())) return false;
    m_Pieces.back() = joined;
    return true;
}

// The pieces of `count` arcs, starting with the arc `first`.
static std::vector<Arc> CollectPieces_F(const ArcPieces& pieces, size_t first, size_t count) {
    if (count == 0) return {};
    const std::span<const Arc> last = pieces.GetPieces(first + count - 1);
    return {pieces.GetPieces(first).data(), last.data() + last.size()};
}

std::vector<Arc> SplitArcsAtSelfIntersections_G(const std::vector<Arc>& arcs, Unit accuracy, bool* changed) {
    std::vector<Arc> pieces = CollectPieces_F(ArcPieces(arcs, accuracy), 0, arcs.size());
    if (changed) *changed = pieces != arcs;
    return pieces;
}

void SplitArcsAtIntersections_G(std::vector<Arc>& arcs, std::vector<Arc>& others, Unit accuracy, bool* changed) {
    std::vector<Arc> all = arcs;
    all.insert(all.end(), others.begin(), others.end());
    const ArcPieces pieces(all, accuracy);
    std::vector<Arc> cut = CollectPieces_F(pieces, 0, arcs.size());
    std::vector<Arc> othersCut = CollectPieces_F(pieces, arcs.size(), others.size());
    if (changed) *changed = cut != arcs || othersCut != others;
    arcs.swap(cut);
    others.swap(othersCut);
}

void SplitArcSetsAtMutualIntersections_G(std::vector<Arc>& arcs, std::vector<Arc>& others, Unit accuracy,
                                         bool* changed) {
    const std::vector<Point> meetings =
        MergeClosePoints_G(GetArcEndPoints_G(GetIntersectionsBetweenArcSets_G(arcs, others, accuracy)), accuracy);
    if (changed) *changed = false;
    for (std::vector<Arc>* list : {&arcs, &others}) {
        std::vector<Arc> cut =
            SplitArcsNearPoints_G(SnapArcEndsToPoints_G(*list, meetings, accuracy), meetings, accuracy);
        if (changed) *changed |= cut != *list;
        list->swap(cut);
    }
}

std::vector<Arc> SplitArcsNearPoints_G(const std::vector<Arc>& arcs, const std::vector<Point>& points, Unit accuracy,
                                       bool* changed) {
    const ItemStore<Point> index(points);
    std::vector<Arc> pieces;
    pieces.reserve(arcs.size());
    std::vector<Point> near;
    for (const Arc& arc : arcs) {
        near.clear();
        index.ForEachNear(GetExpandedBBox_T(arc, accuracy), [&](size_t i) {
            near.push_back(points[i]);
            return true;
        });
        for (const Arc& piece : arc.SplitNearPoints(near, accuracy)) pieces.push_back(piece);
    }
    if (changed) *changed = pieces != arcs;
    return pieces;
}

// What arcs have in common

// Calls visit(arc, other, piece), until it returns false, for each piece that an arc has in common with one of `others`
// or, if `others` is null, with a later arc of its own list.
template <class F>
static void ForEachCommonPiece_F(const std::vector<Arc>& arcs, const std::vector<Arc>* others, Unit accuracy, F visit) {
    const ItemStore<Arc> index(others ? *others : arcs);
    bool goesOn = true;
    for (size_t i = 0; i < arcs.size() && goesOn; ++i)
        index.ForEachNear(GetExpandedBBox_T(arcs[i], accuracy), [&](size_t j) {
            if (!others && j <= i) return true;
            const Arc& other = index.GetItems()[j];
            for (const Arc& piece : arcs[i].GetIntersectionsWith(other, accuracy).GetArcs())
                goesOn = goesOn && visit(arcs[i], other, piece);
            return goesOn;
        });
}

static std::vector<Arc> GetCommonPieces_F(const std::vector<Arc>& arcs, const std::vector<Arc>* others, Unit accuracy) {
    std::vector<Arc> pieces;
    ForEachCommonPiece_F(arcs, others, accuracy, [&](const Arc&, const Arc&, const Arc& piece) {
        pieces.push_back(piece);
        return true;
    });
    return pieces;
}

std::vector<Arc> GetIntersectionsBetweenArcSets_G(const std::vector<Arc>& arcs, const std::vector<Arc>& others,
                                                  Unit accuracy) {
    return GetCommonPieces_F(arcs, &others, accuracy);
}

std::vector<Arc> GetMutualIntersections_G(const std::vector<Arc>& arcs, Unit accuracy) {
    return ArcsCrossBesidesSharedEnds_G(arcs, accuracy) ? GetCommonPieces_F(arcs, nullptr, accuracy) : arcs;
}

bool ArcsCrossBesidesSharedEnds_G(const std::vector<Arc>& arcs, Unit accuracy) {
    bool cross = false;
    ForEachCommonPiece_F(arcs, nullptr, accuracy, [&](const Arc& arc, const Arc& other, const Arc& piece) {
        const Point p = piece.GetStart();
        cross = !piece.IsPoint(accuracy) || !arc.IsEndPoint(p, 0) || !other.IsEndPoint(p, 0);
        return !cross;
    });
    return cross;
}

std::pair<std::vector<Point>, std::vector<Point>> GetMutualSplitPoints_G(const Arc& a1, const Arc& a2, Unit accuracy) {
    const std::vector<Arc> common = a1.GetIntersectionsWith(a2, accuracy).GetArcs();
    const auto getPoints = [&](const Arc& arc) {
        std::vector<Point> points = {arc.GetStart(), arc.GetEnd()};
        for (const Arc& piece : common) points.insert(points.end(), {piece.GetStart(), piece.GetEnd()});
        SortPointsAlongArc_G(points, arc);
        RemoveConsecutiveNearDuplicates_T(points, accuracy);
        return points;
    };
    return {getPoints(a1), getPoints(a2)};
}

// Chains

namespace {

// Arcs that are found by their ends and taken one by one.
class ArcPool {
public:
    explicit ArcPool(const std::vector<Arc>& arcs)
        : m_Arcs(arcs), m_IsTaken(arcs.size()), m_Ends(CollectArcEndPoints_G(arcs, /*unique=*/false)) {}

    // The first of the remaining arcs that has an end near the point, turned to leave from there.
    SuccessValue_T<Arc> TakeFrom(const Point& p, Unit accuracy) {
        SuccessValue_T<Arc> found;
        m_Ends.ForEachNear(GetExpandedOwnBBox_T(p, accuracy), [&](size_t end) {
            if (m_IsTaken[end / 2] || !m_Ends.GetItems()[end].IsEqualTo(p, accuracy)) return true;
            m_IsTaken[end / 2] = true;
            found = {true, end % 2 ? m_Arcs[end / 2].GetReversed() : m_Arcs[end / 2]};
            return false;
        });
        return found;
    }

private:
    const std::vector<Arc>& m_Arcs;
    std::vector<bool> m_IsTaken;
    ItemStore<Point> m_Ends;
};

}  // namespace

SuccessValue_T<std::vector<Arc>> ChainArcs_G(const std::vector<Arc>& arcs, OpenClosed openClosed, Unit accuracy) {
    if (IsPolyArcSequence_G(arcs, openClosed)) return {true, arcs};
    std::vector<Arc> others(arcs.begin(), arcs.end() - 1), chain = {arcs.back()};
    ArcPool pool(others);
    // Two ends that are near move to the middle between them.
    const auto connect = [](Arc& before, Arc& after) {
        const Point joint = before.GetEnd().GetMidPoint(after.GetStart());
        before = before.GetWithEnds(before.GetStart(), joint);
        after = after.GetWithEnds(joint, after.GetEnd());
    };
    for (bool isReversed = false; chain.size() < arcs.size();) {
        if (SuccessValue_T<Arc> next = pool.TakeFrom(chain.back().GetEnd(), accuracy); next.m_Success) {
            connect(chain.back(), next.m_Value);
            chain.push_back(next.m_Value);
        } else {
            if (isReversed || openClosed == k_Closed) return {};
            chain = GetReversedArcs_G(chain);
            isReversed = true;
        }
    }
    if (openClosed == k_Closed) {
        if (!chain.back().GetEnd().IsEqualTo(chain.front().GetStart(), accuracy)) return {};
        connect(chain.back(), chain.front());
    }
    return {true, std::move(chain)};
}

}  // namespace geom
