#include "refhost/Engineering.h"

namespace refhost {

std::shared_ptr<tov::ComponentProp> Copy(const tov::ComponentProp&) { return nullptr; }
io::CBlock ToBlock(const tov::ComponentProp&) { return io::CBlock(); }

}  // namespace refhost
