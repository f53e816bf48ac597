#pragma once

#include "framework/core/Fwd.h"
#include "framework/core/presentation/StatePreset.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/ui/window/WindowController.h"

namespace Orvo::Rewards {

// Shows the items of a reward summary by scaling them up after `delay` seconds, one after another or all at once. A tap on the skip button completes the animation.
class RewardSummaryRevealController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RewardSummaryRevealController>& type);

    void SetInitialState();  // hides all items
    void PlayRevealEffect(bool showAllAtOnce, float delay = 0);
    Engine::Signal<> EffectCompletedSignal;

protected:
    void OnCreate() override;

private:
    void Skip();
    void OnRevealed();
    void ShowSkipButton(bool isShown) const;

    Engine::Ref<Engine::StageObject> _effectRoot;
    Engine::Ref<Engine::Button> _skipButton;  // covers the whole window while the items appear one after another
    Engine::Ref<Engine::Tween> _reveal;
    float _interval = 0.08f;
    float _duration = 0.25f;
};

// Shows claimed rewards, as a summary or one by one. The player already owns them. When the window closes, the currencies fly to their counters.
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
    void OnWindowClosed(bool onPreload) override;
    bool IgnoresEarlyTaps() const override { return false; }  // players tap quickly through their rewards
    Core::Param DefaultContext() const override;

    virtual void ShowSummary(bool returningFromDetailed);
    virtual void ShowRewardDetailed(const Reward& reward, bool isFromSummary);
    virtual void OnCloseClicked();  // shows the next reward of the queue, or closes the window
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
    float _chestOpeningSeconds = 0;            // the time until an opening chest shows its content
    std::string _detailedViewRevealSoundName;  // played when a reward is shown in detail without a tap on it

    RewardList _currentRewards;
    RewardList _rewardsQueue;  // rewards that are still to be shown one by one
    bool _allowSummary = true;
    bool _showsSummary = false;
};

}  // namespace Orvo::Rewards
