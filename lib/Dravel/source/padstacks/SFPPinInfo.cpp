/*
 * Pin records pass through one exchange function for both directions: the record exchanges its
 * position, m_A and its list of items, and an item exchanges its points as the outline of a
 * polygon.
 */
#include "Dravel/SFPPinInfo.h"

#include "math/geometry/2dgraphics/FastPolygon.h"
#include "plinth/Exchange.h"

using geom::CFastPolygon;

io::ReadError SFPPinInfoItem::DoDataExchange(io::CBlock& block, bool read) {
    io::DoDataExchange(block, read, L"id", m_Id);
    CFastPolygon outline(read ? std::vector<geom::Point>() : m_Points, false, geom::Sense::kCounterClockwise);
    const io::ReadError result = geom::ExchangeFastPolygon_G(block, read, L"gm", outline);
    // An outline that can't be read leaves the old points in place, and the caller still gets
    // kReadOk.
    if (!read || result != io::kReadOk) return io::kReadOk;
    // Without this, reading into an item that has points would append to them.
    m_Points.clear();
    for (int i = 0; i < outline.GetPointCount(); ++i) m_Points.push_back(outline.GetPoint(i));
    return io::kReadOk;
}

io::ReadError ExchangeSFPPinInfoItems(io::CBlock& block, bool read, std::wstring_view key,
                                      std::vector<SFPPinInfoItem>& items, io::TExcRq required) {
    return io::ExchangeObjectVector(block, read, key, items, required);
}

io::ReadError SFPPinInfo::DoDataExchange(io::CBlock& block, bool read) {
    // Numbers that the block lacks become 0 and don't survive from an earlier read.
    if (read) {
        m_Position = {};
        m_A = 0;
    }
    io::DoDataExchange(block, read, L"x", m_Position.m_X);
    io::DoDataExchange(block, read, L"y", m_Position.m_Y);
    io::DoDataExchange(block, read, L"a", m_A);
    ExchangeSFPPinInfoItems(block, read, L"ed", m_Items);
    return io::kReadOk;
}
