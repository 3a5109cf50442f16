#pragma once

#include "math/geometry/VPos3D.h"

// Where components, groups, terminals and texts lie. All quantities may be expressions. DoDataExchange always returns
// kReadOk: an item that is missing or bad keeps its value.

// A placement in the plane. The object is scaled, turned counter-clockwise, mirrored at the y axis (x becomes -x) and
// then moved. geom::LinearTransformation has another order: it mirrors first, and at the x axis. There a mirrored
// object has the angle 180 degrees - `m_Rotation`.
struct VTransformation {
    Value m_Scale{1.0, Units::kNone};
    Value m_Rotation{Units::kDegree};
    bool m_Mirror = false;
    Value m_X, m_Y;

    io::ReadError DoDataExchange(io::CBlock& func, bool read);

    static void Fields(auto& f) {
        f(L"x", &VTransformation::m_X);
        f(L"y", &VTransformation::m_Y);
        f(L"r", &VTransformation::m_Rotation);
        f(L"s", &VTransformation::m_Scale);
        f(L"m", &VTransformation::m_Mirror);
    }
};

struct VTransform3D {  // a placement in space
    VTransform3D();

    geom::VPos3D m_Origin;
    geom::VPos3D m_AxisFrom, m_AxisTo;  // the object's own axis, and the axis that it is turned into; +z by default
    Value m_Angle;                      // about `m_AxisTo`
    geom::VPos3D m_Location;
    bool m_Mirror = false;  // only hosts know what it means

    // Older records hold the location as an offset from the origin.
    io::ReadError DoDataExchange(io::CBlock& func, bool read);

    static void Fields(auto& f) {
        f(L"ori", &VTransform3D::m_Origin);
        f(L"af", &VTransform3D::m_AxisFrom);
        f(L"at", &VTransform3D::m_AxisTo);
        f(L"ang", &VTransform3D::m_Angle);
        f(L"loc", &VTransform3D::m_Location);
        f(L"mir", &VTransform3D::m_Mirror);
    }
};
