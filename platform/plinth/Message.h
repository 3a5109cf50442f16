#pragma once

#include <functional>
#include <variant>
#include <vector>

#include "plinth/Text.h"

// A numbered message for the user. Its text stands in the host's tables; `args` fill the gaps.
struct MorvaneMessage {
    int severity = 1, component = 1, number = 0, second = 0;
    std::vector<std::variant<AString, double>> args{};
};
using MessageReceiver = std::function<void(const MorvaneMessage&)>;
extern MessageReceiver MessageReceiver_G;  // the host listens here; may be empty
