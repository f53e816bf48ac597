#pragma once

#include "framework/economy/rewards/RewardLadder.h"
#include "liveops/seasons/ASeasonModule.h"
#include "liveops/seasons/battlepass/BattlePassSeasonTemplate.h"

namespace Orvo::Seasonality {

// What the player has reached in a pass, in one run of its season.
class BattlePassSeasonModuleSaveData : public ASeasonModuleSaveData {
public:
    static void Describe(Engine::TypeBuilder<BattlePassSeasonModuleSaveData>& type);

    int ProgressPoints() const { return _progressPoints; }
    void SetProgressPoints(int points) { Change(_progressPoints, points); }
    int TimesClaimedBonusBank() const { return _timesClaimedBonusBank; }
    void SetTimesClaimedBonusBank(int times) { Change(_timesClaimedBonusBank, times); }
    bool HasSeen() const { return _hasSeen; }
    void SetHasSeen(bool hasSeen) { Change(_hasSeen, hasSeen); }

    // Tiers that an update adds while the season runs can be claimed, but no badge asks for them.
    void BeginTrack(BattlePassTrackDefinition* track, int tiers);
    bool TellsOfTier(BattlePassTrackDefinition* track, int tier) const;
    bool IsTrackBought(BattlePassTrackDefinition* track) const;
    void SetTrackBought(BattlePassTrackDefinition* track);
    bool IsClaimed(BattlePassTrackDefinition* track, int tier) const;
    // The goals are its tiers.
    Rewards::RewardLadder& Ladder(BattlePassTrackDefinition* track) { return _tierData[track].ladder; }

private:
    struct TrackData {
        static void Describe(Engine::TypeBuilder<TrackData>& type);
        std::vector<bool> TierStates() const;  // whether each was claimed; false beyond the end
        void SetTierStates(std::vector<bool> states);
        bool isUnlocked = false;
        int maxTierIndex = 0;  // how many tiers there were
        Rewards::RewardLadder ladder;
    };

    int _progressPoints = 0;
    std::map<Engine::Ref<BattlePassTrackDefinition>, TrackData> _tierData;
    int _timesClaimedBonusBank = 0;
    bool _hasSeen = false;
};

}  // namespace Orvo::Seasonality
