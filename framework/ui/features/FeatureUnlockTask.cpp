#include "framework/ui/features/FeatureUnlockTask.h"

#include "engine/types/Type.h"
#include "engine/ui/RectTransform.h"
#include "framework/core/events/AwaitkitUtils.h"
#include "framework/stats/features/FeaturesManager.h"
#include "framework/ui/features/FeatureUnlockOverlay.h"

namespace Entities::Features {

using Orvo::Core::AGame;

// Returns true if the feature can be unlocked now, or was unlocked without having been shown to the player.
static bool IsToBePresented(const FeatureDefinition& feature) {
    auto* features = AGame::Service<FeaturesManager>();
    return feature.MayBeUnlocked() && (!feature.IsUnlocked() || (features && !features->HasMet(feature)));
}

// Returns true if the player has already opened the feature's window, for example from a letter.
static bool HasVisited(const FeatureDefinition& feature) {
    auto* features = AGame::Service<FeaturesManager>();
    return features && features->HasOpened(feature);
}

static void Meet(FeatureDefinition& feature) {
    auto* features = AGame::Service<FeaturesManager>();
    if (features && !features->HasMet(feature)) features->RecordFeatureVisit(feature);
    feature.EvaluateUnlocked();
}

Engine::Task<> FeatureUnlockTask::Execute(std::stop_token) {
    if (!_feature) co_return;
    if ((_knownCondition && _knownCondition->Evaluate()) || HasVisited(*_feature)) Meet(*_feature);
    if (!IsToBePresented(*_feature)) co_return;
    auto* overlay = AGame::Service<FeatureUnlockOverlay>();
    if (!overlay || !overlay->IsActiveAndEnabled()) co_return _feature->EvaluateUnlocked();
    _hasInterrupted = true;
    Engine::StageObject* target = _featureTarget ? _featureTarget->GetValue() : nullptr;
    overlay->DisplayFeatureUnlock(*_feature, target ? target->GetComponent<Engine::RectTransform>() : nullptr);
    while (co_await Orvo::Utils::AwaitkitUtils::Await(overlay->FeatureUnlockOverlayFinished) != _feature.Get()) {
    }
}

void FeatureUnlockTask::Describe(Engine::TypeBuilder<FeatureUnlockTask>& type) {
    type.Base<AQueueableTask>();
    type.Fields<&FeatureUnlockTask::_feature, &FeatureUnlockTask::_featureTarget, &FeatureUnlockTask::_knownCondition>();
}

}  // namespace Entities::Features
