#include "Dravel/PadstackTypes.h"

#include <algorithm>

#include "EnumNames.h"

static constexpr AssertSource Assert{"lib/Dravel/source/PadstackTypes"};

static constexpr const wchar_t* k_PadKindNames[] = {L"Regular Pad", L"Anti Pad", L"Thermal Pad", L"Hole"};
static constexpr const wchar_t* k_SolderBallShapeNames[] = {L"None", L"Cylinder", L"Spheroid"};
static constexpr const wchar_t* k_ConnectionDirectionNames[] = {L"None", L"Any", L"0",   L"45",  L"90",
                                                                L"135",  L"180", L"225", L"270", L"315"};

static int FindKnownName_F(EnumNames names, const AString& name) {
    const int value = FindName_F(names, name);
    Assert(std::cmp_less(value, names.size()), "false");
    return value;
}

AString PadKindToName(int kind) { return GetName_F(k_PadKindNames, kind, Assert, "false", k_PadKindNames[0]); }
int PadKindFromName(const AString& name) { return FindKnownName_F(k_PadKindNames, name); }

AString SolderBallShapeToName(int shape) {
    return GetName_F(k_SolderBallShapeNames, shape, Assert, "false", k_SolderBallShapeNames[0]);
}
int SolderBallShapeFromName(const AString& name) { return FindKnownName_F(k_SolderBallShapeNames, name); }

AString ConnectionDirectionToName(int direction) {
    return GetName_F(k_ConnectionDirectionNames, direction, Assert, "!\"There is something to do here!\"",
                     L"Error TODO!");
}
int ConnectionDirectionFromName(const AString& name) { return FindKnownName_F(k_ConnectionDirectionNames, name); }
