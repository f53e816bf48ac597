#include "game/level/fight/field/WorldBounds.h"
#include "game/level/fight/lasers/LaserWeapons.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/tests/HeroTest.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/PlayerAttachments.h"

namespace Entities::Level {
namespace {

TEST_F(HeroTest, ABeamLastsForAllItsHitsAlsoThoseOfBonuses) {
    content.Write("beam.json", R"({"$type": "PlayerAttachmentDefinition", "uniqueID": "beam", "config": {"$type": "TrackingLaserWeaponConfig",
        "targetResolver": {"$type": "StaticTargetResolver", "targetOffset": {"x": 0, "y": 0, "z": 3}}}})");
    StartRun();  // where there is no screen for it, it never gets any further
    StartScene("", R"(, {"name": "Weapon", "components": ["TrackingLaserWeaponController"]})");
    auto& laser = Find<TrackingLaserWeaponController>("Weapon");
    int ended = 0;
    laser.ActionCompleted().AddListener([&](AAttachmentController&) { ++ended; });
    auto& config = *Engine::As<TrackingLaserWeaponConfig>(Engine::Assets::Load<PlayerAttachmentDefinition>("beam")->Config());
    config.TotalHits = 2;
    config.DamageFrequency = 0.1f;
    laser.Initialize(&config, hero, nullptr);
    laser.TotalHits().SetBaseValue(5);
    laser.EnableBehaviour();
    Run(0.38);
    EXPECT_EQ(ended, 0);
    Run(0.2);
    EXPECT_EQ(ended, 1);
}

TEST_F(HeroTest, ABeamAimedByHandEndsAtTheFirstOnItsLine) {
    content.Write("settings/level.json", R"({"$type": "GameplayGlobalData", "groundEnemyLayerMask": "ground"})");
    content.Write("ground.json", R"({"$type": "GlobalLayerMask", "layers": 512})");
    content.Write("imp.json", R"({"$type": "EnemyDefinition", "health": 1000})");
    content.Write("beam.json", R"({"$type": "PlayerAttachmentDefinition", "uniqueID": "beam", "config": {"$type": "TrackingLaserWeaponConfig",
        "targetResolver": {"$type": "StaticTargetResolver", "targetOffset": {"x": 0, "y": 0, "z": 30}}}})");
    StartRun();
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

TEST_F(HeroTest, WhoeverLeavesTheWorldDies) {
    content.Write("imp.json", R"({"$type": "EnemyDefinition", "health": 10})");
    StartRun();
    StartScene("", R"(, {"name": "Edge", "position": [0, 0, 30], "components": ["WorldEnemyBound", {"$type": "BoxCollider", "isTrigger": true, "size": [20, 20, 10]}]}
        , {"name": "Imp", "position": [0, 0, 24.6], "components": ["Rigidbody", "EnemyController", {"$type": "SphereCollider", "radius": 0.5}]})");
    auto& imp = Find<EnemyController>("Imp");
    imp.InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("imp"), *CurrentLevel::Run(), 100);
    Run(0.1);
    EXPECT_TRUE(imp.IsAlive());  // it only touches the edge
    imp.GetTransform().SetPosition({0, 0, 26});
    Run(0.1);
    EXPECT_FALSE(imp.IsAlive());
}

}  // namespace
}  // namespace Entities::Level
