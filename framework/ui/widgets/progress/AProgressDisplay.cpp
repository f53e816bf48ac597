/*
 * Passes a progress value through a chain of transforms and hands the result to the subclass to
 * show. ProgressMultiDisplay forwards it to other displays, which then apply their own transforms.
 */
#include "framework/ui/widgets/progress/AProgressDisplay.h"

#include "engine/types/Type.h"

namespace Orvo::CustomUI {

void AProgressDisplay::SetProgress(float progress) {
    float shown = progress;
    for (const auto& transform : _progressTransforms) {
        // Each transform gets the result of the one before, so their order matters.
        if (transform) shown = transform->ApplyTransform(shown);
    }
    ApplyProgress(shown);
    // Stored last and untransformed, so Progress() still returns the previous value while
    // ApplyProgress runs.
    _progress = progress;
}

// Shows the progress in several displays at once.
class ProgressMultiDisplay : public AProgressDisplay {
public:
    static void Describe(Engine::TypeBuilder<ProgressMultiDisplay>& type) {
        type.Base<AProgressDisplay>();
        type.Field<&ProgressMultiDisplay::_displays>().Needed();
    }

protected:
    void ApplyProgress(float progress) override {
        for (const auto& display : _displays) {
            if (display) display->SetProgress(progress);
        }
    }

private:
    std::vector<Engine::Ref<AProgressDisplay>> _displays;
};

void AProgressDisplay::Describe(Engine::TypeBuilder<AProgressDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Field("transforms", &AProgressDisplay::_progressTransforms).FormerName("progressTransforms");
}

}  // namespace Orvo::CustomUI
