#pragma once

#include "Schema.h"

namespace ponx::oaViaExt {

// Packed texts; empty when there is none.
inline oaString GetParam(const oaVia* object) { return via::mTOVParam.get(object); }
inline oaString GetScriptFPPinInfo(const oaVia* object) { return via::mTOVScriptFPPinInfo.get(object); }

}  // namespace ponx::oaViaExt
