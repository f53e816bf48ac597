#pragma once

#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "liveops/seasons/battlepass/ActiveBattlePass.h"

namespace Orvo::Seasonality {

// A track of the pass that is on now. The offer of each track gives one.
class BattlePassRewardInstance : public Rewards::ARewardInstance, public Rewards::IPricedReward {
public:
    static void Describe(Engine::TypeBuilder<BattlePassRewardInstance>& type);
    BattlePassRewardInstance() = default;
    BattlePassRewardInstance(SeasonModuleID* battlePassID, BattlePassTrackDefinition* track)
        : _battlePassID(battlePassID), _track(track) {}

    SeasonModuleID* BattlePassID() const { return _battlePassID.Get(); }
    BattlePassTrackDefinition* Track() const { return _track.Get(); }
    // What he gets at once, and by the season's end if he plays as evenly as a pass is made for.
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
    Engine::Ref<BattlePassTrackDefinition> _track;
};

class BattlePassRewardClaimer : public Rewards::ARewardClaimer<BattlePassRewardInstance> {
protected:
    // Not without such a pass, nor when the track is the player's already.
    bool CanClaim(const BattlePassRewardInstance& reward) const override;
    bool Claim(BattlePassRewardInstance& reward, Rewards::ClaimResultContext& result) override;
};

// Something about the pass that is on now.
class ABattlePassRequirement : public Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<ABattlePassRequirement>& type);
    void RegisterListeners() override;
    void UnregisterListeners() override;

protected:
    BattlePassSeasonModule* Pass() const { return ActiveBattlePass::Find(_battlePassID.Get()); }

private:
    Engine::Ref<SeasonModuleID> _battlePassID;
    ActiveBattlePass _pass;
};

class BattlePassActiveAndUnlockedRequirement : public ABattlePassRequirement {
protected:
    bool GetValue() const override;
};

class BattlePassTrackUnlockedRequirement : public ABattlePassRequirement {
public:
    static void Describe(Engine::TypeBuilder<BattlePassTrackUnlockedRequirement>& type);

protected:
    bool GetValue() const override;

private:
    Engine::Ref<BattlePassTrackDefinition> _battlePassTrack;
};

}  // namespace Orvo::Seasonality
