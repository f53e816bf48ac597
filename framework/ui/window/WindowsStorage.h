#pragma once

#include <deque>

#include "framework/ui/window/WindowDetail.h"

namespace Orvo::View {

// All details: spare ones, and those of every loaded window, open or pooled, in the order in which they were loaded.
class WindowsStorage {
public:
    using WindowState = WindowDetail::WindowState;

    WindowDetail& Take();
    void GiveBack(WindowDetail& window);

    void AddWindowDetail(WindowDetail& window) { _loaded.push_back(&window); }
    void RemoveWindowDetail(WindowDetail& window) { std::erase(_loaded, &window); }
    bool HasWindowDetail(const WindowDefinition& definition) const;
    // The first that nobody is about to open.
    WindowDetail* FindPooled(const WindowDefinition& definition) const;
    const std::vector<WindowDetail*>& Loaded() const { return _loaded; }

private:
    std::deque<WindowDetail> _all;
    std::vector<WindowDetail*> _spare;
    std::vector<WindowDetail*> _loaded;
};

}  // namespace Orvo::View
