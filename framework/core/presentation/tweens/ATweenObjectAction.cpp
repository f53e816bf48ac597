/*
 * Holds what all actions share: the settings for delay, duration and ease, and the step that
 * applies delay and ease to the tween of a derived class.
 */
#include "framework/core/presentation/tweens/ATweenObjectAction.h"

#include "engine/types/Type.h"

namespace Orvo::Tweening {

void ATweenAction::Describe(Engine::TypeBuilder<ATweenAction>& type) {
    type.Fields<&ATweenAction::Delay, &ATweenAction::Duration, &ATweenAction::Ease>();
    type.Check([](const ATweenAction& action) {
        return action.Duration != 0 && action.Ease.Type == EaseType::None ? "The animation has no ease. Use Linear for a constant speed." : "";
    });
}

Engine::Tween& ATweenAction::Build(Engine::FunctionRef<Engine::Tween&()> getTween) const {
    // Creates the ease first: if it throws, no tween is left running.
    std::optional<Engine::EaseFunction> ease;
    // With a duration of 0 the ease isn't read, so such an action may have the type None, for
    // which Function throws.
    if (Duration != 0) ease = Ease.Function();
    Engine::Tween& tween = getTween();
    if (ease) tween.SetEase(*ease);
    return tween.SetDelay(Delay);
}

}  // namespace Orvo::Tweening
