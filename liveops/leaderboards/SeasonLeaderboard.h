#pragma once

#include "liveops/leaderboards/LeaderboardDefinition.h"
#include "liveops/seasons/ASeasonModule.h"

namespace Entities::Profile {
class AProfileCosmeticDefinition;
}
namespace Orvo::Seasonality {
class SeasonalityManager;
}
namespace Orvo::Utils {
class IRandom;
}

// The leaderboard of a season, which is kept on the device.
namespace Entities::Seasonality {

using Leaderboards::LeaderboardMetadata;

// Names the leaderboard that a season shows.
class LeaderboardSeasonModule : public Orvo::Seasonality::ASeasonModule {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardSeasonModule>& type);
    // Each needs its own where a season has several.
    std::string UniqueID() const override { return _uniqueID.empty() ? "Leaderboard" : _uniqueID; }
    Leaderboards::LeaderboardDefinition* Leaderboard() const { return _leaderboard.Get(); }

private:
    std::string _uniqueID;
    Engine::Ref<Leaderboards::LeaderboardDefinition> _leaderboard;
};

class LocalLeaderboardModuleSaveData : public Orvo::Seasonality::ASeasonModuleSaveData {
public:
    using Entries = std::vector<Leaderboards::LocalLeaderboardEntry>;
    static void Describe(Engine::TypeBuilder<LocalLeaderboardModuleSaveData>& type);

    double PlayerScore() const { return _playerScore; }
    void SetPlayerScore(double score) { Change(_playerScore, score); }
    // Those of others.
    const Entries& LeaderboardEntries() const { return _leaderboardEntries; }
    void SetLeaderboardEntries(Entries entries);

private:
    double _playerScore = 0;
    Entries _leaderboardEntries;
};

// Makes up what an entry tells of its player.
class ALocalLeaderboardMetadataPopulator {
public:
    static void Describe(Engine::TypeBuilder<ALocalLeaderboardMetadataPopulator>&) {}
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

// Has the entries of one run: the player's, and the records that he is to beat. Those are made up once for each run.
class LocalLeaderboardModule : public Orvo::Seasonality::UniqueSeasonModule {
public:
    static void Describe(Engine::TypeBuilder<LocalLeaderboardModule>& type);
    void Initialize() override;

private:
    LocalLeaderboardModuleSaveData::Entries MakeUpEntries() const;

    std::vector<std::string> _names;  // at least as many as scores
    std::vector<int> _scores;
    Engine::Ref<LocalLeaderboardMetadataGenerator> _metadata;
};

// Each run that has the module is one cycle.
class SeasonalityLocalLeaderboardProvider : public Leaderboards::ALeaderboardProvider {
public:
    static void Describe(Engine::TypeBuilder<SeasonalityLocalLeaderboardProvider>& type);
    void Start() override;
    void Stop() override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;

    std::string CurrentCycle() const override;
    bool IsOver(const std::string& cycle) const override;
    Leaderboards::LeaderboardEntries Entries(const std::string& cycle) const override;
    bool TrySetScore(double score) override;

private:
    Orvo::Seasonality::SeasonInstance* FindSeason(const std::string& cycle) const;
    LocalLeaderboardModuleSaveData* DataOf(const std::string& cycle) const;
    void OnSeasonStateChanged(Orvo::Seasonality::SeasonInstance&, Orvo::Seasonality::SeasonState) { Changed.Dispatch(); }
    void OnSeasonsRefreshed() { Changed.Dispatch(); }

    Engine::Ref<Orvo::Seasonality::SeasonModuleID> _seasonModuleID;
    Engine::Ref<Orvo::Seasonality::SeasonalityManager> _seasons;
};

}  // namespace Entities::Seasonality
