/*
 * Holds a reference to a library part as a path, a part name and a nominal value, and plugs it
 * into the handles of circuit models. Code that has only a `ModelImpl` reaches these values
 * through GetLibraryModelImpl, which gives null for other kinds. The handle owns the data, and its
 * copies are deep.
 */
#pragma once

#include "Dravel/Model.h"

namespace tov {

// A part of a component library, with its nominal value.
class ILibraryModelImpl {
public:
    virtual ~ILibraryModelImpl() = default;
    virtual ILibraryModelImpl* GetLibraryModelImpl() { return nullptr; }
    virtual const AString& GetLibraryPath() const = 0;
    virtual void SetLibraryPath(const AString& path) = 0;
    virtual const AString& GetLibraryPart() const = 0;
    virtual void SetLibraryPart(const AString& part) = 0;
    virtual double GetNominalValue() const = 0;
    virtual void SetNominalValue(double value) = 0;
};

class LibraryModelImpl final : public ILibraryModelImpl, public ModelImpl {
public:
    static constexpr ModelType k_Type = k_LibraryModel;

    const AString& GetLibraryPath() const override { return m_LibraryPath; }
    void SetLibraryPath(const AString& path) override { m_LibraryPath = path; }
    const AString& GetLibraryPart() const override { return m_LibraryPart; }
    void SetLibraryPart(const AString& part) override { m_LibraryPart = part; }
    double GetNominalValue() const override { return m_NominalValue; }
    void SetNominalValue(double value) override { m_NominalValue = value; }
    // A `LibraryModelImpl*` converts to both bases, so callers must pass a pointer to one of them,
    // or the overloads are ambiguous.
    bool IsEqual(const ILibraryModelImpl* other) const;  // ignores case and value differences below 1e-18

    // Only the path counts: a model with a part and a value of 5 but no path is still empty.
    bool IsEmpty() const override { return m_LibraryPath.empty(); }
    bool Write(io::CBlock& func) const override;
    bool Read(io::CBlock& func) override;
    bool IsEqual(const ModelImpl* other) const override;
    int GetType() const override { return k_Type; }
    const ILibraryModelImpl* GetLibraryModelImpl() const override { return this; }
    // Overrides the function of both bases, so either interface leads here.
    ILibraryModelImpl* GetLibraryModelImpl() override { return this; }

    // Pairs each key with its member; a renamed key no longer matches data stored under the old
    // one.
    static void Fields(auto& f) {
        f(L"LibraryModelPath", &LibraryModelImpl::m_LibraryPath);
        f(L"LibraryModelPart", &LibraryModelImpl::m_LibraryPart);
        f(L"LibraryNominalValue", &LibraryModelImpl::m_NominalValue);
    }

private:
    AString m_LibraryPath, m_LibraryPart;
    double m_NominalValue = 0;
};

class LibraryModel final : public ModelOfKind<LibraryModel, LibraryModelImpl> {
public:
    using ModelOfKind::ModelOfKind;
};

}  // namespace tov
