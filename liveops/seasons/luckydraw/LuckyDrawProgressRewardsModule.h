#pragma once

#include "framework/economy/rewards/RewardLadder.h"
#include "liveops/seasons/luckydraw/LuckyDrawModule.h"

namespace Entities::Seasonality {

class LuckyDrawProgressRewardsData : public Orvo::Seasonality::ASeasonModuleSaveData {
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawProgressRewardsData>& type);
    void SetChanged() { SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame); }

    Orvo::Rewards::RewardLadder Claimed;
    int ClaimedCount = 0;  // used by older saves instead of the ladder

private:
    void ReadClaimedCount(int count) { ClaimedCount = count; }
};

struct LuckyDrawProgressRewardClaimedEvent : Orvo::Core::IEvent {
    Engine::Ref<Orvo::Seasonality::SeasonInstance> Season;
    int ClaimedCount = 0;
    int TotalClaimedCount = 0;
    Orvo::Rewards::Reward Reward;
};

// Rewards for reaching a number of draws in one season.
class LuckyDrawProgressRewardsModule : public Orvo::Seasonality::UniqueSeasonModule {
public:
    struct RewardEntry {
        static void Describe(Engine::TypeBuilder<RewardEntry>& type);
        int RequiredDraws = 0;
        Engine::Ref<Orvo::Rewards::ARewardGenerator> RewardGenerator;
    };
    static void Describe(Engine::TypeBuilder<LuckyDrawProgressRewardsModule>& type);

    const std::vector<RewardEntry>& Rewards() const { return _rewards; }
    int DrawCount() const;
    int ClaimedRewardsCount() const;
    Orvo::Rewards::ClaimState StateOf(const RewardEntry& entry) const;
    bool HasClaimableRewards() const;
    // Returns the progress from 0 to 1. Each reward takes the same part of the bar.
    float Progress() const { return Orvo::Rewards::RewardLadder::Progress(Steps(), DrawCount()); }

    // Claims all available rewards. Shows them in a window unless the metadata say otherwise.
    void ClaimAllRewards(Orvo::Rewards::ClaimMetaData metaData = nullptr);

    void Initialize() override;
    void OnSeasonStateChanged(Orvo::Seasonality::SeasonState newState) override;
    void OnOfflineSeasonEnd() override { SendLeftovers(); }
    void SendLeftovers() override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;

private:
    void ReadOldClaims();
    // Passes all available rewards to give, and marks them as claimed if it returns true. Returns their event, or nullopt if there was none to give.
    std::optional<LuckyDrawProgressRewardClaimedEvent> TryGiveClaimable(Engine::FunctionRef<bool(const Orvo::Rewards::Reward& reward)> give);
    Orvo::Rewards::RewardLadder::Steps Steps() const;
    void OnLuckyDrawModuleChanged(Orvo::Seasonality::SeasonInstance*, Orvo::Seasonality::ASeasonModule&) { OnChanged(); }
    void OnChanged();
    void UpdateBadge();

    std::vector<RewardEntry> _rewards;                                      // the rewards, each with its number of draws
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _badge;  // on while a reward can be claimed
};

}  // namespace Entities::Seasonality
