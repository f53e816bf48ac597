#pragma once

#include "framework/stats/features/FeatureDefinition.h"
#include "framework/ui/tutorials/TutorialParts.h"

namespace Entities::Features {

// Marks the feature's tutorial as done and opens the feature, with the overlay that presents it where there is one.
class FeatureEvaluateUnlockedTutorialAction : public Orvo::Tutorials::ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<FeatureEvaluateUnlockedTutorialAction>& type);
    void Execute() override;

private:
    Engine::Ref<FeatureDefinition> _featureDefinition;
    bool _showFeatureUnlockOverlay = true;
    Engine::Ref<Orvo::Tutorials::ATutorialSceneObjectReference> _featureTarget;  // where the feature lives in the UI
};

// Until the overlay has presented the feature.
class TutorialWaitUntilFeatureUnlockOverlayFinished : public Orvo::Tutorials::ATutorialWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<TutorialWaitUntilFeatureUnlockOverlayFinished>& type);
    void RegisterCallback(Engine::Action<> callback) override;
    void Cancel() override;

private:
    void ExecuteCallback(FeatureDefinition* feature);

    Engine::Ref<FeatureDefinition> _featureDefinition;
    Engine::Action<> _currentCallback;
};

}  // namespace Entities::Features
