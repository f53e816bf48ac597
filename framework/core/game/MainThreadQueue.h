#pragma once

#include <mutex>
#include <thread>
#include <vector>

#include "engine/callbacks/Action.h"

namespace Orvo::Core {

// Passes actions from other threads to the main thread. It exists for the whole program, so that threads can use it even while there is no game root.
class MainThreadQueue {
public:
    // Starts accepting actions. The calling thread becomes the main thread.
    void Open();
    // Stops accepting actions and drops the pending ones.
    void Close();

    bool IsMainThread() const { return _mainThread == std::this_thread::get_id(); }
    void Add(Engine::Action<> action);
    void Run();

private:
    std::atomic<std::thread::id> _mainThread;
    std::mutex _mutex;
    std::vector<Engine::Action<>> _actions;
    std::atomic<bool> _isEmpty = true;  // checked without the lock, since most frames have no actions
    bool _open = false;
};

}  // namespace Orvo::Core
