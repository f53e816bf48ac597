#pragma once

#include "game/level/fight/hit_modifiers/Attack.h"
#include "game/level/fight/run/IModBehaviour.h"

namespace Entities::Level {

class EnemyClassDefinition;
class EnemyController;

// Whose hits a rule is about.
class AAttackerFilter {
public:
    virtual ~AAttackerFilter() = default;
    virtual bool Check(const AttackProcessingData& hit) const = 0;
    // The towers that it names.
    virtual std::vector<std::string> GetModifierFilterIDs() const { return {}; }
};

// Those of some towers, or of all of them.
class TowerAttackerFilter : public AAttackerFilter {
public:
    static void Describe(Engine::TypeBuilder<TowerAttackerFilter>& type);
    explicit TowerAttackerFilter(std::shared_ptr<ITowerFilter> towers = nullptr) : TowerFilter(std::move(towers)) {}
    bool Check(const AttackProcessingData& hit) const override;
    std::vector<std::string> GetModifierFilterIDs() const override;

    std::shared_ptr<ITowerFilter> TowerFilter;
};

class AttackerTypeFilter : public AAttackerFilter {
public:
    enum class AttackerType { Tower = 0, Enemy = 1 };
    static void Describe(Engine::TypeBuilder<AttackerTypeFilter>& type);
    bool Check(const AttackProcessingData& hit) const override;

    AttackerType Type = AttackerType::Tower;
};

class DamageTypeAttackerFilter : public AAttackerFilter {
public:
    static void Describe(Engine::TypeBuilder<DamageTypeAttackerFilter>& type);
    bool Check(const AttackProcessingData& hit) const override;

    std::vector<Engine::Ref<DamageTypeDefinition>> AllowedDamageTypes;  // all where there are none
};

// Whom they hit.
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

    TargetType Type = TargetType::Enemy;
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

    std::shared_ptr<IUnitFilter<EnemyController>> Filter;
};

class EnemyClassFilter : public IUnitFilter<EnemyController> {
public:
    static void Describe(Engine::TypeBuilder<EnemyClassFilter>& type);
    bool Matches(const EnemyController& enemy) const override;

    std::vector<Engine::Ref<EnemyClassDefinition>> AllowedClasses;  // all where there are none
};

// Both together. What isn't there lets every hit pass.
struct HitFilter {
    bool Check(const AttackProcessingData& hit) const { return (!Attacker || Attacker->Check(hit)) && (!Target || Target->Check(hit)); }
    std::vector<std::string> GetModifierFilterIDs() const { return Attacker ? Attacker->GetModifierFilterIDs() : std::vector<std::string>(); }

    std::shared_ptr<AAttackerFilter> Attacker;
    std::shared_ptr<ATargetFilter> Target;
};

}  // namespace Entities::Level
