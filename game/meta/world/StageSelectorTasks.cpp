/*
 * Holds the queued tasks that move the stage carousel after a level. Both look for the selector in
 * the loaded scenes when they run and end at once if there is none. One scrolls to a newly
 * unlocked stage and then makes it the current one; the other leaves the work to the selector.
 */
#include "engine/objects/Scene.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/scheduling/taskqueue/AQueueableTask.h"
#include "game/level/fight/run/RunRewards.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/meta/world/StageSelectorController.h"
#include "game/meta/world/WorldManager.h"

namespace Entities::WorldProgress {

using Level::LevelManager;
using Orvo::Core::AGame;

static StageSelectorController* FindSelector() {
    for (const auto& scene : Engine::Scene::All()) {
        if (auto* selector = scene->FindComponent<StageSelectorController>()) return selector;
    }
    return nullptr;
}

// After a victory, scrolls to the stage that the victory has unlocked.
class AutoScrollToNewStageTask : public Orvo::TaskQueue::AQueueableTask {
public:
    static void Describe(Engine::TypeBuilder<AutoScrollToNewStageTask>& type) {
        type.Base<AQueueableTask>();
        type.Field<&AutoScrollToNewStageTask::_delayBeforeScroll>().AtLeast(0);
    }
    bool WaitsForOtherWindows() const override { return true; }
    Engine::Task<> Execute(std::stop_token) override {
        auto* levels = AGame::Service<LevelManager>();
        auto* world = AGame::Service<WorldManager>();
        if (!levels || !world) co_return;
        // Clears the flag whatever the result was, because the exchange is evaluated first. One
        // unlocked stage therefore leads to one scroll at most.
        bool isNew = std::exchange(levels->PreviousLevelUnlockedNewStage, false) && levels->PreviousLevelResult == Level::RunResultType::Win;
        // Held as a Ref, because the selector may be gone after the delay. It is checked again
        // then.
        Engine::Ref<StageSelectorController> selector = FindSelector();
        if (!isNew || !selector || !selector->ScrollView()) co_return;
        int nextIndex = levels->PreviousLevelStageIndex + 1;
        if (_delayBeforeScroll > 0) co_await Engine::UnscaledSeconds(_delayBeforeScroll);
        bool isListed = world->IsStageDiffModeUnlocked(world->CurrentStageDiffMode(), nextIndex);  // false if the player has changed the mode since
        // A visit to chests selects its own stage at the end, so it isn't disturbed. Nor does the
        // carousel scroll back if it is already at the new stage or beyond: after a victory in
        // stage 4, index 5 or more ends the task.
        if (!selector || !isListed || selector->IsOnVisit() || selector->ScrollView()->CurrentCellIndex() >= nextIndex) co_return;
        co_await selector->ScrollView()->ScrollToIndex(nextIndex).Ended();
        // Comes after the scroll has ended. At the end of the campaign, the instance is null and
        // SetCurrentStage ignores it.
        world->SetCurrentStage(world->GetStageInstance(nextIndex));
    }

private:
    float _delayBeforeScroll = 0.3f;
};

// Shows the arrival of new star chests in the main menu, even if the player has visited another screen first.
class StarChestArrivalTask : public Orvo::TaskQueue::AQueueableTask {
public:
    bool WaitsForOtherWindows() const override { return true; }
    Engine::Task<> Execute(std::stop_token cancellation) override {
        if (StageSelectorController* selector = FindSelector()) co_await selector->TryPlayChestArrivalAnimations(cancellation);
    }
};

static const Engine::Described<StarChestArrivalTask> described;

}  // namespace Entities::WorldProgress
