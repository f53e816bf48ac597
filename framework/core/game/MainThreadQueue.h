#pragma once

#include <mutex>
#include <thread>
#include <vector>

#include "engine/callbacks/Action.h"

namespace Orvo::Core {

// Carries work from other threads to the main one. It outlives every game root, so no thread ever comes too late.
class MainThreadQueue {
public:
    // The calling thread is the main one from now on.
    void Open();
    // Takes nothing more, and drops what has not run.
    void Close();

    bool IsMainThread() const { return _mainThread == std::this_thread::get_id(); }
    void Add(Engine::Action<> action);
    void Run();

private:
    std::atomic<std::thread::id> _mainThread;
    std::mutex _mutex;
    std::vector<Engine::Action<>> _actions;
    std::atomic<bool> _isEmpty = true;  // spares most frames the lock
    bool _open = false;
};

}  // namespace Orvo::Core
