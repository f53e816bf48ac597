#pragma once

#include "framework/core/presentation/StatePreset.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/ui/window/WindowController.h"

namespace Engine {
class Tween;
}
namespace Orvo::StateControls {
class AMultiStateBehaviour;
}

namespace Orvo::Rewards {

// Lets the things of a summary appear one after another, or all at once for who is in a hurry.
class RewardSummaryRevealController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RewardSummaryRevealController>& type);

    void SetInitialState();  // nothing can be seen yet
    void PlayRevealEffect(bool showAllAtOnce);
    Engine::Signal<> EffectCompletedSignal;

protected:
    void OnCreate() override;

private:
    void Skip();
    void OnRevealed();
    void ShowSkipButton(bool isShown) const;

    Engine::Ref<Engine::StageObject> _effectRoot;
    Engine::Ref<Engine::Button> _skipButton;  // lies over the window meanwhile
    Engine::Ref<Engine::Tween> _reveal;
    float _interval = 0.08f;
    float _duration = 0.25f;
};

// Shows what was claimed: all of it, or one thing after another. It is the player's already; when the window closes, it flies to
// the counters.
class ClaimWindowController : public View::WindowController<ClaimWindowContext> {
public:
    static constexpr std::string_view STATE_SUMMARY = "Summary", STATE_DETAILED = "Detailed";
    static void Describe(Engine::TypeBuilder<ClaimWindowController>& type);

    const RewardList& CurrentRewards() const { return _currentRewards; }
    void HandleGameEvent(std::string_view eventID, bool& stopPropagation, const std::any& param) override;

protected:
    void PrepareToOpenWindow(const ClaimWindowContext& context) override;
    void OnWindowOpened() override;
    void OnWindowClosing() override;
    Core::Param DefaultContext() const override;

    virtual void ShowSummary(bool returningFromDetailed);
    virtual void ShowRewardDetailed(const Reward& reward, bool isFromSummary);
    virtual void OnCloseClicked();  // goes on to what the player hasn't seen yet
    int RewardsLeft() const { return static_cast<int>(_rewardsQueue.size()); }

private:
    void Initialize(const ClaimWindowContext& context);
    void OnDetailedViewBackClicked() { ShowSummary(true); }
    void OnRevealEffectCompleted();
    void BindCloseButtons(Engine::Action<> action);
    void LockCloseButtons(bool isLocked);

    Engine::Ref<StateControls::AMultiStateBehaviour> _windowState;
    VisualPresets::VisualSwitcherBundle _visualSwitcher;
    Engine::Ref<StateControls::AToggleableBehaviour> _hadPopupToggle, _showCloseButtonToggle, _detailedViewButtonToggle, _chestOpeningToggle;
    std::vector<Engine::Ref<Engine::Button>> _closeButtons;
    Engine::Ref<RewardSummaryRevealController> _rewardSummaryRevealController;
    Engine::Ref<RewardInstanceDisplayController> _summaryDisplay, _detailedDisplay;
    std::string _detailedViewRevealSoundName;  // of one that comes up by itself

    RewardList _currentRewards;
    RewardList _rewardsQueue;  // still to be shown by themselves
    bool _allowSummary = true;
    bool _showsSummary = false;
};

// Shows it in passing, and goes by itself.
class SimpleClaimWindowController : public ClaimWindowController {
public:
    static void Describe(Engine::TypeBuilder<SimpleClaimWindowController>& type);

protected:
    void OnWindowOpened() override;

private:
    Engine::Task<> CloseSoon();

    float _secondsShown = 1.1f;
};

// Applies a state whenever a display on the same object shows something else.
class RewardDisplayUpdatedAction : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RewardDisplayUpdatedAction>& type);

protected:
    void OnCreate() override;

private:
    void OnDisplayChanged(ARewardDisplay&) { _statePreset.Apply(); }

    StateControls::StatePresetField _statePreset;
};

}  // namespace Orvo::Rewards
