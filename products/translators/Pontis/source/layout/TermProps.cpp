/*
 * Copies to a host terminal what terminals of all types have in common, and finds the solver
 * options among the properties of a term. Options are found by name in two passes: the first
 * collects the product numbers, the second the option names of one product. The values are then
 * fetched under the full name, put together again from both.
 */
#include <set>

#include "EKUtil.h"
#include "TOV/Term.h"
#include "layout/ReadTerms.h"
#include "layout/Readers.h"

namespace ponx {

namespace {

// It begins with "TOVAuto_", so IsOwnProperty_F counts solver options as ours, and they take part
// in the comparison of copies.
constexpr char k_OptionPrefix[] = "TOVAuto_SolverOption_";

// The last underscore keeps products apart: the prefix of product 1 doesn't match an option of
// product 12.
std::string GetOptionPrefix(int product) { return k_OptionPrefix + std::to_string(product) + '_'; }

// Calls use(rest of the name) for the properties of the object whose names begin with `prefix`.
template <class Use>
void ForEachNameAfter(std::string_view prefix, const oaObject* object, Use use) {
    for (const oaAppDef* def : object->getAppDefs())
        if (const std::string_view name = def->getName(); name.starts_with(prefix))
            use(AString(name.substr(prefix.size()), i18n::kUTF8));
}

void ReadSolverOptions(const LayoutView& view, tovkern::ILayoutPortBase& terminal, const oaTerm* stored) {
    std::vector<int> products;
    GetProductIdsWithSolversFromOA_F(stored, products);
    for (const int product : products) {
        std::vector<AString> names;
        // The list is new for each product, so names gathered before a failure are dropped with
        // it, and the other products are still read.
        if (!GetSolversFromOA_F(stored, product, names)) continue;
        for (const AString& name : names) {
            const oaAppDef* def =
                oaAppDef::getString(GetOptionPrefix(product) + name.UTF8(), oaKind::term, {}, /*stored=*/true);
            terminal.SetSolverOption(product, name, view.Decode(def->getString(stored)));
        }
    }
}

const Value& GetDefaultImpedance(int boundaryType) {
    // Built once, so the texts aren't parsed again for each terminal. The values approach ideal
    // sources: a current source acts as an open circuit, a voltage source as a short one.
    static const Value open(L"50000000ohm", Units::kNone), shorted(L"0.05ohm", Units::kNone),
        matched(L"50ohm", Units::kNone);
    return boundaryType == tov::k_CurrentSource ? open : boundaryType == tov::k_VoltageSource ? shorted : matched;
}

}  // namespace

bool GetProductIdsWithSolversFromOA_F(const oaObject* object, std::vector<int>& products) {
    if (!as<oaTerm>(object)) return false;
    return HandleInView("GetProductIdsWithSolversFromOA_F", false, [&] {
        std::set<int> found;
        ForEachNameAfter(k_OptionPrefix, object, [&](const AString& text) {
            AString rest;
            // "TOVAuto_SolverOption_7_Mesh" arrives here as "7_Mesh" and gives product 7. Names
            // without a number in this place are passed over.
            if (int product; text.IsNumber(product, &rest)) found.insert(product);
        });
        // Appended only after the whole walk, so a failure during the walk leaves the caller's
        // list as it was.
        products.insert(products.end(), found.begin(), found.end());
        return true;
    });
}

bool GetSolversFromOA_F(const oaObject* object, int product, std::vector<AString>& names) {
    if (!as<oaTerm>(object)) return false;
    return HandleInView("GetSolversFromOA_F", false, [&] {
        ForEachNameAfter(GetOptionPrefix(product), object, [&](AString name) { names.push_back(std::move(name)); });
        return true;
    });
}

void TermCommonProps_F(const LayoutView& view, tovkern::ILayoutPortBase& terminal, const oaTerm* stored) {
    using namespace term;
    // This has a handler of its own: if the text can't be decoded, the context stays empty and the
    // rest of the terminal is still read.
    const auto context = HandleInView("TermCommonProps_F", std::vector<AString>(),
                                      [&] { return view.Decode(mTOVRefLayerCtxt.get(stored)).TokenizeString(L":"); });
    terminal.SetReferenceLayer(mTOVRefLayerId.get(stored), context);
    terminal.SetIsDeleted(mTOVIsDeleted.get(stored));
    terminal.SetUseHierReference(mTOVUseHierRef.get(stored));
    terminal.SetIsReference(mTOVIsRef.get(stored));
    terminal.SetIsAuto(mTOVIsAuto.get(stored));
    terminal.SetIsCircuit(mTOVIsCircuit.get(stored));
    const int boundaryType = mTOVBoundaryType.get(stored);
    terminal.SetBoundaryType(boundaryType);

    const AString impedance = view.Decode(mTOVImpedance.get(stored));
    // Only the impedance has a default that depends on the boundary type; an empty amplitude is
    // passed on as it is.
    terminal.SetImpedance(impedance.empty() ? GetDefaultImpedance(boundaryType) : Value(impedance, Units::kNone));
    terminal.SetAmplitude(Value(view.Decode(mTOVAmplitude.get(stored)), Units::kNone));
    terminal.SetRLC(view.Decode(mTOVRLC.get(stored)));
    view.LoadTermProdProps(terminal, stored);
    ReadOAProp_F(view, terminal, stored);
    ReadSolverOptions(view, terminal, stored);
}

}  // namespace ponx
