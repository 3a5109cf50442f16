/*
 * Reads and writes Plexon settings, and does extra work for the map from source names to the
 * numbers of their grounded terms. GroundedTerms::DoDataExchange looks at the first stored item to
 * tell whether the terms are numbers or texts, and turns texts into numbers while reading.
 */
#include "SimulationSettings/plexon/PLXDCIRSimulationSettings.h"
#include "SimulationSettings/plexon/PLXEMISimulationSettings.h"
#include "Walks.h"

template class SettingsGroup<PLXAdvancedSettings>;
template class SettingsGroup<PLXDCSettings>;
template class SettingsGroup<PLXDCAdvancedSettings>;
template class SettingsGroup<PLXDCIRSettings>;
template class SettingsOf<PLXSimulationSettings>;
template class SettingsOf<PLXDCIRSimulationSettings, PLXSimulationSettings>;
template class SettingsOf<PLXEMISimulationSettings>;

io::ReadError PLXSimulationSettings::ExchangeContents(io::CBlock& block, bool read) {
    ExchangeFields(*this, block, read, m_ReadError);
    return m_ReadError;
}

void PLXSimulationSettings::AppendXMLContents(AString& text) const { AppendFields(text, *this); }

// Only the first item is tested, so it speaks for the whole map; an empty or absent one counts as
// numbers.
static bool HoldsTexts_F(const io::CBlock* terms) {
    if (!terms || terms->Items().empty()) return false;
    const io::CBlock_value* first = terms->Items().front().AsValue();
    int number = 0;
    return !first || !first->Query(number);
}

io::ReadError GroundedTerms::DoDataExchange(io::CBlock& block, bool read) {
    if (!read || !HoldsTexts_F(block.FindFunc(k_Key))) return io::ExchangeStringMap(block, read, k_Key, *this);
    std::map<AString, AString> texts;
    io::ReadError result = io::ExchangeStringMap(block, read, k_Key, texts);
    for (const auto& [source, text] : texts) {
        // The text 3 becomes the number 3. One that isn't a number is left out and turns the
        // result to kReadPartly, while the rest still loads.
        if (int term = 0; text.IsNumber(term))
            insert_or_assign(source, term);
        else
            result = io::kReadPartly;
    }
    return result;
}

AString GroundedTerms::GetXMLString() const {
    AString text;
    for (const auto& [source, term] : *this)
        text += Tagged(L"Data", Tagged(L"SourceName", source) + Tagged(L"TermToGround", std::to_wstring(term)));
    return Tagged(k_Key, text);
}
