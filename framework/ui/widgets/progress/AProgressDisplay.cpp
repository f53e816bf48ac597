#include "framework/ui/widgets/progress/AProgressDisplay.h"

#include "engine/types/Type.h"

namespace Orvo::CustomUI {

void AProgressDisplay::SetProgress(float progress) {
    float shown = progress;
    for (const auto& transform : _progressTransforms) {
        if (transform) shown = transform->ApplyTransform(shown);
    }
    ApplyProgress(shown);
    _progress = progress;
}

void ProgressMultiDisplay::ApplyProgress(float progress) {
    for (const auto& display : _displays) {
        if (display) display->SetProgress(progress);
    }
}

void AProgressDisplay::Describe(Engine::TypeBuilder<AProgressDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Field("transforms", &AProgressDisplay::_progressTransforms).FormerName("progressTransforms");
}

void ProgressMultiDisplay::Describe(Engine::TypeBuilder<ProgressMultiDisplay>& type) {
    type.Base<AProgressDisplay>();
    type.Field<&ProgressMultiDisplay::_displays>().Needed();
}

}  // namespace Orvo::CustomUI
