/*
 * Creates and owns the cells and the component and padstack definitions, finds definitions by id,
 * and writes the whole database to a stream. Creation first asks the optional refuse hook where
 * there is one, then takes an id, then stores the object and returns a bare pointer to it. The
 * message sink at the end works apart from this: it counts and logs reports.
 */
#include "refhost/Database.h"

#include <ostream>

namespace refhost {

AString ComponentDef::GetCosimDefName(int id) const {
    const auto entry = m_CosimDefs.find(id);
    return entry == m_CosimDefs.end() ? AString() : entry->second;
}

void Database::AddComponentDef(int uid, const AString& name, const std::map<int, AString>& cosimDefs) {
    // A second call with the same uid destroys the earlier definition, which ends the pointers
    // that FindComponentDef returned for it.
    m_ComponentDefs[uid] = std::make_unique<ComponentDef>(uid, name, cosimDefs);
}

tovkern::ICell* Database::CreateCell(bool readOnly, const AString& name, int uid) {
    if (refuse && refuse(Cell::k_Word, uid)) return nullptr;
    m_Cells.push_back(std::make_unique<Cell>(*this, m_CellIds.Take(uid), name, readOnly));
    return m_Cells.back().get();
}

tovkern::IComponentDef* Database::FindComponentDef(int uid) const {
    const auto entry = m_ComponentDefs.find(uid);
    return entry == m_ComponentDefs.end() ? nullptr : entry->second.get();
}

LCLayer* Database::FindReferencedLayer(int id) const {
    const auto entry = referencedLayers.find(id);
    return entry == referencedLayers.end() ? nullptr : entry->second;
}

tovkern::IPadstackDef* Database::CreateDefinition(const AString& name, const AString& library, int uid) {
    if (refuse && refuse(PadstackDef::k_Word, uid)) return nullptr;
    const int id = m_PadstackDefIds.Take(uid);
    m_PadstackDefs.push_back(std::make_unique<PadstackDef>(id, name, library));
    // The key is the id that was taken, not the uid, which may be -1. If an id comes twice, both
    // definitions stay in the list and are written, but a lookup finds the later one.
    m_PadstackDefsById.insert_or_assign(id, m_PadstackDefs.back().get());
    return m_PadstackDefs.back().get();
}

tovkern::IPadstackDef* Database::GetDefinitionByUId(int uid) const {
    const auto entry = m_PadstackDefsById.find(uid);
    return entry == m_PadstackDefsById.end() ? nullptr : entry->second;
}

void Database::Write(std::ostream& out) const {
    // Lines begin with their line end, so this first one has none and the last one is closed at
    // the very end.
    std::string text = "host " + Text(m_Version.first) + '.' + Text(m_Version.second);
    // Table 1, product 2, attribute 7 gives a line that starts with "propdef 1 2/7 ", followed by
    // the value in the form for its type.
    for (size_t kind = 0; kind < m_ProdPropTables.size(); ++kind)
        for (size_t product = 0; product < m_ProdPropTables[kind].size(); ++product)
            for (const auto& [attribute, value] : m_ProdPropTables[kind][product])
                text += "\npropdef " + Text(kind) + ' ' + Text(product) + '/' + Text(attribute) + ' ' +
                        (value.type == value.kInt      ? PropertyText(value.integer)
                         : value.type == value.kDouble ? PropertyText(value.real)
                                                       : PropertyText(value.text));
    AppendLines(text, GetVariableLines(m_Variables.variables), 0);
    for (const auto& definition : m_PadstackDefs) definition->Write(text, 0);
    // Cells write straight to the stream, so the text gathered so far must go out before them.
    out << text;
    for (const auto& cell : m_Cells) cell->Write(out);
    out << '\n';
}

void MessageSink::Report(const std::string& message, int severity, const char* file, int line, bool* /*siteFlag*/) {
    const bool isError = severity >= k_Error;
    // Every severity below k_Error counts as a warning.
    ++(isError ? errors : warnings);
    const std::string entry =
        std::string(isError ? "error " : "warning ") + file + ':' + std::to_string(line) + ": " + message + '\n';
    text += entry;
    if (m_Print) *m_Print << entry;
}

}  // namespace refhost
