#pragma once

#include <cstdint>
#include <memory>

#include "math/geometry/Box.h"

namespace geom {

class IRTGeometry {  // an entry of the R-tree
public:
    virtual ~IRTGeometry() = default;
    virtual Box GetBBox() const = 0;
    virtual bool IsEqualTo(const IRTGeometry& other) const = 0;
    virtual std::unique_ptr<IRTGeometry> Clone() const = 0;
    // with a body of their own: SetLeaf GetLeaf SetQueryStamp GetQueryStamp IntersectsWith GetDistance
    // GetDistanceSegment GetId Dump
};
template <class G, class A>
class RTGeometryAttrib : public IRTGeometry {  // a box or point with the caller's value
    G m_Geometry;
    A m_Attribute;
    int32_t m_QueryStamp = -1;
};

}  // namespace geom
