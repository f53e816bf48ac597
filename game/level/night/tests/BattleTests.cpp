/*
 * Runs small battles against real enemies, spawners and modifiers, mostly built from JSON written
 * by the tests themselves. Start() sets up a hero, one imp and a run on a level whose hooks throw,
 * then enters the battle state; tests of other stages skip it and build their own scene and run.
 * Simulated time passes in Run(), so effects are checked after a Run() long enough for them.
 * Assets have to be written before they are loaded by name, and an enemy takes up new modifiers
 * when it is initialized again.
 */
#include "engine/json/JsonSerializer.h"
#include "engine/physics/Collider.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/draft/mutators/LevelMutatorManager.h"
#include "game/level/fight/attributes/StatModifiers.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/flow/LevelDifficultyScaling.h"
#include "game/level/fight/flow/LevelFlow.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/flow/SpawnAnticipation.h"
#include "game/level/fight/hit_modifiers/AHitModifier.h"
#include "game/level/fight/hit_modifiers/Hits.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/tests/HeroTest.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/GameplayEvents.h"
#include "game/level/fight/units/behaviours/AUnitBehaviourModuleInstance.h"

namespace Entities::Level {
namespace {

// A level with one wave without enemies.
class ShortNight : public StageLevelContext {
public:
    ShortNight() {
        // The battle has to cope with the missing preset at index 0. The real wave lasts 0.1
        // seconds, well within the one second that the tests of victory and defeat run before
        // anyone dies.
        flow.WavePresets = {nullptr, std::make_shared<WavePreset>()};  // the first wave is null
        flow.WavePresets[1]->Duration = 0.1f;
    }
    ALevelFlowDefinition* LevelFlowDefinition() const override { return const_cast<ClassicLevelFlowDefinition*>(&flow); }
    // The cast selects one of the two hook interfaces. A direct conversion would be ambiguous if
    // both bring their own IRunLifecycleHook base.
    std::vector<IRunLifecycleHook*> RunLifecycleHooks() const override { return {static_cast<IRunStartingHook*>(const_cast<Hook*>(&hook))}; }

    // Both callbacks throw, so a battle that is still decided correctly shows that a failing hook
    // doesn't stop the run.
    struct Hook : Engine::Tracked, IRunStartingHook, IBattleExitingHook {
        void OnRunStarting(RunInstance&) override { throw std::runtime_error("no"); }
        void OnBattleExiting(RunInstance&) override { throw std::runtime_error("no"); }
    } hook;
    ClassicLevelFlowDefinition flow;
};

// Throws in every function.
class BrokenModule : public AUnitBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<BrokenModule>& type) { type.Base<AUnitBehaviourModule>(); }
    std::string_view Id() const override { return "Broken"; }
    void CreateInstances(Instances& into) override { Create<Instance>(into); }

private:
    struct Instance : AUnitBehaviourModuleInstance {
        void OnBehaviourEnabled() override { throw std::runtime_error("no"); }
        Engine::Task<> Behaviour() override { throw std::runtime_error("no"); }
        void OnUnitDied() override { throw std::runtime_error("no"); }
        void OnBehaviourDisabled() override { throw std::runtime_error("no"); }
        void Terminate() override { throw std::runtime_error("no"); }
    };
};
// Registers the type during static initialization, so that "$type": "BrokenModule" can be resolved
// when a test loads its JSON.
const Engine::Described<BrokenModule> broken;

class Battles : public HeroTest {
protected:
    // The argument is pasted between the brackets of the "behaviours" array, so it must be empty
    // or valid JSON for its elements. The battle state is entered last, when the hero, the run and
    // the imp on the field are ready for it.
    void Start(const std::string& impsModules = "") {
        content.Write("imp.json", R"({"$type": "EnemyDefinition", "health": 10, "behaviours": [)" + impsModules + "]}");
        StartScene(R"(, "stateController": "#Level/States", "enemySpawnerController": "#Level/Spawner", "gridController": "#Level/Grid")", R"(
            , {"name": "States", "components": [{"$type": "LevelStateController", "levelSceneHandler": "#Level", "states": [{"$type": "BattleLevelState"}]}]}
            , {"name": "Spawner", "components": ["EnemySpawnerController"]}, {"name": "Grid", "components": ["GridController"]}
            , {"name": "Imp", "position": [0, 0, 9], "components": ["SphereCollider", "EnemyController"]})");
        run = std::make_shared<RunInstance>(std::make_shared<ShortNight>());
        run->Initialize(hero);
        imp = &Find<EnemyController>("Imp");
        // The last argument is the value that the test of thrown enemies passes as the edge of the
        // arena. Here 100 lies far beyond the imp, which stands at z = 9.
        imp->InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("imp"), *run, 100);
        imp->EnterField();
        // Takes the imp off the field as soon as it dies, so its death can end the battle without
        // further help from the test.
        imp->DiedSignal().AddListener([this] { imp->LeaveField(); });
        auto& states = Find<LevelStateController>("States");
        states.Initialize(*run);
        states.SetState(LevelStateType::Battle, true);
    }
    std::shared_ptr<RunInstance> run;
    EnemyController* imp = nullptr;
};

TEST_F(Battles, AreLostIfTheHeroDiesBeforeTheLastEnemy) {
    Start();
    Run(1);
    // Both die without a Run() in between, so the battle finds them dead at the same time. The
    // order of the deaths must still decide: the hero was first, so the victory doesn't count.
    hero->Die();
    imp->Die();
    Run(3);
    EXPECT_EQ(run->Result, RunResultType::Loss);
}

TEST_F(Battles, AreWonWhenTheLastEnemyDiesEvenIfListenersThrow) {
    Start();
    Run(1);
    EXPECT_EQ(run->Result, RunResultType::Loss);  // the default until the battle is decided
    // These listeners throw while the damage is being handled. The damage of 10 equals the imp's
    // health, so both the health change and the death are signalled during one hit.
    imp->HealthChangedSignal().AddListener([](float, float) { throw std::runtime_error("no"); });
    imp->DiedSignal().AddListener([] { throw std::runtime_error("no"); });
    imp->TakeDamage(10);
    Run(0.1);
    EXPECT_TRUE(run->IsWin());
    // Once the battle is won, a later death of the hero must not turn the result into a loss.
    hero->Die();
    Run(3);
    EXPECT_TRUE(run->IsWin());
}

TEST_F(Battles, CountHealthForStarsAsTheHealthBarShowsIt) {
    Start();
    hero->MaxHealth().SetBaseValue(141.8f);
    // Subtracting from the current health leaves exactly 127.2, whatever the change of the maximum
    // did to it. Both numbers are then cut to whole points: 127 / 141 is about 0.901, while the
    // raw values would give 127.2 / 141.8, about 0.897.
    hero->TakeDamage(hero->CurrentHealth() - 127.2f);
    EXPECT_FLOAT_EQ(run->LevelContext().RemainingPlayerHpPct, 127 / 141.0f);
    // Leaves about 0.3 points. Cutting that to a whole number would give 0, the share of a dead
    // hero, so the result has to stay above it.
    hero->TakeDamage(126.9f);
    EXPECT_GT(run->LevelContext().RemainingPlayerHpPct, 0) << "A hero with less than one point can still win";
}

TEST_F(Battles, AnEnemyIsTerminatedOnceAndStopsItsAnimations) {
    Start();
    int gone = 0;
    imp->TerminatedSignal().AddListener([&] { ++gone; });
    // SetTarget ties the animation to the imp, so it has to end together with the imp and not when
    // its five seconds are over.
    Engine::Move(imp->GetTransform(), {50, 0, 0}, 5).SetTarget(imp);
    // Any arithmetic with NaN yields NaN, and comparisons with it are false, so such a hit could
    // leave an enemy that can't die. It must be ignored and leave all 10 points.
    imp->TakeDamage(std::numeric_limits<float>::quiet_NaN());
    EXPECT_EQ(imp->CurrentHealth(), 10);
    imp->Terminate();
    // A second Terminate() and a Die() after it must not signal again, or listeners would handle
    // the same enemy twice.
    imp->Terminate();
    imp->Die();
    EXPECT_EQ(gone, 1);
    imp->GetObject().SetActive(true);
    imp->InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("imp"), *run, 100);
    Run(1);
    // The imp is in use again and a second has passed. An animation left from its earlier life
    // would have moved it towards x = 50.
    EXPECT_EQ(imp->Position(), Engine::Vector3(0, 0, 9));
    // A movement of the enemy must also end if the enemy returns to its pool.
    Engine::Move(imp->GetTransform(), {50, 0, 0}, 5).SetTarget(imp);
    imp->OnDespawned();
    Run(1);
    EXPECT_EQ(imp->Position(), Engine::Vector3(0, 0, 9));
}

// Different enemies use the same pooled object one after another. A bonus for one kind of enemy must not affect the next one.
TEST_F(Battles, ModifiersCanApplyToOneKindOfEnemy) {
    content.Write("weak.json",
                  R"({"$type": "ModifierMutator", "uniqueID": "weak", "modifiers": [{"$type": "FloatSimpleModifierTemplate<MaxHealthModifier>",
        "type": "AdditivePercentage", "value": -50, "constraint": {"$type": "EnemySpecificModifierConstraint", "enemyDefinition": "imp"}}]})");
    content.Write("ogre.json", R"({"$type": "EnemyDefinition", "health": 10})");
    // The mutator added below needs a manager for its modifiers, so this object is created first.
    Engine::StageObject::Create("Modifiers").AddComponent<Orvo::Modifiers::ModifierManager>();
    Start();
    Engine::StageObject::Create("Rules").AddComponent<LevelMutatorManager>().AddMutator(*Engine::Assets::Load<ALevelMutator>("weak"));
    // Start() initialized the imp before the mutator was added, so every round terminates the
    // object and initializes it anew. With -50 percent, the imp gets 10 * 0.5 = 5 points, while
    // the ogre keeps its 10. The second imp shows that the bonus comes back after an enemy it
    // doesn't apply to.
    for (auto [enemy, health] : {std::pair("imp", 5), std::pair("ogre", 10), std::pair("imp", 5)}) {
        imp->Terminate();
        imp->GetObject().SetActive(true);
        imp->InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>(enemy), *run, 100);
        EXPECT_EQ(imp->MaxHealth(), health) << enemy;
    }
}

// Enemies without health can't be hit, so the night would never end.
TEST_F(Battles, EnemiesCanBeHitEvenIfModifiersRemoveAllHealth) {
    // Without a lower limit, -150 percent would turn the 10 points into 10 * (1 - 1.5) = -5.
    content.Write("frail.json",
                  R"({"$type": "ModifierMutator", "uniqueID": "frail", "modifiers": [{"$type": "FloatSimpleModifierTemplate<MaxHealthModifier>",
        "type": "AdditivePercentage", "value": -150, "constraint": {"$type": "EnemyModifierApplyConstraint"}}]})");
    Engine::StageObject::Create("Modifiers").AddComponent<Orvo::Modifiers::ModifierManager>();
    Start();
    Engine::StageObject::Create("Rules").AddComponent<LevelMutatorManager>().AddMutator(*Engine::Assets::Load<ALevelMutator>("frail"));
    imp->Terminate();
    imp->GetObject().SetActive(true);
    imp->InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("imp"), *run, 100);
    // Healing must not lift the enemy above its tiny maximum: one point of damage still has to
    // kill it afterwards.
    imp->Heal(5);
    EXPECT_TRUE(imp->IsAlive());
    imp->TakeDamage(1);
    EXPECT_FALSE(imp->IsAlive());
}

TEST_F(Battles, ContinueIfAnEnemyModuleThrows) {
    Start(R"({"$type": "BrokenModule"})");
    // From here on the module's callbacks throw. The stun is switched on and off before the deadly
    // hit, so that the enemy also changes its state between the start and the end of its
    // behaviour.
    imp->EnableBehaviour();
    Run(1);
    imp->ToggleStun(true);
    imp->ToggleStun(false);
    imp->TakeDamage(10);
    Run(0.1);
    // The enemy must be removed and the victory counted, although its module fails on the way.
    EXPECT_FALSE(imp->GetObject().IsActive());
    EXPECT_TRUE(run->IsWin());
}

TEST_F(Battles, AKnockBackAlsoPushesNearbyEnemies) {
    Start();
    // Beside stands 0.7 from Hit and so within the modifier's radius of 1, while Away is 3 units
    // off. The imps have no behaviours, so a change of their position comes from the push.
    content.Write("crowd.json", R"({"name": "Crowd", "children": [
        {"name": "Hit", "position": [0, 0, 5], "components": [{"$type": "SphereCollider", "radius": 0.2}, "Rigidbody", {"$type": "EnemyController", "rigidbody": "#Crowd/Hit"}]},
        {"name": "Beside", "position": [0.7, 0, 5], "components": [{"$type": "SphereCollider", "radius": 0.2}, "Rigidbody", {"$type": "EnemyController", "rigidbody": "#Crowd/Beside"}]},
        {"name": "Away", "position": [3, 0, 5], "components": [{"$type": "SphereCollider", "radius": 0.2}, "Rigidbody", {"$type": "EnemyController", "rigidbody": "#Crowd/Away"}]}]})");
    auto& crowd = Engine::Instantiate(Engine::Assets::GetTemplate("crowd"));
    auto enemy = [&](const char* name) -> EnemyController& { return *crowd.FindChild(name)->GetComponent<EnemyController>(); };
    for (const char* name : {"Hit", "Beside", "Away"}) {
        enemy(name).InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("imp"), *run, 100);
        enemy(name).EnterField();
    }
    Run(0.04);
    auto push = Engine::JsonSerializer().Read<std::shared_ptr<AHitModifier>>(
        R"({"$type": "KnockBackHitModifier", "mode": "UpDirection", "force": 5, "targetModifier": {"$type": "RangeTargetModifier", "radius": 1}})");
    // All bits of the mask are set, so the search for neighbours leaves out no collision layer.
    push->ModifyHit(enemy("Hit"), {.CollisionMask = ~0u});
    Run(0.1);
    EXPECT_GT(enemy("Hit").Position().z, 5.1f);
    EXPECT_GT(enemy("Beside").Position().z, 5.1f);
    // The comparison is exact on purpose: an enemy outside the radius must not move at all.
    EXPECT_EQ(enemy("Away").Position().z, 5);
}

TEST_F(Battles, ThrownEnemiesStayInTheArenaAndComeCloserEachTime) {
    Start();
    constexpr float Edge = 8;
    content.Write(
        "walker.json",
        R"({"$type": "EnemyDefinition", "health": 10, "behaviours": [{"$type": "SimpleMovementBehaviourModule", "useDynamicSpeed": false, "speed": 1}]})");
    content.Write(
        "body.json",
        R"({"name": "Walker", "position": [0, 0, 7.5], "components": ["Rigidbody", {"$type": "EnemyController", "rigidbody": "#Walker"}]})");
    auto& walker = *Engine::Instantiate(Engine::Assets::GetTemplate("body")).GetComponent<EnemyController>();
    // Puts the walker into the arena like a newly spawned enemy. The same steps serve for its
    // first life and for its reuse from the pool.
    auto appear = [&] {
        walker.InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("walker"), *run, Edge);
        walker.EnterField();
        walker.EnableBehaviour();
        Run(0.1);
    };
    appear();
    auto push =
        Engine::JsonSerializer().Read<std::shared_ptr<AHitModifier>>(R"({"$type": "KnockBackHitModifier", "mode": "UpDirection", "force": 8})");
    // Pushes the walker and samples its position for 20 * 0.1 = 2 seconds. It returns the farthest
    // point and not the last one, because the walker is already coming back when the throw ends.
    auto distanceOfThrow = [&] {
        float from = walker.Position().z, farthest = from;
        push->ModifyHit(walker, {});
        for (int i = 0; i < 20; ++i) {
            Run(0.1);
            farthest = std::max(farthest, walker.Position().z);
        }
        return farthest - from;
    };
    float start = walker.Position().z;
    // The walker starts near 7.5, so a full throw would carry it past the edge at 8. It may
    // overshoot by less than 0.3.
    EXPECT_LT(start + distanceOfThrow(), Edge + 0.3f);
    // At speed 1 the walker covers up to 6 units in this time. That leaves enough room for the
    // next throws, so the edge isn't what shortens them.
    Run(6);
    // The initializers run from left to right, so the second throw has ended when the third
    // begins.
    float second = distanceOfThrow(), third = distanceOfThrow();
    EXPECT_GT(second, 0.5f);
    EXPECT_GT(third, 0);
    EXPECT_LT(third, second);

    // The pool reuses the object. The next enemy can't be hit before it arrives, and is thrown with full force again.
    walker.LeaveField();
    walker.OnDespawned();
    // The walker starts at 8.5 and walks about 0.1 units during appear(), so it is still outside
    // the edge when it is attacked. That's why the attack below takes none of its 10 points.
    walker.GetTransform().SetPosition({0, 0, Edge + 0.5f});
    appear();
    Hits::InitiateAttack(nullptr, walker, {.BaseDamage = 1});
    EXPECT_EQ(walker.CurrentHealth(), 10);
    Run(6);
    // The shortening of repeated throws belongs to one life of the enemy. If it outlived the
    // return to the pool, this throw would be shorter than the second one.
    EXPECT_GT(distanceOfThrow(), second);
}

TEST_F(Battles, TheDamageThatEnemiesFearInAPlaceHurtsThemMore) {
    content.Write("frost.json", R"({"$type": "DamageTypeDefinition", "uniqueID": "frost"})");
    content.Write("valley.json", R"({"$type": "BiomeDefinition", "uniqueID": "valley"})");
    // RangeDefinition is declared further down, but it is registered before any test runs, so the
    // JSON can already name it. The stage links the run to the valley, for which the moth has an
    // override.
    content.Write("spring.json", R"({"$type": "RangeDefinition", "uniqueID": "spring", "biome": "valley"})");
    content.Write("moth.json", R"({"$type": "EnemyDefinition", "health": 10, "biomeAffinityOverrides": [
        {"biome": "valley", "affinities": [{"damageType": "frost", "modifierType": "Multiplier", "value": 2}]}]})");
    StartRun(std::make_shared<StageLevelContext>(Engine::Assets::Load<AStageDefinition>("spring")));
    StartScene("", R"(, {"name": "Moth", "components": ["EnemyController"]})");
    auto& moth = Find<EnemyController>("Moth");
    // The run comes from CurrentLevel, because this test doesn't call Start() and the fixture's
    // own pointer is still null.
    moth.InitializeEnemy(*Engine::Assets::Load<EnemyDefinition>("moth"), *CurrentLevel::Run(), 100);
    Run(0.1);
    Hits::InitiateAttack(nullptr, moth, {.BaseDamage = 1});
    EXPECT_EQ(moth.CurrentHealth(), 9);
    // The same base damage of 1 now counts twice, as the multiplier for frost in the valley is 2.
    // The health falls from 9 to 7, while the untyped hit before took a single point.
    Hits::InitiateAttack(nullptr, moth, {.BaseDamage = 1, .DamageType = Engine::Assets::Load<DamageTypeDefinition>("frost")});
    EXPECT_EQ(moth.CurrentHealth(), 7);
}

// A stage that offers test rules. It also serves other tests here as a plain stage that can be
// described completely in JSON.
class RangeDefinition : public AStageDefinition {
public:
    static void Describe(Engine::TypeBuilder<RangeDefinition>& type) { type.Name("RangeDefinition").Base<AStageDefinition>(); }
    const LevelTestRules* TestRules() const override { return &rules; }
    LevelTestRules rules;
};
const Engine::Described<RangeDefinition> rangeDefinition;

TEST_F(Battles, TestRangesRepeatTheSelectedWaves) {
    content.Write("range.json", R"({"$type": "RangeDefinition", "uniqueID": "range", "towerCountLimit": 2,
        "flow": {"$type": "ClassicLevelFlowDefinition", "waves": [{"duration": 1}, {"duration": 2}, {"duration": 3}]}})");
    DpsTestLevelContext range(Engine::Assets::Load<AStageDefinition>("range"));
    // The JSON sets no rules, so this is the value a test range has by default.
    EXPECT_TRUE(range.TestRules().DisableDamageVariability);
    EXPECT_EQ(range.TowerCountLimit(), 2);
    // Before a segment is configured, there is no further pass to start.
    EXPECT_FALSE(range.StartNextPass());
    // After this call the flow counts two waves, the level stands at index 1 and one more pass is
    // left: the first StartNextPass() succeeds and the next one doesn't.
    range.ConfigureSegment(1, 1, 2);
    EXPECT_EQ(range.LevelFlowDefinition()->WaveCount(), 2);
    EXPECT_EQ(range.CurrentWaveIndex, 1);
    EXPECT_TRUE(range.StartNextPass());
    EXPECT_FALSE(range.StartNextPass());
}

// Otherwise, the results of the passes can't be compared.
TEST_F(Battles, WavesOfTheNextPassTakeTheirWholeTime) {
    content.Write("range.json", R"({"$type": "RangeDefinition", "uniqueID": "range",
        "flow": {"$type": "ClassicLevelFlowDefinition", "waves": [{"duration": 2}]}})");
    StartScene(R"(, "enemySpawnerController": "#Level/Spawner")", R"(, {"name": "Spawner", "components": ["EnemySpawnerController"]})");
    run = std::make_shared<RunInstance>(std::make_shared<StageLevelContext>(Engine::Assets::Load<AStageDefinition>("range")));
    // The empty stop token can't be triggered, so a wave ends by its own duration. The run is
    // captured by reference and spawns the same wave for both passes.
    auto spawn = [&] { return Find<EnemySpawnerController>("Spawner").SpawnWave(run, *run->GetCurrentWave(), {}); };
    Engine::Task<> wave = spawn();
    Run(10);  // the next pass begins when all enemies are dead
    EXPECT_TRUE(wave.IsDone());
    wave = spawn();
    // The second pass must start from zero. If the spawner kept the time of the first one, the
    // wave would be done at once; it has to be open after 1.5 seconds and done after 2.5.
    Run(1.5);
    EXPECT_FALSE(wave.IsDone());
    Run(1);
    EXPECT_TRUE(wave.IsDone());
}

TEST_F(Battles, ReplaceEnemiesAndRaiseTheirHealthInLaterMissions) {
    content.Write("first.json", R"({"$type": "EnemyDefinition", "uniqueID": "first"})");
    content.Write("later.json", R"({"$type": "EnemyDefinition", "uniqueID": "later"})");
    content.Write("leader.json", R"({"$type": "EnemyID", "uniqueID": "leader", "defaultUnit": "first"})");
    content.Write("returning.json", R"({"$type": "RangeDefinition", "uniqueID": "returning", "unitPresets": [{"enemyID": "leader", "unitMapping": {
        "$type": "RangeWorldUnitMapping", "enemyRangeEntries": [{"enemy": "first", "fromMission": 3}, {"enemy": "later", "fromMission": 25}]}}],
        "flow": {"$type": "ClassicLevelFlowDefinition", "healthWeights": [{"weight": 0.5}, {"weight": 1.5, "onHard": 2, "fromMission": 25}]}})");
    // Names "growth" before that asset is written. This works because both are loaded later, when
    // healthIn() asks for them.
    content.Write("hardGrowth.json", R"({"$from": "growth", "isHard": true})");
    content.Write("growth.json", R"({"$type": "WorldLevelDifficultyScalingPreset", "modifiers": [{
        "$type": "FloatLevelableModifierTemplate<MaxHealthModifier>", "type": "AdditivePercentage", "levelData": [{"level": 0, "increment": 100}, {"level": 1, "increment": 0}]}]})");
    const auto& units = Engine::Assets::Load<AStageDefinition>("returning")->UnitPresets();
    auto comesIn = [&](int mission) { return FindSpawnableEnemy(units, Engine::Assets::Load<EnemyID>("leader"), mission)->UniqueID(); };
    // Mission 0 lies before both entries, so the default unit of the leader is used. An entry
    // applies from its mission on: 24 still gives the first enemy and 25 the later one.
    EXPECT_EQ(comesIn(0), "first");
    EXPECT_EQ(comesIn(24), "first");
    EXPECT_EQ(comesIn(25), "later");
    auto healthIn = [&](int mission, const char* growth = "growth") {
        auto modifiers = Engine::Assets::Load<WorldLevelDifficultyScalingPreset>(growth)
                             ->GetModifiersForStageIndex(mission, Engine::Assets::Load<AStageDefinition>("returning")->Flow())
                             ->GetCurrentModifiers();
        // The modifier holds a percentage that is added to the base of 100. An empty list or
        // another modifier type throws here, which fails the test instead of reading a wrong
        // object.
        return 100 + dynamic_cast<MaxHealthModifier&>(*modifiers.at(0)).Value();
    };
    // The expected values equal 200 times the weight, where 200 is the base of 100 plus the
    // increment of 100. Weight 0.5 gives 100, 1.5 gives 300 from mission 25 on, and the hard
    // weight of 2 gives 400. The first weight has no hard value, so mission 0 is equal in both
    // presets.
    EXPECT_FLOAT_EQ(healthIn(0), 100);
    EXPECT_FLOAT_EQ(healthIn(25), 300);
    EXPECT_FLOAT_EQ(healthIn(0, "hardGrowth"), 100);
    EXPECT_FLOAT_EQ(healthIn(25, "hardGrowth"), 400);
}

TEST_F(Battles, StopSpawningEnemiesWhenTheyEnd) {
    content.Write("late.json", R"({"$type": "EnemyDefinition", "uniqueID": "late", "health": 10, "prefab": "body", "spawnAnticipation": "omen"})");
    content.Write("omen.json", R"({"$type": "SpawnAnticipationDefinition", "uniqueID": "omen", "anticipationPrefab": "sign"})");
    content.Write("sign.json",
                  R"({"name": "Sign", "components": [{"$type": "SpawnAnticipationController", "spawnDelay": 0.1, "tweenAnimationController": "#Sign"},
        {"$type": "TweenAnimationController", "segments": [{"$type": "ObjectTweenSegment", "target": "#Sign", "action": {"$type": "ScaleTweenAction", "duration": 1}}]}]})");
    content.Write("body.json", R"({"name": "Late", "components": ["EnemyController"]})");
    content.Write("leader.json", R"({"$type": "EnemyID", "uniqueID": "leader", "defaultUnit": "late"})");
    content.Write("long.json", R"({"$type": "RangeDefinition", "uniqueID": "long", "unitPresets": [{"enemyID": "leader"}], "flow": {
        "$type": "ClassicLevelFlowDefinition", "waves": [{"duration": 60, "enemies": [{"enemyType": "leader", "count": 3, "range": [30, 33]}]}]}})");
    StartScene(R"(, "enemySpawnerController": "#Level/Spawner", "levelPoolController": "#Level/Pools")",
               R"(, {"name": "Spawner", "components": [{"$type": "EnemySpawnerController", "spawnRoot": "#Level/Spawner"}]},
                  {"name": "Pools", "components": ["LevelPools"]})");
    // Three bodies are prepared in the pool, one for each enemy of the group.
    Find<LevelPools>("Pools").PreloadAsync(Engine::Assets::Load<EnemyDefinition>("late")->PrefabRef(), 3);
    run = std::make_shared<RunInstance>(std::make_shared<StageLevelContext>(Engine::Assets::Load<AStageDefinition>("long")));
    auto& spawner = Find<EnemySpawnerController>("Spawner");
    std::stop_source battle;
    spawner.SpawnWave(run, *run->GetCurrentWave(), battle.get_token());
    // The group appears between seconds 30 and 33, so after 10 seconds nothing has spawned and the
    // rest of the wave still holds all three enemies.
    Run(10);
    EXPECT_TRUE(spawner.IsSpawningInProgress());
    ASSERT_EQ(spawner.RestOfWave(*run)->Groups.size(), 1);
    EXPECT_EQ(spawner.RestOfWave(*run)->Groups[0].Count, 3);
    // The rest has to be stored in the run before the stop, as the next SpawnWave() continues from
    // it.
    run->RestOfWave = spawner.RestOfWave(*run);
    battle.request_stop();
    // Gives the spawner time to notice the stop request.
    Run(0.1);
    EXPECT_FALSE(spawner.IsSpawningInProgress()) << "The next battle would wait for the remaining enemies";

    // The player continues the night.
    spawner.EnemySpawnedSignal().AddListener([&](EnemyController&, EnemyClassDefinition*) {
        // The sign scales for 1 second but delays the enemy by only 0.1, so it still exists when
        // the enemy appears. It is found below the spawner, which is the spawn root.
        EXPECT_NE(spawner.GetObject().GetComponentInChildren<SpawnAnticipationController>(), nullptr) << "A sign warns the player of the enemy";
    });
    // The continued wave goes on at second 10 and doesn't start again. The seconds in the table
    // count from the beginning of the wave, so each step runs just the difference to the one
    // before.
    double time = 10;
    Engine::Task<> wave = spawner.SpawnWave(run, *run->GetCurrentWave(), {});
    // The enemies are spread over the range from 30 to 33: the first comes at its start, the last
    // at its end and the second in between. The checks keep 0.2 seconds away from both ends. None
    // of the enemies dies, so the count can only grow.
    for (auto [second, enemies] : {std::pair(29.8, 0), {30.2, 1}, {32.8, 2}, {33.2, 3}, {59.8, 3}}) {
        Run(second - time);
        EXPECT_EQ(run->Enemies().Count(), enemies) << second;
        time = second;
    }
    EXPECT_FALSE(wave.IsDone());
    // Passes second 60, the end of the wave: 59.8 + 0.4 = 60.2.
    Run(0.4);
    EXPECT_TRUE(wave.IsDone());
}

}  // namespace
}  // namespace Entities::Level
