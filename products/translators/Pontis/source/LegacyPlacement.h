#pragma once

#include "Schema.h"

// Older databases keep the placements of groups and instances in other forms. These two functions bring them into the
// present form (mTOVTrans, mTOV3DTransform) on the open object, so that readers only need to know that one. Owner is
// oaGroup or oaInst.

namespace ponx {

// Makes mTOVTrans from a placement that is stored as single numbers, some of which may be overridden by expressions.
// Does nothing when there is an mTOVTrans already.
template <class Owner>
void ConvertLegacyTransform_T(Owner* object);

// Replaces the old block in mTOV3DTransform. The old block is named "Trans3d", or holds an item of the old form, and
// gives the location as an offset from the origin. Any other text stays as it is.
template <class Owner>
void ConvertLegacy3DTransform_T(Owner* object);

}  // namespace ponx
