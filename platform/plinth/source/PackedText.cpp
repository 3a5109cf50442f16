// The text of blocks, which FORMAT.md describes: written by CBlock::Pack, read by CBlock::Unpack.

#include <algorithm>
#include <array>
#include <charconv>
#include <iterator>

#include "plinth/Exchange.h"

namespace io {
namespace {
constexpr int k_MaxDepth = 100;      // of blocks within blocks: stored text must not exhaust the stack
constexpr size_t k_MaxDigits = 400;  // longer words are no numbers

constexpr auto k_WordCharacters = [] {
    std::array<bool, 128> isWord{};
    for (char c = 'a'; c <= 'z'; ++c) isWord[size_t(c)] = isWord[size_t(c - 'a' + 'A')] = true;
    for (char c : {'0', '1', '2', '3', '4', '5', '6', '7', '8', '9', '_', '.', '+', '-'}) isWord[size_t(c)] = true;
    return isWord;
}();
bool IsWordCharacter(wchar_t c) { return size_t(c) < k_WordCharacters.size() && k_WordCharacters[size_t(c)]; }
bool IsBlank(wchar_t c) { return c == L' ' || c == L'\n' || c == L'\t' || c == L'\r'; }

// --- Writing

// Puts the text in quotes. If it has quotes itself, "#" are added at both ends, one more than follow any quote inside,
// so that no quote inside ends the text.
void AppendQuoted(std::wstring& packed, std::wstring_view text) {
    size_t marks = 0;
    for (size_t quote = text.find(L'"'); quote != text.npos; quote = text.find(L'"', quote + 1)) {
        const size_t end = std::min(text.find_first_not_of(L'#', quote + 1), text.size());
        // The distance counts the quote and the # behind it: a"#b gives 2 and is packed as
        // ##"a"#b"##.
        marks = std::max(marks, end - quote);
    }
    packed.append(marks, L'#').append(1, L'"').append(text).append(1, L'"').append(marks, L'#');
}

void AppendName(std::wstring& packed, std::wstring_view name) {
    if (!name.empty() && std::ranges::all_of(name, IsWordCharacter))
        packed += name;
    else
        AppendQuoted(packed, name);
}

void AppendNumber(std::wstring& packed, auto number) {
    char digits[32];
    wchar_t wide[32];
    const char* end = std::to_chars(digits, std::end(digits), number).ptr;
    packed.append(wide, std::copy<const char*>(digits, end, wide));
}

const CBlock& GetInner(const CBlock_item& item) { return item.AsFunc() ? *item.AsFunc() : *item.AsBlock(); }

// Writes the name, then the items between brackets, calling itself for inner blocks. A block a
// with the value x=1 and a value 2 without a name becomes a{x=1 2}, a function a(x=1 2).
void AppendBlock(std::wstring& packed, const CBlock& block) {
    AppendName(packed, block.Name());
    packed += block.IsFunc() ? L'(' : L'{';
    bool isFirst = true;
    for (const CBlock_item& item : block.Items()) {
        if (!std::exchange(isFirst, false)) packed += L' ';
        if (const CBlock_value* value = item.AsValue()) {
            if (!item.GetItemName().empty()) {
                AppendName(packed, item.GetItemName());
                packed += L'=';
            }
            value->AppendPacked(packed);
        } else {
            AppendBlock(packed, GetInner(item));
        }
    }
    packed += block.IsFunc() ? L')' : L'}';
}

// About as many characters as the block takes. Growing a text of many megabytes would cost more than writing it.
size_t EstimateLength(const CBlock& block) {
    // 12 characters for each item and for the block itself are a guess: three values give 48. If
    // it falls short, the text grows while it is written.
    size_t length = 12 * (block.Items().size() + 1);
    for (const CBlock_item& item : block.Items())
        if (!item.AsValue()) length += EstimateLength(GetInner(item));
    return length;
}
}  // namespace

// Text is put in quotes even when it is a plain word, so that Convert can tell "true" from true
// and "12" from 12. The type of a number is not stored: 1.0 is written as 1 and read as a whole
// number.
void CBlock_value::AppendPacked(std::wstring& text) const {
    if (const AString* characters = std::get_if<AString>(&m_Content))
        AppendQuoted(text, *characters);
    else if (const bool* isTrue = std::get_if<bool>(&m_Content))
        text += *isTrue ? L"true" : L"false";
    else if (const double* number = std::get_if<double>(&m_Content))
        AppendNumber(text, *number);
    else if (const std::int64_t* whole = std::get_if<std::int64_t>(&m_Content))
        AppendNumber(text, *whole);
    else
        AppendNumber(text, std::get<std::uint64_t>(m_Content));
    if (m_Unit) {
        text += L'@';
        AppendNumber(text, *m_Unit);
    }
}

AString CBlock::Pack() const {
    std::wstring packed;
    packed.reserve(EstimateLength(*this));
    AppendBlock(packed, *this);
    return packed;
}

// --- Reading

void CToken_istring::SkipBlanks() {
    while (m_Next != m_End && IsBlank(*m_Next)) ++m_Next;
}

bool CToken_istring::IsAtEnd() {
    SkipBlanks();
    return m_Next == m_End;
}

bool CToken_istring::ReadMark(wchar_t mark) {
    if (IsAtEnd() || *m_Next != mark) return false;
    ++m_Next;
    return true;
}

// Takes a word or a quoted text. On failure only blanks have been passed over, since m_Next moves
// behind a quoted text only once its end is found.
bool CToken_istring::ReadToken(Token& token) {
    SkipBlanks();
    const wchar_t* start = m_Next;
    while (m_Next != m_End && IsWordCharacter(*m_Next)) ++m_Next;
    if (m_Next != start) {
        token = {{start, m_Next}, false};
        return true;
    }
    const wchar_t* quote = std::find_if(start, m_End, [](wchar_t c) { return c != L'#'; });
    if (quote == m_End || *quote != L'"') return false;
    const auto marks = quote - start;
    start = ++quote;
    while ((quote = std::find(quote, m_End, L'"')) != m_End) {
        // Counts the quote and at most `marks` # behind it. In ##"a"#b"## the quote after a has
        // one #, which makes 2 and is not more than marks = 2, so it belongs to the text; the last
        // quote makes 3 and ends it.
        const wchar_t* after = quote + 1;
        while (after != m_End && after - quote <= marks && *after == L'#') ++after;
        if (after - quote > marks) {
            token = {{start, quote}, true};
            m_Next = after;
            return true;
        }
        quote = after;
    }
    return false;
}

namespace {
template <class T>
bool ReadNumber(const char* start, const char* end, T& number) {
    // The whole word must be a number: 12ab stops early and is refused.
    const auto [stop, error] = std::from_chars(start, end, number);
    return error == std::errc() && stop == end;
}
}  // namespace

bool CToken_istring::Convert(const Token& token, CBlock_value& value) {
    if (token.isQuoted) {
        value.m_Content.emplace<AString>(token.text);
        return true;
    }
    if (token.text == L"true" || token.text == L"false") {
        value.m_Content = token.text == L"true";
        return true;
    }
    if (token.text.size() > k_MaxDigits) return false;
    char digits[k_MaxDigits];
    // Words hold ASCII only, so the cast loses nothing.
    const char* end = std::ranges::transform(token.text, digits, [](wchar_t c) { return char(c); }).out;
    std::int64_t whole;
    std::uint64_t large;
    double number;
    // The first type that fits wins: whole numbers up to 9223372036854775807 are signed, those up
    // to 18446744073709551615 unsigned, and larger ones or fractions become doubles.
    if (ReadNumber(digits, end, whole) && (whole != 0 || digits[0] != '-'))  // only a double can be -0
        value.m_Content = whole;
    else if (ReadNumber(digits, end, large))
        value.m_Content = large;
    else if (ReadNumber(digits, end, number))
        value.m_Content = number;
    else
        return false;
    return true;
}

// A value may carry a unit code behind @, as in 5@3. If that code is missing or cannot be
// converted, the result is false, though the content is already stored in `value`.
bool CToken_istring::ReadValue(const Token& token, CBlock_value& value) {
    if (!Convert(token, value)) return false;
    value.m_Unit.reset();
    if (!ReadMark(L'@')) return true;
    Token code;
    CBlock_value unit;
    return ReadToken(code) && Convert(code, unit) && unit.Query(value.m_Unit.emplace());
}

bool CToken_istring::ReadNamedValue(std::wstring_view name, CBlock_value& value) {
    // A copy of the reader serves as a bookmark: a failed attempt goes back here, so the caller
    // can try another name.
    const CToken_istring start = *this;
    Token token;
    if (ReadToken(token) && AString(token.text).CompareNoCase(name) == 0 && ReadMark(L'=') && ReadToken(token) &&
        ReadValue(token, value))
        return true;
    *this = start;
    return false;
}

// Reads blocks within blocks by recursion: ReadItems gathers the items of one block, ReadItem
// reads one of them and calls ReadItems again for an inner block.
class BlockReader {
public:
    explicit BlockReader(std::wstring_view text) : m_Text(text) {}

    // Reads the items up to the closing bracket, or up to the end of the text when `closing` is 0.
    bool ReadItems(CBlock& block, wchar_t closing, int depth) {
        // An index, not an iterator: inner blocks push to m_Items, which may move its storage.
        const auto start = std::ptrdiff_t(m_Items.size());
        const bool isWhole = ReadItemsToStack(closing, depth);
        const auto first = m_Items.begin() + start;
        // The items from `start` on belong to this block. In a{1 b{2 3} 4} the stack holds 1 2 3
        // when b closes; b takes 2 and 3 and is pushed itself, which leaves 1 b. After a failure,
        // the items read so far are kept too.
        block.m_Items.assign(std::make_move_iterator(first), std::make_move_iterator(m_Items.end()));
        m_Items.erase(first, m_Items.end());
        return isWhole;
    }

private:
    bool ReadItemsToStack(wchar_t closing, int depth) {
        while (!m_Text.IsAtEnd()) {
            if (closing && m_Text.ReadMark(closing)) return true;
            if (!ReadItem(depth)) return false;
        }
        return !closing;
    }

    bool ReadItem(int depth) {
        CToken_istring::Token token;
        if (!m_Text.ReadToken(token)) return false;
        const bool isFunc = m_Text.ReadMark(L'(');
        if (isFunc || m_Text.ReadMark(L'{')) {
            // A block at the top of the text has depth 0, so 100 levels are read and the 101st
            // fails.
            if (depth == k_MaxDepth) return false;
            CBlock block{AString(token.text)};
            block.m_IsFunc = isFunc;
            const bool isWhole = ReadItems(block, isFunc ? L')' : L'}', depth + 1);
            // An unfinished block is kept as well; the false result then ends the reading of all
            // blocks around it.
            m_Items.emplace_back(std::move(block));
            return isWhole;
        }
        AString name;
        // Only the = tells that the first token was a name and not the value.
        if (m_Text.ReadMark(L'=')) {
            name = AString(token.text);
            if (!m_Text.ReadToken(token)) return false;
        }
        CBlock_value value;
        if (!m_Text.ReadValue(token, value)) return false;
        m_Items.emplace_back(std::move(name), std::move(value));
        return true;
    }

    CToken_istring m_Text;
    std::vector<CBlock_item> m_Items;  // of all blocks that are still open; each block takes its own when it closes
};

// Replaces the items only; the block's name and kind stay.
bool CBlock::UnpackItems(std::wstring_view text) { return BlockReader(text).ReadItems(*this, 0, 0); }

bool CBlock::Unpack(std::wstring_view text) {
    // The text is read as a list of items that must consist of one block. a{1} b{2} gives the
    // block a but returns false; without a block in front, this one becomes empty.
    CBlock outer;
    const bool isWhole = outer.UnpackItems(text);
    CBlock* stored = nullptr;
    if (!outer.m_Items.empty()) {
        CBlock_item& first = outer.m_Items.front();
        stored = first.AsFunc() ? first.AsFunc() : first.AsBlock();
    }
    *this = stored ? std::move(*stored) : CBlock();
    return isWhole && stored && outer.m_Items.size() == 1;
}
}  // namespace io
