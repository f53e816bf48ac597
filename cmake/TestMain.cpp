#include <execinfo.h>
#include <fmt/format.h>
#include <gmock/gmock.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <iostream>
#include <span>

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
        setenv("LC_ALL", "C.UTF-8", true);  // so that the game starts in English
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

#if !__has_feature(address_sanitizer) && !__has_feature(thread_sanitizer)  // they print the calls themselves
extern "C" const char __executable_start, etext;                           // the limits of the program's code, defined by the linker
static const std::string program = std::filesystem::read_symlink("/proc/self/exe");

// Prints calls with their lines. Allocates no memory, because the program may have crashed while it did so.
static void PrintCalls(std::span<void* const> calls) {
    static char addresses[64][24];
    const char* command[std::size(addresses) + 6] = {"llvm-symbolizer-19", "--pretty-print", "--output-style=GNU", "--obj", program.c_str()};
    const char** end = std::ranges::find(command, nullptr);
    for (std::size_t i = 0; i < calls.size(); ++i) {
        if (calls[i] < &__executable_start || calls[i] >= &etext) continue;  // in a library
        // The first address is where the program crashed. The others are where the calls return to, which can already be another line.
        auto address = static_cast<const char*>(calls[i]) - &__executable_start - (i > 0);
        *fmt::format_to(addresses[i], "{:#x}", address) = '\0';
        *end++ = addresses[i];
    }
    pid_t printer = 0;
    if (posix_spawnp(&printer, command[0], nullptr, nullptr, const_cast<char**>(command), environ) == 0) waitpid(printer, nullptr, 0);
}

static void HandleCrash(int signal) {
    std::signal(signal, SIG_DFL);
    void* calls[64];
    std::span<void* const> found(calls, backtrace(calls, std::size(calls)));
    // The first two calls are those of this function.
    if (found.size() > 2 && !testing::internal::InDeathTestChild()) PrintCalls(found.subspan(2));
    raise(signal);  // so that the program still ends with this signal
}

static void PrintCallsOfCrashes() {
    void* call = nullptr;
    backtrace(&call, 1);         // the first call allocates memory
    static char stack[1 << 16];  // a stack overflow may cause the crash
    stack_t handlerStack{.ss_sp = stack, .ss_flags = 0, .ss_size = sizeof(stack)};
    sigaltstack(&handlerStack, nullptr);
    struct sigaction crashAction = {};
    crashAction.sa_handler = HandleCrash;
    crashAction.sa_flags = SA_ONSTACK;
    for (int signal : {SIGSEGV, SIGBUS, SIGILL, SIGFPE, SIGABRT}) sigaction(signal, &crashAction, nullptr);
}
#else
static void PrintCallsOfCrashes() {}
#endif

static pid_t tester = 0;  // the process that runs the tests, until they have ended

// Otherwise, a test that ends the program with exit(0) would count as passed, and so would all tests after it.
static void FailIfEndedByTest() {
    if (getpid() != tester) return;
    std::cerr << "A test has ended the program\n";
    std::fflush(nullptr);
    _exit(1);
}

// Runs all tests. Their files are stored in a temporary folder, which is deleted at the end.
int main(int argc, char** argv) {
    PrintCallsOfCrashes();
    testing::InitGoogleMock(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new QuietLog);
    testing::UnitTest::GetInstance()->listeners().Append(new SameStart);
    std::string folder = std::filesystem::temp_directory_path() / "game-tests-XXXXXX";
    if (!mkdtemp(folder.data())) return 1;
    setenv("XDG_DATA_HOME", folder.c_str(), 1);
    setenv("TEST_TMPDIR", folder.c_str(), 1);  // returned by testing::TempDir(); the default is shared by all running test programs
    tester = getpid();
    std::atexit(FailIfEndedByTest);
    int result = RUN_ALL_TESTS();
    tester = 0;
    std::filesystem::remove_all(folder);
    return result;
}
