#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/objects/DataSheet.h"
#include "framework/core/Fwd.h"
#include "framework/core/game/IService.h"

namespace Entities::Level {

class AActiveAbilityDefinition;

// The equipped skins of the hero and the wall, as far as levels need them.
class IEquippedSkins : public Orvo::Core::IService {
public:
    virtual std::vector<const Orvo::VisualPresets::VisualPresetBundle*> HeroVisuals() const = 0;
    virtual std::vector<const Orvo::VisualPresets::VisualPresetBundle*> WallVisuals() const = 0;
    // Returns the abilities of the hero's skin, followed by those of the wall.
    virtual std::vector<AActiveAbilityDefinition*> ActiveAbilities() const = 0;
    // Returns the data sheet of the hero's skin, or null.
    virtual Engine::DataSheet* Hero() const { return nullptr; }
    Engine::Signal<> HeroChangedSignal;
};

}  // namespace Entities::Level
