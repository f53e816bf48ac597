// Finds mistakes in stages and their waves for which several fields must be compared.
#include <fmt/format.h>

#include <limits>

#include "engine/content/AssetReview.h"
#include "game/level/fight/flow/LevelFlow.h"
#include "game/level/fight/flow/ZoneMistakes.h"
#include "game/level/fight/stages/AStageDefinition.h"
#include "game/level/fight/units/EnemyDefinition.h"

namespace Entities::Level {

using Engine::AssetReview;

namespace {

// Each check reports on its own, so one group can produce several messages. The path already names
// the group, and the field is appended to it.
void FindMistakesInGroup(const EnemyDispersion& group, float duration, const std::string& path, AssetReview& review) {
    if (!group.EnemyType) review.Report("This group has no enemies. Set their ID, such as data/enemies/ids/walker.", path + ".enemyType");
    if (group.Count < 1) review.Report("This group has no enemies. Set 1 or more.", path + ".count");
    // Equal ends are in order: [5, 5] passes, while [5, 0] and [-1, 3] are reported.
    bool isInOrder = group.Range.x >= 0 && group.Range.x <= group.Range.y;
    // The comparison with the duration only runs for a range in order, so a broken range gives one
    // message and not two. Only the start counts: in a wave of 10 seconds, [12, 15] is reported
    // and [8, 12] isn't.
    if (!isInOrder) review.Report("Expected the seconds at which the first and the last enemy come, such as [0, 5].", path + ".range");
    else if (group.Range.x > duration)
        review.Report(fmt::format("These enemies come after the wave, which lasts {} seconds.", duration), path + ".range");
    // Zones are only checked if the group replaces the spawn point type.
    if (group.OverrideSpawnPointType) FindMistakesInZones(group.SpawnZones, path + ".spawnZones", review);
}

// Groups are numbered from 0 in the order of the list, so the third group of the first wave gets
// the path flow.waves[0].enemies[2].
void FindMistakesInWave(const WavePreset& wave, const std::string& path, AssetReview& review) {
    if (wave.Enemies.empty())
        review.Report("The wave has no enemies. Add some, such as [{ \"enemyType\": \"data/enemies/ids/walker\", \"range\": [0, 5] }].",
                      path + ".enemies");
    if (wave.Duration <= 0) review.Report("The wave has no duration. Set more than 0 seconds.", path + ".duration");
    int number = 0;
    for (const EnemyDispersion& group : wave.Enemies)
        FindMistakesInGroup(group, wave.Duration, fmt::format("{}.enemies[{}]", path, number++), review);
}

// Compares the waves with the unit list in both directions: first the enemies that the waves need
// and the list lacks, then the listed units that no wave needs.
void FindMistakesInUnits(const AStageDefinition& stage, AssetReview& review) {
    for (EnemyID* enemy : stage.GetMissingRequiredEnemyIds()) {
        const std::string name = review.NameOf(enemy);
        // Without a name the message couldn't say what to add, so such an enemy is skipped.
        if (!name.empty())
            review.Report(
                fmt::format("The waves contain '{}', but this list doesn't, so it never appears. Add {{ \"enemyID\": \"{}\" }}.", name, name),
                "unitPresets");
    }
    const std::vector<EnemyID*> requiredEnemies = stage.GetRequiredEnemyIds();
    for (const WorldUnitRecord& unit : stage.UnitPresets()) {
        // The checks below identify a unit by its ID, so an entry without one is skipped.
        if (!unit.ID()) continue;
        if (!unit.GetEnemyDefinition(0))
            review.Report(fmt::format("'{}' has no enemy. Set its defaultUnit.", review.NameOf(unit.ID())), "unitPresets");
        if (!Engine::Holds(requiredEnemies, unit.ID()))
            review.Report(fmt::format("No wave contains '{}', so it never appears. Add it to a wave, or remove it here.", review.NameOf(unit.ID())),
                          "unitPresets");
    }
}

void FindMistakesInStage(const AStageDefinition& stage, AssetReview& review) {
    // Everything below may dereference the flow, so a stage without one must end here.
    if (!review.IsIntact() || !stage.Flow()) return;
    if (!stage.Biome()) review.Report("The stage has no surroundings. Set them, such as data/world/biomes/meadow.", "biome");
    FindMistakesInUnits(stage, review);
    // Either field is valid alone. Only buried towers together with zero bonus cells are a
    // mistake.
    if (stage.BuriedTowers(std::numeric_limits<int>::max()) && stage.BonusCells() == 0)
        review.Report("No cells are under rubble, so players never find these towers. Add \"bonusCells\": 2.", "buriedTowers");
    // Equal neighbours pass: missions 1, 5, 5 are sorted, while 1, 8, 5 is reported.
    if (!std::ranges::is_sorted(stage.Flow()->HealthWeights, {}, &HealthWeight::FromMission))
        review.Report("Each weight applies until the next one. Sort them by fromMission.", "flow.healthWeights");
    int number = 0;
    for (const WavePreset* wave : stage.Flow()->AllWaves()) FindMistakesInWave(*wave, fmt::format("flow.waves[{}]", number++), review);
}

// Nothing refers to this object by name. Its constructor passes on the function, so removing it
// would leave FindMistakesInStage without a use.
const Engine::Reviewed<AStageDefinition> stage(FindMistakesInStage);

}  // namespace

}  // namespace Entities::Level
