#pragma once

#include <map>
#include <memory>

#include "plinth/Value.h"

// Settings of a stackup layer that only one solver uses. Each packs itself into a short text.
class LCSolverProp {
public:
    virtual ~LCSolverProp() = default;
    virtual std::unique_ptr<LCSolverProp> Clone() const = 0;
    virtual void Write(AString& text) const = 0;
    virtual void Read(const AString& text) = 0;  // what the text lacks stays as it is

    // The settings of the named solver with their defaults, or null for an unknown solver. Ignores case.
    static std::unique_ptr<LCSolverProp> Make(const AString& solver);
};

class LCVORTSolverProp : public LCSolverProp {  // the 3-D field solver
public:
    static constexpr const wchar_t* k_Solver = L"VORT";
    enum ThicknessMode : int { k_FromLayer, k_LayerThickness, k_Explicit };
    std::unique_ptr<LCSolverProp> Clone() const override;
    void Write(AString& text) const override;
    void Read(const AString& text) override;

    bool m_Si = false;  // passed to the solver unchanged
    int m_ThicknessMode = k_FromLayer;
    Value m_Thickness;  // used in the mode k_Explicit, where it must be greater than 0

    static void Fields(auto& f) {
        f(L"si", &LCVORTSolverProp::m_Si);
        f(L"dt", &LCVORTSolverProp::m_ThicknessMode);
        f(L"dtv", &LCVORTSolverProp::m_Thickness);
    }
};

class LCFMDSolverProp : public LCSolverProp {  // the planar solver
public:
    static constexpr const wchar_t* k_Solver = L"Flatmode";
    std::unique_ptr<LCSolverProp> Clone() const override;
    void Write(AString& text) const override;
    void Read(const AString& text) override;

    bool m_InfiniteGround = false;
    bool m_ViaLayer = false;

    static void Fields(auto& f) {
        f(L"ifg", &LCFMDSolverProp::m_InfiniteGround);
        f(L"vly", &LCFMDSolverProp::m_ViaLayer);
    }
};

// The settings of a layer by solver name. Copies are deep. Asking for an unknown solver leaves an entry that is null.
class LCSolverProps {
public:
    LCSolverProps() = default;
    LCSolverProps(const LCSolverProps& other);
    LCSolverProps(LCSolverProps&&) = default;
    LCSolverProps& operator=(LCSolverProps other) noexcept {
        m_Props.swap(other.m_Props);
        return *this;
    }

    LCSolverProp* Find(const AString& solver) const;  // null if there are no such settings; case matters
    LCSolverProp* FindOrMake(const AString& solver);  // null for an unknown solver
    void SetFromText(const AString& solver, const AString& text);

    using Map = std::map<AString, std::unique_ptr<LCSolverProp>>;
    const Map& GetAll() const { return m_Props; }

private:
    Map m_Props;
};
