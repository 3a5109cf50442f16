/*
 * Fills host objects from plain OpenAccess shapes, instances and texts. Coordinates are read in
 * whole database units, adjusted in those units where needed, and scaled to metres through DbUnits
 * as the last step. The converters run inside HandleInView, which turns a failure, such as
 * unusable units, into the given fallback result. Two helpers for arcs stand apart: one reads an
 * arc from a vertex list, the other picks the nearest of several.
 */
#include "layout/ConvertFromOA.h"

#include <cmath>

#include "Dravel/Placement.h"
#include "EKUtil.h"
#include "LayerCollection/LCUtility.h"
#include "layout/Readers.h"
#include "layout/VertexListProxy.h"
#include "oaShapeExt.h"

namespace ponx {

using geom::Arc, geom::Point;

namespace {

// The host mirrors at the y axis.
struct Orientation {
    // In degrees; ToPlacement converts to radians.
    double degrees;
    bool isMirrored;
};
// Mirroring and then turning by 90 degrees equals turning by 270 degrees and then mirroring. That
// is why the angles of the mirrored entries run 0, 270, 180, 90.
constexpr Orientation k_Orientations[] = {{0, false}, {90, false}, {180, false}, {270, false},  // indexed by oaOrient
                                          {0, true},  {270, true}, {180, true},  {90, true}};

VTransformation ToPlacement(const oaTransform& transform, const DbUnits& units) {
    // The orientation is used as an index without a check, so it must be one of the eight values
    // of oaOrient.
    const auto [degrees, isMirrored] = k_Orientations[size_t(transform.orient)];
    VTransformation placement;
    placement.m_X = MakeLength_G(units.ToMetres(transform.offset.x));
    placement.m_Y = MakeLength_G(units.ToMetres(transform.offset.y));
    placement.m_Rotation = MakeAngle_G(geom::Angle(geom::k_Degrees, degrees).ToDouble(geom::k_Radians));
    placement.m_Mirror = isMirrored;
    return placement;
}

void MapLayersToThemselves(const LCCollection& collection, tovkern::IComponent& component) {
    // The mapping uses plain ids, while the component's own layer is set by its qualified id. If
    // no mapped layer is found, the component keeps the layer it has.
    const std::vector<LCLayer*> layers = lcu::GetAllLayers(collection, /*includeMaster=*/true);
    base::TwoWayIndexMap mapping;
    for (const int id : lcu::GetLayerIds(layers, /*qualified=*/false)) mapping.AddMappingFromTo(id, id);
    component.SetLayerMapping(mapping);
    if (const LCLayer* first = lcu::GetFirstMappedLayer(collection, layers))
        component.SetLayerId(first->GetQualifiedId());
}

// Moves the end of a path away from the point before it by `extension`, rounded to whole units.
void Extend(oaPoint& end, oaPoint before, std::uint32_t extension) {
    // Two equal points give no direction to extend in.
    if (extension == 0 || end == before) return;
    // ToCoordinate_G cuts off the fraction, so half a unit is added away from zero first: 2.6
    // becomes 3 and -2.6 becomes -3. It throws if the moved point no longer fits into 32 bits.
    const auto round = [](double units) { return ToCoordinate_G(units > 0 ? units + 0.5 : units - 0.5); };
    // The conversion to double comes before the subtraction, as the difference of two 32-bit
    // coordinates may not fit into 32 bits.
    const double direction = std::atan2(double(end.y) - before.y, double(end.x) - before.x);
    end = {round(end.x + extension * std::cos(direction)), round(end.y + extension * std::sin(direction))};
}

oaPointArray GetExtendedPoints(const oaPath& path) {
    oaPointArray points = path.getPoints();
    if (points.size() < 2 || points[0] == points[1]) return points;  // then neither end is moved
    Extend(points.front(), points[1], path.getBeginExt());
    // In a path of two points the neighbour is the start that was just moved. It moved along the
    // same line, so the direction stays the same but for rounding: (0,0) to (100,0) with
    // extensions 10 and 20 becomes (-10,0) to (120,0).
    Extend(points.back(), points[points.size() - 2], path.getEndExt());
    return points;
}

// Adds up the signed areas of the triangles that the first point forms with each following edge.
// The sum is twice the area, negative for a clockwise outline: (0,0), (0,1), (1,1) gives 0*1 - 1*1
// = -1. Fewer than three points, or an outline without area, count as not clockwise.
bool IsClockwise(std::span<const oaPoint> points) {
    const auto fromFirst = [&](size_t i) {
        return geom::Vector(double(points[i].x) - points[0].x, double(points[i].y) - points[0].y);
    };
    geom::Area twice = 0;
    for (size_t i = 2; i < points.size(); ++i) twice += fromFirst(i - 1).GetVectorProductWith(fromFirst(i));
    return twice < geom::k_NullArea;
}

// Leaves the target's points alone if there is no view, open design, top block or point. Testing
// the top block here keeps DbUnits from throwing for such a design.
template <class Outlined>
void SetPoints(const LayoutView* view, std::span<const oaPoint> points, bool closed, Outlined& target) {
    const oaDesign* design = view ? view->GetDesign() : nullptr;
    if (design && design->getTopBlock() && !points.empty())
        target.SetPoints(ToFastPolygon_G(points, DbUnits(*design), closed));
}

}  // namespace

bool ConvertFromOAToTOVCellInst_F(const LayoutView* view, const oaInst* instance, tovkern::IComponent& component) {
    return HandleInView("ConvertFromOAToTOVCellInst_F", false, [&] {
        // The placement comes first and needs no view, so it is set even when there is no layer
        // collection to map.
        component.SetTransform(ToPlacement(instance->getTransform(), DbUnits(*instance)));
        const tovkern::ILayout* layout = view ? view->GetHostLayout() : nullptr;
        if (const LCCollection* collection = layout ? layout->GetLayerCollection() : nullptr)
            MapLayersToThemselves(*collection, component);
        return true;
    });
}

bool ConvertFromOAToTOVCircle_F(const LayoutView*, const oaEllipse* ellipse, tovkern::ICircle& circle) {
    return HandleInView("ConvertFromOAToTOVCircle_F", false, [&] {
        const oaBox& box = ellipse->getBBox();
        const DbUnits units(*ellipse);
        const auto toLength = [&](std::int64_t whole) { return MakeLength_G(units.ToMetres(double(whole))); };
        // Subtracted in 64 bits, since a wide box can exceed the range of 32 bits.
        const std::int64_t width = std::int64_t(box.right) - box.left, height = std::int64_t(box.top) - box.bottom;
        AssertInView(width == height, "boxw == boxh", 583);
        // The halves are whole-number divisions: a box from 0 to 5 gives the centre 2 and the
        // radius 2. The radius comes from the width alone; the height only affects the centre.
        circle.SetGeometry(toLength(box.left + width / 2), toLength(box.bottom + height / 2), toLength(width / 2));
        return true;
    });
}

bool ConvertFromOAToTOVPath_F(const LayoutView* view, const oaPath* path, tovkern::IPath& hostPath) {
    constexpr int k_CornerStyle = 1;
    return HandleInView("ConvertFromOAToTOVPath_F", false, [&] {
        AssertInView(!oaPathExt::GetVertices(path), "oaPathExt::GetVertices(oapath) == 0", 770);
        // With this style the extensions become part of the points, so the caps must be flat or
        // the ends would be lengthened twice. For the other styles the caps are left as the host
        // object has them.
        if (path->getStyle() == k_VariableExtension) {
            hostPath.SetEndCaps(tovkern::kFlatCap, tovkern::kFlatCap);
            SetPoints(view, GetExtendedPoints(*path), /*closed=*/false, hostPath);
        } else {
            SetPoints(view, path->getPoints(), /*closed=*/false, hostPath);
        }
        // The width is scaled by the path's own design, so it is set even without a view.
        hostPath.SetWidth(MakeLength_G(DbUnits(*path).ToMetres(path->getWidth())));
        hostPath.SetCornerStyle(k_CornerStyle);
        return true;
    });
}

bool ConvertFromOAToTOVPoly_F(const LayoutView* view, const oaPolygon* polygon, tovkern::IPolygon& hostPolygon) {
    return HandleInView("ConvertFromOAToTOVPoly_F", false, [&] {
        AssertInView(!oaPolygonExt::GetVertices(polygon), "oaPolygonExt::GetVertices((oa::oaPolygon*)shape) == 0", 719);
        const std::span<const oaPoint> points = polygon->getPoints();
        // The reversed copy is a temporary that lives until SetPoints returns.
        if (IsClockwise(points))
            SetPoints(view, oaPointArray(points.rbegin(), points.rend()), /*closed=*/true, hostPolygon);
        else
            SetPoints(view, points, /*closed=*/true, hostPolygon);
        return true;
    });
}

bool ConvertFromOAToTOVRect_F(const LayoutView*, const oaRect* rect, tovkern::IRectangle& rectangle) {
    return HandleInView("ConvertFromOAToTOVRect_F", false, [&] {
        double x, y, width, height;
        GetBoxCenterAndSize_F(rect, rect->getBBox(), x, y, width, height);
        rectangle.SetCenterAndSize(MakeLength_G(x), MakeLength_G(y), MakeLength_G(width), MakeLength_G(height));
        return true;
    });
}

bool ConvertFromOAToTOVText_F(const LayoutView*, const oaText* text, tovkern::IText& hostText) {
    constexpr int k_Justification = 4, k_Weight = 4, k_Flag = 1;
    return HandleInView("ConvertFromOAToTOVText_F", false, [&] {
        const DbUnits units(*text);
        // The height is passed in metres as a bare number, because Units::kNone attaches no unit.
        hostText.SetText(AString(text->getText(), i18n::kUTF8OrSystem), L"RomanSimplex", k_Justification, k_Weight,
                         Value(units.ToMetres(text->getHeight()), Units::kNone),
                         ToPlacement({text->getOrigin(), text->getOrient()}, units), k_Flag);
        return true;
    });
}

Arc GetArcFromOA_F(const oaAppObject* list) {
    return HandleInView("GetArcFromOA_F", Arc(), [&] {
        EnsureTOVObject_G(list);
        const VertexListProxy& proxy = GetVertexListProxy_G();
        // For any size but 2, first stays null and goes into GetNext as null, so the test below
        // covers both a wrong size and a missing second point.
        const oaAppObject* first = proxy.Size(list) == 2 ? proxy.GetFirst(list) : nullptr;
        if (!proxy.GetNext(first)) return Arc();
        const StoredSegment segment = StoredSegment::Read(list, first);
        const double height = segment.GetHeight().value_or(0);
        // An open segment runs from its start to its end, with a missing height taken as 0.
        if (!segment.IsCircumference()) return Arc(segment.start, *segment.end, height);
        const auto center = segment.GetCenter();
        // A full circle starts and ends at the same point, so the azimuth towards the centre has
        // to tell where it lies. Without a stored centre, a default Point stands in.
        return Arc(segment.start, segment.start, height,
                   GetAzimuthBetween_G(segment.start, center ? center->point : Point()));
    });
}

void GetBoxCenterAndSize_F(const oaObject* object, const oaBox& box, double& centerX, double& centerY, double& width,
                           double& height) {
    const DbUnits units(*object);
    // Computed in double, so large boxes don't overflow and halves are kept: a box from 0 to 5 has
    // its centre at 2.5 units.
    const double across = double(box.right) - box.left, up = double(box.top) - box.bottom;
    centerX = units.ToMetres(box.left + across * 0.5);
    centerY = units.ToMetres(box.bottom + up * 0.5);
    width = units.ToMetres(across);
    height = units.ToMetres(up);
}

Point GetNearestArcMidPoint_F(std::span<const Arc> arcs, Point point) {
    const Arc* nearest = nullptr;
    geom::Unit bound = geom::k_InfiniteUnit;
    for (const Arc& arc : arcs) {
        // The bound is the best distance so far. With distances 5, 3 and 3 the second arc wins, as
        // the third isn't below 3. An arc at infinite distance is never taken.
        if (const geom::Unit distance = arc.GetDistance(point, bound); distance < bound)
            nearest = &arc, bound = distance;
    }
    return nearest ? nearest->GetMidPoint() : point;
}

}  // namespace ponx
