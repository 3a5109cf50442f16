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

// A file that is out of reach, as in the home of whoever made the project, is of no more use than a missing one.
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
    // Callers may give a prefix in place of a folder, so the plain sum of the texts comes first.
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
        // The host learns of the change by being handed the property anew.
        if (property && RestoreSPICEModelFile_F(*property, folder))
            component->SetComponentProp(property->Clone().get());
    }
    return true;
}

}  // namespace tov
