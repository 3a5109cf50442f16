/*
 * Checks a material's properties, thermal modifiers, dielectric model, copying, block text and
 * lookup by name. The fixture hands out two materials owned by one manager, and the tests change
 * them through their Set methods and read back through Get, so a refused call shows both in its
 * result and in the value left behind. Models matter throughout: while one is set, it holds some
 * of the properties, and a copy keeps it only under the conditions tested here. Block text is
 * compared after a round trip as well as against literal strings.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "LayerCollection/LCSLayer.h"
#include "Number.h"
#include "scratch/AssertLog.h"

namespace tov {
namespace {

class MaterialTest : public testing::Test {
protected:
    // Must stay ahead of the references, since members are initialised in declaration order and
    // both references come from this manager.
    MaterialMgr materials;
    // Added against the order of their names, so the iterator test can tell name order from
    // insertion order. Both names are one character long, which the block comparison with Mid(1)
    // relies on.
    Material &material = *materials.AddMaterial(L"b"), &other = *materials.AddMaterial(L"A");
};

TEST_F(MaterialTest, HasPropertiesOfThreeShapes) {
    // Get starts from NAN, so a 0 here means that the material itself wrote 0 for a property it
    // lacks.
    EXPECT_EQ(Get(material, kPermittivity), 0);
    EXPECT_TRUE(material.SetSimpleProperty(kPermittivity, Number(4)));
    // A simple property gives its one value for whatever indices are asked, even 2 and 7.
    EXPECT_EQ(Get(material, kPermittivity, 2, 7), 4);
    // Indices run from 0 to 2. A refused call must not turn the simple property into another
    // shape, hence the check that 4 is still there.
    EXPECT_FALSE(material.SetAnisoComponent(kPermittivity, 3, Number(1)));
    EXPECT_FALSE(material.SetTensorComponent(kPermittivity, 1, -1, Number(1)));
    EXPECT_EQ(Get(material, kPermittivity), 4);

    // Changing the shape drops the simple value: axis 0 reads 0, not the earlier 4. Axis 3 is out
    // of range and reads 0 too.
    EXPECT_TRUE(material.SetAnisoComponent(kPermittivity, 1, Number(5)));
    EXPECT_TRUE(material.SetAnisoComponent(kPermittivity, 2, Number(6)));
    for (const auto& [axis, value] : {std::pair{0, 0}, {1, 5}, {2, 6}, {3, 0}})
        EXPECT_EQ(Get(material, kPermittivity, axis), value);
    EXPECT_TRUE(material.SetTensorComponent(kPermittivity, 0, 2, Number(7)));
    EXPECT_EQ(Get(material, kPermittivity, 0, 2), 7);
    // Setting (0, 2) does not mirror the value to (2, 0).
    EXPECT_EQ(Get(material, kPermittivity, 2, 0), 0);
    EXPECT_TRUE(material.RemoveProperty(kPermittivity));
    EXPECT_EQ(material.GetProperty(kPermittivity), nullptr);
}

TEST_F(MaterialTest, LeavesToItsModelWhatIsTheModels) {
    ASSERT_TRUE(material.SetDielectricModel(DebyeModel()));
    // With the Debye model set, ids 3 to 7 refuse a value, while 2 and 8 on either side accept it.
    for (int id = 2; id <= 8; ++id) EXPECT_EQ(material.SetSimpleProperty(id, Number(9)), id == 2 || id == 8) << id;
    EXPECT_FALSE(material.SetAnisoComponent(kLossTangent, 0, Number(9)));
    // The plain base model lifts the lock. The permittivity then reads 2, although no line here
    // sets that value directly.
    EXPECT_TRUE(material.SetDielectricModel(DielectricMatModel()));
    EXPECT_EQ(Get(material, kPermittivity), 2);
    EXPECT_TRUE(material.SetSimpleProperty(kPermittivity, Number(9)));
}

TEST_F(MaterialTest, TakesThermalModifiersAsSuitsTheProperty) {
    material.SetSimpleProperty(kConductivity, Number(1));
    material.SetAnisoComponent(kPermittivity, 0, Number(1));
    // A modifier needs a property of the matching shape: none exists for the loss tangent, a
    // simple one takes no axis, and an anisotropic one demands an axis. Refusals must leave no
    // entry behind.
    EXPECT_FALSE(material.SetThermalModifier(kLossTangent, {L"missing"}));
    EXPECT_FALSE(material.SetThermalModifier(kConductivity, 0, {L"simple"}));
    EXPECT_FALSE(material.SetThermalModifier(kPermittivity, {L"anisotropic"}));
    EXPECT_TRUE(material.m_ThermalModifiers.empty());
    ASSERT_TRUE(material.SetThermalModifier(kConductivity, {L"all"}) &&
                material.SetThermalModifier(kPermittivity, 0, {L"x"}));
    EXPECT_EQ(material.GetThermalModifier(kConductivity)->text, L"all");
    EXPECT_EQ(material.GetThermalModifier(kPermittivity, 0)->text, L"x");
    EXPECT_FALSE(material.GetThermalModifier(kPermittivity) || material.GetThermalModifier(kPermittivity, 1));

    // Removing a property takes its modifier along; otherwise the property added next would
    // inherit "all".
    material.RemoveProperty(kConductivity);
    material.SetSimpleProperty(kConductivity, Number(1));
    EXPECT_EQ(material.GetThermalModifier(kConductivity), nullptr);
}

TEST_F(MaterialTest, CopiesKeepAModelOnlyWhileItFits) {
    material.SetDielectricModel(DebyeModel());
    material.SetProdProp(1, 2, L"x");
    // Copying a material onto itself must not lose its model or product properties, which the next
    // copy needs.
    material.CopyFrom(material);
    other.CopyFrom(material);
    ASSERT_TRUE(other.GetDielectricModel() && other.GetDielectricModel()->AsDebyeModel() && other.HasProdProps());
    EXPECT_EQ(other.GetItemName(), L"A");

    CMaterial plain(L"plain");
    // A CMaterial carries properties but no model. While they match what the other material
    // already has, it keeps its own model; once the permittivity becomes 3, the model no longer
    // fits and goes.
    plain.CopyFrom(material);
    other.CopyFrom(plain);
    EXPECT_TRUE(other.GetDielectricModel());
    plain.SetProperty(kPermittivity, CMatProperty::kSimple).components[0] = Number(3);
    other.CopyFrom(plain);
    EXPECT_FALSE(other.GetDielectricModel());
    EXPECT_EQ(Get(other, kPermittivity), 3);
}

TEST_F(MaterialTest, CopiesHaveWhatTheModelSetAndNotWhatItWouldSetNow) {
    VariableTable variables;
    variables.Set(L"er", Number(4));
    VariableNameSpace names;
    names.Add(variables);
    DebyeModel debye;
    debye.m_PermLow = Value(L"er", Units::kNone);
    ASSERT_TRUE(material.SetDielectricModel(debye));
    // The model wrote 4 when it was set. Evaluating it again during the copy would give 5, so the
    // 4 below shows that the stored property is what gets copied.
    variables.Set(L"er", Number(5));
    other.CopyFrom(material);
    EXPECT_EQ(Get(other, kPermittivity), 4);
    EXPECT_TRUE(other.GetDielectricModel());
}

TEST_F(MaterialTest, ComesBackFromItsBlockWithEachModel) {
    DebyeModel debye;
    debye.m_UseDCConductivity = false;
    debye.m_PermLow = Value(L"2 + 1/3", Units::kNone);
    DjordjecvicSarkarModel wideBand;
    wideBand.m_UseDCPerm = true;
    wideBand.m_Perm = 13. / 3;
    MultipoleDebyeModel multipole;
    multipole.m_Frequencies = multipole.m_Permittivities = multipole.m_LossTangents = {1, 2};
    material.SetProdProp(1, 2, L"x");
    // The same target is read into on each round, so a block must also replace the model left by
    // the round before.
    for (const DielectricMatModel* model :
         std::initializer_list<const DielectricMatModel*>{&debye, &wideBand, &multipole}) {
        ASSERT_TRUE(material.SetDielectricModel(*model));
        ASSERT_TRUE(other.Unpack(material.Pack()));
        EXPECT_EQ(other.Pack().Mid(1), material.Pack().Mid(1));  // the same except for the name
    }
    EXPECT_EQ(other.GetDielectricModel()->AsMultipoleDebyeModel()->m_LossTangents, multipole.m_LossTangents);
}

TEST_F(MaterialTest, ReadsWhatAnOlderBlockHas) {
    // Reads the text, in which ' stands for ", and returns what the material then writes.
    const auto read = [&](std::wstring text) {
        std::ranges::replace(text, L'\'', L'"');
        EXPECT_TRUE(material.Unpack(text));
        text = std::wstring_view(material.Pack());
        std::ranges::replace(text, L'"', L'\'');
        return AString(text);
    };
    // The name in the block is not taken over. With an empty library name the location falls back
    // to the project.
    EXPECT_EQ(read(L"m{ModTime=5000000000 Library='' LibLocation='UserLibrary'}"),
              L"b{ModTime=5000000000 Library='' LibLocation='Project' ModSinceLib=false}");
    // Location and model type are matched in any case, and the location also with spaces around
    // it. The missing ModTime keeps the value from the read before.
    EXPECT_EQ(read(L"m{Library='l' LibLocation=' USERLIBRARY ' ModSinceLib=true DielectricModel{t='debye' flo='0.5' "
                   L"plo='3' ep=true}}"),
              L"b{ModTime=5000000000 Library='l' LibLocation='UserLibrary' ModSinceLib=true DielectricModel{t='Debye' "
              L"flo='0.5' fhi='1' plo='3' phi='1' ep=true pof='1' udc=true dcc='0' ltlo='0.001' lthi='0.002'}}");
    read(L"m{DielectricModel{t='DjordjecvicSarkar' f='2'}}");
    // An unknown model type leaves the present model in place and still reads its items: f stays 2
    // from the previous block while p becomes 3. An unknown location becomes the project.
    EXPECT_EQ(read(L"m{Library='l' LibLocation='far' DielectricModel{t='other' p='3'}}"),
              L"b{ModTime=5000000000 Library='l' LibLocation='Project' ModSinceLib=true DielectricModel{"
              L"t='DjordjecvicSarkar' f='2' p='3' lt='0.02' udcp=false dcp='5' dcc='1e-12' hfc='159.15494'}}");
}

TEST_F(MaterialTest, IsFoundByNameInAnyCase) {
    AssertLog failures;
    EXPECT_EQ(materials.AddMaterial(L""), nullptr);
    EXPECT_EQ(materials.AddMaterial(L"B"), nullptr);
    // Both additions are refused, but just one of them logs a failure.
    EXPECT_EQ(failures.Take().size(), 1u);
    EXPECT_EQ(materials.FindMaterial(L"B"), &material);

    const auto iterator = materials.CreateIterator();
    EXPECT_EQ(iterator->Current(), &other);
    // Next returns the item at the current position and then moves on, so the first call repeats
    // what Current gave. The clone starts at the same position, and running it to its end leaves
    // the original where it was.
    EXPECT_EQ(iterator->Next(), &other);
    const std::unique_ptr<tovkern::IIterator<Material>> clone(iterator->Clone());
    EXPECT_EQ(clone->Next(), &material);
    EXPECT_FALSE(clone->Next() || clone->Current());
    EXPECT_EQ(iterator->Current(), &material);
}

TEST_F(MaterialTest, GivesALayerItsSimplePropertiesOrThoseOfAVacuum) {
    material.SetAnisoComponent(kPermittivity, 0, Number(4));
    material.SetSimpleProperty(kLossTangent, Number(0.5));
    const auto get = [&](const wchar_t* name, int id) {
        // The -1 marks a value that was not written, so the lookup must return true exactly when
        // it changes the value.
        Value value = Number(-1);
        const bool isKnown =
            materials.GetLayerProperty(LCSLayer(L"D", layer::k_DielectricLayer, Value(), name), id, value);
        EXPECT_EQ(isKnown, value != Number(-1));
        return value.GetValue();
    };
    // The anisotropic 4 is not used for a layer, which gets the vacuum's 1 instead. An unknown
    // material name gives nothing at all.
    EXPECT_EQ(get(L"b", kPermittivity), 1);
    EXPECT_EQ(get(L"b", kLossTangent), 0.5);
    EXPECT_EQ(get(L"a", kLossTangent), 0);
    EXPECT_EQ(get(L"c", kPermittivity), -1);
}

}  // namespace
}  // namespace tov
