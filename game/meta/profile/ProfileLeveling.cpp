/*
 * Calculates the price in experience and the rewards of a level, and describes the saved data of
 * the local profile. Prices come from a function and are rounded and limited; rewards come from
 * the configured generators plus the towers unlocked at the level. TakeOldAvatars moves the old
 * avatar data out of the profile, so a second call finds nothing.
 */
#include "game/meta/profile/ProfileLeveling.h"

#include <cmath>

#include "engine/types/Type.h"
#include "framework/economy/rewards/RewardStacks.h"
#include "game/level/fight/towers/TowerKinds.h"
#include "game/meta/profile/LocalProfileSO.h"
#include "game/meta/profile/ProfileCosmetics.h"
#include "game/meta/profile/TowerUnlockReward.h"

namespace Entities::Profile {

using Orvo::Rewards::MultiRewardInstance;
using Orvo::Rewards::Reward;

int ProfileLvlUpCost::GetPrice(int level) const {
    float price = _priceFunction ? _priceFunction->Evaluate(static_cast<float>(level)) : 0;
    // With a step of 5, a price of 123 is 24.6 steps, then 25, so 125. A step of 0 turns rounding
    // off, which also avoids a division by zero.
    if (_roundToNearest > 0) price = _roundToNearest * std::nearbyint(price / _roundToNearest);
    // Limits the price to 2 billion, because converting a float beyond the range of int is
    // undefined. A price below 1 becomes 0, also after rounding: 2 with a step of 5 gives 0.
    return price >= 1 ? static_cast<int>(std::min(price, 2e9f)) : 0;
}

Reward ProfileLvlUpRewardsConfig::GenerateRewards(int level) const {
    Orvo::Rewards::TieredBundleGeneratorContext context(level);
    auto rewards = std::make_shared<MultiRewardInstance>();
    for (const auto& generator : _rewardGenerators) {
        if (generator) rewards->AddReward(generator->GenerateReward(true, &context));
    }
    auto* towers = Level::TowerDefinitionsTranslator::Instance();
    auto unlocked = towers ? towers->UnlockingConfig().GetTowersUnlockedAtLevel(level) : std::vector<ATowerDefinition*>();
    for (ATowerDefinition* tower : unlocked) rewards->AddReward(std::make_shared<TowerUnlockReward>(tower));
    return Orvo::Rewards::StackRewards(rewards);
}

std::pair<Engine::Ref<AProfileCosmeticDefinition>, LocalProfileSO::Pictures> LocalProfileSO::TakeOldAvatars() {
    // Must run before the exchanges, which empty the fields that it tests. Without old data, no
    // save is requested.
    if (_avatar.WasSet() || _unlockedAvatars) SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    return {std::exchange(_avatar, {}), std::exchange(_unlockedAvatars, {}).value_or(Pictures())};
}

void ProfileLvlUpCost::Describe(Engine::TypeBuilder<ProfileLvlUpCost>& type) {
    type.Both<&ProfileLvlUpCost::_roundToNearest>().AtLeast(0);
    type.Both("function", &ProfileLvlUpCost::_priceFunction).field.Needed();
}
void ProfileLvlUpRewardsConfig::Describe(Engine::TypeBuilder<ProfileLvlUpRewardsConfig>& type) {
    type.Field<&ProfileLvlUpRewardsConfig::_rewardGenerators>();
}
void PaidName::Describe(Engine::TypeBuilder<PaidName>& type) { type.Saved<&PaidName::Name, &PaidName::Price>(); }
void LocalProfileSO::Describe(Engine::TypeBuilder<LocalProfileSO>& type) {
    using Self = LocalProfileSO;
    type.Saved<&Self::_profileLevel>().Between(1, 100'000);
    type.Saved("claimedLevelRewards", &Self::_maxClaimedLvlUpReward).Between(1, 100'000);
    type.Saved<&Self::_name>();
    type.Saved<&Self::_nameChangeCount>().AtLeast(0);
    type.Saved<&Self::_nameOnItsWay>();
    type.Saved<&Self::_avatar>().SkipNone();
    type.Saved<&Self::_unlockedAvatars>().SkipNone();
}
static const Engine::Described<LocalProfileVariable> described;

}  // namespace Entities::Profile
