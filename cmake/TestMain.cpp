#include <gmock/gmock.h>

// The sanitizers ask these for their settings, so that a test program started by hand reports like one under ./test.
extern "C" const char* __asan_default_options() {
    return "external_symbolizer_path=/usr/bin/llvm-symbolizer-19:detect_stack_use_after_return=1";
}
extern "C" const char* __ubsan_default_options() {
    return "external_symbolizer_path=/usr/bin/llvm-symbolizer-19:print_stacktrace=1";
}

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    return RUN_ALL_TESTS();
}
