/*
 * Names the platforms, so that code can choose its behavior by comparing strings.
 */
#pragma once

#include <string_view>

namespace Orvo::Utils {

// The values of Engine::Application::Platform.
struct PlatformNames {
    static constexpr std::string_view Android = "AndroidPlayer";
    static constexpr std::string_view Ios = "IosPlayer";
    static constexpr std::string_view Web = "WebPlayer";
    static constexpr std::string_view Linux = "LinuxPlayer";
    // Not derived from the constants above, so a new platform must be added here too.
    static constexpr std::string_view All[] = {Android, Ios, Web, Linux};
};

}  // namespace Orvo::Utils
