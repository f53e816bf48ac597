#include "framework/core/platform/FrameRateSetter.h"

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/content/Preferences.h"
#include "framework/core/events/SafeSignal.h"

namespace Orvo::Utils {

using Engine::Application;
namespace Preferences = Engine::Preferences;

namespace {

void ApplySaved() {
    int framesPerSecond = FrameRateSetter::GetDefaultSavedFPSValue();
    if (framesPerSecond > 0) Application::TargetFrameRate = framesPerSecond;
    Application::QualityLevel = Preferences::GetInt(GraphicsQualitySettingsController::CURRENT_QUALITY_ID, Application::QualityLevel);
}

const bool listens = (Application::AfterFirstScene().AddListener(ApplySaved), true);

}  // namespace

int FrameRateSetter::GetTargetFps() { return Application::TargetFrameRate; }

void FrameRateSetter::SetTargetFps(int framesPerSecond) {
    Application::TargetFrameRate = framesPerSecond;
    Preferences::SetInt(TargetFpsID, framesPerSecond);
    Engine::Guarded("Saving the frame rate", Preferences::Save);  // if saving fails, the new frame rate is still used until the game ends
    OnTargetFpsChanged().Dispatch(framesPerSecond);
}

void FrameRateSetter::SetDefaultFrameRate(int framesPerSecond) {
    if (!Preferences::Has(TargetFpsID)) Application::TargetFrameRate = framesPerSecond;
}

int FrameRateSetter::GetDefaultSavedFPSValue() { return Preferences::GetInt(TargetFpsID, DefaultSaveValue); }

Engine::Signal<int>& FrameRateSetter::OnTargetFpsChanged() {
    static SafeSignal<int> signal;
    return signal;
}

int GraphicsQualitySettingsController::CurrentQuality() { return Application::QualityLevel; }

void GraphicsQualitySettingsController::SetQualityLevel(int level) {
    if (level == Application::QualityLevel) return;
    Application::QualityLevel = level;
    Preferences::SetInt(CURRENT_QUALITY_ID, level);
    Engine::Guarded("Saving the quality", Preferences::Save);
}

}  // namespace Orvo::Utils
