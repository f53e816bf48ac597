#pragma once

#include "framework/scheduling/taskqueue/AQueueableTask.h"
#include "framework/stats/features/FeatureDefinition.h"
#include "framework/ui/tutorials/TutorialParts.h"

namespace Entities::Features {

// Opens a feature whose condition has come true, and presents it to the player. Stands in a queue that greets him.
class FeatureUnlockTask : public Orvo::TaskQueue::AQueueableTask {
public:
    static void Describe(Engine::TypeBuilder<FeatureUnlockTask>& type);
    bool IsToBeSeen() const override { return true; }
    bool Interrupts() const override { return true; }
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    Engine::Ref<FeatureDefinition> _feature;
    Engine::Ref<Orvo::Tutorials::ATutorialSceneObjectReference> _featureTarget;  // where it lives in the UI, if it has such a place
};

}  // namespace Entities::Features
