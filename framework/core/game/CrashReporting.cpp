#include "framework/core/game/CrashReporting.h"

#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>

#include <csignal>

#include "engine/content/Paths.h"
#include "engine/types/Type.h"
#include "framework/core/time/DateTime.h"

namespace Orvo {

namespace {

constexpr int Signals[] = {SIGSEGV, SIGBUS, SIGILL, SIGFPE, SIGABRT};

struct CrashText {
    char data[8192];
    std::size_t size = 0;
};
CrashText texts[2];
std::atomic<int> ready = 0;  // index of the complete text; the other one is being written
char path[4096];
struct sigaction previousActions[std::size(Signals)];
bool isEnabled = false;

void Restore() {
    for (std::size_t i = 0; i < std::size(Signals); ++i) sigaction(Signals[i], &previousActions[i], nullptr);
}

void WriteReport(int signal) {
    Restore();
    int file = open(path, O_WRONLY | O_CREAT | O_TRUNC, 0600);
    if (file >= 0) {
        const CrashText& text = texts[ready];
        void* calls[64];
        if (write(file, text.data, text.size) >= 0) backtrace_symbols_fd(calls, backtrace(calls, std::size(calls)), file);
        close(file);
    }
    raise(signal);  // so that the program still ends with this signal
}

// Installs a separate stack for the signal handler, because a stack overflow may have caused the crash.
void InstallStack() {
    stack_t currentStack;
    if (sigaltstack(nullptr, &currentStack) == 0 && !(currentStack.ss_flags & SS_DISABLE)) return;
    static char stack[1 << 16];
    stack_t handlerStack{.ss_sp = stack, .ss_flags = 0, .ss_size = sizeof(stack)};
    sigaltstack(&handlerStack, nullptr);
}

}  // namespace

std::filesystem::path CrashReporting::FilePath() { return Engine::Paths::PersistentData() / "crash.txt"; }

void CrashReporting::OnCreate() {
    SetCustomKey("Started", DateTime::UtcNow().ToShortText());
    SetReportEnabled(true);
    AServiceManager::OnCreate();
}

void CrashReporting::OnDestroy() {
    SetReportEnabled(false);
    AServiceManager::OnDestroy();
}

void CrashReporting::SetCustomKey(const std::string& key, const std::string& value) {
    _keys[key] = value;
    CrashText& next = texts[1 - ready];
    next.size = 0;
    for (const auto& [name, text] : _keys) {
        next.size += fmt::format_to_n(next.data + next.size, std::size(next.data) - next.size, "{}: {}\n", name, text).size;
        next.size = std::min(next.size, std::size(next.data));
    }
    ready = 1 - ready;
}

void CrashReporting::SetReportEnabled(bool enabled) {
    if (std::exchange(isEnabled, enabled) == enabled) return;
    if (!enabled) return Restore();
    std::error_code ignored;
    std::filesystem::create_directories(FilePath().parent_path(), ignored);
    fmt::format_to_n(path, std::size(path) - 1, "{}", FilePath().string());
    void* call;
    backtrace(&call, 1);  // the first call allocates memory, which isn't possible during a crash
    InstallStack();
    struct sigaction crashAction = {};
    crashAction.sa_handler = WriteReport;
    crashAction.sa_flags = SA_ONSTACK;
    for (std::size_t i = 0; i < std::size(Signals); ++i) sigaction(Signals[i], &crashAction, &previousActions[i]);
}

static const Engine::Described<CrashReporting> described;

}  // namespace Orvo
