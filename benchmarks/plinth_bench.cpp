// links: plinth
#include <benchmark/benchmark.h>

#include <map>
#include <vector>

#include "plinth/Block.h"
#include "plinth/Value.h"

namespace {
struct Design {  // with one variable, w = 2mm
    Design() {
        variables.Set(L"w", Value(0.002, Units::kMillimetre));
        names.Add(variables);
    }
    VariableTable variables;
    VariableNameSpace names;
};

// Assigns many plain quantities, which happens whenever geometry is copied.
void CopyValues(benchmark::State& state) {
    const std::vector<Value> from(size_t(state.range(0)), Value(0.001, Units::kMillimetre));
    std::vector<Value> to(from.size());
    for (auto _ : state) {
        for (size_t i = 0; i < from.size(); ++i) to[i] = from[i];
        benchmark::ClobberMemory();
    }
    state.SetComplexityN(state.range(0));
}
BENCHMARK(CopyValues)->RangeMultiplier(10)->Range(1000, 1000000)->Complexity()->Unit(benchmark::kMicrosecond);

// Asks for the amount of an expression with one variable.
void EvaluateExpression(benchmark::State& state) {
    Design design;
    const Value value(L"w + 0.5", Units::kMillimetre);
    for (auto _ : state) benchmark::DoNotOptimize(value.GetValue());
}
BENCHMARK(EvaluateExpression);

void SetExpressionText(benchmark::State& state) {
    Design design;
    Value value(Units::kMillimetre);
    for (auto _ : state) benchmark::DoNotOptimize(value.SetValueText(L"w + 0.5"));
}
BENCHMARK(SetExpressionText);

// A variable on which many values depend, each with an owner of its own.
void ChangeVariable(benchmark::State& state) {
    Design design;
    std::vector<IReceiver> owners(size_t(state.range(0)));
    std::vector<Value> values(owners.size(), Value(L"2 * w", Units::kMillimetre));
    for (size_t i = 0; i < owners.size(); ++i) values[i].SetOwner(&owners[i]);
    for (auto _ : state) design.variables.Set(L"w", Value(0.003, Units::kMillimetre));
    state.SetComplexityN(state.range(0));
}
BENCHMARK(ChangeVariable)->RangeMultiplier(10)->Range(100, 100000)->Complexity()->Unit(benchmark::kMicrosecond);

// A table in which many variables depend on the sum of many others.
void ReadVariables(benchmark::State& state) {
    io::CBlock block;
    AString sum = L"0";
    for (int i = 0; i < state.range(0); ++i) {
        block.Add(AString::Format(L"term%d", i), AString(L"z"));
        block.Add(AString::Format(L"a%d", i), AString(L"sum+1"));
        block.Add(AString::Format(L"v%d", i), AString(L"sum+1"));
        sum += AString::Format(L"+term%d", i);
    }
    block.Add(L"sum", sum);
    block.Add(L"z", 1);
    for (auto _ : state) VariableTable().Read(block);
    state.SetComplexityN(state.range(0));
}
BENCHMARK(ReadVariables)->RangeMultiplier(4)->Range(1024, 16384)->Complexity()->Unit(benchmark::kMillisecond);

// Puts names of nets into a map that ignores case.
void FillNameMap(benchmark::State& state) {
    std::vector<AString> names;
    for (long long i = 0; i < state.range(0); ++i) {
        const AString name = AString::Format(L"Board/DDR4_Data_%d", i * 7919 % state.range(0));
        names.push_back(i % 2 ? name : name.ToUpper());
    }
    for (auto _ : state) {
        std::map<AString, int, NoCaseLess> map;
        for (const AString& name : names) map.emplace(name, 0);
        benchmark::DoNotOptimize(map.size());
    }
    state.SetComplexityN(state.range(0));
}
BENCHMARK(FillNameMap)
    ->Arg(5000)
    ->Arg(50000)
    ->Arg(500000)
    ->Complexity(benchmark::oNLogN)
    ->Unit(benchmark::kMillisecond);
}  // namespace
