#pragma once

#include "Schema.h"

namespace ponx {

class Cell;

// Ties an open design to the cell that stands for it.
class View {
public:
    View(Cell& cell, oaDesign* design) : mCell(cell), mDesign(design) {}
    View(const View&) = delete;
    View& operator=(const View&) = delete;

    Cell& GetCell() const { return mCell; }
    oaDesign* GetDesign() const { return mDesign; }  // null once it is closed

    bool Destroy();            // closes the design; false when that failed
    bool CleanAutoSaveFile();  // removes the design's auto-save copy; false without a design, or when it is still there

private:
    Cell& mCell;
    oaDesign* mDesign;
};

// The view of a layout. The design leads back to it through its mTOVMgr.
class LayoutView : public View {
public:
    LayoutView(Cell& cell, oaDesign* design);
};

}  // namespace ponx
