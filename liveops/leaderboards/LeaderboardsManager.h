#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/saving/containers/PersistentSaveTree.h"

namespace Entities::Leaderboards {

class LeaderboardDefinition;

// What the player's save holds of a leaderboard.
class LeaderboardData : public Orvo::Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardData>& type);
    std::string Cycle;  // in which he has a score that will still pay; none before the first one
    std::string LastCycle;
    int LastRank = 0;  // at its end; 0 when he has its reward
};

class LeaderboardsSave : public Orvo::Saving::APersistentSaveRoot {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardsSave>& type);
    void Initialize() override { RegisterNodes(_leaderboards); }
    LeaderboardData& GetOrCreateData(const std::string& leaderboard);

private:
    std::map<std::string, std::shared_ptr<LeaderboardData>> _leaderboards;
};

class LeaderboardsDataVariable : public Orvo::Saving::APersistentTreeVariable<LeaderboardsSave> {
public:
    // It holds another save now, such as one from the cloud.
    Engine::Signal<> Replaced;

protected:
    void OnValueReplaced() override {
        APersistentTreeVariable::OnValueReplaced();
        Replaced.Dispatch();
    }
};

// Keeps all leaderboards running.
class LeaderboardsManager : public Orvo::Loader::ALoadableServiceManager<LeaderboardsManager> {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardsManager>& type);
    LeaderboardData& DataOf(const LeaderboardDefinition& leaderboard) const;

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback) override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;
    void OnDestroy() override;

private:
    void OnSaveReplaced();

    Engine::Ref<LeaderboardsDataVariable> _data;
    std::vector<Engine::Ref<LeaderboardDefinition>> _leaderboards;
};

}  // namespace Entities::Leaderboards
