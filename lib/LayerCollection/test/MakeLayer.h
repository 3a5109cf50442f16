/*
 * Builds layers for tests in one call, setting the id, zones or side that the constructors don't
 * take.
 */
#pragma once

#include "LayerCollection/LCSLayer.h"

// A stackup layer from `bottom` to `top`, in millimetres.
inline LCSLayer MakeLayer(int id, const wchar_t* name, layer::LayerType type, double bottom, double top,
                          const ZoneSet& zones = {}) {
    // The layer stores thickness and lower elevation: from 1 to 3 gives 2 mm starting at 1 mm.
    LCSLayer layer(name, type, MakeValueInUnits_G(top - bottom, Units::kMillimetre), L"");
    layer.SetLowerElevation(MakeValueInUnits_G(bottom, Units::kMillimetre));
    layer.SetId(id);
    layer.SetZones(zones);
    return layer;
}

inline LCLayer MakePlainLayer(int id, const wchar_t* name, layer::LayerType type,
                              TopBottomAssociation side = k_Neither) {
    LCLayer layer(name, type);
    layer.SetId(id);
    layer.mTopBottom = side;
    return layer;
}
