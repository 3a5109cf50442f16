#include "Dravel/SimulationSetupMgr.h"
#include "SimulationSettings/ExtentSettings.h"
#include "refhost/Engineering.h"

namespace refhost {

std::shared_ptr<SimulationSetupMgr> NewSimulationSetupMgr() { return std::make_shared<SimulationSetupMgr>(); }

// The stored form has all settings of a setup in one packed text, which nobody could read or compare line by line.
io::CBlock ToBlock(const SimulationSetupMgr& setups) {
    io::CBlock stored, shown;
    setups.Write(stored);
    for (const io::CBlock_item& setup : stored.Items()) {
        io::CBlock& lines = shown.AddBlock(setup.GetItemName());
        for (const io::CBlock_item& item : setup.AsFunc()->Items()) {
            if (io::CBlock info; item.GetItemName() == L"v" && info.Unpack(item.AsValue()->GetText()))
                lines.Add(std::move(info));
            else
                lines.Add(item.GetItemName(), *item.AsValue());
        }
    }
    return shown;
}

io::CBlock ToBlock(const ExtentSettings& extents) {
    io::CBlock block;
    ExtentSettings(extents).DoDataExchange(block, /*read=*/false);
    return block;
}

}  // namespace refhost
