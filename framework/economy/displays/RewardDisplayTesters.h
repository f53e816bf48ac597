#pragma once

#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/displays/RewardDefinitionDisplays.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/economy/rewards/RewardClaimers.h"

// Examples for reward displays, with rewards that designers choose. They are used in the scene "Showroom".
namespace Orvo::Rewards {

// Shows one reward after another in the ARewardInstanceDisplayController on its object.
class RewardInstanceDisplayTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RewardInstanceDisplayTester>& type);

    // Shows the reward with this index in the list. Does nothing if the index is out of range.
    void TestReward(std::size_t index);
    void TestRewardFromDefinition(std::size_t index);  // rolls a new reward for each call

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

// Shows reward definitions with their chances, in the RewardDefinitionDisplayController or the SingleRDDisplayController on its object.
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

// Shows the possible rewards of a generator, in the RewardGeneratorDisplayController on its object.
class RewardGeneratorDisplayTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RewardGeneratorDisplayTester>& type);

protected:
    void OnStart() override;

private:
    Engine::Ref<ARewardGenerator> _generator;
};

// Adds an amount to a custom wallet at each tap, and shows its balance.
class WalletTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WalletTester>& type);

protected:
    void OnStart() override;

private:
    void Claim();
    void ShowContent() const;

    std::string _walletID;
    CustomWalletRewardClaimer _claimer;
    Currencies::CurrencyAmount _amount;
    Engine::Ref<Currencies::CurrencyDisplay> _content;
};

}  // namespace Orvo::Rewards
