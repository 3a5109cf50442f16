#pragma once

#include "plinth/Text.h"

// The enumerations of padstacks. Those that are stored have keywords. Values may lie outside the lists, so they are
// passed as ints. The last entry of each list stands for "none of these".

enum PadKind : int { k_RegularPad, k_AntiPad, k_ThermalPad, k_HolePad, k_UnknownPadKind };

enum SolderBallShape : int { k_NoSolderBall, k_CylinderSolderBall, k_SpheroidSolderBall, k_UnknownSolderBall };
inline constexpr const wchar_t* k_SolderBallShapeKeywords[] = {L"None", L"Cyl", L"Sph"};
inline constexpr bool IsSolderBall(int shape) { return shape != k_NoSolderBall && shape != k_UnknownSolderBall; }

enum SolderBallPlacement : int { k_SolderBallAbove, k_SolderBallBelow, k_UnknownSolderBallPlacement };
inline constexpr const wchar_t* k_SolderBallPlacementKeywords[] = {L"abv", L"blw"};

enum HoleRange : int {   // the layers that the hole of a padstack spans
    k_HoleThroughAll,    // every layer, also those that the padstack doesn't know
    k_HoleFromFirstPad,  // down to the last layer
    k_HoleToLastPad,     // from the first layer on
    k_HoleFromFirstToLastPad,
    k_NoHoleRange  // no layer
};
inline constexpr const wchar_t* k_HoleRangeKeywords[] = {L"Thr", L"Beg", L"End", L"UTL"};

enum ConnectionDirection : int {  // in which direction traces may leave a pad
    k_NoConnection,
    k_AnyConnection,
    k_ConnectionAt0,  // along +x; each of the next seven lies 45 degrees further, counter-clockwise
    k_UnknownConnection = 10
};
inline constexpr const wchar_t* k_ConnectionDirectionKeywords[] = {L"No",  L"Any", L"0",   L"45",  L"90",
                                                                   L"135", L"180", L"225", L"270", L"315"};

// The names that users see. Their case doesn't matter. Unknown values and names are reported. An unknown direction gets
// an error text as its name, any other unknown value the name of the first entry. An unknown name gives the last entry.
AString PadKindToName(int kind);
int PadKindFromName(const AString& name);
AString SolderBallShapeToName(int shape);
int SolderBallShapeFromName(const AString& name);
AString ConnectionDirectionToName(int direction);
int ConnectionDirectionFromName(const AString& name);
