/*
 * Adds, changes, removes, replaces and compares the layers of a collection. A new layer is checked
 * by CanAddLayer, cloned by PrepareLayerForAdd, given an order index and its collection, and then
 * handed to the container that owns it; afterwards the order is synchronized or the elevations are
 * recomputed. Layers that leave become orphans first, so that a newcomer with the same id can take
 * over the old object. Several edits let the master of a zone do the work instead, while edits of
 * whole stacks mostly prepare a list for SetLayers.
 */
#include <algorithm>

#include "LaminateBuildContext.h"
#include "LayerCollection/LCUtility.h"
#include "LayerCollection/LayerFaces.h"

namespace {
constexpr AssertSource Assert{"lib/LayerCollection/source/LCCollectionEdit"};
const char* const k_ValidateText = "Validate(k_AllLayerTypes)";

bool HaveSameClass_F(const LCLayer& a, const LCLayer& b) { return !a.AsStackupLayer() == !b.AsStackupLayer(); }

template <class Layer>
std::vector<const LCLayer*> LayerPointers_F(const std::vector<Layer>& layers) {
    // The pointers hold only while `layers` lives unchanged. They let AddLayerList handle both
    // classes without cutting stackup layers down to their base.
    std::vector<const LCLayer*> pointers;
    for (const LCLayer& layer : layers) pointers.push_back(&layer);
    return pointers;
}

// The same expression has another amount if a variable that it names was unknown when one of the two was set.
bool IsSameLength_F(const Value& a, const Value& b) { return a == b && a.GetValue() == b.GetValue(); }

void RenameViaReferences_F(LCLayer& layer, const AString& oldName, const AString& newName) {
    LCSLayer* via = layer.AsStackupLayer();
    for (const bool upper : {true, false})
        if (via && via->GetViaLayerRefName(upper).CompareNoCase(oldName) == 0) via->SetViaLayerRefName(newName, upper);
}

// Metal of an overlapping stack lifts nothing. So when it is put below `layer`, it lies on the next layer further down,
// which this returns. Null if it begins where `layer` begins: a dielectric encloses that one, the next layer reaches as
// high, or one of the two is a via layer.
const LCSLayer* FindSupport_F(const LCCollection& stack, const LCSLayer& layer) {
    const LCSLayer* next = stack.FindAdjacentStackupLayer(layer, k_StackupLayerTypes, true);
    if (!next || IsViaLayer_G(next) || IsViaLayer_G(&layer) || stack.FindEnclosingDielectric(layer)) return nullptr;
    // If `layer` reaches up to 5 and the next one to 3, that next one is the support. If both
    // reach 5, there is none.
    return GetUpper_F(*next) < GetUpper_F(layer) - k_ElevationTolerance ? next : nullptr;
}
}  // namespace

// --- Adding layers

LCCollection::Admission LCCollection::CanAddLayer(const LCLayer& layer) const {
    constexpr LayerTypeSet k_SingleTypes{layer::k_RatLayer, layer::k_SymbolLayer, layer::k_MeasuresLayer,
                                         layer::k_OutlineLayer};
    const int type = layer.GetType();
    if (!IsValidLayerType(type) || IsStackupLayerType(type) != (layer.AsStackupLayer() != nullptr))
        return k_UnsuitableType;
    if (layer.GetId() != LCLayer::k_NoId && FindById(layer.GetId())) return k_IdTaken;
    if (layer.GetName().empty()) return k_Nameless;
    if (FindNamesake(layer.GetName())) return k_NameTaken;
    // The mask spares the search through the layers when the type is not present yet. ReadLayers
    // also relies on this exit, by emptying the mask for a while.
    if (!m_LayerTypeMask.Contains(type)) return k_MayJoin;
    if (k_SingleTypes.Contains(type)) return k_TypeTaken;
    // Such a type may occur once per side: a second k_Bottom layer is refused, while several with
    // k_Neither are accepted.
    if (k_DocumentationLayerTypes.Contains(type) && layer.mTopBottom != k_Neither)
        for (const LCLayer* other : Layers(LayerTypeSet{type}))
            if (other->mTopBottom == layer.mTopBottom) return k_SideTaken;
    return k_MayJoin;
}

std::unique_ptr<LCLayer> LCCollection::PrepareLayerForAdd(const LCLayer& layer, bool toStack, int firstId) {
    // Null means refused. The result belongs to the caller, who still has to set the order index
    // and the collection. `layer` itself stays as it is.
    if (CanAddLayer(layer) != k_MayJoin) return nullptr;
    std::unique_ptr<LCLayer> copy = layer.Clone(true);
    copy->SetIsComponentLayer(!toStack);
    // The id has to be settled before `adopt`, which looks for an orphan with that id.
    if (copy->GetId() < 0) copy->SetId(GetUnusedLayerId(firstId));
    if (LCSLayer* stackupLayer = copy->AsStackupLayer()) stackupLayer->CheckViaLayerReferences(this);
    return (toStack ? m_StackOrphans : m_ComponentOrphans).adopt(std::move(copy), /*keepDisplay=*/false);
}

bool LCCollection::CheckNotViaLayer(const LCLayer& layer) { return Assert(!IsViaLayer_G(&layer), "isNotAViaLayer"); }

LCLayer* LCCollection::AddLayerAbove(const LCLayer& layer, const AString& reference) {
    return CheckNotViaLayer(layer) ? AddLayer(layer, reference, true, true) : nullptr;
}

LCLayer* LCCollection::AddLayerBelow(const LCLayer& layer, const AString& reference) {
    return CheckNotViaLayer(layer) ? AddLayer(layer, reference, false, true) : nullptr;
}

LCLayer* LCCollection::AddLayer(const LCLayer& layer, const AString& reference, bool above, bool updateElevations) {
    const LayerPlacing placing{reference, above, updateElevations};
    if (auto done = GetMultizoneData().AddThroughMaster(GetZoneIndex(), layer, &placing)) return *done;
    std::unique_ptr<LCLayer> copy = PrepareLayerForAdd(layer, true);
    if (!copy) return nullptr;
    if (m_Mode != k_Multizone) copy->ClearZones();

    // This must run before the layer enters the container, since it searches the present layers
    // for a neighbour and shifts their indexes.
    const bool lifts = PlaceNewLayer(*copy, reference, above);
    copy->SetCollection(this);
    LCLayer* added = m_StackLayers.AddLayer(std::move(copy));
    if (lifts)
        UpdateElevations(updateElevations);
    else
        SyncOrderIdxToStackOrder();
    Assert(Validate(), k_ValidateText);
    return added;
}

bool LCCollection::PlaceNewLayer(LCLayer& layer, const AString& reference, bool above) {
    // The result tells whether the layer takes part in the stacking, so that AddLayer knows if
    // elevations must be recomputed. Otherwise only the order needs renumbering.
    const LayerTypeSet kind = layer.AsStackupLayer() ? k_StackupLayerTypes : k_NonStackupLayerTypes;
    const LayerTypeSet stacked = GetStackedTypes();
    const bool isStacked = stacked.Contains(layer.GetType()) && !IsViaLayer_G(&layer);

    const LCLayer* neighbour = FindByName(reference);
    if (!m_StackLayers.Contains(neighbour) || !kind.Contains(neighbour->GetType())) {
        // Without a usable reference the direction is set anew. It becomes above only for a
        // request to go below an empty reference; a name that is unknown or of the other kind
        // always gives below.
        above = !above && reference.empty();
        neighbour = FindFirstLayer(isStacked ? stacked : kind, above);
    } else if (isStacked && !stacked.Contains(neighbour->GetType())) {
        // In an overlapping stack a dielectric may be asked to lie next to metal. It then lies next to the dielectric
        // around the metal, or else next to the nearest one.
        if (const LCLayer* around = FindEnclosingDielectric(*neighbour)) {
            neighbour = around;
        } else if (const LCLayer* under = FindAdjacentStackupLayer(*neighbour, stacked, true)) {
            // The flag is forced, so the new layer lies on the metal's side of this dielectric,
            // whichever side was asked for.
            neighbour = under;
            above = true;
        } else if (const LCLayer* over = FindAdjacentStackupLayer(*neighbour, stacked, false)) {
            neighbour = over;
            above = false;
        }
    }

    // Indexes grow downwards. Next to a neighbour at 4, a layer above takes 4 and MakeRoom moves
    // the neighbour to 5; a layer below takes 5 and the neighbour stays.
    const int orderIndex = neighbour ? neighbour->GetOrderIndex() + !above : int(LCLayer::k_WaitingToBePlaced);
    MakeRoom(orderIndex);
    layer.SetOrderIndex(orderIndex);
    if (LCSLayer* stackupLayer = layer.AsStackupLayer()) {
        const LCSLayer* next = AsStackupLayer_G(neighbour);
        const int unit = Units::GetDefaultUnits(Units::kLength);
        // With a neighbour from 2 to 5, a layer above starts at 5 and a layer below starts at 2.
        // For a stacked layer this is only a start, as UpdateElevations follows.
        Value lower = !next   ? Value(unit)
                      : above ? Value(next->GetStoredUpperElevation(), unit)
                              : next->GetStoredLowerElevation();
        // In an overlapping stack this may be the elevation of metal, which may follow a variable. No dielectric does.
        if (isStacked && m_Mode == k_Overlap) lower = lower.GetValue();
        // This concerns only unstacked layers put below. If the support ends at 1 and the
        // neighbour starts at 2, the new layer starts at 1 instead.
        const LCSLayer* support = !isStacked && !above && next ? FindSupport_F(*this, *next) : nullptr;
        // A support without plain geometry passes on its Value instead of the bare number, so that
        // an expression in it is not lost.
        if (support && !IsSameElevation_F(GetUpper_F(*support), lower.GetValue()))
            lower = support->HasPlainGeometry() ? Value(GetUpper_F(*support), unit) : support->GetUpperElevationValue();
        stackupLayer->SetLowerElevation(lower);
    }
    return isStacked;
}

void LCCollection::MakeRoom(int orderIndex) {
    // With index 1, layers at 0, 1 and 2 go to 0, 2 and 3. The new layer must not be in the
    // container yet, or it could move as well.
    for (LCLayer* layer : Layers())  // they keep their order, so they need not leave the container
        if (layer->GetOrderIndex() >= orderIndex) layer->SetOrderIndex(layer->GetOrderIndex() + 1);
}

LCLayer* LCCollection::AppendLayer(const LCLayer& layer) {
    // Unlike AddLayer, this neither sets the layer's elevation nor validates. Read restacks and
    // validates once, after the last layer.
    if (auto done = GetMultizoneData().AddThroughMaster(GetZoneIndex(), layer, nullptr)) return *done;
    std::unique_ptr<LCLayer> copy = PrepareLayerForAdd(layer, true);
    if (!copy) return nullptr;
    copy->SetOrderIndex(LCLayer::k_WaitingToBePlaced);
    copy->SetCollection(this);
    LCLayer* added = m_StackLayers.AddLayer(std::move(copy));
    // Stored stacks come layer by layer, from the top down. SyncOrderIdxToStackOrder would number all layers each time.
    m_StackLayers.NumberLayersFrom(*added);
    NoteLayer(*added);
    if (m_UseUniformElevations) UpdateUniformElevations();
    return added;
}

bool LCCollection::AddStackupLayers(const std::vector<LCSLayer>& layers) {
    return AddLayerList(LayerPointers_F(layers), false);
}

bool LCCollection::AddLayers(const std::vector<LCLayer>& layers) { return AddLayerList(LayerPointers_F(layers), true); }

bool LCCollection::AddLayerList(const std::vector<const LCLayer*>& layers, bool plain) {
    // A refused layer is left out and the others still join. The result comes from Validate, for
    // the types of this list.
    if (GetMaster()) return false;
    const int firstIndex = int(m_StackLayers.CountLayers());
    int firstId = 0;
    std::vector<LCLayer*> added(layers.size());  // null: refused
    // With the ids 7, none and 3, the first pass adds 7 and 3 and the second finds a free id for
    // the middle one. In a single pass that new id could be 3, and the stored 3 would be refused.
    for (const bool withId : {true, false}) {    // new ids come last, when all stored ones are known
        for (size_t i = 0; i < layers.size(); ++i) {
            if ((layers[i]->GetId() >= 0) != withId) continue;
            std::unique_ptr<LCLayer> layer = PrepareLayerForAdd(*layers[i], true, firstId);
            if (!Assert(layer != nullptr, "newlyr != nullptr && \"LCCollection::InsertLayer\"")) continue;
            if (!withId) firstId = layer->GetId() + 1;
            // Plain layers follow the present ones in list order: behind four layers, the second
            // of the list gets 5. Stackup layers keep an index that they bring along.
            if (plain || layer->GetOrderIndex() == LCLayer::k_NoOrderIndex) layer->SetOrderIndex(firstIndex + int(i));
            layer->SetCollection(this);
            added[i] = m_StackLayers.AddLayer(std::move(layer));
        }
    }
    // This waits until all layers are in, since a via layer may be listed before a layer that it
    // names.
    RefreshViaReferences();
    SyncOrderIdxToStackOrder();
    if (m_Mode == k_Multizone) GetMultizoneData().EnsureZones(lcu::GetUsedZones(*this));
    RefreshZoneCollections();
    if (!plain) {
        std::erase(added, nullptr);
        RestackAsListed(added);
    }
    return Validate(plain ? k_NonStackupLayerTypes : k_StackupLayerTypes);
}

bool LCCollection::SetComponentLayers(const std::vector<LCSLayer>& layers) {
    LCCollection& root = GetRoot();
    int orderIndex = LCLayer::k_WaitingToBePlaced;
    // Running from the last to the first with falling indexes keeps the list order: of three
    // layers, the first gets k_WaitingToBePlaced - 2. The step in the loop head also counts
    // refused layers.
    for (size_t i = layers.size(); i-- > 0; --orderIndex) {
        std::unique_ptr<LCLayer> layer = root.PrepareLayerForAdd(layers[i], false);
        if (!layer) continue;
        layer->SetOrderIndex(orderIndex);
        root.AddComponentLayer(std::move(layer));
    }
    root.SyncOrderIdxToStackOrder();
    return true;
}

void LCCollection::AddComponentLayer(std::unique_ptr<LCLayer> layer) {
    if (!layer) return;
    LCCollection& root = GetRoot();
    layer = root.m_ComponentOrphans.adopt(std::move(layer), false);
    layer->SetIsComponentLayer(true);
    layer->SetCollection(&root);
    root.m_ComponentLayers.AddLayer(std::move(layer));
    // Layers at the same place, such as the leads of two packages, are told apart by their order indexes alone.
    if (root.m_ComponentLayers.GetStackOrder().size() < CountComponentLayers()) root.m_ComponentLayers.RebuildIndexes();
}

// --- Changing layers

bool LCCollection::UpdateLayer(const LCLayer& layer) {
    // The stored layer is found by id, so the name may change. Both must have the same class,
    // because the content is assigned to the stored object, and the name must not belong to
    // another layer.
    LCLayer* stored = m_StackLayers.FindById(layer.GetId());
    if (!stored || layer.GetName().empty() || !HaveSameClass_F(*stored, layer)) return false;
    const LCLayer* namesake = FindNamesake(layer.GetName());
    if (namesake && namesake != stored) return false;
    if (auto done = GetMultizoneData().UpdateLayerThroughMaster(GetZoneIndex(), layer, *stored)) return *done;

    bool restacks = false;
    if (const LCSLayer* before = stored->AsStackupLayer(), *after = layer.AsStackupLayer(); before) {
        const LayerTypeSet stacked = GetStackedTypes();
        // If the caller changed the stored object itself, both pointers are equal and no old
        // values are left to compare. It then counts as changed.
        const bool isSame = before != after && before->HasSameType(*after) &&
                            IsSameLength_F(before->GetStoredThickness(), after->GetStoredThickness()) &&
                            IsSameLength_F(before->GetStoredLowerElevation(), after->GetStoredLowerElevation());
        // Either type is enough: a layer that stops being stacked leaves a gap, and one that
        // starts needs room.
        restacks = !isSame && (stacked.Contains(before->GetType()) || stacked.Contains(after->GetType()));
    }
    // This needs the old name, so it must come before the assignment below.
    RenameViaReferences(stored->GetName(), layer.GetName());
    m_StackLayers.ModifyLayer(stored, [&](LCLayer& taken) {
        const int orderIndex = taken.GetOrderIndex();
        taken = layer;
        taken.SetOrderIndex(orderIndex);
    });
    if (restacks) {
        UpdateElevations(true);
    } else {
        RefreshViaReferences();
        SyncOrderIdxToStackOrder();
    }
    Assert(Validate(), k_ValidateText);
    return true;
}

LCLayer* LCCollection::UpdateAndFindLayer(const LCLayer& layer) {
    const int id = layer.GetId();  // the update may remove `layer` from its zone and destroy it
    return UpdateLayer(layer) ? FindById(id) : nullptr;
}

bool LCCollection::RenameLayer(const LCLayer& layer, const AString& newName) {
    if (auto done = GetMultizoneData().RenameLayerThroughMaster(layer, newName)) return *done;
    const LCLayer* stored = m_StackLayers.FindById(layer.GetId());
    const LCLayer* namesake = FindNamesake(newName);
    if (!stored || newName.empty() || (namesake && namesake != stored)) return false;
    if (stored->GetName().CompareNoCase(newName) == 0) return true;
    // The references are found by the old name, so they change before the layer does.
    RenameViaReferences(stored->GetName(), newName);
    m_StackLayers.ModifyLayer(stored, [&](LCLayer& taken) { taken.SetName(newName); });
    return true;
}

void LCCollection::RenameViaReferences(const AString& oldName, const AString& newName) {
    if (oldName == newName) return;
    for (int id : GetReferencingViaLayerIds(oldName))
        if (LCLayer* via = m_StackLayers.FindById(id)) RenameViaReferences_F(*via, oldName, newName);
}

bool LCCollection::RemoveLayer(const AString& name, bool updateElevations) {
    if (auto done = GetMultizoneData().RemoveLayerThroughMaster(GetZoneIndex(), name, updateElevations)) return *done;
    const LCLayer* layer = m_StackLayers.FindByName(name);
    // A layer cannot go as long as a via layer names it.
    if (!layer || !GetReferencingViaLayerIds(layer->GetName()).empty()) return false;

    const LayerTypeSet stacked = GetStackedTypes();
    // When the bottom layer goes, the next one above moves down to its elevation.
    if (updateElevations && layer == FindBottomLayer() && stacked.Contains(layer->GetType())) {
        // With a bottom layer from 0 to 2, the layer above moves its start from 2 to 0, and
        // UpdateElevations then recomputes the stack. The elevation is copied, as the layer leaves
        // the container below.
        const Value bottom = layer->AsStackupLayer()->GetStoredLowerElevation();
        m_StackLayers.ModifyStackupLayer(FindAdjacentStackupLayer(*layer, stacked, false),
                                         [&](LCSLayer& next) { next.SetLowerElevation(bottom); });
    }
    m_StackOrphans.add(m_StackLayers.ReleaseLayer(layer));
    DropOrphans();
    if (updateElevations)
        UpdateElevations(true);
    else
        SyncOrderIdxToStackOrder();
    Assert(Validate(), k_ValidateText);
    return true;
}

bool LCCollection::RemoveComponentLayer(const AString& name) {
    LCCollection& root = GetRoot();
    std::unique_ptr<LCLayer> layer = root.m_ComponentLayers.ReleaseLayer(name);
    if (!layer) return false;
    root.m_ComponentOrphans.add(std::move(layer));
    root.DropOrphans();
    root.SyncOrderIdxToStackOrder();
    return true;
}

void LCCollection::OrphanStackupLayers() {
    ForgetDerived();
    for (auto& layer : m_StackLayers.ReleaseLayers(k_ByStackOrder, k_StackupLayerTypes))
        m_StackOrphans.add(std::move(layer));
    DropOrphans();
    SyncOrderIdxToStackOrder();
    // The zones hold clones of their own, so each one has to let go of its stackup layers too.
    // Plain layers stay everywhere.
    if (m_Multizone) m_Multizone->ForEachZoneCollection([](LCCollection& zone) { zone.OrphanStackupLayers(); });
}

bool LCCollection::CanReplaceLayers(const std::vector<LCLayer*>& oldLayers,
                                    const std::vector<LCSLayer>& newLayers) const {
    const std::set<const LCLayer*> leaving(oldLayers.begin(), oldLayers.end());
    auto canLeave = [&](const LCLayer* layer) {
        return m_StackLayers.Contains(layer) && GetReferencingViaLayerIds(layer->GetName()).empty();
    };
    std::set<AString, NoCaseLess> names;
    auto canJoin = [&](const LCSLayer& layer) {
        const Admission admission = CanAddLayer(layer);
        // A taken name is no obstacle if its holder is among those that leave. Inserting into
        // `names` catches two newcomers with the same name.
        const bool takesName = admission == k_NameTaken && leaving.contains(FindNamesake(layer.GetName()));
        return (admission == k_MayJoin || takesName) && names.insert(layer.GetName()).second;
    };
    return !GetMultizoneData().GetMaster() && !newLayers.empty() && std::ranges::all_of(leaving, canLeave) &&
           std::ranges::all_of(newLayers, canJoin);
}

std::vector<LCLayer*> LCCollection::ReplaceLayers(const std::vector<LCLayer*>& oldLayers,
                                                  std::vector<LCSLayer> newLayers) {
    // Without their old ids the newcomers cannot fail the id check, and each gets an unused one.
    // An empty result means that nothing was changed.
    for (LCSLayer& layer : newLayers) layer.SetId(LCLayer::k_NoId);
    if (!CanReplaceLayers(oldLayers, newLayers)) return {};
    ForgetDerived();
    for (const LCLayer* layer : oldLayers) m_StackOrphans.add(m_StackLayers.ReleaseLayer(layer));
    DropOrphans();
    std::vector<LCLayer*> added;
    for (const LCSLayer& layer : newLayers) {
        const int firstId = added.empty() ? 0 : added.back()->GetId();
        std::unique_ptr<LCLayer> copy = PrepareLayerForAdd(layer, true, firstId);
        copy->SetOrderIndex(LCLayer::k_WaitingToBePlaced + int(added.size()));
        copy->SetCollection(this);
        added.push_back(m_StackLayers.AddLayer(std::move(copy)));
    }
    SyncOrderIdxToStackOrder();
    return added;
}

bool LCCollection::PlaceLayerAt(std::unique_ptr<LCLayer> layer, int position) {
    if (GetMaster() || !layer || !k_NonStackupLayerTypes.Contains(layer->GetType()) || layer->GetName().empty())
        return false;
    // A layer with this id is replaced, but only a plain one of this stack; a component layer or
    // stackup layer with the id blocks the call. The name may be taken only by the layer that is
    // replaced.
    const LCLayer* present = FindById(layer->GetId());
    const LCLayer* namesake = FindNamesake(layer->GetName());
    const bool isStranger = present && !m_StackLayers.Contains(present);
    if (isStranger || IsStackupLayer_G(present) || (namesake && namesake != present)) return false;

    std::vector<LCLayer*> layers;
    AppendLayers(layers, k_NonStackupLayerTypes);
    // The position counts plain layers only, with the replaced one still among them. With five of
    // them, 2 means before the third; 5 goes to the end, and so does -1, which the cast turns into
    // a huge number.
    const bool isLast = size_t(position) >= layers.size();
    const int orderIndex = isLast ? int(LCLayer::k_WaitingToBePlaced) : layers[size_t(position)]->GetOrderIndex();
    MakeRoom(orderIndex);
    // The old layer becomes an orphan before `adopt` runs, so the new content can go into the old
    // object.
    m_StackOrphans.add(m_StackLayers.ReleaseLayer(present));
    if (layer->GetId() < 0) layer->SetId(GetUnusedLayerId());
    layer = m_StackOrphans.adopt(std::move(layer), false);
    layer->SetOrderIndex(orderIndex);
    layer->SetCollection(this);
    m_StackLayers.AddLayer(std::move(layer));
    DropOrphans();
    SyncOrderIdxToStackOrder();
    RefreshZoneCollections();
    Assert(Validate(), k_ValidateText);
    return true;
}

// --- Taking over whole stackups

std::vector<LCLayer*> LCCollection::SetLayers(StackupMode mode, LayerList layers, bool keepDisplay) {
    const bool isZone = GetMaster();
    SwitchMode(mode);
    ForgetDerived();
    auto isComponent = [](const LayerEntry& entry) { return entry.layer->IsComponentLayer(); };
    ReleaseLayers(m_StackLayers, m_StackOrphans);
    // Without component layers in the list, the present ones stay, and MakeKeysUnique then keeps
    // their ids and names from being used twice.
    if (std::ranges::any_of(layers, isComponent)) ReleaseComponentLayers();
    if (!isZone) MakeKeysUnique(layers);

    // Some layers name the old layer that they replace, and take over its object first. Only then may the others take
    // over orphans with the same id.
    for (auto& [layer, successorOf] : layers) {
        std::unique_ptr<LCLayer> own = m_StackOrphans.release(successorOf);
        // From here on `successorOf` only marks the entry as done; `layer` comes to own the old
        // object, which has taken over the new content. Pointers to that object stay valid.
        successorOf = own.get();
        if (!own) continue;
        TakeOverLayer(*own, *layer, keepDisplay);
        layer = std::move(own);
    }
    std::vector<LCLayer*> stack;
    int orderIndex = 0;
    for (auto& [layer, successorOf] : layers) {
        const bool toStack = isZone || !layer->IsComponentLayer();
        if (!successorOf) layer = (toStack ? m_StackOrphans : m_ComponentOrphans).adopt(std::move(layer), keepDisplay);
        if (isZone) layer->ClearZones();
        layer->SetOrderIndex(orderIndex++);
        layer->SetCollection(this);
        LCLayer* added = (toStack ? m_StackLayers : m_ComponentLayers).AddLayer(std::move(layer));
        if (toStack) stack.push_back(added);
    }
    DropOrphans();
    if (isZone)
        UpdateElevations(true);
    else
        SyncOrderIdxToStackOrder();
    RefreshZoneCollections();
    return stack;
}

void LCCollection::MakeKeysUnique(LayerList& layers) const {
    if (m_ComponentLayers.CountLayers() == 0) {  // usually there is nothing to do then
        std::vector<int> present;
        present.reserve(layers.size());
        for (const LayerEntry& entry : layers) present.push_back(entry.layer->GetId());
        std::ranges::sort(present);
        // Sorted ids such as 0, 2, 5 need nothing. A negative id would come first and a duplicate
        // would lie next to its twin, so two quick looks find both.
        const bool haveIds = present.empty() || present.front() >= 0;
        if (haveIds && std::ranges::adjacent_find(present) == present.end()) return;
    }
    UnusedIds ids(*this);  // the component layers are the only ones here now
    UsedNames names(*this);
    std::vector<LCLayer*> withoutId, withoutName;
    for (const LayerEntry& entry : layers) {
        LCLayer& layer = *entry.layer;
        // The first pass only claims ids. For 4, 4 and -1 the first layer keeps 4 and the others
        // wait, so that a new id cannot collide with one that comes later in the list.
        if (layer.GetId() < 0 || !ids.Take(layer.GetId())) withoutId.push_back(&layer);
        if (m_ComponentLayers.FindByName(layer.GetName()))
            withoutName.push_back(&layer);
        else
            names.Take(layer.GetName());
    }
    for (LCLayer* layer : withoutId) layer->SetId(ids.Take());
    for (LCLayer* layer : withoutName) {
        // The old name is copied because it is still needed after SetName, to change the via
        // layers of the list that refer to it.
        const AString oldName = layer->GetName();
        layer->SetName(names.Take(oldName));
        for (const LayerEntry& entry : layers) RenameViaReferences_F(*entry.layer, oldName, layer->GetName());
    }
}

void LCCollection::SetLayersLike(const LCCollection& source, LayerList layers) {
    if (source.m_Mode != k_Multizone) {
        SetLayers(source.m_Mode, std::move(layers));
        return;
    }
    m_Mode = k_Multizone;
    GetOrCreateMultizone().AdoptZones(source.GetMultizoneData(), [&] { SetLayers(k_Multizone, std::move(layers)); });
}

void LCCollection::SetLayersFrom(StackupMode mode, const std::vector<const LCLayer*>& layers,
                                 const std::vector<AString>& zoneNames) {
    if (GetMaster()) return;
    LayerList list;
    for (const LCLayer* layer : layers) list.push_back({layer->Clone(true)});
    if (mode == k_Multizone) GetOrCreateMultizone(zoneNames);
    RestackAsListed(SetLayers(mode, std::move(list)));
    Assert(Validate(), k_ValidateText);
}

void LCCollection::CopyLayersFrom(const LCCollection& source) {
    if (this == &source || GetMaster()) return;
    LayerList list;
    for (const LCLayer* layer :
         source.GetMaster() ? lcu::GetAllLayers(source, true) : lcu::GetLayersWithComponentLayers(source))
        list.push_back({layer->Clone(true)});
    SetLayersLike(source, std::move(list));
    Assert(Validate(), k_ValidateText);
}

void LCCollection::CopyZoneLayers(bool afresh) {
    // A new zone starts at 0, and a zone that is copied again stays where it is. SetLayers then lines up the other
    // zones with zone 0.
    const double base = afresh ? 0 : GetBottomElevation();
    if (afresh) m_UseUniformElevations = false;

    LayerList list;
    LCSLayer* lowest = nullptr;
    for (const LCLayer* layer :
         m_Master->Layers(LayerFilter({MakeLayerTypeFilter(k_ZoneLayerTypes), MakeZoneFilter(m_ZoneIndex)}))) {
        list.push_back({layer->Clone(true)});
        // The layers come from the top down, so the last one noted is the lowest. It alone gets a
        // new elevation here; SetLayers lets UpdateElevations place the others.
        if (LCSLayer* stackupLayer = list.back().layer->AsStackupLayer()) lowest = stackupLayer;
    }
    if (lowest) lowest->SetLowerElevation(Value(base, lowest->GetStoredLowerElevation().GetUnits()));
    SetLayers(k_Laminate, std::move(list), /*keepDisplay=*/!afresh);
    Assert(Validate(), k_ValidateText);
}

void LCCollection::MergeLayersFrom(const LCCollection& source) {
    if (this == &source || GetMaster()) return;
    // The -1 keeps the set from being empty, so that the first free id comes out as 0.
    std::set<int> used{-1};
    for (const auto& [id, component] : m_ComponentLayers.GetIdOrder()) used.insert(id);  // component layers stay
    LayerList list;
    std::vector<LCLayer*> pending;
    // Lets a layer replace a present one by giving it the same id. False when their classes differ or another layer has
    // taken the id.
    auto take = [&](LCLayer& layer, const LCLayer* present) {
        if (!present || !HaveSameClass_F(*present, layer) || !used.insert(present->GetId()).second) return false;
        layer.SetId(present->GetId());
        return true;
    };
    // Names match first, then ids among the rest, and whatever is left keeps its id or gets a new
    // one. Taking a present id lets SetLayers reuse the present object. Present stack layers
    // without a match go.
    for (const LCLayer* layer : source.Layers()) {
        LCLayer& copy = *list.emplace_back(LayerEntry{layer->Clone(true)}).layer;
        if (!take(copy, FindNamesake(copy.GetName()))) pending.push_back(&copy);
    }
    std::erase_if(pending, [&](LCLayer* layer) { return take(*layer, FindById(layer->GetId())); });
    for (LCLayer* layer : pending) {
        if (layer->GetId() >= 0 && used.insert(layer->GetId()).second) continue;
        // After -1, 2 and 5 comes 6. Once the highest id is in use, the search starts at 0 and
        // takes the first gap.
        int id = *used.rbegin() < k_LastLayerId ? *used.rbegin() + 1 : 0;
        while (!used.insert(id).second) ++id;
        layer->SetId(id);
    }
    SetLayersLike(source, std::move(list));
    Assert(Validate(), k_ValidateText);
}

bool LCCollection::SynchronizeLayers(const LCCollection& other, const LayerIdMap& ids) {
    if (GetMaster()) return false;
    const int highest = lcu::GetMaxLayerId(*this);
    // Becomes true if an unmapped id is already in use here, or if a mapped layer has another id
    // than its counterpart.
    bool idsDiffer = false;
    LayerList list;
    for (const LCLayer* layer : other.Layers()) {
        const auto mapped = ids.find(layer->GetId());
        const LCLayer* present = nullptr;
        if (mapped == ids.end()) {
            idsDiffer |= FindById(layer->GetId()) != nullptr;
        } else {
            const int localID = mapped->second;
            if (!Assert(localID >= 0 && localID <= highest,
                        "localID >= 0 && localID < MaxId() + 1 && \"LCCollection::SynchronizeLayers\""))
                continue;
            present = m_StackLayers.FindById(localID);
            Assert(present != nullptr, "localLayer != nullptr && \"LCCollection::SynchronizeLayers\"");
            idsDiffer |= present && layer->GetId() != localID;
            if (present && !HaveSameClass_F(*present, *layer)) present = nullptr;
        }
        list.push_back({layer->Clone(true), present});
    }
    SetLayersLike(other, std::move(list));
    Assert(Validate(), k_ValidateText);
    return idsDiffer;
}

void LCCollection::CopyAndFreeze(const LCCollection& source) {
    *this = source;
    ChangeGeometry([&] {
        for (LCLayer* layer : Layers()) layer->ResolveParameters();
    });
    RefreshZoneCollections();
}

// --- Comparing

bool LCCollection::DiffersFrom(const LCCollection& other, const LayerIdMap& ids, bool* minorDifference) const {
    if (minorDifference) *minorDifference = false;
    if (this == &other) return false;
    if (CountLayers() != other.CountLayers() || m_LayerTypeMask != other.m_LayerTypeMask) return true;
    for (const LCLayer* layer : other.Layers()) {
        // `ids` leads from the other collection's ids to the own ones. A layer without an entry
        // counts as a difference.
        const auto mapped = ids.find(layer->GetId());
        const LCLayer* own = mapped == ids.end() ? nullptr : FindById(mapped->second);
        int differences = 0;
        if (!own || !own->HasSameType(*layer) ||
            !own->IsEqual(*layer, differences, k_IgnoreName | k_IgnoreAppearance) ||
            own->GetOrderIndex() != layer->GetOrderIndex())
            return true;
        // The first comparison ignored appearance, so only that can differ here; the name is
        // ignored both times. The flag means something only when the result is false, as a later
        // layer may still end the loop.
        if (minorDifference && !own->IsEqual(*layer, differences, k_IgnoreName)) *minorDifference = true;
    }
    return false;
}

namespace {
bool CompareLayersOfTypes_F(const LCCollection& a, const LCCollection& b, int& differences, int options,
                            LayerTypeSet types) {
    const bool areStackupTypes = types.Intersects(k_StackupLayerTypes);
    const int decisive = areStackupTypes ? k_SideDiffers | k_StackupIdentityDiffers : int(k_SideDiffers);
    std::vector<LCLayer*> layersOfA, layersOfB;
    a.AppendLayers(layersOfA, types);
    b.AppendLayers(layersOfB, types);
    // Pairs are formed by the rank of their ids, or by position when ids are ignored. Only the
    // pointer lists are sorted, not the collections.
    if (!(options & k_IgnoreIds)) {
        std::ranges::sort(layersOfA, {}, &LCLayer::GetId);
        std::ranges::sort(layersOfB, {}, &LCLayer::GetId);
    }
    bool isEqual = true;
    for (size_t i = 0; i < std::min(layersOfA.size(), layersOfB.size()); ++i) {
        if (layersOfA[i]->IsEqual(*layersOfB[i], differences, options)) continue;
        isEqual = false;
        // Other differences let the loop go on, so that `differences` can gather them from several
        // layers.
        if (differences & decisive) break;
    }
    // With four layers against three, three pairs are compared and the fourth shows only in the
    // flag below.
    if (layersOfA.size() == layersOfB.size()) return isEqual;
    differences |= areStackupTypes ? k_StackupIdentityDiffers : k_PlainLayerDiffers;
    return false;
}
}  // namespace

bool LCCollection::IsEqual(const LCCollection& other, int& differences, int options) const {
    if (this == &other) return true;
    LayerTypeSet plainTypes = k_NonStackupLayerTypes;
    if (options & k_IgnoreSystemLayers) plainTypes = plainTypes & ~k_SystemLayerTypes;
    // Plain layers are compared only if the stackup layers are equal, so after a difference there
    // `differences` says nothing about them.
    return CompareLayersOfTypes_F(*this, other, differences, options, k_StackupLayerTypes) &&
           CompareLayersOfTypes_F(*this, other, differences, options, plainTypes);
}
