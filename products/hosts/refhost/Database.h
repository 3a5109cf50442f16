#pragma once

#include <array>
#include <functional>
#include <iosfwd>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "refhost/Cell.h"
#include "tovkern/MessageSink.h"

// An in-memory layout database that can write its whole content as text. The same content always gives the same bytes.
// It serves the program `tovhost`, and the tests of all code that fills a host.
namespace refhost {

class ComponentDef final : public tovkern::IComponentDef {
public:
    ComponentDef(int uid, AString name, std::map<int, AString> cosimDefs)
        : m_UId(uid), m_Name(std::move(name)), m_CosimDefs(std::move(cosimDefs)) {}

    int GetTOVUId() const override { return m_UId; }
    AString GetName() const override { return m_Name; }
    AString GetCosimDefName(int id) const override;
    void MarkUsed() override { isUsed = true; }

    bool isUsed = false;

private:
    int m_UId;
    AString m_Name;
    std::map<int, AString> m_CosimDefs;
};

class Database final : public tovkern::IDatabase, tovkern::IPadstackDefMgr {
public:
    explicit Database(int major = 4, int minor = 5) : m_Version(major, minor) {}

    void Write(std::ostream& out) const;
    const std::vector<std::unique_ptr<Cell>>& GetCells() const { return m_Cells; }  // in order of creation

    // These set what a host has before a translation.
    void AddComponentDef(int uid, const AString& name, const std::map<int, AString>& cosimDefs = {});
    std::map<int, LCLayer*> referencedLayers;
    // Returns true for an object that the host is to refuse; its creator then returns null. The arguments are the word
    // and id that the object would have in the text.
    std::function<bool(std::string_view word, int id)> refuse;

    bool IsVersionAtLeast(int major, int minor) const override { return m_Version >= std::pair(major, minor); }
    tovkern::ICell* CreateCell(bool readOnly, const AString& name, int uid) override;
    tovkern::ProdPropTable& GetProdPropTable(int kind) override { return m_ProdPropTables.at(size_t(kind)); }
    tovkern::IVariableServer& GetVariableServer() override { return m_Variables; }
    tovkern::IPadstackDefMgr* GetPadstackDefMgr() override { return this; }
    tovkern::IComponentDef* FindComponentDef(int uid) const override;
    LCLayer* FindReferencedLayer(int id) const override;

private:
    tovkern::IPadstackDef* CreateDefinition(const AString& name, const AString& library, int uid) override;
    tovkern::IPadstackDef* GetDefinitionByUId(int uid) const override;

    std::pair<int, int> m_Version;
    std::array<tovkern::ProdPropTable, tovkern::kKindCount> m_ProdPropTables;
    WithVariables<tovkern::IVariableServer> m_Variables;
    std::map<int, std::unique_ptr<ComponentDef>> m_ComponentDefs;
    std::vector<std::unique_ptr<PadstackDef>> m_PadstackDefs;
    std::unordered_map<int, PadstackDef*> m_PadstackDefsById;
    IdCounter m_PadstackDefIds, m_CellIds;
    std::vector<std::unique_ptr<Cell>> m_Cells;
};

class MessageSink final : public ::MessageSink {
public:
    explicit MessageSink(std::ostream* print = nullptr) : m_Print(print) {}
    void Report(const std::string& message, int severity, const char* file, int line, bool* siteFlag) override;

    int warnings = 0, errors = 0;
    std::string text;  // a line for each message: "error <file>:<line>: <text>"

private:
    std::ostream* m_Print;
};

}  // namespace refhost
