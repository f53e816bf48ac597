#pragma once

namespace Orvo::View {

// Exists while a parent view shows or hides its children. Linking a new view to that parent logs a warning, so code that creates views
// should wait for the end of the frame.
class ViewPass {
public:
    static bool IsRunning() { return _running > 0; }

    ViewPass() { ++_running; }
    ViewPass(const ViewPass&) = delete;
    ~ViewPass() { --_running; }

private:
    static inline int _running = 0;
};

}  // namespace Orvo::View
