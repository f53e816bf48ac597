#pragma once

#include "game/level/fight/hit_modifiers/Attack.h"
#include "game/level/fight/run/IModBehaviour.h"

namespace Entities::Level {

class EnemyClassDefinition;
class EnemyController;

// Selects hits by their attacker.
class AAttackerFilter {
public:
    virtual ~AAttackerFilter() = default;
    virtual bool Check(const AttackProcessingData& hit) const = 0;
    // Returns the IDs of the towers that the filter names.
    virtual std::vector<std::string> GetModifierFilterIDs() const { return {}; }
};

// Accepts hits by certain towers, or by all towers if TowerFilter is null.
class TowerAttackerFilter : public AAttackerFilter {
public:
    static void Describe(Engine::TypeBuilder<TowerAttackerFilter>& type);
    explicit TowerAttackerFilter(std::shared_ptr<ITowerFilter> towers = nullptr) : TowerFilter(std::move(towers)) {}
    bool Check(const AttackProcessingData& hit) const override;
    std::vector<std::string> GetModifierFilterIDs() const override;

    std::shared_ptr<ITowerFilter> TowerFilter;  // only accepts hits by these towers; all if null
};

class AttackerTypeFilter : public AAttackerFilter {
public:
    enum class AttackerType { Tower = 0, Enemy = 1 };
    static void Describe(Engine::TypeBuilder<AttackerTypeFilter>& type);
    bool Check(const AttackProcessingData& hit) const override;

    AttackerType Type = AttackerType::Tower;  // the kind of attacker whose hits are accepted
};

class DamageTypeAttackerFilter : public AAttackerFilter {
public:
    static void Describe(Engine::TypeBuilder<DamageTypeAttackerFilter>& type);
    bool Check(const AttackProcessingData& hit) const override;

    std::vector<Engine::Ref<DamageTypeDefinition>> AllowedDamageTypes;  // only accepts hits with these damage types; all if empty
};

// Selects hits by their target.
class ATargetFilter {
public:
    virtual ~ATargetFilter() = default;
    virtual bool Check(const AttackProcessingData& hit) const = 0;
};

class TargetTypeFilter : public ATargetFilter {
public:
    enum class TargetType { Enemy = 0, Player = 1 };
    static void Describe(Engine::TypeBuilder<TargetTypeFilter>& type);
    bool Check(const AttackProcessingData& hit) const override;

    TargetType Type = TargetType::Enemy;  // the kind of target to which an accepted hit must be dealt
};

template <class T>
class IUnitFilter {
public:
    virtual ~IUnitFilter() = default;
    virtual bool Matches(const T& unit) const = 0;
};

class EnemyTargetFilter : public ATargetFilter {
public:
    static void Describe(Engine::TypeBuilder<EnemyTargetFilter>& type);
    bool Check(const AttackProcessingData& hit) const override;

    std::shared_ptr<IUnitFilter<EnemyController>> Filter;  // the enemies for which the rule applies
};

class EnemyClassFilter : public IUnitFilter<EnemyController> {
public:
    static void Describe(Engine::TypeBuilder<EnemyClassFilter>& type);
    bool Matches(const EnemyController& enemy) const override;

    std::vector<Engine::Ref<EnemyClassDefinition>> AllowedClasses;  // only accepts enemies of these classes; all if empty
};

// Combines a filter for the attacker with a filter for the target. A hit must pass both. A null filter accepts every hit.
struct HitFilter {
    bool Check(const AttackProcessingData& hit) const { return (!Attacker || Attacker->Check(hit)) && (!Target || Target->Check(hit)); }
    std::vector<std::string> GetModifierFilterIDs() const { return Attacker ? Attacker->GetModifierFilterIDs() : std::vector<std::string>(); }

    std::shared_ptr<AAttackerFilter> Attacker;
    std::shared_ptr<ATargetFilter> Target;
};

}  // namespace Entities::Level
