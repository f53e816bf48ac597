#include "game/level/fight/units/Descent.h"

#include "framework/core/game/AGame.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/behaviours/ActionModules.h"
#include "game/level/fight/units/behaviours/BrainModules.h"

namespace Entities::Level {

using Offspring = std::vector<AUnitBehaviourModule::Offspring>;

static void AddThoseLeftBy(const AUnitBehaviourModule& module, Offspring& into) {
    if (Engine::Is<OnDeathBehaviourModule>(&module)) module.CollectSpawns(into);
    module.ForEachHeld([&](const AUnitBehaviourModule& held) { AddThoseLeftBy(held, into); });
}

// By his modules, and by the brain on his template.
static void AddThoseLeftBy(const EnemyDefinition& dead, Offspring& into) {
    for (const auto& module : dead.Behaviours()) {
        if (module) AddThoseLeftBy(*module, into);
    }
    auto* pools = Orvo::Core::AGame::Service<LevelPools>();
    bool mayCome = pools && pools->IsOpen();  // all who are left die while the level closes
    auto* prefab = mayCome ? pools->GetPrefab<EnemyController>(dead.PrefabRef()) : nullptr;
    auto* brain = prefab ? prefab->GetComponent<BrainController>() : nullptr;
    if (!brain) return;
    for (const auto& module : brain->BrainModules()) {
        if (Engine::Is<DeathSplitBrainModule>(module.get())) module->CollectSpawns(into);
    }
}

bool WouldComeBack(const EnemyDefinition& dead, const EnemyDefinition& left) {
    static std::vector<const EnemyDefinition*> seen;  // kept, as somebody dies all the time
    static Offspring children;
    seen.assign(1, &left);
    for (std::size_t i = 0; i < seen.size(); ++i) {
        if (seen[i] == &dead) return true;
        children.clear();
        AddThoseLeftBy(*seen[i], children);
        for (const auto& child : children) {
            if (child.unit && child.count > 0 && std::ranges::find(seen, child.unit) == seen.end()) seen.push_back(child.unit);
        }
    }
    return false;
}

}  // namespace Entities::Level
