#pragma once

#include <span>

#include "LayerCollection/LCCollection.h"
#include "plinth/TwoWayIndexMap.h"

// Questions about stackups that need nothing but the public face of LCCollection.

using LayerSpan = std::span<const LCLayer* const>;  // any list of layers

// --- Answers for a layer that may be null ---

inline bool IsStackupLayer_G(const LCLayer* layer) { return layer && IsStackupLayerType(layer->GetType()); }
inline bool IsLayerVisible_G(const LCLayer* layer) { return layer && (layer->mVisFlag & LCLayer::k_MainPartsVisible); }
inline bool IsZoneIndependent_G(const LCLayer* layer) { return layer && layer->IsZoneIndependent(); }
inline layer::LayerType GetLayerType_G(const LCLayer* layer) { return layer ? layer->GetType() : layer::k_NoLayerType; }
inline ZoneIndex GetLayerZoneIndex_G(const LCLayer* layer) { return layer ? layer->GetZoneIndex() : 0; }
inline int GetLayerId_G(const LCLayer* layer, bool qualified) {
    return !layer ? LCLayer::k_NoId : qualified ? layer->GetQualifiedId() : layer->GetId();
}
inline AString GetLayerDisplayName_G(const LCLayer* layer, bool qualified) {  // without the name of zone 0
    return !layer ? AString() : qualified ? layer->GetQualifiedName(true) : layer->GetName();
}
inline int SizeToInt_G(std::uint64_t size) { return size < 0x80000000u ? int(size) : -1; }
inline int ExchangeZeroAndOne_G(int value) { return value == 0 ? 1 : value == 1 ? 0 : value; }

namespace lcu {

// --- Lists of layers, in stack order ---

// With `includeMaster` a zone adds the zone-independent layers of its master.
std::vector<LCLayer*> GetLayers(const LCCollection& collection, const LayerFilter& filter, bool includeMaster);
std::vector<LCLayer*> GetAllLayers(const LCCollection& collection, bool includeMaster);
std::vector<LCLayer*> GetLayersInZones(const LCCollection& collection, const ZoneSet& zones,
                                       const LayerFilter& filter = {});  // of the family, in one of the zones
std::vector<LCLayer*> GetComponentLayers(const LCCollection& collection, const LayerFilter& filter = {});
std::vector<LCLayer*> GetLayersWithComponentLayers(const LCCollection& collection, const LayerFilter& filter = {});
// The master's layers (all, or those that no zone has), then those of each zone.
std::vector<LCLayer*> GetLayersOfAllZones(const LCCollection& collection, const LayerFilter& filter,
                                          bool allMasterLayers, bool withComponents);
// From one layer to the other, both included, whichever is higher.
std::vector<LCLayer*> GetLayersBetween(const LCCollection& collection, const LCLayer& first, const LCLayer& second,
                                       const LayerFilter& filter = k_StackupLayerTypes);
std::pair<LCLayer*, LCLayer*> GetNeighbourLayers(const LCLayer& layer, const LayerFilter& filter = {});  // above, below

std::vector<LCSLayer*> AsStackupLayers(const std::vector<LCLayer*>& layers);  // without the plain ones
std::vector<int> GetLayerIds(LayerSpan layers, bool qualified);
std::vector<AString> GetLayerNames(LayerSpan layers, bool qualified);

LCSLayer* FindStackupLayerById(const LCCollection& collection, int id, bool masterLayer);
LCSLayer* FindStackupLayerByName(const LCCollection& collection, const AString& name, bool masterLayer);
int GetMaxLayerId(const LCCollection& collection);                 // component layers included; -1 without layers
int GetUnusedLayerId(const LCCollection& collection, int number);  // the n-th one unused in the family
AString FindPrefixEntry(const std::vector<AString>& sortedNames, const AString& text);  // what the text begins with
// Names for new dielectrics that no layer has.
UniqueNameGenerator GetDielectricNameGenerator(const LCCollection& collection, const LayerFilter& filter = {});

// --- New layers ---

// A stackup layer of default thickness for the stackup types, else a plain layer. Throws std::out_of_range for an
// invalid type; the conducting type makes a negative signal layer.
std::unique_ptr<LCLayer> CreateLayer(const AString& name, layer::LayerType type, TopBottomAssociation side, int pattern,
                                     int color, bool locked, bool visible, const ZoneSet& zones,
                                     const AString& material);
std::unique_ptr<LCLayer> CreateLayerWithDefaults(const AString& name, layer::LayerType type, TopBottomAssociation side,
                                                 int pattern);
// With its id; `inOwnZone`: in the one zone that the layer stands in.
std::unique_ptr<LCLayer> CloneLayer(const LCLayer& layer, bool inOwnZone);
std::vector<std::unique_ptr<LCLayer>> CloneLayers(LayerSpan layers, bool inOwnZone);

// --- Lengths. Expressions stay expressions, numbers stay numbers, and texts do not grow without need ---

// A split value has what is an expression in its base and what is a plain number in its offset; both keep its unit.
void SplitValue(const Value& value, Value& base, FloatValue& offset);
Value JoinValue(const Value& base, const FloatValue& offset);
void AddToSplit(const Value& base, const FloatValue& offset, const Value& b, Value& newBase, FloatValue& newOffset);
void SubtractFromSplit(const Value& base, const FloatValue& offset, const Value& b, Value& newBase,
                       FloatValue& newOffset);

Value AddValues(const Value& a, const Value& b);
Value SubtractValues(const Value& a, const Value& b);
Value ScaleValue(double x, const Value& value);

// The lower elevation and the thickness that a layer has in the uniform view of a collection. False for null.
bool ComputeAlternateGeometry(const LCCollection* collection, const LCSLayer* layer, Value& elevation,
                              Value& thickness);
LCSLayer* GetLowerStackupLayer(LCLayer* a, LCLayer* b);      // null when one is not a stackup layer
int GetStackupLengthUnits(const LCCollection& collection);   // of the top stackup layer's thickness, or metres
const Value& GetLowerElevationOrZero(const LCLayer* layer);  // 0 for null and plain layers
// Names of the first and last layer of each run of two or more touching dielectrics, for a list from the top down; the
// runs come from the bottom up. False when there is none or one dielectric stands alone.
bool GetDielectricRuns(LayerSpan layers, std::vector<std::pair<AString, AString>>& runs);

// --- Zones ---

const LCCollection& GetEmptyCollection();                                       // for who has none; of no mode
std::vector<LCCollection*> GetZoneCollections(const LCCollection* collection);  // of a master; else the collection
std::vector<LCCollection*> GetZoneCollectionsOfZones(const LCCollection& collection, const ZoneSet& zones);
std::vector<LCCollection*> GetCollectionsForZone(const LCCollection& collection, ZoneIndex zone);  // k_NoZone: all
LCCollection* GetZoneCollectionOrNull(const LCCollection* collection, ZoneIndex zone, bool fallback);
LCCollection* GetMultizoneMaster(const LCCollection* collection);  // itself outside a family; null for null
LCLayer* GetMasterLayer(LCLayer* layer);                           // itself outside a family; null for null
ZoneSet GetUsedZones(const LCCollection& collection);              // that its own layers name
std::vector<AString> GetZoneNames(const LCCollection& collection, bool sorted);
AString GetLayerZoneName(const LCLayer& layer);  // empty outside a family and in zone 0

// "zone;name"
AString QualifyLayerName(const AString& name, const AString& zoneName);
AString GetZoneQualifiedName(const MultizoneData& zones, const AString& name, ZoneIndex zone, bool skipZoneZero);
bool SplitQualifiedName(const AString& text, AString& zoneName, AString& name);
struct ParsedLayerName {
    bool matched;  // there was a zone name
    AString name;
    ZoneIndex zone;  // k_NoZone without or with an unknown zone name
};
ParsedLayerName ParseQualifiedLayerName(const MultizoneData& zones, const AString& text);
bool AreLayerNamesEqual(const AString& a, const AString& b);                     // a zone counts when both have one
ZoneIndex GetZoneIndexForName(const MultizoneData& zones, const AString& name);  // also of "zone_anything"
bool IsZoneNameInTable(const AString& name, const MultizoneData& zones);

// The layers of the collection's family that stand for a layer, one for each zone that has it.
std::vector<const LCLayer*> GetZoneLayers(const LCCollection& collection, const LCLayer& layer);
std::vector<const LCLayer*> GetZoneLayersOfLayer(const LCLayer* layer);
const LCLayer* GetFirstMappedLayer(const LCCollection& collection, LayerSpan layers);  // for the first that has any
// The layer itself where it is in all the zones, else the nearest below it (`forward`) or above it that is; as the
// layer of the given collection.
LCLayer* FindLayerForZones(const LCCollection& collection, const LCLayer& layer, const ZoneSet& zones,
                           const LayerFilter& filter, bool forward);
LCLayer* FindLayerForZone(const LCCollection& collection, const LCLayer& layer, ZoneIndex zone, bool forward,
                          const LayerFilter& filter = k_StackupLayerTypes);
LCLayer* FindStackupLayerForZone(const LCCollection& collection, const LCLayer& layer, ZoneIndex zone, bool forward);
LCLayer* FindSimilarLayerForZone(const LCCollection& collection, const LCLayer& layer, ZoneIndex zone, bool forward);

// --- Layers of two stackups, paired by a map of ids ---

int MapIndex(const base::TwoWayIndexMap& map, int index, bool backward);
int MapLayerId(const base::TwoWayIndexMap& map, int id, bool backward);  // the zone of a qualified id stays
LCLayer* MapLayer(const LCLayer& layer, const LCCollection& target, const base::TwoWayIndexMap& map, bool qualified,
                  bool backward);
LCLayer* MapLayerForward(const LCLayer& layer, const LCCollection& target, const base::TwoWayIndexMap& map,
                         bool qualified);
LCLayer* MapLayerBackward(const LCLayer& layer, const LCCollection& target, const base::TwoWayIndexMap& map,
                          bool qualified);
std::vector<LCLayer*> BackwardMapLayers(const LCLayer& layer, const LCCollection& target,
                                        const base::TwoWayIndexMap& map, bool qualified);  // all that lead to the layer
int CompareIndexMaps(const base::TwoWayIndexMap& a, const base::TwoWayIndexMap& b);  // -1, 0, 1; up to index 999999

}  // namespace lcu
