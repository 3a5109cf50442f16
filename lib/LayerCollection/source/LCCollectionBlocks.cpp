/*
 * Stores a stack of layers in blocks and restores it, in a short form made of function blocks or a
 * long form made of blocks. Both begin with the same header, and the reader tells them apart by
 * the first item behind it. Reading clears the collection, appends the layers under a temporary
 * laminate mode, and only then settles properties, mode and zones, because a missing mode is
 * deduced from the layers. Restacking, uniform elevations and validation come last.
 */
#include <algorithm>
#include <cmath>

#include "LayerCollection/LCUtility.h"
#include "math/geometry/Palette.h"
#include "plinth/Exchange.h"

namespace {
constexpr AssertSource Assert{"lib/LayerCollection/source/LCCollectionBlocks"};

const wchar_t* const k_ModeNames[] = {L"Laminate", L"Overlap", L"Multizone"};  // by StackupMode
const wchar_t* const k_OutlineName = L"Outline";

// The items of a stored stackup. Before the layers:
const wchar_t* const k_ModeItem = L"Mode";
const wchar_t* const k_ZonesItem = L"Zones";
const wchar_t* const k_PropsItem = L"pps";
// After the layers:
const wchar_t* const k_ComponentsItem = L"cmp";
// The layers themselves, as function blocks or as blocks:
const wchar_t* const k_FuncNames[] = {L"Layer", L"SLayer"};  // plain layers, stackup layers
const wchar_t* const k_BlockNames[] = {L"layer", L"stackup layer"};

bool IsNamed_F(const io::CBlock_item& item, const wchar_t* name) { return item.GetItemName().CompareNoCase(name) == 0; }

// A plain value counts as header whatever its name. Zones counts only as a function and pps only
// as a block, so the first layer item ends the header in both forms.
bool IsHeaderItem_F(const io::CBlock_item& item) {
    if (item.AsValue()) Assert(IsNamed_F(item, k_ModeItem), "nv_ptr->Name().CompareNoCase(kLayerCollModeKeyword) == 0");
    return item.AsValue() || (item.AsFunc() && IsNamed_F(item, k_ZonesItem)) ||
           (item.AsBlock() && IsNamed_F(item, k_PropsItem));
}

void WriteHeader_F(const LCCollection& collection, io::CBlock& block) {
    block.Add(k_ModeItem, LCCollection::ModeName(collection.GetMode()));
    if (collection.GetMode() == k_Multizone)
        io::ExchangeStringVector(block, false, k_ZonesItem, collection.GetMultizoneData().GetZoneNames());
    collection.WriteProdProps(block.AddBlock(k_PropsItem));
}

// Before version 5.4 there were no outline layers.
bool KnowsOutlines_F(FormatVersion version) {
    // Either field being k_Current is enough. Otherwise 5.3 gives false, while 5.4 and 6.0 give
    // true.
    if (version.major == FormatVersion::k_Current || version.minor == FormatVersion::k_Current) return true;
    return version.major > 5 || (version.major == 5 && version.minor >= 4);
}

// Gives a variable another value for as long as this object lives.
template <class T>
class Meanwhile {
public:
    // The old value is saved by the same step that sets the new one, and the destructor puts it
    // back on early returns as well.
    Meanwhile(T& variable, T value) : m_Variable(variable), m_Before(std::exchange(variable, value)) {}
    ~Meanwhile() { m_Variable = m_Before; }
    Meanwhile(const Meanwhile&) = delete;

private:
    T& m_Variable;
    T m_Before;
};

// A zone's index is its place in the list. So an item that is no text keeps its place, with an empty name.
std::vector<AString> ReadZoneNames_F(const io::CBlock& list) {
    std::vector<AString> names;
    for (const io::CBlock_item& item : list.Items()) {
        AString& name = names.emplace_back();
        if (item.AsValue()) item.AsValue()->Query(name);
    }
    return names;
}
}  // namespace

// --- Modes

AString LCCollection::ModeName(StackupMode mode) {
    // A mode outside the table fails the assertion and gives an empty name, which ModeFromName
    // would read as Overlap.
    const bool isKnown = mode >= 0 && size_t(mode) < std::size(k_ModeNames);
    return Assert(isKnown, "0") ? k_ModeNames[mode] : L"";
}

StackupMode LCCollection::ModeFromName(const AString& name) {
    for (StackupMode mode : {k_Laminate, k_Multizone})
        if (name.CompareNoCase(k_ModeNames[mode]) == 0) return mode;
    return k_Overlap;
}

StackupMode LCCollection::DeduceMode() {
    std::vector<LCSLayer*> layers;
    AppendStackupLayers(layers, k_StackupLayerTypes);
    // A zone, which has a master, keeps its mode, and so does a stack without stackup layers, as
    // there is nothing to judge by.
    if (GetMaster() || layers.empty()) return m_Mode;

    if (const ZoneSet zones = lcu::GetUsedZones(*this); !zones.empty()) {
        SwitchMode(k_Multizone);
        GetOrCreateMultizone().EnsureZones(zones);
        UpdateElevations(true);
        if (!EnsureOutlineLayer()) AddOutlineLayer();
        return m_Mode;
    }
    const auto hasGap = [](const LCSLayer* upper, const LCSLayer* lower) {
        // Overlaps count as well as gaps: if the upper layer starts at 5 and the lower one ends at
        // 4 or at 6, the distance is 1 either way. An elevation that is no plain number also rules
        // out a laminate. A single layer has no pair to fail, so it is a laminate.
        const double gap = upper->GetStoredLowerElevation().GetValue() - lower->GetStoredUpperElevation();
        return std::abs(gap) > k_ElevationTolerance || !lower->GetStoredLowerElevation().IsPlainNumber();
    };
    SwitchMode(std::ranges::adjacent_find(layers, hasGap) == layers.end() ? k_Laminate : k_Overlap);
    return m_Mode;
}

bool LCCollection::EnsureOutlineLayer() {
    const LCLayer* outline = m_StackLayers.FindByName(k_OutlineName);
    if (!outline) return false;
    // A layer of another type that has this name is left as it is, but still counts as present, so
    // DeduceMode adds none.
    if (outline->GetType() == layer::k_AssemblyLayer) {
        m_StackLayers.ModifyLayer(outline, [](LCLayer& layer) {
            layer.SetType(layer::k_OutlineLayer);
            layer.SetName(k_OutlineName);  // with this very spelling
        });
        SyncOrderIdxToStackOrder();
        RefreshZoneCollections();  // the layer leaves the zones
    }
    return true;
}

LCLayer* LCCollection::AddOutlineLayer() {
    const int color = int(geom::GetPaletteColor_G(180, false));
    return AddLayerAbove(
        *lcu::CreateLayer(k_OutlineName, layer::k_OutlineLayer, k_Neither, 1, color, false, true, {0}, {}));
}

// --- Writing

bool LCCollection::Write(io::CBlock& block, FormatVersion version) const {
    // A failure leaves the header and the earlier layers in `block`. WriteNamed therefore fills a
    // block of its own and adds it to the parent only on success.
    WriteHeader_F(*this, block);
    for (const LCLayer* layer : Layers()) {
        if (layer->GetType() == layer::k_OutlineLayer && !KnowsOutlines_F(version)) continue;
        io::CBlock_func item(k_FuncNames[layer->AsStackupLayer() != nullptr]);
        if (!layer->WriteFunctionBlock(item)) return false;
        block.Add(std::move(item));
    }
    return true;
}

bool LCCollection::WriteLongForm(io::CBlock& block) const {
    WriteHeader_F(*this, block);
    // This form takes no version, so outline layers are always written.
    for (const LCLayer* layer : Layers()) {
        io::CBlock item(k_BlockNames[layer->AsStackupLayer() != nullptr]);
        if (!layer->WriteBlock(item)) return false;
        block.Add(std::move(item));
    }
    return true;
}

bool LCCollection::WriteNamed(io::CBlock& parent, const AString& name) const {
    io::CBlock block(name);
    if (!Write(block)) return false;
    parent.Add(std::move(block));
    return true;
}

bool LCCollection::WriteLongFormNamed(io::CBlock& parent, const AString& name) const {
    io::CBlock block(name);
    if (!WriteLongForm(block)) return false;
    parent.Add(std::move(block));
    return true;
}

bool LCCollection::WriteWithComponents(io::CBlock& block, FormatVersion version) const {
    const bool isWritten = Write(block, version);
    // The components must follow the layers. Read takes the form from the first item behind the
    // header, and this block would make it look for layers in the long form.
    io::CBlock& components = block.AddBlock(k_ComponentsItem);
    for (const LCLayer* layer : GetComponentLayers().Layers())
        if (Assert(layer->AsStackupLayer(), "0")) layer->WriteFunctionBlock(components.AddFunc(k_FuncNames[true]));
    return isWritten;
}

// --- Reading

io::ReadError LCCollection::Read(io::CBlock& block) {
    Clear();
    // Only the base part is reset. Otherwise old properties could survive when the block holds no
    // pps.
    static_cast<tov::ProdPropOwner&>(*this) = {};

    // The first item behind the header shows in which form the layers are.
    const auto first = std::ranges::find_if_not(block.Items(), IsHeaderItem_F);
    if (first == block.Items().end()) return io::kReadMissing;
    std::vector<LCLayer*> layers;
    const io::ReadError result = ReadLayers(block, /*asBlocks=*/first->AsBlock(), layers);
    if (result) {
        SyncOrderIdxToStackOrder();  // the layers that were read stay
        return result;
    }

    if (const io::CBlock* props = block.FindBlock(k_PropsItem)) ReadProdProps(*props);
    // A mode that cannot be read is deduced from the zones and elevations of the layers, which is
    // why the layers are read first.
    if (AString mode; io::QueryNamedValue_G(block, k_ModeItem, mode) == io::kReadOk)
        m_Mode = ModeFromName(mode);
    else
        DeduceMode();
    if (m_Mode == k_Multizone) {
        MultizoneData& zones = GetOrCreateMultizone();
        if (const io::CBlock* names = block.FindFunc(k_ZonesItem)) zones.SetZoneNames(ReadZoneNames_F(*names));
        zones.EnsureZones(lcu::GetUsedZones(*this));
    }
    RestackAsListed(layers);
    if (m_UseUniformElevations) UpdateUniformElevations();
    Assert(Validate(k_AllLayerTypes, nullptr), "Validate(k_AllLayerTypes, 0)");
    return io::kReadOk;
}

// Puts a pointer to each added layer into `layers`, also when it ends with an error. Items with
// other names or of the other form are skipped, among them the header and the components.
io::ReadError LCCollection::ReadLayers(io::CBlock& block, bool asBlocks, std::vector<LCLayer*>& layers) {
    const Meanwhile laminate(m_Mode, k_Laminate);                // a master would drop zones that it does not know yet
    const Meanwhile withoutGrid(m_UseUniformElevations, false);  // else every layer would build it anew
    for (io::CBlock_item& item : block.Items()) {
        io::CBlock* record = asBlocks ? item.AsBlock() : item.AsFunc();
        const auto& names = asBlocks ? k_BlockNames : k_FuncNames;
        const bool isStackup = IsNamed_F(item, names[true]);
        if (!record || !(isStackup || IsNamed_F(item, names[false]))) continue;

        if (asBlocks) {
            AString type;
            if (const io::ReadError result = io::QueryNamedValue_G(*record, L"Type", type)) return result;
            // Every side is wrong for a voids layer, even `k_Neither`. Reading one from a block would end in an
            // assertion.
            if (!isStackup && LayerTypeFromKeyword(type) == layer::k_VoidsLayer) continue;
        }

        const std::unique_ptr<LCLayer> layer =
            isStackup ? std::make_unique<LCSLayer>(AString(), layer::k_SignalLayer) : std::make_unique<LCLayer>();
        if (const auto result = asBlocks ? layer->ReadBlock(*record, false) : layer->ReadFunctionBlock(*record))
            return result;
        const TopBottomAssociation side = layer->mTopBottom;
        LCLayer* added = AppendLayer(*layer);
        if (!added && asBlocks && !isStackup) {  // older records may put a type's bottom layer on top, too
            layer->mTopBottom = k_Bottom;
            added = AppendLayer(*layer);
        }
        if (!added && !isStackup) {  // since it was first added, it may have got the type or side of another layer
            layer->mTopBottom = side;
            // With an empty mask CanAddLayer stops before the type and side checks, while id and
            // name still count. This retry can succeed only if the type was in the mask already,
            // so putting the old mask back loses nothing.
            const Meanwhile withoutTypes(m_LayerTypeMask, LayerTypeSet());
            added = AppendLayer(*layer);
        }
        if (!added) return io::DeleteObjectReturner_G();
        layers.push_back(added);
    }
    // The block form may be empty. That also covers a stack with components but no layers: its
    // first item behind the header is the cmp block, so it is read in this form and succeeds.
    return !layers.empty() || asBlocks ? io::kReadOk : io::kReadMissing;
}

io::ReadError LCCollection::ReadNamed(io::CBlock& parent, const AString& name) {
    io::CBlock* block = parent.FindBlock(name);
    return block ? Read(*block) : io::kReadMissing;
}

io::ReadError LCCollection::ReadWithComponents(io::CBlock& block) {
    const io::ReadError result = Read(block);
    // The components are read even after an error, and the result speaks for the stack alone. They
    // come second, so one whose name or id the stack already uses is left out by
    // SetComponentLayers.
    if (io::CBlock* components = block.FindBlock(k_ComponentsItem)) {
        std::vector<LCSLayer> layers;
        for (io::CBlock_item& item : components->Items())
            if (item.AsFunc() && IsNamed_F(item, k_FuncNames[true]))  // damaged ones count as far as they can be read
                layers.emplace_back(AString(), layer::k_SignalLayer).ReadFunctionBlock(*item.AsFunc());
        SetComponentLayers(layers);
    }
    return result;
}
