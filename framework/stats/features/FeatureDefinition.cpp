/*
 * Computes whether features are unlocked, keeps the result and tells listeners when it changes.
 * ReevaluateAllFeatures goes through the provider's definitions and calls EvaluateUnlocked, which
 * takes the new state from MayBeUnlocked. Between evaluations, IsUnlocked returns the stored
 * state.
 */
#include "framework/stats/features/FeatureDefinition.h"

#include "engine/Log.h"
#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"

namespace Entities::Features {

void FeatureDefinition::EvaluateUnlocked() {
    bool isUnlocked = _guard.Run(UniqueID(), [this] { return MayBeUnlocked(); });
    // The new state is stored before the signal is sent, so listeners that call IsUnlocked already
    // get it. An evaluation that gives the same state sends nothing.
    if (std::exchange(_isUnlocked, isUnlocked) != isUnlocked) LockedStateChanged.Dispatch();
}

bool FeatureDefinition::MayBeUnlocked() const {
    if (!Orvo::Conditions::ConditionExtensions::TryEvaluate(_unlockCondition)) return false;
    // A feature without a tutorial flag needs only its condition.
    return !_unlockTutorialFlag || _unlockTutorialFlag->IsCompleted();
}

void FeatureDefinition::PlayModeStarted() {
    LockedStateChanged.RemoveAllListeners();
    _isUnlocked = false;
}

void FeatureDefinitionsProvider::ReevaluateAllFeatures() {
    if (!HasInstance()) return;
    for (const auto& feature : Instance()->GetDefinitions()) {
        if (feature) Engine::Guarded(feature->Name(), [&] { feature->EvaluateUnlocked(); });
    }
}

void FeatureDefinition::Describe(Engine::TypeBuilder<FeatureDefinition>& type) {
    using Self = FeatureDefinition;
    type.Base<AUniqueDefinition>();
    type.Field<&Self::_analyticsID>();
    type.Field("name", &Self::_nameLocalized).FormerName("nameLocalized");
    type.Fields<&Self::_about, &Self::_icon, &Self::_iconFetchable, &Self::_unlockTutorialFlag, &Self::_unlockCondition, &Self::_openCondition>();
    type.Saved("UnlockCondition", &Self::_unlockCondition);
}
static const Engine::Described<FeatureDefinitionsProvider> described;

}  // namespace Entities::Features
