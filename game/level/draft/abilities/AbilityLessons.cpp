#include "game/level/draft/abilities/AbilityLessons.h"

#include "engine/types/Type.h"
#include "game/level/draft/abilities/ActiveAbilities.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelScene.h"

namespace Entities::Level {

static std::vector<Engine::Ref<AActiveAbilityController>> AbilitiesOfTheLevel() {
    LevelScene* scene = CurrentLevel::Scene();
    ActiveAbilityManager* manager = scene ? scene->Get<ActiveAbilityManager>() : nullptr;
    return manager ? manager->Abilities() : std::vector<Engine::Ref<AActiveAbilityController>>();
}

bool CanUseAbilityCondition::GetValue() const {
    return std::ranges::any_of(AbilitiesOfTheLevel(), [](const auto& ability) { return ability && ability->CanActivate(); });
}

void WaitUntilAbilityUsed::Begin() {
    for (const auto& ability : AbilitiesOfTheLevel()) {
        if (ability) _heard.Hear(ability->Activated, {this, &WaitUntilAbilityUsed::Complete});
    }
}

static const Engine::Described<CanUseAbilityCondition> canUse;
static const Engine::Described<WaitUntilAbilityUsed> waitUntilUsed;

}  // namespace Entities::Level
