#pragma once

#include <chrono>
#include <thread>

namespace Engine {

// Plays frames until another thread, a server or the disk is done. On a busy machine each may take long; only what never ends gives false.
template <class Test, class Frame>
bool PlayUntil(Test isDone, Frame playFrame) {
    auto end = std::chrono::steady_clock::now() + std::chrono::minutes(3);
    while (!isDone() && std::chrono::steady_clock::now() < end) {
        playFrame();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return isDone();
}

}  // namespace Engine
