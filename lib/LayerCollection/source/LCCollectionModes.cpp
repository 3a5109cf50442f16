/*
 * Converts a layer collection between its laminate, overlapping and multizone modes, fills it with
 * default layers and prints it for debugging. The laminate is the hub: the other two modes are
 * entered through ConvertToLaminate. From an overlapping stack, the layers are appended from the
 * bottom up to a LaminateBuildContext, which cuts dielectrics around metal and hands out names and
 * ids that aren't in use. The opposite conversion turns the fill materials of metal back into
 * dielectric layers. Both build a new list of layers and install it with SetLayers only at the
 * end.
 */
#include <algorithm>
#include <cmath>

#include "LaminateBuildContext.h"
#include "LayerCollection/LCUtility.h"
#include "LayerCollection/LayerFaces.h"
#include "math/geometry/Palette.h"

namespace {
constexpr AssertSource Assert{"lib/LayerCollection/source/LCCollectionModes"};

bool IsConductor_F(const LCLayer& layer) { return k_ConductorLayerTypes.Contains(layer.GetType()); }
// Below by more than the tolerance. The negation therefore means at or above, with faces that
// almost meet counted as touching, and the case distinctions in AppendToLaminate rest on that.
bool IsBelow_F(double a, double b) { return a < b - k_ElevationTolerance; }

// The part of a layer between two elevations. Its lower elevation becomes a plain number.
LCSLayer Cut_F(LCSLayer layer, double lower, double upper) {
    // A plain number that already fits isn't replaced. Nor is a thickness that fits within the
    // tolerance, so an uncut layer can keep an expression for its thickness.
    const Value& present = layer.GetStoredLowerElevation();
    if (!present.IsPlainNumber() || present.GetValue() != lower)
        layer.SetLowerElevation(Value(lower, present.GetUnits()));
    if (std::abs(upper - lower - layer.GetStoredThickness().GetValue()) > k_ElevationTolerance)
        SetThickness_F(layer, upper - lower);
    return layer;
}
}  // namespace

// --- A laminate from an overlapping stack

UnusedIds::UnusedIds(const LCCollection& collection) {
    // The ids of both containers are reserved, so a new layer can't get the id of a component
    // layer.
    for (const LCContainer* container : {&collection.GetStackLayers(), &collection.GetComponentLayers()})
        for (const auto& [id, layer] : container->GetIdOrder()) m_Used.insert(id);
}

int UnusedIds::Take() {
    // An offered id may already be in use, so ids are drawn until one can be taken.
    int id = m_Supply.Offer();
    while (!Take(id)) id = m_Supply.Offer();
    return id;
}

void UnusedIds::Free(int id) {
    m_Used.erase(id);
    m_Supply.Free(id);
}

UsedNames::UsedNames(const LCCollection& collection) {
    for (const LCLayer* layer : lcu::GetLayersWithComponentLayers(collection)) m_Names.insert(layer->GetName());
}

AString UsedNames::Take(const AString& name) {
    AString taken = name;
    // insert tests and reserves a name in one step. If "Air" is taken, the name gets an underscore
    // and a number until the result is new. Each base name draws from numbers of its own.
    while (!m_Names.insert(taken).second)
        taken = name + L"_" + std::to_wstring(m_Numbers.try_emplace(name, 1).first->second.Offer());
    return taken;
}

void UsedNames::Free(const AString& name) {
    m_Names.erase(name);
    // Freeing "Air_3" also gives 3 back to the numbers of "Air". A name that merely ends like this
    // is just erased if no numbers were ever drawn for its base.
    const size_t mark = std::wstring_view(name).rfind(L'_');
    const auto numbers = m_Numbers.find(name.Mid(0, mark));
    if (int number; numbers != m_Numbers.end() && name.Mid(mark + 1).IsNumber(number)) numbers->second.Free(number);
}

LCSLayer& LaminateBuildContext::Append(const LCSLayer& layer) {
    // The name asked for is remembered, because the one given may carry a number. m_AppendedNames
    // and m_Layers have to grow and shrink together.
    m_AppendedNames.push_back(layer.GetName());
    LCSLayer& added = m_Layers.emplace_back(layer);
    added.SetName(m_Names.Take(layer.GetName()));
    // A negative id or one already in use is replaced, and the colour is then derived from the new
    // id. A layer that keeps its id also keeps its colour.
    if (layer.GetId() < 0 || !m_FreeIds.Take(layer.GetId())) {
        added.SetId(m_FreeIds.Take());
        added.mColor = int(geom::GetPaletteColor_G(added.GetId(), added.GetType() == layer::k_DielectricLayer));
    }
    return added;
}

// Undoes the last Append, so there must be one. The layer gets back the name that was asked for;
// when it is cut again, its pieces are numbered from "D" and not from "D_1".
LCSLayer LaminateBuildContext::TakeBack() {
    LCSLayer layer = m_Layers.back();
    m_Names.Free(layer.GetName());
    m_FreeIds.Free(layer.GetId());
    layer.SetName(m_AppendedNames.back());
    m_Layers.pop_back();
    m_AppendedNames.pop_back();
    return layer;
}

// Compares this layer with the topmost one appended so far, so the layers have to come from the
// bottom up. False means that the two have no laminate form: this layer starts below the other, or
// overlaps one of its own class.
bool LCSLayer::AppendToLaminate(LaminateBuildContext& context) const {
    const double lower = mLowerElevation.GetValue(), upper = GetStoredUpperElevation();
    // This layer, or what is left of it, keeps its own name and id. They were reserved for it until now.
    auto append = [&](double from) -> LCSLayer& {
        // Append would otherwise find the layer's own name and id taken and replace both.
        context.m_Names.Free(GetName());
        context.m_FreeIds.Free(GetId());
        return context.Append(Cut_F(*this, from, upper));
    };
    if (context.m_Layers.empty()) {
        append(lower);
        return true;
    }

    LCSLayer& top = context.m_Layers.back();
    const double lowerOfTop = GetLower_F(top), upperOfTop = top.GetStoredUpperElevation();
    const bool areSameClass = IsConductor_F(*this) == IsConductor_F(top);
    if (IsBelow_F(lower, lowerOfTop)) return false;

    // The layers don't overlap in this branch. If the top layer ends at 2 and this one starts at
    // 3, air from 2 to 3 is put between them, since a laminate has no gaps.
    if (!IsBelow_F(lower, upperOfTop)) {
        if (areSameClass || IsBelow_F(lowerOfTop, upper)) {
            if (IsBelow_F(upperOfTop, lower)) {
                static const LCSLayer air(L"Air", layer::k_DielectricLayer);
                context.Append(Cut_F(air, upperOfTop, lower));
            }
            append(lower);
        } else if (IsConductor_F(top)) {  // neither layer has a thickness; only the metal stays
            top.mFillMaterial = mMaterial;
        } else {
            // The flat dielectric is taken back, and the metal takes its place with the
            // dielectric's material as its fill.
            const LCSLayer dielectric = context.TakeBack();
            append(lower).mFillMaterial = dielectric.mMaterial;
        }
        return true;
    }
    if (areSameClass) return false;
    if (IsConductor_F(top)) {  // a dielectric around metal continues above it
        // A fill that the metal already has is replaced only by a dielectric with the same span as
        // the metal.
        const bool isSameSpan = !IsBelow_F(lowerOfTop, lower) && std::abs(upper - upperOfTop) <= k_ElevationTolerance;
        if (top.mFillMaterial.empty() || isSameSpan) top.mFillMaterial = mMaterial;
        // Only what rises above the metal is added. Around metal from 1 to 2, a dielectric from 1
        // to 5 contributes a layer from 2 to 5.
        if (IsBelow_F(upperOfTop, upper)) append(upperOfTop);
    } else {  // metal divides the dielectric in which it lies
        // A dielectric from 0 to 10 with metal from 4 to 5 becomes a dielectric from 0 to 4, the
        // metal and a dielectric from 5 to 10. TakeBack has freed the name and id, so the first
        // piece gets them and the second gets new ones. The next metal layer may then cut the
        // upper piece again.
        const LCSLayer dielectric = context.TakeBack();
        if (IsBelow_F(lowerOfTop, lower)) context.Append(Cut_F(dielectric, lowerOfTop, lower));
        append(lower).mFillMaterial = dielectric.mMaterial;
        if (IsBelow_F(upper, upperOfTop)) context.Append(Cut_F(dielectric, upper, upperOfTop));
    }
    return true;
}

// --- Modes

bool LCCollection::SetMode(StackupMode mode) {
    if (mode == m_Mode) return true;
    switch (mode) {
        case k_Laminate: return ConvertToLaminate();
        // The present mode is known to differ, so the toggle can only lead to the overlapping mode
        // here. It refuses what GetOverlapState finds not convertible.
        case k_Overlap: return ToggleOverlap();
        case k_Multizone: return ConvertToMultizone();
        default: return false;
    }
}

bool LCCollection::ToggleOverlap() {
    int flags = 0;
    if (GetOverlapState(flags) == k_NotConvertible) return false;
    return m_Mode == k_Overlap ? ConvertToLaminate() : ConvertToOverlapping();
}

bool LCCollection::ConvertToOverlapping() {
    if (m_Mode == k_Overlap) return true;
    // A collection with a master can't be converted by itself. The others become a laminate first,
    // because the loop below relies on metal that carries its fill material.
    if (GetMaster() || !ConvertToLaminate()) return false;

    LayerList layers;  // from the bottom up
    UsedNames names(*this);
    UnusedIds ids(*this);
    size_t dielectricAt = 0;  // the index in `layers` of the dielectric that may still grow
    LCSLayer* dielectric = nullptr;
    bool isNew = false;  // `dielectric` was made here, so a stored one can replace it
    // A dielectric can grow only while its thickness is a plain number, since a new thickness
    // would overwrite an expression. Upper and lower case in the material name make no difference.
    auto canGrow = [&](const AString& material) {
        return dielectric && dielectric->mMaterial.CompareNoCase(material) == 0 &&
               dielectric->GetStoredThickness().IsPlainNumber();
    };
    auto append = [&](std::unique_ptr<LCLayer> layer) {
        layers.push_back({std::move(layer)});
        return layers.back().layer->AsStackupLayer();
    };
    for (const LCLayer* original : ReverseLayers()) {
        LCSLayer* layer = append(original->Clone(true));
        if (!layer) continue;
        const double upper = layer->GetStoredUpperElevation();
        if (layer->GetType() != layer::k_DielectricLayer) {
            // The fill moves out of the metal into a dielectric. If the dielectric below, from 0
            // to 1, has the same material and the metal lies from 1 to 1.2, that dielectric grows
            // to 1.2; otherwise a new one with the metal's span is made.
            const AString fill = std::exchange(layer->mFillMaterial, {});
            // Flat metal without a fill takes no room from a dielectric, so none is needed.
            if (fill.empty() && std::abs(layer->GetStoredThickness().GetValue()) <= k_ElevationTolerance) continue;
            if (canGrow(fill)) {
                SetThickness_F(*dielectric, upper - GetLower_F(*dielectric));
                continue;
            }
            // The clone brings the elevation and thickness of the metal along. Type, id, name and
            // material have to be replaced, or the two layers would share them.
            dielectric = append(layer->Clone(false));
            dielectric->mNegative = false;
            dielectric->SetType(layer::k_DielectricLayer);
            dielectric->SetId(ids.Take());
            dielectric->SetName(names.Take(L"Dielectric"));
            dielectric->mMaterial = fill;
            isNew = true;
        } else if (!canGrow(layer->mMaterial)) {
            dielectric = layer;
            isNew = false;
        } else {  // this dielectric and the one below become one
            const double lower = GetLower_F(*dielectric);
            // The stored dielectric keeps its name and id, so it takes over the slot and lower
            // elevation of the one made here. One made from 0 to 0.2 and a stored one from 0.2 to
            // 1 leave the stored one, from 0 to 1.
            if (isNew) {
                names.Free(dielectric->GetName());
                ids.Free(dielectric->GetId());
                layer->SetLowerElevation(dielectric->GetStoredLowerElevation());
                // Only the pointer moves, not the layer, so `layer` stays valid. The pop_back
                // below then removes the emptied last entry or, if there was no exchange, the
                // dielectric that was merged.
                layers[dielectricAt].layer = std::move(layers.back().layer);
                dielectric = layer;
                isNew = false;
            }
            layers.pop_back();
            SetThickness_F(*dielectric, upper - lower);
            continue;
        }
        // The branches that let a dielectric grow skip this by `continue`, because its index in
        // the list hasn't changed.
        dielectricAt = layers.size() - 1;
    }
    // The layers were gathered from the bottom up, but SetLayers gets them from the top down, as
    // in ConvertToLaminate.
    std::ranges::reverse(layers);
    SetLayers(k_Overlap, std::move(layers));
    Assert(Validate(), "Validate(k_AllLayerTypes)");
    return true;
}

bool LCCollection::ConvertToLaminate() {
    if (m_Mode == k_Laminate) return true;
    if (m_Mode == k_Multizone) {
        // No layer is rebuilt in this case: the layers with zones are assigned to zone 0, and the
        // mode is switched.
        for (LCLayer* layer : Layers(k_ZoneLayerTypes)) layer->SetZones({0});
        SwitchMode(k_Laminate);
        SyncOrderIdxToStackOrder();
        return true;
    }
    if (m_Mode != k_Overlap || CountLayers(lcu::ViaLayerFilter())) return false;  // a laminate has no via layers

    // The names and ids of the whole collection are reserved beforehand, so a piece cut early
    // can't take those of a layer that comes later. The work is done on copies in the context, so
    // a refusal leaves this collection as it was.
    LaminateBuildContext context{{}, UsedNames(*this), UnusedIds(*this), {}};
    for (const LCLayer* layer : ReverseLayers(k_StackupLayerTypes))
        if (layer->AsStackupLayer() && !layer->AsStackupLayer()->AppendToLaminate(context)) return false;
    LayerList layers;
    // The context holds the layers from the bottom up, so they are read backwards. The index is
    // tested before it is decremented, and so the body still runs for 0.
    for (size_t i = context.m_Layers.size(); i-- > 0;) layers.push_back({context.m_Layers[i].Clone(true)});
    for (const LCLayer* layer : Layers(k_NonStackupLayerTypes)) layers.push_back({layer->Clone(true)});
    SetLayers(k_Laminate, std::move(layers));
    // Faces within the tolerance were treated as touching. This step sets the layers exactly on
    // one another.
    UpdateElevations(true);
    return true;
}

bool LCCollection::ConvertToMultizone() {
    if (m_Mode == k_Multizone) return true;
    if (GetMaster() || !ConvertToLaminate()) return false;
    m_Mode = k_Multizone;
    GetOrCreateMultizone({L"Primary"});
    for (LCLayer* layer : Layers(k_ZoneLayerTypes)) layer->SetZones({0});
    // A collection without layers gets no outline layer. Otherwise one is added if there is none
    // to use.
    if (CountLayers() > 0 && !EnsureOutlineLayer()) AddOutlineLayer();
    return true;
}

// Remarks are only ever added to `flags`, and any bit in it changes the result for an overlapping
// stack. The caller therefore has to pass it in as 0, as ToggleOverlap does.
LCCollection::OverlapState LCCollection::GetOverlapState(int& flags) const {
    if (m_Mode == k_Laminate) return GetMaster() ? k_NotConvertible : k_Convertible;
    if (m_Mode != k_Overlap) return m_Mode == k_Multizone ? k_Convertible : k_NotConvertible;
    const LCSLayer *dielectric = nullptr, *metal = nullptr;  // the nearest of each kind below the present layer
    // This iterator stays one dielectric ahead of the loop. For each metal layer the nearest
    // dielectric on both sides is thus known without a second search.
    LCLayerReverseIterator above = ReverseLayers(lcu::DielectricLayerFilter()).begin();  // the next dielectric
    for (const LCLayer* each : ReverseLayers(k_StackupLayerTypes)) {
        if (each == above.GetLayer()) ++above;
        const LCSLayer* layer = each->AsStackupLayer();
        if (!Assert(layer, "0")) continue;
        if (layer->IsViaLayer()) return k_NotConvertible;
        if (!layer->HasPlainGeometry()) flags |= k_ParametricLayers;
        if (layer->GetType() == layer::k_DielectricLayer) {
            dielectric = layer;
            continue;
        }
        const double lower = GetLower_F(*layer), upper = layer->GetStoredUpperElevation();
        // Metal layers may touch but not overlap. Metal that starts at 2 above metal that ends at
        // 3 has no laminate form, and AppendToLaminate would refuse it too.
        if (metal && IsBelow_F(lower, metal->GetStoredUpperElevation())) return k_NotConvertible;
        metal = layer;
        // A face crosses only if it lies inside the metal, not on its edge. With metal from 1 to
        // 3, a dielectric below that ends at 2 sets the flag, but one that ends at 1 or 3 doesn't.
        auto crosses = [&](double face) { return IsBelow_F(lower, face) && IsBelow_F(face, upper); };
        const LCSLayer* next = AsStackupLayer_G(above.GetLayer());
        if ((next && (crosses(GetLower_F(*next)) || IsBelow_F(next->GetStoredUpperElevation(), upper))) ||
            (dielectric && crosses(dielectric->GetStoredUpperElevation())))
            flags |= k_MetalCrossesDielectric;
    }
    return flags ? k_ConvertibleWithRemarks : k_Convertible;
}

// --- Default layers

namespace {
// One row of the tables of default layers. Make creates the layer in zone 0.
struct DefaultLayer {
    const wchar_t* name;
    layer::LayerType type;
    TopBottomAssociation side;
    int pattern, color;
    bool locked = false, visible = true;

    std::unique_ptr<LCLayer> Make() const {
        return lcu::CreateLayer(name, type, side, pattern, color, locked, visible, {0}, {});
    }
};
}  // namespace

bool LCCollection::CreateDefaultLayers(int metalLayers) {
    if (LCCollection* master = GetMaster()) return master->CreateDefaultLayers(metalLayers);
    const bool hasSides = metalLayers > 0, bothSides = metalLayers > 1;
    // The layers are added to a copy first, which shows whether the result would be valid and
    // whether a side would get two layers of one type.
    LCCollection trial(*this);
    trial.AddDefaultStackup(metalLayers);
    if (hasSides) trial.AddDefaultSideLayers(bothSides);
    // The chain stops at the first failure, so this collection isn't changed until the copy has
    // passed both tests. System layers that are refused don't stop it.
    return trial.Validate() && trial.HasUniqueSideLayers(true) && (!hasSides || AddDefaultSideLayers(bothSides)) &&
           AddSystemLayers(true) && AddDefaultStackup(metalLayers);
}

bool LCCollection::AddDefaultStackup(int metalLayers) {
    if (LCCollection* master = GetMaster()) return master->AddDefaultStackup(metalLayers);
    std::vector<LCSLayer*> added;
    auto add = [&](const AString& name, layer::LayerType type, TopBottomAssociation side, int pattern,
                   std::uint32_t color, double thickness, const AString& material) {
        LCSLayer layer(name, type, side, pattern, int(color), Value(thickness, Units::GetDefaultUnits(Units::kLength)),
                       material);
        layer.SetZones({0});
        added.push_back(AsStackupLayer_G(AddLayerAbove(layer)));
        return added.back() != nullptr;
    };
    auto addInner = [&](const AString& name, layer::LayerType type, TopBottomAssociation side, int palette,
                        double thickness, const wchar_t* material) {
        return add(name, type, side, geom::GetPalettePattern_G(palette), geom::GetPaletteColor_G(palette, false),
                   thickness, material);
    };
    // Three metal layers give Top, Dielectric 1, Metal 1, Dielectric 2 and Bottom. One gives just
    // Top, 0 adds nothing and succeeds, and a negative number fails.
    if (metalLayers <= 0) return metalLayers == 0;
    if (!add(L"Top", layer::k_SignalLayer, k_Top, 5, 0x007F00, 0, L"copper")) return false;
    for (int i = 1; i < metalLayers; ++i) {
        const bool isLast = i + 1 == metalLayers;
        if (!addInner(AString::Format(L"Dielectric %d", i), layer::k_DielectricLayer, k_Neither, 11, 0.0001,
                      L"duroid") ||
            !addInner(isLast ? AString(L"Bottom") : AString::Format(L"Metal %d", i), layer::k_SignalLayer,
                      isLast ? k_Bottom : k_Neither, isLast ? 2 : 1, 0, L"copper"))
            return false;
    }
    if (m_Mode == k_Overlap)  // there no dielectric has lifted the metal above it
        ChangeGeometry([&] {
            // `added` holds metal at its even places and dielectrics at the odd ones. Each metal
            // layer is set on the upper face of the dielectric that was added after it; the last
            // metal layer isn't moved.
            for (size_t i = 1; i < added.size(); i += 2) SetLower_F(*added[i - 1], GetUpper_F(*added[i]));
        });
    return true;
}

bool LCCollection::AddDefaultSideLayers(bool bothSides) {
    if (LCCollection* master = GetMaster()) return master->AddDefaultSideLayers(bothSides);
    constexpr DefaultLayer k_SilkscreenTop{L"Silkscreen Top", layer::k_SilkscreenLayer, k_Top, 2, 0x00FF00};
    constexpr DefaultLayer k_AssemblyTop{L"Assembly Top", layer::k_AssemblyLayer, k_Top, 3, 0xFF0000};
    constexpr DefaultLayer k_AssemblyBottom{L"Assembly Bottom", layer::k_AssemblyLayer, k_Bottom, 4, 0xFF0000};
    constexpr DefaultLayer k_SilkscreenBottom{L"Silkscreen Bottom", layer::k_SilkscreenLayer, k_Bottom, 5, 0x00FF00};
    // The assembly layer is placed by the name of the silkscreen layer, so the silkscreen has to
    // be added first.
    if (!AddLayerBelow(*k_SilkscreenTop.Make()) || !AddLayerBelow(*k_AssemblyTop.Make(), k_SilkscreenTop.name))
        return false;
    return !bothSides || (AddLayerAbove(*k_AssemblyBottom.Make()) && AddLayerAbove(*k_SilkscreenBottom.Make()));
}

bool LCCollection::AddSystemLayers(bool ignoreRefusals) {
    if (LCCollection* master = GetMaster()) return master->AddSystemLayers(ignoreRefusals);
    const DefaultLayer onTop[] = {{L"Plexon Regions", layer::k_SolverRegionsLayer, k_Neither, 1, 0x7F7F7F},
                                  {L"Measures", layer::k_MeasuresLayer, k_Neither, 1, 0x3F3F3F}};
    const int postprocessing = int(geom::GetPaletteColor_G(170, false));
    const DefaultLayer atBottom[] = {{L"Rats", layer::k_RatLayer, k_Neither, 1, 0xFF0000, false, false},
                                     {L"Errors", layer::k_ErrorLayer, k_Neither, 2, 0x0000FF, true},
                                     {L"Symbols", layer::k_SymbolLayer, k_Neither, 0, 0x7F007F},
                                     {L"Postprocessing", layer::k_PostprocessingLayer, k_Neither, 1, postprocessing}};
    // The answer is kept until the end, where an outline layer is added only if there was none.
    const bool hasOutline = EnsureOutlineLayer();
    for (const DefaultLayer& layer : onTop)
        if (!AddLayerBelow(*layer.Make()) && !ignoreRefusals) return false;
    for (const DefaultLayer& layer : atBottom) {
        if (AddLayerAbove(*layer.Make())) continue;
        if (!ignoreRefusals) return false;
        // A refused layer may already be present. If its row asks for a lock, as the one for
        // Errors does, the present layer is locked instead.
        if (LCLayer* present = layer.locked ? FindByName(layer.name) : nullptr) present->mLocked = true;
    }
    return hasOutline || AddOutlineLayer() || ignoreRefusals;
}

// A documentation layer type may occur once per side, so a second silkscreen layer on top gives
// false. Layers on neither side can repeat. The template side counts as an error unless
// allowTemplate is set.
bool LCCollection::HasUniqueSideLayers(bool allowTemplate) const {
    std::set<std::pair<int, int>> sides;
    return std::ranges::all_of(Layers(), [&](const LCLayer* layer) {
        const int type = layer->GetType(), side = layer->mTopBottom;
        if (!IsTopBottomAssociationAllowed(type, side) || (side == k_Template && !allowTemplate)) return false;
        // emplace returns false in `second` when the pair of type and side is already in the set.
        return side == k_Neither || !k_DocumentationLayerTypes.Contains(type) || sides.emplace(type, side).second;
    });
}

// --- Debug output

void LCCollection::Dump() const {
    const bool withZones = m_Mode == k_Multizone;
    const MultizoneData& data = GetMultizoneData();
    if (withZones) {
        HvxDebug(0, L"Master layer collection with sub-zones: ");
        for (ZoneIndex zone : data.GetZones()) HvxDebug(0, L"%s ", data.GetZoneName(zone));
        HvxDebug(0, L"\n");
    } else {
        HvxDebug(0, L"Stackup for zone: %d\n", GetZoneIndex());
    }
    HvxDebug(0, L"Layer Stack From Top To Bottom: \n");
    for (const LCLayer* layer : lcu::GetAllLayers(*this, true)) {
        HvxDebug(0, L"    [Type, Name, ID, OrderIdx, VisFlag, DrawOverride] ");
        HvxDebug(0, L"%s, %s, %d, %d, %d, %d ", layer->GetTypeName(), layer->GetName(), layer->GetId(),
                 layer->GetOrderIndex(), layer->mVisFlag, layer->mDrawOverride);
        if (const LCSLayer* stackupLayer = layer->AsStackupLayer())
            HvxDebug(0, L"[Thickness, Lower Elevation]  %12g, %12g ", stackupLayer->GetThickness().GetValue(),
                     stackupLayer->GetLowerElevation().GetValue());
        if (withZones) {
            HvxDebug(0, L"[Zones] ");
            for (ZoneIndex zone : layer->GetZones()) HvxDebug(0, L"%d ", zone);
        }
        HvxDebug(0, L"\n");
    }
    // The recursion into the zones ends here for a collection that isn't in multizone mode.
    if (!withZones) return;
    for (const LCCollection* zone : lcu::GetZoneCollections(this)) {
        HvxDebug(0, L"\nStackup for Zone: %d %s\n", zone->GetZoneIndex(), data.GetZoneName(zone->GetZoneIndex()));
        zone->Dump();
    }
}

void LCCollection::DumpVariableUse() const {
    // Values that use no variables print nothing. The address is shown with each variable, so that
    // two of the same name can be told apart.
    auto dump = [](const AString& name, const wchar_t* label, const Value& value) {
        const std::vector<const Variable*> variables = value.GetReferencedVariables();
        if (variables.empty()) return;
        HvxDebug(0, L"%s:%s uses vars: ", name, label);
        for (const Variable* variable : variables)
            HvxDebug(0, L"%s %p = %.8f ", variable->GetName(), variable, variable->GetValue().GetValue());
        HvxDebug(0, L"\n");
    };
    for (const LCLayer* layer : Layers()) {
        const LCSLayer* stackupLayer = layer->AsStackupLayer();
        if (!stackupLayer) continue;
        dump(layer->GetName(), L"tk", stackupLayer->GetThickness());
        dump(layer->GetName(), L"le", stackupLayer->GetLowerElevation());
    }
}
