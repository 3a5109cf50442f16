#include <cmath>
#include <utility>

#include "EKUtil.h"
#include "HandlerSet.h"
#include "layout/LayoutView.h"
#include "layout/OAPointMgr.h"
#include "layout/VertexListProxy.h"

namespace ponx {

using geom::Point, geom::rpoint, geom::Sense, geom::VPoint;

namespace {

constexpr HandlerSource Handle{k_VertexListFile};

rpoint GetControlPoint(double height) { return {height, rpoint::k_ControlPt}; }

// Throws for a number that can't be a length. Among the entries of an outline, such a y might even be taken for the
// mark of a control point.
void RequireLength(double stored) {
    if (!IsSet_G(std::abs(stored))) throw tov::Exception{L"Vertex list holds a number that is no length."};
}

void RequireLengths(Point vertex) {
    RequireLength(vertex.m_X);
    RequireLength(vertex.m_Y);
}

ArcParams ReadArc(const oaAppObject* point) {
    const oaAppObject* info = point::mTOVInfo.get(point);
    if (!info) return {};
    const ArcParams arc = ArcParams::Read(info);
    for (const double stored : {arc.p1, arc.p2})
        if (IsSet_G(stored)) RequireLength(stored);
    return arc;
}

// With only a wrong count, or only wrong links back, the outline is whole. Both together show that points are lost.
void ReportDamage(const oaAppObject* list, const VertexChain& chain) {
    Handle("ponx::VertexListProxy::GetNext", false, [&] {
        if (chain.RunsInCircle()) throw tov::Exception{L"Vertex list leads back into itself."};
        if (std::cmp_not_equal(polyArcHdr::mTOVNP.get(list), chain.GetCount()) && !chain.IsLinkedBack())
            throw tov::Exception{L"Vertex list is torn; its outline has other points than were stored."};
        return true;
    });
}

constexpr size_t k_CircleEntries = 4;

// Appends the start of a full circle and its two halves, the second of which ends at the entry that follows. False for
// other segments, and for circles without size.
template <class Entry>
bool AppendCircle(const StoredSegment& segment, std::vector<Entry>& entries) {
    const ArcParams& arc = segment.arc;
    if (!segment.IsCircumference() || arc.GetType() == k_NoArc) return false;
    if (arc.GetType() == k_ArcByHeight ? arc.p1 == 0 : Point(arc.p1, arc.p2) == segment.start) return false;
    RequireLengths(segment.start);
    const auto [center, isClockwise] = *segment.GetCenter();
    const double radius = segment.start.GetDistance(center).ToDouble();
    RequireLength(radius);
    const Point half = GetControlPoint(isClockwise ? radius : -radius);
    for (const Point& entry : {segment.start, half, center + (center - segment.start), half})
        entries.emplace_back(entry);
    return true;
}

// Appends the entries of a list. For every point this calls append(point, its segment, whether it is the last), which
// returns whether it has appended a full circle. getPosition(point) tells where a point lies.
template <class Entry, class GetPosition, class Append>
void Collect(const oaAppObject* list, bool closed, std::vector<Entry>& entries, GetPosition getPosition,
             Append append) {
    const VertexChain chain(list);
    ReportDamage(list, chain);
    if (chain.GetCount() == 0) return;
    entries.reserve(entries.size() + chain.GetCount() + closed);
    const Point first = getPosition(polyArcHdr::mTOVFirst.get(list));
    StoredSegment segment{{}, first, {}};
    bool isCircle = false;
    chain.ForEach([&](oaAppObject* point, oaAppObject* next) {
        segment = {*segment.end, next ? getPosition(next) : first, ReadArc(point)};
        isCircle = append(point, segment, !next);
    });
    if (closed || !entries.back().IsControlPt()) return;
    if (isCircle)
        entries.push_back(Entry(entries[entries.size() - k_CircleEntries]));
    else
        entries.pop_back();
}

// For segments that AppendCircle has refused: if such a segment ends where it starts, it has no arc.
double GetHeightUnlessCircle(const StoredSegment& segment) {
    const double height = segment.IsCircumference() ? 0 : segment.GetHeight().value_or(0);
    RequireLength(height);  // a midpoint in line with the ends, but not between them, gives an infinite height
    return height;
}

// If two vertices in a row lie in the same place, only the later one is kept.
bool AppendNumbers(const StoredSegment& segment, bool isLast, std::vector<rpoint>& entries) {
    if (AppendCircle(segment, entries)) return true;
    RequireLengths(segment.start);
    if (!isLast && IsSamePoint_G(segment.start, *segment.end)) return false;
    entries.emplace_back(segment.start);
    if (const double height = GetHeightUnlessCircle(segment); height != 0) entries.push_back(GetControlPoint(height));
    return false;
}

void RepeatFirst(std::vector<rpoint>& entries) {
    if (!entries.empty() && !entries.back().IsEqualTo(entries.front(), k_SamePointTolerance))
        entries.push_back(entries.front());
}

bool HasTopBlock(const oaDesign* design) { return design && design->getTopBlock(); }

}  // namespace

// Point arrays

oaAppObject* VertexListProxy::CreateFromOAPointArray(const LayoutView* view, const oaPointArray& points) const {
    if (!view || points.empty()) return nullptr;
    if (!view->GetDesign()) return Create(view);  // reports that there is no design
    if (!HasTopBlock(view->GetDesign())) return nullptr;
    const DbUnits units(*view->GetDesign());
    oaAppObject* list = Create(view);
    if (list)
        for (const oaPoint& point : points) PushBackPoint(list, units.ToMetres(point.x), units.ToMetres(point.y));
    return list;
}

bool VertexListProxy::GetOAPointArray(const oaAppObject* list, oaPointArray& points, bool closed) const {
    return Handle("ponx::VertexListProxy::GetOAPointArray", false, [&] {
        if (!list || !HasTopBlock(list->getDatabase())) return false;
        const DbUnits units(*list);
        const VertexChain chain(list);
        ReportDamage(list, chain);
        chain.ForEach([&](const oaAppObject* point, const oaAppObject*) {
            points.push_back(units.ToUnits(GetPosition_F(point)));
        });
        points.compress(closed);
        return true;
    });
}

// Outlines

CFastPolygon ToFastPolygon_G(std::span<const oaPoint> points, const DbUnits& units, bool closed) {
    std::vector<rpoint> entries;
    entries.reserve(points.size() + closed);
    for (const oaPoint& point : points) {
        const Point vertex = units.ToMetres(point);
        if (!entries.empty() && IsSamePoint_G(entries.back(), vertex)) entries.pop_back();
        entries.emplace_back(vertex);
    }
    if (closed) RepeatFirst(entries);
    return {std::move(entries), closed, Sense::kCounterClockwise};
}

void VertexListProxy::GetFastPolygon(CFastPolygon& polygon, const oaAppObject* list, bool closed, bool clockwise,
                                     bool useVariables, IReceiver* variables) const {
    const Sense sense = clockwise ? Sense::kClockwise : Sense::kCounterClockwise;
    if (!list) {
        polygon = {};
    } else if (IsParameterized(list)) {
        std::vector<VPoint> entries;
        CollectVPoints(list, entries, closed);
        polygon = useVariables ? CFastPolygon(std::move(entries), closed, sense, variables)
                               : CFastPolygon(entries, closed, sense);
    } else {
        std::vector<rpoint> entries;
        CollectPoints(list, entries, closed);
        polygon = CFastPolygon(std::move(entries), closed, sense);
    }
}

void VertexListProxy::CollectPoints(const oaAppObject* list, std::vector<rpoint>& entries, bool closed) const {
    const bool isWhole = Handle("ponx::VertexListProxy::CollectPoints", false, [&] {
        Collect(list, closed, entries, GetPosition_F,
                [&](const oaAppObject*, const StoredSegment& segment, bool isLast) {
                    return AppendNumbers(segment, isLast, entries);
                });
        if (closed) RepeatFirst(entries);
        return true;
    });
    if (!isWhole) entries.clear();
}

void VertexListProxy::CollectVPoints(const oaAppObject* list, std::vector<VPoint>& entries, bool closed) const {
    int unit = Units::kNone;
    if (const LayoutView* view = GetOwningLayout(list)) view->GetDesignUnit(Units::kLength, unit);
    const bool isWhole = Handle("ponx::VertexListProxy::CollectVPoints", false, [&] {
        // Variables may have changed since the numbers were stored, so they decide which arcs are full circles.
        const auto getPosition = [&](oaAppObject* point) {
            const Point stored = GetPosition_F(point);
            const OAPointMgr* manager = FindExpressions(list, point);
            if (!manager) return stored;
            Value x, y, height, width;
            manager->GetParams(x, y, height, width);
            return Point(GetAmount_G(x, stored.m_X), GetAmount_G(y, stored.m_Y));
        };
        Collect(list, closed, entries, getPosition, [&](oaAppObject* point, StoredSegment segment, bool) {
            Value x(segment.start.m_X, unit), y(segment.start.m_Y, unit), height(unit), width;
            const OAPointMgr* manager = FindExpressions(list, point);
            if (manager) {
                manager->GetParams(x, y, height, width);
                segment.arc = {height.GetValue()};
            }
            if (AppendCircle(segment, entries)) {
                if (!manager) return true;
                const size_t first = entries.size() - k_CircleEntries;
                for (VPoint* entry : {&entries[first], &entries[first + 2]})  // both ends of a diameter
                    *entry = VPoint(x, y) += entry->GetPoint() - segment.start;
                return true;
            }
            if (!manager) height = GetHeightUnlessCircle(segment);
            for (const Value* each : {&x, &y})  // a number that an expression replaces may be anything
                if (each->IsPlainNumber()) RequireLength(each->GetValue());
            entries.emplace_back(x, y);
            if (!height.IsPlainNumber() || height.GetValue() != 0)
                entries.emplace_back(height, Value(rpoint::k_ControlPt, Units::kNone));
            return false;
        });
        return true;
    });
    if (!isWhole) entries.clear();
}

}  // namespace ponx
