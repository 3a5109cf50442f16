#pragma once

#include <span>

#include "LayerCollection/LCCollection.h"
#include "plinth/TwoWayIndexMap.h"

// Questions about stackups that need nothing but the public face of LCCollection.

using LayerSpan = std::span<const LCLayer* const>;  // any list of layers

// --- Questions about a layer that may be null ---

inline bool IsStackupLayer_G(const LCLayer* layer) { return layer && IsStackupLayerType(layer->GetType()); }
inline bool IsLayerVisible_G(const LCLayer* layer) { return layer && (layer->mVisFlag & LCLayer::k_MainPartsVisible); }
inline bool IsZoneIndependent_G(const LCLayer* layer) { return layer && layer->IsZoneIndependent(); }
inline layer::LayerType GetLayerType_G(const LCLayer* layer) { return layer ? layer->GetType() : layer::k_NoLayerType; }
inline ZoneIndex GetLayerZoneIndex_G(const LCLayer* layer) { return layer ? layer->GetZoneIndex() : 0; }
inline int GetLayerId_G(const LCLayer* layer, bool qualified) {
    return !layer ? LCLayer::k_NoId : qualified ? layer->GetQualifiedId() : layer->GetId();
}
inline AString GetLayerDisplayName_G(const LCLayer* layer, bool qualified) {  // zone 0 adds no name
    return !layer ? AString() : qualified ? layer->GetQualifiedName(true) : layer->GetName();
}
inline int SizeToInt_G(std::uint64_t size) { return size < 0x80000000u ? int(size) : -1; }
inline int ExchangeZeroAndOne_G(int value) { return value == 0 ? 1 : value == 1 ? 0 : value; }

namespace lcu {

// --- Lists of layers, in stack order ---

// With `includeMaster` the list of a zone also has the zone-independent layers of its master.
std::vector<LCLayer*> GetLayers(const LCCollection& collection, const LayerFilter& filter, bool includeMaster);
std::vector<LCLayer*> GetAllLayers(const LCCollection& collection, bool includeMaster);
// The layers of the family that are in at least one of the zones.
std::vector<LCLayer*> GetLayersInZones(const LCCollection& collection, const ZoneSet& zones,
                                       const LayerFilter& filter = {});
std::vector<LCLayer*> GetComponentLayers(const LCCollection& collection, const LayerFilter& filter = {});
std::vector<LCLayer*> GetLayersWithComponentLayers(const LCCollection& collection, const LayerFilter& filter = {});
// The master's layers (all, or only those of zone-independent types), then those of each zone.
std::vector<LCLayer*> GetLayersOfAllZones(const LCCollection& collection, const LayerFilter& filter,
                                          bool allMasterLayers, bool withComponents);
// The layers from `first` to `second` that the filter accepts. It also decides on these two, of which either may be the
// higher one. If the collection has no second one, only the first counts.
std::vector<LCLayer*> GetLayersBetween(const LCCollection& collection, const LCLayer& first, const LCLayer& second,
                                       const LayerFilter& filter = k_StackupLayerTypes);
std::pair<LCLayer*, LCLayer*> GetNeighbourLayers(const LCLayer& layer, const LayerFilter& filter = {});  // above, below

std::vector<LCSLayer*> AsStackupLayers(const std::vector<LCLayer*>& layers);  // leaves out plain layers
std::vector<int> GetLayerIds(LayerSpan layers, bool qualified);
std::vector<AString> GetLayerNames(LayerSpan layers, bool qualified);

LCSLayer* FindStackupLayerById(const LCCollection& collection, int id, bool masterLayer);
LCSLayer* FindStackupLayerByName(const LCCollection& collection, const AString& name, bool masterLayer);
int GetMaxLayerId(const LCCollection& collection);                 // component layers included; -1 without layers
int GetUnusedLayerId(const LCCollection& collection, int number);  // 0: the smallest free id of the family, 1: the next
// Finds the last name in the list that does not sort after the text. Returns it if the text begins with it, and
// otherwise an empty text.
AString FindPrefixEntry(const std::vector<AString>& sortedNames, const AString& text);
// Makes names for new dielectrics. They differ, also if case is ignored, from the names of all layers of the family and
// of component layers that the filter accepts.
UniqueNameGenerator GetDielectricNameGenerator(const LCCollection& collection, const LayerFilter& filter = {});

// --- New layers ---

// Makes a stackup layer of default thickness for the stackup types, and a plain layer for all others. The conducting
// type makes a negative signal layer. Throws std::out_of_range for an invalid type.
std::unique_ptr<LCLayer> CreateLayer(const AString& name, layer::LayerType type, TopBottomAssociation side, int pattern,
                                     int color, bool locked, bool visible, const ZoneSet& zones,
                                     const AString& material);
std::unique_ptr<LCLayer> CreateLayerWithDefaults(const AString& name, layer::LayerType type, TopBottomAssociation side,
                                                 int pattern);
// The copies have the ids of the originals. With `inOwnZone` the copy of a zone's layer is in that zone alone.
std::unique_ptr<LCLayer> CloneLayer(const LCLayer& layer, bool inOwnZone);
std::vector<std::unique_ptr<LCLayer>> CloneLayers(LayerSpan layers, bool inOwnZone);

// --- Lengths. Expressions stay expressions, numbers stay numbers, and texts do not grow without need ---

// A value is split into a base, which takes an expression, and an offset, which takes a plain number. Both keep the
// unit.
void SplitValue(const Value& value, Value& base, FloatValue& offset);
Value JoinValue(const Value& base, const FloatValue& offset);
void AddToSplit(const Value& base, const FloatValue& offset, const Value& b, Value& newBase, FloatValue& newOffset);
void SubtractFromSplit(const Value& base, const FloatValue& offset, const Value& b, Value& newBase,
                       FloatValue& newOffset);

Value AddValues(const Value& a, const Value& b);
Value SubtractValues(const Value& a, const Value& b);
Value ScaleValue(double x, const Value& value);

// The lower elevation and the thickness that a layer has in the uniform view of a collection. Returns false if the
// collection or the layer is null.
bool ComputeAlternateGeometry(const LCCollection* collection, const LCSLayer* layer, Value& elevation,
                              Value& thickness);
LCSLayer* GetLowerStackupLayer(LCLayer* a, LCLayer* b);      // null when one is not a stackup layer
int GetStackupLengthUnits(const LCCollection& collection);   // the unit of the top layer's thickness, or metres
const Value& GetLowerElevationOrZero(const LCLayer* layer);  // 0 for null and plain layers
// Finds the runs of two or more touching dielectrics in a list from the top down. `runs` gets the names of the lowest
// and the highest layer of each run, beginning with the lowest run. Returns false when there is no dielectric, or when
// a dielectric touches no other.
bool GetDielectricRuns(LayerSpan layers, std::vector<std::pair<AString, AString>>& runs);

// --- Zones ---

const LCCollection& GetEmptyCollection();  // stands for a missing collection
// The zones of a master. For any other collection the list holds only the collection itself.
std::vector<LCCollection*> GetZoneCollections(const LCCollection* collection);
std::vector<LCCollection*> GetZoneCollectionsOfZones(const LCCollection& collection, const ZoneSet& zones);
// The given zone of a master, or with k_NoZone the master and all its zones. For any other collection the list holds
// only the collection itself.
std::vector<LCCollection*> GetCollectionsForZone(const LCCollection& collection, ZoneIndex zone);
LCCollection* GetZoneCollectionOrNull(const LCCollection* collection, ZoneIndex zone, bool fallback);
// These two return their argument if it is null or belongs to no family.
LCCollection* GetMultizoneMaster(const LCCollection* collection);
LCLayer* GetMasterLayer(LCLayer* layer);
ZoneSet GetUsedZones(const LCCollection& collection);  // the zones that its own layers are in
std::vector<AString> GetZoneNames(const LCCollection& collection, bool sorted);
AString GetLayerZoneName(const LCLayer& layer);  // empty outside a family and in zone 0

// "zone;name"
AString QualifyLayerName(const AString& name, const AString& zoneName);
AString GetZoneQualifiedName(const MultizoneData& zones, const AString& name, ZoneIndex zone, bool skipZoneZero);
bool SplitQualifiedName(const AString& text, AString& zoneName, AString& name);
struct ParsedLayerName {
    bool matched;  // there was a zone name
    AString name;
    ZoneIndex zone;  // k_NoZone when the zone name is missing or unknown
};
ParsedLayerName ParseQualifiedLayerName(const MultizoneData& zones, const AString& text);
bool AreLayerNamesEqual(const AString& a, const AString& b);  // compares zones only if both have one
// The zone of this name. If there is none, only the part of the name before its last "_" counts.
ZoneIndex GetZoneIndexForName(const MultizoneData& zones, const AString& name);
bool IsZoneNameInTable(const AString& name, const MultizoneData& zones);

// The copy of a layer in each of its zones. If its type is zone-independent, the list holds only the master's layer.
// Outside a family it holds only the collection's own layer with the same id.
std::vector<const LCLayer*> GetZoneLayers(const LCCollection& collection, const LCLayer& layer);
std::vector<const LCLayer*> GetZoneLayersOfLayer(const LCLayer* layer);
// The first layer that GetZoneLayers finds for any of `layers`.
const LCLayer* GetFirstMappedLayer(const LCCollection& collection, LayerSpan layers);
// Finds the nearest layer that is in all of the zones. The search starts with the layer itself and goes down with
// `forward`, and otherwise up. Returns the given collection's own layer with the id that was found. Outside a family it
// is the layer with the same id, whatever the filter.
LCLayer* FindLayerForZones(const LCCollection& collection, const LCLayer& layer, const ZoneSet& zones,
                           const LayerFilter& filter, bool forward);
LCLayer* FindLayerForZone(const LCCollection& collection, const LCLayer& layer, ZoneIndex zone, bool forward,
                          const LayerFilter& filter = k_StackupLayerTypes);
LCLayer* FindStackupLayerForZone(const LCCollection& collection, const LCLayer& layer, ZoneIndex zone, bool forward);
LCLayer* FindSimilarLayerForZone(const LCCollection& collection, const LCLayer& layer, ZoneIndex zone, bool forward);

// --- Layers of two stackups, paired by a map of ids ---

// These return -1 or null for a layer that isn't mapped. In the mappings of components and vias such a layer keeps its
// id, so the caller has to use that.
int MapIndex(const base::TwoWayIndexMap& map, int index, bool backward);
int MapLayerId(const base::TwoWayIndexMap& map, int id, bool backward);  // the zone of a qualified id stays
LCLayer* MapLayer(const LCLayer& layer, const LCCollection& target, const base::TwoWayIndexMap& map, bool qualified,
                  bool backward);
LCLayer* MapLayerForward(const LCLayer& layer, const LCCollection& target, const base::TwoWayIndexMap& map,
                         bool qualified);
LCLayer* MapLayerBackward(const LCLayer& layer, const LCCollection& target, const base::TwoWayIndexMap& map,
                          bool qualified);
// All layers of `target` whose ids are mapped to the id of `layer`.
std::vector<LCLayer*> BackwardMapLayers(const LCLayer& layer, const LCCollection& target,
                                        const base::TwoWayIndexMap& map, bool qualified);
// Returns -1, 0 or 1. Ignores indexes above 999999.
int CompareIndexMaps(const base::TwoWayIndexMap& a, const base::TwoWayIndexMap& b);

}  // namespace lcu
