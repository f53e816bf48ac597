#pragma once

#include "engine/objects/DataSheet.h"
#include "framework/scheduling/timers/TimerDuration.h"
#include "framework/scheduling/timers/TimerInfo.h"

namespace Orvo::Timer {

// A timer that designers define.
class TimerPreset : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<TimerPreset>& type);

    // Starts the timer. The arguments override the preset's values. Returns false if the ID or the timer service is missing.
    bool Start(std::optional<TimerDuration> duration = std::nullopt, std::optional<std::string> param = std::nullopt) const;

    std::string TimerID;
    float Duration = 0;  // seconds
    std::string Param;
};

}  // namespace Orvo::Timer
