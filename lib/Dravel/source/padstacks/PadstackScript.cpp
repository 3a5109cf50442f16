// The script form of shapes and padstacks, which FORMAT.md describes.

#include "Dravel/PSPadstackDefinition.h"

namespace {

constexpr AssertSource AssertShape{"lib/Dravel/source/PSGeom"}, Assert{"lib/Dravel/source/PSPadstackDefinition"};

using CLayerGeom = PSPadstackDefinition::CLayerGeom;

io::CBlock& AddCall_F(io::CBlock& target, const wchar_t* name, std::initializer_list<io::CBlock_value> arguments) {
    io::CBlock& call = target.AddFunc(name);
    for (const io::CBlock_value& argument : arguments) call.Add({}, argument);
    return call;
}

double FitCornerRadius_F(double width, double height, double radius) {
    const double room = std::min(width, height);
    return AssertShape(!(2 * radius > room), "!\"Corner radius too big\"") ? radius : room / 2;
}

void AddPolygon_F(io::CBlock& target, const geom::CFastPolygon& polygon) {
    io::CBlock& call = target.AddFunc(L"Polygon");
    for (int i = 0; i < polygon.GetPointCount(); ++i) {
        const geom::Point entry = polygon.GetPoint(i);
        if (polygon.IsControlPt(i))
            AddCall_F(call, L"arc", {entry.m_X});
        else
            AddCall_F(call, L"vertex", {entry.m_X, entry.m_Y});
    }
}

// A script has an anti-pad only as a clearance round the pad. So an anti-pad without a pad gets a pad of size 0.
PSGeom GetPadToWrite_F(const CLayerGeom& layer) {
    if (layer.mPad.HasAShape() || !layer.mAntiPad.HasAShape()) return layer.mPad;
    PSGeom pad;
    pad.SetShape(layer.mAntiPad.GetShape());
    pad.SetRotation(layer.mAntiPad.GetRotation());
    pad.SetX(layer.mAntiPad.GetX());
    pad.SetY(layer.mAntiPad.GetY());
    return pad;
}

const wchar_t* GetRole_F(const AString& layerName) {
    constexpr std::pair<const wchar_t*, const wchar_t*> k_Roles[] = {
        {L"Start", L"Top"}, {L"Stop", L"Bottom"}, {L"Default", L"Template"}};
    for (const auto& [name, role] : k_Roles)
        if (layerName.CompareNoCase(name) == 0) return role;
    return L"Signal";
}

void AddLayer_F(io::CBlock& padstack, const CLayerGeom& layer, const PSGeom& padToWrite, const AString& shapeName) {
    constexpr double k_NoClearance = 1e-10;
    const geom::Point offset = padToWrite.GetOffset();
    const double degrees = padToWrite.GetAngle().ToDouble(geom::k_Degrees);
    io::CBlock& call = AddCall_F(padstack, GetRole_F(layer.mName), {shapeName, offset.m_X, offset.m_Y, degrees});
    if (layer.mAntiPad.HasAShape()) {
        Assert(padToWrite.HasAShape(), "padToWrite.HasAShape()");
        const double clearance = padToWrite.GetRingWidth(layer.mAntiPad);
        if (!IsNearlyEqual_G(clearance, 0, k_NoClearance, k_NoClearance)) call.Add({}, clearance);
    }
    if (layer.mThermalPad.HasAShape()) layer.mThermalPad.WriteScript(/*squareAsRectangle=*/true, call);
}

}  // namespace

bool PSGeom::WriteScript(bool squareAsRectangle, io::CBlock& func) const {
    const double a = GetSize(0), b = GetSize(1), c = GetSize(2);
    switch (mShape) {
        case k_PSNoGeomShape: AddCall_F(func, L"Circle", {0.0}); break;
        case k_PSCircleGeomShape:
        case k_PSNSidedGeomShape: AddCall_F(func, L"Circle", {a}); break;
        case k_PSSquareGeomShape:
            squareAsRectangle ? AddCall_F(func, L"Rectangle", {a, a}) : AddCall_F(func, L"Square", {a});
            break;
        case k_PSRectangleGeomShape: AddCall_F(func, L"Rectangle", {a, b}); break;
        case k_PSOvalGeomShape: AddCall_F(func, L"Obround", {a, b, FitCornerRadius_F(a, b, c)}); break;
        case k_PSBulletGeomShape: AddCall_F(func, L"Bullet", {a, b, FitCornerRadius_F(a, b, c)}); break;
        case k_PSPolygonGeomShape: AddPolygon_F(func, mPolygon); break;
        case k_PSRound45GeomShape: AddCall_F(func, L"Thermal", {a, c, b, L"Rnd45"}); break;
        case k_PSRound90GeomShape: AddCall_F(func, L"Thermal", {a, c, b, L"Rnd90"}); break;
        case k_PSSquare45GeomShape: AddCall_F(func, L"Thermal", {a, c, b, L"Sq45"}); break;
        case k_PSSquare90GeomShape: AddCall_F(func, L"Thermal", {a, c, b, L"Sq90"}); break;
        default: return AssertShape(false, "false");
    }
    return true;
}

bool PSGeom::WriteScriptFunc(const AString& name, bool squareAsRectangle, io::CBlock& target) const {
    io::CBlock_func func(name);
    if (!WriteScript(squareAsRectangle, func)) return false;
    target.Add(std::move(func));
    return true;
}

bool PSPadstackDefinition::WriteScript(io::CBlock& shapes, io::CBlock& padstacks,
                                       std::set<AString>& writtenShapes) const {
    io::CBlock padstack(mName);
    if (mHole.HasAShape()) mHole.WriteScriptFunc(L"Hole", /*squareAsRectangle=*/false, padstack);
    for (const CLayerGeom& layer : mLayers) {
        const PSGeom pad = GetPadToWrite_F(layer);
        const AString shapeName = pad.GetName(/*squareAsRectangle=*/true);
        if (writtenShapes.insert(shapeName).second) pad.WriteScriptFunc(shapeName, /*squareAsRectangle=*/true, shapes);
        AddLayer_F(padstack, layer, pad, shapeName);
    }
    padstacks.Add(std::move(padstack));
    return true;
}
