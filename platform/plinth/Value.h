#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "plinth/Units.h"

// Tells a receiver that something it depends on has changed.
struct Msg {
    int code = kValueChanged;
    bool forOwner = true;                             // the receiver passes it on to its own owner
    static constexpr int kValueChanged = 0x76616C63;  // 'valc'
};
class IReceiver {
public:
    virtual ~IReceiver() = default;
    virtual void ReceiveMsg(const Msg&) {}
};
class Variable;
namespace io {
class CBlock;
}
namespace val {
class Expression;
// The variable "Freq", in hertz, which every expression knows. It is 0 until it is set:
//     VariableNameSpace::Find(val::kIntrinsicFreq)->SetValue(Value(hertz, Units::kGigahertz));
// Don't set it in a table: a design variable of that name, in any case, hides it, also from this call.
extern const AString kIntrinsicFreq;
}  // namespace val

// A quantity: a plain number, or an expression over design variables, which is evaluated whenever its amount is needed.
//
// The number is always the SI amount: metres, radians, hertz. The unit says how the quantity is shown, and what a
// number without a unit means in its text. An expression is computed in this unit, too. Quantities and variables of the
// same type are converted into it, all others into SI, and the result is taken to be in this unit. So with h = 2mm the
// text "h + 5" means 7 mm in a value of millimetres.
//
// A variable without a unit has the type that its expression gives: "2*h" is a length like h, and "w/h" a number. Sums,
// min, max, abs and signs keep the type, and so does a factor or divisor that is a number. Areas and other powers of
// one type are followed, also through variables: "w*h/l" and "sqrt(w*w + h*h)" are lengths. Whatever ends up with no
// single type, such as "h + 5" or "h*h", is the mere number of its SI units.
//
// Expressions have + - * /, signs, parentheses, abs acos asin atan cos exp ln log10 max min sin sqrt tan (angles in
// radians), numbers with or without a unit, and names. "(...)mm" works in millimetres inside, "(...)SI" in SI. Instead
// of a number, a value can hold a "quoted text", a list of texts such as ["FR4", "PTFE"], or an element of such a list,
// as in $materials[0]. Names are bound to variables when the text is set. A text that means nothing is kept and counts
// as 0.
//
// A value can have an owner. The owner is told when a variable changes on which the value depends. A move takes the
// owner along, while an assignment leaves every owner where it is. So std::swap, std::sort and vector::insert leave
// some values without an owner: set it again after these.
class Value {
public:
    Value() = default;                          // the number 0 without a unit
    explicit Value(int unit) : m_Unit(unit) {}  // the number 0
    Value(double) = delete;                     // an amount needs its unit
    Value(double si, int unit) : m_Number(si), m_Unit(unit) {}
    Value(const AString& text, int unit) { SetValueText(text, unit); }
    Value(const Value& other) : m_Number(other.m_Number), m_Unit(other.m_Unit), m_Expression(other.m_Expression) {}
    Value(Value&& other) noexcept;  // takes the owner, too; `other` becomes 0 and has no owner
    ~Value() {
        if (m_Expression) SetOwner(nullptr);
    }

    // An assignment keeps this value's owner and tells nobody.
    Value& operator=(const Value& other);
    Value& operator=(double si);   // a plain number, shown in the present unit
    Value& operator+=(double si);  // an expression gets " + N"

    double GetValue() const { return m_Expression ? Evaluate().value_or(0) : m_Number; }  // 0 when not numeric
    int GetUnits() const { return m_Unit; }
    Units::UnitType GetUnitType() const { return Units::ConvertToUnitType(m_Unit); }
    bool IsPlainNumber() const { return !m_Expression; }
    bool IsNumeric() const { return !m_Expression || Evaluate(); }  // plain, or an expression that gives a number

    // The quantity as it is shown: "1.6mm", or "0.0016" without a unit; an expression as it was set. Setting this text
    // gives back the same number to the last bit. Only with mils, inches and degrees the last bit may differ.
    AString GetValueText() const;
    AString GetValueTextWithoutUnits() const;
    AString GetValueTextIncorporateOverrideUnits() const;  // a text that means the same in a value of any unit
    AString GetSIText() const;  // a text that means the same in a value without a unit, where numbers are SI
    // The text that the value stands for, without quotes. If there is no such text, the same as GetValueText().
    AString GetStringValue() const;

    // Takes a number or an expression; an empty text is 0. A unit after a number wins over `unit`. False when the text
    // means nothing.
    bool SetValueText(const AString& text, int unit);
    bool SetValueText(const AString& text) { return SetValueText(text, m_Unit); }

    // An expression whose text was put together from those of `a` and `b`. Its names stand for the variables that these
    // two use, even if no name space knows them any more. If they use different variables of the same name, the name
    // stands for that of `a`, also where it came from `b`.
    static Value Combine(const AString& text, int unit, const Value& a, const Value& b);

    void SetExplicitUnits(int unit);  // the amount stays
    void SetOwner(IReceiver* owner);  // not owned; told of changes until it is replaced; may be null
    IReceiver* GetOwner() const { return m_Owner; }
    // To be called when the owner has moved to another address, together with all the values that it owns. Unlike
    // SetOwner, this allocates nothing.
    void FollowOwner(IReceiver* moved) noexcept;

    // Compares plain numbers by amount, whatever their units, and expressions by text and unit.
    bool operator==(const Value& other) const;

    std::vector<const Variable*> GetReferencedVariables() const;  // also through other variables; each of them once
    void SubstituteVariables(const std::function<AString(const AString&)>& rename);

private:
    friend class Variable;
    friend class MeaninglessTexts;
    friend class val::Expression;

    std::optional<double> Evaluate() const;
    void SetExpression(std::shared_ptr<const val::Expression> expression);
    // Adds the user to all variables of the expression, or to none when memory runs out. Both arguments may be null.
    static void AddUser(const val::Expression* expression, IReceiver* user);
    static void RemoveUser(const val::Expression* expression, IReceiver* user);

    double m_Number = 0;
    int m_Unit = Units::kNone;
    std::shared_ptr<const val::Expression> m_Expression;  // null for a plain number
    IReceiver* m_Owner = nullptr;
};
using FloatValue = Value;

Value MakeValueInUnits_G(double number, int unit);  // here the number counts in `unit`, not in SI

// A named quantity on which expressions depend. It may itself depend on others, but never on itself.
class Variable : public IReceiver {
public:
    Variable(AString name, const Value& value);
    Variable(const Variable&) = delete;
    Variable& operator=(const Variable&) = delete;

    const AString& GetName() const { return m_Name; }
    const Value& GetValue() const { return m_Value; }

    // Sets the value and tells the owners of all values that depend on this variable, each owner once. Returns false
    // and changes nothing when `value` depends on this variable, or when variables would form a chain of more than a
    // hundred.
    bool SetValue(const Value& value);

private:
    friend class Value;
    friend class VariableTable;
    friend class val::Expression;
    struct Users;
    struct Change;
    struct Dimension {  // a type and its power: an area is a length with the power 2
        Units::UnitType type;
        float power;  // 1 for mere numbers, too
        bool operator==(const Dimension&) const = default;
    };

    bool Assign(const Value& value);  // like SetValue, but only `Announce` tells the owners
    static void Announce(std::span<Variable* const> changed);
    void AddUser(IReceiver* user) const;
    void RemoveUser(IReceiver* user) const;
    void MoveUser(IReceiver* from, IReceiver* to) const noexcept;  // `to` takes over all uses of `from`
    std::optional<double> GetNumber() const;
    Dimension GetDimension() const;
    std::optional<Units::UnitType> GetType() const;  // nullopt if the expression gives no single type, like an area
    void CollectChange(Change& change);
    static int GetLevelAbove(const Value& value);
    bool Raise(int level, std::vector<std::pair<Variable*, int>>& raised);

    AString m_Name;
    std::shared_ptr<Users> m_Users;  // shared, since a user may delete the variable while all are told
    int m_Level = 0;                 // higher than the levels of all variables on which this one depends
    mutable bool m_IsEvaluated = false;
    mutable std::optional<double> m_Number;  // once evaluated: the SI amount, if there is one
    mutable Dimension m_Dimension{};         // once evaluated
    Value m_Value;
};

// The design variables of a cell or a database. Names are compared without regard to case. Expressions depend on the
// variables themselves, so a table can't be copied. To go back to earlier values, keep what `Write` gives and read it.
class VariableTable {
public:
    VariableTable() = default;
    VariableTable(VariableTable&&) = default;  // so there are no copies
    VariableTable& operator=(VariableTable&&) = default;

    std::shared_ptr<Variable> Find(const AString& name) const;  // or null
    // Makes or changes a variable. Returns false when Variable::SetValue would. A new variable is then made all the
    // same, but only keeps the text and counts as 0.
    bool Set(const AString& name, const Value& value);

    // Each named value of the block is a variable. They may depend on each other in any order. A variable that would
    // depend on itself keeps its earlier value. If it is new, the name that leads back to it stands for a variable
    // outside this table. If there is none, the new variable counts as 0.
    void Read(const io::CBlock& block);
    void Write(io::CBlock& block) const;

private:
    std::map<AString, std::shared_ptr<Variable>, NoCaseLess> m_Variables;
};

// Where names in expressions are looked up. Create one on the stack while you set texts: it is asked before those that
// were created earlier. The expressions stay valid after it is gone.
class VariableNameSpace {
public:
    VariableNameSpace();
    ~VariableNameSpace();
    VariableNameSpace(const VariableNameSpace&) = delete;
    VariableNameSpace& operator=(const VariableNameSpace&) = delete;

    void Add(const VariableTable& table);         // the table must outlive this; it is asked before those added earlier
    bool WasAsked() const { return m_WasAsked; }  // whether an expression has looked for a name in here
    static std::shared_ptr<Variable> Find(const AString& name);  // asks the newest name space first; may be null

private:
    std::vector<const VariableTable*> m_Tables;
    VariableNameSpace* m_Previous;
    bool m_WasAsked = false;
};

// Takes notes of values that are set to a text that means nothing, as long as it lives and is the newest one. It notes
// the names that stand for no variable, also those in variables that the text uses. Without such a name, it notes the
// text, unless that follows the frequency, which may not be set yet. With `takesNotes` false, nobody takes notes while
// it is the newest one.
class MeaninglessTexts {
public:
    explicit MeaninglessTexts(bool takesNotes = true);
    ~MeaninglessTexts();
    MeaninglessTexts(const MeaninglessTexts&) = delete;
    MeaninglessTexts& operator=(const MeaninglessTexts&) = delete;

    const std::set<AString, NoCaseLess>& Get() const { return m_Notes; }

private:
    friend class Value;
    void Add(const Value& value);

    std::set<AString, NoCaseLess> m_Notes;
    MeaninglessTexts* m_Previous;
};
