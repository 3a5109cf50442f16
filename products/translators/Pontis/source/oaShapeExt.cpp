/*
 * Keeps links between shapes and the app objects that hold their extra data.
 */
#include "oaShapeExt.h"

#include "layout/VertexListProxy.h"

namespace ponx {

void oaShapeExt::SetVertices(PointShape* shape, oaAppObject* list) {
    // Setting the list that the shape already has must not destroy it, hence the comparison before
    // the former one goes.
    if (oaAppObject* former = GetVertices(shape); former != list) GetVertexListProxy_G().Destroy(former);
    if (list) polyArcHdr::mTOVOwner.set(list, shape);
    shape::mTOVVertexProps.set(shape, list);
}

oaAppObject* BondwirePropExt::GetBondwireProp(oaPath* path, bool create) {
    oaAppObject* found = shape::mTOVBondwireProps.get(path);
    if (found || !create || !path) return found;
    oaAppObject* made = oaAppObject::create(oaAppObjectDef::get(bondwireProp::k_Type), path->getDatabase());
    shape::mTOVBondwireProps.set(path, made);
    return made;
}

}  // namespace ponx
