/*
 * Unites, intersects, subtracts and xors polygonal regions. The four operations lead to
 * `Combine_F`, some of them after an accuracy check. It settles regions whose boxes lie apart by
 * itself and passes others to `PolyArcIntersectionGraph` as boundaries marked by operand. Cutting
 * with a box first tries shortcuts in `IntersectWithBox_F`. Uniting the members of a single
 * collection uses `PolyArcIntersectionGraph2` instead.
 */
#include "math/geometry/Booleans.h"

#include <algorithm>

#include "math/geometry/PolyArcIntersectionGraph.h"

namespace geom {

using Result = PolygonWithHolesCollection;

static Box GetBox_F(Region region) {
    return region.Visit([](const auto& object) { return object.GetBBox(); });
}

// Turns a region into a result. The members of a `PolygonCollection` are united for that.
static Result HandOn_F(Region region, Unit accuracy) {
    return region.Visit([&]<class T>(const T& object) {
        if constexpr (std::is_same_v<T, PolygonCollection>)
            return Result::UniteMembers(object, accuracy);
        else
            return Result(object);
    });
}

static Result CombineApart_F(BooleanOperation operation, Region first, Region second, Unit accuracy) {
    // Without contact the operations are simple: an intersection is empty, a subtraction leaves
    // the first region, and both unite and xor gather the members of the two.
    if (operation == k_Intersect) return {};
    Result result = HandOn_F(first, accuracy);
    if (operation == k_Subtract) return result;
    const Result more = HandOn_F(second, accuracy);
    if (result.empty()) return more;
    for (const PolygonWithHoles& member : more.GetMembers()) result.Add(member);
    return result;
}

static Result Combine_F(BooleanOperation operation, Region first, Region second, Unit accuracy) {
    const Box one = GetBox_F(first), other = GetBox_F(second);
    // The contact test is never finer than the epsilon of the joint box, even if `accuracy` is.
    // Boxes that seem apart only through rounding thus still reach the graph.
    const Unit reach = std::max(accuracy, (one | other).GetEpsilon());
    if (!one.IntersectsWith(other, reach)) return CombineApart_F(operation, first, second, accuracy);

    std::vector<Boundary> boundaries;
    boundaries.reserve(2);
    AppendBoundaries_G(first, Boundary::k_First, boundaries);
    AppendBoundaries_G(second, Boundary::k_Second, boundaries);
    // Both operands of an intersection, and an operand that is subtracted, matter only within the box of the other
    // operand. So their boundaries that miss that box can go.
    std::erase_if(boundaries, [&](const Boundary& boundary) {
        const bool isFirst = boundary.m_Operand == Boundary::k_First;
        // Unite and xor can keep outlines of either operand anywhere, and a subtraction those of
        // the first, so these boundaries stay even far from the other box.
        const bool needsOther = operation == k_Intersect || (operation == k_Subtract && !isFirst);
        return needsOther && !boundary.m_Chain.GetBBox().IntersectsWith(isFirst ? other : one, reach);
    });
    return PolyArcIntersectionGraph(std::move(boundaries), accuracy).GetResult(operation);
}

template <class T>
static Result IntersectWithBox_F(const T& region, const Box& box, Unit accuracy) {
    const Box own = region.GetBBox();
    if (!own.IntersectsWith(box, accuracy)) return {};
    // A region wholly within the box has nothing to cut and comes back without the cost of a
    // graph.
    if (own.GetIntersectionType(box, accuracy) == k_ThisInsideOther) return Result(region);
    // The far sides of an unbounded box would make the epsilon huge.
    const Box near = box & own.GetExpanded(own.GetMaxDimension() + accuracy);
    // The margin exceeds the size of the region, so moving in the far sides of the box cannot cut
    // into it. A region from 0 to 10 and a box from 5 to 1e300 leave a cutting polygon that ends
    // near 20.
    return Combine_F(k_Intersect, region, Polygon(near, /*corner_radius=*/0), accuracy);
}

static bool IsFineEnough_F(Unit accuracy, Region first, Region second) {
    const Box one = GetBox_F(first), other = GetBox_F(second);
    // An accuracy below the epsilon of the boxes would ask for more than the coordinates can
    // resolve. An empty operand passes with any accuracy.
    return one.IsEmpty() || other.IsEmpty() || accuracy >= std::max(one.GetEpsilon(), other.GetEpsilon());
}

// Polygons

static Result CombinePolygon_F(BooleanOperation operation, const Polygon& polygon, Region other, Unit accuracy) {
    static constexpr AssertSource Assert{"lib/math/geometry/source/Polygon"};
    Assert(IsFineEnough_F(accuracy, polygon, other), "accuracy >= base::GetMaxOf_T (GetEpsilon(), poly.GetEpsilon())");
    return Combine_F(operation, polygon, other, accuracy);
}

// Goes straight to `Combine_F`, while the three other operations on a `Region` assert the accuracy
// in `CombinePolygon_F` first.
Result Polygon::Unite(Region other, Unit accuracy) const { return Combine_F(k_Unite, *this, other, accuracy); }
Result Polygon::Intersect(Region other, Unit accuracy) const {
    return CombinePolygon_F(k_Intersect, *this, other, accuracy);
}
Result Polygon::Subtract(Region other, Unit accuracy) const {
    return CombinePolygon_F(k_Subtract, *this, other, accuracy);
}
Result Polygon::Xor(Region other, Unit accuracy) const { return CombinePolygon_F(k_Xor, *this, other, accuracy); }
Result Polygon::Intersect(const Box& box, Unit accuracy) const { return IntersectWithBox_F(*this, box, accuracy); }

// Polygons with holes

Result PolygonWithHoles::Unite(Region other, Unit accuracy) const { return Combine_F(k_Unite, *this, other, accuracy); }
Result PolygonWithHoles::Intersect(Region other, Unit accuracy) const {
    return Combine_F(k_Intersect, *this, other, accuracy);
}
Result PolygonWithHoles::Subtract(Region other, Unit accuracy) const {
    return Combine_F(k_Subtract, *this, other, accuracy);
}
Result PolygonWithHoles::Xor(Region other, Unit accuracy) const { return Combine_F(k_Xor, *this, other, accuracy); }
Result PolygonWithHoles::Intersect(const Box& box, Unit accuracy) const {
    return IntersectWithBox_F(*this, box, accuracy);
}

// Collections

static constexpr AssertSource Assert{"lib/math/geometry/source/PolygonWithHolesCollection"};

// All four operations on a collection with a `Region` pass through here, so unlike for `Polygon`,
// unite has its accuracy asserted too.
static Result CombineMembers_F(BooleanOperation operation, const Result& members, Region other, Unit accuracy) {
    static constexpr AssertSource AssertInGraph{"lib/math/geometry/source/PolyArcIntersectionGraph"};
    AssertInGraph(IsFineEnough_F(accuracy, members, other),
                  "m_CalcAccuracy >= base::GetMaxOf_T (pp1.GetEpsilon(), pp2.GetEpsilon())");
    return Combine_F(operation, members, other, accuracy);
}

Result Result::Unite(Region other, Unit accuracy) const { return CombineMembers_F(k_Unite, *this, other, accuracy); }
Result Result::Intersect(Region other, Unit accuracy) const {
    return CombineMembers_F(k_Intersect, *this, other, accuracy);
}
Result Result::Subtract(Region other, Unit accuracy) const {
    return CombineMembers_F(k_Subtract, *this, other, accuracy);
}
Result Result::Xor(Region other, Unit accuracy) const { return CombineMembers_F(k_Xor, *this, other, accuracy); }
Result Result::Intersect(const Box& box, Unit accuracy) const { return IntersectWithBox_F(*this, box, accuracy); }

// The caller owns `output`, which takes the united members.
Result& PolygonCollection::UniteAll(Unit accuracy, Result& output) const {
    return PolyArcIntersectionGraph2(*this, accuracy).GetResult(output);
}

Result& Result::UniteAll(const Result& members, Result& output, Unit accuracy) {
    return PolyArcIntersectionGraph2(members, accuracy).GetResult(output);
}

// Serves `HandOn_F` and `RemoveSelfIntersections`, which need the union as a new value.
Result Result::UniteMembers(Region members, Unit accuracy) {
    Result result;
    PolyArcIntersectionGraph2(members, accuracy).GetResult(result);
    return result;
}

Result Result::IntersectMembers(const Result& members, Unit accuracy) {
    // The optional tells "no member yet" from an intersection that came out empty. If the first
    // two members do not meet, the common part is empty and must stay so; a plain empty result
    // would start afresh with the third. Empty members are skipped, and without other members the
    // result is empty.
    std::optional<Result> common;
    for (const PolygonWithHoles& member : members.GetMembers())
        if (!member.empty()) common = common ? Combine_F(k_Intersect, *common, member, accuracy) : Result(member);
    return common.value_or(Result());
}

Result::SplitResult Result::SplitByIntersection(const Result& other, bool add_intersecting, bool add_non_intersecting,
                                                Unit accuracy) const {
    Assert(add_intersecting || add_non_intersecting, "add_intersecting || add_non_intersecting");
    std::vector<PolygonWithHoles> apart, meeting;
    // Members are sorted, not cut: each goes whole to one of the two lists, depending on whether
    // it meets `other` within the accuracy.
    for (const PolygonWithHoles& member : GetMembers())
        (other.IntersectsWith(member, accuracy) ? meeting : apart).push_back(member);
    SplitResult split;
    // If no member meets `other`, the whole collection is the answer and is copied as it stands. A
    // part that was not asked for keeps its default value.
    if (add_non_intersecting) split.m_NonIntersecting = meeting.empty() ? *this : Result(std::move(apart));
    if (add_intersecting) split.m_Intersecting = Result(std::move(meeting));
    return split;
}

Result Result::RemoveSelfIntersections(Unit accuracy) const {
    Assert(accuracy >= k_NullUnit, "accuracy >= 0");
    std::vector<PolygonWithHoles> parts;
    parts.reserve(GetMembers().size());
    for (const PolygonWithHoles& member : GetMembers())
        std::ranges::copy(member.RemoveSelfIntersections(accuracy).GetMembers(), std::back_inserter(parts));
    // Each member was resolved on its own, so parts of different members can still overlap. The
    // final union merges them.
    return UniteMembers(Result(std::move(parts)), accuracy);
}

}  // namespace geom
