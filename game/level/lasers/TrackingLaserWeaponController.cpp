/*
 * Runs a laser weapon whose beams hold on to enemies and jump on to further ones. ShootingRoutine
 * repeats without end: it finds a target, waits for cooldown and aim, then hands over to
 * LaserActivatedRoutine. There, in each frame, every laser gets its path updated, shown and turned
 * into damage, in that order. The first link of a path is the main target, the others are bounces,
 * and each link counts its own hits. All paths lie in _paths, which is also how lasers avoid
 * picking enemies that others already hold.
 */
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "game/level/lasers/LaserWeapons.h"
#include "game/level/run/RunInstance.h"
#include "game/level/units/EnemyController.h"

namespace Entities::Level {

using Engine::Vector3;

namespace {

float Delta() { return static_cast<float>(Engine::Time::Delta()); }

}  // namespace

bool TrackingLaserWeaponController::Initialize(AttachmentConfig* config, IUnit* ownerUnit, TowerController* parentTower) {
    // A config of another kind is reported and refused before the base's Initialize has run at
    // all.
    if (Engine::Is<TrackingLaserWeaponConfig>(config)) return ALaserWeaponController::Initialize(config, ownerUnit, parentTower);
    ReportMisfit(typeid(TrackingLaserWeaponConfig));
    return false;
}

void TrackingLaserWeaponController::OnInitialize(ABaseLaserWeaponConfig& config) {
    ALaserWeaponController::OnInitialize(config);
    TotalHits().SetBaseValue(Settings().TotalHits);
    _laserBounceCount.SetBaseValue(Settings().BounceCount);
    _damageBonusFractionPerBounce.SetBaseValue(Settings().DamageBonusPerBounce);
    _laserBounceDelay.SetBaseValue(Settings().BounceDelay);
}

std::vector<Orvo::Modifiers::AModifiableVariable*> TrackingLaserWeaponController::GetAllModifiableVariables() {
    std::vector<Orvo::Modifiers::AModifiableVariable*> variables = ALaserWeaponController::GetAllModifiableVariables();
    variables.insert(variables.end(), {&_laserBounceCount, &_damageBonusFractionPerBounce, &_laserBounceDelay});
    return variables;
}

bool TrackingLaserWeaponController::IsAimedAtTarget() {
    // True even without a target, so callers have to check for one themselves.
    if (TurnsAtOnce()) return true;
    return HasLiveTarget() && std::abs(Turning::Difference(Yaw(), Turning::YawOf(GetRotationTowards(*_target)))) <= AIM_TOLERANCE_ANGLE;
}

Engine::Task<> TrackingLaserWeaponController::ShootingRoutine() {
    // 0 means ready and 1 a full wait, so the first shot waits for nothing but target and aim.
    SetCooldownProgress(0);
    while (true) {
        // Clearing the target makes the inner loop run at least once and so reach NextFrame.
        // Without that, the continue below could spin within a single frame.
        _target = {};
        while (!_target || CooldownProgress() > 0 || !IsAimedAtTarget()) {
            ChangeCooldown(Delta());
            // The next line dereferences _target, so FindTarget must not return without having set
            // one.
            if (!HasLiveTarget()) co_await FindTarget();
            TurnTowards(*_target);
            ShowCooldown();
            co_await Engine::NextFrame();
        }
        co_await DispatchAnticipation(false);
        // The target may have been lost during the anticipation. A new one is asked for once,
        // without waiting; if there is none, the round starts over and no cooldown is charged.
        if (!HasLiveTarget()) _target = AskForTarget();
        if (!_target) continue;
        co_await LaserActivatedRoutine();
        ActionCompleted().Dispatch(*this);
        SetCooldownProgress(1);
        OnCooldownStarted();
    }
}

Engine::Task<> TrackingLaserWeaponController::LaserActivatedRoutine() {
    constexpr float Patience = 0.5f;
    OnCooldownStarted();
    PrepareLasers();
    // One empty path for each laser, so no hits carry over from the last activation.
    _paths.assign(_lasers.size(), {});
    float interval = Settings().DamageFrequency, delay = _laserBounceDelay;
    // Upper limit for paths that never get all their hits. With an interval of 0.2, 10 hits, 2
    // bounces and a delay of 0.3 it is 2 + 0.6 + 0.5 = 3.1 seconds.
    float longest = interval * static_cast<float>(TotalHits()) + delay * static_cast<float>(_laserBounceCount) + Patience;
    int ticksDone = 0;
    UnitRef main = _target;
    float shownSince = 0;
    // Anything that raises the cooldown above 0 meanwhile also ends the activation.
    for (float elapsed = 0; elapsed < longest && CooldownProgress() <= 0; elapsed += Delta()) {
        // How many jumps are visible besides the main target. With a delay of 0.3, after 0.7
        // seconds it is 2, so three links show.
        int revealed = delay > 0 ? static_cast<int>((elapsed - shownSince) / delay) : _laserBounceCount.CurrentValue();
        // At the start all paths are still empty, and IsDone takes empty paths as finished.
        if (elapsed > 0 && IsDone(revealed)) break;
        int ticks = interval <= 0 ? 1 : 0;
        // Makes up for slow frames: with an interval of 0.1 and one tick done, a frame at 0.25
        // yields two. The first tick falls at 0, and without an interval there is one in each
        // frame.
        for (; interval > 0 && static_cast<float>(ticksDone) * interval <= elapsed; ++ticksDone) ++ticks;
        bool isAnyVisible = false;
        for (std::size_t i = 0; i < _lasers.size(); ++i) {
            if (!UpdatePath(_paths[i], i)) {
                _lasers[i].Hide();
                continue;
            }
            ShowPath(_paths[i], i, revealed);
            isAnyVisible |= _lasers[i].HasVisibleBeams();
            DealDamage(_paths[i], i, revealed, ticks);
        }
        isAnyVisible ? _sounds.Start() : _sounds.Stop();
        // After a change of main target the bounces are revealed from the start again.
        if (!(_target == main)) {
            main = _target;
            shownSince = elapsed;
        }
        if (HasLiveTarget()) TurnTowards(*_target);
        co_await Engine::NextFrame();
    }
    EndActivation();
}

// A path is done once all its links are revealed and have had their hits. One without links counts
// as done, so a laser that found nobody doesn't hold up the rest.
bool TrackingLaserWeaponController::IsDone(int revealed) {
    int most = TotalHits();
    return std::ranges::all_of(_paths, [&](const Path& path) {
        std::size_t shown = std::min(path.links.size(), static_cast<std::size_t>(revealed) + 1);
        bool areAllShown = shown == path.links.size();
        return areAllShown && std::all_of(path.links.begin(), path.links.begin() + shown, [&](const Path::Link& link) { return link.hits >= most; });
    });
}

bool TrackingLaserWeaponController::IsTaken(const IUnit& unit) const {
    return std::ranges::any_of(
        _paths, [&](const Path& path) { return std::ranges::any_of(path.links, [&](const Path::Link& link) { return link.unit == &unit; }); });
}

// Whom a laser holds on to. False while there is nobody.
bool TrackingLaserWeaponController::UpdatePath(Path& path, std::size_t laser) {
    // An empty path may always look for its first target. Laser 0 then takes the one the weapon
    // aims at, while the others search for their own.
    bool mayChange = Settings().RetargetDuringAttack || path.links.empty();
    IUnit* main = path.links.empty() ? (laser == 0 ? _target.Get() : nullptr) : path.links.front().unit.Get();
    if ((!main || !main->IsAlive()) && mayChange) {
        main = FindMainTarget(path);
        if (!main) return false;
        // Whoever comes next gets none of the hits again that the one before has had.
        int hits = path.links.empty() ? 0 : path.links.front().hits;
        // This also drops the bounces of the former target; they are searched for again from the
        // new one below.
        path.links.assign(1, {UnitRef(main), main->Position(), hits});
        if (laser == 0) _target = main;
    } else if (path.links.empty()) {
        path.links.assign(1, {UnitRef(main), main->Position()});
    }
    // The first laser stays hidden until the weapon has turned to its target, but only before the
    // first hit. After that it may lag behind.
    if (laser == 0 && main && main->IsAlive() && !IsAimedAtTarget() && path.links.front().hits == 0) return false;
    Vector3 muzzle = ShootOrigin()->Position();
    for (Path::Link& link : path.links) {
        IUnit* unit = link.unit.Get();
        // A dead unit's link keeps its last position, so the beam still has a point to run to. Its
        // hits are filled up, so that IsDone doesn't wait for it.
        if (unit && unit->IsAlive()) link.position = unit->GetRandomTargetPosition(muzzle);
        else link.hits = std::max(link.hits, TotalHits().CurrentValue());
    }
    // The main target counts as a link too: with 2 bounces a path is complete at 3.
    bool hasAllBounces = static_cast<int>(path.links.size()) > _laserBounceCount;
    if (!hasAllBounces && (Settings().RetargetDuringAttack || path.links.size() == 1)) FindBounces(path);
    return true;
}

IUnit* TrackingLaserWeaponController::FindMainTarget(const Path& path) {
    float multiplier = Settings().RetargetRangeMultiplier;
    auto isFree = [&](IUnit& unit) { return !IsTaken(unit) && IsTargetInRange(&unit, multiplier); };
    TargetFilter filter = isFree;
    if (!Run()) return nullptr;
    if (path.links.empty() || !Settings().RetargetToClosestEnemies || IsReadyToShowAimPreview()) {
        return _targetResolver ? Run()->GetTargetByFilter(*this, *_targetResolver, &filter) : nullptr;
    }
    Vector3 last = path.links.front().position;
    IUnit* nearest = nullptr;
    float best = std::numeric_limits<float>::infinity();
    for (EnemyController* enemy : Run()->Enemies().Enemies()) {
        // Measured on the ground, ignoring height, from where the former target was last seen.
        float distance = glm::distance(Engine::Vector2(enemy->Position().x, enemy->Position().z), Engine::Vector2(last.x, last.z));
        if (distance >= best || !isFree(*enemy)) continue;
        nearest = enemy;
        best = distance;
    }
    return nearest;
}

// Each jump is as long as it may be: from the one before, or always from the first.
void TrackingLaserWeaponController::FindBounces(Path& path) {
    float range = CalculateRealRange(Settings().BounceRelativeRange);
    // The path has to be an element of _paths: IsTaken finds the link just added there, and
    // otherwise the same enemy would be picked again.
    while (Run() && static_cast<int>(path.links.size()) <= _laserBounceCount) {
        Vector3 from = (Settings().LaserBounceType == BounceType::Chain ? path.links.back() : path.links.front()).position;
        EnemyController* nearest = nullptr;
        float best = range;
        for (EnemyController* enemy : Run()->Enemies().Enemies()) {
            float distance = glm::distance(enemy->Position(), from);
            if (distance > best || !IsTargetValid(enemy) || IsTaken(*enemy)) continue;
            nearest = enemy;
            best = distance;
        }
        if (!nearest) return;
        path.links.push_back({UnitRef(nearest), nearest->GetRandomTargetPosition(ShootOrigin()->Position())});
    }
}

void TrackingLaserWeaponController::ShowPath(const Path& path, std::size_t laser, int revealed) {
    const TrackingLaserWeaponConfig& settings = Settings();
    std::size_t shown = std::min(path.links.size(), static_cast<std::size_t>(std::max(revealed, 0)) + 1);
    // One curve can only run from link to link, so bounces that all start at the first target are
    // drawn as separate stretches. The curve also ignores HideEachBounceIndividually.
    if (settings.LaserBounceVisualType == TrackingLaserWeaponConfig::BounceVisualType::Curve && settings.LaserBounceType == BounceType::Chain) {
        _points.assign(1, ShootOrigin()->Position());
        for (std::size_t i = 0; i < shown; ++i) _points.push_back(path.links[i].position);
        return _lasers[laser].ShowCurve(_points, settings.BounceCurveResolutionPerSegment, WidthOf(laser));
    }
    _stretches.clear();
    for (std::size_t i = 0; i < shown; ++i) {
        if (settings.HideEachBounceIndividually && path.links[i].hits >= TotalHits()) continue;
        // For i = 0 this wraps around, but the next line then uses the muzzle instead.
        std::size_t before = settings.LaserBounceType == BounceType::Chain ? i - 1 : 0;
        _stretches.push_back({i == 0 ? ShootOrigin()->Position() : path.links[before].position, path.links[i].position});
    }
    _lasers[laser].Show(_stretches, WidthOf(laser));
}

void TrackingLaserWeaponController::DealDamage(Path& path, std::size_t laser, int revealed, int ticks) {
    bool isChain = Settings().LaserBounceType == BounceType::Chain;
    // A hit may end the weapon, and all its paths with it.
    for (std::size_t i = 0; laser < _lasers.size() && i < path.links.size() && static_cast<int>(i) <= std::max(revealed, 0); ++i) {
        // With a bonus of 0.1 a chain adds 0, 0.1, 0.2 and so on; jumps from the first target all
        // add 0.1.
        float bonus = _damageBonusFractionPerBounce * static_cast<float>(isChain ? i : std::min<std::size_t>(i, 1));
        float factor = std::max((1 + bonus) * DamageFactorOf(laser), 0.0f);
        // The lasers are checked before the path is read, since path refers into _paths.
        for (int tick = 0; tick < ticks && laser < _lasers.size() && i < path.links.size() && path.links[i].hits < TotalHits(); ++tick) {
            IUnit* unit = path.links[i].unit.Get();
            if (!unit || !unit->IsAlive()) {
                path.links[i].hits = TotalHits();
                break;
            }
            // Counted before the damage is dealt, as that call may take the path away. An aim
            // target uses up hits without being damaged.
            ++path.links[i].hits;
            if (unit->Kind() != UnitKind::AimTarget) DamageTarget(*unit, factor);
        }
    }
}

void TrackingLaserWeaponController::Describe(Engine::TypeBuilder<TrackingLaserWeaponController>& type) { DescribeLaser(type); }
static const Engine::Described<TrackingLaserWeaponController> described;

}  // namespace Entities::Level
