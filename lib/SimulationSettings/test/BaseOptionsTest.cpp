/*
 * Checks the catalogue of options with their defaults, and BaseOptions, which holds only the
 * changes to them. The tests set, look up, print and remove changes, then store them and read them
 * back. Expected texts are compared whole, so the order of options and the format of numbers are
 * part of what is tested.
 */
#include "Settings.h"

namespace {
// A forced value is kept even if it equals the default, as genk=true below. An unforced one that
// equals the default is not kept.
constexpr bool k_Forced = true, k_Unforced = false;

AString GetKeywords(const BaseOptions& options) {
    AString all, text;
    for (const auto& option : options.GetModifiedOptions()) {
        option->GetKeywordValueString(text);
        all += text + L" ";
    }
    return all.Trimmed();
}
}  // namespace

TEST(OptionCatalogue, HasEachNameOnceWithItsDefault) {
    const OptionList& catalogue = BuildOptionCatalogue();
    // ASSERT and not EXPECT: with fewer options the indices below, up to 104, would run past the
    // end.
    ASSERT_EQ(catalogue.size(), 105u);
    AString unflagged;
    for (const auto& option : catalogue) {
        // Comparing addresses also finds duplicates: a lookup returns one option, so a second one
        // of the same name would fail. The upper case shows that case doesn't matter.
        EXPECT_EQ(BaseOptions::FindCatalogueOption(option->m_Name.ToUpper()), option.get());
        if (!option->m_Flag) unflagged += option->m_Name + L" ";
    }
    EXPECT_EQ(unflagged, L"ami_use_single_block ami_data_block_size hts_postbinary TMI_Is_Enabled ");
    // This is the keyword that the option dc_abstol prints, and lookups go by name.
    EXPECT_EQ(BaseOptions::FindCatalogueOption(L"dc.abstol"), nullptr);

    // The indices pin the order of the catalogue. The last option has an empty keyword, so only
    // "=0" is left of its text.
    const struct {
        size_t index;
        const wchar_t* text;
        OptionType type;
        int group;
    } cases[] = {{0, L"dc.abstol=1e-09", OptionType::kReal, 0},
                 {8, L"dc.conv=-1", OptionType::kInt, 0},
                 {49, L"method=trapezoidal", OptionType::kKey, 2},
                 {60, L"genk=1", OptionType::kBool, 3},
                 {66, L"osc.initial_guess.freq_sweep.stop=5000000000", OptionType::kValue, 4},
                 {86, L"ami.block_size=1000000", OptionType::kReal, 9},
                 {98, L"tmipath=", OptionType::kFile, 12},
                 {104, L"=0", OptionType::kBool, 12}};
    for (const auto& c : cases) {
        AString text;
        catalogue[c.index]->GetKeywordValueString(text);
        EXPECT_EQ(text, c.text);
        EXPECT_EQ(catalogue[c.index]->m_Type, c.type) << text;
        EXPECT_EQ(catalogue[c.index]->m_Group, c.group) << text;
    }
}

TEST(BaseOptions, KeepOnlyWhatDiffersFromTheDefaults) {
    BaseOptions options;
    // These four equal the defaults, the third but for rounding. The calls succeed, yet nothing is
    // stored.
    EXPECT_TRUE(options.SetIntOption(L"dc_maxiter", 200, k_Unforced));
    EXPECT_TRUE(options.SetTextOption(L"gen_autoselsolver", L"no", k_Unforced));
    EXPECT_TRUE(options.SetRealOption(L"dc_reltol", 0.001 * (1 + 1e-15), k_Unforced));
    EXPECT_TRUE(options.SetValueOption(L"osc_freq_swp_start", Value(L"1GHz", Units::kNone), k_Unforced));
    // Being forced doesn't help against a wrong type or an unknown name. Only SetValueOption,
    // further down, adds an option of the user's own.
    EXPECT_FALSE(options.SetIntOption(L"dc_abstol", 1, k_Forced));
    EXPECT_FALSE(options.SetIntOption(L"mine", 1, k_Forced));
    EXPECT_TRUE(options.IsEmpty());

    options.SetIntOption(L"DC_MAXITER", 300, k_Unforced);
    options.SetRealOption(L"dc_reltol", 1.0 / 3, k_Unforced);
    options.SetValueOption(L"Mine", Value(1.0 / 3, Units::kNone), k_Unforced);
    options.SetBoolOption(L"genk", true, k_Forced);
    EXPECT_FALSE(options.SetTextOption(L"mine", L"x", k_Forced));
    // Taken before the changes below, so the last check also shows that a copy shares no options
    // with its source.
    const BaseOptions copy = options;
    EXPECT_EQ(copy.FindModifiedOption(L"mine")->m_Group, kUserOptionGroup);

    // Setting the default again drops the stored 300. With "Mine" removed too, only dc_reltol and
    // genk remain.
    options.SetIntOption(L"dc_maxiter", 200, k_Unforced);
    EXPECT_TRUE(options.RemoveModifiedOption(L"MINE"));
    EXPECT_FALSE(options.RemoveModifiedOption(L"mine"));
    EXPECT_EQ(options.GetXMLString(),
              L"<ModifiedOptions><Name>dc_reltol</Name><Value>0.3333333333333333</Value>"
              L"<Name>genk</Name><Value>True</Value></ModifiedOptions>");
    EXPECT_EQ(GetKeywords(copy),
              L"dc.max_newton_iterations=300 dc.reltol=0.3333333333333333 Mine=0.333333333333333 genk=1");
}

TEST(BaseOptions, AnswerTheChangeOrElseTheDefault) {
    const auto options = Read<BaseOptions>(LR"(ModifiedOptions{genk=false dc_maxiter="many" tmi_path="/lib"})");
    bool flag = true;
    int number = -1;
    double real = 0;
    Value value;
    EXPECT_TRUE(options.GetBoolOption(L"genk", flag) && !flag);
    EXPECT_TRUE(options.GetDefaultBoolOption(L"genk", flag) && flag);
    // A change that can't be read as a number fails. It neither falls back to the default of 200
    // nor touches `number`, which is still -1 two lines on.
    EXPECT_FALSE(options.GetIntOption(L"dc_maxiter", number, /*asBool=*/false));
    EXPECT_FALSE(options.GetIntOption(L"hb_memoverspeed", number, /*asBool=*/false));
    EXPECT_EQ(number, -1);
    // A switch can be read as a number only on request; off gives 0.
    EXPECT_TRUE(options.GetIntOption(L"hb_memoverspeed", number, /*asBool=*/true) && number == 0);
    EXPECT_TRUE(options.GetRealOption(L"hb_trtol", real) && real == 7);
    EXPECT_TRUE(options.GetValueOption(L"osc_freq_swp_start", value) && value.GetValue() == 1e9);
    EXPECT_EQ(*options.GetTextOptionPtr(L"tmi_path"), L"/lib");
    EXPECT_EQ(options.GetTextOptionPtr(L"none"), nullptr);
}

TEST(BaseOptions, LoseNothingThatIsStored) {
    auto options = Read<BaseOptions>(L"ModifiedOptions{dc_vntol=1 genk=false}");
    // Reading adds to what is there: dc_vntol stays, and genk changes in its old place. Entries
    // without a name and value, 5 and f(), are skipped. Unlike an unforced setter, reading keeps
    // dc_maxiter=200 although that is the default, and 2.5 for hb_maxiter survives as quoted text.
    ReadInto(
        options,
        LR"(ModifiedOptions{DC_MAXITER=200 5 f() GENK=true "my option"=7 hb_maxiter=2.5 osc_freq_swp_end="2GHz"})");
    const AString stored = Write(options);
    EXPECT_EQ(
        stored,
        LR"(ModifiedOptions{dc_vntol=1 genk=true dc_maxiter=200 "my option"="7" hb_maxiter="2.5" osc_freq_swp_end="2GHz"})");
    // An expression with a unit has to survive writing and reading as well.
    options.SetValueOption(L"osc_freq_swp_start", Value(L"2 * 3", Units::kGigahertz), k_Forced);
    EXPECT_TRUE(Read<BaseOptions>(Write(options)) == options);
}
