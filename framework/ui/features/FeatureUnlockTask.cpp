#include "engine/types/Type.h"
#include "engine/ui/RectTransform.h"
#include "framework/core/events/AwaitkitUtils.h"
#include "framework/scheduling/taskqueue/AQueueableTask.h"
#include "framework/stats/features/FeatureDefinition.h"
#include "framework/stats/features/FeaturesManager.h"
#include "framework/ui/features/FeatureUnlockOverlay.h"
#include "framework/ui/tutorials/TutorialParts.h"

namespace Entities::Features {

using Orvo::Core::AGame;

// Returns true if the feature can be unlocked now, or was unlocked without having been shown to the player.
static bool IsToBePresented(const FeatureDefinition& feature) {
    auto* features = AGame::Service<FeaturesManager>();
    return feature.IsOpen() && feature.MayBeUnlocked() && (!feature.IsUnlocked() || (features && !features->HasSeenUnlocked(feature)));
}

// Unlocks a feature whose condition is met, and presents it to the player. Use it in a task queue that runs when the player enters a screen.
class FeatureUnlockTask : public Orvo::TaskQueue::AQueueableTask {
public:
    static void Describe(Engine::TypeBuilder<FeatureUnlockTask>& type) {
        type.Base<AQueueableTask>();
        type.Fields<&FeatureUnlockTask::_feature, &FeatureUnlockTask::_featureTarget, &FeatureUnlockTask::_knownCondition>();
    }
    bool WaitsForOtherWindows() const override { return true; }
    bool Interrupts() const override { return true; }
    Engine::Task<> Execute(std::stop_token) override {
        if (!_feature || !IsToBePresented(*_feature)) co_return;
        auto* features = AGame::Service<FeaturesManager>();
        bool isKnown = _knownCondition && _knownCondition->Evaluate();
        if (features && isKnown && !features->HasSeenUnlocked(*_feature)) features->RecordFeatureVisit(*_feature);
        // The player may already know the feature, for example because a message in the inbox has opened its window.
        if (isKnown || (features && features->IsRecordedAsSeen(*_feature))) co_return _feature->EvaluateUnlocked();
        auto* overlay = AGame::Service<FeatureUnlockOverlay>();
        if (!overlay || !overlay->IsActiveAndEnabled()) co_return _feature->EvaluateUnlocked();
        _hasInterrupted = true;
        Engine::StageObject* target = _featureTarget ? _featureTarget->GetValue() : nullptr;
        overlay->DisplayFeatureUnlock(*_feature, target ? target->GetComponent<Engine::RectTransform>() : nullptr);
        while (co_await Orvo::Utils::AwaitkitUtils::Await(overlay->FeatureUnlockOverlayFinished) != _feature.Get()) {
        }
    }

private:
    Engine::Ref<FeatureDefinition> _feature;
    Engine::Ref<Orvo::Tutorials::ATutorialSceneObjectReference> _featureTarget;  // the feature's place in the UI, or null
    std::unique_ptr<Orvo::Conditions::ICondition> _knownCondition;  // if met, the player knows the feature already, and it isn't presented
};

}  // namespace Entities::Features
