/*
 * Switches a view between a preset for the locked state and an animation for the unlocked one.
 * Each showing sets the state at once, and later changes arrive through the listener and play the
 * animation.
 */
#include "framework/ui/features/FeatureDisplay.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/stats/features/FeatureDefinition.h"

namespace Entities::Features {

void FeatureDisplay::OnShow() {
    AViewBehaviour::OnShow();
    if (!_featureDefinition) {
        return Debug::LogError(fmt::format("[FeatureDisplay] FeatureDefinition is not assigned on object '{}'", GetObject().Name()), this);
    }
    ListenWhileShown(_featureDefinition->LockedStateChanged, {this, &FeatureDisplay::OnLockedStateChanged});
    // May unlock the feature right here. The state is read only afterwards, so the view doesn't
    // open with an outdated one.
    _featureDefinition->EvaluateUnlocked();
    SetState(_featureDefinition->IsUnlocked(), true);
}

void FeatureDisplay::OnLockedStateChanged() { SetState(_featureDefinition->IsUnlocked()); }

void FeatureDisplay::SetState(bool state, bool immediate) {
    if (!state) return _disabledState.Apply();
    _showAnim.Play();
    // Killed right after its start, so a feature that is already unlocked when the view opens
    // isn't animated.
    if (immediate) _showAnim.Kill(true);
}

void FeatureDisplay::Describe(Engine::TypeBuilder<FeatureDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Field("feature", &FeatureDisplay::_featureDefinition).FormerName("featureDefinition");
    type.Fields<&FeatureDisplay::_disabledState, &FeatureDisplay::_showAnim>();
}

}  // namespace Entities::Features
