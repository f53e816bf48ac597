#pragma once

#include <limits>

#include "engine/callbacks/Signal.h"

namespace Orvo::Utils {

// The frame rate that the player chose on this device. It is applied again once the first scene is open.
class FrameRateSetter {
public:
    static constexpr const char* TargetFpsID = "TargetFPS";
    static constexpr int DefaultSaveValue = std::numeric_limits<int>::min();

    static int GetTargetFps();
    static void SetTargetFps(int framesPerSecond);
    // For a device on which the player hasn't chosen yet; isn't remembered.
    static void SetDefaultFrameRate(int framesPerSecond);
    static int GetDefaultSavedFPSValue();  // DefaultSaveValue when none is saved

    static Engine::Signal<int>& OnTargetFpsChanged();
};

// The same for how much the device is asked to draw.
class GraphicsQualitySettingsController {
public:
    static constexpr const char* CURRENT_QUALITY_ID = "GraphicsQuality";

    static int CurrentQuality();
    static void SetQualityLevel(int level);
};

}  // namespace Orvo::Utils
