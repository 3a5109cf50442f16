/*
 * Packs a material with properties, attached data and a thermal modifier into text, reads it into
 * another material, and compares the two. A damaged block is then read to see what survives.
 */
#include "plinth/Material.h"

#include <gtest/gtest.h>

#include "scratch/Records.h"

TEST(Material, ComesBackWhole) {
    // The quotes in the name must survive being packed inside quoted text.
    CMaterial material(L"FR4 \"fast\"");
    material.SetProperty(3, CMatProperty::kSimple).components[0] = Value(4.4, Units::kNone);
    material.SetProperty(5, CMatProperty::kTensor).components[8] = Value(L"Freq * 2", 15);
    material.m_AttachedData[2] = {{1e9, 2e9}, {4.4, 4.3}, {0.02, 0.021}, Value(1, 90), Value(2, 90)};
    material.m_ThermalModifiers[{5, 1}].text = L"1 + 0.1 * T";
    const AString packed = material.Pack();

    CMaterial read(L"copy");
    // Unpacking replaces what was there, so property 4 must be gone afterwards.
    read.SetProperty(4, CMatProperty::kSimple);
    EXPECT_TRUE(read.Unpack(packed));
    EXPECT_EQ(read.GetProperty(4), nullptr);
    EXPECT_EQ(read.GetProperty(5)->components[8], Value(L"Freq * 2", 15));
    EXPECT_EQ(read.m_AttachedData[2].lossTangents[1], 0.021);
    CMaterial sameName(L"FR4 \"fast\"");
    sameName.CopyFrom(read);
    // Equal text also covers the parts that aren't checked one by one above.
    EXPECT_EQ(sameName.Pack(), packed);

    io::CBlock damaged =
        test::Unpack(L"m{prop(id=3 shape=2 0=1) freq(id=2 frequencies(1 2) permittivities() lossTangents())}");
    // The freq entry has two frequencies but no permittivities. Neither entry is kept, nor is the
    // earlier content.
    EXPECT_EQ(read.Read(damaged), io::kReadPartly);
    EXPECT_TRUE(read.m_Properties.empty() && read.m_AttachedData.empty());
}
