#pragma once

#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "liveops/seasons/SeasonComponents.h"
#include "liveops/seasons/luckydraw/LuckyDrawController.h"
#include "liveops/seasons/luckydraw/LuckyDrawProgressRewardsModule.h"

namespace Orvo::CustomUI {
class AnimatedProgressBarController;
}
namespace Orvo::StateControls {
class AMultiStateBehaviour;
}

// What a season shows of its lucky draw.
namespace Entities::Seasonality {

// The wheel itself.
class LuckyDrawModuleComponent : public Orvo::Seasonality::AUniqueSeasonModuleComponent<LuckyDrawModule> {
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawModuleComponent>& type);

protected:
    void InitializeModule() override;
    void TerminateModule() override;

private:
    Engine::Ref<LuckyDrawController> _viewController;
};

// The button that leads there.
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

class LuckyDrawProgressRewardDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawProgressRewardDisplay>& type);
    void SetData(const LuckyDrawProgressRewardsModule::RewardEntry& entry, Orvo::Rewards::ClaimState state);

private:
    Orvo::View::TextRef _requiredDrawsText;
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _rewardDisplayController;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _claimStateController;
    Engine::Ref<const Orvo::Rewards::ARewardGenerator> _generator;  // that it shows
};

// The ladder of rewards for many draws.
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
    Orvo::CustomUI::DynamicStageObjectList<LuckyDrawProgressRewardDisplay> _rewardsListController;
};

}  // namespace Entities::Seasonality
