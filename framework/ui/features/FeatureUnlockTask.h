#pragma once

#include "framework/scheduling/taskqueue/AQueueableTask.h"
#include "framework/stats/features/FeatureDefinition.h"
#include "framework/ui/tutorials/TutorialParts.h"

namespace Entities::Features {

// Unlocks a feature whose condition is met, and presents it to the player. Use it in a task queue that runs when the player enters a screen.
class FeatureUnlockTask : public Orvo::TaskQueue::AQueueableTask {
public:
    static void Describe(Engine::TypeBuilder<FeatureUnlockTask>& type);
    bool WaitsForOtherWindows() const override { return true; }
    bool Interrupts() const override { return true; }
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    Engine::Ref<FeatureDefinition> _feature;
    Engine::Ref<Orvo::Tutorials::ATutorialSceneObjectReference> _featureTarget;  // the feature's place in the UI, or null
    std::unique_ptr<Orvo::Conditions::ICondition> _knownCondition;  // if met, the player knows the feature already, and it isn't presented
};

}  // namespace Entities::Features
