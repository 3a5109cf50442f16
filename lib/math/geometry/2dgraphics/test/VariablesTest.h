#pragma once

#include <gtest/gtest.h>

#include "plinth/Value.h"

// Design variables, and somebody who hears when they change.
class VariablesTest : public testing::Test {
protected:
    VariablesTest() { names.Add(table); }
    int CountMessages(const wchar_t* variable, double metres) {
        receiver.count = 0;
        table.Set(variable, Value(metres, Units::kDefaultLength));
        return receiver.count;
    }

    struct Counter : IReceiver {
        void ReceiveMsg(const Msg&) override { ++count; }
        int count = 0;
    } receiver;
    VariableTable table;
    VariableNameSpace names;
};
