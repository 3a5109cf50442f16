#pragma once

#include "Dravel/PSGeom.h"
#include "Dravel/PadstackTypes.h"
#include "plinth/Exchange.h"

// What a via or pin is made of: on each layer a regular pad, an anti-pad (the clearance in planes) and a thermal pad,
// through the layers a hole with its plating, and perhaps a solder ball. FORMAT.md describes how it is stored.
//
// The definition hears when a variable changes on which one of its quantities depends, and tells its owner.
class PSPadstackDefinition : public io::CStreamio_block_object, public IReceiver {
public:
    // The padstack on one layer. Layers are known by name, in any case, and by an id.
    class CLayerGeom : public io::CStreamio_block_object {
    public:
        AString GetItemName() const override { return L"lgm"; }
        io::ReadError DoDataExchange(io::CBlock& block, bool read) override;
        void SetOwner(IReceiver* owner);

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
    PSPadstackDefinition(const PSPadstackDefinition& other);             // without owner
    PSPadstackDefinition& operator=(const PSPadstackDefinition& other);  // keeps this one's owner

    void SetOwner(IReceiver* owner);  // not owned; may be null
    void ReceiveMsg(const Msg& msg) override;

    AString GetItemName() const override { return L"psd"; }
    // Any item may be missing and then stays as it was. The result is the last that wasn't 0.
    io::ReadError DoDataExchange(io::CBlock& block, bool read) override;

    const AString& GetName() const { return mName; }
    void SetName(const AString& name) { mName = name; }
    const AString& GetLibrary() const { return mLibrary; }
    void SetLibrary(const AString& library) { mLibrary = library; }
    const AString& GetMaterial() const { return mMaterial; }
    void SetMaterial(const AString& material) { mMaterial = material; }
    const Value& GetPlating() const { return mPlating; }  // percent
    void SetPlating(const Value& plating) { mPlating = plating; }

    const std::vector<CLayerGeom>& GetLayers() const { return mLayers; }  // from the top down

    const PSGeom& GetHoleGeom() const { return mHole; }
    bool SetHoleGeom(const PSGeom& hole);                 // always true
    void SetHoleRange(int range) { mHoleRange = range; }  // HoleRange

    // The shape is a SolderBallShape, the placement a SolderBallPlacement, the size a diameter. The mid size is that of
    // the middle of a spheroid.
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
    AString mName, mLibrary, mMaterial;
    IReceiver* mOwner = nullptr;
    Value mPlating{100.0, Units::kNone};
    std::vector<CLayerGeom> mLayers;
    int mLargestLayerId = 0;  // new layers get higher ones
    PSGeom mHole;
    int mHoleRange = k_HoleFromFirstToLastPad;
    int mSolderBallShape = k_NoSolderBall;
    int mSolderBallPlacement = k_SolderBallAbove;
    Value mSolderBallSize{Units::kDefaultLength}, mSolderBallMidSize{Units::kDefaultLength};
    AString mSolderBallMaterial;
};
