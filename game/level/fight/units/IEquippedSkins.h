#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/objects/DataSheet.h"
#include "framework/core/game/IService.h"

namespace Orvo::VisualPresets {
class VisualPresetBundle;
}

namespace Entities::Level {

class AActiveAbilityDefinition;

// What the player has put on, as far as a level shows and uses it.
class IEquippedSkins : public Orvo::Core::IService {
public:
    virtual std::vector<const Orvo::VisualPresets::VisualPresetBundle*> HeroVisuals() const = 0;
    virtual std::vector<const Orvo::VisualPresets::VisualPresetBundle*> WallVisuals() const = 0;
    // Of the hero, then of the wall.
    virtual std::vector<AActiveAbilityDefinition*> ActiveAbilities() const = 0;
    // The hero himself, where it matters who he is.
    virtual Engine::DataSheet* Hero() const { return nullptr; }
    Engine::Signal<> HeroChangedSignal;
};

}  // namespace Entities::Level
