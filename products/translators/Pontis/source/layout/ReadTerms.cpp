/*
 * Creates the host's terminals from the terms of a block that have an id. For each term the type
 * picks the host call, a shared step ties the result to the term, and then the reference is
 * resolved: either one object for the whole terminal, or one via or shape for each edge.
 * References are followed through mTOVMgr, so nets, vias, shapes and other objects that a terminal
 * may refer to must have been read before.
 */
#include "layout/ReadTerms.h"

#include <span>
#include <unordered_map>

#include "Dravel/Placement.h"
#include "EKUtil.h"
#include "LayerCollection/LCUtility.h"
#include "layout/ConvertFromOA.h"
#include "layout/Readers.h"
#include "math/geometry/2dgraphics/FastPolygon.h"
#include "math/geometry/Arc.h"
#include "oaTermExt.h"

namespace ponx {

namespace {

// Looks only at the first pin; figures of further pins are ignored. A term without pins gives an
// empty span, so callers can loop without a check.
std::span<oaShape* const> GetFigures(const oaTerm* stored) {
    if (stored->getPins().empty()) return {};
    return stored->getPins().front().getFigs();
}

// Lives for one pass over a block. It keeps references to the view and its layout, so it must not
// outlive them, and the outlines it caches must not change during the pass.
class TermReader {
public:
    explicit TermReader(const LayoutView& view) : m_View(view), m_Layout(*view.GetHostLayout()) {}

    void Read(oaTerm* stored, int id);

private:
    // Ties a new terminal of any type to its term and sets what all types have. False when `made` is null.
    bool Adopt(tovkern::ILayoutPortBase* made, oaTerm* stored) const;
    int FindLayerId(int id) const { return GetLayerId_G(FindLayer_F(m_Layout, id), /*qualified=*/true); }
    VTransformation ReadPlacement(const oaTerm* stored) const;

    void ReadOATermEdges_F(tovkern::IEdgeTerminal& terminal, const oaTerm* stored);
    tovkern::IEdge* ReadEdge(const oaDot* figure, tovkern::IPadstackInstance& on) const;
    tovkern::IEdge* ReadEdge(const oaDot* figure, tovkern::IPrimitive& on);
    geom::Point GetEdgePoint(const oaDot* figure, const tovkern::IPrimitive& on);

    const LayoutView& m_View;
    tovkern::ILayout& m_Layout;
    // The edges of outlines, kept because many terminals may lie on one large outline.
    std::unordered_map<const tovkern::IPrimitive*, std::vector<geom::Arc>> m_Outlines;
};

void TermReader::Read(oaTerm* stored, int id) {
    tovkern::INet* net = net::mTOVMgr.get(stored->getNet());
    const AString name = m_View.Decode(term::mName.get(stored));
    switch (term::mTOVType.get(stored)) {
        case k_EdgeTerm:
            if (auto* made = m_Layout.CreateEdgeTerminal(net, name, id); Adopt(made, stored))
                ReadOATermEdges_F(*made, stored);
            break;
        case k_PointTerm:
            if (auto* made = m_Layout.CreatePointTerminal(net, name, id); Adopt(made, stored)) {
                made->SetTransform(ReadPlacement(stored));
                made->SetLayerId(FindLayerId(oaTermExt::GetPinDotLayerId(stored)));
            }
            break;
        case k_PortInstanceTerm:
            // The cast gives null when the object found is of another type, so the terminal is
            // then set to no port instance. The padstack and pin group cases work the same way.
            if (auto* made = m_Layout.CreateType2Terminal(net, name, id); Adopt(made, stored))
                made->SetPortInstance(dynamic_cast<tovkern::IPortInstance*>(FindTermRefConnObj_F(stored)));
            break;
        case k_PadstackInstanceTerm: {
            auto* made = m_Layout.CreatePadstackInstanceTerminal(net, name, id);
            // Here the layer is set before Adopt, and thus before TermCommonProps_F sees the
            // terminal. This is why the case needs a null check of its own.
            if (made) made->SetLayerId(FindLayerId(term::mTOVPortLayerId.get(stored)));
            if (Adopt(made, stored))
                made->SetPadstackInstance(dynamic_cast<tovkern::IPadstackInstance*>(FindTermRefConnObj_F(stored)));
            break;
        }
        case k_BundleTerm:  // its members are set later, since they may not exist yet
            if (auto* made = m_Layout.CreateBundleTerminal(id); Adopt(made, stored)) made->SetMembers({});
            break;
        case k_PinGroupTerm:
            if (auto* made = m_Layout.CreateType5Terminal(net, name, id); Adopt(made, stored))
                made->SetPinGroup(dynamic_cast<tovkern::IPinGroup*>(FindTermRefConnObj_F(stored)));
            break;
        default: WarnWhileReading_F(L"Terminal " + name + L" is of an unknown type and is left out.");
    }
}

// A refused terminal leaves mTOVMgr of its term untouched, and the caller skips the steps for its
// type.
bool TermReader::Adopt(tovkern::ILayoutPortBase* made, oaTerm* stored) const {
    if (!AssertInView(made, "!\"Term read error.\"")) return false;
    term::mTOVMgr.set(stored, made);
    TermCommonProps_F(m_View, *made, stored);
    return true;
}

VTransformation TermReader::ReadPlacement(const oaTerm* stored) const {
    VTransformation placement;
    if (m_View.GetHostFeatures().placesTerminalAtDot) {
        // Only x and y come from the dot; the rest of the transform stays as its constructor made
        // it.
        const ParamBlock params(oaTermExt::GetParam(stored));
        placement.m_X = params.PickLength(L"x", oaTermExt::GetPinDotX(stored));
        placement.m_Y = params.PickLength(L"y", oaTermExt::GetPinDotY(stored));
    } else {
        OAStringToTransform_G(term::mTOVTrans.get(stored), placement);
    }
    return placement;
}

// Each figure refers to the object that its edge lies on: a via leads to a padstack edge, another
// shape to a primitive edge.
void TermReader::ReadOATermEdges_F(tovkern::IEdgeTerminal& terminal, const oaTerm* stored) {
    std::vector<tovkern::IEdge*> edges;
    for (const oaShape* each : GetFigures(stored)) {
        const oaDot* figure = as<oaDot>(each);
        const oaObject* on = shape::mTOVRefObj.get(figure);
        tovkern::IEdge* edge = nullptr;
        if (tovkern::IPadstackInstance* instance = via::mTOVMgr.get(as<oaVia>(on)))
            edge = ReadEdge(figure, *instance);
        else if (tovkern::IPrimitive* primitive = shape::mTOVMgr.get(as<oaShape>(on)))
            edge = ReadEdge(figure, *primitive);
        // A figure whose object has no host counterpart, or whose edge the host refuses, is
        // dropped. Of three figures with one such, the terminal gets two edges, so positions in
        // the list need not match those of the figures.
        if (!edge) continue;
        if (tovkern::IConnObj* own = GetTOVConnObj_F(figure)) own->SetIsDeleted(shape::mTOVIsDeleted.get(figure));
        edges.push_back(edge);
    }
    terminal.SetEdges(edges);
}

tovkern::IEdge* TermReader::ReadEdge(const oaDot* figure, tovkern::IPadstackInstance& on) const {
    tovkern::IPadstackEdge* edge = m_Layout.CreatePadstackEdge(shape::mTOVUId.get(figure));
    if (!edge) return nullptr;
    oaAppObject* arc = shape::mTOVGeom.get(figure);
    // This layer id is unqualified, unlike those from FindLayerId. Without a stored arc the edge
    // gets a default one.
    edge->Set(&on, GetLayerId_G(FindLayer_F(m_Layout, figure->getLayerNum()), /*qualified=*/false),
              arc ? GetArcFromOA_F(arc) : geom::Arc());
    return edge;
}

tovkern::IEdge* TermReader::ReadEdge(const oaDot* figure, tovkern::IPrimitive& on) {
    tovkern::IPrimitiveEdge* edge = m_Layout.CreatePrimitiveEdge(shape::mTOVUId.get(figure));
    if (!edge) return nullptr;
    const geom::Point point = GetEdgePoint(figure, on);
    edge->Set(&on, point.m_X, point.m_Y);
    return edge;
}

// The middle of the edge that the figure names, or else the figure's own point.
geom::Point TermReader::GetEdgePoint(const oaDot* figure, const tovkern::IPrimitive& on) {
    if (const int index = shape::mTOVEdgeIdx.get(figure); index >= 0 && on.GetOutline()) {
        // The arcs are computed once for each primitive: a hundred terminals on one outline cause
        // a single GetArcs call. The key is the primitive's address.
        const auto [entry, isNew] = m_Outlines.try_emplace(&on);
        std::vector<geom::Arc>& arcs = entry->second;
        // A variable may make two vertices coincide. The edge between them still counts.
        if (isNew)
            arcs = on.GetOutline()->GetArcs(geom::EdgeOrder::kAsStored, /*detectCircle=*/false, /*keepPoints=*/true);
        // With four arcs, index 3 gives the middle of the last one, while index 4 falls through to
        // the stored point.
        if (size_t(index) < arcs.size()) return arcs[size_t(index)].GetMidPoint();
    }
    return {shape::mTOVX.get(figure), shape::mTOVY.get(figure)};
}

}  // namespace

// Edge terminals give null, since their figures may each refer to a different object. For other
// types the last figure with a reference decides: figures that refer to A, nothing and B give the
// object of B.
tovkern::IConnObj* FindTermRefConnObj_F(const oaTerm* stored) {
    if (term::mTOVType.get(stored) == k_EdgeTerm) return nullptr;
    const oaObject* last = nullptr;
    for (const oaShape* figure : GetFigures(stored))
        if (const oaObject* referred = shape::mTOVRefObj.get(figure)) last = referred;
    return GetTOVConnObj_F(last);
}

// The net of the instance wins: a terminal on net A whose instance is on B is added to B. Only an
// instance without a net is added to the terminal's net. That net can't be null there, because two
// null nets count as equal and return early.
void SyncNetWithReference_F(tovkern::IPadstackInstanceTerminal* terminal) {
    tovkern::IPadstackInstance* instance = terminal ? terminal->GetPadstackInstance() : nullptr;
    if (!instance || instance->GetNet() == terminal->GetNet()) return;
    if (tovkern::INet* net = instance->GetNet())
        net->AddConnObj(*terminal);
    else
        terminal->GetNet()->AddConnObj(*instance);
}

// Terms without an id are not read. One reader serves the whole block, so that its terminals share
// the cached outlines.
void ReadOATerms_F(LayoutView& view, oaBlock* block) {
    TermReader reader(view);
    ForEachWithId(block->getTerms(), term::mTOVUId, [&](oaTerm* stored, int id) { reader.Read(stored, id); });
}

}  // namespace ponx
