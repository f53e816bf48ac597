#pragma once

#include "engine/Time.h"

// The engine's clock as the battle counts, in floats.
namespace Entities::Level {

inline float Now() { return static_cast<float>(Engine::Time::Now()); }
inline float FrameSeconds() { return static_cast<float>(Engine::Time::Delta()); }
inline float StepSeconds() { return static_cast<float>(Engine::Time::FixedDelta()); }

}  // namespace Entities::Level
