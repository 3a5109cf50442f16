#pragma once

#include "Schema.h"

namespace ponx::oaDesignExt {

LayoutView* GetLayout(const oaDesign* design);  // the view of an open design; null for a null design

}  // namespace ponx::oaDesignExt
