#pragma once

#include <string_view>

namespace Orvo::Utils {

// The values of Engine::Application::Platform on phones and in browsers.
struct PlatformNames {
    static constexpr std::string_view Android = "AndroidPlayer";
    static constexpr std::string_view Ios = "IosPlayer";
    static constexpr std::string_view Web = "WebPlayer";
};

}  // namespace Orvo::Utils
