#include "liveops/leaderboards/LeaderboardsManager.h"

#include "engine/types/Type.h"
#include "liveops/leaderboards/LeaderboardDefinition.h"
#include "services/analytics/AAnalyticsModule.h"
#include "services/analytics/AnalyticsEvents.h"

namespace Entities::Leaderboards {

LeaderboardData& LeaderboardsSave::GetOrCreateData(const std::string& leaderboard) {
    auto& data = _leaderboards[leaderboard];
    if (!data) {
        data = std::make_shared<LeaderboardData>();
        RegisterNode(data.get());
    }
    return *data;
}

LeaderboardData& LeaderboardsManager::DataOf(const LeaderboardDefinition& leaderboard) const {
    return _data->GetValue()->GetOrCreateData(leaderboard.UniqueID());
}

Engine::Task<> LeaderboardsManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    for (const auto& leaderboard : _leaderboards) leaderboard->Start(*this);
    _data->Replaced.AddListener({this, &LeaderboardsManager::OnSaveReplaced});
    co_return;
}

void LeaderboardsManager::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const {
    ALoadableServiceManager::PopulateDependencies(dependencies);
    for (const auto& leaderboard : _leaderboards) leaderboard->PopulateDependencies(dependencies);
}

void LeaderboardsManager::OnDestroy() {
    if (_data) _data->Replaced.RemoveListener({this, &LeaderboardsManager::OnSaveReplaced});
    for (const auto& leaderboard : _leaderboards) {
        if (leaderboard) leaderboard->Stop();
    }
    ALoadableServiceManager::OnDestroy();
}

void LeaderboardsManager::OnSaveReplaced() {
    for (const auto& leaderboard : _leaderboards) leaderboard->Refresh();
}

class LeaderboardAnalyticsModule : public Orvo::Analytics::AAnalyticsModule {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardAnalyticsModule>&) {}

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
    type.Saved("cycle", &LeaderboardData::Cycle);
    type.Saved("lastCycle", &LeaderboardData::LastCycle);
    type.Saved("lastRank", &LeaderboardData::LastRank);
}
void LeaderboardsSave::Describe(Engine::TypeBuilder<LeaderboardsSave>& type) {
    type.Saved("leaderboards", &LeaderboardsSave::_leaderboards).Replace();
}
void LeaderboardsManager::Describe(Engine::TypeBuilder<LeaderboardsManager>& type) {
    type.FormerName("LeaderboardsManager").Base<ABaseServiceManager>();  // the backend has one too
    type.Field("data", &LeaderboardsManager::_data);
    type.Field("leaderboards", &LeaderboardsManager::_leaderboards);
}
static const Engine::Described<LeaderboardsDataVariable> variable;
static const Engine::Described<LeaderboardsManager> manager;
static const Engine::Described<LeaderboardAnalyticsModule> analytics;

}  // namespace Entities::Leaderboards
