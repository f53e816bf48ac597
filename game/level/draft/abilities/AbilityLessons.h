#pragma once

#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/ui/tutorials/TutorialWaitUntils.h"

// Conditions and steps for tutorials about active abilities.
namespace Entities::Level {

// True if any ability can be activated now.
class CanUseAbilityCondition : public Orvo::Conditions::ABoolCondition {
protected:
    bool GetValue() const override;
};

class WaitUntilAbilityUsed : public Orvo::Tutorials::ABaseWaitUntil {
protected:
    void Begin() override;
};

}  // namespace Entities::Level
