#pragma once

#include <vector>

#include "math/geometry/Point.h"
#include "plinth/Block.h"

// What the script of a footprint says about one of its pins. Only the host and the script know what it means.
// DoDataExchange always returns kReadOk.

struct SFPPinInfoItem {
    std::vector<geom::Point> m_Points;  // an open outline, with control points as in CFastPolygon
    int m_Id = 0;

    AString GetItemName() const { return L"sfpPinInfo"; }
    io::ReadError DoDataExchange(io::CBlock& block, bool read);
};

// Reads or writes a block for each item, within the block `key`. Returns kReadPartly when that block also holds
// something else. Returns kReadMissing, and leaves the items as they were, when there is no such block to read.
io::ReadError ExchangeSFPPinInfoItems(io::CBlock& block, bool read, std::wstring_view key,
                                      std::vector<SFPPinInfoItem>& items, io::TExcRq required = io::kOptional);

struct SFPPinInfo {
    geom::Point m_Position;
    double m_A = 0;
    std::vector<SFPPinInfoItem> m_Items;

    // Missing numbers are read as 0; a missing list leaves the items as they were.
    io::ReadError DoDataExchange(io::CBlock& block, bool read);
};
