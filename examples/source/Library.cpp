/*
 * Creates a library with its technology database, keeps the designs added to it, and writes them
 * out together at the end.
 */
#include "Library.h"

namespace ponx::example {

oaScalarName Library::GetName(DesignLib::Kind kind) {
    return AStringToOAString_G(AString(DesignLib::GetNamePrefix(kind)) + L"1");
}

Library::Library(const AString& database, DesignLib::Kind kind)
    : m_Lib(oaLib::create(GetName(kind), database.UTF8() + GetName(kind))),
      m_Tech(oaTech::create(m_Lib)),
      m_List(database.UTF8() + DesignLib::GetListName(kind)) {
    m_List.members.push_back({GetName(kind), GetName(kind)});  // a relative path, so that the database can be moved
}

oaDesign* Library::AddCell(const oaScalarName& name, int id) {
    // Kept in the list because Save writes only the designs found there.
    oaDesign* design = m_Designs.emplace_back(oaDesign::create(m_Lib->getName(), name, k_View));
    design::mTOVUId.set(design, id);
    return design;
}

// Technology and designs are saved while the library is still open.
void Library::Save() {
    m_Tech->save();
    for (oaDesign* design : m_Designs) design->save();
    m_Lib->close();
    m_List.save();
}

}  // namespace ponx::example
