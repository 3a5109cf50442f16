#pragma once

#include "math/geometry/Point.h"
#include "plinth/Value.h"

namespace geom {

class VPoint : public IReceiver {  // a point, or control point, whose coordinates may be expressions
public:
    VPoint(const VPoint& p);      // a copy has no owner
    VPoint(VPoint&& p) noexcept;  // a move keeps it; both make the new object the owner of its two values
    void ReceiveMsg(const Msg& message) override;
    Value mX, mY;

private:
    IReceiver* m_Owner = nullptr;
};

}  // namespace geom
