#pragma once

#include "Schema.h"
#include "plinth/Block.h"
#include "plinth/TwoWayIndexMap.h"

// Texts of stored objects and what they stand for: names, quantities, layer mappings, placements.
//
// Texts are written in UTF-8. Names and quantities, which a user typed, are read in the encoding that the host's
// version calls for. Packed and escaped texts are read as UTF-8 if their bytes are valid UTF-8, else in the system
// encoding, which older writers used.

namespace ponx {

class Database;

void EnsureTOVObject_G(const oaObject* object);  // throws for null

constexpr bool IsPathSeparator_G(char c) { return c == '\\' || c == '/'; }
bool IsAbsolutePath_G(const oaString& path);  // begins with a separator or a drive

oaString AStringToOAString_G(const AString& text);
void OAStringToAString_G(const oaString& text, AString& result, const Database* database);

// A number or an expression.
void OAStringToValue_G(const oaString& text, Value& value, const Database* database);
oaString ValueToOAString_G(const Value& value);
// The present amount of a quantity that was stored with the number `stored` beside it. As long as nobody knows one of
// its variables, that number is the best there is.
inline double GetAmount_G(const Value& value, double stored) { return value.IsNumeric() ? value.GetValue() : stored; }

// Warns of quantities that can't be evaluated. `place` tells where they stand: "cell main".
void WarnOfMeaninglessTexts_G(const MeaninglessTexts& texts, const AString& place);

// Packed texts. Reading an empty text changes nothing. Any other text replaces all of a mapping. In a transformation it
// replaces only the values that it holds. A damaged text is read up to the damage, and the host gets a warning.
io::CBlock UnpackText_G(const AString& text);
io::CBlock UnpackOAString_G(const oaString& text);
void OAStringToIndexMap_G(const oaString& text, base::TwoWayIndexMap& map);
oaString IndexMapToOAString_G(const base::TwoWayIndexMap& map);
void OAStringToTransform_G(const oaString& text, VTransformation& transformation);
oaString TransformToOAString_G(const VTransformation& transformation);
void OAStringToTransform3D_G(const oaString& text, VTransform3D& transformation);
oaString Transform3DToOAString_G(const VTransform3D& transformation);

// Some stored names may hold none of "#*,/:[]". Each of these characters is written as '#' and two hexadecimal digits.
oaString EscapeOAName_G(const AString& name);
AString UnescapeOAName_G(const oaString& escaped);

// The kinds of elements of a layout, 0 to 36.
int ElemKindToTOVType_G(int elementKind);    // the host's kind (tovkern::Kind) of such elements; -1: none
AString GetElemKindName_G(int elementKind);  // for people; "invalid element kind!" when the kind has no name

}  // namespace ponx
