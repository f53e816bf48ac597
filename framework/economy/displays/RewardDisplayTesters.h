#pragma once

#include "framework/economy/displays/RewardDefinitionDisplays.h"

// For designers, who want to see how rewards look before anybody earns them. The scene "Showroom" has both.
namespace Orvo::Rewards {

// Shows one reward after another in the RewardInstanceDisplayController on its object.
class RewardInstanceDisplayTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RewardInstanceDisplayTester>& type);

    // Nothing happens for a number that there isn't.
    void TestReward(std::size_t index);
    void TestRewardFromDefinition(std::size_t index);  // rolled anew each time

protected:
    void OnStart() override;

private:
    void TestNext();
    void Show(const Reward& reward);

    RewardList _rewardInstances;
    std::vector<RewardDefinition> _rewardDefinitions;
    Engine::Ref<Engine::Button> _nextButton;
    std::size_t _next = 0;
};

// The same for chances, in the RewardDefinitionDisplayController on its object.
class RewardDefinitionDisplayTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RewardDefinitionDisplayTester>& type);
    void TestReward(std::size_t index);

protected:
    void OnStart() override;

private:
    void TestNext();

    std::vector<RewardDefinition> _rewardDefinitions;
    Engine::Ref<Engine::Button> _nextButton;
    std::size_t _next = 0;
};

}  // namespace Orvo::Rewards
