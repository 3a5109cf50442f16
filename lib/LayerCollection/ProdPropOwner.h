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

// Base of what carries properties that belong to single products of the host and mean nothing here.
class ProdPropOwner {
public:
    bool GetProdProp(int product, unsigned attribute, AString& value) const;  // false: not set, `value` unchanged
    bool SetProdProp(int product, unsigned attribute, const AString& value);  // false for a negative product
    bool HasProdProps() const { return !m_ProdProps.empty(); }

    // One sub-block "TOVProdN" for each product. Reading adds to what is there and passes over what it cannot use.
    void WriteProdProps(io::CBlock& block) const;
    void ReadProdProps(const io::CBlock& block);
    // The same as one packed text under "pps"; nothing is written when there are no properties.
    void ExchangeProdPropText(io::CBlock& item, bool read);

private:
    // By product, then by the decimal text of the attribute. Stored product numbers may be huge: no vector.
    std::map<int, std::map<AString, AString>> m_ProdProps;
};

}  // namespace tov
