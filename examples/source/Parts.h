#pragma once

#include "Library.h"

// The parts of the example database, in the order in which they are written. They refer to each other by these numbers
// and names. `database` is the directory, with a separator at its end.
namespace ponx::example {

enum LayerId : int {  // objects refer to their layer by these
    k_TopCopper = 1,
    k_UpperPrepreg,
    k_GroundPlane,
    k_Core,
    k_PowerPlane,
    k_LowerPrepreg,
    k_BottomCopper,
    k_TopSilkscreen,
    k_TopMask,
    k_BottomMask,
    k_BoardOutline
};
void WriteStackup(oaTech* tech);

// The padstack library: what vias and pins are made of.
void WritePadstacks(const AString& database);

// Via definitions tie padstacks to the layers of one library. Vias and pins name them.
inline constexpr char k_Via[] = "VIA", k_DrilledVia[] = "VIA_DRILLED", k_ChipPad[] = "PAD_0402", k_Ball[] = "BALL",
                      k_Pin[] = "PIN";
void WriteViaDefs(oaTech* tech);

// The footprint library: a cell for each kind of component, with its pins.
inline constexpr char k_Capacitor[] = "C0402", k_Chip[] = "BGA4", k_Connector[] = "HEADER4",
                      k_TestPoint[] = "TESTPOINT";
void WriteFootprints(const AString& database);

// The layout library: the board. It also has an attribute of a product that the translator doesn't know by itself. The
// attribute is read because .config names that product.
inline constexpr int k_Product = 4, k_ProductAttribute = 3;
void WriteBoard(const AString& database);
void WriteSetups(oaDesign* board);  // how it is to be solved

}  // namespace ponx::example
