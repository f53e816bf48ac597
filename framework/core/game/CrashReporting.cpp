#include "framework/core/game/CrashReporting.h"

#include <execinfo.h>
#include <fcntl.h>
#include <link.h>
#include <unistd.h>

#include <csignal>
#include <span>

#include "engine/content/Paths.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/time/DateTime.h"
#include "framework/core/versions/GameVersion.h"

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

// Returns the linker's ID of a program from its notes, in hexadecimal digits.
std::string FindBuildID(std::span<const unsigned char> notes) {
    auto aligned = [](std::size_t size) { return (size + 3) / 4 * 4; };
    while (notes.size() > sizeof(ElfW(Nhdr))) {
        const auto& note = *reinterpret_cast<const ElfW(Nhdr)*>(notes.data());
        const std::size_t content = sizeof(note) + aligned(note.n_namesz);
        if (note.n_type == NT_GNU_BUILD_ID) return fmt::format("{:02x}", fmt::join(notes.subspan(content, note.n_descsz), ""));
        notes = notes.subspan(std::min(content + aligned(note.n_descsz), notes.size()));
    }
    return "";
}

// Returns the ID of this program. tools/read-crash needs it, because the addresses of one build lead to wrong functions in another one.
std::string BuildID() {
    std::string id;
    auto readProgram = [](dl_phdr_info* program, std::size_t, void* result) {
        for (const ElfW(Phdr) & part : std::span(program->dlpi_phdr, program->dlpi_phnum)) {
            if (part.p_type != PT_NOTE) continue;
            *static_cast<std::string*>(result) +=
                FindBuildID({reinterpret_cast<const unsigned char*>(program->dlpi_addr + part.p_vaddr), part.p_memsz});
        }
        return 1;  // the program is the first entry; leaves out the libraries
    };
    dl_iterate_phdr(readProgram, &id);
    return id;
}

std::string Version() {
    const Core::GameVersion* version = Core::AGame::HasInstance() ? Core::AGame::Instance()->GetGameVersion() : nullptr;
    return version ? version->GetVersion().GetString(3, "", "") : "";
}

}  // namespace

std::filesystem::path CrashReporting::FilePath() { return Engine::Paths::PersistentData() / "crash.txt"; }

void CrashReporting::OnCreate() {
    _heading = fmt::format("Version: {}\nBuild: {}\n", Version(), BuildID());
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
    next.size = _heading.copy(next.data, std::size(next.data));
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
