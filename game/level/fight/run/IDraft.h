#pragma once

#include "framework/core/game/IService.h"

namespace Entities::Level {

// The functions of SkillManager that the battle uses.
class IDraft : public Orvo::Core::IService {
public:
    // Returns whether cards are shown or about to be shown.
    virtual bool IsChoosing() const = 0;
    // Returns whether the skills of a tier of a tower are still offered after the tower has reached its next tier of skills.
    virtual bool OffersCompletedTiers() const = 0;
};

}  // namespace Entities::Level
