/*
 * Stores which tiers of each track were claimed and which rewards they granted. The ladder of a
 * track alone decides whether a tier is claimed; a granted reward can also be saved for a tier
 * that isn't. Saving turns each ladder into a list of flags, and loading turns it back.
 */
#include "liveops/seasons/battlepass/BattlePassSaveData.h"

#include "engine/types/Type.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::Seasonality {

using Saving::DirtyFlag;

// The module calls this at each start, but the count is stored just while it is 0. A track that
// began with 30 tiers stays at 30 when an update makes it 40, and HasTier then returns false for
// tiers 30 to 39.
void BattlePassSeasonModuleSaveData::BeginTrack(BattlePassTrackDefinition* track, int tiers) {
    int& savedTiers = _tierData[track].maxTierIndex;
    if (savedTiers == 0) Change(savedTiers, tiers);
}

void BattlePassSeasonModuleSaveData::SetTrackBought(BattlePassTrackDefinition* track) {
    _tierData[track].isUnlocked = true;
    _tierData[track].boughtAt = Timer::TimerUtils::UtcNow();
    SetDirty(DirtyFlag::OnEndOfFrame);
}

Rewards::Reward BattlePassSeasonModuleSaveData::GrantedReward(BattlePassTrackDefinition* track, int tier) const {
    const auto& reward = Core::CollectionUtils::ValueOf(Core::CollectionUtils::ValueOf(_grantedRewards, track), tier);
    // A copy is needed because GetTierReward sets the claimed state on what it gets, which must
    // not change the saved reward.
    return reward ? reward->GetCopy() : nullptr;
}

void BattlePassSeasonModuleSaveData::SetGrantedReward(BattlePassTrackDefinition* track, int tier, Rewards::Reward reward) {
    _grantedRewards[track][tier] = std::move(reward);
    SetDirty(DirtyFlag::OnEndOfFrame);
}

// Rewards of claimed tiers stay, since they record what the player got.
void BattlePassSeasonModuleSaveData::RemoveUnclaimedRewards() {
    for (auto& [track, rewards] : _grantedRewards) {
        if (std::erase_if(rewards, [&](const auto& reward) { return !IsClaimed(track.Get(), reward.first); })) SetDirty(DirtyFlag::OnEndOfFrame);
    }
}

// Claimed tiers 0 and 2 give {true, false, true}. The list grows on demand, so the order of
// Claimed() doesn't matter.
std::vector<bool> BattlePassSeasonModuleSaveData::TrackData::TierStates() const {
    std::vector<bool> states;
    for (int tier : ladder.Claimed()) {
        if (tier >= std::ssize(states)) states.resize(tier + 1);
        states[tier] = true;
    }
    return states;
}

// The ladder is emptied first, so that no mark survives that isn't in the loaded list.
void BattlePassSeasonModuleSaveData::TrackData::SetTierStates(std::vector<bool> states) {
    ladder = {};
    for (int tier = 0; tier < std::ssize(states); ++tier) {
        if (states[tier]) ladder.Mark(tier);
    }
}

void BattlePassSeasonModuleSaveData::TrackData::Describe(Engine::TypeBuilder<TrackData>& type) {
    type.Saved<&TrackData::isUnlocked>();
    type.Saved<&TrackData::boughtAt>().SkipNone();
    type.Saved<&TrackData::maxTierIndex>().AtLeast(0);
    type.Saved("tierStates", &TrackData::TierStates, &TrackData::SetTierStates).Replace();
}
void BattlePassSeasonModuleSaveData::Describe(Engine::TypeBuilder<BattlePassSeasonModuleSaveData>& type) {
    type.SaveName("BattlePassSeasonModuleSaveData").FormerName("Entities.Seasonality.Modules.BattlePass.BattlePassSeasonModuleSaveData");
    type.Saved("ProgressPoints", &BattlePassSeasonModuleSaveData::_progressPoints).AtLeast(0);
    type.Saved("TierData", &BattlePassSeasonModuleSaveData::_tierData);
    type.Saved("TimesClaimedBonusBank", &BattlePassSeasonModuleSaveData::_timesClaimedBonusBank).AtLeast(0);
    type.Saved("HasSeen", &BattlePassSeasonModuleSaveData::_hasSeen);
    type.Saved("GrantedRewards", &BattlePassSeasonModuleSaveData::_grantedRewards).Replace().SkipNone();
}

}  // namespace Orvo::Seasonality
