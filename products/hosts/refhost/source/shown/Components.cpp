/*
 * Copies component properties and writes them into a componentProp function, using a clone so that
 * the caller's object stays unchanged.
 */
#include "Dravel/ComponentProp.h"
#include "refhost/Engineering.h"

namespace refhost {

std::shared_ptr<tov::ComponentProp> Copy(const tov::ComponentProp& properties) { return properties.Clone(); }

io::CBlock ToBlock(const tov::ComponentProp& properties) {
    io::CBlock_func func(L"componentProp");
    properties.Clone()->DoDataExchange(func, /*read=*/false);
    return func;
}

}  // namespace refhost
