#pragma once

#include <map>

#include "plinth/Block.h"

// A typed default of a product property. Layers and other owners keep the properties themselves as text.
struct ProdPropValue {
    enum Type : int { k_Int, k_Double, k_Text };
    ProdPropValue() = default;
    explicit ProdPropValue(const AString& value) : type(k_Text), text(value) {}

    Type type = k_Int;
    int integer = 0;
    double number = 0;
    AString text;
};

namespace tov {

// A base class for objects that carry properties for single products of the host. Nothing here knows what these mean.
class ProdPropOwner {
public:
    bool GetProdProp(int product, unsigned attribute, AString& value) const;  // false: not set, `value` unchanged
    bool SetProdProp(int product, unsigned attribute, const AString& value);  // false for a negative product
    bool HasProdProps() const { return !m_ProdProps.empty(); }

    // The block has a sub-block "TOVProdN" for each product. Reading adds to the properties that are there and skips
    // items that it cannot use.
    void WriteProdProps(io::CBlock& block) const;
    void ReadProdProps(const io::CBlock& block);
    // Reads or writes the same as one packed text under "pps". Without properties it writes nothing.
    void ExchangeProdPropText(io::CBlock& item, bool read);

private:
    // By product, then by the decimal text of the attribute. This is a map because stored product numbers may be huge.
    std::map<int, std::map<AString, AString>> m_ProdProps;
};

}  // namespace tov
