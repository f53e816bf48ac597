/*
 * Tests which enemies a laser hits, how long its beam lasts and how it turns, and also the flight
 * of a ballistic shell and the death of enemies at the edge of the world. The tests write their
 * definitions as JSON, start a run and then the scene, initialize the enemies, and finally
 * initialize and enable the weapon. From then on they just advance the time and compare health,
 * positions or counters. The run has to come before the scene, because weapons look for targets in
 * the current run.
 */
#include "game/level/fight/field/WorldBounds.h"
#include "game/level/fight/lasers/LaserWeapons.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/tests/HeroTest.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/PlayerAttachments.h"

namespace Entities::Level {
namespace {

TEST_F(HeroTest, ALaserLastsForAllItsHitsIncludingBonusHits) {
    content.Write("beam.json", R"({"$type": "PlayerAttachmentDefinition", "uniqueID": "beam", "config": {"$type": "TrackingLaserWeaponConfig",
        "targetResolver": {"$type": "StaticTargetResolver", "targetOffset": {"x": 0, "y": 0, "z": 3}}}})");
    StartRun();  // weapons only find targets during a run
    StartScene("", R"(, {"name": "Weapon", "components": ["TrackingLaserWeaponController"]})");
    auto& laser = Find<TrackingLaserWeaponController>("Weapon");
    int ended = 0;
    laser.ActionCompleted().AddListener([&](AAttachmentController&) { ++ended; });
    auto& config = *Engine::As<TrackingLaserWeaponConfig>(Engine::Assets::Load<PlayerAttachmentDefinition>("beam")->Config());
    // The loaded config itself is changed, which has to happen before the weapon receives it in
    // Initialize.
    config.TotalHits = 2;
    config.DamageFrequency = 0.1f;
    laser.Initialize(&config, hero, nullptr);
    // The config still says 2 hits, so the beam has to go by the current value of this stat. With
    // a hit each 0.1 seconds, 2 hits would be over after about 0.2 seconds, well before the first
    // check at 0.38. The 5 hits take up to about 0.5 seconds and are over by the second check at
    // 0.58.
    laser.TotalHits().SetBaseValue(5);
    laser.EnableBehaviour();
    Run(0.38);
    EXPECT_EQ(ended, 0);
    Run(0.2);
    EXPECT_EQ(ended, 1);
}

TEST_F(HeroTest, ALaserAimedAtAPointHitsOnlyTheFirstEnemy) {
    // This replaces the whole settings file from HeroTest, so the hero's health and the aim target
    // prefab aren't set in this test. The mask of 512 = 1 << 9 selects layer 9, on which the
    // enemies are placed.
    content.Write("settings/level.json", R"({"$type": "GameplayGlobalData", "groundEnemyLayerMask": "ground"})");
    content.Write("ground.json", R"({"$type": "GlobalLayerMask", "layers": 512})");
    content.Write("imp.json", R"({"$type": "EnemyDefinition", "health": 1000})");
    content.Write("beam.json", R"({"$type": "PlayerAttachmentDefinition", "uniqueID": "beam", "config": {"$type": "TrackingLaserWeaponConfig",
        "targetResolver": {"$type": "StaticTargetResolver", "targetOffset": {"x": 0, "y": 0, "z": 30}}}})");
    StartRun();
    // The aim point at z = 30 lies behind both enemies, so the beam crosses Near at 4 and Far at
    // 7. Far comes first in the scene, so that a laser which took the enemies in their order of
    // creation instead of by distance would fail.
    StartScene("", R"(, {"name": "Weapon", "components": ["TrackingLaserWeaponController"]}
        , {"name": "Far", "layer": 9, "position": [0, 0, 7], "components": ["EnemyController", {"$type": "SphereCollider", "radius": 0.5}]}
        , {"name": "Near", "layer": 9, "position": [0, 0, 4], "components": ["EnemyController", {"$type": "SphereCollider", "radius": 0.5}]})");
    for (const char* imp : {"Far", "Near"})
        Find<EnemyController>(imp).InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("imp"), *CurrentLevel::Run(), 100);
    Run(0.1);
    auto& laser = Find<TrackingLaserWeaponController>("Weapon");
    laser.Initialize(Engine::Assets::Load<PlayerAttachmentDefinition>("beam")->Config(), hero, nullptr);
    laser.EnableBehaviour();
    Run(2);
    EXPECT_LT(Find<EnemyController>("Near").CurrentHealth(), 1000);
    EXPECT_EQ(Find<EnemyController>("Far").CurrentHealth(), 1000);
}

TEST_F(HeroTest, ALaserFacesItsTargetWhenItFires) {
    content.Write("settings/level.json", R"({"$type": "GameplayGlobalData", "groundEnemyLayerMask": "ground"})");
    content.Write("ground.json", R"({"$type": "GlobalLayerMask", "layers": 512})");
    content.Write("imp.json", R"({"$type": "EnemyDefinition", "health": 1000})");
    content.Write("ray.json", R"({"$type": "PlayerAttachmentDefinition", "uniqueID": "ray", "config": {"$type": "DirectionalLaserWeaponConfig",
        "targetResolver": {"$type": "ClosestEnemyResolver"}}})");
    StartRun();
    // The imp stands 45 degrees to the right and 4 units away from the z axis, with a radius of
    // 0.5. A beam fired straight ahead would miss it, so any loss of health proves that the weapon
    // has turned.
    StartScene("", R"(, {"name": "Weapon", "components": ["DirectionalLaserWeaponController"]}
        , {"name": "Imp", "layer": 9, "position": [4, 0, 4], "components": ["EnemyController", {"$type": "SphereCollider", "radius": 0.5}]})");
    run->ArenaSize = 20;
    auto& imp = Find<EnemyController>("Imp");
    imp.InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("imp"), *run, 100);
    // This weapon has to find the imp by itself, so the imp must have entered the field. The fixed
    // aim point in the test above didn't need that.
    imp.EnterField();
    Run(0.1);
    auto& laser = Find<DirectionalLaserWeaponController>("Weapon");
    laser.Initialize(Engine::Assets::Load<PlayerAttachmentDefinition>("ray")->Config(), hero, nullptr);
    laser.EnableBehaviour();
    Run(0.2);  // the cooldown is over from the start, so that the laser has no time to turn slowly
    EXPECT_LT(imp.CurrentHealth(), 1000);
}

TEST_F(HeroTest, ALaserTurnsToAnotherEnemyIfItsTargetDiesJustBeforeTheBeam) {
    content.Write("settings/level.json", R"({"$type": "GameplayGlobalData", "groundEnemyLayerMask": "ground"})");
    content.Write("ground.json", R"({"$type": "GlobalLayerMask", "layers": 512})");
    content.Write("imp.json", R"({"$type": "EnemyDefinition", "health": 1000})");
    content.Write("beam.json", R"({"$type": "PlayerAttachmentDefinition", "uniqueID": "beam", "config": {"$type": "TrackingLaserWeaponConfig",
        "targetResolver": {"$type": "ClosestEnemyResolver"}, "rotationDurationPer180Degrees": 0}})");
    StartRun();
    // Near is 4 units away and Far about 7.2, the root of 6 * 6 + 4 * 4, so the laser chooses Near
    // first. Far lies about 56 degrees to the side, where a beam towards Near can't reach it.
    StartScene("", R"(, {"name": "Weapon", "components": ["TrackingLaserWeaponController"]}
        , {"name": "Near", "layer": 9, "position": [0, 0, 4], "components": ["EnemyController", {"$type": "SphereCollider", "radius": 0.5}]}
        , {"name": "Far", "layer": 9, "position": [6, 0, 4], "components": ["EnemyController", {"$type": "SphereCollider", "radius": 0.5}]})");
    for (const char* name : {"Near", "Far"}) {
        auto& imp = Find<EnemyController>(name);
        imp.InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("imp"), *run, 100);
        imp.EnterField();
    }
    Run(0.1);
    auto& laser = Find<TrackingLaserWeaponController>("Weapon");
    // The weapon asks for an animation before the beam and continues when done is called. Killing
    // Near in between leaves the laser without its target at the last moment. done must be called,
    // or the weapon would keep waiting for the animation.
    laser.AnimationWithCallbackRequested().AddListener([&](const std::string&, const Engine::Action<>& done) {
        Find<EnemyController>("Near").Die();
        done();
    });
    laser.Initialize(Engine::Assets::Load<PlayerAttachmentDefinition>("beam")->Config(), hero, nullptr);
    laser.EnableBehaviour();
    Run(0.6);
    EXPECT_LT(Find<EnemyController>("Far").CurrentHealth(), 1000);
}

TEST_F(HeroTest, AShellLandsAtItsInitialAimPointIfItsTargetDies) {
    content.Write("imp.json", R"({"$type": "EnemyDefinition", "health": 10})");
    content.Write(
        "shell.json",
        R"({"name": "Shell", "components": ["Rigidbody", {"$type": "BallisticProjectile", "rigidbody": "#Shell:Rigidbody", "minFlightDuration": 1}]})");
    StartRun();
    StartScene(
        "",
        R"(, {"name": "Weapon", "components": ["TrackingLaserWeaponController"]}, {"name": "Imp", "position": [0, 0, 5], "components": ["EnemyController"]})");
    auto& imp = Find<EnemyController>("Imp");
    imp.InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("imp"), *run, 100);
    auto& shell = Engine::Instantiate(*Engine::Assets::GetTemplate("shell").GetComponent<AProjectile>(), {0, 0, 0}, {1, 0, 0, 0});
    // The laser weapon just serves as the owner of the shell; it is never initialized or enabled.
    shell.Initialize(Find<TrackingLaserWeaponController>("Weapon"), &imp, {}, 5, nullptr);
    // The imp moves after the launch. Halfway through the flight of 1 second the shell has
    // followed it halfway to the side: 0.5 * 4 = 2.
    imp.GetTransform().SetPosition({4, 0, 5});
    Run(0.5);
    float x = shell.GetTransform().Position().x;
    EXPECT_NEAR(x, 2, 0.1f);
    // Without its target the shell turns back to the point where the imp stood at launch, x = 0.
    // It has to get there gradually during the rest of the flight, so its position right after the
    // death must stay close to the last one.
    imp.Die();
    Run(0.02);
    EXPECT_NEAR(shell.GetTransform().Position().x, x, 0.1f) << "The shell must not jump";
    Run(0.5);
    EXPECT_NEAR(shell.GetTransform().Position().x, 0, 0.01f);
}

TEST_F(HeroTest, AnEnemyThatLeavesTheWorldDies) {
    content.Write("imp.json", R"({"$type": "EnemyDefinition", "health": 10})");
    StartRun();
    // The trigger is 10 deep around z = 30, so it begins at 25. The imp at 24.6 with a radius of
    // 0.5 reaches 25.1 and touches it, while its centre is still outside. At 26 the centre is
    // inside and the imp dies.
    StartScene(
        "",
        R"(, {"name": "Edge", "position": [0, 0, 30], "components": ["WorldEnemyBound", {"$type": "BoxCollider", "isTrigger": true, "size": [20, 20, 10]}]}
        , {"name": "Imp", "position": [0, 0, 24.6], "components": ["Rigidbody", "EnemyController", {"$type": "SphereCollider", "radius": 0.5}]})");
    auto& imp = Find<EnemyController>("Imp");
    imp.InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("imp"), *CurrentLevel::Run(), 100);
    Run(0.1);
    EXPECT_TRUE(imp.IsAlive());  // the enemy touches the trigger at the edge of the world, but its centre isn't inside the trigger yet
    imp.GetTransform().SetPosition({0, 0, 26});
    Run(0.1);
    EXPECT_FALSE(imp.IsAlive());
}

}  // namespace
}  // namespace Entities::Level
