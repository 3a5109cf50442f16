/*
 * Turns a text into steps for a small stack machine and runs them on demand. The parser works
 * once, in the constructor, and writes each operator behind its operands, so that Compute can go
 * through the steps without looking back. GetDimension walks the same steps with types instead of
 * numbers. Variables are asked for their amounts at each evaluation, so the result follows them.
 * Numbers on the stack count in the unit of the expression, and Evaluate converts the last one to
 * SI.
 */
#include "Expression.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace val {
using Units::Unit;
using Units::UnitType;

// Reads the text from left to right and appends the steps. Each function returns whether the text still makes sense.
class Expression::Parser {
public:
    // The parser only refers to the text and the resolver, so it must not outlive the constructor
    // call that makes it.
    Parser(Expression& result, const Resolver& resolve)
        : m_Result(result), m_Text(result.m_Text), m_Resolve(resolve), m_Unit(result.m_Unit) {}

    Kind Read() {
        const wchar_t first = Peek();
        Kind kind = Kind::kArithmetic;
        if (first == L'"')
            kind = ReadText() ? Kind::kText : Kind::kNothing;
        else if (first == L'[')
            kind = ReadList() ? Kind::kList : Kind::kNothing;
        else if (!ReadSum())
            kind = Kind::kNothing;
        else if (Take(L'['))
            kind = ReadIndex() ? Kind::kElement : Kind::kNothing;
        // Peek also returns zero for a null character within the text, so the position is compared
        // as well. Anything but blanks after the expression makes the whole text invalid.
        if (Peek() || m_At < m_Text.size() || kind == Kind::kNothing) {
            m_Result.m_Names.clear();  // the text is no expression, so its words name no variables
            return Kind::kNothing;
        }
        return kind;
    }

private:
    // Skips blanks for good, so m_At is then at the character that was returned. The functions
    // that read names and parentheses rely on that.
    wchar_t Peek() {
        while (m_At < m_Text.size() && (m_Text[m_At] == L' ' || (m_Text[m_At] >= L'\t' && m_Text[m_At] <= L'\r')))
            ++m_At;
        return m_At < m_Text.size() ? m_Text[m_At] : L'\0';
    }
    bool Take(wchar_t c) {
        if (Peek() != c) return false;
        ++m_At;
        return true;
    }

    // There is no escape character: the next quotation mark ends the text, so a text can't contain
    // one.
    bool ReadText() {
        if (!Take(L'"')) return false;
        const size_t end = m_Text.find(L'"', m_At);
        if (end == m_Text.npos) return false;
        m_Result.m_Texts.emplace_back(m_Text.substr(m_At, end - m_At));
        m_At = end + 1;
        return true;
    }

    bool ReadList() {
        if (!Take(L'[')) return false;
        // `[]` is a list without texts. After a comma another text must follow, so `["a",]` is
        // rejected.
        if (Take(L']')) return true;
        do {
            if (!ReadText()) return false;
        } while (Take(L','));
        return Take(L']');
    }

    // Reads the index in "list[index]", after the opening bracket. So far the expression may have only one step, the
    // name of the list. It is dropped, and the steps of the index take its place.
    bool ReadIndex() {
        if (m_Result.m_Steps.size() != 1 || m_Result.m_Names.size() != 1) return false;
        // Only the steps are dropped. The list stays first in m_Variables, where GetString looks
        // for it, and the indices in later steps stay right. `names[i + 1]` leaves the variables
        // names and i, and the steps i, 1, add.
        m_Result.m_Steps.clear();
        m_Stack = 0;
        // An index is a plain count, whatever the unit of the expression.
        m_Unit = &Units::GetUnit(Units::kNone);
        return ReadSum() && Take(L']');
    }

    bool ReadSum() {
        if (!ReadProduct()) return false;
        for (;;) {
            // The sign has to be looked at before Take moves past it. Combining at once, before
            // the next operand, groups from the left: `8 - 3 - 2` becomes 8, 3, subtract, 2,
            // subtract and gives 3.
            const Code code = Peek() == L'+' ? Code::kAdd : Code::kSubtract;
            if (!Take(L'+') && !Take(L'-')) return true;
            if (!ReadProduct()) return false;
            Combine(code);
        }
    }

    bool ReadProduct() {
        if (!ReadOperand()) return false;
        for (;;) {
            const Code code = Peek() == L'*' ? Code::kMultiply : Code::kDivide;
            if (!Take(L'*') && !Take(L'/')) return true;
            // A product depends on the unit it is computed in, even if both factors have one. `2mm
            // * 3mm` is 6 in a value in mm, thus 0.006 m, but 0.002 * 0.003 = 0.000006 m in a
            // value in metres.
            NeedsUnit();
            if (!ReadOperand()) return false;
            Combine(code);
        }
    }

    bool ReadOperand() {
        bool negative = false;
        // Any number of signs may precede an operand, and two minus signs cancel out. A sign binds
        // more tightly than `*`, so `3 * -2` works.
        for (; Peek() == L'+' || Peek() == L'-'; ++m_At) negative ^= m_Text[m_At] == L'-';
        const wchar_t next = Peek();
        const bool read = next == L'(' ? ReadParenthesis() : IsLetter(next) ? ReadName() : ReadNumber();
        if (read && negative) m_Result.m_Steps.push_back({.code = Code::kNegate});
        return read;
    }

    bool ReadNumber() {
        const auto literal = Units::ReadLiteral(m_Text, m_At, m_Unit->code);
        if (!literal) return false;
        double number = literal->number;
        if (!literal->unit)
            NeedsUnit();
        else if (literal->unit != m_Unit)
            number = IsConverted(*literal->unit) ? Units::ConvertFromSI(literal->si, m_Unit->code) : literal->si;
        return Push({.code = Code::kNumber, .number = number, .unit = literal->unit});
    }

    // "(...)" or "(...)mm". The unit comes last but is needed first.
    bool ReadParenthesis() {
        const Unit* inside = FindUnitBehindParenthesis();
        const Unit* outside = m_Unit;
        // The limit bounds the recursion of the parser. A failure may leave m_Nesting and m_Unit
        // changed, because it ends the reading of the whole text.
        if (++m_Nesting > k_DeepestNesting) return false;
        Take(L'(');
        if (inside) {
            ++m_Overrides;
            m_Unit = inside;
        }
        if (!ReadSum() || !Take(L')')) return false;
        --m_Nesting;
        if (!inside) return true;
        --m_Overrides;
        // The old unit must be back before the next steps. ReadUnit then gets the same arguments
        // as in the look-ahead and passes over the unit that was found there, and IsConverted
        // compares with the outer unit.
        m_Unit = outside;
        Units::ReadUnit(m_Text, m_At, m_Unit->code);
        if (inside != outside) {
            // `(2 + 3)cm` in an expression in mm adds up to 5, becomes 0.05 in SI and then 50.
            // Where the outer unit is of another type, the SI amount stays.
            m_Result.m_Steps.push_back({.code = Code::kToSI, .unit = inside});
            if (IsConverted(*inside)) m_Result.m_Steps.push_back({.code = Code::kFromSI, .unit = outside});
        }
        return true;
    }

    // Starts at the opening parenthesis and counts levels to find its partner. Without a partner
    // there is no unit, and ReadParenthesis fails later for want of the closing one.
    const Unit* FindUnitBehindParenthesis() const {
        int open = 0;
        for (size_t at = m_At; at < m_Text.size(); ++at) {
            if (m_Text[at] == L'(') ++open;
            if (m_Text[at] == L')' && --open == 0) return Units::ReadUnit(m_Text, ++at, m_Unit->code);
        }
        return nullptr;
    }

    bool ReadName() {
        const size_t begin = m_At;
        while (m_At < m_Text.size() && (IsLetter(m_Text[m_At]) || (m_Text[m_At] >= L'0' && m_Text[m_At] <= L'9')))
            ++m_At;
        const AString name(m_Text.substr(begin, m_At - begin));
        // Only a parenthesis makes a name a function, so a variable may be called `min`. Function
        // names don't get into m_Names, and GetRenamed therefore leaves them alone.
        if (Peek() == L'(') return ReadFunction(name);

        const auto variable = m_Resolve ? m_Resolve(name) : nullptr;
        m_Result.m_Names.push_back({begin, name.size(), variable != nullptr});
        if (!variable) {
            // Reading goes on with a placeholder so that the remaining names are found, too.
            // m_IsResolved keeps the placeholder from being evaluated.
            m_Result.m_IsResolved = false;
            NeedsUnit();
            return Push({.code = Code::kNumber});
        }
        m_Result.m_Variables.push_back(variable);
        return Push({.code = Code::kVariable,
                     .isInUnitOfValue = m_Overrides == 0,
                     .variable = unsigned(m_Result.m_Variables.size() - 1),
                     .unit = m_Unit});
    }

    bool ReadFunction(const AString& name) {
        enum Use { kNumber, kSum, kAngle, kGivesAngle };
        static constexpr struct {
            const wchar_t* name;
            Code code;
            Use use;
        } k_Functions[] = {
            {L"abs", Code::kAbs, kSum},          {L"acos", Code::kAcos, kGivesAngle},
            {L"asin", Code::kAsin, kGivesAngle}, {L"atan", Code::kAtan, kGivesAngle},
            {L"cos", Code::kCos, kAngle},        {L"exp", Code::kExp, kNumber},
            {L"ln", Code::kLn, kNumber},         {L"log10", Code::kLog10, kNumber},
            {L"max", Code::kMax, kSum},          {L"min", Code::kMin, kSum},
            {L"sin", Code::kSin, kAngle},        {L"sqrt", Code::kSqrt, kNumber},
            {L"tan", Code::kTan, kAngle},
        };
        const auto function =
            std::ranges::find_if(k_Functions, [&](auto& f) { return name.CompareNoCase(f.name) == 0; });
        if (function == std::end(k_Functions) || ++m_Nesting > k_DeepestNesting) return false;
        Take(L'(');
        // abs, max and min scale with their arguments, so they mean the same in any unit. The
        // other functions depend on the bare number that they are given.
        if (function->use != kSum) NeedsUnit();

        // Angles go in and come out in radians, also where the expression counts in degrees.
        const Unit* outside = m_Unit;
        // Only expressions in an angle unit need the switch, since elsewhere IsConverted leaves
        // angles at their SI amount anyway. In degrees, `asin(1)` gives 1.5708, which the last
        // step turns into 90.
        const bool isAngle =
            outside->type == Units::kAngle && (function->use == kAngle || function->use == kGivesAngle);
        if (isAngle) m_Unit = &Units::GetUnit(Units::GetDefaultUnits(Units::kAngle));
        if (!ReadSum()) return false;
        if (function->code == Code::kMax || function->code == Code::kMin) {
            // Works pair by pair: `max(1, 5, 3)` becomes 1, 5, max, 3, max. Other functions take
            // one argument, and a comma makes them fail at the closing parenthesis.
            while (Take(L',')) {
                if (!ReadSum()) return false;
                Combine(function->code);
            }
        } else {
            m_Result.m_Steps.push_back({.code = function->code});
        }
        m_Unit = outside;
        if (isAngle && function->use == kGivesAngle)
            m_Result.m_Steps.push_back({.code = Code::kFromSI, .unit = outside});
        --m_Nesting;
        return Take(L')');
    }

    // m_Stack follows how many numbers Compute will hold at this point. Rejecting a text that
    // needs more keeps the fixed arrays in Compute and GetDimension from overflowing, so each step
    // that adds a number must come through here.
    bool Push(const Step& step) {
        m_Result.m_Steps.push_back(step);
        return ++m_Stack <= k_StackSize;
    }
    void Combine(Code code) {
        // Two operands become one result, so the depth falls by one.
        m_Result.m_Steps.push_back({.code = code});
        --m_Stack;
    }

    // Whether amounts in `unit` can be converted into the present unit. If not, their SI amount counts.
    bool IsConverted(const Unit& unit) const { return unit.type == Units::kNoType || unit.type == m_Unit->type; }

    // Notes that the result depends on the unit of the whole value. Inside "(...)mm" it doesn't, because there the
    // parenthesis gives the unit.
    void NeedsUnit() {
        if (m_Overrides == 0) m_Result.m_IsFreeOfUnit = false;
    }

    static bool IsLetter(wchar_t c) {
        constexpr wchar_t k_MicroSign = 0xB5;  // what European keyboards type; the Greek letter mu is above 0xC0
        return (c >= L'a' && c <= L'z') || (c >= L'A' && c <= L'Z') || c == L'_' || c == L'$' || c == k_MicroSign ||
               unsigned(c) >= 0xC0;
    }

    Expression& m_Result;
    const std::wstring_view m_Text;
    const Resolver& m_Resolve;
    const Unit* m_Unit;  // the one that a number gets here if it has none
    size_t m_At = 0;
    // The open parentheses and function calls, those parentheses among them that have a unit of
    // their own, and the numbers now on the stack.
    int m_Nesting = 0, m_Overrides = 0, m_Stack = 0;
};

Expression::Expression(const AString& text, int unit, const Resolver& resolve)
    : m_Text(text), m_Unit(&Units::GetUnit(unit)) {
    // Must run in the body: the parser fills members that are declared after m_Kind and so
    // wouldn't exist yet in its initializer.
    m_Kind = Parser(*this, resolve).Read();
}

// Needs the steps of a successful parse with all names resolved, which the callers check first.
// Such steps leave exactly one number on the stack.
std::optional<double> Expression::Compute() const {
    double stack[k_StackSize + 1];  // the first place stays empty
    double* top = stack;
    for (const Step& step : m_Steps) {
        switch (step.code) {
            case Code::kNumber: *++top = step.number; break;
            case Code::kVariable: {
                const Variable& variable = *m_Variables[step.variable];
                const std::optional<double> number = variable.GetNumber();
                if (!number) return {};
                // A variable supplies its SI amount. A length of 0.02 m becomes 20 in an
                // expression in mm, but an area, which has the power 2, or a plain number is used
                // as it is.
                const bool isConverted = step.unit->type != Units::kNoType &&
                                         variable.m_Dimension == Variable::Dimension{step.unit->type, 1};
                *++top = isConverted ? Units::ScaleFromSI(*number, *step.unit) : *number;
                break;
            }
            case Code::kToSI: *top = Units::ScaleToSI(*top, *step.unit); break;
            case Code::kFromSI: *top = Units::ScaleFromSI(*top, *step.unit); break;
            case Code::kNegate: *top = -*top; break;
            // Here and below, the right operand is still in its place just above the lowered top.
            case Code::kAdd: --top, *top += top[1]; break;
            case Code::kSubtract: --top, *top -= top[1]; break;
            case Code::kMultiply: --top, *top *= top[1]; break;
            case Code::kDivide: --top, *top /= top[1]; break;
            // NaN wins from either side, which std::max doesn't ensure. So `max(1, sqrt(-1))` has
            // no result instead of 1.
            case Code::kMax: --top, *top = *top > top[1] || std::isnan(*top) ? *top : top[1]; break;
            case Code::kMin: --top, *top = *top < top[1] || std::isnan(*top) ? *top : top[1]; break;
            case Code::kAbs: *top = std::abs(*top); break;
            case Code::kAcos: *top = std::acos(*top); break;
            case Code::kAsin: *top = std::asin(*top); break;
            case Code::kAtan: *top = std::atan(*top); break;
            case Code::kCos: *top = std::cos(*top); break;
            case Code::kExp: *top = std::exp(*top); break;
            case Code::kLn: *top = std::log(*top); break;
            case Code::kLog10: *top = std::log10(*top); break;
            case Code::kSin: *top = std::sin(*top); break;
            case Code::kSqrt: *top = std::sqrt(*top); break;
            case Code::kTan: *top = std::tan(*top); break;
        }
    }
    // Only the final number is tested, so an infinity on the way is allowed: `5 / 0` has no
    // result, but `1 / (1 / 0)` is 0.
    if (!std::isfinite(*top)) return {};
    return *top;
}

std::optional<double> Expression::Evaluate() const {
    if (m_Kind != Kind::kArithmetic || !m_IsResolved) return {};
    // If the expression is just a variable, its amount is returned as it is. Converting it could change the last bit.
    const Variable* variable = GetLoneVariable();
    // A variable of another type takes the long way, where its number counts in the unit of the
    // expression. A plain 5 in an expression in mm gives 0.005.
    if (variable && (m_Unit->type == Units::kNoType || variable->GetType() == m_Unit->type))
        return variable->GetNumber();
    const std::optional<double> number = Compute();
    return number ? Units::ScaleToSI(*number, *m_Unit) : number;
}

Variable::Dimension Expression::GetDimension() const {
    using Dimension = Variable::Dimension;
    constexpr Dimension k_Number{Units::kNoType, 1};
    constexpr Dimension k_Zero{UnitType(127), 1};  // of a bare 0, so that max(0, h) is a length if h is one
    // Of what has no single type, such as h + 5. Its power is NaN, and so are those of its products and quotients.
    constexpr Dimension k_Mixed{UnitType(126), std::numeric_limits<float>::quiet_NaN()};
    // A unit with a type settles the matter, whatever the steps compute. Only a result without
    // such a unit has to be derived from its parts.
    if (m_Unit->type != Units::kNoType || m_Kind != Kind::kArithmetic || !m_IsResolved) return {m_Unit->type, 1};
    Dimension stack[k_StackSize + 1];  // the first place stays empty
    Dimension* top = stack;
    for (const Step& step : m_Steps) {
        switch (step.code) {
            case Code::kNumber:
                *++top = step.unit ? Dimension{step.unit->type, 1} : step.number == 0 ? k_Zero : k_Number;
                break;
            case Code::kVariable: *++top = m_Variables[step.variable]->GetDimension(); break;
            case Code::kToSI: *top = {step.unit->type, 1}; break;
            case Code::kFromSI:
            case Code::kNegate:
            case Code::kAbs: break;
            case Code::kAdd:
            case Code::kSubtract:
            case Code::kMax:
            case Code::kMin:
                --top;
                // A bare 0 adopts the type of the other side. Two mixed operands stay mixed, since
                // NaN makes them unequal.
                if (*top == k_Zero)
                    *top = top[1];
                else if (*top != top[1] && top[1] != k_Zero)
                    *top = k_Mixed;
                break;
            // Dividing is multiplying by the inverse, so the power of the divisor changes its sign
            // first.
            case Code::kDivide: top->power = -top->power; [[fallthrough]];
            case Code::kMultiply:
                --top;
                // A plain factor or divisor leaves the type of the left side alone.
                if (top[1].type == Units::kNoType) break;
                if (top->type == Units::kNoType || *top == k_Zero)
                    *top = top[1];
                else if (top->type == top[1].type)
                    top->power += top[1].power;
                else if (top[1] != k_Zero)
                    *top = k_Mixed;
                // `h * h` has the power 2 and `h * h / h` 1 again. In `h / h` the powers cancel
                // out, and a plain number remains.
                if (top->power == 0) *top = k_Number;
                break;
            case Code::kSqrt:
                // Halving turns an area back into a length, so `sqrt(w*w + h*h)` can be added to a
                // length.
                if (top->type != Units::kNoType) top->power /= 2;
                break;
            default: *top = k_Number;  // other functions give mere numbers
        }
    }
    return *top;
}

const Variable* Expression::GetLoneVariable() const {
    // Parentheses without a unit add no step, so `(x)` is a lone variable as well, while `-x`
    // isn't.
    const bool isLone = m_Kind == Kind::kArithmetic && m_Steps.size() == 1 && m_Steps[0].code == Code::kVariable;
    return isLone ? m_Variables[0].get() : nullptr;
}

const std::vector<AString>* Expression::FindTexts() const {
    if (m_Kind == Kind::kText || m_Kind == Kind::kList) return &m_Texts;
    const Variable* variable = GetLoneVariable();
    // Follows variables that stand for other variables, which must not lead round in a circle. The
    // result may point into the expression of another variable and is valid only as long as that
    // one exists.
    return variable && variable->m_Value.m_Expression ? variable->m_Value.m_Expression->FindTexts() : nullptr;
}

std::optional<AString> Expression::GetString() const {
    if (m_Kind == Kind::kText) return m_Texts[0];
    if (m_Kind == Kind::kElement && m_IsResolved) {
        const auto& list = m_Variables[0]->m_Value.m_Expression;
        const std::vector<AString>* texts = list ? list->FindTexts() : nullptr;
        const std::optional<double> index = Compute();
        // The range is tested before the cast, which is undefined for numbers that don't fit.
        // Indices start at 0 and lose their fraction, so 1.9 picks the second text, while -0.5
        // picks none.
        if (!texts || !index || !(*index >= 0 && *index < double(texts->size()))) return {};
        return (*texts)[size_t(*index)];
    }
    const Variable* variable = GetLoneVariable();
    return variable && variable->m_Value.m_Expression ? variable->m_Value.m_Expression->GetString() : std::nullopt;
}

bool Expression::IsFreeOfUnit() const {
    const bool isWord = !m_IsResolved && m_Steps.size() == 1;  // such as the name of a layer
    if (m_Kind != Kind::kArithmetic || isWord) return true;
    // A variable without a type depends on the unit, too: if h is a plain 5, `h` means 5 mm in one
    // value and 5 m in another. If h is a length, `h + 5mm` is free.
    return m_IsFreeOfUnit && std::ranges::all_of(m_Steps, [this](const Step& step) {
               if (step.code != Code::kVariable || !step.isInUnitOfValue) return true;
               const std::optional<UnitType> type = m_Variables[step.variable]->GetType();
               return type && type != Units::kNoType && (m_Unit->type == Units::kNoType || m_Unit->type == type);
           });
}

// Follows the order of the text and lists a name once for each use.
std::vector<AString> Expression::GetUnknownNames() const {
    std::vector<AString> unknown;
    for (const Name& name : m_Names)
        if (!name.isKnown) unknown.push_back(m_Text.Mid(name.at, name.size));
    return unknown;
}

AString Expression::GetRenamed(const std::function<AString(const AString&)>& rename) const {
    AString result;
    size_t at = 0;
    // The parser noted the names from left to right, with positions in the old text, so the result
    // is built separately from the pieces between them. Renaming w to width turns `w + 2*w` into
    // `width + 2*width`. If the text is no expression, there are no names and it comes back
    // unchanged.
    for (const Name& name : m_Names) {
        result += m_Text.Mid(at, name.at - at);
        result += rename(m_Text.Mid(name.at, name.size));
        at = name.at + name.size;
    }
    return result + m_Text.Mid(at);
}
}  // namespace val
