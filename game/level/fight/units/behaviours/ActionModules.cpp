/*
 * Gives enemies their actions: area effects, animations, self-destruction, spawning, changed
 * targetability and a weapon, along with a module that holds others back until death. Short
 * actions run once from OnBehaviourEnabled, those that follow the enemy or wait for a condition
 * act in Behaviour, and spawning runs as a task that ends with the module's token. Several actions
 * check whether the enemy is alive, because an on-death module enables its children on a dead
 * enemy. A spawned group can outlive its enemy, so it holds its own references and a copy of the
 * place.
 */
#include "game/level/fight/units/behaviours/ActionModules.h"

#include "engine/math/Random.h"
#include "engine/physics/Rigidbody.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/stats/conditions/CycleGuard.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/Descent.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/fight/units/behaviours/MovementModules.h"

namespace Entities::Level {

using Engine::Vector3;
using Orvo::Core::AGame;

namespace {

class PlayAnimationBehaviourModuleInstance final : public UnitBehaviourOf<PlayAnimationBehaviourModule> {
protected:
    void OnBehaviourEnabled() override {
        const std::string& key = BehaviourModule().AnimationKey;
        if (!key.empty() && Controller().Animator()) Controller().Animator()->PlayAnimation(key);
    }
};

class SelfDestructBehaviourModuleInstance final : public UnitBehaviourOf<SelfDestructBehaviourModule> {
protected:
    void OnBehaviourEnabled() override { CountDown(Token()); }

private:
    Engine::Task<> CountDown(std::stop_token) {
        co_await Controller().ActiveSeconds(BehaviourModule().DelaySeconds);
        // The enemy may have died of something else during the delay.
        if (Controller().IsAlive()) Controller().Die();
    }
};

// Spawns one group of enemies. Those that come out of the spawning enemy can't walk until they have reached their places.
class Batch {
public:
    // Takes references and copies instead of using the module instance, which may be gone before
    // the last enemy appears. Spawner and module must exist at the call; after each wait they are
    // checked again. With 3 units and a delay of 0.5 s, enemies appear at 0, 0.5 and 1 s, and no
    // wait follows the last one.
    static Engine::Task<> Spawn(Engine::Ref<EnemySpawnerController> spawner, Engine::Ref<SpawnUnitBehaviourModule> module,
                                Engine::Ref<RunInstance> run, UnitRef caller, Vector3 origin, Engine::Quaternion rotation) {
        auto group = spawner->AddCalledGroup({module->UnitDefinition.Get(), origin, module->UnitsToSpawn, false});
        while (group->count > 0 && spawner && module && run) {
            if (MustWait(caller)) co_await Engine::While([caller] { return MustWait(caller); });
            // Counted down before spawning, so an enemy that can't be created still uses up its
            // place and the loop ends.
            --group->count;
            if (spawner && module && run) SpawnOne(*spawner, *module, *run, origin, rotation);
            if (group->count > 0 && module && module->DelayBetweenSpawns > 0) co_await Engine::Seconds(module->DelayBetweenSpawns);
        }
    }

private:
    // Spawning waits while the enemy is stunned or suspended, but not if it is dead.
    static bool MustWait(const UnitRef& caller) { return caller && caller->IsAlive() && caller->IsHeld(); }

    static void SpawnOne(EnemySpawnerController& spawner, const SpawnUnitBehaviourModule& module, RunInstance& run, const Vector3& origin,
                         const Engine::Quaternion& rotation) {
        if (!module.UnitDefinition) return;
        // The angle is relative to the direction the spawning enemy faces: 0 is straight ahead and
        // 90 is along its local x axis. A center of 180 with a spread of 30 gives 150 to 210
        // degrees, which is behind it.
        float angle = glm::radians(module.SpawnAngleCenter + Engine::Random::Range(-module.SpawnAngleSpread, module.SpawnAngleSpread));
        Vector3 position = origin + rotation * Vector3(std::sin(angle), 0, std::cos(angle)) * module.SpawnRadius;
        static Orvo::Conditions::CycleGuard guard;  // new enemies may immediately spawn others, and these may spawn the same enemies again
        EnemyController* unit = guard.Run(module.UnitDefinition->Name(), [&] {
            // With a tween, the enemy starts at the origin and Glide moves it to its place.
            // Otherwise it appears there directly.
            return spawner.SpawnEnemy(run, *module.UnitDefinition, module.TweenSpawnPosition ? origin : position);
        });
        if (!unit) return;
        unit->GrantsXpReward = false;
        if (module.TweenSpawnPosition) Glide(*unit, position, module.SpawnPositionTweenDuration);
    }

    static void Glide(EnemyController& unit, Vector3 position, float duration) {
        // Whether the movement is active must be read before it is disabled below, because the
        // limit for z depends on it.
        Engine::Ref<SimpleMovementBehaviourModuleInstance> movement = unit.TryGetBehaviour<SimpleMovementBehaviourModuleInstance>();
        if (movement && movement->IsActive()) position.z = std::max(position.z, movement->FinalZ());  // otherwise it would appear behind the wall
        // Leaves the wanted state unchanged, so that ResumeBehaviour later brings back a movement
        // that was on and leaves one off that was meant to be off.
        if (movement) movement->DisableBehaviour(false);
        // The enemy may already have a velocity from walking, which would work against the tween.
        if (unit.Rigidbody()) unit.Rigidbody()->Velocity = Vector3(0);
        UnitRef enemy = &unit;
        // OnKill is also called when the tween has ended. The enemy walks on if it is still alive.
        Engine::Move(unit.GetTransform(), position, duration)
            .SetEase(Engine::Ease::OutCubic)
            .SetTarget(&unit)
            .OnKill({movement.Get(), [movement, enemy] {
                         if (movement && enemy && enemy->IsAlive()) movement->ResumeBehaviour();
                     }});
    }
};

}  // namespace

// On a dead enemy, this leaves one area at the place of death. The area isn't stored in
// _areaEffect, so Terminate doesn't end it with the enemy. On a living enemy, only the ignored
// effect is set here, and Behaviour creates the area in its first step.
void CreateAreaEffectBehaviourModuleInstance::OnBehaviourEnabled() {
    if (!Controller().IsAlive()) return void(SpawnAreaEffect());
    if (!BehaviourModule().SameEffectForbiddenOnSelf) return;
    const auto& config = BehaviourModule().AreaEffect.Config;
    auto* effects = Controller().EffectsController();
    if (config && config->Effect() && effects) effects->AddIgnoredEffect(*config->Effect());
}

// Creates the area once and then moves it along with the enemy in each physics step.
Engine::Task<> CreateAreaEffectBehaviourModuleInstance::Behaviour() {
    if (!_areaEffect) {
        _areaEffect = SpawnAreaEffect();
        // SpawnAreaEffect has already disabled the module in this case.
        if (!_areaEffect) return {};
        _areaEffect->SetEffectSource(&Controller());
        _areaEffect->TerminatedSignal().AddOnce({this, &CreateAreaEffectBehaviourModuleInstance::HandleEffectTerminated});
    }
    _areaEffect->GetTransform().SetPosition(Controller().Position());
    return {};
}

AAreaEffect* CreateAreaEffectBehaviourModuleInstance::SpawnAreaEffect() {
    auto* spawner = AGame::Service<AreaEffectSpawner>();
    AAreaEffect* area = spawner ? spawner->SpawnAreaEffect(BehaviourModule().AreaEffect, Controller().Position()) : nullptr;
    if (area) return area;
    Debug::LogError(spawner ? fmt::format("[{}] Could not create area effect because spawning failed.", Controller().Definition().Name())
                            : "[CreateAreaEffectBehaviourModuleInstance] Could not spawn area effect because AreaEffectSpawner service is missing.");
    // Without this, Behaviour would try again and log the error in each physics step. The wanted
    // state is kept, so the next time the enemy resumes its modules, there is another attempt.
    DisableBehaviour(false);
    return nullptr;
}

// Disables the module when its area ends by itself. If the area ends through Terminate, the
// reference has been cleared before, and nothing is left to do here.
void CreateAreaEffectBehaviourModuleInstance::HandleEffectTerminated() {
    if (std::exchange(_areaEffect, nullptr).WasSet()) DisableBehaviour(false);
}

void CreateAreaEffectBehaviourModuleInstance::Terminate() {
    // The reference is cleared first, so that HandleEffectTerminated doesn't take this for an area
    // that ended by itself.
    if (auto area = std::exchange(_areaEffect, nullptr)) area->Terminate();
}

// The children append their instances first, so they are exactly the entries from firstIndex on.
// If the list already holds 4 instances and two children add one each, entries 4 and 5 are the
// children and this module becomes entry 6.
void OnDeathBehaviourModule::CreateInstances(Instances& into) {
    std::size_t firstIndex = into.size();
    for (const auto& module : Behaviours) {
        if (module) module->CreateInstances(into);
    }
    std::vector<std::shared_ptr<AUnitBehaviourModuleInstance>> children;
    for (std::size_t i = firstIndex; i < into.size(); ++i) {
        // Has to happen before the instances are initialized, because Initialize derives the
        // wanted state from it.
        if (into[i].module->WaitsForDeath()) into[i].instance->StartDisabled();
        children.push_back(into[i].instance);
    }
    into.Make<OnDeathBehaviourModuleInstance>(this, std::move(children));
}

void OnDeathBehaviourModule::CollectSpawns(std::vector<Offspring>& into) const {
    std::size_t index = into.size();
    for (const auto& module : Behaviours) {
        if (Engine::Is<SpawnUnitBehaviourModule>(module.get())) module->CollectSpawns(into);
    }
    // Marks only the entries added above. Those that other modules collected before keep their
    // flag.
    for (; index < into.size(); ++index) into[index].isLeftAtDeath = true;
}

// The children find a dead enemy when they are enabled. This is how the spawning and area modules
// recognize that they act at its death.
void OnDeathBehaviourModuleInstance::OnUnitDied() {
    for (const auto& module : _behaviours) module->EnableBehaviour(false);
}

void SpawnUnitBehaviourModuleInstance::OnBehaviourEnabled() { SpawnTask(Token()); }

// Without Loop, one group is spawned at once and InitialCooldown has no effect. With Loop, the
// cooldown starts when a group is complete: with 3 units 0.5 s apart and a cooldown of 4 s, a
// group begins 5 s after the one before.
Engine::Task<> SpawnUnitBehaviourModuleInstance::SpawnTask(std::stop_token token) {
    if (!BehaviourModule().Loop) {
        SpawnBatch();
        // Also clears the wanted state. Otherwise an enemy that is disabled and enabled again
        // would spawn a second group.
        DisableBehaviour();
        co_return;
    }
    // Records when the pause ends, so that AddProgress can save the time that is left.
    auto pause = [this](float seconds) {
        _nextGroupTime = Controller().ActiveTime() + seconds;
        return Controller().ActiveSeconds(seconds);
    };
    // A restored pause replaces the initial cooldown, even if it is 0.
    if (_restoredPause || BehaviourModule().InitialCooldown > 0) co_await pause(_restoredPause.value_or(BehaviourModule().InitialCooldown));
    _restoredPause.reset();  // not earlier, because a state machine starts its modules again when it is restored
    while (!token.stop_requested()) {
        _nextGroupTime = Controller().ActiveTime() + BehaviourModule().Cooldown;  // for a night that is interrupted while the group appears
        Engine::Task<> batch = SpawnBatch();
        try {
            // A group that needed no waiting is already complete here.
            if (!batch.IsDone()) co_await batch;
        } catch (const Engine::Cancelled&) {
            if (Controller().IsAlive()) batch.Cancel();  // a group that a dead enemy has begun is still completed
            throw;
        }
        co_await pause(BehaviourModule().Cooldown);
    }
}

void SpawnUnitBehaviourModuleInstance::AddProgress(std::vector<float>& values) const {
    // Saves the seconds until the next group, such as 2.5 if it is due at 12 and the active time
    // is 9.5. The value -1 stands for a disabled module. Modules without Loop add nothing, and
    // ContinueFrom has to skip them by the same condition, or later modules would read the wrong
    // values.
    if (BehaviourModule().Loop) values.push_back(IsActive() ? std::max(_nextGroupTime - Controller().ActiveTime(), 0.0f) : -1);
}

void SpawnUnitBehaviourModuleInstance::ContinueFrom(std::span<const float>& values) {
    if (!BehaviourModule().Loop || values.empty()) return;
    float pause = values[0];
    // Removed even if the value turns out to be unusable, because the next module expects its own
    // value at the front.
    values = values.subspan(1);
    // Written this way to reject NaN as well as the -1 of a disabled module.
    if (!(pause >= 0)) return;
    // Limits a saved pause to what the current data allows. With cooldowns of 3 and 8 s, a saved
    // 20 becomes 8.
    _restoredPause = std::min(pause, std::max(BehaviourModule().InitialCooldown, BehaviourModule().Cooldown));
    if (!IsActive()) return;  // a module that contains this one enables it later
    // SpawnTask is already waiting for its first group. Restarting it makes it use the restored
    // pause, and the wanted state isn't touched.
    DisableBehaviour(false);
    EnableBehaviour(false);
}

// Spawns a whole group, even if the spawning enemy dies before the end.
Engine::Task<> SpawnUnitBehaviourModuleInstance::SpawnBatch() {
    EnemySpawnerController* spawner = CurrentLevel::Get<EnemySpawnerController>();
    // An empty task counts as done, so SpawnTask goes on as if the group were complete.
    if (!spawner || !Controller().Run() || spawner->IsRestoring()) return {};
    // Only matters at death. A living enemy may spawn its own kind, so the check below is skipped
    // for it.
    const EnemyDefinition* spawned = Controller().IsAlive() ? nullptr : BehaviourModule().UnitDefinition.Get();
    if (spawned && IsEndlessDescent(Controller().Definition(), *spawned)) {
        Debug::LogError(fmt::format("[{}] can't leave enemies at its death that lead to the same enemy again, because the level would never end",
                                    Controller().Definition().Name()));
        return {};
    }
    // Position and rotation are taken now, so the whole group appears around this spot even if the
    // enemy walks on.
    return Batch::Spawn(spawner, &BehaviourModule(), Controller().Run(), &Controller(), Controller().Position(),
                        Controller().GetTransform().Rotation());
}

// Each enabling starts the delay anew. TryApply is called right away, so that a delay of 0 takes
// effect without waiting for a physics step.
void TargetabilityBehaviourModuleInstance::OnBehaviourEnabled() {
    _enableTime = Controller().ActiveTime();
    _applied = false;
    TryApply();
}

Engine::Task<> TargetabilityBehaviourModuleInstance::Behaviour() {
    TryApply();
    return {};
}

// Acts once per enabling, so later changes by other code aren't overwritten in each step. If the
// module is enabled at 10 s with a delay of 2 s, this happens in the first step at 12 s or later.
void TargetabilityBehaviourModuleInstance::TryApply() {
    if (_applied || Controller().ActiveTime() - _enableTime < BehaviourModule().Delay) return;
    _applied = true;
    Controller().SetTargetability(BehaviourModule().Targetability);
}

float WeaponBehaviourModule::WeaponDps() const { return _weaponConfig ? _weaponConfig->GetWeaponDps(_attributeSet.Attributes(), 0) : 0; }

void WeaponBehaviourModuleInstance::Initialize(EnemyController& controller, AUnitBehaviourModule& module, AUnitControllerModuleData* data) {
    UnitBehaviourOf::Initialize(controller, module, data);
    AAttachmentController* weapon = ModuleData() ? ModuleData()->WeaponController() : nullptr;
    // Stored even if it is null. The other functions test for that and then do nothing.
    _weapon = weapon;
    if (!weapon) {
        return Debug::LogError(
            fmt::format("[{}] WeaponBehaviour with DataId '{}' found no matching WeaponBehaviourControllerData on the prefab. The weapon "
                        "stays disabled.",
                        controller.Definition().Name(), module.DataId()));
    }
    auto* ranged = Engine::As<IMaxRelativeRangeVariableOwner>(weapon);
    // Points to the variable inside the weapon, so IsFarAway sees changes of the range without
    // searching for the interface again.
    _range = ranged ? &ranged->MaxRelativeRange() : nullptr;
    if (_range) _readsElsewhere = std::as_bytes(std::span(_range, 1));
    Level::WeaponConfig* config = BehaviourModule().WeaponConfig();
    if (!config) return;
    // The config must be complete before the weapon is initialized with it: first the basic hit
    // modifiers, then the attributes of the enemy, then those of the module.
    config->SetRuntimeHitModifiers(config->BaseHitModifiers());
    config->ApplyAttributes(controller.Definition().Attributes().Attributes(), 1);
    config->ApplyAttributes(BehaviourModule().AttributeSet().Attributes(), 1);
    weapon->Initialize(config, &controller, nullptr);
    // Registered after Initialize, because the constraints of bonuses check the owner.
    if (auto* modifiers = AGame::Service<Orvo::Modifiers::ModifierManager>()) modifiers->AddReceiver(*weapon);
}

// Only connects the animations. The weapon itself is switched on by Behaviour when the enemy may
// fire.
void WeaponBehaviourModuleInstance::OnBehaviourEnabled() {
    AAttachmentController* weapon = WeaponController();
    if (!weapon) return;
    WhileEnabled().Listen(weapon->AnimationSignal(), {this, &WeaponBehaviourModuleInstance::PlayAnimation});
    WhileEnabled().Listen(weapon->AnimationWithCallbackRequested(), {this, &WeaponBehaviourModuleInstance::PlayAnimationWithCallback});
}

void WeaponBehaviourModuleInstance::OnBehaviourDisabled() {
    // Behaviour no longer runs for a disabled module, so the weapon has to be switched off here.
    if (AAttachmentController* weapon = WeaponController()) weapon->DisableBehaviour();
}

void WeaponBehaviourModuleInstance::PlayAnimation(const std::string& key) {
    if (AAnimator* animator = Controller().Animator()) animator->PlayAnimation(key);
}

void WeaponBehaviourModuleInstance::PlayAnimationWithCallback(const std::string& key, const Engine::Action<>& callback) {
    AAnimator* animator = Controller().Animator();
    // If no animation plays, nothing else would run the callback, so it is called at once.
    if (!animator || !animator->PlayAnimation(key, callback)) callback();
}

// An enemy without an active movement counts as stopped.
bool WeaponBehaviourModuleInstance::IsStoppedForAttack() const {
    const AMovementBehaviourModuleInstance* movement = Controller().ActiveMovement();
    return !movement || movement->HasReachedFinalPosition();
}

// Returns true if the hero is certainly out of range. This check only reads the position and the range, so most enemies don't need the slower exact
// check.
bool WeaponBehaviourModuleInstance::IsFarAway() const {
    const RunInstance* run = Controller().Run();
    const PlayerController* hero = run ? run->Player() : nullptr;
    // Without a range or a hero nothing is certain, so MayFire decides.
    if (!_range || !hero) return false;
    // Subtracts the longest front instead of this enemy's own, which makes the distance too short
    // rather than too long. With z = 30, a longest front of 2, the hero's front at 4 and an arena
    // of 40, the result is 0.6, so a range of 0.5 is out of reach. This relies on the current
    // range not exceeding the maximum.
    return (Controller().Position().z - run->Enemies().LongestFront() - hero->GetFrontPosition().z) / run->ArenaSize > *_range;
}

// Weapons without a range may always fire, and so may weapons if there is no hero.
bool WeaponBehaviourModuleInstance::MayFire() const {
    IWeaponAttachmentWithRange* ranged = WeaponWithRange();
    const RunInstance* run = Controller().Run();
    PlayerController* hero = run ? run->Player() : nullptr;
    if (!ranged || !hero) return true;
    // Distances are shares of the arena's size: fronts at 22 and 4 in an arena of 40 give 0.45. An
    // enemy exactly at its range doesn't fire yet.
    if ((Controller().GetFrontPosition().z - hero->GetFrontPosition().z) / run->ArenaSize >= ranged->CurrentRelativeRange()) return false;
    const EnemyDefinition& definition = Controller().Definition();
    // The enemy has to stand still only if both settings are on.
    return !definition.StopMovingWhenInRangeToAttack() || !definition.AttackOnlyAfterStopping() || IsStoppedForAttack();
}

// The quick test of the distance comes first, because it spares most enemies the exact one. Only
// the death of the enemy switches the weapon off here, not a growing distance.
Engine::Task<> WeaponBehaviourModuleInstance::Behaviour() {
    AAttachmentController* weapon = WeaponController();
    if (!weapon) return {};
    if (!Controller().IsAlive()) weapon->DisableBehaviour();
    else if (!IsFarAway() && !weapon->IsBehaviourEnabled() && MayFire()) weapon->EnableBehaviour();
    return {};
}

// Undoes Initialize: the weapon ends first and then stops receiving modifiers.
void WeaponBehaviourModuleInstance::Terminate() {
    AAttachmentController* weapon = WeaponController();
    if (!weapon) return;
    weapon->Terminate();
    if (auto* modifiers = AGame::Service<Orvo::Modifiers::ModifierManager>()) modifiers->RemoveReceiver(*weapon);
}

// These modules contain no others, so each of them appends a single instance.
void CreateAreaEffectBehaviourModule::CreateInstances(Instances& into) { Create<CreateAreaEffectBehaviourModuleInstance>(into); }
void PlayAnimationBehaviourModule::CreateInstances(Instances& into) { Create<PlayAnimationBehaviourModuleInstance>(into); }
void SelfDestructBehaviourModule::CreateInstances(Instances& into) { Create<SelfDestructBehaviourModuleInstance>(into); }
void SpawnUnitBehaviourModule::CreateInstances(Instances& into) { Create<SpawnUnitBehaviourModuleInstance>(into); }
void TargetabilityBehaviourModule::CreateInstances(Instances& into) { Create<TargetabilityBehaviourModuleInstance>(into); }
void WeaponBehaviourModule::CreateInstances(Instances& into) { Create<WeaponBehaviourModuleInstance>(into); }

void CreateAreaEffectBehaviourModule::Describe(Engine::TypeBuilder<CreateAreaEffectBehaviourModule>& type) {
    type.SaveName("CreateAreaEffectBehaviour").Base<AUnitBehaviourModule>();
    type.Fields<&CreateAreaEffectBehaviourModule::AreaEffect, &CreateAreaEffectBehaviourModule::SameEffectForbiddenOnSelf>();
}
void OnDeathBehaviourModule::Describe(Engine::TypeBuilder<OnDeathBehaviourModule>& type) {
    type.SaveName("OnDeathBehaviour").Base<AUnitBehaviourModule>();
    type.Field<&OnDeathBehaviourModule::Behaviours>();
}
void PlayAnimationBehaviourModule::Describe(Engine::TypeBuilder<PlayAnimationBehaviourModule>& type) {
    type.SaveName("PlayAnimationBehaviour").Base<AUnitBehaviourModule>();
    type.Field<&PlayAnimationBehaviourModule::AnimationKey>();
}
void SelfDestructBehaviourModule::Describe(Engine::TypeBuilder<SelfDestructBehaviourModule>& type) {
    type.SaveName("SelfDestructBehaviour").Base<AUnitBehaviourModule>();
    type.Both<&SelfDestructBehaviourModule::DelaySeconds>().AtLeast(0);
}
void SpawnUnitBehaviourModule::Describe(Engine::TypeBuilder<SpawnUnitBehaviourModule>& type) {
    using Self = SpawnUnitBehaviourModule;
    type.SaveName("SpawnUnitBehaviour").Base<AUnitBehaviourModule>();
    type.Field<&Self::UnitDefinition>().Needed("The behaviour spawns nothing. Set a unitDefinition, such as data/enemies/swarmling.");
    // With 0 units, the loop in Batch::Spawn ends at once.
    type.Field<&Self::UnitsToSpawn>().Between(0, 50);
    // With 0, the whole group appears in one go unless the enemy is held.
    type.Field<&Self::DelayBetweenSpawns>().AtLeast(0);
    type.Field<&Self::SpawnRadius>().Between(0, 20);
    type.Fields<&Self::SpawnAngleCenter, &Self::SpawnAngleSpread>();
    // Data that uses one of the former names can still be read.
    type.Field<&Self::Loop>().FormerName("repeats").FormerName("reactivates");
    type.Field<&Self::InitialCooldown>().AtLeast(0);
    type.Field<&Self::Cooldown>().AtLeast(0);
    type.Field<&Self::TweenSpawnPosition>();
    type.Field<&Self::SpawnPositionTweenDuration>().AtLeast(0);
}
void TargetabilityBehaviourModule::Describe(Engine::TypeBuilder<TargetabilityBehaviourModule>& type) {
    type.SaveName("TargetabilityBehaviour").Base<AUnitBehaviourModule>();
    type.BothCapitalized<&TargetabilityBehaviourModule::Targetability>();
    type.BothCapitalized<&TargetabilityBehaviourModule::Delay>().AtLeast(0);
}
void WeaponBehaviourModule::Describe(Engine::TypeBuilder<WeaponBehaviourModule>& type) {
    using Self = WeaponBehaviourModule;
    type.SaveName("WeaponBehaviour").Base<AUnitBehaviourModule>();
    type.BothCapitalized<&Self::_dataId, &Self::_attributeSet>();
    // Without a config, Initialize returns before it sets up the weapon or registers it for
    // modifiers.
    type.Field<&Self::_weaponConfig>().Needed("The enemy has no weapon. Set a weaponConfig, such as { \"$from\": \"parts/blow\" }.");
}
void WeaponBehaviourControllerData::Describe(Engine::TypeBuilder<WeaponBehaviourControllerData>& type) {
    type.Base<AUnitControllerModuleData>();
    // The weapon on the enemy's template, which Initialize gets through ModuleData.
    type.Field<&WeaponBehaviourControllerData::_weaponController>();
}

}  // namespace Entities::Level
