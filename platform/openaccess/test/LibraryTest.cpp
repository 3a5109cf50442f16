#include "Fixture.h"

namespace OpenAccess_4 {

namespace {

// Taken before main, so before any test initialises the layer.
const std::vector<unsigned> k_ErrorsBeforeInit = {
    GetError([] { oaLib::find("0_lib"); }),
    GetError([] { oaLib::exists("."); }),
    GetError([] { oaLibDefList::get("x.def"); }),
    GetError([] { oaAppObjectDef::get("typePoint"); }),
    GetError([] { oaAppDef::getInt("x", oaKind::net, 0, true); }),
    GetError([] { oaAppDef::find("x", oaKind::net, oaType::intDef); }),
};

}  // namespace

TEST_F(OpenAccessTest, NothingWorksBeforeStartUp) {
    for (const unsigned error : k_ErrorsBeforeInit) EXPECT_EQ(error, IdOf(oaError::notInitialised));
}

TEST_F(OpenAccessTest, LibraryDefinitionLists) {
    const std::string path = m_Directory + "/layout.def";
    EXPECT_EQ(oaLibDefList::get(path), nullptr);
    EXPECT_EQ(oaLibDefList::get(m_Directory), nullptr);

    oaLibDefList list(m_Directory + "\\layout.def");
    list.members = {{"layout2", "layout2"}, {"layout1", "/else where/l\xC3\xB6"}, {"layout2", ""}};
    list.save();
    const auto read = oaLibDefList::get(m_Directory + "\\layout.def");
    ASSERT_TRUE(read);
    EXPECT_EQ(read->getFullPath().GetText(), path);
    ASSERT_EQ(read->members.size(), 3u);
    for (std::size_t i = 0; i < 3; ++i) {
        EXPECT_EQ(read->members[i].name, list.members[i].name);
        EXPECT_EQ(read->members[i].path, list.members[i].path);
    }

    for (const char* bad : {"a\tb", "a\nb"}) {
        list.members = {{bad, "x"}};
        EXPECT_EQ(GetError([&] { list.save(); }), IdOf(oaError::badArgument));
    }
    EXPECT_EQ(oaLibDefList::get(path)->members.size(), 3u);  // what was refused has not touched the file

    for (const char* content : {"", "oalibdefs 2\n", "a\tb\n", "oalibdefs 1\nno path\n", "oalibdefs 1\na\tb\tc\n"}) {
        SetContent(path, content);
        EXPECT_EQ(oaLibDefList::get(path), nullptr) << content;
    }
}

TEST_F(OpenAccessTest, LibrariesShowTheirCellsAndRefuseWrongNames) {
    const std::string path = m_Directory + "/new/lib";
    EXPECT_FALSE(oaLib::exists(path));
    EXPECT_EQ(oaLib::open("0_lib", path), nullptr);
    oaLib* lib = oaLib::create("0_lib", m_Directory + "\\new\\lib\\");
    EXPECT_TRUE(oaLib::exists(path));
    EXPECT_EQ(lib->getFullPath().GetText(), path);
    EXPECT_EQ(oaLib::find("0_lib"), lib);
    EXPECT_FALSE(oaTech::exists(lib));
    EXPECT_EQ(oaTech::recover("0_lib"), nullptr);

    // A view is listed even without a design. A directory whose name no cell may have is not listed as one.
    for (const char* directory : {"b/layout", "b/a", "a", "\x7F/layout"}) {
        std::filesystem::create_directories(path + "/" + directory);
    }
    oaDesign* design = oaDesign::create("0_lib", "B\xC3\xA9", "layout");
    std::string shown;
    for (const oaCell& cell : lib->getCells()) {
        shown += cell.getName() + ":";
        for (const oaScalarName& view : cell.getCellViews()) shown += " " + view;
        shown += "\n";
    }
    EXPECT_EQ(shown, "B\xC3\xA9: layout\na:\nb: a layout\n");

    EXPECT_FALSE(oaDesign::exists("0_lib", "B\xC3\xA9", "layout"));
    EXPECT_EQ(GetError([] { oaDesign::open("0_lib", "b", "layout", 'r'); }), IdOf(oaError::notFound));
    design->save();
    EXPECT_EQ(GetError([] { oaDesign::open("0_lib", "B\xC3\xA9", "layout", 'r'); }), IdOf(oaError::badArgument));
    design->close();
    EXPECT_EQ(GetError([] { oaDesign::create("0_lib", "B\xC3\xA9", "layout"); }), IdOf(oaError::badArgument));
    EXPECT_EQ(GetError([] { oaDesign::open("0_lib", "B\xC3\xA9", "layout", 'w'); }), IdOf(oaError::badArgument));
    EXPECT_EQ(GetError([&] { oaLib::open("0_lib", path); }), IdOf(oaError::badArgument));
    EXPECT_EQ(GetError([&] { oaLib::create("1_lib", path); }), IdOf(oaError::badArgument));
    EXPECT_EQ(GetError([&] { oaTech::open(lib, 'r'); }), IdOf(oaError::notFound));
    // Windows has no such names, and can't have "B" beside "b".
    for (const std::string name : {"NUL", "con", "conin$", "aux.x", "com1 .a", "b ", "b.", "B"}) {
        EXPECT_EQ(GetError([&] { oaDesign::create("0_lib", name, "layout"); }), IdOf(oaError::badArgument)) << name;
        EXPECT_EQ(oaDesign::isValidName(name), name == "B");
    }
    EXPECT_EQ(GetError([] { oaDesign::create("0_lib", "b", "Layout"); }), IdOf(oaError::badArgument));
    EXPECT_EQ(GetError([] { oaDesign::create("0_lib", "b\xC3\x89", "layout"); }), IdOf(oaError::badArgument));
    for (const char* name : {"b", "com10", "auxiliary", "a.b"}) oaDesign::create("0_lib", name, "layout");
    for (const char* name : {"", ".", "..", "../b", "a\\b", "a:b", "a*", "a?", "a|b", "a\nb"}) {
        EXPECT_EQ(GetError([&] { oaDesign::create("0_lib", name, "layout"); }), IdOf(oaError::badArgument)) << name;
        EXPECT_EQ(GetError([&] { oaDesign::exists("0_lib", "b", name); }), IdOf(oaError::badArgument)) << name;
        EXPECT_EQ(oaDesign::find("0_lib", name, "layout"), nullptr) << name;
    }
}

TEST_F(OpenAccessTest, PathsMeanWhatTheSystemTakesThemFor) {
    std::filesystem::create_directories(m_Directory + "/far/away");
    test::MakeLink(m_Directory + "/link", m_Directory + "/far/away");
    oaTech::create(oaLib::create("0_lib", m_Directory + "/link/../lib"));
    EXPECT_TRUE(std::filesystem::exists(m_Directory + "/far/lib/tech.db"));
}

TEST_F(OpenAccessTest, AutoSaveCopiesAreRecovered) {
    oaLib* lib = oaLib::create("0_lib", m_Directory + "/lib");
    oaTech* tech = oaTech::create(lib);
    oaDesign* design = oaDesign::create("0_lib", "a", "v");
    design->save();
    EXPECT_EQ(GetError([] { oaDesign::recover("0_lib", "a", "v"); }), IdOf(oaError::badArgument));
    oaLayer::create(tech, 1, "TOP");
    oaGroup::create(design, "G");
    tech->save(oaSaveRecoverType::autoSave);
    design->save(oaSaveRecoverType::autoSave);
    lib->close();

    // An auto-save copy becomes the stored database only when it is recovered and saved. The copy itself stays.
    lib = oaLib::open("0_lib", m_Directory + "/lib");
    EXPECT_EQ(oaDesign::open("0_lib", "a", "v", 'r')->getGroups().getCount(), 0u);
    oaDesign::find("0_lib", "a", "v")->close();
    oaDesign::recover("0_lib", "a", "v")->save();
    oaTech::recover("0_lib")->save();
    lib->close();
    lib = oaLib::open("0_lib", m_Directory + "/lib");
    EXPECT_EQ(oaDesign::open("0_lib", "a", "v", 'r')->getGroups().getCount(), 1u);
    EXPECT_EQ(oaTech::open(lib, 'r')->getLayers().getCount(), 1u);
    EXPECT_TRUE(std::filesystem::exists(m_Directory + "/lib/tech.db+"));
    EXPECT_TRUE(std::filesystem::exists(m_Directory + "/lib/a/v/layout.oa+"));

    // A technology database that is saved renews its copy.
    oaTech::find(lib)->close();
    tech = oaTech::open(lib, 'a');
    oaLayer::create(tech, 2, "BOTTOM");
    tech->save();
    tech->close();
    EXPECT_EQ(oaTech::recover("0_lib")->getLayers().getCount(), 2u);
}

}  // namespace OpenAccess_4
