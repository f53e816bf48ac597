#pragma once

#include "engine/callbacks/Action.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/units/IUnit.h"

namespace Entities::Level {

// The source of a hit. If a hit causes splash damage or burning, the new hits keep the tower of the first one, so that all damage is credited to this
// tower.
struct DamageSource {
    enum class Type : std::uint8_t { None, Attachment, Projectile, Splash, Effect, ModBehaviour, AreaEffect };

    Type Kind = Type::None;
    bool IsMainProjectile = false;  // true for the first projectile of a shot, unless another projectile created it
    Engine::Ref<TowerController> ParentTower;
    Engine::Ref<AProjectile> Projectile;

    // Returns a source of another type with the same tower.
    DamageSource As(Type kind) const { return {.Kind = kind, .ParentTower = ParentTower}; }
};

// The data of one hit before damage and critical hits are rolled.
struct AttackInfo {
    static void Describe(Engine::TypeBuilder<AttackInfo>& type);

    DamageSource Source;
    float BaseDamage = 0;
    float DamageVariability = 0;                   // random spread: 0.1 is 10% more or less
    int AttackIndex = 0;                           // number of projectiles that the weapon has fired before, or of hits if it fires none
    Engine::Ref<DamageTypeDefinition> DamageType;  // compared with the weaknesses and resistances of enemies
    std::uint32_t CollisionMask = 0;               // layers that further effects of the hit can reach

    // Returns the damage with a new random spread.
    float GetVariableDamage() const;
    AttackInfo CopyWithSource(DamageSource source) const {
        AttackInfo copy = *this;
        copy.Source = std::move(source);
        return copy;
    }
    AttackInfo CopyWithDamageOverridden(float damage) const {
        AttackInfo copy = *this;
        copy.BaseDamage = damage;
        return copy;
    }
};

// A hit while it is processed. Processors may change all values. Attacker and target stay valid until the hit is finished, even if it
// kills them.
struct AttackProcessingData {
    IUnit* Attacker = nullptr;
    IDamageable* Target = nullptr;
    DamageSource Source;
    Engine::Vector3 Position{0, 0, 0};
    float Damage = 0;
    DamageTypeDefinition* DamageType = nullptr;
    float CritDamageMultiplier = 1;
    float CritChance = 0;
    float CritChanceRoll = 0;
    bool Ignore = false;
    bool IsDodge = false;

    bool IsCritical() const { return CritChance >= CritChanceRoll; }
};

enum class AttackProcessorType : std::uint8_t { PreHit = 0, PostHit = 1 };

// A function that is called for every hit, before or after the damage. Its owner must keep this object, which can be destroyed at any time, even
// during a hit.
struct AttackProcessor {
    ~AttackProcessor() { Unregister(); }
    // Takes part in every hit until it is unregistered or destroyed.
    void Register() const;
    void Unregister() const;

    Engine::Action<AttackProcessingData&> ProcessAction;
    AttackProcessorType Type = AttackProcessorType::PreHit;
    int Priority = 0;  // processors with a lower priority are called first; ignored for processors that were added to a single hit
};
using AttackProcessorList = std::vector<const AttackProcessor*>;

// The processors of one running hit: at first, all registered ones. A processor that is destroyed during the hit is replaced by null.
class HitProcessors {
public:
    HitProcessors();
    HitProcessors(const HitProcessors&) = delete;
    ~HitProcessors();
    AttackProcessorList& List() { return _list; }

private:
    AttackProcessorList& _list;
};

}  // namespace Entities::Level
