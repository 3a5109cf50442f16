#pragma once

#include "Schema.h"

// What shapes have beyond OpenAccess.
namespace ponx {

namespace oaShapeExt {
inline oaString GetParam(const oaShape* shape) { return shape::mTOVParam.get(shape); }  // its expressions, packed

// The exact outline of a path or polygon, a vertex list; null: it has none.
inline oaAppObject* GetVertices(const PointShape* shape) { return shape::mTOVVertexProps.get(shape); }
void SetVertices(PointShape* shape, oaAppObject* list);  // which may be null; destroys another one that it had
}  // namespace oaShapeExt

namespace oaPathExt {
using oaShapeExt::GetVertices, oaShapeExt::SetVertices;
}
namespace oaPolygonExt {
using oaShapeExt::GetVertices, oaShapeExt::SetVertices;
}

namespace BondwirePropExt {
// What makes the path a bond wire. Null for a null path, and when it is none and is not to become one.
oaAppObject* GetBondwireProp(oaPath* path, bool create);
}  // namespace BondwirePropExt

}  // namespace ponx
