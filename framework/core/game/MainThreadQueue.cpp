/*
 * Hands actions over from the threads that call Add to the thread that calls Run, through a list
 * under a mutex that takes entries only between Open and Close.
 */
#include "framework/core/game/MainThreadQueue.h"

#include "engine/Log.h"

namespace Orvo::Core {

void MainThreadQueue::Open() {
    std::scoped_lock lock(_mutex);
    _mainThread = std::this_thread::get_id();
    _open = true;
}

void MainThreadQueue::Close() {
    // Declared before the lock, so that the dropped actions are destroyed after the mutex is
    // released. Their destructors may run foreign code, which could call Add.
    std::vector<Engine::Action<>> dropped;
    std::scoped_lock lock(_mutex);
    _open = false;
    dropped.swap(_actions);
}

void MainThreadQueue::Add(Engine::Action<> action) {
    std::scoped_lock lock(_mutex);
    if (!_open) return;
    _actions.push_back(std::move(action));
    _isEmpty = false;
}

void MainThreadQueue::Run() {
    if (_isEmpty) return;
    std::vector<Engine::Action<>> actions;
    {
        // The lock covers only the swap. An action may therefore call Add itself; what it adds
        // runs in the next call of Run.
        std::scoped_lock lock(_mutex);
        actions.swap(_actions);
        _isEmpty = true;
    }
    for (const Engine::Action<>& action : actions) Engine::Guarded("An action from another thread", action);
}

}  // namespace Orvo::Core
