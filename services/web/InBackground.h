#pragma once

#include <functional>
#include <future>

#include "engine/tasks/FrameWaits.h"
#include "framework/saving/SavingManager.h"

namespace Orvo::Utils {

// Returns a value that is calculated on another thread, so that no frame takes long. `make` must not use objects of the game, so it has to own all its
// data. If saves aren't written in the background, it runs within the frame. Otherwise the caller continues in a later frame, even if the thread is
// quick, so that its speed doesn't decide what happens first.
template <class T>
Engine::Task<T> InBackground(std::function<T()> make) {
    // A thread of its own, because new images wait for the common one (Engine::Background). If none can be started, the value is calculated by get().
    bool isElsewhere = Saving::SavingManager::WritesInBackground;
    std::launch policy = isElsewhere ? std::launch::async | std::launch::deferred : std::launch::deferred;
    // The thread also destroys `make` and its data, because that takes long for large ones.
    std::future<T> value = std::async(policy, [make = std::move(make)]() mutable { return std::exchange(make, nullptr)(); });
    if (isElsewhere) co_await Engine::NextFrame();
    while (value.wait_for(std::chrono::seconds(0)) == std::future_status::timeout) co_await Engine::NextFrame();
    co_return value.get();
}

}  // namespace Orvo::Utils
