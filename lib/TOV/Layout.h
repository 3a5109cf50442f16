#pragma once

#include "TOV/Obj.h"
#include "tovkern/ILayout.h"

namespace tov {

using Layout = Obj<tovkern::ILayout>;

// Whether the layout has a bundle of terminals whose first member is named "prefix:...". Case doesn't matter, and
// deleted bundles count, too.
bool HasMemberWithPrefix(const Layout& layout, const AString& prefix);

// When a project has moved, its SPICE files are no longer where the models say, but there are copies in the sub-folder
// "restored_files" of `folder`. This points the model of a component to its copy, and returns whether it did. If the
// file of a model can still be reached, the model stays as it is.
bool RestoreSPICEModelFile_F(ComponentProp& property, const AString& folder);

// Does this for all components that aren't flagged as deleted. Always returns true if there is a layout.
bool RestoreSPICEModelFiles(tovkern::ILayout* layout, const AString& folder);
inline bool RestoreSPICEModelFiles(const Layout& layout, const AString& folder) {
    return RestoreSPICEModelFiles(layout.GetObj(), folder);
}

}  // namespace tov
