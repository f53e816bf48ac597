#pragma once

#include "game/level/fight/hit_modifiers/AHitModifier.h"

namespace Entities::Level {

class AAttachmentController;

// The hit modifiers that one weapon or area has for itself, where bonuses find them.
class WeaponHitModifiers : public Engine::Tracked {
public:
    ~WeaponHitModifiers() override { Clear(); }

    // The owner's filter is the ID of his tower. Entries that are missing are left out, with an error.
    void Initialize(const HitModifiers& originals, std::string_view ownerFilter, const Engine::Object& owner);
    AHitModifier& Add(const AHitModifier& original, std::string_view ownerFilter);
    void Remove(const AHitModifier& modifier);
    void Clear();
    const HitModifiers& All() const { return _modifiers; }

    // Copies with the values of this moment, for a projectile that takes them along. Shots share them until a value changes.
    std::shared_ptr<const HitModifiers> ForShot();

    static void Modify(const HitModifiers& modifiers, IDamageable& target, const AttackInfo& attack);
    // All of them have their say, then the hit itself lands. Nothing happens to the dead.
    static void Hit(const HitModifiers& modifiers, IUnit* attacker, IDamageable& target, const AttackInfo& attack,
                    const std::optional<Engine::Vector3>& position = {});

private:
    void ForgetShot() { _forShot.reset(); }
    void Watch(AHitModifier& modifier, bool isWatched);

    HitModifiers _modifiers;
    std::shared_ptr<const HitModifiers> _forShot;
};

}  // namespace Entities::Level
