#include "framework/ui/window/WindowSequenceAction.h"

namespace Orvo::View {

Engine::Steps WindowSequenceAction::RoutineMethod() {
    _isOpen = true;
    bool isOpening = _window && _window->OpenWindow(_context, {this, &WindowSequenceAction::OnClosed});
    if (!isOpening) _isOpen = false;
    if (!isOpening && _notOpened) _notOpened();
    while (_isOpen) co_await Engine::NextStep();
}

}  // namespace Orvo::View
