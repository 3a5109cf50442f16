#pragma once

#include <optional>
#include <vector>

#include "LayerCollection/LCCollection.h"
#include "Schema.h"

namespace ponx {

class Cell;

// Reads the stackups of cells from the layers of their libraries.
//
// A database has thousands of cells and few stackups: all cells of a library share one, and most libraries are alike.
// So the last stackup is kept for the next cell, unless its expressions use variables, which differ from cell to cell.
class StackupReader {
public:
    // The result is valid until the next call. Layers without a record get one, which is not saved.
    const LCCollection& Read(const Cell& cell, const oaTech& tech);

private:
    struct Record {
        oaString text;
        bool isComponentLayer;
        int order;
        bool operator==(const Record&) const = default;
    };
    struct Source {  // all that a stackup depends on, apart from variables
        StackupMode mode;
        bool showNewParts;             // LCLayer::k_NewerPartsVisible on all layers
        std::vector<Record> records;   // one for each layer, from the top down
        std::vector<AString> leftOut;  // layers of other programs that are no part of the stackup
        bool operator==(const Source&) const = default;
    };

    static Source GetSource(const Cell& cell, const oaTech& tech);
    LCCollection Make(const Source& source, const oaTech& tech) const;

    std::optional<Source> mSource;  // what mStackup was made from; empty when it can't be reused
    LCCollection mStackup;
};

}  // namespace ponx
