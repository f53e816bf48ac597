#pragma once

#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/displays/RewardDefinitionDisplays.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/economy/rewards/RewardClaimers.h"

// For designers, who want to see how rewards look before anybody earns them. The scene "Showroom" has them all.
namespace Orvo::Rewards {

// Shows one reward after another in the ARewardInstanceDisplayController on its object.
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

// The same for chances, in the RewardDefinitionDisplayController or the SingleRDDisplayController on its object.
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

// Shows what a generator gives, in the RewardGeneratorDisplayController on its object.
class RewardGeneratorDisplayTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RewardGeneratorDisplayTester>& type);

protected:
    void OnStart() override;

private:
    Engine::Ref<ARewardGenerator> _generator;
};

// Puts an amount into a wallet beside the player's at each touch, and tells what is in there.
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
