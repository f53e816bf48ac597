#pragma once

#include "framework/core/game/IService.h"

namespace Entities::Level {

class EnemyController;

// Gives each enemy who comes his health bar. Who has the bars registers as this.
class IEnemyBars : public Orvo::Core::IService {
public:
    virtual void ShowHpDisplay(EnemyController& enemy) = 0;
};

}  // namespace Entities::Level
