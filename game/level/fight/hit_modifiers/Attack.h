#pragma once

#include "engine/callbacks/Action.h"
#include "game/level/fight/units/IUnit.h"

namespace Entities::Level {

class AAttachmentController;
class AProjectile;
class DamageTypeDefinition;
class TowerController;

// Who dealt a hit. Splashes, burns and rules pass the tower on that began it, so that the damage counts for that tower.
struct DamageSource {
    enum class Type : std::uint8_t { None, Attachment, Projectile, Splash, Effect, ModBehaviour, AreaEffect };

    Type Kind = Type::None;
    bool IsMainProjectile = false;  // the first of a shot, and no child of another projectile
    Engine::Ref<TowerController> ParentTower;
    Engine::Ref<AProjectile> Projectile;

    // The same tower's damage, dealt in another way.
    DamageSource As(Type kind) const { return {.Kind = kind, .ParentTower = ParentTower}; }
};

// What a weapon says of one hit. It is copied, never shared.
struct AttackInfo {
    static void Describe(Engine::TypeBuilder<AttackInfo>& type);

    DamageSource Source;
    float BaseDamage = 0;
    float DamageVariability = 0;  // 0.1 is ten percent more or less
    int AttackIndex = 0;          // counts the attacks of its weapon
    Engine::Ref<DamageTypeDefinition> DamageType;
    std::uint32_t CollisionMask = 0;

    // Rolled anew with each call.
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

// One hit on its way to the target. Processors may change all of it. The units stand until the hit is dealt with, also
// when it kills them.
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

// Has a say in every hit before or after it lands. Whoever registers one keeps it, and unregisters it. It may end during a hit.
struct AttackProcessor {
    ~AttackProcessor();

    Engine::Action<AttackProcessingData&> ProcessAction;
    AttackProcessorType Type = AttackProcessorType::PreHit;
    int Priority = 0;  // lower ones first
};
using AttackProcessorList = std::vector<const AttackProcessor*>;

}  // namespace Entities::Level
