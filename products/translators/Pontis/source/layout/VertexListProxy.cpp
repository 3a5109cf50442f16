/*
 * Builds, reads and destroys vertex lists, which a design stores as a header object, a chain of
 * point objects and, where needed, an info object per point for width and arc. Nearly all
 * operations run inside Handle with a fallback value, which callers get when the body throws. The
 * writers keep the header's flags in step with the points, and Sane compares the two. A point with
 * expressions also has a manager, owned by a map in the layout view and linked from the point, so
 * both places have to change together.
 */
#include "layout/VertexListProxy.h"

#include "EKUtil.h"
#include "HandlerSet.h"
#include "layout/LayoutView.h"
#include "layout/OAPointMgr.h"
#include "oaDesignExt.h"

namespace ponx {

namespace {

constexpr HandlerSource Handle{k_VertexListFile};
// Typed, because a bare nullptr would give Handle a fallback of another type than the pointers
// that the bodies return.
constexpr oaAppObject* k_None = nullptr;

// Returns what it has checked, so that the check can stand inside an expression, ahead of the
// first use of the object.
template <class Object>
Object* Require(Object* object) {
    EnsureTOVObject_G(object);
    return object;
}

// The point itself is required, but its info is optional: null here means that none was ever made.
const oaAppObject* GetInfo(const oaAppObject* point) { return point::mTOVInfo.get(Require(point)); }
double GetWidth(const oaAppObject* point) { return pointInfo::mTOVWid.get(GetInfo(point)); }
ArcParams GetArcParams(const oaAppObject* point) { return ArcParams::Read(GetInfo(point)); }

void EndManager(oaAppObject* point) {
    if (const OAPointMgr* manager = point::mTOVMgr.get(point)) {
        // Erasing destroys the manager, so the link in the point must go too, or GetPointMgr would
        // hand out a dangling pointer.
        manager->GetView()->GetPointMgrs().erase(point);
        point::mTOVMgr.set(point, nullptr);
    }
}

// The point's manager has to learn of the new arc. Otherwise it would still return the old one, and write the old
// expression back.
bool PushBackArc(oaAppObject* list, double p1, double p2, double p3) {
    return Handle("ponx::VertexListProxy::PushBackArcParam", false, [&] {
        oaAppObject* const last = polyArcHdr::mTOVLast.get(list);
        const bool hasExpression = HasVertexExpression_F(point::mTOVInfo.get(last));
        // Only a height leaves p2 unset. A midpoint or a center is refused here, before anything
        // is written, if the point has a vertex expression.
        if (hasExpression && IsSet_G(p2)) return false;
        if (!SetLastArcParams_F(list, p1, p2, p3)) return false;
        // Without an expression the manager can simply go, since GetPointMgr makes a new one from
        // the stored data on demand. This waits until the arc is stored, so a failed write leaves
        // the manager as it was.
        if (!hasExpression)
            EndManager(last);
        else if (OAPointMgr* manager = point::mTOVMgr.get(last))
            manager->ReadArc();
        return true;
    });
}

// Hands one form of the point's arc to `take`, if there is one.
template <class Form, class Take>
bool QueryArc(const oaAppObject* list, const oaAppObject* point, Form (StoredSegment::*get)() const, Take take) {
    return Handle("ponx::VertexListProxy::GetArcParam", false, [&] {
        // The list matters for the last point, whose segment ends at the first. As `take` runs
        // only when a form was found, the caller's output variables stay untouched otherwise.
        const Form form = (StoredSegment::Read(list, Require(point)).*get)();
        if (form) take(*form);
        return form.has_value();
    });
}

}  // namespace

const VertexListProxy& GetVertexListProxy_G() {
    static constexpr VertexListProxy proxy;
    return proxy;
}

LayoutView* VertexListProxy::GetOwningLayout(const oaAppObject* object) const {
    return Handle("ponx::VertexListProxy::GetOwningLayout", static_cast<LayoutView*>(nullptr),
                  [&] { return oaDesignExt::GetLayout(Require(object)->getDatabase()); });
}

// Writing

oaAppObject* VertexListProxy::Create(const LayoutView* view) const {
    return Handle("ponx::VertexListProxy::Create", k_None, [&] {
        // A null view and a view without a design fail in the same check, so both are reported and
        // give null.
        oaDesign* design = Require(view ? view->GetDesign() : nullptr);
        return oaAppObject::create(oaAppObjectDef::get(polyArcHdr::k_Type), design);
    });
}

bool VertexListProxy::PushBackPoint(oaAppObject* list, double x, double y, double width) const {
    return Handle("ponx::VertexListProxy::PushBackPoint", false, [&] {
        oaAppObject* added = AppendPoint_F(Require(list), x, y);
        // A width of 0 counts as a width; only a negative one means none, and then no info object
        // is made. The header's flag has to follow, because Sane compares it with the points.
        if (width >= 0) {
            pointInfo::mTOVWid.set(FindOrCreateInfo_F(added), width);
            polyArcHdr::mTOVHasWidth.set(list, true);
        }
        return true;
    });
}

bool VertexListProxy::PushBackArcParam(oaAppObject* list, double height) const {
    return IsSet_G(height) && PushBackArc(list, height, k_NoValue, k_NoValue);
}

bool VertexListProxy::PushBackArcParam(oaAppObject* list, double midX, double midY) const {
    return IsSet_G(midX) && IsSet_G(midY) && PushBackArc(list, midX, midY, k_NoValue);
}

// The direction is stored as 1 or 0 in the third parameter. Even the 0 is a set value, which tells
// this form from a midpoint, where that parameter is k_NoValue.
bool VertexListProxy::PushBackArcParam(oaAppObject* list, double centerX, double centerY, bool clockwise) const {
    return IsSet_G(centerX) && IsSet_G(centerY) && PushBackArc(list, centerX, centerY, clockwise ? 1 : 0);
}

bool VertexListProxy::Destroy(oaAppObject* list) const {
    return !list || Handle("ponx::VertexListProxy::Destroy", false, [&] {
        const VertexChain chain(list);
        // This throws, before anything is destroyed, if the info of a point has the wrong type: it might be the header
        // or another point.
        chain.ForEach([](const oaAppObject* point, const oaAppObject*) { GetWidth(point); });
        // The order matters: the view's map is keyed by the point, and the info can only be
        // reached through it, so the point goes after both. The header goes last.
        chain.ForEach([&](oaAppObject* point, const oaAppObject*) {
            EndManager(point);
            if (oaAppObject* info = point::mTOVInfo.get(point)) info->destroy();
            point->destroy();
        });
        list->destroy();
        return true;
    });
}

// The header

int VertexListProxy::Size(const oaAppObject* list) const {
    // This is the stored count, not a fresh one; in a damaged list it can differ from the number
    // of points in the chain.
    return Handle("ponx::VertexListProxy::Size", 0, [&] { return polyArcHdr::mTOVNP.get(list); });
}

bool VertexListProxy::HasArc(const oaAppObject* list) const {
    return Handle("ponx::VertexListProxy::HasArc", false, [&] { return polyArcHdr::mTOVHasArc.get(list); });
}

bool VertexListProxy::HasWidthOverides(const oaAppObject* list) const {
    return Handle("ponx::VertexListProxy::HasWidthOverides", false, [&] { return polyArcHdr::mTOVHasWidth.get(list); });
}

bool VertexListProxy::IsParameterized(const oaAppObject* list) const {
    return Handle("ponx::VertexListProxy::IsParameterized", false, [&] { return polyArcHdr::mTOVHasParam.get(list); });
}

bool VertexListProxy::Sane(const oaAppObject* list) const {
    return Handle("ponx::VertexListProxy::Sane", false, [&] {
        const VertexChain chain(list);
        bool hasArc = false, hasWidth = false, hasExpression = false;
        // The flags are worked out afresh from the points and must match the header both ways: a
        // header that claims an arc fails if no point has one, just as one that denies an existing
        // arc does.
        chain.ForEach([&](const oaAppObject* point, const oaAppObject*) {
            hasArc |= GetArcParams(point).GetType() != k_NoArc;
            hasWidth |= GetWidth(point) >= 0;
            hasExpression |= IsParameterizedInfo_F(GetInfo(point));
        });
        return !chain.RunsInCircle() && chain.IsLinkedBack() && std::cmp_equal(Size(list), chain.GetCount()) &&
               HasArc(list) == hasArc && HasWidthOverides(list) == hasWidth && IsParameterized(list) == hasExpression;
    });
}

// Walking

oaAppObject* VertexListProxy::GetFirst(const oaAppObject* list) const {
    return Handle("ponx::VertexListProxy::GetFirst", k_None, [&] { return polyArcHdr::mTOVFirst.get(list); });
}

oaAppObject* VertexListProxy::GetNext(const oaAppObject* point) const {
    // There is no Require here, since null is the normal end of a walk and may be passed on.
    return Handle("ponx::VertexListProxy::GetNext", k_None, [&] { return point::mTOVNext.get(point); });
}

oaAppObject* VertexListProxy::GetPrev(const oaAppObject* point) const {
    return Handle("ponx::VertexListProxy::GetPrev", k_None, [&] { return point::mTOVPrev.get(point); });
}

// Stops early at the end of the chain: from the second of three points, a count of 5 gives null
// after two steps. A count of 0 or less returns the point itself.
oaAppObject* VertexListProxy::StepForward(oaAppObject* point, int count) const {
    for (; point && count > 0; --count) point = GetNext(point);
    return point;
}

oaAppObject* VertexListProxy::StepBack(oaAppObject* point, int count) const {
    for (; point && count > 0; --count) point = GetPrev(point);
    return point;
}

// Points

double VertexListProxy::X(const oaAppObject* point) const {
    // The fallback is k_NoValue because 0 would be a valid coordinate.
    return Handle("ponx::VertexListProxy::X", k_NoValue, [&] { return point::mTOVX.get(Require(point)); });
}

double VertexListProxy::Y(const oaAppObject* point) const {
    return Handle("ponx::VertexListProxy::Y", k_NoValue, [&] { return point::mTOVY.get(Require(point)); });
}

double VertexListProxy::Width(const oaAppObject* point) const {
    return Handle("ponx::VertexListProxy::Width", k_NoWidth, [&] { return GetWidth(point); });
}

bool VertexListProxy::SamePoint(const oaAppObject* p, const oaAppObject* q) const {
    // Null is ruled out before any position is read, so it gives a plain false.
    return Handle("ponx::VertexListProxy::SamePoint", false,
                  [&] { return p && q && IsSamePoint_G(GetPosition_F(p), GetPosition_F(q)); });
}

// Arcs

ArcType VertexListProxy::GetArcType(const oaAppObject* point) const {
    return Handle("ponx::VertexListProxy::GetArcType", k_NoArc, [&] { return GetArcParams(point).GetType(); });
}

bool VertexListProxy::IsCurSegArc(const oaAppObject* point) const {
    // All three forms of PushBackArcParam fill p1, so it alone tells whether an arc was stored.
    return Handle("ponx::VertexListProxy::IsCurSegArc", false, [&] { return IsSet_G(GetArcParams(point).p1); });
}

bool VertexListProxy::IsCurSegCircumference(const oaAppObject* list, const oaAppObject* point) const {
    return Handle("ponx::VertexListProxy::IsCurSegCircumference", false,
                  [&] { return StoredSegment::Read(list, Require(point)).IsCircumference(); });
}

bool VertexListProxy::GetArcParam(const oaAppObject* list, const oaAppObject* point, double& height) const {
    return QueryArc(list, point, &StoredSegment::GetHeight, [&](double found) { height = found; });
}

bool VertexListProxy::GetArcParam(const oaAppObject* list, const oaAppObject* point, double& midX, double& midY) const {
    return QueryArc(list, point, &StoredSegment::GetMidPoint, [&](geom::Point mid) { midX = mid.m_X, midY = mid.m_Y; });
}

bool VertexListProxy::GetArcParam(const oaAppObject* list, const oaAppObject* point, double& centerX, double& centerY,
                                  bool& clockwise) const {
    return QueryArc(list, point, &StoredSegment::GetCenter, [&](const StoredSegment::Center& center) {
        centerX = center.point.m_X, centerY = center.point.m_Y, clockwise = center.isClockwise;
    });
}

// Expressions

bool VertexListProxy::GetPoint(const oaAppObject* list, oaAppObject* point, Value& x, Value& y, Value& arc,
                               Value& width) const {
    return Handle("ponx::VertexListProxy::GetPoint", false, [&] {
        const StoredSegment segment = StoredSegment::Read(Require(list), Require(point));
        // Without a view, a point whose manager doesn't exist yet would get none below, and its
        // stored numbers would pass for a point without expressions.
        if (!GetOwningLayout(point)) return false;
        if (const OAPointMgr* manager = FindExpressions(list, point)) return manager->GetParams(x, y, arc, width);
        x = segment.start.m_X;
        y = segment.start.m_Y;
        arc = segment.GetHeight().value_or(0);
        width = GetWidth(point);
        return true;
    });
}

// Makes a manager only if the info is marked as parameterized; otherwise it returns one that
// already exists, or null.
const OAPointMgr* VertexListProxy::FindExpressions(const oaAppObject* list, oaAppObject* point) const {
    const oaAppObject* info = GetInfo(point);
    return info ? GetPointMgr(list, point, IsParameterizedInfo_F(info)) : nullptr;
}

OAPointMgr* VertexListProxy::GetPointMgr(const oaAppObject* /*list*/, oaAppObject* point, bool create) const {
    OAPointMgr* manager = point::mTOVMgr.get(point);
    if (manager || !point || !create) return manager;
    LayoutView* view = GetOwningLayout(point);
    if (!view) return nullptr;
    // The map holds the manager itself and the point only its address, so an entry must stay in
    // place until EndManager removes it.
    manager = &view->GetPointMgrs().try_emplace(point, point, view).first->second;
    point::mTOVMgr.set(point, manager);
    // Only a new manager is filled from the stored data. An existing one is returned above as it
    // is, which is why PushBackArc has to tell it of a new arc.
    manager->DoDataExchange(/*read=*/true);
    return manager;
}

}  // namespace ponx
