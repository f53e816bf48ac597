#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "game/meta/Fwd.h"
#include "game/meta/bestiary/BestiarySaveData.h"

namespace Entities::Bestiary {

using Level::EnemyClassDefinition;
using Orvo::Rewards::Reward;

// The rewards for killing enemies of one class. Each tier has one reward and requires a number of further kills.
class BestiaryGroupConfig {
public:
    static void Describe(Engine::TypeBuilder<BestiaryGroupConfig>& type);
    EnemyClassDefinition* EnemyClass() const { return _enemyClass.Get(); }
    int GetTiersCount() const { return static_cast<int>(_requiredKills.size()); }
    int GetRequiredKillsForReward(int tier) const { return tier >= 0 && tier < GetTiersCount() ? _requiredKills[tier] : 0; }
    // Returns the kills for this tier and all previous ones, or 0 if the tier doesn't exist.
    int GetTotalKillsRequiredForReward(int tier) const;
    // Returns the reward of the tier, or null if there is none.
    Reward TryGetRewardForKills(int tier) const;

private:
    Engine::Ref<EnemyClassDefinition> _enemyClass;
    Engine::Ref<Orvo::Rewards::TieredBundleDefinition> _killRewards;
    std::vector<int> _requiredKills;
};

class BestiaryConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<BestiaryConfig>& type);
    std::vector<BestiaryGroupConfig> Groups;
    // The bestiary contains the enemies of these stage groups, in this order. Only kills in these stage groups count.
    std::vector<Engine::Ref<WorldProgress::StageGroup>> IncludedStageGroups;
};

struct BestiaryRewardClaimedEvent : Orvo::Core::IEvent {
    Engine::Ref<EnemyDefinition> Enemy;
    int Tier = 0;  // number of the claimed tier, counted from 1
    Orvo::Rewards::Reward Reward;
};

// The bestiary: stores which enemies the player has met and how many of each were killed, and grants rewards for the kills.
class BestiaryManager : public Orvo::Loader::ALoadableServiceManager<BestiaryManager, WorldProgress::WorldManager> {
public:
    using Enemies = std::vector<EnemyDefinition*>;
    static void Describe(Engine::TypeBuilder<BestiaryManager>& type);

    // Returns all enemies of the bestiary, in the order of the campaign.
    const std::vector<Engine::Ref<EnemyDefinition>>& SortedEnemies() const { return _sortedEnemies; }
    const std::vector<BestiaryGroupConfig>& GetEnemyGroups() const { return _config->Groups; }
    const BestiaryGroupConfig* GetGroupByClass(const EnemyClassDefinition* enemyClass) const;
    const BestiaryGroupConfig* GetEnemyGroup(const EnemyDefinition& enemy) const;
    Enemies GetEnemiesForGroup(const BestiaryGroupConfig& group) const;

    int GetTotalKills(const EnemyDefinition& enemy) const { return Data().GetEntry(enemy).Kills(); }
    int GetClaimedTiers(const EnemyDefinition& enemy) const { return Data().GetEntry(enemy).ClaimedTiers(); }
    // Returns the reward of the next tier, or null after the last tier. Returns the same reward until it is claimed.
    Reward GetNextReward(const EnemyDefinition& enemy);
    bool IsRewardClaimable(const EnemyDefinition& enemy) const;
    bool HasUnclaimedRewardForGroup(const BestiaryGroupConfig& group) const;
    bool HasUnclaimedReward() const;

    // Claims the reward of the next tier. Returns false if it can't be claimed; then it stays available.
    bool TryClaimReward(EnemyDefinition& enemy, Orvo::Rewards::ClaimMetaData claimMetaData = nullptr);
    // Claims all available rewards without showing them, so that the caller can show them as one reward. Returns false if there are none.
    bool TryClaimAllSilent(Orvo::Rewards::IGlobalRewardClaimer::Result& result, Reward& claimed);
    void AddKills(const EnemyDefinition& enemy, int kills);
    void ClearKills();        // also forgets the claimed tiers
    void ClearSeenEnemies();  // enemies that appear again are reported as new

    Engine::Signal<EnemyDefinition&> NewEnemyDiscovered;  // sent when an enemy appears for the first time
    Engine::Signal<> RewardStateChanged;                  // sent after claims, but not after kills, because the bestiary isn't visible in battles

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;

private:
    BestiaryData& Data() const { return *_data->GetValue(); }
    void SortEnemies();
    void OnEnemySpawned(const Level::EventEnemySpawned& event);
    void OnRunEnded(const Level::RunEndedEvent& event);
    void OnRewardsChanged();
    void RefreshNotification();
    // Calls claim with the reward of the next tier. The tier is marked as claimed before the call, because listeners of the reward may claim again.
    // If claim returns false, the mark is removed.
    bool Claim(EnemyDefinition& enemy, Engine::FunctionRef<bool(const Reward&)> claim);

    Engine::Ref<BestiaryConfig> _config;
    Engine::Ref<BestiaryDataVariable> _data;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _rewardNotification;
    std::vector<Engine::Ref<EnemyDefinition>> _sortedEnemies;
};

}  // namespace Entities::Bestiary
