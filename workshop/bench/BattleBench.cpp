/*
 * Measures how long parts of a battle take, in the real game and, for several of them, in a plain
 * loop with similar work whose name ends with _Floor. The difference shows what the engine and the
 * game's rules cost beyond the arithmetic. Each benchmark of the real game first creates a Battle,
 * which loads a stage, runs it until the fight is steady, and then keeps the number of enemies
 * constant with each Frame. This setup is outside of the measured loop. Both sides place enemies
 * with PlaceOf, so they start from the same crowd.
 */
#include <benchmark/benchmark.h>

#include "engine/Application.h"
#include "engine/Time.h"
#include "engine/content/Content.h"
#include "engine/draw/Viewers.h"
#include "engine/math/Random.h"
#include "engine/objects/Scene.h"
#include "engine/objects/World.h"
#include "engine/physics/Contacts.h"
#include "engine/physics/Physics.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/game/AGame.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/hit_modifiers/Hits.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/targeting/TargetResolvers.h"
#include "game/level/fight/towers/ILoadout.h"
#include "game/level/fight/towers/TowersManager.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/fight/units/VitalNumbers.h"
#include "workshop/StagePlay.h"

namespace Entities::Level {
namespace {

using Engine::Vector3;
using Orvo::Core::AGame;

// Seconds of game time in each frame, also used by the plain loops so that bodies move equally
// far.
constexpr float Step = 0.02f;
constexpr int Crowd = 1000, Towers = 60;
constexpr float EnemyHealth = 60;  // enough for several hits

// Spreads enemies over x from -4 to 3.9 and z from -3 to 7.9 without random numbers, so that runs
// are comparable. For i = 1, x is 37 / 10 - 4 = -0.3 and z is 73 / 10 - 3 = 4.3. The places repeat
// after 880 enemies, so in a crowd of 1000 some share a place.
Vector3 PlaceOf(int i) { return {static_cast<float>(i * 37 % 80) / 10 - 4, 0.05f, static_cast<float>(i * 73 % 110) / 10 - 3}; }

// A stage in battle, with a hero who can't be defeated. Each defeated enemy is replaced by another one.
class Battle {
public:
    explicit Battle(int enemies, int towers = 0) {
        // Tells the game that nobody plays or watches. Otherwise it would load all windows and draw portraits of new enemies during the measurement.
        Engine::Application::HasPlayer = Engine::HasViewers = false;
        Engine::Content::Open("content");
        Engine::Scene::Load(Engine::Content::FirstScene(), true);
        _stage.Start();
        // Loading takes several frames, so this waits for at most 3000 of them, which is a minute
        // of game time. As soon as the level reaches its initial state, it is pushed into battle.
        for (int i = 0; i < 3000 && !IsFighting(); ++i) {
            Frame();
            if (CurrentLevel::States() && CurrentLevel::States()->CurrentStateType() == LevelStateType::Initial)
                CurrentLevel::States()->SetState(LevelStateType::Battle, true);
        }
        // The choice of a skill stays blocked as long as this member lives. It is declared after
        // the application and so is released before the application is destroyed.
        _quiet = AGame::Service<SkillManager>()->BlockSkillChoice();
        Scene().Get<PlayerController>()->IsImmortal = true;
        // Only set now, because Frame uses the run and the scene as soon as this is above 0, and
        // they needn't exist while the stage loads.
        _enemies = enemies;
        std::vector<ATowerDefinition*> definitions = AGame::Service<ILoadout>()->AllUnlockedTowers();
        for (int i = 0; i < towers; ++i) {
            auto tower = std::make_shared<TowerInstance>(definitions[i % definitions.size()]);
            TowerController* controller = Scene().Get<TowerFactory>()->CreateTowerController(tower);
            // Puts 12 towers in a row, 0.7 apart, and each further row 1 behind the last. Tower 13
            // is at x = 1 * 0.7 - 4 = -3.3 and z = -5 - 1 = -6. 60 towers fill five rows.
            controller->GetTransform().SetPosition({static_cast<float>(i % 12) * 0.7f - 4, 0, -5 - static_cast<float>(i / 12)});
            controller->EnableBehaviour();
        }
        // Runs 4 seconds of battle before the measurement, so that it doesn't include the first
        // spawns of the whole crowd.
        for (int i = 0; i < 200; ++i) Frame();
    }

    RunInstance& Run() { return *CurrentLevel::Run(); }
    LevelScene& Scene() { return *CurrentLevel::Scene(); }
    void Frame() {
        // Replaces the defeated enemies before the frame runs, so each frame starts with the full
        // number. With 0 enemies wanted, the check stops before Run() is called.
        while (_enemies > 0 && Run().Enemies().Count() < _enemies) {
            EnemyDefinition& kind = *Scene().Get<EnemySpawnerController>()->GetSpawnableEnemyDefinitions(Run()).front();
            Scene().Get<EnemySpawnerController>()->SpawnEnemy(Run(), kind, PlaceOf(_spawned++))->OverrideHealth(EnemyHealth);
        }
        _application.Frame(Step);
    }
    int ShotsInFlight() {
        // Children that aren't active don't count, because they aren't flying.
        return static_cast<int>(
            std::ranges::count_if(Scene().ProjectileRoot()->GetObject().Children(), [](const auto& shot) { return shot->IsActive(); }));
    }

private:
    bool IsFighting() { return CurrentLevel::States() && CurrentLevel::States()->CurrentStateType() == LevelStateType::Battle; }

    App::StagePlay _stage{App::Options{.stage = 3, .seed = 7}};
    Engine::Application _application;
    SkillManager::Hold _quiet;
    int _enemies = 0;
    int _spawned = 0;
};

// Takes an enemy of a wave from the pool, places it, and returns it.
void SpawnEnemy(benchmark::State& state) {
    Battle battle(0);
    EnemySpawnerController& spawner = *battle.Scene().Get<EnemySpawnerController>();
    EnemyDefinition& kind = *spawner.GetSpawnableEnemyDefinitions(battle.Run()).front();
    int spawned = 0;
    for (auto _ : state) {
        spawner.SpawnEnemy(battle.Run(), kind, PlaceOf(1));
        spawner.ClearSpawnedEnemies();
        // Pausing the timer has a cost of its own, so it only happens once in 32 enemies.
        if (++spawned % 32) continue;
        // The tasks of an enemy only end in the next frame, whose time isn't measured.
        state.PauseTiming();
        battle.Frame();
        state.ResumeTiming();
    }
}
BENCHMARK(SpawnEnemy);

// A minimal modifier of hits. DealDamage registers it five times, so a hit of 1 becomes about
// 1.01^5 = 1.05, the same factors as in DealDamage_Floor.
struct Whetstone : Engine::Tracked {
    void Sharpen(AttackProcessingData& hit) { hit.Damage *= 1.01f; }
};

void DealDamage(benchmark::State& state) {
    Battle battle(1);
    EnemyController& enemy = *battle.Run().Enemies().Enemies().front();
    // Enough health to survive all iterations, because no frame would replace a defeated enemy.
    enemy.OverrideHealth(1e9f);
    AGame::UnregisterService<VitalNumberSpawnerService>();  // its damage numbers would never disappear, because this benchmark runs no frames
    Whetstone whetstone;
    std::array<AttackProcessor, 5> processors;
    for (AttackProcessor& processor : processors) {
        processor.ProcessAction = {&whetstone, &Whetstone::Sharpen};
        processor.Register();
    }
    AttackInfo attack{.BaseDamage = 1, .DamageVariability = 0.1f};
    for (auto _ : state) Hits::InitiateAttack(battle.Scene().Get<PlayerController>(), enemy, attack, PlaceOf(1));
    // The processors are local and point to the local whetstone, so they must be unregistered
    // before both go out of scope.
    for (AttackProcessor& processor : processors) processor.Unregister();
}
BENCHMARK(DealDamage);

// Does the same arithmetic as DealDamage on a plain struct, for comparison.
void DealDamage_Floor(benchmark::State& state) {
    struct Target {
        float health = 1e9f, damageTaken = 1, dodge = 0, affinity = 1;
    } target;
    std::array<float, 5> factors;
    factors.fill(1.01f);
    for (auto _ : state) {
        // Follows the steps of a hit: a random spread of 10%, a chance of 5% for double damage, a
        // chance to dodge, and five factors. The dodge is 0, but its random number is still drawn
        // because that is part of the work.
        float damage = 1 * Engine::Random::Range(0.9f, 1.1f);
        if (Engine::Random::Value() < 0.05f) damage *= 2;
        if (Engine::Random::Value() < target.dodge) continue;
        for (float factor : factors) damage *= factor;
        // The health stays at 1e9: neighbouring floats are 64 apart there, and a hit is at most
        // about 1.1 * 2 * 1.05 = 2.3, which rounding removes. The target therefore never reaches
        // 0, however many iterations run.
        target.health = std::max(target.health - damage * target.affinity * target.damageTaken, 0.0f);
        benchmark::DoNotOptimize(target);
    }
}
BENCHMARK(DealDamage_Floor);

// Measures one search for a target among the whole crowd. A Resolver needs a default constructor
// and GetTargetByFilter. It is created once, outside of the loop, so only the search is timed.
template <class Resolver>
void FindTarget(benchmark::State& state) {
    Battle battle(Crowd, 1);
    auto* tower = battle.Scene().Get<TowerFactory>()->GetObject().GetComponentInChildren<TowerController>(true);
    // The tower may be in the grid and not below the factory's object.
    if (!tower) tower = battle.Scene().Get<GridController>()->CurrentTowers().front().Get();
    Resolver resolver;
    for (auto _ : state) benchmark::DoNotOptimize(resolver.GetTargetByFilter(battle.Run(), *tower->Attachment(), nullptr));
}
BENCHMARK(FindTarget<ClosestEnemyResolver>);
BENCHMARK(FindTarget<ClosestPriorityEnemyResolver>);
BENCHMARK(FindTarget<StrongestEnemyResolver>);
BENCHMARK(FindTarget<RandomEnemyResolver>);

void FindTarget_Floor(benchmark::State& state) {
    Battle battle(Crowd);
    // Allocated once with room for more colliders than there are enemies, so that the loop needs
    // no memory of its own.
    std::vector<Engine::Collider*> room(4 * Crowd);
    for (auto _ : state) {
        float best = 1e9f;
        // Uses the engine's real physics query, so this is the cost of finding the colliders plus
        // the simplest choice, the lowest z.
        for (Engine::Collider* hit : Engine::Physics::Overlap({.radius = 20}, GameplayGlobalData::GroundEnemyLayers(), room))
            best = std::min(best, hit->GetTransform().Position().z);
        benchmark::DoNotOptimize(best);
    }
}
BENCHMARK(FindTarget_Floor);

// Moves enemies that walk, keep their distance and stop at the wall.
void MoveCrowd(benchmark::State& state) {
    Battle battle(Crowd);
    for (auto _ : state) {
        // Runs only the parts of a frame that move bodies, in this order: the fixed step sets what
        // they want to do, the contacts move and separate them, and then the tasks that wait for
        // physics continue. Battle::Frame isn't called, so no enemies are replaced here.
        Engine::World::Current().RunFixedStep();
        Engine::FrameQueue::Run(Engine::FramePhase::FixedStep);
        Engine::Contacts::Current().Step(Step);
        Engine::FrameQueue::Run(Engine::FramePhase::AfterPhysics);
    }
}
BENCHMARK(MoveCrowd);

// Does the same arithmetic as MoveCrowd on flat arrays, for comparison.
void MoveCrowd_Floor(benchmark::State& state) {
    constexpr int Columns = 16, Rows = 24;
    std::vector<Vector3> places(Crowd), velocities(Crowd);
    std::vector<std::vector<int>> cells(Columns * Rows);
    for (int i = 0; i < Crowd; ++i) places[i] = PlaceOf(i);
    // Finds the cell, 1 unit wide, at an offset from a position. For x = -0.3 and z = 4.3 this is
    // column 7 and row 12, so index 7 + 12 * 16 = 199. The crowd starts in columns 4 to 11 and
    // rows 5 to 15; clamping keeps the index valid for bodies that leave the grid.
    auto cellOf = [](const Vector3& position, int dx, int dz) {
        return std::clamp(static_cast<int>(position.x + 8) + dx, 0, Columns - 1) +
               std::clamp(static_cast<int>(position.z + 8) + dz, 0, Rows - 1) * Columns;
    };
    for (auto _ : state) {
        for (auto& cell : cells) cell.clear();
        for (int i = 0; i < Crowd; ++i) cells[cellOf(places[i], 0, 0)].push_back(i);
        for (int i = 0; i < Crowd; ++i) {
            Vector3 away(0, 0, 0);
            for (int dz = -1; dz <= 1; ++dz) {
                for (int dx = -1; dx <= 1; ++dx) {
                    for (int other : cells[cellOf(places[i], dx, dz)]) {
                        Vector3 gap = places[i] - places[other];
                        float distance = glm::dot(gap, gap);
                        // The distance is squared here, so the push grows as bodies get closer: a
                        // gap of 0.5 gives 0.5 / 0.25 = 2. The check for 0 leaves out the body
                        // itself and prevents a division by 0 for bodies at the same place.
                        if (distance > 0 && distance < 1) away += gap / distance;
                    }
                }
            }
            velocities[i] = (places[i].z > -3 ? Vector3(0, 0, -1) : Vector3(0, 0, 0)) + away * 0.1f;
        }
        // Moves the bodies only after all velocities are known, so that the result doesn't depend
        // on their order.
        for (int i = 0; i < Crowd; ++i) places[i] += velocities[i] * Step;
        benchmark::DoNotOptimize(places.data());
    }
}
BENCHMARK(MoveCrowd_Floor);

// Has as many towers as BattleFrame but only 200 enemies, so the towers have a larger share of the
// time.
void TowerFire(benchmark::State& state) {
    Battle battle(200, Towers);
    for (auto _ : state) battle.Frame();
}
BENCHMARK(TowerFire);

void BattleFrame(benchmark::State& state) {
    Battle battle(static_cast<int>(state.range()), Towers);
    for (auto _ : state) battle.Frame();
    state.counters["shots"] = battle.ShotsInFlight();  // the number of projectiles in flight at the end of the benchmark
}
// Runs with 1000 and 4000 enemies, which shows how the time grows with the crowd.
// BattleFrame_Floor has 1000, so it compares with the first.
BENCHMARK(BattleFrame)->Arg(Crowd)->Arg(4 * Crowd);

// Does the same work as BattleFrame on flat arrays, for comparison: moves the same bodies, builds the grid, and finds the nearest enemy of each tower
// and the hits of all projectiles.
void BattleFrame_Floor(benchmark::State& state) {
    constexpr int Columns = 16, Rows = 24, Projectiles = 300;
    std::vector<Vector3> places(Crowd), shots(Projectiles);
    std::vector<std::vector<int>> cells(Columns * Rows);
    for (int i = 0; i < Crowd; ++i) places[i] = PlaceOf(i);
    for (int i = 0; i < Projectiles; ++i) shots[i] = PlaceOf(i * 3);
    auto cellOf = [](const Vector3& position) {
        return std::clamp(static_cast<int>(position.x + 8), 0, Columns - 1) + std::clamp(static_cast<int>(position.z + 8), 0, Rows - 1) * Columns;
    };
    auto squared = [](const Vector3& gap) { return glm::dot(gap, gap); };
    int frame = 0;
    for (auto _ : state) {
        // Moves the crowd back and forth, about 100 frames or 2 units each way, so that it stays
        // within the grid however long the benchmark runs.
        Vector3 offset(0, 0, ++frame % 200 < 100 ? -Step : Step);
        for (auto& cell : cells) cell.clear();
        for (int i = 0; i < Crowd; ++i) cells[cellOf(places[i] += offset)].push_back(i);
        int hits = 0, targets = 0;
        for (int tower = 0; tower < Towers; ++tower) {
            // The same places as those of the towers in Battle.
            Vector3 here(static_cast<float>(tower % 12) * 0.7f - 4, 0, -5 - static_cast<float>(tower / 12));
            auto nearest = std::ranges::min_element(places, {}, [&](const Vector3& place) { return squared(place - here); });
            // Adding up the indexes uses the result of each search, so that the compiler can't
            // remove it.
            targets += static_cast<int>(nearest - places.begin());
        }
        for (Vector3& shot : shots) {
            // Shots move against the crowd. Only the cell of the shot is searched, and an enemy is
            // hit within 0.5, whose square is 0.25.
            shot -= offset;
            for (int enemy : cells[cellOf(shot)]) hits += squared(places[enemy] - shot) < 0.25f;
        }
        benchmark::DoNotOptimize(hits + targets);
    }
}
BENCHMARK(BattleFrame_Floor);

}  // namespace
}  // namespace Entities::Level
