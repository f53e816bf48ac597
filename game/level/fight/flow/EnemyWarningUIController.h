#pragma once

#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"

namespace Entities::Level {

class EnemyDefinition;

// The warning that is shown at the start of some waves. It presents the enemy that leads the wave.
class EnemyWarningUIController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<EnemyWarningUIController>& type);
    void SetLeader(const EnemyDefinition& enemy);
    Engine::Task<> Play();

private:
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _animationController;
    Orvo::VisualPresets::VisualSwitcherBundle _leader;  // show the icon and the texts of the leader
};

}  // namespace Entities::Level
