// Finding, editing and querying the layers of a padstack.

#include <algorithm>
#include <limits>

#include "Dravel/PSPadstackDefinition.h"

namespace {

constexpr AssertSource Assert{"lib/Dravel/source/PSPadstackDefinition"};

using CLayerGeom = PSPadstackDefinition::CLayerGeom;
using LayerPosition = PSPadstackDefinition::LayerPosition;

auto IsNamed_F(const AString& name) {
    return [&name](const CLayerGeom& layer) { return layer.mName.CompareNoCase(name) == 0; };
}

template <class T>
void List_F(const std::vector<CLayerGeom>& layers, T CLayerGeom::*member, bool onlyWithPads, std::vector<T>& list) {
    list.clear();
    for (const CLayerGeom& layer : layers)
        if (!onlyWithPads || layer.HasPads()) list.push_back(layer.*member);
}

PSGeom CLayerGeom::*FindShape_F(int kind) {  // null for other kinds, which are also reported
    switch (kind) {
        case k_RegularPad: return &CLayerGeom::mPad;
        case k_AntiPad: return &CLayerGeom::mAntiPad;
        case k_ThermalPad: return &CLayerGeom::mThermalPad;
    }
    Assert(false, "false");
    return nullptr;
}

}  // namespace

// Finding

LayerPosition PSPadstackDefinition::FindLayer(const AString& name) const {
    return name.empty() ? mLayers.end() : std::ranges::find_if(mLayers, IsNamed_F(name));
}

LayerPosition PSPadstackDefinition::FindLayer(int id) const { return std::ranges::find(mLayers, id, &CLayerGeom::mId); }

void PSPadstackDefinition::FindLayers(const AString& a, const AString& b, LayerPosition& first,
                                      LayerPosition& second) const {
    first = std::ranges::find_if(mLayers, IsNamed_F(a));
    second = std::ranges::find_if(mLayers, IsNamed_F(b));
    if (second == first && first != mLayers.end()) second = std::find_if(first + 1, mLayers.end(), IsNamed_F(b));
}

int PSPadstackDefinition::GetLayerId(const AString& name) const {
    const LayerPosition layer = FindLayer(name);
    return layer == mLayers.end() ? -1 : layer->mId;
}

AString PSPadstackDefinition::GetLayerName(int id) const {
    const LayerPosition layer = FindLayer(id);
    return layer == mLayers.end() ? AString() : layer->mName;
}

void PSPadstackDefinition::GetLayerIds(std::vector<int>& ids) const {
    List_F(mLayers, &CLayerGeom::mId, /*onlyWithPads=*/false, ids);
}
void PSPadstackDefinition::GetLayerNames(std::vector<AString>& names) const {
    List_F(mLayers, &CLayerGeom::mName, /*onlyWithPads=*/false, names);
}
void PSPadstackDefinition::GetPadLayerIds(std::vector<int>& ids) const {
    List_F(mLayers, &CLayerGeom::mId, /*onlyWithPads=*/true, ids);
}
void PSPadstackDefinition::GetPadLayerNames(std::vector<AString>& names) const {
    List_F(mLayers, &CLayerGeom::mName, /*onlyWithPads=*/true, names);
}

bool PSPadstackDefinition::LayerHasPads(int id) const {
    const LayerPosition layer = FindLayer(id);
    return layer != mLayers.end() && layer->HasPads();
}

bool PSPadstackDefinition::HasPads() const { return std::ranges::any_of(mLayers, &CLayerGeom::HasPads); }

// Shapes and connection points. The functions that set something by name take copies. Their arguments may lie in a
// layer of this padstack, and adding a layer moves the others.

CLayerGeom* PSPadstackDefinition::GetLayerToChange(LayerPosition layer) {
    return Assert(layer != mLayers.cend(), "false") ? &mLayers[size_t(layer - mLayers.cbegin())] : nullptr;
}

LayerPosition PSPadstackDefinition::FindOrAddLayer(const AString& name) {
    if (FindLayer(name) == mLayers.cend()) AddLayer(name);
    return FindLayer(name);
}

const PSGeom& PSPadstackDefinition::GetLayerGeom(LayerPosition layer, int kind) const {
    static const PSGeom k_NoShape;
    const auto shape = layer == mLayers.end() ? nullptr : FindShape_F(kind);
    return shape ? (*layer).*shape : k_NoShape;
}

bool PSPadstackDefinition::SetLayerGeom(LayerPosition position, int kind, const PSGeom& shape) {
    CLayerGeom* layer = GetLayerToChange(position);
    const auto target = layer ? FindShape_F(kind) : nullptr;
    if (!target) return false;
    layer->*target = shape;
    (layer->*target).SetOwner(this);
    return true;
}
bool PSPadstackDefinition::SetLayerGeom(const AString& layer, int kind, PSGeom shape) {
    return SetLayerGeom(FindOrAddLayer(layer), kind, shape);
}
bool PSPadstackDefinition::SetLayerGeom(int id, int kind, const PSGeom& shape) {
    return SetLayerGeom(FindLayer(id), kind, shape);
}

bool PSPadstackDefinition::GetConnectionPoint(LayerPosition layer, Value& x, Value& y, int& direction) const {
    if (layer == mLayers.end()) return false;
    x = layer->mConnectionX;
    y = layer->mConnectionY;
    direction = layer->mConnectionDirection;
    return true;
}
bool PSPadstackDefinition::GetConnectionPoint(const AString& layer, Value& x, Value& y, int& direction) const {
    return GetConnectionPoint(FindLayer(layer), x, y, direction);
}
bool PSPadstackDefinition::GetConnectionPoint(int id, Value& x, Value& y, int& direction) const {
    return GetConnectionPoint(FindLayer(id), x, y, direction);
}

bool PSPadstackDefinition::SetConnectionPoint(LayerPosition position, const Value& x, const Value& y, int direction) {
    CLayerGeom* layer = GetLayerToChange(position);
    if (!layer) return false;
    layer->mConnectionX = x;
    layer->mConnectionY = y;
    layer->mConnectionDirection = direction;
    return true;
}
bool PSPadstackDefinition::SetConnectionPoint(const AString& layer, Value x, Value y, int direction) {
    return SetConnectionPoint(FindOrAddLayer(layer), x, y, direction);
}
bool PSPadstackDefinition::SetConnectionPoint(int id, const Value& x, const Value& y, int direction) {
    return SetConnectionPoint(FindLayer(id), x, y, direction);
}

// Editing. Quantities may lose their owner when layers move, so these functions set it again at the end.

bool PSPadstackDefinition::MayAddLayer(const AString& name) const {
    return Assert(!name.empty(), "false") && Assert(FindLayer(name) == mLayers.end(), "false");
}

int PSPadstackDefinition::TakeLayerId() {
    if (mLargestLayerId < std::numeric_limits<int>::max()) return ++mLargestLayerId;
    int id = 1;  // the largest possible id is taken, so find the lowest free one
    while (HasLayerId(id)) ++id;
    return id;
}

void PSPadstackDefinition::InsertLayer(LayerPosition before, const AString& name, int id) {
    CLayerGeom layer;
    layer.mName = name;
    layer.mId = id;
    mLayers.insert(before, std::move(layer));
    mLargestLayerId = std::max(mLargestLayerId, id);
    SetOwner(mOwner);
}

bool PSPadstackDefinition::AddLayer(const AString& name, const AString& before) {
    if (!MayAddLayer(name)) return false;
    InsertLayer(FindLayer(before), name, TakeLayerId());
    return true;
}

bool PSPadstackDefinition::AddLayer(const AString& name, int id) {
    if (!MayAddLayer(name)) return false;
    if (HasLayerId(id)) GetLayerToChange(FindLayer(id))->mId = TakeLayerId();
    InsertLayer(mLayers.end(), name, id);
    return true;
}

bool PSPadstackDefinition::RemoveLayer(const AString& name) {
    const LayerPosition layer = FindLayer(name);
    if (!Assert(layer != mLayers.cend(), "false")) return false;
    mLayers.erase(layer);
    SetOwner(mOwner);
    return true;
}

void PSPadstackDefinition::RenameLayer(const AString& name, const AString& newName) {
    if (!Assert(!newName.empty(), "false")) return;
    if (CLayerGeom* layer = GetLayerToChange(FindLayer(name))) layer->mName = newName;
}

bool PSPadstackDefinition::MoveLayer(const AString& name, const AString& target) {
    if (name.CompareNoCase(target) == 0) return true;
    LayerPosition moved, place;
    FindLayers(name, target, moved, place);
    if (moved == mLayers.cend() || place == mLayers.cend()) return false;
    CLayerGeom *from = GetLayerToChange(moved), *to = GetLayerToChange(place);
    if (from < to)
        std::rotate(from, from + 1, to + 1);
    else
        std::rotate(to, from, from + 1);
    SetOwner(mOwner);
    return true;
}

bool PSPadstackDefinition::CopyLayerGeometry(const AString& from, const AString& to) {
    LayerPosition source, target;
    FindLayers(from, to, source, target);
    if (source == mLayers.cend() || target == mLayers.cend()) return false;
    CLayerGeom copy = *source;
    copy.mName = target->mName;
    copy.mId = target->mId;
    *GetLayerToChange(target) = std::move(copy);
    SetOwner(mOwner);
    return true;
}

// The layers of the hole

bool PSPadstackDefinition::GetHoleRange(int& range) const {
    if (mHole.GetShape() == k_PSNoGeomShape) return false;
    range = mHoleRange;
    return true;
}

bool PSPadstackDefinition::IsSameHoleRange(const PSPadstackDefinition& other) const {
    int mine = 0, theirs = 0;
    return GetHoleRange(mine) == other.GetHoleRange(theirs) && mine == theirs;
}

bool PSPadstackDefinition::LayerHasHole(int id) const {
    if (!mHole.HasAShape() || mHoleRange == k_NoHoleRange) return false;
    if (mHoleRange == k_HoleThroughAll) return true;
    if (!Assert(HasPads(), "!\"PSPadstackDefinition::LayerHasHole: problem with hole range\"")) return false;
    LayerPosition begin = mLayers.begin(), end = mLayers.end();
    if (mHoleRange != k_HoleToLastPad)
        while (!begin->HasPads()) ++begin;
    if (mHoleRange != k_HoleFromFirstPad)
        while (!end[-1].HasPads()) --end;
    return std::ranges::find(begin, end, id, &CLayerGeom::mId) != end;
}

bool PSPadstackDefinition::HoleTouchesLayer(int id) const {
    return mHole.HasAShape() && mHoleRange != k_NoHoleRange && (mHoleRange == k_HoleThroughAll || HasLayerId(id));
}
