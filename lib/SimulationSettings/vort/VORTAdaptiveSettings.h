#pragma once

#include "SimulationSettings/meshing/AdaptiveSettings.h"
#include "SimulationSettings/vort/MatrixConvData.h"

// The 3-D field solver can also cap the refinement, and judge convergence for each pair of ports.
struct VORTAdaptiveSettings : AdaptiveSettings {
    static constexpr auto k_ItemName = L"VORTAdaptiveSettings", k_OlderOwner = L"VORTSimulationSettings";

    bool UseMaxRefinement = false;
    unsigned MaxRefinement = 1000000;
    bool UseConvergenceMatrix = false;
    MatrixConvData ConvergenceMatrix;

    void SetUseConvergenceMatrix(bool use) { UseConvergenceMatrix = use; }
    bool operator==(const VORTAdaptiveSettings& other) const;

    AString GetItemName() const override { return k_ItemName; }
    // The fields of the base class have a block of their own within the block of this class, and in the XML text a tag
    // within its tag. The result is that of the base class.
    io::ReadError DoDataExchange(io::CBlock& block, bool read) override;
    AString GetXMLString() const override;

    static void Fields(auto& f) {
        using Own = VORTAdaptiveSettings;
        f(L"UseMaxRefinement", &Own::UseMaxRefinement);
        f(L"MaxRefinement", &Own::MaxRefinement);
        f(L"UseConvergenceMatrix", &Own::UseConvergenceMatrix, {.tag = L""});  // GetXMLString shows it as a number
        f(L"ConvergenceMatrix", &Own::ConvergenceMatrix, {.tag = L""});
    }
};
