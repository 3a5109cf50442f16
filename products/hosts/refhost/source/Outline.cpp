/*
 * Keeps a polygon as a plain list of entries if that is enough to make it again, and as a full
 * copy otherwise. Set chooses the form. Get rebuilds the polygon when first asked and keeps it
 * until the next Set, whereas GetLines rebuilds one just for the text.
 */
#include "refhost/Outline.h"

#include "refhost/WrittenForms.h"

namespace refhost {
namespace {

// Whether the very same polygon can be made again from three things: its entries, its sense, and whether it is closed.
bool IsBare(const CFastPolygon& polygon) {
    if (polygon.IsEmpty() || polygon.HasHoles() || polygon.IsParameterized(/*check=*/false)) return false;
    if (polygon.GetFlags() || polygon.GetUserData()) return false;
    if (!polygon.IsClosed()) return true;
    const geom::rpoint first = polygon.GetPoint(0), last = polygon.GetPoint(polygon.GetPointCount() - 1);
    // Making a closed polygon drops a last point that equals the first, so one that still ends on
    // its first point would come back shorter.
    return polygon.GetIntendedSense() != geom::Sense::kUnknown && last != first;
}

}  // namespace

void Outline::Set(const CFastPolygon& polygon) {
    if (!IsBare(polygon)) {
        m_Polygon = std::make_unique<CFastPolygon>(polygon);
        m_Entries.clear();
        return;
    }
    m_Entries.resize(size_t(polygon.GetPointCount()));
    for (int i = 0; geom::rpoint & entry : m_Entries) entry = polygon.GetPoint(i++);
    m_IsClosed = polygon.IsClosed();
    m_Sense = polygon.GetIntendedSense();
    m_Polygon.reset();
}

const CFastPolygon* Outline::Get() const {
    if (!m_Polygon && !m_Entries.empty()) m_Polygon = std::make_unique<CFastPolygon>(Rebuild());
    return m_Polygon.get();
}

std::string Outline::GetLines() const {
    return m_Polygon ? Lines(*m_Polygon) : m_Entries.empty() ? "" : Lines(Rebuild());
}

CFastPolygon Outline::Rebuild() const { return {std::vector(m_Entries.begin(), m_Entries.end()), m_IsClosed, m_Sense}; }

}  // namespace refhost
