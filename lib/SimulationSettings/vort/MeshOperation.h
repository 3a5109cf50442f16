#pragma once

#include "plinth/Exchange.h"

enum class MeshSetupType { kMeshSetupBase, kMeshSetupLength, kMeshSetupSkinDepth, kMeshSetupUnknown };

// A net and a layer that an operation applies to. Their names can't be stored when they are empty or hold "," or ";".
struct NetLayerEntry {
    AString FirstName, SecondName;
    bool Flag = false;

    bool operator==(const NetLayerEntry& other) const;  // without regard to case
};

// A named instruction to the 3-D field solver to mesh some nets and layers, or a region, more finely.
class MeshOperation : public io::CStreamio_block_object {
public:
    static constexpr auto k_ItemName = L"MeshOperation";
    static constexpr const wchar_t* k_Types[] = {L"kMeshSetupBase", L"kMeshSetupLength", L"kMeshSetupSkinDepth"};

    std::vector<NetLayerEntry> NetsLayers;
    AString Name;
    bool Enabled = true;
    bool RefineInside = false;
    MeshSetupType Type = MeshSetupType::kMeshSetupUnknown;
    AString Region;
    bool SolveInside = false;

    MeshOperation() = default;
    MeshOperation(const MeshOperation&) = default;
    MeshOperation& operator=(const MeshOperation& other);  // copies all but the type

    void AddNetLayer(const AString& firstName, const AString& secondName, bool flag) {
        NetsLayers.push_back({firstName, secondName, flag});
    }

    AString GetItemName() const override { return k_ItemName; }
    // Works in the given block itself, and adds its result to that of the derived class. Reading appends nets and
    // layers to those that are already there.
    io::ReadError DoDataExchange(io::CBlock& block, bool read) override;

    // For an operation of another class, AssignFrom of a derived class returns null, and IsSameSettings returns false.
    virtual MeshOperation* AssignFrom(const MeshOperation& other) { return &(*this = other); }
    virtual bool IsSameSettings(const MeshOperation& other) const;
    virtual AString GetXMLString() const;
    virtual bool QueryFlag() const { return false; }
    virtual MeshSetupType GetType() const { return Type; }

    static void Fields(auto& f) {
        using S = MeshOperation;
        f(L"Name", &S::Name, {.matchCase = true});
        f(L"Enabled", &S::Enabled);
        f(L"RefineInside", &S::RefineInside);
        f(L"Region", &S::Region, {.tag = L"", .matchCase = true, .mayBeMissing = true});
        f(L"SolveInside", &S::SolveInside, {.mayBeMissing = true});
        f(L"", &S::Region, {.tag = L"Region"});  // only for the tagged text
        f(L"Type", &S::Type, {.names = k_Types, .tag = L"", .compared = false});
    }
};

// The functions that each kind of operation gets from the list of its own fields.
template <class Self>
class MeshOperationOf : public MeshOperation {
public:
    AString GetItemName() const override { return Self::k_ItemName; }
    // Works in a block "MeshOperation": the given block if it has this name, otherwise a block within it.
    io::ReadError DoDataExchange(io::CBlock& block, bool read) override;
    MeshOperation* AssignFrom(const MeshOperation& other) override;
    bool IsSameSettings(const MeshOperation& other) const override;
    AString GetXMLString() const override;  // with an opening tag, but no closing one

    int GetNumMaxElem() const;  // rounded, and limited to the range of an int

protected:
    using S = Self;
    MeshOperationOf() { Type = Self::k_Type; }
};

// Limits the length of the elements, their number, or both.
struct LengthMeshOperation : MeshOperationOf<LengthMeshOperation> {
    static constexpr auto k_ItemName = L"LengthMeshOperation";
    static constexpr auto k_Type = MeshSetupType::kMeshSetupLength;

    bool RestrictElem = false;
    AString NumMaxElem = L"1000";
    bool RestrictLength = true;
    AString MaxLength = L"1mm";

    static void Fields(auto& f) {
        f(L"RestrictElem", &S::RestrictElem);
        f(L"NumMaxElem", &S::NumMaxElem, {.tag = L"", .matchCase = true});
        f(L"RestrictLength", &S::RestrictLength);
        f(L"", &S::NumMaxElem, {.tag = L"NumMaxElem"});  // only for the tagged text
        f(L"MaxLength", &S::MaxLength, {.matchCase = true});
    }
};

// Lays elements in layers under the surface of conductors.
struct SkinDepthMeshOperation : MeshOperationOf<SkinDepthMeshOperation> {
    static constexpr auto k_ItemName = L"SkinDepthMeshOperation";
    static constexpr auto k_Type = MeshSetupType::kMeshSetupSkinDepth;

    AString SkinDepth = L"1um";
    AString SurfTriLength = L"1mm";
    AString NumLayers = L"2";
    bool RestrictElem = false;
    AString NumMaxElem = L"1000";

    static void Fields(auto& f) {
        f(L"SkinDepth", &S::SkinDepth, {.matchCase = true});
        f(L"SurfTriLength", &S::SurfTriLength, {.matchCase = true});
        f(L"NumLayers", &S::NumLayers, {.matchCase = true});
        f(L"RestrictElem", &S::RestrictElem);
        f(L"NumMaxElem", &S::NumMaxElem, {.matchCase = true});
    }
};

// These two make an operation with its defaults, of the given type or of the type of a stored operation. They return
// null for types without a class.
std::unique_ptr<MeshOperation> CreateMeshOperation(MeshSetupType type);
std::unique_ptr<MeshOperation> NewMeshOperationFromBlock(io::CBlock& block);

// Tells length operations from skin-depth ones by their stored keys, which win over the stored type. Other types stay.
void RefineMeshOperationType(const io::CBlock& block, MeshSetupType& type);

// Exchanges the block "MeshOperations". Reading appends to the list, and skips operations whose type has no class.
// Writing skips null. Always returns kReadOk.
io::ReadError ExchangeMeshOperations(io::CBlock& block, bool read,
                                     std::vector<std::shared_ptr<MeshOperation>>& operations);

// Splits "a:b:c" into its first three parts. If there are only two, `first` becomes empty, and the parts go to `second`
// and `third`. With fewer parts it returns false and changes nothing.
bool SplitColonFields(const AString& text, AString& first, AString& second, AString& third);

// The operations of a setup. Copies of the list share the operations. Two lists are equal when they hold the very same
// objects.
struct MeshOperationList : std::vector<std::shared_ptr<MeshOperation>> {
    io::ReadError DoDataExchange(io::CBlock& block, bool read) { return ExchangeMeshOperations(block, read, *this); }
    AString GetXMLString() const;  // empty for an empty list
};
