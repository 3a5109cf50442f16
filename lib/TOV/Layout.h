#pragma once

#include "TOV/Obj.h"
#include "tovkern/ILayout.h"

namespace tov {

using Layout = Obj<tovkern::ILayout>;

// Whether the first member of a bundle of terminals is named "prefix:..." in any case. Deleted bundles count, too.
bool HasMemberWithPrefix(const Layout& layout, const AString& prefix);

// When a project has moved, its SPICE files are no longer where the models say, but copies lie in the sub-folder
// "restored_files" of `folder`. This points the model of a component at its copy, and answers whether it did. A model
// whose file can still be reached stays as it is.
bool RestoreSPICEModelFile_F(ComponentProp& property, const AString& folder);

// The same for all components that are not flagged as deleted. True whenever there is a layout.
bool RestoreSPICEModelFiles(tovkern::ILayout* layout, const AString& folder);
inline bool RestoreSPICEModelFiles(const Layout& layout, const AString& folder) {
    return RestoreSPICEModelFiles(layout.GetObj(), folder);
}

}  // namespace tov
