/*
 * Declares the window of the wheel and its two helpers, the overlay and its list elements. Data
 * goes one way: the context supplies the rewards, the window passes the won ones to the overlay
 * with the transforms they come from, and the overlay passes each to an element. Control comes
 * back through the confirm button, which the window gets from the overlay.
 */
#pragma once

#include "engine/ui/Button.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "liveops/luckywheel/LuckyWheelDefinitions.h"
#include "liveops/luckywheel/LuckyWheelLayoutController.h"

namespace Orvo::Currencies {
class CurrencyDisplay;
}

namespace Entities::LuckyWheel {

// Shows one won reward. It appears from its segment.
class RewardListElement : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RewardListElement>& type);
    void Initialize(const Orvo::Rewards::Reward& reward, Engine::Transform* source);
    // The overlay passes a growing delay, so the elements appear one after another.
    void PlayAppearAnimation(float delay);

protected:
    void OnDestroy() override;

private:
    Engine::Ref<Orvo::Rewards::ARewardInstanceDisplayController> _rewardDisplay;
    Engine::Ref<Engine::Transform> _card;
    Engine::Ref<Engine::Transform> _source;
    float _duration = 0.45f;
};

// Covers the wheel after the spin, and shows the won rewards.
class RewardListOverlayController : public Engine::Component {
public:
    struct Preset {
        Orvo::Rewards::Reward Reward;
        Engine::Transform* Source;
    };
    static void Describe(Engine::TypeBuilder<RewardListOverlayController>& type);

    void Initialize(const std::vector<Preset>& presets);
    // Must follow Initialize, which sets the elements and their number.
    void PlayAppearAnimation();
    void SetDisabled();
    Engine::Button* ConfirmButton() const { return _confirmButton.Get(); }

private:
    Orvo::CustomUI::DynamicStageObjectList<RewardListElement> _elements;
    Engine::Ref<Engine::Button> _confirmButton;
    Engine::Ref<Engine::StageObject> _content;
    Orvo::Tweening::TweenAnimationField _appearAnimation;
    float _interval = 0.12f;  // seconds from one element to the next
    // Number of elements filled by the last Initialize, and so the number that PlayAppearAnimation
    // starts.
    int _count = 0;
};

// Shows a wheel whose rewards are already granted. The player starts the spin and can skip it.
class LuckyWheelWindowController : public Orvo::View::WindowController<LuckyWheelContext> {
public:
    static void Describe(Engine::TypeBuilder<LuckyWheelWindowController>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(const LuckyWheelContext& context) override;
    void OnWindowOpening() override;
    void OnWindowOpened() override;

private:
    std::vector<int> OrderOfSegments(LuckyWheelCountType countType) const;
    void OnClaimClicked();
    void OnSkipClicked();
    void OnConfirmClicked() { CloseWindow(); }
    void ShowClaimButton() { Orvo::View::SetToggle(_claimButtonToggle, true); }
    // Needs a currency display and a defined CurrencyReward; OnClaimClicked checks both.
    void CountUp(float duration);
    void ShowFullAmount();
    void OnSpinEnded();
    Engine::Task<> ShowWonRewards();

    Engine::Ref<LuckyWheelLayoutController> _layoutController;
    Engine::Ref<RewardListOverlayController> _overlayController;
    Orvo::View::ToggleRef _claimButtonToggle, _skipButtonToggle;
    Engine::Ref<Engine::Button> _claimButton, _skipButton;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _currencyRewardDisplay;
    Orvo::Tweening::EaseBundle _currencyTweenEase;

    // Set by the first click on the claim button and reset by PrepareToOpenWindow.
    bool _isSpun = false;
    // Empty until CountUp has run; skipping uses it to finish the counter early.
    Engine::Ref<Engine::Tween> _currencyTweener;
};

}  // namespace Entities::LuckyWheel
