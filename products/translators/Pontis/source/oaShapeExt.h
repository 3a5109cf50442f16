#pragma once

#include "Schema.h"

// What shapes have beyond OpenAccess.
namespace ponx {

namespace oaShapeExt {
inline oaString GetParam(const oaShape* shape) { return shape::mTOVParam.get(shape); }  // its expressions, packed

// The exact outline of a path or polygon, a vertex list; null: it has none.
inline oaAppObject* GetVertices(const PointShape* shape) { return shape::mTOVVertexProps.get(shape); }
// Sets the vertex list, or none for null. Another list that the shape had is destroyed.
void SetVertices(PointShape* shape, oaAppObject* list);
}  // namespace oaShapeExt

namespace oaPathExt {
using oaShapeExt::GetVertices, oaShapeExt::SetVertices;
}
namespace oaPolygonExt {
using oaShapeExt::GetVertices, oaShapeExt::SetVertices;
}

namespace BondwirePropExt {
// The properties that make a path a bond wire. If the path has none, `create` adds them; without it the result is null.
// Null also for a null path.
oaAppObject* GetBondwireProp(oaPath* path, bool create);
}  // namespace BondwirePropExt

}  // namespace ponx
