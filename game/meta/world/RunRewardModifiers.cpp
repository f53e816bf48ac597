/*
 * Scales the rewards of a run in place. ModifyReward and TryModifyDisplayValue both take their
 * factor from the virtual MultiplierOf, so a subclass supplies only that number. Both act only on
 * a RunRewardContext and leave everything else unchanged.
 */
#include "game/meta/world/RunRewardModifiers.h"

#include "engine/types/Type.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "game/meta/equipment/GemRewards.h"
#include "game/meta/loadout/TowerMaterialRewards.h"

namespace Entities::WorldProgress {

using namespace Orvo::Rewards;

void ARewardsMultiplier::ModifyReward(const Reward& reward, const IRewardGeneratorContext* context) const {
    if (auto* run = Engine::As<const Level::RunRewardContext>(context)) MultiplyReward(reward, MultiplierOf(*run));
}

void ARewardsMultiplier::MultiplyReward(const Reward& reward, float multiplier) {
    if (auto* multiReward = Engine::As<MultiRewardInstance>(reward.get())) {
        // Containers and holders only pass the factor on, so each amount inside is multiplied once
        // for each time it is reached.
        for (const Reward& part : multiReward->Rewards()) MultiplyReward(part, multiplier);
    } else if (auto* holder = Engine::As<IRewardInstanceHolder>(reward.get())) {
        MultiplyReward(holder->RewardInstance(), multiplier);
    } else if (auto* currency = Engine::As<ACurrencyRewardInstance>(reward.get())) {
        currency->SetCurrencyAmount(currency->CurrencyAmount().Multiply(multiplier));
    } else if (auto* cards = Engine::As<Loadout::TowerMaterialRewardInstance>(reward.get())) {
        // Halves go to the even number in the default rounding mode: 5 cards times 0.5 are 2, and
        // 7 are 4.
        cards->SetAmount(static_cast<int>(std::nearbyint(static_cast<float>(cards->Amount()) * multiplier)));
    } else if (auto* gems = Engine::As<Equipment::GemRewardInstance>(reward.get())) {
        gems->SetAmount(static_cast<int>(std::nearbyint(static_cast<float>(gems->Amount()) * multiplier)));
    }
}

bool ARewardsMultiplier::TryModifyDisplayValue(double& value, const IRewardGeneratorContext* context) const {
    auto* run = Engine::As<const Level::RunRewardContext>(context);
    // Uses the same float arithmetic and rounding as the cards and gems above, so that the preview
    // agrees with the amounts given.
    if (run) value = std::nearbyint(static_cast<float>(value) * MultiplierOf(*run));
    return run;
}

float VictoryRewardModifier::MultiplierOf(const Level::RunRewardContext& run) const {
    // A factor of 0 sets the amounts to 0 but doesn't remove the rewards themselves.
    return run.RunResult == Level::RunResultType::Win ? run.RewardScale : 0;
}

void RunPercentageRewardModifier::Describe(Engine::TypeBuilder<RunPercentageRewardModifier>& type) { type.SaveName("RunRewModifier"); }
static const Engine::Described<VictoryRewardModifier, ChallengeAttemptPercentageRewardModifier, ChallengeNewStagesCompletedRewardModifier> described;

}  // namespace Entities::WorldProgress
