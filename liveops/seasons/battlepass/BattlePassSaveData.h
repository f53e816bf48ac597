#pragma once

#include "framework/core/collections/CollectionUtils.h"
#include "framework/economy/rewards/RewardLadder.h"
#include "liveops/seasons/ASeasonModule.h"
#include "liveops/seasons/battlepass/BattlePassSeasonTemplate.h"

namespace Orvo::Seasonality {

// Saves the player's progress in a pass, for one run of the season.
class BattlePassSeasonModuleSaveData : public ASeasonModuleSaveData {
public:
    static void Describe(Engine::TypeBuilder<BattlePassSeasonModuleSaveData>& type);

    int ProgressPoints() const { return _progressPoints; }
    void SetProgressPoints(int points) { Change(_progressPoints, points); }
    int TimesClaimedBonusBank() const { return _timesClaimedBonusBank; }
    void SetTimesClaimedBonusBank(int times) { Change(_timesClaimedBonusBank, times); }
    bool HasSeen() const { return _hasSeen; }
    void SetHasSeen(bool hasSeen) { Change(_hasSeen, hasSeen); }

    // Saves the number of tiers at the start. Tiers that an update adds later can be claimed, but aren't counted in badges.
    void BeginTrack(BattlePassTrackDefinition* track, int tiers);
    bool HasTier(BattlePassTrackDefinition* track, int tier) const { return tier < DataOf(track).maxTierIndex; }
    bool IsTrackBought(BattlePassTrackDefinition* track) const { return DataOf(track).isUnlocked; }
    void SetTrackBought(BattlePassTrackDefinition* track);
    // Returns whether the track was bought at this time (UTC) or later.
    bool IsTrackBoughtSince(BattlePassTrackDefinition* track, const DateTime& time) const { return DataOf(track).boughtAt >= time; }
    bool IsClaimed(BattlePassTrackDefinition* track, int tier) const { return DataOf(track).ladder.IsClaimed(tier); }
    // The goals of the ladder are the indices of the tiers.
    Rewards::RewardLadder& Ladder(BattlePassTrackDefinition* track) { return _tierData[track].ladder; }
    // Returns a copy of the reward that the tier has granted. Returns null if the tier was claimed by a version that didn't save rewards. If the tier
    // isn't claimed, returns null or a reward that was unknown when the player reached it.
    Rewards::Reward GrantedReward(BattlePassTrackDefinition* track, int tier) const;
    void SetGrantedReward(BattlePassTrackDefinition* track, int tier, Rewards::Reward reward);
    void RemoveUnclaimedRewards();

private:
    struct TrackData {
        static void Describe(Engine::TypeBuilder<TrackData>& type);
        std::vector<bool> TierStates() const;  // for each tier up to the last claimed one, whether its reward was claimed
        void SetTierStates(std::vector<bool> states);
        bool isUnlocked = false;
        std::optional<DateTime> boughtAt;  // in UTC
        int maxTierIndex = 0;              // the number of tiers when the track began; not an index, but saves contain this name
        Rewards::RewardLadder ladder;
    };
    const TrackData& DataOf(BattlePassTrackDefinition* track) const { return Core::CollectionUtils::ValueOf(_tierData, track); }

    int _progressPoints = 0;
    std::map<Engine::Ref<BattlePassTrackDefinition>, TrackData> _tierData;
    // By track and tier. Not a part of TrackData, because older versions of the game delete members of it that they don't know.
    std::map<Engine::Ref<BattlePassTrackDefinition>, std::map<int, Rewards::Reward>> _grantedRewards;
    int _timesClaimedBonusBank = 0;
    bool _hasSeen = false;
};

}  // namespace Orvo::Seasonality
