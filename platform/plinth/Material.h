#pragma once

#include <map>
#include <optional>
#include <vector>

#include "plinth/Exchange.h"

// A property of a material: one value, one for each axis, or a 3 x 3 tensor row by row. Components are empty until
// they are set.
struct CMatProperty {
    // The ids that mean something here; materials may have others.
    enum EnumPropertyID : int {
        kPermittivity = 3,  // relative
        kPermeability,      // relative
        kConductivity,      // of the bulk
        kLossTangent,       // dielectric
        kFurtherLoss        // another loss, which dielectric models set to 0
    };

    enum Shape { kSimple = 1, kAniso = 3, kTensor = 9 } shape = kSimple;  // the number of components
    std::vector<std::optional<Value>> components = std::vector<std::optional<Value>>(size_t(shape));
};

// Measured data over the frequency. The lists have the same length; each frequency has a value in both of the others.
struct CMatFreqDependentData {
    static constexpr int kId = 2;  // the key of this data in CMaterial::m_AttachedData

    std::vector<double> frequencies, permittivities, lossTangents;
    Value first, second;  // permittivity and loss tangent as expressions, fitted to the data
};

// How a component of a property depends on the temperature.
struct CMatPropThermalModifier {
    AString text;
};

// A material: its name, its properties, and the data that belong to them.
class CMaterial : public io::CStreamio_block_object {
public:
    explicit CMaterial(AString name) : m_Name(std::move(name)) {}

    const CMatProperty* GetProperty(int id) const;                 // or null
    CMatProperty& SetProperty(int id, CMatProperty::Shape shape);  // keeps its components if it has this shape
    void CopyFrom(const CMaterial& other);                         // all but the name

    AString GetItemName() const override { return m_Name; }
    io::ReadError DoDataExchange(io::CBlock& block, bool read) override;

    std::map<int, CMatProperty> m_Properties;
    std::map<int, CMatFreqDependentData> m_AttachedData;                        // ids 0 to 2
    std::map<std::pair<int, int>, CMatPropThermalModifier> m_ThermalModifiers;  // {property id, component}

private:
    AString m_Name;
};
