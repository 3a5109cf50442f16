/*
 * Exchanges placements with blocks through their field lists; read errors are dropped, so what
 * can't be read keeps its value.
 */
#include "Dravel/Placement.h"

#include "plinth/Fields.h"

io::ReadError VTransformation::DoDataExchange(io::CBlock& func, bool read) {
    io::CReadError ignored;
    ExchangeFields(*this, func, read, ignored);
    return io::kReadOk;
}

VTransform3D::VTransform3D() {
    m_AxisFrom.Z = 1;
    m_AxisTo.Z = 1;
}

io::ReadError VTransform3D::DoDataExchange(io::CBlock& func, bool read) {
    io::CReadError ignored;
    ExchangeFields(*this, func, read, ignored);
    geom::VPos3D offset;
    // Runs after the fields because it needs the origin: origin x = 1 and offset x = 3 give
    // location x = 4.
    if (read && !func.FindFunc(L"loc") && offset.ExchangeInBlock(func, read, L"off") == io::kReadOk)
        m_Location = geom::VPos3D(m_Origin.GetPosition() + offset.GetPosition(), true);
    return io::kReadOk;
}
