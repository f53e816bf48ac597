#include <gmock/gmock.h>

#include <cstdlib>
#include <filesystem>

#include "engine/Log.h"

// The sanitizers ask these for their settings, so that a test program started by hand reports like one under ./test.
extern "C" const char* __asan_default_options() {
    return "external_symbolizer_path=/usr/bin/llvm-symbolizer-19:detect_stack_use_after_return=1";
}
extern "C" const char* __ubsan_default_options() {
    return "external_symbolizer_path=/usr/bin/llvm-symbolizer-19:print_stacktrace=1";
}

// What goes well is no news.
class QuietLog : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override { Engine::Log::PrintFrom(Engine::LogLevel::Warning); }
};

// What the tests keep on disk stays apart from the developer's own data, and from one run to the next.
int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new QuietLog);
    std::string folder = std::filesystem::temp_directory_path() / "game-tests-XXXXXX";
    if (!mkdtemp(folder.data())) return 1;
    setenv("XDG_DATA_HOME", folder.c_str(), 1);
    setenv("TEST_TMPDIR", folder.c_str(), 1);  // testing::TempDir(), which programs that run side by side would share
    int result = RUN_ALL_TESTS();
    std::filesystem::remove_all(folder);
    return result;
}
