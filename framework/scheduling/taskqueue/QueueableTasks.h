#pragma once

#include "engine/objects/Ref.h"
#include "framework/scheduling/Fwd.h"
#include "framework/scheduling/taskqueue/AQueueableTask.h"

namespace Orvo::TaskQueue {

class WaitForFramesTask : public AQueueableTask {
public:
    static void Describe(Engine::TypeBuilder<WaitForFramesTask>& type);
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    int _frames = 1;
};

class WaitForSecondsTask : public AQueueableTask {
public:
    static void Describe(Engine::TypeBuilder<WaitForSecondsTask>& type);
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    float _time = 1;
    bool _ignoreScale = false;
};

// Runs all tutorials that are ready, one after another. With _onlyNew, skips those that the player has already seen, so that they don't
// delay other tasks.
class TutorialTask : public AQueueableTask {
public:
    static void Describe(Engine::TypeBuilder<TutorialTask>& type);
    bool WaitsForOtherWindows() const override { return true; }
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    std::vector<Engine::Ref<Tutorials::ATutorialStepList>> _presets;
    bool _onlyNew = false;
};

}  // namespace Orvo::TaskQueue
