/*
 * Checks how product attributes stored as "TOVAuto_ProdProp_<product>_<attribute>" reach the host.
 * LoadProdProps copies those that the configuration admits to a host object, while
 * GetProductProperty asks a group for a single integer. Both fall back to the definition's default
 * where an object has no value of its own.
 */
#include "ProdProps.h"

#include <gmock/gmock.h>

#include <limits>

#include "StoredDatabase.h"
#include "tovkern/ILayout.h"

namespace ponx {

class ProdPropsTest : public StoredDatabase {
public:
    // The base class has already made the directory and started OpenAccess. The library must stay
    // declared before the design, which is taken from it.
    ProdPropsTest() : stored(directory / "layout1", {{"main", 3}}), design(stored.GetDesign("main")) {}

    const Library stored;
    oaDesign* design;
};

TEST_F(ProdPropsTest, ReachTheHostsObject) {
    // Definitions stay in the process. So this test uses products that no other test's database knows.
    WriteFile(directory / ".config", "ProdPropMaxAttrId{70=16 72=5}");
    Database database(&host, GetPath());
    database.ReadConfig();
    tovkern::ILayout* layout = host.CreateCell(false, L"main", 3)->GetLayout();
    // Each call adds another net to the same layout, so the second result begins with the whole
    // first one.
    const auto load = [&](const oaNet* net) {
        tovkern::INet* loaded = layout->CreateNet(L"n", -1);
        LoadProdProps(database, tovkern::kNet, net, *loaded);
        return GetHostText();
    };
    oaNet* first = oaNet::create(design->getTopBlock(), "first");
    oaNet* second = oaNet::create(design->getTopBlock(), "second");
    const oaAppDef* number = oaAppDef::getInt("TOVAuto_ProdProp_70_0", oaKind::net, 5, true);
    // No value is set on the first net, so its "70/16=nan" below is this default.
    const oaAppDef* real =
        oaAppDef::getDouble("TOVAuto_ProdProp_70_16", oaKind::net, std::numeric_limits<double>::quiet_NaN(), true);
    number->setInt(first, 0);
    const std::string k_First = "host 4.5\ncell 3 \"main\"\n  net 0 \"n\" 70/0=0 70/16=nan\n";
    EXPECT_EQ(load(first), k_First);

    // A design that is opened later may define more attributes.
    oaAppDef::getString("TOVAuto_ProdProp_72_5", oaKind::net, "", true)->setString(second, "text");
    // The host's object shows none of these integers.
    for (const char* name : {"70_16", "72_6", "71_0", "73_0", "072_4", "72_4x", "72", "-1_0", "72_-1"})
        oaAppDef::getInt("TOVAuto_ProdProp_" + std::string(name), oaKind::net, 0, true)->setInt(second, 1);
    real->setDouble(second, 1.5);
    oaAppDef::getString("TOVAuto_ProdProp_70_0", oaKind::net, "", true)->setString(second, "retyped");
    EXPECT_EQ(load(second), k_First + "  net 1 \"n\" 70/0=\"retyped\" 70/16=1.5 72/5=\"text\"\n");
}

TEST_F(ProdPropsTest, GroupsAreAskedForOne) {
    oaGroup* group = oaGroup::create(design, "g");
    oaAppDef::getInt("TOVAuto_ProdProp_70_7", oaKind::group, 4, true);
    oaAppDef::getDouble("TOVAuto_ProdProp_70_8", oaKind::group, 4, true);
    int value = -1;
    // Attribute 8 is defined as a real, so asking for an integer fails and leaves the value at -1.
    EXPECT_FALSE(GetProductProperty(group, 70, 8, value));
    EXPECT_FALSE(GetProductProperty(group, -1, 7, value));
    EXPECT_EQ(value, -1);
    EXPECT_TRUE(GetProductProperty(group, 70, 7, value));
    EXPECT_EQ(value, 4);
    EXPECT_FALSE(GetProductProperty(nullptr, 0, 7, value));
    EXPECT_THAT(
        TakeMessages(),
        testing::HasSubstr("EKUtil:258: BaseGetProductProperty_T warning: tovkern::Exception TOV object is null."));
}

}  // namespace ponx
