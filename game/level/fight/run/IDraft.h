#pragma once

#include "framework/core/game/IService.h"

namespace Entities::Level {

// What the fight asks of the skills that the player drafts. Their manager registers as this.
class IDraft : public Orvo::Core::IService {
public:
    // Cards are shown, or will be in a moment.
    virtual bool IsChoosing() const = 0;
    // Whether cards of a tower's tier still come once that tier is complete.
    virtual bool OffersCompletedTiers() const = 0;
};

}  // namespace Entities::Level
