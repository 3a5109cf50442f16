#pragma once

#include "Dravel/Model.h"
#include "Dravel/SolderBallProperty.h"
#include "tovkern/Fwd.h"

// In this header, DoDataExchange always returns kReadOk: an item that is missing or bad keeps its value. The owner that
// SetOwner sets is told when a quantity changes. It isn't deleted here, and may be null.

// The die of an integrated circuit. Type and orientation are the host's codes.
struct DieProperty {
    static constexpr int k_FlipChip = 1;  // the type of die that stands on solder balls

    int m_DieType = 0;
    int m_DieOrientation = 0;
    Value m_DieHeight;
    int m_LayerId = tovkern::kNoLayer;

    bool operator==(const DieProperty& other) const;  // quantities may differ by rounding
    void SetOwner(IReceiver* owner);
    io::ReadError DoDataExchange(io::CBlock& func, bool read);

    static void Fields(auto& f) {
        f(L"dt", &DieProperty::m_DieType);
        f(L"do", &DieProperty::m_DieOrientation);
        f(L"dh", &DieProperty::m_DieHeight);
        f(L"lid", &DieProperty::m_LayerId);
    }
};

// The plane to which the ports of a component refer.
struct PortProperty {
    Value m_ReferenceHeight;
    bool m_ReferenceSizeAuto = true;
    Value m_ReferenceSizeX, m_ReferenceSizeY;

    bool operator==(const PortProperty& other) const;  // quantities may differ by rounding
    void SetOwner(IReceiver* owner);
    io::ReadError DoDataExchange(io::CBlock& func, bool read);

    static void Fields(auto& f) {
        f(L"rh", &PortProperty::m_ReferenceHeight);
        f(L"rsa", &PortProperty::m_ReferenceSizeAuto);
        f(L"rsx", &PortProperty::m_ReferenceSizeX);
        f(L"rsy", &PortProperty::m_ReferenceSizeY);
    }
};

namespace tov {

enum ComponentPropType : int { k_NoComponentProp = -1, k_RLCComponentProp, k_ICComponentProp, k_IOComponentProp };

class RLCComponentProp;
class ICComponentProp;
class IOComponentProp;

// How one placed component behaves and how it is mounted. A copy has a model of its own and no owner. It refers to the
// same layer, but its `m_LayerId` is 0 until the copy is read or written.
class ComponentProp {
public:
    virtual ~ComponentProp() = default;
    ComponentProp& operator=(const ComponentProp&) = delete;

    // Each of these returns this property as the kind in its name, or null if the property is of another kind.
    virtual const RLCComponentProp* AsRLCComponentProp() const { return nullptr; }
    virtual RLCComponentProp* AsRLCComponentProp() { return nullptr; }
    virtual const ICComponentProp* AsICComponentProp() const { return nullptr; }
    virtual ICComponentProp* AsICComponentProp() { return nullptr; }
    virtual const IOComponentProp* AsIOComponentProp() const { return nullptr; }
    virtual IOComponentProp* AsIOComponentProp() { return nullptr; }

    virtual std::unique_ptr<ComponentProp> Clone() const = 0;
    virtual void SetOwner(IReceiver* owner);
    virtual bool IsEqual(const ComponentProp& other) const;  // ignores `m_LayerId`

    // The layer is stored by its id. Reading leaves the id in `m_LayerId`; the caller then looks up the layer.
    virtual io::ReadError DoDataExchange(io::CBlock& func, bool read);

    virtual bool GetEnabled() const { return m_Enabled; }
    virtual bool SetEnabled(bool enabled);                     // always returns true
    virtual int GetType() const { return k_NoComponentProp; }  // ComponentPropType

    bool m_Enabled = true;
    Value m_Pmo;
    const LCLayer* m_Layer = nullptr;  // owned by the host
    std::unique_ptr<Model> m_Model;    // never null; at first a pin-pair RLC model without pairs
    int m_LayerId = 0;

protected:
    ComponentProp();
    ComponentProp(const ComponentProp& other);
};

// A passive part. Only this kind compares the models of two components, and only this kind passes its owner on to its
// model.
class RLCComponentProp final : public ComponentProp {
public:
    const RLCComponentProp* AsRLCComponentProp() const override { return this; }
    RLCComponentProp* AsRLCComponentProp() override { return this; }
    std::unique_ptr<ComponentProp> Clone() const override { return std::make_unique<RLCComponentProp>(*this); }
    void SetOwner(IReceiver* owner) override;
    bool IsEqual(const ComponentProp& other) const override;
    int GetType() const override { return k_RLCComponentProp; }
};

// An integrated circuit. Reading replaces each of its three records as a whole, if that record is stored.
class ICComponentProp final : public ComponentProp {
public:
    const ICComponentProp* AsICComponentProp() const override { return this; }
    ICComponentProp* AsICComponentProp() override { return this; }
    std::unique_ptr<ComponentProp> Clone() const override { return std::make_unique<ICComponentProp>(*this); }
    void SetOwner(IReceiver* owner) override;
    bool IsEqual(const ComponentProp& other) const override;
    io::ReadError DoDataExchange(io::CBlock& func, bool read) override;
    int GetType() const override { return k_ICComponentProp; }

    DieProperty m_DieProperty;
    SolderBallProperty m_SolderBallProperty;
    PortProperty m_PortProperty;

    static void Fields(auto& f) {
        f(L"DieProp", &ICComponentProp::m_DieProperty);
        f(L"SolderBallProp", &ICComponentProp::m_SolderBallProperty);
        f(L"PortProp", &ICComponentProp::m_PortProperty);
    }
};

// A connector or the like. It has all that an integrated circuit has, except a die.
class IOComponentProp final : public ComponentProp {
public:
    const IOComponentProp* AsIOComponentProp() const override { return this; }
    IOComponentProp* AsIOComponentProp() override { return this; }
    std::unique_ptr<ComponentProp> Clone() const override { return std::make_unique<IOComponentProp>(*this); }
    void SetOwner(IReceiver* owner) override;
    bool IsEqual(const ComponentProp& other) const override;
    io::ReadError DoDataExchange(io::CBlock& func, bool read) override;
    int GetType() const override { return k_IOComponentProp; }

    SolderBallProperty m_SolderBallProperty;
    PortProperty m_PortProperty;

    static void Fields(auto& f) {
        f(L"SolderBallProp", &IOComponentProp::m_SolderBallProperty);
        f(L"PortProp", &IOComponentProp::m_PortProperty);
    }
};

std::unique_ptr<ComponentProp> CreateComponentProp_F(int type);  // null for k_NoComponentProp and unknown types

// The stored type, which may be unknown. Older blocks don't store a type. It then follows from the records that they
// have.
int ReadComponentPropType_F(const io::CBlock& func);

// Reading replaces `property` by a new one of the stored type, or by null if that type is unknown. Returns
// kReadMissing when `property` is null, after reading or before writing.
io::ReadError ExchangeComponentProp(std::unique_ptr<ComponentProp>& property, io::CBlock& func, bool read);

}  // namespace tov
