#include "game/meta/profile/ProfileLeveling.h"

#include <cmath>

#include "engine/types/Type.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "game/level/towers/TowerKinds.h"
#include "game/meta/profile/LocalProfileSO.h"
#include "game/meta/profile/TowerUnlockReward.h"

namespace Entities::Profile {

using Orvo::Rewards::MultiRewardInstance;
using Orvo::Rewards::Reward;

int ProfileLvlUpCost::GetPrice(int level) const {
    float price = _priceFunction ? _priceFunction->Evaluate(static_cast<float>(level)) : 0;
    if (_roundToNearest > 0) price = _roundToNearest * std::nearbyint(price / _roundToNearest);
    return price >= 1 ? static_cast<int>(std::min(price, 2e9f)) : 0;
}

Reward ProfileLvlUpRewardsConfig::GenerateRewards(int level) const {
    Orvo::Rewards::TieredBundleGeneratorContext context(level);
    auto all = std::make_shared<MultiRewardInstance>();
    for (const auto& generator : _rewardGenerators) {
        if (generator) all->AddReward(generator->GenerateReward(true, &context));
    }
    auto* towers = Level::TowerDefinitionsTranslator::Instance();
    auto unlocked = towers ? towers->UnlockingConfig().GetTowersUnlockedAtLevel(level) : std::vector<ATowerDefinition*>();
    if (unlocked.empty()) return all;
    all = std::make_shared<MultiRewardInstance>(Orvo::Rewards::RewardUtils::FlattenRewardInstanceToList(all));
    for (ATowerDefinition* tower : unlocked) all->AddReward(std::make_shared<TowerUnlockReward>(tower));
    return all;
}

void ProfileLvlUpCost::Describe(Engine::TypeBuilder<ProfileLvlUpCost>& type) {
    type.Both("roundToNearest", &ProfileLvlUpCost::_roundToNearest).AtLeast(0);
    type.Both("function", &ProfileLvlUpCost::_priceFunction);
}
void ProfileLvlUpRewardsConfig::Describe(Engine::TypeBuilder<ProfileLvlUpRewardsConfig>& type) {
    type.Field("rewardGenerators", &ProfileLvlUpRewardsConfig::_rewardGenerators);
}
void PaidName::Describe(Engine::TypeBuilder<PaidName>& type) {
    type.Saved("name", &PaidName::Name);
    type.Saved("price", &PaidName::Price);
}
void LocalProfileSO::Describe(Engine::TypeBuilder<LocalProfileSO>& type) {
    type.Saved("profileLevel", &LocalProfileSO::_profileLevel).AtLeast(1);
    type.Saved("claimedLevelRewards", &LocalProfileSO::_maxClaimedLvlUpReward).AtLeast(1);
    type.Saved("name", &LocalProfileSO::_name);
    type.Saved("nameChangeCount", &LocalProfileSO::_nameChangeCount).AtLeast(0);
    type.Saved("nameOnItsWay", &LocalProfileSO::_nameOnItsWay);
}
static const Engine::Described<ProfileLvlUpCost> cost;
static const Engine::Described<ProfileLvlUpRewardsConfig> rewards;
static const Engine::Described<LocalProfileVariable> save;

}  // namespace Entities::Profile
