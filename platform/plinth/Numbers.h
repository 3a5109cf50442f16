#pragma once

#include <vector>

// Whether two numbers are the same for all practical purposes: they differ by no more than `absolute`, or by no more
// than the share `relative` of the larger amount, or neither amount is larger than `absolute`. So with an `absolute` of
// 1 even -1 and 1 are the same. Infinities are compared exactly, and NaN equals nothing.
bool IsNearlyEqual_G(double a, double b, double relative, double absolute);

// The same, with `relative` a share of the given `scale`.
bool IsNearlyEqual_G(double a, double b, double scale, double relative, double absolute);

// Whether `x` is nearer to 0 than the tolerance, which must be positive.
bool IsZero_G(double x, double tolerance);

namespace core {
// Appends a logarithmic scale, converted from `unit` to SI: `count` points for each factor of `base`, from the start
// towards the stop, and then the stop itself. Appends nothing when start or stop is not positive, when count or base
// would give no progress, or when there would be more than a million points.
void GetLogScaleValues(double start, double stop, int count, double base, int unit, std::vector<double>& si);
}  // namespace core

namespace base {
enum Sign { k_Minus = -1, k_Zero = 0, k_Plus = 1 };

// value / step, rounded to a whole number. Halves round away from zero, so that mirrored amounts round alike.
double RoundDivide_T(double value, double step);

// The remainder in [0, m) for a positive m. Where rounding would give m itself, the result is 0.
double GetModulo_T(double value, double m);

// A random number in [0, 1). Every run of the program gets the same sequence.
double GetRandomDouble_G();
}  // namespace base
