/*
 * Finds the layout view that a design holds as its manager, and asserts that an existing design
 * has one.
 */
#include "oaDesignExt.h"

#include "plinth/Report.h"

namespace ponx {

LayoutView* oaDesignExt::GetLayout(const oaDesign* design) {
    static constexpr AssertSource Assert{"products/translators/Pontis/source/oaDesignExt"};
    LayoutView* lyt = design::mTOVMgr.get(design);
    if (design) Assert(lyt != nullptr, "lyt!=0");
    return lyt;
}

}  // namespace ponx
