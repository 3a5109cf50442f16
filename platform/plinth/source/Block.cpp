/*
 * Holds a tree of named items in memory, where an item is either a value or a nested block, and a
 * nested block may be marked as a function. The Add methods append items in order, and the Find
 * methods look them up by name and kind. Values go to and from `Value` with an optional unit of
 * their own. ReadFile builds a tree from the text of a file and throws if it can't.
 */
#include "plinth/Block.h"

#include <stdexcept>

namespace io {

// --- CBlock_value

CBlock_value::CBlock_value(const Value& value) : m_Unit(value.GetUnits()) {
    if (value.IsPlainNumber())
        m_Content = value.GetValue();
    else
        m_Content = value.GetValueText();
}

bool CBlock_value::QueryValue(Value& target) const {
    if (const AString* text = std::get_if<AString>(&m_Content)) {
        // A text that can't be evaluated yet is kept, too.
        target.SetValueText(*text, m_Unit.value_or(target.GetUnits()));
        return true;
    }
    double number = 0;
    // If the content gives no number, `target` stays as it was.
    if (!Query(number)) return false;
    target = m_Unit ? Value(number, *m_Unit) : MakeValueInUnits_G(number, target.GetUnits());
    return true;
}

bool CBlock_value::IsNumber() const {
    return !m_Unit && !std::holds_alternative<bool>(m_Content) && !std::holds_alternative<AString>(m_Content);
}

AString CBlock_value::GetText() const {
    if (const AString* text = std::get_if<AString>(&m_Content)) return *text;
    // Only a number with its own unit can be shown as a quantity. Other content falls through to
    // its packed form.
    if (Value quantity; m_Unit && QueryValue(quantity)) return quantity.GetValueText();
    std::wstring text;
    AppendPacked(text);
    return text;
}

// --- CBlock_item

CBlock_item::CBlock_item(AString name, CBlock_value value) : m_Name(std::move(name)), m_Value(std::move(value)) {}
CBlock_item::CBlock_item(CBlock block) : m_Block(std::make_unique<CBlock>(std::move(block))) {}
CBlock_item::CBlock_item(const CBlock_item& other)
    : m_Name(other.m_Name),
      m_Value(other.m_Value),
      m_Block(other.m_Block ? std::make_unique<CBlock>(*other.m_Block) : nullptr) {}
CBlock_item::CBlock_item(CBlock_item&& other) noexcept = default;
// `other` is complete before the swap, and the old block dies with it afterwards. So an item can
// be assigned from one that is nested in its own block.
CBlock_item& CBlock_item::operator=(CBlock_item other) noexcept {
    std::swap(m_Name, other.m_Name);
    std::swap(m_Value, other.m_Value);
    std::swap(m_Block, other.m_Block);
    return *this;
}
// Defaulted here, where CBlock is a complete type, because the unique pointer needs that to delete
// it.
CBlock_item::~CBlock_item() = default;

// An item made from a block leaves m_Name empty, so the name has to come from the block.
const AString& CBlock_item::GetItemName() const { return m_Block ? m_Block->Name() : m_Name; }
const CBlock* CBlock_item::AsBlock() const { return m_Block && !m_Block->IsFunc() ? m_Block.get() : nullptr; }
const CBlock* CBlock_item::AsFunc() const { return m_Block && m_Block->IsFunc() ? m_Block.get() : nullptr; }
CBlock* CBlock_item::AsBlock() { return const_cast<CBlock*>(std::as_const(*this).AsBlock()); }
CBlock* CBlock_item::AsFunc() { return const_cast<CBlock*>(std::as_const(*this).AsFunc()); }

// --- CBlock

CBlock& CBlock::operator=(CBlock other) noexcept {
    m_Name = std::move(other.m_Name);
    m_Items = std::move(other.m_Items);
    m_IsFunc = other.m_IsFunc;
    m_IsGood = other.m_IsGood;
    return *this;
}

// Nothing checks for an equal name. A second item of the same name and kind is kept, but the Find
// methods go on returning the first one.
void CBlock::Add(AString name, CBlock_value value) { m_Items.emplace_back(std::move(name), std::move(value)); }
void CBlock::Add(CBlock block) { m_Items.emplace_back(std::move(block)); }

CBlock& CBlock::AddBlock(AString name) {
    Add(CBlock(std::move(name)));
    // The block lives on the heap behind its item, so this reference stays valid when later
    // additions move the items.
    return *m_Items.back().AsBlock();
}
CBlock& CBlock::AddFunc(AString name) {
    Add(CBlock_func(std::move(name)));
    return *m_Items.back().AsFunc();
}

namespace {
// Finds the first item that has this name and that `convert` accepts. Returns the result of `convert`, or null.
auto Find(auto items, std::wstring_view name, auto convert) {
    for (auto& item : items) {
        if (item.GetItemName().size() != name.size()) continue;  // a quick test that rules out most items
        // An item of another kind doesn't end the search: with a value `a` ahead of a block `a`,
        // FindBlock still returns the block.
        if (auto* found = convert(item); found && item.GetItemName().CompareNoCase(name) == 0) return found;
    }
    return decltype(convert(items[0]))(nullptr);
}
constexpr auto k_AsValue = [](auto& item) { return item.AsValue(); };
constexpr auto k_AsBlock = [](auto& item) { return item.AsBlock(); };
constexpr auto k_AsFunc = [](auto& item) { return item.AsFunc(); };
}  // namespace

CBlock_value* CBlock::FindValue(std::wstring_view name) { return Find(Items(), name, k_AsValue); }
const CBlock_value* CBlock::FindValue(std::wstring_view name) const { return Find(Items(), name, k_AsValue); }
CBlock* CBlock::FindBlock(std::wstring_view name) { return Find(Items(), name, k_AsBlock); }
const CBlock* CBlock::FindBlock(std::wstring_view name) const { return Find(Items(), name, k_AsBlock); }
CBlock* CBlock::FindFunc(std::wstring_view name) { return Find(Items(), name, k_AsFunc); }
const CBlock* CBlock::FindFunc(std::wstring_view name) const { return Find(Items(), name, k_AsFunc); }

CBlock CBlock::ReadFile(const LongFileName& file) {
    const std::optional<std::string> bytes = files::ReadAll(file.FilePath());
    if (!bytes) throw std::runtime_error("Cannot read the file " + file.FilePath().UTF8());
    const AString text(*bytes, i18n::kUTF8OrSystem);
    const bool hasByteOrderMark = !text.empty() && std::wstring_view(text).front() == 0xFEFF;  // editors add it
    CBlock items;
    // As an offset, the bool is 0 or 1, so exactly the mark is skipped.
    if (!items.UnpackItems(std::wstring_view(text).substr(hasByteOrderMark)))
        throw std::runtime_error("The text of the file is damaged: " + file.FilePath().UTF8());
    return items;
}
}  // namespace io
