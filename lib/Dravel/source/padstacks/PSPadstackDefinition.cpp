#include "Dravel/PSPadstackDefinition.h"

#include "plinth/Fields.h"

io::ReadError PSPadstackDefinition::CLayerGeom::DoDataExchange(io::CBlock& block, bool read) {
    m_ReadError = {};
    ExchangeFields(*this, block, read, m_ReadError);
    return m_ReadError;
}

void PSPadstackDefinition::CLayerGeom::SetOwner(IReceiver* owner) { SetOwnerOfFields(*this, owner); }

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
