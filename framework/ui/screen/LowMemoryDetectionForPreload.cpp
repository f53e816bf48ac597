/*
 * Gives up preloaded screens and windows when the system reports low memory, and lets the player
 * switch preloading on or off. Two levels are kept apart: a stored preference, and a block for the
 * current session. A memory warning sets the block in any case, but changes the preference only if
 * the player has never chosen one. PreloadViewsToggleButton goes through the same static functions
 * as other callers.
 */
#include "framework/ui/screen/LowMemoryDetectionForPreload.h"

#include "engine/content/Assets.h"
#include "engine/content/Preferences.h"
#include "engine/types/Type.h"
#include "framework/core/platform/MemoryTrimHookProcessor.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/scene/SceneComponentExtensions.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/view/SingleButtonViewBehaviour.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {

using Core::AGame;
namespace MemoryTrimHookProcessor = Utils::MemoryTrimHookProcessor;

static constexpr std::string_view USER_OVERRIDE = "Preload_UserOverride";

// Either manager may be absent, in which case only the other one releases its resources.
static void CleanupPreload() {
    if (auto* windows = AGame::Service<WindowManager>()) windows->ReleasePreloadedPooledWindows();
    if (auto* screens = AGame::Service<ScreenManager>()) screens->ReleasePreloadedInactiveScreens();
}

static void SetPreferences(bool isOn) {
    ScreenManager::SetPreloadUserTurnedOn(isOn);
    WindowManager::SetPreloadUserTurnedOn(isOn);
}

// Reads only the WindowManager's setting; SetPreferences writes both settings together, so it
// stands for both.
bool LowMemoryDetectionForPreload::PreloadIsEnabled() { return WindowManager::PreloadUserTurnedOn(); }
// A missing entry reads as 0, which means that the player has not chosen yet.
bool LowMemoryDetectionForPreload::PreloadUserOverride() { return Engine::Preferences::GetInt(USER_OVERRIDE, 0) == 1; }

void LowMemoryDetectionForPreload::SetPreloadIsEnabled(bool isEnabled) {
    SetPreferences(isEnabled);
    if (!isEnabled) CleanupPreload();
    // Stores 1 for on as well as off, because the entry records that a choice was made, not which
    // one.
    Engine::Preferences::SetInt(USER_OVERRIDE, 1);
    Engine::Preferences::Save();
}

void LowMemoryDetectionForPreload::TurnOffPreloadSettingIfNotChosen() {
    // One enabled setting is enough to continue, and then both are turned off.
    if (PreloadUserOverride() || !(WindowManager::PreloadUserTurnedOn() || ScreenManager::PreloadUserTurnedOn())) return;
    Debug::LogWarning("[LowMemoryDetectionForPreload] Low memory, user has not chosen a preload setting -> turning the setting off.");
    // Doesn't use SetPreloadIsEnabled, which would record this automatic change as the player's
    // choice.
    SetPreferences(false);
}

void LowMemoryDetectionForPreload::OnCreate() {
    MemoryTrimHookProcessor::OnTrimMemoryReceived().AddListener({this, &LowMemoryDetectionForPreload::OnTrimMemory});
}

void LowMemoryDetectionForPreload::OnTrimMemory(int level) {
    constexpr int runningCritical = 15;
    // The levels are not a plain scale of severity, so the critical level of a running app is
    // compared separately. On Android, 10 (running low) and 20 (UI hidden) are ignored, while 15
    // and 80 (complete) continue.
    if (level != runningCritical && level < MemoryTrimHookProcessor::Complete) return;
    TurnOffPreloadSettingIfNotChosen();
    Debug::LogWarning("Low memory detected! Turning preload off for this session and releasing preloaded resources.", this);
    DisablePreload();
}

void LowMemoryDetectionForPreload::DisablePreload() {
    // Preloading is blocked before the cleanup, so that released resources aren't preloaded again.
    // Unloading comes last, because assets count as unused only after the screens and windows have
    // let go of them.
    WindowManager::DisablePreloadForSession();
    ScreenManager::DisablePreloadForSession();
    CleanupPreload();
    Engine::Assets::UnloadUnused();
    // Screens and windows that are still closing use their assets a little longer, so unload again.
    Core::SceneComponentExtensions::InvokeAfterTime(*this, {&Engine::Assets::UnloadUnused}, 0.2);
}

// The button for the player's setting. Its toggle is on while preloading is disabled.
class PreloadViewsToggleButton : public SingleButtonViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<PreloadViewsToggleButton>& type) {
        type.Base<SingleButtonViewBehaviour>();
        type.Field<&PreloadViewsToggleButton::_toggle>();
    }

protected:
    void OnShow() override {
        SingleButtonViewBehaviour::OnShow();
        // The setting may have changed while the button was hidden, for example after a memory
        // warning.
        UpdateToggle();
    }
    void OnButtonClicked() override {
        LowMemoryDetectionForPreload::SetPreloadIsEnabled(!LowMemoryDetectionForPreload::PreloadIsEnabled());
        UpdateToggle();
    }

private:
    void UpdateToggle() const {
        if (_toggle) _toggle->SetState(!LowMemoryDetectionForPreload::PreloadIsEnabled());
    }

    Engine::Ref<StateControls::AToggleableBehaviour> _toggle;
};

static const Engine::Described<LowMemoryDetectionForPreload> described;

}  // namespace Orvo::View
