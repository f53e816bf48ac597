#pragma once

#include "game/level/fight/hit_modifiers/Attack.h"
#include "game/level/fight/run/IModBehaviour.h"

namespace Entities::Level {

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

template <class T>
class IUnitFilter {
public:
    virtual ~IUnitFilter() = default;
    virtual bool Matches(const T& unit) const = 0;
};

// Combines a filter for the attacker with a filter for the target. A hit must pass both. A null filter accepts every hit.
struct HitFilter {
    bool Check(const AttackProcessingData& hit) const { return (!Attacker || Attacker->Check(hit)) && (!Target || Target->Check(hit)); }
    std::vector<std::string> GetModifierFilterIDs() const { return Attacker ? Attacker->GetModifierFilterIDs() : std::vector<std::string>(); }

    std::shared_ptr<AAttackerFilter> Attacker;
    std::shared_ptr<ATargetFilter> Target;
};

}  // namespace Entities::Level
