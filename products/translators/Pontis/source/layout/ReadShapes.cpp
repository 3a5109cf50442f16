#include <algorithm>
#include <utility>

#include "Dravel/Placement.h"
#include "EKUtil.h"
#include "layout/ConvertFromOA.h"
#include "layout/LinkMembers.h"
#include "layout/Readers.h"
#include "layout/VertexListProxy.h"
#include "oaShapeExt.h"

namespace ponx {

namespace {

using namespace shape;

constexpr int k_PluginDot = 2;  // dots of this mTOVDotType are primitives, all others are figures of pins

// What it takes to make the primitive of a shape.
struct Origin {
    int layer;
    tovkern::INet* net;
    int id;
    bool isPlain;  // the shape had no id: its geometry is that of OpenAccess, and its properties are all defaults
};

void ReadProps(const LayoutView& view, tovkern::IPrimitive& primitive, const oaShape* stored) {
    view.LoadPrimitiveProdProps(primitive, stored);
    ReadOAProp_F(view, primitive, stored);
}

void SetCommonPrimitiveProps_F(const LayoutView& view, tovkern::IPrimitive& primitive, const oaShape* stored,
                               int layer) {
    primitive.SetLayerNumber(layer);
    primitive.SetIsNegative(mTOVNeg.get(stored));
    primitive.SetIsDeleted(mTOVIsDeleted.get(stored));
    ReadProps(view, primitive, stored);
}

// The steps after the host has created a primitive. setOwn() sets what its kind adds. False when `made` is null, since
// the host has refused the shape.
template <class SetOwn>
bool Complete(const LayoutView& view, tovkern::IPrimitive* made, oaShape* stored, const Origin& origin, SetOwn setOwn) {
    if (!made) return false;
    mTOVMgr.set(stored, made);
    SetCommonPrimitiveProps_F(view, *made, stored, origin.layer);
    setOwn();
    ReadProps(view, *made, stored);
    return true;
}

// No receiver is told when a variable changes: the host may keep the outline longer than any object of ours lives.
CFastPolygon ReadOutline(const PointShape* stored, bool closed) {
    CFastPolygon outline;
    GetVertexListProxy_G().GetFastPolygon(outline, oaShapeExt::GetVertices(stored), closed, /*clockwise=*/false,
                                          /*useVariables=*/true, /*variables=*/nullptr);
    return outline;
}

// Another program that copies a shape into a different design can't take its vertex list along, since no reference
// leads there. The copy keeps its id, and the points that OpenAccess itself stores.
bool HasLostVertices(const PointShape* stored) {
    return !oaShapeExt::GetVertices(stored) && !stored->getPoints().empty();
}

// One function for each kind of shape

void ReadOACircle_F(const LayoutView& view, oaEllipse* stored, const Origin& origin) {
    tovkern::ICircle* circle = view.GetHostLayout()->CreateCircle(origin.layer, origin.net, origin.id);
    const bool isMade = Complete(view, circle, stored, origin, [&] {
        const ParamBlock params(oaShapeExt::GetParam(stored));
        circle->SetGeometry(params.PickLength(L"cx", mTOVX.get(stored)), params.PickLength(L"cy", mTOVY.get(stored)),
                            params.PickLength(L"r", mTOVR.get(stored)));
    });
    if (isMade && origin.isPlain) ConvertFromOAToTOVCircle_F(&view, stored, *circle);
}

void ReadOAPolygon_F(const LayoutView& view, oaPolygon* stored, const Origin& origin) {
    tovkern::IPolygon* polygon = view.GetHostLayout()->CreatePolygon(origin.layer, origin.net, origin.id);
    const bool isMade =
        Complete(view, polygon, stored, origin, [&] { polygon->SetPoints(ReadOutline(stored, /*closed=*/true)); });
    if (isMade && (origin.isPlain || HasLostVertices(stored))) ConvertFromOAToTOVPoly_F(&view, stored, *polygon);
}

void ReadOAPathGeometry_F(tovkern::IPath& path, const oaPath* stored) {
    path.SetPoints(ReadOutline(stored, /*closed=*/false));
    const ParamBlock params(oaShapeExt::GetParam(stored));
    path.SetMiterRatio(params.PickLength(L"mr", mTOVMiterRatio.get(stored)));
    path.SetWidth(params.PickLength(L"w", mTOVWidth.get(stored)));
}

void ReadStoredPoints(tovkern::IPath& path, const oaPath* stored) {
    HandleInView("ReadOAPathGeometry_F", false, [&] {
        path.SetPoints(ToFastPolygon_G(stored->getPoints(), DbUnits(*stored), /*closed=*/false));
        return true;
    });
}

tovkern::EndCap ToEndCap(int style) {
    return style == k_Truncated ? tovkern::kFlatCap : style == k_Extended ? tovkern::kExtendedCap : tovkern::kRoundCap;
}

tovkern::IPath* ReadTrace(const LayoutView& view, oaPath* stored, const Origin& origin) {
    tovkern::IPath* path = view.GetHostLayout()->CreatePath(origin.layer, origin.net, origin.id);
    Complete(view, path, stored, origin, [&] {
        path->SetEndCaps(ToEndCap(stored->getStyle()), mTOVOtherEndCapStyle.get(stored));
        path->SetCornerStyle(mTOVCornerStyle.get(stored));
        ReadOAPathGeometry_F(*path, stored);
    });
    return path;
}

tovkern::IPath* ReadBondwire(const LayoutView& view, oaPath* stored, const oaAppObject* props, const Origin& origin) {
    using namespace bondwireProp;
    tovkern::IBondwire* wire = view.GetHostLayout()->CreateBondwire(mTOVDefMgrName.get(props), origin.net, origin.id);
    Complete(view, wire, stored, origin, [&] {
        ReadOAPathGeometry_F(*wire, stored);
        Value height;
        OAStringToValue_G(mTOVCSHeight.get(props), height, view.GetDatabase());
        wire->SetCrossSection(mTOVCSType.get(props), height);
        wire->SetEnds(inst::mTOVMgr.get(mTOVStartCtx.get(props)), mTOVStartLyr.get(props),
                      inst::mTOVMgr.get(mTOVEndCtx.get(props)), mTOVEndLyr.get(props));
        wire->SetDefinition(view.Decode(mTOVDefName.get(props)), view.Decode(mTOVMaterial.get(props)));
    });
    return wire;
}

void ReadOAPath_F(const LayoutView& view, oaPath* stored, const Origin& origin) {
    const oaAppObject* props = BondwirePropExt::GetBondwireProp(stored, /*create=*/false);
    tovkern::IPath* path = props ? ReadBondwire(view, stored, props, origin) : ReadTrace(view, stored, origin);
    if (!path) return;
    if (origin.isPlain)
        ConvertFromOAToTOVPath_F(&view, stored, *path);
    else if (HasLostVertices(stored))
        ReadStoredPoints(*path, stored);
}

void ReadOARect_F(const LayoutView& view, oaRect* stored, const Origin& origin) {
    tovkern::IRectangle* rectangle = view.GetHostLayout()->CreateRectangle(origin.layer, origin.net, origin.id);
    const bool isMade = Complete(view, rectangle, stored, origin, [&] {
        const ParamBlock params(oaShapeExt::GetParam(stored));
        rectangle->SetGeometry(
            mTOVRepType.get(stored), params.PickLength(L"p1", mTOVParam1.get(stored)),
            params.PickLength(L"p2", mTOVParam2.get(stored)), params.PickLength(L"p3", mTOVParam3.get(stored)),
            params.PickLength(L"p4", mTOVParam4.get(stored)), params.PickLength(L"cr", mTOVCornerRadius.get(stored)),
            params.PickAngle(L"r", mTOVRotation.get(stored)));
    });
    if (isMade && origin.isPlain) ConvertFromOAToTOVRect_F(&view, stored, *rectangle);
}

void ReadOAText_F(const LayoutView& view, oaText* stored, const Origin& origin) {
    tovkern::IText* text = view.GetHostLayout()->CreateText(origin.layer, origin.net, origin.id);
    const bool isMade = Complete(view, text, stored, origin, [&] {
        VTransformation placement;
        OAStringToTransform_G(mTOVTextTrans.get(stored), placement);
        text->SetText(view.Decode(mTOVTextString.get(stored)), view.Decode(mTOVTextFontName.get(stored)),
                      mTOVTextJustification.get(stored), mTOVTextWeight.get(stored),
                      Value(mTOVTextHeight.get(stored), Units::kNone), placement, mTOVTextFlag.get(stored));
    });
    if (isMade && origin.isPlain) ConvertFromOAToTOVText_F(&view, stored, *text);
}

void ReadOADotPlugin_F(const LayoutView& view, oaDot* stored, const Origin& origin) {
    if (mTOVDotType.get(stored) != k_PluginDot) return;
    tovkern::IPrimitivePlugin* plugin = view.GetHostLayout()->CreatePrimitivePlugin(
        origin.net, mTOVPrimPluginProdId.get(stored), mTOVPrimPluginType.get(stored), origin.id);
    Complete(view, plugin, stored, origin,
             [&] { plugin->SetData(DecodeSingleByte_G(mTOVPrimPluginData.get(stored))); });
}

// All shapes of a block

void ReadShape(const LayoutView& view, oaShape* stored, int id, bool isPlain) {
    const Origin origin{stored->getLayerNum(), net::mTOVMgr.get(stored->getNet()), id, isPlain};
    switch (stored->getType()) {
        case oaType::dot: return ReadOADotPlugin_F(view, as<oaDot>(stored), origin);
        case oaType::ellipse: return ReadOACircle_F(view, as<oaEllipse>(stored), origin);
        case oaType::path: return ReadOAPath_F(view, as<oaPath>(stored), origin);
        case oaType::polygon: return ReadOAPolygon_F(view, as<oaPolygon>(stored), origin);
        case oaType::rect: return ReadOARect_F(view, as<oaRect>(stored), origin);
        case oaType::text: return ReadOAText_F(view, as<oaText>(stored), origin);
        default: return;  // the host has nothing for lines
    }
}

void ReadOAVoids_F(const oaBlock* block) {
    const auto getList = [](const oaShape* stored) {
        const oaGroup* voids = mTOVVoids.get(stored);
        return voids && mTOVMgr.get(stored) ? voids : nullptr;
    };
    LinkMembers_T(block->getShapes(), L"Shape", getList, [](const oaShape* stored, const auto& members) {
        tovkern::IPrimitive* outer = mTOVMgr.get(stored);
        for (const oaObject* member : members)
            if (tovkern::IPrimitive* inner = mTOVMgr.get(as<oaShape>(member))) outer->AddVoid(*inner);
    });
}

// Makes a copy by another program a plain shape: from then on its geometry is that of OpenAccess.
void ForgetOriginal(oaShape* copy) {
    mTOVUId.set(copy, k_NoId);
    mTOVVertexProps.set(copy, nullptr);
    mTOVVoids.set(copy, nullptr);  // they lie in the original, which would lose them to the copy
    mTOVParam.set(copy, {});
    for (const auto* number : {&mTOVParam1, &mTOVParam2, &mTOVParam3, &mTOVParam4, &mTOVRotation, &mTOVCornerRadius})
        number->set(copy, 0);
}

}  // namespace

// Shapes without an id get the numbers after the largest id. Each uses up a number, even if it is not read.
void ReadOAShapes_F(LayoutView& view, oaBlock* block) {
    // A dot stores no place where a copy could lie.
    const auto getId = [](const oaShape* each) { return as<oaDot>(each) ? k_NoId : mTOVUId.get(each); };
    bool isAnyVoidLost = false;
    for (const auto& [copy, original] : FindCopies(block->getShapes(), getId)) {
        isAnyVoidLost |= mTOVVoids.get(original) != nullptr;
        // Without them a bond wire would become a track.
        if (oaAppObject* props = mTOVBondwireProps.get(original)) mTOVBondwireProps.set(copy, props);
        ForgetOriginal(copy);
    }
    if (isAnyVoidLost)
        WarnWhileReading_F(L"Shapes in cell " + view.GetName() +
                           L" that another program has copied lack the voids of their originals.");
    std::int64_t nextId = 0;
    ForEachWithId(block->getShapes(), mTOVUId, [&](oaShape* stored, int id) {
        nextId = std::max(nextId, std::int64_t(id) + 1);
        ReadShape(view, stored, id, /*isPlain=*/false);
    });
    ForEachWithoutId(block->getShapes(), mTOVUId, [&](oaShape* stored) {
        const std::int64_t id = nextId++;
        ReadShape(view, stored, std::in_range<int>(id) ? int(id) : k_NoId, /*isPlain=*/true);
    });
    ReadOAVoids_F(block);
}

}  // namespace ponx
