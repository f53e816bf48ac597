#pragma once

#include <limits>

#include "engine/callbacks/Signal.h"

namespace Orvo::Utils {

// The frame rate that the player chose on this device. It is applied again after the first scene was loaded.
class FrameRateSetter {
public:
    static constexpr const char* TargetFpsID = "TargetFPS";
    static constexpr int DefaultSaveValue = std::numeric_limits<int>::min();

    static int GetTargetFps();
    static void SetTargetFps(int framesPerSecond);
    // Sets the frame rate if the player hasn't chosen one. Isn't saved.
    static void SetDefaultFrameRate(int framesPerSecond);
    static int GetDefaultSavedFPSValue();  // returns the saved frame rate, or DefaultSaveValue if none is saved

    static Engine::Signal<int>& OnTargetFpsChanged();
};

// The graphics quality that the player chose on this device.
class GraphicsQualitySettingsController {
public:
    static constexpr const char* CURRENT_QUALITY_ID = "GraphicsQuality";

    static int CurrentQuality();
    static void SetQualityLevel(int level);
};

}  // namespace Orvo::Utils
