#pragma once

#include "SimulationSettings/SettingsGroup.h"

// How the mesh is shown, whether its triangles are replaced, and how near layers must be to snap together.
struct AdvancedMeshSettings : SettingsGroup<AdvancedMeshSettings> {
    static constexpr auto k_ItemName = L"AdvancedMeshSettings";

    AString MeshDisplayAttributes;
    bool Replace3DTriangles = true;
    AString LayerSnapTol = L"1e-5";

    bool operator==(const AdvancedMeshSettings& other) const;  // compares LayerSnapTol as a quantity, not as a text

    static void Fields(auto& f) {
        f(L"MeshDisplayAttributes", &S::MeshDisplayAttributes);
        f(L"Replace3DTriangles", &S::Replace3DTriangles);
        f(L"LayerSnapTol", &S::LayerSnapTol, {.compared = false});
    }
};
