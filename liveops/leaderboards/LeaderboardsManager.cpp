/*
 * Keeps the saved state of the leaderboards and runs them as one service. LoadRoutine starts the
 * boards and then listens for a replaced save, after which the boards and the new-cycle badge are
 * refreshed from the new data. The save root finds a board's LeaderboardData by the leaderboard's
 * ID. In that data, SetNextScore holds a score for a cycle that hasn't been reported yet, and
 * SetVersion turns it into the current score. A finished cycle passes through
 * SetLastParticipatedVersion, SetLastRank and SetRewardClaimed, in that order.
 */
#include "liveops/leaderboards/LeaderboardsManager.h"

#include "engine/Log.h"
#include "engine/types/Type.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "liveops/leaderboards/LeaderboardDefinition.h"
#include "liveops/leaderboards/LeaderboardInstance.h"
#include "services/analytics/AAnalyticsModule.h"
#include "services/analytics/AnalyticsEvents.h"

namespace Entities::Leaderboards {

void LeaderboardData::SetVersion(const LeaderboardVersion& version) {
    if (version.VersionId != _version) {
        bool wasKnown = !_version.empty();  // otherwise the score was made before the running cycle was known
        // The saved score counts only for the cycle it was made in. With 50 points saved for a
        // cycle that starts on day 14, _score becomes 50 if the new cycle starts on day 14, and 0
        // if it starts on another day.
        if (wasKnown) _score = _nextCycle == version.Start ? _nextScore : 0;
        _version = version.VersionId;
        _participatedInCurrentVersion = false;
        SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }
    // Also runs if the ID is unchanged, so a moved start or end of the running cycle is taken over
    // without touching _score.
    Set(_start, std::optional(version.Start));
    Set(_end, version.End);
    Set(_nextScore, 0.0);
}

// Assumes that cycles follow each other without a gap and have the same length. For a cycle from
// day 0 to day 7, on day 16 one whole cycle has passed since the end, so the result is 7 + 7 * 1 =
// day 14.
std::optional<Orvo::DateTime> LeaderboardData::NextCycle() const {
    Orvo::DateTime now = Orvo::Timer::TimerUtils::UtcNow();
    // An end that isn't after the start is rejected too, because the length is a divisor below.
    if (!_start || !_end || *_end <= *_start || now < *_end) return std::nullopt;
    Orvo::TimeSpan length = *_end - *_start;
    return *_end + length * ((now - *_end) / length);
}

// Saves the cycle along with the score, so that NextScore returns 0 once NextCycle has moved on to
// a later one. While the known cycle is running there is no next cycle, and 0 is stored.
void LeaderboardData::SetNextScore(double score) {
    _nextCycle = NextCycle();
    Set(_nextScore, _nextCycle ? score : 0);
}

// Clears the previous cycle's rank and the checked flag, so that PastCycle::CheckLastVersionRank
// looks up the rank for this version.
void LeaderboardData::SetLastParticipatedVersion(const std::string& version) {
    _lastParticipatedVersion = version;
    _lastRank = _lastTotalCount = 0;
    _previousVersionChecked = false;
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

void LeaderboardData::SetLastRank(int rank, int totalCount) {
    _lastRank = rank;
    _lastTotalCount = totalCount;
    _previousVersionChecked = true;
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

// Expects a rank above 0: adding to the list doesn't mark the data as dirty, but the change of the
// rank to 0 does. The version and the total count stay, so UndoRewardClaimed needs only the rank.
void LeaderboardData::SetRewardClaimed() {
    _paidVersions.push_back(_lastParticipatedVersion);
    Set(_lastRank, 0);
}

void LeaderboardData::UndoRewardClaimed(int rank) {
    std::erase(_paidVersions, _lastParticipatedVersion);
    Set(_lastRank, rank);
}

// Registers only entries that it creates itself; Initialize registers those already in the map.
LeaderboardData& OnlineLeaderboardsSO::GetOrCreateData(const std::string& leaderboardId) {
    auto& data = _leaderboardData[leaderboardId];
    if (!data) {
        data = std::make_shared<LeaderboardData>();
        RegisterNode(data.get());
    }
    return *data;
}

void OnlineLeaderboardsSO::SetHasSeenNewWeek(bool hasSeen) {
    if (std::exchange(_hasSeenNewWeek, hasSeen) != hasSeen) SetDirty(Orvo::Saving::DirtyFlag::OnApplicationPause);
}

// Looks up the data on each call, because the save can be replaced. Don't keep the reference
// beyond that point.
LeaderboardData& LeaderboardsManager::DataOf(const LeaderboardDefinition& leaderboard) const {
    return _variable->GetValue()->GetOrCreateData(leaderboard.UniqueID());
}

// The providers fill the same object in list order, so a later one can overwrite what an earlier
// one has set.
LeaderboardMetadata LeaderboardsManager::GetPlayerMetadata() const {
    LeaderboardMetadata metadata;
    for (const auto& provider : _metadataProviders) {
        Engine::Guarded("Collecting metadata for leaderboards", [&] { provider->PopulateMetadata(metadata); });
    }
    return metadata;
}

void LeaderboardsManager::SetHasSeenNewWeek(bool hasSeen) {
    _variable->GetValue()->SetHasSeenNewWeek(hasSeen);
    UpdateNotification();
}

// Ignores the world index: the answer comes from the one stages leaderboard, and is nullopt if
// none is set.
Engine::Task<std::optional<float>> LeaderboardsManager::GetBetterThanPercentageOfPlayersForWorld(int) {
    if (!_stagesLeaderboard) co_return std::nullopt;
    co_return co_await _stagesLeaderboard->Board().FractionOfPlayersBehind();
}

void LeaderboardsManager::RegisterService() {
    ALoadableServiceManager::RegisterService();
    RegisterAs<Social::ISocialStatsProvider>();
}

void LeaderboardsManager::UnregisterService() {
    UnregisterAs<Social::ISocialStatsProvider>();
    ALoadableServiceManager::UnregisterService();
}

void LeaderboardsManager::UpdateNotification() {
    if (_notificationHolder) _notificationHolder->SetOwnNotificationEnabled(!HasSeenNewWeek());
}

// Doesn't wait for a server. If one leaderboard fails, the others still start.
Engine::Task<> LeaderboardsManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    for (const auto& leaderboard : _leaderboards) {
        Engine::Guarded("Starting a leaderboard", [&] { leaderboard->Board().Initialize(*this); });
    }
    // Added after the loop, because OnSaveReplaced refreshes the boards and they must have been
    // initialized before.
    _variable->Replaced.AddListener({this, &LeaderboardsManager::OnSaveReplaced});
    UpdateNotification();
    co_return;
}

void LeaderboardsManager::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const {
    ALoadableServiceManager::PopulateDependencies(dependencies);
    for (const auto& leaderboard : _leaderboards) {
        Engine::Guarded("Listing the services for a leaderboard", [&] { leaderboard->PopulateDependencies(dependencies); });
    }
}

void LeaderboardsManager::OnDestroy() {
    for (const auto& leaderboard : _leaderboards) {
        // Runs before the base class is destroyed, and skips empty slots in the list.
        if (leaderboard) Engine::Guarded("Ending a leaderboard", [&] { leaderboard->Board().Dispose(); });
    }
    ALoadableServiceManager::OnDestroy();
}

void LeaderboardsManager::OnSaveReplaced() {
    for (const auto& leaderboard : _leaderboards) leaderboard->Board().Refresh();
    UpdateNotification();
}

// Logs a claimed reward as income. It reacts to the event that PastCycle::TryClaimReward
// announces, so a reward sent by letter isn't logged here.
class LeaderboardAnalyticsModule : public Orvo::Analytics::AAnalyticsModule {
protected:
    void RegisterListeners() override {
        On<LeaderboardRewardClaimedEvent>([this](const LeaderboardRewardClaimedEvent& event) {
            LogEconomyEarn(Analytics(), "leaderboard", Orvo::Analytics::ClaimMethod::Free)
                .SourceId(event.Definition)
                .SourceDetail(std::to_string(event.Rank))
                .ParamReward(event.Reward);
        });
    }
};

void LeaderboardData::Describe(Engine::TypeBuilder<LeaderboardData>& type) {
    using Self = LeaderboardData;
    type.Saved("_version", &Self::_version);
    type.Saved<&Self::_start, &Self::_end>();
    type.Saved("_lastParticipatedVersion", &Self::_lastParticipatedVersion);
    type.Saved("_score", &Self::_score).AtLeast(0);
    type.Saved<&Self::_nextScore>().AtLeast(0);
    // Saved together with _nextScore; without it, a score loaded after a restart couldn't be
    // matched to its cycle.
    type.Saved<&Self::_nextCycle>();
    type.Saved("_lastRank", &Self::_lastRank).AtLeast(0);
    type.Saved("_lastTotalCount", &Self::_lastTotalCount).AtLeast(0);
    type.Saved("_previousVersionChecked", &Self::_previousVersionChecked);
    type.Saved("_participatedInCurrentVersion", &Self::_participatedInCurrentVersion);
    type.Saved("_paidVersions", &Self::_paidVersions).Replace();
}
void OnlineLeaderboardsSO::Describe(Engine::TypeBuilder<OnlineLeaderboardsSO>& type) {
    type.Saved("leaderboardsData", &OnlineLeaderboardsSO::_leaderboardData).Replace();
    type.Saved<&OnlineLeaderboardsSO::_hasSeenNewWeek>();
}
void LeaderboardsManager::Describe(Engine::TypeBuilder<LeaderboardsManager>& type) {
    using Self = LeaderboardsManager;
    type.FormerName("LeaderboardsManager").Base<ABaseServiceManager>();  // the backend has a class of the same name
    // Needed because the methods above use _variable without a null check, unlike
    // _stagesLeaderboard and _notificationHolder.
    type.Field("data", &Self::_variable).Needed();
    type.Fields<&Self::_leaderboards, &Self::_stagesLeaderboard>();
    type.Field("metadata", &Self::_metadataProviders);
    type.Field("newCycleBadge", &Self::_notificationHolder);
}
static const Engine::Described<OnlineLeaderboardsDataVariable, LeaderboardAnalyticsModule> described;

}  // namespace Entities::Leaderboards
