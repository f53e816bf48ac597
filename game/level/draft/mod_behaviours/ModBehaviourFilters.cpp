#include "game/level/draft/mod_behaviours/ModBehaviourFilters.h"

#include "engine/types/Type.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/towers/TowerFilters.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"

namespace Entities::Level {

bool TowerAttackerFilter::Check(const AttackProcessingData& hit) const {
    TowerController* tower = hit.Source.ParentTower.Get();
    return tower && (!TowerFilter || TowerFilter->Check(tower->Definition()));
}

std::vector<std::string> TowerAttackerFilter::GetModifierFilterIDs() const {
    std::vector<std::string> ids;
    if (!TowerFilter) return ids;
    for (ATowerDefinition* tower : TowerFilter->GetTowers()) {
        if (tower) ids.push_back(tower->UniqueID());
    }
    return ids;
}

bool AttackerTypeFilter::Check(const AttackProcessingData& hit) const {
    switch (Type) {
        case AttackerType::Tower: return static_cast<bool>(hit.Source.ParentTower);
        case AttackerType::Enemy: return hit.Attacker && hit.Attacker->Kind() == UnitKind::Enemy;
    }
    return false;
}

bool DamageTypeAttackerFilter::Check(const AttackProcessingData& hit) const {
    return AllowedDamageTypes.empty() || (hit.DamageType && std::ranges::find(AllowedDamageTypes, hit.DamageType) != AllowedDamageTypes.end());
}

bool TargetTypeFilter::Check(const AttackProcessingData& hit) const {
    switch (Type) {
        case TargetType::Enemy: return hit.Target && hit.Target->Kind() == UnitKind::Enemy;
        case TargetType::Player: return hit.Target && hit.Target->Kind() == UnitKind::Hero;
    }
    return false;
}

bool EnemyTargetFilter::Check(const AttackProcessingData& hit) const {
    auto* enemy = Engine::As<EnemyController>(hit.Target);
    return enemy && (!Filter || Filter->Matches(*enemy));
}

bool EnemyClassFilter::Matches(const EnemyController& enemy) const {
    return AllowedClasses.empty() || std::ranges::find(AllowedClasses, enemy.SpawnRank()) != AllowedClasses.end();
}

void TowerAttackerFilter::Describe(Engine::TypeBuilder<TowerAttackerFilter>& type) { type.Field<&TowerAttackerFilter::TowerFilter>(); }
void AttackerTypeFilter::Describe(Engine::TypeBuilder<AttackerTypeFilter>& type) { type.Field<&AttackerTypeFilter::Type>(); }
void DamageTypeAttackerFilter::Describe(Engine::TypeBuilder<DamageTypeAttackerFilter>& type) {
    type.Field<&DamageTypeAttackerFilter::AllowedDamageTypes>();
}
void TargetTypeFilter::Describe(Engine::TypeBuilder<TargetTypeFilter>& type) { type.Field<&TargetTypeFilter::Type>(); }
void EnemyTargetFilter::Describe(Engine::TypeBuilder<EnemyTargetFilter>& type) { type.Field<&EnemyTargetFilter::Filter>(); }
void EnemyClassFilter::Describe(Engine::TypeBuilder<EnemyClassFilter>& type) { type.Field<&EnemyClassFilter::AllowedClasses>(); }

}  // namespace Entities::Level
