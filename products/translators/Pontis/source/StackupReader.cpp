#include "StackupReader.h"

#include <algorithm>

#include "Cell.h"
#include "Database.h"
#include "EKUtil.h"
#include "HandlerSet.h"
#include "math/geometry/Palette.h"
#include "plinth/Report.h"

namespace ponx {

namespace {

constexpr char k_File[] = "products/translators/Pontis/source/Cell";
constexpr AssertSource Assert{k_File};
constinit HandlerSite k_LoadStackup{"ponx::Cell::LoadStackup", k_File, __LINE__};

struct Entry {
    int order;
    AString name;
    oaLayer* layer;
    oaString record;  // empty if another program has added the layer
};

// Leaves out an added layer if one with a record, or one that was added before, has its number, or its name in any
// case.
void RemoveRivals_F(std::vector<Entry>& entries, std::vector<AString>& leftOut) {
    const auto hasRecord = [](const Entry& entry) { return !entry.record.empty(); };
    if (std::ranges::all_of(entries, hasRecord)) return;
    std::set<int> numbers;
    std::set<AString, NoCaseLess> names;
    for (const Entry& entry : entries) {
        if (!hasRecord(entry)) continue;
        numbers.insert(entry.layer->getNumber());
        names.insert(entry.name);
    }
    std::erase_if(entries, [&](const Entry& entry) {
        if (hasRecord(entry)) return false;
        const bool isRival = numbers.contains(entry.layer->getNumber()) || names.contains(entry.name);
        if (isRival) {
            leftOut.push_back(entry.name);
        } else {
            numbers.insert(entry.layer->getNumber());
            names.insert(entry.name);
        }
        return isRival;
    });
}

// The layers from the top down. Layers with the same mTOVOrder are sorted by name.
std::vector<Entry> GetSortedLayers_F(const oaTech& tech, std::vector<AString>& leftOut) {
    std::vector<Entry> entries;
    for (oaLayer* stored : tech.getLayers())
        if (stored->getNumber() >= 0 && !layer::mTOVIsDeleted.get(stored))
            entries.push_back({layer::mTOVOrder.get(stored),
                               {stored->getName(), i18n::kSystem},
                               stored,
                               layer::mTOVPropString.get(stored)});
    RemoveRivals_F(entries, leftOut);
    std::ranges::stable_sort(entries, [](const Entry& a, const Entry& b) {
        return a.order != b.order ? a.order < b.order : a.name.CompareNoCase(b.name) < 0;
    });
    for (size_t i = 0; i < entries.size(); ++i) {
        const int order1 = entries[i].order;
        Assert(order1 == 0 || i == 0 || order1 != entries[i - 1].order, "order1 == 0");
    }
    return entries;
}

// If any layer holds an expression, the collection takes the list for the order from the top down. Then each layer
// without a place of its own goes right below the last one that lies above it. `places` are in rising order, from 1 on;
// other writers may leave them out or give one twice.
void PlaceByElevation_F(std::vector<LCSLayer>& layers, const std::vector<int>& places) {
    if (std::ranges::all_of(layers, &LCSLayer::HasPlainGeometry)) return;
    std::vector<LCSLayer> placed, others;
    int last = 0;
    for (size_t i = 0; i < layers.size(); ++i) {
        (places[i] > last ? placed : others).push_back(layers[i]);
        last = std::max(last, places[i]);
    }
    for (auto layer = others.rbegin(); layer != others.rend(); ++layer) {
        const auto isAbove = [&](const LCSLayer& other) { return other.CompareStackOrder(*layer) == k_LiesAbove; };
        placed.insert(std::find_if(placed.rbegin(), placed.rend(), isAbove).base(), *layer);
    }
    layers = std::move(placed);
}

}  // namespace

const LCCollection& StackupReader::Read(const Cell& cell, const oaTech& tech) {
    Source source = GetSource(cell, tech);
    if (source == mSource) return mStackup;
    mSource.reset();
    VariableNameSpace watch;
    mStackup = Make(source, tech);
    if (!watch.WasAsked()) mSource = std::move(source);
    return mStackup;
}

StackupReader::Source StackupReader::GetSource(const Cell& cell, const oaTech& tech) {
    Source source{StackupMode(tech::mTOVLayerCollectionMode.get(&tech)),
                  cell.GetDatabase().GetHostDatabase()->IsVersionAtLeast(3, 6),
                  {},
                  {}};
    for (Entry& entry : GetSortedLayers_F(tech, source.leftOut)) {
        if (entry.record.empty()) entry.record = cell.EnsureLayerProperties(entry.layer);
        source.records.push_back({std::move(entry.record), layer::mTOVIsComponentLayer.get(entry.layer), entry.order});
    }
    return source;
}

LCCollection StackupReader::Make(const Source& source, const oaTech& tech) const {
    for (const AString& name : source.leftOut)
        Warn_F(k_LoadStackup, L"Layer " + name +
                                  L" of another program is left out: the stackup has a layer of its name or "
                                  L"number already.");
    std::vector<LCSLayer> stackupLayers, componentLayers;
    std::vector<int> places;  // of the stackup layers
    std::vector<LCLayer> plainLayers;
    stackupLayers.reserve(source.records.size());
    int count = 0;
    const auto read = [&](auto& layers, io::CBlock& block) {
        auto& layer = layers.emplace_back();
        // A layer without a stored colour keeps this one. A new layer's own default colour depends on all layers made
        // before, so it would differ from cell to cell.
        layer.mColor = int(geom::GetPaletteColor_G(count++, false));
        try {
            layer.DoDataExchange(block, true);
        } catch (const std::out_of_range&) {
            const AString library(tech.getLib()->getFullPath().GetText(), i18n::kUTF8);
            Warn_F(k_LoadStackup, L"A layer of the library at " + library + L" is of an unknown type: " + block.Pack());
            throw;
        }
        if (source.showNewParts) layer.mVisFlag |= LCLayer::k_NewerPartsVisible;
    };
    for (const Record& record : source.records) {
        io::CBlock block = UnpackOAString_G(record.text);
        if (block.Name().CompareNoCase(L"SLayer") == 0) {
            read(record.isComponentLayer ? componentLayers : stackupLayers, block);
            if (!record.isComponentLayer) places.push_back(record.order);
        } else if (block.Name().CompareNoCase(L"Layer") == 0 &&
                   Assert(!record.isComponentLayer, "Shouldn't have non stackup component layers."))
            read(plainLayers, block);
        else
            Warn_F(k_LoadStackup, L"A layer is of no suitable kind and is left out: " + block.Pack());
    }
    PlaceByElevation_F(stackupLayers, places);
    LCCollection stackup(source.mode);
    stackup.AddStackupLayers(stackupLayers);
    stackup.AddLayers(plainLayers);
    stackup.SetComponentLayers(componentLayers);
    if (const int refused = count - int(stackup.CountLayers() + stackup.CountComponentLayers()); refused > 0) {
        Warn_F(k_LoadStackup, AString::Format(L"%d of %d layers are left out: they lack a name or a suitable type, or "
                                              L"another has their name, id or place.",
                                              refused, count));
    }
    return stackup;
}

}  // namespace ponx
