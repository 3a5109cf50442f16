#include "refhost/Record.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "plinth/Block.h"
#include "plinth/TwoWayIndexMap.h"
#include "refhost/Objects.h"

namespace refhost {
namespace {

// Stands for a line end inside an entry, where a real one would start the next. No written text holds either.
constexpr char k_LineInEntry = '\r';

std::string Quote(std::string_view utf8) {
    std::string text = "\"";
    for (const char c : utf8) {
        if (c == '"' || c == '\\') {
            text += '\\';
            text += c;
        } else if (c == '\n') {
            text += "\\n";
        } else if (static_cast<unsigned char>(c) < ' ' || c == 0x7f) {
            constexpr char k_Digits[] = "0123456789abcdef";
            text += "\\x";
            text += k_Digits[c >> 4];
            text += k_Digits[c & 15];
        } else {
            text += c;
        }
    }
    return text += '"';
}

std::string Unquote(std::string_view text) {
    std::string utf8;
    for (size_t i = 1; i + 1 < text.size(); ++i) {
        if (text[i] != '\\') {
            utf8 += text[i];
        } else if (text[++i] == 'n') {
            utf8 += '\n';
        } else if (text[i] == 'x') {
            int code = 0;
            std::from_chars(text.data() + i + 1, text.data() + i + 3, code, 16);
            utf8 += char(code);
            i += 2;
        } else {
            utf8 += text[i];
        }
    }
    return utf8;
}

// From the packed form, which alone shows whether there is a unit.
std::string ScalarText(const io::CBlock_value& value) {
    std::wstring packed;
    value.AppendPacked(packed);
    std::string text = AString(packed).UTF8();
    if (text.ends_with("@90")) text.resize(text.size() - 3);
    const size_t open = text.find('"');  // behind as many marks as follow the closing quote
    if (open == std::string::npos) return text;
    const size_t close = text.rfind('"');
    return Quote(std::string_view(text).substr(open + 1, close - open - 1)) + text.substr(close + 1 + open);
}

std::string ItemName(const AString& name) {
    const std::string text = name.UTF8();
    const bool isWord = !text.empty() && std::ranges::all_of(text, [](char c) {
        return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '_' || c == '.' ||
               c == '+' || c == '-';
    });
    return isWord ? text : Quote(text);
}

// Each item behind `lineStart`, or all on one line when that is empty.
void AppendItems(std::string& text, const io::CBlock& block, const std::string& lineStart) {
    bool isFirst = true;
    for (const io::CBlock_item& item : block.Items()) {
        text += !lineStart.empty() ? lineStart : isFirst ? "" : " ";
        isFirst = false;
        if (const io::CBlock_value* value = item.AsValue()) {
            if (!item.GetItemName().empty()) text += ItemName(item.GetItemName()) + '=';
            text += ScalarText(*value);
        } else if (const io::CBlock* function = item.AsFunc()) {
            text += Text(*function);
        } else {
            text += ItemName(item.GetItemName());
            if (lineStart.empty()) text += '{';
            AppendItems(text, *item.AsBlock(), lineStart.empty() ? lineStart : lineStart + "  ");
            if (lineStart.empty()) text += '}';
        }
    }
}

// As std::string::compare, for the key of an entry. The "=" behind it counts as its end, so that "layer" comes before
// "layer1". Only quoted keys hold others, and none of these begins another key.
int CompareKey(std::string_view entry, std::string_view key) {
    const auto rank = [](std::string_view text, size_t i) {
        return i >= text.size() || text[i] == '=' ? 0 : static_cast<unsigned char>(text[i]);
    };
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
    if (error != std::errc() || end != text.data() + text.size()) return false;
    value = number;
    return true;
}

}  // namespace

std::string Text(double number) {
    if (std::isnan(number)) return "nan";  // its sign depends on the machine
    char text[32];
    return {text, std::to_chars(text, std::end(text), number).ptr};
}

std::string Text(const AString& text) { return Quote(text.UTF8()); }

std::string Text(const Value& value) {
    std::string text = value.IsPlainNumber() ? Text(value.GetValue()) : Text(value.GetValueText());
    if (value.GetUnits() != Units::kNone) text += '@' + std::to_string(value.GetUnits());
    return text;
}

std::string Text(const io::CBlock& block) {
    std::string text;
    if (block.IsFunc()) text = ItemName(block.Name()) + '(';
    AppendItems(text, block, block.IsFunc() ? "" : "\n");
    if (block.IsFunc()) text += ')';
    return text;
}

std::string Text(const std::map<int, int>& map) {
    std::string text;
    for (const auto& [from, to] : map) text += (text.empty() ? "" : ",") + Text(from) + ':' + Text(to);
    return text;
}

std::string Text(const base::TwoWayIndexMap& map) {
    io::CBlock block;
    map.WriteToBlock(block);
    std::string text;
    for (const io::CBlock_item& item : std::as_const(block).Items())
        text += (text.empty() ? "" : ",") + item.GetItemName().UTF8() + ':' + ScalarText(*item.AsValue());
    return text;
}

std::string Text(const tovkern::IConnObj* object) {
    return object ? dynamic_cast<const Item&>(*object).GetReference() : "-";
}

std::string Text(const tovkern::INet* net) { return net ? static_cast<const Net*>(net)->GetNameText() : "-"; }

void AppendLines(std::string& text, std::string_view lines, int level) {
    for (const char c : lines) {
        if (c == '\n' || c == k_LineInEntry)
            text.append(1, '\n').append(size_t(level) * 2, ' ');
        else
            text += c;
    }
}

void Record::PutLayer(std::string_view key, int layerId) {
    Set(key, layerId == tovkern::kNoLayer ? std::string() : Text(layerId));
}

void Record::Set(std::string_view key, std::string_view text) {
    const auto [begin, end] = Locate(key);
    std::string entry;
    if (!text.empty()) entry.append("\n").append(key).append("=").append(text);
    if (!entry.empty()) std::replace(entry.begin() + 1, entry.end(), '\n', k_LineInEntry);
    m_Entries.replace(begin, end - begin, entry);
}

std::string_view Record::Find(std::string_view key) const {
    const auto [begin, end] = Locate(key);
    if (begin == end) return {};
    return std::string_view(m_Entries).substr(begin + key.size() + 2, end - begin - key.size() - 2);
}

std::pair<size_t, size_t> Record::Locate(std::string_view key) const {
    const std::string_view entries = m_Entries;
    size_t begin = 0;
    while (begin < entries.size()) {
        const size_t end = std::min(entries.find('\n', begin + 1), entries.size());
        const int order = CompareKey(entries.substr(begin + 1, end - begin - 1), key);
        if (order == 0) return {begin, end};
        if (order > 0) break;
        begin = end;
    }
    return {begin, begin};
}

bool Record::IsNothing(std::string_view text) {
    return text.empty() || text == "0" || text == "false" || text == "\"\"" || text == "-" || text.starts_with("0@");
}

std::string PropertyText(int value) { return Text(value); }

std::string PropertyText(double value) {
    const std::string text = Text(value);
    return text.find_first_not_of("-0123456789") == std::string::npos ? text + ".0" : text;
}

std::string PropertyText(const AString& value) { return Text(value); }

void Record::SetProperty(int product, int attribute, std::string_view text) {
    Set(PropertyKey(product, attribute), text);
}

bool Record::GetProperty(int product, int attribute, int& value) const {
    return ReadNumber(Find(PropertyKey(product, attribute)), value);
}

bool Record::GetProperty(int product, int attribute, double& value) const {
    const std::string_view text = Find(PropertyKey(product, attribute));
    int whole;
    return !ReadNumber(text, whole) && ReadNumber(text, value);
}

bool Record::GetProperty(int product, int attribute, AString& value) const {
    const std::string_view text = Find(PropertyKey(product, attribute));
    if (!text.starts_with('"')) return false;
    value = AString(Unquote(text), i18n::kUTF8);
    return true;
}

void Record::Write(std::string& text, int level) const {
    std::string below;
    for (size_t begin = 0; begin < m_Entries.size();) {
        const size_t end = std::min(m_Entries.find('\n', begin + 1), m_Entries.size());
        const std::string_view entry = std::string_view(m_Entries).substr(begin + 1, end - begin - 1);
        if (const size_t lines = entry.find(k_LineInEntry); lines == std::string_view::npos) {
            text.append(1, ' ').append(entry);
        } else {
            const std::string_view key = entry.substr(0, lines - 1);
            if (!key.empty()) AppendLines(below, "\n" + std::string(key), level + 1);
            AppendLines(below, entry.substr(lines), key.empty() ? level + 1 : level + 2);
        }
        begin = end;
    }
    text += below;
}

}  // namespace refhost
