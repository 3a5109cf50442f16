#include "Fixture.h"

namespace OpenAccess_4 {

namespace {

// What the sample must read like after it was stored: the expanded instance is gone, and the reference to a destroyed
// object is null.
constexpr const char* k_Design =
    R"(design0 1003 1_lib board layout 1000 2 first=point0 board:7
net0 1003 VCC id=3
net1 1003 GND remark=ground id=-1 length=0.1 checked=1 changed=1099511627776
shape0 13 1 null any=design0
shape1 19 -2 net0 0,1,500,200 any=net0
shape2 14 3 null -5,-5,5,5 any=shape1
shape3 18 3 net1 0,0;9,0;9,9; any=via0
shape4 1000 4 null 1,2;3,4; any=inst0
shape5 16 4 net1 1,2;3,4; 50 3 7 8 any=instTerm0
shape6 20 5 null caf)"
    "\xE9"
    R"( 100 7,8 7 any=term0
shape7 13 1 null any=group1
shape8 13 1 null any=other0
shape9 13 1 null any=null
shape10 13 1 null any=null
via0 1003 net1
via1 1003 null
inst0 1002 R fp res layout 10,20/1 () 2 3 210,-30/1
inst1 1001 C1 fp2 cap2 layout2 10,20/1 (instTerm0 instTerm1 ) place=2 value:10u value:22u
instTerm0 1003 net1
instTerm1 1003 null
term0 1003 net0 (shape1 shape0 ) ()
group0 1003 inner ()
group1 1003 outer (group0 inst1 instTerm0 shape6 net0 )
other0 1003
point0 1003 x=10 next=null
point1 1003 x=30 next=point0
)";

constexpr const char* k_Tech = R"(tech0 1003 techId=4
layer0 1003 1 TOP colour:red
layer1 1003 -2 BOTTOM above=layer0
viaDef0 188 standard 1 -2
viaDef1 1003 custom -2 1
)";

}  // namespace

TEST_F(OpenAccessTest, StoredDatabasesComeBackWhole) {
    oaLib* lib = oaLib::create("0_lib", m_Directory + "/lib");
    oaTech* tech = oaTech::create(lib);
    FillSample(tech);
    tech->save();
    oaDesign* design = oaDesign::create("0_lib", "board", "layout");
    FillSample(design);
    design->save();
    lib->close();

    lib = oaLib::open("1_lib", m_Directory + "/lib");
    EXPECT_EQ(Dump(oaDesign::open("1_lib", "board", "layout", 'r')), k_Design);
    EXPECT_EQ(Dump(oaTech::open(lib, 'r')), k_Tech);
    oaDesign::find("1_lib", "board", "layout")->close();

    // What was read is stored again byte for byte.
    const std::string path = m_Directory + "/lib/board/layout/layout.oa";
    const std::string stored = GetContent(path);
    oaDesign::open("1_lib", "board", "layout", 'a')->save();
    EXPECT_EQ(GetContent(path), stored);
}

// Files are read and written through a window of 1 MB. This one is larger, and so are the name and the outline in it.
TEST_F(OpenAccessTest, LargeContentComesBackWhole) {
    oaLib::create("0_lib", m_Directory + "/lib");
    oaDesign* design = oaDesign::create("0_lib", "a", "v");
    oaBlock* block = oaBlock::create(design, 1000, 0);
    oaName name(3000001, 'n');
    for (std::size_t i = 0; i < name.size(); i += 1000) name[i] = static_cast<char>(i / 1000);
    oaPointArray points;
    for (std::int32_t i = 0; i < 200000; ++i) points.push_back({i, -i});
    oaNet::create(block, name);
    oaPolygon::create(block, 1, points);
    const oaAppDef* place = oaAppDef::getInt("place", oaKind::shape, 0, true);
    for (std::int32_t i = 0; i < 100000; ++i) place->setInt(oaDot::create(block, i), i);
    design->save();
    design->close();

    block = oaDesign::open("0_lib", "a", "v", 'r')->getTopBlock();
    EXPECT_TRUE((*block->getNets().begin())->getName() == name);
    std::int32_t next = -1;
    for (oaShape* shape : block->getShapes()) {
        if (auto* polygon = as<oaPolygon>(shape)) {
            EXPECT_TRUE(std::ranges::equal(polygon->getPoints(), points));
        } else {
            ASSERT_EQ(shape->getLayerNum(), next);
            ASSERT_EQ(place->getInt(shape), next);
        }
        ++next;
    }
    EXPECT_EQ(next, 100000);
}

TEST_F(OpenAccessTest, DatabasesOpenForReadingTakeChangesButDoNotStoreThem) {
    oaLib* lib = oaLib::create("0_lib", m_Directory + "/lib");
    oaDesign* design = oaDesign::create("0_lib", "board", "layout");
    FillSample(design);
    design->save();
    lib->close();

    oaLib::open("1_lib", m_Directory + "/lib");
    design = oaDesign::open("1_lib", "board", "layout", 'r');
    oaBlock* block = design->getTopBlock();
    std::size_t walked = 0;
    for (oaNet* net : block->getNets()) {
        oaNet::create(block, net->getName() + "2");
        ++walked;
    }
    EXPECT_EQ(walked, 2u);
    EXPECT_EQ(block->getNets().getCount(), 4u);

    oaInst* first = oaInst::find(block, "C1");
    ASSERT_TRUE(first);
    oaScalarInst::create(block, "l", "c", "v", "C1", {});
    oaInst* added = oaScalarInst::create(block, "l", "c", "v", "C2", {});
    EXPECT_EQ(oaInst::find(block, "C1"), first);
    EXPECT_EQ(oaInst::find(block, "C2"), added);
    EXPECT_EQ(oaInst::find(block, "c2"), nullptr);

    oaGroup* inner = design->getGroupsByName("inner").at(0);
    oaGroup* outer = design->getGroupsByName("outer").at(0);
    outer->setName("inner");
    EXPECT_EQ(design->getGroupsByName("inner"), (std::vector{inner, outer}));
    EXPECT_TRUE(design->getGroupsByName("outer").empty());

    EXPECT_EQ(GetError([&] { design->save(); }), IdOf(oaError::readOnly));
    EXPECT_EQ(GetError([&] { design->save(oaSaveRecoverType::autoSave); }), IdOf(oaError::readOnly));
}

TEST_F(OpenAccessTest, StoredAndNewValuesAreListedInOrderAndEndWithTheirObject) {
    oaLib::create("0_lib", m_Directory + "/lib");
    oaDesign* design = oaDesign::create("0_lib", "a", "v");
    const oaAppObjectDef* type = oaAppObjectDef::get("typeListed");
    const oaAppDef* link = oaAppDef::getInter("link", type, true);
    const oaAppDef* number = oaAppDef::getInt("number", type, 0, true);
    oaAppObject *first = oaAppObject::create(type, design), *last = nullptr;
    for (int i = 0; i < 200; ++i) last = oaAppObject::create(type, design);
    link->setInter(first, last);
    number->setInt(last, 1);
    design->save();
    design->close();

    design = oaDesign::open("0_lib", "a", "v", 'r');
    first = design->getAppObjects(type).front(), last = design->getAppObjects(type).back();
    link->setInter(last, first);  // set after `number` on this object, but the design has known `link` for longer
    EXPECT_EQ(last->getAppDefs(), (std::vector{link, number}));
    EXPECT_EQ(link->getInter(first), last);

    last->destroy();
    last = oaAppObject::create(type, design);
    EXPECT_EQ(link->getInter(first), nullptr);
    EXPECT_TRUE(last->getAppDefs().empty());
    number->setInt(last, 2);
    EXPECT_EQ(last->getAppDefs(), std::vector{number});
}

// An object or value in the wrong place is refused, whatever the caller holds.
TEST_F(OpenAccessTest, RefusesWhatDoesNotBelongTogether) {
    oaLib::create("0_lib", m_Directory + "/lib");
    oaBlock* block = oaBlock::create(oaDesign::create("0_lib", "a", "layout"), 1000, 0);
    oaDesign* other = oaDesign::create("0_lib", "b", "layout");
    oaNet* net = oaNet::create(block, "N");
    oaNet* foreign = oaNet::create(oaBlock::create(other, 1000, 0), "N");
    oaGroup* group = oaGroup::create(other, "G");
    const oaAppObjectDef* point = oaAppObjectDef::get("typePoint");
    oaAppObject* appObject = oaAppObject::create(point, other);
    const oaAppDef* number = oaAppDef::getInt("number", oaKind::net, 0, true);
    const oaAppDef* link = oaAppDef::getInter("link", oaKind::net, true);
    const oaAppDef* x = oaAppDef::getInt("x", oaAppObjectDef::get("typeOther"), 0, true);
    oaArrayInst* array = oaArrayInst::create(block, "l", "c", "v", "A", {{INT32_MAX, 0}}, 2, 2, {1, 1});

    const std::vector<std::pair<oaError, std::function<void()>>> cases = {
        {oaError::wrongObject, [&] { oaNet::create(nullptr, "N"); }},
        {oaError::wrongObject, [&] { oaVia::create(block, foreign); }},
        {oaError::wrongObject, [&] { group->addMember(net); }},
        {oaError::wrongObject, [&] { group->addMember(appObject); }},
        {oaError::wrongObject, [&] { oaTerm::create(block)->addPin({nullptr}); }},
        {oaError::wrongObject, [&] { number->getInt(nullptr); }},
        {oaError::wrongObject, [&] { number->getInt(array); }},
        {oaError::wrongObject, [&] { number->getDouble(net); }},
        {oaError::wrongObject, [&] { number->getStringDefault(); }},
        {oaError::wrongObject, [&] { link->setInter(net, foreign); }},
        {oaError::wrongObject, [&] { x->setInt(appObject, 1); }},
        {oaError::badArgument, [&] { array->getTransform(0, 1); }},
        {oaError::badArgument, [&] { array->getTransform(2, 0); }},
        {oaError::badArgument, [&] { oaBlock::create(other, 1000, 0); }},
        {oaError::badArgument, [&] { oaPath::create(block, 1, {}, 1, 256); }},
    };
    for (std::size_t i = 0; i < cases.size(); ++i) {
        EXPECT_EQ(GetError(cases[i].second), IdOf(cases[i].first)) << "case " << i;
    }
    EXPECT_EQ(block->getVias().getCount(), 0u);  // a refused object is not left behind
}

}  // namespace OpenAccess_4
