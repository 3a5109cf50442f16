/*
 * The functions ignore their arguments: Copy gives a null pointer, PadLayerIds an empty list, and
 * each ToBlock overload, chosen by the argument's type, a default-constructed block without data
 * from the input.
 */
#include "refhost/Engineering.h"

namespace refhost {

std::shared_ptr<tov::ComponentProp> Copy(const tov::ComponentProp&) { return nullptr; }
std::vector<int> PadLayerIds(const PSPadstackDefinition&) { return {}; }
io::CBlock ToBlock(const PSPadstackDefinition&) { return io::CBlock(); }
io::CBlock ToBlock(const SolderBallProperty&) { return io::CBlock(); }
io::CBlock ToBlock(const SFPPinInfo&) { return io::CBlock(); }
io::CBlock ToBlock(const tov::ComponentProp&) { return io::CBlock(); }
io::CBlock ToBlock(const VTransformation&) { return io::CBlock(); }
io::CBlock ToBlock(const VTransform3D&) { return io::CBlock(); }

}  // namespace refhost
