/*
 * Shared helpers for the tests: they include the settings classes and move objects to and from the
 * text of a packed block. Read and ReadInto wrap the items in a block and load it, Write does the
 * reverse, and Holds looks for a part of the result.
 */
#pragma once

#include <gmock/gmock.h>

#include "SimulationSettings/ExtentSettings.h"
#include "SimulationSettings/SimSetupInfo.h"
#include "SimulationSettings/circuit/AMISimulationSettings.h"
#include "SimulationSettings/circuit/BaseOptions.h"
#include "SimulationSettings/circuit/GlimmerSimulationSettings.h"
#include "SimulationSettings/circuit/LNASimulationSettings.h"
#include "SimulationSettings/circuit/SentrySimulationSettings.h"
#include "SimulationSettings/circuit/TransientSimulationSettings.h"
#include "SimulationSettings/fmd/FMDSimulationSettings.h"
#include "SimulationSettings/meshing/CMeshingParams.h"
#include "SimulationSettings/plexon/PLXDCIRSimulationSettings.h"
#include "SimulationSettings/plexon/PLXEMISimulationSettings.h"
#include "SimulationSettings/vort/VORTPISimulationSettings.h"
#include "SimulationSettings/vort/VORTSimulationSettings.h"
#include "scratch/Records.h"

// Reads the items, as they stand in a packed block, into the object. Returns the result.
io::ReadError ReadInto(auto& object, const AString& items) {
    io::CBlock block = test::Unpack(L"b{" + items + L"}");
    return object.DoDataExchange(block, true);
}

template <class T>
T Read(const AString& items, T object = T()) {
    // Drops the result of reading, so tests that care about it call ReadInto.
    ReadInto(object, items);
    return object;
}

// The items that the object writes.
AString Write(auto object) {
    io::CBlock block(L"b");
    EXPECT_EQ(object.DoDataExchange(block, false), io::kReadOk);
    const AString packed = block.Pack();
    // Cuts off the "b{" in front and the brace at the end: "b{x=1}" has 6 characters, and the 3
    // from position 2 are "x=1".
    return packed.Mid(2, packed.size() - 3);
}

inline bool Holds(const AString& text, std::wstring_view part) {
    return std::wstring_view(text).find(part) != part.npos;
}
