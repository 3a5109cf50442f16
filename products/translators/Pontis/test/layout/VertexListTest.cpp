/*
 * Checks how vertex lists, stored in an OpenAccess design as a header object, chained points and
 * optional info objects, are written, read as outlines, damaged and destroyed. The first fixture
 * turns outlines and arcs into short texts and counts the stored objects to see what is left over.
 * The second adds a variable, so that points can hold expressions, and follows the managers that
 * carry values from these to the stored numbers. Warnings and failed assertions gather until a
 * test takes them, so a check for silence also covers the calls since the last taking.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <sstream>

#include "Drawing.h"
#include "HandlerSet.h"
#include "layout/ConvertFromOA.h"
#include "oaShapeExt.h"

namespace ponx {
namespace {

using geom::Arc, geom::Point;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

// Rounds to six decimals.
std::string Show(double number) { return (std::ostringstream() << std::round(number * 1e6) / 1e6 + 0.0).str(); }
std::string Show(const Value& value) {
    return value.IsPlainNumber() ? Show(value.GetValue()) : value.GetValueText().UTF8();
}

class VertexListTest : public Drawing {
public:
    // "x,y" for a vertex, "~height" for an arc.
    std::string GetOutline(const oaAppObject* list, bool closed, bool useVariables = true) {
        CFastPolygon outline;
        proxy.GetFastPolygon(outline, list, closed, /*clockwise=*/false, useVariables, nullptr);
        std::string text;
        for (int i = 0; i < outline.GetPointCount(); ++i) {
            const geom::VPoint entry = outline.GetVPoint(i);
            text += i > 0 ? " " : "";
            // A control point follows the vertex where its arc starts and carries the height in
            // its x; its y is not shown.
            text += entry.IsControlPt() ? "~" + Show(entry.GetX()) : Show(entry.GetX()) + "," + Show(entry.GetY());
        }
        return text;
    }

    // All forms in which the arc of a point can be read.
    std::string GetForms(const oaAppObject* list, const oaAppObject* point) {
        // These have no value until an overload of GetArcParam returns true, so each is read only
        // behind its own check.
        double x, y;
        bool clockwise;
        std::string text;
        if (proxy.GetArcParam(list, point, x)) text += "height " + Show(x) + ";";
        if (proxy.GetArcParam(list, point, x, y)) text += "mid " + Show(x) + "," + Show(y) + ";";
        if (proxy.GetArcParam(list, point, x, y, clockwise))
            text += "center " + Show(x) + "," + Show(y) + (clockwise ? " cw;" : " ccw;");
        return text;
    }

    // Counts headers, points and infos in the whole design, not in one list. What a destroyed or
    // replaced list leaves behind therefore shows up as well.
    size_t CountObjects() const {
        size_t count = 0;
        for (const char* type : {polyArcHdr::k_Type, point::k_Type, pointInfo::k_Type})
            count += design->getAppObjects(oaAppObjectDef::get(type)).size();
        return count;
    }
};

TEST_F(VertexListTest, EveryStoredFormOfAnArcGivesTheOthersAndTheOutline) {
    // The circle about 4,3 with radius 5 passes 0,0 and 8,0.
    const char* const low = "height -2;mid 4,-2;center 4,3 ccw;";
    // The chord from 0,0 to 8,0 lies 3 from the centre, so the two arcs rise 5 - 3 = 2 and 5 + 3 =
    // 8 above it. Counterclockwise heights are negative, clockwise ones positive.
    const char* const high = "height 8;mid 4,8;center 4,3 cw;";
    // The same lower arc run from 8,0 to 0,0: the direction turns round, and with it the sign of
    // the height.
    const char* const back = "height 2;mid 4,-2;center 4,3 cw;";
    // A circle has no chord to measure from: its height is the diameter, and its middle is the
    // point opposite the start.
    const char* const circle = "height -6;mid 6,0;center 3,0 ccw;";
    // The number of arc parameters picks the stored form: one is a height, two are the middle,
    // three are the centre and a direction, where 0 is counterclockwise and other values, such as
    // -7, are clockwise. Outlines split a circle into two halves, so a height of -6 becomes twice
    // -3. A closed outline omits a last vertex that repeats the first; the circle behind 9,9 keeps
    // its end, because the closing segment starts there.
    const struct {
        std::vector<Vertex> vertices;
        int arcAt;
        ArcType type;
        const char *forms, *open, *closed;
    } cases[] = {
        {{{0, 0, {-2}}, {8, 0}}, 0, k_ArcByHeight, low, "0,0 ~-2 8,0", "0,0 ~-2 8,0"},
        {{{0, 0, {4, 3, 0}}, {8, 0}}, 0, k_ArcByCenter, low, "0,0 ~-2 8,0", "0,0 ~-2 8,0"},
        {{{0, 0, {4, -2}}, {8, 0}}, 0, k_ArcByMidPoint, low, "0,0 ~-2 8,0", "0,0 ~-2 8,0"},
        {{{0, 0, {8}}, {8, 0}}, 0, k_ArcByHeight, high, "0,0 ~8 8,0", "0,0 ~8 8,0"},
        {{{0, 0, {4, 3, -7}}, {8, 0}}, 0, k_ArcByCenter, high, "0,0 ~8 8,0", "0,0 ~8 8,0"},
        {{{0, 0, {4, 8}}, {8, 0}}, 0, k_ArcByMidPoint, high, "0,0 ~8 8,0", "0,0 ~8 8,0"},
        // The arc is the closing segment, which an open outline lacks.
        {{{0, 0}, {8, 0, {2}}}, 1, k_ArcByHeight, back, "0,0 8,0", "0,0 8,0 ~2"},
        {{{0, 0}, {8, 0, {4, 3, 1}}}, 1, k_ArcByCenter, back, "0,0 8,0", "0,0 8,0 ~2"},
        {{{0, 0}, {8, 0, {4, -2}}}, 1, k_ArcByMidPoint, back, "0,0 8,0", "0,0 8,0 ~2"},
        // Full circles.
        {{{0, 0, {-6}}}, 0, k_ArcByHeight, circle, "0,0 ~-3 6,0 ~-3 0,0", "0,0 ~-3 6,0 ~-3"},
        {{{0, 0, {3, 0, 0}}}, 0, k_ArcByCenter, circle, "0,0 ~-3 6,0 ~-3 0,0", "0,0 ~-3 6,0 ~-3"},
        {{{0, 0, {6, 0}}}, 0, k_ArcByMidPoint, circle, "0,0 ~-3 6,0 ~-3 0,0", "0,0 ~-3 6,0 ~-3"},
        {{{9, 9}, {0, 0, {0, 2, 1}}, {0, 0}},
         1,
         k_ArcByCenter,
         "height 4;mid 0,4;center 0,2 cw;",
         "9,9 0,0 ~2 0,4 ~2 0,0",
         "9,9 0,0 ~2 0,4 ~2 0,0"},
        // Parameters that make up no form.
        {{{0, 0, {1, k_NoValue, 1}}, {8, 0}}, 0, k_NoArc, "", "0,0 8,0", "0,0 8,0"},
        {{{1, 2, {1, k_NoValue, 1}}}, 0, k_NoArc, "", "1,2", "1,2"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        oaAppObject* list = MakeList(each.vertices);
        const oaAppObject* point = GetPoint(list, each.arcAt);
        // In this table the lists of two vertices hold segments with separate ends. The others
        // lead from the point back to the same place, either as a lone vertex or through a
        // repeated one.
        const bool isCircle = each.vertices.size() != 2;
        EXPECT_EQ(proxy.GetArcType(point), each.type);
        // True for the k_NoArc cases too: a stored parameter is enough here, even if no form can
        // be read from it.
        EXPECT_TRUE(proxy.IsCurSegArc(point));
        EXPECT_EQ(proxy.IsCurSegCircumference(list, point), isCircle);
        EXPECT_EQ(GetForms(list, point), each.forms);
        // Reading the height of a circle that is stored by its centre fails an assertion.
        EXPECT_EQ(std::exchange(asserts, {}).size(), isCircle && each.type == k_ArcByCenter);
        for (const bool isParameterized : {false, true}) {  // outlines of numbers and of quantities are alike
            polyArcHdr::mTOVHasParam.set(list, isParameterized);
            EXPECT_EQ(GetOutline(list, /*closed=*/false), each.open);
            EXPECT_EQ(GetOutline(list, /*closed=*/true), each.closed);
        }
        // The assertion expected from GetForms was taken out above, so this looks at the outlines
        // alone.
        EXPECT_THAT(asserts, IsEmpty());
    }
    EXPECT_EQ(TakeTexts(), "");
}

// The other forms depend on where the arc ends. For the last point that is the first point of the
// list, which cannot be reached without the header.
TEST_F(VertexListTest, WithoutItsListTheLastPointKnowsOnlyTheStoredForm) {
    EXPECT_EQ(GetForms(nullptr, GetPoint(MakeList({{0, 0, {2}}}), 0)), "height 2;");
    EXPECT_EQ(GetForms(nullptr, GetPoint(MakeList({{0, 0, {4, 8}}}), 0)), "mid 4,8;");
    EXPECT_EQ(GetForms(nullptr, GetPoint(MakeList({{0, 0, {4, 3, 1}}}), 0)), "center 4,3 cw;");
}

TEST_F(VertexListTest, RepeatedVerticesCountOnceUnlessTheyMayMoveApart) {
    // The second and third vertex differ by 9e-10 and merge into one that keeps the later arc, -1.
    // The last vertex repeats the first and falls away on closing. Arcs of height 0 are straight
    // segments and show no control point.
    oaAppObject* list = MakeList({{0, 0, {0}}, {1, 0}, {1 + 9e-10, 0, {-1}}, {3, 0, {0}}, {3, 0}, {0, 0}});
    EXPECT_EQ(GetOutline(list, /*closed=*/true), "0,0 1,0 ~-1 3,0");
    // Marked as parameterized, the list keeps all six vertices, since equal numbers may come from
    // expressions that differ later.
    polyArcHdr::mTOVHasParam.set(list, true);
    EXPECT_EQ(GetOutline(list, /*closed=*/true), "0,0 1,0 1,0 ~-1 3,0 3,0 0,0");
    EXPECT_THAT(asserts, IsEmpty());

    // The tolerance is 1e-9 inclusive: a distance of exactly that still counts as the same point,
    // 1.1e-9 does not.
    list = MakeList({{0, 0}, {1e-9, 0}, {0, 1.1e-9}});
    EXPECT_TRUE(proxy.SamePoint(GetPoint(list, 0), GetPoint(list, 1)));
    EXPECT_FALSE(proxy.SamePoint(GetPoint(list, 0), GetPoint(list, 2)));
}

TEST_F(VertexListTest, WritersKeepTheListSane) {
    oaAppObject* list = proxy.Create(&view);
    // An arc is stored at the last point, so an empty list has no place for it.
    EXPECT_FALSE(proxy.PushBackArcParam(list, 1.0));
    // A negative width means that the point has none of its own, so HasWidthOverides stays false
    // below.
    EXPECT_TRUE(proxy.PushBackPoint(list, 0, 0, -0.5));
    // Each overload refuses a number as large as 1e50 and must leave the point without an arc, not
    // with half of one.
    EXPECT_FALSE(proxy.PushBackArcParam(list, 1e50));
    EXPECT_FALSE(proxy.PushBackArcParam(list, 0, 1e50));
    EXPECT_FALSE(proxy.PushBackArcParam(list, 1e50, 0, true));
    EXPECT_FALSE(proxy.HasArc(list) || proxy.HasWidthOverides(list));
    EXPECT_TRUE(proxy.Sane(list));

    // The arc is pushed before its end point exists. Whether centre and ends fit together shows
    // only on reading, after 8,0 has been added.
    EXPECT_TRUE(proxy.PushBackArcParam(list, 4, 3, /*clockwise=*/true));
    // Zero is a width in its own right, unlike a negative one.
    proxy.PushBackPoint(list, 8, 0, /*width=*/0);
    EXPECT_TRUE(proxy.PushBackArcParam(list, 9, 9, /*clockwise=*/true));
    EXPECT_TRUE(proxy.PushBackArcParam(list, 8, 1));  // replaces the arc before
    proxy.PushBackPoint(list, 7, 2);
    EXPECT_EQ(proxy.Size(list), 3);
    EXPECT_TRUE(proxy.HasArc(list) && proxy.HasWidthOverides(list) && proxy.Sane(list));
    // One header, three points and two infos. The last point has neither arc nor width and so
    // needs no info, and the replaced arc left no second one behind.
    EXPECT_EQ(CountObjects(), 6u);
    EXPECT_EQ(GetForms(list, GetPoint(list, 0)), "height 8;mid 4,8;center 4,3 cw;");
    EXPECT_EQ(proxy.GetArcType(GetPoint(list, 1)), k_ArcByMidPoint);
    EXPECT_EQ(proxy.Width(GetPoint(list, 0)), -1);
    EXPECT_EQ(proxy.Width(GetPoint(list, 1)), 0);
    EXPECT_EQ(proxy.X(proxy.StepBack(GetPoint(list, 2), 1)), 8);
    EXPECT_EQ(GetPoint(list, 5), nullptr);
    EXPECT_EQ(proxy.GetOwningLayout(GetPoint(list, 2)), &view);
    EXPECT_EQ(TakeTexts(), "");
}

TEST_F(VertexListTest, AShapeDestroysTheListThatItLetsGo) {
    oaPath* path = oaPath::create(block, 1, {}, 0);
    oaPathExt::SetVertices(path, MakeList({{0, 0, {1}}, {1, 0}}));
    oaAppObject* list = MakeList({{5, 5}});
    oaPathExt::SetVertices(path, list);
    // Setting the list that the path already has must not destroy it, or the path would be left
    // with a dead object.
    oaPathExt::SetVertices(path, list);
    EXPECT_EQ(GetOutline(oaPathExt::GetVertices(path), /*closed=*/false), "5,5");
    EXPECT_EQ(polyArcHdr::mTOVOwner.get(list), path);
    // The header and the one point of the second list; the first list is gone, including the info
    // of its arc.
    EXPECT_EQ(CountObjects(), 2u);
    oaPathExt::SetVertices(path, nullptr);
    EXPECT_EQ(CountObjects(), 0u);
}

TEST_F(VertexListTest, NullIsAnEmptyListButNoPoint) {
    EXPECT_TRUE(proxy.Destroy(nullptr) && proxy.Sane(nullptr));
    EXPECT_FALSE(proxy.Size(nullptr) || proxy.GetFirst(nullptr) || proxy.PushBackArcParam(nullptr, 1.0));
    EXPECT_FALSE(proxy.SamePoint(nullptr, nullptr));
    // Starts out filled, so that IsNull proves that a null list clears the result instead of
    // leaving it as it was.
    CFastPolygon outline(Point(), 1, geom::Sense::kClockwise);
    proxy.GetFastPolygon(outline, nullptr, true, false, true, nullptr);
    EXPECT_TRUE(outline.IsNull());
    EXPECT_EQ(TakeTexts(), "");

    EXPECT_EQ(proxy.X(nullptr), k_NoValue);
    EXPECT_EQ(proxy.Create(nullptr), nullptr);
    EXPECT_EQ(TakeTexts(),
              "ponx::VertexListProxy::X warning: tovkern::Exception TOV object is null.\n"
              "ponx::VertexListProxy::Create warning: tovkern::Exception TOV object is null.\n");
    // A list header is not a point, so the access fails and is reported, and the caller gets the
    // same -1 as for a point without a width.
    EXPECT_EQ(proxy.Width(MakeList({})), -1);
    EXPECT_THAT(TakeTexts(), testing::StartsWith("ponx::VertexListProxy::Width error: oaException"));
}

// Tries each of the 45 pairs of a length up to 9 and a point to which the end leads back, from a
// loop over the whole chain to a last point that follows itself. Reading must stop after one
// round, and Destroy must free each point once.
TEST_F(VertexListTest, AChainThatLeadsBackIntoItselfCountsEachPointOnce) {
    for (int count = 1; count <= 9; ++count) {
        for (int backTo = 0; backTo < count; ++backTo) {
            SCOPED_TRACE(testing::Message() << count << " points, back to " << backTo);
            oaAppObject* list = MakeList({});
            for (int i = 0; i < count; ++i) proxy.PushBackPoint(list, i, 0);
            // Taken while the chain is still whole, as the measure for the looped one.
            const std::string outline = GetOutline(list, /*closed=*/false);
            point::mTOVNext.set(GetPoint(list, count - 1), GetPoint(list, backTo));
            EXPECT_EQ(GetOutline(list, /*closed=*/false), outline);
            EXPECT_THAT(TakeMessages(), HasSubstr("warning: tovkern::Exception Vertex list leads back into itself."));
            EXPECT_FALSE(proxy.Sane(list));
            EXPECT_TRUE(proxy.Destroy(list));
            EXPECT_EQ(CountObjects(), 0u);
        }
    }
}

TEST_F(VertexListTest, OtherDamageIsFoundAndNeverGivesAWrongOutlineUntold) {
    using namespace polyArcHdr;
    // The damage functions capture these by reference. They are set anew in the loop below, before
    // the function of the case runs.
    oaAppObject *list, *middle;
    const char* const whole = "0,0 1,0 1,1";
    // An empty message means that the outline must come without any report. The cases with isSane
    // true have intact links and counts but numbers that give no length, so Sane accepts them
    // while the outline stays empty and is reported. A torn chain still gives the points that can
    // be reached.
    const struct {
        std::function<void()> damage;
        bool isSane;
        const char *outline, *message = "";
    } cases[] = {
        {[&] { mTOVNP.set(list, -5); }, false, whole},
        {[&] { mTOVNP.set(list, std::numeric_limits<int>::max()); }, false, whole},
        {[&] { mTOVLast.set(list, middle); }, false, whole},
        {[&] { mTOVHasArc.set(list, true); }, false, whole},
        {[&] { point::mTOVPrev.set(middle, nullptr); }, false, whole},
        {[&] { pointInfo::mTOVWid.set(FindOrCreateInfo_F(middle), 1); }, false, whole},
        {[&] { pointInfo::mTOVWidthPtzn.set(FindOrCreateInfo_F(middle), "w"); }, false, whole},
        {[&] { point::mTOVNext.set(middle, nullptr); }, false, "0,0 1,0", "is torn"},
        {[&] { mTOVFirst.set(list, middle); }, false, "1,0 1,1", "is torn"},
        {[&] { point::mTOVNext.set(middle, list); }, false, "", "error: oaException"},
        {[&] { point::mTOVInfo.set(middle, list); }, false, "", "error: oaException"},
        {[&] { point::mTOVY.set(middle, k_NoValue); }, true, "", "no length"},
        {[&] { point::mTOVY.set(middle, k_NoValue), SetExpressions(list, 1, L"1", {}); }, true, "", "no length"},
        {[&] { point::mTOVX.set(middle, NAN); }, true, "", "no length"},
        {[&] { SetLastArcParams_F(list, 0, -INFINITY, 1); }, true, "", "no length"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        list = MakeList({{0, 0}, {1, 0}, {1, 1}});
        middle = GetPoint(list, 1);
        each.damage();
        EXPECT_EQ(GetOutline(list, /*closed=*/true), each.outline);
        EXPECT_EQ(sink.text.empty(), !*each.message);
        // Taking the messages also empties the sink, so the check after Destroy sees only what
        // Destroy reports.
        EXPECT_THAT(TakeMessages(), HasSubstr(each.message));
        EXPECT_EQ(proxy.Sane(list), each.isSane);
        const size_t before = CountObjects();
        const bool isDestroyed = proxy.Destroy(list);  // either whole or not at all
        // Success must be silent and leave fewer objects; failure must be reported and leave the
        // count as it was.
        EXPECT_EQ(isDestroyed, TakeMessages().empty());
        EXPECT_EQ(isDestroyed, CountObjects() < before);
    }
}

TEST_F(VertexListTest, PointArraysGoByTheUnitsOfTheBlock) {
    const auto open = [&](const char* name, std::uint32_t perUserUnit, int userUnit) {
        oaDesign* other = oaDesign::create(library->lib->getName(), name, "layout");
        oaBlock::create(other, perUserUnit, userUnit);
        return other;
    };
    // With 1000 database units to the micron, -2000 is -2 microns, which the list stores in metres
    // as -2e-6.
    const LayoutView microns(nullptr, open("microns", 1000, 0));
    EXPECT_EQ(proxy.CreateFromOAPointArray(&microns, {}), nullptr);
    oaAppObject* list = proxy.CreateFromOAPointArray(&microns, {{1500, -2000}, {1001, 0}, {1001, 0}, {1500, -2000}});
    EXPECT_EQ(proxy.Y(GetPoint(list, 0)), -2e-6);
    // The stored number lies just below 1.001e-6, so the way back gives slightly less than 1001
    // and ends at 1000.
    EXPECT_EQ(proxy.X(GetPoint(list, 1)), 1.0009999999999998e-6);
    oaPointArray points;
    // The repeated 1001,0 and the last point, equal to the first, are dropped.
    EXPECT_TRUE(proxy.GetOAPointArray(list, points, /*closed=*/true));
    EXPECT_THAT(points, ElementsAre(oaPoint{1500, -2000}, oaPoint{1000, 0}));  // rounded down

    // 2.2 metres are 2.2e9 database units, more than the 2147483647 that a 32-bit coordinate can
    // hold.
    proxy.PushBackPoint(list, 2.2, 0);
    EXPECT_FALSE(proxy.GetOAPointArray(list, points, /*closed=*/false));
    EXPECT_THAT(TakeTexts(), HasSubstr("GetOAPointArray warning: tovkern::Exception Coordinate is beyond"));

    // A thousand units make one inch here, which is 1 / 39.3700787 metres.
    EXPECT_EQ(DbUnits(*open("inches", 1000, 5)).ToMetres(1000), 1 / 39.3700787);
    EXPECT_THROW(DbUnits(*open("zero", 0, 0)), tov::Exception);
    EXPECT_THROW(DbUnits(*open("below", 1, -1)), tov::Exception);
    EXPECT_THROW(DbUnits(*open("above", 1, 7)), tov::Exception);
}

TEST_F(VertexListTest, TwoPointsStandForAnArc) {
    EXPECT_EQ(GetArcFromOA_F(MakeList({{0, 0, {4, 3, 0}}, {8, 0}})), Arc({0, 0}, {8, 0}, -2));
    EXPECT_EQ(GetArcFromOA_F(MakeList({{1, 0}, {8, 0}})), Arc({1, 0}, {8, 0}));
    // A clockwise circle about 1,3: the height 4 is the diameter. As both ends coincide, the arc
    // also needs the direction from the start to the centre, here 0,1.
    const Arc circle = GetArcFromOA_F(MakeList({{1, 1, {1, 3, 1}}, {1, 1}}));
    EXPECT_EQ(circle, Arc({1, 1}, {1, 1}, 4, geom::Vector(0, 1).GetAzimuth()));
    // More than two points do not stand for an arc; the result is the default one, without a
    // warning.
    EXPECT_EQ(GetArcFromOA_F(MakeList({{1, 0}, {8, 0}, {9, 0}})), Arc());
    EXPECT_EQ(TakeTexts(), "");
    EXPECT_EQ(GetArcFromOA_F(nullptr), Arc());
    EXPECT_EQ(TakeTexts(), "GetArcFromOA_F warning: tovkern::Exception TOV object is null.\n");

    // The middles are 1,9 and 2,1 and 3,-1. From 1,0 they are 9, about 1.41 and about 2.24 away,
    // so the second wins.
    const Arc arcs[] = {{{0, 9}, {2, 9}}, {{0, 1}, {4, 1}}, {{0, -1}, {6, -1}}};
    EXPECT_EQ(GetNearestArcMidPoint_F(arcs, {1, 0}), Point(2, 1));
    // Without arcs the given point itself comes back.
    EXPECT_EQ(GetNearestArcMidPoint_F({}, {1, 0}), Point(1, 0));
}

// Adds a variable with the value 2, which the expressions of the points use. Set may be called
// again later to change it under points that have already been read.
class PointMgrTest : public VertexListTest {
public:
    PointMgrTest() {
        Set(2);
        names.Add(variables);
    }
    void Set(double amount) { variables.Set(L"\u00e4", Value(amount, Units::kNone)); }

    // Declared before the name space that it is added to, and so destroyed after it.
    VariableTable variables;
    VariableNameSpace names;
};

TEST_F(PointMgrTest, ExpressionsReachTheOutlineAndChangesComeBack) {
    oaAppObject* list = MakeList({{k_NoValue, 0, {0.25}}, {5, 7}, {9, 9}});
    SetExpressions(list, 0, L"\u00e4*2", {});
    SetExpressions(list, 1, {}, L"\u00e4+1", L"\u00e4-2");
    EXPECT_EQ(GetOutline(list, /*closed=*/true), "\u00e4*2,0 ~0.25 5,\u00e4+1 ~\u00e4-2 9,9");
    // With the variable at 2, the expressions give 2*2 = 4, 2+1 = 3 and 2-2 = 0. The stored 7 does
    // not count, as the expression takes precedence.
    EXPECT_EQ(GetOutline(list, /*closed=*/true, /*useVariables=*/false), "4,0 ~0.25 5,3 ~0 9,9");
    // The third point has no expression and gets no manager.
    EXPECT_EQ(view.GetPointMgrs().size(), 2u);

    oaAppObject* const point = GetPoint(list, 1);
    // A message with code 0 does not write back, so the stored y keeps its 7.
    proxy.GetPointMgr(list, point, /*create=*/false)->ReceiveMsg({.code = 0});
    EXPECT_EQ(proxy.Y(point), 7);
    // Changing the variable makes the managers store the new values: 10*2 = 20 and 10+1 = 11. The
    // expressions stay in place for the next change.
    Set(10);
    EXPECT_EQ(proxy.X(GetPoint(list, 0)), 20);
    EXPECT_EQ(GetPosition_F(point), Point(5, 11));
    EXPECT_EQ(pointInfo::mTOVYPtzn.get(point::mTOVInfo.get(point)), "\u00e4+1");

    Value x(Units::kMil), y, arc, width;
    EXPECT_TRUE(proxy.GetPoint(list, GetPoint(list, 2), x, y, arc, width));
    // The four numbers 9, 9, 0 and -1 in a row: a point without arc or width gives height 0 and
    // width -1. The units that x had before the call are kept.
    EXPECT_EQ(Show(x) + Show(y) + Show(arc) + Show(width), "990-1");
    EXPECT_EQ(x.GetUnits(), Units::kMil);
    EXPECT_TRUE(proxy.GetPoint(list, point, x, y, arc, width));
    EXPECT_EQ(arc.GetValue(), 8);

    EXPECT_TRUE(proxy.Destroy(list));
    EXPECT_THAT(view.GetPointMgrs(), IsEmpty());
    EXPECT_EQ(TakeTexts(), "");
    EXPECT_THAT(asserts, IsEmpty());
}

// Variables may have changed since the positions were stored.
TEST_F(PointMgrTest, AnArcIsAFullCircleWhileItsEndsMeet) {
    // The values now, not the stored numbers, decide whether the ends meet. In the first case both
    // are stored at 8,0, but the variable moves the start to 2, which leaves a plain arc. In the
    // second, 2*4 = 8 brings the ends together, so the circle is split into halves of -3. A lone
    // vertex meets itself whatever its expression, and a start that cannot be evaluated leaves one
    // arc of -6.
    const struct {
        std::vector<Vertex> vertices;
        const wchar_t* x;  // of the first one
        const char* outline;
    } cases[] = {
        {{{8, 0, {-2}}, {8, 0}}, L"\u00e4", "\u00e4,0 ~-2 8,0"},
        {{{0, 0, {-6}}, {8, 0}}, L"\u00e4*4", "\u00e4*4,0 ~-3 \u00e4*4 + 6,0 ~-3 8,0"},
        {{{0, 0, {-6}}}, L"\u00e4", "\u00e4,0 ~-3 \u00e4 + 6,0 ~-3 \u00e4,0"},
        {{{0, 0, {-6}}, {1, 0}}, L"unknown", "unknown,0 ~-6 1,0"},
    };
    for (const auto& each : cases) {
        oaAppObject* list = MakeList(each.vertices);
        SetExpressions(list, 0, each.x, {});
        EXPECT_EQ(GetOutline(list, /*closed=*/false), each.outline);
    }
}

TEST_F(PointMgrTest, APushedArcReplacesTheExpressionOfTheOneBefore) {
    oaAppObject* list = MakeList({{0, 0}, {4, 0}});
    for (const bool isAsked : {false, true}) {  // whether the point already has a manager, made by reading
        SetExpressions(list, 1, {}, {}, L"\u00e4/2");
        if (isAsked) {
            EXPECT_EQ(GetOutline(list, /*closed=*/true), "0,0 4,0 ~\u00e4/2");
        }
        EXPECT_TRUE(proxy.PushBackArcParam(list, 2, 2));
        EXPECT_EQ(GetOutline(list, /*closed=*/true), "0,0 4,0 ~-2");
        // The arc held the only expression, so the list must lose its mark as parameterized too.
        EXPECT_TRUE(proxy.Sane(list) && !proxy.IsParameterized(list));
    }

    SetExpressions(list, 1, L"\u00e4*2", {}, L"\u00e4/2");
    EXPECT_EQ(GetOutline(list, /*closed=*/true), "0,0 \u00e4*2,0 ~\u00e4/2");
    // A height can be stored as it is, wherever the ends move, so it is accepted although x is an
    // expression.
    EXPECT_TRUE(proxy.PushBackArcParam(list, 0.25));
    Set(10);
    EXPECT_EQ(GetOutline(list, /*closed=*/true), "0,0 \u00e4*2,0 ~0.25");
    EXPECT_EQ(proxy.X(GetPoint(list, 1)), 20);
    EXPECT_FALSE(proxy.PushBackArcParam(list, 10, 5));  // the height would have to follow the variable
    EXPECT_FALSE(proxy.PushBackArcParam(list, 10, 0, /*clockwise=*/true));
    // The two refused arcs must leave the earlier height in place.
    EXPECT_EQ(GetOutline(list, /*closed=*/true), "0,0 \u00e4*2,0 ~0.25");
    EXPECT_TRUE(proxy.Sane(list) && proxy.IsParameterized(list));
    EXPECT_THAT(asserts, IsEmpty());
}

TEST_F(PointMgrTest, NumbersAreNotWrittenBackAndClearExpressions) {
    // The first arc is stored by its middle. At a point with an expression the first parameter is
    // read as the height, and the second one, 3, trips the assertion below.
    oaAppObject* list = MakeList({{1, 2, {0.25, 3}}, {5, 7}});
    SetExpressions(list, 0, L"4", {});
    EXPECT_EQ(GetOutline(list, /*closed=*/false), "4,2 ~0.25 5,7");
    EXPECT_THAT(asserts, ElementsAre("p2 >= NEAR_DBL_MAX && p3 >= NEAR_DBL_MAX"));
    for (const int index : {0, 1})
        EXPECT_TRUE(proxy.GetPointMgr(list, GetPoint(list, index), /*create=*/true)->DoDataExchange(/*read=*/false));
    // Still the stored 1 and not the 4 of the expression: exchanging towards the design drops an
    // expression without variables and leaves the number alone. The second point, which had no
    // info, must not gain one.
    EXPECT_EQ(proxy.X(GetPoint(list, 0)), 1);
    EXPECT_FALSE(IsParameterizedInfo_F(point::mTOVInfo.get(GetPoint(list, 0))));
    EXPECT_EQ(point::mTOVInfo.get(GetPoint(list, 1)), nullptr);

    // Neither null nor a list header can be read as a point.
    EXPECT_FALSE(OAPointMgr(nullptr).DoDataExchange(/*read=*/true));
    EXPECT_FALSE(OAPointMgr(list).DoDataExchange(/*read=*/true));
    EXPECT_EQ(TakeTexts(), "OAPointMgr::DoDataExchange error: unexpected unknown exception type\n");
}

TEST_F(PointMgrTest, NoneOutlivesItsView) {
    oaAppObject* list = MakeList({{0, 0}});
    SetExpressions(list, 0, L"1+1", {});
    oaAppObject* const point = GetPoint(list, 0);
    Value x, y, arc, width;
    // The second round shows that a new view can evaluate the point again after the view before it
    // has taken its manager along.
    for (int time = 0; time < 2; ++time) {
        const LayoutView another(nullptr, design);
        EXPECT_TRUE(proxy.GetPoint(list, point, x, y, arc, width));
        EXPECT_EQ(x.GetValue(), 2);
    }
    EXPECT_FALSE(proxy.GetPointMgr(list, point, /*create=*/false));
    EXPECT_FALSE(proxy.GetPoint(list, point, x, y, arc, width));

    LayoutView first(nullptr, design);
    EXPECT_TRUE(proxy.GetPoint(list, point, x, y, arc, width));
    // Another view of the same design comes and goes while the first holds the manager. Destroying
    // the list must still remove it from the first.
    std::make_unique<LayoutView>(nullptr, design).reset();
    EXPECT_TRUE(proxy.Destroy(list));
    EXPECT_THAT(first.GetPointMgrs(), IsEmpty());
}

TEST_F(PointMgrTest, NoneWritesToAClosedDesign) {
    oaAppObject* list = MakeList({{0, 0}});
    SetExpressions(list, 0, L"\u00e4", {});
    EXPECT_EQ(GetOutline(list, /*closed=*/false), "\u00e4,0");
    view.Close();
    EXPECT_THAT(view.GetPointMgrs(), IsEmpty());
    // A manager that still listened would now write 3 into a point of the closed design. The call
    // itself is the test, so no expectation follows.
    Set(3);
}

}  // namespace
}  // namespace ponx
