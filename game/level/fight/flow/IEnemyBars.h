#pragma once

#include "framework/core/game/IService.h"

namespace Entities::Level {

class EnemyController;

// Creates the health bar of each enemy.
class IEnemyBars : public Orvo::Core::IService {
public:
    virtual void ShowHpDisplay(EnemyController& enemy) = 0;
};

}  // namespace Entities::Level
