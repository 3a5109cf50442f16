#pragma once

#include "plinth/Value.h"

// Thin wrappers over the objects of the host. A wrapper holds one pointer, which it doesn't own and which may be null.
// With null, every operation of this library changes nothing and returns false, 0, null or an empty text. So callers
// can chain calls without a test at each step. The argument `extra` is passed on to the host unchanged.
//
//     tov::Term term(layout.FindTerminal(id));
//     if (!tov::IsSourceOrProbeType(term)) tov::SetTermBoundaryType(term, tov::k_VoltageSource);
namespace tov {
class Cell;

// Implemented by the host. `Accept` calls the function for the wrapper's own kind.
struct IObjHandler {
    virtual ~IObjHandler() = default;
    virtual bool HandleCell(Cell& cell) = 0;
};

// A wrapper is a value on the stack: it is never deleted through a base.
template <class I>
class Obj {
public:
    explicit Obj(I* object = nullptr) : m_Obj(object) {}

    virtual bool Init(I* object) { return Obj::SetObj(object); }
    virtual bool SetObj(I* object) {
        m_Obj = object;
        return true;
    }
    virtual bool Accept(IObjHandler*) { return false; }

    I* GetObj() const { return m_Obj; }
    template <class Kind>
    Kind* GetObjAs() const {  // also null if the object is of another kind
        return dynamic_cast<Kind*>(m_Obj);
    }

protected:
    I* m_Obj;
};

// The functions with which host objects return and take their quantities.
template <class I>
using ValueGetter = bool (I::*)(Value& out, bool flag) const;
template <class I>
using ValueSetter = bool (I::*)(const Value& value, int extra);

// The SI amount; 0 when the object has none.
template <class I>
double GetValueAsDouble(const std::type_identity_t<I>* object, ValueGetter<I> getter) {
    Value value;
    return object && getter && (object->*getter)(value, false) ? value.GetValue() : 0;
}

// Returns false if anything is null or the object has this quantity already. Otherwise returns what the setter returns.
template <class Wrapped, class I>
bool SetValueIfChanged(const Value* value, const Obj<Wrapped>& wrapper, int extra, ValueGetter<I> getter,
                       ValueSetter<I> setter) {
    I* object = wrapper.template GetObjAs<I>();
    if (!value || !object || !getter || !setter) return false;
    if (Value current; (object->*getter)(current, false) && current == *value) return false;
    return (object->*setter)(*value, extra);
}

}  // namespace tov
