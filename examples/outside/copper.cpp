#include <iostream>

#include "math/geometry/PolygonWithHolesCollection.h"

using namespace geom;

int main() {
    const double mm = 1e-3;
    const Unit accuracy = 1e-9, clearance = 0.2 * mm;
    const Point pad(0, 0), bend(4 * mm, 0), via(6 * mm, 2 * mm);
    const std::vector<Polygon> shapes{
        // The radius is added all round the box, so this pad is 1.2 x 0.8 mm.
        Polygon(Box(pad, 1 * mm, 0.6 * mm), /*corner_radius=*/0.1 * mm),
        Polygon(Segment(pad, bend), /*width=*/0.25 * mm),  // tracks have round ends
        Polygon(Segment(bend, via), /*width=*/0.25 * mm),
        Polygon(Circumference(via, 0.3 * mm)),
    };

    const PolygonWithHolesCollection copper = PolygonWithHolesCollection::UniteMembers(shapes, accuracy);
    for (const PolygonWithHoles& island : copper) {
        const PolygonWithHolesCollection keepOut = island.GetExpanded(clearance, accuracy, k_RoundJoint, 0);
        std::cout << "copper " << island.GetArea().ToDouble() / (mm * mm) << " mm2, with its clearance "
                  << keepOut.GetArea().ToDouble() / (mm * mm) << " mm2 in " << keepOut.GetNumVertices() << " edges\n";
    }
}
