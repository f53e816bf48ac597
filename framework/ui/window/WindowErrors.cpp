/*
 * Turns an exception thrown by window code into two log entries and a notice to the window
 * manager, if that service exists.
 */
#include "framework/ui/window/WindowErrors.h"

#include "framework/core/text/Debug.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {

bool WindowErrors::Guard(const WindowDetail& window, std::string_view hookName, Engine::FunctionRef<void()> code) {
    try {
        code();
        return true;
    } catch (const std::exception&) {
        Report(window, hookName, std::current_exception());
        return false;
    }
}

void WindowErrors::Report(const WindowDetail& window, std::string_view hookName, const std::exception_ptr& error) {
    Debug::LogException(error);
    Debug::LogError(fmt::format("{}ERROR caught in window {}{}", WindowManager::LogHeader, window.ID(), hookName));
    // DispatchException throws again if _rethrowErrorInWindows is set, and Guard then lets the
    // exception out instead of returning false.
    if (auto* windows = Core::AGame::Service<WindowManager>()) windows->DispatchException(error);
}

}  // namespace Orvo::View
