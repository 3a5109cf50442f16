/*
 * Builds the layer stackup of a cell from the technology of its library and gives it to the host's
 * layout. The stored layers are filtered and sorted first, because their order in the lists is the
 * order from the top down. Each layer's text record is then unpacked and read into one of three
 * lists, which together make the collection. Loading can also write: a layer without a record gets
 * one, and this must happen before the record is read.
 */
#include <algorithm>

#include "Cell.h"
#include "Database.h"
#include "EKUtil.h"
#include "LayerCollection/LCCollection.h"
#include "OALibMgr.h"
#include "plinth/Report.h"
#include "tovkern/ILayout.h"

namespace ponx {

namespace {

constexpr AssertSource Assert{"products/translators/Pontis/source/Cell"};

// The layers that a stackup has, from the top down. Those without a number of their own go by name.
std::vector<oaLayer*> GetSortedLayers(const oaTech& tech) {
    struct Entry {
        int order;
        AString name;
        oaLayer* layer;
        bool operator<(const Entry& other) const {
            // Orders 2 for "Top", 0 for "b" and 0 for "A" give A, b, Top: the number decides
            // first, and the name only between equals.
            return order != other.order ? order < other.order : name.CompareNoCase(other.name) < 0;
        }
    };
    std::vector<Entry> entries;
    for (oaLayer* stored : tech.getLayers())
        if (stored->getNumber() >= 0 && !layer::mTOVIsDeleted.get(stored))
            entries.push_back({layer::mTOVOrder.get(stored), {stored->getName(), i18n::kSystem}, stored});
    std::ranges::stable_sort(entries, std::less());
    std::vector<oaLayer*> layers;
    for (size_t i = 0; i < entries.size(); ++i) {
        const int order1 = entries[i].order;
        // Comparing neighbours is enough, since equal numbers are adjacent after sorting. Two
        // layers of order 3 are reported, two of order 0 are not.
        Assert(order1 == 0 || i == 0 || order1 != entries[i - 1].order, "order1 == 0");
        layers.push_back(entries[i].layer);
    }
    return layers;
}

// Layers that nobody has edited have no record yet. They are signal layers.
void EnsureLayerProperties(oaLayer* stored, const Database& database) {
    // An existing record is left alone, so the values below never replace edited ones.
    if (!layer::mTOVPropString.get(stored).empty()) return;
    io::CBlock_func record(L"SLayer");
    record.Add(L"N", database.DecodeOAString(stored->getName()));
    record.Add(L"ID", stored->getNumber());
    record.Add(L"T", LayerTypeName(::layer::k_SignalLayer));
    record.Add(L"Mat", L"copper");
    record.Add(L"FMat", L"FR4_epoxy");
    layer::mTOVPropString.set(stored, AStringToOAString_G(record.Pack()));
}

}  // namespace

void Cell::LoadStackup() {
    // Added by OR, so other bits stay: 0x05 becomes 0x65.
    constexpr int k_NewVisibilities = 0x60;  // parts that older hosts didn't show one by one

    const oaTech* tech = mLibrary.GetTech();
    if (!tech) return;
    const bool showNewParts = GetDatabase().GetHostDatabase()->IsVersionAtLeast(3, 6);
    std::vector<LCSLayer> stackupLayers, componentLayers;
    std::vector<LCLayer> plainLayers;
    // Generic because the lists hold two different layer types. The element is made first and
    // filled in place.
    const auto read = [&](auto& layers, io::CBlock& record) {
        auto& layer = layers.emplace_back();
        layer.DoDataExchange(record, true);
        if (showNewParts) layer.mVisFlag |= k_NewVisibilities;
    };
    for (oaLayer* stored : GetSortedLayers(*tech)) {
        EnsureLayerProperties(stored, GetDatabase());
        io::CBlock record = UnpackOAString_G(layer::mTOVPropString.get(stored));
        const bool isComponentLayer = layer::mTOVIsComponentLayer.get(stored);
        // Case doesn't matter here. A record of any name but SLayer and Layer adds nothing to the
        // stackup.
        if (record.Name().CompareNoCase(L"SLayer") == 0)
            read(isComponentLayer ? componentLayers : stackupLayers, record);
        else if (record.Name().CompareNoCase(L"Layer") == 0 &&
                 Assert(!isComponentLayer, "Shouldn't have non stackup component layers."))
            read(plainLayers, record);
    }
    LCCollection stackup(tech::mTOVLayerCollectionMode.get(tech));
    stackup.AddStackupLayers(stackupLayers);
    stackup.AddLayers(plainLayers);
    stackup.SetComponentLayers(componentLayers);
    tovkern::ILayout* layout = mHostCell->GetLayout();
    if (!layout) return;
    layout->SetLayerCollection(stackup);
    if (LCCollection* copy = layout->GetLayerCollection()) copy->SetComponentLayers(componentLayers);
}

}  // namespace ponx
