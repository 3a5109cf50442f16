#pragma once

#include "plinth/Exchange.h"
#include "scratch/Records.h"

// Reads a packed text into `record`, which keeps what the text lacks.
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
