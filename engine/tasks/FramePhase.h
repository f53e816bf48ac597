#pragma once

#include <cstdint>

namespace Engine {

// The phases of a frame in which tasks are resumed, in their order. FixedStep and AfterPhysics run once for each fixed step, so they can run several
// times or not at all in one frame.
enum class FramePhase : std::uint8_t { FixedStep, AfterPhysics, Update, LateUpdate, PostLateUpdate, BeforeDrawing, EndOfFrame };

inline constexpr std::size_t FramePhaseCount = 7;

}  // namespace Engine
