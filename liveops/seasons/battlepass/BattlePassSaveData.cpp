#include "liveops/seasons/battlepass/BattlePassSaveData.h"

#include "engine/types/Type.h"

namespace Orvo::Seasonality {

using Saving::DirtyFlag;

bool BattlePassSeasonModuleSaveData::IsTrackBought(BattlePassTrackDefinition* track) const {
    auto found = _tierData.find(track);
    return found != _tierData.end() && found->second.isUnlocked;
}

void BattlePassSeasonModuleSaveData::SetTrackBought(BattlePassTrackDefinition* track) {
    _tierData[track].isUnlocked = true;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

bool BattlePassSeasonModuleSaveData::IsClaimed(BattlePassTrackDefinition* track, int tier) const {
    auto found = _tierData.find(track);
    return found != _tierData.end() && tier < std::ssize(found->second.tierStates) && found->second.tierStates[tier];
}

void BattlePassSeasonModuleSaveData::SetClaimed(BattlePassTrackDefinition* track, int tier, bool isClaimed) {
    auto& states = _tierData[track].tierStates;
    if (tier >= std::ssize(states)) states.resize(tier + 1);
    states[tier] = isClaimed;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void BattlePassSeasonModuleSaveData::TrackData::Describe(Engine::TypeBuilder<TrackData>& type) {
    type.Saved("isUnlocked", &TrackData::isUnlocked);
    type.Saved("tierStates", &TrackData::tierStates).Replace();
}
void BattlePassSeasonModuleSaveData::Describe(Engine::TypeBuilder<BattlePassSeasonModuleSaveData>& type) {
    type.SaveName("BattlePassSeasonModuleSaveData");
    type.Saved("ProgressPoints", &BattlePassSeasonModuleSaveData::_progressPoints);
    type.Saved("TierData", &BattlePassSeasonModuleSaveData::_tierData);
    type.Saved("TimesClaimedBonusBank", &BattlePassSeasonModuleSaveData::_timesClaimedBonusBank);
    type.Saved("HasSeen", &BattlePassSeasonModuleSaveData::_hasSeen);
}
static const Engine::Described<BattlePassSeasonModuleSaveData> described;

}  // namespace Orvo::Seasonality
