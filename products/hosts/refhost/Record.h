#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "refhost/TightText.h"
#include "refhost/WrittenForms.h"

namespace refhost {

// The attributes of an object. Values that no caller reads back are kept as the text that will be written: one string
// of "\nkey=value" entries, ordered by key. That takes less room than the values, and there can be millions of objects.
class Record {
public:
    Record() = default;
    explicit Record(std::pmr::memory_resource* memory) : m_Entries(memory) {}

    // Sets an attribute to one value, or to several with commas between them. Attributes that are 0, false, null or
    // empty are not shown.
    void Put(std::string_view key, const auto& value, const auto&... more) {
        std::string all = Text(value);
        bool isShown = !IsNothing(all);
        [[maybe_unused]] const auto add = [&](const std::string& text) {
            all.append(1, ',').append(text);
            isShown = isShown || !IsNothing(text);
        };
        (add(Text(more)), ...);
        Set(key, isShown ? all : std::string_view());
    }
    void PutLayer(std::string_view key, int layerId);       // shows 0 too, which is a layer like any other
    void Set(std::string_view key, std::string_view text);  // text as it will be written; an empty one removes the key
    std::string_view Find(std::string_view key) const;      // text as it will be written, or empty

    // Product properties are always shown, even when they are 0 or empty. Their texts tell their type.
    void SetProperty(int product, int attribute, std::string_view text);
    bool GetProperty(int product, int attribute, int& value) const;  // false: absent or of another type
    bool GetProperty(int product, int attribute, double& value) const;
    bool GetProperty(int product, int attribute, AString& value) const;

    // Continues the last line of `text`, which is indented by `level`. Blocks go on lines below it.
    void Write(std::string& text, int level) const;

private:
    static bool IsNothing(std::string_view text);
    // Where the entry of a key begins and ends. For a missing key, both are the place where its entry belongs.
    std::pair<size_t, size_t> Locate(std::string_view key) const;

    TightText m_Entries;
};

}  // namespace refhost
