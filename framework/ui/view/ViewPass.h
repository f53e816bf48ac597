#pragma once

namespace Orvo::View {

// While views show or hide their children, none can take a new one in: whoever makes views had better wait for the end of the frame.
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
