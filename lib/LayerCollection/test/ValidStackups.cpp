#include <gtest/gtest.h>

#include <optional>

#include "scratch/AssertLog.h"

namespace {

// Operations assert that they leave a valid stackup. If one does not, the test that called it fails, unless that test
// has an AssertLog of its own and takes the assertions from it.
class ValidStackups : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override { m_Log.emplace(); }
    void OnTestEnd(const testing::TestInfo&) override {
        for (const std::string& text : m_Log->Take()) EXPECT_FALSE(text.starts_with("Validate")) << text;
        m_Log.reset();
    }

    std::optional<AssertLog> m_Log;
};

[[maybe_unused]] const bool k_IsListening = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new ValidStackups);  // the list owns the listener
    return true;
}();

}  // namespace
