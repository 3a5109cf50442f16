#pragma once

#include <cstdint>
#include <initializer_list>
#include <set>
#include <stdexcept>

#include "plinth/Text.h"

// The layer types, sides, modes and zones of a stackup. A stored number may have no meaning in its enum. The functions
// that check for this take an int.

namespace layer {
enum LayerType : int {
    k_NoLayerType = -1,
    k_SignalLayer,
    k_DielectricLayer,
    k_ConductingLayer,  // a plane; LCSLayer::GetType reports it for a negative signal layer (see LCSLayer::mNegative)
    k_RatLayer,
    k_ErrorLayer,
    k_SymbolLayer,
    k_MeasuresLayer,
    k_VoidsLayer,
    k_AssemblyLayer,
    k_SilkscreenLayer,
    k_SoldermaskLayer,
    k_SolderpasteLayer,
    k_GlueLayer,
    k_WirebondLayer,
    k_UserLayer,
    k_GenericLayer,
    k_SolverRegionsLayer,
    k_PostprocessingLayer,
    k_OutlineLayer
};
inline constexpr int k_LayerTypesCount = 19;
}  // namespace layer

// The side that a layer belongs to.
enum TopBottomAssociation : int { k_UnknownSide = -1, k_Top, k_Neither, k_Bottom, k_Template };
inline constexpr int k_TopBottomCount = 4;

enum LayerTypeCategory : int {
    k_NoCategory = -1,
    k_StackupCategory,
    k_SystemCategory,
    k_DocumentationCategory,
    k_UserCategory
};

enum StackupMode : int {
    k_NoMode = -1,
    k_Laminate,  // stackup layers lie on each other without gap or overlap
    k_Overlap,   // only the dielectrics lie so; metal layers lie anywhere, also inside dielectrics
    k_Multizone  // a master with the layers of several laminates, which are its zones
};

// A set of the numbers from 0 to N - 1.
template <int N>
class SmallSet {
public:
    constexpr SmallSet() = default;
    constexpr SmallSet(std::initializer_list<int> members) {  // numbers outside the range are left out
        for (int member : members)
            if (InRange(member)) m_Bits |= 1u << member;
    }
    static constexpr SmallSet All() { return ~SmallSet(); }

    // Throws std::out_of_range for a number outside 0 to N - 1.
    constexpr bool Contains(int member) const {
        if (!InRange(member)) throw std::out_of_range("invalid bitset<N> position");
        return m_Bits >> member & 1;
    }
    constexpr bool IsEmpty() const { return m_Bits == 0; }
    constexpr bool Intersects(SmallSet other) const { return !(*this & other).IsEmpty(); }

    constexpr SmallSet operator~() const { return FromBits(~m_Bits & k_Mask); }
    constexpr SmallSet operator&(SmallSet other) const { return FromBits(m_Bits & other.m_Bits); }
    constexpr SmallSet operator|(SmallSet other) const { return FromBits(m_Bits | other.m_Bits); }
    constexpr bool operator==(const SmallSet&) const = default;

private:
    static_assert(N < 32);
    static constexpr std::uint32_t k_Mask = (1u << N) - 1;
    static constexpr bool InRange(int member) { return member >= 0 && member < N; }
    static constexpr SmallSet FromBits(std::uint32_t bits) {
        SmallSet set;
        set.m_Bits = bits;
        return set;
    }
    std::uint32_t m_Bits = 0;
};
using LayerTypeSet = SmallSet<layer::k_LayerTypesCount>;
using TopBottomSet = SmallSet<k_TopBottomCount>;

inline constexpr LayerTypeSet k_AllLayerTypes = LayerTypeSet::All();
// Layers of these types are LCSLayers, with a thickness and an elevation.
inline constexpr LayerTypeSet k_StackupLayerTypes{layer::k_SignalLayer, layer::k_DielectricLayer,
                                                  layer::k_ConductingLayer};
inline constexpr LayerTypeSet k_NonStackupLayerTypes = ~k_StackupLayerTypes;
inline constexpr LayerTypeSet k_ConductorLayerTypes{layer::k_SignalLayer, layer::k_ConductingLayer};
inline constexpr LayerTypeSet k_SystemLayerTypes{layer::k_RatLayer, layer::k_ErrorLayer, layer::k_SymbolLayer,
                                                 layer::k_MeasuresLayer, layer::k_OutlineLayer};
inline constexpr LayerTypeSet k_DocumentationLayerTypes{layer::k_AssemblyLayer,   layer::k_SilkscreenLayer,
                                                        layer::k_SoldermaskLayer, layer::k_SolderpasteLayer,
                                                        layer::k_GlueLayer,       layer::k_WirebondLayer};
inline constexpr LayerTypeSet k_UserLayerTypes{layer::k_UserLayer, layer::k_GenericLayer};
// In a multizone stackup a layer of these types belongs to some zones, and a layer of any other type to every zone.
inline constexpr LayerTypeSet k_ZoneLayerTypes = k_StackupLayerTypes | k_DocumentationLayerTypes | k_UserLayerTypes;
inline constexpr LayerTypeSet k_ZoneIndependentLayerTypes = ~k_ZoneLayerTypes;

inline constexpr bool IsValidLayerType(int type) { return type >= 0 && type < layer::k_LayerTypesCount; }
inline constexpr bool IsStackupLayerType(int type) {
    return IsValidLayerType(type) && k_StackupLayerTypes.Contains(type);
}
LayerTypeCategory GetLayerTypeCategory(int type);  // throws std::out_of_range for an invalid type

// Whether a layer of this type may have this side. No side suits a voids layer.
bool IsTopBottomAssociationAllowed(int type, int side);
TopBottomAssociation FlipTopBottomAssociation(int side);  // exchanges top and bottom; asserts that the side is known

// The keywords under which types and sides are stored. The parsers ignore case.
AString LayerTypeName(int type);                                // empty, with an assertion, for an invalid type
layer::LayerType LayerTypeFromKeyword(const AString& keyword);  // or k_NoLayerType
AString TopBottomAssociationName(int side);                     // "error", with an assertion, for an unknown side
TopBottomAssociation TopBottomAssociationFromKeyword(const AString& keyword);  // or k_UnknownSide

using ZoneIndex = std::uint64_t;
using ZoneSet = std::set<ZoneIndex>;
inline constexpr ZoneIndex k_NoZone = ~ZoneIndex(0);  // also the zone of a multizone master
inline constexpr ZoneIndex k_LastIdZone = 2047;       // the highest zone that a zone-qualified layer id can name
inline constexpr int k_LastLayerId = 999999;          // the highest layer id that can be zone-qualified

// A zone-qualified id has the zone in its upper bits and the layer's own id in the lower ones.
inline constexpr int k_PlainIdBits = 20;
inline constexpr int k_PlainIdMask = (1 << k_PlainIdBits) - 1;

inline constexpr double k_ElevationTolerance = 1e-10;  // metres; elevations closer than this are the same
