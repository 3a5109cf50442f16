/*
 * Turns the settings of a solver into text and back, and keeps one settings object per solver
 * name. Writing and reading both go through ExchangeFields, where the flag passed to it picks the
 * direction, so the two can't drift apart in the templates here. LCSolverProps makes entries on
 * demand through Make, and copies them through the virtual Clone.
 */
#include "LayerCollection/LCSolverProp.h"

#include "plinth/Fields.h"

namespace {
template <class Prop>
AString Pack_F(const Prop& prop) {
    io::CBlock_func block(L"so");
    io::CReadError error;
    ExchangeFields(prop, block, false, error);
    return block.Pack();
}

template <class Prop>
void Unpack_F(Prop& prop, const AString& text) {
    io::CBlock block;
    io::CReadError error;  // whatever is missing keeps its value
    if (block.Unpack(text)) ExchangeFields(prop, block, true, error);
}
}  // namespace

std::unique_ptr<LCSolverProp> LCSolverProp::Make(const AString& solver) {
    if (solver.CompareNoCase(LCVORTSolverProp::k_Solver) == 0) return std::make_unique<LCVORTSolverProp>();
    if (solver.CompareNoCase(LCFMDSolverProp::k_Solver) == 0) return std::make_unique<LCFMDSolverProp>();
    return nullptr;
}

std::unique_ptr<LCSolverProp> LCVORTSolverProp::Clone() const { return std::make_unique<LCVORTSolverProp>(*this); }
void LCVORTSolverProp::Write(AString& text) const { text = Pack_F(*this); }
void LCVORTSolverProp::Read(const AString& text) { Unpack_F(*this, text); }

std::unique_ptr<LCSolverProp> LCFMDSolverProp::Clone() const { return std::make_unique<LCFMDSolverProp>(*this); }
void LCFMDSolverProp::Write(AString& text) const { text = Pack_F(*this); }
void LCFMDSolverProp::Read(const AString& text) { Unpack_F(*this, text); }

// The map owns its entries, so the copy needs clones. Null entries, which FindOrMake leaves
// behind, are not copied.
LCSolverProps::LCSolverProps(const LCSolverProps& other) {
    for (const auto& [solver, prop] : other.m_Props)
        if (prop) m_Props.emplace(solver, prop->Clone());
}

LCSolverProp* LCSolverProps::Find(const AString& solver) const {
    const auto found = m_Props.find(solver);
    return found == m_Props.end() ? nullptr : found->second.get();
}

// For a solver that Make doesn't know, a null entry stays in the map. Later calls find it, don't
// call Make again and return null, as Find then does too.
LCSolverProp* LCSolverProps::FindOrMake(const AString& solver) {
    const auto [entry, inserted] = m_Props.try_emplace(solver);
    if (inserted) entry->second = LCSolverProp::Make(solver);
    return entry->second.get();
}

void LCSolverProps::SetFromText(const AString& solver, const AString& text) {
    if (LCSolverProp* prop = FindOrMake(solver)) prop->Read(text);
}
