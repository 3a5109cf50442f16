/*
 * Creates objects in a test's OpenAccess design and sets their ids, types and names as separate
 * attributes beside what OpenAccess itself stores, so that a test can later change one without the
 * other. In the other direction, it turns the reference host's objects into texts for comparison.
 */
#include "Objects.h"

#include "refhost/Database.h"

namespace ponx {

oaVia* AddVia(oaDesign* design, int id, const char* viaDef, oaNet* net) {
    oaVia* stored = oaVia::create(design->getTopBlock(), net);
    via::mTOVUId.set(stored, id);
    via::mTOVPadstackName.set(stored, viaDef);
    return stored;
}

oaInst* AddInstance(oaDesign* design, int id, const char* name, const char* master) {
    oaInst* stored = oaScalarInst::create(design->getTopBlock(), "layout1", master, "layout", name, {});
    inst::mTOVUId.set(stored, id);
    inst::mTOVName.set(stored, name);
    return stored;
}

oaGroup* AddGroup(oaDesign* design, int id, int type, const char* name, const std::vector<oaObject*>& members) {
    oaGroup* stored = oaGroup::create(design, name);
    group::mTOVUId.set(stored, id);
    group::mTOVGrpType.set(stored, type);
    group::mTOVCompName.set(stored, name);
    for (oaObject* member : members) stored->addMember(member);
    return stored;
}

oaTerm* AddTerm(oaDesign* design, int id, int type, const char* name, oaNet* net, std::vector<oaShape*> figures) {
    oaTerm* stored = oaTerm::create(design->getTopBlock(), net);
    term::mTOVUId.set(stored, id);
    term::mTOVType.set(stored, type);
    term::mName.set(stored, name);
    // Without figures the terminal gets no pin at all, which differs from having an empty one.
    if (!figures.empty()) stored->addPin(std::move(figures));
    return stored;
}

oaAppObject* AddVertexList(oaDesign* design, const std::vector<Vertex>& vertices) {
    oaAppObject* list = oaAppObject::create(oaAppObjectDef::get(polyArcHdr::k_Type), design);
    for (const auto& [x, y, arc] : vertices) {
        AppendPoint_F(list, x, y);
        // The arc goes to the point appended last, so this must follow its own AppendPoint_F. With
        // {0, 4, {1}}, {4, 0} the arc is attached to (0, 4), and (4, 0) stays plain.
        if (IsSet_G(arc.p1)) SetLastArcParams_F(list, arc.p1, arc.p2, arc.p3);
    }
    return list;
}

std::vector<std::string> GetHostObjects(const tovkern::ILayout& layout) {
    std::vector<std::string> texts;
    // The cast is unchecked: the layout must come from the reference host.
    for (const auto& object : static_cast<const refhost::Layout&>(layout).objects)
        object->Write(texts.emplace_back(), 0);
    return texts;
}

}  // namespace ponx
