/*
 * Solder balls are compared, ordered, frozen and exchanged field by field here. Compare goes from
 * shape and placement to the amounts and ends with the material, while equality is left to
 * HasSameAmounts_F.
 */
#include "Dravel/SolderBallProperty.h"

#include <bit>
#include <cstdint>

#include "../SameAmounts.h"

// Plain numbers come before expressions, and expressions are ordered by their text without regard
// to case: 10 comes before "5*x", which comes before "6*x".
static int Compare_F(const Value& a, const Value& b) {
    if (a == b) return 0;
    if (a.IsPlainNumber() != b.IsPlainNumber()) return a.IsPlainNumber() ? -1 : 1;
    if (!a.IsPlainNumber()) return a.GetValueText().CompareNoCase(b.GetValueText());
    // The order of their bits has a place for NaNs, too. It runs backwards for negative amounts.
    const auto x = std::bit_cast<std::int64_t>(a.GetValue()), y = std::bit_cast<std::int64_t>(b.GetValue());
    return (x < 0 && y < 0 ? y < x : x < y) ? -1 : 1;
}

bool SolderBallProperty::operator==(const SolderBallProperty& other) const { return HasSameAmounts_F(*this, other); }

int SolderBallProperty::Compare(const SolderBallProperty& other) const {
    if (m_Shape != other.m_Shape) return m_Shape < other.m_Shape ? -1 : 1;
    if (m_Placement != other.m_Placement) return m_Placement < other.m_Placement ? -1 : 1;
    if (const int order = Compare_F(m_Size, other.m_Size)) return order;
    // The mid size counts for spheroids alone, so two cylinders that differ just in it give 0
    // here.
    if (m_Shape == k_SpheroidSolderBall)
        if (const int order = Compare_F(m_MidSize, other.m_MidSize)) return order;
    if (const int order = Compare_F(m_Height, other.m_Height)) return order;
    return m_Material.CompareNoCase(other.m_Material);
}

void SolderBallProperty::SetOwner(IReceiver* owner) { SetOwnerOfFields(*this, owner); }

void SolderBallProperty::FreezeValues() {
    for (Value* value : {&m_Size, &m_MidSize, &m_Height}) *value = value->GetValue();
}

io::ReadError SolderBallProperty::DoDataExchange(io::CBlock& func, bool read) {
    // Errors in single fields are dropped; the caller gets kReadOk regardless.
    io::CReadError ignored;
    ExchangeFields(*this, func, read, ignored);
    return io::kReadOk;
}
