/*
 * Collects the enemies that an enemy can spawn, and searches these families for a loop that leads
 * back to a killed enemy. The search goes breadth-first through spawns that are left at death.
 */
#include "game/level/fight/units/Descent.h"

#include "framework/core/game/AGame.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/units/EnemyDefinition.h"

namespace Entities::Level {

static void AddSpawnsOf(const AUnitBehaviourModule& module, std::vector<Offspring>& into) {
    module.CollectSpawns(into);
    // Modules can contain others that they switch between, so the search descends into them at any
    // depth.
    module.ForEachSwitched([&](const AUnitBehaviourModule& innerModule) { AddSpawnsOf(innerModule, into); });
}

void AddOffspring(const EnemyDefinition& parent, const Engine::StageObject* prefab, std::vector<Offspring>& into) {
    ForEach(parent.Behaviours(), [&](const AUnitBehaviourModule& module) { AddSpawnsOf(module, into); });
    if (auto* brain = prefab ? prefab->GetComponent<ISpawnsEnemies>() : nullptr) brain->CollectSpawns(into);
}

bool IsEndlessDescent(const EnemyDefinition& dead, const EnemyDefinition& spawned) {
    static std::vector<const EnemyDefinition*> ancestors;  // static to avoid allocations, because it is called for many deaths
    static std::vector<Offspring> children;
    auto* pools = Orvo::Core::AGame::Service<LevelPools>();
    bool canSpawn = pools && pools->IsOpen();  // no enemy can spawn while the level is closing
    ancestors.assign(1, &spawned);
    // The list is also the queue and grows during the loop, so it must be read by index.
    for (std::size_t i = 0; i < ancestors.size(); ++i) {
        if (ancestors[i] == &dead) return true;
        children.clear();
        AddOffspring(*ancestors[i], canSpawn ? pools->GetLoadedPrefab(ancestors[i]->PrefabRef()) : nullptr, children);
        for (const Offspring& child : children) {
            bool spawnsAtDeath = child.isLeftAtDeath && child.unit && child.count > 0;
            // Adding each kind once makes the search end. If B leaves C and C leaves B, a search
            // for A stops after both.
            if (spawnsAtDeath && !Engine::Holds(ancestors, child.unit)) ancestors.push_back(child.unit);
        }
    }
    return false;
}

}  // namespace Entities::Level
