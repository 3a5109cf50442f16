/*
 * Creates the host's nets for a block and stores each new net in mTOVMgr, through which the
 * readers of shapes, port instances and terminals later find it. Nets with an id come first and
 * keep it; the others are then created from their plain OpenAccess name with k_NoId.
 */
#include "EKUtil.h"
#include "layout/Readers.h"

namespace ponx {

namespace {

constexpr wchar_t k_NullNetName[] = L"(tov_null_net)";  // holds what is on no net

int GetAttribute(const tovkern::INet& net, int attribute) {
    int value = 0;
    net.GetProdPropInt(tovkern::kSystemProduct, attribute, value);
    return value;
}

void ReadNet(const LayoutView& view, oaNet* stored, int id) {
    using namespace net;
    tovkern::INet* made = view.GetHostLayout()->CreateNet(view.Decode(mTOVName.get(stored)), id);
    if (!made) return;
    mTOVMgr.set(stored, made);
    made->SetColor(mTOVColor.get(stored));
    made->SetFlag(mTOVFlag.get(stored));
    made->SetIsDeleted(mTOVIsDeleted.get(stored));
    view.LoadNetProdProps(*made, stored);
    // These calls must follow LoadNetProdProps, whose values they read back. They replace the flag
    // and colour set above, with 0 for an attribute that GetProdPropInt leaves unset.
    if (view.GetHostFeatures().netLookInProdProps) {
        made->SetFlag(GetAttribute(*made, tovkern::kNetFlag));
        made->SetColor(GetAttribute(*made, tovkern::kNetColor));
    }
}

void ReadPlainNet(const LayoutView& view, oaNet* stored) {
    const AString name = view.Decode(stored->getName());
    if (name.CompareNoCase(k_NullNetName) == 0) return;
    net::mTOVName.set(stored, AStringToOAString_G(name));
    net::mTOVMgr.set(stored, view.GetHostLayout()->CreateNet(name, k_NoId));
}

}  // namespace

void ReadOANets_F(LayoutView& view, oaBlock* block) {
    ForEachWithId(block->getNets(), net::mTOVUId, [&](oaNet* stored, int id) { ReadNet(view, stored, id); });
    ForEachWithoutId(block->getNets(), net::mTOVUId, [&](oaNet* stored) { ReadPlainNet(view, stored); });
}

}  // namespace ponx
