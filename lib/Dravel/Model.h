#pragma once

#include <memory>

#include "LayerCollection/ProdPropOwner.h"

// The circuit model of a component says how it behaves electrically. A `Model` is a handle that owns one `ModelImpl`,
// which holds the data. There are five kinds, each in a header of its own; FORMAT.md describes how they are stored.
//
//     std::unique_ptr<tov::Model> model;
//     tov::CreateAndReadModel_F(model, func);
//     if (const tov::ISPICEModelImpl* spice = model->GetImpl()->GetSPICEModelImpl()) Open(spice->GetFilePath());
namespace tov {

enum ModelType : int {  // as stored
    k_NoModel = -1,     // the type of a handle without implementation
    k_PinPairRLCModel,
    k_SParameterModel,
    k_NetlistModel,
    k_LibraryModel,
    k_SPICEModel
};

class IPinPairRLCModelImpl;
class INetlistModelImpl;
class ISParameterModelImpl;
class ILibraryModelImpl;
class ISPICEModelImpl;

// What the kinds have in common. Only netlists store their product properties; the others keep them in memory.
class ModelImpl : public ProdPropOwner {
public:
    virtual ~ModelImpl() = default;

    virtual bool IsEmpty() const { return true; }                  // whether it describes nothing yet
    virtual const AString& GetNetRef() const { return m_NetRef; }  // the name of the reference net
    virtual void SetNetRef(const AString& name) { m_NetRef = name; }

    // These write and read the items that follow the type in the model's function block. They always return true.
    virtual bool Write(io::CBlock& func) const;
    virtual bool Read(io::CBlock& func);

    // Whether both models are of the same kind, have exactly the same reference net, and are equal by the rules of
    // their kind. False for null.
    virtual bool IsEqual(const ModelImpl* other) const;
    virtual int GetType() const = 0;  // ModelType

    // Each of these returns this model if it is of the kind in the function's name, and else null.
    virtual const IPinPairRLCModelImpl* GetPinPairRLCModelImpl() const { return nullptr; }
    virtual IPinPairRLCModelImpl* GetPinPairRLCModelImpl() { return nullptr; }
    virtual const INetlistModelImpl* GetNetlistModelImpl() const { return nullptr; }
    virtual INetlistModelImpl* GetNetlistModelImpl() { return nullptr; }
    virtual const ISParameterModelImpl* GetSParameterModelImpl() const { return nullptr; }
    virtual ISParameterModelImpl* GetSParameterModelImpl() { return nullptr; }
    virtual const ILibraryModelImpl* GetLibraryModelImpl() const { return nullptr; }
    virtual ILibraryModelImpl* GetLibraryModelImpl() { return nullptr; }
    virtual const ISPICEModelImpl* GetSPICEModelImpl() const { return nullptr; }
    virtual ISPICEModelImpl* GetSPICEModelImpl() { return nullptr; }

    // `owner` is told when one of the quantities changes that the model holds now. It isn't owned and may be null.
    virtual void SetOwner(IReceiver*) {}

protected:
    ModelImpl() = default;
    ModelImpl(const ModelImpl&) = default;
    ModelImpl& operator=(const ModelImpl&) = default;

private:
    AString m_NetRef;
};

// Returns a deep copy, or null if `source` is null or of another type.
std::unique_ptr<ModelImpl> CloneModelImpl_F(const ModelImpl* source, int type);

// Copies are deep. A handle never changes its kind by a copy: copying a model of another kind leaves it without
// implementation.
class Model {
public:
    Model(const Model& other, int type) : m_Impl(CloneModelImpl_F(other.GetImpl(), type)) {}
    Model(const Model& other) : Model(other, other.GetType()) {}
    Model& operator=(const Model& other);
    virtual ~Model() = default;
    virtual std::unique_ptr<Model> Clone() const = 0;

    const ModelImpl* GetImpl() const { return m_Impl.get(); }  // may be null
    ModelImpl* GetImpl() { return m_Impl.get(); }
    int GetType() const { return m_Impl ? m_Impl->GetType() : k_NoModel; }

    bool Write(io::CBlock& func) const;
    bool ReadModel(io::CBlock& func);  // takes the stored model, of whatever kind it is

protected:
    explicit Model(std::unique_ptr<ModelImpl> impl) : m_Impl(std::move(impl)) {}

private:
    std::unique_ptr<ModelImpl> m_Impl;
};

std::unique_ptr<Model> CreateModel_F(int type);  // an empty model; null for k_NoModel and unknown types

// The base of `Handle`, the handle class for models of class `Impl`. A new handle holds an empty model.
template <class Handle, class Impl>
class ModelOfKind : public Model {
public:
    ModelOfKind() : Model(std::make_unique<Impl>()) {}
    ModelOfKind(const Model& other, int type) : Model(other, type) {}
    std::unique_ptr<Model> Clone() const override {
        // ReadModel may have put a model of another kind into this handle. Its copy gets a handle of the right kind.
        std::unique_ptr<Model> copy = GetType() == Impl::k_Type ? nullptr : CreateModel_F(GetType());
        if (!copy) return std::make_unique<Handle>(*this, Impl::k_Type);
        *copy = *this;
        return copy;
    }
};

int ReadModelType_F(const io::CBlock& func);  // a missing or unknown type counts as pin-pair RLC

// Replaces `model` by a new one of the stored kind, which reads the function block.
bool CreateAndReadModel_F(std::unique_ptr<Model>& model, io::CBlock& func);

// Reads or writes the model as a function block within `parent`. Returns kReadMissing and changes nothing when there is
// no model to read or write.
io::ReadError ExchangeModel(std::unique_ptr<Model>& model, io::CBlock& parent, bool read);

}  // namespace tov
