// links: Dravel
#include <benchmark/benchmark.h>

#include "Dravel/SimulationSetupMgr.h"
#include "KeptMemory.h"
#include "SimulationSettings/sweeps/SweepText.h"
#include "SimulationSettings/vort/MatrixConvData.h"

namespace {
// The first round, which touches fresh memory, is not timed.
void Measure(benchmark::State& state, auto round) {
    // The clock starts only when the loop below begins, so this call is not counted.
    round();
    for (auto _ : state) round();
}

// Setups of all kinds in turn, each with a sweep of twenty frequencies.
SimulationSetupMgr MakeSetups(std::int64_t count) {
    SweepData sweep(L"Sweep");
    // The frequencies run from 0GHz to 19GHz.
    for (int i = 0; i < 20; ++i) sweep.Frequencies.push_back(AString::Format(L"%dGHz", i));
    SimulationSetupMgr setups;
    // The remainder runs through the kinds below kUnknown and starts again, so kUnknown itself is
    // never asked for.
    for (std::int64_t i = 0; i < count; ++i)
        setups.AddSimSetup(AString::Format(L"Setup %d", i), SimSetupType(i % int(SimSetupType::kUnknown)))
            ->GetSimSetupInfo()
            .Sweeps.AddSweep(sweep);
    return setups;
}

// Both the writing and the reading benchmark use this, so ReadSetups reads just the text that
// WriteSetups produces.
AString Pack(const SimulationSetupMgr& setups) {
    io::CBlock block(SimulationSetupMgr::k_ItemName);
    setups.Write(block);
    return block.Pack();
}

void WriteSetups(benchmark::State& state) {
    const SimulationSetupMgr setups = MakeSetups(state.range(0));
    // One round covers filling the block and turning it into text. The setups are made once,
    // outside the timing.
    Measure(state, [&] { benchmark::DoNotOptimize(Pack(setups)); });
    state.SetComplexityN(state.range(0));
}

void ReadSetups(benchmark::State& state) {
    const AString text = Pack(MakeSetups(state.range(0)));
    Measure(state, [&] {
        // Block and setups are new in each round, so nothing is left from the round before. Their
        // destruction is part of the measured time.
        io::CBlock block;
        block.Unpack(text);
        SimulationSetupMgr setups;
        benchmark::DoNotOptimize(setups.Read(block));
    });
    state.SetComplexityN(state.range(0));
}

// Every pair of ports has limits of its own.
struct FullMatrix {
    // The names must exist before SetAllEntries, which receives them along with the limits of 0.02
    // and 5 degrees.
    explicit FullMatrix(std::int64_t portCount) {
        for (std::int64_t i = 0; i < portCount; ++i) ports.push_back(AString::Format(L"Port%d", i));
        matrix.SetAllEntries(Value(0.02, Units::kNone), Value(L"5", Units::kDegree), ports);
        // This comes last, so the flag is false whatever the call above did to it.
        matrix.AllEntries = false;
    }
    // GetAllLimits takes the struct apart with a structured binding, which goes by the order of
    // declaration, so these two members must keep their order.
    std::vector<AString> ports;
    MatrixConvData matrix;
};

void ReadMatrix(benchmark::State& state) {
    const AString text = FullMatrix(state.range(0)).matrix.Pack();
    Measure(state, [&] {
        MatrixConvData matrix;
        benchmark::DoNotOptimize(matrix.Unpack(text));
    });
    // 30 ports give N = 900 and 300 ports give 90000. Linear growth then means that a pair costs
    // the same in a matrix of any size.
    state.SetComplexityN(state.range(0) * state.range(0));
}

// One iteration asks for every ordered pair, including each port with itself, so 30 ports make 900
// calls. The time reported is for all of them together.
void GetAllLimits(benchmark::State& state) {
    const auto [ports, matrix] = FullMatrix(state.range(0));
    for (auto _ : state)
        for (size_t i = 0; i < ports.size(); ++i)
            for (size_t j = 0; j < ports.size(); ++j) {
                // Reset for each pair, so no value carries over from the pair before. The sum
                // below uses both, so neither result can be optimised away.
                double magnitude = 0, phase = 0;
                matrix.GetLimits(int(i), int(j), magnitude, phase, ports[i], ports[j]);
                benchmark::DoNotOptimize(magnitude + phase);
            }
    state.SetComplexityN(state.range(0) * state.range(0));
}

void ParseSweep(benchmark::State& state) {
    // A linear sweep from 0 to N MHz in steps of 1 MHz, so the text stays short while the number
    // of frequencies grows with N.
    const AString text = AString::Format(L"LIN 0GHz %dMHz 1MHz", state.range(0));
    for (auto _ : state) {
        // A new list each time, so the cost of growing it is included.
        std::vector<double> frequencies;
        benchmark::DoNotOptimize(ParseFrequencySweep(text, frequencies));
    }
    state.SetComplexityN(state.range(0));
}
}  // namespace

BENCHMARK(WriteSetups)->Arg(100)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond)->Complexity();
BENCHMARK(ReadSetups)->Arg(100)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond)->Complexity();
// For matrices N is the number of pairs.
BENCHMARK(ReadMatrix)->Arg(30)->Arg(100)->Arg(300)->Unit(benchmark::kMillisecond)->Complexity();
BENCHMARK(GetAllLimits)->Arg(30)->Arg(100)->Arg(300)->Unit(benchmark::kMillisecond)->Complexity();
BENCHMARK(ParseSweep)->Arg(1000)->Arg(30000)->Arg(900000)->Unit(benchmark::kMillisecond)->Complexity();
