#pragma once

#include "Dravel/Model.h"
#include "tovkern/Fwd.h"

namespace tov {

// What lies between two pins of a passive part.
struct RLC {
    Value m_R, m_L, m_C;
    bool m_REnabled = false, m_LEnabled = false, m_CEnabled = false;
    bool m_Parallel = true;  // else in series
    int m_LayerId = tovkern::kNoLayer;

    bool operator==(const RLC& other) const;  // compares quantities as they are stored

    static void Fields(auto& f) {
        f(L"r", &RLC::m_R);
        f(L"re", &RLC::m_REnabled);
        f(L"l", &RLC::m_L);
        f(L"le", &RLC::m_LEnabled);
        f(L"c", &RLC::m_C);
        f(L"ce", &RLC::m_CEnabled);
        f(L"p", &RLC::m_Parallel);
        f(L"lyr", &RLC::m_LayerId);
    }
};

// Two pin names in alphabetical order. Their case doesn't matter, but a key keeps the spelling with which it was added
// first.
using PinPair = std::pair<AString, AString>;
struct PinPairLess {
    bool operator()(const PinPair& a, const PinPair& b) const;
};
using PinPairRLCMap = std::map<PinPair, RLC, PinPairLess>;

// A passive part, as a resistance, inductance and capacitance for each pair of its pins. The two names of a pair may
// be given in either order.
class IPinPairRLCModelImpl {
public:
    virtual ~IPinPairRLCModelImpl() = default;
    virtual bool SetPinPairRLC(const AString& pin1, const AString& pin2, const RLC& rlc) = 0;  // always returns true
    // Returns false and leaves `rlc` as it is if there is no such pair.
    virtual bool GetPinPairRLC(const AString& pin1, const AString& pin2, RLC& rlc) const = 0;
    virtual PinPairRLCMap& GetPinPairRLCMap() = 0;  // records may be changed through it
    virtual const PinPairRLCMap& GetPinPairRLCMap() const = 0;
    virtual bool RemovePinPairRLC(const AString& pin1, const AString& pin2) = 0;  // false if there is no such pair
    virtual bool ClearPinPairRLCs() = 0;                                          // always returns true
};

class PinPairRLCModelImpl final : public IPinPairRLCModelImpl, public ModelImpl {
public:
    static constexpr ModelType k_Type = k_PinPairRLCModel;

    bool SetPinPairRLC(const AString& pin1, const AString& pin2, const RLC& rlc) override;
    bool GetPinPairRLC(const AString& pin1, const AString& pin2, RLC& rlc) const override;
    PinPairRLCMap& GetPinPairRLCMap() override { return m_PinPairRLCs; }
    const PinPairRLCMap& GetPinPairRLCMap() const override { return m_PinPairRLCs; }
    bool RemovePinPairRLC(const AString& pin1, const AString& pin2) override;
    bool ClearPinPairRLCs() override;
    bool IsEqual(const IPinPairRLCModelImpl* other) const;  // whether both have the same pairs and records

    bool IsEmpty() const override { return m_PinPairRLCs.empty(); }
    bool Write(io::CBlock& func) const override;
    bool Read(io::CBlock& func) override;
    bool IsEqual(const ModelImpl* other) const override;
    int GetType() const override { return k_Type; }
    const IPinPairRLCModelImpl* GetPinPairRLCModelImpl() const override { return this; }
    IPinPairRLCModelImpl* GetPinPairRLCModelImpl() override { return this; }
    void SetOwner(IReceiver* owner) override;

private:
    PinPairRLCMap m_PinPairRLCs;
};

// Passes the operations on to its implementation. If that is missing or of another kind, they return false or an empty
// map.
class RLCPinPairModel final : public ModelOfKind<RLCPinPairModel, PinPairRLCModelImpl> {
public:
    using ModelOfKind::ModelOfKind;

    bool SetPinPairRLC(const AString& pin1, const AString& pin2, const RLC& rlc);
    bool GetPinPairRLC(const AString& pin1, const AString& pin2, RLC& rlc) const;
    bool RemovePinPairRLC(const AString& pin1, const AString& pin2);
    bool ClearPinPairRLCs();
    PinPairRLCMap& GetPinPairRLCMap();
    const PinPairRLCMap& GetPinPairRLCMap() const;
};

}  // namespace tov
