#pragma once

#include <vector>

#include "math/geometry/Point.h"

// What the script of a footprint says about one of its pins; host and script know what it means. Reading and writing
// answer 0 in any case.

struct SFPPinInfoItem {
    std::vector<geom::Point> m_Points;  // an open outline; control points as in CFastPolygon
    int m_Id = 0;

    AString GetItemName() const { return L"sfpPinInfo"; }
    io::ReadError DoDataExchange(io::CBlock& block, bool read);
};

struct SFPPinInfo {
    geom::Point m_Position;
    double m_A = 0;
    std::vector<SFPPinInfoItem> m_Items;

    // Missing numbers are read as 0; a missing list leaves the items as they were.
    io::ReadError DoDataExchange(io::CBlock& block, bool read);
};
