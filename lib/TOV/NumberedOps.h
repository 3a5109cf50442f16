#pragma once

// Some operations of host objects have a number in place of a name, and only the host knows what they do. These
// functions call them on objects of any type. They return false or null when an object is null.
namespace tov {

bool TestOps12Not2Not3(auto* object) { return object && object->Op12() && !object->Op2() && !object->Op3(); }

bool ForwardOp7IfArg(auto* object, auto* argument, auto&& second, auto&& third) {
    if (!object || !argument) return false;
    object->Op7(argument, second, third);
    return true;
}

auto* ChainLookup(auto* object) {
    constexpr int k_Wanted = 11;
    auto* first = object ? object->Op2() : nullptr;
    auto* second = first ? first->Op20(k_Wanted) : nullptr;
    return second ? second->Op191() : nullptr;
}

auto* ChainLookupVia42(auto* object) { return ChainLookup(object ? object->Op42() : nullptr); }

}  // namespace tov
