/*
 * Lets tutorials check whether an active ability is ready and wait until one has been activated.
 * Both classes get the abilities from the current level's ActiveAbilityManager.
 */
#include "engine/types/Type.h"
#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/ui/tutorials/TutorialWaitUntils.h"
#include "game/level/draft/abilities/ActiveAbilities.h"
#include "game/level/fight/run/CurrentLevel.h"

// Conditions and steps for tutorials about active abilities.
namespace Entities::Level {

// Returns an empty list without a manager, so the condition is false and the waiting step listens
// to nothing.
static std::vector<Engine::Ref<AActiveAbilityController>> AbilitiesOfTheLevel() {
    ActiveAbilityManager* manager = CurrentLevel::Get<ActiveAbilityManager>();
    return manager ? manager->Abilities() : std::vector<Engine::Ref<AActiveAbilityController>>();
}

// True if any ability can be activated now.
class CanUseAbilityCondition : public Orvo::Conditions::ABoolCondition {
protected:
    bool GetValue() const override {
        return std::ranges::any_of(AbilitiesOfTheLevel(), [](const auto& ability) { return ability && ability->CanActivate(); });
    }
};

class WaitUntilAbilityUsed : public Orvo::Tutorials::ABaseWaitUntil {
protected:
    void Begin() override {
        // Listens to the abilities that exist when the step begins. One that is added later
        // doesn't complete the step.
        for (const auto& ability : AbilitiesOfTheLevel()) {
            if (ability) _subscriptions.Listen(ability->Activated, {this, &WaitUntilAbilityUsed::Complete});
        }
    }
};

static const Engine::Described<CanUseAbilityCondition, WaitUntilAbilityUsed> described;

}  // namespace Entities::Level
