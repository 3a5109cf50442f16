/*
 * The settings of a simulation setup are turned into the parameters that a mesher takes.
 * SetSimSetupInfo stores the settings and has UpdateMeshingParams derive m_Meshing from them;
 * GetMeshingParams then copies m_Meshing and adds what depends on the adaptive solution or is
 * evaluated at each call. Code that changes m_Info in another way has to call UpdateMeshingParams
 * itself, or m_Meshing stays behind. ValidateSimSetup checks whether there is something to solve
 * and whether the enabled sweeps begin at DC.
 */
#include "Dravel/SimSetup.h"

#include <algorithm>

#include "SimulationSettings/fmd/FMDSimulationSettings.h"
#include "SimulationSettings/vort/VORTSimulationSettings.h"

namespace {
// The result points into `info` and must not outlive it. It is null for a setup type without
// adaptive settings, which the callers treat as not adaptive.
const AdaptiveSettings* FindAdaptiveSettings(const SimSetupInfo& info) {
    switch (info.GetSimSetupType()) {
        case SimSetupType::kVORT: return &info.GetVORTSimulationSettings().Adaptive;
        case SimSetupType::kFMD: return &info.GetFMDSimulationSettings().Adaptive;
        default: return nullptr;
    }
}

// A style without a case of its own becomes a wirebond.
Style25DVia ToStyle25DVia(ViaStyle style) {
    switch (style) {
        case ViaStyle::kViaRibbon: return Style25DVia::kRibbon;
        case ViaStyle::kViaMesh: return Style25DVia::kMesh;
        case ViaStyle::kViaField: return Style25DVia::kField;
        default: return Style25DVia::kWirebond;
    }
}

void TakeCommonSettings(CMeshingParams& params, const SimulationSettings& settings) {
    params.LambdaRefine = settings.InitialMesh.LambdaRefine;
    params.MeshSizeFactor = settings.InitialMesh.MeshSizefactor;
    params.LayerSnapTol = FloatValue(settings.AdvancedMesh.LayerSnapTol, Units::kNone);

    const DefeatureSettings& defeature = settings.Defeature;
    params.UseDefeature = defeature.UseDefeature;
    params.UseDefeatureAbsLength = defeature.UseDefeatureAbsLength;
    params.RemoveFloatingGeometry = defeature.RemoveFloatingGeometry;
    params.DefeatureRatio = defeature.DefeatureRatio;
    params.SmallVoidArea = defeature.SmallVoidArea;
    params.HealingOption = defeature.HealingOption;
    params.ModelType = defeature.ModelType;
    params.ICModeAuto = defeature.ICMode;
    // Lengths are handed over as texts together with a unit, unlike the plain copies above.
    params.DefeatureAbsLength.SetValueText(defeature.DefeatureAbsLength, Units::kMetre);
    params.ICModeLength.SetValueText(defeature.ICModeLength, Units::kNone);

    params.Style25DVia = ToStyle25DVia(settings.Via.ViaStyle);
    params.ViaNumSides = settings.Via.ViaNumSides;
    params.ViaDensity = settings.Via.ViaDensity;
    params.ViaMaterial = settings.Via.ViaMaterial;
}

// UpdateMeshingParams calls this just for setups that aren't VORT. For a VORT setup these
// parameters keep the values they had before.
void TakePlanarSettings(CMeshingParams& params, const FMDSimulationSettings& settings) {
    const FixedMeshSettings& edges = settings.FixedMesh;
    params.UseEdgeMesh = edges.UseEdgeMesh;
    params.UseEdgeMeshAbsLength = edges.UseEdgeMeshAbsLength;
    params.EdgeMeshRatio = edges.EdgeMeshRatio;
    params.EdgeMeshAbsLength.SetValueText(edges.EdgeMeshAbsLength, Units::kMil);

    const QualityRefineSettings& quality = settings.QualityRefine;
    params.QualityRefine = quality.QualityRefine;
    params.UniformityRefine = quality.UniformityRefine;
    params.MaxRatio = quality.MaxRatio;
    params.MinAngle.SetValueText(quality.MinAngle, Units::kDegree);
    params.LayerProjectThickness.SetValueText(quality.LayerProjectThickness, Units::kMetre);
}

// Looks at the first frequency alone. A first entry of "0" passes, while "1e9", an entry that
// isn't numeric and an enabled sweep without frequencies all count as lacking DC. A disabled sweep
// never does.
bool LacksDC(const SweepData& sweep) {
    constexpr double k_LeastFrequency = 1e-16;
    if (!sweep.Enabled) return false;
    if (sweep.Frequencies.empty()) return true;
    const Value first(sweep.Frequencies.front(), Units::kNone);
    // The comparison is negated as a whole so that a NaN, for which it is false, also counts as
    // lacking DC.
    return !first.IsNumeric() || !(std::abs(first.GetValue()) < k_LeastFrequency);
}
}  // namespace

void SimSetup::SetSimSetupInfo(const SimSetupInfo& info) {
    m_Info.Name = info.Name;
    m_Info = info;
    // This has to follow the assignment, since it reads m_Info.
    UpdateMeshingParams();
}

bool SimSetup::IsAdaptive() const {
    const AdaptiveSettings* adaptive = FindAdaptiveSettings(m_Info);
    return adaptive && adaptive->DoAdaptive;
}

FloatValue SimSetup::GetAdaptiveFrequency() const {
    const AdaptiveSettings* adaptive = FindAdaptiveSettings(m_Info);
    // An empty FloatValue stands for no adaptive frequency.
    if (!adaptive || adaptive->GetFrequencyList().Entries.empty()) return FloatValue();
    return FloatValue(adaptive->GetFrequencyList().Entries.front().AdaptiveFrequency, Units::kNone);
}

void SimSetup::UpdateMeshingParams() {
    // For settings that the setup doesn't have, SimSetupInfo returns shared defaults. Callers can change
    // the defaults that a non-constant info returns, so a constant one is asked here.
    const SimSetupInfo& info = m_Info;
    TakeCommonSettings(m_Meshing, info.GetSimulationSettings());
    m_Meshing.VortMesh = info.GetSimSetupType() == SimSetupType::kVORT;
    if (!m_Meshing.VortMesh) TakePlanarSettings(m_Meshing, info.GetFMDSimulationSettings());
}

CMeshingParams SimSetup::GetMeshingParams() const {
    // The changes below go into a copy, so m_Meshing keeps the edge mesh setting for the time when
    // the setup is no longer adaptive.
    CMeshingParams params = m_Meshing;
    if (IsAdaptive()) {
        params.UseEdgeMesh = false;
        params.Frequency = GetAdaptiveFrequency();
    }
    const ModellingSettings& modelling = m_Info.GetSimulationSettings().Modelling;
    // The thicknesses are stored as texts and are evaluated anew at each call.
    params.ZeroMetalLayerThickness = Value(modelling.ZeroMetalLayerThickness, Units::kNone).GetValue();
    params.ThinDielectric = Value(modelling.ThinDielectric, Units::kNone).GetValue();
    params.UseShellElements = m_Info.GetVORTSimulationSettings().Solver.UseShellElements;
    params.InfArrayDimX = params.InfArrayDimY = params.InfArrayOrigX = params.InfArrayOrigY = params.InfArraySkew = 0;
    if (params.ViaMaterial.empty()) params.ViaMaterial = L"copper";
    return params;
}

// Stops at the first complaint. The result is the same without a receiver; the reason is just not
// told.
bool SimSetup::ValidateSimSetup(const MessageReceiver& receiver) const {
    const auto complain = [&](Complaint number) {
        if (receiver) receiver({.severity = 1, .component = 3, .number = number, .second = 3058, .args = {m_Name}});
        return false;
    };
    const std::vector<SweepData>& sweeps = m_Info.Sweeps.Sweeps;
    // A disabled sweep still makes the list non-empty. Without sweeps, an adaptive setup is
    // enough.
    if (sweeps.empty() && !IsAdaptive()) return complain(k_NothingToSolve);
    if (std::ranges::any_of(sweeps, LacksDC)) return complain(k_SweepLacksDC);
    return true;
}
