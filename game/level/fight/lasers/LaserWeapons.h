#pragma once

#include "game/level/fight/lasers/ALaserWeaponController.h"

namespace Entities::Level {

// A laser with the settings of its own kind, and stats that begin at what they say.
template <class TConfig, class... Stats>
class LaserWith : public WithStats<ALaserWeaponController, Stats...> {
public:
    bool Initialize(AttachmentConfig* config, IUnit* ownerUnit, TowerController* parentTower) override {
        if (Engine::Is<TConfig>(config)) return ALaserWeaponController::Initialize(config, ownerUnit, parentTower);
        this->ReportMisfit(typeid(TConfig));
        return false;
    }

protected:
    void OnInitialize(ABaseLaserWeaponConfig& config) override {
        ALaserWeaponController::OnInitialize(config);
        this->StartStats(Settings());
    }
    const TConfig& Settings() const { return static_cast<const TConfig&>(this->Config()); }
};

// Fires straight ahead: in a fixed direction, sweeping from side to side, or at a target that it has turned to. Walls made
// for it throw its beams back.
class DirectionalLaserWeaponController
    : public LaserWith<DirectionalLaserWeaponConfig, Stat<ITotalHitsVariableOwner, &DirectionalLaserWeaponConfig::TotalHits>,
                       Stat<ISweepCountVariableOwner, &DirectionalLaserWeaponConfig::SweepCount>,
                       Stat<IAttackDurationVariableOwner, &DirectionalLaserWeaponConfig::Duration>> {
public:
    static void Describe(Engine::TypeBuilder<DirectionalLaserWeaponController>& type);

protected:
    Engine::Task<> ShootingRoutine() override;

private:
    using Type = DirectionalLaserWeaponConfig::Type;
    Engine::Task<> Aim();
    Engine::Task<> TurnToStart();
    Engine::Task<> LaserActivatedRoutine();
    float GetSweepAngle(float progress) const;
    float GetBeamLength();
    void ProcessLasers(bool show, bool damage);
    void FindBeam(Engine::Vector3 origin, Engine::Vector3 direction, float maxRange, int reflections);

    std::vector<LaserVisuals::Stretch> _beam;  // of the laser that is looked at
    std::vector<UnitRef> _hitUnits;
};

// Holds its beam on one enemy, from which it jumps on to others.
class TrackingLaserWeaponController
    : public LaserWith<TrackingLaserWeaponConfig, Stat<ITotalHitsVariableOwner, &TrackingLaserWeaponConfig::TotalHits>,
                       Stat<ILaserBounceCountVariableOwner, &TrackingLaserWeaponConfig::BounceCount>,
                       Stat<IDamageBonusFractionPerBounceVariableOwner, &TrackingLaserWeaponConfig::DamageBonusPerBounce>,
                       Stat<ILaserBounceDelayVariableOwner, &TrackingLaserWeaponConfig::BounceDelay>> {
public:
    static constexpr float AIM_TOLERANCE_ANGLE = 1;
    static void Describe(Engine::TypeBuilder<TrackingLaserWeaponController>& type);
    void Terminate() override;

protected:
    void OnInitialize(ABaseLaserWeaponConfig& config) override;
    Engine::Task<> ShootingRoutine() override;
    int GetMaxBeamSegmentsPerLaser() override { return LaserBounceCount() + 1; }

private:
    using BounceType = TrackingLaserWeaponConfig::BounceType;

    // One laser of one activation: whom it runs through, and how often each of them was hit.
    struct Path {
        struct Link {
            UnitRef unit;
            Engine::Vector3 position{0, 0, 0};  // the last one, where the unit has gone
            bool isNobody = false;              // the beam runs into the open
        };
        UnitRef main;  // whom it holds on to
        bool isAimed = false;
        std::vector<Link> links;  // the first on its line, then those it jumps on to
        std::vector<int> hits;    // for each place in the list, whoever stands there
    };
    bool IsAimedAtTarget();
    Engine::Task<> LaserActivatedRoutine();
    bool UpdatePath(std::size_t laser);
    Path::Link FindFirstOnLine(IUnit& main);
    bool KeepPathOfTheDead(Path& path);
    void FollowBounces(Path& path);
    void FindBounces(Path& path, std::size_t laser);
    IUnit* FindMainTarget(const Path& path, std::size_t laser);
    bool IsTaken(const IUnit& unit, std::size_t lasersDone) const;
    void ShowPath(const Path& path, std::size_t laser, int revealed);
    void DealDamage(Path& path, std::size_t laser, int revealed, int ticks);
    bool IsDone(int revealed);

    std::vector<Path> _paths;
    std::vector<LaserVisuals::Stretch> _stretches;
    std::vector<Engine::Vector3> _points;
};

}  // namespace Entities::Level
