#pragma once

#include <deque>

#include "framework/ui/window/WindowDetail.h"

namespace Orvo::View {

// Owns all WindowDetail objects: unused ones, and those of loaded windows, in the order of loading.
class WindowsStorage {
public:
    using WindowState = WindowDetail::WindowState;

    WindowDetail& Take();
    void GiveBack(WindowDetail& window);

    void AddWindowDetail(WindowDetail& window) { _loaded.push_back(&window); }
    void RemoveWindowDetail(WindowDetail& window) { std::erase(_loaded, &window); }
    bool HasWindowDetail(const WindowDefinition& definition) const;
    // Returns the first pooled window of this definition that isn't in use, or null.
    WindowDetail* FindPooled(const WindowDefinition& definition) const;
    const std::vector<WindowDetail*>& Loaded() const { return _loaded; }
    std::deque<WindowDetail>& All() { return _all; }

private:
    std::deque<WindowDetail> _all;
    std::vector<WindowDetail*> _spare;
    std::vector<WindowDetail*> _loaded;
};

}  // namespace Orvo::View
