#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"

namespace Entities::Level {

// The seconds in which the time slows down to a stop before a skill choice, and in which it speeds up again afterwards.
class TimeScaleConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<TimeScaleConfig>& type);
    float TimeStopTweenDuration = 1;
    float TimeResumeTweenDuration = 0.3f;
};

}  // namespace Entities::Level
