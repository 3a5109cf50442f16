/*
 * Computes the arcs of stored segments, walks the linked points of a list, and extends such lists.
 * A segment gathers its two ends and its arc parameters first, and converts the arc to a height,
 * centre or midpoint only on request. A chain counts its points when it is made, and its walks
 * rely on that count, so they end even in a damaged list. When writing, append a point first and
 * set its arc next, because the arc goes to whichever point is last.
 */
#include "layout/VertexList.h"

#include "math/geometry/Segment.h"
#include "plinth/Report.h"

namespace ponx {

using geom::Arc, geom::Point;

static constexpr AssertSource Assert{k_VertexListFile};

bool IsSamePoint_G(Point p, Point q) {
    const auto isSame = [](double a, double b) {
        // Points 5e-10 apart on an axis are the same, points 2e-9 apart are not. As a and b are
        // never subtracted from each other, two equal infinities count as the same, too.
        return !(a - k_SamePointTolerance > b) && !(b - k_SamePointTolerance > a);
    };
    return isSame(p.m_X, q.m_X) && isSame(p.m_Y, q.m_Y);
}

// Arcs

ArcParams ArcParams::Read(const oaAppObject* info) {
    return {pointInfo::mTOVArcP1.get(info), pointInfo::mTOVArcP2.get(info), pointInfo::mTOVArcP3.get(info)};
}

ArcType ArcParams::GetType() const {
    // Only p1 means a height, p1 and p2 a midpoint, and all three a centre. Other combinations are
    // no arc.
    if (!IsSet_G(p1)) return k_NoArc;
    if (!IsSet_G(p3)) return IsSet_G(p2) ? k_ArcByMidPoint : k_ArcByHeight;
    return IsSet_G(p2) ? k_ArcByCenter : k_NoArc;
}

StoredSegment StoredSegment::Read(const oaAppObject* list, const oaAppObject* point) {
    StoredSegment segment{GetPosition_F(point), {}, ArcParams::Read(point::mTOVInfo.get(point))};
    const oaAppObject* next = point::mTOVNext.get(point);
    // In a list of one point this is the point itself, so an arc there is a full circle.
    if (const oaAppObject* last = next ? next : polyArcHdr::mTOVFirst.get(list)) segment.end = GetPosition_F(last);
    return segment;
}

std::optional<Arc> StoredSegment::GetArc() const {
    if (!end) return {};
    const Point stored(arc.p1, arc.p2);
    switch (arc.GetType()) {
        case k_NoArc: break;
        case k_ArcByHeight: return Arc(start, *end, arc.p1);
        case k_ArcByCenter: return MakeArc_G({start, *end}, arc.p3 != 0 ? geom::k_CW : geom::k_CCW, stored);
        case k_ArcByMidPoint:
            if (!IsCircumference()) return MakeArcThroughPoints_G(start, stored, *end);
            // Start and end coincide, so three points wouldn't determine the circle. The distance
            // to the midpoint is the diameter, and the minus sign makes it counter-clockwise: from
            // (0, 0) with midpoint (2, 0) the height is -2.
            return Arc(start, start, -start.GetDistance(stored), GetAzimuthBetween_G(start, stored));
    }
    return {};
}

std::optional<double> StoredSegment::GetHeight() const {
    if (arc.GetType() == k_ArcByHeight) return arc.p1;
    // A height doesn't tell in which direction the centre lies, so this case is reported. The
    // diameter is still returned: start (0, 0), centre (1, 0) and p3 = 0 give -2.
    if (!Assert(!IsCircleAboutCenter(), "Full circle can't not be deterministic by only arch height and one point.")) {
        const double diameter = 2 * start.GetDistance({arc.p1, arc.p2}).ToDouble();
        return arc.p3 != 0 ? diameter : -diameter;
    }
    if (const std::optional<Arc> whole = GetArc()) return whole->GetHeight().ToDouble();
    return {};
}

std::optional<StoredSegment::Center> StoredSegment::GetCenter() const {
    if (arc.GetType() == k_ArcByCenter) return Center{{arc.p1, arc.p2}, arc.p3 != 0};
    if (const std::optional<Arc> whole = GetArc()) return Center{whole->GetCenter(), !whole->IsCCW()};
    return {};
}

std::optional<Point> StoredSegment::GetMidPoint() const {
    if (arc.GetType() == k_ArcByMidPoint) return Point(arc.p1, arc.p2);
    // The start mirrored at the centre, whichever way the circle runs: start (0, 0) and centre (1,
    // 0) give (2, 0).
    if (IsCircleAboutCenter()) return Point(2 * arc.p1 - start.m_X, 2 * arc.p2 - start.m_Y);
    if (const std::optional<Arc> whole = GetArc()) return whole->GetMidPoint();
    return {};
}

// The chain

// To notice a circle, this marks the point that it has reached after 1, 2, 4, ... points. Once the mark lies in the
// circle and stays there for a whole round, the walk comes back to it.
VertexChain::VertexChain(const oaAppObject* list) : mList(list), mFirst(polyArcHdr::mTOVFirst.get(list)) {
    const oaAppObject* mark = nullptr;
    size_t countAtMark = 0;
    for (const oaAppObject* point = mFirst; point; point = point::mTOVNext.get(point)) {
        ++mCount;
        if (point == mark) {
            mRunsInCircle = true;
            // If A, B, C lead back to B, the mark is set on B at count 2 and met again at count 4,
            // so the circle has length 2.
            mCount = CountUpToRepeat(mCount - countAtMark);
            return;
        }
        if (mCount >= 2 * countAtMark) mark = point, countAtMark = mCount;
    }
}

// Two walkers, one ahead of the other by the length of the circle, meet where the circle begins.
size_t VertexChain::CountUpToRepeat(size_t circleLength) const {
    const oaAppObject *behind = mFirst, *ahead = mFirst;
    size_t count = 0;
    // For A, B, C and back to B, `ahead` first takes two steps alone, to C. With the third step
    // both stand on B, and the count is 3, the number of different points.
    for (; count < circleLength || ahead != behind; ++count) {
        ahead = point::mTOVNext.get(ahead);
        if (count >= circleLength) behind = point::mTOVNext.get(behind);
    }
    return count;
}

bool VertexChain::IsLinkedBack() const {
    const oaAppObject* last = nullptr;
    bool isLinked = true;
    ForEach([&](const oaAppObject* point, const oaAppObject*) {
        // `last` starts as null, so the first point must have no predecessor.
        isLinked &= point::mTOVPrev.get(point) == last;
        last = point;
    });
    return isLinked && last == polyArcHdr::mTOVLast.get(mList);
}

bool HasVertexExpression_F(const oaAppObject* info) {
    using namespace pointInfo;
    for (const auto* expression : {&mTOVXPtzn, &mTOVYPtzn, &mTOVWidthPtzn})
        if (!expression->get(info).empty()) return true;
    return false;
}

bool IsParameterizedInfo_F(const oaAppObject* info) {
    return HasVertexExpression_F(info) || !pointInfo::mTOVArcP1Ptzn.get(info).empty();
}

// Writing

static bool HasExpressions(const oaAppObject* list) {
    bool hasAny = false;
    VertexChain(list).ForEach([&](const oaAppObject* point, const oaAppObject*) {
        hasAny = hasAny || IsParameterizedInfo_F(point::mTOVInfo.get(point));
    });
    return hasAny;
}

oaAppObject* AppendPoint_F(oaAppObject* list, double x, double y) {
    if (!list) return nullptr;
    oaAppObject* const last = polyArcHdr::mTOVLast.get(list);
    oaAppObject* const added = oaAppObject::create(oaAppObjectDef::get(point::k_Type), list->getDatabase());
    point::mTOVX.set(added, x);
    point::mTOVY.set(added, y);
    // The old last point is linked to the new one before the header moves on, since it is reached
    // only through the header.
    if (last) {
        point::mTOVNext.set(last, added);
        point::mTOVPrev.set(added, last);
    } else {
        polyArcHdr::mTOVFirst.set(list, added);
    }
    polyArcHdr::mTOVLast.set(list, added);
    // The sum is formed in 64 bits, so even the largest stored count causes no signed overflow in
    // the addition.
    polyArcHdr::mTOVNP.set(list, std::int32_t(polyArcHdr::mTOVNP.get(list) + 1LL));
    return added;
}

oaAppObject* FindOrCreateInfo_F(oaAppObject* point) {
    if (oaAppObject* info = point::mTOVInfo.get(point)) return info;
    oaAppObject* const info = oaAppObject::create(oaAppObjectDef::get(pointInfo::k_Type), point->getDatabase());
    point::mTOVInfo.set(point, info);
    return info;
}

bool SetLastArcParams_F(oaAppObject* list, double p1, double p2, double p3) {
    oaAppObject* const last = polyArcHdr::mTOVLast.get(list);
    if (!last) return false;
    oaAppObject* const info = FindOrCreateInfo_F(last);
    pointInfo::mTOVArcP1.set(info, p1);
    pointInfo::mTOVArcP2.set(info, p2);
    pointInfo::mTOVArcP3.set(info, p3);
    polyArcHdr::mTOVHasArc.set(list, true);
    // Left in place, the old expression would still describe p1 of the former arc.
    if (!pointInfo::mTOVArcP1Ptzn.get(info).empty()) {
        pointInfo::mTOVArcP1Ptzn.set(info, {});
        // Removing an expression can only clear this flag, so the list is searched only while it
        // is set. It stays set if another expression remains, such as a width on an earlier point.
        if (polyArcHdr::mTOVHasParam.get(list)) polyArcHdr::mTOVHasParam.set(list, HasExpressions(list));
    }
    return true;
}

}  // namespace ponx
