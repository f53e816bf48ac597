/*
 * Handles the last finished cycle in which the player took part: looks up the final rank, resolves
 * the reward, and pays it by a claim or by a letter. CheckLastVersionRank has to store the rank
 * before a reward can be found. Both ways of paying go through SetRewardClaimed, which resets the
 * saved rank, so code that needs the rank reads it first.
 */
#include "liveops/leaderboards/PastCycle.h"

#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "liveops/leaderboards/LeaderboardDefinition.h"
#include "liveops/leaderboards/LeaderboardRewardTable.h"
#include "liveops/leaderboards/LeaderboardsManager.h"
#include "services/news/INewsFeed.h"

namespace Entities::Leaderboards {

using Orvo::Core::AGame;
using Orvo::News::INewsFeed;
using Orvo::Rewards::IGlobalRewardClaimer;
using Orvo::Rewards::Reward;

// Requires _manager; callers check it first, and again after anything that may have cleared it.
LeaderboardData& PastCycle::Data() const { return _manager->DataOf(_definition); }

std::string PastCycle::Cycle() const { return _manager ? Data().LastParticipatedVersion() : ""; }

int PastCycle::LastRankedLeaderboardRank() const { return _manager ? Data().LastRankedLeaderboardRank() : 0; }

Answer<LeaderboardEntries> PastCycle::GetParticipatedVersionTopEntries(int count) const {
    if (!_manager || Data().LastParticipatedVersion().empty()) co_return std::nullopt;
    co_return co_await _definition.Provider().GetTopScores(count, 0, Data().LastParticipatedVersion());
}

Answer<LeaderboardEntry> PastCycle::GetParticipatedVersionPlayerEntry() const {
    if (!_manager || Data().LastParticipatedVersion().empty()) co_return std::nullopt;
    co_return co_await _definition.Provider().GetPlayerScore(Data().LastParticipatedVersion());
}

// Worked out from the saved rank and total count on each call, so the answer changes as soon as
// the rank is reset.
bool PastCycle::IsRewardClaimable() const {
    const LeaderboardRewardTable* rewards = _definition.RewardTable();
    if (!_manager || !rewards) return false;
    auto* entry = rewards->TryGetMatchingEntry(LastRankedLeaderboardRank(), Data().LastTotalCount());
    return entry && entry->HasReward();
}

Reward PastCycle::TryResolveLastReward() const {
    return IsRewardClaimable() ? _definition.RewardTable()->TryGetReward(LastRankedLeaderboardRank(), Data().LastTotalCount()) : nullptr;
}

bool PastCycle::TryClaimReward(const Reward& reward, const Orvo::Rewards::ClaimMetaData& metaData) {
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    if (!claimer || !reward || !IsRewardClaimable()) return false;
    // Copies the rank now, because SetRewardClaimed sets the saved one to 0. Both the undo and the
    // announcement need it.
    LeaderboardRewardClaimedEvent event{.Definition = &_definition, .Rank = LastRankedLeaderboardRank(), .Reward = reward};
    // Marks the reward as claimed first, because a listener may try to claim it again. Removes the mark if the claim fails.
    SetRewardClaimed();
    if (!claimer->TryClaim(reward, metaData)) {
        // The claim can run other code that clears _manager; then there is no data left to
        // restore.
        if (!_manager) return false;
        Data().UndoRewardClaimed(event.Rank);
        _changed();
        return false;
    }
    Orvo::Core::Announce("The reward of a rank was taken", event);
    return true;
}

void PastCycle::SetRewardClaimed() {
    Data().SetRewardClaimed();
    _changed();
}

bool PastCycle::TryPostRewardNews() {
    auto* news = AGame::Service<INewsFeed>();
    Reward reward = TryResolveLastReward();
    if (!news || !reward) return false;
    // The letter must be written before SetRewardClaimed, while the rank is still saved.
    news->AddPersistentNewsEntry(_definition.WriteLetter(reward, LastRankedLeaderboardRank(), Data().LastParticipatedVersion()));
    SetRewardClaimed();
    return true;
}

void PastCycle::MoveTo(const std::string& version) {
    if (IsRewardClaimable()) TryPostRewardNews();
    // Not an else: posting the letter changes the answer. If it couldn't be posted, the old cycle
    // stays, so that its reward isn't lost.
    if (!IsRewardClaimable()) Data().SetLastParticipatedVersion(version);
}

// Returns false if a lookup failed, so the cycle stays unchecked and a later call can try again.
Engine::Task<bool> PastCycle::CheckLastVersionRank() {
    std::string version = Data().LastParticipatedVersion();
    if (Data().PreviousVersionChecked() || version.empty()) co_return true;
    auto player = co_await _definition.Provider().GetPlayerScore(version);
    if (!player) co_return false;
    // A player without points gets rank 0. The count then stays 0 without a request, and storing
    // both still marks the cycle as checked.
    int rank = player->Score > 0 ? player->Rank() : 0;
    std::optional<int> count = 0;
    if (rank > 0) count = co_await _definition.Provider().GetEntryCount(version);
    if (!count || !_manager) co_return false;
    // Another call has stored the rank in the meantime.
    if (Data().PreviousVersionChecked() || Data().LastParticipatedVersion() != version) co_return true;
    Data().SetLastRank(rank, *count);
    if (_definition.SendsRewardsByLetter() && IsRewardClaimable()) TryPostRewardNews();
    co_return true;
}

}  // namespace Entities::Leaderboards
