/*
 * Counts frames over stretches of at least six seconds, and may lower the quality after a stretch
 * with too few.
 */
#include "app/DeviceSpeed.h"

#include "engine/Application.h"
#include "engine/content/Preferences.h"
#include "framework/core/platform/FrameRateSetter.h"

namespace App {

void DeviceSpeed::Measure(double frame) {
    _played += frame;
    if (_played < IgnoredSeconds) return;
    ++_frames;
    double seconds = _played - _measureStart;
    if (seconds < MeasuredSeconds) return;
    // Over exactly 6 seconds, 119 frames are slow and 120 are not.
    bool isSlow = _frames < seconds * LowestFrameRate;
    _measureStart = _played;
    _frames = 0;
    if (isSlow && !Engine::Preferences::Has(Orvo::Utils::GraphicsQualitySettingsController::CURRENT_QUALITY_ID))
        Engine::Application::QualityLevel = 0;
}

}  // namespace App
