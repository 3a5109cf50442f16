#include "TOV/Layout.h"

#include <algorithm>

#include "Dravel/ComponentProp.h"
#include "Dravel/SPICEModel.h"
#include "plinth/Report.h"

namespace tov {

bool HasMemberWithPrefix(const Layout& layout, const AString& prefix) {
    const AString pattern = prefix + L":*";
    const auto hasPrefix = [&](const tovkern::ILayoutPortBase* terminal) {
        const auto* bundle = dynamic_cast<const tovkern::IBundleTerminal*>(terminal);
        if (!bundle) return false;
        const std::vector<tovkern::ILayoutPortBase*> members = bundle->GetMembers();
        return !members.empty() && members.front() && members.front()->GetName().MatchNoCase(pattern);
    };
    return layout.GetObj() && std::ranges::any_of(layout.GetObj()->GetTerminals(/*withDeleted=*/true), hasPrefix);
}

// A file that can't be reached is as useless as a missing one. It may lie in the home folder of the user who made the
// project.
static bool IsReachableFile_F(const LongFileName& file) {
    try {
        return files::GetKind(file.FilePath()) == files::Kind::kFile;
    } catch (const files::Error& error) {
        HvxDebug(1, L"%s", AString(error.what(), i18n::kUTF8));
        return false;
    }
}

static std::optional<LongFileName> FindRestoredFile_F(const AString& name, const AString& folder) {
    const AString subFolder = L"restored_files/";
    // Callers may give a prefix in place of a folder. So the two texts are first joined just as they are.
    for (const AString& place : {folder + subFolder, LongFileName(subFolder, folder).FilePath()}) {
        const LongFileName file(name, place);
        if (IsReachableFile_F(file)) return file;
    }
    return {};
}

bool RestoreSPICEModelFile_F(ComponentProp& property, const AString& folder) {
    auto restored = std::make_unique<SPICEModel>(*property.m_Model, k_SPICEModel);
    if (!restored->GetImpl()) return false;
    ISPICEModelImpl& spice = *restored->GetImpl()->GetSPICEModelImpl();
    const LongFileName recorded(spice.GetFilePath());
    if (IsReachableFile_F(recorded)) return false;
    const std::optional<LongFileName> file = FindRestoredFile_F(recorded.NameWithExt(), folder);
    if (!file) return false;
    spice.SetFilePath(file->FilePath());
    property.m_Model = std::move(restored);
    return true;
}

bool RestoreSPICEModelFiles(tovkern::ILayout* layout, const AString& folder) {
    if (!layout) return false;
    for (tovkern::IGroup* group : layout->GetGroups(/*withDeleted=*/false)) {
        auto* component = dynamic_cast<tovkern::IComponentGroup*>(group);
        ComponentProp* property = component ? component->GetComponentProp() : nullptr;
        // The host learns of the change when it is given the property again.
        if (property && RestoreSPICEModelFile_F(*property, folder))
            component->SetComponentProp(property->Clone().get());
    }
    return true;
}

}  // namespace tov
