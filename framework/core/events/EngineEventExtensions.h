#pragma once

#include "engine/types/EngineEvent.h"

namespace Orvo::Utils {

class EngineEventExtensions {
public:
    // Returns a text for logs that lists the target and the function of each action, such as " Lamp: SetActive,  no target: Ring".
    static std::string GetSummary(const Engine::EventActions& actions);
};

}  // namespace Orvo::Utils
