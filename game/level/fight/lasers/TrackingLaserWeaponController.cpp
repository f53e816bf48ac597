/*
 * Runs a laser weapon that turns towards a target and lets its beams bounce on to other enemies.
 * ShootingRoutine waits for the target, the cooldown and the aim, then LaserActivatedRoutine plays
 * one attack frame by frame. In each frame UpdatePath works out the links that a laser reaches,
 * ShowPath draws them and DealDamage spends the hits that are due. _paths and _lasers share an
 * index, and hits[i] of a path counts the hits spent on links[i]. Link 0 is the end of the beam
 * from the muzzle; later links are bounces. _target doubles as the main target of laser 0.
 */
#include "engine/physics/Physics.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "game/level/fight/lasers/LaserWeapons.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/targeting/CombatUtility.h"
#include "game/level/fight/units/EnemyController.h"

namespace Entities::Level {

using Engine::Vector3;

void TrackingLaserWeaponController::OnInitialize(ABaseLaserWeaponConfig& config) {
    LaserWith::OnInitialize(config);
    LaserBounceCount().ValueChanged().AddEOFListener({this, &ALaserWeaponController::Preload});
}

void TrackingLaserWeaponController::Terminate() {
    // Detached before the base class ends the weapon, so that a later change of the bounce count
    // can't call Preload on it.
    LaserBounceCount().ValueChanged().RemoveEOFListener({this, &ALaserWeaponController::Preload});
    ALaserWeaponController::Terminate();
}

bool TrackingLaserWeaponController::IsAimedAtTarget() {
    // This is true even without a target, so ShootingRoutine has to test _target as well.
    if (TurnsAtOnce()) return true;
    return HasLiveTarget() && std::abs(Turning::Difference(Yaw(), Turning::YawOf(GetRotationTowards(*_target)))) <= AIM_TOLERANCE_ANGLE;
}

Engine::Task<> TrackingLaserWeaponController::ShootingRoutine() {
    SetCooldownProgress(0);
    while (true) {
        _target = {};
        while (!_target || CooldownProgress() > 0 || !IsAimedAtTarget()) {
            ChangeCooldown(FrameSeconds());
            // Must finish with a target set, because the next line dereferences it.
            if (!HasLiveTarget()) co_await FindTarget();
            TurnTowards(*_target);
            ShowCooldown();
            co_await NextFrame();
        }
        co_await DispatchAnticipation(false);
        // The target may have died during the anticipation. If there is no replacement, the loop
        // starts over without setting the cooldown, so the attack isn't lost.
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
    // Every laser starts with an empty path, which UpdatePath takes as the sign of a new attack.
    _paths.assign(_lasers.size(), {});
    float interval = Settings().DamageFrequency, delay = LaserBounceDelay();
    // Upper limit for an attack whose hits can't all be spent. With 5 hits every 0.2 s and 3
    // bounces 0.1 s apart it is 1 + 0.3 + 0.5 = 1.8 s.
    float maxDuration = interval * static_cast<float>(TotalHits()) + delay * static_cast<float>(LaserBounceCount()) + Patience;
    int ticksDone = 0;
    UnitRef main = _target;
    float shownSince = 0, silentFor = 0;
    for (float elapsed = 0; elapsed < maxDuration && CooldownProgress() <= 0; elapsed += FrameSeconds()) {
        // Rounds down: 0.25 s after the beam appeared, a delay of 0.1 s gives 2 bounces. Without a
        // delay all bounces show at once, which also avoids a division by zero.
        int visibleBounces = delay > 0 ? static_cast<int>((elapsed - shownSince) / delay) : LaserBounceCount().CurrentValue();
        // In the first pass the paths are still empty, which IsDone takes as finished, so the
        // attack would end before its first hit.
        if (elapsed > 0 && IsDone(visibleBounces)) break;
        int ticks = interval <= 0 ? 1 : 0;
        // Hits fall due at 0, interval, 2 * interval and so on, and a long frame catches up. With
        // an interval of 0.2 and one tick done, a frame at 0.5 s yields two ticks, for 0.2 and
        // 0.4. Ticks also pass for lasers that are hidden and bounces that aren't revealed yet;
        // they are not made up later.
        for (; interval > 0 && static_cast<float>(ticksDone) * interval <= elapsed; ++ticksDone) ++ticks;
        for (std::size_t i = 0; i < _lasers.size(); ++i) {
            if (!UpdatePath(i)) {
                _lasers[i].Hide();
                continue;
            }
            ShowPath(_paths[i], i, visibleBounces);
            DealDamage(_paths[i], i, visibleBounces, ticks);
        }
        // A hit may have ended the weapon and its sounds.
        bool isAnyVisible = std::ranges::any_of(_lasers, &LaserVisuals::HasVisibleBeams);
        // The sound outlasts short gaps, for example while the weapon turns to a new target.
        silentFor = isAnyVisible ? 0 : silentFor + FrameSeconds();
        if (isAnyVisible) _sounds.Start();
        else if (silentFor >= Settings().LoopSoundStopDelay) _sounds.Stop();
        // UpdatePath has given laser 0 another target, so the bounces are revealed one by one
        // again, starting with the next frame.
        if (!(_target == main)) {
            main = _target;
            shownSince = elapsed;
        }
        // The weapon follows the first laser whose main target is alive, so it keeps turning even
        // if laser 0 has none.
        auto aimedPath = std::ranges::find_if(_paths, [](const Path& path) { return path.main && path.main->IsAlive(); });
        if (aimedPath != _paths.end()) TurnTowards(*aimedPath->main);
        co_await NextFrame();
    }
    EndActivation();
}

bool TrackingLaserWeaponController::IsDone(int revealed) {
    int totalHits = TotalHits();
    return std::ranges::all_of(_paths, [&](const Path& path) {
        if (path.main && !path.isAimed) return false;  // the laser still turns towards a new target
        // The first link counts as revealed from the start. With 3 links and 1 revealed bounce
        // this is 2, so the path isn't done yet. A path without links is done. hits may be longer
        // than links, so just the visible entries are tested.
        std::size_t visibleCount = std::min(path.links.size(), static_cast<std::size_t>(revealed) + 1);
        return visibleCount == path.links.size() &&
               std::all_of(path.hits.begin(), path.hits.begin() + visibleCount, [&](int hits) { return hits >= totalHits; });
    });
}

// Returns whether the unit is the main target of any laser, or is reached by one of the first lasersDone lasers.
bool TrackingLaserWeaponController::IsTaken(const IUnit& unit, std::size_t lasersDone) const {
    // FindMainTarget passes its own index, so an enemy to which this laser bounced can become its
    // main target. FindBounces passes the index plus one, so a path doesn't return to an enemy
    // that it already contains.
    auto isReached = [&](const Path::Link& link) { return link.unit == &unit; };
    return std::ranges::any_of(_paths, [&](const Path& path) { return path.main == &unit; }) ||
           std::any_of(_paths.begin(), _paths.begin() + lasersDone, [&](const Path& path) { return std::ranges::any_of(path.links, isReached); });
}

// Finds the units that the laser reaches now. Returns false if there is no target, or if the weapon has not turned towards it yet.
bool TrackingLaserWeaponController::UpdatePath(std::size_t laser) {
    Path& path = _paths[laser];
    bool isNew = path.links.empty(), mayChange = Settings().RetargetDuringAttack;
    if (laser == 0) path.main = _target;
    if (!path.main || !path.main->IsAlive()) {
        if (!mayChange && !isNew) return KeepDeadTargetPosition(path);
        // Has to run before the links are cleared, because the search may start from the position
        // of the old first link.
        path.main = FindMainTarget(path, laser);
        path.isAimed = false;
        // Marks the hits on the main target as used up, because the laser doesn't damage a new main target in the same attack. It only damages the
        // enemies to which it bounces from there.
        if (!isNew) path.hits.assign(1, TotalHits());
        // Hands the new target to LaserActivatedRoutine, which restarts the reveal, and to
        // IsAimedAtTarget below.
        if (laser == 0) _target = path.main;
        if (!path.main) {
            path.links.clear();
            return false;
        }
    }
    // Once aimed, a path stays aimed until its main target is replaced, so a fast target doesn't
    // interrupt the beam. Lasers after the first don't wait for the weapon to turn.
    path.isAimed = path.isAimed || laser > 0 || IsAimedAtTarget();
    if (!path.isAimed) return false;
    // Without retargeting, a path that has bounced keeps its enemies and just follows their
    // positions. A path with a single link is still rebuilt, so it can find its first bounce
    // later.
    bool isLocked = !mayChange && path.links.size() > 1;
    if (!isLocked) path.links.clear();
    Path::Link firstLink = FindFirstOnLine(*path.main);
    if (isLocked) path.links.front() = firstLink;
    else path.links.push_back(firstLink);
    if (isLocked) UpdateBouncePositions(path);
    else if (firstLink.unit) FindBounces(path, laser);
    // Counts belong to the place in the path, not to the enemy: if another enemy takes over link
    // 2, it gets the hits that are left there. The list doesn't shrink here, so a link that
    // disappears and returns keeps its count.
    path.hits.resize(std::max(path.hits.size(), path.links.size()), 0);
    return true;
}

// Returns the first enemy on the line to main. The beam ends at this enemy, even if it isn't main.
TrackingLaserWeaponController::Path::Link TrackingLaserWeaponController::FindFirstOnLine(IUnit& main) {
    constexpr float Reach = 1.5f;
    Vector3 muzzle = ShootOrigin()->Position(), aim = main.GetRandomTargetPosition(muzzle), towardsAim = aim - muzzle;
    float distance = glm::length(towardsAim);
    // A target right at the muzzle gives no direction, and dividing by a distance of zero would
    // make the vector invalid.
    Vector3 direction = distance > 1e-5f ? towardsAim / distance : Vector3(0, 0, 0);
    // For an AimTarget the beam runs to its full reach and hits nothing, unless the raycast finds
    // an enemy. Other targets count as reached even if the raycast misses them.
    Path::Link link{{}, muzzle + direction * CalculateRealRange(Reach), true};
    if (main.Kind() != UnitKind::AimTarget) link = {UnitRef(&main), aim};
    float nearest = std::numeric_limits<float>::infinity();
    for (const Engine::RaycastHit& hit :
         CombatUtility::Raycast(muzzle, direction, CalculateRealRange(Reach), TargetMask(), Engine::TriggerQuery::UseGlobal)) {
        // Works for hits in any order: with distances 4, 2 and 3, the enemy at 4 is replaced by
        // the one at 2, and 3 is skipped. Dead enemies don't stop the beam.
        IDamageable* enemy = hit.Distance < nearest ? CombatUtility::TryGetWeaponTargetFromCollider(*hit.Collider) : nullptr;
        if (!enemy || !enemy->IsAlive()) continue;
        nearest = hit.Distance;
        link = {UnitRef(enemy), muzzle + direction * hit.Distance};
    }
    return link;
}

// Keeps the position of a dead main target, so that the bounces continue from there.
bool TrackingLaserWeaponController::KeepDeadTargetPosition(Path& path) {
    // Needs at least one link and one count, which holds because UpdatePath comes here just for
    // paths that already have links.
    path.links.front().unit = {};
    path.hits.front() = TotalHits();
    UpdateBouncePositions(path);
    return true;
}

void TrackingLaserWeaponController::UpdateBouncePositions(Path& path) {
    for (std::size_t i = 1; i < path.links.size(); ++i) {
        IUnit* unit = path.links[i].unit.Get();
        // A dead enemy leaves its last position in the path, so the bounces behind it stay
        // connected, and its hits are used up so that IsDone doesn't wait for it.
        if (unit && unit->IsAlive()) path.links[i].position = unit->GetRandomTargetPosition(ShootOrigin()->Position());
        else path.hits[i] = TotalHits();
    }
}

IUnit* TrackingLaserWeaponController::FindMainTarget(const Path& path, std::size_t laser) {
    float multiplier = Settings().RetargetRangeMultiplier;
    auto isFree = [&](IUnit& unit) { return !IsTaken(unit, laser) && IsTargetInRange(&unit, multiplier); };
    TargetFilter filter = isFree;
    Limit(filter, multiplier);
    if (!Run()) return nullptr;
    if (path.links.empty() || !Settings().RetargetToClosestEnemies || IsReadyToShowAimPreview()) {
        return _targetResolver ? Run()->GetTargetByFilter(*this, *_targetResolver, &filter) : nullptr;
    }
    Vector3 lastPosition = path.links.front().position;
    IUnit* nearest = nullptr;
    float best = std::numeric_limits<float>::infinity();
    for (EnemyController* enemy : Run()->Enemies().Enemies()) {
        float distance = glm::distance(Engine::Vector2(enemy->Position().x, enemy->Position().z), Engine::Vector2(lastPosition.x, lastPosition.z));
        // The cheap distance test comes first, since isFree searches the paths. Distance is
        // measured on the ground from the last beam end, ignoring height.
        if (distance >= best || !isFree(*enemy)) continue;
        nearest = enemy;
        best = distance;
    }
    return nearest;
}

// Adds the enemies to which the laser bounces. Each bounce goes to the nearest enemy in range that no laser hits yet. It starts at the previous enemy
// or always at the first one, depending on the settings.
void TrackingLaserWeaponController::FindBounces(Path& path, std::size_t laser) {
    float range = CalculateRealRange(Settings().BounceRelativeRange);
    // links includes the first target, so a bounce count of 3 allows 4 links.
    while (Run() && static_cast<int>(path.links.size()) <= LaserBounceCount()) {
        IUnit* previousUnit = (Settings().LaserBounceType == BounceType::Chain ? path.links.back() : path.links.front()).unit.Get();
        if (!previousUnit) return;
        const EnemyField& field = Run()->Enemies();
        Vector3 sourcePosition = previousUnit->Position();
        EnemyController* nearest = nullptr;
        float best = range;
        for (int i = 0; i < field.Count(); ++i) {
            // best shrinks with each closer enemy found, so this skips more and more of the field.
            if (!field.MayBeWithin(i, best, sourcePosition)) continue;
            EnemyController* enemy = field.Enemies()[i];
            float distance = glm::distance(enemy->Position(), sourcePosition);
            // An enemy exactly at the range limit is accepted while nothing else is found; after
            // that, the first of two equally distant enemies stays.
            if (distance > best || (nearest && distance == best) || !IsTargetValid(enemy) || IsTaken(*enemy, laser + 1)) continue;
            nearest = enemy;
            best = distance;
        }
        if (!nearest) return;
        path.links.push_back({UnitRef(nearest), nearest->GetRandomTargetPosition(ShootOrigin()->Position())});
    }
}

void TrackingLaserWeaponController::ShowPath(const Path& path, std::size_t laser, int revealed) {
    const TrackingLaserWeaponConfig& settings = Settings();
    std::size_t visibleCount = std::min(path.links.size(), static_cast<std::size_t>(std::max(revealed, 0)) + 1);
    _segments.clear();
    for (std::size_t i = 0; i < visibleCount; ++i) {
        if (settings.HideEachBounceIndividually && path.hits[i] >= TotalHits()) continue;
        // For i = 0 in a chain this wraps around, but the first segment starts at the muzzle and
        // doesn't use it.
        std::size_t previousIndex = settings.LaserBounceType == BounceType::Chain ? i - 1 : 0;
        _segments.push_back({i == 0 ? ShootOrigin()->Position() : path.links[previousIndex].position, path.links[i].position});
    }
    bool isCurve =
        settings.LaserBounceVisualType == TrackingLaserWeaponConfig::BounceVisualType::Curve && settings.LaserBounceType == BounceType::Chain;
    if (!isCurve || _segments.empty()) return _lasers[laser].Show(_segments, WidthOf(laser));
    // Joins the segments end to end, so n segments give n + 1 points. This fits chains, where a
    // bounce starts at the end of the previous one.
    _points.assign(1, _segments.front().from);
    for (const LaserVisuals::Segment& segment : _segments) _points.push_back(segment.to);
    _lasers[laser].ShowCurve(_points, settings.BounceCurveResolutionPerSegment, WidthOf(laser));
}

void TrackingLaserWeaponController::DealDamage(Path& path, std::size_t laser, int revealed, int ticks) {
    bool isChain = Settings().LaserBounceType == BounceType::Chain;
    // A hit may end the weapon and remove all paths.
    for (std::size_t i = 0; laser < _lasers.size() && i < path.links.size() && static_cast<int>(i) <= std::max(revealed, 0); ++i) {
        // In a chain the bonus grows with each bounce; otherwise all bounces get it once. With
        // -0.2, link 2 deals 0.6 of the damage in a chain and 0.8 otherwise.
        float bonus = DamageBonusFractionPerBounce() * static_cast<float>(isChain ? i : std::min<std::size_t>(i, 1));
        float factor = std::max((1 + bonus) * DamageFactorOf(laser), 0.0f);
        // The laser index is tested before the path is touched, because the previous tick may have
        // removed it.
        for (int tick = 0; tick < ticks && laser < _lasers.size() && i < path.links.size() && path.hits[i] < TotalHits(); ++tick) {
            IUnit* unit = path.links[i].unit.Get();
            bool isGone = !path.links[i].hitsNothing && (!unit || !unit->IsAlive());
            // Counted before the damage, since the path may be gone afterwards. A link that hits
            // nothing uses up its hits one by one, so the beam lasts as long as on an enemy.
            path.hits[i] = isGone ? TotalHits().CurrentValue() : path.hits[i] + 1;
            if (!isGone && unit) DamageTarget(*unit, factor);
        }
    }
}

}  // namespace Entities::Level
