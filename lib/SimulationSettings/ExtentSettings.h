#pragma once

#include "plinth/Block.h"
#include "plinth/Pos3D.h"

enum class ExtentType { BboxExtent, ConformalExtent, ConvexHullExtent, PolygonExtent };
enum class OpenRegionType { Radiation, PML };

// How far something reaches beyond the design.
struct ExtentValue {
    FloatValue Ext;
    bool Dim = false;  // true: Ext is a length; false: Ext is a factor for a size of the design

    bool operator==(const ExtentValue& other) const;  // numbers may differ by rounding
    io::ReadError ExchangeInBlock(io::CBlock& block, bool read, const wchar_t* key);
};

// The region in which the 3-D field solver works: how far the dielectrics and the air around them reach, and what
// bounds them. If the environment variable KRVX_PLANFORM_OLD_EXTENTS is set when the library is loaded, extents are
// never smoothed.
class ExtentSettings {
public:
    static constexpr auto k_ItemName = L"VortExtent";
    static constexpr int k_UnsmoothedVersion = 1, k_CurrentVersion = 2;

    struct Box3D {  // around the design
        CPos3D_T<double> corner, opposite;
    };

    ::ExtentType ExtentType = ExtentType::BboxExtent;  // the outline of the air
    ::OpenRegionType OpenRegionType = OpenRegionType::Radiation;
    // The name and the id of the polygon that a PolygonExtent follows.
    AString BasePolygon;
    int BasePolygonTOVUId = -1;
    ::ExtentType DielExtentType = ExtentType::BboxExtent;
    AString DielBasePolygon;
    int DielBasePolygonTOVUId = -1;
    ExtentValue DielExt{{0.005, Units::kNone}};
    bool HonorUserDiel = true;
    bool TruncAtGnd = false;
    bool UseRadBound = true;
    ExtentValue AirHorExt{{0.15, Units::kNone}};
    ExtentValue AirPosZExt{{2.0, Units::kNone}}, AirNegZExt{{2.0, Units::kNone}};
    bool SyncZExt = true;
    bool PMLVisible = false;
    Value OperFreq{L"5GHz", Units::kNone};
    double RadLvl = 0;
    bool Smooth = true;
    bool UseStackupForZExtFact = true;  // factors along z multiply the height of the design, not its width
    int Version = k_CurrentVersion;

    static const ExtentSettings& GetDefault();

    // Works in the given block itself. A key that older files lack gets the value that they implied, not the default.
    io::ReadError DoDataExchange(io::CBlock& block, bool read);

    // Ignores SyncZExt and the ids of the polygons. Compares the names of the polygons only for a PolygonExtent.
    bool IsEqual(const ExtentSettings& other, bool& differsOnlyInPMLVisible) const;

    void ResetVersion();  // switches to the current version, which smooths extents
    // Whether ResetVersion would change results. If so, `text` receives a message for the user.
    bool GetUpgradeMessage(AString& text) const;

    double GetZExtentBase(const Box3D& design) const;  // the length that the factors along z multiply
    // Turns the factors along z into factors of the height. The region stays the same.
    void ConvertZExtentFactors(const Box3D& design);

    static constexpr const wchar_t* k_Types[] = {L"BboxExtent", L"ConformalExtent", L"ConvexHullExtent",
                                                 L"PolygonExtent"};
    static constexpr const wchar_t* k_OpenRegionTypes[] = {L"Radiation", L"PML"};

    static void Fields(auto& f) {
        using S = ExtentSettings;
        f(L"Version", &S::Version, {.reported = false});
        f(L"ExtentType", &S::ExtentType, {.names = k_Types});
        f(L"BasePolygon", &S::BasePolygon, {.compared = false});
        f(L"BasePolygonTOVUId", &S::BasePolygonTOVUId, {.compared = false});
        f(L"DielExtentType", &S::DielExtentType, {.names = k_Types});
        f(L"DielBasePolygon", &S::DielBasePolygon, {.compared = false});
        f(L"DielBasePolygonTOVUId", &S::DielBasePolygonTOVUId, {.compared = false});
        f(L"DielExt", &S::DielExt);
        f(L"HonorUserDiel", &S::HonorUserDiel);
        f(L"TruncAtGnd", &S::TruncAtGnd);
        f(L"AirHorExt", &S::AirHorExt);
        f(L"AirPosZExt", &S::AirPosZExt);
        f(L"AirNegZExt", &S::AirNegZExt);
        f(L"SyncZExt", &S::SyncZExt, {.compared = false});
        f(L"OpenRegionType", &S::OpenRegionType, {.names = k_OpenRegionTypes});
        f(L"UseRadBound", &S::UseRadBound);
        f(L"PMLVisible", &S::PMLVisible, {.compared = false});
        f(L"OperFreq", &S::OperFreq);
        f(L"RadLvl", &S::RadLvl, {.compared = false});
        f(L"UseStackupForZExtFact", &S::UseStackupForZExtFact, {.reported = false});
        f(L"Smooth", &S::Smooth, {.reported = false});
    }

private:
    void PresetForOlderFiles(io::CBlock& block);
};
