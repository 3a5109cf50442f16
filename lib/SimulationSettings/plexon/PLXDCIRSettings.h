#pragma once

#include <map>

#include "SimulationSettings/SettingsGroup.h"

// For each source, by its name, which terminal is grounded. Older files hold the numbers as texts.
struct GroundedTerms : std::map<AString, int> {
    static constexpr auto k_Key = L"SourceTermsToGround";
    using map::map;
    io::ReadError DoDataExchange(io::CBlock& block, bool read);
    AString GetXMLString() const;
};

// The reports of the DC IR-drop analysis, and what it exchanges with the thermal solver.
struct PLXDCIRSettings : SettingsGroup<PLXDCIRSettings> {
    static constexpr auto k_ItemName = L"PLXDCIRSettings";

    AString CalyraTempFile;
    GroundedTerms SourceTermsToGround;
    bool ExportDCThermalData = false;
    bool ImportThermalData = false;
    AString FullDCReportPath;
    AString ViaReportPath;
    AString PerPinResPath;
    AString DCReportConfigFile;
    bool DCReportShowActiveDevices = false;
    bool PerPinUsePinFormat = false;
    bool UseLoopResForPerPin = false;

    static void Fields(auto& f) {
        f(L"CalyraTempFile", &S::CalyraTempFile);
        f(GroundedTerms::k_Key, &S::SourceTermsToGround);
        f(L"ExportDCThermalData", &S::ExportDCThermalData);
        f(L"ImportThermalData", &S::ImportThermalData);
        f(L"FullDCReportPath", &S::FullDCReportPath);
        f(L"ViaReportPath", &S::ViaReportPath);
        f(L"PerPinResPath", &S::PerPinResPath);
        f(L"DCReportConfigFile", &S::DCReportConfigFile);
        f(L"DCReportShowActiveDevices", &S::DCReportShowActiveDevices);
        f(L"PerPinUsePinFormat", &S::PerPinUsePinFormat);
        f(L"UseLoopResForPerPin", &S::UseLoopResForPerPin, {.tag = L"m_UseLoopResForPerPin"});
    }
};
