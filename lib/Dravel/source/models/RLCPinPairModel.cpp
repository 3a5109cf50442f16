/*
 * Stores R, L and C values for pairs of pins, regardless of the order and case of the pin names.
 * PinPairRLCModelImpl owns the map, and all access by pin names goes through MakePinPair_F, so
 * that a pair has one key only. RLCPinPairModel forwards its calls to that data and copes with
 * having none. Files hold one block per pair, with the RLC values in a block inside it.
 */
#include "Dravel/RLCPinPairModel.h"

#include "../SameAmounts.h"

namespace tov {

static PinPair MakePinPair_F(const AString& pin1, const AString& pin2) {
    // Puts the smaller name first: ("B2", "a1") and ("a1", "B2") both become ("a1", "B2").
    return pin1.CompareNoCase(pin2) <= 0 ? PinPair(pin1, pin2) : PinPair(pin2, pin1);
}

// Must ignore case just as MakePinPair_F does, or the same pair could get two entries in the map.
static int Compare_F(const PinPair& a, const PinPair& b) {
    const int order = a.first.CompareNoCase(b.first);
    return order ? order : a.second.CompareNoCase(b.second);
}

bool PinPairLess::operator()(const PinPair& a, const PinPair& b) const { return Compare_F(a, b) < 0; }

// Unlike in other records, quantities are stored here as texts.
static void WriteRLC_F(const RLC& rlc, io::CBlock& func) {
    auto write = [&]<class T>(const wchar_t* key, T RLC::*member) {
        // Members of other types than Value are added as they are.
        if constexpr (std::same_as<T, Value>)
            func.Add(key, (rlc.*member).GetSIText());
        else
            func.Add(key, rlc.*member);
    };
    RLC::Fields(write);
}

static void ReadRLC_F(RLC& rlc, io::CBlock& func) {
    io::CReadError ignored;
    ExchangeFields(rlc, func, /*read=*/true, ignored);
    for (Value RLC::*member : {&RLC::m_R, &RLC::m_L, &RLC::m_C}) {
        Value& value = rlc.*member;
        // Plain numbers and values that already have units are complete and stay untouched.
        const bool isText = !value.IsPlainNumber() && value.GetUnits() == Units::kNone;
        if (isText) value = ToQuantity(value.GetValueText());  // the text may name a unit
    }
}

bool RLC::operator==(const RLC& other) const { return HasSameAmounts_F(*this, other); }

bool PinPairRLCModelImpl::SetPinPairRLC(const AString& pin1, const AString& pin2, const RLC& rlc) {
    // Replaces the values of an existing pair. Its key keeps the spelling of the first call,
    // because assigning through the map doesn't change keys.
    m_PinPairRLCs[MakePinPair_F(pin1, pin2)] = rlc;
    return true;
}

bool PinPairRLCModelImpl::GetPinPairRLC(const AString& pin1, const AString& pin2, RLC& rlc) const {
    const auto entry = m_PinPairRLCs.find(MakePinPair_F(pin1, pin2));
    if (entry == m_PinPairRLCs.end()) return false;
    rlc = entry->second;
    return true;
}

bool PinPairRLCModelImpl::RemovePinPairRLC(const AString& pin1, const AString& pin2) {
    return m_PinPairRLCs.erase(MakePinPair_F(pin1, pin2)) != 0;
}

bool PinPairRLCModelImpl::ClearPinPairRLCs() {
    m_PinPairRLCs.clear();
    return true;
}

bool PinPairRLCModelImpl::IsEqual(const IPinPairRLCModelImpl* other) const {
    const auto isSame = [](const auto& a, const auto& b) {
        return Compare_F(a.first, b.first) == 0 && a.second == b.second;
    };
    // Both maps are sorted by the same rule, so equal contents stand at equal positions. Names are
    // compared without case here too, and maps of different length are unequal.
    return other && std::ranges::equal(m_PinPairRLCs, other->GetPinPairRLCMap(), isSame);
}

bool PinPairRLCModelImpl::IsEqual(const ModelImpl* other) const {
    return ModelImpl::IsEqual(other) && IsEqual(other->GetPinPairRLCModelImpl());
}

bool PinPairRLCModelImpl::Write(io::CBlock& func) const {
    ModelImpl::Write(func);
    for (const auto& [pins, rlc] : m_PinPairRLCs) {
        io::CBlock& pair = func.AddFunc(L"ppr");
        pair.Add(L"p1", pins.first);
        pair.Add(L"p2", pins.second);
        WriteRLC_F(rlc, pair.AddFunc(L"rlc"));
    }
    return true;
}

bool PinPairRLCModelImpl::Read(io::CBlock& func) {
    ModelImpl::Read(func);
    m_PinPairRLCs.clear();
    for (io::CBlock_item& item : func.Items()) {
        io::CBlock* pair = item.AsFunc();
        // Items that aren't blocks, such as the value of NetRef, are no pairs.
        if (!pair) continue;
        AString pin1, pin2;
        io::QueryNamedValue_G(*pair, L"p1", pin1);
        io::QueryNamedValue_G(*pair, L"p2", pin2);
        RLC rlc;
        // A pair without this block is still added, with default values.
        if (io::CBlock* stored = pair->FindFunc(L"rlc")) ReadRLC_F(rlc, *stored);
        // Going through the setter puts the pins in order even if the file has them reversed. If a
        // pair is stored twice, the last one wins.
        SetPinPairRLC(pin1, pin2, rlc);
    }
    return true;
}

void PinPairRLCModelImpl::SetOwner(IReceiver* owner) {
    for (auto& [pins, rlc] : m_PinPairRLCs) SetOwnerOfFields(rlc, owner);
}

// `auto` lets this serve const and other models alike. Callers must expect null, as a model may
// have no data.
static auto* GetPairs_F(auto& model) { return model.GetImpl() ? model.GetImpl()->GetPinPairRLCModelImpl() : nullptr; }

bool RLCPinPairModel::SetPinPairRLC(const AString& pin1, const AString& pin2, const RLC& rlc) {
    return GetPairs_F(*this) && GetPairs_F(*this)->SetPinPairRLC(pin1, pin2, rlc);
}

bool RLCPinPairModel::GetPinPairRLC(const AString& pin1, const AString& pin2, RLC& rlc) const {
    return GetPairs_F(*this) && GetPairs_F(*this)->GetPinPairRLC(pin1, pin2, rlc);
}

bool RLCPinPairModel::RemovePinPairRLC(const AString& pin1, const AString& pin2) {
    return GetPairs_F(*this) && GetPairs_F(*this)->RemovePinPairRLC(pin1, pin2);
}

bool RLCPinPairModel::ClearPinPairRLCs() { return GetPairs_F(*this) && GetPairs_F(*this)->ClearPinPairRLCs(); }

// Whatever a caller has put into the map is removed before the next caller gets it.
static PinPairRLCMap& GetEmptyMap_F() {
    // The getters return references, so a model without pairs needs a map that outlives the call.
    // All such models share this one.
    static PinPairRLCMap map;
    if (!map.empty()) map.clear();
    return map;
}

// Without pair data, entries added to the result reach no model; SetPinPairRLC returns false in
// that case.
PinPairRLCMap& RLCPinPairModel::GetPinPairRLCMap() {
    return GetPairs_F(*this) ? GetPairs_F(*this)->GetPinPairRLCMap() : GetEmptyMap_F();
}

const PinPairRLCMap& RLCPinPairModel::GetPinPairRLCMap() const {
    return GetPairs_F(*this) ? GetPairs_F(*this)->GetPinPairRLCMap() : GetEmptyMap_F();
}

}  // namespace tov
