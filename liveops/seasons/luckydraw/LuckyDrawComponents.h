/*
 * Declares the components that tie the lucky draw modules to buttons, texts and the wheel. The
 * season components get their module from their base class, set themselves up in InitializeModule
 * and end in TerminateModule. The progress component owns a list of displays, and each display
 * gets one reward entry together with its claim state.
 */
#pragma once

#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "liveops/seasons/SeasonComponents.h"
#include "liveops/seasons/luckydraw/LuckyDrawController.h"
#include "liveops/seasons/luckydraw/LuckyDrawProgressRewardsModule.h"

namespace Orvo::CustomUI {
// Named here just as the argument of an Engine::Ref, so this declaration is enough and the header
// with the progress bars isn't included.
class AnimatedProgressBarController;
}
namespace Orvo::StateControls {
class AMultiStateBehaviour;
}

// Season components for the lucky draw.
namespace Entities::Seasonality {

// Shows the wheel.
class LuckyDrawModuleComponent : public Orvo::Seasonality::AUniqueSeasonModuleComponent<LuckyDrawModule> {
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawModuleComponent>& type);

protected:
    void InitializeModule() override;
    void TerminateModule() override;

private:
    Engine::Ref<LuckyDrawController> _viewController;
};

// A button that opens the window of the lucky draw.
class OpenLuckyDrawWindow : public Orvo::Seasonality::ASeasonModuleComponent<LuckyDrawModule> {
public:
    static void Describe(Engine::TypeBuilder<OpenLuckyDrawWindow>& type);

protected:
    void InitializeModule() override;
    void TerminateModule() override;

private:
    void OnClicked();

    Engine::Ref<Engine::Button> _openButton;
};

// Shows a single reward of the progress list. It has no access to the module and depends on what
// SetData gives it.
class LuckyDrawProgressRewardDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawProgressRewardDisplay>& type);
    // The claim state is a separate argument, because the caller gets it from the module's
    // StateOf.
    void SetData(const LuckyDrawProgressRewardsModule::RewardEntry& entry, Orvo::Rewards::ClaimState state);

private:
    Orvo::View::TextRef _requiredDrawsText;
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _rewardDisplayController;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _claimStateController;
    Engine::Ref<const Orvo::Rewards::ARewardGenerator> _generator;  // the generator whose reward is shown
};

// Shows the rewards for reaching a number of draws.
class LuckyDrawProgressRewardsComponent : public Orvo::Seasonality::ASeasonModuleComponent<LuckyDrawProgressRewardsModule> {
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawProgressRewardsComponent>& type);
    void Refresh() override;

protected:
    void InitializeModule() override;
    void TerminateModule() override;

private:
    void OnClaimClicked();

    Engine::Ref<Engine::Button> _claimButton;
    Orvo::View::ToggleRef _isClaimableToggle;
    Engine::Ref<Orvo::CustomUI::AnimatedProgressBarController> _progressBarController;
    // Held by value, so the full definition of the list must be included above.
    Orvo::CustomUI::DynamicStageObjectList<LuckyDrawProgressRewardDisplay> _rewardsListController;
};

}  // namespace Entities::Seasonality
