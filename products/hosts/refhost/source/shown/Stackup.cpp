/*
 * Copies a layer collection and writes it into a block, together with its component layers if it
 * has some.
 */
#include "LayerCollection/LCCollection.h"
#include "refhost/Engineering.h"

namespace refhost {

std::shared_ptr<LCCollection> Copy(const LCCollection& layers) { return std::make_shared<LCCollection>(layers); }

io::CBlock ToBlock(const LCCollection& layers) {
    io::CBlock block;
    if (layers.CountComponentLayers() > 0)
        layers.WriteWithComponents(block);
    else
        layers.Write(block);
    return block;
}

}  // namespace refhost
