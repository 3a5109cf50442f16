/*
 * Passes calls on to the host's objects and answers with an empty text, null or false when there
 * is none, so callers can use a wrapper without testing it first.
 */
#include "TOV/Cell.h"

namespace tov {

AString VariableServer::GetVariableString(const AString& name) const {
    const tovkern::IVariableServer* server = GetVariableServer();
    return server ? server->GetVariableString(name) : AString();
}

const Variable* VariableServer::GetVariable(const AString& name) const {
    const tovkern::IVariableServer* server = GetVariableServer();
    return server ? server->GetVariable(name) : nullptr;
}

// False can mean an empty wrapper, a null handler or that HandleCell itself returned false.
bool Cell::Accept(IObjHandler* handler) { return m_Obj && handler && handler->HandleCell(*this); }

bool Cell::SetProdProp(int product, int attribute, const AString& value) {
    return m_Obj && m_Obj->SetProdPropString(product, attribute, value);
}
bool Cell::SetProdProp(int product, int attribute, double value) {
    return m_Obj && m_Obj->SetProdPropDouble(product, attribute, value);
}
bool Cell::SetProdProp(int product, int attribute, int value) {
    return m_Obj && m_Obj->SetProdPropInt(product, attribute, value);
}

}  // namespace tov
