/*
 * Runs a queue of feature presentations, one at a time. DisplayFeatureUnlock adds an item, and
 * PlayNextFromQueue starts it if the overlay is enabled and idle. The continue button starts the
 * flight to the target, WaitAndFinish waits for the flight and the fade, and FinishUnlock unlocks
 * the feature, sends the signal and starts the next item. In between, _current holds the item and
 * _playingUnlock keeps others from starting. SetState controls the fade, and ApplyState switches
 * input and the back key along with it.
 */
#include "framework/ui/features/FeatureUnlockOverlay.h"

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/animation/Animator.h"
#include "engine/draw/Sprite.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/core/scene/SceneComponentExtensions.h"
#include "framework/stats/features/FeatureDefinition.h"
#include "framework/stats/features/FeaturesManager.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/widgets/layouts/FoldoutLayout.h"

namespace Entities::Features {

using Engine::RectTransform;
using Engine::Vector3;
using Engine::Vector4;

// Places a rectangle exactly over another one, even if that is on a canvas of a different size.
static void PlaceOver(RectTransform& rect, const RectTransform& target) {
    const Engine::Canvas* from = Engine::Canvas::Of(target.GetObject());
    const Engine::Canvas* to = Engine::Canvas::Of(rect.GetObject());
    if (!from || !to) return;
    const Engine::Transform& fromCanvas = from->RootCanvas().GetTransform();
    const Engine::Transform& toCanvas = to->RootCanvas().GetTransform();

    // Takes the position through the space of the source canvas into that of the other. With
    // unrotated canvases at the origin and scales of 2 and 0.5, a target at x = 200 is at 100
    // within its canvas, and the rectangle is placed at x = 50.
    Vector3 position = fromCanvas.InverseTransformPoint(target.Position());
    // The fourth component is 0 so that the matrix only scales and rotates the size, without
    // adding the target's position. Dividing by the canvas scale gives the size in canvas units: a
    // width of 100 under a scale of 2 is 200 in the world and 100 again here.
    Vector3 size = Vector3(target.LocalToWorld() * Vector4(target.Size(), 0, 0)) / fromCanvas.LocalScale();
    // Both rectangles need the same pivot, or equal positions would not make them cover each
    // other. Set before the position, which refers to it.
    rect.SetPivot(target.Pivot());
    rect.SetPosition(toCanvas.TransformPoint(position));
    rect.SetSizeDelta(Engine::Vector2(Vector3(glm::inverse(rect.LocalToWorld()) * Vector4(size, 0)) * toCanvas.LocalScale()));
}

void FeatureUnlockOverlay::OnCreate() {
    AServiceManager::OnCreate();
    // Forced, because _currentState is already false and the call would otherwise return without
    // hiding the canvas group.
    SetState(false, true, true);
    StopFlyIn();
    if (_continueButton) _continueButton->Clicked.AddListener({this, &FeatureUnlockOverlay::OnContinueClicked});
}

void FeatureUnlockOverlay::DisplayFeatureUnlock(FeatureDefinition& feature, RectTransform* featureTarget) {
    // While the overlay is disabled or busy the item just waits here. OnEnable or FinishUnlock
    // picks it up.
    _featureUnlockQueue.push_back({&feature, featureTarget});
    PlayNextFromQueue();
}

void FeatureUnlockOverlay::PlayNextFromQueue() {
    if (_featureUnlockQueue.empty() || _playingUnlock || !IsActiveAndEnabled()) return;
    _current = _featureUnlockQueue.front();
    _featureUnlockQueue.pop_front();
    _playingUnlock = true;
    PlaceOverTarget();
    if (_startingStatePreset) _startingStatePreset->Apply();
    if (_current.feature) Engine::Guarded(_current.feature->Name(), [this] { Present(*_current.feature); });
    StopFlyIn();
    Play(AnimatorStates::FeatureUnlocking);
    // Stays disabled for _enableInteractionDelay, 0.5 by default, so a tap just after the overlay
    // appears doesn't dismiss it. The back key clicks the same button and is held off too.
    if (_continueButton) _continueButton->SetInteractable(false);
    Orvo::Core::SceneComponentExtensions::InvokeAfterTime(*this, {this, &FeatureUnlockOverlay::EnableContinue}, _enableInteractionDelay);
    SetState(true);
}

void FeatureUnlockOverlay::Present(const FeatureDefinition& feature) {
    if (_nameText) _nameText->SetText(feature.NameLocalized().ToString());
    if (_aboutText) _aboutText->SetText(feature.About().GetSafeLocalizedString(""));
    ShowIcon(feature);
}

void FeatureUnlockOverlay::ShowIcon(const FeatureDefinition& feature) {
    _icon.Release();
    // Also called with null, which hides the icon of the previous feature while the new one loads.
    SetIcon(feature.Icon());
    if (feature.Icon() || feature.IconFetchable().Key().empty()) return;
    _icon = feature.IconFetchable().LoadAsync();
    _icon.AddListener({this, &FeatureUnlockOverlay::OnIconLoaded});
}

void FeatureUnlockOverlay::OnIconLoaded(const Engine::LoadHandle& handle) {
    // A load that ends after another feature has taken over no longer matches _icon, and its
    // result is dropped.
    if (handle == _icon) SetIcon(_icon.Result());
}

void FeatureUnlockOverlay::SetIcon(Engine::Sprite* icon) {
    if (!_iconImage) return;
    _iconImage->SetSprite(icon);
    _iconImage->SetAlpha(icon ? 1 : 0);
}

void FeatureUnlockOverlay::EnableContinue() {
    if (_continueButton) _continueButton->SetInteractable(true);
}

void FeatureUnlockOverlay::OnContinueClicked() {
    if (_animator && _animator->CurrentState() == Engine::EnumText(AnimatorStates::FeatureUnlocking)) Play(AnimatorStates::FeatureIdle);
    // Prevents a second tap from starting WaitAndFinish twice for the same item.
    _continueButton->SetInteractable(false);
    if (_featureTargetFlyinTween && _featureTargetFlyinTween->IsPlaying()) return;
    auto* layout = _current.target ? _current.target->GetObject().GetComponentInParent<Orvo::CustomUI::FoldoutLayout>(true) : nullptr;
    // A target inside a folded layout is revealed first, so the rectangle is placed and the flight
    // started only after the layout has been told to open.
    if (layout) {
        layout->RevealForIncomingItem();
        layout->SetFoldoutState(true);
    }
    PlaceOverTarget();
    if (_featureTargetFlyinTween) _featureTargetFlyinTween->Play();
    Play(AnimatorStates::FeatureFlyIn);
    StartRoutine(WaitAndFinish());
}

Engine::Task<> FeatureUnlockOverlay::WaitAndFinish() {
    // Without a tween there is no flight, and the fade starts right away.
    while (_featureTargetFlyinTween && _featureTargetFlyinTween->IsPlaying()) {
        PlaceOverTarget();  // because the target may be moving
        co_await Engine::EndOfFrame();
    }
    co_await SetAndWaitForState(false);
    FinishUnlock();
}

void FeatureUnlockOverlay::FinishUnlock() {
    // Clears _current before anything else runs. If a listener below disables the overlay,
    // OnDisable finds no feature set and doesn't finish the same one twice.
    FeatureDefinition* feature = std::exchange(_current, {}).feature.Get();
    auto* features = Orvo::Core::AGame::Service<FeaturesManager>();
    if (feature && features) features->RecordFeatureNotification(*feature);
    // Comes before the signal, so listeners find the feature already evaluated.
    if (feature) Engine::Guarded(feature->Name(), [&] { feature->EvaluateUnlocked(); });
    FeatureUnlockOverlayFinished.Dispatch(feature);
    // Reset only after the signal. If a listener queues another feature, it waits for the call
    // below instead of starting in the middle of this one.
    _playingUnlock = false;
    PlayNextFromQueue();
}

// Finishes the current presentation. The rest of the queue continues when the overlay is enabled again. Does nothing when the game closes, because
// everything is already saved; the feature is then presented again at the next start.
void FeatureUnlockOverlay::OnDisable() {
    if (!_current.feature.WasSet() || !Engine::Application::IsPlaying()) return;
    StopFlyIn();
    SetState(false, true, true);
    FinishUnlock();
}

void FeatureUnlockOverlay::StopFlyIn() {
    if (_featureTargetFlyinTween) _featureTargetFlyinTween->Kill();
}

void FeatureUnlockOverlay::PlaceOverTarget() {
    if (_current.target && _featureTargetTransform) PlaceOver(*_featureTargetTransform, *_current.target);
}

void FeatureUnlockOverlay::Play(AnimatorStates state) {
    if (_animator) _animator->Play(Engine::EnumText(state));
}

void FeatureUnlockOverlay::SetState(bool newState, bool immediately, bool force) {
    // A repeated call for the current state is ignored, unless it is forced or is meant to cut a
    // running fade short.
    bool isNew = newState != _currentState || force;
    if (!isNew && !(immediately && IsFading())) return;
    _currentState = newState;
    if (_fadeTweener) _fadeTweener->Kill();
    if (!_canvasGroup) return;

    float alpha = newState ? 1 : 0;
    if (immediately) {
        _canvasGroup->SetAlpha(alpha);
        return ApplyState();
    }
    // Appearing takes _fadeOutDuration, 0.4 by default, and disappearing takes _fadeInDuration,
    // 0.2.
    float duration = newState ? _fadeOutDuration : _fadeInDuration;
    _fadeTweener = &Engine::Animate(*_canvasGroup, &Engine::CanvasGroup::Alpha, &Engine::CanvasGroup::SetAlpha, alpha, duration).SetUnscaled();
    // Input is taken over as soon as the overlay starts to appear, but given back only when it has
    // faded out, so taps don't reach the UI behind it while it is still visible.
    if (newState) ApplyState();
    else _fadeTweener->OnComplete({this, &FeatureUnlockOverlay::ApplyState});
}

void FeatureUnlockOverlay::ApplyState() {
    // The icon is released only here, when the overlay is hidden, because the image still shows it
    // during the fade.
    if (!_currentState) _icon.Release();
    _canvasGroup->SetInteractable(_currentState);
    _canvasGroup->SetBlocksRaycasts(_currentState);
    if (auto* screens = Orvo::Core::AGame::Service<Orvo::View::ScreenManager>()) screens->SetTakesBackKey(*this, _currentState);
}

void FeatureUnlockOverlay::HandleBackKeyPress() {
    if (_continueButton) _continueButton->Click();
}

bool FeatureUnlockOverlay::IsFading() const { return _fadeTweener && _fadeTweener->IsPlaying(); }

Engine::Task<> FeatureUnlockOverlay::SetAndWaitForState(bool newState, bool immediately, bool force) {
    SetState(newState, immediately, force);
    co_await WaitForEndOfFade();
}

// Checks _fadeTweener anew each frame. If SetState replaces the fade meanwhile, this waits for the
// new one as well; without a fade it returns at once.
Engine::Task<> FeatureUnlockOverlay::WaitForEndOfFade() {
    while (IsFading()) co_await Engine::NextFrame();
}

void FeatureUnlockOverlay::Describe(Engine::TypeBuilder<FeatureUnlockOverlay>& type) {
    using Self = FeatureUnlockOverlay;
    type.Base<ABaseServiceManager>();
    type.Field<&Self::_continueButton>().Needed("The player can't close the overlay. Set its button.");
    type.Fields<&Self::_fadeInDuration, &Self::_fadeOutDuration, &Self::_canvasGroup, &Self::_nameText, &Self::_aboutText, &Self::_iconImage,
                &Self::_featureTargetTransform, &Self::_featureTargetFlyinTween, &Self::_animator, &Self::_startingStatePreset,
                &Self::_enableInteractionDelay>();
}

}  // namespace Entities::Features
