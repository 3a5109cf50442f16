#pragma once

#include "math/geometry/VPos3D.h"

// Where components, groups, terminals and texts lie. All quantities may be expressions. Reading answers kReadOk in any
// case: an item that is missing or bad stays as it was.

// In the plane: an object is scaled, turned counter-clockwise, mirrored at the y axis, so that x becomes -x, and then
// moved. This is not the order of geom::LinearTransformation, which mirrors first, and at the x axis: there the angle
// of a mirrored object is 180 degrees - `m_Rotation`.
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

struct VTransform3D {  // in space
    VTransform3D();

    geom::VPos3D m_Origin;
    geom::VPos3D m_AxisFrom, m_AxisTo;  // the object's own axis and the one that it is turned into; at first both +z
    Value m_Angle;                      // about that axis
    geom::VPos3D m_Location;
    bool m_Mirror = false;  // only hosts give it a meaning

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
