#pragma once

#include <array>
#include <optional>

#include "LayerCollection/LCLayer.h"
#include "LayerCollection/LCSolverProp.h"
#include "LayerCollection/RoughnessModel.h"

struct LaminateBuildContext;
struct SublayerForm;

// A signal or dielectric layer with its place in the board. Lengths are Values in metres, perhaps expressions over
// design variables; elevations count upwards.
//
// A collection can show its stackup with equally spaced layers. Every layer then has a second, uniform pair of lower
// elevation and thickness. GetLowerElevation, GetThickness and GetUpperElevation report what the collection shows; the
// GetStored operations the layer's own geometry, from which everything that changes a stackup computes.
//
// A via layer spans the gap between two reference layers that it names. Its geometry follows from theirs.
class LCSLayer : public LCLayer {
public:
    LCSLayer();
    LCSLayer(AString name, layer::LayerType type);
    LCSLayer(AString name, layer::LayerType type, const Value& thickness, AString material);
    LCSLayer(AString name, layer::LayerType type, TopBottomAssociation side, int pattern, int color,
             const Value& thickness, AString material);
    LCSLayer(AString name, AString upperReference, AString lowerReference, AString material);  // a via layer
    LCSLayer(const LCSLayer&) = default;
    LCSLayer(LCSLayer&&) = default;
    LCSLayer& operator=(const LCSLayer& other) {
        Assign(other);
        return *this;
    }

    std::unique_ptr<LCLayer> Clone(bool keepId) const override;
    const LCSLayer* AsStackupLayer() const override { return this; }
    LCSLayer* AsStackupLayer() override { return this; }
    bool IsEqual(const LCLayer& other, int& differences, int flags) const override;
    // By lower elevation, then thickness (both stored; the uniform pairs run in the same order), then dielectrics
    // first, then as for plain layers. Layers without a thickness, or with a negative one, that lie at the same
    // elevation go by their order indexes.
    StackOrder CompareStackOrder(const LCLayer& other) const override;
    layer::LayerType GetType() const override;              // a negative signal layer reports k_ConductingLayer
    void SetType(layer::LayerType type) override;           // dielectrics have no fill material, signal layers have one
    void SetCollection(LCCollection* collection) override;  // which then hears when a variable changes the geometry
    io::ReadError DoDataExchange(io::CBlock& item, bool read) override;
    bool WriteLayerItem(io::CBlock& block, double offset) const override;
    void Assign(const LCLayer& other) override;
    void ResolveParameters() override;

    io::ReadError ReadFunctionBlock(io::CBlock& item) override;
    bool WriteFunctionBlock(io::CBlock& item) const override;
    io::ReadError ReadBlock(io::CBlock& block, bool update) override;
    bool WriteBlock(io::CBlock& block) const override;

    // Geometry. The setters are for keys (see LCLayer) and do nothing on a via layer.
    const Value& GetThickness() const { return UsesAlternateGeometry() ? mAltThickness : mThickness; }
    const Value& GetLowerElevation() const { return UsesAlternateGeometry() ? mAltLowerElevation : mLowerElevation; }
    double GetUpperElevation() const { return GetLowerElevation().GetValue() + GetThickness().GetValue(); }
    const Value& GetStoredThickness() const { return mThickness; }
    const Value& GetStoredLowerElevation() const { return mLowerElevation; }
    double GetStoredUpperElevation() const { return mLowerElevation.GetValue() + mThickness.GetValue(); }
    Value GetUpperElevationValue() const;  // the stored one, as an expression if it is one
    void SetThickness(const Value& thickness);
    void SetLowerElevation(const Value& elevation);
    void ShiftLowerElevation(double dx);  // plain numbers only: an expression stays
    bool HasPlainGeometry() const { return mThickness.IsPlainNumber() && mLowerElevation.IsPlainNumber(); }
    bool UsesAlternateGeometry() const;
    void UpdateAlternateGeometry(const LCCollection& collection);  // the uniform pair, from the stored one

    // The layer above or below whose type is in the set; null without one or without a collection.
    LCSLayer* NextInStackOrder(LayerTypeSet types) const;      // above
    LCSLayer* PreviousInStackOrder(LayerTypeSet types) const;  // below

    // Via layers
    bool IsViaLayer() const { return mIsViaLayer; }
    const AString& GetViaLayerRefName(bool upper) const { return upper ? mViaLayerUpperRef : mViaLayerLowerRef; }
    void SetViaLayerRefName(const AString& name, bool upper);  // does nothing on other layers
    bool CanReferenceLayer(const LCLayer* layer) const;        // a signal layer that is no plane and no via layer
    bool SetViaLayerRefFrom(const LCLayer* layer, bool upper);
    // Fits a via layer between its reference layers, which it looks up in the given or its own collection; exchanges
    // them if they stand the wrong way round. True for all other layers. False, without change, when a reference is
    // missing or both overlap. Changes keys: call it on a layer outside its container.
    bool CheckViaLayerReferences(const LCCollection* collection = nullptr);
    std::vector<int> GetReferencingViaLayerIds() const;  // of the via layers of the collection that name this layer

    // Materials are names; "+" or "$" before one makes it a reference to a text array among the design variables.
    AString GetResolvedMaterial() const;
    AString GetResolvedFillMaterial() const;
    bool HasUnresolvedParameters() const;  // whether ResolveParameters would change something
    bool IsStackupDataEqual(
        const LCSLayer& other) const;  // materials, flags, roughness of top and bottom, etching, vias

    // The settings of a solver, which the layer owns; null for an unknown solver, or without any unless they are made.
    LCSolverProp* GetSolverProp(const AString& solver, bool create) {
        return create ? mSolverProps.FindOrMake(solver) : mSolverProps.Find(solver);
    }
    void SetSolverPropFromText(const AString& solver, const AString& text) { mSolverProps.SetFromText(solver, text); }
    void CopySolverProps(const LCSolverProps& props) { mSolverProps = props; }
    void DeleteSolverProps() { mSolverProps = {}; }

    // Solver settings count only while mUseSolverProps is set; without them the getters answer false.
    static constexpr double k_SolverChoosesThickness = -1;
    bool GetVortThicknessSetting(LCVORTSolverProp::ThicknessMode& mode, Value& thickness) const;
    void SetVortThicknessSetting(LCVORTSolverProp::ThicknessMode mode, const Value& thickness);
    bool GetVortSiFlag() const;
    void SetVortSiFlag(bool set);
    bool GetFmdInfiniteGround() const;
    void SetFmdInfiniteGround(bool set);  // does nothing on a via layer
    bool GetFmdViaLayer() const;
    void SetFmdViaLayer(bool set);

    // The oxide around a through-silicon via: thicknesses with their materials.
    const std::vector<Value>& GetOxideThicknesses() const { return mOxideThicknesses; }
    const std::vector<AString>& GetOxideMaterials() const { return mOxideMaterials; }
    Value GetOxideThickness(size_t index) const;   // 0 past the end
    AString GetOxideMaterial(size_t index) const;  // empty past the end
    void SetOxides(const std::vector<Value>& thicknesses, const std::vector<AString>& materials);
    void AddOxide(const Value& thickness, const AString& material);
    bool RemoveOxide(size_t index);
    void ClearOxides() { SetOxides({}, {}); }

    // Puts this layer on top of a laminate; the layers of an overlapping stack come from the bottom up. False when it
    // does not fit: it overlaps a layer of its own class or starts below the top one.
    bool AppendToLaminate(LaminateBuildContext& context) const;

    AString mMaterial;
    AString mFillMaterial;  // fills the space around the metal
    bool mNegative = false;
    bool mIgnore = false;
    bool mUseEtch = false;
    Value mEtch;
    bool mUseRoughness = false;
    std::array<RoughnessModel, 3> mRoughness;  // by RoughnessSide
    bool mUseSolverProps = false;
    LCSolverProps mSolverProps;
    bool mIsTSV = false;  // of a via layer: through silicon

private:
    void SetDefaults();
    // Thickness, elevation, roughness and oxides of a layer: all that its collection listens to.
    template <class Layer, class Function>
    static void ForEachValue(Layer& layer, Function function);
    void AttachValues();  // after new Values or via references came in; assigning to old Values keeps their owner

    // What the collection's two block forms have beside the plain layer. With `inherit` the bottom and the side walls
    // take from the top what they lack.
    using RoughnessLengths = std::array<std::optional<Value>, 3>;  // by side, as far as stored
    io::ReadError ReadStackupForm(io::CBlock& item, const SublayerForm& form, bool inherit);
    void ReadSublayer(io::CBlock& sublayer, const SublayerForm& form, RoughnessLengths& lengths);
    void ReadRoughness(io::CBlock& item, const RoughnessLengths& lengths, bool inherit);
    void WriteStackupForm(io::CBlock& item, const SublayerForm& form) const;

    Value mThickness, mLowerElevation;
    Value mAltThickness, mAltLowerElevation;
    bool mIsViaLayer = false;
    AString mViaLayerUpperRef, mViaLayerLowerRef;
    std::vector<Value> mOxideThicknesses;
    std::vector<AString> mOxideMaterials;
};

inline LCSLayer* AsStackupLayer_G(LCLayer* layer) { return layer ? layer->AsStackupLayer() : nullptr; }
inline const LCSLayer* AsConstStackupLayer_G(const LCLayer* layer) { return layer ? layer->AsStackupLayer() : nullptr; }
inline const LCSLayer* AsStackupLayer_G(const LCLayer* layer) { return AsConstStackupLayer_G(layer); }
bool IsViaLayer_G(const LCLayer* layer);

// The text that a material name stands for; itself when it is no reference or cannot be resolved.
AString ResolveTextArrayReference(const AString& text);
const Value& GetDefaultStackupLayerThickness(layer::LayerType type);  // 1.6 mm for a dielectric, else 0
