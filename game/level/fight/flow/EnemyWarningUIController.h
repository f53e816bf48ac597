#pragma once

#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"

namespace Entities::Level {

// The banner that a wave shows for a new kind of danger.
class EnemyWarningUIController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<EnemyWarningUIController>& type);
    Engine::Task<> Play();

private:
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _animationController;
};

}  // namespace Entities::Level
