/*
 * Keeps the attributes of an item in one string of entries, each a line end, key, "=" and text,
 * sorted by key and without duplicates. Set replaces, inserts or removes an entry where Locate
 * says it belongs, and Find returns a view that the next change can invalidate. Write puts plain
 * entries on the item's own line and those of several lines below.
 */
#include "refhost/Record.h"

#include <algorithm>
#include <charconv>

namespace refhost {
namespace {

// Stands for a line end inside an entry, because a real line end starts the next entry. A text in quotes never holds
// '\r' or '\n', since Text escapes both.
constexpr char k_LineInEntry = '\r';

// Compares the key of an entry as std::string::compare would. The "=" after the key counts as its end, so that "layer"
// comes before "layer1". Only quoted keys contain a "=" themselves, and none of these is the beginning of another key.
int CompareKey(std::string_view entry, std::string_view key) {
    const auto rank = [](std::string_view text, size_t i) {
        return i >= text.size() || text[i] == '=' ? 0 : static_cast<unsigned char>(text[i]);
    };
    // Goes one step past the key to tell a longer key apart: for the entry "layer1=2" and the key
    // "layer", step 5 compares '1' with 0 and gives a positive order.
    for (size_t i = 0; i <= key.size(); ++i)
        if (const int order = rank(entry, i) - rank(key, i)) return order;
    return 0;
}

std::string PropertyKey(int product, int attribute) {
    return std::to_string(product) + '/' + std::to_string(attribute);
}

template <class T>
bool ReadNumber(std::string_view text, T& value) {
    T number;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // A partly read text is refused, so "7.0" isn't an int, and value stays unchanged.
    if (error != std::errc() || end != text.data() + text.size()) return false;
    value = number;
    return true;
}

}  // namespace

void Record::PutLayer(std::string_view key, int layerId) {
    Set(key, layerId == tovkern::kNoLayer ? std::string() : Text(layerId));
}

void Record::Set(std::string_view key, std::string_view text) {
    if (text.find('\n') != text.npos) {
        std::string entry(text);
        std::ranges::replace(entry, '\n', k_LineInEntry);
        return Set(key, entry);
    }
    const auto [begin, end] = Locate(key);
    if (!text.empty())
        m_Entries.Replace(begin, end, {"\n", key, "=", text});
    else if (begin != end)
        m_Entries.Replace(begin, end, {});
}

std::string_view Record::Find(std::string_view key) const {
    const auto [begin, end] = Locate(key);
    if (begin == end) return {};
    // The 2 stands for the line end before the key and the "=" behind it: in "\nlayer=0" the text
    // starts at 5 + 2 = 7.
    return m_Entries.Get().substr(begin + key.size() + 2, end - begin - key.size() - 2);
}

std::pair<size_t, size_t> Record::Locate(std::string_view key) const {
    const std::string_view entries = m_Entries.Get();
    size_t begin = 0;
    while (begin < entries.size()) {
        const size_t end = std::min(entries.find('\n', begin + 1), entries.size());
        const int order = CompareKey(entries.substr(begin + 1, end - begin - 1), key);
        if (order == 0) return {begin, end};
        if (order > 0) break;
        begin = end;
    }
    // An empty range marks the place where the key would keep the order, so Set can insert there.
    return {begin, begin};
}

bool Record::IsNothing(std::string_view text) {
    // A zero with a unit, such as 0@915, is nothing as well, but "-0" isn't.
    return text.empty() || text == "0" || text == "false" || text == "\"\"" || text == "-" || text.starts_with("0@");
}

void Record::SetProperty(int product, int attribute, std::string_view text) {
    Set(PropertyKey(product, attribute), text);
}

bool Record::GetProperty(int product, int attribute, int& value) const {
    return ReadNumber(Find(PropertyKey(product, attribute)), value);
}

bool Record::GetProperty(int product, int attribute, double& value) const {
    const std::string_view text = Find(PropertyKey(product, attribute));
    int whole;
    // PropertyText gives a double a "." or another character that an int can't have, so a text
    // that reads as an int is refused.
    return !ReadNumber(text, whole) && ReadNumber(text, value);
}

bool Record::GetProperty(int product, int attribute, AString& value) const {
    const std::string_view text = Find(PropertyKey(product, attribute));
    if (!text.starts_with('"')) return false;
    value = Unquote(text);
    return true;
}

void Record::Write(std::string& text, int level) const {
    const std::string_view entries = m_Entries.Get();
    std::string below;
    for (size_t begin = 0; begin < entries.size();) {
        const size_t end = std::min(entries.find('\n', begin + 1), entries.size());
        const std::string_view entry = entries.substr(begin + 1, end - begin - 1);
        if (const size_t lines = entry.find(k_LineInEntry); lines == std::string_view::npos) {
            text.append(1, ' ').append(entry);
        } else {
            // The text of such an entry begins with its first line end, as in
            // "parameters=\rR=50@8", so the "=" is the character before it.
            const std::string_view key = entry.substr(0, lines - 1);
            if (!key.empty()) AppendLines(below, "\n" + std::string(key), level + 1);
            std::string block(entry.substr(lines));
            std::ranges::replace(block, k_LineInEntry, '\n');
            AppendLines(below, block, key.empty() ? level + 1 : level + 2);
        }
        begin = end;
    }
    text += below;
}

}  // namespace refhost
