#pragma once

#include "Schema.h"

namespace ponx {

class Cell;

// Ties an open design to the cell that stands for it.
class View {
public:
    View(Cell* cell, oaDesign* design) : mCell(cell), mDesign(design) {}
    virtual ~View() = default;
    View(const View&) = delete;
    View& operator=(const View&) = delete;

    Cell* GetCell() const { return mCell; }          // may be null
    oaDesign* GetDesign() const { return mDesign; }  // null once it is closed

    bool Destroy();  // closes the design; false when that failed
    // Removes the design's auto-save copy if the library is locked for writing. False without a design, or when the
    // copy is still there.
    bool CleanAutoSaveFile();

protected:
    virtual void CloseDesign();  // needs a design; afterwards the view has none, even if this throws

private:
    Cell* mCell;
    oaDesign* mDesign;
};

}  // namespace ponx
