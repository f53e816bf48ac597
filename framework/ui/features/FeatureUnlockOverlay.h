#pragma once

#include <deque>

#include "engine/content/Assets.h"
#include "framework/core/Fwd.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/AServiceManager.h"
#include "framework/ui/window/IBackKeyHandler.h"

namespace Entities::Features {

class FeatureDefinition;

// Presents newly unlocked features one after another. Each fades in over the whole screen, waits for a tap, and flies to its place in the UI. The
// feature counts as unlocked only after that.
class FeatureUnlockOverlay : public Orvo::Core::AServiceManager<FeatureUnlockOverlay>, public Orvo::View::IBackKeyHandler {
public:
    static void Describe(Engine::TypeBuilder<FeatureUnlockOverlay>& type);

    // featureTarget is the feature's place in the UI, or null if it has none.
    void DisplayFeatureUnlock(FeatureDefinition& feature, Engine::RectTransform* featureTarget = nullptr);
    Orvo::Utils::SafeSignal<FeatureDefinition*> FeatureUnlockOverlayFinished;

    bool CurrentState() const { return _currentState; }
    virtual void SetState(bool newState, bool immediately = false, bool force = false);
    Engine::Task<> SetAndWaitForState(bool newState, bool immediately = false, bool force = false);
    Engine::Task<> WaitForEndOfFade();
    bool IsFading() const;
    bool IsVisible() const { return _currentState || IsFading(); }
    void HandleBackKeyPress() override;  // clicks the continue button, which does nothing while it is disabled

protected:
    void OnCreate() override;
    void OnEnable() override { PlayNextFromQueue(); }
    void OnDisable() override;

private:
    enum class AnimatorStates { FeatureUnlocking = 0, FeatureIdle = 1, FeatureFlyIn = 2 };
    struct FeatureUnlockQueueItem {
        Engine::Ref<FeatureDefinition> feature;
        Engine::Ref<Engine::RectTransform> target;
    };

    void PlayNextFromQueue();
    void Present(const FeatureDefinition& feature);
    void ShowIcon(const FeatureDefinition& feature);
    void OnIconLoaded(const Engine::LoadHandle& handle);
    void SetIcon(Engine::Sprite* icon);
    void EnableContinue();
    void OnContinueClicked();
    Engine::Task<> WaitAndFinish();
    void FinishUnlock();
    void StopFlyIn();
    void PlaceOverTarget();
    void Play(AnimatorStates state);
    void ApplyState();

    float _fadeInDuration = 0.2f;
    float _fadeOutDuration = 0.4f;
    float _enableInteractionDelay = 0.5f;
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<Engine::Text> _nameText;
    Engine::Ref<Engine::Text> _aboutText;
    Engine::Ref<Engine::Image> _iconImage;
    Engine::Ref<Engine::Button> _continueButton;
    Engine::Ref<Engine::RectTransform> _featureTargetTransform;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _featureTargetFlyinTween;
    Engine::Ref<Engine::Animator> _animator;
    Engine::Ref<Orvo::StateControls::StatePresetBehaviour> _startingStatePreset;

    std::deque<FeatureUnlockQueueItem> _featureUnlockQueue;
    FeatureUnlockQueueItem _current;
    bool _playingUnlock = false;
    bool _currentState = false;
    Engine::Ref<Engine::Tween> _fadeTweener;
    Engine::AssetHandle<Engine::Sprite> _icon;
};

}  // namespace Entities::Features
