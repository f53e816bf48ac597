#pragma once

#include <cstdint>

namespace Engine {

// The moments of a frame at which tasks go on, in their order. FixedStep and AfterPhysics come once per fixed step, so
// any number of times per frame.
enum class FramePhase : std::uint8_t { FixedStep, AfterPhysics, Update, LateUpdate, PostLateUpdate, EndOfFrame };

inline constexpr std::size_t FramePhaseCount = 6;

}  // namespace Engine
