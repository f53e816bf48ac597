#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/game/IService.h"

namespace Entities::Level {

// The player's own level, which unlocks towers.
class ILevelableProfileManager : public Orvo::Core::IService {
public:
    virtual int Level() const = 0;
    virtual Engine::Signal<int>& OnLevelChanged() = 0;
};

}  // namespace Entities::Level
