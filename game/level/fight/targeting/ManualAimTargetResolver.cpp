/*
 * Switches a weapon between a straight-ahead target and the target of a fallback resolver.
 * Initialize sets up the fallback and starts LoadTarget, which creates the target asynchronously
 * and only then listens to the input detection. HandleAimEngagedChanged does the switching, and
 * GetTargetByFilter reads the result. Until the target is loaded, the fallback answers all
 * requests.
 */
#include "game/level/fight/targeting/ManualAimTargetResolver.h"

#include "engine/types/Type.h"
#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/targeting/ManualAimInputDetection.h"
#include "game/level/fight/targeting/ManualAimTarget.h"
#include "game/level/fight/targeting/TargetResolvers.h"

namespace Entities::Level {

ManualAimTargetResolver::ManualAimTargetResolver() : _fallbackTargetResolver(std::make_shared<ClosestEnemyResolver>()) {}

std::shared_ptr<ITargetResolver> ManualAimTargetResolver::GetCopy() const {
    // Only the fallback is copied. The target, the subscription and the aim state belong to one
    // weapon, so the copy gets its own in Initialize.
    return std::make_shared<ManualAimTargetResolver>(_fallbackTargetResolver ? _fallbackTargetResolver->GetCopy() : nullptr);
}

void ManualAimTargetResolver::Initialize(RunInstance& run, AAttachmentController& owner) {
    auto* weapon = Engine::As<IWeaponWithManualAim>(&owner);
    if (!weapon) return;
    _owner = weapon;
    // The fallback can be null after GetCopy or loading, so the default is restored before it's
    // used.
    if (!_fallbackTargetResolver) _fallbackTargetResolver = std::make_shared<ClosestEnemyResolver>();
    _fallbackTargetResolver->Initialize(run, owner);
    _aimInputDetection = CurrentLevel::Get<ManualAimInputDetection>();
    _terminated = false;
    if (_aimInputDetection) LoadTarget();
}

Engine::Task<> ManualAimTargetResolver::LoadTarget() {
    const GameplayGlobalData* settings = GameplayGlobalData::Instance();
    if (!settings || settings->ManualAimTargetPrefab.Key().empty()) co_return;
    Engine::StageObject* instance = co_await settings->ManualAimTargetPrefab.InstantiateAsync(&_aimInputDetection->GetObject());
    if (!instance) co_return;
    _target = instance->GetComponent<ManualAimTarget>();
    // Terminate can run during the await, when _target is still empty and it has nothing to
    // release. The instance that arrives late is therefore released here.
    if (_terminated || !_target) {
        Engine::Assets::ReleaseInstance(*instance);
        co_return;
    }
    _subscriptions.Listen(_aimInputDetection->SignalAimEngagedChanged, {this, &ManualAimTargetResolver::HandleAimEngagedChanged});
    // The signal only reports changes, so an aim that was engaged before the subscription has to
    // be read once.
    HandleAimEngagedChanged(_aimInputDetection->IsAimEngaged());
}

void ManualAimTargetResolver::Terminate() {
    _terminated = true;
    _subscriptions.End();
    if (_target) Engine::Assets::ReleaseInstance(_target->GetObject());
    _target = nullptr;
    _isShootingStraight = false;
    if (_fallbackTargetResolver) _fallbackTargetResolver->Terminate();
}

IUnit* ManualAimTargetResolver::GetTargetByFilter(RunInstance& run, AAttachmentController& owner, const TargetFilter* filter) {
    // The target must pass the filter too; if it doesn't, or if there is no filter, the fallback
    // chooses.
    if (filter && _isShootingStraight && _target && (*filter)(*_target)) return _target.Get();
    return _fallbackTargetResolver ? _fallbackTargetResolver->GetTargetByFilter(run, owner, filter) : nullptr;
}

void ManualAimTargetResolver::HandleTargetFiredAt(RunInstance&, AAttachmentController&, IDamageable& target) {
    // While the finger is down, shots leave the mode alone. Once it's lifted, the next shot at the
    // target ends straight shooting.
    if (_target && &target == _target.Get() && !(_aimInputDetection && _aimInputDetection->IsPointerDown())) HandleAimEngagedChanged(false);
}

void ManualAimTargetResolver::HandleAimEngagedChanged(bool engaged) {
    // Stores the new state and stops if it's the old one, so that a repeated call doesn't clear
    // the weapon's target again.
    if (std::exchange(_isShootingStraight, engaged) == engaged) return;
    if (_target && engaged && _owner) _target->FollowStraightAheadOf(_owner->RotationObject(), AIM_POINT_DISTANCE);
    else if (_target) _target->StopFollowing();
    // The current target was chosen in the previous mode, so the weapon has to let go of it.
    if (_owner) _owner->ClearTarget();
}

void ManualAimTargetResolver::Describe(Engine::TypeBuilder<ManualAimTargetResolver>& type) {
    type.SaveName("ManualAimTargetResolver");
    type.Both<&ManualAimTargetResolver::_fallbackTargetResolver>();
}

}  // namespace Entities::Level
