#pragma once

#include <concepts>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "tovkern/IConnObj.h"

namespace refhost {

// Values as they are written, in UTF-8.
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
std::string Text(const tovkern::IConnObj* object);  // its word and id; "-" for null, also below
std::string Text(const tovkern::INet* net);         // its name
template <class T>
std::string Text(const std::vector<T>& list) {
    std::string text;
    for (const T& element : list) {
        if (&element != list.data()) text += ',';
        text += Text(element);
    }
    return text;
}

// Text of several lines has a line end before each, so that it can follow any line; this indents it as well.
void AppendLines(std::string& text, std::string_view lines, int level);

// The attributes of an object. What nobody asks back is kept as the text in which it will be written: one string of
// "\nkey=value" entries, ordered by key. That takes less room than the values, and there can be millions of objects.
class Record {
public:
    // One value, or several with commas between. Attributes that are 0, false, null or empty are not shown.
    void Put(std::string_view key, const auto&... values) {
        const std::string texts[] = {Text(values)...};
        bool isShown = false;
        std::string all;
        for (const std::string& text : texts) {
            if (&text != texts) all += ',';
            all += text;
            isShown = isShown || !IsNothing(text);
        }
        Set(key, isShown ? all : std::string());
    }
    void PutLayer(std::string_view key, int layerId);       // here 0 is a layer like any other
    void Set(std::string_view key, std::string_view text);  // text as it will be written; an empty one removes
    std::string_view Find(std::string_view key) const;      // text as it will be written, or empty

    // Product properties are shown whatever they hold, in texts that tell their type.
    void SetProperty(int product, int attribute, std::string_view text);
    bool GetProperty(int product, int attribute, int& value) const;  // false: absent or of another type
    bool GetProperty(int product, int attribute, double& value) const;
    bool GetProperty(int product, int attribute, AString& value) const;

    void Write(std::string& text, int level) const;  // behind a line of that level; blocks go below it

private:
    static bool IsNothing(std::string_view text);
    std::pair<size_t, size_t> Locate(std::string_view key) const;  // where its entry begins and ends, or would stand

    std::string m_Entries;
};
std::string PropertyText(int value);
std::string PropertyText(double value);
std::string PropertyText(const AString& value);

}  // namespace refhost
