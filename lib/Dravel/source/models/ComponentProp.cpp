/*
 * Keeps the properties of a component in one of three classes, for RLC, IC and IO. The base class
 * handles the enabled state, the layer, m_Pmo and the model, and the derived classes call it
 * before they treat their own data, for owners, comparison and exchange alike. On reading, the
 * type has to be known before the first field is exchanged, so ExchangeComponentProp first
 * determines it from the block, then creates the object and lets that object read itself.
 */
#include "Dravel/ComponentProp.h"

#include "../SameAmounts.h"
#include "Dravel/RLCPinPairModel.h"
#include "LayerCollection/LCLayer.h"

// Errors of single fields end in `ignored`, so the result is kReadOk even if a field couldn't be
// read.
static io::ReadError ExchangeItems_F(auto& record, io::CBlock& func, bool read) {
    io::CReadError ignored;
    ExchangeFields(record, func, read, ignored);
    return io::kReadOk;
}

bool DieProperty::operator==(const DieProperty& other) const { return HasSameAmounts_F(*this, other); }
void DieProperty::SetOwner(IReceiver* owner) { SetOwnerOfFields(*this, owner); }
io::ReadError DieProperty::DoDataExchange(io::CBlock& func, bool read) { return ExchangeItems_F(*this, func, read); }

bool PortProperty::operator==(const PortProperty& other) const { return HasSameAmounts_F(*this, other); }
void PortProperty::SetOwner(IReceiver* owner) { SetOwnerOfFields(*this, owner); }
io::ReadError PortProperty::DoDataExchange(io::CBlock& func, bool read) { return ExchangeItems_F(*this, func, read); }

namespace tov {

static constexpr const wchar_t* k_TypeKey = L"CompPropType";
static constexpr int k_NoLayerId = -1;

// Reads or writes each record of the property as a function block of its own. Reading starts from the record's
// defaults.
template <class Property>
static io::ReadError ExchangeRecords_F(Property& property, io::CBlock& func, bool read) {
    auto exchange = [&]<class Record>(const wchar_t* key, Record Property::*member) {
        io::CBlock* stored = io::ExchangeFunc(func, read, key);
        // A record without a stored block keeps its present value; the reset to defaults below
        // applies just to records that were found.
        if (!stored) return;
        if (read) property.*member = Record();
        (property.*member).DoDataExchange(*stored, read);
    };
    Property::Fields(exchange);
    return io::kReadOk;
}

// Copying and the RLC class dereference m_Model without a check, so it has to exist from the
// start.
ComponentProp::ComponentProp() : m_Model(std::make_unique<RLCPinPairModel>()) {}

ComponentProp::ComponentProp(const ComponentProp& other)
    : m_Enabled(other.m_Enabled), m_Pmo(other.m_Pmo), m_Layer(other.m_Layer), m_Model(other.m_Model->Clone()) {}

// The model isn't reached from here; RLCComponentProp passes the owner on to it. m_Pmo also serves
// as the place from which DoDataExchange gets the owner back.
void ComponentProp::SetOwner(IReceiver* owner) { m_Pmo.SetOwner(owner); }

// Leaves out the model, which RLCComponentProp compares itself.
bool ComponentProp::IsEqual(const ComponentProp& other) const {
    return m_Enabled == other.m_Enabled && m_Layer == other.m_Layer && m_Pmo == other.m_Pmo;
}

io::ReadError ComponentProp::DoDataExchange(io::CBlock& func, bool read) {
    io::DoDataExchange(func, read, L"CompPropEnabled", m_Enabled);
    // Refreshed before the exchange, so that writing stores the ID of the current layer, or -1
    // without a layer. Reading changes m_LayerId but not m_Layer.
    m_LayerId = m_Layer ? m_Layer->GetId() : k_NoLayerId;
    io::DoDataExchange(func, read, L"Pid", m_LayerId);
    io::DoDataExchange(func, read, L"Pmo", m_Pmo);
    // Not read back here: ReadComponentPropType_F has to look at it before the object exists.
    if (!read) func.Add(k_TypeKey, GetType());
    ExchangeModel(m_Model, func, read);
    if (IReceiver* owner = m_Pmo.GetOwner(); read && owner) SetOwner(owner);  // the model is new
    return io::kReadOk;
}

bool ComponentProp::SetEnabled(bool enabled) {
    m_Enabled = enabled;
    return true;
}

void RLCComponentProp::SetOwner(IReceiver* owner) {
    ComponentProp::SetOwner(owner);
    if (ModelImpl* model = m_Model->GetImpl()) model->SetOwner(owner);
}

bool RLCComponentProp::IsEqual(const ComponentProp& other) const {
    if (!ComponentProp::IsEqual(other) || !other.AsRLCComponentProp()) return false;
    const ModelImpl *mine = m_Model->GetImpl(), *theirs = other.m_Model->GetImpl();
    // The first test covers two models without data. If just this one has none, `theirs` is
    // compared with null, which ModelImpl::IsEqual answers with false.
    return mine == theirs || (theirs && theirs->IsEqual(mine));
}

void ICComponentProp::SetOwner(IReceiver* owner) {
    ComponentProp::SetOwner(owner);
    SetOwnerOfFields(*this, owner);
}

bool ICComponentProp::IsEqual(const ComponentProp& other) const {
    const ICComponentProp* same = other.AsICComponentProp();
    // `same` is null for a property of another class, and testing it first keeps the dereference
    // at the end from being reached.
    return same && ComponentProp::IsEqual(other) && HasSameFields(*this, *same);
}

io::ReadError ICComponentProp::DoDataExchange(io::CBlock& func, bool read) {
    ComponentProp::DoDataExchange(func, read);
    return ExchangeRecords_F(*this, func, read);
}

void IOComponentProp::SetOwner(IReceiver* owner) {
    ComponentProp::SetOwner(owner);
    SetOwnerOfFields(*this, owner);
}

bool IOComponentProp::IsEqual(const ComponentProp& other) const {
    const IOComponentProp* same = other.AsIOComponentProp();
    return same && ComponentProp::IsEqual(other) && HasSameFields(*this, *same);
}

io::ReadError IOComponentProp::DoDataExchange(io::CBlock& func, bool read) {
    ComponentProp::DoDataExchange(func, read);
    return ExchangeRecords_F(*this, func, read);
}

std::unique_ptr<ComponentProp> CreateComponentProp_F(int type) {
    switch (type) {
        case k_RLCComponentProp: return std::make_unique<RLCComponentProp>();
        case k_ICComponentProp: return std::make_unique<ICComponentProp>();
        case k_IOComponentProp: return std::make_unique<IOComponentProp>();
        // ExchangeComponentProp reports the null as kReadMissing.
        default: return nullptr;
    }
}

int ReadComponentPropType_F(const io::CBlock& func) {
    int type = k_NoComponentProp;
    if (io::QueryNamedValue_G(func, k_TypeKey, type) == io::kReadOk) return type;
    // Without a stored type, the record blocks tell the class. The order matters: a block with
    // both DieProp and PortProp counts as an IC, and one with none of the three records as RLC.
    if (func.FindFunc(L"DieProp")) return k_ICComponentProp;
    return func.FindFunc(L"SolderBallProp") || func.FindFunc(L"PortProp") ? k_IOComponentProp : k_RLCComponentProp;
}

io::ReadError ExchangeComponentProp(std::unique_ptr<ComponentProp>& property, io::CBlock& func, bool read) {
    // The previous object is destroyed before anything is read, even if the stored type turns out
    // to be unknown, so pointers to it must not be kept across a read.
    if (read) property = CreateComponentProp_F(ReadComponentPropType_F(func));
    return property ? property->DoDataExchange(func, read) : io::kReadMissing;
}

}  // namespace tov
