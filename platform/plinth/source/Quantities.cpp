#include "plinth/Quantities.h"

Value ToQuantity(const AString& text) {
    const Value quantity(text, Units::kNone);
    const std::wstring_view view = text;
    const size_t end = view.rfind(L')');
    if (quantity.IsPlainNumber() || !view.starts_with(L'(') || end == view.npos) return quantity;
    const int unit = Units::GetUnitDef(text.Mid(end + 1), Units::kNoType);
    if (unit == Units::kNone) return quantity;
    // The unit belongs to the whole text only if `inside` would be stored as this same text. For "(a) * (b)nH" it would
    // not.
    const MeaninglessTexts unused(/*takesNotes=*/false);  // nobody has set such a text
    const Value inside(text.Mid(1, end - 1), unit);
    return inside.GetSIText() == text ? inside : quantity;
}
