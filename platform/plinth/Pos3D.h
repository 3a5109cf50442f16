#pragma once

#include "plinth/Report.h"

// A position or a displacement in space.
template <class T>
struct CPos3D_T {
    T x{}, y{}, z{};

    // The coordinate on axis 0, 1 or 2. Any other index asserts and gives a 0 that belongs to no position.
    T& operator[](int axis) {
        if (axis >= 0 && axis < 3) return axis == 0 ? x : axis == 1 ? y : z;
        Assert(false, "0");
        static thread_local T dummy;
        return dummy = T{};
    }
    T operator[](int axis) const { return CPos3D_T(*this)[axis]; }

    CPos3D_T& operator+=(const CPos3D_T& other) { return *this = *this + other; }
    CPos3D_T& operator-=(const CPos3D_T& other) { return *this = *this - other; }
    CPos3D_T& operator*=(T factor) { return *this = {x * factor, y * factor, z * factor}; }

    // Division by 0 leaves components of 0 and makes all others 1e30, whatever their sign.
    CPos3D_T& operator/=(T divisor) {
        const auto divide = [divisor](T c) { return divisor != 0 ? c / divisor : c != 0 ? T(1e30) : T{}; };
        return *this = {divide(x), divide(y), divide(z)};
    }

    // Becomes the vector product of itself and `other`.
    CPos3D_T& operator^=(const CPos3D_T& other) {
        return *this = {y * other.z - z * other.y, z * other.x - x * other.z, x * other.y - y * other.x};
    }

    CPos3D_T operator+(const CPos3D_T& other) const { return {x + other.x, y + other.y, z + other.z}; }
    CPos3D_T operator-(const CPos3D_T& other) const { return {x - other.x, y - other.y, z - other.z}; }
    CPos3D_T operator*(T factor) const { return CPos3D_T(*this) *= factor; }
    friend CPos3D_T operator*(T factor, const CPos3D_T& position) { return position * factor; }
    CPos3D_T operator/(T divisor) const { return CPos3D_T(*this) /= divisor; }
    CPos3D_T operator^(const CPos3D_T& other) const { return CPos3D_T(*this) ^= other; }

    T GetScalarProductWith(const CPos3D_T& other) const { return x * other.x + y * other.y + z * other.z; }

private:
    static constexpr AssertSource Assert{"lib/plinth/math/Pos3D"};
};

// A rotation, row by row, and the displacement that follows it.
struct CTransf3D {
    double rotation[3][3];
    double translation[3];
};
