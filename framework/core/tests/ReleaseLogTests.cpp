/*
 * Without VERBOSE, DEBUG_LOG must drop its argument unevaluated, so the counter stays 0.
 */
#undef VERBOSE
#include <gtest/gtest.h>

#include "framework/core/text/Debug.h"

namespace {

TEST(DebugLog, DoesNotEvaluateItsArgumentsInRelease) {
    int built = 0;
    [[maybe_unused]] auto build = [&] { return ++built; };
    DEBUG_LOG(build());
    EXPECT_EQ(built, 0);
}

}  // namespace
