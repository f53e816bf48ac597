#pragma once

#include "framework/core/game/IService.h"

namespace Entities::Level {

// The part of SkillManager that the fight needs.
class IDraft : public Orvo::Core::IService {
public:
    // Returns whether cards are shown or about to be shown.
    virtual bool IsChoosing() const = 0;
    // Returns whether skills of a tower's tier are still offered after the tier is complete.
    virtual bool OffersCompletedTiers() const = 0;
};

}  // namespace Entities::Level
