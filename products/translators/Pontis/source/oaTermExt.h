#pragma once

#include "Schema.h"

// A terminal lies at its dot, which is the first figure of its first pin. Without a dot its coordinates and layer read
// as 0, and setting them does nothing.
namespace ponx::oaTermExt {

oaDot* GetPinDot(const oaTerm* term);  // null: it has none

int GetPinDotLayerId(const oaTerm* term);
double GetPinDotX(const oaTerm* term);  // metres
double GetPinDotY(const oaTerm* term);
void SetPinDotLayerId(const oaTerm* term, int layerId);
void SetPinDotX(const oaTerm* term, double x);
void SetPinDotY(const oaTerm* term, double y);

void SetIsDeleted(oaTerm* term, bool isDeleted);

// Packed texts; empty when there is none.
inline oaString GetParam(const oaTerm* object) { return term::mTOVParam.get(object); }

}  // namespace ponx::oaTermExt
