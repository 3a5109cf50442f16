#pragma once

#include "SimulationSettings/SettingsGroup.h"

// The share of the processors that one region of the 3-D field solver gets.
struct CVORTRegionComputeResource : SettingsGroup<CVORTRegionComputeResource> {
    static constexpr auto k_ItemName = L"VORTRegionComputeResource";
    static constexpr Form k_Form = k_Element;

    int RegionID = -1;
    double ComputeResourcePercentage = 0;

    bool operator==(const CVORTRegionComputeResource& other) const;  // percentages may differ by 0.01
    AString GetXMLString() const override;

    static void Fields(auto& f) {
        f(L"RegionID", &S::RegionID, {.reported = false});
        f(L"ComputeResourcePercentage", &S::ComputeResourcePercentage,
          {.tag = L"", .compared = false, .reported = false});
    }
};

// The shares of all regions, for a sweep that solves the regions side by side.
struct CVORTRegionsParallelSimCfg : SettingsGroup<CVORTRegionsParallelSimCfg> {
    static constexpr auto k_ItemName = L"VORTRegionsParallelSimConfig";
    static constexpr Form k_Form = k_List;

    std::vector<CVORTRegionComputeResource> Resources;

    void AddRegionComputeResource(const CVORTRegionComputeResource& resource) { Resources.push_back(resource); }
    void GetRegionComputeResources(std::vector<std::pair<int, double>>& shares) const;  // appends id and percentage

    static void Fields(auto& f) { f(k_ItemName, &S::Resources); }
};
