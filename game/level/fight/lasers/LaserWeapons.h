#pragma once

#include "game/level/fight/lasers/ALaserWeaponController.h"

namespace Entities::Level {

// The base of lasers whose settings have the type TConfig. Stats are the stats that this laser has in addition to those of all lasers.
template <class TConfig, class... Stats>
class LaserWith : public WithStats<ALaserWeaponController, Stats...> {
public:
    bool Initialize(AttachmentConfig* config, IUnit* ownerUnit, TowerController* parentTower) override {
        if (Engine::Is<TConfig>(config)) return ALaserWeaponController::Initialize(config, ownerUnit, parentTower);
        this->ReportWrongConfigType(typeid(TConfig));
        return false;
    }
    bool CanUse(const AttachmentConfig& config) const override { return Engine::Is<TConfig>(&config); }

protected:
    void OnInitialize(ABaseLaserWeaponConfig& config) override {
        ALaserWeaponController::OnInitialize(config);
        this->StartStats(Settings());
    }
    const TConfig& Settings() const { return static_cast<const TConfig&>(this->Config()); }
};

// A laser that fires in a fixed direction, swings from side to side, or aims at an enemy before it fires. Walls on the reflection layers
// reflect its beams if its ReflectionCount is more than 0.
class DirectionalLaserWeaponController
    : public LaserWith<DirectionalLaserWeaponConfig, Stat<ITotalHitsVariableOwner, &DirectionalLaserWeaponConfig::TotalHits>,
                       Stat<ISweepCountVariableOwner, &DirectionalLaserWeaponConfig::SweepCount>,
                       Stat<IAttackDurationVariableOwner, &DirectionalLaserWeaponConfig::Duration>> {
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

    std::vector<LaserVisuals::Segment> _beam;  // path of the laser that is being processed; a member to avoid allocations
    std::vector<UnitRef> _hitUnits;
};

// A laser that follows one enemy and bounces from it to others.
class TrackingLaserWeaponController
    : public LaserWith<TrackingLaserWeaponConfig, Stat<ITotalHitsVariableOwner, &TrackingLaserWeaponConfig::TotalHits>,
                       Stat<ILaserBounceCountVariableOwner, &TrackingLaserWeaponConfig::BounceCount>,
                       Stat<IDamageBonusFractionPerBounceVariableOwner, &TrackingLaserWeaponConfig::DamageBonusPerBounce>,
                       Stat<ILaserBounceDelayVariableOwner, &TrackingLaserWeaponConfig::BounceDelay>> {
public:
    static constexpr float AIM_TOLERANCE_ANGLE = 1;
    void Terminate() override;

protected:
    void OnInitialize(ABaseLaserWeaponConfig& config) override;
    Engine::Task<> ShootingRoutine() override;
    int GetMaxBeamSegmentsPerLaser() override { return LaserBounceCount() + 1; }

private:
    using BounceType = TrackingLaserWeaponConfig::BounceType;

    // The enemies that one laser reaches, and the number of hits on each of them.
    struct Path {
        struct Link {
            UnitRef unit;
            Engine::Vector3 position{0, 0, 0};  // last known position
            bool hitsNothing = false;           // if true, the beam ends at this position without hitting an enemy
        };
        UnitRef main;  // the enemy that the laser follows
        bool isAimed = false;
        std::vector<Link> links;  // the first enemy that the beam hits, then those to which it bounces
        std::vector<int> hits;    // number of hits for each link; keeps counting if the link changes to another enemy
    };
    bool IsAimedAtTarget();
    Engine::Task<> LaserActivatedRoutine();
    bool UpdatePath(std::size_t laser);
    Path::Link FindFirstOnLine(IUnit& main);
    bool KeepDeadTargetPosition(Path& path);
    void UpdateBouncePositions(Path& path);
    void FindBounces(Path& path, std::size_t laser);
    IUnit* FindMainTarget(const Path& path, std::size_t laser);
    bool IsTaken(const IUnit& unit, std::size_t lasersDone) const;
    void ShowPath(const Path& path, std::size_t laser, int revealed);
    void DealDamage(Path& path, std::size_t laser, int revealed, int ticks);
    bool IsDone(int revealed);

    std::vector<Path> _paths;
    std::vector<LaserVisuals::Segment> _segments;
    std::vector<Engine::Vector3> _points;
};

}  // namespace Entities::Level
