/*
 * Converts between the texts kept in stored objects and the values that the host works with, and
 * translates numbers of element kinds into host types and names. Packed texts are read through
 * UnpackText_G, which warns of damage and returns what could be read; mappings and placements are
 * then filled from its block. ReadPlacement and WritePlacement serve both the plain and the 3D
 * transformation through the same DoDataExchange, whose flag gives the direction. The functions
 * share nothing but constant tables, so they can be called in any order.
 */
#include "EKUtil.h"

#include <algorithm>

#include "Database.h"
#include "Dravel/Placement.h"
#include "HandlerSet.h"
#include "plinth/Report.h"

namespace ponx {

namespace {

constexpr char k_File[] = "products/translators/Pontis/source/EKUtil";
constexpr AssertSource Assert{k_File};

constexpr std::string_view k_EscapedChars = "#*,/:[]";
constexpr char k_HexDigits[] = "0123456789abcdef";

int GetHexValue(char digit) {  // -1: not a hexadecimal digit
    if (digit >= '0' && digit <= '9') return digit - '0';
    // Setting this bit turns a capital letter into its small one, so 'B' and 'b' both give 11.
    const char lower = char(digit | 0x20);
    return lower >= 'a' && lower <= 'f' ? lower - 'a' + 10 : -1;
}

struct ElementKind {
    const wchar_t* name;  // null: the kind has no name
    int tovType;          // tovkern::Kind; -1: the host has no such objects
};
// The position in the table is the number of the kind, so a row must not be moved or left out: row
// 18 is "Via", a padstack instance. Name and type are independent, and row 26 has a type but no
// name.
constexpr ElementKind k_ElementKinds[] = {
    {L"cell", -1},
    {L"rect", tovkern::kPrimitive},
    {L"line", tovkern::kPrimitive},
    {L"poly", tovkern::kPrimitive},
    {L"circle", tovkern::kPrimitive},
    {L"arc", tovkern::kPrimitive},
    {L"text", tovkern::kPrimitive},
    {L"Port", tovkern::kTerminal},
    {L"Handle", tovkern::kPrimitive},
    {L"Measurement", tovkern::kPrimitive},
    {L"circle void", tovkern::kPrimitive},
    {L"line void", tovkern::kPrimitive},
    {L"rect void", tovkern::kPrimitive},
    {L"poly void", tovkern::kPrimitive},
    {L"Port Instance", tovkern::kPortInstance},
    {L"Port Instance Port", tovkern::kTerminal},
    {L"Edge Port", tovkern::kTerminal},
    {L"Pin", tovkern::kTerminal},
    {L"Via", tovkern::kPadstackInstance},
    {L"Component", tovkern::kComponent},
    {L"Violation", -1},
    {L"CS", tovkern::kGroup},
    {L"S3D", tovkern::kGroup},
    {L"ComponentGroup", tovkern::kGroup},
    {L"Plg", tovkern::kPrimitive},
    {L"Plg void", tovkern::kPrimitive},
    {nullptr, tovkern::kTerminal},
    {L"PinGroup", tovkern::kPinGroup},
    {nullptr, -1},
    {L"VCP", tovkern::kGroup},
    {L"Net", tovkern::kNet},
    {L"NetClass", tovkern::kNetClass},
    {L"DiffPair", tovkern::kDifferentialPair},
    {L"Bondwire", tovkern::kPrimitive},
    {nullptr, -1},
    {nullptr, -1},
    {L"board bend", tovkern::kPrimitive},
};

ElementKind GetElementKind(int kind) {
    // The test for negative numbers comes before the conversion to size_t, which would turn them
    // into huge ones. Numbers outside the table get neither a name nor a type.
    return kind >= 0 && size_t(kind) < std::size(k_ElementKinds) ? k_ElementKinds[kind] : ElementKind{nullptr, -1};
}

template <class Placement>
void ReadPlacement(const oaString& text, Placement& placement) {
    // An object without a stored placement keeps the values that the caller put in.
    if (text.empty()) return;
    io::CBlock func = UnpackOAString_G(text);
    placement.DoDataExchange(func, true);
}

// Takes a copy, so DoDataExchange, which also serves for reading, has an object of its own while
// the callers pass constant ones.
template <class Placement>
oaString WritePlacement(Placement placement) {
    io::CBlock_func func(L"f");
    placement.DoDataExchange(func, false);
    return func.Pack().UTF8();
}

}  // namespace

void EnsureTOVObject_G(const oaObject* object) {
    if (!Assert(object, "0", 142)) throw tov::Exception{L"TOV object is null."};
}

bool IsAbsolutePath_G(const oaString& path) {
    // A colon in second place is enough, so "C:lib" counts as absolute just like "C:/lib" and
    // "/lib", while "lib/a" and an empty path don't.
    return !path.empty() && (IsPathSeparator_G(path[0]) || (path.size() > 1 && path[1] == ':'));
}

oaString AStringToOAString_G(const AString& text) { return text.UTF8(); }

void OAStringToAString_G(const oaString& text, AString& result, const Database* database) {
    result = DecodeOAString_G(text, database);
}

void OAStringToValue_G(const oaString& text, Value& value, const Database* database) {
    value = Value(DecodeOAString_G(text, database), Units::kNone);
}

oaString ValueToOAString_G(const Value& value) { return value.GetSIText().UTF8(); }

void WarnOfMeaninglessTexts_G(const MeaninglessTexts& texts, const AString& place) {
    static constinit HandlerSite site{"ponx::WarnOfMeaninglessTexts_G", k_File, __LINE__};
    constexpr size_t k_Shown = 10;
    if (texts.Get().empty()) return;
    AString names;
    size_t shown = 0;
    for (const AString& name : texts.Get()) {
        // The counter is compared before it is raised, so ten names are listed in full and only an
        // eleventh is replaced by "and others".
        if (shown++ == k_Shown) {
            names += L" and others";
            break;
        }
        names += (names.empty() ? L"" : L", ") + name;
    }
    Warn_F(site, L"Quantities in " + place + L" count as 0, since nobody knows what these mean: " + names);
}

io::CBlock UnpackText_G(const AString& text) {
    static constinit HandlerSite site{"ponx::UnpackText_G", k_File, __LINE__};
    constexpr size_t k_Shown = 40;
    io::CBlock block;
    // An empty text isn't damaged and gives an empty block without a warning.
    if (!text.empty() && !block.Unpack(text)) {
        // The warning quotes at most 40 characters, with control characters such as line breaks
        // turned into spaces.
        std::wstring beginning(std::wstring_view(text).substr(0, k_Shown));
        std::ranges::replace_if(
            beginning, [](wchar_t c) { return c < L' '; }, L' ');
        Warn_F(site,
               L"A stored text is damaged; what follows the damage is left out. It begins: " + AString(beginning));
    }
    return block;
}

io::CBlock UnpackOAString_G(const oaString& text) { return UnpackText_G(AString(text, i18n::kUTF8OrSystem)); }

void OAStringToIndexMap_G(const oaString& text, base::TwoWayIndexMap& map) {
    // Must come before the mappings are broken, or an object without a stored text would lose
    // those that the map already has.
    if (text.empty()) return;
    map.BreakAllMappings();
    map.ReadFromBlock(UnpackOAString_G(text));
}

oaString IndexMapToOAString_G(const base::TwoWayIndexMap& map) {
    io::CBlock block;
    map.WriteToBlock(block);
    return block.Pack().UTF8();
}

void OAStringToTransform_G(const oaString& text, VTransformation& placement) { ReadPlacement(text, placement); }
oaString TransformToOAString_G(const VTransformation& placement) { return WritePlacement(placement); }
void OAStringToTransform3D_G(const oaString& text, VTransform3D& placement) { ReadPlacement(text, placement); }
oaString Transform3DToOAString_G(const VTransform3D& placement) { return WritePlacement(placement); }

oaString EscapeOAName_G(const AString& name) {
    oaString escaped;
    for (const char c : name.UTF8()) {
        // '#' is among the escaped characters itself, so one in the original name can't be
        // mistaken for the start of an escape when reading.
        if (k_EscapedChars.find(c) == k_EscapedChars.npos) {
            escaped += c;
        } else {
            escaped += '#';
            // For ',' with the code 0x2c this writes "2c", so "a,b" becomes "a#2cb". Only ASCII
            // characters get here, so the shifted value is never negative, even where char is
            // signed.
            escaped += k_HexDigits[c >> 4];
            escaped += k_HexDigits[c & 15];
        }
    }
    return escaped;
}

AString UnescapeOAName_G(const oaString& escaped) {
    std::string bytes;
    for (size_t i = 0; i < escaped.size(); ++i) {
        // An escape needs two more characters after the '#'. If they are missing or aren't
        // hexadecimal digits, the '#' is kept as an ordinary character: "a#2" stays "a#2".
        const bool isEscape = escaped[i] == '#' && i + 2 < escaped.size();
        const int high = isEscape ? GetHexValue(escaped[i + 1]) : -1, low = isEscape ? GetHexValue(escaped[i + 2]) : -1;
        if (high < 0 || low < 0) {
            bytes += escaped[i];
        } else {
            // In "a#2cb" the digits 2 and 12 give 0x2c, a comma. Skipping them makes the loop go
            // on at "b".
            bytes += char(high << 4 | low);
            i += 2;
        }
    }
    // Decoded only when all bytes are together, since one character can take several bytes in
    // UTF-8.
    return {bytes, i18n::kUTF8OrSystem};
}

int ElemKindToTOVType_G(int elementKind) {
    const int type = GetElementKind(elementKind).tovType;
    // Kinds without a host type are reported, but the caller still gets -1 and has to deal with
    // it.
    Assert(type >= 0, "Elem kind not map to tov type.");
    return type;
}

AString GetElemKindName_G(int elementKind) {
    const wchar_t* name = GetElementKind(elementKind).name;
    // Numbers outside the table and rows without a name are reported and share the same substitute
    // text, so the result is never built from null.
    return Assert(name, "There is something to do here!") ? name : L"invalid element kind!";
}

}  // namespace ponx
