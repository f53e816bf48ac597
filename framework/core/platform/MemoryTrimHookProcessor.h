#pragma once

#include <string_view>

#include "engine/callbacks/Signal.h"

namespace Orvo::Utils {

// Where the device says how badly it wants memory back: from 5, while the game runs, to 80, when the game is the next to
// be ended.
class MemoryTrimHookProcessor {
public:
    static constexpr int Background = 60;
    static constexpr int Complete = 80;

    static void ProcessTrimMemoryLevel(int level);
    static Engine::Signal<int>& OnTrimMemoryReceived();
};

// The way in for the device's own code, which has the level as a text.
class MemoryTrimCallbackReceiver {
public:
    static void OnTrimMemory(std::string_view levelRaw);
};

}  // namespace Orvo::Utils
