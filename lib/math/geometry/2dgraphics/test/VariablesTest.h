/*
 * Lets a test change one variable and learn how many messages that change sent to the receiver.
 */
#pragma once

#include <gtest/gtest.h>

#include "scratch/Records.h"

// Design variables, and a receiver that counts their changes.
class VariablesTest : public testing::Test {
protected:
    VariablesTest() { names.Add(table); }
    int CountMessages(const wchar_t* variable, double metres) {
        // Earlier changes must not count towards this one.
        receiver.heard = 0;
        table.Set(variable, Value(metres, Units::kDefaultLength));
        return receiver.heard;
    }

    test::Listener receiver;
    VariableTable table;
    VariableNameSpace names;
};
