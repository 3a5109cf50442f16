#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

#include "plinth/Block.h"
#include "plinth/Value.h"

namespace test {

// Returns the block of a packed text. A damaged text fails the test.
inline io::CBlock Unpack(const AString& text) {
    io::CBlock block;
    EXPECT_TRUE(block.Unpack(text)) << text;
    return block;
}

// The same for a text in which ' stands for the quotes.
inline io::CBlock UnpackQuoted(std::wstring text) {
    std::ranges::replace(text, L'\'', L'"');
    return Unpack(text);
}

// Counts the messages that an owner of quantities receives.
struct Listener : IReceiver {
    void ReceiveMsg(const Msg&) override { ++heard; }
    int heard = 0;
};

}  // namespace test
