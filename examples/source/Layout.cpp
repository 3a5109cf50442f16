/*
 * Turns drawing calls in metres into OpenAccess objects with rounded coordinates, and sets the
 * exact values on them as properties. One counter numbers the objects, whatever their kind.
 * Outlines of polygons and paths are gone through twice: GetVertices makes the integer points,
 * AddVertices the list with arcs and expressions. Expressions are worked out on the way, so the
 * variables they name must be known while drawing.
 */
#include "Layout.h"

#include <cmath>

#include "Parts.h"
#include "layout/VertexListProxy.h"
#include "oaShapeExt.h"
#include "plinth/TwoWayIndexMap.h"

namespace ponx::example {

namespace {

constexpr int k_UnitsInMicrometre = 1000;  // database units

int ToUnits(double metres) { return int(std::lround(metres * 1e6 * k_UnitsInMicrometre)); }
oaPoint ToUnits(geom::Point point) { return {ToUnits(point.m_X), ToUnits(point.m_Y)}; }
// Each corner is rounded from its exact place. A circle of radius 2 mm around (35, 25) mm comes
// with a width of 4 mm and gives 33000000, 23000000, 37000000, 27000000.
oaBox ToUnits(geom::Point center, double width, double height) {
    const oaPoint low = ToUnits(center - geom::Vector(width / 2, height / 2));
    const oaPoint high = ToUnits(center + geom::Vector(width / 2, height / 2));
    return {low.x, low.y, high.x, high.y};
}
// The entry of an arc holds a height and no place, so it is left out and its neighbours are joined
// by a straight line. The board outline has 12 entries, 4 of them arcs, which leaves 8 points.
oaPointArray GetVertices(const CFastPolygon& outline) {
    oaPointArray points;
    for (int i = 0; i < outline.GetPointCount(); ++i)
        if (!outline.IsControlPt(i)) points.push_back(ToUnits(outline.GetPoint(i)));
    return points;
}

oaString GetProdPropName(int product, int attribute) {
    return "TOVAuto_ProdProp_" + std::to_string(product) + "_" + std::to_string(attribute);
}

}  // namespace

// The block takes the same scale as ToUnits. The two must change together, or the integer
// coordinates no longer fit the exact ones.
Layout::Layout(oaDesign* design)
    : m_Design(design), m_View(nullptr, design), m_Block(oaBlock::create(design, k_UnitsInMicrometre, 0)) {
    // People see its lengths in millimetres; angles are in degrees anyway.
    oaAppDef::getInt("TOVAuto_DesignUnit_Length", oaKind::design, Units::kNone, true)
        ->setInt(design, Units::kMillimetre);
}

oaNet* Layout::AddNet(const AString& name, int color) {
    constexpr int k_Color = 5;
    oaNet* stored = oaNet::create(m_Block, AStringToOAString_G(name));
    net::mTOVUId.set(stored, m_NextId++);
    net::mTOVName.set(stored, AStringToOAString_G(name));
    net::mTOVColor.set(stored, color);  // for hosts before 4.0; later ones get the next property
    SetProdProp(stored, 0, k_Color, color);
    return stored;
}

oaVia* Layout::AddVia(const char* viaDef, Point position, oaNet* net, const AString& name) {
    // No position is passed to the OpenAccess via itself; it stands only in the two properties
    // below, in metres.
    oaVia* stored = oaVia::create(m_Block, net);
    via::mTOVUId.set(stored, m_NextId++);
    via::mTOVPadstackName.set(stored, viaDef);
    via::mTOVName.set(stored, AStringToOAString_G(name));
    via::mTOVTransX.set(stored, position.m_X);
    via::mTOVTransY.set(stored, position.m_Y);
    return stored;
}

// The exact vertices stand in a list of their own, with their arcs and expressions.
oaAppObject* Layout::AddVertices(const CFastPolygon& outline) {
    // A plain number yields empty text, so an entry with board_width in x and a plain y gets an
    // expression for x alone.
    const auto getExpression = [](const Value& value) { return value.IsPlainNumber() ? AString() : value.GetSIText(); };
    const VertexListProxy& proxy = GetVertexListProxy_G();
    oaAppObject* const list = proxy.Create(&m_View);
    for (int i = 0; i < outline.GetPointCount(); ++i) {
        const geom::VPoint entry = outline.GetVPoint(i);
        const bool isArc = entry.IsControlPt();  // then x is the height of the arc that starts at the last vertex
        // The evaluated number is stored in either case. With board_width at 40 mm, the right edge
        // of the board gets x = 0.04, and its text follows below.
        if (isArc)
            proxy.PushBackArcParam(list, entry.GetX().GetValue());
        else
            proxy.PushBackPoint(list, entry.GetX().GetValue(), entry.GetY().GetValue());
        if (entry.IsPlain()) continue;

        // Expressions hang on the entry just pushed, the last of the list, so this must come
        // before the next push. One such entry is enough to mark the whole list.
        oaAppObject* info = FindOrCreateInfo_F(polyArcHdr::mTOVLast.get(list));
        if (isArc)
            pointInfo::mTOVArcP1Ptzn.set(info, AStringToOAString_G(getExpression(entry.GetX())));
        else
            OAPointMgr::SetParams(info, getExpression(entry.GetX()), getExpression(entry.GetY()), {}, {});
        polyArcHdr::mTOVHasParam.set(list, true);
    }
    return list;
}

oaPolygon* Layout::AddPolygon(int layer, const CFastPolygon& outline, oaNet* net) {
    oaPolygon* stored = oaPolygon::create(m_Block, layer, GetVertices(outline), net);
    shape::mTOVUId.set(stored, m_NextId++);
    oaPolygonExt::SetVertices(stored, AddVertices(outline));
    // Each hole becomes a polygon on the same layer, with its own id and no net, before it is cut
    // out.
    for (const CFastPolygon& hole : outline.GetHoles()) CutOut(stored, {AddPolygon(layer, hole)});
    return stored;
}

oaPath* Layout::AddPath(int layer, const CFastPolygon& line, const Value& width, oaNet* net) {
    const auto unitsWide = std::uint32_t(ToUnits(width.GetValue()));
    oaPath* stored = oaPath::create(m_Block, layer, GetVertices(line), unitsWide, 0, 0, 0, net);
    shape::mTOVUId.set(stored, m_NextId++);
    shape::mTOVWidth.set(stored, width.GetValue());
    // A width with an expression is stored three times: trace_width at 0.15 mm as 150000 units, as
    // 0.00015, and as the text named w.
    if (!width.IsPlainNumber()) {
        io::CBlock_func expressions(L"f");
        expressions.Add(L"w", width);
        shape::mTOVParam.set(stored, Pack(expressions));
    }
    oaPathExt::SetVertices(stored, AddVertices(line));
    return stored;
}

oaRect* Layout::AddRectangle(int layer, Point center, double width, double height) {
    oaRect* stored = oaRect::create(m_Block, layer, ToUnits(center, width, height));
    shape::mTOVUId.set(stored, m_NextId++);
    // Middle and size, where the OpenAccess box has corners: a body of 1.0 by 0.5 mm at the origin
    // gives 0, 0, 0.001, 0.0005.
    shape::mTOVParam1.set(stored, center.m_X);
    shape::mTOVParam2.set(stored, center.m_Y);
    shape::mTOVParam3.set(stored, width);
    shape::mTOVParam4.set(stored, height);
    return stored;
}

oaEllipse* Layout::AddCircle(int layer, Point center, double radius, oaNet* net) {
    // The ellipse is given by the box around it, hence the diameter as width and height.
    oaEllipse* stored = oaEllipse::create(m_Block, layer, ToUnits(center, 2 * radius, 2 * radius), net);
    shape::mTOVUId.set(stored, m_NextId++);
    shape::mTOVX.set(stored, center.m_X);
    shape::mTOVY.set(stored, center.m_Y);
    shape::mTOVR.set(stored, radius);
    return stored;
}

oaText* Layout::AddText(int layer, Point position, const AString& text, double height) {
    const oaString bytes = AStringToOAString_G(text);
    oaText* stored = oaText::create(m_Block, layer, bytes, std::uint32_t(ToUnits(height)), {ToUnits(position)});
    VTransformation placement;
    placement.m_X = InMillimetres(position.m_X);
    placement.m_Y = InMillimetres(position.m_Y);
    shape::mTOVUId.set(stored, m_NextId++);
    shape::mTOVTextString.set(stored, bytes);
    shape::mTOVTextFontName.set(stored, "Arial");
    shape::mTOVTextHeight.set(stored, height);
    shape::mTOVTextTrans.set(stored, TransformToOAString_G(placement));
    return stored;
}

void Layout::CutOut(oaShape* from, const std::vector<oaObject*>& voids) {
    oaGroup* group = shape::mTOVVoids.get(from);
    // Later cuts join the group of the first. In AddGroundArea the hole of the outline creates it
    // and the circle is added to it; a new group each time would replace the earlier void.
    if (!group) group = oaGroup::create(m_Design, "voids");  // without id: it is no group of the host
    for (oaObject* each : voids) group->addMember(each);
    shape::mTOVVoids.set(from, group);
}

oaInst* Layout::AddComponent(const char* footprint, const AString& name, Point position, bool onBottom,
                             const std::map<AString, oaNet*>& pins) {
    // MY mirrors at the y axis, so x changes its sign: pin 1 of C1, at -0.45 mm in the footprint,
    // lies at +0.45 mm from the middle. The exact placement below must say the same.
    const oaTransform transform{ToUnits(position), onBottom ? oaOrient::MY : oaOrient::R0};
    oaInst* stored = oaScalarInst::create(m_Block, Library::GetName(DesignLib::kFootprint), footprint, Library::k_View,
                                          AStringToOAString_G(name), transform);
    VTransformation placement;
    placement.m_X = InMillimetres(position.m_X);
    placement.m_Y = InMillimetres(position.m_Y);
    placement.m_Mirror = onBottom;
    // Leads from the layers of the footprint to those of the board. Layers that aren't listed keep their id. If the
    // board had silkscreen on both sides, the list would have that, too.
    base::TwoWayIndexMap layers;
    for (const auto& [upper, lower] :
         {std::pair(k_TopCopper, k_BottomCopper), {k_GroundPlane, k_PowerPlane}, {k_TopMask, k_BottomMask}}) {
        // On top each layer leads to itself. On the bottom the pair is crossed: top copper leads
        // to bottom copper, and bottom copper to top.
        layers.AddMappingFromTo(upper, onBottom ? lower : upper);
        layers.AddMappingFromTo(lower, onBottom ? upper : lower);
    }

    inst::mTOVUId.set(stored, m_NextId++);
    inst::mTOVName.set(stored, AStringToOAString_G(name));
    inst::mTOVTrans.set(stored, TransformToOAString_G(placement));
    inst::mTOVLayerId.set(stored, onBottom ? k_BottomCopper : k_TopCopper);
    inst::mTOVLayerMapping.set(stored, IndexMapToOAString_G(layers));
    // Each name must be that of a terminal in the footprint. Pins left out get no instance
    // terminal, as 2 and 3 of J2. Ids follow the order of the map, which is sorted by name.
    for (const auto& [pin, net] : pins) {
        oaInstTerm* term = oaInstTerm::create(stored, net);
        instTerm::mTOVUId.set(term, m_NextId++);
        instTerm::mTOVRefTermName.set(term, AStringToOAString_G(pin));
    }
    return stored;
}

oaTerm* Layout::AddTerm(TermType type, const AString& name, oaNet* net, int layer, oaObject* at, Point position) {
    oaTerm* stored = oaTerm::create(m_Block, net);
    term::mTOVUId.set(stored, m_NextId++);
    term::mTOVType.set(stored, type);
    term::mName.set(stored, AStringToOAString_G(name));
    term::mTOVPortLayerId.set(stored, layer);
    // The terminal has a pin, whose only figure is a dot. The dot refers to the object at which the terminal lies.
    oaDot* dot = oaDot::create(m_Block, layer, net);
    // The dot has an id of its own, so a terminal uses up two.
    shape::mTOVUId.set(dot, m_NextId++);
    shape::mTOVRefObj.set(dot, at);
    shape::mTOVX.set(dot, position.m_X);
    shape::mTOVY.set(dot, position.m_Y);
    stored->addPin({dot});
    return stored;
}

oaGroup* Layout::AddGroup(GroupType type, const AString& name, const std::vector<oaObject*>& members) {
    // The group belongs to the design, not the block. An object may be in several: the ground via
    // of U1 is in a plain group and in a pin group.
    oaGroup* stored = oaGroup::create(m_Design, AStringToOAString_G(name));
    group::mTOVUId.set(stored, m_NextId++);
    group::mTOVGrpType.set(stored, type);
    group::mTOVCompName.set(stored, AStringToOAString_G(name));
    for (oaObject* each : members) stored->addMember(each);
    return stored;
}

oaGroup* Layout::AddComponentGroup(tovkern::ComponentType type, const AString& name, const std::vector<oaObject*>& pins,
                                   tov::ComponentProp& property) {
    using namespace group;
    // The record's exchange function serves both directions; with false it fills `func` from the
    // record. That is why the record comes as a reference that isn't const.
    const auto pack = [](const wchar_t* title, auto& record) {
        io::CBlock_func func(title);
        record.DoDataExchange(func, /*read=*/false);
        return Pack(func);
    };
    oaGroup* stored = AddGroup(k_ComponentGroup, name, pins);
    mTOVCompType.set(stored, type);
    // The pins must be vias, although the list takes any object. They get the same mark as the
    // pads of footprints.
    for (oaObject* pin : pins) via::mTOVIsLyrPin.set(as<oaVia>(pin), true);

    mTOVComponentProp.set(stored, pack(L"componentProp", property));  // for hosts before 4.1; later ones read its parts
    // Die and connector records are different types with members of the same names, so one generic
    // lambda serves both.
    const auto setBallsAndPorts = [&](auto& part) {
        mTOVComponentSolderBallProp.set(stored, pack(L"sbProp", part.m_SolderBallProperty));
        mTOVComponentPortProp.set(stored, pack(L"portProp", part.m_PortProperty));
    };
    if (tov::ICComponentProp* ic = property.AsICComponentProp()) {
        mTOVComponentDieProp.set(stored, pack(L"dieProp", ic->m_DieProperty));
        setBallsAndPorts(*ic);
    } else if (tov::IOComponentProp* connector = property.AsIOComponentProp()) {
        setBallsAndPorts(*connector);
    } else {
        // Whatever is neither a die nor a connector is described by its model, as R1 with its 100
        // ohms.
        io::CBlock_func model(L"model");
        property.m_Model->Write(model);
        mTOVModel.set(stored, Pack(model));
    }
    return stored;
}

// The property is looked up for the object's own kind, so nets and designs have separate
// definitions. A net's colour lands in TOVAuto_ProdProp_0_5.
void SetProdProp(oaObject* object, int product, int attribute, int value) {
    oaAppDef::getInt(GetProdPropName(product, attribute), object->getKind(), 0, true)->setInt(object, value);
}

void SetProdProp(oaObject* object, int product, int attribute, const AString& value) {
    oaAppDef::getString(GetProdPropName(product, attribute), object->getKind(), {}, true)
        ->setString(object, AStringToOAString_G(value));
}

}  // namespace ponx::example
