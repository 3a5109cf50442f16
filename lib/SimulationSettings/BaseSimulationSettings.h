#pragma once

#include "plinth/Exchange.h"

// How a setup is to be solved. Each kind of setup has a class of its own; all are plain values.
class BaseSimulationSettings : public io::CStreamio_block_object {
public:
    // Copies `Enabled`, and the rest if AssignFrom accepts `other`.
    BaseSimulationSettings& operator=(const BaseSimulationSettings& other);

    AString GetItemName() const override { return L"BaseSimulationSettings"; }
    // Adds its result to that of the derived class.
    io::ReadError DoDataExchange(io::CBlock& block, bool read) override;

    // Copies settings of the same class or of one derived from it. For others it returns null and changes nothing.
    virtual BaseSimulationSettings* AssignFrom(const BaseSimulationSettings& other) = 0;
    // Settings of another class are never the same. For them the signal- and power-integrity classes throw
    // std::bad_cast.
    virtual bool IsSameSettings(const BaseSimulationSettings& other) const { return Enabled == other.Enabled; }
    virtual AString GetXMLString() const;

    bool Enabled = true;

    static void Fields(auto& f) { f(L"Enabled", &BaseSimulationSettings::Enabled); }

protected:
    BaseSimulationSettings() = default;
    BaseSimulationSettings(const BaseSimulationSettings& other) : CStreamio_block_object(), Enabled(other.Enabled) {}
};

// Does for the settings of a whole setup what SettingsGroup does for a group. The settings are stored in a
// block "SimulationSettings", and their text is a tag of that name. If the block is missing, reading gives kReadMissing
// and changes nothing.
template <class Self, class Base = BaseSimulationSettings>
class SettingsOf : public Base {
public:
    AString GetItemName() const override { return Self::k_ItemName; }
    io::ReadError DoDataExchange(io::CBlock& block, bool read) override;
    BaseSimulationSettings* AssignFrom(const BaseSimulationSettings& other) override;
    bool IsSameSettings(const BaseSimulationSettings& other) const override;
    AString GetXMLString() const override;

protected:
    using S = Self;
    static constexpr auto k_BlockName = L"SimulationSettings";

    // A class may give these two constants other values.
    static constexpr auto k_ItemName = k_BlockName;
    static constexpr bool k_ThrowsAtOtherClasses = false;  // in IsSameSettings

    SettingsOf() = default;
    SettingsOf(const SettingsOf&) = default;
    // This must not call the assignment of BaseSimulationSettings, which calls AssignFrom and so would end up here
    // again.
    SettingsOf& operator=(const SettingsOf& other) {
        if constexpr (std::same_as<Base, BaseSimulationSettings>)
            this->Enabled = other.Enabled;
        else
            Base::operator=(other);
        return *this;
    }
};
