/*
 * Finds the layers on which a padstack has a pad, and turns padstack definitions, solder balls,
 * placements and pin data into blocks. Balls and placements go through ToFunc, which gives an
 * empty block for a record with its defaults.
 */
#include "Dravel/PSPadstackDefinition.h"
#include "Dravel/Placement.h"
#include "Dravel/SFPPinInfo.h"
#include "Dravel/SolderBallProperty.h"
#include "refhost/Engineering.h"

namespace refhost {

std::vector<int> PadLayerIds(const PSPadstackDefinition& definition) {
    std::vector<int> ids;
    for (const PSPadstackDefinition::CLayerGeom& layer : definition.GetLayers())
        if (layer.mPad.HasAShape()) ids.push_back(layer.mId);
    return ids;
}

io::CBlock ToBlock(const PSPadstackDefinition& definition) {
    io::CBlock block;
    definition.Write(block);
    return block;
}

// A record in which everything has its default is nothing to show.
template <class T>
static io::CBlock ToFunc(const T& record, const wchar_t* name) {
    const auto write = [name](T copy) {
        io::CBlock_func func(name);
        copy.DoDataExchange(func, false);
        return func;
    };
    // Made once for each T, with the name of the first call. A type must therefore come with the
    // same name every time, as it does in the three calls below.
    static const AString k_Nothing = write(T()).Pack();
    io::CBlock func = write(record);
    return func.Pack() == k_Nothing ? io::CBlock() : func;
}

io::CBlock ToBlock(const SolderBallProperty& ball) { return ToFunc(ball, L"sbo"); }
io::CBlock ToBlock(const VTransformation& placement) { return ToFunc(placement, L"f"); }
io::CBlock ToBlock(const VTransform3D& placement) { return ToFunc(placement, L"t3d"); }

io::CBlock ToBlock(const SFPPinInfo& pin) {
    io::CBlock block;
    SFPPinInfo(pin).DoDataExchange(block, false);
    return block;
}

}  // namespace refhost
