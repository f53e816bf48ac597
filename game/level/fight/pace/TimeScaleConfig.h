#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"

namespace Entities::Level {

// The seconds in which time stops for a skill choice, and in which it continues.
class TimeScaleConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<TimeScaleConfig>& type);
    float TimeStopTweenDuration = 1;
    float TimeResumeTweenDuration = 0.3f;
};

}  // namespace Entities::Level
