#include "framework/ui/features/FeatureUnlockTask.h"

#include "engine/types/Type.h"
#include "framework/core/events/AwaitkitUtils.h"
#include "framework/ui/features/FeatureUnlockOverlay.h"
#include "framework/ui/window/WindowManager.h"

namespace Entities::Features {

using Orvo::Core::AGame;

static bool IsAnyWindowOpen() {
    auto* windows = AGame::Service<Orvo::View::WindowManager>();
    return windows && !windows->OpenedWindows().empty();
}

Engine::Task<> FeatureUnlockTask::Execute(std::stop_token) {
    co_await Engine::While(IsAnyWindowOpen);  // whatever the player sees just now may open it
    if (!_feature || _feature->IsUnlocked() || !_feature->MayBeUnlocked()) co_return;
    auto* overlay = AGame::Service<FeatureUnlockOverlay>();
    if (!overlay) co_return _feature->EvaluateUnlocked();
    overlay->DisplayFeatureUnlock(*_feature);
    while (co_await Orvo::Utils::AwaitkitUtils::Await(overlay->FeatureUnlockOverlayFinished) != _feature.Get()) {
    }
}

void FeatureUnlockTask::Describe(Engine::TypeBuilder<FeatureUnlockTask>& type) {
    type.Base<AQueueableTask>();
    type.Field("feature", &FeatureUnlockTask::_feature);
}
static const Engine::Described<FeatureUnlockTask> described;

}  // namespace Entities::Features
