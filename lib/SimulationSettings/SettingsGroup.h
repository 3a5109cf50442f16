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
// The bodies of the functions are in source/Walks.h. For each group, a single source file instantiates them, so the
// other files need not compile them.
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
        k_OwnBlock,  // the fields are in a block of their own within the given block
        k_Element,   // the fields are directly in the given block, which is the form of list elements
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
