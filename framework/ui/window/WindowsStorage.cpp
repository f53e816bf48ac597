/*
 * Reuses WindowDetail objects: Take prefers a spare one and otherwise appends to a deque, which
 * never moves its elements, so the pointers in _spare and _loaded stay valid.
 */
#include "framework/ui/window/WindowsStorage.h"

namespace Orvo::View {

WindowDetail& WindowsStorage::Take() {
    if (_spare.empty()) return _all.emplace_back();
    WindowDetail& window = *_spare.back();
    _spare.pop_back();
    return window;
}

// Call this once per Take: a window given back twice would be in _spare twice, and two later
// callers would share it.
void WindowsStorage::GiveBack(WindowDetail& window) {
    window.Recycle();
    _spare.push_back(&window);
}

bool WindowsStorage::HasWindowDetail(const WindowDefinition& definition) const {
    return std::ranges::any_of(_loaded, [&](const WindowDetail* window) { return window->GetWindowDefinition() == &definition; });
}

WindowDetail* WindowsStorage::FindPooled(const WindowDefinition& definition) const {
    for (WindowDetail* window : _loaded) {
        if (window->GetWindowDefinition() == &definition && window->IsFree() && window->GetWindowController()) return window;
    }
    return nullptr;
}

}  // namespace Orvo::View
