/*
 * Rewrites placements stored in older forms as the one string that readers expect. The 2D path
 * gathers separate number properties into a transform and writes it to a property of its own,
 * leaving the old ones alone; the 3D path reads and replaces one and the same property. The
 * specializations at the end only pick the properties of groups or of instances for the two shared
 * templates.
 */
#include "LegacyPlacement.h"

#include "Dravel/Placement.h"
#include "EKUtil.h"
#include "plinth/Exchange.h"

namespace ponx {

namespace {

// The properties have the same names on groups and instances.
template <class Owner>
void Convert2D(Owner* object, const AppProperty<Owner, oaString>& trans, const AppProperty<Owner, double>& x,
               const AppProperty<Owner, double>& y, const AppProperty<Owner, double>& angle,
               const AppProperty<Owner, double>& scale, const AppProperty<Owner, bool>& mirror,
               const AppProperty<Owner, oaString>& param) {
    EnsureTOVObject_G(object);
    if (!trans.get(object).empty()) return;
    VTransformation placement;
    placement.m_X = Value(x.get(object), Units::GetDefaultUnits(Units::kLength));
    placement.m_Y = Value(y.get(object), Units::GetDefaultUnits(Units::kLength));
    placement.m_Rotation = Value(angle.get(object), Units::GetDefaultUnits(Units::kAngle));
    placement.m_Scale = Value(scale.get(object), Units::kNone);
    // The expressions are read over the plain numbers, so this must come after them. The mirror
    // flag is set later still and thus comes from its own property, whatever this call does.
    OAStringToTransform_G(param.get(object), placement);
    placement.m_Mirror = mirror.get(object);
    trans.set(object, TransformToOAString_G(placement));
}

bool IsOldForm(const io::CBlock& block) {
    return block.Name().CompareNoCase(L"Trans3d") == 0 || block.FindValue(L"rot_ang") || block.FindFunc(L"origin") ||
           block.FindFunc(L"local_prim_axis") || block.FindFunc(L"prim_axis") || block.FindFunc(L"offset");
}

template <class Owner>
void Convert3D(Owner* object, const AppProperty<Owner, oaString>& trans) {
    EnsureTOVObject_G(object);
    io::CBlock old = UnpackOAString_G(trans.get(object));
    if (!IsOldForm(old)) return;
    VTransform3D placement;
    placement.m_Origin.ExchangeInBlock(old, true, L"origin");
    placement.m_AxisFrom.ExchangeInBlock(old, true, L"local_prim_axis");
    placement.m_AxisTo.ExchangeInBlock(old, true, L"prim_axis");
    io::DoDataExchange(old, true, L"rot_ang", placement.m_Angle);
    geom::VPos3D offset;
    // The old offset is relative to the origin, the new location is absolute: origin (10, 0, 0)
    // and offset (5, 0, 0) give (15, 0, 0). Without a readable offset the location keeps its
    // initial value.
    if (offset.ExchangeInBlock(old, true, L"offset") == io::kReadOk)
        placement.m_Location = geom::VPos3D(placement.m_Origin.GetPosition() + offset.GetPosition(), true);
    io::CBlock_func present(L"t3d");
    placement.DoDataExchange(present, false);
    trans.set(object, AStringToOAString_G(present.Pack()));
}

}  // namespace

template <>
void ConvertLegacyTransform_T(oaGroup* object) {
    using namespace group;
    Convert2D(object, mTOVTrans, mTOVTransX, mTOVTransY, mTOVAngle, mTOVScale, mTOVMir, mTOVParam);
}
template <>
void ConvertLegacyTransform_T(oaInst* object) {
    using namespace inst;
    Convert2D(object, mTOVTrans, mTOVTransX, mTOVTransY, mTOVAngle, mTOVScale, mTOVMir, mTOVParam);
}

template <>
void ConvertLegacy3DTransform_T(oaGroup* object) {
    Convert3D(object, group::mTOV3DTransform);
}
template <>
void ConvertLegacy3DTransform_T(oaInst* object) {
    Convert3D(object, inst::mTOV3DTransform);
}

}  // namespace ponx
