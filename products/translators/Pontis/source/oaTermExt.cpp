/*
 * Reads and writes a terminal's place through the dot that GetPinDot finds. The getters pass its
 * result on even when it is null, whereas the setters test it first.
 */
#include "oaTermExt.h"

#include "EKUtil.h"

namespace ponx {

oaDot* oaTermExt::GetPinDot(const oaTerm* term) {
    if (!term || term->getPins().empty() || term->getPins().front().getFigs().empty()) return nullptr;
    // The first figure alone counts: a dot further back, or in another pin, is not looked for.
    return as<oaDot>(term->getPins().front().getFigs().front());
}

int oaTermExt::GetPinDotLayerId(const oaTerm* term) { return shape::mTOVLayerId.get(GetPinDot(term)); }
double oaTermExt::GetPinDotX(const oaTerm* term) { return shape::mTOVX.get(GetPinDot(term)); }
double oaTermExt::GetPinDotY(const oaTerm* term) { return shape::mTOVY.get(GetPinDot(term)); }

void oaTermExt::SetPinDotLayerId(const oaTerm* term, int layerId) {
    if (oaDot* dot = GetPinDot(term)) shape::mTOVLayerId.set(dot, layerId);
}
void oaTermExt::SetPinDotX(const oaTerm* term, double x) {
    if (oaDot* dot = GetPinDot(term)) shape::mTOVX.set(dot, x);
}
void oaTermExt::SetPinDotY(const oaTerm* term, double y) {
    if (oaDot* dot = GetPinDot(term)) shape::mTOVY.set(dot, y);
}

void oaTermExt::SetIsDeleted(oaTerm* term, bool isDeleted) {
    EnsureTOVObject_G(term);
    term::mTOVIsDeleted.set(term, isDeleted);
}

}  // namespace ponx
