#pragma once

#include "Schema.h"

// Older databases keep the placements of groups and instances in other forms. These two functions bring them into the
// present form (mTOVTrans, mTOV3DTransform) on the open object, so that readers only need to know that one. Owner is
// oaGroup or oaInst.

namespace ponx {

// Makes mTOVTrans of single numbers, some of which may be overridden by expressions. Does nothing when there is an
// mTOVTrans already.
template <class Owner>
void ConvertLegacyTransform_T(Owner* object);

// Replaces a block "Trans3d" in mTOV3DTransform, or one of any name with an item of that. The old block holds the
// location as an offset from the origin. Any other text stays as it is.
template <class Owner>
void ConvertLegacy3DTransform_T(Owner* object);

}  // namespace ponx
