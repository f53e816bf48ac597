#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/window/IBackKeyHandler.h"

namespace Orvo::View {

// Covers the screen during loading, either visibly or with an invisible overlay that only blocks touches. Both also block the back key. Requests
// are counted, so that an overlay stays until each Show has had its Hide.
class LoadingOverlayController : public AViewBehaviour, public IBackKeyHandler {
public:
    static void Describe(Engine::TypeBuilder<LoadingOverlayController>& type);

    void ShowLoadingOverlay();
    void HideLoadingOverlay();
    void ShowInvisibleLoadingOverlay();
    void HideInvisibleLoadingOverlay();
    void HandleBackKeyPress() override {}

protected:
    void OnCreate() override;

private:
    void ChangeState(bool visible);
    void TakeBackKey();

    Engine::Ref<Engine::StageObject> _loadingOverlay;
    Engine::Ref<Engine::StageObject> _loadingOverlayInvisible;
    Engine::Ref<Engine::CanvasGroup> _visibleLoadingOverlayCanvasGroup;  // if null, the overlay appears without fading
    float _fadeInOutDuration = 0;
    // The counters can be negative: an extra Hide cancels the next Show of the visible overlay. The invisible one is shown nevertheless.
    int _loadingOverlayCounter = 0;
    int _invisibleLoadingOverlayCounter = 0;
};

}  // namespace Orvo::View
