#include <cmath>

#include "Layout.h"
#include "Parts.h"
#include "plinth/Exchange.h"

namespace ponx::example {

namespace {

using geom::Point, geom::VPoint, geom::Sense;

// An outline is a list of vertices; a control point between two of them joins them by an arc of this height. It is
// negative where the arc turns left.
Point ArcOfHeight(double height) { return geom::rpoint(height, geom::rpoint::k_ControlPt); }
double GetQuarterCircleHeight(double radius) { return radius * (1 - std::sqrt(0.5)); }

// The rounded board, as wide as the variable says.
CFastPolygon MakeBoardOutline(double inset) {
    const double radius = 3.0_mm, low = inset, high = 30.0_mm - inset;
    const auto fromRight = [&](double distance) {
        return Value(L"board_width - " + InMillimetres(inset + distance).GetValueText(), k_Millimetre);
    };
    const auto y = [](double amount) { return InMillimetres(amount); };
    const VPoint corner = ArcOfHeight(-GetQuarterCircleHeight(radius));
    std::vector<VPoint> entries{Point(low + radius, low),        {fromRight(radius), y(low)},      corner,
                                {fromRight(0), y(low + radius)}, {fromRight(0), y(high - radius)}, corner,
                                {fromRight(radius), y(high)},    Point(low + radius, high),        corner,
                                Point(low, high - radius),       Point(low, low + radius),         corner};
    return CFastPolygon(std::move(entries), true, Sense::kCounterClockwise, nullptr);
}

CFastPolygon MakeLine(const std::vector<Point>& entries) { return CFastPolygon(entries, false, Sense::kUnknown); }

void Draw(Layout& layout) {
    oaNet* ground = layout.AddNet(L"GND", 0x008000);
    oaNet* supply = layout.AddNet(L"3V3", 0x0000FF);
    oaNet* positive = layout.AddNet(L"DATA_P", 0xFF0000);
    oaNet* negative = layout.AddNet(L"DATA_N", 0xFF8000);

    layout.AddPolygon(k_BoardOutline, MakeBoardOutline(0));
    oaPolygon* plane = layout.AddPolygon(k_GroundPlane, MakeBoardOutline(0.5_mm), ground);
    layout.CutOut(plane, {layout.AddCircle(k_GroundPlane, {35.0_mm, 25.0_mm}, 2.0_mm)});
    layout.AddPolygon(k_PowerPlane, CFastPolygon(Point(24.0_mm, 12.0_mm), 20.0_mm, 16.0_mm, Sense::kCounterClockwise),
                      supply);
    layout.AddText(k_TopSilkscreen, {15.0_mm, 27.0_mm}, L"Example µ1", 1.5_mm);

    const Point connector(5.0_mm, 15.0_mm), chip(25.0_mm, 15.0_mm), capacitor(25.0_mm, 12.0_mm);
    oaInst* j1 = layout.AddComponent(k_Connector, L"J1", connector, false,
                                     {{L"1", positive}, {L"2", negative}, {L"3", supply}, {L"4", ground}});
    j1->addProp("Part No", "H4-254");  // what other programs and people note, the translator takes along
    layout.AddComponent(k_Chip, L"U1", chip, false,
                        {{L"A1", positive}, {L"A2", negative}, {L"B1", supply}, {L"B2", ground}});
    oaInst* c1 = layout.AddComponent(k_Capacitor, L"C1", capacitor, true, {{L"1", supply}, {L"2", ground}});
    inst::mTOVRLC.set(c1, "100nF");

    // The pair runs from the connector to the chip, one half on top, the other through a via on the power layer.
    const Value width(L"trace_width", k_Millimetre);
    const double bend = GetQuarterCircleHeight(3.0_mm);
    const Point turn = chip + geom::Vector(-0.4_mm, 0.4_mm), start = connector + geom::Vector(0, 3.81_mm);
    oaPath* trace = layout.AddPath(
        k_TopCopper,
        MakeLine({start, {turn.m_X - 3.0_mm, start.m_Y}, ArcOfHeight(bend), {turn.m_X, start.m_Y - 3.0_mm}, turn}),
        width, positive);
    const Point viaPlace(27.0_mm, 15.4_mm);
    layout.AddPath(k_PowerPlane, MakeLine({connector + geom::Vector(0, 1.27_mm), {20.0_mm, 16.27_mm}, viaPlace}), width,
                   negative);
    layout.AddPath(k_TopCopper, MakeLine({viaPlace, chip + geom::Vector(0.4_mm, 0.4_mm)}), width, negative);
    layout.AddVia(k_DrilledVia, viaPlace, negative);

    oaVia* groundVias[] = {layout.AddVia(k_Via, {25.4_mm, 13.5_mm}, ground),
                           layout.AddVia(k_Via, {26.2_mm, 13.5_mm}, ground)};
    oaGroup* pins = layout.AddGroup(Layout::k_PinGroup, L"U1_GND", {groundVias[0], groundVias[1]});
    layout.AddGroup(Layout::k_NetClass, L"Power", {ground, supply});
    layout.AddGroup(Layout::k_DiffPair, L"DATA", {positive, negative});
    layout.AddGroup(Layout::k_PlainGroup, L"Supply of U1", {c1, groundVias[0], groundVias[1]});

    // Ports, between which a solver computes.
    oaTerm* port = layout.AddTerm(Layout::k_EdgeTerm, L"P1", positive, k_TopCopper, trace, start);
    term::mTOVRefLayerId.set(port, k_GroundPlane);
    term::mTOVImpedance.set(port, ValueToOAString_G(Value(L"50ohm", Units::kNone)));
    oaAppDef::getString("TOVAuto_SolverOption_1_Renormalize", oaKind::term, {}, true)->setString(port, "true");
    layout.AddTerm(Layout::k_PinGroupTerm, L"P2", ground, k_TopCopper, pins);

    // Other programs add objects without our properties: a row of test points, and a plain rectangle.
    oaArrayInst::create(layout.GetBlock(), Library::GetName(DesignLib::kFootprint), k_TestPoint, Library::k_View, "TP",
                        {{10000000, 3000000}}, 1, 3, {2000000, 0});
    oaRect::create(layout.GetBlock(), k_BottomCopper, {8000000, 25000000, 12000000, 27000000}, ground);
}

// What belongs to the cell as a whole.
void WriteSettings(oaDesign* design, const VariableTable& variables) {
    using namespace design;
    io::CBlock propList(L"PropList");
    variables.Write(propList);
    mTOVPropList.set(design, Pack(propList));

    constexpr int k_Script = 13;
    const AString script = L"print \"Hello\"";
    mTOVScript.set(design, AStringToOAString_G(script));  // for hosts before 3.1; later ones have a product property
    SetProdProp(design, 0, k_Script, script);

    const auto setUnit = [&](const char* name, int unit) {
        oaAppDef::getInt(name, oaKind::design, Units::kNone, true)->setInt(design, unit);
    };
    setUnit("TOVAuto_DesignUnit_Length", k_Millimetre);
    setUnit("TOVAuto_DesignUnit_Angle", k_Degree);

    io::CBlock tolerance(L"gt");
    geom::GeomTolerance(1e-9, geom::Angle(1e-6), 0).WriteToBlock(tolerance, L"gt");
    mTOVTolerance.set(design, Pack(tolerance));

    // Shapes that the script draws, in named lists; each shape has a number.
    io::CBlock geometries(L"ScriptGeoms");
    CFastPolygon ring(Point(35.0_mm, 25.0_mm), 3.0_mm, Sense::kCounterClockwise);
    ring.AddHole(CFastPolygon(Point(35.0_mm, 25.0_mm), 2.0_mm, Sense::kClockwise));
    ring.WriteToFunc(geometries.AddBlock(L"keepout").AddFunc(L"1"));
    mTOVScriptGeoms.set(design, Pack(geometries));

    io::CBlock vias(L"ScriptVias");
    const std::map<AString, AString> texts{{L"stitching", L"pitch=1mm"}};
    io::ExchangeStringMap(vias, false, {}, texts);
    mTOVScriptVias.set(design, Pack(vias));
}

}  // namespace

void WriteBoard(const AString& database) {
    Library library(database, DesignLib::kLayout);
    WriteStackup(library.GetTech());
    WriteViaDefs(library.GetTech());
    oaDesign* design = library.AddCell("board");
    design::mTOVUId.set(design, 1);
    design::mTOVName.set(design, "Example board");

    VariableTable variables;
    variables.Set(L"board_width", InMillimetres(40.0_mm));
    variables.Set(L"trace_width", InMillimetres(0.15_mm));
    WriteSettings(design, variables);

    VariableNameSpace names;  // expressions find the variables while this stands
    names.Add(variables);
    Layout layout(design);
    Draw(layout);
    library.Save();
}

}  // namespace ponx::example
