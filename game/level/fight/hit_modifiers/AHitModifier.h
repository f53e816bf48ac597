#pragma once

#include "game/level/fight/attributes/IAttributeApplier.h"
#include "game/level/fight/hit_modifiers/Attack.h"

namespace Entities::Level {

class AHitModifier;
using HitModifiers = std::vector<std::shared_ptr<AHitModifier>>;

// A further effect of a hit, such as splash damage, burning or another projectile. It doesn't change the damage of the hit itself. Each weapon has
// its own copies, which bonuses can change. The projectiles of a weapon share a second set of copies.
class AHitModifier : public WithStats<Engine::Tracked, Stat<IHitModifierChanceVariableOwner, 1>>,
                     public IAttributeApplier,
                     public IAttributeScopeOwner,
                     public Orvo::Modifiers::IModifierReceiverFilter {
public:
    static void Describe(Engine::TypeBuilder<AHitModifier>& type);

    // Applies the modifier if the roll for its chance succeeds. Called before the hit deals its damage.
    void ModifyHit(IDamageable& target, const AttackInfo& attack) {
        if (RollHitModifierChance()) ModifyHitCore(target, attack);
    }
    // Applies the modifier to a collider that a projectile touches, such as a wall, if the roll for its chance succeeds. Only has an effect if
    // reactsToColliders is true.
    void ModifyHit(Engine::Collider& collider, const AttackInfo& attack) {
        if (_reactsToColliders && RollHitModifierChance()) ModifyHitCore(collider, attack);
    }

    virtual bool ThrowsBackOffWalls() const { return false; }

    std::shared_ptr<AHitModifier> GetCopy() const;
    // Returns whether this modifier must be removed when an upgrade adds the modifier other.
    virtual bool IsConflictingWith(const AHitModifier& other) const = 0;
    // Returns whether both have the same effect. If a subclass does not override it, a modifier is only equal to itself.
    virtual bool operator==(const AHitModifier& other) const { return this == &other; }

    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) final {
        if (_attributeScopeID.empty()) ApplyAttributeCore(attribute, value);
    }
    void ApplyAttributeScopes(const AttributeScopes& scopes, int level);
    const std::string& AttributeScopeID() const override { return _attributeScopeID; }

    // Sets the ID of the tower's kind, so that bonuses for this kind apply to the modifier.
    void SetOwnerModifierFilters(std::string_view ownerFilter);
    std::vector<std::string>& ModifierFiltersList() override { return _modifierFilters; }

protected:
    virtual void ModifyHitCore(IDamageable& target, const AttackInfo& attack) = 0;
    virtual void ModifyHitCore(Engine::Collider&, const AttackInfo&) {}
    virtual std::shared_ptr<AHitModifier> CreateCopy() const = 0;
    virtual void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value);

    bool AreFiltersEqual(const AHitModifier& other) const;

    bool _reactsToColliders = false;  // whether walls and other colliders count as hits; set by the constructor of a subclass

private:
    bool RollHitModifierChance();

    bool _useHitModifierChance = false;  // if true, hitModifierChance is rolled for each hit; if false, the modifier applies to every hit
    // ID of the group of tower attributes that sets the values of this modifier; if empty, uses the attributes of the tower itself.
    std::string _attributeScopeID;
    std::vector<std::string> _modifierFilters;
};

// The base of most hit modifiers. They are copied by the copy constructor, and replaced if an upgrade adds a modifier of the same class.
template <class Self>
class HitModifierOf : public AHitModifier {
public:
    bool IsConflictingWith(const AHitModifier& other) const override { return Engine::Is<Self>(&other); }

protected:
    std::shared_ptr<AHitModifier> CreateCopy() const override { return std::make_shared<Self>(static_cast<const Self&>(*this)); }
};

// A hit modifier with further objects that receive bonuses, such as the settings of its effects.
class IHitModifierWithMultipleModifierReceivers {
public:
    virtual ~IHitModifierWithMultipleModifierReceivers() = default;
    virtual std::vector<Orvo::Modifiers::IModifierReceiverFilter*> GetAdditionalModifierReceivers() = 0;
};

}  // namespace Entities::Level
