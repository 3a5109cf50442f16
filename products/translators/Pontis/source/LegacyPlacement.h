#pragma once

#include "Schema.h"

// Older databases keep the placements of groups and instances in other forms. These two bring them into the present one
// (mTOVTrans, mTOV3DTransform) on the open object, so that readers know only that. Owner is oaGroup or oaInst.

namespace ponx {

// From single numbers, some of which may be overridden by expressions. Does nothing when there is a placement.
template <class Owner>
void ConvertLegacyTransform_T(Owner* object);

// From the block "Trans3d", or any that has one of its items; it holds the location as an offset from the origin.
// Leaves any other text alone.
template <class Owner>
void ConvertLegacy3DTransform_T(Owner* object);

}  // namespace ponx
