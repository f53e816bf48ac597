#pragma once

#include "game/level/fight/hit_modifiers/AHitModifier.h"

namespace Entities::Level {

// The hit modifiers of one weapon or area. They are copies, so that bonuses for this weapon can change them.
class WeaponHitModifiers : public Engine::Tracked {
public:
    ~WeaponHitModifiers() override { Clear(); }

    // Copies the modifiers in originals. ownerFilter is the ID of the tower's kind. Logs an error for each null entry and skips it.
    void Initialize(const HitModifiers& originals, std::string_view ownerFilter, const Engine::Object& owner);
    AHitModifier& Add(const AHitModifier& original, std::string_view ownerFilter);
    void Remove(const AHitModifier& modifier);
    void Clear();
    const HitModifiers& All() const { return _modifiers; }

    // Returns copies with the current values for a projectile. All shots share them until a value changes.
    std::shared_ptr<const HitModifiers> ForShot();

    static void Modify(const HitModifiers& modifiers, IDamageable& target, const AttackInfo& attack);
    // Applies all modifiers, then deals the hit. Does nothing if the target is dead.
    static void Hit(const HitModifiers& modifiers, IUnit* attacker, IDamageable& target, const AttackInfo& attack,
                    const std::optional<Engine::Vector3>& position = {});

private:
    void ClearShotCopies() { _shotCopies.reset(); }
    void Watch(AHitModifier& modifier);

    HitModifiers _modifiers;
    std::shared_ptr<const HitModifiers> _shotCopies;
};

}  // namespace Entities::Level
