#pragma once

#include <array>
#include <optional>

#include "LayerCollection/LCLayer.h"
#include "LayerCollection/LCSolverProp.h"
#include "LayerCollection/RoughnessModel.h"

struct LaminateBuildContext;
struct SublayerForm;

// A signal or dielectric layer with its place in the board. Lengths are Values in metres and may be expressions over
// design variables. Elevations count upwards.
//
// A collection can show its stackup with equally spaced layers. Every layer then has a second, uniform pair of lower
// elevation and thickness. GetLowerElevation, GetThickness and GetUpperElevation report what the collection shows. The
// GetStored operations report the layer's own geometry; code that changes a stackup or gives lengths to solvers uses
// that.
//
// A via layer spans the gap between two reference layers that it names. Its geometry follows from theirs. Only
// overlapping stacks support via layers: in a laminate, each change of the stack makes it thicker.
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
    // Compares the stored lower elevations, then the stored thicknesses. (The uniform ones have the same order.) If
    // both agree, a dielectric lies above metal, and otherwise the order indexes decide. Where the thickness is 0 or
    // negative, the order indexes decide first.
    StackOrder CompareStackOrder(const LCLayer& other) const override;
    layer::LayerType GetType() const override;  // a negative signal layer reports k_ConductingLayer
    // Dielectrics have no fill material, signal layers have one. mNegative stays as it is, and while it is set, a
    // signal layer is a plane.
    void SetType(layer::LayerType type) override;
    void SetCollection(LCCollection* collection) override;  // the collection then hears of changed variables
    io::ReadError DoDataExchange(io::CBlock& item, bool read) override;
    bool WriteLayerItem(io::CBlock& block, double offset) const override;
    void Assign(const LCLayer& other) override;
    void ResolveParameters() override;

    io::ReadError ReadFunctionBlock(io::CBlock& item) override;
    bool WriteFunctionBlock(io::CBlock& item) const override;
    io::ReadError ReadBlock(io::CBlock& block, bool update) override;
    bool WriteBlock(io::CBlock& block) const override;

    // Geometry. The setters change keys (see LCLayer). They do nothing on a via layer.
    const Value& GetThickness() const { return UsesAlternateGeometry() ? mAltThickness : mThickness; }
    const Value& GetLowerElevation() const { return UsesAlternateGeometry() ? mAltLowerElevation : mLowerElevation; }
    double GetUpperElevation() const { return GetLowerElevation().GetValue() + GetThickness().GetValue(); }
    const Value& GetStoredThickness() const { return mThickness; }
    const Value& GetStoredLowerElevation() const { return mLowerElevation; }
    double GetStoredUpperElevation() const { return mLowerElevation.GetValue() + mThickness.GetValue(); }
    Value GetUpperElevationValue() const;  // the stored elevation; an expression stays an expression
    void SetThickness(const Value& thickness);
    void SetLowerElevation(const Value& elevation);
    void ShiftLowerElevation(double dx);  // leaves an expression as it is
    bool HasPlainGeometry() const { return mThickness.IsPlainNumber() && mLowerElevation.IsPlainNumber(); }
    bool UsesAlternateGeometry() const;
    void UpdateAlternateGeometry(const LCCollection& collection);  // computes the uniform pair from the stored one

    // The next layer above or below whose type is in the set, or null.
    LCSLayer* NextInStackOrder(LayerTypeSet types) const;      // above
    LCSLayer* PreviousInStackOrder(LayerTypeSet types) const;  // below

    // Via layers
    bool IsViaLayer() const { return mIsViaLayer; }
    const AString& GetViaLayerRefName(bool upper) const { return upper ? mViaLayerUpperRef : mViaLayerLowerRef; }
    void SetViaLayerRefName(const AString& name, bool upper);  // does nothing on other layers
    bool CanReferenceLayer(const LCLayer* layer) const;        // it must be a signal layer, but no plane or via layer
    bool SetViaLayerRefFrom(const LCLayer* layer, bool upper);
    // Fits a via layer between its reference layers, which it looks up in the given collection or else in its own. It
    // exchanges the references if the upper one is below the lower one. Returns false and changes nothing when a
    // reference layer is missing or the two overlap. Returns true for a layer that is no via layer. This changes keys,
    // so call it on a layer outside its container.
    bool CheckViaLayerReferences(const LCCollection* collection = nullptr);
    std::vector<int> GetReferencingViaLayerIds() const;  // the via layers that refer to this layer

    // Materials are names. One that begins with "+" or "$" refers to a text among the design variables: "+mats[1]" to
    // an element of the variable "mats", and "$mats[1]" to one of the variable "$mats". Call the two getters while a
    // `VariableNameSpace` with the variable exists: without one they assert, and return the name itself.
    AString GetResolvedMaterial() const;
    AString GetResolvedFillMaterial() const;
    bool HasUnresolvedParameters() const;  // whether ResolveParameters would change something
    // Compares materials, flags, roughness of top and bottom, etching and via references.
    bool IsStackupDataEqual(const LCSLayer& other) const;

    // Returns the settings of a solver, which the layer owns. Returns null for an unknown solver, and without `create`
    // also when the layer has no settings for that solver yet.
    LCSolverProp* GetSolverProp(const AString& solver, bool create) {
        return create ? mSolverProps.FindOrMake(solver) : mSolverProps.Find(solver);
    }
    void SetSolverPropFromText(const AString& solver, const AString& text) { mSolverProps.SetFromText(solver, text); }
    void CopySolverProps(const LCSolverProps& props) { mSolverProps = props; }
    void DeleteSolverProps() { mSolverProps = {}; }

    // Solver settings count only while mUseSolverProps is set. Otherwise the getters return false.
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

    // Adds this layer to a laminate that is made from an overlapping stack, layer by layer from the bottom up. Returns
    // false when the layer does not fit. That is so when it starts below the bottom of the laminate's top layer, or
    // when it overlaps that layer and both are metal or both are dielectrics.
    bool AppendToLaminate(LaminateBuildContext& context) const;

    AString mMaterial;
    AString mFillMaterial;   // fills the space around the metal
    bool mNegative = false;  // drawn negative: there is metal everywhere but where the layer has shapes
    bool mIgnore = false;
    bool mUseEtch = false;
    Value mEtch;
    bool mUseRoughness = false;
    std::array<RoughnessModel, 3> mRoughness;  // indexed by RoughnessSide
    bool mUseSolverProps = false;
    LCSolverProps mSolverProps;
    bool mIsTSV = false;  // a via layer through silicon

private:
    void SetDefaults();
    // Calls the function for each Value that the collection listens to: thickness, elevation, roughness and oxides.
    template <class Layer, class Function>
    static void ForEachValue(Layer& layer, Function function);
    // Makes the collection hear of changed variables. Call it after adding Values or changing via references. A Value
    // that is only assigned to keeps its owner.
    void AttachValues();

    // These read and write, in both block forms, what only stackup layers have. With `inherit` the bottom and the
    // side walls take from the top the roughness data that they lack.
    using RoughnessLengths = std::array<std::optional<Value>, 3>;  // by side; empty if not stored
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

// The text that a material name stands for. This is the name itself when it is no reference or cannot be resolved.
AString ResolveTextArrayReference(const AString& text);
const Value& GetDefaultStackupLayerThickness(layer::LayerType type);  // 1.6 mm for a dielectric, else 0
