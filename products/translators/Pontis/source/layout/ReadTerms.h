#pragma once

#include <vector>

#include "layout/LayoutView.h"

// Terminals are where a solver feeds signals in and measures them. The figures of a term's first pin, which are dots,
// refer to what the term lies on.

namespace ponx {

enum TermType : int {  // the values of a term's mTOVType, and of GetType of the host's terminal
    k_EdgeTerm = tovkern::kEdgeTerminal,
    k_PointTerm = tovkern::kPointTerminal,
    k_PortInstanceTerm = tovkern::kPortInstanceTerminal,
    k_PadstackInstanceTerm = tovkern::kPadstackInstanceTerminal,
    k_BundleTerm = tovkern::kBundleTerminal,
    k_PinGroupTerm = tovkern::kPinGroupTerminal
};

// The host object to which the last figure with a reference refers. Null without such a figure, and for edge terminals.
tovkern::IConnObj* FindTermRefConnObj_F(const oaTerm* term);

// Sets what terminals of all types have: reference layer, flags, quantities, properties, solver options.
void TermCommonProps_F(const LayoutView& view, tovkern::ILayoutPortBase& terminal, const oaTerm* term);

// A solver option is a text property of a term, "TOVAuto_SolverOption_<product>_<name>". Both functions append to the
// list, and return false for an object that isn't a term.
bool GetProductIdsWithSolversFromOA_F(const oaObject* object, std::vector<int>& products);  // ascending, each once
bool GetSolversFromOA_F(const oaObject* object, int product, std::vector<AString>& names);  // in the stored order

// Puts a terminal on the net of its padstack instance. If the instance is on no net, it is put on the terminal's net
// instead. Does nothing for a null terminal.
void SyncNetWithReference_F(tovkern::IPadstackInstanceTerminal* terminal);

}  // namespace ponx
