#pragma once

#include <algorithm>

#include "plinth/Report.h"

// A closed interval. It is empty when its minimum lies above its maximum; one that holds a single value is not empty.
// Functions that have no answer for an empty range assert that it isn't empty, and go on with the stored numbers.
template <class T>
class Range_T {
public:
    constexpr Range_T() = default;  // empty: [1, 0]
    constexpr Range_T(T min, T max) : m_Min(min), m_Max(max) {}

    constexpr bool IsEmpty() const { return m_Min > m_Max; }
    constexpr bool IsSingle() const { return m_Min == m_Max; }

    constexpr T GetMin() const {
        Assert(!IsEmpty(), "!IsEmpty()");
        return m_Min;
    }
    constexpr T GetMax() const {
        Assert(!IsEmpty(), "!IsEmpty()");
        return m_Max;
    }
    constexpr T GetLength() const {
        Assert(!IsEmpty(), "!IsEmpty()");
        return m_Max - m_Min;
    }
    constexpr T GetCenter() const {
        Assert(!IsEmpty(), "!IsEmpty()");
        return IsSingle() ? m_Min : static_cast<T>((m_Min + m_Max) * 0.5);
    }

    // This range with both ends moved outwards by `amount`, or inwards when that is negative. Ends that would pass each
    // other are swapped, so the result is never empty.
    constexpr Range_T GetExpanded(T amount) const {
        Assert(!IsEmpty(), "!IsEmpty()");
        const T low = m_Min - amount, high = m_Max + amount;
        return low <= high ? Range_T(low, high) : Range_T(high, low);
    }

    // -1 when the value lies below the range, 1 when it lies above, else 0.
    constexpr int GetRelativePosition(T value) const {
        Assert(!IsEmpty(), "!IsEmpty()");
        return value < m_Min ? -1 : value > m_Max ? 1 : 0;
    }

    // What lies between two ranges that are apart or touch; empty when they overlap.
    constexpr Range_T GetGap(const Range_T& other) const {
        Assert(!IsEmpty() && !other.IsEmpty(), "!IsEmpty() && !v.IsEmpty()");
        return {std::min(m_Max, other.m_Max), std::max(m_Min, other.m_Min)};
    }

    // The common part, which may be a single value.
    constexpr Range_T operator&(const Range_T& other) const {
        if (IsEmpty() || other.IsEmpty()) return {};
        const Range_T common(std::max(m_Min, other.m_Min), std::min(m_Max, other.m_Max));
        return common.IsEmpty() ? Range_T() : common;
    }

    // The smallest range that holds both.
    constexpr Range_T operator|(const Range_T& other) const {
        if (IsEmpty()) return other;
        if (other.IsEmpty()) return *this;
        return {std::min(m_Min, other.m_Min), std::max(m_Max, other.m_Max)};
    }

    // All empty ranges are equal.
    constexpr bool operator==(const Range_T& other) const {
        if (IsEmpty() || other.IsEmpty()) return IsEmpty() && other.IsEmpty();
        return m_Min == other.m_Min && m_Max == other.m_Max;
    }

    // By minimum, then by maximum; empty ranges come last.
    constexpr bool operator<(const Range_T& other) const {
        if (IsEmpty() || other.IsEmpty()) return !IsEmpty() && other.IsEmpty();
        return m_Min < other.m_Min || (m_Min == other.m_Min && m_Max < other.m_Max);
    }

    // Stretches this range to become `target`, and returns where `value` then lies. A target of one value gives that
    // value.
    constexpr T MapValue(T value, const Range_T& target) const {
        Assert(!IsEmpty() && !IsSingle(), "!IsEmpty() && !IsSingle()");
        Assert(!target.IsEmpty(), "!IsEmpty()");
        if (target.IsSingle()) return target.m_Min;
        return target.m_Min + (value - m_Min) / (m_Max - m_Min) * target.GetLength();
    }

    // The length that `length` gets when this range is stretched to become `target`.
    constexpr T MapLength(T length, const Range_T& target) const { return target.GetLength() / GetLength() * length; }

private:
    static constexpr AssertSource Assert{"lib/plinth/plinthutil/Range_T"};

    T m_Min = 1, m_Max = 0;
};
