#pragma once

#include <string_view>

#include "engine/callbacks/Signal.h"

namespace Orvo::Utils {

// Receives memory warnings from the device. Levels range from 5, while the game is running, to 80, when the system is about to end it.
namespace MemoryTrimHookProcessor {

inline constexpr int Background = 60;
inline constexpr int Complete = 80;

void ProcessTrimMemoryLevel(int level);
Engine::Signal<int>& OnTrimMemoryReceived();

}  // namespace MemoryTrimHookProcessor

// Called by the device's native code, which passes the level as a string.
namespace MemoryTrimCallbackReceiver {

void OnTrimMemory(std::string_view levelRaw);

}  // namespace MemoryTrimCallbackReceiver

}  // namespace Orvo::Utils
