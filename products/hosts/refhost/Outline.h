#pragma once

#include <memory>
#include <memory_resource>
#include <string>
#include <vector>

#include "math/geometry/2dgraphics/FastPolygon.h"
#include "tovkern/Fwd.h"

namespace refhost {

// The outline of a path or polygon. Nearly all outlines are a few numbers that no caller reads back, and a CFastPolygon
// takes three times their room. So they are kept as bare entries, and only become a polygon again when a caller asks.
class Outline {
public:
    explicit Outline(std::pmr::memory_resource* memory) : m_Entries(memory) {}

    void Set(const CFastPolygon& polygon);
    const CFastPolygon* Get() const;  // null before the first Set; valid until the next
    std::string GetLines() const;

private:
    CFastPolygon Rebuild() const;

    std::pmr::vector<geom::rpoint> m_Entries;  // empty when the outline is kept as m_Polygon
    bool m_IsClosed = false;
    geom::Sense m_Sense = geom::Sense::kUnknown;
    mutable std::unique_ptr<const CFastPolygon> m_Polygon;
};

}  // namespace refhost
