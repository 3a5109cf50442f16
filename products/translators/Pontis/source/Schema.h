/*
 * Typed constants tie the name of a stored property to the class of its owner, its value type and
 * its default, so that callers never spell a name or a type themselves. They read with
 * `get(object)` and write with `set(object, value)`. On ordinary design objects the owner class
 * and the name are enough. Five kinds of records live in app objects instead, which share one
 * class, so their constants also pass the name of the record type. The stackup code shows the
 * usual path: it filters layers by `layer::mTOVIsDeleted`, sorts them by `layer::mTOVOrder`, and
 * unpacks `layer::mTOVPropString`.
 */
#pragma once

#include <limits>

#include "openaccess/oaAppDef.h"
#include "openaccess/oaDatabase.h"
#include "tovkern/Fwd.h"

// All that a stored layout database holds beyond the objects of OpenAccess: the properties that the translator adds to
// them, one constant each, by the kind of object. This is a storage format: names, types, owners and defaults must stay
// as they are. An object without a value reads the default.
//
//     if (!net::mTOVIsDeleted.get(net)) name = net::mTOVName.get(net);
//
// Three families of properties have names made at run time and are not listed: "TOVAuto_ProdProp_%d_%d" on most
// objects, "TOVAuto_SolverOption_%d_%s" on terms and "TOVAuto_DesignUnit_%s" on designs.
//
// Properties that are marked as unused are there for other programs. Hosts don't get them.
//
// While the database is open, the property mTOVMgr of a stored object points to the object that was made from it. It is
// a bare pointer, so it must be read as exactly the type that is named here.

namespace ponx {
using namespace OpenAccess_4;

// Properties hold only pointers to these two classes, so a declaration is enough here. Code that
// follows such a pointer must include the full definition itself.
class LayoutView;
class OAPointMgr;

// Stands for "no number" where 0 and negative numbers are possible values. Compare with it exactly
// and before any arithmetic: scaling it by 1000, for instance, gives infinity, which no longer
// equals it.
inline constexpr double k_NoValue = std::numeric_limits<double>::max();

// The header of a stored vertex list.
namespace polyArcHdr {
// The type name is part of the stored format just as the property names are. Each constant below
// passes it along, since the class oaAppObject alone doesn't tell a header from a vertex.
inline constexpr char k_Type[] = "typePolyArcHdr";
// Fixes the owner, so that a constant chooses only its value type. The owner is oaAppObject in all
// record namespaces, hence the compiler accepts `point::mTOVX` on a header or on a bond wire
// record. The caller has to know which record it holds.
template <class T>
using Property = AppProperty<oaAppObject, T>;
inline const Property<oaShape*> mTOVOwner{k_Type, "mTOVOwner"};  // unused
// The header keeps both ends of the chain, while the links between vertices are in
// `point::mTOVNext` and `point::mTOVPrev`. Code that adds or removes a vertex at an end must
// update the header as well as the links.
inline const Property<oaAppObject*> mTOVFirst{k_Type, "mTOVFirst"};
inline const Property<oaAppObject*> mTOVLast{k_Type, "mTOVLast"};
inline const Property<bool> mTOVHasArc{k_Type, "mTOVHasArc"};      // unused
inline const Property<bool> mTOVHasWidth{k_Type, "mTOVHasWidth"};  // unused
inline const Property<bool> mTOVHasParam{k_Type, "mTOVHasParam"};
// Kept apart from the chain, so nothing in these definitions makes the two agree. Update it
// together with the links.
inline const Property<std::int32_t> mTOVNP{k_Type, "mTOVNP"};
}  // namespace polyArcHdr

// A vertex of a vertex list, chained to its neighbours. Coordinates are metres.
namespace point {
inline constexpr char k_Type[] = "typePoint";
template <class T>
using Property = AppProperty<oaAppObject, T>;
inline const Property<OAPointMgr*> mTOVMgr{k_Type, "mTOVMgr"};
// A double in metres, not the integer database units of an oaPoint. It must be scaled before it
// becomes one: 0.0005 passed on directly would be cut to 0.
inline const Property<double> mTOVX{k_Type, "mTOVX"};
inline const Property<double> mTOVY{k_Type, "mTOVY"};
// Has the same type as the two links below. Mixing them up compiles, but then the properties of
// one record type are asked of a record of another.
inline const Property<oaAppObject*> mTOVInfo{k_Type, "mTOVInfo"};
inline const Property<oaAppObject*> mTOVNext{k_Type, "mTOVNext"};
inline const Property<oaAppObject*> mTOVPrev{k_Type, "mTOVPrev"};
}  // namespace point

// What only some vertices have: a width, an arc, and the expressions that the numbers came from.
namespace pointInfo {
inline constexpr char k_Type[] = "typePointInfo";
template <class T>
using Property = AppProperty<oaAppObject, T>;
inline const Property<double> mTOVWid{k_Type, "mTOVWid", -1.0};  // unused
// The three arc numbers default to k_NoValue and not to 0, so that an arc parameter of 0 can be
// told from one that was never stored.
inline const Property<double> mTOVArcP1{k_Type, "mTOVArcP1", k_NoValue};
inline const Property<double> mTOVArcP2{k_Type, "mTOVArcP2", k_NoValue};
inline const Property<double> mTOVArcP3{k_Type, "mTOVArcP3", k_NoValue};
// The expression is a property of its own beside the number in `point::mTOVX`. Setting one doesn't
// change the other, so an edit of the vertex has to consider both.
inline const Property<oaString> mTOVXPtzn{k_Type, "mTOVXPtzn"};
inline const Property<oaString> mTOVYPtzn{k_Type, "mTOVYPtzn"};
inline const Property<oaString> mTOVArcP1Ptzn{k_Type, "mTOVArcP1Ptzn"};
inline const Property<oaString> mTOVArcP2Ptzn{k_Type, "mTOVArcP2Ptzn"};  // unused
inline const Property<oaString> mTOVWidthPtzn{k_Type, "mTOVWidthPtzn"};  // unused
}  // namespace pointInfo

// A padstack definition, in the one design of a padstack library.
namespace padstackDef {
inline constexpr char k_Type[] = "typePadstackDef";
template <class T>
using Property = AppProperty<oaAppObject, T>;
// -1 means that no id was stored, which leaves 0 free as an id. The namespace `design` has
// properties of the same names as those here, but on another owner: a value set on one isn't seen
// through the other.
inline const Property<std::int32_t> mTOVUId{k_Type, "mTOVUId", -1};
inline const Property<oaString> mTOVPstkDefInfo{k_Type, "mTOVPstkDefInfo"};
inline const Property<oaString> mTOVPstkLibName{k_Type, "mTOVPstkLibName"};
inline const Property<oaString> mTOVPstkLibLoc{k_Type, "mTOVPstkLibLoc"};
// 64 bits wide, unlike mTOVUId. A caller that keeps it in an int would lose the upper half.
inline const Property<std::int64_t> mTOVPstkModTime{k_Type, "mTOVPstkModTime"};
inline const Property<bool> mTOVPstkModified{k_Type, "mTOVPstkModified"};
}  // namespace padstackDef

// What makes a path a bond wire.
namespace bondwireProp {
inline constexpr char k_Type[] = "typeBondwireProp";
template <class T>
using Property = AppProperty<oaAppObject, T>;
inline const Property<oaString> mTOVMaterial{k_Type, "mTOVMaterial"};
// A number in spite of its name, whereas mTOVDefName below is a text. Giving it a text type would
// change the stored format.
inline const Property<std::int32_t> mTOVDefMgrName{k_Type, "mTOVDefMgrName"};
inline const Property<oaString> mTOVDefName{k_Type, "mTOVDefName"};
inline const Property<oaString> mTOVParams{k_Type, "mTOVParams"};  // unused
// The wire's ends are described by two sets of properties with matching types, start and end. Code
// that reverses a path has to swap the instances and the layers together.
inline const Property<oaInst*> mTOVStartCtx{k_Type, "mTOVStartCtx"};
inline const Property<std::int32_t> mTOVStartLyr{k_Type, "mTOVStartLyr"};
inline const Property<double> mTOVStartZ{k_Type, "mTOVStartZ"};  // unused
inline const Property<oaInst*> mTOVEndCtx{k_Type, "mTOVEndCtx"};
inline const Property<std::int32_t> mTOVEndLyr{k_Type, "mTOVEndLyr"};
inline const Property<double> mTOVEndZ{k_Type, "mTOVEndZ"};  // unused
inline const Property<std::int32_t> mTOVCSType{k_Type, "mTOVCSType"};
// A text, although mTOVCSType beside it is a number. It has to be evaluated before it can be used
// in a calculation.
inline const Property<oaString> mTOVCSHeight{k_Type, "mTOVCSHeight"};
}  // namespace bondwireProp

namespace design {
template <class T>
using Property = AppProperty<oaDesign, T>;
inline const Property<std::int32_t> mTOVUId{"mTOVUId", -1};
// `LayoutView` is the type to store and to read back. The other namespaces have an mTOVMgr too,
// each with a pointer type of its own, so the namespace must match the object.
inline const Property<LayoutView*> mTOVMgr{"mTOVMgr"};
inline const Property<oaString> mTOVName{"mTOVName"};
inline const Property<oaString> mTOVCmpName{"mTOVCmpName"};        // unused
inline const Property<oaString> mTOVRefdesBase{"mTOVRefdesBase"};  // unused
inline const Property<oaString> mTOVScript{"mTOVScript"};
inline const Property<oaString> mTOVPropList{"mTOVPropList"};
inline const Property<oaString> mTOVCompList{"mTOVCompList"};            // unused
inline const Property<oaString> mTOVPstkDef{"mTOVPstkDef"};              // unused
inline const Property<oaString> mTOVPstkLibName{"mTOVPstkLibName"};      // unused
inline const Property<oaString> mTOVPstkLibLoc{"mTOVPstkLibLoc"};        // unused
inline const Property<std::int64_t> mTOVPstkModTime{"mTOVPstkModTime"};  // unused
inline const Property<bool> mTOVPstkModified{"mTOVPstkModified"};        // unused
inline const Property<bool> mTOVIsBlackBox{"mTOVIsBlackBox"};
// The spelling is the stored name, so correcting it would make existing designs read the default.
// That default is true, unlike mTOVIsBlackBox above: a design without the property counts as
// having it switched on.
inline const Property<bool> mSupporessPads{"mSupporessPads", true};
inline const Property<bool> mAntiPadsAlwaysOn{"mAntiPadsAlwaysOn"};
inline const Property<bool> mIsSymFP{"mIsSymFP"};
inline const Property<oaString> mTOVSimSetup{"mTOVSimSetup"};
inline const Property<oaString> mTOVVortExtentInfo{"mTOVVortExtentInfo"};
inline const Property<oaString> mTOVScriptGeoms{"mTOVScriptGeoms"};
inline const Property<oaString> mTOVScriptVias{"mTOVScriptVias"};
inline const Property<oaString> mTOVTolerance{"mTOVTolerance"};
}  // namespace design

namespace layer {
template <class T>
using Property = AppProperty<oaLayer, T>;
// A packed record whose block name, SLayer or Layer, decides how the layer is loaded. An empty
// text marks a layer that has no record yet, and the loader then writes a default one. Don't store
// an empty text to mean anything else.
inline const Property<oaString> mTOVPropString{"mTOVPropString"};
// A deleted layer can still be in the technology's list of layers. Whoever walks `getLayers()` has
// to test this flag, as the stackup loader does.
inline const Property<bool> mTOVIsDeleted{"mTOVIsDeleted"};
// Sends an SLayer record to the component layers instead of the stackup layers. The loader asserts
// that it isn't set on a record of the kind Layer.
inline const Property<bool> mTOVIsComponentLayer{"mTOVIsComponentLayer"};
// Lower numbers lie higher in the stackup. 0 means that the layer has no place of its own, so
// several layers may share it and are then sorted by name. Other numbers should occur once: the
// loader asserts this for neighbours in the sorted list.
inline const Property<std::int32_t> mTOVOrder{"mTOVOrder"};
}  // namespace layer

namespace shape {
template <class T>
using Property = AppProperty<oaShape, T>;
inline const Property<std::int32_t> mTOVRepType{"mTOVRepType"};
inline const Property<double> mTOVParam1{"mTOVParam1"};
inline const Property<double> mTOVParam2{"mTOVParam2"};
inline const Property<double> mTOVParam3{"mTOVParam3"};
inline const Property<double> mTOVParam4{"mTOVParam4"};
inline const Property<double> mTOVRotation{"mTOVRotation"};
inline const Property<std::int32_t> mTOVCornerType{"mTOVCornerType"};  // unused
inline const Property<double> mTOVCornerRadius{"mTOVCornerRadius"};
inline const Property<std::int32_t> mTOVUId{"mTOVUId", -1};
// Convert a pointer to IPrimitive before it is stored. A pointer to a derived class can have
// another address than its IPrimitive part, and reading it back here would then give a wrong
// object.
inline const Property<tovkern::IPrimitive*> mTOVMgr{"mTOVMgr"};
inline const Property<std::int32_t> mTOVDesignUId{"mTOVDesignUId"};  // unused
inline const Property<bool> mTOVNeg{"mTOVNeg"};
inline const Property<oaGroup*> mTOVVoids{"mTOVVoids"};
inline const Property<oaObject*> mTOVOwner{"mTOVOwner"};  // unused
inline const Property<oaString> mTOVParam{"mTOVParam"};
inline const Property<bool> mTOVIsDeleted{"mTOVIsDeleted"};
inline const Property<oaString> mTOVName{"mTOVName"};      // unused
inline const Property<std::int32_t> mTOVFlag{"mTOVFlag"};  // unused
// This and mTOVBondwireProps point to records in app objects. The pointer type doesn't name the
// record type, so the property chosen here is what tells the reader which namespace of constants
// to use next.
inline const Property<oaAppObject*> mTOVVertexProps{"mTOVVertexProps"};
inline const Property<oaAppObject*> mTOVBondwireProps{"mTOVBondwireProps"};
inline const Property<std::int32_t> mTOVCornerStyle{"mTOVCornerStyle"};
// -1 keeps "not stored" apart from a style numbered 0. mTOVCornerStyle above names no such
// default, so there the two can't be told apart.
inline const Property<std::int32_t> mTOVOtherEndCapStyle{"mTOVOtherEndCapStyle", -1};
inline const Property<double> mTOVWidth{"mTOVWidth"};
// Shapes without the property read 0.6. Changing the number here would alter the corners of each
// such shape in existing databases without touching the files.
inline const Property<double> mTOVMiterRatio{"mTOVMiterRatio", 0.6};
inline const Property<double> mTOVX{"mTOVX"};
inline const Property<double> mTOVY{"mTOVY"};
inline const Property<double> mTOVR{"mTOVR"};
// An oaObject can be of many kinds, so check its type before a cast. mTOVEdgeIdx below defaults to
// -1 because an index of 0 is possible.
inline const Property<oaObject*> mTOVRefObj{"mTOVRefObj"};
inline const Property<std::int32_t> mTOVEdgeIdx{"mTOVEdgeIdx", -1};
inline const Property<std::int32_t> mTOVLayerId{"mTOVLayerId"};
inline const Property<std::int32_t> mTOVDotType{"mTOVDotType"};
// Both plugin numbers default to -1 on shapes. The matching pair on groups,
// `group::mGroupPluginProdId` and `group::mGroupPluginType`, names no default, so one test for "no
// plugin" doesn't fit both owners.
inline const Property<std::int32_t> mTOVPrimPluginProdId{"mTOVPrimPluginProdId", -1};
inline const Property<std::int32_t> mTOVPrimPluginType{"mTOVPrimPluginType", -1};
inline const Property<oaString> mTOVPrimPluginData{"mTOVPrimPluginData"};
inline const Property<double> mTOVZ{"mTOVZ"};  // unused
inline const Property<oaAppObject*> mTOVGeom{"mTOVGeom"};
inline const Property<oaString> mTOVTextString{"mTOVTextString"};
inline const Property<oaString> mTOVTextFontName{"mTOVTextFontName"};
inline const Property<std::int32_t> mTOVTextJustification{"mTOVTextJustification"};
inline const Property<std::int32_t> mTOVTextWeight{"mTOVTextWeight"};
inline const Property<double> mTOVTextHeight{"mTOVTextHeight"};
inline const Property<oaString> mTOVTextTrans{"mTOVTextTrans"};
inline const Property<std::int32_t> mTOVTextFlag{"mTOVTextFlag"};
}  // namespace shape

namespace net {
template <class T>
using Property = AppProperty<oaNet, T>;
inline const Property<std::int32_t> mTOVUId{"mTOVUId", -1};
inline const Property<tovkern::INet*> mTOVMgr{"mTOVMgr"};
// The net stays in the design when this is set, so it has to be tested before the other properties
// are used.
inline const Property<bool> mTOVIsDeleted{"mTOVIsDeleted"};
inline const Property<oaString> mTOVName{"mTOVName"};
// -1 for a net without a colour, which keeps 0 usable as a colour. `group::mTOVColor` names no
// such default.
inline const Property<std::int32_t> mTOVColor{"mTOVColor", -1};
inline const Property<std::int32_t> mTOVFlag{"mTOVFlag"};
}  // namespace net

namespace viaDef {
template <class T>
using Property = AppProperty<oaViaDef, T>;
// The definition belongs to an IPadstack, while `via::mTOVMgr` leads to an IPadstackInstance. The
// names are equal and both are bare pointers, so the namespace is the only guide to the right
// type.
inline const Property<tovkern::IPadstack*> mTOVMgr{"mTOVMgr"};
inline const Property<std::int32_t> mTOVSBLyr{"mTOVSBLyr"};
inline const Property<bool> mTOVFlipped{"mTOVFlipped"};
inline const Property<bool> mTOVMerged{"mTOVMerged"};  // unused
inline const Property<oaString> mTOVLayerMapping{"mTOVLayerMapping"};
inline const Property<bool> mTOVManualPlaced{"mTOVManualPlaced"};  // unused
inline const Property<oaString> mTOVPadUsageMap{"mTOVPadUsageMap"};
// A second id beside mTOVUId, with the same type and the same default. Swapping them compiles and
// also goes unnoticed while both are -1.
inline const Property<std::int32_t> mTOVDefUId{"mTOVDefUId", -1};
inline const Property<std::int32_t> mTOVUId{"mTOVUId", -1};
// An integer and not a bool, so the default of -1 differs from both 0 and 1.
inline const Property<std::int32_t> mTOVContainsNegatives{"mTOVContainsNegatives", -1, false};  // unused
inline const Property<oaString> mTOVBackDrillLyrNameTop{"mTOVBackDrillLyrNameTop"};
inline const Property<oaString> mTOVBackDrillLyrNameBot{"mTOVBackDrillLyrNameBot"};
inline const Property<oaString> mTOVBackDrillDepthTop{"mTOVBackDrillDepthTop"};  // unused
inline const Property<oaString> mTOVBackDrillDepthBot{"mTOVBackDrillDepthBot"};  // unused
// These diameters are texts, whereas `via::mTOVHoleOvrDia` is a double. Code that compares the two
// has to evaluate the text first.
inline const Property<oaString> mTOVBackDrillDiaTop{"mTOVBackDrillDiaTop"};
inline const Property<oaString> mTOVBackDrillDiaBot{"mTOVBackDrillDiaBot"};
inline const Property<oaString> mTOVSolderBallOverride{"mTOVSolderBallOverride"};
}  // namespace viaDef

namespace term {
template <class T>
using Property = AppProperty<oaTerm, T>;
// The pointer is to the base class of layout ports. Store it as that base, and find out the actual
// kind of port before casting down.
inline const Property<tovkern::ILayoutPortBase*> mTOVMgr{"mTOVMgr"};
inline const Property<std::int32_t> mTOVType{"mTOVType"};
inline const Property<bool> mTOVIsRef{"mTOVIsRef"};
inline const Property<bool> mTOVUseHierRef{"mTOVUseHierRef"};
inline const Property<std::int32_t> mTOVUId{"mTOVUId", -1};
// -1 means that no terminal is referred to. An id of 0 passes as a reference, so test for -1 and
// not for zero.
inline const Property<std::int32_t> mTOVRefTermId{"mTOVRefTermId", -1};
inline const Property<std::int32_t> mTOVRefLayerId{"mTOVRefLayerId"};
// One property serves for different kinds of objects, as its type oaObject shows. Look at the
// object's type before casting it.
inline const Property<oaObject*> mTOVGroupOrOwner{"mTOVGroupOrOwner"};
inline const Property<std::int32_t> mTOVBoundaryType{"mTOVBoundaryType"};
inline const Property<oaString> mTOVImpedance{"mTOVImpedance"};
inline const Property<oaString> mTOVAmplitude{"mTOVAmplitude"};
inline const Property<oaString> mTOVRLC{"mTOVRLC"};
inline const Property<bool> mTOVIsDeleted{"mTOVIsDeleted"};
// Without a value this reads -1, unlike mTOVRefLayerId above, which names no default. A shared
// test for a missing layer would be wrong for one of them.
inline const Property<std::int32_t> mTOVPortLayerId{"mTOVPortLayerId", -1};
// Lacks the prefix of its neighbours. This is how the name is stored, so making it uniform would
// lose the names of existing terminals.
inline const Property<oaString> mName{"mName"};
inline const Property<oaString> mTOVParam{"mTOVParam"};
inline const Property<bool> mTOVIsAuto{"mTOVIsAuto"};
inline const Property<bool> mTOVIsCircuit{"mTOVIsCircuit"};
inline const Property<oaString> mTOVTrans{"mTOVTrans"};
inline const Property<oaString> mTOVRefLayerCtxt{"mTOVRefLayerCtxt"};
}  // namespace term

namespace via {
template <class T>
using Property = AppProperty<oaVia, T>;
inline const Property<tovkern::IPadstackInstance*> mTOVMgr{"mTOVMgr"};
// The flag and the diameter below are stored separately. Setting one leaves the other as it was,
// so write both when the override changes.
inline const Property<bool> mTOVUseHoleOvr{"mTOVUseHoleOvr"};
inline const Property<double> mTOVHoleOvrDia{"mTOVHoleOvrDia"};
inline const Property<bool> mTOVIsLyrPin{"mTOVIsLyrPin"};
inline const Property<oaString> mTOVName{"mTOVName"};
inline const Property<std::int32_t> mTOVUId{"mTOVUId", -1};
inline const Property<std::int32_t> mTOVCompPinUId{"mTOVCompPinUId", -1};  // unused
inline const Property<oaString> mTOVParam{"mTOVParam"};
inline const Property<bool> mTOVIsDeleted{"mTOVIsDeleted"};
inline const Property<oaString> mTOVPadstackName{"mTOVPadstackName"};
inline const Property<oaObject*> mPSInstTerm{"mPSInstTerm"};  // unused
// The placement is held in doubles here, besides the one that the oaVia has by itself. Moving the
// via through OpenAccess doesn't change these three properties.
inline const Property<double> mTOVRotation{"mTOVRotation"};
inline const Property<double> mTOVTransX{"mTOVTransX"};
inline const Property<double> mTOVTransY{"mTOVTransY"};
inline const Property<oaString> mTOVScriptFPPinInfo{"mTOVScriptFPPinInfo"};
inline const Property<oaString> mTOVUIName{"mTOVUIName"};
}  // namespace via

namespace tech {
template <class T>
using Property = AppProperty<oaTech, T>;
// Stored as a plain integer. Its values are those of the enumeration, so renumbering the
// enumerators would change what existing technologies mean.
inline const Property<std::int32_t> mTOVLayerCollectionMode{"mTOVLayerCollectionMode"};  // StackupMode
}  // namespace tech

namespace inst {
template <class T>
using Property = AppProperty<oaInst, T>;
inline const Property<std::int32_t> mTOVUId{"mTOVUId", -1};
inline const Property<tovkern::IComponent*> mTOVMgr{"mTOVMgr"};
inline const Property<double> mTOVAngle{"mTOVAngle"};
inline const Property<bool> mTOVMir{"mTOVMir"};
// A scale of 1 is neutral, while 0 would shrink an instance without the property to a point. Hence
// this default is spelled out.
inline const Property<double> mTOVScale{"mTOVScale", 1.0};
inline const Property<double> mTOVTransX{"mTOVTransX"};
inline const Property<double> mTOVTransY{"mTOVTransY"};
// No default is named here, but `group::mTOVLayerId` names -1. Code that handles components stored
// as instances and as groups can't use one test for a missing layer.
inline const Property<std::int32_t> mTOVLayerId{"mTOVLayerId"};
inline const Property<bool> mTOVFlipped{"mTOVFlipped"};  // unused
inline const Property<oaString> mTOVLayerMapping{"mTOVLayerMapping"};
inline const Property<bool> mTOVLyrMerged{"mTOVLyrMerged"};  // unused
inline const Property<oaString> mTOVParameters{"mTOVParameters"};
inline const Property<oaString> mTOVParam{"mTOVParam"};
inline const Property<oaString> mTOVRLC{"mTOVRLC"};
inline const Property<std::int32_t> mTOVCompType{"mTOVCompType"};
inline const Property<bool> mTOVIsDeleted{"mTOVIsDeleted"};
inline const Property<oaString> mTOVCompName{"mTOVCompName"};  // unused
inline const Property<oaString> mTOVName{"mTOVName"};
inline const Property<oaString> mTOVModel{"mTOVModel"};  // unused
inline const Property<std::int32_t> mTOVCompUId{"mTOVCompUId", -1};
inline const Property<bool> mTOVIs3D{"mTOVIs3D"};
inline const Property<std::int32_t> mTOVCosimDefId{"mTOVCosimDefId"};
inline const Property<oaString> mTOV3DTransform{"mTOV3DTransform"};
inline const Property<oaString> mTOVVendorCompFile{"mTOVVendorCompFile"};
// -1 tells an instance without a circuit element type from one of type 0. mTOVCompType and
// mTOVCirElemStatus name no such default.
inline const Property<std::int32_t> mTOVCirElemType{"mTOVCirElemType", -1};
inline const Property<std::int32_t> mTOVCirElemStatus{"mTOVCirElemStatus"};
inline const Property<bool> mSolveIndependentPreference{"mSolveIndependentPreference"};
inline const Property<oaString> mTOVTrans{"mTOVTrans"};
inline const Property<std::int32_t> mTOVFlag{"mTOVFlag"};
inline const Property<oaString> mTOVCompDataZOffset{"mTOVCompDataZOffset"};
inline const Property<oaString> mTOVCompDrawData{"mTOVCompDrawData"};
// A missing value reads -15, so the test for -1 that fits the ids doesn't find it.
inline const Property<std::int32_t> mTOVShadowWeight{"mTOVShadowWeight", -15};
inline const Property<oaObject*> mTOVRelPosObj{"mTOVRelPosObj"};
}  // namespace inst

namespace instTerm {
template <class T>
using Property = AppProperty<oaInstTerm, T>;
inline const Property<std::int32_t> mTOVUId{"mTOVUId", -1};
// One of the typed back pointers: what it leads to is an IPortInstance, not the ILayoutPortBase of
// `term::mTOVMgr`.
inline const Property<tovkern::IPortInstance*> mTOVMgr{"mTOVMgr"};
inline const Property<bool> mTOVIsDeleted{"mTOVIsDeleted"};
inline const Property<oaString> mTOVRefTermName{"mTOVRefTermName"};
}  // namespace instTerm

namespace group {
template <class T>
using Property = AppProperty<oaGroup, T>;
inline const Property<std::int32_t> mTOVUId{"mTOVUId", -1};
inline const Property<std::int32_t> mTOVCompUId{"mTOVCompUId", -1};
// Groups keep the general type IConnObj. Convert to it before storing, and check the actual kind
// of object before casting down.
inline const Property<tovkern::IConnObj*> mTOVMgr{"mTOVMgr"};
// -1 marks a group without a stored type, so a type of 0 remains distinct from a group that has
// none.
inline const Property<std::int32_t> mTOVGrpType{"mTOVGrpType", -1};
inline const Property<oaObject*> mTOVOwner{"mTOVOwner"};  // unused
inline const Property<double> mTOVAngle{"mTOVAngle"};
inline const Property<bool> mTOVMir{"mTOVMir"};
// As for instances, the neutral scale is 1 and has to be named. A group needn't store any scale to
// keep its size.
inline const Property<double> mTOVScale{"mTOVScale", 1.0};
inline const Property<double> mTOVTransX{"mTOVTransX"};
inline const Property<double> mTOVTransY{"mTOVTransY"};
inline const Property<oaString> mTOVParam{"mTOVParam"};
inline const Property<oaString> mTOVCompName{"mTOVCompName"};
inline const Property<oaString> mTOVRLC{"mTOVRLC"};
inline const Property<std::int32_t> mTOVCompType{"mTOVCompType"};
inline const Property<bool> mTOVIsDeleted{"mTOVIsDeleted"};
inline const Property<oaString> mTOVModel{"mTOVModel"};
inline const Property<oaString> mTOVNetClassDesc{"mTOVNetClassDesc"};
// -1 here, though the property of the same name on instances names no default. Keep this when
// moving code from one owner to the other.
inline const Property<std::int32_t> mTOVLayerId{"mTOVLayerId", -1};
inline const Property<oaString> mTOVComponentSolderBallProp{"mTOVComponentSolderBallProp"};
inline const Property<oaString> mTOVComponentProp{"mTOVComponentProp"};
inline const Property<oaString> mTOVComponentDieProp{"mTOVComponentDieProp"};
inline const Property<oaString> mTOVComponentPortProp{"mTOVComponentPortProp"};
inline const Property<std::int32_t> mTOVCosimDefId{"mTOVCosimDefId"};
inline const Property<oaString> mTOVVendorCompFile{"mTOVVendorCompFile"};
inline const Property<oaString> mTOV3DTransform{"mTOV3DTransform"};
inline const Property<double> mThickness{"mThickness"};  // unused
inline const Property<std::int32_t> mClosureType{"mClosureType"};
inline const Property<bool> mEnableClipPlane{"mEnableClipPlane"};
inline const Property<bool> mDynamicRender{"mDynamicRender"};
// Groups without the property read 0.004, not 0. The size is therefore no sign of whether a clip
// plane is in use; mEnableClipPlane is a property of its own.
inline const Property<double> mClipPlaneSize{"mClipPlaneSize", 0.004};
inline const Property<oaObject*> mPinGroupTerm{"mPinGroupTerm"};  // unused
inline const Property<oaObject*> mTOVRelPosObj{"mTOVRelPosObj"};
inline const Property<bool> mSolveIndependentPreference{"mSolveIndependentPreference"};
inline const Property<oaString> mTOVTrans{"mTOVTrans"};
inline const Property<std::int32_t> mGroupPluginProdId{"mGroupPluginProdId"};
inline const Property<std::int32_t> mGroupPluginType{"mGroupPluginType"};
inline const Property<oaString> mGroupPluginData{"mGroupPluginData"};
inline const Property<std::int32_t> mTOVFlag{"mTOVFlag"};
inline const Property<std::int32_t> mTOVColor{"mTOVColor"};
}  // namespace group

}  // namespace ponx
