/*
 * Builds four padstacks in memory and stores each as a packed record in a library of its own, then
 * describes in a technology the five via definitions that use them. MakePadstacks supplies the
 * definitions, and WritePadstacks turns each into one application object. WriteViaDefs never sees
 * those objects. The two sides meet only in the PadstackId numbers, which both store, so a
 * padstack and its via definitions must keep the same number.
 */
#include "Dravel/PSPadstackDefinition.h"
#include "Dravel/SolderBallProperty.h"
#include "Parts.h"

namespace ponx::example {

namespace {

// These numbers are stored, and they are the link, not the position in the list: MakePadstacks
// returns the ids in the order 1, 4, 2, 3.
enum PadstackId : int { k_ViaPadstack = 1, k_ChipPadstack, k_BallPadstack, k_PinPadstack };

// The sizes are numbered from 0 in the order given, and their meaning depends on the shape. For
// the chip pad, 0.5 mm becomes size 0 and 0.6 mm size 1.
PSGeom MakeShape(int shape, std::initializer_list<double> sizes) {
    PSGeom geom;
    geom.SetShape(shape);
    int index = 0;
    for (const double size : sizes) geom.SetNthSizeValue(index++, InMillimetres(size));
    return geom;
}

// A definition and its layers, which are records of their own.
struct Padstack {
    PadstackId id;
    PSPadstackDefinition definition;
    std::vector<PSPadstackDefinition::CLayerGeom> layers = {};

    Padstack(PadstackId number, const wchar_t* name) : id(number), definition(name, L"example") {
        definition.SetMaterial(L"copper");
    }
    void AddLayer(LayerId layerId, const wchar_t* name, const PSGeom& pad, const PSGeom& antiPad = {},
                  const PSGeom& thermalPad = {}) {
        auto& added = layers.emplace_back();
        added.mId = layerId;
        added.mName = name;
        added.mPad = pad;
        added.mAntiPad = antiPad;
        added.mThermalPad = thermalPad;
        added.mConnectionDirection = k_AnyConnection;
    }
    // The outer layers get only the pad. The planes between them also get a clearance, for planes of other nets, and
    // spokes, which join the pad to a plane of its own net.
    void AddAllLayers(const PSGeom& pad, const PSGeom& antiPad, const PSGeom& thermalPad) {
        // Only the copper layers 1, 3, 5 and 7 get an entry. The dielectrics between them have
        // none.
        AddLayer(k_TopCopper, L"Top", pad);
        AddLayer(k_GroundPlane, L"Ground", pad, antiPad, thermalPad);
        AddLayer(k_PowerPlane, L"Power", pad, antiPad, thermalPad);
        AddLayer(k_BottomCopper, L"Bottom", pad);
    }
    io::CBlock GetRecord() const {
        io::CBlock record(definition.GetItemName());
        // This must come before the loop, which looks up the block "pds" in the record and adds
        // the layers to it.
        definition.Write(record);
        // Each layer is copied, because DoDataExchange works on an object that may change, while
        // this method is const.
        for (PSPadstackDefinition::CLayerGeom each : layers)
            each.DoDataExchange(record.FindBlock(L"pds")->AddBlock(each.GetItemName()), false);
        return record;
    }
};

std::vector<Padstack> MakePadstacks() {
    Padstack via(k_ViaPadstack, L"Via 0.25");
    via.definition.SetHoleGeom(MakeShape(k_PSCircleGeomShape, {0.25_mm}));
    via.definition.SetHoleRange(k_HoleThroughAll);
    // Read as diameters, the pad leaves 0.125 mm of copper around the hole, and the clearance
    // another 0.125 mm around the pad. The thermal pad is empty, so the via brings no spokes.
    via.AddAllLayers(MakeShape(k_PSCircleGeomShape, {0.5_mm}), MakeShape(k_PSCircleGeomShape, {0.75_mm}), {});

    Padstack pin(k_PinPadstack, L"Pin 1.0");
    pin.definition.SetHoleGeom(MakeShape(k_PSCircleGeomShape, {1.0_mm}));
    pin.definition.SetHoleRange(k_HoleThroughAll);
    // The spoked shape begins with the pad's own 1.6 mm. Adding its last size on both sides, 1.6 +
    // 2 * 0.25, gives the 2.1 mm of the clearance.
    pin.AddAllLayers(MakeShape(k_PSCircleGeomShape, {1.6_mm}), MakeShape(k_PSCircleGeomShape, {2.1_mm}),
                     MakeShape(k_PSRound45GeomShape, {1.6_mm, 0.3_mm, 0.25_mm}));

    // A surface pad: no hole is set, and there is copper on the top layer only.
    Padstack chip(k_ChipPadstack, L"Chip pad 0402");
    chip.AddLayer(k_TopCopper, L"Top", MakeShape(k_PSRectangleGeomShape, {0.5_mm, 0.6_mm}));

    Padstack ball(k_BallPadstack, L"Ball 0.4");
    ball.AddLayer(k_TopCopper, L"Top", MakeShape(k_PSCircleGeomShape, {0.35_mm}));
    ball.definition.SetSolderBallShape(k_SpheroidSolderBall);
    ball.definition.SetSolderBallPlacement(k_SolderBallAbove);
    // The ball is as wide as its pad where it ends, 0.35 mm, and bulges to 0.4 mm in the middle.
    ball.definition.SetSolderBallSize(InMillimetres(0.35_mm));
    ball.definition.SetSolderBallMidSize(InMillimetres(0.4_mm));
    ball.definition.SetSolderBallMaterial(L"solder");
    return {via, pin, chip, ball};
}

// `id` numbers the via definition and `padstack` names what it is made of. Several definitions can
// share a padstack: 1 and 4 both use the via padstack. The result is returned so that the caller
// can add further properties.
oaViaDef* WriteViaDef(oaTech* tech, const char* name, int id, PadstackId padstack, LayerId from, LayerId to) {
    oaViaDef* stored = oaViaDef::create(tech, name, from, to);
    viaDef::mTOVUId.set(stored, id);
    viaDef::mTOVDefUId.set(stored, padstack);
    return stored;
}

}  // namespace

void WritePadstacks(const AString& database) {
    Library library(database, DesignLib::kPadstack);
    // The whole library is one design without a drawing: each definition is an application object in it.
    oaDesign* design = library.AddCell("padstacks", 0);
    for (const Padstack& padstack : MakePadstacks()) {
        using namespace padstackDef;
        oaAppObject* stored = oaAppObject::create(oaAppObjectDef::get(k_Type), design);
        mTOVUId.set(stored, padstack.id);
        mTOVPstkDefInfo.set(stored, Pack(padstack.GetRecord()));
        mTOVPstkLibName.set(stored, AStringToOAString_G(padstack.definition.GetLibrary()));
        // A constant instead of the clock, so that this property is the same in every run.
        mTOVPstkModTime.set(stored, 1700000000);
    }
    library.Save();
}

void WriteViaDefs(oaTech* tech) {
    using namespace viaDef;
    WriteViaDef(tech, k_Via, 1, k_ViaPadstack, k_TopCopper, k_BottomCopper);
    WriteViaDef(tech, k_ChipPad, 2, k_ChipPadstack, k_TopCopper, k_TopCopper);
    WriteViaDef(tech, k_Pin, 3, k_PinPadstack, k_TopCopper, k_BottomCopper);

    // Signals leave this via on the power layer. The rest of it would ring, so it is drilled away from below.
    oaViaDef* drilled = WriteViaDef(tech, k_DrilledVia, 4, k_ViaPadstack, k_TopCopper, k_BottomCopper);
    // The inner quotes belong to the value: it is an expression, and they make it a text instead
    // of the name of a variable.
    mTOVBackDrillLyrNameBot.set(drilled, ValueToOAString_G(Value(L"\"Power\"", Units::kNone)));
    // Wider than the 0.25 mm hole, so that the drill takes the plating with it, but within the
    // 0.75 mm clearance in the planes.
    mTOVBackDrillDiaBot.set(drilled, ValueToOAString_G(InMillimetres(0.45_mm)));

    // This one has other balls than its padstack.
    oaViaDef* ball = WriteViaDef(tech, k_Ball, 5, k_BallPadstack, k_TopCopper, k_TopCopper);
    SolderBallProperty flatBall;
    flatBall.m_Shape = k_CylinderSolderBall;
    flatBall.m_Placement = k_SolderBallAbove;
    flatBall.m_Size = InMillimetres(0.35_mm);
    // A cylinder has the same width all the way up, so it gets a height where the padstack's
    // spheroid has a middle size.
    flatBall.m_Height = InMillimetres(0.2_mm);
    flatBall.m_Material = L"solder";
    io::CBlock_func record(L"sbo");
    flatBall.DoDataExchange(record, false);
    mTOVSBLyr.set(ball, k_TopCopper);
    // The layer of the balls is a property beside this record, not a part of it.
    mTOVSolderBallOverride.set(ball, Pack(record));
}

}  // namespace ponx::example
