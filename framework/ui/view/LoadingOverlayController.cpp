/*
 * Shows a visible and an invisible loading overlay, each with its own counter, so that overlapping
 * requests share one overlay. Every Show call must be paired with a Hide call of the same kind.
 * After each change of a counter, the controller tells the ScreenManager whether it takes the back
 * key, which it does while either counter is above 0.
 */
#include "framework/ui/view/LoadingOverlayController.h"

#include "engine/tween/Tween.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/core/game/AGame.h"
#include "framework/core/scene/CanvasGroupExtensions.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/screen/ScreenManager.h"

namespace Orvo::View {

void LoadingOverlayController::OnCreate() {
    AViewBehaviour::OnCreate();
    // Both overlays start inactive, whatever state they were saved in.
    if (_loadingOverlay) _loadingOverlay->SetActive(false);
    if (_loadingOverlayInvisible) _loadingOverlayInvisible->SetActive(false);
}

static void Release(int& counter, std::string_view overlay) {
    if (counter < 1) Debug::LogWarning(fmt::format("{} count is negative!", overlay));
    --counter;
}

void LoadingOverlayController::TakeBackKey() {
    // Needs the updated counters, so callers change them first. With one visible and one invisible
    // request open, hiding one of them leaves the back key taken.
    bool isShown = _loadingOverlayCounter > 0 || _invisibleLoadingOverlayCounter > 0;
    if (auto* screens = Core::AGame::Service<ScreenManager>()) screens->SetTakesBackKey(*this, isShown);
}

void LoadingOverlayController::ShowLoadingOverlay() {
    if (_loadingOverlayCounter++ == 0) ChangeState(true);
    TakeBackKey();
}

void LoadingOverlayController::HideLoadingOverlay() {
    Release(_loadingOverlayCounter, "Loading overlay");
    // Only the last Hide changes the overlay: a counter of 2 goes to 1 and nothing happens, then 1
    // goes to 0 and the overlay is hidden.
    if (_loadingOverlayCounter == 0) ChangeState(false);
    TakeBackKey();
}

void LoadingOverlayController::ShowInvisibleLoadingOverlay() {
    ++_invisibleLoadingOverlayCounter;
    if (_loadingOverlayInvisible) _loadingOverlayInvisible->SetActive(true);
    TakeBackKey();
}

void LoadingOverlayController::HideInvisibleLoadingOverlay() {
    Release(_invisibleLoadingOverlayCounter, "Invisible loading overlay");
    // Also hides the overlay if the counter is negative. Otherwise it would block all touches forever after an extra Hide.
    if (_invisibleLoadingOverlayCounter <= 0 && _loadingOverlayInvisible) _loadingOverlayInvisible->SetActive(false);
    TakeBackKey();
}

void LoadingOverlayController::ChangeState(bool visible) {
    if (!_loadingOverlay) return;
    Engine::StageObject& overlay = *_loadingOverlay;
    // Without a canvas group there is nothing to fade, so the overlay switches at once.
    if (!_visibleLoadingOverlayCanvasGroup) return overlay.SetActive(visible);

    Engine::CanvasGroup& group = *_visibleLoadingOverlayCanvasGroup;
    Engine::Tweens::KillTarget(&group);  // otherwise an earlier fade-out would deactivate the overlay at its end
    // If a Show comes during a fade-out, the overlay is still active and its alpha isn't reset.
    // Only an inactive overlay starts at 0.
    if (visible && !overlay.IsActive()) {
        overlay.SetActive(true);
        group.SetAlpha(0);
    }
    Core::CanvasGroupExtensions::DOVisible(group, visible, _fadeInOutDuration).OnComplete({&overlay, [&overlay, visible] {
                                                                                               // Deactivates the overlay only after the fade-out,
                                                                                               // which would otherwise be invisible. After a
                                                                                               // fade-in the overlay is already active.
                                                                                               overlay.SetActive(visible);
                                                                                           }});
}

void LoadingOverlayController::Describe(Engine::TypeBuilder<LoadingOverlayController>& type) {
    type.Base<AViewBehaviour>();
    type.Field("overlay", &LoadingOverlayController::_loadingOverlay)
        .FormerName("loadingOverlay")
        .Needed("[LoadingOverlayController] Loading overlay is null");
    type.Field("invisibleOverlay", &LoadingOverlayController::_loadingOverlayInvisible).FormerName("loadingOverlayInvisible");
    type.Field("canvasGroup", &LoadingOverlayController::_visibleLoadingOverlayCanvasGroup).FormerName("visibleLoadingOverlayCanvasGroup");
    type.Field("fadeDuration", &LoadingOverlayController::_fadeInOutDuration).FormerName("fadeInOutDuration");
}

}  // namespace Orvo::View
