#pragma once

#include "framework/core/time/UTimeSpan.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"

namespace Orvo::Seasonality {

// Unlocks a track of the active pass. The offer that sells a track grants this reward. Claim windows don't show it, because the pass shows the track.
class BattlePassRewardInstance : public Rewards::ARewardInstance, public Rewards::IHiddenRewardInstance, public Rewards::IPricedReward {
public:
    static void Describe(Engine::TypeBuilder<BattlePassRewardInstance>& type);
    BattlePassRewardInstance() = default;
    BattlePassRewardInstance(SeasonModuleID* battlePassID, BattlePassTrackDefinition* track) : _battlePassID(battlePassID), _track(track) {}

    SeasonModuleID* BattlePassID() const { return _battlePassID.Get(); }
    BattlePassTrackDefinition* Track() const { return _track.Get(); }
    // Returns the value of the rewards of the track: those of the reached tiers, and those that the player can still reach if the tiers are spread
    // evenly over the season.
    std::optional<double> Worth() const override;
    Rewards::Reward GetCopy() const override { return std::make_shared<BattlePassRewardInstance>(*this); }

private:
    Engine::Ref<SeasonModuleID> _battlePassID;
    Engine::Ref<BattlePassTrackDefinition> _track;
};

class BattlePassRewardDefinition : public Rewards::ARewardPreset {
public:
    static void Describe(Engine::TypeBuilder<BattlePassRewardDefinition>& type);
    Rewards::Reward TryGenerateReward(bool, const Rewards::IRewardGeneratorContext*) const override {
        return std::make_shared<BattlePassRewardInstance>(_battlePassID.Get(), _track.Get());
    }

private:
    Engine::Ref<SeasonModuleID> _battlePassID;
    Engine::Ref<BattlePassTrackDefinition> _track;  // the track that is unlocked
};

class BattlePassRewardClaimer : public Rewards::ARewardClaimer<BattlePassRewardInstance> {
protected:
    // Returns false if no such pass is active or the track is already unlocked.
    bool CanClaim(const BattlePassRewardInstance& reward) const override;
    bool Claim(BattlePassRewardInstance& reward, Rewards::ClaimResultContext& result) override;
};

// A requirement about the active pass.
class ABattlePassRequirement : public Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<ABattlePassRequirement>& type);
    void RegisterListeners() override;

protected:
    BattlePassSeasonModule* Pass() const { return ActiveBattlePass::Find(_battlePassID.Get()); }

private:
    Engine::Ref<SeasonModuleID> _battlePassID;  // the module of the pass
    ActiveBattlePass _pass;
};

class BattlePassActiveAndUnlockedRequirement : public ABattlePassRequirement {
public:
    static void Describe(Engine::TypeBuilder<BattlePassActiveAndUnlockedRequirement>& type);

protected:
    bool GetValue() const override;
};

// Met if the season ends soon and the player has unclaimed rewards, which would expire.
class BattlePassExpiresRequirement : public ABattlePassRequirement {
public:
    static void Describe(Engine::TypeBuilder<BattlePassExpiresRequirement>& type);

protected:
    bool GetValue() const override;

private:
    DataStructures::UTimeSpan _leftTime = std::chrono::days(1);  // the time before the end of the season from which on the requirement can be met
};

class BattlePassTrackUnlockedRequirement : public ABattlePassRequirement {
public:
    static void Describe(Engine::TypeBuilder<BattlePassTrackUnlockedRequirement>& type);

protected:
    bool GetValue() const override;

private:
    Engine::Ref<BattlePassTrackDefinition> _battlePassTrack;  // the track that must be unlocked
};

}  // namespace Orvo::Seasonality
