#pragma once

#include "liveops/Fwd.h"
#include "liveops/leaderboards/LeaderboardDefinition.h"
#include "liveops/leaderboards/LeaderboardInstance.h"
#include "liveops/seasons/ASeasonModule.h"
#include "liveops/seasons/modules/IModuleWithWindow.h"

// The leaderboard of a season, which is stored on the device.
namespace Entities::Seasonality {

using Leaderboards::LeaderboardMetadata;

// Defines a season's leaderboard and the window that shows it.
class LeaderboardSeasonModule : public Orvo::Seasonality::ASeasonModule, public Orvo::Seasonality::IModuleWithWindow {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardSeasonModule>& type);
    // The ID of the module. It must be unique if a season has several leaderboards.
    std::string UniqueID() const override { return _uniqueID.empty() ? "Leaderboard" : _uniqueID; }
    Leaderboards::LeaderboardDefinition* Leaderboard() const { return _leaderboard.Get(); }
    bool IsRanked() const { return _leaderboard && _leaderboard->Board().IsRanked(); }
    void OpenWindow() const;
    std::optional<Window> TryGetWindowWithContext() override;

private:
    std::string _uniqueID;                                          // identifies the module in its season
    Engine::Ref<Leaderboards::LeaderboardDefinition> _leaderboard;  // the leaderboard whose cycles are the runs of the season
    Engine::Ref<Orvo::View::WindowDefinition> _windowDefinition;    // the window that shows the leaderboard
};

class LocalLeaderboardModuleSaveData : public Orvo::Seasonality::ASeasonModuleSaveData {
public:
    using Entries = std::vector<Leaderboards::LocalLeaderboardEntry>;
    static void Describe(Engine::TypeBuilder<LocalLeaderboardModuleSaveData>& type);

    double PlayerScore() const { return _playerScore; }
    // Metadata of the player's score. The player's look isn't included, because it may change.
    const LeaderboardMetadata& PlayerMetadata() const { return _playerMetadata; }
    void SetPlayerScore(double score, LeaderboardMetadata metadata);
    // The generated entries of other players.
    const Entries& LeaderboardEntries() const { return _leaderboardEntries; }
    void SetLeaderboardEntries(Entries entries);

private:
    double _playerScore = 0;
    LeaderboardMetadata _playerMetadata;
    Entries _leaderboardEntries;
};

// Generates metadata for an entry.
class ALocalLeaderboardMetadataPopulator {
public:
    virtual ~ALocalLeaderboardMetadataPopulator() = default;
    virtual void PopulateMetadata(LeaderboardMetadata& metadata, Orvo::Utils::IRandom& random) const = 0;
};

class AvatarLocalLeaderboardMetadataPopulator : public ALocalLeaderboardMetadataPopulator {
public:
    static void Describe(Engine::TypeBuilder<AvatarLocalLeaderboardMetadataPopulator>& type);
    void PopulateMetadata(LeaderboardMetadata& metadata, Orvo::Utils::IRandom& random) const override;

private:
    std::vector<Engine::Ref<Profile::AProfileCosmeticDefinition>> _definitions;
};

class LocalLeaderboardMetadataGenerator : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<LocalLeaderboardMetadataGenerator>& type);
    LeaderboardMetadata GenerateMetadata(Orvo::Utils::IRandom& random) const;

private:
    std::vector<std::shared_ptr<ALocalLeaderboardMetadataPopulator>> _populators;
};

// Stores the entries of one run of the season: the player's entry, and generated scores that the player can beat. The scores are generated when the
// run starts.
class LocalLeaderboardModule : public Orvo::Seasonality::UniqueSeasonModule {
public:
    static void Describe(Engine::TypeBuilder<LocalLeaderboardModule>& type);
    void OnSeasonStarting() override;
    void Initialize() override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;

private:
    LocalLeaderboardModuleSaveData::Entries GenerateEntries() const;

    std::vector<std::string> _names;                           // the names of the invented players; there must be at least as many as _scores
    std::vector<int> _scores;                                  // the scores of the invented players; each varies by up to 10%
    bool _areAboveHighestStage = false;                        // if true, the player's highest stage at the start of the run is added to each score
    Engine::Ref<LocalLeaderboardMetadataGenerator> _metadata;  // the pictures and frames of the invented players
};

// Provides a leaderboard that starts again with each run of a season. After its end, a run is still shown during its overtime.
class SeasonalityLocalLeaderboardProvider : public Leaderboards::ALocalLeaderboardProvider {
public:
    static void Describe(Engine::TypeBuilder<SeasonalityLocalLeaderboardProvider>& type);
    void Initialize(const std::string& leaderboardId) override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;

    Leaderboards::Answer<std::vector<Leaderboards::LeaderboardVersion>> GetVersions(int limit) override;
    Leaderboards::Answer<Leaderboards::LeaderboardEntry> TrySetScoreForPlayer(double score, LeaderboardMetadata metadata,
                                                                              std::string version) override;

protected:
    std::optional<Leaderboards::LeaderboardEntries> TryGetEntries(const std::string& version) const override;

private:
    Orvo::Seasonality::SeasonInstance* FindSeason(const std::string& version) const;
    LocalLeaderboardModuleSaveData* DataOf(const Orvo::Seasonality::SeasonInstance* season) const;
    Leaderboards::LeaderboardEntry PlayersEntry(const LocalLeaderboardModuleSaveData& data) const;
    void OnSeasonStateChanged(Orvo::Seasonality::SeasonInstance&, Orvo::Seasonality::SeasonState) { Changed.Dispatch(); }
    void OnSeasonsRefreshed() { Changed.Dispatch(); }

    Engine::Ref<Orvo::Seasonality::SeasonModuleID> _seasonModuleID;
    Engine::Ref<Orvo::Seasonality::SeasonalityManager> _seasons;
};

}  // namespace Entities::Seasonality
