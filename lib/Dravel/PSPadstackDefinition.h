#pragma once

#include <set>

#include "Dravel/PSGeom.h"
#include "Dravel/PadstackTypes.h"
#include "plinth/Exchange.h"

// What a via or pin is made of. On each layer it has a regular pad, an anti-pad (the clearance in planes) and a thermal
// pad. A plated hole goes through the layers, and there may be a solder ball. FORMAT.md describes how it is stored.
//
// Its quantities may depend on variables. When one of these variables changes, the definition tells its owner.
class PSPadstackDefinition : public io::CStreamio_block_object, public IReceiver {
public:
    // The padstack on one layer. A layer is found by its name, whose case doesn't matter, or by its id.
    class CLayerGeom : public io::CStreamio_block_object {
    public:
        AString GetItemName() const override { return L"lgm"; }
        io::ReadError DoDataExchange(io::CBlock& block, bool read) override;
        void SetOwner(IReceiver* owner);

        bool HasPads() const { return mPad.HasAShape() || mAntiPad.HasAShape() || mThermalPad.HasAShape(); }
        bool IsParameterized() const;
        void MirrorAboutY();        // shapes, connection point and direction
        void Scale(double factor);  // only the shapes

        AString mName;
        int mId = -1;
        PSGeom mPad, mAntiPad, mThermalPad;
        Value mConnectionX, mConnectionY;           // where traces end
        int mConnectionDirection = k_NoConnection;  // ConnectionDirection

        static void Fields(auto& f) {
            f(L"lay", &CLayerGeom::mName);
            f(L"id", &CLayerGeom::mId);
            f(L"pad", &CLayerGeom::mPad);
            f(L"ant", &CLayerGeom::mAntiPad);
            f(L"thm", &CLayerGeom::mThermalPad);
            f(L"X", &CLayerGeom::mConnectionX);
            f(L"Y", &CLayerGeom::mConnectionY);
            f(L"dir", &CLayerGeom::mConnectionDirection, {.names = k_ConnectionDirectionKeywords});
        }
    };

    explicit PSPadstackDefinition(AString name = {}, AString library = {});
    PSPadstackDefinition(const PSPadstackDefinition& other);             // the copy has no owner
    PSPadstackDefinition& operator=(const PSPadstackDefinition& other);  // keeps its own owner

    void SetOwner(IReceiver* owner);  // not owned; may be null
    void ReceiveMsg(const Msg& msg) override;

    AString GetItemName() const override { return L"psd"; }
    // An item that is missing keeps its value. Returns the last result that wasn't kReadOk.
    io::ReadError DoDataExchange(io::CBlock& block, bool read) override;

    const AString& GetName() const { return mName; }
    void SetName(const AString& name) { mName = name; }
    const AString& GetLibrary() const { return mLibrary; }
    void SetLibrary(const AString& library) { mLibrary = library; }
    const AString& GetMaterial() const { return mMaterial; }
    void SetMaterial(const AString& material) { mMaterial = material; }
    const Value& GetPlating() const { return mPlating; }  // percent
    void SetPlating(const Value& plating) { mPlating = plating; }

    // Finding layers. When several layers share a name or an id, the first is found. FindLayer finds no layer by an
    // empty name.

    using LayerPosition = std::vector<CLayerGeom>::const_iterator;        // the end stands for a missing layer
    const std::vector<CLayerGeom>& GetLayers() const { return mLayers; }  // from the top down
    LayerPosition FindLayer(const AString& name) const;
    LayerPosition FindLayer(int id) const;
    // Finds a layer for each name. If both names are the same, these are two different layers.
    void FindLayers(const AString& a, const AString& b, LayerPosition& first, LayerPosition& second) const;
    int GetLayerId(const AString& name) const;  // or -1
    AString GetLayerName(int id) const;         // or an empty one
    bool HasLayerId(int id) const { return FindLayer(id) != mLayers.end(); }

    // These fill the list anew. The `Pad` ones list only layers that have a pad of any kind.
    void GetLayerIds(std::vector<int>& ids) const;
    void GetLayerNames(std::vector<AString>& names) const;
    void GetPadLayerIds(std::vector<int>& ids) const;
    void GetPadLayerNames(std::vector<AString>& names) const;
    bool LayerHasPads(int id) const;
    bool HasPads() const;

    // Shapes and connection points. The kind is a PadKind other than k_HolePad. A missing layer has no shapes. Setting
    // something by name adds a missing layer at the bottom. Setting it by id reports the missing layer and returns
    // false.

    const PSGeom& GetLayerGeom(LayerPosition layer, int kind) const;
    const PSGeom& GetLayerGeom(const AString& layer, int kind) const { return GetLayerGeom(FindLayer(layer), kind); }
    const PSGeom& GetLayerGeom(int id, int kind) const { return GetLayerGeom(FindLayer(id), kind); }
    bool SetLayerGeom(const AString& layer, int kind, PSGeom shape);
    bool SetLayerGeom(int id, int kind, const PSGeom& shape);
    bool GetConnectionPoint(const AString& layer, Value& x, Value& y, int& direction) const;
    bool GetConnectionPoint(int id, Value& x, Value& y, int& direction) const;
    bool SetConnectionPoint(const AString& layer, Value x, Value y, int direction);
    bool SetConnectionPoint(int id, const Value& x, const Value& y, int direction);

    // Editing the list. Nothing changes, and it is reported, when a name is empty, when no layer has it, or when a new
    // layer's name is taken.

    // Adds the layer above the one named `before`, or at the bottom if there is none. It gets a new id.
    bool AddLayer(const AString& name, const AString& before = {});
    // Adds the layer at the bottom. A layer that had this id gets a new one.
    bool AddLayer(const AString& name, int id);
    bool RemoveLayer(const AString& name);
    void RenameLayer(const AString& name, const AString& newName);
    void ClearLayers() { mLayers.clear(); }
    // These two return false for a missing layer, and don't report it.
    bool MoveLayer(const AString& name, const AString& target);      // to the index that the target has now
    bool CopyLayerGeometry(const AString& from, const AString& to);  // all but name and id

    // The hole

    const PSGeom& GetHoleGeom() const { return mHole; }
    bool SetHoleGeom(const PSGeom& hole);                 // always true
    void SetHoleRange(int range) { mHoleRange = range; }  // HoleRange
    bool GetHoleRange(int& range) const;                  // without a hole: false, `range` unchanged
    bool IsSameHoleRange(const PSPadstackDefinition& other) const;
    // Whether the layer is within the hole's range. A range that depends on pads is reported when there are no pads.
    bool LayerHasHole(int id) const;
    // As LayerHasHole, but every layer of the padstack counts as within the range.
    bool HoleTouchesLayer(int id) const;

    // The whole padstack

    geom::Box GetBBox() const;  // holds hole, shapes, connection points and solder ball
    void MirrorAboutY();
    void Scale(double factor);  // the hole and the shapes, each about its own origin
    bool IsParameterized() const;
    bool HasLostOutlines() const;  // see PSGeom::HasLostOutline

    // Appends the padstack to `padstacks`, and its pads to `shapes`. `writtenShapes` holds the names of the pads that
    // are there already; these aren't written again. Always returns true.
    bool WriteScript(io::CBlock& shapes, io::CBlock& padstacks, std::set<AString>& writtenShapes) const;

    // The shape is a SolderBallShape, the placement a SolderBallPlacement, the size a diameter. The mid size is the
    // diameter of a spheroid at its middle.
    bool HasSolderBall() const { return IsSolderBall(mSolderBallShape); }
    int GetSolderBallShape() const { return mSolderBallShape; }
    void SetSolderBallShape(int shape) { mSolderBallShape = shape; }
    int GetSolderBallPlacement() const { return mSolderBallPlacement; }
    void SetSolderBallPlacement(int placement) { mSolderBallPlacement = placement; }
    const Value& GetSolderBallSize() const { return mSolderBallSize; }
    void SetSolderBallSize(const Value& size) { mSolderBallSize = size; }
    const Value& GetSolderBallMidSize() const { return mSolderBallMidSize; }
    void SetSolderBallMidSize(const Value& size) { mSolderBallMidSize = size; }
    const AString& GetSolderBallMaterial() const { return mSolderBallMaterial; }
    void SetSolderBallMaterial(const AString& material) { mSolderBallMaterial = material; }

    static void Fields(auto& f) {
        using S = PSPadstackDefinition;
        f(L"nam", &S::mName);
        f(L"lib", &S::mLibrary);
        f(L"mat", &S::mMaterial);
        f(L"plt", &S::mPlating);
        f(L"pds", &S::mLayers);
        f(L"hle", &S::mHole);
        f(L"hRg", &S::mHoleRange, {.names = k_HoleRangeKeywords});
        f(L"sbsh", &S::mSolderBallShape, {.names = k_SolderBallShapeKeywords});
        f(L"sbpl", &S::mSolderBallPlacement, {.names = k_SolderBallPlacementKeywords});
        f(L"sbr", &S::mSolderBallSize);
        f(L"sb2", &S::mSolderBallMidSize);
        f(L"sbn", &S::mSolderBallMaterial);
    }

private:
    // Returns null, and reports it, when the position is the end of the list.
    CLayerGeom* GetLayerToChange(LayerPosition layer);
    LayerPosition FindOrAddLayer(const AString& name);
    bool SetLayerGeom(LayerPosition layer, int kind, const PSGeom& shape);
    bool GetConnectionPoint(LayerPosition layer, Value& x, Value& y, int& direction) const;
    bool SetConnectionPoint(LayerPosition layer, const Value& x, const Value& y, int direction);
    bool MayAddLayer(const AString& name) const;
    void InsertLayer(LayerPosition before, const AString& name, int id);
    int TakeLayerId();

    AString mName, mLibrary, mMaterial;
    IReceiver* mOwner = nullptr;
    Value mPlating{100.0, Units::kNone};
    std::vector<CLayerGeom> mLayers;
    int mLargestLayerId = 0;  // new layers get higher ids
    PSGeom mHole;
    int mHoleRange = k_HoleFromFirstToLastPad;
    int mSolderBallShape = k_NoSolderBall;
    int mSolderBallPlacement = k_SolderBallAbove;
    Value mSolderBallSize{Units::kDefaultLength}, mSolderBallMidSize{Units::kDefaultLength};
    AString mSolderBallMaterial;
};
