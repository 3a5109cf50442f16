#pragma once

#include "plinth/Exchange.h"

// A group of settings is its members with their defaults, and a list of them (see plinth/Fields.h). This base makes
// the rest of that list: the stored form, the comparison and the tagged text.
//
//     struct FanSettings : SettingsGroup<FanSettings> {
//         static constexpr auto k_ItemName = L"FanSettings";
//         int Speed = 3;
//         static void Fields(auto& f) { f(L"Speed", &S::Speed); }
//     };
//
// The bodies stand in source/Walks.h, and one source makes them for each group, so that includers compile none.
template <class Self>
class SettingsGroup : public io::CStreamio_block_object {
public:
    AString GetItemName() const override { return Self::k_ItemName; }

    // Every key is tried, and one that is missing or bad leaves its field. The last result other than kReadOk counts.
    io::ReadError DoDataExchange(io::CBlock& block, bool read) override;

    // Texts without regard to case and doubles but for rounding, unless the list says otherwise.
    bool operator==(const SettingsGroup& other) const;

    virtual AString GetXMLString() const;  // the fields, within a tag of the item name

protected:
    using S = Self;

    // A group may give these two constants other values.
    enum Form {
        k_OwnBlock,  // it opens a block of its name in the one that it is given
        k_Element,   // it works in the block that it is given, as the elements of lists do
        k_List       // its one field is a list, whose block and tag are also those of the group
    };
    static constexpr Form k_Form = k_OwnBlock;
    // The block in which older files have that of the group. Where there is one, a missing group is no error.
    static constexpr const wchar_t* k_OlderOwner = nullptr;

    // The exchange, for groups that add to it. Answers the block of the fields; null when there is none.
    io::CBlock* ExchangeGroup(io::CBlock& block, bool read);
};
