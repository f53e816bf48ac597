#include "framework/ui/features/FeatureUnlockTask.h"

#include "engine/types/Type.h"
#include "engine/ui/RectTransform.h"
#include "framework/core/events/AwaitkitUtils.h"
#include "framework/stats/features/FeaturesManager.h"
#include "framework/ui/features/FeatureUnlockOverlay.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/window/WindowManager.h"

namespace Entities::Features {

using Orvo::Core::AGame;
using Orvo::View::ScreenManager;

static bool IsAnyWindowOpen() {
    auto* windows = AGame::Service<Orvo::View::WindowManager>();
    return windows && !windows->OpenedWindows().empty();
}

static const Orvo::View::IScreenDefinition* ActiveScreen() {
    auto* screens = AGame::Service<ScreenManager>();
    return screens && screens->ActiveScreen() ? screens->ActiveScreen()->ScreenDefinition() : nullptr;
}

// It opens before the player's eyes, or did so when nobody could show it.
static bool IsToBePresented(const FeatureDefinition& feature) {
    auto* features = AGame::Service<FeaturesManager>();
    return feature.MayBeUnlocked() && (!feature.IsUnlocked() || (features && !features->HasMet(feature)));
}

// The player may be on his way to another screen, or went there while a window was closing.
static bool IsStillOn(const Orvo::View::IScreenDefinition* screen) {
    auto* screens = AGame::Service<ScreenManager>();
    return !screen || !screens || (screens->NextScreenDefinition() ? screens->NextScreenDefinition() : ActiveScreen()) == screen;
}

Engine::Task<> FeatureUnlockTask::Execute(std::stop_token) {
    auto* screen = ActiveScreen();
    co_await Engine::While(IsAnyWindowOpen);  // whatever the player sees just now may open it
    if (!IsStillOn(screen)) co_return;        // there it would lie over a battle; it comes when he is back
    if (!_feature || !IsToBePresented(*_feature)) co_return;
    auto* overlay = AGame::Service<FeatureUnlockOverlay>();
    if (!overlay || !overlay->IsActiveAndEnabled()) co_return _feature->EvaluateUnlocked();
    Engine::StageObject* target = _featureTarget ? _featureTarget->GetValue() : nullptr;
    overlay->DisplayFeatureUnlock(*_feature, target ? target->GetComponent<Engine::RectTransform>() : nullptr);
    while (co_await Orvo::Utils::AwaitkitUtils::Await(overlay->FeatureUnlockOverlayFinished) != _feature.Get()) {
    }
}

void FeatureUnlockTask::Describe(Engine::TypeBuilder<FeatureUnlockTask>& type) {
    type.Base<AQueueableTask>();
    type.Fields<&FeatureUnlockTask::_feature, &FeatureUnlockTask::_featureTarget>();
}
static const Engine::Described<FeatureUnlockTask> described;

}  // namespace Entities::Features
