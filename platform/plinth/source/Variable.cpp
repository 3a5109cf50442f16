#include <algorithm>
#include <array>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "Expression.h"
#include "plinth/Block.h"

namespace {
constexpr const wchar_t* k_Frequency = L"Freq";
constexpr int k_HighestLevel = 100;

VariableNameSpace* g_Newest = nullptr;
}  // namespace

const AString val::kIntrinsicFreq = k_Frequency;

// The receivers that are told of a change, and how often each uses the variable.
struct Variable::Users {
    struct Entry {
        int uses = 0;
        long long order = 0;  // so that messages go out in the same order in every run
    };

    std::vector<IReceiver*> GetInOrder() const {
        std::vector<std::pair<long long, IReceiver*>> sorted;
        sorted.reserve(entries.size());
        for (const auto& [user, entry] : entries) sorted.push_back({entry.order, user});
        std::ranges::sort(sorted);
        std::vector<IReceiver*> result;
        result.reserve(sorted.size());
        for (const auto& [order, user] : sorted) result.push_back(user);
        return result;
    }

    std::unordered_map<IReceiver*, Entry> entries;
    long long count = 0;
    bool canSink = false;  // the level of the variable fell, and those of its users have yet to follow
};

// All that a change reaches. It is collected before anybody is told, since receivers may change values or go away.
struct Variable::Change {
    std::unordered_set<const Variable*> variables;
    std::vector<Variable*> sorted;  // each variable after those that depend on it
    std::vector<std::pair<std::shared_ptr<Users>, IReceiver*>> receivers;
};

Variable::Variable(AString name, const Value& value)
    : m_Name(std::move(name)), m_Users(std::make_shared<Users>()), m_Value(value) {
    m_Level = GetLevelAbove(value);
    if (m_Level > k_HighestLevel) {  // only the text is kept
        m_Level = 0;
        m_Value.SetExpression(std::make_shared<val::Expression>(value.GetValueText(), value.GetUnits(), nullptr));
    }
    m_Value.SetOwner(this);
}

bool Variable::SetValue(const Value& value) {
    if (!Assign(value)) return false;
    Announce(std::array{this});
    return true;
}

bool Variable::Assign(const Value& value) {
    // All that depends on this variable rises with it. So if the level of `value` rises, `value` depends on this
    // variable.
    const int level = GetLevelAbove(value);
    std::vector<std::pair<Variable*, int>> raised;
    if (!Raise(level, raised) || GetLevelAbove(value) > level) {
        for (auto i = raised.rbegin(); i != raised.rend(); ++i) i->first->m_Level = i->second;
        return false;
    }
    m_Value = value;
    if (level < m_Level) m_Users->canSink = true;
    m_Level = level;
    return true;
}

void Variable::Announce(std::span<Variable* const> changed) {
    Change change;
    bool canSink = false;
    for (Variable* variable : changed) {
        variable->CollectChange(change);
        canSink |= std::exchange(variable->m_Users->canSink, false);
    }
    // `Raise` only lifts variables. Here they sink again, as far as those on which they depend allow.
    if (canSink)
        for (auto i = change.sorted.rbegin(); i != change.sorted.rend(); ++i)
            (*i)->m_Level = GetLevelAbove((*i)->m_Value);
    std::unordered_set<IReceiver*> told;
    for (const auto& [users, receiver] : change.receivers)
        if (users->entries.contains(receiver) && told.insert(receiver).second) receiver->ReceiveMsg(Msg());
}

int Variable::GetLevelAbove(const Value& value) {
    int level = 0;
    if (value.m_Expression)
        for (const auto& variable : value.m_Expression->GetVariables()) level = std::max(level, variable->m_Level + 1);
    return level;
}

// Puts this variable on the given level or higher, and those that depend on it above that. `raised` receives their
// earlier levels. Returns false when one would get too high.
bool Variable::Raise(int level, std::vector<std::pair<Variable*, int>>& raised) {
    if (level <= m_Level) return true;
    if (level > k_HighestLevel) return false;
    raised.push_back({this, m_Level});
    m_Level = level;
    return std::ranges::all_of(m_Users->entries, [&](const auto& entry) {
        const auto user = dynamic_cast<Variable*>(entry.first);
        return !user || user->Raise(level + 1, raised);
    });
}

void Variable::CollectChange(Change& change) {
    if (!change.variables.insert(this).second) return;
    m_IsEvaluated = false;
    for (IReceiver* user : m_Users->GetInOrder()) {
        if (const auto variable = dynamic_cast<Variable*>(user))
            variable->CollectChange(change);
        else
            change.receivers.push_back({m_Users, user});
    }
    change.sorted.push_back(this);
}

void Variable::AddUser(IReceiver* user) const {
    Users::Entry& entry = m_Users->entries[user];
    if (entry.uses++ == 0) entry.order = m_Users->count++;
}

void Variable::RemoveUser(IReceiver* user) const {
    const auto found = m_Users->entries.find(user);
    if (--found->second.uses == 0) m_Users->entries.erase(found);
}

void Variable::MoveUser(IReceiver* from, IReceiver* to) const noexcept {
    auto entry = m_Users->entries.extract(from);
    if (!entry) return;
    entry.key() = to;
    m_Users->entries.insert(std::move(entry));
}

std::optional<double> Variable::GetNumber() const {
    if (!m_IsEvaluated) {
        m_Number = m_Value.Evaluate();
        m_Dimension = m_Value.m_Expression ? m_Value.m_Expression->GetDimension() : Dimension{m_Value.GetUnitType(), 1};
        m_IsEvaluated = true;
    }
    return m_Number;
}

Variable::Dimension Variable::GetDimension() const {
    GetNumber();
    return m_Dimension;
}

std::optional<Units::UnitType> Variable::GetType() const {
    const Dimension dimension = GetDimension();
    return dimension.power == 1 ? std::optional(dimension.type) : std::nullopt;
}

std::shared_ptr<Variable> VariableTable::Find(const AString& name) const {
    const auto found = m_Variables.find(name);
    return found == m_Variables.end() ? nullptr : found->second;
}

bool VariableTable::Set(const AString& name, const Value& value) {
    if (const std::shared_ptr<Variable> variable = Find(name)) return variable->SetValue(value);
    m_Variables.emplace(name, std::make_shared<Variable>(name, value));
    return Variable::GetLevelAbove(value) <= k_HighestLevel;
}

void VariableTable::Read(const io::CBlock& block) {
    std::map<AString, const io::CBlock_value*, NoCaseLess> pending;
    for (const io::CBlock_item& item : block.Items())
        if (item.AsValue() && !item.GetItemName().empty()) pending.emplace(item.GetItemName(), item.AsValue());

    // In the first round a name may still be unknown, or mean a variable outside this table. So the second round
    // sets all expressions again, when every name is known. More rounds are needed when a variable was in the table
    // before: it can't get its new value while that still depends on it through the old value of another variable.
    VariableNameSpace names;
    names.Add(*this);
    const MeaninglessTexts unused(/*takesNotes=*/false);  // a name that is still unknown is no mistake
    std::vector<Variable*> changed;  // announced together, as each change alone may reach all other variables
    for (int round = 1;; ++round) {
        const size_t before = pending.size();
        std::erase_if(pending, [&](const auto& item) {
            Value value;
            item.second->Query(value);
            const std::shared_ptr<Variable> variable = Find(item.first);
            if (!(variable ? variable->Assign(value) : Set(item.first, value))) return false;
            if (variable) changed.push_back(variable.get());
            return round > 1 || value.IsPlainNumber();
        });
        if (pending.empty() || (round > 1 && pending.size() == before)) break;
    }
    Variable::Announce(changed);
}

void VariableTable::Write(io::CBlock& block) const {
    for (const auto& [name, variable] : m_Variables) block.Add(name, variable->GetValue());
}

VariableNameSpace::VariableNameSpace() : m_Previous(g_Newest) { g_Newest = this; }

VariableNameSpace::~VariableNameSpace() { g_Newest = m_Previous; }

void VariableNameSpace::Add(const VariableTable& table) { m_Tables.push_back(&table); }

std::shared_ptr<Variable> VariableNameSpace::Find(const AString& name) {
    for (VariableNameSpace* space = g_Newest; space; space = space->m_Previous) {
        space->m_WasAsked = true;
        for (auto table = space->m_Tables.rbegin(); table != space->m_Tables.rend(); ++table)
            if (std::shared_ptr<Variable> found = (*table)->Find(name)) return found;
    }
    static const std::shared_ptr<Variable> frequency =
        std::make_shared<Variable>(k_Frequency, Value(Units::GetDefaultUnits(Units::kFrequency)));
    return frequency->GetName().CompareNoCase(name) == 0 ? frequency : nullptr;
}
