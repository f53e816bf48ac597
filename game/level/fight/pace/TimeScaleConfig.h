#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "engine/types/TypeFwd.h"

namespace Entities::Level {

// How fast time stops for a choice, and how fast it goes on.
class TimeScaleConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<TimeScaleConfig>& type);
    float TimeStopTweenDuration = 1;
    float TimeResumeTweenDuration = 0.3f;
};

}  // namespace Entities::Level
