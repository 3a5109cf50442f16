#pragma once

#include "math/geometry/2dgraphics/rpoint.h"
#include "plinth/Value.h"

namespace geom {

// The base of classes that hold quantities. When a variable that the quantities depend on changes, the object receives
// a message and sends it on to its owner. The owner may be null, and the object doesn't delete it. A copy starts
// without an owner. An object made by a move has the same owner, and an object that is assigned to keeps its owner. So
// the items of a list keep their owners, however the list grows and moves them about.
class QuantityHolder : public IReceiver {
public:
    void ReceiveMsg(const Msg& message) override {
        // There is nothing else to do, since quantities are evaluated on each call.
        if (message.forOwner && m_Owner) m_Owner->ReceiveMsg(message);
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

// A vertex or control point, like `rpoint`, but its coordinates may be expressions. `Rotate`, `Transform` and `+=` are
// for vertices only: they spoil control points.
class VPoint : public QuantityHolder {
public:
    VPoint() : VPoint(Point()) {}
    VPoint(const Point& p);  // in the default length unit
    explicit VPoint(Vector v) : VPoint(v.ToPoint()) {}
    VPoint(const Value& x, const Value& y);
    VPoint(const VPoint& p) : VPoint(p.mX, p.mY) {}
    VPoint(VPoint&& p) noexcept;
    VPoint& operator=(const VPoint& p) = default;
    VPoint& operator=(const Point& p);  // sets plain numbers; each coordinate keeps its unit
    VPoint& operator+=(Vector v);

    const Value& GetX() const { return mX; }
    const Value& GetY() const { return mY; }
    void SetX(const Value& x) { mX = x; }
    void SetY(const Value& y) { mY = y; }
    void Set(const Value& x, const Value& y) { mX = x, mY = y; }
    bool SetIfChanged(const Value& x, const Value& y);  // true when both were equal before
    bool operator==(const VPoint& p) const { return mX == p.mX && mY == p.mY; }

    // These use the present values of expressions.
    Point GetPoint() const { return {mX.GetValue(), mY.GetValue()}; }
    Vector GetVector() const { return GetPoint().ToVector(); }
    bool IsControlPt() const { return mY.GetValue() == rpoint::k_ControlPt; }
    Unit GetHeight() const { return rpoint(GetPoint()).GetHeight(); }
    bool IsPlain() const { return mX.IsPlainNumber() && mY.IsPlainNumber(); }  // no coordinate is an expression
    AString GetValueText(int& unit) const;  // "x , y", with the unit of x, or of y when x has none

    void Rotate(const Point& center, Angle angle);  // expressions become plain numbers
    // Keeps expressions, but their texts grow with every turn. So add up several turns first.
    void Transform(const Point& center, Angle angle);
    void SubstituteVariables(const std::function<AString(const AString&)>& rename);

    // Arithmetic with quantities. The result is an expression when one of them is.
    static Value SubtractScaled(const Value& a, double factor, const Value& b);  // a - factor * b
    static Value ClampToNonNegative(const Value& v);
    static Value GetMinusHalf(const Value& v);

    // Stored as two quantities of a block or function block. They either have names or are unnamed and found by their
    // position. When one is missing or bad, reading returns k_ItemBad and leaves the point as it was.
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

    // Stored as a named quantity, or as an unnamed one at the start of a function block.
    // When the quantity is missing or isn't an angle, reading returns k_ItemBad and leaves this angle as it was.
    void WriteToBlock(io::CBlock& block, const AString& name) const;
    io::ReadError ReadFromBlock(const io::CBlock& block, std::wstring_view name);
    void WriteToFuncPtr(io::CBlock& func, const AString& name = {}) const { WriteToBlock(func, name); }
    io::ReadError ReadFromFuncPtr(const io::CBlock& func, std::wstring_view name = {});

    Value m_Angle;
};

}  // namespace geom
