/*
 * Connects the modules of a season's lucky draw to their views. One component hands its module to
 * the controller of the wheel and later replaces it with null, another opens the window on a
 * click, and a third shows the progress rewards. On each refresh, the third reads the progress,
 * the rewards and their claim states from its module and fills one display of its list for each
 * reward.
 */
#include "engine/types/Type.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/widgets/progress/ProgressBars.h"
#include "liveops/seasons/SeasonComponents.h"
#include "liveops/seasons/luckydraw/LuckyDrawController.h"
#include "liveops/seasons/luckydraw/LuckyDrawProgressRewardsModule.h"

// Season components for the lucky draw.
namespace Entities::Seasonality {

// Shows the wheel of a season's lucky draw.
class LuckyDrawModuleComponent : public Orvo::Seasonality::ASeasonModuleComponent<LuckyDrawModule> {
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawModuleComponent>& type) {
        type.Base<ABaseSeasonModuleComponent>();
        type.Field("view", &LuckyDrawModuleComponent::_viewController).Needed();
    }

protected:
    void InitializeModule() override {
        if (_viewController) _viewController->SetModule(Module());
    }
    void TerminateModule() override {
        // With null, the controller ends its subscriptions to the old module, so it no longer
        // reacts to changes of a season that it has stopped showing.
        if (_viewController) _viewController->SetModule(nullptr);
    }

private:
    Engine::Ref<LuckyDrawController> _viewController;
};

// A button that opens the window of the lucky draw.
class OpenLuckyDrawWindow : public Orvo::Seasonality::ASeasonModuleComponent<LuckyDrawModule> {
public:
    static void Describe(Engine::TypeBuilder<OpenLuckyDrawWindow>& type) {
        type.Base<ABaseSeasonModuleComponent>();
        type.Field<&OpenLuckyDrawWindow::_openButton>().Needed();
    }

protected:
    // The click goes straight to the module, so this class needs no handler of its own.
    void InitializeModule() override { ListenToClicks(_openButton, {Module(), &LuckyDrawModule::OpenLuckyDrawWindow}); }

private:
    Engine::Ref<Engine::Button> _openButton;
};

// Shows one progress reward: the number of draws it needs, its claim state and the reward itself.
// Remembers the generator whose reward it shows, so that a refresh doesn't build the same reward
// again.
class LuckyDrawProgressRewardDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawProgressRewardDisplay>& type) {
        type.Field<&LuckyDrawProgressRewardDisplay::_requiredDrawsText>();
        type.Field("rewardDisplay", &LuckyDrawProgressRewardDisplay::_rewardDisplayController);
        type.Field("state", &LuckyDrawProgressRewardDisplay::_claimStateController).Shows<Orvo::Rewards::ClaimState>();
    }
    void SetData(const LuckyDrawProgressRewardsModule::RewardEntry& entry, Orvo::Rewards::ClaimState state) {
        Orvo::View::SetNumber(_requiredDrawsText, entry.RequiredDraws);
        if (_claimStateController) _claimStateController->ApplyState(state);
        // The number and the state are set before this return, because they can change while the
        // generator stays the same.
        if (!_rewardDisplayController || !entry.RewardGenerator || _generator == entry.RewardGenerator.Get()) return;
        _generator = entry.RewardGenerator.Get();
        // The display may still hold the reward of another entry, because the list fills its
        // displays by index on each refresh.
        _rewardDisplayController->CleanDisplay();
        _rewardDisplayController->DisplayRewardGenerator(*_generator);
    }

private:
    Orvo::View::TextRef _requiredDrawsText;
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _rewardDisplayController;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _claimStateController;
    Engine::Ref<const Orvo::Rewards::ARewardGenerator> _generator;  // the generator whose reward is shown
};

// Shows the rewards for reaching a number of draws.
class LuckyDrawProgressRewardsComponent : public Orvo::Seasonality::ASeasonModuleComponent<LuckyDrawProgressRewardsModule> {
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawProgressRewardsComponent>& type) {
        type.Base<ABaseSeasonModuleComponent>();
        type.Fields<&LuckyDrawProgressRewardsComponent::_claimButton, &LuckyDrawProgressRewardsComponent::_isClaimableToggle>();
        type.Field("progressBar", &LuckyDrawProgressRewardsComponent::_progressBarController);
        type.Field("rewards", &LuckyDrawProgressRewardsComponent::_rewardsListController);
    }
    void Refresh() override {
        ASeasonModuleComponent::Refresh();
        if (!Module()) return;
        if (_progressBarController) _progressBarController->SetProgress(Module()->Progress());
        const auto& rewards = Module()->Rewards();
        bool isAnyClaimable = false;
        // Must come before the loop, which reads one display by index for each reward.
        _rewardsListController.UpdateActiveStates(static_cast<int>(rewards.size()));
        for (int i = 0; i < std::ssize(rewards); ++i) {
            auto state = Module()->StateOf(rewards[i]);
            _rewardsListController[i].SetData(rewards[i], state);
            // One claimable reward is enough to turn the toggle on. Without rewards the loop
            // doesn't run and the toggle is off.
            isAnyClaimable |= state == Orvo::Rewards::ClaimState::Claimable;
        }
        Orvo::View::SetToggle(_isClaimableToggle, isAnyClaimable);
    }

protected:
    void InitializeModule() override {
        // Puts the bar at the current progress when the module is set, while Refresh passes later
        // values through SetProgress.
        if (_progressBarController) _progressBarController->JumpToProgress(Module()->Progress());
        ListenToClicks(_claimButton, {Module(), [rewards = Module()] { rewards->ClaimAllRewards(); }});
    }

private:
    Engine::Ref<Engine::Button> _claimButton;
    Orvo::View::ToggleRef _isClaimableToggle;
    Engine::Ref<Orvo::CustomUI::AnimatedProgressBarController> _progressBarController;
    Orvo::CustomUI::DynamicStageObjectList<LuckyDrawProgressRewardDisplay> _rewardsListController;
};

}  // namespace Entities::Seasonality
