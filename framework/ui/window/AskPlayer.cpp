/*
 * Waits until a window closes and hands on its result; a null window or an exception gives a
 * default WindowReturnData instead.
 */
#include "framework/ui/window/AskPlayer.h"

#include "framework/ui/window/WindowDetail.h"

namespace Orvo::View {

Engine::Task<WindowReturnData> AnswerOf(WindowDetail* window) {
    try {
        if (window) co_return co_await window->WaitForClosed();
    } catch (...) {
        // The window manager has already logged the error.
    }
    co_return WindowReturnData();
}

Engine::Task<std::optional<bool>> AskPlayer(WindowDefinition* window, Core::Param context) {
    WindowReturnData closed = co_await AnswerOf(window ? window->OpenWindow(context) : nullptr);
    // Null unless the result holds a bool, which keeps "no answer" distinct from false.
    const bool* answer = closed.TryCastResult<bool>();
    co_return answer ? std::optional(*answer) : std::nullopt;
}

}  // namespace Orvo::View
