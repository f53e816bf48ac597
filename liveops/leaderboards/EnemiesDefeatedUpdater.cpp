/*
 * Adds the enemies defeated in each finished run to the score of a leaderboard. Start stores the
 * leaderboard and registers OnRunEnded for RunEndedEvent, and Stop unregisters it.
 */
#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "game/level/run/RunEvents.h"
#include "liveops/leaderboards/LeaderboardDefinition.h"

namespace Entities::Leaderboards {

using Level::RunEndedEvent;
using Orvo::Core::AGame;

// Each enemy that was brought down counts, also in a lost night.
class EnemiesDefeatedUpdater : public ALeaderboardUpdater {
public:
    static void Describe(Engine::TypeBuilder<EnemiesDefeatedUpdater>&) {}
    void Start(LeaderboardDefinition& leaderboard) override {
        _leaderboard = &leaderboard;
        AGame::GlobalEventAggregator().Register<RunEndedEvent>({this, &EnemiesDefeatedUpdater::OnRunEnded});
    }
    // Must name the same object and method as the registration in Start.
    void Stop() override { AGame::GlobalEventAggregator().Unregister<RunEndedEvent>({this, &EnemiesDefeatedUpdater::OnRunEnded}); }

private:
    void OnRunEnded(const RunEndedEvent& event) {
        int defeated = 0;
        // Sums the counts over all kinds: kills of 3 and 5 give 8. Without a run the sum stays 0,
        // and nothing is submitted.
        if (event.Run) std::ranges::for_each(event.Run->EnemyKills(), [&](const auto& kills) { defeated += kills.second; });
        // Submits a new total, not the increase: a score of 120 and 8 kills give 128.
        if (defeated > 0 && _leaderboard) _leaderboard->SubmitScore(_leaderboard->Score() + defeated);
    }
    Engine::Ref<LeaderboardDefinition> _leaderboard;
};
static const Engine::Described<EnemiesDefeatedUpdater> described;

}  // namespace Entities::Leaderboards
