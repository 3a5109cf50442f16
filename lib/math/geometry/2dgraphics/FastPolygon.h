#pragma once

#include <cstdint>
#include <memory>

#include "math/geometry/2dgraphics/rpoint.h"
#include "math/geometry/Box.h"

namespace geom {

enum class Sense : int32_t { kUnknown = 0, kClockwise = 1, kCounterClockwise = 2 };  // not the codes of CwCcw
class CFastPolygonBaseImpl {  // flat, parametric and holed ones derive from it
public:
    virtual ~CFastPolygonBaseImpl() = default;

protected:
    bool m_Closed = false;
    int32_t m_ControlPoints = 0;
    Sense m_Sense = Sense::kUnknown;
    mutable Box m_Box;  // empty: not yet computed
};
class CFastPolygon {  // a handle; copies share until one is changed
    std::shared_ptr<CFastPolygonBaseImpl> m_Impl;
    int32_t m_Flags = 0, m_UserData = 0;  // flag 0x4: hole to be removed, 0x10: copied deeply
};

}  // namespace geom
