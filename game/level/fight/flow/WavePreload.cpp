/*
 * Creates pooled copies of a level's enemies and their effects before the waves need them.
 * PreloadWaves starts from the enemies in the waves, with the greatest count of each in one wave.
 * The list grows while it is processed, because a loaded prefab shows which further units the
 * enemy spawns. Effects are only counted during that pass and created after it, so an effect that
 * several enemies share is requested once, with the sum of their counts.
 */
#include "game/level/fight/flow/WavePreload.h"

#include "framework/core/text/Debug.h"
#include "game/level/fight/flow/LevelFlow.h"
#include "game/level/fight/flow/SpawnAnticipation.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/Descent.h"
#include "game/level/fight/units/EnemyDefinition.h"

namespace Entities::Level {

EnemyDefinition* FindEnemy(const EnemyID* id, const RunInstance& run) {
    const AStageDefinition* stage = run.LevelContext().StageDefinition();
    return stage ? FindSpawnableEnemy(stage->UnitPresets(), id, run.LevelContext().StageNumber() - 1) : nullptr;
}

std::vector<EnemyDefinition*> EnemiesInWaves(const RunInstance& run) {
    std::vector<EnemyDefinition*> enemies;
    auto* flow = run.LevelContext().LevelFlowDefinition();
    if (!flow) return enemies;
    for (EnemyID* type : flow->GetContainingEnemyTypes()) {
        if (EnemyDefinition* enemy = FindEnemy(type, run)) enemies.push_back(enemy);
    }
    return enemies;
}

namespace {

constexpr int MostPerType = 20;
constexpr int MostPerEffect = 40;

struct ExpectedEnemy {
    EnemyDefinition* enemy;
    int count;
};

// Returns the greatest number of these enemies in one wave.
int MostInOneWave(const EnemyDefinition& enemy, const RunInstance& run) {
    int maxCount = 0;
    // Needs a level flow. PreloadWaves returns early if there is none.
    for (const WavePreset* wave : run.LevelContext().LevelFlowDefinition()->AllWaves()) {
        int count = 0;
        for (const EnemyDispersion& group : wave->Enemies) {
            // Compares the definitions and not the IDs, so groups of 3 and 5 whose IDs lead to the
            // same enemy count as 8.
            if (FindEnemy(group.EnemyType.Get(), run) == &enemy) count += group.Count;
        }
        maxCount = std::max(maxCount, count);
    }
    return maxCount;
}

// Units that are already listed are skipped and keep their count. This also ends the loop in
// PreloadWaves when two enemies spawn each other. The parent's count is the one before the limit:
// 30 parents with 2 spawns each give 60, which is cut to 20 later.
void AddSpawnedEnemies(std::vector<ExpectedEnemy>& enemies, ExpectedEnemy parent, const Engine::StageObject* prefab) {
    std::vector<Offspring> spawns;
    AddOffspring(*parent.enemy, prefab, spawns);
    for (const Offspring& spawn : spawns) {
        bool isNew = spawn.unit && std::ranges::find(enemies, spawn.unit, &ExpectedEnemy::enemy) == enemies.end();
        if (isNew) enemies.push_back({spawn.unit, spawn.count * parent.count});
    }
}

// Counts the effects and markers that enemies need.
class ExpectedEffects {
public:
    void AddEffectsOf(const EnemyDefinition& enemy, int count) {
        // Deaths are spread over time, so a quarter of the enemies is enough: 20 enemies add 5
        // effects, and 3 enemies add 1, because the division gives 0. Markers are counted once per
        // enemy.
        for (const auto* effect : enemy.AllDeathEffects()) Add(*effect, std::max(count / 4, 1));
        if (auto* marker = enemy.SpawnAnticipationDefinition()) Add(marker->AnticipationPrefabRef(), count);
    }
    const auto& All() const { return _counts; }

private:
    void Add(const LevelPools::TemplateReference& effect, int count) {
        if (!effect.HasValidKey()) return;
        auto found = std::ranges::find_if(_counts, [&](const auto& entry) { return entry.first == effect; });
        if (found == _counts.end()) _counts.emplace_back(effect, count);
        else found->second += count;
    }

    std::vector<std::pair<LevelPools::TemplateReference, int>> _counts;
};

}  // namespace

Engine::Task<> PreloadWaves(LevelPools& pools, std::shared_ptr<RunInstance> run) {
    if (!run->LevelContext().LevelFlowDefinition()) co_return;
    std::vector<ExpectedEnemy> enemies;
    for (EnemyDefinition* enemy : EnemiesInWaves(*run)) enemies.push_back({enemy, MostInOneWave(*enemy, *run)});

    ExpectedEffects effects;
    for (std::size_t i = 0; i < enemies.size(); ++i) {
        // Must be a copy: AddSpawnedEnemies can make the vector reallocate, which would leave a
        // reference to the element dangling. The loop uses an index for the same reason.
        ExpectedEnemy expected = enemies[i];
        auto& [enemy, enemyCount] = expected;
        int count = std::min(enemyCount, MostPerType);
        if (count <= 0) continue;
        Engine::StageObject* prefab = co_await pools.PreloadAsync(enemy->PrefabRef(), count);
        AddSpawnedEnemies(enemies, expected, prefab);
        if (prefab) effects.AddEffectsOf(*enemy, count);
        else Debug::LogWarning(fmt::format("[EnemySpawnerController] '{}' has no loadable PrefabRef — skipping preload.", enemy->Name()), &pools);
    }
    // The limit applies to the sum: three enemies with 20 markers each reach 60, and 40 are
    // created.
    for (const auto& [effect, count] : effects.All()) co_await pools.PreloadAsync(effect, std::min(count, MostPerEffect));
}

}  // namespace Entities::Level
