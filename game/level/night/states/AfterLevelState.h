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

// Ends a run: what it earned and how far it came are the player's before he sees any of it. Then he goes home, or on.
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
    std::vector<std::shared_ptr<Orvo::TaskQueue::AQueueableTask>> _celebrations;  // of what the night has brought, before he goes on or home
    Engine::Ref<Orvo::TaskQueue::TaskQueueDefinition> _taskQueueToSuspendOnNextStage;
};

// What a video would make of a reward: all that the player would then have, and what that adds to the reward itself.
struct DoubledReward {
    explicit DoubledReward(const Orvo::Rewards::Reward& reward);
    std::shared_ptr<Orvo::Rewards::MultiRewardInstance> Display;
    std::shared_ptr<Orvo::Rewards::MultiRewardInstance> Remainder;
    Orvo::Rewards::RewardList Doubled;  // those of the display that are
};

}  // namespace Entities::Level
