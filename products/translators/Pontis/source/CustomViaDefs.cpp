/*
 * Gives the host's cell a padstack for each via definition of the technology database that isn't a
 * standard one. The drill layers and diameters, the layer mapping, the pad usages and the solder
 * ball are decoded from its properties and passed to AddCustomViaDef together. The resulting
 * padstack is then noted on the stored definition. Padstack definitions are looked up by id in the
 * host's manager, so they should be there before any cell is loaded.
 */
#include "Cell.h"
#include "Database.h"
#include "Dravel/SolderBallProperty.h"
#include "EKUtil.h"
#include "OALibMgr.h"
#include "plinth/Report.h"

namespace ponx {

namespace {

constexpr AssertSource Assert{"products/translators/Pontis/source/Cell"};
constexpr AssertSource AssertExt{"products/translators/Pontis/source/oaCustomViaDefExt"};

// The stored text lists layer ids, each followed by what the pads there are used for: "3:1:7:2".
std::map<int, int> ReadPadUsageMap_F(const oaViaDef* stored) {
    constexpr int k_UsageBits = 15;
    std::map<int, int> usages;
    const AString text(viaDef::mTOVPadUsageMap.get(stored), i18n::kSystem);
    const std::vector<AString> tokens = text.TokenizeString(L":", true);
    // Goes pair by pair and ignores an id without a usage at the end: "3:1:7" gives just 3 -> 1.
    // If an id occurs twice, the later pair wins.
    for (size_t i = 0; i + 1 < tokens.size(); i += 2) {
        int layerId, usage;
        // Only the lowest four bits of a usage are kept, so "7:18" gives 7 -> 2.
        if (tokens[i].IsNumber(layerId) && tokens[i + 1].IsNumber(usage)) usages[layerId] = usage & k_UsageBits;
    }
    return usages;
}

}  // namespace

void Cell::LoadCustomViaDefs() {
    using namespace viaDef;
    const oaTech* tech = mLibrary.GetTech();
    if (!tech) return;
    tovkern::IPadstackDefMgr* mgr = mHostCell->GetDatabase().GetPadstackDefMgr();
    // Without the manager no definition could be looked up, so all custom vias are left out.
    if (!Assert(mgr, "0")) return;
    const auto getValue = [&](const oaString& text) { return Value(GetDatabase().DecodeOAString(text), Units::kNone); };
    // A layer's name is quoted, so that "01" stays a text and a missing name becomes an empty text.
    const auto getLayerName = [&](const oaString& text) {
        const MeaninglessTexts unused;  // a name is no quantity
        const Value name = getValue(text);
        return name.IsPlainNumber() ? Value(L"\"" + GetDatabase().DecodeOAString(text) + L"\"", Units::kNone) : name;
    };
    for (oaViaDef* stored : tech->getViaDefs()) {
        if (stored->getType() == oaType::stdViaDef) continue;
        const Value layerTop = getLayerName(mTOVBackDrillLyrNameTop.get(stored));
        const Value diameterTop = getValue(mTOVBackDrillDiaTop.get(stored));
        const Value layerBottom = getLayerName(mTOVBackDrillLyrNameBot.get(stored));
        const Value diameterBottom = getValue(mTOVBackDrillDiaBot.get(stored));
        base::TwoWayIndexMap layerMapping;
        OAStringToIndexMap_G(mTOVLayerMapping.get(stored), layerMapping);
        SolderBallProperty solderBall;
        io::CBlock solderBallBlock = UnpackOAString_G(mTOVSolderBallOverride.get(stored));
        solderBall.DoDataExchange(solderBallBlock, true);
        const int uid = mTOVUId.get(stored);
        Assert(uid >= 0, "vdId >= 0");

        // The values in braces go by position, so their order must match the members of the
        // parameter's type.
        tovkern::IPadstack* padstack = mHostCell->AddCustomViaDef(
            {mgr->GetDefinitionByUId(mTOVDefUId.get(stored)), stored->getLayer1Num(), stored->getLayer2Num(),
             mTOVFlipped.get(stored), mTOVSBLyr.get(stored), layerTop, diameterTop, layerBottom, diameterBottom,
             layerMapping, ReadPadUsageMap_F(stored), solderBall, uid});
        AssertExt(padstack, "pstkmgr != 0");
        // Links the stored definition to its padstack, so that code that has the one can get the
        // other.
        mTOVMgr.set(stored, padstack);
    }
}

}  // namespace ponx
