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
        k_ByCount = 1,  // `GetCurveSegmentCount` divides arcs; without this flag `Arc` does
        // `ArcAngle` limits the steps even where `Error` decides them, and arcs that are flatter than `Error` are
        // divided, too.
        k_CapByAngle = 0x10000
    };
    int32_t Mode = k_ByCount;
    double Error = 0;  // the largest distance of an arc from its chords, in metres; not used if 0 or less
    // The largest step, unless `Error` decides it. When this saves a chord, the steps may be up to a fifth larger.
    Angle ArcAngle{k_Degrees, 15};
    Azimuth StartAzimuth;  // the direction from the centre in which a full circle begins
    // The most segments for one arc or circle, even if `Error` asks for more. Circles may round this up to a multiple
    // of four. A negative number means no limit.
    int32_t Max = 8;

    void SetCircleDefaults();  // twenty steps a turn
    void Dump() const;
};

// The number of chords into which the settings divide a sweep in radians.
uint32_t GetCurveSegmentCount(double radius, double sweep, const CurveApproximation& settings);

// Finds the circle of an arc. (`dx`, `dy`) is the vector from its start to its end. The height is signed. The centre is
// given relative to the start. For a point or a nearly straight arc the result is false, and only `chord` is set, to
// the length of the chord.
bool ArcCenterFromChord(double dx, double dy, double height, double& chord, double& centerX, double& centerY,
                        double& radius);

// Appends the points of a run of vertices with control points between them, and returns their number.
int GetRpointsApproximationPoints_G(std::span<const rpoint> run, bool lastPointToo, const CurveApproximation& settings,
                                    std::vector<Point>& points);

}  // namespace geom
