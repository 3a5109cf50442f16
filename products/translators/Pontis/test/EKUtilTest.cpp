/*
 * Checks the conversions between texts stored in a design and the values the host works with, then
 * the helpers that read and change instances and terminals. Many tests write a value and read the
 * text back, so that writer and reader must agree, and add other spellings that must be readable
 * too. The fixture shares the directory, the host, the list of asserts and the collected messages,
 * so failures are judged by what lands in those lists as well as by results and exceptions.
 */
#include "EKUtil.h"

#include <gmock/gmock.h>

#include "Cell.h"
#include "Dravel/Placement.h"
#include "HandlerSet.h"
#include "StoredDatabase.h"
#include "oaDesignExt.h"
#include "oaInstExt.h"
#include "oaTermExt.h"

namespace ponx {

using testing::ElementsAre;

class EKUtilTest : public StoredDatabase {};

TEST_F(EKUtilTest, TellsAbsolutePaths) {
    // A leading slash of either kind, or a letter with a colon, is enough. "C:lib" therefore
    // counts as absolute, although Windows resolves it against the current directory of that
    // drive.
    for (const char* path : {"/", "/lib", "\\lib", "C:", "C:lib"}) EXPECT_TRUE(IsAbsolutePath_G(path)) << path;
    for (const char* path : {"", "C", "lib", "lib/x", "../lib"}) EXPECT_FALSE(IsAbsolutePath_G(path)) << path;
}

TEST_F(EKUtilTest, TellsTheHostOfADamagedText) {
    // Complete texts, the empty one among them, must cause no message; the one check below covers
    // all three.
    for (const char* text : {"", "f()", "b{x=1}"}) UnpackOAString_G(text);
    EXPECT_EQ(TakeMessages(), "");
    // Only y, which lacks its value, is lost, while x=1 survives. The message quotes the text on
    // one line, with the line break turned into a space.
    EXPECT_EQ(UnpackOAString_G("b{x=1\ny=").Pack(), L"b{x=1}");
    EXPECT_THAT(TakeMessages(),
                testing::AllOf(testing::StartsWith("warning "), testing::EndsWith("It begins: b{x=1 y=\n")));
}

TEST_F(EKUtilTest, EscapesNames) {
    // An escape is # and the two lowercase hex digits of the character, so "[" (0x5b) becomes #5b.
    // The # itself must be escaped as #23, or names holding one could not be read back. Characters
    // beyond ASCII stay unescaped as UTF-8.
    const std::pair<const wchar_t*, const char*> cases[] = {{L"a#b", "a#23b"},
                                                            {L"bus[3]", "bus#5b3#5d"},
                                                            {L"*,/:", "#2a#2c#2f#3a"},
                                                            {L"\u00E4\u4E2D", "\xC3\xA4\xE4\xB8\xAD"},
                                                            {L"", ""}};
    for (const auto& [name, escaped] : cases) {
        EXPECT_EQ(EscapeOAName_G(name), escaped);
        EXPECT_EQ(UnescapeOAName_G(escaped), name);
    }
    // These are only read, since the writer spells them differently. Uppercase digits count, and a
    // # without two hex digits stands for itself: in "#zz#23" the first one stays and the second
    // is decoded.
    const std::pair<const char*, const wchar_t*> others[] = {{"bus#5B3#5D", L"bus[3]"},
                                                             {"#", L"#"},
                                                             {"a#2", L"a#2"},
                                                             {"#zz#23", L"#zz#"},
                                                             {"\xE4", L"\u00E4"}};  // as older programs wrote it
    for (const auto& [escaped, name] : others) EXPECT_EQ(UnescapeOAName_G(escaped), name);
}

TEST_F(EKUtilTest, ConvertsQuantitiesAndMappings) {
    const Database database(&host, GetPath());
    Value value;
    OAStringToValue_G("5mm", value, &database);
    EXPECT_EQ(value.GetValue(), 0.005);
    EXPECT_EQ(ValueToOAString_G(value), "5mm");
    // The unit belongs to the whole expression: (5 - 1) mm is 0.004. If the text tied it to the
    // last number alone, another value would come back.
    OAStringToValue_G(ValueToOAString_G(Value(L"5 - 1", Units::kMillimetre)), value, &database);
    EXPECT_EQ(value.GetValue(), 0.004);
    OAStringToValue_G("\"\xC3\xA4\"", value, &database);
    EXPECT_EQ(value.GetStringValue(), L"\u00E4");

    base::TwoWayIndexMap map, other;
    map.AddMappingFromTo(3, 7);
    other.AddMappingFromTo(4, 1);
    // An empty text leaves the map alone, so 4 still leads to 1. The text below replaces the
    // content instead, after which 4 has no entry and gives -1.
    OAStringToIndexMap_G("", other);
    EXPECT_EQ(other.MapForward(4), 1);
    OAStringToIndexMap_G(IndexMapToOAString_G(map), other);
    EXPECT_EQ(other.MapForward(3), 7);
    EXPECT_EQ(other.MapForward(4), -1);
}

TEST_F(EKUtilTest, ConvertsPlacements) {
    VTransformation placement, other;
    placement.m_X = Value(L"\"\u00E4\"", Units::kNone);
    placement.m_Mirror = true;
    OAStringToTransform_G(TransformToOAString_G(placement), other);
    // The empty text must not reset the placement that was just read, which the next two checks
    // would notice.
    OAStringToTransform_G("", other);
    EXPECT_EQ(other.m_X.GetStringValue(), L"\u00E4");
    EXPECT_TRUE(other.m_Mirror);

    VTransform3D inSpace, readBack;
    OAStringToTransform3D_G("t3d(ang=2@905)", inSpace);  // the name of the block doesn't matter
    OAStringToTransform3D_G(Transform3DToOAString_G(inSpace), readBack);
    EXPECT_EQ(readBack.m_Angle.GetValue(), 2);
}

TEST_F(EKUtilTest, KnowsElementKinds) {
    struct Case {
        int kind;
        const wchar_t* name;
        int tovType;
    };
    const wchar_t* const k_None = L"invalid element kind!";
    // The first entry has to name Case, because the type of the list is deduced from it and the
    // bare braces after it have none.
    for (const auto& [kind, name, tovType] : {Case{0, L"cell", -1},
                                              {18, L"Via", 1},
                                              {26, k_None, 2},
                                              {28, k_None, -1},
                                              {32, L"DiffPair", 11},
                                              {36, L"board bend", 0},
                                              {37, k_None, -1},
                                              {-1, k_None, -1}}) {
        asserts.clear();
        EXPECT_EQ(GetElemKindName_G(kind), name);
        EXPECT_EQ(ElemKindToTOVType_G(kind), tovType);
        // Each failed lookup leaves one assert: kind 26 has a type but no name and gives 1, kind
        // 28 lacks both and gives 2. The list is cleared for each kind to keep these counts apart.
        EXPECT_EQ(asserts.size(), size_t(name == k_None) + size_t(tovType == -1));
    }
}

// --- Objects and what they stand for

TEST_F(EKUtilTest, FindsAndSetsMasters) {
    {
        const Library stored(directory / "layout1", {{"board", 3}, {"part", 4}});
        const auto add = [&](const char* lib, const char* cell) {
            oaScalarInst::create(stored.GetDesign("board")->getTopBlock(), lib, cell, "layout", cell, {});
        };
        // Only this instance can be resolved. The others name a cell that isn't there, a library
        // that isn't listed and a cell name with a slash, and must give null rather than an
        // exception.
        add("layout1", "part");
        add("layout1", "missing");
        add("elsewhere", "part");
        add("layout1", "no/cell");
        stored.GetDesign("board")->save();
    }
    WriteList("layout.def", {{"layout1", "layout1"}});
    Database database(&host, GetPath());
    ASSERT_TRUE(database.Open(kRead));
    const DesignLib& lib = *database.GetDesignLib(DesignLib::kLayout);
    const LayoutView* part = lib.FindCell(L"part")->GetLayoutView();
    std::vector<const LayoutView*> masters;
    oaInst* last = nullptr;
    for (oaInst* inst : lib.FindCell(L"board")->GetLayoutView()->GetDesign()->getTopBlock()->getInsts()) {
        masters.push_back(oaInstExt::GetMasterLayout(inst));
        last = inst;
    }
    EXPECT_THAT(masters, ElementsAre(part, nullptr, nullptr, nullptr));
    // The last instance had no master. Setting one must also replace its library name, or the
    // lookup below would not find the part.
    oaInstExt::SetMaster(last, part);
    EXPECT_EQ(last->getLibName(), "layout1");
    EXPECT_EQ(oaInstExt::GetMasterLayout(last), part);
    EXPECT_THROW(oaInstExt::SetMaster(last, nullptr), tov::Exception);
    EXPECT_THAT(asserts, ElementsAre());
    // A missing instance leaves an assert before the exception, whereas the missing master above
    // throws without one.
    EXPECT_THROW(oaInstExt::GetMasterLayout(nullptr), tov::Exception);
    EXPECT_THAT(asserts, ElementsAre("0"));
}

TEST_F(EKUtilTest, PlacesTerminalsAtDots) {
    const Library stored(directory / "layout1", {{"board"}});
    oaBlock* block = stored.GetDesign("board")->getTopBlock();
    oaTerm* atDot = oaTerm::create(block);
    atDot->addPin({oaDot::create(block, 1), oaRect::create(block, 1, {})});
    // Only the first figure of the pin counts, so the dot in second place is not used.
    oaTerm* atRect = oaTerm::create(block);
    atRect->addPin({oaRect::create(block, 1, {}), oaDot::create(block, 1)});
    oaTerm* withoutFigs = oaTerm::create(block);
    withoutFigs->addPin({});
    // For a pin without figures, a terminal without pins and a null terminal the setters must do
    // nothing and the getters must return 0.
    for (const oaTerm* term : {atDot, atRect, withoutFigs, oaTerm::create(block), static_cast<oaTerm*>(nullptr)}) {
        oaTermExt::SetPinDotLayerId(term, 5);
        oaTermExt::SetPinDotX(term, 0.5);
        oaTermExt::SetPinDotY(term, 0.25);
        const bool hasDot = term == atDot;
        EXPECT_EQ(oaTermExt::GetPinDotLayerId(term), hasDot ? 5 : 0);
        EXPECT_EQ(oaTermExt::GetPinDotX(term), hasDot ? 0.5 : 0);
        EXPECT_EQ(oaTermExt::GetPinDotY(term), hasDot ? 0.25 : 0);
    }
}

}  // namespace ponx
