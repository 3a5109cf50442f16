/*
 * Holds an amount either as a plain SI number or as a shared constant expression, together with a
 * unit. New text is tried as a single number first and becomes an expression only if that fails.
 * The owner of a value is registered as a user with each variable of its expression, so a change
 * of expression or owner has to add and remove these registrations in pairs. Expressions are not
 * edited: arithmetic, renaming and new units build another one from the text, with resolvers that
 * decide which variables its names mean.
 */
#include "plinth/Value.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "Expression.h"

using val::Expression;

static_assert(sizeof(void*) != 8 || sizeof(Value) == 40, "designs hold millions of values");

namespace {
// The innermost living object, or null when there is none or when that one takes no notes.
MeaninglessTexts* g_NewestNotes = nullptr;

// Finds names among the variables that an expression already uses.
val::Resolver FindAmong(const Expression& expression) {
    // The resolver refers to the expression without owning it, so it must not be used after the
    // expression is gone.
    return [&expression](const AString& name) -> std::shared_ptr<Variable> {
        for (const auto& variable : expression.GetVariables())
            if (variable->GetName().CompareNoCase(name) == 0) return variable;
        return nullptr;
    };
}

// Asks one resolver, then the other.
val::Resolver Join(val::Resolver first, val::Resolver second) {
    return [first = std::move(first), second = std::move(second)](const AString& name) {
        const std::shared_ptr<Variable> found = first(name);
        return found ? found : second(name);
    };
}

// If the text is a sum that ends with " + " and a number without a unit, removes these and returns the number.
std::optional<double> TakeLastNumber(AString& text, int unit) {
    const std::wstring_view view = text;
    const size_t plus = view.rfind(L" + ");
    if (plus == view.npos) return {};
    const size_t before = view.find_last_not_of(L" \t\n\v\f\r", plus);
    // In "a * + 5" the plus belongs to the 5, and cutting there would leave "a *".
    if (before == view.npos || std::wstring_view(L"+-*/").find(view[before]) != view.npos) return {};  // it is a sign
    const auto number = Units::TextToFloat(text.Mid(plus + 3), unit);
    if (!number || number->unit != Units::kNone) return {};
    text = text.Mid(0, plus);
    return number->si;
}
}  // namespace

// Variables know the owner and not this object, so the registrations pass over without a call to
// them. The source loses expression and owner and has nothing left to release.
Value::Value(Value&& other) noexcept
    : m_Number(std::exchange(other.m_Number, 0)),
      m_Unit(other.m_Unit),
      m_Expression(std::move(other.m_Expression)),
      m_Owner(std::exchange(other.m_Owner, nullptr)) {}

// The owner is not copied. This value keeps its own, which `SetExpression` registers with the new
// variables.
Value& Value::operator=(const Value& other) {
    m_Number = other.m_Number;
    m_Unit = other.m_Unit;
    if (m_Expression || other.m_Expression) SetExpression(other.m_Expression);
    return *this;
}

Value& Value::operator=(double si) {
    m_Number = si;
    SetExpression(nullptr);
    return *this;
}

Value& Value::operator+=(double si) {
    if (!m_Expression) {
        m_Number += si;
    } else if (si != 0) {
        AString text = m_Expression->GetText();
        // Merging with the last number keeps the text from growing with each addition. In metres,
        // "w + 2" plus 1 becomes "w + 3", and minus 2 makes it "w" again. Negative numbers are
        // added as "w + -1", so that the next call finds them in the same way.
        if (const std::optional<double> last = TakeLastNumber(text, m_Unit)) si += *last;
        if (si != 0) text += L" + " + Units::WriteNumber(si, Units::GetUnit(m_Unit));
        // The variables in use are asked first, so the names keep their meaning even if the
        // current name space lacks them or has others of that name.
        SetExpression(
            std::make_shared<Expression>(text, m_Unit, Join(FindAmong(*m_Expression), VariableNameSpace::Find)));
    }
    return *this;
}

AString Value::GetValueText() const {
    return m_Expression || Units::GetUnit(m_Unit).code == Units::kNone ? GetValueTextWithoutUnits()
                                                                       : GetValueTextIncorporateOverrideUnits();
}

AString Value::GetValueTextWithoutUnits() const {
    return m_Expression ? m_Expression->GetText() : Units::WriteNumber(m_Number, Units::GetUnit(m_Unit));
}

AString Value::GetValueTextIncorporateOverrideUnits() const {
    const AString text = GetValueTextWithoutUnits();
    if (!m_Expression) return text + Units::GetUnitString(m_Unit);
    // Without the parentheses, the unit in "w + 1mm" would belong to the 1 alone.
    return m_Expression->IsFreeOfUnit() ? text : L"(" + text + L")" + Units::GetUnitString(m_Unit);
}

AString Value::GetSIText() const {
    return GetUnitType() == Units::kNoType ? GetValueText() : GetValueTextIncorporateOverrideUnits();
}

AString Value::GetStringValue() const {
    return m_Expression ? m_Expression->GetString().value_or(m_Expression->GetText()) : GetValueText();
}

bool Value::SetValueText(const AString& text, int unit) {
    m_Number = 0;
    m_Unit = unit;
    const bool isEmpty = text.Trimmed().empty();
    // Empty text counts as zero in the given unit. A unit in the text replaces the given one, so
    // "5mil" set with millimetres leaves the value in mils.
    if (const auto quantity = isEmpty ? Units::Quantity{0, unit} : Units::TextToFloat(text, unit)) {
        m_Number = quantity->si;
        if (quantity->unit != Units::kNone) m_Unit = quantity->unit;
        SetExpression(nullptr);
        return true;
    }
    SetExpression(std::make_shared<Expression>(text, unit, VariableNameSpace::Find));
    const bool meansSomething = m_Expression->MeansSomething();
    if (!meansSomething && g_NewestNotes) g_NewestNotes->Add(*this);
    return meansSomething;
}

Value Value::Combine(const AString& text, int unit, const Value& a, const Value& b) {
    val::Resolver resolve = VariableNameSpace::Find;
    // Each `Join` puts its resolver in front, so going from `b` to `a` means that `a` is asked
    // first, then `b`, then the name space.
    for (const Value* value : {&b, &a})
        if (value->m_Expression) resolve = Join(FindAmong(*value->m_Expression), std::move(resolve));
    Value result(unit);
    result.SetExpression(std::make_shared<Expression>(text, unit, resolve));
    return result;
}

void Value::SetExplicitUnits(int unit) {
    if (m_Expression && unit != m_Unit) {
        // The text gets its old unit before the new one applies, so "w + 1" in millimetres becomes
        // "(w + 1)mm" and keeps its amount. A plain number is stored in SI and needs no change.
        const AString text = GetValueTextIncorporateOverrideUnits();
        SetExpression(
            std::make_shared<Expression>(text, unit, Join(FindAmong(*m_Expression), VariableNameSpace::Find)));
    }
    m_Unit = unit;
}

void Value::SetOwner(IReceiver* owner) {
    if (owner == m_Owner) return;
    AddUser(m_Expression.get(), owner);
    RemoveUser(m_Expression.get(), std::exchange(m_Owner, owner));
}

// `MoveUser` hands over the entry of the owner with all its uses. If an owner has several values
// with the same variable, the first call moves them all and later ones find nothing, so all these
// values have to follow before one of them releases its uses.
void Value::FollowOwner(IReceiver* moved) noexcept {
    if (m_Expression)
        for (const auto& variable : m_Expression->GetVariables()) variable->MoveUser(m_Owner, moved);
    m_Owner = moved;
}

void Value::SetExpression(std::shared_ptr<const Expression> expression) {
    if (expression == m_Expression) return;
    // Adding comes first, so if it throws, the old expression and its registrations are still in
    // place. It also keeps the use count of variables in both expressions above zero, so their
    // entries and places in the message order survive.
    AddUser(expression.get(), m_Owner);
    RemoveUser(std::exchange(m_Expression, std::move(expression)).get(), m_Owner);
}

void Value::AddUser(const Expression* expression, IReceiver* user) {
    if (!expression || !user) return;
    const auto& variables = expression->GetVariables();
    // Counts the registrations made so far, so that exactly these are undone if one throws.
    size_t count = 0;
    try {
        for (; count < variables.size(); ++count) variables[count]->AddUser(user);
    } catch (...) {
        while (count > 0) variables[--count]->RemoveUser(user);
        throw;
    }
}

void Value::RemoveUser(const Expression* expression, IReceiver* user) {
    if (!expression || !user) return;
    for (const auto& variable : expression->GetVariables()) variable->RemoveUser(user);
}

bool Value::operator==(const Value& other) const {
    // Two plain numbers are equal if their SI amounts are, whatever their units. A plain number
    // never equals an expression, even one with the same result.
    if (!m_Expression || !other.m_Expression) return m_Expression == other.m_Expression && m_Number == other.m_Number;
    return m_Unit == other.m_Unit && m_Expression->GetText() == other.m_Expression->GetText();
}

std::optional<double> Value::Evaluate() const { return m_Expression ? m_Expression->Evaluate() : m_Number; }

std::vector<const Variable*> Value::GetReferencedVariables() const {
    std::vector<const Variable*> result;
    std::unordered_set<const Variable*> known;
    const auto collect = [&](const auto& self, const Value& value) -> void {
        if (!value.m_Expression) return;
        for (const auto& variable : value.m_Expression->GetVariables()) {
            // A variable that is reached by several paths is listed and followed only once.
            if (!known.insert(variable.get()).second) continue;
            result.push_back(variable.get());
            self(self, variable->GetValue());
        }
    };
    collect(collect, *this);
    return result;
}

void Value::SubstituteVariables(const std::function<AString(const AString&)>& rename) {
    if (!m_Expression) return;
    // Here the name space goes first, unlike in the other edits, because a new name should mean
    // the variable that has it now. The old variables only help where the name space finds
    // nothing.
    SetExpression(std::make_shared<Expression>(m_Expression->GetRenamed(rename), m_Unit,
                                               Join(VariableNameSpace::Find, FindAmong(*m_Expression))));
}

// These objects form a stack and must go away in the reverse order of their creation. One that
// takes no notes also silences those below it while it lives.
MeaninglessTexts::MeaninglessTexts(bool takesNotes)
    : m_Previous(std::exchange(g_NewestNotes, takesNotes ? this : nullptr)) {}

MeaninglessTexts::~MeaninglessTexts() { g_NewestNotes = m_Previous; }

// The value must have an expression. The referenced variables include indirect ones, so an unknown
// name deep in a chain of variables is noted as well.
void MeaninglessTexts::Add(const Value& value) {
    std::vector<AString> unknown = value.m_Expression->GetUnknownNames();
    bool hasFrequency = false;
    for (const Variable* variable : value.GetReferencedVariables()) {
        hasFrequency |= variable->GetName() == val::kIntrinsicFreq;
        if (const auto& expression = variable->GetValue().m_Expression)
            std::ranges::move(expression->GetUnknownNames(), std::back_inserter(unknown));
    }
    // A text such as "1 / Freq" gets its meaning when the frequency is set.
    if (unknown.empty() && !hasFrequency) unknown.push_back(value.GetValueText());
    m_Notes.insert(unknown.begin(), unknown.end());
}

Value MakeValueInUnits_G(double number, int unit) { return Value(Units::ConvertToSI(number, unit), unit); }
