#pragma once

#include "plinth/Exchange.h"
#include "scratch/Records.h"

// A record read from its packed text over what it held before.
template <class T>
T Read(std::wstring_view text, T record = T()) {
    io::CBlock block = test::Unpack(AString(text));
    record.DoDataExchange(block, true);
    return record;
}

template <class T>
AString Write(T record, io::CBlock block) {
    EXPECT_EQ(record.DoDataExchange(block, false), io::kReadOk);
    return block.Pack();
}
