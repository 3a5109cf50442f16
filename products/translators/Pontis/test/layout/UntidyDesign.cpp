/*
 * Fills a design and its technology with objects that are complete, sparse or contradictory, as
 * input for tests of the translation. Most objects are stored with attributes that deliberately
 * disagree with their OpenAccess data, or refer to things of the wrong kind. The steps of Writer
 * hand objects on through its pointers, so each step must run after those that create what it
 * uses. Padstacks, technology and design are written separately and fit together through ids and
 * names: via definitions refer to padstack 1, and vias name their definition.
 */
#include "UntidyDesign.h"

#include "layout/ReadGroups.h"
#include "layout/ReadTerms.h"

namespace ponx {

namespace {

// The definition is looked up for the object's own kind, so the same product and id can be used on
// nets, vias, groups and others.
void SetAttribute(oaObject* object, const std::string& productAndId, int value) {
    oaAppDef::getInt("TOVAuto_ProdProp_" + productAndId, object->getKind(), 0, true)->setInt(object, value);
}

// Gives an object a product property and an ordinary one, so that the host's text shows whether both arrive.
template <class Object>
Object* Mark(Object* object) {
    SetAttribute(object, "2_1", 8);
    object->addProp("p", "v");
    return object;
}

// Pointers stay null until the step that creates their object has run. The design must remain the
// first member, because the block is initialised from it.
struct Writer {
    oaDesign* design;
    oaBlock* block = design->getTopBlock();
    oaNet *a = nullptr, *b = nullptr, *nullNet = nullptr;
    oaVia *through = nullptr, *loose = nullptr, *buried = nullptr, *blind = nullptr, *plainVia = nullptr;
    oaInst* chip = nullptr;
    oaInstTerm* chipPin = nullptr;
    oaShape *polygon = nullptr, *rect = nullptr;
    oaGroup* pinGroup = nullptr;

    void Nets() {
        using namespace net;
        oaNet::create(block, "plain \xC3\xA4");
        // Has the reserved name but no id. Further steps use this net as that of a via and as a
        // member of groups.
        nullNet = oaNet::create(block, "(TOV_NULL_NET)");
        a = Mark(oaNet::create(block, "n1"));
        // Zero is an id like others here and must not be taken for a missing one.
        mTOVUId.set(a, 0);
        mTOVName.set(a, "\u00c4");
        mTOVColor.set(a, 7);
        mTOVFlag.set(a, 6);
        SetAttribute(a, "0_5", 70);
        b = oaNet::create(block, "n2");
        mTOVUId.set(b, 4);
        // The reserved name again, but in lower case and on a net with an id of its own.
        mTOVName.set(b, "(tov_null_net)");
        mTOVIsDeleted.set(b, true);
        SetAttribute(b, "0_3", 60);
    }

    void Vias() {
        using namespace via;
        plainVia = oaVia::create(block, a);
        through = Mark(AddVia(design, 1, "through", a));
        mTOVName.set(through, "V\u00e4");
        mTOVUIName.set(through, "sh\u00f6wn");
        mTOVTransX.set(through, 1);
        mTOVTransY.set(through, 2);
        mTOVRotation.set(through, 3);
        mTOVHoleOvrDia.set(through, 4);
        // Contradicts the rotation of 3 and the y of 2 set above, and gives the rotation as an
        // expression of the design's variable.
        mTOVParam.set(through, R"(f(r="w" y=5@36))");
        mTOVIsLyrPin.set(through, true);
        // Mark has already added a "p", so the via now has two properties of that name, followed
        // by one without a value and one without a name.
        through->addProp("p", "later");
        through->addProp("empty", "");
        through->addProp("", "nameless");
        // The technology defines no via of this name, and the net is the one with the reserved
        // name.
        loose = AddVia(design, 2, "unknown", nullNet);
        mTOVUseHoleOvr.set(loose, true);
        mTOVParam.set(loose, R"(f(hd="3*w"))");
        mTOVIsDeleted.set(loose, true);
        mTOVScriptFPPinInfo.set(loose, "pins{b{x=1} n=1 a{x=2} b{y=3}}");
        buried = AddVia(design, 3, "buried");
        blind = AddVia(design, 4, "blind");
    }

    void Instances() {
        using namespace inst;
        oaInst* plain = oaScalarInst::create(block, "layout1", "part", "layout", "0", {{1000, 0}, oaOrient::MY});
        mTOVName.set(plain, "stored");
        oaArrayInst::create(block, "layout1", "part", "layout", "2", {{0, 2000}}, 2, 2, {1000, 3000});
        // An array of 0 by 2 has no elements, in contrast to the one above with four.
        oaArrayInst::create(block, "layout1", "part", "layout", "no rows", {}, 0, 2, {});

        // Has an empty name, and a component id, 8, that differs from its own id, 7. Its 3D
        // transform is written in another notation than that of the chip below.
        oaInst* old = AddInstance(design, 7, "", "part");
        mTOVTransX.set(old, 1);
        mTOVParam.set(old, R"(f(y="w"))");
        mTOV3DTransform.set(old, "Trans3d{rot_ang=2}");
        mTOVCompUId.set(old, 8);

        chip = Mark(AddInstance(design, 1, "ch\u00efp", "part"));
        mTOVTrans.set(chip, "f(x=2 m=true)");
        mTOV3DTransform.set(chip, "t3d(ang=3)");
        mTOVIsDeleted.set(chip, true);
        mTOVIs3D.set(chip, true);
        mSolveIndependentPreference.set(chip, true);
        mTOVFlag.set(chip, 2);
        mTOVShadowWeight.set(chip, 3);
        mTOVLayerId.set(chip, 5);
        mTOVCompUId.set(chip, 9);
        mTOVCompName.set(chip, "older name");
        mTOVCosimDefId.set(chip, 2);
        mTOVCompType.set(chip, 4);
        // A single byte that is not valid UTF-8, whereas the chip's name is.
        mTOVCompDrawData.set(chip, "\xE4");
        mTOVCirElemType.set(chip, 6);
        mTOVCirElemStatus.set(chip, 7);
        mTOVVendorCompFile.set(chip, "file");
        mTOVRLC.set(chip, "10\u00b5F");
        mTOVLayerMapping.set(chip, "\"\"{1=5}");
        mTOVCompDataZOffset.set(chip, "w/2");
        mTOVParameters.set(chip, "PropList{n=1}");
        mTOVRelPosObj.set(chip, through);
        // Refers to a net, which has no position, where the chip refers to a via.
        mTOVRelPosObj.set(old, a);
        // One terminal without a net or any attributes, before the one that later steps use.
        oaInstTerm::create(chip);
        chipPin = Mark(oaInstTerm::create(chip, a));
        instTerm::mTOVUId.set(chipPin, 5);
        instTerm::mTOVRefTermName.set(chipPin, "\u00een");
        instTerm::mTOVIsDeleted.set(chipPin, true);
    }

    // Neither shape gets an id, so whatever refers to them does so by pointer. The triangle has
    // the edges 0 to 2.
    void Shapes() {
        polygon = oaPolygon::create(block, 1, {{0, 0}, {4000, 0}, {4000, 2000}});
        rect = oaRect::create(block, 1, {0, 0, 1000, 1000});
    }

    // Stores a dot that says where a terminal sits. The object it refers to may be null, and an
    // edge of -1 stands for none. The layer attribute, 5, differs on purpose from the dot's own
    // layer, 3 by default.
    oaDot* AddFigure(int id, oaObject* on, int edge = -1, int layer = 3) {
        oaDot* dot = WithId(id, oaDot::create(block, layer));
        shape::mTOVRefObj.set(dot, on);
        shape::mTOVEdgeIdx.set(dot, edge);
        shape::mTOVX.set(dot, 8);
        shape::mTOVY.set(dot, 9);
        shape::mTOVLayerId.set(dot, 5);
        return dot;
    }

    void EdgeTerms() {
        oaDot* onPad = AddFigure(1, through);
        shape::mTOVGeom.set(onPad, AddVertexList(design, {{0, 0, {0.5}}, {2, 0}}));
        // Besides usable places, the pin has figures on layer 77, which the technology lacks, on
        // edge 3 of a triangle, on a via without an id, on another figure, on an instance and on
        // nothing. The last member is a rectangle without any of these attributes.
        oaTerm* edges = AddTerm(design, 1, k_EdgeTerm, "edges", a,
                                {onPad, AddFigure(2, buried, -1, 77), AddFigure(3, polygon, 1),
                                 AddFigure(4, polygon, 3), AddFigure(5, rect, 0), AddFigure(6, plainVia),
                                 AddFigure(7, onPad), AddFigure(8, chip), AddFigure(9, nullptr), rect});
        edges->addPin({AddFigure(10, through)});
        term::mTOVBoundaryType.set(edges, 3);
        term::mTOVBoundaryType.set(AddTerm(design, 2, k_EdgeTerm, "no pin", nullptr), 4);
    }

    void OtherTerms() {
        using namespace term;
        oaTerm* bundle = AddTerm(design, 3, k_BundleTerm, "unused", a);
        AddTerm(design, 4, k_BundleTerm, "", nullptr);

        oaTerm* point = Mark(AddTerm(design, 5, k_PointTerm, "p\u00f6int", a, {AddFigure(11, nullptr)}));
        mTOVParam.set(point, R"(f(y="w"))");
        mTOVTrans.set(point, "f(x=1 r=2)");
        mTOVRefLayerId.set(point, 3);
        mTOVRefLayerCtxt.set(point, "U1:U2");
        for (const auto* flag : {&mTOVUseHierRef, &mTOVIsRef, &mTOVIsAuto, &mTOVIsCircuit, &mTOVIsDeleted})
            flag->set(point, true);
        mTOVBoundaryType.set(point, 3);
        mTOVImpedance.set(point, "75ohm");
        mTOVAmplitude.set(point, "2");
        mTOVRLC.set(point, "1n");
        // Refers ahead by id: the terminal 6 is added further down.
        mTOVRefTermId.set(point, 6);
        // Each name should be a number, an underscore and an option. The list has numbers out of
        // order, 12 that sorts before 3 as text but after it as a number, one without a number,
        // one with a letter beyond ASCII and one with nothing after the underscore.
        for (const char* option : {"3_C", "12_A", "X_A", "1_\xC3\xA4", "3_A", "5_"})
            oaAppDef::getString(std::string("TOVAuto_SolverOption_") + option, oaKind::term, {}, true)
                ->setString(point, "on");

        oaTerm* port = AddTerm(design, 6, k_PortInstanceTerm, "port", a,
                               {AddFigure(12, through), AddFigure(13, chipPin), AddFigure(14, nullptr)});
        // The terminal is on net b but its via is on net a. In the next line the via is on the net
        // with the reserved name, and the layer, 77, doesn't exist.
        mTOVPortLayerId.set(AddTerm(design, 7, k_PadstackInstanceTerm, "takes net", b, {AddFigure(15, through)}), 5);
        mTOVPortLayerId.set(AddTerm(design, 8, k_PadstackInstanceTerm, "gives net", b, {AddFigure(16, loose)}), 77);
        AddTerm(design, 9, k_PadstackInstanceTerm, "wrong kind", a, {AddFigure(17, chip)});
        AddTerm(design, 10, k_PinGroupTerm, "pins", a, {AddFigure(18, pinGroup)});
        oaTerm* unknown = AddTerm(design, 11, 6, "unknown type", a);
        AddTerm(design, -1, k_PointTerm, "no id", a);
        // The bundle's members hang on a group and not on the terminal, and can be set only now
        // that they exist. The net among them is no terminal.
        mTOVGroupOrOwner.set(bundle, AddGroup(design, -1, k_PlainGroup, "no id", {port, unknown, a, point}));
    }

    void PinsAndNets() {
        using namespace group;
        // Must run before OtherTerms and PlacedGroups, which use this group. The chip is the one
        // member that is no via.
        pinGroup = Mark(AddGroup(design, 1, k_PinGroup, "p\u00efns", {loose, plainVia, chip, through}));
        oaGroup* netClass = Mark(AddGroup(design, 2, k_NetClassGroup, "cl\u00e4ss", {a, nullNet, b}));
        // Leaving out the reserved net and the chip, this gives b, a, b: two nets, one of them
        // twice. The group "half" below has just one.
        oaGroup* pair = Mark(AddGroup(design, 3, k_DiffPairGroup, "p\u00e4ir", {nullNet, b, chip, a, b}));
        for (oaGroup* each : {pinGroup, netClass, pair}) {
            mTOVIsDeleted.set(each, true);
            mTOVColor.set(each, 3);
            mTOVNetClassDesc.set(each, "about");
        }
        AddGroup(design, 4, k_DiffPairGroup, "half", {a});
    }

    void PlacedGroups() {
        using namespace group;
        oaGroup* plain = Mark(AddGroup(design, 7, k_PlainGroup, "", {rect, plainVia, chipPin, pinGroup}));
        // Changes only the name that OpenAccess knows. The name attribute stays empty, as AddGroup
        // set it.
        plain->setName("stored n\u00e4me");
        mTOVTransX.set(plain, 1);
        mTOV3DTransform.set(plain, "t3d(ang=3)");
        mTOVLayerId.set(plain, 3);
        mTOVColor.set(plain, 4);
        mTOVFlag.set(plain, 5);
        mTOVIsDeleted.set(plain, true);
        // These two have neither an id nor a type, but their names contain 7, the id of the group
        // above.
        oaGroup::create(design, "hg_7");
        oaGroup::create(design, "hg_7_1");

        oaGroup* material = AddGroup(design, 8, k_MaterialGroup, "c\u00f6at");
        mTOVParam.set(material, R"(f(Material="tin" Thickness="2mm"))");
        mClosureType.set(material, 1);
        plain->addMember(material);
        // The group is placed relative to one of its own members, which makes a cycle of
        // references.
        mTOVRelPosObj.set(plain, material);
        // Two groups share the clip plane type and differ in what they carry: this one a product
        // attribute, the next one the flag for dynamic rendering.
        SetAttribute(AddGroup(design, 9, k_ClipPlaneGroup, "older coat"), "0_7", 22);
        mDynamicRender.set(AddGroup(design, 10, k_ClipPlaneGroup, "clip"), true);
        oaGroup* plugin = AddGroup(design, 11, k_PluginGroup, "plug");
        mGroupPluginProdId.set(plugin, 2);
        mGroupPluginType.set(plugin, 3);
        mGroupPluginData.set(plugin, "\xE4");
        AddGroup(design, 12, 8, "unknown type");
    }

    // Gives each component the same die, solder ball and port texts, whether or not they suit its
    // type. The die type ends up inside a text: 1 becomes dieProp(dt=1).
    oaGroup* AddComponent(int id, int type, const char* name, const std::vector<oaObject*>& pins, int dieType = 0) {
        using namespace group;
        oaGroup* stored = AddGroup(design, id, k_ComponentGroup, name, pins);
        mTOVCompType.set(stored, type);
        mTOVModel.set(stored, k_Model);
        mTOVComponentDieProp.set(stored, "dieProp(dt=" + std::to_string(dieType) + ")");
        mTOVComponentSolderBallProp.set(stored, R"(sbProp(sbn="tin"))");
        mTOVComponentPortProp.set(stored, "portProp(rh=2)");
        mTOVComponentProp.set(stored, "componentProp(CompPropEnabled=false Pid=6)");
        return stored;
    }

    void ComponentGroups() {
        using namespace group;
        oaGroup* resistor = Mark(AddComponent(20, tovkern::kResistorComponent, "R", {buried, through}));
        mSolveIndependentPreference.set(resistor, true);
        mTOVRLC.set(resistor, "5\u03a9");
        mTOVVendorCompFile.set(resistor, "file");
        mTOVCompUId.set(resistor, 9);
        mTOVCosimDefId.set(resistor, 2);
        // Two components of the same type that differ in the die type, 1 and 2, besides id and
        // name.
        AddComponent(21, tovkern::kICComponent, "flipped", {}, 1);
        AddComponent(22, tovkern::kICComponent, "bonded", {}, 2);
        AddComponent(23, tovkern::kIOComponent, "IO", {blind});
        AddComponent(24, 6, "unknown type", {});
    }
};

}  // namespace

void WriteUntidyPadstacks(oaDesign* design) {
    // There is a pad on the upper dielectric too, and none on the bottom layer.
    std::string layers;
    for (const std::string id : {"1", "2", "3"})
        layers += "lgm{lay=\"L" + id + "\" id=" + id + " pad(shp=\"Cir\" Szs(1))}";
    oaAppObject* stored = oaAppObject::create(oaAppObjectDef::get(padstackDef::k_Type), design);
    // The via definitions in WriteUntidyTechnology refer to this id.
    padstackDef::mTOVUId.set(stored, 1);
    padstackDef::mTOVPstkDefInfo.set(stored, R"(psd{nam="pads" pds{)" + layers + "}}");
}

void WriteUntidyTechnology(oaTech* tech) {
    // Odd ids are signal layers and even ones dielectric. Each is 1 thick and the elevation is 5 -
    // id, so the layers lie on each other without gaps from 4 at the top down to 0.
    for (int id = 1; id <= 5; ++id) {
        const AString text =
            AString::Format(L"SLayer(N=\"L%d\" ID=%d T=\"%s\" TB=\"%s\" Col=1 Th=1 LElev=%d Mat=\"m\")", id, id,
                            id % 2 ? L"signal" : L"dielectric",
                            id == 1   ? L"top"
                            : id == 5 ? L"bottom"
                                      : L"neither",
                            5 - id);
        oaLayer* stored = oaLayer::create(tech, id, "L" + std::to_string(id));
        layer::mTOVOrder.set(stored, id);
        layer::mTOVPropString.set(stored, text.UTF8());
    }
    int id = 0;
    // Ids follow the order of this list, from 1 for "through" to 6 for "reversed". "buried" begins
    // and ends on dielectric layers, "bottom" covers a single layer, and "reversed" starts below
    // its end.
    for (const auto& [name, from, to] : {std::tuple("through", 1, 5),
                                         {"buried", 2, 4},
                                         {"blind", 1, 3},
                                         {"lower", 3, 5},
                                         {"bottom", 5, 5},
                                         {"reversed", 3, 1}}) {
        oaViaDef* stored = oaViaDef::create(tech, name, from, to);
        viaDef::mTOVUId.set(stored, ++id);
        viaDef::mTOVDefUId.set(stored, 1);
    }
}

void WriteUntidyDesign(oaDesign* design) {
    // Defines the variable that expressions in the steps below use: with w = 2, "3*w" is 6 and
    // "w/2" is 1.
    design::mTOVPropList.set(design, "PropList{w=2}");
    Writer writer{design};
    writer.Nets();
    writer.Vias();
    writer.Instances();
    writer.Shapes();
    // Comes before the terminals, since one of them has a figure on the pin group; that pointer
    // would still be null otherwise.
    writer.PinsAndNets();
    writer.EdgeTerms();
    writer.OtherTerms();
    writer.PlacedGroups();
    writer.ComponentGroups();
}

}  // namespace ponx
