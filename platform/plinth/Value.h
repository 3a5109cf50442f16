#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "plinth/Units.h"

struct Msg {
    int code = kValueChanged;
    bool forOwner = true;
    static constexpr int kValueChanged = 0x76616C63;
};  // 'valc'
class IReceiver {
public:
    virtual ~IReceiver() = default;
    virtual void ReceiveMsg(const Msg&) {}
};
class Variable;
namespace io {
class CBlock;
}

class Value {  // a number, or an expression over design variables
public:
    Value();                   // the number 0 without a unit
    explicit Value(int unit);  // the number 0
    Value(double) = delete;    // an amount needs its unit
    Value(double si, int unit);
    Value(const AString& text, int unit);  // SetValueText
    Value(const Value& other);             // without owner
    Value(Value&& other) noexcept;         // takes the owner along
    ~Value();
    Value& operator=(const Value& other);  // keeps this one's owner; sends nothing
    Value& operator=(double si);           // a plain number; keeps unit and owner
    Value& operator+=(double si);          // an expression gets " + N"

    double GetValue() const;  // SI, evaluated now; 0 when not numeric
    int GetUnits() const;
    Units::UnitType GetUnitType() const;
    bool IsPlainNumber() const;    // no expression
    bool IsNumeric() const;        // plain, or an expression that gives a number
    AString GetValueText() const;  // "1.6mm"; "0.0016" for code 90; an expression as set
    AString GetValueTextWithoutUnits() const;
    AString GetValueTextIncorporateOverrideUnits() const;         // means the same inside a Value of any unit
    AString GetStringValue() const;                               // the text that it denotes, without quotes
    bool SetValueText(const AString& text, int unit);             // a unit in the text wins; false: cannot be evaluated
    bool SetValueText(const AString& text);                       // with the present unit
    void SetExplicitUnits(int unit);                              // same amount, shown in this unit
    void SetOwner(IReceiver* owner);                              // not owned; may be null
    bool operator==(const Value& other) const;                    // numbers: SI amounts; expressions: text and unit
    std::vector<const Variable*> GetReferencedVariables() const;  // through other variables too
    void SubstituteVariables(const std::function<AString(const AString&)>& rename);
};
using FloatValue = Value;                           // IsEqual is ==
Value MakeValueInUnits_G(double number, int unit);  // "0.5 in unit code 35"

class Variable : public IReceiver {
public:
    Variable(AString name, const Value& value);
    const AString& GetName() const;
    const Value& GetValue() const;
    bool SetValue(const Value& value);  // tells all users; false when it leads back to itself
};
class VariableTable {  // the design variables of a cell or database
public:
    std::shared_ptr<Variable> Find(const AString& name) const;  // any case
    bool Set(const AString& name, const Value& value);          // makes or changes
    void Read(const io::CBlock& block);                         // "PropList": each named value a variable, in any order
    void Write(io::CBlock& block) const;
};
class VariableNameSpace {  // on the stack; in front of the previous one while it lives
public:
    VariableNameSpace();
    ~VariableNameSpace();
    VariableNameSpace(const VariableNameSpace&) = delete;
    void Add(const VariableTable& table);                        // refers to it, O(1)
    static std::shared_ptr<Variable> Find(const AString& name);  // newest first, intrinsic ones last
};
namespace val {
extern const AString kIntrinsicFreq;
}  // namespace val
