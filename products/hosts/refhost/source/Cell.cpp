/*
 * Builds a cell and writes it as indented text. Extents and script items become text as soon as
 * they are set, while setups, the stackup, via definitions and objects become text only in Write,
 * so later changes to those still show. Write also fixes the order of the sections.
 */
#include "refhost/Cell.h"

#include <ostream>

#include "Dravel/SimulationSetupMgr.h"
#include "refhost/Database.h"

namespace refhost {

Cell::Cell(Database& owner, int id, const AString& name, bool readOnly)
    : WithVariables(k_Word, id),
      database(owner),
      m_NameText(Text(name)),
      m_Setups(std::make_shared<SimulationSetupMgr>()),
      m_Layout(std::make_unique<Layout>(*this)) {
    record.Put("readonly", readOnly);
}

tovkern::IDatabase& Cell::GetDatabase() const { return database; }

void Cell::AddToNameSpace(VariableNameSpace& names) const {
    database.GetVariableServer().AddToNameSpace(names);
    WithVariables::AddToNameSpace(names);
}

tovkern::IPadstack* Cell::AddCustomViaDef(const tovkern::CustomViaDef& definition) {
    // The hook sees the uid as given, before Take, so a refused definition uses up no id and the
    // caller gets null.
    if (database.refuse && database.refuse(Padstack::k_Word, definition.uid)) return nullptr;
    m_ViaDefs.push_back(std::make_unique<Padstack>(m_ViaDefIds.Take(definition.uid), *m_Layout, definition));
    return m_ViaDefs.back().get();
}

void Cell::SetVortExtentInfo(const ExtentSettings& extents) { m_Extents = Text(extents); }

void Cell::AddScriptGeometry(const AString& name, const std::vector<std::pair<int, const CFastPolygon*>>& polygons) {
    m_ScriptGeometry += "\nscriptgeometry " + Text(name);
    for (const auto& [id, polygon] : polygons) {
        m_ScriptGeometry += "\n  polygon " + Text(id);
        // A null polygon leaves just its id line. Points go one level below that line, and Write
        // later shifts the whole text by one more level.
        if (polygon) AppendLines(m_ScriptGeometry, Lines(*polygon), 2);
    }
}

void Cell::AddScriptVia(const AString& name, const AString& text) {
    m_ScriptVias += "\nscriptvia " + Text(name) + ' ' + Text(text);
}

void Cell::Write(std::ostream& out) const {
    std::string text;
    const auto writeBlock = [&](const char* word, std::string_view lines) {
        // An empty block leaves out its heading word too.
        if (lines.empty()) return;
        AppendLines(text, std::string("\n") + word, 1);
        AppendLines(text, lines, 2);
    };
    Item::Write(text, 0);
    AppendLines(text, GetVariableLines(variables), 1);
    writeBlock("extents", m_Extents);
    writeBlock("setups", Text(*m_Setups));
    AppendLines(text, m_ScriptGeometry, 1);
    AppendLines(text, m_ScriptVias, 1);
    if (const LCCollection* layers = m_Layout->GetLayerCollection()) writeBlock("stackup", Text(*layers));
    for (const auto& definition : m_ViaDefs) definition->Write(text, 1);
    for (const auto& object : m_Layout->objects) {
        if (!object->isGone) object->Write(text, 1);
        // Text goes out once it reaches 65536 characters, so the buffer does not grow with the
        // number of objects. What remains follows after the loop.
        if (text.size() < 1 << 16) continue;  // there can be millions of objects
        out << text;
        text.clear();
    }
    out << text;
}

}  // namespace refhost
