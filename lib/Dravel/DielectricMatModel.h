#pragma once

#include <vector>

#include "plinth/Block.h"

// Models of how a dielectric depends on the frequency. Applying a model to a material sets the material's properties to
// expressions in the frequency variable (val::kIntrinsicFreq, in hertz). Their numbers have six digits.
//
//     tov::DjordjecvicSarkarModel model;
//     model.m_Perm = 4.4;  // at 1 GHz
//     if (!material.SetDielectricModel(model)) ...  // the host has had a message
//
// The parameters of a model have no unit: frequencies count in GHz, conductivities in S/m, permittivities are relative.
// They are evaluated when the model is applied.

// Fits expressions in the frequency variable to measured points. Returns false when it can't.
class ISampleFitter {
public:
    virtual bool Fit(const std::vector<double>& frequencies, const std::vector<double>& permittivities,
                     const std::vector<double>& lossTangents, AString& permittivity, AString& lossTangent) = 0;
    virtual ~ISampleFitter() = default;
};

namespace tov {

class DebyeModel;
class DjordjecvicSarkarModel;
class Material;
class MultipoleDebyeModel;

// The base of all models. By itself it stands for "no model".
class DielectricMatModel {
public:
    static constexpr const wchar_t* k_TypeKey = L"t";  // the first item of a stored model; holds its k_TypeName

    virtual ~DielectricMatModel() = default;
    virtual DebyeModel* AsDebyeModel() { return nullptr; }
    virtual const DebyeModel* AsDebyeModel() const { return nullptr; }
    virtual MultipoleDebyeModel* AsMultipoleDebyeModel() { return nullptr; }
    virtual const MultipoleDebyeModel* AsMultipoleDebyeModel() const { return nullptr; }
    virtual DjordjecvicSarkarModel* AsDjordjecvicSarkarModel() { return nullptr; }
    virtual const DjordjecvicSarkarModel* AsDjordjecvicSarkarModel() const { return nullptr; }

    // Sets the properties that the model determines. Returns false and changes nothing when the model isn't valid.
    virtual bool ApplyToMaterial(Material&) const { return true; }
    virtual bool Validate() const { return true; }  // the host gets a message about the first broken rule
    virtual bool Write(io::CBlock&) const { return false; }
    virtual bool Read(const io::CBlock&) { return false; }  // missing parameters keep their values
    // Sets the properties that ApplyToMaterial leaves to a fitter, which may be null.
    virtual bool UpdateMaterial(Material&, ISampleFitter*) const { return true; }
};

// A single relaxation, fitted to permittivity and loss tangent at two frequencies. It sets the permittivity and
// conductivity of the material.
//
// The permittivity starts at the low value. If possible, both curves also go through the values at the high frequency.
// It is not possible if the relaxation would then have no loss, or a permittivity that ends below 1. If an optical
// permittivity is given, the permittivity falls towards it and needn't go through the value at the high frequency. The
// relaxation then lies above the high frequency. Loss tangents are used as if they were the loss angles. For small ones
// this makes hardly any difference.
class DebyeModel final : public DielectricMatModel {
public:
    static constexpr const wchar_t* k_TypeName = L"Debye";

    DebyeModel* AsDebyeModel() override { return this; }
    const DebyeModel* AsDebyeModel() const override { return this; }
    bool ApplyToMaterial(Material& material) const override;
    bool Validate() const override;
    bool Write(io::CBlock& block) const override;
    bool Read(const io::CBlock& block) override;

    Value m_FreqHigh{1.0, Units::kNone};
    Value m_FreqLow{0.001, Units::kNone};
    Value m_PermHigh{1.0, Units::kNone};
    Value m_PermLow{2.0, Units::kNone};  // taken for the static permittivity
    bool m_UseOpticalPerm = false;  // m_OpticalPerm is the limit at high frequencies; otherwise the limit is fitted
    Value m_OpticalPerm{1.0, Units::kNone};
    bool m_UseDCConductivity = true;  // otherwise the conductivity follows from the loss at the low frequency
    Value m_DCConductivity;
    Value m_LossTanHigh{0.002, Units::kNone};
    Value m_LossTanLow{0.001, Units::kNone};

    static void Fields(auto& f) {
        f(L"flo", &DebyeModel::m_FreqLow);
        f(L"fhi", &DebyeModel::m_FreqHigh);
        f(L"plo", &DebyeModel::m_PermLow);
        f(L"phi", &DebyeModel::m_PermHigh);
        f(L"ep", &DebyeModel::m_UseOpticalPerm);
        f(L"pof", &DebyeModel::m_OpticalPerm);
        f(L"udc", &DebyeModel::m_UseDCConductivity);
        f(L"dcc", &DebyeModel::m_DCConductivity);
        f(L"ltlo", &DebyeModel::m_LossTanLow);
        f(L"lthi", &DebyeModel::m_LossTanHigh);
    }
};

// The wide-band model of Djordjevic and Sarkar. Between two corner frequencies the permittivity falls with the
// logarithm of the frequency. It goes through the values given at one frequency. Only the loss is up to a fifteenth too
// low there if the low corner lies near, and up to half if a static permittivity is given that is hardly above
// `m_Perm`. The model sets the permittivity and conductivity of the material.
class DjordjecvicSarkarModel final : public DielectricMatModel {
public:
    static constexpr const wchar_t* k_TypeName = L"DjordjecvicSarkar";  // stored files spell it so

    DjordjecvicSarkarModel* AsDjordjecvicSarkarModel() override { return this; }
    const DjordjecvicSarkarModel* AsDjordjecvicSarkarModel() const override { return this; }
    bool ApplyToMaterial(Material& material) const override;
    bool Validate() const override;
    bool Write(io::CBlock& block) const override;
    bool Read(const io::CBlock& block) override;

    Value m_Freq{1.0, Units::kNone};
    Value m_Perm{4.0, Units::kNone};
    Value m_LossTan{0.02, Units::kNone};
    // If false, the static permittivity is estimated from the loss. The estimate isn't taken if it would put the low
    // corner above a tenth of `m_Freq`. This corner is then at a ten-thousandth of `m_Freq`.
    bool m_UseDCPerm = false;
    Value m_DCPerm{5.0, Units::kNone};
    Value m_DCConductivity{1e-12, Units::kNone};
    Value m_HighCornerFreq{159.15494, Units::kNone};

    static void Fields(auto& f) {
        f(L"f", &DjordjecvicSarkarModel::m_Freq);
        f(L"p", &DjordjecvicSarkarModel::m_Perm);
        f(L"lt", &DjordjecvicSarkarModel::m_LossTan);
        f(L"udcp", &DjordjecvicSarkarModel::m_UseDCPerm);
        f(L"dcp", &DjordjecvicSarkarModel::m_DCPerm);
        f(L"dcc", &DjordjecvicSarkarModel::m_DCConductivity);
        f(L"hfc", &DjordjecvicSarkarModel::m_HighCornerFreq);
    }
};

// Measured points: one entry in each of the three lists makes a point. They are attached to the material and stored
// with it. If the material has no permittivity yet, a fitter finds its permittivity and loss tangent.
class MultipoleDebyeModel final : public DielectricMatModel {
public:
    static constexpr const wchar_t* k_TypeName = L"MultipoleDebye";

    MultipoleDebyeModel* AsMultipoleDebyeModel() override { return this; }
    const MultipoleDebyeModel* AsMultipoleDebyeModel() const override { return this; }
    bool ApplyToMaterial(Material& material) const override;
    bool Write(io::CBlock& block) const override;
    bool Read(const io::CBlock&) override { return true; }
    bool UpdateMaterial(Material& material, ISampleFitter* fitter) const override;

    std::vector<double> m_Frequencies, m_Permittivities, m_LossTangents;
};

}  // namespace tov
