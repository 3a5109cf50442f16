#include "refhost/Engineering.h"

namespace refhost {

std::shared_ptr<SimulationSetupMgr> NewSimulationSetupMgr() { return nullptr; }
io::CBlock ToBlock(const SimulationSetupMgr&) { return io::CBlock(); }
io::CBlock ToBlock(const ExtentSettings&) { return io::CBlock(); }

}  // namespace refhost
