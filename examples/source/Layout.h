#pragma once

#include <map>
#include <memory>

#include "Dravel/ComponentProp.h"
#include "Dravel/Placement.h"
#include "Library.h"
#include "layout/LayoutView.h"
#include "layout/ReadGroups.h"
#include "layout/ReadTerms.h"
#include "math/geometry/2dgraphics/FastPolygon.h"

namespace ponx::example {

// The objects of one layout while they are drawn. Positions are metres.
//
// Each object is stored twice over. OpenAccess itself keeps what other programs read, in whole database units, here
// nanometres. The translator reads the properties beside it: exact numbers, expressions, arcs, and the id by which the
// host knows the object. An object without an id counts as one of another program, and is read as OpenAccess keeps it.
class Layout {
public:
    using Point = geom::Point;

    explicit Layout(oaDesign* design);
    oaBlock* GetBlock() const { return m_Block; }

    oaNet* AddNet(const AString& name, int color);
    // A via, or a pin of a footprint. `viaDef` is the name of a via definition of the same library.
    oaVia* AddVia(const char* viaDef, Point position, oaNet* net, const AString& name = {});

    // The line is open: a closed outline would arrive without its last edge. It is drawn with flat ends.
    oaPath* AddPath(int layer, const CFastPolygon& line, const Value& width, oaNet* net = nullptr);
    oaPolygon* AddPolygon(int layer, const CFastPolygon& outline, oaNet* net = nullptr);
    oaRect* AddRectangle(int layer, Point center, double width, double height);
    oaEllipse* AddCircle(int layer, Point center, double radius, oaNet* net = nullptr);
    oaText* AddText(int layer, Point position, const AString& text, double height);
    void CutOut(oaShape* from, const std::vector<oaObject*>& voids);

    // A component shows a cell of the footprint library. `pins` tells the net of each pin. On the bottom it is
    // mirrored, and its layers are turned over: what the footprint has on top lies there, and the other way round.
    oaInst* AddComponent(const char* footprint, const AString& name, Point position, bool onBottom,
                         const std::map<AString, oaNet*>& pins);

    // Where a signal enters or leaves: at a via or pin group, or at a point on the edge of a shape. Terminals at points
    // of their own (k_PointTerm) need properties that this doesn't store.
    oaTerm* AddTerm(TermType type, const AString& name, oaNet* net, int layer, oaObject* at, Point position = {});
    oaGroup* AddGroup(GroupType type, const AString& name, const std::vector<oaObject*>& members);
    // A part that needs no footprint: its pins are vias of this layout, and `property` says what it is electrically.
    // It lies on no layer until the caller sets `group::mTOVLayerId`.
    oaGroup* AddComponentGroup(tovkern::ComponentType type, const AString& name, const std::vector<oaObject*>& pins,
                               tov::ComponentProp& property);

private:
    oaAppObject* AddVertices(const CFastPolygon& outline);

    oaDesign* m_Design;
    LayoutView m_View;  // vertex lists are made in a view
    oaBlock* m_Block;
    int m_NextId = 1;
};

// Values that single products keep on an object. A product numbers its attributes as it likes.
void SetProdProp(oaObject* object, int product, int attribute, int value);
void SetProdProp(oaObject* object, int product, int attribute, const AString& value);

}  // namespace ponx::example
