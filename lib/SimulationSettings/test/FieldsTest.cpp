/*
 * Tests settings classes field by field, using the list that each class passes to a visitor in its
 * Fields function. CheckFields gives each stored field a new value with Change, sends the object
 * through Write, Read and assignment, and asks AreSame whether the comparison notices. Fields that
 * a class leaves out of its comparison, or compares with regard to case, are named in the test at
 * the end, and a difference in either direction fails.
 */
#include <set>

#include "Settings.h"
#include "plinth/Fields.h"

namespace {
using Names = std::set<AString>;

// Picks a change by the type of the field and calls itself for containers and groups until it
// reaches a plain value. The order of the branches matters: lists of mesh operations hold
// pointers, so they must be caught before the general branch for emplace_back.
template <class T>
void Change(T& field) {
    if constexpr (std::same_as<T, bool>) {
        field = !field;
    } else if constexpr (std::is_enum_v<T>) {
        // Moves between the enumerators 0 and 1: 0 becomes 1, and 3 becomes 0.
        field = T(int(field) == 0);
    } else if constexpr (std::is_arithmetic_v<T> || std::same_as<T, Value>) {
        field += 7;
    } else if constexpr (std::same_as<T, AString>) {
        // The letter is there for the later test of case: an empty text becomes "7x", which
        // ToUpper can still alter.
        field += L"7x";
    } else if constexpr (std::same_as<T, ExtentValue>) {
        Change(field.Ext);
    } else if constexpr (std::same_as<T, MeshOperationList>) {
        field.push_back(std::make_shared<SkinDepthMeshOperation>());
    } else if constexpr (requires { typename T::mapped_type; }) {
        // The lookup adds the entry if the map has none, so an empty map changes too.
        Change(field[L"name"]);
    } else if constexpr (requires { field.emplace_back(); }) {
        Change(field.emplace_back());
    } else if constexpr (std::same_as<T, AdaptiveFrequencyDataList>) {
        Change(field.Entries);
    } else {  // a group, which has a row of its own below
        bool isFirst = true;
        auto changeFirst = [&](const wchar_t*, auto member, FieldOptions = {}) {
            // exchange returns true for the first field and false from then on, so one field is
            // enough to make the group differ.
            if (std::exchange(isFirst, false)) Change(field.*member);
        };
        T::Fields(changeFirst);
    }
}

// Takes the first comparison that the class offers, in the order IsSameSettings, IsEqual with one
// argument, IsEqual with a flag, and the operator. The value given back in the flag is ignored.
template <class T>
bool AreSame(const T& a, const T& b) {
    if constexpr (requires { a.IsSameSettings(b); })
        return a.IsSameSettings(b);
    else if constexpr (requires { a.IsEqual(b); })
        return a.IsEqual(b);
    else if constexpr (bool flag = false; requires { a.IsEqual(b, flag); })
        return a.IsEqual(b, flag);
    else
        return a == b;
}

// Changes each field in turn. The change must be stored, read back and copied. The comparison must notice it, unless
// the field is among the `uncompared`. A change of case alone must be noticed in the `exact` fields and in no others.
template <class T>
void CheckFields(const Names& uncompared = {}, const Names& exact = {}) {
    const T start = Read<T>(Write(T()));  // has what reading fills in
    Names foundUncompared, foundExact;
    auto check = [&](const wchar_t* key, auto member, FieldOptions options = {}) {
        if (!*key && !options.tag) return;  // not stored
        // Fields with an empty key go by their tag in the messages and in the sets of names.
        const AString name = *key ? key : options.tag;
        T changed = start;
        Change(changed.*member);
        const AString stored = Write(changed);
        EXPECT_NE(stored, Write(start)) << name;
        // Writing again shows whether reading took in the whole text, without relying on the
        // comparison under test.
        EXPECT_EQ(Write(Read<T>(stored)), stored) << name;
        // Built first and assigned afterwards, so that operator= is tested and not the copy
        // constructor.
        T assigned;
        assigned = changed;
        EXPECT_EQ(Write(assigned), stored) << name;
        EXPECT_TRUE(AreSame(assigned, changed)) << name;
        if (AreSame(changed, start)) foundUncompared.insert(name);
        // The expression is an lvalue, so decltype gives a reference for a text field.
        if constexpr (std::same_as<decltype(changed.*member), AString&>) {
            // The object equals the changed one up to here, so the case of this field is the one
            // difference left.
            assigned.*member = (changed.*member).ToUpper();
            if (!AreSame(changed, assigned)) foundExact.insert(name);
        }
    };
    T::Fields(check);
    // Equal sets are required, so a listed field that is compared after all fails just as an
    // unlisted one that is not.
    EXPECT_EQ(foundUncompared, uncompared) << Write(start);
    EXPECT_EQ(foundExact, exact) << Write(start);
}

template <class... T>
void CheckPlainFields() {
    (CheckFields<T>(), ...);
}

// Reading corrects a type that contradicts the other keys, so the common fields of operations are tried without it.
struct CommonOperation : LengthMeshOperation {
    // Hides the inherited list, so CheckFields sees the fields of MeshOperation without Type,
    // while reading and writing are those of LengthMeshOperation.
    static void Fields(auto& f) {
        auto withoutType = [&](const wchar_t* key, auto member, FieldOptions options = {}) {
            if (AString(key) != L"Type") f(key, member, options);
        };
        MeshOperation::Fields(withoutType);
    }
};
}  // namespace

TEST(SettingsFields, AreStoredCopiedAndCompared) {
    CheckPlainFields<InitialMeshSettings, ViaSettings, CurveApproxSettings, ModellingSettings, AdaptiveFrequencyData,
                     AdaptiveSettings, VORTAdaptiveSettings, VORTPortSettings, VORTSolverSettings, DCRSettings,
                     MatrixConvEntryList, FixedMeshSettings, QualityRefineSettings, FMDSolverSettings,
                     PLXAdvancedSettings, PLXDCSettings, PLXDCAdvancedSettings, PLXDCIRSettings,
                     PLXDCIRSimulationSettings, PLXSimulationSettings, PLXEMISimulationSettings, LNASimulationSettings,
                     TransientSimulationSettings, GlimmerSimulationSettings, SentrySimulationSettings,
                     AMISimulationSettings, CVORTRegionComputeResource, CVORTRegionsParallelSimCfg, SweepDataList>();
    CheckFields<DefeatureSettings>({}, {L"ICModeLength"});
    CheckFields<AdvancedMeshSettings>({}, {L"LayerSnapTol"});  // with "7x" added it is no quantity, so its case counts
    CheckFields<SetupOutputVariable>({}, {L"Name", L"Expression", L"Domain"});
    // Port1 and Port2 are absent from the second set because ports are compared without regard to
    // case.
    CheckFields<MatrixConvEntry>({}, {L"MagLimit", L"PhaseLimit"});
    CheckFields<VORTSimulationSettings>({L"SetupOutputVariables"});
    CheckFields<FMDSimulationSettings>({L"SetupOutputVariables"});
    CheckFields<VORTPISimulationSettings>({}, {L"SurfaceRoughnessModel"});
    CheckFields<CommonOperation>({}, {L"Name", L"Region"});
    // MaxLength, for example, goes from "1mm" to "1mm7x" and is then compared with "1MM7X".
    CheckFields<LengthMeshOperation>({}, {L"NumMaxElem", L"MaxLength"});
    CheckFields<SkinDepthMeshOperation>({}, {L"SkinDepth", L"SurfTriLength", L"NumLayers", L"NumMaxElem"});
    CheckFields<SweepData>(
        {L"Name", L"FrequencyString", L"Frequencies"},
        {L"VORTSolverRegionsSetupName", L"VORTSolverRegionsSweepName", L"MinFreqSMatOnlySolve", L"MinSolvedFreq"});
    CheckFields<CMeshingParams>({L"ProdMajVerID", L"ProdMinVerID", L"ProjDesignSetup", L"InclBBoxOption"},
                                {L"ViaMaterial"});
    CheckFields<ExtentSettings>(
        {L"BasePolygon", L"BasePolygonTOVUId", L"DielBasePolygon", L"DielBasePolygonTOVUId", L"SyncZExt"});
}
