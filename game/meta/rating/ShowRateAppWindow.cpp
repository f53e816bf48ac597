#include "framework/scheduling/taskqueue/AQueueableTask.h"
#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/ui/window/WindowDetail.h"
#include "game/level/fight/run/RunRewards.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/meta/world/WorldManager.h"
#include "services/rating/RateAppManager.h"

namespace Entities::RateApp {

using Orvo::Core::AGame;
using Orvo::RateApp::RateAppManager;

// Before the first request for a rating, met if the player has completed the stage with the index _showAfterWorldIndex. Later, met after each victory
// until the player has rated the app.
class ShowRateAppWindowCondition : public Orvo::Conditions::ICondition {
public:
    static void Describe(Engine::TypeBuilder<ShowRateAppWindowCondition>& type) { type.Field<&ShowRateAppWindowCondition::_showAfterWorldIndex>(); }
    bool Evaluate() const override {
        auto* world = AGame::Service<WorldProgress::WorldManager>();
        auto* levels = AGame::Service<Level::LevelManager>();
        auto* rating = AGame::Service<RateAppManager>();
        if (!world || !levels || !rating) return false;
        if (rating->NumTimesRateAppShown() == 0) return world->HighestStageIndexCompleted() >= _showAfterWorldIndex;
        return !rating->UserRatedApp() && levels->PreviousLevelResult == Level::RunResultType::Win;
    }

private:
    int _showAfterWorldIndex = 2;
};

// Met if the player has been asked for a rating.
class RateAppShown : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<RateAppShown>& type) { type.SaveName("RateAppShown").Base<Orvo::Conditions::ABoolCondition>(); }

protected:
    bool GetValue() const override {
        auto* rating = AGame::Service<RateAppManager>();
        return rating && rating->NumTimesRateAppShown() > 0;
    }
};

class TryShowRateAppWindowTask : public Orvo::TaskQueue::AQueueableTaskWithCooldown {
public:
    Engine::Task<> Execute(std::stop_token) override {
        auto* manager = AGame::Service<RateAppManager>();
        auto* window = manager ? manager->TryShowRateAppWindow() : nullptr;
        if (!window) co_return;
        MarkCooldownSuccess();
        co_await window->WaitForClosed();
    }
};
static const Engine::Described<TryShowRateAppWindowTask> described;

}  // namespace Entities::RateApp
