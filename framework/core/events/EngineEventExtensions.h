#pragma once

#include "engine/types/EngineEvent.h"

namespace Orvo::Utils {

namespace EngineEventExtensions {

// Returns a text for logs that lists the target and the function of each action, such as " Lamp: SetActive,  no target: Ring".
std::string GetSummary(const Engine::EventActions& actions);

}  // namespace EngineEventExtensions

}  // namespace Orvo::Utils
