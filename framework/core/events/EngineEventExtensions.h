#pragma once

#include "engine/types/EngineEvent.h"

namespace Orvo::Utils {

class EngineEventExtensions {
public:
    // Returns the actions that designers have bound, for logs: " Lamp: SetActive,  no target: Ring".
    static std::string GetSummary(const Engine::EventActions& actions);
};

}  // namespace Orvo::Utils
