#pragma once

#include "engine/Time.h"

// The times of Engine::Time as float, in seconds.
namespace Entities::Level {

inline float Now() { return static_cast<float>(Engine::Time::Now()); }
inline float FrameSeconds() { return static_cast<float>(Engine::Time::Delta()); }
inline float StepSeconds() { return static_cast<float>(Engine::Time::FixedDelta()); }

}  // namespace Entities::Level
