/*
 * Runs an animation frame by frame and hands its eased progress to a callback.
 */
#include "framework/ui/screen/transitions/AScreenTransition.h"

#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"

namespace Orvo::View {

Engine::Task<> AScreenTransition::Play(float duration, Engine::Ease ease, std::function<void(float)> show) {
    constexpr float longestStep = 0.05f;  // limits the progress of a slow frame, so that it doesn't skip the animation
    for (float progress = 0; progress < 1;) {
        // With a duration of 0.5, a frame of 0.2 seconds counts as 0.05 and adds 0.1 to the
        // progress.
        float step = std::min(static_cast<float>(_useUnscaledDeltaTime ? Engine::Time::UnscaledDelta() : Engine::Time::Delta()), longestStep);
        // A duration of 0 or less jumps to 1, so show is called once and nothing is divided by
        // zero.
        progress = duration > 0 ? std::min(progress + step / duration, 1.f) : 1.f;
        show(Engine::Evaluate(ease, progress));
        // Also waits after the last step, so that the final state lasts a frame before the caller
        // continues.
        co_await Engine::NextFrame();
    }
}

void AScreenTransition::Describe(Engine::TypeBuilder<AScreenTransition>& type) { type.Field<&AScreenTransition::_useUnscaledDeltaTime>(); }

}  // namespace Orvo::View
