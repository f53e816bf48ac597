/*
 * Conditions and requirements that depend on a feature. Two of them read a FeatureDefinition,
 * either its stored state or a fresh evaluation, and the third asks FeaturesManager what the save
 * has recorded. Without a feature, none of them is met.
 */
#include "framework/stats/features/FeatureUnlocked.h"

#include "engine/types/Type.h"
#include "framework/stats/features/FeaturesManager.h"

namespace Entities::Features {

void FeatureUnlockedRequirement::RegisterListeners() {
    if (_featureDefinition) ListenTo(_featureDefinition->LockedStateChanged);
}

bool FeatureUnlockedRequirement::GetValue() const {
    if (!_featureDefinition) return false;
    // This can change the feature's state and send LockedStateChanged, although GetValue is const.
    if (!_checkCurrentState) _featureDefinition->EvaluateUnlocked();
    return _featureDefinition->IsUnlocked();
}

void FeatureMetRequirement::RegisterListeners() { WhenService<FeaturesManager>(); }

bool FeatureMetRequirement::GetValue() const {
    auto* features = Orvo::Core::AGame::Service<FeaturesManager>();
    // HasSeenUnlocked wouldn't do here, because it also returns true when the save has no records
    // at all.
    return features && _feature && features->IsRecordedAsSeen(*_feature);
}

bool FeatureUnlockedCondition::GetValue() const {
    if (!_featureDefinition) return false;
    if (_checkCurrentState) return _featureDefinition->IsUnlocked();
    // Unlike EvaluateUnlocked, this doesn't update the feature's stored state. If the condition
    // holds but the tutorial flag isn't completed, the result is true although MayBeUnlocked
    // returns false.
    return Orvo::Conditions::ConditionExtensions::TryEvaluate(_featureDefinition->UnlockCondition());
}

void FeatureUnlockedRequirement::Describe(Engine::TypeBuilder<FeatureUnlockedRequirement>& type) {
    type.SaveName("FeatureUnlockedRequirement").Base<ABoolRequirement>();
    type.Field("feature", &FeatureUnlockedRequirement::_featureDefinition).FormerName("featureDefinition").Needed();
    type.Field<&FeatureUnlockedRequirement::_checkCurrentState>();
}

void FeatureMetRequirement::Describe(Engine::TypeBuilder<FeatureMetRequirement>& type) {
    type.Base<ABoolRequirement>();
    type.Field<&FeatureMetRequirement::_feature>().Needed();
}

void FeatureUnlockedCondition::Describe(Engine::TypeBuilder<FeatureUnlockedCondition>& type) {
    type.Base<ABoolCondition>();
    type.Field("feature", &FeatureUnlockedCondition::_featureDefinition).FormerName("featureDefinition").Needed();
    type.Field<&FeatureUnlockedCondition::_checkCurrentState>();
}

}  // namespace Entities::Features
