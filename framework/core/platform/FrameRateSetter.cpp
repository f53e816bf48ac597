#include "framework/core/platform/FrameRateSetter.h"

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/content/Preferences.h"
#include "engine/input/Input.h"
#include "engine/input/InputGate.h"
#include "engine/objects/Component.h"
#include "engine/types/Type.h"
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

// Lowers the frame rate while nobody touches the screen, because that saves much of a phone's battery. For screens on which little moves by itself.
class RestingFrameRate : public Engine::Component {
public:
    static constexpr int FramesPerSecond = 30;
    static inline bool IsAtRest = false;

protected:
    void OnEnable() override {
        OnTouched();
        ListenWhileEnabled(Engine::InputGate::Touched(), {this, &RestingFrameRate::OnTouched});  // a click can be shorter than a frame
    }
    void OnFrame() override {
        constexpr double Patience = 10;  // in seconds. The animations that a touch starts are shorter
        const double now = Engine::Time::UnscaledNow();
        if (!Engine::Input::Touches().empty() || Engine::Input::IsMouseHeld() || Engine::Input::WasScrolled()) _touched = now;
        IsAtRest = now - _touched > Patience;
    }
    void OnDisable() override { IsAtRest = false; }

private:
    void OnTouched() { _touched = Engine::Time::UnscaledNow(); }

    double _touched = 0;
};
const Engine::Described<RestingFrameRate> described;

}  // namespace

int FrameRateSetter::GetTargetFps() { return Application::TargetFrameRate; }

int FrameRateSetter::GetCurrentFps() {
    return RestingFrameRate::IsAtRest ? std::min(GetTargetFps(), RestingFrameRate::FramesPerSecond) : GetTargetFps();
}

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
