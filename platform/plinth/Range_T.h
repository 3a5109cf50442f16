#pragma once

#include "plinth/Report.h"

template <class T>
class Range_T {  // closed interval
public:
    Range_T();  // [1, 0], empty
    Range_T(T min, T max);
    bool IsEmpty() const;
    bool IsSingle() const;
    T GetMin() const;
    T GetMax() const;
    T GetLength() const;
    T GetCenter() const;
    Range_T GetExpanded(T amount) const;         // ends sorted
    int GetRelativePosition(T value) const;      // -1 below, 1 above, else 0
    Range_T GetGap(const Range_T& other) const;  // empty when they overlap
    Range_T operator&(const Range_T&) const;     // common part
    Range_T operator|(const Range_T&) const;     // hull
    bool operator==(const Range_T&) const;
    bool operator<(const Range_T&) const;  // empty ones last
    T MapValue(T value, const Range_T& target) const;
    T MapLength(T length, const Range_T& target) const;
};
