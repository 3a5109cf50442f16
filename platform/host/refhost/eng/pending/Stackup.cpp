/*
 * Copy returns null and ToBlock a default-constructed block, whatever the collection holds.
 */
#include "refhost/Engineering.h"

namespace refhost {

std::shared_ptr<LCCollection> Copy(const LCCollection&) { return nullptr; }
io::CBlock ToBlock(const LCCollection&) { return io::CBlock(); }

}  // namespace refhost
