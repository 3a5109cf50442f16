/*
 * Stores the three maps of a material in a block and reads them back. One set of functions serves
 * both directions: `read` tells which, so a field has the same name each way.
 * CMaterial::DoDataExchange runs ExchangeEntries on each map, and that calls ExchangeKey and the
 * ExchangeData overload for the entry's type. A damaged entry is dropped on reading and reported
 * as kReadPartly, while the others stay.
 */
#include "plinth/Material.h"

namespace {
using io::CBlock;
using io::CReadError;
using io::ReadError;

// These exchange the keys and the data in the maps of a material. Keys are constant when they are written.

ReadError ExchangeKey(CBlock& func, bool read, auto& id) { return io::DoDataExchange(func, read, L"id", id); }

// Keys with a `second` are pairs and take this overload, which is more constrained than the one
// above; a plain key does not fit it.
template <class Key>
requires requires(Key& key) { key.second; }
ReadError ExchangeKey(CBlock& func, bool read, Key& key) {
    CReadError error;
    error += io::DoDataExchange(func, read, L"id", key.first);
    error += io::DoDataExchange(func, read, L"component", key.second);
    return error;
}

ReadError ExchangeData(CBlock& func, bool read, CMatProperty& property) {
    int shape = property.shape;
    if (const ReadError error = io::DoDataExchange(func, read, L"shape", shape)) return error;
    if (read) {
        // A number that is no known shape must not be cast to one; the entry then counts as
        // damaged.
        if (shape != CMatProperty::kSimple && shape != CMatProperty::kAniso && shape != CMatProperty::kTensor)
            return io::kReadPartly;
        property = {CMatProperty::Shape(shape)};
    }
    for (size_t i = 0; i < property.components.size(); ++i) {
        std::optional<Value>& component = property.components[i];
        const std::wstring key = std::to_wstring(i);
        // Only components found in the block come into being, and only present ones are written,
        // so a gap stays a gap: with 0 and 2 set, the keys are 0 and 2.
        if (read && func.FindValue(key)) component.emplace();
        if (component) io::DoDataExchange(func, read, key, *component);
    }
    return io::kReadOk;
}

ReadError ExchangeData(CBlock& func, bool read, CMatFreqDependentData& data) {
    CReadError error;
    error += io::ExchangeValueVector(func, read, L"frequencies", data.frequencies);
    error += io::ExchangeValueVector(func, read, L"permittivities", data.permittivities);
    error += io::ExchangeValueVector(func, read, L"lossTangents", data.lossTangents);
    error += io::DoDataExchange(func, read, L"first", data.first);
    error += io::DoDataExchange(func, read, L"second", data.second);
    const size_t count = data.frequencies.size();
    // The three lists must be equally long: 3 frequencies with 2 permittivities make the entry
    // damaged.
    if (data.permittivities.size() != count || data.lossTangents.size() != count) error += io::kReadPartly;
    return error;
}

ReadError ExchangeData(CBlock& func, bool read, CMatPropThermalModifier& modifier) {
    return io::DoDataExchange(func, read, L"text", modifier.text);
}

// Stores each entry of a map as a function block of that name. Reading leaves out damaged entries.
template <class Map>
ReadError ExchangeEntries(CBlock& block, bool read, const wchar_t* name, Map& map) {
    if (!read) {
        for (auto& [key, data] : map) {
            CBlock& func = block.AddFunc(name);
            ExchangeKey(func, false, key);
            ExchangeData(func, false, data);
        }
        return io::kReadOk;
    }
    // Reading replaces the map, even when the block holds no entry of this name.
    map.clear();
    ReadError result = io::kReadOk;
    for (io::CBlock_item& item : block.Items()) {
        CBlock* func = item.AsFunc();
        // The maps of a material share one block, so entries of another name are skipped and are
        // no error.
        if (!func || func->Name().CompareNoCase(name) != 0) continue;
        typename Map::key_type key{};
        typename Map::mapped_type data;
        // If a key comes twice, the last undamaged entry wins.
        if (ExchangeKey(*func, true, key) == io::kReadOk && ExchangeData(*func, true, data) == io::kReadOk)
            map.insert_or_assign(key, std::move(data));
        else
            result = io::kReadPartly;
    }
    return result;
}
}  // namespace

const CMatProperty* CMaterial::GetProperty(int id) const {
    const auto found = m_Properties.find(id);
    return found == m_Properties.end() ? nullptr : &found->second;
}

CMatProperty& CMaterial::SetProperty(int id, CMatProperty::Shape shape) {
    CMatProperty& property = m_Properties[id];
    // Asking for the shape it already has keeps the property's components; another shape starts
    // afresh.
    if (property.shape != shape) property = {shape};
    return property;
}

void CMaterial::CopyFrom(const CMaterial& other) {
    m_Properties = other.m_Properties;
    m_AttachedData = other.m_AttachedData;
    m_ThermalModifiers = other.m_ThermalModifiers;
}

ReadError CMaterial::DoDataExchange(CBlock& block, bool read) {
    m_ReadError = {};
    m_ReadError += ExchangeEntries(block, read, L"prop", m_Properties);
    m_ReadError += ExchangeEntries(block, read, L"freq", m_AttachedData);
    m_ReadError += ExchangeEntries(block, read, L"thermal", m_ThermalModifiers);
    return m_ReadError;
}
