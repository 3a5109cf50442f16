#pragma once

#include <span>
#include <vector>

#include "math/geometry/ArcList.h"
#include "math/geometry/ItemStore.h"
#include "plinth/RefCounter_T.h"

namespace geom {

class PolyArc
    : public Relations<PolyArc> {  // a chain of arcs; copies share their edges, no operation changes a chain in place
public:
    using Iterator = StoreIterator<PolyArc>;
    explicit PolyArc(OpenClosed oc = k_Open,
                     std::vector<Arc> edges = {});  // also from points, segments, one of each, a circumference
    OpenClosed GetOpenClosed() const;
    std::span<const Arc> GetEdges() const;
    const ItemStore<Arc>* GetStore() const { return m_ImplRefCounter.IsNull() ? nullptr : &*m_ImplRefCounter; }
    Iterator begin(const IteratorFilter&filter = {}) const, begin(const Box&box) const, end() const;
    Area GetSignedArea() const;  // positive for counter-clockwise chains
    int GetWinding(Point p) const;
    PolyArc GetImage(const Motion& m) const;
    int GetApproximationPoints(bool lastPointToo, const CurveApproximation& settings,
                               std::vector<Point>& points) const {
        return GetApproximationPoints_G(GetEdges(), lastPointToo, settings, points);
    }
    template <class F>
    SuccessValue_T<PolyArc> MapEdges(F edit) const;  // under every edit: shares the store when no edge changed
private:
    RefCounter_T<ItemStore<Arc>> m_ImplRefCounter;
    OpenClosed m_OpenClosed;
};
struct PolyArcIntersection {  // a common piece of two chains; the second edge is null when the other shape is none
    Arc m_Arc;
    bool m_SameDirection = true;
    PolyArc::Iterator first, second;
};

}  // namespace geom
