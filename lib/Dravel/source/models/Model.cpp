/*
 * Holds what models of all kinds have in common: creating, copying, writing and reading them by a
 * type number. A Model is a handle that owns a ModelImpl with the data, and the table k_Kinds ties
 * both classes to their type. Reading goes from ExchangeModel through the stored type to a new
 * handle, whose ModelImpl then reads the block.
 */
#include "Dravel/Model.h"

#include "Dravel/LibraryModel.h"
#include "Dravel/NetlistModel.h"
#include "Dravel/RLCPinPairModel.h"
#include "Dravel/SPICEModel.h"
#include "Dravel/SParameterModel.h"
#include "plinth/Exchange.h"
#include "plinth/Report.h"

namespace tov {
namespace {

constexpr AssertSource Assert{"lib/Dravel/source/Model"};
constexpr const wchar_t* k_TypeKey = L"RLCModelType";
constexpr const wchar_t* k_NetRefKey = L"NetRef";
constexpr const wchar_t* k_ModelKey = L"PinPairRLC";  // the key of models of all kinds

struct Kind {
    int type;
    std::unique_ptr<Model> (*create)();
    std::unique_ptr<ModelImpl> (*copy)(const ModelImpl&);
};

template <class Handle, class Impl>
constexpr Kind k_Kind{Impl::k_Type, []() -> std::unique_ptr<Model> { return std::make_unique<Handle>(); },
                      [](const ModelImpl& source) -> std::unique_ptr<ModelImpl> {
                          // The cast is valid only if `source` really is an Impl; CloneModelImpl_F
                          // compares the types before it calls this.
                          return std::make_unique<Impl>(static_cast<const Impl&>(source));
                      }};

// A kind missing here can be neither created nor copied, and its stored models are read as pin
// pair models.
constexpr Kind k_Kinds[] = {k_Kind<RLCPinPairModel, PinPairRLCModelImpl>, k_Kind<SParameterModel, SParameterModelImpl>,
                            k_Kind<NetlistModel, NetlistModelImpl>, k_Kind<LibraryModel, LibraryModelImpl>,
                            k_Kind<SPICEModel, SPICEModelImpl>};

const Kind* FindKind_F(int type) {
    for (const Kind& kind : k_Kinds)
        if (kind.type == type) return &kind;
    return nullptr;
}

}  // namespace

bool ModelImpl::Write(io::CBlock& func) const {
    if (!m_NetRef.empty()) func.Add(k_NetRefKey, m_NetRef);
    return true;
}

bool ModelImpl::Read(io::CBlock& func) {
    // An empty reference isn't written, so a missing key has to read as empty and not as the old
    // value.
    m_NetRef = {};
    io::QueryNamedValue_G(func, k_NetRefKey, m_NetRef);
    return true;
}

bool ModelImpl::IsEqual(const ModelImpl* other) const {
    return other && m_NetRef == other->m_NetRef && GetType() == other->GetType();
}

std::unique_ptr<ModelImpl> CloneModelImpl_F(const ModelImpl* source, int type) {
    const Kind* kind = FindKind_F(type);
    return kind && source && source->GetType() == type ? kind->copy(*source) : nullptr;
}

Model& Model::operator=(const Model& other) {
    // The handle keeps its own type: assigning a model of another kind leaves it without data. The
    // copy is complete before the old data goes, so self-assignment works.
    m_Impl = CloneModelImpl_F(other.GetImpl(), GetType());
    return *this;
}

bool Model::Write(io::CBlock& func) const {
    func.Add(k_TypeKey, GetType());
    return !m_Impl || m_Impl->Write(func);
}

bool Model::ReadModel(io::CBlock& func) {
    std::unique_ptr<Model> readModel;
    const bool isRead = CreateAndReadModel_F(readModel, func);
    if (!Assert(readModel != nullptr, "readModel.get() != nullptr && \"Unidentified model type.\"", 151)) return false;
    m_Impl = std::move(readModel->m_Impl);
    return isRead;
}

std::unique_ptr<Model> CreateModel_F(int type) {
    const Kind* kind = FindKind_F(type);
    return kind ? kind->create() : nullptr;
}

int ReadModelType_F(const io::CBlock& func) {
    int type = k_PinPairRLCModel;
    io::QueryNamedValue_G(func, k_TypeKey, type);
    // CreateAndReadModel_F uses the created model without a null check, so unknown types must not
    // get through.
    return FindKind_F(type) ? type : k_PinPairRLCModel;
}

bool CreateAndReadModel_F(std::unique_ptr<Model>& model, io::CBlock& func) {
    model = CreateModel_F(ReadModelType_F(func));
    return model->GetImpl()->Read(func);
}

io::ReadError ExchangeModel(std::unique_ptr<Model>& model, io::CBlock& parent, bool read) {
    // Writing a null model must not create an empty block. On reading, a missing block leaves the
    // model as it was.
    io::CBlock* func = read || model ? io::ExchangeFunc(parent, read, k_ModelKey) : nullptr;
    if (!func) return io::kReadMissing;
    if (read)
        CreateAndReadModel_F(model, *func);
    else
        model->Write(*func);
    return io::kReadOk;
}

}  // namespace tov
