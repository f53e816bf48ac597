/*
 * Checks how brains move an enemy from z = 10 towards the hero, and whether the positions they
 * predict match the real ones. The fixture places one imp whose components each test supplies as
 * JSON, then creates a run for the hero. A test initializes the enemy before its brain, enables
 * the behaviour and lets time pass with Run. Expected places follow from speed times seconds, so
 * the numbers in the JSON and in the checks belong together.
 */
#include "engine/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/tests/HeroTest.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/behaviours/Brains.h"

namespace Entities::Level {
namespace {

class Brains : public HeroTest {
protected:
    // The components are spliced into the JSON after "Rigidbody". As an inserted argument they are
    // not parsed by fmt, so callers write single braces there unless they format the text
    // themselves. The imp is turned by 180 degrees because it starts at z = 10 and has to walk
    // towards smaller z.
    void Start(const std::string& components) {
        content.Write("imp.json", R"({"$type": "EnemyDefinition", "health": 10})");
        StartScene(
            "", fmt::format(R"(, {{"name": "Imp", "position": [3, 0, 10], "rotation": [0, 180, 0], "components": ["Rigidbody", {}]}})", components));
        run = std::make_shared<RunInstance>(nullptr);
        run->Initialize(hero);
    }
    Engine::Vector3 Place() const { return level->FindChild("Imp")->GetTransform().Position(); }
    std::shared_ptr<RunInstance> run;
};

TEST_F(Brains, TheSimpleBrainStopsInFrontOfTheHero) {
    Start(
        R"({"$type": "SimpleMoveBrainController", "rigidbody": "#Level/Imp", "speed": 2, "acceleration": 1000, "moveDistanceFromPlayerSafeBuffer": -1})");
    auto& brain = Find<SimpleMoveBrainController>("Imp");
    brain.Initialize(*run);
    brain.EnableBehaviour();
    // Enabling twice must not double the speed: 2 seconds at speed 2 still lead from 10 to 6.
    brain.EnableBehaviour();
    Run(2);
    EXPECT_NEAR(Place().z, 6, 0.1f);
    // Without a stop, 5 more seconds would lead to 6 - 10 = -4. The brain has to halt at exactly z
    // = 1 and keep x at 3.
    Run(5);
    EXPECT_EQ(Place(), Engine::Vector3(3, 0, 1));
}

TEST_F(Brains, TheModularBrainSlowsDownBeforeItsDestination) {
    Start(R"("EnemyController", {"$type": "BrainController", "brainModules": [{"$type": "StraigthNavigationBrainModule", "speed": 2}]})");
    auto& enemy = Find<EnemyController>("Imp");
    enemy.InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("imp"), *run, 100);
    auto& brain = Find<BrainController>("Imp");
    brain.Initialize(enemy);
    brain.EnableBehaviour();
    Run(2);
    EXPECT_NEAR(Place().z, 6, 0.1f);
    // One second ahead at speed 2 is 6 - 2 = 4. Nine seconds ahead would be -12, so the prediction
    // has to end at the destination, 1.
    EXPECT_NEAR(brain.GetPositionInTime(1).z, 4, 0.1f);
    EXPECT_NEAR(brain.GetPositionInTime(9).z, 1, 0.01f);
    Run(12);
    EXPECT_NEAR(Place().z, 1, 0.1f);
    brain.DisableBehaviour();
    // A disabled brain must leave the enemy where others put it, hence the exact comparison after
    // one second.
    enemy.GetTransform().SetPosition({0, 0, 9});
    Run(1);
    EXPECT_EQ(Place().z, 9);
}

// The parameter is the type name of a navigation module, optionally followed by further JSON
// fields. It is inserted right after "$type", which is why that key comes last in the module.
class Ways : public Brains, public testing::WithParamInterface<const char*> {};

TEST_P(Ways, UseTheTimeScaleAndTheSpeedOfTheirEnemy) {
    Start(fmt::format(R"("EnemyController", {{"$type": "BrainController", "brainModules": [{{"speed": 1, "$type": {}}}]}})", GetParam()));
    auto& enemy = Find<EnemyController>("Imp");
    enemy.InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("imp"), *run, 100);
    auto& brain = Find<BrainController>("Imp");
    brain.Initialize(enemy);
    brain.EnableBehaviour();
    // Frames of 0.01 seconds show that the distance depends on the time and not on the number of
    // frames: 10 - 1 = 9.
    Run(1, 0.01);
    EXPECT_NEAR(Place().z, 9, 0.1f) << "however many frames there are";
    Engine::Time::SetScale(0);
    Run(1);
    EXPECT_NEAR(Place().z, 9, 0.1f) << "while the player chooses a card";
    // At double time, one second of frames counts as two: 9 - 2 = 7.
    Engine::Time::SetScale(2);
    Run(1);
    EXPECT_NEAR(Place().z, 7, 0.1f);
    Engine::Time::SetScale(1);
    // The enemy's movement speed multiplies the module's speed. With 1 * 0.5, two seconds lead
    // from 7 to 6, both in the prediction and in the real movement.
    enemy.MovementSpeed().SetBaseValue(0.5f);
    EXPECT_NEAR(brain.GetPositionInTime(2).z, 6, 0.1f);
    Run(2);
    EXPECT_NEAR(Place().z, 6, 0.1f);
    enemy.MovementSpeed().SetBaseValue(1);
    Run(20);
    EXPECT_NEAR(brain.GetPositionInTime(1).z, Place().z, 0.05f) << "Shots must not miss an enemy that hovers in front of the hero";
}
INSTANTIATE_TEST_SUITE_P(All, Ways,
                         testing::Values(R"("BasicNavigationModule")", R"("SteeringNavigationBrainModule", "radiansPerSecond": 1000)",
                                         R"("StraigthNavigationBrainModule")"));

TEST_F(Brains, MoveTheEnemyUnlessItIsStunnedOrDead) {
    // Here the enemy enables its brain through a behaviour module, so the test calls
    // EnableBehaviour on the enemy instead of the brain.
    content.Write("bug.json", R"({"$type": "EnemyDefinition", "health": 10, "behaviours": [{"$type": "BrainBehaviourModule"}]})");
    Start(
        R"({"$type": "EnemyController", "rigidbody": "#Level/Imp"}, {"$type": "BrainController", "brainModules": [{"$type": "StraigthNavigationBrainModule", "speed": 2}]})");
    auto& enemy = Find<EnemyController>("Imp");
    enemy.InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("bug"), *run, 100);
    enemy.EnableBehaviour();
    Run(1);
    EXPECT_NEAR(Place().z, 8, 0.1f);
    EXPECT_NEAR(enemy.GetPositionInTime(1).z, 6, 0.1f);
    // The stunned second adds no distance. The imp stays at 8 and goes on to 6 in the second after
    // it.
    enemy.ToggleStun(true);
    Run(1);
    EXPECT_NEAR(Place().z, 8, 0.1f);
    enemy.ToggleStun(false);
    Run(1);
    EXPECT_NEAR(Place().z, 6, 0.2f);
    // At a constant 4 per second the push would carry the imp 8 to the side in two seconds. It has
    // to fade out after about 1.
    enemy.Rigidbody()->Velocity = {4, 0, 0};
    Run(2);
    EXPECT_NEAR(Place().x, 3 + 1, 0.2f) << "a push slows down";
    enemy.GetTransform().SetPosition({0, 0, 6});
    enemy.Die();
    Run(1);
    EXPECT_NEAR(Place().z, 6, 0.2f);
}

TEST_F(Brains, DodgeEvenIfTheirSpeedBeginsAtZero) {
    // Lists the navigation settings beside the level settings. This has to be written before
    // Start, which loads the scene.
    content.Write("GlobalData.json", R"({"$type": "GlobalData", "registeredDataSheets": [
        {"type": "GameplayGlobalData", "asset": "settings/level"}, {"type": "UnitNavigationConfig", "asset": "settings/navigation"}]})");
    // The curve is 0 at time 0, so a dodge begins without any speed. An implementation that takes
    // zero speed for the end of the dodge would not move at all.
    content.Write("settings/navigation.json",
                  R"({"$type": "UnitNavigationConfig", "dodgeSmoothCurve": [{"time": 0, "value": 0}, {"time": 1, "value": 1}]})");
    content.Write("arrow.json",
                  R"({"name": "Arrow", "position": [3, 0, 10], "components": ["Rigidbody", {"$type": "SphereCollider", "isTrigger": true},
        {"$type": "SimpleProjectile", "rigidbody": "#Arrow"}]})");
    Start(R"("EnemyController", {"$type": "SphereCollider", "isTrigger": true}, {"$type": "BrainController", "brainModules": [
        {"$type": "DodgeBrainModule", "dodgeSpeed": 5, "dodgeDistance": 2, "detector": "#Level/Imp"}]})");
    auto& enemy = Find<EnemyController>("Imp");
    enemy.InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("imp"), *run, 100);
    auto& brain = Find<BrainController>("Imp");
    brain.Initialize(enemy);
    brain.EnableBehaviour();
    // The arrow appears at the imp's own position, inside its trigger, so the detector notices it
    // at once. The mask has all bits set, so no layer is left out.
    Engine::Instantiate(Engine::Assets::GetTemplate("arrow")).GetComponent<AProjectile>()->CollisionMask = ~0u;
    Run(3);
    // The imp may dodge to either side, so the distance from x = 3 counts, not its sign.
    EXPECT_NEAR(std::abs(Place().x - 3), 2, 0.1f);
}

}  // namespace
}  // namespace Entities::Level
