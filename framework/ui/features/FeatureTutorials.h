#pragma once

#include "framework/stats/features/FeatureDefinition.h"
#include "framework/ui/tutorials/TutorialWaitUntils.h"

namespace Entities::Features {

// Completes the feature's tutorial flag and unlocks the feature. Presents it in the FeatureUnlockOverlay, if there is one.
class FeatureEvaluateUnlockedTutorialAction : public Orvo::Tutorials::ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<FeatureEvaluateUnlockedTutorialAction>& type);
    void Execute() override;

private:
    Engine::Ref<FeatureDefinition> _featureDefinition;
    bool _showFeatureUnlockOverlay = true;
    Engine::Ref<Orvo::Tutorials::ATutorialSceneObjectReference> _featureTarget;  // the feature's place in the UI
};

// Waits until the overlay has presented the feature.
class TutorialWaitUntilFeatureUnlockOverlayFinished : public Orvo::Tutorials::ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<TutorialWaitUntilFeatureUnlockOverlayFinished>& type);

protected:
    void Begin() override;

private:
    void OnPresented(FeatureDefinition* feature);

    Engine::Ref<FeatureDefinition> _featureDefinition;
};

}  // namespace Entities::Features
