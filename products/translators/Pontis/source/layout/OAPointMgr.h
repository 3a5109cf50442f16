#pragma once

#include "Schema.h"
#include "plinth/Value.h"

namespace ponx {

// The live side of a stored vertex that has expressions. It holds the vertex's quantities, bound to the variables that
// were in sight when it read them, and writes them back whenever one of those changes.
//
// VertexListProxy makes it. A view of the design owns it, and ends it before the design is closed; until then it serves
// all views.
class OAPointMgr final : public IReceiver {
public:
    explicit OAPointMgr(oaAppObject* point, LayoutView* view = nullptr);
    OAPointMgr(const OAPointMgr&) = delete;
    OAPointMgr& operator=(const OAPointMgr&) = delete;

    LayoutView* GetView() const { return mView; }  // its owner

    // Reading takes an expression where one is stored, else the number. Writing stores the expressions, and the present
    // numbers of those of x and y. False without a point, and after a failure that was reported.
    bool DoDataExchange(bool read);
    void ReceiveMsg(const Msg& message) override;
    void ReadArc();  // and nothing else, so that the other expressions stay bound to their variables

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
