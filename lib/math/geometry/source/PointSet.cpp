#include "math/geometry/PointSet.h"

#include <cmath>
#include <cstdint>
#include <unordered_map>

namespace geom {

namespace {

// Points in cells as wide as the distance that counts as close: what is close to a point lies in its cell or beside it.
class PointGrid {
public:
    PointGrid(Unit distance, double cellWidth) : m_Square(distance.GetSquare()), m_CellWidth(cellWidth) {}

    const std::vector<Point>& GetPoints() const { return m_Points; }

    void Add(Point p) {
        m_Cells.emplace(GetCell(p, 0, 0), m_Points.size());
        m_Points.push_back(p);
    }

    void Move(size_t index, Point to) {
        const auto [first, last] = m_Cells.equal_range(GetCell(m_Points[index], 0, 0));
        m_Cells.erase(std::find_if(first, last, [index](const auto& entry) { return entry.second == index; }));
        m_Cells.emplace(GetCell(to, 0, 0), index);
        m_Points[index] = to;
    }

    // The first of the points that are close, or their number.
    size_t FindClose(Point p) const {
        size_t found = m_Points.size();
        for (int dx = -1; dx <= 1; ++dx)
            for (int dy = -1; dy <= 1; ++dy) {
                const auto [first, last] = m_Cells.equal_range(GetCell(p, dx, dy));
                for (auto i = first; i != last; ++i)
                    if (i->second < found && m_Points[i->second].GetDistanceSquareTo(p) <= m_Square) found = i->second;
            }
        return found;
    }

private:
    // A number for the cell beside that of `p`. Cells may share one, since distances are looked at, too.
    std::uint64_t GetCell(Point p, int dx, int dy) const {
        const auto count = [this](double x, int d) {
            return static_cast<std::uint64_t>(static_cast<std::int64_t>(std::floor(x / m_CellWidth)) + d);
        };
        return count(p.m_X, dx) * 0x9E3779B97F4A7C15u + count(p.m_Y, dy);
    }

    std::vector<Point> m_Points;
    std::unordered_multimap<std::uint64_t, size_t> m_Cells;
    Area m_Square;
    double m_CellWidth;
};

}  // namespace

std::vector<Point> MergeClosePoints_G(std::vector<Point> points, Unit distance) {
    Unit width = distance;  // no narrower than rounding, or the cells could not be counted
    for (const Point& p : points) width = std::max(width, p.GetEpsilon());
    for (size_t before = points.size() + 1; points.size() < before;) {
        before = points.size();
        PointGrid merged(distance, width.ToDouble());
        for (const Point& p : points) {
            const size_t close = merged.FindClose(p);
            if (close == merged.GetPoints().size())
                merged.Add(p);
            else
                merged.Move(close, merged.GetPoints()[close].GetMidPoint(p));
        }
        points = merged.GetPoints();
    }
    return points;
}

}  // namespace geom
