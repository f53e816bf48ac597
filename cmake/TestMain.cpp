#include <gmock/gmock.h>

#include <chrono>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <iostream>

#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/math/Random.h"

// The sanitizers call these functions to get their settings, so that a test program that is started without ./test prints the same reports.
extern "C" const char* __asan_default_options() { return "external_symbolizer_path=/usr/bin/llvm-symbolizer-19:detect_stack_use_after_return=1"; }
extern "C" const char* __ubsan_default_options() { return "external_symbolizer_path=/usr/bin/llvm-symbolizer-19:print_stacktrace=1"; }

// Only prints warnings and errors, because messages about success would hide them.
class QuietLog : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override { Engine::Log::PrintFrom(Engine::LogLevel::Warning); }
};

// Starts each test at the same date with the same random numbers. The clocks only advance with the frames, so that the result doesn't depend on the
// speed of the machine. `--gtest_random_seed=7` changes the random numbers, and so does each repetition by `--gtest_repeat`.
class SameStart : public testing::EmptyTestEventListener {
    void OnTestIterationStart(const testing::UnitTest&, int round) override { GTEST_FLAG_SET(random_seed, _first + round); }
    void OnTestStart(const testing::TestInfo&) override {
        Engine::Random::Seed(GTEST_FLAG_GET(random_seed));
        setenv("TZ", "UTC", true);
        tzset();
        Engine::Time::SetWallClock([] { return Morning + std::chrono::round<Clock::duration>(Seconds(Engine::Time::UnscaledNow())); });
        Engine::Time::SetRealClock([] { return Engine::Time::UnscaledNow(); });
    }
    void OnTestEnd(const testing::TestInfo& test) override {
        if (test.result()->Failed()) std::cout << "It failed with --gtest_random_seed=" << GTEST_FLAG_GET(random_seed) << "\n";
    }
    using Clock = std::chrono::system_clock;
    using Seconds = std::chrono::duration<double>;
    static constexpr Clock::time_point Morning = std::chrono::sys_days(std::chrono::December / 24 / 2026) + std::chrono::hours(10);
    int _first = GTEST_FLAG_GET(random_seed);
};

// Runs all tests. Their files are stored in a temporary folder, which is deleted at the end.
int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new QuietLog);
    testing::UnitTest::GetInstance()->listeners().Append(new SameStart);
    std::string folder = std::filesystem::temp_directory_path() / "game-tests-XXXXXX";
    if (!mkdtemp(folder.data())) return 1;
    setenv("XDG_DATA_HOME", folder.c_str(), 1);
    setenv("TEST_TMPDIR", folder.c_str(), 1);  // returned by testing::TempDir(); the default is shared by all running test programs
    int result = RUN_ALL_TESTS();
    std::filesystem::remove_all(folder);
    return result;
}
