#pragma once

#include <cmath>
#include <random>
#include <vector>

#include "math/geometry/Circle.h"
#include "math/geometry/PolygonWithHolesCollection.h"

// Outlines that meet in every awkward way: discs, stadiums, rounded boxes and rings on a coarse grid touch, overlap and
// repeat each other all the time.
class RandomShapes {
public:
    explicit RandomShapes(unsigned seed) : m_Random(seed) {}

    // `GetInt` and `GetDouble` give the same numbers on every system.
    int GetInt(int low, int high) { return low + int(m_Random() % unsigned(high - low + 1)); }
    double GetDouble(double low, double high) { return low + (high - low) * (double(m_Random()) / 4294967296.0); }

    // Closed chains with the region on the left, so that holes run clockwise. They lie on the grid, or anywhere.
    std::vector<geom::PolyArc> MakeLoops(int shapes, bool onGrid) {
        using namespace geom;
        std::vector<PolyArc> loops;
        const auto place = [&](int low, int high) { return onGrid ? GetInt(low, high) : GetDouble(low, high); };
        for (int i = 0; i < shapes; ++i) {
            const Point center{place(0, 6), place(0, 6)};
            const double size = onGrid ? GetInt(1, 4) * 0.5 : GetDouble(0.3, 2);
            switch (GetInt(0, 3)) {
                case 0:
                    loops.push_back(PolyArc(Circumference(center, size), k_CCW, Azimuth(k_Degrees, GetInt(0, 7) * 45)));
                    break;
                case 1: {
                    const double x = place(1, 3), y = place(0, 1);
                    const Vector way(x, y * GetInt(0, 1));
                    loops.push_back(Polygon(Segment(center, center + way), size).GetPolyArc());
                    break;
                }
                case 2: {
                    const Vector diagonal{place(1, 3), place(1, 3)};
                    const Box box(center, center + diagonal);
                    loops.push_back(Polygon(box, GetInt(0, 1) ? size * 0.5 : 0).GetPolyArc());
                    break;
                }
                default:
                    loops.push_back(PolyArc(Circumference(center, size + 0.5), k_CCW, {}));
                    loops.push_back(PolyArc(Circumference(center, size), k_CW, {}));
            }
        }
        return loops;
    }

    // The same shapes as members of a collection, which may overlap.
    geom::PolygonWithHolesCollection MakePolygons(int shapes, bool onGrid) {
        using namespace geom;
        std::vector<PolygonWithHoles> members;
        for (const PolyArc& loop : MakeLoops(shapes, onGrid))
            if (loop.GetSense() == k_CW)
                members.back().AddHole(Polygon(loop.GetReversed()));
            else
                members.emplace_back(Polygon(loop));
        return PolygonWithHolesCollection(std::move(members));
    }

private:
    std::mt19937 m_Random;
};
