#pragma once

#include <vector>

#include "math/geometry/PointSet.h"
#include "math/geometry/PolyArc.h"

namespace geom {

// The base of all kinds that are bounded by closed chains: polygons, polygons with holes, and collections of them.
// Edits that treat every chain alike are written here once. They do to each chain what the function of the same name
// in `PolyArc` does. For this every kind has `MapChains(edit)`, which replaces each of its chains by the result of
// edit(chain), a `SuccessValue_T<PolyArc>`. Success means that a chain has changed.
template <class Self>
class Outlined : public Relations<Self> {
public:
    // Afterwards, boundaries may cross themselves or each other by about the accuracy;
    // `PolygonWithHolesCollection::UniteMembers` mends that.
    SuccessValue_T<Self> Simplify(Unit accuracy, const std::vector<Arc>& protectedArcs, Unit protectionAccuracy,
                                  bool merge) const {
        return Me().MapChains(
            [&](const PolyArc& c) { return c.Simplify(accuracy, protectedArcs, protectionAccuracy, merge); });
    }
    SuccessValue_T<Self> MergeEdges(Unit accuracy) const {
        return Me().MapChains([&](const PolyArc& c) { return c.MergeEdges(accuracy); });
    }
    SuccessValue_T<Self> MergeShortEdges(Unit minLength, Unit accuracy, Unit jointTolerance) const {
        return Me().MapChains([&](const PolyArc& c) { return c.MergeShortEdges(minLength, accuracy, jointTolerance); });
    }
    SuccessValue_T<Self> SnapVerticesToPoints(const PointTree& points, Unit accuracy) const {
        return Me().MapChains([&](const PolyArc& c) { return c.SnapVerticesToPoints(points, accuracy); });
    }
    SuccessValue_T<Self> SnapVerticesToArcs(const EdgeTree& arcs, Unit accuracy) const {
        return Me().MapChains([&](const PolyArc& c) { return c.SnapVerticesToArcs(arcs, accuracy); });
    }
    SuccessValue_T<Self> SnapEdgesToArcs(const EdgeTree& arcs, Unit accuracy) const {
        return Me().MapChains([&](const PolyArc& c) { return c.SnapEdgesToArcs(arcs, accuracy); });
    }
    SuccessValue_T<Self> SnapToArcs(const EdgeTree& arcs, Unit accuracy) const {
        return Me().MapChains([&](const PolyArc& c) { return c.SnapToArcs(arcs, accuracy); });
    }
    SuccessValue_T<Self> SplitEdgesAtPoints(const PointTree& points, Unit accuracy) const {
        return Me().MapChains([&](const PolyArc& c) {
            SuccessValue_T<PolyArc> split = c.SplitEdgesAtPoints(points, accuracy);
            // The points may have pulled one side of a thin region over the other.
            if (split.m_Success && split.m_Value.GetSense() == k_CW) split.m_Value = split.m_Value.GetReversed();
            return split;
        });
    }
    // Finds edges that run along an earlier one within the accuracy, in either direction, and makes them equal to it.
    // The earlier edge may belong to the same chain or to another.
    SuccessValue_T<Self> MergeCoincidentEdges(Unit accuracy) const {
        EdgeTree earlier;
        return Me().MapChains([&](const PolyArc& c) { return c.MergeCoincidentEdges(accuracy, earlier); });
    }
    // Gives the chains of two shapes common vertices where they meet, as `PolyArc::SplitAtIntersectionsWith` does.
    // Chains that don't reach the other shape stay as they are. True when something changed.
    template <class Other>
    bool SplitAtIntersectionsWith(Other& other, Unit accuracy);
    Self SnapToGrid(Unit grid) const {  // a step of 0 changes nothing
        return Me().MapChains([grid](const PolyArc& c) { return AsEdit(c, c.SnapToGrid(grid)); }).m_Value;
    }

    // Clipping gives the pieces of a shape that lie in the region or on its border. They follow each other along the
    // shape; those of a circle run counter-clockwise and come member by member. A piece ends wherever the shape meets
    // the border. Where the shape only touches the border from outside, there is a piece without length. What lies in
    // several members is given once.
    std::vector<Arc> Clip(const Arc& arc, Unit accuracy) const;
    std::vector<Segment> Clip(const Segment& segment, Unit accuracy) const;
    std::vector<Segment> Clip(const Line& line, Unit accuracy) const;
    std::vector<ArcOrCircumference> Clip(const Circumference& circle, Unit accuracy) const;
    std::vector<Point> Clip(const Point& p, Unit accuracy) const {
        return Me().IntersectsWith(p, accuracy) ? std::vector{p} : std::vector<Point>();
    }

protected:
    const Self& Me() const { return static_cast<const Self&>(*this); }

private:
    // Outlines, unlike simple shapes, aren't a fixed list of numbers, so each kind declares its own block form.
    using Relations<Self>::ReadFromBlock, Relations<Self>::ReadFromFuncPtr;
    using Relations<Self>::WriteToBlock, Relations<Self>::WriteToFuncPtr;

    template <class>
    friend class Outlined;
    std::vector<PolyArc> GetChains() const {
        std::vector<PolyArc> chains;
        Me().MapChains([&](const PolyArc& c) { return chains.push_back(c), SuccessValue_T<PolyArc>{false, c}; });
        return chains;
    }
    void SetChains(const std::vector<PolyArc>& chains) {
        auto next = chains.begin();
        Self changed = Me().MapChains([&](const PolyArc&) { return SuccessValue_T<PolyArc>{true, *next++}; }).m_Value;
        static_cast<Self&>(*this) = std::move(changed);
    }
    static SuccessValue_T<PolyArc> AsEdit(const PolyArc& before, PolyArc after) {
        return {after.GetStore() != before.GetStore(), std::move(after)};
    }
};

// Does the work of `SplitAtIntersectionsWith` on the chains of two shapes. True when something changed.
bool SplitChainsAtIntersections_G(std::vector<PolyArc>& chains, std::vector<PolyArc>& others, Unit accuracy);

template <class Self>
template <class Other>
bool Outlined<Self>::SplitAtIntersectionsWith(Other& other, Unit accuracy) {
    std::vector<PolyArc> chains = GetChains(), others = other.GetChains();
    if (!SplitChainsAtIntersections_G(chains, others, accuracy)) return false;
    SetChains(chains);
    other.SetChains(others);
    return true;
}

}  // namespace geom
