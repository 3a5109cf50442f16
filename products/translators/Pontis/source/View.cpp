#include "View.h"

#include <utility>

#include "HandlerSet.h"
#include "openaccess/oaLib.h"

namespace ponx {

namespace {

constexpr char k_File[] = "products/translators/Pontis/source/View";
constinit HandlerSite k_Destroy{"ponx::View::Destroy", k_File, 22};
constinit HandlerSite k_CleanAutoSaveFile{"ponx::View::CleanAutoSaveFile", k_File, 59};

}  // namespace

bool View::Destroy() {
    if (!mDesign) return true;
    return Guarded(k_Destroy, false, [&] {
        CloseDesign();
        return true;
    });
}

bool View::CleanAutoSaveFile() {
    if (!mDesign) return false;
    return Guarded(k_CleanAutoSaveFile, false, [&] {
        const files::Path file =
            mDesign->getLib()->getFullPath() / mDesign->getCellName() / mDesign->getViewName() / "layout.oa+";
        // Without the lock, the copy belongs to another process that writes, or is what a crashed one left to restore.
        return (mDesign->getLib()->hasWriteLock() && files::Delete(file)) || !files::Exists(file);
    });
}

void View::CloseDesign() { std::exchange(mDesign, nullptr)->close(); }

}  // namespace ponx
