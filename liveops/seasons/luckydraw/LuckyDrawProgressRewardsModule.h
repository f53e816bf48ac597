#pragma once

#include "liveops/seasons/luckydraw/LuckyDrawModule.h"

namespace Entities::Seasonality {

class LuckyDrawProgressRewardsData : public Orvo::Seasonality::ASeasonModuleSaveData {
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawProgressRewardsData>& type);
    int ClaimedCount() const { return _claimedCount; }
    void SetClaimedCount(int count) { Change(_claimedCount, count); }

private:
    int _claimedCount = 0;
};

enum class ProgressRewardDisplayState { Locked = 0, Claimable = 1, Claimed = 2 };

// Rewards for having drawn so often in one season. They are taken in their order, which is that of the draws they need.
class LuckyDrawProgressRewardsModule : public Orvo::Seasonality::UniqueSeasonModule {
public:
    struct RewardEntry {
        static void Describe(Engine::TypeBuilder<RewardEntry>& type);
        int RequiredDraws = 0;
        Engine::Ref<Orvo::Rewards::ARewardGenerator> RewardGenerator;
    };
    static void Describe(Engine::TypeBuilder<LuckyDrawProgressRewardsModule>& type);

    const std::vector<RewardEntry>& Rewards() const { return _rewards; }
    int MaxRequiredDraws() const;
    int DrawCount() const { return _luckyDraw ? _luckyDraw->DrawCount() : 0; }
    int ClaimedRewardsCount() const;
    ProgressRewardDisplayState StateOf(int index) const;
    // From 0 to 1. Each reward has as much of it as any other.
    float Progress() const;

    // All that can be taken, in a window unless the metadata says otherwise.
    void ClaimAllRewards(Orvo::Rewards::ClaimMetaData metaData = nullptr);

    void Initialize() override;
    void Terminate() override;

private:
    void OnLuckyDrawModuleChanged(Orvo::Seasonality::SeasonInstance*, Orvo::Seasonality::ASeasonModule&) { DispatchStateChanged(); }

    std::vector<RewardEntry> _rewards;
    Engine::Ref<LuckyDrawModule> _luckyDraw;
};

struct LuckyDrawProgressRewardClaimedEvent : Orvo::Core::IEvent {
    Engine::Ref<Orvo::Seasonality::SeasonInstance> Season;
    int ClaimedCount = 0;
    int TotalClaimedCount = 0;
    Orvo::Rewards::Reward Reward;
};

}  // namespace Entities::Seasonality
