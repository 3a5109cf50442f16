#pragma once

#include <optional>
#include <vector>

#include "LayerCollection/LCCollection.h"
#include "Schema.h"

namespace ponx {

class Cell;

// Reads the stackups that cells have from the layers of their libraries.
//
// A database has thousands of cells and few stackups: all cells of a library share one, and most libraries are alike.
// So the last stackup is kept for the next cell, unless its expressions use variables: each cell has its own.
class StackupReader {
public:
    // Good until the next call. Layers without a record get one, which is not saved.
    const LCCollection& Read(const Cell& cell, const oaTech& tech);

private:
    struct Record {
        oaString text;
        bool isComponentLayer;
        bool operator==(const Record&) const = default;
    };
    struct Source {  // all that a stackup depends on, beside variables
        StackupMode mode;
        bool showNewParts;            // that older hosts didn't show one by one
        std::vector<Record> records;  // of the layers from the top down
        bool operator==(const Source&) const = default;
    };

    static Source GetSource(const Cell& cell, const oaTech& tech);
    LCCollection Make(const Source& source, const oaTech& tech) const;

    std::optional<Source> mSource;  // of the last stackup; none: the next cell can't have it
    LCCollection mStackup;
};

}  // namespace ponx
