#pragma once

#include <chrono>
#include <thread>

namespace Engine {

// Runs frames until isDone returns true, for example because another thread, a server or the disk has finished. Returns false after three minutes,
// because frames can take long on a busy machine.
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
