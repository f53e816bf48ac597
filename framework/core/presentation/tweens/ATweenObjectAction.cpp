#include "framework/core/presentation/tweens/ATweenObjectAction.h"

#include "engine/types/Type.h"

namespace Orvo::Tweening {

void ATweenAction::Describe(Engine::TypeBuilder<ATweenAction>& type) {
    type.Fields<&ATweenAction::Delay, &ATweenAction::Duration, &ATweenAction::Ease>();
}

Engine::Tween& ATweenAction::Build(Engine::FunctionRef<Engine::Tween&()> getTween) const {
    // Creates the ease first: if it throws, no tween is left running.
    std::optional<Engine::EaseFunction> ease;
    if (Duration != 0) ease = Ease.Function();
    Engine::Tween& tween = getTween();
    if (ease) tween.SetEase(*ease);
    return tween.SetDelay(Delay);
}

}  // namespace Orvo::Tweening
