/*
 * Dielectric models are put on a material, and the expressions they write are evaluated at chosen
 * frequencies. The fixture holds the material, collects messages through the global receiver and
 * sets the global frequency variable; ExpectAt compares permittivity and total loss with what
 * theory gives. The tests cover Debye and wide-band models, the refusal of models that aren't
 * valid, and measured points that need a fitter.
 */
#include <gtest/gtest.h>

#include <complex>
#include <numbers>

#include "Number.h"
#include "plinth/Message.h"
#include "refhost/Database.h"

namespace tov {
namespace {
using Complex = std::complex<double>;
using WideBandModel = DjordjecvicSarkarModel;
constexpr double k_Epsilon0 = 8.854187817e-12, k_TwoPi = 2 * std::numbers::pi;

// The permittivity is written as real part minus j times loss, hence the sign.
double GetLossTangent(Complex permittivity) { return -permittivity.imag() / permittivity.real(); }

// The members are built in the order of their declaration: the manager needs the database, and the
// material comes from the manager.
class DielectricModelTest : public testing::Test {
protected:
    DielectricModelTest() {
        // The receiver is global and holds `this`, so the destructor has to take it away before
        // the fixture is gone.
        MessageReceiver_G = [this](const MorvaneMessage& message) { messages.push_back(message); };
    }
    ~DielectricModelTest() override {
        MessageReceiver_G = nullptr;
        // The frequency variable outlives the fixture too, and the next test should start from 0.
        SetFrequency(0);
    }
    static void SetFrequency(double hertz) { VariableNameSpace::Find(val::kIntrinsicFreq)->SetValue(Number(hertz)); }

    // Checks what a solver gets from the material's expressions. They aren't exact: their numbers have six digits, and
    // the wide-band model neglects its low corner when it fits the loss.
    void ExpectAt(double hertz, double permittivity, double lossTangent) {
        SetFrequency(hertz);
        const double real = Get(material, kPermittivity);
        // A conductivity counts as loss after division by the angular frequency and the
        // permittivity. At 1 kHz and a permittivity of 4, a conductivity of 1e-12 adds about
        // 4.5e-6 to the loss tangent.
        const double loss =
            Get(material, kLossTangent) + Get(material, kConductivity) / (k_TwoPi * hertz * k_Epsilon0 * real);
        // The tolerance is relative, so the expected values must not be 0.
        EXPECT_NEAR(real / permittivity, 1, 1e-4) << hertz;
        EXPECT_NEAR(loss / lossTangent, 1, 1e-4) << hertz;
    }
    void ExpectCurve(auto permittivityAt) {
        // Runs through ten decades, from 1 kHz to 1 THz. The bound of 2e12 lets 1e12 itself in.
        for (double hertz = 1e3; hertz < 2e12; hertz *= 10)
            ExpectAt(hertz, permittivityAt(hertz).real(), GetLossTangent(permittivityAt(hertz)));
    }
    AString GetText(int id) { return material.GetProperty(id)->components[0]->GetValueText(); }

    refhost::Database database;
    MaterialMgr materials{&database};
    Material& material = *materials.AddMaterial(L"m");
    std::vector<MorvaneMessage> messages;
};

// A known relaxation is sampled at 2 GHz, and the model has to find the whole curve from that
// sample and the static value. In the third case the static permittivity is 4.1 + 0.3 = 4.4; at 2
// GHz the product of angular frequency and tau is 2.513, which leaves 4.1 + 0.3 / 7.317, about
// 4.141.
TEST_F(DielectricModelTest, DebyeFindsTheRelaxationThatWasMeasured) {
    const struct {
        double limit, step, tau, conductivity;
        bool isLimitGiven = false;
    } cases[] = {{1, 1, 8e-8, 0},         {1, 3.4, 1e-12, 0},         {4.1, 0.3, 2e-10, 0},
                 {3.5, 0.9, 2e-11, 1e-3}, {3.5, 0.9, 2e-11, 0, true}, {3.5, 0.9, 2e-11, 1e-3, true}};
    for (const auto& c : cases) {
        const auto relaxation = [&](double hertz) {
            const double omega = k_TwoPi * hertz;
            return c.limit + c.step / Complex(1, omega * c.tau) - Complex(0, c.conductivity / (omega * k_Epsilon0));
        };
        DebyeModel model;
        // Model frequencies are in gigahertz, while the helpers take hertz.
        model.m_FreqHigh = 2;
        model.m_PermLow = c.limit + c.step;
        model.m_PermHigh = relaxation(2e9).real();
        // The model takes the loss tangent for an angle.
        model.m_LossTanHigh = std::atan(GetLossTangent(relaxation(2e9)));
        // When this is off, the limit set below is not to be used and the model must find it from
        // the sample.
        model.m_UseOpticalPerm = c.isLimitGiven;
        model.m_OpticalPerm = c.limit;
        model.m_DCConductivity = c.conductivity;
        ASSERT_TRUE(material.SetDielectricModel(model));
        ExpectCurve(relaxation);
    }
}

// The low frequency 1e-6 is 1 kHz. The losses are angles for the model, but tan(0.01) differs from
// 0.01 by about 3e-5 of its value, which is within the tolerance of ExpectAt.
TEST_F(DielectricModelTest, DebyeGivesBackTheValuesOfADataSheet) {
    DebyeModel model;
    model.m_PermLow = 4.4;
    model.m_PermHigh = 4.2;
    model.m_LossTanLow = 0.015;
    model.m_LossTanHigh = 0.01;
    model.m_FreqLow = 1e-6;
    model.m_UseDCConductivity = false;
    ASSERT_TRUE(material.SetDielectricModel(model));
    ExpectAt(1e3, 4.4, std::tan(0.015));
    ExpectAt(1e9, 4.2, 0.01);
}

TEST_F(DielectricModelTest, DebyeWritesItsExpressionsAlsoWithoutLoss) {
    DebyeModel model;
    ASSERT_TRUE(material.SetDielectricModel(model));
    // The permittivity falls from 2 at rest towards 1. At 2 MHz the term with Freq is about 1,
    // which gives 1 + 1/2 = 1.5.
    EXPECT_EQ(GetText(kPermittivity), L"1+1/(1+2.49999e-13*Freq*Freq)");
    EXPECT_EQ(GetText(kConductivity), L"0+(2.78162e-17*Freq*Freq)/(1+2.49999e-13*Freq*Freq)");
    EXPECT_EQ(Get(material, kPermeability), 1);

    model.m_UseDCConductivity = false;
    ASSERT_TRUE(material.SetDielectricModel(model));
    // Without a DC conductivity the constant term comes from the loss at the low end: permittivity
    // 2, 1 MHz and loss 0.001 give about 1.11e-7.
    EXPECT_NEAR(Get(material, kConductivity), 2 * k_Epsilon0 * k_TwoPi * 1e6 * 0.001, 1e-12);

    // Without any loss the factor of Freq becomes 0 and must not turn into a division by 0. The
    // permittivity is then 2 at each frequency.
    model.m_LossTanHigh = model.m_LossTanLow = 0;
    for (const bool useOptical : {false, true}) {
        model.m_UseOpticalPerm = useOptical;
        ASSERT_TRUE(material.SetDielectricModel(model));
        EXPECT_EQ(GetText(kPermittivity), L"1+1/(1+0*Freq*Freq)");
    }
}

TEST_F(DielectricModelTest, WideBandGoesThroughItsPoint) {
    WideBandModel model;
    material.SetSimpleProperty(kLossTangent, Number(0.02));  // this loss would count twice if it stayed
    ASSERT_TRUE(material.SetDielectricModel(model));
    // At 1 GHz the logarithm has a real part of about 5.07, so the permittivity is 3.74076 +
    // 0.25924 = 4. Its imaginary part is about -1.5645, which gives a loss of 0.08 and so a loss
    // tangent of 0.08 / 4 = 0.02.
    ExpectCurve([](double hertz) {
        return 3.74076 + 0.0511341 * std::log(Complex(1.59155e11, hertz) / Complex(7.04030e4, hertz)) -
               Complex(0, 1e-12 / (k_TwoPi * hertz * k_Epsilon0));
    });
    EXPECT_TRUE(GetText(kConductivity).Match(L"1e-12+*"));

    const struct {
        // A dcPermittivity of 0 means that the model gets none.
        double gigahertz, permittivity, lossTangent, conductivity, dcPermittivity;
    } cases[] = {
        {1, 4, 0.02, 1e-12, 0}, {10, 3.66, 0.0037, 0, 0}, {0.001, 4.7, 0.035, 0, 0}, {2, 4.4, 0.02, 1e-3, 5.2}};
    // One model serves all the cases, so each pass has to set each of these fields again.
    for (const auto& c : cases) {
        model.m_Freq = c.gigahertz;
        model.m_Perm = c.permittivity;
        model.m_LossTan = c.lossTangent;
        model.m_DCConductivity = c.conductivity;
        model.m_UseDCPerm = c.dcPermittivity != 0;
        model.m_DCPerm = c.dcPermittivity;
        ASSERT_TRUE(material.SetDielectricModel(model));
        ExpectAt(c.gigahertz * 1e9, c.permittivity, c.lossTangent);
        EXPECT_FALSE(GetText(kConductivity).Match(L"0+*"));
    }
    // The last case gave a DC permittivity, which has to appear at frequency 0.
    SetFrequency(0);
    EXPECT_NEAR(Get(material, kPermittivity), 5.2, 1e-4);
}

TEST_F(DielectricModelTest, AModelThatIsNotValidTellsWhyAndChangesNothing) {
    // Makes a model that differs from a default or given one in a single member. The type of the
    // model follows from the member pointer.
    const auto with = []<class Model>(Value Model::*member, double number, Model model = Model()) {
        model.*member = number;
        return model;
    };
    // A refused model must leave the material without properties and model, and send exactly one
    // message. An `argument` of 0 means that the message has no arguments.
    const auto expect = [&](const DielectricMatModel& model, int number, int second = 0, double argument = 0) {
        EXPECT_FALSE(material.SetDielectricModel(model)) << number;
        EXPECT_TRUE(material.m_Properties.empty() && !material.GetDielectricModel());
        // Taking the messages out leaves the list empty for the next model.
        const std::vector<MorvaneMessage> told = std::exchange(messages, {});
        ASSERT_EQ(told.size(), 1u) << number;
        EXPECT_EQ(std::pair(told[0].number, told[0].second), std::pair(number, second));
        ASSERT_EQ(told[0].args.size(), argument ? 1u : 0u) << number;
        EXPECT_NEAR(argument ? std::get<double>(told[0].args[0]) : 0, argument, 1e-5 * argument);
    };
    DebyeModel optical;
    optical.m_UseOpticalPerm = true;
    expect(with(&DebyeModel::m_FreqLow, -1), 61588);
    expect(with(&DebyeModel::m_FreqHigh, -1), 61588);
    // The low frequency then equals the high one.
    expect(with(&DebyeModel::m_FreqLow, 1), 61589);
    expect(with(&DebyeModel::m_DCConductivity, -1), 61593);
    expect(with(&DebyeModel::m_LossTanHigh, 0.6, optical), 61592);
    // The permittivity would rise from 2 to 3 with frequency.
    expect(with(&DebyeModel::m_PermHigh, 3), 61591);
    expect(with(&DebyeModel::m_OpticalPerm, 0.5), 61597);

    WideBandModel dc;
    dc.m_UseDCPerm = true;
    expect(with(&WideBandModel::m_Freq, -1), 61588);
    expect(with(&WideBandModel::m_DCConductivity, -1), 61593);
    expect(with(&WideBandModel::m_LossTan, -1), 61660, 1039);
    expect(with(&WideBandModel::m_Perm, 0.5), 61661, 1040);
    expect(with(&WideBandModel::m_DCPerm, 0.5, dc), 61661, 1040);
    // A DC permittivity of 3 lies below the 4 at the model's point.
    expect(with(&WideBandModel::m_DCPerm, 3, dc), 61662, 1041);
    // The argument is the bound that was passed. A conductivity of 4.45060e-3 alone would make up
    // the loss of 0.02 at 1 GHz and permittivity 4: 0.0556325 * 4 * 0.02.
    expect(with(&WideBandModel::m_DCConductivity, 1), 61678, 1042, 4.45060e-3);
    expect(with(&WideBandModel::m_LossTan, 0.31), 61679, 1042, 0.308589);
    expect(with(&WideBandModel::m_Perm, 1.05), 61680, 1042, 1.06930);
    expect(with(&WideBandModel::m_HighCornerFreq, 5), 61693, 1043);
}

TEST_F(DielectricModelTest, MeasuredPointsWaitForAFitter) {
    // This fitter draws a line through the first two points. From 4 at 1 GHz to 3 at 3 GHz it
    // gives 3.5 at 2 GHz. The loss refers to a variable, 0.01 * aging, which is 0.02 with aging at
    // 2.
    struct Line : ISampleFitter {
        bool Fit(const std::vector<double>& f, const std::vector<double>& p, const std::vector<double>& loss,
                 AString& permittivity, AString& lossTangent) override {
            // The slope needs two points; a model without points fails here.
            if (f.size() < 2) return false;
            permittivity = AString::Format(L"%g+%g*(Freq-%g)", p[0], (p[1] - p[0]) / (f[1] - f[0]), f[0]);
            lossTangent = AString::Format(L"%g*aging", loss[0]);
            return true;
        }
    } fitter;
    io::CBlock variables;
    variables.Add(L"aging", 2);
    // The variable has to exist before the loss expression is evaluated.
    database.GetVariableServer().ReadVariables(variables);

    MultipoleDebyeModel model;
    EXPECT_FALSE(model.UpdateMaterial(material, &fitter));
    model.m_Frequencies = {1e9, 3e9};
    model.m_Permittivities = {4, 3};
    model.m_LossTangents = {0.01, 0.01};
    // The material accepts the model without a fitter, but gets no permittivity until
    // UpdateMaterial has one.
    ASSERT_TRUE(material.SetDielectricModel(model));
    EXPECT_FALSE(material.GetProperty(kPermittivity) || model.UpdateMaterial(material, nullptr));
    ASSERT_TRUE(model.UpdateMaterial(material, &fitter));
    ExpectAt(2e9, 3.5, 0.02);
    EXPECT_EQ(material.m_AttachedData.at(CMatFreqDependentData::kId).second.GetValue(), 0.02);
    // Once the points have been fitted, an update works without a fitter.
    EXPECT_TRUE(model.UpdateMaterial(material, nullptr));
    Material& copy = *materials.AddMaterial(L"copy");
    copy.CopyFrom(material);
    EXPECT_EQ(copy.m_AttachedData.at(CMatFreqDependentData::kId).second.GetValue(), 0.02);

    ASSERT_TRUE(material.SetDielectricModel(DebyeModel()));
    // A model of another kind takes the attached data of the previous one away.
    EXPECT_TRUE(material.m_AttachedData.empty());
}

}  // namespace
}  // namespace tov
