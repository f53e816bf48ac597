#pragma once

#include "engine/objects/DataSheet.h"
#include "framework/scheduling/timers/TimerInfo.h"

namespace Orvo::Timer {

// A timer as designers set it up.
class TimerPreset : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<TimerPreset>& type);

    // False without a name or the timer service. What is given goes before what the designers set.
    bool Start(std::optional<TimerDuration> duration = std::nullopt, std::optional<std::string> param = std::nullopt) const;

    std::string TimerID;
    float Duration = 0;  // seconds
    std::string Param;
};

}  // namespace Orvo::Timer
