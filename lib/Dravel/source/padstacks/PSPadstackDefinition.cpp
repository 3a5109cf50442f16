#include "Dravel/PSPadstackDefinition.h"

#include "plinth/Fields.h"

static constexpr AssertSource Assert{"lib/Dravel/source/PSPadstackDefinition"};

static int GetMirroredDirection_F(int direction) {
    constexpr int k_Directions = 8, k_HalfTurn = k_Directions / 2;
    Assert(direction != k_UnknownConnection, "!\"CLayerGeom::MirrorAboutY - no connection pt direction\"");
    if (direction < k_ConnectionAt0 || direction >= k_ConnectionAt0 + k_Directions) return direction;
    return k_ConnectionAt0 + (k_Directions + k_HalfTurn - (direction - k_ConnectionAt0)) % k_Directions;
}

static void Scale_F(PSGeom& shape, double factor) {
    const PSGeom scaled = shape.GetScaled(factor);
    shape = scaled;  // a copy keeps the owners of the sizes, a move wouldn't
}

io::ReadError PSPadstackDefinition::CLayerGeom::DoDataExchange(io::CBlock& block, bool read) {
    m_ReadError = {};
    ExchangeFields(*this, block, read, m_ReadError);
    return m_ReadError;
}

void PSPadstackDefinition::CLayerGeom::SetOwner(IReceiver* owner) { SetOwnerOfFields(*this, owner); }

bool PSPadstackDefinition::CLayerGeom::IsParameterized() const { return HasExpressions(*this); }

void PSPadstackDefinition::CLayerGeom::MirrorAboutY() {
    for (PSGeom* shape : {&mPad, &mAntiPad, &mThermalPad}) shape->MirrorAboutY();
    mConnectionX = 0 - mConnectionX.GetValue();  // never -0
    mConnectionDirection = GetMirroredDirection_F(mConnectionDirection);
}

void PSPadstackDefinition::CLayerGeom::Scale(double factor) {
    for (PSGeom* shape : {&mPad, &mAntiPad, &mThermalPad}) Scale_F(*shape, factor);
}

PSPadstackDefinition::PSPadstackDefinition(AString name, AString library)
    : mName(std::move(name)), mLibrary(std::move(library)) {
    SetOwner(nullptr);
}

PSPadstackDefinition::PSPadstackDefinition(const PSPadstackDefinition& other) : PSPadstackDefinition() {
    *this = other;
}

PSPadstackDefinition& PSPadstackDefinition::operator=(const PSPadstackDefinition& other) {
    auto copy = [&](const wchar_t*, auto member, const FieldOptions& = {}) { this->*member = other.*member; };
    Fields(copy);
    m_ReadError = other.m_ReadError;
    mLargestLayerId = other.mLargestLayerId;
    SetOwner(mOwner);
    return *this;
}

void PSPadstackDefinition::SetOwner(IReceiver* owner) {
    mOwner = owner;
    SetOwnerOfFields(*this, this);
}

void PSPadstackDefinition::ReceiveMsg(const Msg& msg) {
    if (mOwner) mOwner->ReceiveMsg(msg);
}

bool PSPadstackDefinition::SetHoleGeom(const PSGeom& hole) {
    mHole = hole;
    mHole.SetOwner(this);
    return true;
}

io::ReadError PSPadstackDefinition::DoDataExchange(io::CBlock& block, bool read) {
    m_ReadError = {};
    ExchangeFields(*this, block, read, m_ReadError);
    if (read) {
        mLargestLayerId = 0;
        for (const CLayerGeom& layer : mLayers) mLargestLayerId = std::max(mLargestLayerId, layer.mId);
        SetOwner(mOwner);
    }
    return m_ReadError;
}

geom::Box PSPadstackDefinition::GetBBox() const {
    geom::Box box = mHole.GetBBox();
    for (const CLayerGeom& layer : mLayers) {
        box |= layer.mPad.GetBBox() | layer.mAntiPad.GetBBox() | layer.mThermalPad.GetBBox();
        box |= geom::Point(layer.mConnectionX.GetValue(), layer.mConnectionY.GetValue());
    }
    if (HasSolderBall()) {
        double diameter = mSolderBallSize.GetValue();
        if (mSolderBallShape == k_SpheroidSolderBall) diameter = std::max(diameter, mSolderBallMidSize.GetValue());
        box |= geom::Box(geom::Point(), diameter);
    }
    return box;
}

void PSPadstackDefinition::MirrorAboutY() {
    mHole.MirrorAboutY();
    for (CLayerGeom& layer : mLayers) layer.MirrorAboutY();
}

void PSPadstackDefinition::Scale(double factor) {
    Scale_F(mHole, factor);
    for (CLayerGeom& layer : mLayers) layer.Scale(factor);
}

bool PSPadstackDefinition::IsParameterized() const { return HasExpressions(*this); }

bool PSPadstackDefinition::HasLostOutlines() const {
    return mHole.HasLostOutline() || std::ranges::any_of(mLayers, [](const CLayerGeom& layer) {
               return layer.mPad.HasLostOutline() || layer.mAntiPad.HasLostOutline() ||
                      layer.mThermalPad.HasLostOutline();
           });
}
