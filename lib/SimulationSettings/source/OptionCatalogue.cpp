/*
 * Holds the built-in circuit options as a compile-time table and turns it, once, into the list of
 * option objects that callers get. BuildOptionCatalogue walks the rows in order, MakeOption picks
 * the option class and the right half of the default from the row's type, and Make passes the
 * row's members to that class's constructor. The type and the default of a row must agree, since
 * nothing checks them against each other. The finished list is const and shared by all callers, so
 * its order and contents stay as first built.
 */
#include "SimulationSettings/circuit/BaseOptions.h"

namespace {
using enum OptionType;

// The constructors are implicit so that a row can hold a bare literal, and there is one for each
// kind of literal the table uses. Without the one for int, a literal such as 200 would be
// ambiguous between bool and double; without the one for text, a wide literal would convert from
// pointer to bool and count as true. Each constructor sets one member and leaves the other at its
// initial value.
struct Default {  // a number or a text, as the type of the option says
    constexpr Default(bool flag) : number(flag) {}
    // An int of 32 bits fits a double exactly, so -1 for dc_convergence comes back as -1 in
    // MakeOption. A whole number may also stand in a kReal row: hb_trtol has 7 and gets 7.0.
    constexpr Default(int integer) : number(integer) {}
    constexpr Default(double real) : number(real) {}
    constexpr Default(const wchar_t* word) : text(word) {}
    // Stays 0 for a text, so a text in a numeric row would quietly become 0 or false.
    double number = 0;
    const wchar_t* text = L"";
};

// One row of the table. It is an aggregate, so the rows depend on the order of these members. The
// keyword and the description are both plain texts, and a row with the two swapped would still
// compile.
struct Entry {
    const wchar_t* name;
    // Decides in MakeOption which option class is made and whether the number or the text of the
    // default is read. tmi_flag is kKey, so its default is the text 0, not a number.
    OptionType type;
    Default value;
    // The left side of the text that GetKeywordValueString makes: ts_maxiter gives
    // tran.max_newton_iterations=10. It isn't a unique key. hb_poweroftwo_single and
    // hb_poweroftwo_multi share hb.power_of_two_expansion and differ in group and default, so tell
    // options apart by name.
    const wchar_t* keyword;
    OptionGroup group;
    const wchar_t* description;
    // Rows that end at the description get true. A row that needs false has to say so as its last
    // member, as hts_postbinary does.
    bool flag = true;
};

// Hosts show the descriptions as they stand here.
constexpr Entry k_Catalogue[] = {
    {L"dc_abstol", kReal, 1e-9, L"dc.abstol", kDCOptionGroup, L"Absolute error tolerance for current"},
    {L"dc_vntol", kReal, 5e-5, L"dc.vntol", kDCOptionGroup, L"Absolute error tolerance for current"},
    {L"dc_reltol", kReal, 0.001, L"dc.reltol", kDCOptionGroup, L"Relative error tolerance for voltage and current"},
    {L"dc_limitstep", kReal, 0.3, L"dc.limiting_step", kDCOptionGroup, L"Limiting step"},
    {L"dc_gmin", kReal, 1e-13, L"dc.alpha", kDCOptionGroup, L"Alpha"},
    {L"dc_gshunt", kReal, 1e-12, L"dc.beta", kDCOptionGroup, L"Beta"},
    {L"dc_maxiter", kInt, 200, L"dc.max_newton_iterations", kDCOptionGroup, L"Maximum iterations"},
    {L"dc_maxconiter", kInt, 500, L"dc.max_continuation_iterations", kDCOptionGroup, L"Maximum continuation iteration"},
    {L"dc_convergence", kInt, -1, L"dc.conv", kDCOptionGroup, L"Convergence"},
    {L"dc_krylovmaxiter", kInt, 1, L"dc.gmres_max_iterations", kDCOptionGroup, L"Krylov Maximum iterations"},
    {L"dc_krylovrestart", kInt, 50, L"dc.gmres_restart", kDCOptionGroup, L"Krylov restart"},
    {L"dc_contstrat", kInt, 1, L"dc.continuation_strategy", kDCOptionGroup, L"Continuation strategy"},
    {L"dc_limitingmethod", kInt, 0, L"dc.stretching", kDCOptionGroup, L"Limiting Method"},
    {L"dc_noisemodel", kKey, L"External", L"s_element.noisemodel", kDCOptionGroup, L"S element noise model"},
    {L"hb_abstol", kReal, 1e-12, L"hb.abstol", kHarmonicBalanceOptionGroup, L"Absolute error tolerance for current"},
    {L"hb_vntol", kReal, 1e-7, L"hb.vntol", kHarmonicBalanceOptionGroup, L"Absolute error tolerance for current"},
    {L"hb_reltol", kReal, 0.001, L"hb.reltol", kHarmonicBalanceOptionGroup,
     L"Relative error tolerance for voltage and current"},
    {L"hb_trtol", kReal, 7, L"hb.trtol", kTruncationOptionGroup, L"Local truncation error factor"},
    {L"hb_limitstep", kReal, 0.3, L"hb.limiting_step", kHarmonicBalanceOptionGroup, L"Limiting step"},
    {L"hb_gmin", kReal, 1e-12, L"hb.alpha", kHarmonicBalanceOptionGroup, L"Alpha"},
    {L"hb_gshunt", kReal, 0, L"hb.beta", kHarmonicBalanceOptionGroup, L"Beta"},
    {L"hb_cmin", kReal, 0, L"hb.cmin", kHarmonicBalanceOptionGroup, L"CMIN"},
    {L"hb_maxiter", kInt, 20, L"hb.max_newton_iterations", kHarmonicBalanceOptionGroup, L"Maximum iterations"},
    {L"hb_linsolvmaxiter", kInt, 100, L"hb.max_linearsolver_iterations", kHarmonicBalanceOptionGroup,
     L"Linear solver maximum iterations"},
    {L"hb_stnonln", kInt, 0, L"hb.strongly_nonlinear", kHarmonicBalanceOptionGroup, L"Strongly Nonlinear"},
    {L"hb_preconditioner", kInt, 1, L"hb.preconditioner", kHarmonicBalanceOptionGroup, L"Preconditioner"},
    {L"hb_memoverspeed", kBool, false, L"hb.memory_over_speed", kHarmonicBalanceOptionGroup,
     L"Choose memory over speed"},
    {L"hb_initguess", kKey, L"", L"hb.initial_guess", kHarmonicBalanceOptionGroup, L"Initial Guess"},
    {L"hb_fttrannumcycles", kInt, 20, L"hb.initial_guess.fewer_tones_transient.tmax", kHarmonicBalanceOptionGroup,
     L"Number of cycles"},
    {L"hb_stoptime", kInt, 0, L"hb.initial_guess.transient.tstop", kHarmonicBalanceOptionGroup, L"Stop time"},
    {L"hb_stop", kInt, 0, L"hb.initial_guess.transient.tmax", kHarmonicBalanceOptionGroup, L"Stop"},
    {L"hb_tstoptime", kReal, 0, L"hb.initial_guess.transient.tstop", kHarmonicBalanceOptionGroup, L"Stop time"},
    {L"hb_tstep", kReal, 0, L"hb.initial_guess.transient.tmax", kHarmonicBalanceOptionGroup, L"Step"},
    {L"hb_ftstoptime", kReal, 0, L"hb.initial_guess.fewer_tones_transient.tstop", kHarmonicBalanceOptionGroup,
     L"Stop time"},
    {L"hb_ftstep", kReal, 0, L"hb.initial_guess.fewer_tones_transient.tmax", kHarmonicBalanceOptionGroup, L"Step"},
    {L"hb_continuation", kKey, L"", L"hb.continuation", kHarmonicBalanceOptionGroup, L"Continuation"},
    {L"hb_maxh", kReal, 5000, L"hb.continuation.pseudo_transient.max_h", kHarmonicBalanceOptionGroup, L"Max_h"},
    {L"hb_poweroftwo_single", kBool, true, L"hb.power_of_two_expansion", kSingleToneOptionGroup,
     L"Expand frequencies to power of 2"},
    {L"hb_poweroftwo_multi", kBool, false, L"hb.power_of_two_expansion", kMultiToneOptionGroup,
     L"Expand frequencies to power of 2"},
    {L"hb_noisemodel", kKey, L"External", L"s_element.noisemodel", kHarmonicBalanceOptionGroup,
     L"S element noise model"},
    {L"ts_abstol", kReal, 1e-9, L"tran.abstol", kTransientOptionGroup, L"Absolute error tolerance for current"},
    {L"ts_vntol", kReal, 5e-5, L"tran.vntol", kTransientOptionGroup, L"Absolute error tolerance for current"},
    {L"ts_reltol", kReal, 0.001, L"tran.reltol", kTransientOptionGroup, L"Relative error tolerance for current"},
    {L"ts_trtol", kReal, 7, L"tran.trtol", kTransientOptionGroup, L"Local truncation error factor"},
    {L"ts_relref", kKey, L"alllocal", L"tran.relref", kTransientOptionGroup, L"Error reference"},
    {L"ts_gmin", kReal, 0, L"tran.alpha", kTransientOptionGroup, L"Alpha"},
    {L"ts_gshunt", kReal, 0, L"tran.beta", kTransientOptionGroup, L"Beta"},
    {L"ts_maxiter", kInt, 10, L"tran.max_newton_iterations", kTransientOptionGroup, L"Maximum iterations"},
    {L"ts_jacobper", kInt, 3, L"tran.update_jacobian_period", kTransientOptionGroup, L"Update Jacobian period"},
    {L"ts_intmethod", kKey, L"trapezoidal", L"method", kTransientOptionGroup, L"Integration method"},
    {L"ts_convolution", kBool, false, L"s_element.convolution", kTransientOptionGroup,
     L"Use Convolution for S Elements"},
    {L"ts_skipresult", kBool, false, L"tran.skipresult", kTransientOptionGroup,
     L"Skip regular transient result generation"},
    {L"eye_ui_bins_tran", kInt, 500, L"tran.ui_bins", kTransientOptionGroup, L"No of UI bins for SDF eye contour."},
    {L"eye_ampl_bins_tran", kInt, 500, L"tran.ampl_bins", kTransientOptionGroup,
     L"No of amplitude bins for sdf eye contour."},
    {L"eye_calcstateye", kBool, false, L"tran.calc_stat_eye", kTransientOptionGroup, L"Calculate Statistical Eye"},
    {L"gen_devclean", kBool, false, L"device_cleanup", kGeneralOptionGroup, L"Device Cleanup"},
    {L"gen_resmin", kReal, 1e-5, L"resmin", kGeneralOptionGroup, L"Minimum Resistance"},
    {L"gen_autoselsolver", kKey, L"No", L"auto_select_solver", kGeneralOptionGroup, L"Auto Select Solver"},
    {L"gen_timedomsmodel", kBool, false, L"time_domain_s_model", kGeneralOptionGroup, L"Time domain S Model"},
    {L"gen_orderwithvalues", kBool, false, L"order_with_values", kGeneralOptionGroup, L"Order with values"},
    {L"genk", kBool, true, L"genk", kGeneralOptionGroup, L"Generate Missing Inductor Couplings"},
    {L"osc_initial_guess", kKey, L"", L"osc.initial_guess", kOscillatorOptionGroup, L"Initial Guess"},
    {L"osc_transient_stoptime", kReal, 0, L"osc.initial_guess.transient.tstop", kHarmonicBalanceOptionGroup,
     L"Stop time"},
    {L"osc_transient_step", kReal, 0, L"osc.initial_guess.transient.tmax", kHarmonicBalanceOptionGroup, L"Step"},
    {L"osc_transient_numcyc", kInt, 20, L"osc.initial_guess.transient.tmax", kOscillatorOptionGroup, L"Num Cycles"},
    {L"osc_freq_swp_start", kValue, 1e9, L"osc.initial_guess.freq_sweep.start", kOscillatorOptionGroup,
     L"Frequency Start"},
    {L"osc_freq_swp_end", kValue, 5e9, L"osc.initial_guess.freq_sweep.stop", kOscillatorOptionGroup, L"Frequency Stop"},
    {L"osc_freq_swp_numsteps", kInt, 1000, L"osc.initial_guess.freq_sweep.num_steps", kOscillatorOptionGroup,
     L"Number of Steps"},
    {L"osc_nonlinear_method", kKey, L"", L"osc.nonlinear_method", kOscillatorOptionGroup, L"Nonlinear Method"},
    {L"osc_result_as_ig", kInt, 0, L"osc.result_as_initial_guess", kOscillatorOptionGroup,
     L"Expand frequencies to power of 2"},
    {L"eye_ui_bins", kInt, 500, L"eye.ui_bins", kEyeOptionGroup, L"No of UI bins for SDF eye contour."},
    {L"eye_ampl_bins", kInt, 500, L"eye.ampl_bins", kEyeOptionGroup, L"No of amplitude bins for sdf eye contour."},
    {L"eye_normalize_ffe_weights", kBool, false, L"eye.normalize_ffe_weights", kEyeOptionGroup,
     L"Normalize FFE weights"},
    {L"eye_num_initial_ui", kInt, 100, L"eye.num_initial_ui", kEyeOptionGroup, L"No of UI for initial transient."},
    {L"eye_resp_tmax", kReal, 1e-6, L"eye.resp_tmax", kEyeOptionGroup, L"Max time to stop transient step response."},
    {L"eye_start_time", kReal, 0, L"eye.eye_start_time", kEyeOptionGroup, L"Eye recording start time ."},
    {L"eye_vz_only_cmf", kBool, false, L"eye.vz_only_cmf", kEyeOptionGroup, L"Skip transient result generation"},
    {L"eye_sym_step_resp", kBool, false, L"eye.sym_step_resp", kEyeOptionGroup, L"Assume symmetric step responses"},
    {L"eye_auto_extend_step_resp", kBool, false, L"eye.auto_extend_step_resp", kEyeOptionGroup,
     L"Auto extend step responses"},
    {L"ami_ui_bins", kInt, 500, L"ami.ui_bins", kAMIOptionGroup, L"No of UI bins for SDF eye contour."},
    {L"ami_ampl_bins", kInt, 500, L"ami.ampl_bins", kAMIOptionGroup, L"No of amplitude bins for sdf eye contour."},
    {L"ami_resp_tmax", kReal, 1e-6, L"ami.resp_tmax", kAMIOptionGroup, L"Max time to stop transient step response."},
    {L"ami_delay", kReal, 1e-9, L"ami.delay", kAMIOptionGroup, L"Delay before computing impulse response."},
    {L"ami_eye_start_time", kReal, 0, L"ami.eye_start_time", kAMIOptionGroup, L"Eye recording start time ."},
    {L"ami_use_single_block", kBool, false, L"ami.use_single_block", kAMIOptionGroup,
     L"Pass AMI data in a single block.", false},
    {L"ami_skip_tran_result", kBool, false, L"ami.skip_tran_result", kAMIOptionGroup,
     L"Skip transient result generation."},
    {L"ami_data_block_size", kReal, 1000000, L"ami.block_size", kAMIOptionGroup, L"Length of the AMI data block.",
     false},
    {L"ami_use_clock_times", kBool, true, L"ami.use_clock_times", kAMIOptionGroup, L"Use clock times."},
    {L"hts_abstol", kReal, 1e-9, L"abstol", kBareKeywordOptionGroup, L"Absolute error tolerance for current"},
    {L"hts_vntol", kReal, 5e-5, L"vntol", kBareKeywordOptionGroup, L"Absolute error tolerance for current"},
    {L"hts_reltol", kReal, 0.001, L"reltol", kBareKeywordOptionGroup, L"Relative error tolerance for current"},
    {L"hts_trtol", kReal, 7, L"trtol", kBareKeywordOptionGroup, L"Local truncation error factor"},
    {L"hts_relref", kKey, L"alllocal", L"relref", kBareKeywordOptionGroup, L"Error reference"},
    {L"hts_gmin", kReal, 0, L"gmin", kBareKeywordOptionGroup, L"Gmin"},
    {L"hts_gshunt", kReal, 0, L"gshunt", kBareKeywordOptionGroup, L"Gshunt"},
    {L"hts_intmethod", kKey, L"trapezoidal", L"method", kBareKeywordOptionGroup, L"Integration method"},
    {L"hts_postbinary", kBool, true, L"post", kBareKeywordOptionGroup, L"Post result", false},
    {L"tmi_flag", kKey, L"0", L"tmiflag", kTMIOptionGroup, L"TMI spec version"},
    {L"tmi_path", kFile, L"", L"tmipath", kTMIOptionGroup, L"location of shared libraries"},
    {L"tmi_modmonte", kBool, false, L"modmonte", kTMIOptionGroup, L"activate statistical local variation"},
    {L"tmi_input", kFile, L"", L"tmiinput", kTMIOptionGroup, L"TMI input file"},
    {L"tmi_age", kBool, false, L"tmiage", kTMIOptionGroup, L"activate TMI aging flow"},
    {L"tmi_save", kBool, false, L"tmisave", kTMIOptionGroup, L"activate saving age data to files"},
    {L"tmi_sort", kKey, L"", L"tmisort", kTMIOptionGroup, L"TMI command string"},
    {L"TMI_Is_Enabled", kBool, false, L"", kTMIOptionGroup, L"Turn on TMI", false},
};

// Option can't be deduced, as it occurs only inside decltype, so the caller has to name it. In
// return the value converts to the exact type that the option class stores before the constructor
// sees it. m_Value has to be a member that can be named from here.
template <class Option>
std::unique_ptr<OptionValue> Make(const Entry& entry, decltype(Option::m_Value) value) {
    // The constructor wants the description before the keyword, the other way round from Entry.
    // Both have the same type, so the compiler wouldn't notice a swap. The row's type isn't passed
    // on, because the choice of Option already settles it.
    return std::make_unique<Option>(entry.name, value, entry.description, entry.keyword, entry.group, entry.flag);
}

std::unique_ptr<OptionValue> MakeOption(const Entry& entry) {
    switch (entry.type) {
        case kBool: return Make<BoolOptionValue>(entry, entry.value.number != 0);
        // The cast drops a fraction, so a default such as 2.5 in a kInt row would become 2.
        case kInt: return Make<IntOptionValue>(entry, int(entry.value.number));
        case kReal: return Make<RealOptionValue>(entry, entry.value.number);
        // The default is a bare number without a unit, as with 1e9 for osc_freq_swp_start.
        case kValue: return Make<ValueOptionValue>(entry, Value(entry.value.number, Units::kNone));
        case kFile: return Make<FileOptionValue>(entry, entry.value.text);
        // This branch makes the kKey options, and would also take a type added to OptionType
        // without a case here, with its text as the value.
        default: return Make<KeyOptionValue>(entry, entry.value.text);
    }
}
}  // namespace

// The list is built at the first call, and later calls return a reference to the same one. To get
// an option that can be changed, take a copy with Clone and change that.
const OptionList& BuildOptionCatalogue() {
    // The language makes the initialisation of a local static run once even if several threads
    // call at the same time. The lambda lets the list be filled in a loop and still be const. The
    // table it reads is constexpr, so a call from the initialiser of another static works too.
    static const OptionList catalogue = [] {
        OptionList options;
        // Keeps the order of the table, so moving a row moves its option for whoever walks the
        // list.
        for (const Entry& entry : k_Catalogue) options.push_back(MakeOption(entry));
        return options;
    }();
    return catalogue;
}
