/*
 * Stores text properties by product and attribute number, and saves and restores them.
 * WriteProdProps gives each product a block whose name ends in its number, and ReadProdProps
 * recognises the blocks by that name. ExchangeProdPropText packs those blocks into a single text
 * item.
 */
#include "LayerCollection/ProdPropOwner.h"

#include "plinth/Exchange.h"

namespace tov {

namespace {
const AString k_ProductBlock = L"TOVProd";  // followed by the product number

AString GetKey_F(int attribute) { return AString::Format(L"%d", attribute); }
}  // namespace

bool ProdPropOwner::GetProdProp(int product, unsigned attribute, AString& value) const {
    const auto props = m_ProdProps.find(product);
    if (props == m_ProdProps.end()) return false;
    // Reading and writing both go through int, so they agree on the key even for large attributes:
    // 4294967295 is stored as "-1" with 32-bit int.
    const auto prop = props->second.find(GetKey_F(int(attribute)));
    if (prop == props->second.end()) return false;
    value = prop->second;
    return true;
}

bool ProdPropOwner::SetProdProp(int product, unsigned attribute, const AString& value) {
    if (product < 0) return false;
    m_ProdProps[product][GetKey_F(int(attribute))] = value;
    return true;
}

void ProdPropOwner::WriteProdProps(io::CBlock& block) const {
    for (const auto& [product, props] : m_ProdProps) {
        io::CBlock& stored = block.AddBlock(k_ProductBlock + GetKey_F(product));
        for (const auto& [attribute, value] : props) stored.Add(attribute, value);
    }
}

void ProdPropOwner::ReadProdProps(const io::CBlock& block) {
    // Adds to what is there: equal keys are overwritten and others stay. Items whose name or value
    // does not fit are skipped.
    for (const io::CBlock_item& item : block.Items()) {
        const io::CBlock* stored = item.AsBlock();
        int product;
        if (!stored || !stored->Name().Match(k_ProductBlock + L"*") ||
            !stored->Name().Mid(k_ProductBlock.size()).IsNumber(product))
            continue;
        for (const io::CBlock_item& prop : stored->Items()) {
            const io::CBlock_value* value = prop.AsValue();
            int attribute;
            AString text;
            if (value && prop.GetItemName().IsNumber(attribute) && value->Query(text))
                SetProdProp(product, unsigned(attribute), text);
        }
    }
}

void ProdPropOwner::ExchangeProdPropText(io::CBlock& item, bool read) {
    io::CBlock block(L"pp");
    AString text;
    if (read) {
        io::DoDataExchange(item, read, L"pps", text);
        // Nothing is written for an owner without properties, so empty text is a normal case and
        // leaves the owner unchanged.
        if (text.empty()) return;
        block.Unpack(text);
        ReadProdProps(block);
    } else if (HasProdProps()) {
        WriteProdProps(block);
        text = block.Pack();
        io::DoDataExchange(item, read, L"pps", text);
    }
}

}  // namespace tov
