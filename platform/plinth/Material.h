#pragma once

#include <map>
#include <optional>
#include <vector>

#include "plinth/Exchange.h"

struct CMatProperty {  // 1, 3 or 3 x 3 components, each empty until set
    enum Shape { kSimple = 1, kAniso = 3, kTensor = 9 } shape = kSimple;
    std::vector<std::optional<Value>> components;
};
struct CMatFreqDependentData {
    std::vector<double> frequencies, permittivities, lossTangents;
    Value first, second;
};
struct CMatPropThermalModifier {
    AString text;
};
class CMaterial : public io::CStreamio_block_object {
public:
    explicit CMaterial(AString name);
    const CMatProperty* GetProperty(int id) const;                 // or null
    CMatProperty& SetProperty(int id, CMatProperty::Shape shape);  // keeps a property of that shape
    void CopyFrom(const CMaterial& other);                         // all but the name
    AString GetItemName() const override;                          // the material's name
    io::ReadError DoDataExchange(io::CBlock& block, bool read) override;
    std::map<int, CMatProperty> m_Properties;
    std::map<int, CMatFreqDependentData> m_AttachedData;                        // ids 0 to 2
    std::map<std::pair<int, int>, CMatPropThermalModifier> m_ThermalModifiers;  // {property id, component}
};
