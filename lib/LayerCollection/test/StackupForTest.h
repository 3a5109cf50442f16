/*
 * Builds stackup layers and collections from sizes in micrometres and turns a collection back into
 * a short string. Tests can thus state a whole stackup, before and after a change, as readable
 * text.
 */
#pragma once

#include "LayerCollection/LCUtility.h"

// Stackups are built and shown in micrometres here: "Top 30-35, Core 0-30, Mask".
constexpr double k_Micrometre = 1e-6;

// The result is already in metres, so it carries no unit: 30 gives 3e-5.
inline Value Length(double micrometres) { return Value(micrometres * k_Micrometre, Units::kNone); }

inline LCSLayer MakeStackupLayer(const AString& name, layer::LayerType type, double thickness, double lower = 0,
                                 const AString& material = L"") {
    LCSLayer layer(name, type, Length(thickness), material);
    layer.SetLowerElevation(Length(lower));
    // A new signal layer would otherwise start with a default fill material; `Metal` sets its own
    // afterwards.
    layer.mFillMaterial = {};
    return layer;
}
inline LCSLayer Metal(const AString& name, double thickness, double lower = 0, const AString& fill = L"") {
    LCSLayer layer = MakeStackupLayer(name, layer::k_SignalLayer, thickness, lower, L"copper");
    layer.mFillMaterial = fill;
    return layer;
}
inline LCSLayer Dielectric(const AString& name, double thickness, double lower = 0, const AString& material = L"FR4") {
    return MakeStackupLayer(name, layer::k_DielectricLayer, thickness, lower, material);
}

inline LCCollection MakeOverlapping(const std::vector<LCSLayer>& layers) {
    LCCollection collection(k_Overlap);
    collection.AddStackupLayers(layers);
    return collection;
}

// A laminate of dielectrics with these names and ids, from the top down.
inline LCCollection MakeStack(const std::vector<std::pair<const wchar_t*, int>>& layers) {
    LCCollection collection;
    for (const auto& [name, id] : layers) {
        // Each layer is 10 micrometres thick, so stacks differ only in names, ids and count.
        LCSLayer layer = Dielectric(name, 10);
        layer.SetId(id);
        collection.AddLayerAbove(layer);
    }
    return collection;
}

inline std::string Show(const LCCollection& collection) {
    AString text;
    for (const LCLayer* layer : collection.Layers()) {
        if (!text.empty()) text += L", ";
        text += layer->GetName();
        // Null for layers outside the stackup, which show only their name. Four significant digits
        // hide rounding errors of the conversion, so 30 micrometres from 0 print as "0-30".
        if (const LCSLayer* stackupLayer = layer->AsStackupLayer())
            text += AString::Format(L" %.4g-%.4g", stackupLayer->GetLowerElevation().GetValue() / k_Micrometre,
                                    stackupLayer->GetUpperElevation() / k_Micrometre);
    }
    return text.UTF8();
}
