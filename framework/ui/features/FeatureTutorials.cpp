/*
 * Lets a tutorial unlock a feature and wait for its presentation. The action either evaluates the
 * feature itself or hands it to the overlay, which does so at the end of the presentation. The
 * wait step then completes on the overlay's signal for the same feature.
 */
#include "framework/ui/features/FeatureTutorials.h"

#include "engine/types/Type.h"
#include "engine/ui/RectTransform.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/features/FeatureUnlockOverlay.h"

namespace Entities::Features {

using Orvo::Core::AGame;

void FeatureEvaluateUnlockedTutorialAction::Execute() {
    if (!_featureDefinition) return Debug::LogError("[FeatureEvaluateUnlockedTutorialAction] Feature definition is not assigned");
    // The flag is completed first, so that it is already set when the feature is evaluated, be it
    // here or later by the overlay.
    if (ITutorialFlag* flag = _featureDefinition->UnlockTutorialFlag()) flag->SetIsCompleted(true);
    auto* overlay = _showFeatureUnlockOverlay ? AGame::Service<FeatureUnlockOverlay>() : nullptr;
    // Only the path without the overlay evaluates here. Otherwise the feature would be unlocked
    // before it has been presented.
    if (!overlay) return _featureDefinition->EvaluateUnlocked();

    Engine::StageObject* target = _featureTarget ? _featureTarget->GetValue() : nullptr;
    // A missing target is passed as null. The overlay still presents the feature, but doesn't move
    // its rectangle over a target.
    overlay->DisplayFeatureUnlock(*_featureDefinition, target ? target->GetComponent<Engine::RectTransform>() : nullptr);
}

void TutorialWaitUntilFeatureUnlockOverlayFinished::Begin() {
    auto* overlay = AGame::Service<FeatureUnlockOverlay>();
    if (!overlay)
        return Debug::LogWarning(
            "[TutorialWaitUntilFeatureUnlockOverlayFinished] FeatureUnlockOverlay is not available, this step can never complete");
    // Only signals sent from now on count, so this step must have begun before the presentation
    // ends.
    _subscriptions.Listen(overlay->FeatureUnlockOverlayFinished, {this, &TutorialWaitUntilFeatureUnlockOverlayFinished::OnPresented});
}

void TutorialWaitUntilFeatureUnlockOverlayFinished::OnPresented(FeatureDefinition* feature) {
    // The overlay sends this signal for every feature in its queue, so those for others are
    // ignored.
    if (feature == _featureDefinition.Get()) Complete();
}

void FeatureEvaluateUnlockedTutorialAction::Describe(Engine::TypeBuilder<FeatureEvaluateUnlockedTutorialAction>& type) {
    type.Field("feature", &FeatureEvaluateUnlockedTutorialAction::_featureDefinition).FormerName("featureDefinition");
    type.Fields<&FeatureEvaluateUnlockedTutorialAction::_showFeatureUnlockOverlay, &FeatureEvaluateUnlockedTutorialAction::_featureTarget>();
}

void TutorialWaitUntilFeatureUnlockOverlayFinished::Describe(Engine::TypeBuilder<TutorialWaitUntilFeatureUnlockOverlayFinished>& type) {
    type.Field("feature", &TutorialWaitUntilFeatureUnlockOverlayFinished::_featureDefinition).FormerName("featureDefinition");
}
static const Engine::Described<TutorialWaitUntilFeatureUnlockOverlayFinished> described;

}  // namespace Entities::Features
