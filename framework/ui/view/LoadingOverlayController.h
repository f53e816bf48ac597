#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/window/IBackKeyHandler.h"

namespace Engine {
class CanvasGroup;
}

namespace Orvo::View {

// Covers the screen while something loads: visibly, or only so that nothing can be touched. The back key does nothing then either. Each cover stays for as long as
// anybody still wants it, so every Show has its Hide.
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
    Engine::Ref<Engine::CanvasGroup> _visibleLoadingOverlayCanvasGroup;  // without it, the overlay doesn't fade
    float _fadeInOutDuration = 0;
    // A Hide too many is a debt that the next Show pays.
    int _loadingOverlayCounter = 0;
    int _invisibleLoadingOverlayCounter = 0;
};

}  // namespace Orvo::View
