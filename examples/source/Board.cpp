#include <cmath>

#include "Dravel/RLCPinPairModel.h"
#include "Layout.h"
#include "Parts.h"
#include "plinth/Exchange.h"

namespace ponx::example {

namespace {

using geom::Point, geom::VPoint, geom::Sense;

// An outline is a list of vertices. A control point between two of them joins them by an arc of the given height, which
// is negative when the arc turns left.
Point ArcOfHeight(double height) { return geom::rpoint(height, geom::rpoint::k_ControlPt); }
double GetQuarterCircleHeight(double radius) { return radius * (1 - std::sqrt(0.5)); }

// The rounded board, as wide as the variable says.
CFastPolygon MakeBoardOutline(double inset) {
    const double radius = 3.0_mm, low = inset, high = 30.0_mm - inset;
    const auto fromRight = [&](double distance) {
        return Value(L"board_width - " + InMillimetres(inset + distance).GetValueText(), Units::kMillimetre);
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

const double k_BallOffset = 0.4_mm;  // from the middle of the chip to its balls, on each axis

struct Nets {
    oaNet *ground, *supply, *positive, *negative;
};

void DrawBoard(Layout& layout, const Nets& nets) {
    layout.AddPolygon(k_BoardOutline, MakeBoardOutline(0));
    oaPolygon* plane = layout.AddPolygon(k_GroundPlane, MakeBoardOutline(0.5_mm), nets.ground);
    layout.CutOut(plane, {layout.AddCircle(k_GroundPlane, {35.0_mm, 25.0_mm}, 2.0_mm)});
    layout.AddPolygon(k_PowerPlane, CFastPolygon(Point(20.5_mm, 9.5_mm), 35.0_mm, 11.0_mm, Sense::kCounterClockwise),
                      nets.supply);
    layout.AddText(k_TopSilkscreen, {15.0_mm, 27.0_mm}, L"Example \u00b51", 1.5_mm);
}

void PlaceComponents(Layout& layout, const Nets& nets, Point connector, Point chip) {
    oaInst* j1 =
        layout.AddComponent(k_Connector, L"J1", connector, false,
                            {{L"1", nets.positive}, {L"2", nets.negative}, {L"3", nets.supply}, {L"4", nets.ground}});
    j1->addProp("Part No", "H4-254");  // an ordinary property, as other programs have them
    layout.AddComponent(k_Chip, L"U1", chip, false,
                        {{L"A1", nets.positive}, {L"A2", nets.negative}, {L"B1", nets.supply}, {L"B2", nets.ground}});
    oaInst* c1 = layout.AddComponent(k_Capacitor, L"C1", chip - geom::Vector(0, 1.5_mm), true,
                                     {{L"1", nets.ground}, {L"2", nets.supply}});
    inst::mTOVRLC.set(c1, "100nF");
}

const geom::Vector k_ToPad(0.45_mm, 0);  // from the middle of the resistor to its second pad

// Draws both tracks of the pair from the connector past the resistor to the chip: one on top, the other on the power
// layer and up through a via. Returns the first.
oaPath* RoutePair(Layout& layout, const Nets& nets, const Value& width, Point connector, Point resistor, Point chip) {
    const double radius = 3.0_mm;
    const Point start = connector + geom::Vector(0, 3.81_mm), end = chip + geom::Vector(-k_BallOffset, k_BallOffset);
    oaPath* first = layout.AddPath(k_TopCopper,
                                   MakeLine({start,
                                             {end.m_X - radius, start.m_Y},
                                             ArcOfHeight(GetQuarterCircleHeight(radius)),
                                             {end.m_X, start.m_Y - radius},
                                             end}),
                                   width, nets.positive);

    const Point secondStart = connector + geom::Vector(0, 1.27_mm), via(27.0_mm, resistor.m_Y);
    layout.AddPath(k_PowerPlane, MakeLine({secondStart, {20.0_mm, secondStart.m_Y}, via}), width, nets.negative);
    layout.AddVia(k_DrilledVia, via, nets.negative);
    layout.AddPath(k_TopCopper, MakeLine({via, resistor + k_ToPad, chip + geom::Vector(k_BallOffset, k_BallOffset)}),
                   width, nets.negative);
    layout.AddGroup(k_DiffPairGroup, L"DATA", {nets.positive, nets.negative});
    return first;
}

// A ball's way to its plane.
oaVia* RouteToPlane(Layout& layout, oaNet* net, const Value& width, Point ball) {
    const Point via = ball - geom::Vector(0, 0.7_mm);
    layout.AddPath(k_TopCopper, MakeLine({ball, via}), width, net);
    return layout.AddVia(k_Via, via, net);
}

// The resistor that ends the pair. It names no layer, so its model gets the one on which its pins have their pads.
void AddTermination(Layout& layout, const Nets& nets, Point center) {
    tov::RLC rlc;
    rlc.m_R = Value(L"100ohm", Units::kNone);
    rlc.m_REnabled = true;
    tov::RLCComponentProp resistor;
    resistor.m_Model->GetImpl()->GetPinPairRLCModelImpl()->SetPinPairRLC(L"1", L"2", rlc);
    layout.AddComponentGroup(tovkern::kResistorComponent, L"R1",
                             {layout.AddVia(k_ChipPad, center - k_ToPad, nets.positive, L"1"),
                              layout.AddVia(k_ChipPad, center + k_ToPad, nets.negative, L"2")},
                             resistor);
}

// A part that stands on two solder balls.
void AddPartOnBalls(Layout& layout, const Nets& nets, tovkern::ComponentType type, const AString& name, Point center,
                    auto property) {
    SolderBallProperty& balls = property.m_SolderBallProperty;
    balls.m_Shape = k_CylinderSolderBall;
    balls.m_Placement = k_SolderBallAbove;
    balls.m_Size = InMillimetres(0.3_mm);
    balls.m_Height = InMillimetres(0.15_mm);
    balls.m_Material = L"solder";
    const geom::Vector toBall(k_BallOffset, 0);
    oaGroup* stored = layout.AddComponentGroup(type, name,
                                               {layout.AddVia(k_Ball, center - toBall, nets.supply, L"VDD"),
                                                layout.AddVia(k_Ball, center + toBall, nets.ground, L"VSS")},
                                               property);
    group::mTOVLayerId.set(stored, k_TopCopper);
}

// A bare die, face down.
void AddDie(Layout& layout, const Nets& nets, Point center) {
    tov::ICComponentProp die;
    die.m_DieProperty.m_DieType = DieProperty::k_FlipChip;
    die.m_DieProperty.m_DieHeight = InMillimetres(0.3_mm);
    AddPartOnBalls(layout, nets, tovkern::kICComponent, L"U2", center, die);
}

// The supply comes in at the bottom, through the board, and leaves at a socket on top.
void AddSupplyConnectors(Layout& layout, const Nets& nets, Point center) {
    layout.AddComponent(k_Connector, L"J2", {36.0_mm, 15.0_mm}, true, {{L"1", nets.ground}, {L"4", nets.supply}});
    tov::IOComponentProp socket;
    socket.m_PortProperty.m_ReferenceHeight = InMillimetres(0.5_mm);  // the plane to which its ports refer
    AddPartOnBalls(layout, nets, tovkern::kIOComponent, L"J3", center, socket);
}

// Ground on the bottom, with an end that is as round as the variable says. One of its two openings belongs to the
// outline, the other is cut out of the finished shape.
void AddGroundArea(Layout& layout, oaNet* ground) {
    VPoint roundEnd = ArcOfHeight(0);
    roundEnd.SetX(Value(L"-end_height", Units::kMillimetre));
    CFastPolygon outline(
        {Point(14.0_mm, 20.0_mm), Point(22.0_mm, 20.0_mm), roundEnd, Point(22.0_mm, 26.0_mm), Point(14.0_mm, 26.0_mm)},
        true, Sense::kCounterClockwise, nullptr);
    outline.AddHole(CFastPolygon(Point(16.0_mm, 23.0_mm), 1.0_mm, Sense::kClockwise));
    oaPolygon* area = layout.AddPolygon(k_BottomCopper, outline, ground);
    layout.CutOut(area, {layout.AddCircle(k_BottomCopper, {20.0_mm, 23.0_mm}, 1.0_mm)});
}

// Vias join the pads of parts on balls, and the ground on the bottom, to the planes.
void AddPlaneVias(Layout& layout, const Nets& nets, std::initializer_list<Point> parts) {
    const geom::Vector toBall(k_BallOffset, 0);
    for (const Point center : parts) {
        layout.AddVia(k_Via, center - toBall, nets.supply);
        layout.AddVia(k_Via, center + toBall, nets.ground);
    }
    layout.AddVia(k_Via, {18.0_mm, 23.0_mm}, nets.ground);
}

// Where a solver feeds signals in and measures them.
void AddPorts(Layout& layout, const Nets& nets, oaPath* trace, Point start, oaGroup* groundPins) {
    oaTerm* port = layout.AddTerm(k_EdgeTerm, L"P1", nets.positive, k_TopCopper, trace, start);
    term::mTOVRefLayerId.set(port, k_GroundPlane);
    term::mTOVImpedance.set(port, ValueToOAString_G(Value(L"50ohm", Units::kNone)));
    // The solver of a product may have options of its own. This is the option "Renormalize" of product 1.
    oaAppDef::getString("TOVAuto_SolverOption_1_Renormalize", oaKind::term, {}, true)->setString(port, "true");
    layout.AddTerm(k_PinGroupTerm, L"P2", nets.ground, k_TopCopper, groundPins);
}

// Other programs add objects without our properties: a row of test points, and a plain rectangle.
void AddForeignObjects(oaBlock* block, const Nets& nets) {
    oaArrayInst::create(block, Library::GetName(DesignLib::kFootprint), k_TestPoint, Library::k_View, "TP",
                        {{10000000, 3000000}}, 1, 3, {2000000, 0});
    oaRect::create(block, k_BottomCopper, {8000000, 25000000, 12000000, 27000000}, nets.ground);
}

void Draw(Layout& layout) {
    const Nets nets{layout.AddNet(L"GND", 0x008000), layout.AddNet(L"3V3", 0x0000FF),
                    layout.AddNet(L"DATA_P", 0xFF0000), layout.AddNet(L"DATA_N", 0xFF8000)};
    layout.AddGroup(k_NetClassGroup, L"Power", {nets.ground, nets.supply});

    const Point connector(5.0_mm, 15.0_mm), chip(25.0_mm, 15.0_mm), resistor = chip + geom::Vector(0, 2.0_mm);
    const Value width(L"trace_width", Units::kMillimetre);
    DrawBoard(layout, nets);
    PlaceComponents(layout, nets, connector, chip);
    oaPath* trace = RoutePair(layout, nets, width, connector, resistor, chip);
    oaVia* supply = RouteToPlane(layout, nets.supply, width, chip - geom::Vector(k_BallOffset, k_BallOffset));
    oaVia* ground = RouteToPlane(layout, nets.ground, width, chip + geom::Vector(k_BallOffset, -k_BallOffset));
    layout.AddGroup(k_PlainGroup, L"Supply of U1", {supply, ground});
    oaGroup* groundPins = layout.AddGroup(k_PinGroup, L"U1 ground", {ground});
    AddPorts(layout, nets, trace, connector + geom::Vector(0, 3.81_mm), groundPins);
    AddTermination(layout, nets, resistor);
    const Point die(31.0_mm, 12.0_mm), socket(31.0_mm, 8.0_mm);
    AddDie(layout, nets, die);
    AddSupplyConnectors(layout, nets, socket);
    AddGroundArea(layout, nets.ground);
    AddPlaneVias(layout, nets, {die, socket});
    AddForeignObjects(layout.GetBlock(), nets);
}

// What belongs to the cell as a whole.
void WriteSettings(oaDesign* design, const VariableTable& variables) {
    using namespace design;
    io::CBlock propList(L"PropList");
    variables.Write(propList);
    mTOVPropList.set(design, Pack(propList));

    constexpr int k_Script = 13;
    const AString script = L"print \"Hello\"";
    mTOVScript.set(design, AStringToOAString_G(script));  // for hosts before 3.1; later ones get the next property
    SetProdProp(design, 0, k_Script, script);
    SetProdProp(design, k_Product, k_ProductAttribute, L"revision B");

    io::CBlock tolerance(L"gt");
    geom::GeomTolerance(1e-9, geom::Angle(1e-6), 0).WriteToBlock(tolerance, L"gt");
    mTOVTolerance.set(design, Pack(tolerance));

    // Shapes that the script draws, in named lists; each shape has a number.
    io::CBlock geometries(L"ScriptGeoms");
    CFastPolygon ring(Point(35.0_mm, 25.0_mm), 3.0_mm, Sense::kCounterClockwise);
    ring.AddHole(CFastPolygon(Point(35.0_mm, 25.0_mm), 2.0_mm, Sense::kClockwise));
    ring.WriteToFunc(geometries.AddBlock(L"keepout").AddFunc(L"1"));
    mTOVScriptGeoms.set(design, Pack(geometries));

    io::CBlock vias(L"ScriptVias");  // by name, in the words of the script
    const std::map<AString, AString> texts{{L"stitching", L"pitch=1mm"}};
    io::ExchangeStringMap(vias, false, {}, texts);
    mTOVScriptVias.set(design, Pack(vias));
}

}  // namespace

void WriteBoard(const AString& database) {
    Library library(database, DesignLib::kLayout);
    WriteStackup(library.GetTech());
    WriteViaDefs(library.GetTech());
    oaDesign* design = library.AddCell("board", 5);
    design::mTOVName.set(design, "Example board");

    VariableTable variables;
    variables.Set(L"board_width", InMillimetres(40.0_mm));
    variables.Set(L"end_height", InMillimetres(2.0_mm));
    variables.Set(L"trace_width", InMillimetres(0.15_mm));
    WriteSettings(design, variables);
    WriteSetups(design);

    VariableNameSpace names;  // expressions find the variables while this stands
    names.Add(variables);
    Layout layout(design);
    Draw(layout);
    library.Save();
}

}  // namespace ponx::example
