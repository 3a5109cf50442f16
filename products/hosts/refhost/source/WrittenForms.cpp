/*
 * Gives values the text in which they are written: Text for attributes, PropertyText for product
 * properties and Lines for polygons. Many library types are first written into a CBlock, which
 * Text then turns into a single line for a function or into lines that each begin with a line end.
 * Quote and Unquote are opposites and must change together. Placements and solder balls that have
 * their defaults give an empty text, which makes Record::Set leave out the entry.
 */
#include "refhost/WrittenForms.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "Dravel/ComponentProp.h"
#include "Dravel/PSPadstackDefinition.h"
#include "Dravel/Placement.h"
#include "Dravel/SFPPinInfo.h"
#include "Dravel/SimulationSetupMgr.h"
#include "Dravel/SolderBallProperty.h"
#include "LayerCollection/LCCollection.h"
#include "SimulationSettings/ExtentSettings.h"
#include "math/geometry/2dgraphics/FastPolygon.h"
#include "math/geometry/Arc.h"
#include "plinth/Block.h"
#include "plinth/TwoWayIndexMap.h"
#include "refhost/Objects.h"

namespace refhost {
namespace {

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
            // Control characters get exactly two digits, as Unquote expects: '\r' becomes \x0d.
            // Bytes of 0x80 and above belong to longer UTF-8 characters and stay as they are.
            text += k_Digits[c >> 4];
            text += k_Digits[c & 15];
        } else {
            text += c;
        }
    }
    return text += '"';
}

// Reads the packed form, because only that shows whether there is a unit.
std::string ScalarText(const io::CBlock_value& value) {
    std::wstring packed;
    value.AppendPacked(packed);
    std::string text = AString(packed).UTF8();
    if (text.ends_with("@90")) text.resize(text.size() - 3);
    // A packed text may stand between marks, as in ##"text"##. There are as many before it as behind it.
    const size_t open = text.find('"');
    if (open == std::string::npos) return text;
    const size_t close = text.rfind('"');
    // open is also the number of marks, so the rest starts behind the closing quote and as many
    // marks. For "w/2"@915 it is 0, and "@915" follows the quoted text.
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

// Writes each item after `lineStart`, or all on one line when that is empty.
void AppendItems(std::string& text, const io::CBlock& block, const std::string& lineStart) {
    bool isFirst = true;
    for (const io::CBlock_item& item : block.Items()) {
        text += !lineStart.empty() ? lineStart : isFirst ? "" : " ";
        isFirst = false;
        if (const io::CBlock_value* value = item.AsValue()) {
            if (!item.GetItemName().empty()) text += ItemName(item.GetItemName()) + '=';
            text += ScalarText(*value);
        } else if (const io::CBlock* function = item.AsFunc()) {
            // A function stays on one line even within a block of lines, because Text writes its
            // items with an empty lineStart.
            text += Text(*function);
        } else {
            text += ItemName(item.GetItemName());
            if (lineStart.empty()) text += '{';
            AppendItems(text, *item.AsBlock(), lineStart.empty() ? lineStart : lineStart + "  ");
            if (lineStart.empty()) text += '}';
        }
    }
}

// The text of what the record writes into an empty block or function.
std::string ExchangedText(auto record, io::CBlock block = io::CBlock()) {
    // The record is taken by value, so the exchange runs on a copy and the caller's object stays
    // as it was.
    record.DoDataExchange(block, /*read=*/false);
    return Text(block);
}

// These tell whether both would be written alike. Nearly all placements in space are the default, and writing them
// takes long.
bool IsSame(bool a, bool b) { return a == b; }
bool IsSame(const Value& a, const Value& b) {
    // -0.0 equals 0.0 but is written as "-0", so the signs are compared too.
    return a == b && a.GetUnits() == b.GetUnits() && std::signbit(a.GetValue()) == std::signbit(b.GetValue());
}
bool IsSame(const geom::VPos3D& a, const geom::VPos3D& b) {
    return IsSame(a.X, b.X) && IsSame(a.Y, b.Y) && IsSame(a.Z, b.Z);
}

template <class Placement>
bool IsDefault(const Placement& placement) {
    static const Placement k_Default;
    bool isDefault = true;
    // Fields calls this for the members in turn; after the first difference the rest isn't
    // compared.
    const auto compare = [&](const wchar_t*, auto member) {
        isDefault = isDefault && IsSame(placement.*member, k_Default.*member);
    };
    Placement::Fields(compare);
    return isDefault;
}

// Drops the unit of a plain number, so a zero length is written as 0, while an expression keeps
// it, as in "w / 2"@915.
std::string Coordinate(const Value& value) { return value.IsPlainNumber() ? Text(value.GetValue()) : Text(value); }

}  // namespace

std::string Text(double number) {
    if (std::isnan(number)) return "nan";  // its sign depends on the machine
    char text[32];
    // to_chars gives the shortest text that reads back as the same double, so 0.1 + 0.2 shows as
    // 0.30000000000000004. The longest, such as -1.7976931348623157e+308, has 24 characters and
    // fits.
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
    // A null object still gives "-", which keeps its place in a list.
    return object ? dynamic_cast<const Item&>(*object).GetReference() : "-";
}

std::string Text(const tovkern::INet* net) { return net ? static_cast<const Net*>(net)->GetNameText() : "-"; }

// Indents by two spaces for a level, and only after a line end: text before the first one
// continues the current line. Spaces that already follow a line end are kept, so blocks can be
// nested by repeated calls.
void AppendLines(std::string& text, std::string_view lines, int level) {
    for (const char c : lines) {
        if (c == '\n')
            text.append(1, '\n').append(size_t(level) * 2, ' ');
        else
            text += c;
    }
}

std::string PropertyText(int value) { return Text(value); }

std::string PropertyText(double value) {
    const std::string text = Text(value);
    // A whole number gets ".0" so that Record::GetProperty can tell it from an int: 7 becomes
    // "7.0". Texts such as 1e+300 or inf contain other characters and stay.
    return text.find_first_not_of("-0123456789") == std::string::npos ? text + ".0" : text;
}

std::string PropertyText(const AString& value) { return Text(value); }

AString Unquote(std::string_view text) {
    std::string utf8;
    // Leaves out the first and last character, which must be the quotes that Quote has set.
    for (size_t i = 1; i + 1 < text.size(); ++i) {
        if (text[i] != '\\') {
            utf8 += text[i];
        } else if (text[++i] == 'n') {
            utf8 += '\n';
        } else if (text[i] == 'x') {
            int code = 0;
            std::from_chars(text.data() + i + 1, text.data() + i + 3, code, 16);
            utf8 += char(code);
            // i now stands on the second digit, and the loop moves past it.
            i += 2;
        } else {
            utf8 += text[i];
        }
    }
    return {utf8, i18n::kUTF8};
}

std::string Lines(const CFastPolygon& polygon) {
    std::string text;
    for (int i = 0; i < polygon.GetPointCount(); ++i) {
        const geom::VPoint entry = polygon.GetVPoint(i);
        // A control point has one number, marked by "~"; other points have two.
        text += entry.IsControlPt() ? "\n~" + Coordinate(entry.GetX())
                                    : "\n" + Coordinate(entry.GetX()) + " " + Coordinate(entry.GetY());
    }
    for (const CFastPolygon& hole : polygon.GetHoles()) {
        text += "\nhole";
        // A hole is written like an outline of its own, one level deeper than its heading.
        AppendLines(text, Lines(hole), 1);
    }
    return text;
}

std::string Text(const geom::Arc& arc) {
    const geom::Point start = arc.GetStart(), end = arc.GetEnd();
    return Text(std::vector{start.m_X, start.m_Y, end.m_X, end.m_Y, arc.GetHeight().ToDouble()});
}

// Every component has a placement. So its members are written directly, which is faster than making a block first.
std::string Text(const VTransformation& placement) {
    if (IsDefault(placement)) return {};
    std::string text = "f(";
    const auto append = [&](const AString& name, auto member) {
        text.append(name.UTF8()).append(1, '=').append(Text(placement.*member)).append(1, ' ');
    };
    VTransformation::Fields(append);
    // The members each ended with a space, and the last of these becomes the closing bracket:
    // f(x=0.01@915 y=0 r=0@51 s=1 m=false).
    text.back() = ')';
    return text;
}

std::string Text(const VTransform3D& placement) {
    return IsDefault(placement) ? "" : ExchangedText(placement, io::CBlock_func(L"t3d"));
}

std::string Text(const SolderBallProperty& ball) {
    static const std::string k_Default = ExchangedText(SolderBallProperty(), io::CBlock_func(L"sbo"));
    // Compared as text, so a ball shows up as soon as one member is written differently, and then
    // with its defaults too.
    const std::string text = ExchangedText(ball, io::CBlock_func(L"sbo"));
    return text == k_Default ? "" : text;
}

std::string Text(const SFPPinInfo& pin) { return ExchangedText(pin); }
std::string Text(const ExtentSettings& extents) { return ExchangedText(extents); }

std::string Text(const PSPadstackDefinition& definition) {
    io::CBlock block;
    definition.Write(block);
    return Text(block);
}

std::string Text(const tov::ComponentProp& properties) {
    io::CBlock_func func(L"componentProp");
    // The exchange runs on a clone, because properties is const.
    properties.Clone()->DoDataExchange(func, /*read=*/false);
    return Text(func);
}

std::string Text(const LCCollection& layers) {
    io::CBlock block;
    if (layers.CountComponentLayers() > 0)
        layers.WriteWithComponents(block);
    else
        layers.Write(block);
    return Text(block);
}

// The stored form has all settings of a setup in one packed text, which nobody could read or compare line by line.
std::string Text(const SimulationSetupMgr& setups) {
    io::CBlock stored, shown;
    setups.Write(stored);
    for (const io::CBlock_item& setup : stored.Items()) {
        io::CBlock& lines = shown.AddBlock(setup.GetItemName());
        for (const io::CBlock_item& item : setup.AsFunc()->Items()) {
            // A "v" that can't be unpacked is shown as stored, like the items with other names.
            if (io::CBlock info; item.GetItemName() == L"v" && info.Unpack(item.AsValue()->GetText()))
                lines.Add(std::move(info));
            else
                lines.Add(item.GetItemName(), *item.AsValue());
        }
    }
    return Text(shown);
}

}  // namespace refhost
