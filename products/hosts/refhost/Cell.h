/*
 * Holds one cell of the in-memory database: its attributes and variables, its via definitions and
 * the layout with the objects in it. Simple setters turn their arguments into attributes of the
 * record at once, and extents and script geometry are kept as finished text, so that Write has
 * little left to work out.
 */
#pragma once

#include <iosfwd>
#include <memory>
#include <string>
#include <vector>

#include "refhost/Layout.h"

namespace refhost {
class Database;

class Cell final : public WithVariables<WithProps<tovkern::ICell>> {
public:
    static constexpr char k_Word[] = "cell";
    Cell(Database& owner, int id, const AString& name, bool readOnly);

    void Write(std::ostream& out) const;

    int GetUId() const override { return GetItemId(); }
    tovkern::IDatabase& GetDatabase() const override;
    tovkern::ILayout* GetLayout() const override { return m_Layout.get(); }
    void AddToNameSpace(VariableNameSpace& names) const override;  // the database's variables, then the cell's own
    SimulationSetupMgr* GetSimulationSetupMgr() override { return m_Setups.get(); }
    tovkern::IPadstack* AddCustomViaDef(const tovkern::CustomViaDef& definition) override;
    void SetIsBlackBox(bool on) override { record.Put("blackbox", on); }
    void SetSuppressPads(bool on) override { record.Put("suppresspads", on); }
    void SetAntiPadsAlwaysOn(bool on) override { record.Put("antipadsalwayson", on); }
    void SetIsSymbolFootprint(bool on) override { record.Put("symbolfootprint", on); }
    void SetScript(const AString& script) override { record.Put("script", script); }
    void SetTolerance(double length, double angle, double third) override {
        record.Put("tolerance", length, angle, third);
    }
    void SetVortExtentInfo(const ExtentSettings& extents) override;
    void AddScriptGeometry(const AString& name,
                           const std::vector<std::pair<int, const CFastPolygon*>>& polygons) override;
    void AddScriptVia(const AString& name, const AString& text) override;

    Database& database;

private:
    void AppendTitle(std::string& text) const override { text.append(1, ' ').append(m_NameText); }

    // Goes into the title as it stands, so it must already have the form of the output, not that
    // of the plain name.
    std::string m_NameText;
    std::shared_ptr<SimulationSetupMgr> m_Setups;
    std::string m_Extents, m_ScriptGeometry, m_ScriptVias;  // text as it will be written
    std::vector<std::unique_ptr<Padstack>> m_ViaDefs;
    IdCounter m_ViaDefIds;
    // Declared last so that it is destroyed first: vias in the layout hold plain pointers to via
    // definitions, which m_ViaDefs owns.
    std::unique_ptr<Layout> m_Layout;
};

}  // namespace refhost
