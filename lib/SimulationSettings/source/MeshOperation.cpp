#include "SimulationSettings/vort/MeshOperation.h"

#include "Walks.h"
#include "plinth/Quantities.h"

namespace {
constexpr auto k_ListName = L"MeshOperations";

// "first,second,True;" for each entry. An entry is left out if one of its names holds a separator: from "A;B" the
// reader would make an entry for the net "B".
AString JoinNetsLayers(const std::vector<NetLayerEntry>& entries) {
    AString text;
    for (const NetLayerEntry& entry : entries) {
        const AString names = entry.FirstName + L"," + entry.SecondName;
        if (names.TokenizeString(L",;", /*keepEmpty=*/true).size() == 2)
            text += names + (entry.Flag ? L",True;" : L",False;");
    }
    return text;
}

void AppendNetsLayers(const AString& text, std::vector<NetLayerEntry>& entries) {
    for (const AString& stored : text.TokenizeString(L";")) {
        const std::vector<AString> parts = stored.TokenizeString(L",", /*keepEmpty=*/true);
        if (parts.size() != 3) continue;  // a name holds a comma
        NetLayerEntry entry{parts[0].Trimmed(), parts[1].Trimmed(), parts[2].CompareNoCase(L"True") == 0};
        if (!entry.FirstName.empty() && !entry.SecondName.empty() && !parts[2].empty())
            entries.push_back(std::move(entry));
    }
}

io::CBlock* ExchangeOperationBlock(io::CBlock& block, bool read) {
    const bool isOwn = block.Name().CompareNoCase(MeshOperation::k_ItemName) == 0;
    return isOwn ? &block : io::ExchangeBlock(block, read, MeshOperation::k_ItemName);
}
}  // namespace

bool NetLayerEntry::operator==(const NetLayerEntry& other) const {
    return FirstName.CompareNoCase(other.FirstName) == 0 && SecondName.CompareNoCase(other.SecondName) == 0 &&
           Flag == other.Flag;
}

MeshOperation& MeshOperation::operator=(const MeshOperation& other) {
    NetsLayers = other.NetsLayers;
    Name = other.Name;
    Enabled = other.Enabled;
    RefineInside = other.RefineInside;
    Region = other.Region;
    SolveInside = other.SolveInside;
    return *this;
}

io::ReadError MeshOperation::DoDataExchange(io::CBlock& block, bool read) {
    ExchangeFields(*this, block, read, m_ReadError);
    RefineMeshOperationType(block, Type);
    io::CBlock* selection = io::ExchangeBlock(block, read, L"NetsLayers");
    if (!selection) return m_ReadError += io::kReadMissing;
    AString text = read ? AString() : JoinNetsLayers(NetsLayers);
    if (read || !text.empty()) m_ReadError += io::DoDataExchange(*selection, read, L"NLString", text);
    if (read) AppendNetsLayers(text, NetsLayers);
    return m_ReadError;
}

bool MeshOperation::IsSameSettings(const MeshOperation& other) const {
    return HasSameFields(*this, other) && NetsLayers == other.NetsLayers;
}

AString MeshOperation::GetXMLString() const {
    AString text = GetFieldsText(*this);
    // Hosts know the closing tag in this spelling.
    if (!NetsLayers.empty()) text += L"<NetsLayers>" + JoinNetsLayers(NetsLayers) + L"</Netslayers>";
    return text;
}

template <class Self>
io::ReadError MeshOperationOf<Self>::DoDataExchange(io::CBlock& block, bool read) {
    m_ReadError = {};
    io::CBlock* own = ExchangeOperationBlock(block, read);
    if (!own) return m_ReadError += io::kReadMissing;
    MeshOperation::DoDataExchange(*own, read);
    ExchangeFields(static_cast<Self&>(*this), *own, read, m_ReadError);
    return m_ReadError;
}

template <class Self>
MeshOperation* MeshOperationOf<Self>::AssignFrom(const MeshOperation& other) {
    const auto* same = dynamic_cast<const Self*>(&other);
    return same ? &(static_cast<Self&>(*this) = *same) : nullptr;
}

template <class Self>
bool MeshOperationOf<Self>::IsSameSettings(const MeshOperation& other) const {
    const auto* same = dynamic_cast<const Self*>(&other);
    return same && MeshOperation::IsSameSettings(other) && HasSameFields(static_cast<const Self&>(*this), *same);
}

template <class Self>
AString MeshOperationOf<Self>::GetXMLString() const {
    return L"<" + GetItemName() + L">" + MeshOperation::GetXMLString() + GetFieldsText(static_cast<const Self&>(*this));
}

template <class Self>
int MeshOperationOf<Self>::GetNumMaxElem() const {
    using Limits = std::numeric_limits<int>;
    const double count = std::floor(ToQuantity(static_cast<const Self&>(*this).NumMaxElem).GetValue() + 0.5);
    return std::isnan(count) ? 0 : int(std::clamp<double>(count, Limits::min(), Limits::max()));
}

template class MeshOperationOf<LengthMeshOperation>;
template class MeshOperationOf<SkinDepthMeshOperation>;

std::unique_ptr<MeshOperation> CreateMeshOperation(MeshSetupType type) {
    switch (type) {
        case LengthMeshOperation::k_Type: return std::make_unique<LengthMeshOperation>();
        case SkinDepthMeshOperation::k_Type: return std::make_unique<SkinDepthMeshOperation>();
        default: return nullptr;
    }
}

std::unique_ptr<MeshOperation> NewMeshOperationFromBlock(io::CBlock& block) {
    io::CBlock* own = ExchangeOperationBlock(block, /*read=*/true);
    if (!own) return nullptr;
    MeshSetupType type = MeshSetupType::kMeshSetupUnknown;
    io::DoDataExchangeEnum(*own, /*read=*/true, L"Type", type, MeshOperation::k_Types);
    RefineMeshOperationType(*own, type);
    return CreateMeshOperation(type);
}

void RefineMeshOperationType(const io::CBlock& block, MeshSetupType& type) {
    if (type != LengthMeshOperation::k_Type && type != SkinDepthMeshOperation::k_Type) return;
    if (block.FindValue(L"MaxLength"))
        type = LengthMeshOperation::k_Type;
    else if (block.FindValue(L"SkinDepth"))
        type = SkinDepthMeshOperation::k_Type;
}

io::ReadError ExchangeMeshOperations(io::CBlock& block, bool read,
                                     std::vector<std::shared_ptr<MeshOperation>>& operations) {
    io::CBlock* list = io::ExchangeBlock(block, read, k_ListName);
    if (!read) {
        for (const auto& operation : operations)
            if (operation) operation->Write(list->AddBlock({}));
    } else if (list) {
        for (io::CBlock_item& item : list->Items()) {
            std::unique_ptr<MeshOperation> operation =
                item.AsBlock() ? NewMeshOperationFromBlock(*item.AsBlock()) : nullptr;
            if (!operation) continue;
            operation->Read(*item.AsBlock());
            operations.push_back(std::move(operation));
        }
    }
    return io::kReadOk;
}

bool SplitColonFields(const AString& text, AString& first, AString& second, AString& third) {
    std::vector<AString> parts = text.TokenizeString(L":");
    if (parts.size() < 2) return false;
    if (parts.size() == 2) parts.emplace(parts.begin());
    first = parts[0];
    second = parts[1];
    third = parts[2];
    return true;
}

AString MeshOperationList::GetXMLString() const {
    if (empty()) return {};
    AString text;
    for (const auto& operation : *this)
        if (operation) text += operation->GetXMLString();
    return Tagged(k_ListName, text);
}
