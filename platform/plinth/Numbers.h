#pragma once

#include <vector>

// Equal within a share of the larger amount, or within an absolute difference.
bool IsNearlyEqual_G(double a, double b, double relative, double absolute);
bool IsNearlyEqual_G(double a, double b, double scale, double relative, double absolute);
bool IsZero_G(double x, double tolerance);

namespace core {
void GetLogScaleValues(double start, double stop, int count, double base, int unit, std::vector<double>& si);
}

namespace base {
enum Sign { k_Minus = -1, k_Zero = 0, k_Plus = 1 };
double RoundDivide_T(double value, double step);  // whole number, halves away from zero
double GetModulo_T(double value, double m);       // in [0, m), also after rounding
double GetRandomDouble_G();                       // in [0, 1), fixed seed
}  // namespace base
