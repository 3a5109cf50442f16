#include "layout/DbUnits.h"

#include <cmath>
#include <iterator>

#include "HandlerSet.h"

namespace ponx {

namespace {

// By the code of the user unit: micron, millimetre, centimetre, metre, mil, inch, nanometre. All programs that share
// the files use exactly these shortened numbers for mil and inch.
constexpr double k_UserUnitsPerMetre[] = {1e6, 1e3, 100, 1, 39370.0787, 39.3700787, 1e9};

}  // namespace

DbUnits::DbUnits(const oaObject& object) {
    const oaDesign* design = object.getDatabase();
    const oaBlock* block = design ? design->getTopBlock() : nullptr;
    if (!block || block->getDBUPerUU() == 0 || size_t(block->getUserUnits()) >= std::size(k_UserUnitsPerMetre))
        throw tov::Exception{L"Design has no usable database units."};
    mPerUserUnit = block->getDBUPerUU();
    mUserUnitsPerMetre = k_UserUnitsPerMetre[block->getUserUnits()];
}

oaPoint DbUnits::ToUnits(geom::Point point) const {
    const auto convert = [&](double metres) {
        return ToCoordinate_G(std::floor(mUserUnitsPerMetre * metres * mPerUserUnit));
    };
    return {convert(point.m_X), convert(point.m_Y)};
}

std::int32_t ToCoordinate_G(double units) {
    using Limits = std::numeric_limits<std::int32_t>;
    if (!(units > Limits::min() - 1.0 && units < Limits::max() + 1.0))
        throw tov::Exception{L"Coordinate is beyond the range of database units."};
    return std::int32_t(units);
}

}  // namespace ponx
