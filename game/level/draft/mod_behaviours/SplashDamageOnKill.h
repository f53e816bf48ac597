#pragma once

#include "game/level/draft/mod_behaviours/AModBehaviour.h"

namespace Entities::Level {

// Calculates the damage to the units near a killed unit.
class ASplashDamage {
public:
    virtual ~ASplashDamage() = default;
    virtual float GetDamage(const AttackProcessingData& kill) const = 0;
    float Multiplier = 1;  // factor of the damage
};

// Uses the damage of the hit that killed the unit.
class SourceDamageSplash : public ASplashDamage {
public:
    static void Describe(Engine::TypeBuilder<SourceDamageSplash>& type);
    float GetDamage(const AttackProcessingData& kill) const override;
    bool IncludeCritDamage = false;  // includes the bonus of a critical hit
};

// Calculates the splash from an enemy's weapon damage. AttackerBaseDamageSplash uses the enemy that killed, and TargetBaseDamageSplash uses the enemy
// that was killed. The damage is 0 if that unit isn't an enemy with a weapon.
class AttackerBaseDamageSplash : public ASplashDamage {
public:
    static void Describe(Engine::TypeBuilder<AttackerBaseDamageSplash>& type);
    float GetDamage(const AttackProcessingData& kill) const override;
};
class TargetBaseDamageSplash : public ASplashDamage {
public:
    static void Describe(Engine::TypeBuilder<TargetBaseDamageSplash>& type);
    float GetDamage(const AttackProcessingData& kill) const override;
};

struct SplashDamageOnKillConfig {
    static void Describe(Engine::TypeBuilder<SplashDamageOnKillConfig>& type);
    Engine::Ref<Engine::ParticleSystem> ExplosionParticlesPrefab;
    float Range = 3;
    std::shared_ptr<ASplashDamage> Damage = std::make_shared<SourceDamageSplash>();
};

// Damages the units near each killed unit. Units that die from this damage cause splash damage as well.
class SplashDamageOnKillBehaviourTemplate : public AModBehaviourTemplateWithFilter {
public:
    static void Describe(Engine::TypeBuilder<SplashDamageOnKillBehaviourTemplate>& type);
    SplashDamageOnKillConfig Config;  // the range, the damage and the visual effect

protected:
    std::shared_ptr<IModBehaviourInstance> GenerateInstanceWithFilter(IModBehaviourDefinition& definition, HitFilter filter) const override;
};

}  // namespace Entities::Level
