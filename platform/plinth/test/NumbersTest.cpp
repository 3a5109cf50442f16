/*
 * Checks numeric helpers with values at which simple formulas go wrong: infinities, NaN, negative
 * zero, halves and huge quotients. Most tests run through tables of input and expected result, and
 * the last one does vector arithmetic.
 */
#include "plinth/Numbers.h"

#include <gtest/gtest.h>

#include <cmath>

#include "plinth/Pos3D.h"

TEST(Numbers, CompareWithTolerances) {
    const struct {
        double a, b, relative, absolute;
        bool equal;
    } cases[] = {{1, 1.0000001, 1e-6, 0, true},     {1, 1.1, 0, 0.01, false},
                 {INFINITY, INFINITY, 0, 0, true},  {NAN, NAN, 1, 1, false},
                 {INFINITY, 1, 1, INFINITY, false}, {1e-12, -1e-12, 0, 1e-12, true},
                 {0, 1e-300, 1e-10, 0, false},      {-5, -5, 0, 0, true}};
    for (const auto& c : cases)
        EXPECT_EQ(IsNearlyEqual_G(c.a, c.b, c.relative, c.absolute), c.equal) << c.a << " " << c.b;
    EXPECT_TRUE(IsNearlyEqual_G(1, 2, 100, 0.01, 0));
}

TEST(Numbers, RoundAndReduce) {
    EXPECT_EQ(base::RoundDivide_T(1.3, 0.5), 3);
    // -1.25 / 0.5 is -2.5, and halves round away from zero.
    EXPECT_EQ(base::RoundDivide_T(-1.25, 0.5), -3);
    EXPECT_EQ(base::RoundDivide_T(1, 1e-12), 1e12);
    const struct {
        // The remainder is at least 0 and below m: -7 + 9 = 2. Adding 6 to -1e-20 would round to 6
        // itself, so 0 is expected.
        double value, m, remainder;
    } cases[] = {{7, 3, 1}, {-7, 3, 2}, {-6, 3, 0}, {-1e-20, 6, 0}, {0, 3, 0}};
    for (const auto& c : cases) {
        EXPECT_EQ(base::GetModulo_T(c.value, c.m), c.remainder);
        // Needed because -0.0 == 0 would pass the comparison above.
        EXPECT_FALSE(std::signbit(base::GetModulo_T(c.value, c.m)));
    }
}

TEST(Numbers, SpreadPointsOnLogarithmicScales) {
    const auto get = [](double start, double stop, int count, double base) {
        // The leading -1 shows that values are appended and nothing is overwritten.
        std::vector<double> si = {-1};
        core::GetLogScaleValues(start, stop, count, base, 3, si);
        return si;
    };
    EXPECT_EQ(get(1, 100, 1, 10), (std::vector{-1.0, 1e9, 1e10, 1e11}));
    // The stop value 5 isn't a power of 2, but still ends the list.
    EXPECT_EQ(get(1, 5, 1, 2), (std::vector{-1.0, 1e9, 2e9, 4e9, 5e9}));
    EXPECT_EQ(get(4, 1, 1, 2), (std::vector{-1.0, 4e9, 2e9, 1e9}));
    // Three decades of 32000 steps give 96001 points, plus the leading -1.
    EXPECT_EQ(get(1, 1000, 32000, 10).size(), 96002u);
    for (const auto& none :
         {get(0, 5, 1, 2), get(1, INFINITY, 1, 2), get(1, 1e300, 32000, 2), get(1, 2, 0, 2), get(1, 2, 1, 1)})
        EXPECT_EQ(none.size(), 1u);
}

TEST(Pos3D, MultipliesAndDivides) {
    using Pos = CPos3D_T<double>;
    const Pos x{1, 0, 0}, y{0, 1, 0};
    // Here '^' is the cross product. It binds less tightly than '+', so mixed expressions need
    // parentheses. Dividing by zero gives 1e30 for nonzero components, whatever their sign, and 0
    // for zero.
    const Pos z = x ^ y, divided = Pos{-2, 0, 3} / 0;
    EXPECT_TRUE(z.x == 0 && z.y == 0 && z[2] == 1);
    EXPECT_TRUE(divided.x == 1e30 && divided.y == 0 && divided.z == 1e30);
    // The sum is (1, 2, -1), so the product is 1 + 20 - 100.
    EXPECT_EQ((x + y * 2 - z).GetScalarProductWith({1, 10, 100}), -79);
}
