/*
 * Presents a bare point as a unit, so that code written for IUnit can aim at it. The position
 * lives in the object's transform; while a root is followed, each late frame moves that transform
 * ahead of it. Healing, damage, stun and death change nothing here, and the class itself never
 * sends its three signals.
 */
#pragma once

#include "engine/objects/Component.h"
#include "game/level/fight/units/IUnit.h"

namespace Entities::Level {

// An invisible target for weapons that should shoot at a point. It can't be damaged. While it follows a weapon, its aim point is always
// straight ahead of the attacker.
class ManualAimTarget : public Engine::Component, public IUnit {
public:
    static constexpr Engine::Vector3 STRAIGHT_UP_DIRECTION{0, 0, 1};

    void FollowStraightAheadOf(Engine::Transform* root, float distance);
    // Leaves the target at its last position. From then on GetAimPointFor ignores the attacker and
    // returns that position.
    void StopFollowing() { _followedRoot = nullptr; }
    Engine::Vector3 GetAimPointFor(const AttackerPosition& attacker) const;

    UnitKind Kind() const override { return UnitKind::AimTarget; }
    std::uint32_t Life() const override { return 0; }
    float CurrentHealth() const override { return 1; }
    // Constant, so that code that drops dead units, such as TargetClaimRegistry::Claim, doesn't
    // drop this one.
    bool IsAlive() const override { return true; }
    Engine::Vector3 Position() const override { return GetTransform().Position(); }
    Engine::StageObject& RootStageObject() const override { return GetObject(); }
    void Heal(float) override {}
    void HealByPercent(float) override {}
    // Reports the whole damage as taken but stores nothing: after a hit of 50, CurrentHealth is
    // still 1.
    float TakeDamage(float damage) override { return damage; }
    void Die() override {}
    void Terminate() override {}
    void ToggleStun(bool) override {}
    std::uint32_t TargetCollisionMask() const override;

    // The time is ignored, so no movement is predicted, even while the target follows a root.
    Engine::Vector3 GetPositionInTime(float) const override { return Position(); }
    // Nothing is random here: the same attacker position gives the same point as long as the
    // target's state doesn't change.
    Engine::Vector3 GetRandomTargetPosition(const AttackerPosition& attacker) const override { return GetAimPointFor(attacker); }
    Engine::Vector3 GetRandomTargetPositionInTime(const AttackerPosition& attacker, float) const override { return GetAimPointFor(attacker); }
    Engine::Vector3 GetFrontPosition() const override { return Position(); }
    Level::EffectsController* EffectsController() const override { return nullptr; }

    Orvo::Modifiers::FloatModifiableVariable& MaxHealth() override { return _maxHealth; }
    Orvo::Modifiers::FloatModifiableVariable& MovementSpeed() override { return _movementSpeed; }
    Orvo::Modifiers::FloatModifiableVariable& DamageTaken() override { return _damageTaken; }
    std::vector<Orvo::Modifiers::AModifiableVariable*> GetAllModifiableVariables() override { return {}; }
    Engine::Signal<float, float>& HealthChangedSignal() override { return _healthChanged; }
    Engine::Signal<>& DiedSignal() override { return _died; }
    Engine::Signal<>& TerminatedSignal() override { return _terminated; }

protected:
    void OnLateFrame() override;

private:
    // Empty while nothing is followed; both the late frame and GetAimPointFor check it before use.
    Engine::Ref<Engine::Transform> _followedRoot;
    float _followedDistance = 0;
    // These members exist because the interface returns references, which need an object that
    // outlives the call.
    Orvo::Modifiers::FloatModifiableVariable _maxHealth{1};
    Orvo::Modifiers::FloatModifiableVariable _movementSpeed{0};
    Orvo::Modifiers::FloatModifiableVariable _damageTaken{1};
    Engine::Signal<float, float> _healthChanged;
    Engine::Signal<> _died;
    Engine::Signal<> _terminated;
};

}  // namespace Entities::Level
