/*
 * Plays out a spin whose result is known before the window opens. PrepareToOpenWindow places the
 * rewards on the segments and hands the won ones to the wheel and the overlay. The segments then
 * light up, the claim button appears, and a click on it starts the spin and the currency counter.
 * The end of the spin, natural or skipped, leads through OnSpinEnded to the overlay, whose confirm
 * button closes the window.
 */
#include "engine/tasks/FrameWaits.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "liveops/luckywheel/LuckyWheelDefinitions.h"
#include "liveops/luckywheel/LuckyWheelLayoutController.h"

namespace Entities::LuckyWheel {

// Shows one won reward. It appears from its segment.
class RewardListElement : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RewardListElement>& type) {
        type.Fields<&RewardListElement::_rewardDisplay, &RewardListElement::_card>();
        type.Field<&RewardListElement::_duration>().AtLeast(0);
    }
    void Initialize(const Orvo::Rewards::Reward& reward, Engine::Transform* segment) {
        _segment = segment;
        ShowReward(_rewardDisplay, reward);
    }
    // Reads the card's current local position as the target before it moves the card to the
    // segment, so the card must be at its final place when this is called. Without a segment, the
    // card only grows in place.
    void PlayAppearAnimation(float delay) {
        if (!_card) return;
        Engine::Vector3 position = _card->LocalPosition();
        if (_segment) _card->SetPosition(_segment->Position());
        // The card stays at zero size through its delay, so a later card isn't seen waiting on its
        // segment.
        _card->SetLocalScale(Engine::Vector3(0));
        Engine::LocalMove(*_card, position, _duration).SetEase(Engine::Ease::OutCubic).SetDelay(delay);
        Engine::Scale(*_card, Engine::Vector3(1), _duration).SetEase(Engine::Ease::OutBack).SetDelay(delay);
    }

private:
    Engine::Ref<Orvo::Rewards::ARewardInstanceDisplayController> _rewardDisplay;
    Engine::Ref<Engine::Transform> _card;
    Engine::Ref<Engine::Transform> _segment;
    float _duration = 0.45f;
};

// Covers the wheel after the spin, and shows the won rewards.
class RewardListOverlayController : public Engine::Component {
public:
    struct Preset {
        Orvo::Rewards::Reward Reward;
        Engine::Transform* Source;
    };
    static void Describe(Engine::TypeBuilder<RewardListOverlayController>& type) {
        using Self = RewardListOverlayController;
        type.Fields<&Self::_elements, &Self::_confirmButton, &Self::_content, &Self::_appearAnimation>();
        type.Field<&Self::_interval>().AtLeast(0);
    }

    // Fills the overlay but leaves it hidden. _count is kept for PlayAppearAnimation, which starts
    // just the elements filled here.
    void Initialize(const std::vector<Preset>& presets) {
        _count = static_cast<int>(presets.size());
        _elements.UpdateActiveStates(_count);
        for (int i = 0; i < _count; ++i) _elements[i].Initialize(presets[i].Reward, presets[i].Source);
        SetDisabled();
    }
    void PlayAppearAnimation() {
        if (_content) _content->SetActive(true);
        if (_confirmButton) _confirmButton->SetInteractable(true);
        _appearAnimation.Play();
        // Updates the layout first, so that the elements are at their final positions.
        if (_content) Engine::Layout::RebuildNow(*_content);
        // Staggers the cards: with the default values, the third one (i = 2) starts after 0.24
        // seconds and arrives after 0.69.
        for (int i = 0; i < _count; ++i) _elements[i].PlayAppearAnimation(_interval * static_cast<float>(i));
    }
    // Blocks the confirm button as well, so that it can't close the window before
    // PlayAppearAnimation has shown the rewards.
    void SetDisabled() {
        _appearAnimation.Kill();
        if (_content) _content->SetActive(false);
        if (_confirmButton) _confirmButton->SetInteractable(false);
    }
    Engine::Button* ConfirmButton() const { return _confirmButton.Get(); }

private:
    Orvo::CustomUI::DynamicStageObjectList<RewardListElement> _elements;
    Engine::Ref<Engine::Button> _confirmButton;
    Engine::Ref<Engine::StageObject> _content;
    Orvo::Tweening::TweenAnimationField _appearAnimation;
    float _interval = 0.12f;  // seconds from one element to the next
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

    bool _isSpun = false;
    Engine::Ref<Engine::Tween> _currencyTweener;
};

void LuckyWheelWindowController::OnCreate() {
    WindowController::OnCreate();
    auto onClick = [this](Engine::Button* button, auto method) {
        if (button) button->Clicked.AddListener({this, method});
    };
    onClick(_claimButton.Get(), &LuckyWheelWindowController::OnClaimClicked);
    onClick(_skipButton.Get(), &LuckyWheelWindowController::OnSkipClicked);
    onClick(_overlayController->ConfirmButton(), &LuckyWheelWindowController::OnConfirmClicked);
}

// Returns the segment index for each position in the reward list; the won rewards take the first
// entries. For Single and Triple the order is shuffled, so the wins land anywhere. For Quintuple
// the ring only starts at a random segment, so the wins lie side by side: with 16 segments and a
// start of 14, the order begins 14, 15, 0, 1, 2.
std::vector<int> LuckyWheelWindowController::OrderOfSegments(LuckyWheelCountType countType) const {
    std::vector<int> order(_layoutController->Segments().Count());
    std::iota(order.begin(), order.end(), 0);
    if (countType != LuckyWheelCountType::Quintuple) {
        Orvo::Utils::RandomHelper::Shuffle(order);
    } else if (!order.empty()) {
        std::ranges::rotate(order, order.begin() + Orvo::Utils::RandomHelper::GlobalRng().NextInt(static_cast<int>(order.size())));
    }
    return order;
}

// Reward i goes to segment order[i]. With 8 segments and 6 rewards, order[0] to order[5] get a
// reward, and the segments order[6] and order[7] are emptied, so that they don't keep one from an
// earlier opening.
void LuckyWheelWindowController::PrepareToOpenWindow(const LuckyWheelContext& context) {
    std::vector<int> order = OrderOfSegments(context.CountType), won;
    std::vector<RewardListOverlayController::Preset> presets;
    for (int i = 0; i < std::ssize(order); ++i) {
        auto* segment = _layoutController->SegmentAt(order[i]);
        if (i >= std::ssize(context.Rewards)) {
            segment->Initialize(nullptr);
            continue;
        }
        segment->Initialize(context.Rewards[i]);
        if (i >= static_cast<int>(context.CountType)) continue;
        // won and presets stay parallel, both in the order of the reward list.
        won.push_back(order[i]);
        presets.push_back({context.Rewards[i], &segment->GetTransform()});
    }
    _layoutController->Initialize(context.CountType, won);
    _overlayController->Initialize(presets);
    // Makes the claim button work again if the window is opened more than once.
    _isSpun = false;
    if (_currencyRewardDisplay) _currencyRewardDisplay->GetObject().SetActive(false);
}

// Switches everything off without a transition, so that no state from an earlier opening is seen
// fading out. The claim button returns only when the enabling animation is complete, and the skip
// button only when the spin starts.
void LuckyWheelWindowController::OnWindowOpening() {
    _layoutController->Segments().SetAllDisabled();
    _overlayController->SetDisabled();
    Orvo::View::SetToggle(_claimButtonToggle, false, true);
    Orvo::View::SetToggle(_skipButtonToggle, false, true);
}

void LuckyWheelWindowController::OnWindowOpened() {
    _layoutController->PlayEnable().OnComplete({this, &LuckyWheelWindowController::ShowClaimButton});
}

void LuckyWheelWindowController::OnClaimClicked() {
    // exchange sets the flag and returns its old value, so a second click, for example while the
    // button is still fading out, does nothing.
    if (std::exchange(_isSpun, true)) return;
    Orvo::View::SetToggle(_claimButtonToggle, false);
    Orvo::View::SetToggle(_skipButtonToggle, true);
    // OnSpinEnded is attached to the kill and not to the completion, because a skipped spin is
    // killed and must lead to the overlay too.
    _layoutController->PlayCurrentAnimation().OnKill({this, &LuckyWheelWindowController::OnSpinEnded});
    // The counter gets the duration of the whole spin, so that both end together.
    if (CurrentContext().CurrencyReward.IsDefined() && _currencyRewardDisplay) CountUp(_layoutController->CurrentAnimation()->TotalDuration());
}

void LuckyWheelWindowController::OnSkipClicked() {
    _layoutController->SkipAnimation();
    // Brings the counter to its end to match the wheel, which already shows its final state. The
    // reference is empty if nothing was counted.
    if (_currencyTweener) _currencyTweener->Complete();
    Orvo::View::SetToggle(_skipButtonToggle, false);
}

// The tween is owned by this window and ends with it, because show uses the window's display and
// context.
void LuckyWheelWindowController::CountUp(float duration) {
    _currencyRewardDisplay->GetObject().SetActive(true);
    auto show = [this](int value) { _currencyRewardDisplay->SetAmount(CurrentContext().CurrencyReward.CopyWithValue(value)); };
    _currencyTweener = &CountSteps(*this, 0, CurrentContext().CurrencyReward.Value(), duration, _currencyTweenEase, show);
    // Sets the exact amount whichever way the tween ends.
    _currencyTweener->OnKill({this, &LuckyWheelWindowController::ShowFullAmount});
}

void LuckyWheelWindowController::ShowFullAmount() { _currencyRewardDisplay->SetAmount(CurrentContext().CurrencyReward); }

void LuckyWheelWindowController::OnSpinEnded() { ShowWonRewards(); }

Engine::Task<> LuckyWheelWindowController::ShowWonRewards() {
    Orvo::View::SetToggle(_skipButtonToggle, false);
    // With a skip, this is reached from the kill inside SkipAnimation, before the won segments are
    // lit. The pause puts the overlay after that.
    co_await Engine::Frames(2);
    _overlayController->PlayAppearAnimation();
}

void LuckyWheelWindowController::Describe(Engine::TypeBuilder<LuckyWheelWindowController>& type) {
    using Self = LuckyWheelWindowController;
    type.Base<BaseWindowController>();
    type.Field("wheel", &Self::_layoutController).Needed();
    type.Field("overlay", &Self::_overlayController);
    type.Fields<&Self::_claimButtonToggle, &Self::_skipButtonToggle, &Self::_claimButton, &Self::_skipButton, &Self::_currencyRewardDisplay,
                &Self::_currencyTweenEase>();
}

}  // namespace Entities::LuckyWheel
