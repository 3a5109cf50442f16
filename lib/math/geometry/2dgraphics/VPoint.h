#pragma once

#include "math/geometry/2dgraphics/rpoint.h"
#include "plinth/Value.h"

namespace geom {

// What holds quantities of its own and hears when a variable changes on which they depend. It tells its owner, which is
// not owned and may be null. A copy starts without an owner; one made by a move has the same owner; an assignment keeps
// the one that was there. So the items of a list keep theirs, however the list grows and moves them about.
class QuantityHolder : public IReceiver {
public:
    void ReceiveMsg(const Msg& message) override {
        if (message.forOwner && m_Owner) m_Owner->ReceiveMsg(message);  // quantities are evaluated when they are asked
    }
    void SetOwner(IReceiver* owner) { m_Owner = owner; }
    IReceiver* GetOwner() const { return m_Owner; }

protected:
    QuantityHolder() = default;
    QuantityHolder(const QuantityHolder&) : IReceiver() {}
    QuantityHolder(QuantityHolder&& other) noexcept : m_Owner(other.m_Owner) {}
    QuantityHolder& operator=(const QuantityHolder&) { return *this; }

private:
    IReceiver* m_Owner = nullptr;
};

// A vertex or control point, as `rpoint`, whose coordinates may be expressions.
class VPoint : public QuantityHolder {
public:
    VPoint() : VPoint(Point()) {}
    VPoint(const Point& p);  // in the default length unit
    explicit VPoint(Vector v) : VPoint(v.ToPoint()) {}
    VPoint(const Value& x, const Value& y);
    VPoint(const VPoint& p) : VPoint(p.mX, p.mY) {}
    VPoint(VPoint&& p) noexcept;
    VPoint& operator=(const VPoint& p) = default;
    VPoint& operator=(const Point& p);  // plain numbers; each is shown in the present unit
    VPoint& operator+=(Vector v);

    const Value& GetX() const { return mX; }
    const Value& GetY() const { return mY; }
    void SetX(const Value& x) { mX = x; }
    void SetY(const Value& y) { mY = y; }
    void Set(const Value& x, const Value& y) { mX = x, mY = y; }
    bool SetIfChanged(const Value& x, const Value& y);  // true when both were equal before
    bool operator==(const VPoint& p) const { return mX == p.mX && mY == p.mY; }

    // In present numbers.
    Point GetPoint() const { return {mX.GetValue(), mY.GetValue()}; }
    Vector GetVector() const { return GetPoint().ToVector(); }
    bool IsControlPt() const { return mY.GetValue() == rpoint::k_ControlPt; }
    Unit GetHeight() const { return rpoint(GetPoint()).GetHeight(); }
    bool IsPlain() const { return mX.IsPlainNumber() && mY.IsPlainNumber(); }  // no coordinate is an expression
    AString GetValueText(int& unit) const;  // "x , y", with the unit of x, or of y when x has none

    void Rotate(const Point& center, Angle angle);  // leaves plain numbers
    // Keeps expressions, whose texts grow: several turns are better added up first.
    void Transform(const Point& center, Angle angle);
    void SubstituteVariables(const std::function<AString(const AString&)>& rename);

    // Arithmetic of quantities, which leaves an expression where one takes part.
    static Value SubtractScaled(const Value& a, double factor, const Value& b);  // a - factor * b
    static Value ClampToNonNegative(const Value& v);
    static Value GetMinusHalf(const Value& v);

    // Two quantities of a block or function block, by name, or unnamed from a position on. Reading answers k_ItemRead,
    // or k_ItemBad and leaves the point as it was.
    void WriteToBlock(io::CBlock& block, const AString& x = L"x", const AString& y = L"y") const;
    io::ReadError ReadFromBlock(const io::CBlock& block, std::wstring_view x = L"x", std::wstring_view y = L"y");
    void WriteToFuncPtr(io::CBlock& func) const { WriteToBlock(func); }
    io::ReadError ReadFromFuncPtr(const io::CBlock& func) { return ReadFromBlock(func); }
    void Write(io::CBlock& func) const { WriteToBlock(func, {}, {}); }
    io::ReadError Read(const io::CBlock& func, size_t position = 0);

    Value mX, mY;

private:
    void OwnValues();
};

class VAngle : public QuantityHolder {  // an angle that may be an expression
public:
    explicit VAngle(Angle angle = Angle());
    VAngle(const VAngle& a);
    VAngle(VAngle&& a) noexcept;
    VAngle& operator=(const VAngle& a) = default;

    Angle GetAngle() const { return Angle(m_Angle.GetValue()); }
    void SubstituteVariables(const std::function<AString(const AString&)>& rename) {
        m_Angle.SubstituteVariables(rename);
    }

    // A quantity, by name, or the first unnamed one of a function block. Reading answers k_ItemRead, or
    // k_ItemBad when there is none or it is no angle, and then leaves this one as it was.
    void WriteToBlock(io::CBlock& block, const AString& name) const;
    io::ReadError ReadFromBlock(const io::CBlock& block, std::wstring_view name);
    void WriteToFuncPtr(io::CBlock& func, const AString& name = {}) const { WriteToBlock(func, name); }
    io::ReadError ReadFromFuncPtr(const io::CBlock& func, std::wstring_view name = {});

    Value m_Angle;
};

}  // namespace geom
