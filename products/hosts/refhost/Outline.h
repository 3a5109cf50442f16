#pragma once

#include <memory>
#include <memory_resource>
#include <string>
#include <vector>

#include "math/geometry/2dgraphics/FastPolygon.h"
#include "tovkern/Fwd.h"

namespace refhost {

// The outline of a path or polygon. Nearly all are a few numbers that nobody asks back, and as a polygon they take
// three times their room: those are kept as bare entries, and become a polygon again when someone asks.
class Outline {
public:
    explicit Outline(std::pmr::memory_resource* memory) : m_Entries(memory) {}

    void Set(const CFastPolygon& polygon);
    const CFastPolygon* Get() const;  // null before the first Set; good until the next
    std::string GetLines() const;

private:
    CFastPolygon Rebuild() const;

    std::pmr::vector<geom::rpoint> m_Entries;  // empty: only the polygon tells
    bool m_IsClosed = false;
    geom::Sense m_Sense = geom::Sense::kUnknown;
    mutable std::unique_ptr<const CFastPolygon> m_Polygon;
};

}  // namespace refhost
