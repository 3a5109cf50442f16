#include "LayerCollection/LCCollection.h"
#include "Parts.h"

namespace ponx::example {

namespace {

LCCollection MakeStackup() {
    using namespace ::layer;
    struct StackupLayer {
        int id;
        const wchar_t* name;
        ::layer::LayerType type;
        double thickness;
        const wchar_t* material;
    };
    const StackupLayer stackupLayers[] = {
        // From the top down.
        {k_TopCopper, L"Top", k_SignalLayer, 0.035_mm, L"copper"},
        {k_UpperPrepreg, L"Upper prepreg", k_DielectricLayer, 0.2_mm, L"FR4_epoxy"},
        {k_GroundPlane, L"Ground", k_SignalLayer, 0.018_mm, L"copper"},
        {k_Core, L"Core", k_DielectricLayer, 1.065_mm, L"FR4_epoxy"},
        {k_PowerPlane, L"Power", k_SignalLayer, 0.018_mm, L"copper"},
        {k_LowerPrepreg, L"Lower prepreg", k_DielectricLayer, 0.2_mm, L"FR4_epoxy"},
        {k_BottomCopper, L"Bottom", k_SignalLayer, 0.035_mm, L"copper"},
    };
    struct PlainLayer {
        int id;
        const wchar_t* name;
        ::layer::LayerType type;
        TopBottomAssociation side;
    };
    const PlainLayer plainLayers[] = {
        {k_TopSilkscreen, L"Top silkscreen", k_SilkscreenLayer, k_Top},
        {k_TopMask, L"Top solder mask", k_SoldermaskLayer, k_Top},
        {k_BottomMask, L"Bottom solder mask", k_SoldermaskLayer, k_Bottom},
        {k_BoardOutline, L"Outline", k_OutlineLayer, k_Neither},
    };

    // The collection stacks the layers: it gives each its elevation and its place in the order.
    LCCollection stackup(k_Laminate);
    AString above;
    for (const StackupLayer& row : stackupLayers) {
        LCSLayer added(row.name, row.type, InMillimetres(row.thickness), row.material);
        added.SetId(row.id);
        if (row.type == k_SignalLayer) {  // the foil is rougher where it is glued to the board
            added.mUseRoughness = true;
            added.mRoughness[k_TopSide] = RoughnessModel(Value(0.3e-6, Units::kMicrometre));
            added.mRoughness[k_BottomSide] = RoughnessModel(Value(0.5e-6, Units::kMicrometre), 2.9);
        }
        stackup.AddLayerBelow(added, above);
        above = row.name;
    }
    for (const PlainLayer& row : plainLayers) {
        LCLayer added(row.name, row.type);
        added.SetId(row.id);
        added.mTopBottom = row.side;
        stackup.AppendLayer(added);
    }

    return stackup;
}

// OpenAccess knows a layer's number and name. All else is one text, the layer's own record.
void WriteLayer(oaTech* tech, LCLayer& source) {
    oaLayer* stored = oaLayer::create(tech, source.GetId(), AStringToOAString_G(source.GetName()));
    io::CBlock_func record(source.AsStackupLayer() ? L"SLayer" : L"Layer");
    source.DoDataExchange(record, false);
    layer::mTOVPropString.set(stored, Pack(record));
    layer::mTOVOrder.set(stored, source.GetOrderIndex() + 1);  // layers with 0 are sorted by name
}

}  // namespace

void WriteStackup(oaTech* tech) {
    static const LCCollection stackup = MakeStackup();
    tech::mTOVLayerCollectionMode.set(tech, stackup.GetMode());
    for (LCLayer* each : stackup.Layers()) WriteLayer(tech, *each);
}

}  // namespace ponx::example
