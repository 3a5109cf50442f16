#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "math/geometry/2dgraphics/rpoint.h"
#include "math/geometry/Arc.h"

namespace geom {

// How finely arcs and circles are replaced by points. `Arc`, `Circumference` and `PolyArc` take these settings.
struct CurveApproximation {
    enum : int32_t {
        k_ByCount = 1,          // arcs get the steps of `GetCurveSegmentCount`; otherwise those of their own routines
        k_CapByAngle = 0x10000  // `ArcAngle` also caps steps that `Error` decides, and flat arcs are divided too
    };
    int32_t Mode = k_ByCount;
    double Error = 0;               // metres between an arc and its chords; 0 or less: not used
    Angle ArcAngle{k_Degrees, 15};  // the largest step where `Error` does not decide it
    Azimuth StartAzimuth;           // where a full circle begins, from its centre
    int32_t Max = 8;                // segments for one arc or circle, even if `Error` asks for more; negative: no limit

    void SetCircleDefaults();  // twenty steps a turn
    void Dump() const;
};

// Into how many chords the settings divide a sweep in radians.
uint32_t GetCurveSegmentCount(double radius, double sweep, const CurveApproximation& settings);

// The chord of an arc from its start to its end and its signed height give its circle; the centre counts from the
// start. Points and nearly straight arcs answer false and set the chord's length alone.
bool ArcCenterFromChord(double dx, double dy, double height, double& chord, double& centerX, double& centerY,
                        double& radius);

// Appends the points of a run of vertices with control points between them, and answers how many.
int GetRpointsApproximationPoints_G(std::span<const rpoint> run, bool lastPointToo, const CurveApproximation& settings,
                                    std::vector<Point>& points);

}  // namespace geom
