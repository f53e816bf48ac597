#pragma once

#include "game/level/fight/attributes/IAttributeApplier.h"
#include "game/level/fight/hit_modifiers/Attack.h"

namespace Engine {
class Collider;
}

namespace Entities::Level {

class AHitModifier;
using HitModifiers = std::vector<std::shared_ptr<AHitModifier>>;

// Something that happens with a hit beside its damage: splash, a burn, a further projectile. It never changes the hit
// itself. Each weapon has copies of its own, which bonuses reach, and each projectile has copies of those.
class AHitModifier : public WithStats<Engine::Tracked, Stat<IHitModifierChanceVariableOwner, 1>>,
                     public IAttributeApplier,
                     public IAttributeScopeOwner,
                     public Orvo::Modifiers::IModifierReceiverFilter {
public:
    static void Describe(Engine::TypeBuilder<AHitModifier>& type);

    // Rolls its chance, then does its work. It gets the attack as it was before any damage.
    void ModifyHit(IDamageable& target, const AttackInfo& attack) {
        if (RollHitModifierChance()) ModifyHitCore(target, attack);
    }
    // The same for whatever a projectile touches, walls included.
    void ModifyHit(Engine::Collider& collider, const AttackInfo& attack) {
        if (_reactsToColliders && RollHitModifierChance()) ModifyHitCore(collider, attack);
    }

    virtual bool ThrowsBackOffWalls() const { return false; }

    std::shared_ptr<AHitModifier> GetCopy() const;
    // Whether a newcomer takes this one's place.
    virtual bool IsConflictingWith(const AHitModifier& other) const = 0;
    // Of the same class, with equal tags and settings.
    virtual bool operator==(const AHitModifier& other) const { return this == &other; }

    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) final {
        if (_attributeScopeID.empty()) ApplyAttributeCore(attribute, value);
    }
    void ApplyAttributeScopes(const AttributeScopes& scopes, int level);
    const std::string& AttributeScopeID() const override { return _attributeScopeID; }

    // Whose copy this is, so that bonuses for one tower find it.
    void SetOwnerModifierFilters(std::string_view ownerFilter);
    std::vector<std::string>& ModifierFiltersList() override { return _modifierFilters; }

protected:
    virtual void ModifyHitCore(IDamageable& target, const AttackInfo& attack) = 0;
    virtual void ModifyHitCore(Engine::Collider&, const AttackInfo&) {}
    virtual std::shared_ptr<AHitModifier> CreateCopy() const = 0;
    virtual void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value);

    bool AreFiltersEqual(const AHitModifier& other) const;

    bool _reactsToColliders = false;  // of the kind, not of one object

private:
    bool RollHitModifierChance();

    bool _useHitModifierChance = false;
    std::string _attributeScopeID;
    std::vector<std::string> _modifierFilters;
};

// Has receivers of bonuses beside itself.
class IHitModifierWithMultipleModifierReceivers {
public:
    virtual ~IHitModifierWithMultipleModifierReceivers() = default;
    virtual std::vector<Orvo::Modifiers::IModifierReceiverFilter*> GetAdditionalModifierReceivers() = 0;
};

}  // namespace Entities::Level
