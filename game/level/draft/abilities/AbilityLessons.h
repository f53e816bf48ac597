#pragma once

#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/ui/tutorials/TutorialWaitUntils.h"

// What a tutorial about active abilities asks for.
namespace Entities::Level {

// One of them could be used now.
class CanUseAbilityCondition : public Orvo::Conditions::ABoolCondition {
protected:
    bool GetValue() const override;
};

class WaitUntilAbilityUsed : public Orvo::Tutorials::ABaseWaitUntil {
protected:
    void Begin() override { Follow(true); }
    void End() override { Follow(false); }

private:
    void Follow(bool follow);
    void OnActivated() { Complete(); }
};

}  // namespace Entities::Level
