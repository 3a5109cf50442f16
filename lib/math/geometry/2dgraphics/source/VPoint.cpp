/*
 * Implements points and angles whose coordinates may be expressions rather than plain numbers.
 * Arithmetic on plain values is done at once, while for expressions a new formula text is composed
 * and handed to Value::Combine, so the result still depends on its variables. Each Value refers to
 * the object that holds it, which is why constructors and moves set the owner again. The reading
 * functions share the Read_F overloads, which change the target only after the stored values have
 * been accepted.
 */
#include "math/geometry/2dgraphics/VPoint.h"

#include "math/geometry/2dgraphics/grfuncs.h"
#include "plinth/Block.h"

namespace geom {

static constexpr AssertSource Assert{"lib/math/geometry/2dgraphics/source/VPoint"};

// VPoint

VPoint::VPoint(const Value& x, const Value& y) : mX(x), mY(y) { OwnValues(); }

VPoint::VPoint(const Point& p) : VPoint(Value(p.m_X, Units::kDefaultLength), Value(p.m_Y, Units::kDefaultLength)) {}

VPoint::VPoint(VPoint&& p) noexcept : QuantityHolder(std::move(p)), mX(std::move(p.mX)), mY(std::move(p.mY)) {
    mX.FollowOwner(this);
    mY.FollowOwner(this);
    p.OwnValues();  // a list may go on using the object that was moved from
}

void VPoint::OwnValues() {
    mX.SetOwner(this);
    mY.SetOwner(this);
}

VPoint& VPoint::operator=(const Point& p) {
    mX = p.m_X;
    mY = p.m_Y;
    return *this;
}

VPoint& VPoint::operator+=(Vector v) {
    mX += v.m_X;
    mY += v.m_Y;
    return *this;
}

// Returns whether the values were equal before. Equal values in different units are still
// assigned, so that the new unit is taken over.
static bool SetIfChanged_F(Value& value, const Value& to) {
    const bool wasEqual = value == to;
    if (!wasEqual || value.GetUnits() != to.GetUnits()) value = to;
    return wasEqual;
}

bool VPoint::SetIfChanged(const Value& x, const Value& y) {
    const bool wasEqual = SetIfChanged_F(mX, x);
    // The call stands before wasEqual so that y is updated even when x differed. True means that
    // neither value changed.
    return SetIfChanged_F(mY, y) && wasEqual;
}

AString VPoint::GetValueText(int& unit) const {
    unit = mX.GetUnits() == Units::kNone ? mY.GetUnits() : mX.GetUnits();
    return mX.GetValueText() + L" , " + mY.GetValueText();
}

void VPoint::Rotate(const Point& center, Angle angle) {
    // Works on the numeric position, so an expression would be replaced by its current number.
    // Transform is the one that keeps expressions.
    rpoint p = GetPoint();
    p.Rotate(angle, center);
    *this = p;
}

// The sum a * x + b * y + constant. Plain numbers are added up into the constant.
static Value Sum_F(double a, const Value& x, double b, const Value& y, double constant) {
    // Example: with a = 0.5, x the expression w, b = -1, y the plain number 3 and constant 2, the
    // constant becomes 2 - 3 = -1 and the text "(w) * 0.5 - 1".
    AString text;
    for (const auto& [factor, value] : {std::pair<double, const Value&>(a, x), {b, y}}) {
        if (value.IsPlainNumber()) constant += factor * value.GetValue();
        if (value.IsPlainNumber() || factor == 0) continue;
        const AString term = value.GetValueTextIncorporateOverrideUnits();
        // A leading term with factor 1 needs no brackets, as only sums and differences are
        // appended to it.
        if (text.empty() && factor == 1) {
            text = term;
            continue;
        }
        text += text.empty() ? (factor < 0 ? L"-(" : L"(") : factor < 0 ? L" - (" : L" + (";
        text += term + L")";
        if (std::abs(factor) != 1) text += AString::Format(L" * %.15g", std::abs(factor));
    }
    if (text.empty()) return Value(constant, Units::kNone);
    // Leaves out constants that are just rounding residue.
    if (std::abs(constant) >= 1e-15)
        text += AString::Format(L" %s %.15g", constant < 0 ? L"-" : L"+", std::abs(constant));
    return Value::Combine(text, Units::kNone, x, y);
}

void VPoint::Transform(const Point& center, Angle angle) {
    if (IsPlain()) return Rotate(center, angle);
    const auto [c, s] = GetCosSin_G(angle.ToDouble());
    // Without a rotation the expressions keep their text instead of gaining needless factors.
    if (c == 1) return;
    const double x = center.m_X, y = center.m_Y;
    // The constants come from multiplying out the rotation about the center. A quarter turn about
    // (1, 2) has c = 0 and s = 1, which gives x' = -y + 3 and y' = x + 1, and the center maps to
    // itself. Both sums are formed before Set, because each needs the old x and y.
    Set(Sum_F(c, mX, -s, mY, x * (1 - c) + y * s), Sum_F(s, mX, c, mY, y * (1 - c) - x * s));
}

void VPoint::SubstituteVariables(const std::function<AString(const AString&)>& rename) {
    mX.SubstituteVariables(rename);
    mY.SubstituteVariables(rename);
}

// Computes a - factor * b. Plain operands give a plain number in the unit of a. Otherwise, with a
// as w, b as h, factor 0.5 and a common unit, the text is "w - 0.5 * (h)".
Value VPoint::SubtractScaled(const Value& a, double factor, const Value& b) {
    if (factor == 0) return a;
    if (a.IsPlainNumber() && b.IsPlainNumber()) return Value(a.GetValue() - factor * b.GetValue(), a.GetUnits());

    // When both have the same unit, the text is in this unit, and so are its bare numbers. Otherwise every quantity in
    // the text has its own unit.
    const bool hasOneUnit = a.GetUnits() == b.GetUnits();
    const int unit = hasOneUnit ? a.GetUnits() : Units::GetDefaultUnits(a.GetUnitType());
    const auto getText = [&](const Value& v) {
        return hasOneUnit ? v.GetValueTextWithoutUnits() : v.GetValueTextIncorporateOverrideUnits();
    };
    const bool hasA = !a.IsPlainNumber() || a.GetValue() != 0;
    AString text = hasA ? getText(a) : AString();
    if (b.IsPlainNumber()) {
        // Values are held in SI units but a bare number in the text counts in the unit of the
        // text. With millimetres, factor 2 and b = 0.005 m, 10 is subtracted.
        const double less = Units::ConvertFromSI(factor * b.GetValue(), unit);
        if (less == 0) return a;
        text += AString::Format(L" %s %.15g", less > 0 ? L"-" : L"+", std::abs(less));
    } else {
        // When a is a plain zero it is left out of the text, so a positive b then needs no leading
        // plus.
        text += factor < 0 ? (hasA ? L" + " : L"") : factor == 1 && !hasA ? L"- " : L" - ";
        if (factor != 1) text += AString::Format(L"%.15g * ", std::abs(factor));
        text += L"(" + getText(b) + L")";
    }
    return Value::Combine(text, unit, a, b);
}

Value VPoint::ClampToNonNegative(const Value& v) {
    if (v.IsPlainNumber()) return Value(std::max(v.GetValue(), 0.0), v.GetUnits());
    // The limit becomes part of the expression, so it still holds when a variable changes later.
    return Value::Combine(L"max(0, " + v.GetValueTextIncorporateOverrideUnits() + L")", v.GetUnits(), v, v);
}

Value VPoint::GetMinusHalf(const Value& v) {
    if (v.IsPlainNumber()) return Value(-0.5 * v.GetValue(), v.GetUnits());
    return Value::Combine(L"-0.5 * (" + v.GetValueTextIncorporateOverrideUnits() + L")", v.GetUnits(), v, v);
}

void VPoint::WriteToBlock(io::CBlock& block, const AString& x, const AString& y) const {
    block.Add(x, mX);
    // For a control point the fixed marker is written in metres, whatever unit mY has.
    block.Add(y, IsControlPt() ? Value(ToStoredY_G(rpoint::k_ControlPt), Units::kMetre) : mY);
}

static io::ReadError Read_F(VPoint& point, const io::CBlock_value* x, const io::CBlock_value* y) {
    Value newX(Units::kDefaultLength), newY(Units::kDefaultLength);
    if (!x || !y || !x->Query(newX) || !y->Query(newY)) return io::kReadBad;
    // Replaces y only if the conversion changes its number, as for a stored marker. Assigning it
    // regardless would reduce an expression to its number.
    if (const double number = newY.GetValue(); FromStoredY_G(number) != number) newY = FromStoredY_G(number);
    point.Set(newX, newY);
    Assert(point.mX.IsNumeric(), "mX.GetParameterType() != val::kNotParam");
    return io::kReadOk;
}

io::ReadError VPoint::ReadFromBlock(const io::CBlock& block, std::wstring_view x, std::wstring_view y) {
    return Read_F(*this, block.FindValue(x), block.FindValue(y));
}

// Gives nothing when the position is past the end or the item there has a name, which Read_F then
// reports as kReadBad.
static const io::CBlock_value* FindUnnamed_F(const io::CBlock& func, size_t position) {
    if (position >= func.Items().size() || !func.Items()[position].GetItemName().empty()) return nullptr;
    return func.Items()[position].AsValue();
}

// Takes x and y from two unnamed items in a row.
io::ReadError VPoint::Read(const io::CBlock& func, size_t position) {
    return Read_F(*this, FindUnnamed_F(func, position), FindUnnamed_F(func, position + 1));
}

// VAngle

VAngle::VAngle(Angle angle) : m_Angle(angle.ToDouble(), Units::kDefaultAngle) { m_Angle.SetOwner(this); }

VAngle::VAngle(const VAngle& a) : QuantityHolder(a), m_Angle(a.m_Angle) { m_Angle.SetOwner(this); }

VAngle::VAngle(VAngle&& a) noexcept : QuantityHolder(std::move(a)), m_Angle(std::move(a.m_Angle)) {
    m_Angle.FollowOwner(this);
    a.m_Angle.SetOwner(&a);
}

void VAngle::WriteToBlock(io::CBlock& block, const AString& name) const {
    Assert(m_Angle.GetUnitType() == Units::kAngle, "m_Angle.GetUnitType() == Units::kAngle");
    block.Add(name, m_Angle);
}

static io::ReadError Read_F(VAngle& angle, const io::CBlock_value* stored) {
    Value read(Units::kDefaultAngle);
    // A value of another kind, such as a length, is refused and the angle stays as it was.
    if (!stored || !stored->Query(read) || read.GetUnitType() != Units::kAngle) return io::kReadBad;
    angle.m_Angle = read;
    return io::kReadOk;
}

io::ReadError VAngle::ReadFromBlock(const io::CBlock& block, std::wstring_view name) {
    return Read_F(*this, block.FindValue(name));
}

io::ReadError VAngle::ReadFromFuncPtr(const io::CBlock& func, std::wstring_view name) {
    // An empty name selects the first item of the block, which must then be unnamed itself.
    return name.empty() ? Read_F(*this, FindUnnamed_F(func, 0)) : ReadFromBlock(func, name);
}

}  // namespace geom
