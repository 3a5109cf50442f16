#include "plinth/Numbers.h"

#include <algorithm>
#include <cmath>
#include <random>

#include "plinth/Report.h"
#include "plinth/Units.h"

bool IsNearlyEqual_G(double a, double b, double relative, double absolute) {
    return IsNearlyEqual_G(a, b, std::max(std::abs(a), std::abs(b)), relative, absolute);
}

bool IsNearlyEqual_G(double a, double b, double scale, double relative, double absolute) {
    if (!std::isfinite(a) || !std::isfinite(b)) return a == b;
    if (std::abs(a) <= absolute && std::abs(b) <= absolute) return true;
    const double difference = std::abs(a - b);
    return difference <= absolute || (relative != 0 && difference <= scale * relative);
}

bool IsZero_G(double x, double tolerance) {
    static constexpr AssertSource Assert{"lib/plinth/math/specialfcts/numerical"};
    Assert(tolerance > 0, "tol > 0.0");
    return tolerance > std::abs(x);
}

void core::GetLogScaleValues(double start, double stop, int count, double base, int unit, std::vector<double>& si) {
    constexpr double k_MostPoints = 1e6;
    if (!(start > 0 && stop > 0 && count > 0 && base > 0 && base != 1)) return;
    // How many steps lead from the start to the stop, up or down. If a step misses the stop only by rounding, it counts
    // as ending there, so that the stop does not come twice.
    const double steps = std::abs(std::log(stop / start) / std::log(base)) * count;
    if (!(steps < k_MostPoints)) return;
    const int before = int(std::ceil(steps - 1e-9));
    const double direction = (stop < start) == (base < 1) ? 1 : -1;
    for (int i = 0; i < before; ++i)
        si.push_back(Units::ConvertToSI(start * std::pow(base, direction * i / count), unit));
    si.push_back(Units::ConvertToSI(stop, unit));
}

double base::RoundDivide_T(double value, double step) { return std::round(value / step); }

double base::GetModulo_T(double value, double m) {
    const double remainder = std::fmod(value, m);
    if (remainder >= 0) return remainder + 0.0;  // -0 becomes 0
    return remainder + m < m ? remainder + m : 0;
}

double base::GetRandomDouble_G() {
    // The standard fixes what this engine draws, but not what its distributions make of it.
    static std::mt19937_64 engine;
    return double(engine() >> 11) * 0x1p-53;
}
