/*
 * Holds the steps that lasers have in common, while a derived class decides in its own routine
 * when to call them. FindTarget fills _target, TurnTowards or Face points the rotation object at
 * it, and PrepareLasers builds the visuals of each concurrent laser. Hits go through DamageTarget,
 * and EndActivation takes the beams away and tells the target resolver what was fired at. Derived
 * classes share _target and _lasers, and DisableBehaviour resets both.
 */
#include "game/level/fight/lasers/ALaserWeaponController.h"

#include "engine/math/Angles.h"
#include "engine/tasks/FrameWaits.h"
#include "game/level/fight/lasers/LaserWeapons.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/towers/grid/GridController.h"

namespace Entities::Level {

void ALaserWeaponController::OnInitialize(ABaseLaserWeaponConfig& config) {
    TargetingWeapon::OnInitialize(config);
    StartStats(config);
    _hitModifiers.Initialize(config.RuntimeHitModifiers(), OwnerFilter(), *this);
    _turning = {config.RotationDurationPer180Degrees, config.RotationAccelerationDuration};
    _sounds.Initialize(config);
    for (auto* count : {&ConcurrentLaserCount(), &ReflectionCount()}) count->ValueChanged().AddEOFListener({this, &ALaserWeaponController::Preload});
}

// Creates twice as many beams as are visible at once, because the last ones may still fade out when the next ones appear.
void ALaserWeaponController::Preload() {
    if (!LevelPools() || !IsInitialized()) return;
    int lasers = std::max(ConcurrentLaserCount().CurrentValue(), 1), segments = std::max(GetMaxBeamSegmentsPerLaser(), 1);
    // The main laser and the others may use different prefabs, so each prefab gets its own share.
    // With 3 lasers of 3 segments, that makes 6 beams of the first prefab and 12 of the second, or
    // 18 of the first if both are the same.
    int withFirstPrefab = BeamPrefab(0) == BeamPrefab(1) ? lasers : 1;
    LevelPools()->Preload(BeamPrefab(0), 2 * segments * withFirstPrefab);
    if (lasers > withFirstPrefab) LevelPools()->Preload(BeamPrefab(1), 2 * segments * (lasers - withFirstPrefab));
}

void ALaserWeaponController::DisableBehaviour() {
    TargetingWeapon::DisableBehaviour();
    HideLasers();
    _target = {};
    BehaviourDisabled.Dispatch();
}

void ALaserWeaponController::Terminate() {
    TargetingWeapon::Terminate();
    // Must name the same listeners as OnInitialize, or a later change of these stats would still
    // call Preload on a terminated weapon.
    for (auto* count : {&ConcurrentLaserCount(), &ReflectionCount()}) {
        count->ValueChanged().RemoveEOFListener({this, &ALaserWeaponController::Preload});
    }
    _hitModifiers.Clear();
}

void ALaserWeaponController::OnSelect(Engine::PointerEvent*) {
    if (GridController* grid = CurrentLevel::Get<GridController>()) grid->HideRangeVisualizers(this);
    SetRangeVisualizerActive(true);
}

Engine::Task<> ALaserWeaponController::FindTarget() {
    // Asks at once, then again after each wait of at least FIND_TARGET_INTERVAL. The cooldown must
    // go on in here, because the caller's own loop stands still until a target is found.
    for (_target = AskForTarget(); !_target; _target = AskForTarget()) {
        for (float waited = 0; waited < FIND_TARGET_INTERVAL;) {
            co_await NextFrame();
            float delta = FrameSeconds();
            ChangeCooldown(delta);
            waited += delta;
        }
    }
}

Engine::Quaternion ALaserWeaponController::GetRotationTowards(const IUnit& target) {
    return Turning::Towards(RotationObject()->Position(), target.GetRandomTargetPosition(ShootOrigin()->Position()));
}

void ALaserWeaponController::TurnTowards(const IUnit& target) {
    TurnsAtOnce() ? Face(target) : Turning::Step(*RotationObject(), GetRotationTowards(target), _turning);
}

void ALaserWeaponController::Face(const IUnit& target) {
    // Drops the speed of an earlier gradual turn, so that the next Step doesn't go on with it.
    _turning.current = 0;
    RotationObject()->SetRotation(GetRotationTowards(target));
}

void ALaserWeaponController::SetYaw(float degrees) { RotationObject()->SetRotation(Engine::FromEuler({0, degrees, 0})); }

LaserBeamController* ALaserWeaponController::BeamPrefab(std::size_t laser) {
    auto& override = Config().ConcurrentLaserBeamPrefabOverride;
    return (laser > 0 && override ? override : Config().LaserBeamPrefab).Get();
}

void ALaserWeaponController::PrepareLasers() {
    // Clearing first destroys the old visuals, which fades out their beams. The lower limit of 0
    // matters because a negative count would become a huge size in resize.
    _lasers.clear();
    _lasers.resize(std::max(ConcurrentLaserCount().CurrentValue(), 0));
    for (std::size_t i = 0; i < _lasers.size(); ++i) {
        _lasers[i].Initialize(LevelPools(), BeamPrefab(i), Config().LaserFadeInDuration, Config().LaserFadeOutDuration);
    }
}

void ALaserWeaponController::HideLasers() {
    _sounds.Stop();
    _lasers.clear();
}

void ALaserWeaponController::EndActivation() {
    HideLasers();
    if (_targetResolver && _target && Run()) _targetResolver->HandleTargetFiredAt(*Run(), *this, *_target);
}

void ALaserWeaponController::DamageTarget(IUnit& target, float factor) {
    static const HitModifiers empty;
    // Returns before CountAttack, so that a dead target doesn't count as an attack.
    if (!target.IsAlive()) return;
    // Without a parent tower, the hit carries no modifiers.
    WeaponHitModifiers::Hit(ParentTower() ? _hitModifiers.All() : empty, OwnerUnit(), target, GetAttackInfo(factor));
    CountAttack();
}

void ALaserWeaponController::Describe(Engine::TypeBuilder<ALaserWeaponController>& type) {
    type.Base<AAttachmentController>();
    DescribeRange(type);
    type.Field<&ALaserWeaponController::_fireOrigin>().Needed("The beam starts at the foot of the tower. Set the object at the muzzle.");
    type.Field<&ALaserWeaponController::_rotationTransform>();
}
static const Engine::Described<DirectionalLaserWeaponController, TrackingLaserWeaponController> described;

}  // namespace Entities::Level
