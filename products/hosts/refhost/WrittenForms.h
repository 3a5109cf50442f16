#pragma once

#include <concepts>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "tovkern/IConnObj.h"

// Values as the host writes them, in UTF-8; TEXT.md describes the forms.
namespace refhost {

template <std::integral T>
std::string Text(T number) {
    if constexpr (std::same_as<T, bool>)
        return number ? "true" : "false";
    else
        return std::to_string(number);
}
std::string Text(double number);            // the shortest text that reads back to the same number
std::string Text(const AString& text);      // in quotes
std::string Text(const Value& value);       // the SI amount or the expression, with its unit code
std::string Text(const io::CBlock& block);  // a function on one line; a block as lines, without its name
std::string Text(const base::TwoWayIndexMap& map);
std::string Text(const std::map<int, int>& map);
std::string Text(const tovkern::IConnObj* object);  // the word for its kind, and its id; "-" for null
std::string Text(const tovkern::INet* net);         // its name; "-" for null
std::string Text(const geom::Arc& arc);

// These write block forms. The first three return an empty text for an object that has nothing but defaults.
std::string Text(const VTransformation& placement);
std::string Text(const VTransform3D& placement);
std::string Text(const SolderBallProperty& ball);
std::string Text(const SFPPinInfo& pin);
std::string Text(const PSPadstackDefinition& definition);
std::string Text(const tov::ComponentProp& properties);
std::string Text(const LCCollection& layers);
std::string Text(const SimulationSetupMgr& setups);
std::string Text(const ExtentSettings& extents);

template <class T>
std::string Text(const std::vector<T>& list) {
    std::string text;
    for (const T& element : list) {
        if (&element != list.data()) text += ',';
        text += Text(element);
    }
    return text;
}

// Product properties, in texts that tell their type.
std::string PropertyText(int value);
std::string PropertyText(double value);
std::string PropertyText(const AString& value);

AString Unquote(std::string_view text);  // reads what Text wrote in quotes

// Writes each entry on a line of its own, after a line end: "x y" for a vertex, "~height" for an arc. A hole follows as
// "hole", with its entries indented by two blanks.
std::string Lines(const CFastPolygon& polygon);

// Appends lines and indents them. Each line begins with its line end, so that it can follow any other.
void AppendLines(std::string& text, std::string_view lines, int level);

}  // namespace refhost
