#include "SimulationSettings/ExtentSettings.h"

#include "math/geometry/Box.h"
#include "plinth/Fields.h"
#include "plinth/Quantities.h"

namespace {
const bool k_KeepsOldExtents = !GetEnvText(L"KRVX_PLANFORM_OLD_EXTENTS").empty();

constexpr double k_LeastHeight = 1e-9;  // a design of less height is flat

double GetHeight(const ExtentSettings::Box3D& box) { return std::abs(box.opposite.z - box.corner.z); }

double GetWidth(const ExtentSettings::Box3D& box) {
    return geom::Box(box.corner.x, box.corner.y, box.opposite.x, box.opposite.y).GetMaxDimension().ToDouble();
}

bool FollowsShapes(ExtentType type) {
    return type == ExtentType::ConformalExtent || type == ExtentType::ConvexHullExtent;
}
}  // namespace

bool ExtentValue::operator==(const ExtentValue& other) const {
    return Dim == other.Dim && IsSameAmount(Ext, other.Ext);
}

io::ReadError ExtentValue::ExchangeInBlock(io::CBlock& block, bool read, const wchar_t* key) {
    io::CBlock* own = io::ExchangeFunc(block, read, key);
    if (!own) return io::kReadMissing;
    // A missing item is read as 0 or false. A bad item leaves the present value.
    AString text = read ? AString() : Ext.GetSIText();
    const io::ReadError extResult = io::DoDataExchange(*own, read, L"Ext", text);
    if (read && extResult != io::kReadPartly) Ext = ToQuantity(text);
    const io::ReadError dimResult = io::DoDataExchange(*own, read, L"Dim", Dim);
    if (dimResult == io::kReadMissing) Dim = false;
    return dimResult != io::kReadOk ? dimResult : extResult;
}

const ExtentSettings& ExtentSettings::GetDefault() {
    static const ExtentSettings defaults;
    return defaults;
}

io::ReadError ExtentSettings::DoDataExchange(io::CBlock& block, bool read) {
    if (read) PresetForOlderFiles(block);
    io::CReadError error;
    ExchangeFields(*this, block, read, error);
    if (k_KeepsOldExtents) ResetVersion();
    return error;
}

// Older files have no version, and only one outline for both air and dielectrics. Their factors for the air above and
// below refer to the width of the design, not to its height. The fields are read once beforehand to learn the outline.
void ExtentSettings::PresetForOlderFiles(io::CBlock& block) {
    io::CReadError ignored;
    ExchangeFields(*this, block, /*read=*/true, ignored);
    Version = k_UnsmoothedVersion;
    DielExtentType = ExtentType;
    DielBasePolygon = BasePolygon;
    DielBasePolygonTOVUId = BasePolygonTOVUId;
    UseStackupForZExtFact = false;
}

bool ExtentSettings::IsEqual(const ExtentSettings& other, bool& differsOnlyInPMLVisible) const {
    const bool isSameRegion = HasSameFields(*this, other) && RadLvl == other.RadLvl &&
                              (ExtentType != ExtentType::PolygonExtent || BasePolygon == other.BasePolygon) &&
                              (DielExtentType != ExtentType::PolygonExtent || DielBasePolygon == other.DielBasePolygon);
    differsOnlyInPMLVisible = isSameRegion && PMLVisible != other.PMLVisible;
    return isSameRegion && PMLVisible == other.PMLVisible;
}

void ExtentSettings::ResetVersion() {
    Version = k_CurrentVersion;
    Smooth = !k_KeepsOldExtents;
}

bool ExtentSettings::GetUpgradeMessage(AString& text) const {
    if (Version != k_UnsmoothedVersion || !(FollowsShapes(ExtentType) || FollowsShapes(DielExtentType))) return false;
    text =
        L"The VORT airbox/dielectric extent calculations have changed; the extent is now filtered and smoothed. "
        L"New analysis results may differ from existing results.";
    return true;
}

double ExtentSettings::GetZExtentBase(const Box3D& design) const {
    return UseStackupForZExtFact && GetHeight(design) >= k_LeastHeight ? GetHeight(design) : GetWidth(design);
}

void ExtentSettings::ConvertZExtentFactors(const Box3D& design) {
    if (std::exchange(UseStackupForZExtFact, true) || !(GetHeight(design) >= k_LeastHeight)) return;
    for (ExtentValue* extent : {&AirNegZExt, &AirPosZExt})
        if (!extent->Dim)
            extent->Ext = Value(extent->Ext.GetValue() * (GetWidth(design) / GetHeight(design)), Units::kNone);
}
