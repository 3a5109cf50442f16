#pragma once

#include "Objects.h"

namespace ponx {

// A board that holds what tidy ones lack: every kind of object except most shapes, older and newer stored forms side by
// side, plain objects before those with ids, and references to nothing and to objects of the wrong kind.
//
// The technology has the conductors 1 (top), 3 and 5 (bottom) with dielectrics between them, and via definitions of the
// padstack with id 1. Instances show the cell "part" of "layout1". Some objects have the component definition 9,
// which a host may know.
void WriteUntidyPadstacks(oaDesign* design);
void WriteUntidyTechnology(oaTech* tech);
void WriteUntidyDesign(oaDesign* design);

// An RLC model with the pin pairs 1-2, which has no layer, and 1-3, on layer 3.
inline constexpr char k_Model[] =
    R"(model(RLCModelType=0 ppr(p1="1" p2="2" rlc(r="5ohm" re=true)) ppr(p1="1" p2="3" rlc(lyr=3))))";

}  // namespace ponx
