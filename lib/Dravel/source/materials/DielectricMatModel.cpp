/*
 * Turns the parameters of dielectric models into material properties that depend on frequency. The
 * Debye and the Djordjevic-Sarkar model first validate their numbers, then fit the constants that
 * are not given, and finally set permittivity and conductivity as texts in the frequency. Measured
 * points take two steps instead: ApplyToMaterial attaches the samples, and UpdateMaterial later
 * lets a fitter supply the expressions. The first two models are stored through a pair of
 * templates that walk their field lists.
 */
#include "Dravel/DielectricMatModel.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Dravel/MaterialMgr.h"
#include "plinth/Message.h"
#include "tovkern/IDatabase.h"

namespace tov {
namespace {
using enum CMatProperty::EnumPropertyID;
using std::numbers::pi;

constexpr double k_Epsilon0 = 8.854187817e-12;  // F/m

// Converts GHz to rad/s: 1 GHz gives about 6.283e9. The formulas given to the material use Hz
// instead, so their coefficients carry the factors of 2 pi.
double GetOmega_F(const Value& gigahertz) { return 2 * pi * gigahertz.GetValue() * 1e9; }

// --- What can be wrong with a model: the numbers are those of the host's messages

struct Problem {
    int number, second = 0;
};
constexpr Problem k_NegativeFrequency{61588}, k_FrequenciesOutOfOrder{61589}, k_PermittivityRises{61591},
    k_NoRelaxationTime{61592}, k_NegativeConductivity{61593}, k_OpticalPermBelowOne{61597};
constexpr Problem k_NegativeLoss{61660, 1039}, k_PermBelowOne{61661, 1040}, k_PermAboveDCPerm{61662, 1041},
    k_ConductivityTooHigh{61678, 1042}, k_LossTooHigh{61679, 1042}, k_PermTooLow{61680, 1042},
    k_CornerTooLow{61693, 1043};

// Conditions and bounds are all computed before RunChecks_F starts, even those that divide by a
// value which an earlier check rejects. The order of a list therefore matters: the earlier check
// must come first to be the one reported. A comparison with NaN is false and so doesn't fail.
struct Check {
    bool fails;
    Problem problem;
    std::optional<double> bound = {};  // the limit that was exceeded; the message shows it
};

// Whether all checks pass. The host gets a message about the first one that doesn't.
bool RunChecks_F(std::initializer_list<Check> checks) {
    const auto failed = std::ranges::find_if(checks, &Check::fails);
    if (failed == checks.end()) return true;
    MorvaneMessage message{.number = failed->problem.number, .second = failed->problem.second};
    if (failed->bound) message.args.emplace_back(*failed->bound);
    // Without a receiver the message is lost, but the result is still false.
    if (MessageReceiver_G) MessageReceiver_G(message);
    return false;
}

// --- What models have in common

// The conductivity holds all the loss. Both texts contain no variable but the frequency. So they are parsed without the
// design variables, one of which might have the same name.
void SetExpressions_F(Material& material, const AString& permittivity, const AString& conductivity) {
    // Samples of an earlier model with measured points would otherwise stay attached beside the
    // new expressions.
    material.m_AttachedData.erase(CMatFreqDependentData::kId);
    material.SetModelProperty(kPermittivity, Value(permittivity, Units::kNone));
    material.SetModelProperty(kConductivity, Value(conductivity, Units::kNone));
    material.SetModelProperty(kLossTangent, Value());
    material.SetModelProperty(kFurtherLoss, Value());
    material.SetModelProperty(kPermeability, Value(1.0, Units::kNone));
}

// Parameters are stored as their texts.
void WriteParameter_F(io::CBlock& block, const wchar_t* key, bool flag) { block.Add(key, flag); }
void WriteParameter_F(io::CBlock& block, const wchar_t* key, const Value& value) {
    block.Add(key, value.GetValueText());
}

void ReadParameter_F(const io::CBlock& block, const wchar_t* key, bool& flag) {
    io::QueryNamedValue_G(block, key, flag);
}
void ReadParameter_F(const io::CBlock& block, const wchar_t* key, Value& value) {
    // Only a text that was read without error replaces the value, so a missing parameter keeps
    // what the model had before.
    if (AString text; io::QueryNamedValue_G(block, key, text) == io::kReadOk) value.SetValueText(text, Units::kNone);
}

template <class Model>
bool WriteModel_F(const Model& model, io::CBlock& block) {
    block.Add(Model::k_TypeKey, Model::k_TypeName);
    // The type of the member picks the overload, a flag or a quantity. A field of another type
    // needs its own pair of WriteParameter_F and ReadParameter_F.
    auto write = [&](const wchar_t* key, auto member) { WriteParameter_F(block, key, model.*member); };
    Model::Fields(write);
    return true;
}

template <class Model>
bool ReadModel_F(Model& model, const io::CBlock& block) {
    auto read = [&](const wchar_t* key, auto member) { ReadParameter_F(block, key, model.*member); };
    Model::Fields(read);
    return true;
}
}  // namespace

// --- Debye

namespace {
// permittivity = limit + (static permittivity - limit) / (1 + (omega tau)^2)
struct Relaxation {
    double limit;
    double dcConductivity;
    double k;  // omega tau + 1 / (omega tau), at the high frequency
    double tau;
};

// Finds the curve through the values given at both frequencies. The permittivity at the low
// frequency is taken as the static one. Validate needs `k` from here before the checks have
// passed, so the input may still be out of range.
Relaxation FitRelaxation_F(const DebyeModel& model) {
    const double omegaHigh = GetOmega_F(model.m_FreqHigh), omegaLow = GetOmega_F(model.m_FreqLow);
    const double permHigh = model.m_PermHigh.GetValue(), permLow = model.m_PermLow.GetValue();
    Relaxation fit{};
    fit.limit = model.m_UseOpticalPerm ? model.m_OpticalPerm.GetValue() : 1;
    fit.dcConductivity = model.m_UseDCConductivity
                             ? model.m_DCConductivity.GetValue()
                             : permLow * k_Epsilon0 * omegaLow * std::tan(model.m_LossTanLow.GetValue());
    const double rise =
        permHigh * k_Epsilon0 * omegaHigh * std::tan(model.m_LossTanHigh.GetValue()) - fit.dcConductivity;
    // Follows from dividing the loss formula by its amplitude. For a real tau, omega tau + 1 /
    // (omega tau) can't lie between -2 and 2, which Validate checks. If `rise` is 0, this is
    // infinite or NaN, and that check doesn't fail.
    fit.k = omegaHigh * k_Epsilon0 * (permLow - fit.limit) / rise;

    if (rise == 0) return fit;  // without loss there is no relaxation, so tau is 0
    if (model.m_UseOpticalPerm) {
        // The smaller root of x^2 - k x + 1 = 0 with x = omega tau. For k = 2.5 the root term is
        // 1.5 and x = 0.5, and indeed 0.5 + 1 / 0.5 = 2.5.
        fit.tau = (fit.k - std::sqrt(fit.k * fit.k - 4)) / (2 * omegaHigh);
    } else if (const double fall = permLow - permHigh; fall > 0) {
        // Whatever the limit is, the permittivity falls by tau / epsilon0 times the amount by which the conductivity
        // rises.
        fit.tau = fall * k_Epsilon0 / std::abs(rise);
        const double omegaTau = omegaHigh * fit.tau;
        // Solves for the limit that gives the high-frequency value. With 4.4 falling to 4.0 and
        // omega tau = 0.5, the limit is 4.0 - 0.4 / 0.25 = 2.4, and 2.4 + 2.0 / 1.25 is 4.0 again.
        // Where the result would be below 1, the limit is held at 1 and the curve no longer meets
        // that value exactly.
        fit.limit = std::max(1.0, permHigh - fall / (omegaTau * omegaTau));
    }
    // If the permittivity doesn't fall, tau is still 0 here. Both properties are then constant:
    // the low-frequency permittivity and the DC conductivity.
    return fit;
}
}  // namespace

bool DebyeModel::Validate() const {
    const double low = m_FreqLow.GetValue(), high = m_FreqHigh.GetValue();
    return RunChecks_F({{low < 0 || high < 0, k_NegativeFrequency},
                        {low >= high, k_FrequenciesOutOfOrder},
                        {m_DCConductivity.GetValue() < 0, k_NegativeConductivity},
                        {m_UseOpticalPerm && std::abs(FitRelaxation_F(*this).k) < 2, k_NoRelaxationTime},
                        {m_PermHigh.GetValue() > m_PermLow.GetValue(), k_PermittivityRises},
                        {m_OpticalPerm.GetValue() < 1, k_OpticalPermBelowOne}});
}

bool DebyeModel::ApplyToMaterial(Material& material) const {
    if (!Validate()) return false;
    const Relaxation fit = FitRelaxation_F(*this);
    const double step = m_PermLow.GetValue() - fit.limit;
    // With omega = 2 pi f, (omega tau)^2 becomes t f^2, and the loss term step epsilon0 omega^2
    // tau becomes loss f^2. Both share the denominator 1 + t f^2.
    const double t = fit.tau * (4 * pi * pi) * fit.tau, loss = step * fit.tau * k_Epsilon0 * 4 * pi * pi;
    const AString& f = val::kIntrinsicFreq;
    SetExpressions_F(material, AString::Format(L"%g+%g/(1+%g*%s*%s)", fit.limit, step, t, f, f),
                     AString::Format(L"%g+(%g*%s*%s)/(1+%g*%s*%s)", fit.dcConductivity, loss, f, f, t, f, f));
    return true;
}

bool DebyeModel::Write(io::CBlock& block) const { return WriteModel_F(*this, block); }
bool DebyeModel::Read(const io::CBlock& block) { return ReadModel_F(*this, block); }

// --- Djordjevic and Sarkar

namespace {
constexpr double k_LeastCornerRatio = 10;  // between a corner frequency and the frequency of the given values
constexpr double k_FarCornerRatio = 1e4;

double GetHighCorner_F(const DjordjecvicSarkarModel& model) {
    // Validate rejects a corner that is too low only in its last check. This bound keeps the ratio
    // at 10 or more while the limits for the checks before it are computed.
    return std::max(GetOmega_F(model.m_HighCornerFreq), k_LeastCornerRatio * GetOmega_F(model.m_Freq));
}
}  // namespace

bool DjordjecvicSarkarModel::Validate() const {
    const double perm = m_Perm.GetValue(), lossTan = m_LossTan.GetValue(), dcConductivity = m_DCConductivity.GetValue();
    const double omega = GetOmega_F(m_Freq), x = GetHighCorner_F(*this) / omega;
    const double conductivity = lossTan * (perm * omega * k_Epsilon0);
    // At high frequencies the permittivity falls. It would fall below 0 if the loss tangent were above `mostLoss`, and
    // below 1 if the given permittivity were below `leastPerm`.
    const double mostLoss = 2 * std::atan(x) / std::log(x * x + 1);
    const double leastPerm = (mostLoss - dcConductivity / (omega * k_Epsilon0)) / (mostLoss - lossTan);
    // The DC conductivity must be strictly less than the total at the given frequency, because
    // ApplyToMaterial divides by the slope, which would otherwise be 0 or negative. This also
    // rejects a frequency of 0, where the total is 0.
    return RunChecks_F({{m_Freq.GetValue() < 0, k_NegativeFrequency},
                        {dcConductivity < 0, k_NegativeConductivity},
                        {lossTan < 0, k_NegativeLoss},
                        {perm < 1 || (m_UseDCPerm && m_DCPerm.GetValue() < 1), k_PermBelowOne},
                        {m_UseDCPerm && perm > m_DCPerm.GetValue(), k_PermAboveDCPerm},
                        {dcConductivity >= conductivity, k_ConductivityTooHigh, conductivity},
                        {lossTan >= mostLoss, k_LossTooHigh, mostLoss},
                        {leastPerm >= perm, k_PermTooLow, leastPerm},
                        {k_LeastCornerRatio * m_Freq.GetValue() > m_HighCornerFreq.GetValue(), k_CornerTooLow}});
}

bool DjordjecvicSarkarModel::ApplyToMaterial(Material& material) const {
    if (!Validate()) return false;
    const double perm = m_Perm.GetValue(), lossTan = m_LossTan.GetValue(), dcConductivity = m_DCConductivity.GetValue();
    const double omega = GetOmega_F(m_Freq), omega2 = GetHighCorner_F(*this);
    // Takes atan(omega / omega1) as pi / 2, since the low corner isn't known yet.
    const double slope =
        (lossTan * perm - dcConductivity / (omega * k_Epsilon0)) / (pi / 2 - std::atan(omega / omega2));
    const double limit = perm - slope * std::log(std::sqrt(omega * omega + omega2 * omega2) / omega);
    const double dcPerm = m_UseDCPerm ? m_DCPerm.GetValue() : limit * (1 + 10 * lossTan);
    // Between the corners the permittivity drops by slope * ln(omega2 / omega1), so the drop from
    // the DC value to the limit fixes omega1. It is held at 2 pi or more, which is 1 Hz.
    double omega1 = std::max(2 * pi, omega2 / std::exp(std::abs(limit - dcPerm) / slope));
    // The slope neglects the low corner. An estimate may put this corner too near to the given values, or above them.
    if (!m_UseDCPerm && omega1 * k_LeastCornerRatio > omega) omega1 = omega / k_FarCornerRatio;
    const double f1 = omega1 / (2 * pi), f2 = omega2 / (2 * pi);

    const AString& f = val::kIntrinsicFreq;
    AString conductivity =
        AString::Format(L"%g*%s*(atan(%s/%g)-atan(%s/%g))", slope * (2 * pi * k_Epsilon0), f, f, f1, f, f2);
    // Leaves the term out of the text when there is no DC conductivity.
    if (dcConductivity >= std::numeric_limits<double>::min())
        conductivity = AString::Format(L"%g+%s", dcConductivity, conductivity);
    // The logarithm takes squared frequencies, hence half the slope.
    SetExpressions_F(
        material, AString::Format(L"%g+%g*ln((%g+%s*%s)/(%g+%s*%s))", limit, slope * 0.5, f2 * f2, f, f, f1 * f1, f, f),
        conductivity);
    return true;
}

bool DjordjecvicSarkarModel::Write(io::CBlock& block) const { return WriteModel_F(*this, block); }
bool DjordjecvicSarkarModel::Read(const io::CBlock& block) { return ReadModel_F(*this, block); }

// --- Measured points

namespace {
void AttachSamples_F(Material& material, const MultipoleDebyeModel& model, const Value& permittivity,
                     const Value& lossTangent) {
    material.m_AttachedData[CMatFreqDependentData::kId] = {model.m_Frequencies, model.m_Permittivities,
                                                           model.m_LossTangents, permittivity, lossTangent};
}
}  // namespace

bool MultipoleDebyeModel::ApplyToMaterial(Material& material) const {
    // No expressions yet: permittivity and loss tangent are left to UpdateMaterial.
    AttachSamples_F(material, *this, Value(), Value());
    material.SetModelProperty(kConductivity, Value(Units::kSiemensPerMetre));
    material.SetModelProperty(kFurtherLoss, Value());
    material.SetModelProperty(kPermeability, Value(1.0, Units::kNone));
    return true;
}

bool MultipoleDebyeModel::UpdateMaterial(Material& material, ISampleFitter* fitter) const {
    // A permittivity that is already there counts as the finished fit, so the fitter isn't asked
    // again.
    if (material.GetProperty(kPermittivity)) return true;
    if (!fitter) return false;
    // Must live until the end of the function, so that design variables have a meaning while the
    // fitter runs and its texts are parsed. The material must have a manager here, but the manager
    // may lack a database.
    VariableNameSpace names;
    if (tovkern::IDatabase* database = material.GetManager()->GetDatabase())
        database->GetVariableServer().AddToNameSpace(names);
    AString permittivityText, lossTangentText;
    // The material hasn't been touched yet, so a failed fit leaves it as it was and can be tried
    // again.
    if (!fitter->Fit(m_Frequencies, m_Permittivities, m_LossTangents, permittivityText, lossTangentText)) return false;
    const Value permittivity(permittivityText, Units::kNone), lossTangent(lossTangentText, Units::kNone);
    AttachSamples_F(material, *this, permittivity, lossTangent);
    material.SetModelProperty(kPermittivity, permittivity);
    material.SetModelProperty(kLossTangent, lossTangent);
    return true;
}

// Stores the type alone; the samples don't go into this block.
bool MultipoleDebyeModel::Write(io::CBlock& block) const {
    block.Add(k_TypeKey, k_TypeName);
    return true;
}

}  // namespace tov
