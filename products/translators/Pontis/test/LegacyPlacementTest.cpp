/*
 * Checks that placements stored in older forms are turned into the present text, for instances and
 * groups alike. Each test stores old attributes on a fresh object, converts it in place and reads
 * the attribute again. Texts already in the present form must come through unchanged.
 */
#include "LegacyPlacement.h"

#include "StoredDatabase.h"

namespace ponx {

class LegacyPlacementTest : public StoredDatabase {
public:
    LegacyPlacementTest() : stored(directory / "layout1", {{"main", 3}}), design(stored.GetDesign("main")) {}

    // Has to stay before design, which the constructor takes from this library: members are
    // initialized in the order of their declaration.
    const Library stored;
    oaDesign* design;
};

TEST_F(LegacyPlacementTest, NumbersAndTheirOverridesBecomeOneText) {
    struct Case {
        const char* name;
        std::string param, trans, result;
    };
    // The override replaces the angle 0.5 by "a"@51, but its m=false loses against the stored
    // mirror attribute. A text already in mTOVTrans wins over everything else.
    const Case cases[] = {
        {"numbers", "", "", "f(x=1@915 y=2@915 r=0.5@905 s=3@90 m=true)"},
        {"overridden angle", "f(r=\"a\"@51 m=false)", "", "f(x=1@915 y=2@915 r=\"a\"@51 s=3@90 m=true)"},
        {"present form", "f(r=1@51)", "f(x=7)", "f(x=7)"},
    };
    for (const Case& each : cases) {
        oaInst* inst = oaScalarInst::create(design->getTopBlock(), "l", "c", "v", each.name, {});
        inst::mTOVTransX.set(inst, 1);
        inst::mTOVTransY.set(inst, 2);
        inst::mTOVAngle.set(inst, 0.5);
        inst::mTOVScale.set(inst, 3);
        inst::mTOVMir.set(inst, true);
        inst::mTOVParam.set(inst, each.param);
        inst::mTOVTrans.set(inst, each.trans);
        ConvertLegacyTransform_T(inst);
        EXPECT_EQ(inst::mTOVTrans.get(inst), each.result) << each.name;
    }
    // No attribute is set here, so the defaults show: scale 1, the rest 0 or false.
    oaGroup* group = oaGroup::create(design, "without any");
    ConvertLegacyTransform_T(group);
    EXPECT_EQ(group::mTOVTrans.get(group), "f(x=0@915 y=0@915 r=0@905 s=1@90 m=false)");
}

TEST_F(LegacyPlacementTest, OldPlacementsInSpaceBecomePresentOnes) {
    const std::string axes = "af(X=0@90 Y=0@90 Z=1@90) at(X=0@90 Y=0@90 Z=1@90) ";
    // The location is origin plus offset, 1 + 10 = 11 for X, with absent coordinates as 0. Without
    // an offset it stays 0, whatever the origin. 30 degrees become 0.5236 radians.
    const std::pair<std::string, std::string> cases[] = {
        {"Trans3d{origin(X=1 Y=2 Z=3) offset(X=10 Y=0 Z=0) rot_ang=\"30deg\"}",
         "t3d(ori(X=1@90 Y=2@90 Z=3@90) " + axes +
             "ang=0.5235987755982988@51 loc(X=11@915 Y=2@915 Z=3@915) mir=false)"},
        {"Trans3d{origin(X=1) local_prim_axis(Y=1) prim_axis(Z=2)}",
         "t3d(ori(X=1@90 Y=0@90 Z=0@90) af(X=0@90 Y=1@90 Z=1@90) at(X=0@90 Y=0@90 Z=2@90) ang=0@90 "
         "loc(X=0@90 Y=0@90 Z=0@90) mir=false)"},
        {"\"\"{origin(X=1 Y=2 Z=3) offset(X=10)}",
         "t3d(ori(X=1@90 Y=2@90 Z=3@90) " + axes + "ang=0@90 loc(X=11@915 Y=2@915 Z=3@915) mir=false)"},
        {"t3d(mir=true)", "t3d(mir=true)"},
        {"", ""},
    };
    for (const auto& [old, present] : cases) {
        oaGroup* group = oaGroup::create(design, "g");
        group::mTOV3DTransform.set(group, old);
        ConvertLegacy3DTransform_T(group);
        EXPECT_EQ(group::mTOV3DTransform.get(group), present);
    }
    oaInst* inst = oaScalarInst::create(design->getTopBlock(), "l", "c", "v", "i", {});
    inst::mTOV3DTransform.set(inst, cases[0].first);
    ConvertLegacy3DTransform_T(inst);
    EXPECT_EQ(inst::mTOV3DTransform.get(inst), cases[0].second);
}

}  // namespace ponx
