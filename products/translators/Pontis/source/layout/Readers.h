#pragma once

#include <algorithm>
#include <unordered_map>
#include <utility>
#include <vector>

#include "HandlerSet.h"
#include "layout/LayoutView.h"
#include "plinth/Block.h"
#include "plinth/Report.h"

// The steps of LayoutView::ReadFromOA, and what they share. They run for millions of objects. So what is the same for
// all is looked up once, and an object without texts costs no allocation here.
//
// A reader creates the host object, ties it to the stored one, sets what the stored one describes, and ends with the
// product properties and the ordinary ones. Shapes and groups get these properties twice, before and after the data of
// their kind: a host may keep that data in product properties too, and the stored properties must win over it. The ties
// are typed, and a null object is tied to null, so a chain of them needs no tests:
//
//     tovkern::INet* net = net::mTOVMgr.get(via->getNet());
//     tovkern::IPrimitive* hole = shape::mTOVMgr.get(as<oaShape>(member));

namespace ponx {

// --- The steps, in their order

void ReadOANets_F(LayoutView& view, oaBlock* block);
void ReadOAVias_F(LayoutView& view, oaBlock* block);
void ReadOAInsts_F(LayoutView& view, oaBlock* block);
void ReadOAShapes_F(LayoutView& view, oaBlock* block);
void ReadOAPinGroups_F(LayoutView& view);  // groups belong to the design, not to its block
void ReadOATerms_F(LayoutView& view, oaBlock* block);
void ReadOAGroups_F(LayoutView& view);
void ResolveCrossReferences_F(LayoutView& view, oaBlock* block);

// --- What they share

// Messages and assertions of all readers name this source.
inline constexpr char k_LayoutViewFile[] = "products/translators/Pontis/source/LayoutView";
inline constexpr AssertSource AssertInView{k_LayoutViewFile};
inline constexpr HandlerSource HandleInView{k_LayoutViewFile};
void WarnWhileReading_F(const AString& text);

// Objects of a kind are read in two rounds, each in the stored order: those with an id by read(object, id), then the
// others by read(object).
template <class Object, class Read>
void ForEachWithId(const oaBaseCollection<Object>& objects, const AppProperty<Object, std::int32_t>& uid, Read read) {
    for (Object* object : objects)
        if (const int id = uid.get(object); id >= 0) read(object, id);
}
template <class Object, class Read>
void ForEachWithoutId(const oaBaseCollection<Object>& objects, const AppProperty<Object, std::int32_t>& uid,
                      Read read) {
    for (Object* object : objects)
        if (uid.get(object) < 0) read(object);
}
inline constexpr int k_NoId = -1;  // given to a creator, it lets the host choose an id

// Whether a stored property is one of ours. Other programs may have some, too.
bool IsOwnProperty_F(const oaAppDef& def);
// Whether all our properties of two objects are equal. References that only `a` has make no difference.
bool HaveSameProperties_F(const oaObject* a, const oaObject* b);

// When another program copies an object, the copy has the same id and all our other properties, too, but it may lack
// the references. This finds the copies, each with its original. Readers take the id from them, so that they lie where
// they are stored, and not on their originals. An object that shares only its id with an earlier one is no copy, and is
// read by its own properties.
template <class Object, class GetId>
std::vector<std::pair<Object*, const Object*>> FindCopies(const oaBaseCollection<Object>& objects, GetId getId) {
    // Most designs hold their objects in the order of their ids. Then there are no copies, and nothing to remember.
    int last = k_NoId;
    const auto follows = [&](const Object* object) {
        const int id = getId(object);
        return id < 0 || id > std::exchange(last, id);
    };
    if (std::ranges::all_of(objects, follows)) return {};
    std::vector<std::pair<Object*, const Object*>> copies;
    std::unordered_map<int, const Object*> originals;
    for (Object* object : objects) {
        const int id = getId(object);
        if (id < 0) continue;
        const auto [original, isFirst] = originals.try_emplace(id, object);
        if (!isFirst && HaveSameProperties_F(original->second, object)) copies.emplace_back(object, original->second);
    }
    return copies;
}

// What the host made of a shape, via, instance, instance terminal, term or group; else null.
tovkern::IConnObj* GetTOVConnObj_F(const oaObject* object);

// Gives the host object the ordinary properties that have a name and a value, if there are any. Failures are reported.
void ReadOAProp_F(const LayoutView& view, tovkern::IConnObj& target, const oaObject* object);

// Places a component or a group in the plane and in space. An empty text stands for a placement that moves nothing.
void ReadPlacement_F(tovkern::IPlacedObject& target, const oaString& packed, const oaString& packed3D);

// Gives a component or a group the names of its component definition, or empty names when the host doesn't know the
// definition. Returns the definition, or null.
tovkern::IComponentDef* ReadComponentDef_F(const LayoutView& view, tovkern::IPlacedObject& target, int uid,
                                           int cosimDefId);

// The layer with this id, which may also name a zone; or null.
const LCLayer* FindLayer_F(const tovkern::ILayout& layout, int id);

// Metres and radians as quantities in the default units.
inline Value MakeLength_G(double metres) { return {metres, Units::kDefaultLength}; }
inline Value MakeAngle_G(double radians) { return {radians, Units::kDefaultAngle}; }

// Data of plug-ins and drawings, which may be any bytes: each becomes a character.
inline AString DecodeSingleByte_G(std::string_view text) { return {text, i18n::kSystem}; }

// The mTOVParam of an object: quantities, mostly expressions, that stand in for its stored numbers one by one.
class ParamBlock {
public:
    explicit ParamBlock(const oaString& packed);

    Value Pick(std::wstring_view key, Value stored) const;  // the item, or `stored` when there is none
    Value PickLength(std::wstring_view key, double metres) const { return Pick(key, MakeLength_G(metres)); }
    Value PickAngle(std::wstring_view key, double radians) const { return Pick(key, MakeAngle_G(radians)); }
    AString GetText(std::wstring_view key) const;  // empty when there is no such text

private:
    io::CBlock m_Items;
};

}  // namespace ponx
