/*
 * Moves four quantities of a vertex between the stored attributes and values that may hold
 * expressions. DoDataExchange is the guarded way in for both directions: it calls Read to fill the
 * values, and a message about a changed value leads through it to Write. Coordinates are stored
 * with the vertex itself, while all expression texts are in a separate info object, which a vertex
 * may lack.
 */
#include "layout/OAPointMgr.h"

#include "EKUtil.h"
#include "HandlerSet.h"
#include "layout/VertexList.h"
#include "plinth/Report.h"

namespace ponx {

namespace {

constexpr char k_File[] = "products/translators/Pontis/source/OAPointMgr";
constexpr AssertSource Assert{k_File};
constexpr HandlerSource Handle{k_File};

// In the messages of this class, an exception of OpenAccess looks like one of an unknown type.
template <class Body>
void HideOAExceptions(Body body) {
    // No handler elsewhere can name this local type, so the exception ends up where those of
    // unknown type do.
    struct Unknown {};
    try {
        body();
    } catch (const oaCommon::IException&) {
        throw Unknown();
    }
}

// Only an arc that is given by its height can have an expression.
double ReadHeight(const oaAppObject* info) {
    const auto [p1, p2, p3] = ArcParams::Read(info);
    // An arc given by its height uses the first parameter alone, so a value in one of the others
    // means a different form of arc.
    Assert(!IsSet_G(p2) && !IsSet_G(p3), "p2 >= NEAR_DBL_MAX && p3 >= NEAR_DBL_MAX", 41);
    return IsSet_G(p1) ? p1 : 0;
}

Value ToValue(const oaString& expression, double number) {
    if (expression.empty()) return {number, Units::kNone};
    return {AString(expression, i18n::kUTF8OrSystem), Units::kNone};
}

AString GetExpression(const Value& value) { return value.IsPlainNumber() ? AString() : value.GetValueText(); }

}  // namespace

OAPointMgr::OAPointMgr(oaAppObject* point, LayoutView* view) : mPoint(point), mView(view) {
    for (Value* value : {&mX, &mY, &mArc, &mWidth}) value->SetOwner(this);
}

bool OAPointMgr::DoDataExchange(bool read) {
    // Without a point the handler isn't even entered, so this case returns false with no report.
    return mPoint && Handle("OAPointMgr::DoDataExchange", false, [&] {
               HideOAExceptions([&] { read ? Read() : Write(); });
               return true;
           });
}

void OAPointMgr::ReceiveMsg(const Msg& message) {
    if (message.code == Msg::kValueChanged) DoDataExchange(/*read=*/false);
}

void OAPointMgr::Read() {
    using namespace pointInfo;
    const oaAppObject* info = point::mTOVInfo.get(mPoint);
    mX = ToValue(mTOVXPtzn.get(info), point::mTOVX.get(mPoint));
    mY = ToValue(mTOVYPtzn.get(info), point::mTOVY.get(mPoint));
    mWidth = ToValue(mTOVWidthPtzn.get(info), mTOVWid.get(info));
    ReadArc();
}

void OAPointMgr::ReadArc() {
    const oaAppObject* info = point::mTOVInfo.get(mPoint);
    const oaString arc = pointInfo::mTOVArcP1Ptzn.get(info);
    // The number is looked at only when there is no text, so the assertion in ReadHeight concerns
    // only arcs without an expression.
    mArc = ToValue(arc, arc.empty() ? ReadHeight(info) : 0);
}

void OAPointMgr::Write() const {
    // Only computed coordinates are written. With x = "2*w" and y = 3, a change of w from 1 to 4
    // stores 8 for x and leaves y alone. Arc and width get just their texts stored below.
    if (!mX.IsPlainNumber()) point::mTOVX.set(mPoint, mX.GetValue());
    if (!mY.IsPlainNumber()) point::mTOVY.set(mPoint, mY.GetValue());
    const bool isPlain = mX.IsPlainNumber() && mY.IsPlainNumber() && mArc.IsPlainNumber() && mWidth.IsPlainNumber();
    // If all four are plain numbers, an existing info object gets empty texts, which removes old
    // expressions, but none is created. A single expression is enough to have it created.
    if (oaAppObject* info = isPlain ? point::mTOVInfo.get(mPoint) : FindOrCreateInfo_F(mPoint))
        SetParams(info, GetExpression(mX), GetExpression(mY), GetExpression(mArc), GetExpression(mWidth));
}

bool OAPointMgr::GetParams(Value& x, Value& y, Value& arc, Value& width) const {
    return Handle("OAPointMgr::GetParams", false, [&] {
        x = mX, y = mY, arc = mArc, width = mWidth;
        return true;
    });
}

void OAPointMgr::SetParams(oaAppObject* info, const AString& x, const AString& y, const AString& arc,
                           const AString& width) {
    pointInfo::mTOVXPtzn.set(info, AStringToOAString_G(x));
    pointInfo::mTOVYPtzn.set(info, AStringToOAString_G(y));
    pointInfo::mTOVArcP1Ptzn.set(info, AStringToOAString_G(arc));
    pointInfo::mTOVWidthPtzn.set(info, AStringToOAString_G(width));
}

}  // namespace ponx
