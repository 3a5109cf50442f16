#pragma once

#include "Schema.h"
#include "plinth/Value.h"

namespace ponx {

// The live side of a stored vertex that has expressions. It holds the vertex's quantities, bound to the variables that
// were in sight when it read them, and writes them back whenever one of these variables changes.
//
// VertexListProxy makes it. A view of the design owns it, and destroys it before the design is closed. Until then it
// serves all views of the design.
class OAPointMgr final : public IReceiver {
public:
    explicit OAPointMgr(oaAppObject* point, LayoutView* view = nullptr);
    OAPointMgr(const OAPointMgr&) = delete;
    OAPointMgr& operator=(const OAPointMgr&) = delete;

    LayoutView* GetView() const { return mView; }  // its owner

    // Reading takes an expression where one is stored, else the number. Writing stores the expressions, and for x and y
    // also their present values. False without a point, and after a failure, which is reported.
    bool DoDataExchange(bool read);
    void ReceiveMsg(const Msg& message) override;
    void ReadArc();  // reads the arc alone, so that the other expressions stay bound to their variables

    // `arc` is the height of the arc that starts here, or 0. Expressions stay bound to their variables.
    bool GetParams(Value& x, Value& y, Value& arc, Value& width) const;
    // Stores expressions; an empty text stands for none.
    static void SetParams(oaAppObject* info, const AString& x, const AString& y, const AString& arc,
                          const AString& width);

private:
    void Read();
    void Write() const;

    oaAppObject* mPoint;
    LayoutView* mView;
    Value mX, mY, mArc, mWidth;
};

}  // namespace ponx
