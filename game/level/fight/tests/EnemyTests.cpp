/*
 * Checks the behaviour modules of enemies: attacks, spawning, death, stuns, states, switches,
 * effects and experience. The fixture builds a level with a hero, a spawner, pools and one imp
 * whose modules each test passes in as JSON. Start already enables the imp, so modules that act at
 * once have done so when it returns. Many tests then count blows or enemies after a known time.
 * The imp itself counts as one enemy, also after its death, which is why expected counts are often
 * written as 1 + n.
 */
#include "engine/animation/Animator.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "game/level/fight/area_effects/AAreaEffect.h"
#include "game/level/fight/attachments/RangedWeaponController.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/tests/HeroTest.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/behaviours/AUnitBehaviourModuleInstance.h"
#include "game/level/fight/units/effects/EffectKinds.h"
#include "game/level/fight/units/xp_orbs/XpOrbsController.h"

namespace Entities::Level {
namespace {

// Kills the enemy while it is being enabled.
class FatalModule : public AUnitBehaviourModule {
public:
    // Naming the base lets "FatalModule" stand in a definition's list of behaviours like any other
    // module.
    static void Describe(Engine::TypeBuilder<FatalModule>& type) { type.Base<AUnitBehaviourModule>(); }
    std::string_view Id() const override { return "Fatal"; }
    void CreateInstances(Instances& into) override { Create<Instance>(into); }

private:
    class Instance : public UnitBehaviourOf<FatalModule> {
        // Dies inside the enabling call, while the enemy may still have further modules to enable.
        void OnBehaviourEnabled() override { Controller().Die(); }
    };
};
// Registers the type, so that the "$type" in a test's JSON can be resolved.
const Engine::Described<FatalModule> described;

class Enemies : public HeroTest {
protected:
    // Spawns an enemy with the given behaviour modules in front of the hero.
    void Start(const std::string& modules) {
        // The content has to be written before the scene starts and the definitions are loaded.
        // The hero gets 1000 health so that blows of 1 damage can be counted without killing him.
        content.Write("settings/level.json", R"({"$type": "GameplayGlobalData", "basePlayerMaxHealth": 1000, "playerLayerMask": "hero"})");
        content.Write("hero.json", R"({"$type": "GlobalLayerMask", "layers": 1})");
        content.Write("mite.json", R"({"$type": "EnemyDefinition", "health": 10, "prefab": "body"})");
        content.Write("body.json", R"({"name": "Mite", "components": ["Rigidbody", {"$type": "EnemyController", "rigidbody": "#Mite"}]})");
        // The imp needs no prefab because it already stands in the scene. The mite does, because
        // the spawner makes it from "body".
        content.Write("imp.json", fmt::format(R"({{"$type": "EnemyDefinition", "health": 10, "behaviours": [{}]}})", modules));
        StartScene(
            R"(, "enemySpawnerController": "#Level/Spawner", "levelPoolController": "#Level/Pools")",
            R"(, {"name": "Spawner", "components": [{"$type": "EnemySpawnerController", "spawnRoot": "#Level/Spawner"}]}, {"name": "Pools", "components": ["LevelPools"]}, {"name": "Areas", "components": ["AreaEffectSpawner"]},
                   {"name": "Imp", "position": [0, 0, 1], "components": ["Rigidbody", "EffectsController",
                       {"$type": "EnemyController", "rigidbody": "#Level/Imp", "effectsController": "#Level/Imp", "moduleData": [{"$type": "WeaponBehaviourControllerData", "weaponController": "#Level/Imp/Weapon"}]}],
                    "children": [{"name": "Weapon", "components": ["RangedWeaponController"]}]})");
        StartRun();
        run->Initialize(hero);
        run->ArenaSize = 10;
        pools = &Find<LevelPools>("Pools");
        // Makes a body ready before the imp is enabled, since its modules may spawn a mite during
        // that very call.
        pools->PreloadAsync(Engine::Assets::Load<EnemyDefinition>("mite")->PrefabRef(), 1);
        imp = &Find<EnemyController>("Imp");
        imp->InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("imp"), *run, 100);
        // The imp is in the field before its modules start, so it comes first in the list and
        // whatever it spawns follows.
        imp->EnterField();
        imp->EnableBehaviour();
    }
    // Stuns the enemy for two seconds and waits for one second, `times` times.
    void StunAgainAndAgain(int times) {
        // Each round takes 3 seconds, of which the enemy is awake for 1. Tests use this to tell a
        // paused timer from one that runs on.
        for (int i = 0; i < times; ++i) {
            imp->ToggleStun(true);
            Run(2);
            imp->ToggleStun(false);
            Run(1);
        }
    }
    EnemyController* imp = nullptr;
    LevelPools* pools = nullptr;
};

TEST_F(Enemies, PauseTheirAttackCooldownWhileStunned) {
    Start(
        R"({"$type": "WeaponBehaviourModule", "weaponConfig": {"$type": "RangedWeaponConfig", "targetResolver": {"$type": "PlayerTargetResolver"}, "instantHit": true, "rotateTowardsEnemy": false,
        "weaponRangeAreaType": "Rectangle", "firstShotCooldownOverride": {"isToggled": true, "field": 0.3}}})");
    auto& weapon = *imp->GetObject().GetComponentInChildren<RangedWeaponController>();
    weapon.Damage().SetBaseValue(1);
    weapon.Cooldown().SetBaseValue(2.5f);
    weapon.OverrideRange(1);
    int blows = 0;
    hero->HealthChangedSignal().AddListener([&](float, float) { ++blows; });
    // Six rounds give 6 seconds awake, with blows at 0.3, 2.8 and 5.3. A cooldown of 2.5 that went
    // on during the stuns would be over in every round and allow more. The next 5 seconds add the
    // blows at 7.8 and 10.3.
    StunAgainAndAgain(6);
    EXPECT_EQ(blows, 3);
    Run(5);
    EXPECT_EQ(blows, 5);
}

TEST_F(Enemies, EndABurstWithAnEmptyMagazineAndStartANewOneAfterReloading) {
    Start(
        R"({"$type": "WeaponBehaviourModule", "weaponConfig": {"$type": "RangedWeaponConfig", "targetResolver": {"$type": "PlayerTargetResolver"}, "instantHit": true, "rotateTowardsEnemy": false,
        "weaponRangeAreaType": "Rectangle", "firstShotCooldownOverride": {"isToggled": true, "field": 0}, "burstShotCooldown": 0.1}})");
    auto& weapon = *imp->GetObject().GetComponentInChildren<RangedWeaponController>();
    weapon.Damage().SetBaseValue(1);
    // This cooldown is far longer than the test, so a second burst can only come from the end of
    // reloading.
    weapon.Cooldown().SetBaseValue(100);
    weapon.BurstProjectiles().SetBaseValue(3);
    weapon.MagazineSize().SetBaseValue(2);
    weapon.ReloadTime().SetBaseValue(1);
    weapon.OverrideRange(1);
    int blows = 0;
    hero->HealthChangedSignal().AddListener([&](float, float) { ++blows; });
    weapon.DisableBehaviour();  // restarts the weapon, because the enemy enables it again
    // The checks fall at 0.1, 0.3, 1.0 and 1.5 seconds. Two shots about 0.1 apart empty the
    // magazine although the burst has three. Reloading takes 1 second, then a new burst adds two
    // more shots by 1.5, and the weapon reloads again.
    for (auto [seconds, expected] : {std::pair(0.1, 1), {0.2, 2}, {0.7, 2}, {0.5, 4}}) {
        Run(seconds);
        EXPECT_EQ(blows, expected);
    }
    EXPECT_TRUE(weapon.IsReloading());

    // The animation of reloading must also end if the weapon stops reloading early.
    std::string animations;
    weapon.AnimationSignal().AddListener([&](const std::string& key) { animations += key + " "; });
    // A magazine of one shot ends the reloading at once. The weapon shoots that single shot and
    // has to reload again, all within 0.04 seconds.
    weapon.MagazineSize().SetBaseValue(1);
    Run(0.04);
    EXPECT_EQ(animations, "ReloadEnd Shoot ReloadStart ");
    // Disabling the weapon while it reloads has to report the end as well, or the animation would
    // go on.
    weapon.DisableBehaviour();
    EXPECT_EQ(animations, "ReloadEnd Shoot ReloadStart ReloadEnd ");
}

TEST_F(Enemies, PauseTheirSpawnCooldownWhileStunned) {
    Start(R"({"$type": "SpawnUnitBehaviourModule", "unitDefinition": "mite", "loop": true, "cooldown": 2.5})");
    // The first mite comes as soon as the module is enabled: the imp and one mite.
    EXPECT_EQ(run->Enemies().Count(), 2);
    StunAgainAndAgain(6);
    // Awake time is 6 seconds, so the cooldown of 2.5 ends twice, at 2.5 and 5: 2 + 2 = 4.
    EXPECT_EQ(run->Enemies().Count(), 4);
}

TEST_F(Enemies, PauseTheirSelfDestructDelayWhileStunned) {
    Start(R"({"$type": "SelfDestructBehaviourModule", "delaySeconds": 2.5})");
    // Two rounds last 6 seconds but give only 2 awake, less than the delay of 2.5. The third round
    // brings it to 3.
    StunAgainAndAgain(2);
    EXPECT_TRUE(imp->IsAlive());
    StunAgainAndAgain(1);
    EXPECT_FALSE(imp->IsAlive());
}

TEST_F(Enemies, PauseTheirAnimationWhileStunned) {
    content.Write("steps.json", R"({"$type": "AnimationClip", "length": 1, "loops": true})");
    content.Write("legs.json", R"({"$type": "AnimatorController", "states": [{"name": "Walk", "clip": "steps"}]})");
    Start("");
    auto& legs = imp->GetObject().AddComponent<Engine::Animator>();
    legs.SetController(Engine::Assets::Load<Engine::AnimatorController>("legs"));
    StunAgainAndAgain(2);
    // The normalised time goes on counting through the loops. With a clip of 1 second it equals
    // the seconds awake, 2, and would be near 6 if stuns didn't stop it.
    EXPECT_NEAR(legs.NormalisedTime(), 2, 0.1);
}

TEST_F(Enemies, SpawnUnitsOnDeathEvenIfStunned) {
    Start(
        R"({"$type": "OnDeathBehaviourModule", "behaviours": [{"$type": "SpawnUnitBehaviourModule", "unitDefinition": "mite", "unitsToSpawn": 3}]})");
    // The stun pauses modules, but those that wait for the death must still act.
    imp->ToggleStun(true);
    imp->Die();
    EXPECT_EQ(run->Enemies().Count(), 1 + 3);
}

TEST_F(Enemies, StopSpawningUnitsOnDeathWhenTheLevelEnds) {
    Start(
        R"({"$type": "OnDeathBehaviourModule", "behaviours": [{"$type": "SpawnUnitBehaviourModule", "unitDefinition": "mite", "unitsToSpawn": 3, "delayBetweenSpawns": 0.5}]})");
    imp->Die();
    // Clearing the pools stands for the end of the level. The two mites still due after 0.5 and 1
    // second must not appear.
    pools->ClearAsync();
    int countBefore = run->Enemies().Count();
    Run(2);
    // The count may also fall, because clearing may remove the mite that was already there.
    EXPECT_LE(run->Enemies().Count(), countBefore) << "of three, one was there";
}

TEST_F(Enemies, CreateAnAreaEffectOnlyWhenTheyDie) {
    content.Write("puddle.json", R"({"name": "Puddle", "components": ["HitAreaEffect", {"$type": "SphereCollider", "isTrigger": true}]})");
    Start(R"({"$type": "OnDeathBehaviourModule", "behaviours": [{"$type": "CreateAreaEffectBehaviourModule",
        "areaEffect": {"prefab": "puddle", "config": {"$type": "HitAreaConfig", "duration": 2}}}]})");
    AAreaEffect* puddle = nullptr;
    // Has to listen before the death, since the area is created within Die.
    Find<AreaEffectSpawner>("Areas").AreaEffectSpawnedSignal().AddListener([&](AAreaEffect& area) { puddle = &area; });
    Run(1);
    EXPECT_EQ(puddle, nullptr);
    imp->Die();
    // Ends the test here if there is no area, because the lines below use the pointer.
    ASSERT_NE(puddle, nullptr);
    // The area lasts 2 seconds: it is still there after 1.5 and gone after 2.5.
    Run(1.5);
    EXPECT_TRUE(puddle->IsInitialized()) << "he takes it along";
    Run(1);
    EXPECT_FALSE(puddle->IsInitialized());
}

TEST_F(Enemies, DoNotSpawnTheirOwnKindOnDeath) {
    Start(
        R"({"$type": "OnDeathBehaviourModule", "behaviours": [{"$type": "SpawnUnitBehaviourModule", "unitDefinition": "imp", "unitsToSpawn": 3}]})");
    imp->Die();
    // The module asks for three more imps but none may come, otherwise each death would bring new
    // ones for ever.
    EXPECT_EQ(run->Enemies().Count(), 1);
}

TEST_F(Enemies, DoNotSpawnTheirOwnKindThroughOtherUnitsOnDeath) {
    // The egg would release an imp when it dies, so an imp that leaves eggs would return through
    // them.
    content.Write("egg.json",
                  R"({"$type": "EnemyDefinition", "health": 10, "prefab": "body", "behaviours": [{"$type": "OnDeathBehaviourModule", "behaviours": [
        {"$type": "SpawnUnitBehaviourModule", "unitDefinition": "mite"}, {"$type": "SpawnUnitBehaviourModule", "unitDefinition": "imp"}]}]})");
    Start(
        R"({"$type": "OnDeathBehaviourModule", "behaviours": [{"$type": "SpawnUnitBehaviourModule", "unitDefinition": "egg"}, {"$type": "SpawnUnitBehaviourModule", "unitDefinition": "mite"}]})");
    imp->Die();
    // The egg is left out entirely, although it would also bring a harmless mite. Modules that
    // spawn other units on the same death still work.
    EXPECT_EQ(run->Enemies().Count(), 1 + 1) << "only the mite";
}

TEST_F(Enemies, DoNotSpawnEachOtherWithoutEnd) {
    content.Write(
        "egg.json",
        R"({"$type": "EnemyDefinition", "health": 10, "prefab": "body", "behaviours": [{"$type": "SpawnUnitBehaviourModule", "unitDefinition": "egg"}]})");
    // Each egg spawns the next one while it is being enabled, so without a limit Start would not
    // return. The bound of 20 is loose on purpose: it checks that there is an end, not where it
    // lies.
    Start(R"({"$type": "SpawnUnitBehaviourModule", "unitDefinition": "egg"})");
    EXPECT_LT(run->Enemies().Count(), 20);
}

TEST_F(Enemies, DoNotEnableFurtherModulesIfOneKillsThem) {
    // The spawning module would bring a mite as soon as it was enabled, so a count above 1 shows
    // that enabling went on after the death.
    Start(R"({"$type": "FatalModule", "priority": 1}, {"$type": "SpawnUnitBehaviourModule", "unitDefinition": "mite", "loop": true})");
    Run(5);
    EXPECT_EQ(run->Enemies().Count(), 1);
}

TEST_F(Enemies, EndALoopedGroupWhenItsStateEnds) {
    Start(
        R"({"$type": "StateMachineBehaviourModule", "states": [{"exitCondition": {"$type": "TimeInStateSwitcherCondition", "durationSeconds": 1}, "behaviours": [
        {"$type": "SpawnUnitBehaviourModule", "unitDefinition": "mite", "loop": true, "unitsToSpawn": 5, "delayBetweenSpawns": 0.7}]}, {}]})");
    // Mites come at 0 and 0.7 seconds. The third would be due at 1.4, but the state ends at 1, and
    // neither the rest of the group nor another loop may follow.
    Run(5);
    EXPECT_EQ(run->Enemies().Count(), 1 + 2);
}

TEST_F(Enemies, ContinueThePauseBeforeAGroupInTheirState) {
    Start(R"({"$type": "StateMachineBehaviourModule", "states": [{"behaviours": [
        {"$type": "SpawnUnitBehaviourModule", "unitDefinition": "mite", "loop": true, "initialCooldown": 4, "cooldown": 9}]}]})");
    Run(3);
    // Saves the progress and restores it into the same enemy. After 3 + 1.5 seconds the pause of 4
    // is over and one mite is there. If the pause began again, 1.5 seconds would not be enough.
    imp->ContinueFrom(imp->Progress());
    Run(1.5);
    EXPECT_EQ(run->Enemies().Count(), 1 + 1);
}

// Modules that a switch disables must not run before the first physics step either. Short frames delay this step by several frames.
TEST_F(Enemies, DoNotRunModulesThatASwitchDisables) {
    Start(R"({"$type": "ModuleSwitcherBehaviourModule", "condition": {"$type": "AliveTimeSwitcherCondition", "thresholdSeconds": 1},
        "activeBehavioursIfTrue": [{"$type": "SelfDestructBehaviourModule", "delaySeconds": 0}]})");
    // The self-destruction has no delay, so a single run of the module before the threshold of 1
    // second would kill the imp.
    Run(0.9, 0.003);
    EXPECT_TRUE(imp->IsAlive());
    Run(0.2);
    EXPECT_FALSE(imp->IsAlive());
}

// An inner switch enables one of its two lists of modules. If the outer switch disables it, both lists are disabled.
TEST_F(Enemies, RunOnlyOneBranchOfANestedSwitch) {
    Start(
        R"({"$type": "ModuleSwitcherBehaviourModule", "condition": {"$type": "AliveTimeSwitcherCondition", "thresholdSeconds": 1}, "activeBehavioursIfTrue": [
        {"$type": "ModuleSwitcherBehaviourModule", "condition": {"$type": "AliveTimeSwitcherCondition", "thresholdSeconds": 2},
         "activeBehavioursIfTrue": [{"$type": "TargetabilityBehaviourModule"}], "activeBehavioursIfFalse": [{"$type": "PlayAnimationBehaviourModule"}]}]})");
    // Lists the active modules in their order and leaves out the switches, which are active
    // themselves without belonging to a branch.
    auto active = [&] {
        std::string names;
        for (const auto& module : imp->Behaviours()) {
            if (module->IsActive() && module->Module().Id() != "ModuleSwitcher") names += std::string(module->Module().Id()) + " ";
        }
        return names;
    };
    // The checks fall at 0.5, 1.5 and 2.5 seconds: before the outer threshold, between the two,
    // and after the inner one. In the first, the inner condition is false as well, yet its "false"
    // list must stay off because the outer switch has disabled the inner one.
    Run(0.5);
    EXPECT_EQ(active(), "");
    Run(1);
    EXPECT_EQ(active(), "PlayAnimation ");
    Run(1);
    EXPECT_EQ(active(), "Targetability ");
}

TEST_F(Enemies, AppearWithAnAnimationButNotWhenANightContinues) {
    content.Write("giant.json", R"({"$type": "EnemyDefinition", "health": 10, "prefab": "falling"})");
    content.Write("falling.json", R"({"name": "Giant", "components": ["Rigidbody",
        {"$type": "TweenAnimationController", "segments": [{"$type": "ObjectTweenSegment", "target": "#Giant", "action": {"$type": "ScaleTweenAction", "duration": 1}}]},
        {"$type": "EnemyController", "rigidbody": "#Giant", "spawnAnimation": "#Giant"}]})");
    Start("");
    auto* giant = Engine::Assets::Load<EnemyDefinition>("giant");
    // Two bodies, because each call of isFalling spawns another giant.
    pools->PreloadAsync(giant->PrefabRef(), 2);
    auto& spawner = Find<EnemySpawnerController>("Spawner");
    auto isFalling = [&] {
        return spawner.SpawnEnemy(*run, *giant, {0, 0, 5})->GetComponent<Orvo::Tweening::TweenAnimationController>()->IsPlaying();
    };
    EXPECT_TRUE(isFalling());
    // The result is kept in a variable so that it lives on while the next giant is spawned.
    Engine::Busy restoring = spawner.BeginRestoring();
    EXPECT_FALSE(isFalling());
}

// Otherwise, units that an enemy spawns at the wall would fly through it and jump back.
TEST_F(Enemies, SpawnUnitsOnlyInFrontOfTheWall) {
    content.Write("walker.json",
                  R"({"$type": "EnemyDefinition", "health": 10, "prefab": "body", "behaviours": [{"$type": "SimpleMovementBehaviourModule"}]})");
    // The imp stands at z = 1 and spawns at a distance of 2 in one fixed direction, which would
    // put the walker at z = -1, beyond the wall.
    Start(R"({"$type": "SpawnUnitBehaviourModule", "unitDefinition": "walker", "spawnRadius": 2, "spawnAngleCenter": 180, "spawnAngleSpread": 0})");
    EnemyController* walker = run->Enemies().Enemies()[1];
    // Takes the place of spawning into account too, so a walker that starts too far and then jumps
    // back also fails.
    float nearest = walker->Position().z;
    // Looks at the position after each short step, because the final position would not show a
    // brief flight through the wall.
    for (int step = 0; step < 50; ++step) {
        Run(0.02);
        nearest = std::min(nearest, walker->Position().z);
    }
    EXPECT_NEAR(nearest, -0.05f, 0.01f);
}

TEST_F(Enemies, StayWhereTheyAreIfTheirNextMovementEndsBehindThem) {
    // Below half health the imp walks up to the hero. Otherwise its movement ends at half the
    // arena's size of 10, z = 5, which is already behind the imp at z = 1.
    Start(R"({"$type": "ModuleSwitcherBehaviourModule", "condition": {"$type": "HealthSwitcherCondition", "value": 0.5},
        "activeBehavioursIfTrue": [{"$type": "SimpleMovementBehaviourModule", "minTimeToReachPlayer": 5, "maxTimeToReachPlayer": 5}],
        "activeBehavioursIfFalse": [{"$type": "SimpleMovementBehaviourModule", "stopRelativeDistanceFromPlayer": 0.5}]})");
    // With 10 health it stays at 1 instead of walking back to 5. With 4 of 10 it moves on to 0,
    // and with 10 again it has to remain there.
    for (auto [health, expected] : {std::pair(10, 1.0f), {4, 0.0f}, {10, 0.0f}}) {
        imp->OverrideHealth(static_cast<float>(health));
        Run(1);
        EXPECT_NEAR(imp->Position().z, expected, 0.1f);
    }
}

TEST_F(Enemies, StartNestedModulesAgainInEachState) {
    Start(R"({"$type": "StateMachineBehaviourModule", "loop": true, "states": [
        {"exitCondition": {"$type": "TimeInStateSwitcherCondition", "durationSeconds": 1}},
        {"exitCondition": {"$type": "TimeInStateSwitcherCondition", "durationSeconds": 3}, "behaviours": [
            {"$type": "ModuleSwitcherBehaviourModule", "condition": {"$type": "AliveTimeSwitcherCondition"}, "activeBehavioursIfTrue": [
                {"$type": "SimpleMovementBehaviourModule", "stopRelativeDistanceFromPlayer": 0.5, "minTimeToReachPlayer": 2, "maxTimeToReachPlayer": 2}]},
            {"$type": "StateMachineBehaviourModule", "states": [
                {"exitCondition": {"$type": "TimeInStateSwitcherCondition", "durationSeconds": 2}},
                {"behaviours": [{"$type": "TargetabilityBehaviourModule"}]}]}]}]})");
    // The outer machine spends 1 second in its empty state and then 3 in the next, in a loop of 4
    // seconds.
    Run(2.5);
    EXPECT_EQ(imp->Targetability(), TargetabilityState::Targetable) << "the inner state has lasted for 1.5 seconds";
    // Now the inner machine has run for 2.5 seconds and is past its first state of 2 seconds.
    Run(1);
    EXPECT_EQ(imp->Targetability(), TargetabilityState::Untargetable);
    // At 4.5 seconds the loop is back in its empty state, so the imp can be moved without a
    // movement module working against it.
    Run(1);
    imp->GetTransform().SetPosition({0, 0, 8});
    // At 7 seconds the second state has lasted for 2 again, exactly the time of the movement.
    // Starting anew from 8, it ends at 0.5 * 10 = 5. A module that kept its first start or its old
    // time would end elsewhere.
    Run(2.5);
    EXPECT_NEAR(imp->Position().z, 5, 0.1f);
}

// Melee attacks are weapons too, but only enemies that shoot get a higher priority.
TEST_F(Enemies, GetNoTargetPriorityForMeleeWeapons) {
    Start(R"({"$type": "WeaponBehaviourModule", "weaponConfig": {"$type": "RangedWeaponConfig", "instantHit": true}})");
    EXPECT_EQ(run->Enemies().Entries()[0].priority, 0);
    // One of the archer's two weapons hits instantly and the other doesn't. The second one is
    // enough for the priority of 1, wherever it stands in the list.
    content.Write("archer.json", R"({"$type": "EnemyDefinition", "health": 10, "behaviours": [
        {"$type": "WeaponBehaviourModule", "weaponConfig": {"$type": "RangedWeaponConfig", "instantHit": true}},
        {"$type": "WeaponBehaviourModule", "weaponConfig": {"$type": "RangedWeaponConfig"}}]})");
    // Reuses the imp as a pool would: it is despawned before it gets another definition. The field
    // is cleared so that entry 0 is the archer and not the entry from the imp's first life.
    imp->OnDespawned();
    imp->InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("archer"), *run, 100);
    run->Enemies().Clear();
    imp->EnterField();
    EXPECT_EQ(run->Enemies().Entries()[0].priority, 1);
}

TEST_F(Enemies, RecoverWhenTheirStatusEffectsEnd) {
    for (const char* effect : {"Speed", "DamageTaken", "DamageOverTime", "HealthRegen"})
        content.Write(fmt::format("{}.json", effect), fmt::format(R"({{"$type": "{}EffectTypeDefinition"}})", effect));
    Start("");
    auto apply = [&](const char* effect, std::shared_ptr<AEffectConfig> config) {
        imp->EffectsController()->ApplyEffect(*Engine::Assets::Load<AEffectTypeDefinition>(effect), std::move(config));
    };
    // The effects share this one object for their duration, so the time that has passed must be
    // kept per applied effect and not in here.
    auto twoSeconds = std::make_shared<DurationEffectExpiration>(2);
    float speed = imp->MovementSpeed();
    apply("Speed", std::make_shared<SpeedEffectConfig>(twoSeconds, 0.5f));
    apply("DamageTaken", std::make_shared<DamageTakenEffectConfig>(twoSeconds, 3));
    // Checks just before and just after the 2 seconds. The speed has to return to exactly its old
    // value.
    Run(1.9);
    EXPECT_EQ(imp->MovementSpeed(), speed / 2);
    imp->TakeDamage(1);
    // The damage of 1 is tripled while the effect lasts, which leaves 7, and counts once
    // afterwards, which leaves 6.
    EXPECT_EQ(imp->CurrentHealth(), 10 - 3);
    Run(0.2);
    EXPECT_EQ(imp->MovementSpeed(), speed);
    imp->TakeDamage(1);
    EXPECT_EQ(imp->CurrentHealth(), 10 - 3 - 1);

    auto healing = std::make_shared<HealthRegenEffectConfig>(twoSeconds);
    // 10 percent of 10 health is 1 per second. After 1.5 seconds one whole point has been added,
    // not one and a half.
    healing->HealthPercentagePerSecond = 10;
    apply("HealthRegen", healing);
    Run(1.5);
    EXPECT_EQ(imp->CurrentHealth(), 6 + 1);
    // Lets the healing run out, so it can't hide damage in the next part.
    Run(5);

    imp->OverrideHealth(10);
    for (int i = 0; i < 2; ++i) {  // burns from 0 to 2 seconds, and from 1 to 3 seconds
        auto burning = std::make_shared<DamageOverTimeEffectConfig>(twoSeconds);
        burning->ApplyInterval = 0.8f;
        burning->Attack.BaseDamage = 1;
        apply("DamageOverTime", burning);
        Run(1);
    }
    Run(5);
    // Together both burns cover 0 to 3 seconds. Ticks every 0.8 seconds on one common clock fall
    // at 0.8, 1.6 and 2.4, so 3 health is lost. Two burns with separate clocks would tick twice
    // each and take 4.
    EXPECT_EQ(imp->CurrentHealth(), 10 - 3);
}

TEST_F(Enemies, GrantExperienceInEachLifeEvenIfThereAreTooManyOrbs) {
    content.Write("wisp.json", R"({"$type": "EnemyDefinition", "health": 10, "xpReward": 5})");
    content.Write("orb.json", R"({"components": ["XpOrb"]})");
    content.Write("orbs.json",
                  R"({"name": "Orbs", "components": [{"$type": "XpOrbsController", "orbPrefab": "orb", "orbsRoot": "#Orbs", "maxActiveOrbs": 2}]})");
    Start("");
    auto& orbs = *Engine::Instantiate(Engine::Assets::GetTemplate("orbs")).GetComponent<XpOrbsController>();
    // Set before the first new life, so it also checks that being despawned and initialized again
    // restores the reward. Otherwise the sum would be 0.
    imp->GrantsXpReward = false;  // another enemy has called this one
    for (int life = 0; life < 3; ++life) {
        imp->OnDespawned();
        imp->InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("wisp"), *run, 100);
        imp->Die();
    }
    // Three deaths give 5 each but only 2 orbs may exist, so the experience of the third has to be
    // kept somewhere other than in a new orb.
    EXPECT_EQ(orbs.UncollectedXp(), 3 * 5);
}

}  // namespace
}  // namespace Entities::Level
