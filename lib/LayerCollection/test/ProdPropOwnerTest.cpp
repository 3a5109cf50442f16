/*
 * Stores properties by product and attribute number, then checks that they survive as blocks and
 * as packed text. Reading into an owner that already holds properties must merge, and must pass
 * over entries it can't use.
 */
#include "LayerCollection/ProdPropOwner.h"

#include <gtest/gtest.h>

namespace {

AString Get(const tov::ProdPropOwner& owner, int product, unsigned attribute) {
    // Stays in place if no property is found, so an absent one can be told from an empty one.
    AString value = L"(none)";
    owner.GetProdProp(product, attribute, value);
    return value;
}

TEST(ProdPropOwner, TravelsAsBlocksAndAsText) {
    tov::ProdPropOwner owner;
    io::CBlock nothing;
    owner.ExchangeProdPropText(nothing, false);
    EXPECT_TRUE(nothing.Items().empty());

    EXPECT_FALSE(owner.SetProdProp(-1, 1, L"x"));
    EXPECT_TRUE(owner.SetProdProp(0, 32, L"a \"quoted\" text"));
    EXPECT_TRUE(owner.SetProdProp(2000000000, 7, L"far"));

    io::CBlock block;
    owner.WriteProdProps(block);
    // One block for each product, 0 and 2000000000; the refused product -1 left nothing behind.
    ASSERT_EQ(block.Items().size(), 2u);
    EXPECT_EQ(block.Items()[1].GetItemName(), L"TOVProd2000000000");

    io::CBlock packed;
    owner.ExchangeProdPropText(packed, false);
    tov::ProdPropOwner copy;
    copy.ExchangeProdPropText(packed, true);
    EXPECT_EQ(Get(copy, 0, 32), L"a \"quoted\" text");
    EXPECT_EQ(Get(copy, 2000000000, 7), L"far");
}

TEST(ProdPropOwner, ReadingMergesAndSkipsWhatItCannotUse) {
    tov::ProdPropOwner owner;
    owner.SetProdProp(5, 12, L"off");
    owner.SetProdProp(5, 13, L"kept");

    io::CBlock block;
    io::CBlock& product = block.AddBlock(L"TOVProd5");
    // Leading zeros don't matter: "012" is attribute 12, not octal, and replaces "off". The number
    // 4 for attribute 13 isn't text, so "kept" stays.
    product.Add(L"012", L"on");
    product.Add(L"name", L"x");
    product.Add(L"13", 4);
    block.AddBlock(L"TOVProdFive").Add(L"13", L"x");
    block.AddBlock(L"TOVProd-5").Add(L"13", L"x");
    block.AddBlock(L"Other5").Add(L"13", L"x");
    owner.ReadProdProps(block);
    EXPECT_EQ(Get(owner, 5, 12), L"on");
    EXPECT_EQ(Get(owner, 5, 13), L"kept");
}

}  // namespace
