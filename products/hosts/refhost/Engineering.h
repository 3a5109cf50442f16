#pragma once

#include <memory>
#include <string>
#include <vector>

#include "plinth/Block.h"
#include "tovkern/Fwd.h"

// All that this host asks of the engineering classes. Its own sources never include them: the bodies stand in eng/, one
// file for each library that owns the classes.
namespace refhost {

// Objects that are handed back to callers.
std::shared_ptr<CFastPolygon> Copy(const CFastPolygon& polygon);
std::shared_ptr<LCCollection> Copy(const LCCollection& layers);
std::shared_ptr<tov::ComponentProp> Copy(const tov::ComponentProp& properties);
std::shared_ptr<SimulationSetupMgr> NewSimulationSetupMgr();
std::vector<int> PadLayerIds(const PSPadstackDefinition& definition);  // layers whose regular pad has a shape

// Objects that are only shown, in their block form.
io::CBlock ToBlock(const LCCollection& layers);
io::CBlock ToBlock(const SimulationSetupMgr& setups);
io::CBlock ToBlock(const ExtentSettings& extents);
io::CBlock ToBlock(const PSPadstackDefinition& definition);
io::CBlock ToBlock(const SolderBallProperty& ball);
io::CBlock ToBlock(const SFPPinInfo& pin);
io::CBlock ToBlock(const tov::ComponentProp& properties);
io::CBlock ToBlock(const VTransformation& placement);
io::CBlock ToBlock(const VTransform3D& placement);

// A line end before each entry: "x y", or "~height" for an arc. A hole follows as "hole", its entries two blanks in.
std::string Lines(const CFastPolygon& polygon);
std::string Text(const geom::Arc& arc);

}  // namespace refhost
