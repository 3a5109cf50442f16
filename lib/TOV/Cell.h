#pragma once

#include "TOV/Obj.h"
#include "tovkern/ICell.h"

namespace tov {

class VariableServer {  // reads design variables
public:
    // The text of the variable's value. Empty when the variable is unknown.
    virtual AString GetVariableString(const AString& name) const;
    virtual const Variable* GetVariable(const AString& name) const;
    virtual tovkern::IVariableServer* GetVariableServer() const = 0;
};

class Cell : public Obj<tovkern::ICell>, public VariableServer {
public:
    using Obj::Obj;

    bool Accept(IObjHandler* handler) override;  // returns what the handler returns
    virtual bool SetProdProp(int product, int attribute, const AString& value);
    virtual bool SetProdProp(int product, int attribute, double value);
    virtual bool SetProdProp(int product, int attribute, int value);
    tovkern::IVariableServer* GetVariableServer() const override { return m_Obj; }
};

}  // namespace tov
