#pragma once

#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"

namespace Entities::Level {

// The warning that is shown at the start of some waves.
class EnemyWarningUIController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<EnemyWarningUIController>& type);
    Engine::Task<> Play();

private:
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _animationController;
};

}  // namespace Entities::Level
