#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "framework/ui/Fwd.h"
#include "game/level/view/ui/SocialStats.h"
#include "liveops/leaderboards/LeaderboardEntry.h"

namespace Entities::Leaderboards {

class LeaderboardDefinition;

// Saved data of one leaderboard.
class LeaderboardData : public Orvo::Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardData>& type);

    // The ID of the last known cycle. Empty between two cycles, and before any cycle is known. A new cycle begins with the score that SetNextScore
    // has saved for it.
    const std::string& Version() const { return _version; }
    void SetVersion(const LeaderboardVersion& version);
    double Score() const { return _score; }
    void SetScore(double score) { Set(_score, score); }

    // Returns the start of the cycle that must be running now if the known one is over, even if the provider hasn't reported it yet. Returns nullopt
    // while the known cycle is running.
    std::optional<Orvo::DateTime> NextCycle() const;
    // Returns the score that the player has made in the next cycle.
    double NextScore() const { return _nextScore > 0 && _nextCycle == NextCycle() ? _nextScore : 0; }
    void SetNextScore(double score);

    // True if the player may be on the leaderboard of the current cycle.
    bool ParticipatedInCurrentVersion() const { return _participatedInCurrentVersion; }
    void SetParticipatedInCurrentVersion() { Set(_participatedInCurrentVersion, true); }

    // The last finished cycle in which the player took part, and the player's rank in it after it was looked up.
    const std::string& LastParticipatedVersion() const { return _lastParticipatedVersion; }
    void SetLastParticipatedVersion(const std::string& version);
    bool PreviousVersionChecked() const { return _previousVersionChecked; }
    int LastRankedLeaderboardRank() const { return _lastRank; }
    int LastTotalCount() const { return _lastTotalCount; }
    void SetLastRank(int rank, int totalCount);

    // Returns true if the player already got the reward of this cycle. Each cycle pays only once, even if the player changes the clock.
    bool IsPaid(const std::string& version) const { return std::ranges::find(_paidVersions, version) != _paidVersions.end(); }
    void SetRewardClaimed();
    void UndoRewardClaimed(int rank);

private:
    template <class T>
    void Set(T& member, T value) {
        if (std::exchange(member, value) != value) SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }
    std::string _version;
    std::optional<Orvo::DateTime> _start, _end;
    std::string _lastParticipatedVersion;
    double _score = 0;
    double _nextScore = 0;
    std::optional<Orvo::DateTime> _nextCycle;
    int _lastRank = 0;
    int _lastTotalCount = 0;
    bool _previousVersionChecked = false;
    bool _participatedInCurrentVersion = false;
    std::vector<std::string> _paidVersions;
};

class OnlineLeaderboardsSO : public Orvo::Saving::APersistentSaveRoot {
public:
    static void Describe(Engine::TypeBuilder<OnlineLeaderboardsSO>& type);
    void Initialize() override { RegisterNodes(_leaderboardData); }
    LeaderboardData& GetOrCreateData(const std::string& leaderboardId);
    bool HasSeenNewWeek() const { return _hasSeenNewWeek; }
    void SetHasSeenNewWeek(bool hasSeen);

private:
    std::map<std::string, std::shared_ptr<LeaderboardData>> _leaderboardData;
    bool _hasSeenNewWeek = true;
};

class OnlineLeaderboardsDataVariable : public Orvo::Saving::NotifiesWhenReplaced<Orvo::Saving::APersistentTreeVariable<OnlineLeaderboardsSO>> {};

// Adds data about the player that others see on the leaderboard, in addition to the name and the score.
class ALeaderboardMetadataProvider {
public:
    virtual ~ALeaderboardMetadataProvider() = default;
    virtual void PopulateMetadata(LeaderboardMetadata& metadata) const = 0;
};

// Runs all leaderboards.
class LeaderboardsManager : public Orvo::Loader::ALoadableServiceManager<LeaderboardsManager>, public Social::ISocialStatsProvider {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardsManager>& type);
    LeaderboardData& DataOf(const LeaderboardDefinition& leaderboard) const;
    LeaderboardMetadata GetPlayerMetadata() const;
    // False if a leaderboard has announced a new cycle and the player hasn't opened such a leaderboard since.
    bool HasSeenNewWeek() const { return _variable->GetValue()->HasSeenNewWeek(); }
    void SetHasSeenNewWeek(bool hasSeen);
    Engine::Task<std::optional<float>> GetBetterThanPercentageOfPlayersForWorld(int worldIndex) override;

protected:
    void RegisterService() override;
    void UnregisterService() override;
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback) override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;
    void OnDestroy() override;

private:
    void UpdateNotification();
    void OnSaveReplaced();

    Engine::Ref<OnlineLeaderboardsDataVariable> _variable;
    std::vector<Engine::Ref<LeaderboardDefinition>> _leaderboards;
    Engine::Ref<LeaderboardDefinition> _stagesLeaderboard;  // ranks players by the highest stage that they have won in the campaign
    std::vector<std::shared_ptr<ALeaderboardMetadataProvider>> _metadataProviders;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _notificationHolder;
};

}  // namespace Entities::Leaderboards
