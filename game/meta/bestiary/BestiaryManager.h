#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "game/meta/bestiary/BestiarySaveData.h"

namespace Entities::Level {
class EnemyClassDefinition;
struct EventEnemySpawned;
struct RunEndedEvent;
}  // namespace Entities::Level
namespace Entities::WorldProgress {
class StageGroup;
}
namespace Orvo::NotificationIcons {
class GlobalNotificationHolder;
}
namespace Orvo::Rewards {
class TieredBundleDefinition;
}

namespace Entities::Bestiary {

using Level::EnemyClassDefinition;
using Orvo::Rewards::Reward;

// What the enemies of one class are worth: a reward for each tier, which takes so many kills more than the one before.
class BestiaryGroupConfig {
public:
    static void Describe(Engine::TypeBuilder<BestiaryGroupConfig>& type);
    EnemyClassDefinition* EnemyClass() const { return _enemyClass.Get(); }
    int GetTiersCount() const { return static_cast<int>(_requiredKills.size()); }
    int GetRequiredKillsForReward(int tier) const { return tier >= 0 && tier < GetTiersCount() ? _requiredKills[tier] : 0; }
    // With all the tiers before it; 0 where there is no such tier.
    int GetTotalKillsRequiredForReward(int tier) const;
    // None when there is nothing to give.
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
    // Their enemies are in the book, in this order, and only what falls there counts.
    std::vector<Engine::Ref<WorldProgress::StageGroup>> IncludedStageGroups;
};

struct BestiaryRewardClaimedEvent : Orvo::Core::IEvent {
    Engine::Ref<EnemyDefinition> Enemy;
    int Tier = 0;  // from 1 on
    Orvo::Rewards::Reward Reward;
};

// The player's book of enemies: whom he has met, how many of each he has brought down, and what that has earned him.
class BestiaryManager : public Orvo::Loader::ALoadableServiceManager<BestiaryManager> {
public:
    using Enemies = std::vector<EnemyDefinition*>;
    static void Describe(Engine::TypeBuilder<BestiaryManager>& type);

    // All in the book, as the campaign brings them.
    const std::vector<Engine::Ref<EnemyDefinition>>& SortedEnemies() const { return _sortedEnemies; }
    const std::vector<BestiaryGroupConfig>& GetEnemyGroups() const { return _config->Groups; }
    const BestiaryGroupConfig* GetGroupByClass(const EnemyClassDefinition* enemyClass) const;
    const BestiaryGroupConfig* GetEnemyGroup(const EnemyDefinition& enemy) const;
    Enemies GetEnemiesForGroup(const BestiaryGroupConfig& group) const;

    int GetTotalKills(const EnemyDefinition& enemy) const { return Data().GetEntry(enemy).Kills(); }
    int GetClaimedTiers(const EnemyDefinition& enemy) const { return Data().GetEntry(enemy).ClaimedTiers(); }
    // That of the next tier, the same until it is taken. None after the last.
    Reward GetNextReward(const EnemyDefinition& enemy);
    bool IsRewardClaimable(const EnemyDefinition& enemy) const;
    bool HasUnclaimedRewardForGroup(const BestiaryGroupConfig& group) const;
    bool HasUnclaimedReward() const;

    // The next tier alone. False when the player doesn't get it, and then it waits.
    bool TryClaimReward(EnemyDefinition& enemy, Orvo::Rewards::ClaimMetaData claimMetaData = nullptr);
    // Every tier of every enemy, as one reward that is still to be shown. False when there is none.
    bool TryClaimAllSilent(Orvo::Rewards::IGlobalRewardClaimer::Result& result, Reward& claimed);
    void AddKills(const EnemyDefinition& enemy, int kills);

    Engine::Signal<EnemyDefinition&> NewEnemyDiscovered;  // it has never come before
    Engine::Signal<> RewardStateChanged;                  // after claims; kills are counted while no book is open

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;

private:
    BestiaryData& Data() const { return *_data->GetValue(); }
    void SortEnemies();
    void OnEnemySpawned(const Level::EventEnemySpawned& event);
    void OnRunEnded(const Level::RunEndedEvent& event);
    void OnRewardsChanged();
    void RefreshNotification();
    // Books the next tier first, since whoever hears of the reward may ask for it once more, and takes that back unless it is claimed.
    bool Claim(EnemyDefinition& enemy, Engine::FunctionRef<bool(const Reward&)> claim);

    Engine::Ref<BestiaryConfig> _config;
    Engine::Ref<BestiaryDataVariable> _data;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _rewardNotification;
    std::vector<Engine::Ref<EnemyDefinition>> _sortedEnemies;
    std::map<std::pair<std::string, int>, Reward> _nextRewards;  // by enemy and tier
};

}  // namespace Entities::Bestiary
