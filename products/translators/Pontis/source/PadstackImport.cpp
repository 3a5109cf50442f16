/*
 * Restores the padstack definitions stored in a design into the host database. Each stored object
 * is unpacked, checked for a name, created at the host's padstack manager and then given its
 * contents, library and modification data. A padstack that can't be used is skipped without ending
 * the import, so true means only that the loop was completed.
 */
#include "Database.h"
#include "Dravel/PSPadstackDefinition.h"
#include "EKUtil.h"
#include "HandlerSet.h"
#include "plinth/Report.h"

namespace ponx {

bool Database::ReadPadstackDefs(oaDesign* design) {
    static constexpr AssertSource Assert{"products/translators/Pontis/source/Database"};
    static constinit HandlerSite site{"ponx::Database::ReadPadstackDefs", "products/translators/Pontis/source/Database",
                                      547};
    using namespace padstackDef;
    const auto decode = [](const oaString& text) { return AString(text, i18n::kUTF8OrSystem); };

    tovkern::IPadstackDefMgr* mgr = design && mHostDatabase ? mHostDatabase->GetPadstackDefMgr() : nullptr;
    if (!mgr) return false;
    VariableNameSpace variables;
    mHostDatabase->GetVariableServer().AddToNameSpace(variables);
    const MeaninglessTexts texts;
    for (oaAppObject* stored : design->getAppObjects(oaAppObjectDef::get(k_Type))) {
        const int uid = mTOVUId.get(stored);
        Assert(uid >= 0, "uid>=0", 536);
        PSPadstackDefinition definition;
        io::CBlock block = UnpackOAString_G(mTOVPstkDefInfo.get(stored));
        definition.DoDataExchange(block, true);
        if (!Assert(!definition.GetName().empty(), "!\"PSPadstackDefinition has empty name.\"", 547)) {
            Warn_F(site, AString::Format(L"The padstack with the id %d has no name and is left out.", uid));
            continue;
        }
        // Only the damaged outline is lost; the padstack itself is still imported.
        if (definition.HasLostOutlines())
            Warn_F(site, L"An outline of padstack " + definition.GetName() + L" is damaged and left out.");
        const AString library = decode(mTOVPstkLibName.get(stored));
        tovkern::IPadstackDef* hostDefinition = mgr->CreateDefinition(definition.GetName(), library, uid);
        // When the host returns no definition, this padstack is passed over without a message.
        if (!hostDefinition) continue;
        hostDefinition->SetDefinition(definition);
        hostDefinition->SetLibrary(library, decode(mTOVPstkLibLoc.get(stored)));
        hostDefinition->SetModTime(mTOVPstkModTime.get(stored));
        // Set last, so the stored flag stands whatever the setters before it do to the host's.
        hostDefinition->SetModified(mTOVPstkModified.get(stored));
    }
    WarnOfMeaninglessTexts_G(texts, L"padstacks");
    return true;
}

}  // namespace ponx
