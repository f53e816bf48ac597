#include "engine/math/Angles.h"
#include "engine/physics/Physics.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/scene/LayerExtensions.h"
#include "game/level/fight/lasers/LaserWeapons.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/run/GameplayGlobalData.h"

namespace Entities::Level {

using Engine::Vector3;

Engine::Task<> DirectionalLaserWeaponController::ShootingRoutine() {
    SetCooldownProgress(0);
    while (true) {
        _target = {};
        co_await Aim();
        co_await TurnToStart();
        co_await LaserActivatedRoutine();
        ActionCompleted().Dispatch(*this);
        SetCooldownProgress(1);
        OnCooldownStarted();
    }
}

// Waits for the cooldown, and turns to where the next beam starts or towards the next target.
Engine::Task<> DirectionalLaserWeaponController::Aim() {
    bool isTargeting = Settings().LaserType == Type::TargetingStatic;
    float goal = -Settings().SweepingAngleRange / 2, start = Yaw();
    while (CooldownProgress() > 0 || (isTargeting && !_target)) {
        ChangeCooldown(FrameSeconds());
        if (isTargeting) {
            if (!HasLiveTarget()) co_await FindTarget();
            TurnTowards(*_target);
        } else {
            SetYaw(start + Turning::Difference(start, goal) * (1 - CooldownProgress()));
        }
        ShowCooldown();
        co_await NextFrame();
    }
    // The beam keeps its direction, so it would miss a target that was found too late for the turn.
    if (HasLiveTarget()) Face(*_target);
}

// Turns the laser to the left edge of its range, where its beam starts. Does nothing if the laser aims at an enemy.
Engine::Task<> DirectionalLaserWeaponController::TurnToStart() {
    constexpr float Duration = 0.1f;
    if (Settings().LaserType == Type::TargetingStatic) co_return;
    float start = Yaw(), angle = Turning::Difference(start, -Settings().SweepingAngleRange / 2);
    for (float elapsed = 0; elapsed < Duration && std::abs(angle) > 0.01f; elapsed += FrameSeconds()) {
        SetYaw(start + angle * elapsed / Duration);
        co_await NextFrame();
    }
    SetYaw(start + angle);
}

Engine::Task<> DirectionalLaserWeaponController::LaserActivatedRoutine() {
    const DirectionalLaserWeaponConfig& settings = Settings();
    bool isSweeping = settings.LaserType == Type::Sweeping;
    float interval = settings.DamageFrequency;
    OnCooldownStarted();
    PrepareLasers();
    int hits = 0;
    for (float elapsed = 0; CooldownProgress() <= 0;) {
        float duration = isSweeping ? Duration().CurrentValue() : interval * static_cast<float>(TotalHits().CurrentValue());
        bool endsByHits = !isSweeping && interval > 0;
        if (endsByHits ? hits >= TotalHits() : elapsed > 0 && elapsed >= duration) break;
        _sounds.Start();
        if (settings.LaserType == Type::TargetingStatic && TurnsAtOnce()) {
            if (!_target) _target = AskForTarget();
            if (HasLiveTarget()) TurnTowards(*_target);
        }
        for (; interval > 0 && elapsed >= interval * static_cast<float>(hits) && (!endsByHits || hits < TotalHits()); ++hits) {
            // Uses the direction that the laser had at the time of this hit, because one frame may contain several hits.
            if (isSweeping) SetYaw(GetSweepAngle(interval * static_cast<float>(hits) / duration));
            ProcessLasers(false, true);
        }
        if (isSweeping) SetYaw(GetSweepAngle(duration > 0 ? elapsed / duration : 1));
        ProcessLasers(true, interval <= 0);
        co_await NextFrame();
        elapsed += FrameSeconds();
    }
    EndActivation();
}

// Returns the angle of a swinging laser in degrees. progress is the elapsed fraction of the attack, from 0 to 1. Each pass ends where the previous
// one started.
float DirectionalLaserWeaponController::GetSweepAngle(float progress) const {
    return Turning::SweepAngle(Settings().SweepingAngleRange, SweepCount().CurrentValue(), progress);
}

float DirectionalLaserWeaponController::GetBeamLength() {
    constexpr float Unlimited = 100;
    if (Settings().UnlimitedLaserLength) return Unlimited;
    // A round range begins at the owner's front, not at the position of the weapon.
    bool isRound = Settings().WeaponRangeAreaType() != WeaponRangeAreaType::Rectangle;
    float from = isRound && OwnerUnit() ? OwnerUnit()->GetFrontPosition().z : GetRangeRoot().z;
    return from - ShootOrigin()->Position().z + CalculateRealRange(CurrentRelativeRange());
}

void DirectionalLaserWeaponController::ProcessLasers(bool show, bool damage) {
    const DirectionalLaserWeaponConfig& settings = Settings();
    float arc = 0, length = GetBeamLength();
    const std::vector<float>& arcs = settings.ConcurrentLaserArcAngles;
    if (_lasers.size() > 1 && !arcs.empty()) arc = arcs[std::min(arcs.size() - 1, _lasers.size() - 2)];
    for (std::size_t i = 0; i < _lasers.size(); ++i) {
        float steps = static_cast<float>((i + 1) / 2) * (i % 2 == 1 ? 1.0f : -1.0f);
        Vector3 direction = Engine::FromEuler({0, steps * arc, 0}) * ShootOrigin()->Forward();
        FindBeam(ShootOrigin()->Position(), direction, length, i == 0 || settings.ReflectSecondaryLasers ? ReflectionCount().CurrentValue() : 0);
        if (show) _lasers[i].Show(_beam, WidthOf(i));
        // A hit may end the weapon and remove its lasers.
        for (std::size_t unit = 0; damage && unit < _hitUnits.size() && i < _lasers.size(); ++unit) {
            if (IUnit* hit = _hitUnits[unit].Get()) DamageTarget(*hit, DamageFactorOf(i));
        }
    }
}

void DirectionalLaserWeaponController::FindBeam(Vector3 origin, Vector3 direction, float maxRange, int reflections) {
    _beam.clear();
    _hitUnits.clear();
    std::uint32_t walls = GameplayGlobalData::ReflectionLayers(), enemies = OwnerUnit() ? OwnerUnit()->TargetCollisionMask() : 0;
    for (int segment = 0; segment <= reflections; ++segment) {
        float length = maxRange;
        std::optional<Vector3> nextDirection;
        for (const Engine::RaycastHit& hit :
             CombatUtility::SphereCastSorted(origin, direction, ProjectileSize() / 2, maxRange, walls | enemies, Engine::TriggerQuery::UseGlobal)) {
            if (IDamageable* enemy = CombatUtility::TryGetWeaponTargetFromCollider(*hit.Collider)) {
                _hitUnits.emplace_back(enemy);
                if (Settings().Piercing) continue;
                length = hit.Distance;
                break;
            }
            bool isWall = Orvo::Utils::LayerExtensions::IsInLayerMask(*hit.Collider, walls);
            if (!isWall || segment == reflections || hit.Distance == 0) continue;
            length = hit.Distance;
            nextDirection = glm::reflect(direction, hit.Normal);
            break;
        }
        _beam.push_back({origin, origin + direction * length});
        if (!nextDirection) return;
        origin = _beam.back().to;
        direction = *nextDirection;
    }
}

}  // namespace Entities::Level
