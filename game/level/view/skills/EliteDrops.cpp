/*
 * Plays the drop of an elite as a chain of tasks and tweens: a crate jumps out of the kill
 * position and opens, orbs burst out around it, rest and then fly to the collect target.
 * PlayAnimation registers a shared drop and waits for its Arrived completion, while RunDrop works
 * through the steps and OnFrame moves the launched orbs until none is left. A finished crate stays
 * on the ground until the skill choice opens, and only then shrinks and goes back to the pool.
 * OnHide ends whatever is still running. Crates and orbs are borrowed from pools, so they have to
 * be given back on each of these ways out.
 */
#include "game/level/view/skills/EliteDrops.h"

#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/math/Random.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/random/RandomHelper.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/xp_orbs/XpOrbsController.h"

namespace Entities::Level {

using Engine::Ease;
using Engine::EaseFunction;
using Engine::Random;
using Engine::Vector3;
using Orvo::Core::AGame;

static float Pick(const Engine::Vector2& range) { return Random::Range(range.x, range.y); }
// The + 1 includes the upper bound, because a range of integers excludes its end: {14, 18} gives
// 14 to 18.
static int Pick(const glm::ivec2& range) { return Random::Range(range.x, range.y + 1); }

void SkillChoiceFlyingEntity::OnCreate() { _shadow.Initialize(GetTransform()); }
// Gives the shadow a ground height until PlayLanding sets the real landing point.
void SkillChoiceFlyingEntity::OnEnable() { _restingPosition = GetTransform().Position(); }
void SkillChoiceFlyingEntity::OnLateFrame() { _shadow.Tick(GetTransform().Position(), _restingPosition.y); }

void SkillChoiceFlyingEntity::CleanUp() {
    if (_sequence) _sequence->Kill();
    // Dropping an unset completion cancels the task that PlayLanding returned, so RunDrop doesn't
    // go on with a crate that is gone.
    _opened.reset();
}

Engine::Task<> SkillChoiceFlyingEntity::PlayLanding(const Vector3& spawnFrom, const Vector3& land, float side) {
    // A pooled crate may still carry the tween and completion of its last use. Both must go before
    // the new ones are created.
    CleanUp();
    Engine::Task<> opened = _opened.emplace().GetTask();
    // The shadow's ground is the landing point from the start, so the shadow stays on the floor
    // while the crate is in the air.
    _restingPosition = land;
    _shadow.Opacity = 1;
    GetTransform().SetPosition(spawnFrom);
    if (_renderer) _renderer->SetSprite(_closedSprite.Get());
    if (_lid) _lid->SetActive(true);
    Engine::Transform& visual = Visual();
    visual.SetLocalScale(Vector3(_spawnScale));
    // The sign of side turns the spin with the jump: 180 * -1 starts at -180 degrees for a jump to
    // the left. Without the spin the rotation is reset to 0.
    visual.SetLocalRotation(glm::angleAxis(glm::radians(_animateInitialSpin ? _initialSpinDegrees * side : 0), Vector3(0, 0, 1)));

    Engine::Sequence& sequence = Engine::NewSequence();
    sequence.SetTarget(this);
    // Jump, growth and spin run together. The steps appended after them follow one by one, so with
    // the default values the crate opens after 0.57 + 0.2 + 0.68 = 1.45 seconds.
    sequence.Append(Engine::Jump(GetTransform(), land, Pick(_hopHeightRange), 1, _landingDuration).SetEase(Ease::OutSine));
    sequence.Join(Engine::Scale(visual, Vector3(_baseScale), _landingDuration).SetEase(EaseFunction(Ease::OutBack, 4.2f)));
    if (_animateInitialSpin) sequence.Join(Engine::Rotate(visual, {0, 0, 0}, _landingDuration).SetEase(EaseFunction(Ease::OutBack, 1.2f)));
    // The punch is scaled with the crate to look the same at any size: 0.25 * 1.15 makes it about
    // 0.29 wider and equally flatter for a moment.
    sequence.Append(Engine::PunchScale(visual, _landSquash * _baseScale, _landSquashDuration, 1, 0.6f));
    sequence.AppendInterval(_openDelay);
    sequence.AppendCallback({this, &SkillChoiceFlyingEntity::Open});
    sequence.Append(Engine::PunchScale(visual, _openPunch * _baseScale, _openPunchDuration, 1, 0.5f));
    _sequence = &sequence;
    return opened;
}

void SkillChoiceFlyingEntity::Open() {
    if (_renderer && _openSprite) _renderer->SetSprite(_openSprite.Get());
    if (_lid) _lid->SetActive(false);
    // Wakes RunDrop, so the orbs burst out while the opening punch is still playing.
    if (_opened) _opened->Set();
}

// Shrinks the crate until it is invisible, then calls onDone. Uses real time, because the game is already paused for the skill choice.
void SkillChoiceFlyingEntity::Despawn(Engine::Action<> onDone) {
    // The opening punch may still be running and would fight with the shrinking over the same
    // scale.
    if (_sequence) _sequence->Kill();
    // Calls onDone before returning, so callers must be ready for their callback to run inside
    // this call.
    if (_despawnDuration <= 0) return onDone();
    Engine::Sequence& sequence = Engine::NewSequence();
    sequence.SetUnscaled().SetTarget(this);
    sequence.Append(Engine::Scale(Visual(), {0, 0, 0}, _despawnDuration).SetEase(Ease::InBack));
    sequence.Join(Engine::Animate(_shadow.Opacity, 0, _despawnDuration, [this](float opacity) { _shadow.Opacity = opacity; }));
    sequence.OnComplete(std::move(onDone));
    _sequence = &sequence;
}

Engine::Task<> SkillChoiceFlyingEntitiesController::PlayAnimation(const EnemyController* enemy) {
    // Only the position is passed on, by value, so the enemy isn't needed any more while the drop
    // plays.
    if (enemy) co_await PlayAnimation(enemy->Position());
}

Engine::Task<> SkillChoiceFlyingEntitiesController::PlayAnimation(Vector3 killPosition) {
    // RunDrop uses the orb controller without a check of its own and relies on this one.
    if (!IsVisible() || !AGame::IsServiceRegistered<XpOrbsController>()) co_return;
    Drop drop = std::make_shared<EliteDrop>();
    // The drop must be in the list before it runs, because OnFrame and OnHide only reach drops
    // through it.
    _drops.push_back(drop);
    RunDrop(drop, killPosition, _spawnCancellation.get_token());
    co_await drop->Arrived;
}

Engine::Task<> SkillChoiceFlyingEntitiesController::RunDrop(Drop drop, Vector3 killPosition, std::stop_token token) {
    // Alternates the sides so that crates of elites killed close together don't land on each
    // other. The first one goes right, the next one left.
    float side = std::exchange(_nextGoLeft, !_nextGoLeft) ? -1 : 1;
    Vector3 land = AGame::Service<XpOrbsController>()->GetDropGroundPosition(killPosition) + Vector3(side * Pick(_landSidewaysRange), 0, 0);
    auto* pools = AGame::Service<LevelPools>();
    drop->Crate = pools && _skillChoiceFlyingEntityPrefab ? pools->GetInstance(_skillChoiceFlyingEntityPrefab.Get(), killPosition,
                                                                               _skillChoiceFlyingEntityPrefab->GetTransform().Rotation())
                                                          : nullptr;
    // Without a crate the orbs appear at the landing point right away.
    if (drop->Crate) co_await drop->Crate->PlayLanding(killPosition, land, side);
    float stagger = SpawnOrbs(*drop, land);
    // Waits for the last orb to spawn and then lets it rest: a stagger of 0.18 gives 0.18 + 0.85 =
    // 1.03 seconds.
    co_await Engine::Seconds(stagger + _orbRestDuration);
    LaunchOrbs(*drop);
}

// Spreads the orbs evenly around the crate, but in random order. Returns the delay of the last orb in seconds.
float SkillChoiceFlyingEntitiesController::SpawnOrbs(EliteDrop& drop, const Vector3& land) {
    auto* orbs = AGame::Service<XpOrbsController>();
    int count = orbs ? Pick(_orbCountRange) : 0;
    if (count <= 0) return 0;
    constexpr float fullCircle = 2 * std::numbers::pi_v<float>;
    float baseAngle = Random::Range(0.f, fullCircle);
    _orbSlices.resize(count);
    for (int i = 0; i < count; ++i) _orbSlices[i] = i;
    Orvo::Utils::RandomHelper::Shuffle(_orbSlices);

    int bunch = Pick(_orbSpawnGroupSizeRange);
    float delay = 0;
    for (int slice : _orbSlices) {
        // The orb that starts a new bunch belongs to it, hence the - 1. If the first bunch is 4,
        // four orbs have no delay and the fifth starts the next bunch 0.06 seconds later.
        if (bunch-- < 1) {
            bunch = Pick(_orbSpawnGroupSizeRange) - 1;
            delay += _orbSpawnStagger;
        }
        // Each orb has its own slice of the circle and strays by at most a quarter of it. With 16
        // orbs a slice is 22.5 degrees, so neighbours stay at least 11.25 degrees apart.
        float angle = baseAngle + fullCircle / static_cast<float>(count) * (static_cast<float>(slice) + Random::Range(-0.25f, 0.25f));
        Vector3 restPosition = land + Pick(_orbScatterRadiusRange) * Vector3(std::cos(angle), 0, std::sin(angle));
        XpOrb* orb = orbs->SpawnCosmeticOrb(restPosition, land + Vector3(0, _orbSpawnHeight, 0), _orbBurstStrength, delay,
                                            Pick(_orbScaleMultiplierRange), _orbEjectMultiplier);
        if (orb) drop.Orbs.emplace_back(orb);
    }
    return delay;
}

void SkillChoiceFlyingEntitiesController::LaunchOrbs(EliteDrop& drop) {
    auto* orbs = AGame::Service<XpOrbsController>();
    std::optional<Vector3> target = orbs ? orbs->TryGetCollectTargetPosition() : std::nullopt;
    // With nowhere to fly, the orbs are given back and the drop finishes at once, or PlayAnimation
    // would keep waiting.
    if (!target) {
        ReturnOrbs(drop);
        return FinishDrop(drop);
    }
    float delay = 0;
    for (const auto& orb : drop.Orbs) {
        // The orbs leave one after another. An orb that no longer exists still uses up its turn.
        if (orb) orb->StartCollecting(delay, _orbFlightSpeedMultiplier * orbs->StartSpeed(), *target);
        delay += orbs->StaggerPerOrb();
    }
    drop.OrbsLaunched = true;
}

void SkillChoiceFlyingEntitiesController::OnFrame() {
    auto* orbs = _drops.empty() ? nullptr : AGame::Service<XpOrbsController>();
    std::optional<Vector3> target = orbs ? orbs->TryGetCollectTargetPosition() : std::nullopt;
    if (!target) return;
    XpOrbFlightParams flight = orbs->FlightParams();
    // Speeds up a local copy, so ordinary orbs keep their own speed.
    for (float* speed : {&flight.Acceleration, &flight.MaxSpeed, &flight.FinalApproachAcceleration, &flight.FinalApproachMaxSpeed})
        *speed *= _orbFlightSpeedMultiplier;
    // Finishing a drop wakes its waiting caller, which could change _drops during the loop.
    std::vector<Drop> drops = _drops;
    for (const Drop& drop : drops) {
        if (!drop->OrbsLaunched || drop->Finished) continue;
        std::erase_if(drop->Orbs, [&](const Engine::Ref<XpOrb>& orb) {
            if (!orb) return true;
            if (!orb->TickCollecting(*target, FrameSeconds(), flight)) return false;
            orbs->NotifyPickupCollected();
            orbs->ReturnCosmeticOrb(*orb);
            return true;
        });
        // Also finishes a drop that was launched without any orbs.
        if (drop->Orbs.empty()) FinishDrop(*drop);
    }
}

void SkillChoiceFlyingEntitiesController::FinishDrop(EliteDrop& drop) {
    // Must be set before the waiting caller wakes, because OnSkillChoiceOpened skips drops that
    // aren't finished.
    drop.Finished = true;
    drop.Arrived.Set();
}

void SkillChoiceFlyingEntitiesController::ReturnCrate(EliteDrop& drop) {
    if (!drop.Crate) return;
    drop.Crate->CleanUp();
    if (auto* pools = AGame::Service<LevelPools>()) pools->ReturnInstance(drop.Crate.Get());
    drop.Crate = nullptr;
}

void SkillChoiceFlyingEntitiesController::ReturnOrbs(EliteDrop& drop) {
    auto* orbs = AGame::Service<XpOrbsController>();
    // Empties the list first, so a second call finds nothing to return twice.
    for (const auto& orb : std::exchange(drop.Orbs, {})) {
        if (orb && orbs) orbs->ReturnCosmeticOrb(*orb);
    }
}

void SkillChoiceFlyingEntitiesController::OnSkillChoiceOpened() {
    // Iterates over a copy, because remove erases from _drops and can run at once. The Despawning
    // flag keeps a second event from starting the same removal again.
    for (const Drop& drop : std::vector<Drop>(_drops)) {
        if (!drop->Finished || std::exchange(drop->Despawning, true)) continue;
        Engine::Action<> remove(this, [this, drop] {
            ReturnCrate(*drop);
            std::erase(_drops, drop);
        });
        if (drop->Crate) drop->Crate->Despawn(remove);
        else remove();
    }
}

void SkillChoiceFlyingEntitiesController::OnShow() {
    if (auto* pools = AGame::Service<LevelPools>()) pools->Preload(_skillChoiceFlyingEntityPrefab.Get(), 1);
    // A stop source can't be reset once stopped, so each showing needs a new one.
    _spawnCancellation = {};
    ListenWhileShown<GameplayEvents::SkillChoiceOpenedEvent>({this, &SkillChoiceFlyingEntitiesController::OnSkillChoiceOpened});
}

// Completes all waiting animations, so that no caller waits forever.
void SkillChoiceFlyingEntitiesController::OnHide() {
    _spawnCancellation.request_stop();
    for (const Drop& drop : std::exchange(_drops, {})) {
        ReturnCrate(*drop);
        ReturnOrbs(*drop);
        FinishDrop(*drop);
    }
}

void SkillChoiceFlyingEntity::Describe(Engine::TypeBuilder<SkillChoiceFlyingEntity>& type) {
    using Self = SkillChoiceFlyingEntity;
    type.Fields<&Self::_visual, &Self::_renderer, &Self::_closedSprite, &Self::_openSprite, &Self::_lid, &Self::_shadow, &Self::_landingDuration,
                &Self::_hopHeightRange, &Self::_baseScale, &Self::_spawnScale, &Self::_animateInitialSpin, &Self::_initialSpinDegrees,
                &Self::_landSquash, &Self::_landSquashDuration, &Self::_openDelay, &Self::_openPunch, &Self::_openPunchDuration,
                &Self::_despawnDuration>();
}
void SkillChoiceFlyingEntitiesController::Describe(Engine::TypeBuilder<SkillChoiceFlyingEntitiesController>& type) {
    using Self = SkillChoiceFlyingEntitiesController;
    type.Base<AViewBehaviour>();
    type.Fields<&Self::_skillChoiceFlyingEntityPrefab, &Self::_landSidewaysRange, &Self::_orbCountRange, &Self::_orbScaleMultiplierRange,
                &Self::_orbScatterRadiusRange, &Self::_orbSpawnHeight, &Self::_orbSpawnGroupSizeRange, &Self::_orbSpawnStagger,
                &Self::_orbRestDuration, &Self::_orbFlightSpeedMultiplier>();
    type.Field<&Self::_orbBurstStrength>().Between(0, 1);
    type.Field<&Self::_orbEjectMultiplier>().Between(0, 1);
}

}  // namespace Entities::Level
