#pragma once

#include <limits>

#include "engine/callbacks/Signal.h"

namespace Orvo::Utils {

// The frame rate that the player chose on this device. It is applied again after the first scene was loaded.
namespace FrameRateSetter {

inline constexpr const char* TargetFpsID = "TargetFPS";
inline constexpr int DefaultSaveValue = std::numeric_limits<int>::min();

int GetTargetFps();
// Returns the frame rate at which the game must be drawn now. It is lower while a component RestingFrameRate is at rest.
int GetCurrentFps();
void SetTargetFps(int framesPerSecond);
// Sets the frame rate if the player hasn't chosen one. Isn't saved.
void SetDefaultFrameRate(int framesPerSecond);
int GetDefaultSavedFPSValue();  // returns the saved frame rate, or DefaultSaveValue if none is saved

Engine::Signal<int>& OnTargetFpsChanged();

}  // namespace FrameRateSetter

// The graphics quality that the player chose on this device.
namespace GraphicsQualitySettingsController {

inline constexpr const char* CURRENT_QUALITY_ID = "GraphicsQuality";

int CurrentQuality();
void SetQualityLevel(int level);

}  // namespace GraphicsQualitySettingsController

}  // namespace Orvo::Utils
