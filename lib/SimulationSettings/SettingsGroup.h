#pragma once

#include "plinth/Exchange.h"

// A group of settings consists of members with their defaults, and of a list of these members (see plinth/Fields.h).
// From the list this base class makes all the rest: the stored form, the comparison and the tagged text.
//
//     struct FanSettings : SettingsGroup<FanSettings> {
//         static constexpr auto k_ItemName = L"FanSettings";
//         int Speed = 3;
//         static void Fields(auto& f) { f(L"Speed", &S::Speed); }
//     };
//
// The bodies of the functions stand in source/Walks.h. One source instantiates them for each group, so that no other
// has to compile them.
template <class Self>
class SettingsGroup : public io::CStreamio_block_object {
public:
    AString GetItemName() const override { return Self::k_ItemName; }

    // Exchanges every key. A missing or bad key leaves its field alone. Returns the last result other than kReadOk.
    io::ReadError DoDataExchange(io::CBlock& block, bool read) override;

    // Compares texts without regard to case, and doubles apart from rounding, unless the list says otherwise.
    bool operator==(const SettingsGroup& other) const;

    virtual AString GetXMLString() const;  // the fields, within a tag of the item name

protected:
    using S = Self;

    // A group may give these two constants other values.
    enum Form {
        k_OwnBlock,  // the fields stand in a block of their own within the given one
        k_Element,   // the fields stand in the given block itself, as those of list elements do
        k_List       // the only field is a list, whose block and tag also serve as those of the group
    };
    static constexpr Form k_Form = k_OwnBlock;
    // The name of the block within which older files have the block of the group. If there is such a name, a missing
    // group is no error.
    static constexpr const wchar_t* k_OlderOwner = nullptr;

    // Exchanges the fields, for groups whose DoDataExchange does more. Returns the block of the fields, or null when it
    // is missing.
    io::CBlock* ExchangeGroup(io::CBlock& block, bool read);
};
