/*
 * Spawns the waves of a battle and reports when no enemies are left. SpawnWave starts an
 * independent coroutine for each enemy group and then waits only for the deadline of the wave, so
 * groups of an earlier wave can still spawn during a later one. A group waits, plans its ticks and
 * places, shows markers if it has any, and ends in CreateEnemyInstance, which direct calls of
 * SpawnEnemy also use. The groups in progress are kept in _groups, which jumping to a wave and
 * saving both read. RestOfWave turns them into data from which SpawnWave can resume.
 */
#include "game/level/fight/flow/EnemySpawnerController.h"

#include "engine/Time.h"
#include "engine/callbacks/Busy.h"
#include "engine/math/Random.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/StageObject.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/random/StandaloneEngineRandom.h"
#include "framework/core/scene/CameraService.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/flow/EnemyWarningUIController.h"
#include "game/level/fight/flow/IEnemyBars.h"
#include "game/level/fight/flow/LevelFlow.h"
#include "game/level/fight/flow/SpawnAnticipation.h"
#include "game/level/fight/flow/SpawnGrid.h"
#include "game/level/fight/flow/WavePreload.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/pace/PowerMonitors.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/GameplayEvents.h"

namespace Entities::Level {

using Engine::Vector3;
using Orvo::Core::AGame;
using Run = std::shared_ptr<RunInstance>;

namespace {

const Engine::Quaternion FacingThePlayer(0, 0, 1, 0);  // half a turn about the vertical axis, because the player is in the direction of negative z

// Can be null, and is looked up again at each use, because coroutines and listeners may run after
// the service has gone.
LevelPools* Pools() { return AGame::Service<LevelPools>(); }

void Shuffle(std::vector<int>& order, Orvo::Utils::IRandom& random) {
    int count = static_cast<int>(order.size());
    // Swaps each position with itself or a later one. The upper bound of NextInt has to be
    // exclusive, because count is one past the last index.
    for (int i = 0; i < count; ++i) std::swap(order[i], order[random.NextInt(i, count)]);
}

// Distributes the enemies of a group among its ticks. A tick is a time at which some of the enemies spawn. Each tick gets at least one enemy if there
// are enough.
std::vector<int> PopulateTicks(const EnemyDispersion& group, int ticks, Orvo::Utils::IRandom& random) {
    std::vector<int> counts(ticks, 0), order(ticks);
    std::iota(order.begin(), order.end(), 0);
    int units = group.Count;
    if (units < ticks) {
        // With fewer enemies than ticks, random ticks get one enemy each and the others stay
        // empty: 2 enemies in 5 ticks leave 3 ticks at 0.
        Shuffle(order, random);
        for (int i = 0; i < units; ++i) counts[order[i]] = 1;
        return counts;
    }
    auto unitCount = static_cast<float>(units);
    // The limit is never below the average, so there is room for all enemies. With 10 enemies, 4
    // ticks and a PreferableMaxSize of 0.25, both terms round up to 3, and 4 ticks hold up to 12.
    int maxCount = group.LimitMaxSizeOfWave
                       ? static_cast<int>(std::max(std::ceil(unitCount / static_cast<float>(ticks)), std::ceil(group.PreferableMaxSize * unitCount)))
                       : units;
    std::ranges::fill(counts, 1);
    for (int remaining = units - ticks; remaining > 0; --remaining) {
        // Full ticks leave the draw before each pick. At least one tick remains, because the limit
        // times the number of ticks is no less than the number of enemies.
        std::erase_if(order, [&](int tick) { return counts[tick] >= maxCount; });
        ++counts[order[Engine::Random::Range(0, static_cast<int>(order.size()))]];
    }
    return counts;
}

// Returns the enemy with the highest rank, or the first one in the wave if several have it. Returns null if no enemy of the wave can spawn.
const EnemyDefinition* LeaderOf(const WavePreset& wave, const RunInstance& run) {
    // An enemy without a class counts as rank 0.
    auto rankOf = [](const EnemyDefinition& enemy) { return enemy.EnemyClass() ? enemy.EnemyClass()->TargetingPriority() : 0; };
    const EnemyDefinition* leader = nullptr;
    for (const EnemyDispersion& group : wave.Enemies) {
        const EnemyDefinition* enemy = FindEnemy(group.EnemyType.Get(), run);
        if (enemy && (!leader || rankOf(*enemy) > rankOf(*leader))) leader = enemy;
    }
    return leader;
}

}  // namespace

// A group that is spawning, with its planned times and positions.
struct EnemySpawnerController::SpawnGroup {
    EnemyDispersion dispersion;
    EnemyDefinition* enemy;
    // Saved with the run: Count is the number of enemies that haven't spawned yet, Age is the age of the wave when this group started.
    LateGroup remaining;
    // Together with the Age in remaining, gives the current age when the rest of the wave is
    // saved.
    float startTime = Now();
    SpawnRequest request;
    Orvo::Utils::StandaloneEngineRandom random;
    std::vector<int> ticks;
    float interval = 0;
    float maxDeviation = 0;
    // Positions for the current tick, or for the whole group if it spawns in a line.
    std::vector<Vector3> places;
    // Maps each tick to an index in places. Filled only for groups in a line, which is how IsLine
    // recognizes them.
    std::vector<int> lineOrder;
    LevelPools::TemplateReference marker;
    float markerScale = 1;
    // TryJumpToWave replaces this token to stop the group, so code that spawns must read it here
    // and not keep a copy.
    std::stop_token token;

    bool IsLine() const { return !lineOrder.empty(); }
};

void EnemySpawnerController::OnFixedStep() {
    RunInstance* run = CurrentLevel::Run();
    if (!run) return;
    // Runs in every step, even in those that skip the spacing.
    run->Enemies().RefreshPositions();
    // With more than 500 enemies, keeps them apart only in every second step, because the calculation takes too long.
    constexpr int Large = 500;
    // The count restarts at 0, an even number, so at 500 enemies or fewer no step is skipped.
    // Above that, the first step gives 1 and is skipped, the second gives 2 and isn't.
    _stepsWithSpacing = run->Enemies().Count() > Large ? _stepsWithSpacing + 1 : 0;
    if (_stepsWithSpacing % 2 == 0) _spacing.Update(run->Enemies());
}

Engine::Task<> EnemySpawnerController::SpawnWave(Run run, const WavePreset& wave, std::stop_token token) {
    std::optional<Engine::Busy> spawning(_isSpawning);
    // Must be set before any group starts, because StartLateGroup compares the saved waves with
    // it. The old value is needed below to detect a restart.
    int previousWave = std::exchange(_scheduledWave, run->WaveIndex());
    // Takes the saved rest out of the run, so that it is used only once. A rest that belongs to
    // another wave is dropped, and the wave starts in full.
    auto restOfWave = std::exchange(run->RestOfWave, nullptr);
    if (restOfWave && restOfWave->Wave != _scheduledWave) restOfWave = nullptr;
    if (restOfWave) {
        // These can include groups from earlier waves that were still spawning when the run was
        // saved.
        for (const auto& lateGroup : restOfWave->Groups) StartLateGroup(run, lateGroup, token);
    } else {
        for (int i = 0; i < std::ssize(wave.Enemies); ++i) StartGroup(run, wave.Enemies[i], {_scheduledWave, i, wave.Enemies[i].Count}, token);
    }
    if (wave.EnemyClassWarning.IsToggled && wave.EnemyClassWarning.Field) ShowWarning(*wave.EnemyClassWarning.Field, LeaderOf(wave, *run));
    // Counts the duration from the planned end of the previous wave, not from now. Otherwise small delays between waves would add up. The shooting range
    // begins again with the first wave, when all enemies are dead.
    if (_scheduledRun != run.get() || _scheduledWave <= previousWave) _waveDeadline = Now();
    _scheduledRun = run.get();
    // A wave of 20 seconds whose predecessor was planned to end at 50 ends at 70, even if it
    // starts at 50.3. A saved duration can shorten the wave but not extend it.
    _waveDeadline += restOfWave ? std::min(restOfWave->Duration, wave.Duration) : wave.Duration;
    // Reads the deadline again at each check, so TryJumpToWave can end the wait by moving it to
    // the present.
    co_await Engine::Until([this] { return Now() >= _waveDeadline; });
    // Released before the check, which reports nothing while spawning is in progress.
    spawning.reset();
    NotifyIfAllAreDead(*run);
}

bool EnemySpawnerController::TryJumpToWave(RunInstance& run, int waveIndex) {
    // A WaveCount of -1 means that there is no last wave.
    bool exists = waveIndex >= 0 && (run.WaveCount() == -1 || waveIndex < run.WaveCount());
    if (!_isSpawning || !exists) return false;
    run.NextWaveIndex = waveIndex;
    _waveDeadline = Now();
    // A separate source is used because the groups share the caller's token, which must stay valid
    // for the waves that follow. The tokens still report the stop after this source is destroyed.
    std::stop_source stopped;  // ends the groups of the current wave before their next enemy
    stopped.request_stop();
    // Empties the list at once, so WillSpawn and RestOfWave no longer count these groups. Their
    // coroutines end later and then find nothing to erase.
    for (const auto& group : std::exchange(_groups, {})) group->token = stopped.get_token();
    return true;
}

void EnemySpawnerController::StartGroup(Run run, EnemyDispersion group, const LateGroup& lateGroup, std::stop_token token) {
    EnemyDefinition* enemy = FindEnemy(group.EnemyType.Get(), *run);
    if (!enemy) return;
    // A resumed group spawns only what was left, and never more than the wave defines now.
    group.Count = std::min(group.Count, lateGroup.Count);
    // Moves the time window back by the time that has already passed: a Range of (2, 10) at an Age
    // of 5 becomes (0, 5), so the group starts without a delay and has 5 seconds left.
    group.Range = glm::max(group.Range - lateGroup.Age, Engine::Vector2(0));
    auto spawnGroup = std::make_shared<SpawnGroup>();
    spawnGroup->dispersion = std::move(group);
    spawnGroup->enemy = enemy;
    spawnGroup->remaining = lateGroup;
    spawnGroup->token = token;
    RunSpawnGroup(run, spawnGroup, token);
}

// Checks the indices, because the save may come from another version of the game.
void EnemySpawnerController::StartLateGroup(Run run, const LateGroup& lateGroup, std::stop_token token) {
    bool isKnown = lateGroup.Wave >= 0 && lateGroup.Wave <= _scheduledWave;
    const WavePreset* origin = isKnown ? run->LevelContext().LevelFlowDefinition()->GetWavePreset(lateGroup.Wave) : nullptr;
    if (origin && lateGroup.Index >= 0 && lateGroup.Index < std::ssize(origin->Enemies))
        StartGroup(run, origin->Enemies[lateGroup.Index], lateGroup, token);
}

bool EnemySpawnerController::WillSpawn(bool (*isWanted)(const EnemyDefinition&)) const {
    // An enemy whose marker is still playing counts too, because Spawn lowers the number only when
    // the enemy is due to appear.
    return std::ranges::any_of(_groups, [&](const auto& group) { return group->remaining.Count > 0 && isWanted(*group->enemy); });
}

std::shared_ptr<RestOfWave> EnemySpawnerController::RestOfWave(const RunInstance& run) const {
    // Before the first wave of this run is scheduled, the loaded rest is still unused. Returning
    // it keeps a save at that moment from losing it.
    if (_scheduledRun.Get() != &run) return run.RestOfWave;
    // The type needs its namespace here, because this method has the same name and hides it.
    auto restOfWave = std::make_shared<Level::RestOfWave>();
    restOfWave->Wave = _scheduledWave;
    restOfWave->Duration = std::max(_waveDeadline - Now(), 0.0f);
    for (const auto& group : _groups) {
        if (group->remaining.Count <= 0) continue;
        restOfWave->Groups.push_back(group->remaining);
        // Adds to the Age that the group started with, so repeated saving and loading keeps the
        // total. A group resumed at 5 and saved 3 seconds later has an Age of 8.
        restOfWave->Groups.back().Age += Now() - group->startTime;
    }
    return restOfWave;
}

Engine::Task<> EnemySpawnerController::ShowWarning(EnemyWarningUIController& prefab, const EnemyDefinition* leader) {
    // Held as a Ref, because the warning may be destroyed while it plays. It is checked again
    // before the cleanup.
    Engine::Ref<EnemyWarningUIController> warning = &Engine::Instantiate(prefab, _enemyWarningParent.Get());
    if (leader) warning->SetLeader(*leader);
    _warningShown.Dispatch();
    co_await warning->Play();
    if (warning) Engine::Destroy(&warning->GetObject());
}

Engine::Task<> EnemySpawnerController::RunSpawnGroup(Run run, std::shared_ptr<SpawnGroup> group, std::stop_token) {
    // Keeps the group in _groups for as long as the coroutine lives. The destructor also runs if
    // the coroutine ends early or with an exception, so a group can't stay registered and block
    // the end of the battle.
    struct Registration {
        Engine::Ref<EnemySpawnerController> spawner;
        Run run;
        std::shared_ptr<SpawnGroup> group;
        Registration(EnemySpawnerController& owner, Run currentRun, const std::shared_ptr<SpawnGroup>& spawnGroup)
            : spawner(&owner), run(std::move(currentRun)), group(spawnGroup) {
            owner._groups.push_back(spawnGroup);
        }
        ~Registration() {
            // The spawner may be destroyed before the coroutine ends.
            if (!spawner) return;
            std::erase(spawner->_groups, group);
            // Comes after the removal, because the last enemy may have died before this group
            // ended, and then no other event would report it.
            spawner->NotifyIfAllAreDead(*run);
        }
    } registration(*this, run, group);
    if (group->dispersion.Range.x > 0) co_await Engine::Seconds(group->dispersion.Range.x);
    // Planned only after the delay, so the places of a line are chosen when its spawning begins.
    PlanSpawns(*run, *group);
    if (group->marker.HasValidKey() && Pools()) co_await Pools()->PreloadAsync(group->marker, group->dispersion.Count);
    co_await SpawnEnemyGroup(run, group);
}

void EnemySpawnerController::PlanSpawns(const RunInstance& run, SpawnGroup& group) {
    const EnemyDispersion& dispersion = group.dispersion;
    const ALevelFlowDefinition& flow = *run.LevelContext().LevelFlowDefinition();
    // Gives the same sequence for the same seed. Each group has its own generator, so groups that
    // run at the same time don't disturb each other's sequence.
    group.random.InitState(run.LevelContext().SpawnSeed());
    group.maxDeviation = flow.RandomTickDeviation;
    group.request = SpawnRequest::Create(*group.enemy, dispersion);
    float length = std::max(dispersion.Range.y - dispersion.Range.x, 0.0f), tick = flow.DefaultSpawnTick;
    if (dispersion.SpawnInLine && dispersion.Count > 0) {
        // In a line, each enemy gets its own tick. All places are found in one request, so that
        // they belong to the same line.
        group.ticks.assign(dispersion.Count, 1);
        FindPlaces(group, dispersion.Count);
        group.lineOrder.resize(group.places.size());
        std::iota(group.lineOrder.begin(), group.lineOrder.end(), 0);
        if (dispersion.SpawnInLineOrder == SpawnLineOrder::Random) Shuffle(group.lineOrder, group.random);
    } else {
        // Ticks lie at both ends of the window, hence the extra one: a length of 10 and a tick of
        // 3 give 4 + 1 = 5 ticks. A tick that is longer than the window, zero or negative gives a
        // single one.
        int ticks = tick > length || tick <= 0 ? 1 : static_cast<int>(std::ceil(length / tick)) + 1;
        group.ticks = PopulateTicks(dispersion, ticks, group.random);
    }
    // Stretches the ticks evenly over the window: 5 ticks in 10 seconds are 2.5 seconds apart. A
    // single tick keeps the interval 0, which avoids a division by zero.
    if (group.ticks.size() > 1) group.interval = length / static_cast<float>(group.ticks.size() - 1);
    bool hasOwnMarker = static_cast<bool>(dispersion.AnticipationDefinition);
    auto* marker = hasOwnMarker ? dispersion.AnticipationDefinition.Get() : group.enemy->SpawnAnticipationDefinition();
    if (marker) group.marker = marker->AnticipationPrefabRef();
    // The scale comes from the same source as the marker, so a group's own marker is not scaled
    // with the value of the enemy.
    group.markerScale = hasOwnMarker ? dispersion.AnticipationScale : group.enemy->SpawnAnticipationScale();
}

// Replaces the earlier places. There must be one for each requested enemy, because SpawnEnemyGroup
// reads them by index.
void EnemySpawnerController::FindPlaces(SpawnGroup& group, int count) {
    group.places.clear();
    ResolveSpawnPositions(*group.enemy, _spawnPointController.Get(), group.request.WithCount(count), group.places);
}

Engine::Task<> EnemySpawnerController::SpawnEnemyGroup(Run run, std::shared_ptr<SpawnGroup> group) {
    std::vector<Engine::Task<>> appearing;
    float plannedTime = Now();
    for (std::size_t tick = 0; tick < group->ticks.size(); ++tick) {
        if (tick > 0) {
            plannedTime += group->interval;
            // The deviation applies to the planned time, not to the previous spawn, so it doesn't
            // add up. With an interval of 2.5 and a deviation of 0.5, the third tick comes 4.5 to
            // 5.5 seconds after the start.
            float spawnTime = plannedTime + group->random.NextFloat(-group->maxDeviation, group->maxDeviation);
            if (Now() < spawnTime) co_await Engine::Until([spawnTime] { return Now() >= spawnTime; });
        }
        // Checked after the wait, because the group may have been stopped during it.
        if (group->token.stop_requested()) co_return;
        int count = group->ticks[tick];
        if (!group->IsLine() && count > 0) FindPlaces(*group, count);
        for (int i = 0; i < count; ++i) {
            // A tick of a line has exactly one enemy, so the tick selects the place. Otherwise the
            // places were found for this tick alone.
            Vector3 position = group->places[group->IsLine() ? group->lineOrder[tick] : i];
            if (group->marker.HasValidKey()) appearing.push_back(SpawnEnemyWithAnticipation(run, group, position));
            else Spawn(*run, *group, position);
        }
    }
    // Keeps the group registered until its last marker has led to an enemy. Otherwise the battle
    // could be reported as over while markers are still playing.
    if (!appearing.empty()) co_await Engine::WhenAll(std::move(appearing));
}

void EnemySpawnerController::Spawn(RunInstance& run, SpawnGroup& group, const Vector3& position) {
    // Counts the enemy as spawned even if no instance can be created, so a group doesn't stay
    // unfinished because of a missing prefab.
    --group.remaining.Count;
    EnemyClassDefinition* rank = group.dispersion.EnemyType ? group.dispersion.EnemyType->Rank() : nullptr;
    CreateEnemyInstance(run, *group.enemy, rank, position, group.dispersion.SpawnAnimation.Get());
}

Engine::Task<> EnemySpawnerController::SpawnEnemyWithAnticipation(Run run, std::shared_ptr<SpawnGroup> group, Vector3 position) {
    auto* marker = Pools() ? Pools()->GetInstance<SpawnAnticipationController>(group->marker, position, FacingThePlayer, _spawnRoot.Get()) : nullptr;
    if (marker) {
        marker->GetTransform().SetLocalScale(Vector3(group->markerScale));
        Engine::Task<> anticipation = PlayAnticipation(marker);
        float deadline = Now() + marker->SpawnDelay();
        // The enemy appears after SpawnDelay or at the end of the animation, whichever is first.
        // PlayAnticipation continues on its own and returns the marker afterwards.
        co_await Engine::Until([anticipation, deadline] { return anticipation.IsDone() || Now() >= deadline; });
    }
    // Without a marker instance the enemy appears at once. A group that was stopped during the
    // animation spawns nothing more.
    if (!group->token.stop_requested()) Spawn(*run, *group, position);
}

Engine::Task<> EnemySpawnerController::PlayAnticipation(Engine::Ref<SpawnAnticipationController> marker) {
    co_await marker->StartAnticipation();
    bool isReleased =
        !marker || !marker->GetObject().IsActive();  // the marker was already returned to its pool if the battle ended during the animation
    if (!isReleased && Pools()) Pools()->ReturnInstance(marker.Get());
}

Engine::Task<> EnemySpawnerController::WaitForAllEnemiesToDie(Run run, std::stop_token) {
    // An empty field isn't enough, because more groups or ticks may still be due. The captured run
    // stays alive during the wait.
    co_await Engine::Until([this, run] { return run->Enemies().IsEmpty() && !IsSpawningInProgress(); });
}

void EnemySpawnerController::ResolveSpawnPositions(const EnemyDefinition& enemy, ASpawnPointController* places, const SpawnRequest& request,
                                                   std::vector<Vector3>& results) const {
    // Without a spawn point controller, all enemies share the position of the spawn root, or the
    // origin if there is none.
    if (!places) results.assign(request.Count, _spawnRoot ? _spawnRoot->Position() : Vector3(0));
    else places->GetSpawnPositions(request, results);
    if (request.Formation == SpawnFormation::Line) return;
    // A positive offset moves the enemy away from the player: with an offset of 2, z changes from
    // 10 to 12. Lines return earlier and keep their exact places.
    for (Vector3& position : results) position.z += enemy.SpawnDistanceOffset();
}

EnemyController* EnemySpawnerController::SpawnEnemy(RunInstance& run, EnemyDefinition& definition, ASpawnPointController* places,
                                                    const SpawnRequest& request, EnemyClassDefinition* spawnRank, AnimationID* spawnAnimation) {
    // Reuses one member as the buffer for the result, so its content is valid only until the next
    // call.
    ResolveSpawnPositions(definition, places ? places : _spawnPointController.Get(), request.WithCount(1), _singleSpawnPosition);
    return CreateEnemyInstance(run, definition, spawnRank, _singleSpawnPosition.front(), spawnAnimation);
}

EnemyController* EnemySpawnerController::SpawnEnemy(RunInstance& run, EnemyDefinition& definition, const Vector3& position,
                                                    EnemyClassDefinition* spawnRank, AnimationID* spawnAnimation) {
    return CreateEnemyInstance(run, definition, spawnRank, position, spawnAnimation);
}

EnemyController* EnemySpawnerController::CreateEnemyInstance(RunInstance& run, EnemyDefinition& definition, EnemyClassDefinition* rank,
                                                             const Vector3& position, AnimationID* animation) {
    if (Pools() && !Pools()->IsOpen()) return nullptr;  // enemies may still try to spawn others while the level closes
    auto* prefab = Pools() ? Pools()->GetPrefab<EnemyController>(definition.PrefabRef()) : nullptr;
    EnemyController* enemy = prefab ? Pools()->GetInstance(prefab, position, FacingThePlayer, _spawnRoot.Get()) : nullptr;
    // Reached without pools, without a prefab or without an instance. Callers get null and must
    // expect it.
    if (!enemy) {
        Debug::LogWarning(fmt::format("[EnemySpawnerController] '{}' has no loadable PrefabRef — spawn skipped.", definition.Name()), this);
        return nullptr;
    }
    // The rank of the caller comes first, then the class of the definition, then the default, so
    // the code below always passes on a chosen rank.
    if (!rank) rank = definition.EnemyClass() ? definition.EnemyClass() : EnemyClassDefinition::Default();
    // Falls back to the layer of the prefab, not of the instance, because a reused instance may
    // still have the layer from its previous spawn.
    enemy->GetObject().SetLayer(definition.Layer().value_or(prefab->GetObject().Layer()));
    enemy->InitializeEnemy(definition, run, _enemiesSetTargetableBound, rank);
    // Enemies that are restored were already on the field, so they don't play their entrance
    // again.
    if (!_isRestoring) enemy->PlaySpawnAnimation(animation);
    enemy->EnterField();
    RuntimeDifficultyMonitor::NotifySpawn(&definition);
    enemy->EnableBehaviour();
    // Death and termination share one handler. Its flag decides whether the enemy counts as a
    // kill.
    enemy->DiedSignal().AddListener({this, [this, enemy] { OnEnemyGone(*enemy, true); }});
    enemy->TerminatedSignal().AddListener({this, [this, enemy] { OnEnemyGone(*enemy, false); }});
    // Returning to the pool is separate from dying, so the object stays in use until the enemy
    // signals that it is ready.
    enemy->ReadyToDespawnSignal().AddOnce({this, [enemy] {
                                               if (Pools()) Pools()->ReturnInstance(enemy);
                                           }});
    if (auto* bars = AGame::Service<IEnemyBars>()) bars->ShowHpDisplay(*enemy);
    _enemySpawned.Dispatch(*enemy, rank);
    Engine::Guarded("A listener of a spawned enemy", [&] { AGame::GlobalEventAggregator().Trigger(EventEnemySpawned{.Definition = &definition}); });
    return enemy;
}

void EnemySpawnerController::OnEnemyGone(EnemyController& enemy, bool hasDied) {
    constexpr float DeathShake = 0.05f;
    // Shares ownership of the run, so that it outlives the listeners called below.
    Run run = enemy.Run() ? enemy.Run()->shared_from_this() : nullptr;
    if (!run) return;
    enemy.LeaveField();
    RuntimeDifficultyMonitor::NotifyRemoved(&enemy.Definition());
    if (hasDied) run->RegisterKill(enemy.Definition());
    (hasDied ? _enemyDied : _enemyTerminated).Dispatch(enemy);
    // Comes after the kill is registered and the listeners have run, so an enemy that a listener
    // spawns in response is taken into account.
    NotifyIfAllAreDead(*run);
    auto* shake = hasDied ? AGame::Service<Utils::CameraShakeController>() : nullptr;
    if (shake) shake->Shake(DeathShake);
}

void EnemySpawnerController::NotifyIfAllAreDead(const RunInstance& run) {
    // Can fire several times in a run, for example in a pause between waves, so listeners must not
    // take it for the end of the level.
    if (!IsSpawningInProgress() && run.Enemies().IsEmpty()) _allEnemiesDied.Dispatch();
}

// The caller owns the result, and the spawner keeps only a weak reference. The group stays listed
// until the caller releases it, and expired entries are removed at the next addition.
std::shared_ptr<CalledGroup> EnemySpawnerController::AddCalledGroup(const CalledGroup& group) {
    std::erase_if(_calledGroups, [](const auto& called) { return called.expired(); });
    auto added = std::make_shared<CalledGroup>(group);
    _calledGroups.push_back(added);
    return added;
}

std::vector<CalledGroup> EnemySpawnerController::CalledGroups() const {
    std::vector<CalledGroup> groups;
    for (const auto& called : _calledGroups) {
        // Copies the current state, so changes that the owner makes through its pointer appear in
        // the next call.
        if (auto group = called.lock()) groups.push_back(*group);
    }
    return groups;
}

void EnemySpawnerController::ClearSpawnedEnemies() {
    if (!_spawnRoot || !Pools()) return;
    // Collects the children first, because returning an object can change the list of children
    // during the loop.
    std::vector<Engine::Ref<Engine::StageObject>> objects;
    for (const auto& child : _spawnRoot->GetObject().Children()) objects.emplace_back(child.get());
    for (const auto& object : objects) {
        if (!object) continue;
        // Calls LeaveField directly instead of OnEnemyGone, so clearing the field registers no
        // kills here. Markers are also children of the spawn root and skip this step.
        if (auto* enemy = object->GetComponent<EnemyController>()) enemy->LeaveField();
        Pools()->ReturnInstance(object.Get());
    }
}

std::optional<std::pair<float, float>> EnemySpawnerController::SpawnHorizontalBounds() const {
    // Empty without a spawn point controller, so callers need their own fallback.
    return _spawnPointController ? _spawnPointController->HorizontalWorldBounds() : std::nullopt;
}

std::vector<EnemyDefinition*> EnemySpawnerController::GetSpawnableEnemyDefinitions(const RunInstance& run) const { return EnemiesInWaves(run); }

Engine::Task<> EnemySpawnerController::PreloadAllWaves(Run run) {
    // Finishes at once without pools, because there is nothing to fill.
    if (Pools()) co_await PreloadWaves(*Pools(), run);
}

void EnemySpawnerController::Describe(Engine::TypeBuilder<EnemySpawnerController>& type) {
    type.Fields<&EnemySpawnerController::_spawnPointController, &EnemySpawnerController::_spawnRoot, &EnemySpawnerController::_enemyWarningParent,
                &EnemySpawnerController::_enemiesSetTargetableBound>();
}

}  // namespace Entities::Level
