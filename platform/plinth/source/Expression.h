#pragma once

#include "UnitTable.h"
#include "plinth/Value.h"

namespace val {
using Resolver = std::function<std::shared_ptr<Variable>(const AString& name)>;  // null for an unknown name

// A text that is no plain number. It is parsed once, never changes, and is shared by all copies of a value.
//
// Arithmetic is kept as steps on a stack of numbers, all in the unit of the expression unless a step converts them.
class Expression {
public:
    Expression(const AString& text, int unit, const Resolver& resolve);

    const AString& GetText() const { return m_Text; }
    const std::vector<std::shared_ptr<Variable>>& GetVariables() const { return m_Variables; }  // one for each use

    std::optional<double> Evaluate() const;    // the SI amount, if this is arithmetic with a finite result
    Variable::Dimension GetDimension() const;  // of that amount, as `Value` describes the type of variables
    std::optional<AString> GetString() const;  // the text that it stands for, if any
    bool MeansSomething() const { return Evaluate() || FindTexts() || GetString(); }

    // Whether the text means the same in a value of any unit, like a sum whose numbers and variables all have units.
    bool IsFreeOfUnit() const;

    std::vector<AString> GetUnknownNames() const;  // those in the text that stand for no variable
    AString GetRenamed(const std::function<AString(const AString&)>& rename) const;

private:
    class Parser;

    enum class Kind { kNothing, kArithmetic, kText, kList, kElement };
    enum class Code : unsigned char {
        kNumber,
        kVariable,
        kToSI,
        kFromSI,
        kNegate,
        kAdd,
        kSubtract,
        kMultiply,
        kDivide,
        kAbs,
        kAcos,
        kAsin,
        kAtan,
        kCos,
        kExp,
        kLn,
        kLog10,
        kMax,
        kMin,
        kSin,
        kSqrt,
        kTan
    };
    struct Step {
        Code code;
        // Whether a variable is converted into the unit of the value. Inside "(...)mm" it is converted into mm instead.
        bool isInUnitOfValue = false;
        unsigned variable = 0;  // the index of the variable
        double number = 0;
        // The unit of a conversion, the one into which a variable is converted, or the one that a number was written
        // with.
        const Units::Unit* unit = nullptr;
    };
    struct Name {
        size_t at, size;
        bool isKnown;  // it stands for a variable
    };

    std::optional<double> Compute() const;  // the result of the steps, in the unit of the expression
    const Variable* GetLoneVariable() const;
    const std::vector<AString>* FindTexts() const;  // the texts of a text or list, or of a variable that holds one

    static constexpr int k_DeepestNesting = 100;
    static constexpr int k_StackSize = 4 * k_DeepestNesting;  // no level of nesting keeps more than three numbers

    AString m_Text;
    const Units::Unit* m_Unit;
    Kind m_Kind = Kind::kNothing;
    bool m_IsResolved = true;                            // every name stands for a variable
    bool m_IsFreeOfUnit = true;                          // as far as the text alone tells
    std::vector<Step> m_Steps;                           // for an element of a list, the steps of its index
    std::vector<std::shared_ptr<Variable>> m_Variables;  // for an element of a list, the list comes first
    std::vector<AString> m_Texts;
    std::vector<Name> m_Names;
};
}  // namespace val
