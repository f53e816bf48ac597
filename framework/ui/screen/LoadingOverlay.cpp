/*
 * Runs the fades of an overlay and switches its content views after them. SetStateAsync is the
 * centre: it picks the animation by _currentState, waits for it or ends it, and then calls
 * ShowContent unless a newer call has taken over.
 */
#include "framework/ui/screen/LoadingOverlay.h"

#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/core/assets/IFetchableLoadable.h"

namespace Orvo::View {

using Engine::Task;

void ABaseTweenLoadingOverlay::OnCreate() {
    ApplyDestroyProtectionType();
    OnLoaded();
    // The state is already false, so without force the call would return early and the hide
    // animation would not be applied.
    SetState(false, true, true);
}

Task<> ABaseTweenLoadingOverlay::SetStateAsync(bool newState, bool immediate, bool force) {
    bool isNew = newState != _currentState || force;
    // Repeating the current state matters only if it is immediate and cuts a running fade short.
    // Otherwise the call completes at once, without waiting for that fade.
    if (!isNew && !(immediate && IsFading())) co_return;
    int token = ++_animationToken;
    if (isNew) {
        // CurrentAnimation depends on _currentState, so the old animation must be stopped before
        // the state changes.
        CurrentAnimation().Kill();
        _currentState = newState;
        if (auto* group = GetComponent<Engine::CanvasGroup>()) group->SetBlocksRaycasts(newState);
        CurrentAnimation().Play();
    }
    if (immediate) CurrentAnimation().Kill(true);
    else co_await WaitForEndOfFade();
    // If a hide (token 2) interrupts a show (token 1), the show finds 1 != 2 here and leaves the
    // content alone.
    if (token == _animationToken) co_await ShowContent();
}

Task<> ABaseTweenLoadingOverlay::ShowContent() {
    if (!_parentView) co_return;
    if (!_currentState) {
        _parentView->OnHideView(nullptr);
        co_return;
    }
    _parentView->OnShowView(nullptr);
    co_await FetchableAssets::FetchableLoadables::WaitForChildrenLoadedAsync(&_parentView->GetObject());
}

Task<> ABaseTweenLoadingOverlay::WaitForEndOfFade() {
    if (Engine::Tween* fade = CurrentAnimation().Tween()) co_await fade->Ended();
}

void ABaseTweenLoadingOverlay::Describe(Engine::TypeBuilder<ABaseTweenLoadingOverlay>& type) {
    type.Base<ABaseServiceManager>();
    type.Fields<&ABaseTweenLoadingOverlay::_showAnimation, &ABaseTweenLoadingOverlay::_hideAnimation, &ABaseTweenLoadingOverlay::_parentView>();
}

static const Engine::Described<LoadingOverlay> described;

}  // namespace Orvo::View
