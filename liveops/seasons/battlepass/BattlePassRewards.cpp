#include "liveops/seasons/battlepass/BattlePassRewards.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"

namespace Orvo::Seasonality {

using Core::AGame;

static BattlePassSeasonModule* FindActivePass(const SeasonModuleID* id) {
    auto* seasons = AGame::Service<SeasonalityManager>();
    return seasons ? seasons->TryGetActiveUniqueModule<BattlePassSeasonModule>(id) : nullptr;
}

bool BattlePassRewardClaimer::CanClaim(const BattlePassRewardInstance& reward) const {
    auto* pass = FindActivePass(reward.BattlePassID());
    return pass && reward.Track() && !pass->IsTrackUnlocked(reward.Track());
}

bool BattlePassRewardClaimer::Claim(BattlePassRewardInstance& reward, Rewards::ClaimResultContext&) {
    auto* pass = FindActivePass(reward.BattlePassID());
    return pass && pass->TryUnlockTrack(reward.Track());
}

// Requirements

BattlePassSeasonModule* ABattlePassRequirement::FindPass() const { return FindActivePass(_battlePassID.Get()); }

void ABattlePassRequirement::RegisterListeners() { AGame::AddOnServiceCallback<SeasonalityManager>({this, &ABattlePassRequirement::OnSeasonality}); }

void ABattlePassRequirement::UnregisterListeners() {
    AGame::RemoveOnServiceCallback<SeasonalityManager>({this, &ABattlePassRequirement::OnSeasonality});
    if (auto* seasons = AGame::Service<SeasonalityManager>()) {
        seasons->SeasonStateChanged.RemoveListener({this, &ABattlePassRequirement::OnSeasonStateChanged});
        seasons->SeasonsRefreshed.RemoveListener({this, &ABattlePassRequirement::FollowPass});
    }
    Follow(nullptr);
}

void ABattlePassRequirement::OnSeasonality(SeasonalityManager& seasons) {
    seasons.SeasonStateChanged.AddListener({this, &ABattlePassRequirement::OnSeasonStateChanged});
    seasons.SeasonsRefreshed.AddListener({this, &ABattlePassRequirement::FollowPass});
    FollowPass();
}

void ABattlePassRequirement::FollowPass() {
    Follow(FindPass());
    DispatchStateChanged();
}

void ABattlePassRequirement::Follow(BattlePassSeasonModule* pass) {
    if (_pass) _pass->StateChanged.RemoveListener({this, &ABattlePassRequirement::OnPassChanged});
    _pass = pass;
    if (_pass) _pass->StateChanged.AddListener({this, &ABattlePassRequirement::OnPassChanged});
}

bool BattlePassActiveAndUnlockedRequirement::GetValue() const {
    auto* pass = FindPass();
    return pass && pass->IsBattlePassUnlocked();
}

bool BattlePassTrackUnlockedRequirement::GetValue() const {
    auto* pass = FindPass();
    return pass && pass->IsTrackUnlocked(_battlePassTrack.Get());
}

void BattlePassRewardInstance::Describe(Engine::TypeBuilder<BattlePassRewardInstance>& type) {
    type.Base<ARewardInstance>();
    type.Saved("bpID", &BattlePassRewardInstance::_battlePassID);
    type.Saved("track", &BattlePassRewardInstance::_track);
}
void BattlePassRewardDefinition::Describe(Engine::TypeBuilder<BattlePassRewardDefinition>& type) {
    type.SaveName("BPRewPres");
    type.Both("bpID", &BattlePassRewardDefinition::_battlePassID);
    type.Both("track", &BattlePassRewardDefinition::_track);
}
void ABattlePassRequirement::Describe(Engine::TypeBuilder<ABattlePassRequirement>& type) {
    type.Base<ABoolRequirement>();
    type.Both("battlePassID", &ABattlePassRequirement::_battlePassID);
}
void BattlePassTrackUnlockedRequirement::Describe(Engine::TypeBuilder<BattlePassTrackUnlockedRequirement>& type) {
    type.Base<ABattlePassRequirement>();
    type.Both("battlePassTrack", &BattlePassTrackUnlockedRequirement::_battlePassTrack);
}
static const Engine::Described<BattlePassRewardInstance> reward;
static const Engine::Described<BattlePassRewardDefinition> rewardPreset;
static const Engine::Described<BattlePassRewardClaimer> claimer;
static const Engine::Described<BattlePassActiveAndUnlockedRequirement> activeAndUnlocked;
static const Engine::Described<BattlePassTrackUnlockedRequirement> trackUnlocked;

}  // namespace Orvo::Seasonality
