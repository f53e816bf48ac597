#include "framework/ui/window/WindowSequenceAction.h"

#include "framework/ui/window/WindowDetail.h"

namespace Orvo::View {

Engine::Steps WindowSequenceAction::RoutineMethod() {
    if (WindowDetail* window = _window ? _window->OpenWindow(_context) : nullptr) {
        Engine::Task<WindowReturnData> closed = window->WaitForClosed();
        while (!closed.IsDone()) co_await Engine::NextStep();
        if (closed.Status() == Engine::TaskStatus::Succeeded) co_return;
        closed.Error();  // marks the error as handled, because the window manager has already logged it
    }
    if (_notOpened) _notOpened();
}

}  // namespace Orvo::View
