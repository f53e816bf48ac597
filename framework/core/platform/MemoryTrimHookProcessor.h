#pragma once

#include <string_view>

#include "engine/callbacks/Signal.h"

namespace Orvo::Utils {

// Receives memory warnings from the device. Levels range from 5, while the game is running, to 80, when the system is about to end it.
class MemoryTrimHookProcessor {
public:
    static constexpr int Background = 60;
    static constexpr int Complete = 80;

    static void ProcessTrimMemoryLevel(int level);
    static Engine::Signal<int>& OnTrimMemoryReceived();
};

// Called by the device's native code, which passes the level as a string.
class MemoryTrimCallbackReceiver {
public:
    static void OnTrimMemory(std::string_view levelRaw);
};

}  // namespace Orvo::Utils
