/*
 * Counts the kills of enemies and hands out tiered rewards for them. Loading collects the enemies
 * from the configured stage groups and subscribes to spawns and ended runs, which feed the
 * player's bestiary data. The class of an enemy selects its group, which holds the kill thresholds
 * and the rewards; the number of claimed tiers is also the index of the next tier to claim. Single
 * and collective claims both pass through Claim, and their callers then update the notification
 * and the listeners.
 */
#include "game/meta/bestiary/BestiaryManager.h"

#include <numeric>

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/rewards/DrawInAdvance.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/GameplayEvents.h"
#include "game/meta/world/WorldManager.h"

namespace Entities::Bestiary {

using Orvo::Core::AGame;
using Orvo::Rewards::IGlobalRewardClaimer;

// Each entry holds the kills needed on top of the tier before. With entries 10, 20 and 50, tier 1
// needs 30 in total and tier 2 needs 80. An invalid tier gives 0, which any number of kills would
// reach, so callers check the range first.
int BestiaryGroupConfig::GetTotalKillsRequiredForReward(int tier) const {
    if (tier < 0 || tier >= GetTiersCount()) return 0;
    // Adds in 64 bits and then limits the sum to INT_MAX, because large entries could overflow an
    // int.
    std::int64_t total = std::accumulate(_requiredKills.begin(), _requiredKills.begin() + tier + 1, std::int64_t{0});
    return static_cast<int>(std::min<std::int64_t>(total, INT_MAX));
}

Reward BestiaryGroupConfig::TryGetRewardForKills(int tier) const {
    Orvo::Rewards::TieredBundleGeneratorContext context(tier);
    return _killRewards ? _killRewards->TryGenerateReward(true, &context) : nullptr;
}

Engine::Task<> BestiaryManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    // Must come before RefreshNotification, which looks for claimable rewards among the sorted
    // enemies.
    SortEnemies();
    _data->Replaced.AddListener({this, &BestiaryManager::OnRewardsChanged});
    AGame::GlobalEventAggregator().Register<Level::EventEnemySpawned>({this, &BestiaryManager::OnEnemySpawned});
    AGame::GlobalEventAggregator().Register<Level::RunEndedEvent>({this, &BestiaryManager::OnRunEnded});
    RefreshNotification();
    co_return;
}

void BestiaryManager::SortEnemies() {
    auto add = [this](const WorldProgress::StageGroup::StageList& stages) {
        for (const auto& stage : stages) {
            if (!stage) continue;
            for (EnemyDefinition* enemy : stage->GetAllUsedEnemyDefinitions()) {
                // An enemy can appear in many stages but is listed once, at the place where it
                // first appears.
                if (!Engine::Holds(_sortedEnemies, enemy)) _sortedEnemies.emplace_back(enemy);
            }
        }
    };
    for (const auto& group : _config->IncludedStageGroups) {
        if (!group) continue;
        add(group->Stages());
        add(group->LoopingStages());
    }
}

const BestiaryGroupConfig* BestiaryManager::GetGroupByClass(const EnemyClassDefinition* enemyClass) const {
    auto group = std::ranges::find(_config->Groups, enemyClass, &BestiaryGroupConfig::EnemyClass);
    // A null class is rejected, because it would otherwise match a group whose class isn't set.
    return enemyClass && group != _config->Groups.end() ? &*group : nullptr;
}

const BestiaryGroupConfig* BestiaryManager::GetEnemyGroup(const EnemyDefinition& enemy) const { return GetGroupByClass(enemy.EnemyClass()); }

BestiaryManager::Enemies BestiaryManager::GetEnemiesForGroup(const BestiaryGroupConfig& group) const {
    Enemies enemies;
    for (const auto& enemy : _sortedEnemies) {
        if (enemy && enemy->EnemyClass() == group.EnemyClass()) enemies.push_back(enemy.Get());
    }
    return enemies;
}

void BestiaryManager::OnEnemySpawned(const Level::EventEnemySpawned& event) {
    if (event.Definition && Data().MarkEnemyAsSeen(*event.Definition)) NewEnemyDiscovered.Dispatch(*event.Definition);
}

void BestiaryManager::OnRunEnded(const Level::RunEndedEvent& event) {
    std::string stageGroup = event.Run->LevelContext().StageGroupAnalyticsID();
    // Kills count only in runs of an included stage group, which is recognised by its ID.
    bool counts = std::ranges::any_of(_config->IncludedStageGroups, [&](const auto& group) { return group && group->UniqueID() == stageGroup; });
    if (!counts) return;
    for (const auto& [enemy, kills] : event.Run->EnemyKills()) {
        if (enemy) AddKills(*enemy, kills);
    }
    RefreshNotification();
}

// Leaves the notification as it is, so that OnRunEnded can refresh it once after all enemies.
void BestiaryManager::AddKills(const EnemyDefinition& enemy, int kills) { Data().GetEntry(enemy).AddKills(kills); }

void BestiaryManager::ClearKills() {
    Data().ClearKills();
    OnRewardsChanged();
}

void BestiaryManager::ClearSeenEnemies() {
    Data().ClearSeenEnemies();
    OnRewardsChanged();
}

Reward BestiaryManager::GetNextReward(const EnemyDefinition& enemy) {
    const BestiaryGroupConfig* group = GetEnemyGroup(enemy);
    int tier = GetClaimedTiers(enemy);
    if (!group || tier >= group->GetTiersCount()) return nullptr;
    // The key joins enemy and tier, so that a reward drawn for one tier isn't taken for another.
    return Orvo::Rewards::DrawInAdvance(fmt::format("{} {}", enemy.UniqueID(), tier), [&] { return group->TryGetRewardForKills(tier); });
}

bool BestiaryManager::IsRewardClaimable(const EnemyDefinition& enemy) const {
    const BestiaryGroupConfig* group = GetEnemyGroup(enemy);
    int tier = GetClaimedTiers(enemy);
    // Claiming doesn't use up kills; the total is compared with the summed threshold. With entries
    // 10 and 20, an enemy with 45 kills and no claimed tier has two claims open, at 10 and at 30.
    return group && tier < group->GetTiersCount() && GetTotalKills(enemy) >= group->GetTotalKillsRequiredForReward(tier);
}

bool BestiaryManager::HasUnclaimedRewardForGroup(const BestiaryGroupConfig& group) const {
    return std::ranges::any_of(GetEnemiesForGroup(group), [this](const EnemyDefinition* enemy) { return IsRewardClaimable(*enemy); });
}

bool BestiaryManager::HasUnclaimedReward() const {
    return std::ranges::any_of(_config->Groups, [this](const BestiaryGroupConfig& group) { return HasUnclaimedRewardForGroup(group); });
}

bool BestiaryManager::Claim(EnemyDefinition& enemy, Engine::FunctionRef<bool(const Reward&)> claim) {
    if (!IsRewardClaimable(enemy)) return false;
    int tier = GetClaimedTiers(enemy);
    // Has to be fetched before the claimed tiers are raised, because GetNextReward reads them to
    // find the tier.
    Reward reward = GetNextReward(enemy);
    if (!reward) {
        Debug::LogWarning(fmt::format("No reward found for enemy {} at tier {}", enemy.UniqueID(), tier), this);
        return false;
    }
    // Raised before the reward is handed out, so that code running during the claim already sees
    // the tier as claimed and can't claim it again. If the claim fails, the old value is restored.
    Data().GetEntry(enemy).SetClaimedTiers(tier + 1);
    if (!claim(reward)) {
        Data().GetEntry(enemy).SetClaimedTiers(tier);
        return false;
    }
    // Announces the tier counted from 1: the claim of index 0 is sent as tier 1.
    Orvo::Core::Announce("A reward of the bestiary was claimed", BestiaryRewardClaimedEvent{{}, &enemy, tier + 1, reward});
    return true;
}

bool BestiaryManager::TryClaimReward(EnemyDefinition& enemy, Orvo::Rewards::ClaimMetaData claimMetaData) {
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    // Only warns. The refusal itself comes from Claim, which makes the same test.
    if (!IsRewardClaimable(enemy)) Debug::LogWarning(fmt::format("No reward can be claimed for enemy {}", enemy.UniqueID()), this);
    if (!claimer || !Claim(enemy, [&](const Reward& reward) { return claimer->TryClaim(reward, claimMetaData); })) return false;
    OnRewardsChanged();
    return true;
}

bool BestiaryManager::TryClaimAllSilent(IGlobalRewardClaimer::Result& result, Reward& claimed) {
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    auto merged = std::make_shared<Orvo::Rewards::ClaimResultContext>();
    auto rewards = std::make_shared<Orvo::Rewards::MultiRewardInstance>();
    auto claim = [&](const Reward& reward) {
        IGlobalRewardClaimer::Result part;
        if (!claimer->TryClaimSilently(reward, part)) return false;
        if (part) merged->Merge(*part);
        rewards->AddReward(reward);
        return true;
    };
    for (const BestiaryGroupConfig& group : _config->Groups) {
        for (EnemyDefinition* enemy : GetEnemiesForGroup(group)) {
            // Several tiers of an enemy can be open at once. Each success raises the claimed
            // tiers, so the loop ends at the last reached tier, or earlier if a claim fails.
            while (claimer && Claim(*enemy, claim)) {
            }
        }
    }
    // Both output parameters stay untouched if nothing was claimed.
    if (rewards->IsEmpty()) return false;
    result = merged;
    claimed = rewards;
    // Runs once for all claims, so listeners aren't called for each reward.
    OnRewardsChanged();
    return true;
}

void BestiaryManager::OnRewardsChanged() {
    RefreshNotification();
    RewardStateChanged.Dispatch();
}

void BestiaryManager::RefreshNotification() {
    if (_rewardNotification) _rewardNotification->SetOwnNotificationEnabled(HasUnclaimedReward());
}

void BestiaryGroupConfig::Describe(Engine::TypeBuilder<BestiaryGroupConfig>& type) {
    using Self = BestiaryGroupConfig;
    type.Field<&Self::_enemyClass>().FormerName("enemyClassDefinition").Needed();
    type.Field<&Self::_killRewards>().FormerName("tieredBundleDefinition");
    // At least 1 for each tier, so that the summed thresholds rise from tier to tier.
    type.Field<&Self::_requiredKills>().FormerName("requiredKillsForReward").AtLeast(1);
    type.Saved("rew", &Self::_killRewards);
    type.Saved("req", &Self::_requiredKills).Replace();
}
void BestiaryConfig::Describe(Engine::TypeBuilder<BestiaryConfig>& type) {
    type.Field<&BestiaryConfig::IncludedStageGroups>().Needed();
    type.Field<&BestiaryConfig::Groups>();
}
void BestiaryManager::Describe(Engine::TypeBuilder<BestiaryManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&BestiaryManager::_config>().Needed();
    type.Field<&BestiaryManager::_data>().FormerName("bestiaryDataVariable").Needed();
    type.Field<&BestiaryManager::_rewardNotification>();
}

}  // namespace Entities::Bestiary
