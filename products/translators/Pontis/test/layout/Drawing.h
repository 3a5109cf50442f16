#pragma once

#include <optional>
#include <regex>

#include "../StoredDatabase.h"
#include "Objects.h"
#include "layout/LayoutView.h"
#include "layout/VertexListProxy.h"
#include "tovkern/IPontis.h"

namespace ponx {

// A database with one design to draw in. A database unit is a millimetre.
class Drawing : public StoredDatabase {
public:
    Drawing() { WriteList("layout.def", {{"layout1", "layout1"}}); }

    oaAppObject* MakeList(const std::vector<Vertex>& vertices) { return AddVertexList(design, vertices); }
    oaAppObject* GetPoint(const oaAppObject* list, int index) { return proxy.StepForward(proxy.GetFirst(list), index); }
    void SetExpressions(oaAppObject* list, int index, const AString& x, const AString& y, const AString& arc = {}) {
        OAPointMgr::SetParams(FindOrCreateInfo_F(GetPoint(list, index)), x, y, arc, {});
        polyArcHdr::mTOVHasParam.set(list, true);
    }

    // Saves and closes the drawing, and translates it. Returns what the host has got, without nets and components.
    std::string TranslateTo(refhost::Database& target) {
        if (library) {
            view.Save(/*autoSave=*/false);
            view.Close();
            library->tech->save();
            library.reset();
        }
        EXPECT_TRUE(DllGetPontisInterface()->Translate(&target, GetPath(), &sink));
        std::string text;
        for (const std::string& object : GetHostObjects(GetLayout(target)))
            if (!object.starts_with("\ncomponent ") && !object.starts_with("\nnet")) text += object;
        return text;
    }
    static refhost::Layout& GetLayout(const refhost::Database& target) {
        return static_cast<refhost::Layout&>(*target.GetCells().at(0)->GetLayout());
    }

    // The messages without severity, file and line.
    std::string TakeTexts() { return std::regex_replace(TakeMessages(), std::regex(R"(\w+ \S+:\d+: )"), ""); }

    std::optional<Library> library{std::in_place, directory / "layout1", std::vector<StoredCell>{{"part"}}};
    oaDesign* design = oaDesign::create(library->lib->getName(), "main", "layout");
    static constexpr int k_Metre = 3;
    oaBlock* block = oaBlock::create(design, 1000, k_Metre);
    LayoutView view{nullptr, design};
    const VertexListProxy& proxy = GetVertexListProxy_G();
};

}  // namespace ponx
