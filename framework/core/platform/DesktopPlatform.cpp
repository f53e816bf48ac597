#include "framework/core/platform/DesktopPlatform.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <spawn.h>
#include <strings.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <vector>

#include "engine/content/Paths.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/UriUtils.h"

namespace Orvo::Utils {

namespace {

std::vector<char*> AsArguments(std::vector<std::string>& command) {
    std::vector<char*> arguments;
    for (std::string& part : command) arguments.push_back(part.data());
    arguments.push_back(nullptr);
    return arguments;
}

// Runs a program and waits until it has ended. Returns false if it doesn't exist or has failed. If output is a file descriptor, the
// program's standard output is written to it.
Engine::Task<bool> Run(std::vector<std::string> command, int output = -1) {
    posix_spawn_file_actions_t fileActions;
    posix_spawn_file_actions_init(&fileActions);
    if (output >= 0) posix_spawn_file_actions_adddup2(&fileActions, output, STDOUT_FILENO);
    else posix_spawn_file_actions_addopen(&fileActions, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
    posix_spawn_file_actions_addopen(&fileActions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    pid_t child = 0;
    int error = posix_spawnp(&child, command.front().c_str(), &fileActions, nullptr, AsArguments(command).data(), environ);
    posix_spawn_file_actions_destroy(&fileActions);
    if (error) co_return false;

    int status = 0;
    co_await Engine::Until([&] { return waitpid(child, &status, WNOHANG) != 0; });
    co_return WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

// Accepts only URLs with a scheme other than "file". Anything else could open a local file or program, or be read as an option of xdg-open.
bool IsSafeToOpen(std::string_view url) {
    std::size_t colon = url.find(':');
    if (colon == url.npos || colon == 0 || !std::isalpha(static_cast<unsigned char>(url[0]))) return false;
    if (colon == 4 && strncasecmp(url.data(), "file", colon) == 0) return false;
    return std::ranges::all_of(url.substr(0, colon), [](unsigned char c) { return std::isalnum(c) || c == '+' || c == '-' || c == '.'; });
}

std::vector<std::string> startAgain;

}  // namespace

Engine::Task<bool> DesktopPlatform::OpenUrl(std::string url) {
    bool opened = IsSafeToOpen(url) && co_await Run({"xdg-open", url});
    if (!opened) Debug::LogWarning(fmt::format("[DesktopPlatform] No program opens '{}'", url));
    co_return opened;
}

bool DesktopPlatform::ShowMessage(std::string_view message, bool longDuration) {
    std::string milliseconds = longDuration ? "3500" : "2000";
    Engine::Task<bool> shown = Run({"notify-send", "--expire-time", milliseconds, "--", Engine::Paths::ProductName, std::string(message)});
    return !shown.IsDone() || shown.Result();
}

Engine::Task<bool> DesktopPlatform::ShowNotification(std::string title, std::string text) {
    int pipeEnds[2];
    if (pipe2(pipeEnds, O_CLOEXEC | O_NONBLOCK) != 0) co_return false;
    co_await Run({"notify-send", "--app-name", Engine::Paths::ProductName, "--action", "default=" + Engine::Paths::ProductName, "--", title, text},
                 pipeEnds[1]);
    char actionName[16];
    bool wasTapped = read(pipeEnds[0], actionName, sizeof(actionName)) > 0;  // notify-send prints the action's name after a tap
    close(pipeEnds[0]);
    close(pipeEnds[1]);
    co_return wasTapped;
}

Engine::Task<ShareOutcome> DesktopPlatform::ShareText(std::string text, std::string subject, std::string) {
    bool opened = co_await OpenUrl(fmt::format("mailto:?subject={}&body={}", Core::UriUtils::Escape(subject), Core::UriUtils::Escape(text)));
    co_return opened ? ShareOutcome::Unknown : ShareOutcome::NotShared;
}

// Returns whether a running network interface other than loopback has an address. Returns true if that can't be determined.
bool DesktopPlatform::HasNetwork() const {
    ifaddrs* devices = nullptr;
    if (::getifaddrs(&devices) != 0) return true;
    bool isConnected = false;
    for (const ifaddrs* device = devices; device; device = device->ifa_next) {
        bool isIp = device->ifa_addr && (device->ifa_addr->sa_family == AF_INET || device->ifa_addr->sa_family == AF_INET6);
        isConnected |= isIp && (device->ifa_flags & IFF_RUNNING) && !(device->ifa_flags & IFF_LOOPBACK);
    }
    ::freeifaddrs(devices);
    return isConnected;
}

void DesktopPlatform::StartAgainAfterExit() {
    if (!startAgain.empty()) return;
    std::ifstream commandLine("/proc/self/cmdline");
    for (std::string part; std::getline(commandLine, part, '\0');) {
        if (part.empty() || part != LinkAtStart) startAgain.push_back(part);
    }
    std::atexit([] { execv("/proc/self/exe", AsArguments(startAgain).data()); });
}

}  // namespace Orvo::Utils
