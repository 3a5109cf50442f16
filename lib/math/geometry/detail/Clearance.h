#pragma once

#include <algorithm>
#include <cmath>

#include "math/geometry/Arc.h"

namespace geom {

// Quick tests whether two edges are apart, for the many pairs that don't meet although their boxes do. True is certain,
// false says nothing.

// An edge of up to half a circle, seen from one of its ends. It lies between its tangent at that end and its chord.
struct Ray {
    Vector m_Chord;
    double m_Height;

    static Ray FromStart(const Arc& arc) { return {arc.GetEnd() - arc.GetStart(), arc.GetHeight().ToDouble()}; }
    static Ray FromEnd(const Arc& arc) { return {arc.GetStart() - arc.GetEnd(), -arc.GetHeight().ToDouble()}; }

    double GetSquare() const { return m_Chord.GetLengthSquare().ToDouble(); }
    // Rounding makes every second half circle a little larger than half, hence the margin.
    bool IsBig() const { return 4 * m_Height * m_Height > GetSquare() * (1 + 1e-9); }
    Vector GetTangent() const {  // of any length
        if (m_Height == 0) return m_Chord;
        const double square = GetSquare(), rise = 4 * m_Height * m_Height;
        return m_Chord * (square - rise) + m_Chord.GetTurnedLeft() * (4 * m_Height * std::sqrt(square));
    }
    // Above 0 when the edge turns left.
    double GetCurvature() const { return -8 * m_Height / (GetSquare() + 4 * m_Height * m_Height); }
};

// Whether two edges that start at the same point diverge so clearly that they meet nowhere else. The far end of each
// must also be more than `gap` away from the other edge.
inline bool LeaveApart_G(const Ray& p, const Ray& q, Unit gap) {
    const double pp = p.GetSquare(), qq = q.GetSquare(), least = gap.GetSquare().ToDouble();
    if (std::min(pp, qq) <= 4 * least) return false;
    if (p.m_Height == 0 && q.m_Height == 0) {
        const double left = p.m_Chord.GetVectorProductWith(q.m_Chord).ToDouble();
        return !p.m_Chord.IsSameDirectionAs(q.m_Chord) || left * left > least * std::max(pp, qq);
    }
    if (p.IsBig() || q.IsBig()) return false;
    const auto isWide = [](Vector u, Vector v) {  // more than 60 degrees
        const double along = u.GetScalarProductWith(v).ToDouble();
        return along < 0 || 4 * along * along < u.GetLengthSquare().ToDouble() * v.GetLengthSquare().ToDouble();
    };
    if (!isWide(p.m_Chord, q.m_Chord)) return false;
    const Vector u = p.GetTangent(), v = q.GetTangent();
    return isWide(u, v) && isWide(u, q.m_Chord) && isWide(p.m_Chord, v);
}

// Whether one edge lies wholly on one side of the other, by more than `gap`.
inline bool LieApart_G(const Arc& p, const Arc& q, Unit gap) {
    // No point of an edge is farther from its chord than the edge's height.
    const double reach = (gap + p.GetHeight().GetAbs() + q.GetHeight().GetAbs()).ToDouble();
    const auto isAside = [reach](const Arc& line, const Arc& other) {
        const Vector chord = line.GetEnd() - line.GetStart();
        const double start = chord.GetVectorProductWith(other.GetStart() - line.GetStart()).ToDouble();
        const double end = chord.GetVectorProductWith(other.GetEnd() - line.GetStart()).ToDouble();
        return (start > 0) == (end > 0) &&
               std::min(start * start, end * end) > reach * reach * chord.GetLengthSquare().ToDouble();
    };
    return isAside(p, q) || isAside(q, p);
}

}  // namespace geom
