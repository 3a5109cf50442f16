#pragma once

#include <optional>

#include "Schema.h"
#include "math/geometry/Arc.h"

// How vertex lists are stored. To work with them, use VertexListProxy.
//
// A path or polygon of OpenAccess has whole-numbered points and nothing else. Exact metres, arcs, widths and
// expressions are stored beside it in application objects (see Schema.h):
//
//     shape -> header -> point <-> point <-> point
//                                    |
//                                   info     only where there is an arc, a width or an expression
//
// What is stored with a point describes the segment that starts there. The segment of the last point
// ends at the first point.
//
// Null reads as an object without values. For an object of another type all functions here throw an oaException.

namespace ponx {

// Messages and assertions about vertex lists name this source.
inline constexpr char k_VertexListFile[] = "products/translators/Pontis/source/VertexListProxy";

inline constexpr double NEAR_DBL_MAX = 1e50;  // a stored number this large means that there is no value
inline constexpr double k_NoWidth = -1;       // any negative width means that there is no width
inline constexpr double k_SamePointTolerance = 1e-9;

constexpr bool IsSet_G(double stored) { return stored < NEAR_DBL_MAX; }
bool IsSamePoint_G(geom::Point p, geom::Point q);  // within the tolerance on each axis

enum ArcType : int {
    k_NoArc = 0,
    k_ArcByHeight = 1,    // p1: the height, negative for a counter-clockwise arc
    k_ArcByCenter = 2,    // p1, p2: the centre; p3: 0 counter-clockwise, else clockwise
    k_ArcByMidPoint = 3,  // p1, p2: the point halfway along it
};

struct ArcParams {
    static ArcParams Read(const oaAppObject* info);
    ArcType GetType() const;  // follows from which parameters are set

    double p1 = k_NoValue, p2 = k_NoValue, p3 = k_NoValue;
};

// The segment that starts at a point. An arc that ends where it starts is a full circle. If it is given by its height,
// that is the diameter, and the circle lies to the right of the point. If it is given by its midpoint, it runs
// counter-clockwise.
struct StoredSegment {
    // `list` is only needed when `point` is its last point.
    static StoredSegment Read(const oaAppObject* list, const oaAppObject* point);

    bool IsCircumference() const { return IsSet_G(arc.p1) && end && IsSamePoint_G(start, *end); }

    // The arc in each of its three forms. Empty without an arc. A segment without an end only has the form that is
    // stored.
    struct Center {
        geom::Point point;
        bool isClockwise;
    };
    std::optional<double> GetHeight() const;
    std::optional<Center> GetCenter() const;
    std::optional<geom::Point> GetMidPoint() const;

    geom::Point start;
    std::optional<geom::Point> end;
    ArcParams arc;

private:
    std::optional<geom::Arc> GetArc() const;
    bool IsCircleAboutCenter() const { return arc.GetType() == k_ArcByCenter && end == start; }
};

// The points of a list in their order. Each comes once, even if a damaged chain leads back into itself. The count in
// the header is ignored.
class VertexChain {
public:
    explicit VertexChain(const oaAppObject* list);

    size_t GetCount() const { return mCount; }
    bool RunsInCircle() const { return mRunsInCircle; }
    // Whether every point leads back to the one before it, and the chain ends where the header says.
    bool IsLinkedBack() const;

    // Calls visit(point, next point), the latter null for the last one.
    template <class F>
    void ForEach(F visit) const {
        oaAppObject* point = mFirst;
        for (size_t left = mCount; left > 0; --left) {
            oaAppObject* const next = left > 1 ? point::mTOVNext.get(point) : nullptr;
            visit(point, next);
            point = next;
        }
    }

private:
    size_t CountUpToRepeat(size_t circleLength) const;

    const oaAppObject* mList;
    oaAppObject* mFirst;
    size_t mCount = 0;
    bool mRunsInCircle = false;
};

inline geom::Point GetPosition_F(const oaAppObject* point) {
    return {point::mTOVX.get(point), point::mTOVY.get(point)};
}
bool HasVertexExpression_F(const oaAppObject* info);  // whether x, y or the width has an expression
bool IsParameterizedInfo_F(const oaAppObject* info);  // whether x, y, the width or the arc has one

oaAppObject* AppendPoint_F(oaAppObject* list, double x, double y);  // null for a null list
oaAppObject* FindOrCreateInfo_F(oaAppObject* point);                // never null
// Sets the arc of the last point, and removes the expression of the former arc. False when the list has no point.
bool SetLastArcParams_F(oaAppObject* list, double p1, double p2, double p3);

}  // namespace ponx
