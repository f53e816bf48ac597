/*
 * Keeps two vectors in step: the enemies, and a line of plain values for each at the same index.
 * Add, Remove and Clear change both together, while Refresh and RefreshPlaces copy current values
 * into lines that exist. Each enemy remembers his index in _fieldPlace, with -1 for none, and Find
 * corrects it when it has gone stale.
 */
#include "game/level/run/EnemyField.h"

#include "engine/objects/Fetch.h"
#include "game/level/towers/configs/RangedWeaponConfig.h"
#include "game/level/units/EnemyController.h"
#include "game/level/units/EnemyDefinition.h"
#include "game/level/units/behaviours/ActionModules.h"

namespace Entities::Level {

void EnemyField::Add(EnemyController& enemy) {
    if (enemy._fieldPlace >= 0) return;
    enemy._fieldPlace = Count();
    _enemies.push_back(&enemy);
    auto* weapon = enemy.TryGetBehaviour<WeaponBehaviourModuleInstance>();
    bool shoots = weapon && Engine::Is<RangedWeaponConfig>(weapon->BehaviourModule().WeaponConfig());
    // Worked out once here, and Refresh carries it over. A rank of priority 2 with a ranged weapon
    // gives 3, no rank and no such weapon gives 0.
    _lines.push_back({.priority = (enemy.SpawnRank() ? enemy.SpawnRank()->TargetingPriority() : 0) + (shoots ? 1 : 0)});
    Refresh(enemy);
    constexpr float Rounding = 0.01f;
    _longestFront = std::max(_longestFront, glm::distance(enemy.GetFrontPosition(), enemy.Position()) + Rounding);
}

void EnemyField::Remove(const EnemyController& enemy) {
    int place = Find(enemy);
    if (place < 0) return;
    _enemies[place]->_fieldPlace = -1;
    _enemies.erase(_enemies.begin() + place);
    _lines.erase(_lines.begin() + place);
}

void EnemyField::Clear() {
    for (EnemyController* enemy : _enemies) enemy->_fieldPlace = -1;
    _enemies.clear();
    _lines.clear();
    _longestFront = 0;
}

// Removal only shifts enemies down, so the search walks down from the remembered place: told 5,
// with two before him gone, he is found at 3. A place of -1 skips the loop and is returned.
int EnemyField::Find(const EnemyController& enemy) const {
    // Those before him may have left since he was last told his place.
    int place = std::min(enemy._fieldPlace, Count() - 1);
    while (place >= 0 && _enemies[place] != &enemy) --place;
    if (place >= 0) _enemies[place]->_fieldPlace = place;
    return place;
}

void EnemyField::Refresh(const EnemyController& enemy) {
    int place = Find(enemy);
    if (place < 0) return;
    float priority = _lines[place].priority;
    _lines[place] = {.position = enemy.Position(),
                     .health = enemy.CurrentHealth(),
                     .priority = priority,
                     .layer = static_cast<std::uint8_t>(enemy.GetObject().Layer()),
                     .targetability = enemy.Targetability()};
}

void EnemyField::RefreshPlaces() {
    for (int i = 0; i < Count(); ++i) {
        // The enemy is fetched 16 ahead, so that he is at hand 8 steps later, when his transform
        // is asked of him.
        if (i + 16 < Count()) Engine::Fetch(_enemies[i + 16], sizeof(Engine::Component));
        if (i + 8 < Count()) Engine::Fetch(&_enemies[i + 8]->GetTransform().LocalRotation());
        _lines[i].position = _enemies[i]->GetTransform().Position();
    }
}

}  // namespace Entities::Level
