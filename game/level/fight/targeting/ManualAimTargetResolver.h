/*
 * Declares a resolver that wraps another one and overrides its choice while aim is engaged. Its
 * life runs from Initialize through an asynchronous load to Terminate, which also ends the
 * fallback. One flag, _isShootingStraight, decides the target, the aim preview and the instant
 * rotation together, so these can't disagree.
 */
#pragma once

#include "engine/callbacks/Subscriptions.h"
#include "engine/tasks/Task.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/targeting/ITargetResolver.h"

namespace Entities::Level {

// Lets a weapon shoot straight ahead while the player aims with a finger. Otherwise another resolver chooses the target.
class ManualAimTargetResolver : public ITargetResolver, public Engine::Tracked, public std::enable_shared_from_this<ManualAimTargetResolver> {
public:
    // Distance along +z: an attacker at z = 5 aims at z = 35.
    static constexpr float AIM_POINT_DISTANCE = 30;
    static void Describe(Engine::TypeBuilder<ManualAimTargetResolver>& type);
    ManualAimTargetResolver();
    explicit ManualAimTargetResolver(std::shared_ptr<ITargetResolver> fallback) : _fallbackTargetResolver(std::move(fallback)) {}

    void Initialize(RunInstance& run, AAttachmentController& owner) override;
    void Terminate() override;
    IUnit* GetTargetByFilter(RunInstance& run, AAttachmentController& owner, const TargetFilter* filter) override;
    void HandleTargetFiredAt(RunInstance& run, AAttachmentController& owner, IDamageable& target) override;
    bool IsReadyToDisplayAimPreview() const override { return _isShootingStraight; }
    bool ShouldRotateTowardsTargetInstantly() const override { return _isShootingStraight; }
    std::shared_ptr<ITargetResolver> GetCopy() const override;
    const ITargetResolver* Fallback() const { return _fallbackTargetResolver.get(); }  // used while the player doesn't aim

private:
    Engine::Task<> LoadTarget();
    void HandleAimEngagedChanged(bool engaged);

    // May be null until Initialize, which then creates a ClosestEnemyResolver.
    std::shared_ptr<ITargetResolver> _fallbackTargetResolver;
    Engine::Ref<ManualAimInputDetection> _aimInputDetection;
    Engine::Ref<ManualAimTarget> _target;
    // Set only if the owner supports manual aim. Otherwise Initialize returns early and the
    // fallback isn't initialized either.
    Engine::Ref<IWeaponWithManualAim> _owner;
    bool _isShootingStraight = false;
    // Tells a LoadTarget that is still waiting to release its instance instead of keeping it.
    bool _terminated = false;
    Engine::Subscriptions _subscriptions;
};

}  // namespace Entities::Level
