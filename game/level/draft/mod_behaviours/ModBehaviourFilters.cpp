/*
 * Decides whether a hit counts for a rule, by tests on who dealt it, its damage type and who
 * received it. Each test only reads the hit and answers yes or no. A selection that is null or
 * empty widens a test instead of blocking it. The test for enemy targets hands the unit on to a
 * nested filter, which can compare the rank with which the enemy spawned.
 */
#include "game/level/draft/mod_behaviours/ModBehaviourFilters.h"

#include "engine/types/Type.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/towers/TowerFilters.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"

namespace Entities::Level {

// A hit without a parent tower fails even if TowerFilter is null, so null stands for any tower and
// not for any hit.
bool TowerAttackerFilter::Check(const AttackProcessingData& hit) const {
    TowerController* tower = hit.Source.ParentTower.Get();
    return tower && (!TowerFilter || TowerFilter->Check(tower->Definition()));
}

std::vector<std::string> TowerAttackerFilter::GetModifierFilterIDs() const {
    std::vector<std::string> ids;
    if (!TowerFilter) return ids;
    for (ATowerDefinition* tower : TowerFilter->GetTowers()) {
        // Null entries are skipped because the ID is read from the tower itself.
        if (tower) ids.push_back(tower->UniqueID());
    }
    return ids;
}

class AttackerTypeFilter : public AAttackerFilter {
public:
    enum class AttackerType { Tower = 0, Enemy = 1 };
    static void Describe(Engine::TypeBuilder<AttackerTypeFilter>& type) { type.Field<&AttackerTypeFilter::Type>(); }
    bool Check(const AttackProcessingData& hit) const override {
        switch (Type) {
            // Only the parent tower counts here; hit.Attacker is not looked at, so it may be null.
            case AttackerType::Tower: return static_cast<bool>(hit.Source.ParentTower);
            case AttackerType::Enemy: return hit.Attacker && hit.Attacker->Kind() == UnitKind::Enemy;
        }
        return false;
    }

    AttackerType Type = AttackerType::Tower;  // the kind of attacker whose hits are accepted
};

bool DamageTypeAttackerFilter::Check(const AttackProcessingData& hit) const {
    // An empty list accepts even a hit without a damage type. With a filled list such a hit fails
    // before the search, so a null entry in the list cannot match it.
    return AllowedDamageTypes.empty() || (hit.DamageType && std::ranges::find(AllowedDamageTypes, hit.DamageType) != AllowedDamageTypes.end());
}

class TargetTypeFilter : public ATargetFilter {
public:
    enum class TargetType { Enemy = 0, Player = 1 };
    static void Describe(Engine::TypeBuilder<TargetTypeFilter>& type) { type.Field<&TargetTypeFilter::Type>(); }
    bool Check(const AttackProcessingData& hit) const override {
        switch (Type) {
            case TargetType::Enemy: return hit.Target && hit.Target->Kind() == UnitKind::Enemy;
            case TargetType::Player: return hit.Target && hit.Target->Kind() == UnitKind::Hero;
        }
        return false;
    }

    TargetType Type = TargetType::Enemy;  // the kind of target to which an accepted hit must be dealt
};

class EnemyTargetFilter : public ATargetFilter {
public:
    static void Describe(Engine::TypeBuilder<EnemyTargetFilter>& type) { type.Field<&EnemyTargetFilter::Filter>(); }
    bool Check(const AttackProcessingData& hit) const override {
        // The cast is also the type test: a target that is not an EnemyController fails even if
        // Filter is null.
        auto* enemy = Engine::As<EnemyController>(hit.Target);
        return enemy && (!Filter || Filter->Matches(*enemy));
    }

    std::shared_ptr<IUnitFilter<EnemyController>> Filter;  // the enemies for which the rule applies
};

// Compares the rank with which an enemy has spawned. A wave can define another one than the enemyClass of the enemy.
class EnemyClassFilter : public IUnitFilter<EnemyController> {
public:
    static void Describe(Engine::TypeBuilder<EnemyClassFilter>& type) { type.Field<&EnemyClassFilter::AllowedClasses>(); }
    bool Matches(const EnemyController& enemy) const override { return AllowedClasses.empty() || Engine::Holds(AllowedClasses, enemy.SpawnRank()); }

    std::vector<Engine::Ref<EnemyClassDefinition>> AllowedClasses;  // only accepts enemies of these classes; all if empty
};

void TowerAttackerFilter::Describe(Engine::TypeBuilder<TowerAttackerFilter>& type) { type.Field<&TowerAttackerFilter::TowerFilter>(); }
void DamageTypeAttackerFilter::Describe(Engine::TypeBuilder<DamageTypeAttackerFilter>& type) {
    type.Field<&DamageTypeAttackerFilter::AllowedDamageTypes>();
}

}  // namespace Entities::Level
