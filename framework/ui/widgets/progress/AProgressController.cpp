/*
 * Stores a progress value, limits it to a range and passes it on. SetProgress stores the value
 * first and then calls the virtual HandleProgressChanged, where BasicProgressController updates
 * its displays before the base class notifies the listeners.
 */
#include "framework/ui/widgets/progress/AProgressController.h"

#include "engine/animation/AnimatedProperty.h"
#include "engine/types/Type.h"
#include "framework/core/numbers/MathHelper.h"
#include "framework/ui/widgets/progress/AProgressDisplay.h"

namespace Orvo::CustomUI {

void AProgressController::SetProgress(float progress) {
    float previousProgress = _progress;
    StoreProgress(progress);
    // Runs even if the stored value is the same. In the range 0 to 1, a request for 1.5 at 0.5
    // stores 1 but passes a delta of 1.
    HandleProgressChanged(progress - previousProgress);
}

float AProgressController::Constrained(float progress) const {
    if (std::isnan(progress)) return _range.x;  // NaN results from 0 / 0, and no animation could change it again
    return _constrain ? Utils::MathHelper::Limit(progress, _range.x, _range.y) : progress;
}

void BasicProgressController::HandleProgressChanged(float delta) {
    for (const auto& display : _displays) {
        if (display) display->SetProgress(Progress());
    }
    AProgressController::HandleProgressChanged(delta);
}

void AProgressController::Describe(Engine::TypeBuilder<AProgressController>& type) {
    type.Fields<&AProgressController::_progress, &AProgressController::_constrain, &AProgressController::_range>();
}

void BasicProgressController::Describe(Engine::TypeBuilder<BasicProgressController>& type) {
    type.Base<AProgressController>();
    type.Field<&BasicProgressController::_displays>().Needed();
}
// Clips write through SetProgress, so animated values are limited and reach the displays as well.
static const Engine::Animated<AProgressController, &AProgressController::Progress, &AProgressController::SetProgress> inClips("Bar.progress");

}  // namespace Orvo::CustomUI
