#pragma once

#include "framework/economy/rewards/IRewardInstance.h"
#include "game/level/fight/flow/LevelStateController.h"

namespace Orvo::Saving {
class PersistentIntVariable;
}
namespace Orvo::TaskQueue {
class AQueueableTask;
class TaskQueueDefinition;
}
namespace Orvo::View {
class WindowDefinition;
struct WindowReturnData;
}  // namespace Orvo::View

namespace Entities::Level {

struct AfterLevelWindowContext;

// Ends a run. Grants the rewards and saves the progress before the result is shown, then returns to the previous screen or starts the next stage.
class AfterLevelState : public ALevelState {
public:
    static void Describe(Engine::TypeBuilder<AfterLevelState>& type);
    LevelStateType StateType() const override { return LevelStateType::AfterLevel; }
    void OnEnter() override { Finish(Run()); }

private:
    using SharedRun = std::shared_ptr<RunInstance>;
    Engine::Task<> Finish(SharedRun run);
    void Settle(RunInstance& run, AfterLevelWindowContext& context) const;
    Engine::Task<Orvo::View::WindowReturnData> ShowWindow(SharedRun run, std::shared_ptr<AfterLevelWindowContext> context) const;
    Engine::Task<> Celebrate() const;

    Engine::Ref<Orvo::View::WindowDefinition> _afterLevelWindow;
    Engine::Ref<Orvo::Saving::PersistentIntVariable> _gamesPlayedVariable;
    std::vector<std::shared_ptr<Orvo::TaskQueue::AQueueableTask>> _celebrations;  // shown after the result, for example new achievements
    Engine::Ref<Orvo::TaskQueue::TaskQueueDefinition> _taskQueueToSuspendOnNextStage;
};

// The result of doubling a reward by a video ad: the whole doubled reward, and the part that is added to the original one.
struct DoubledReward {
    explicit DoubledReward(const Orvo::Rewards::Reward& reward);
    std::shared_ptr<Orvo::Rewards::MultiRewardInstance> Display;
    std::shared_ptr<Orvo::Rewards::MultiRewardInstance> Remainder;
    Orvo::Rewards::RewardList Doubled;  // the doubled parts of Display
};

}  // namespace Entities::Level
