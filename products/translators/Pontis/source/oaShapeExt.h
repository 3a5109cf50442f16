#pragma once

#include "Schema.h"

// What shapes store beyond what OpenAccess itself knows.
namespace ponx {

namespace oaShapeExt {
inline oaString GetParam(const oaShape* shape) { return shape::mTOVParam.get(shape); }  // its expressions, packed

// The exact outline of a path or polygon, a vertex list; null: it has none.
inline oaAppObject* GetVertices(const PointShape* shape) { return shape::mTOVVertexProps.get(shape); }
// Sets the vertex list; null removes it. If the shape had a different list, that is destroyed.
void SetVertices(PointShape* shape, oaAppObject* list);
}  // namespace oaShapeExt

namespace oaPathExt {
using oaShapeExt::GetVertices, oaShapeExt::SetVertices;
}
namespace oaPolygonExt {
using oaShapeExt::GetVertices, oaShapeExt::SetVertices;
}

namespace BondwirePropExt {
// The properties that make a path a bond wire. Null for a null path, and when the path has none and `create` is
// false.
oaAppObject* GetBondwireProp(oaPath* path, bool create);
}  // namespace BondwirePropExt

}  // namespace ponx
