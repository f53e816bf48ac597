/*
 * Works out which enemies and buried towers a stage contains. The flow names enemy IDs in its
 * waves, the unit presets map each ID to an enemy for the given mission, and the resulting spawns
 * are the input for the affinities and the weakness hint. A stage without a flow yields empty
 * lists. Lookups by mission or wave take the last range that has begun, so they depend on
 * ascending entries. The Describe functions bind the members to content data and state its limits.
 */
#include "game/level/fight/stages/AStageDefinition.h"

#include "engine/content/FieldRules.h"
#include "engine/types/Type.h"
#include "framework/core/scene/TextureScroller.h"
#include "game/level/fight/flow/LevelFlow.h"
#include "game/level/fight/run/ALevelMutator.h"
#include "game/level/fight/towers/TowerChanceTable.h"
#include "game/level/fight/units/EnemyDefinition.h"

namespace Entities::Level {

EnemyDefinition* RangeWorldUnitMapping::GetEnemyDefinition(int missionIndex) const {
    if (_enemyRangeEntries.empty()) return nullptr;
    // Finds the first entry that begins too late; the one before it applies. With entries from
    // missions 0, 5 and 10, mission 7 stops at 10 and uses the entry from 5. If none begins later,
    // the last entry is used.
    auto next = std::ranges::find_if(_enemyRangeEntries, [&](const WorldEnemyRangeEntry& entry) { return entry.FromMission > missionIndex; });
    return (next == _enemyRangeEntries.begin() ? next : std::prev(next))->Enemy.Get();
}

// The default also steps in if there is a mapping but it yields no enemy. The result can be null,
// so callers must check it.
EnemyDefinition* WorldUnitRecord::GetEnemyDefinition(int missionIndex) const {
    EnemyDefinition* mappedEnemy = _unitMapping ? _unitMapping->GetEnemyDefinition(missionIndex) : nullptr;
    return mappedEnemy || !_enemyID ? mappedEnemy : _enemyID->DefaultUnit();
}

std::vector<EnemyID*> AStageDefinition::GetRequiredEnemyIds() const { return _flow ? _flow->GetContainingEnemyTypes() : std::vector<EnemyID*>(); }

std::vector<EnemyID*> AStageDefinition::GetMissingRequiredEnemyIds() const {
    std::vector<EnemyID*> missing = GetRequiredEnemyIds();
    // std::erase removes all equal elements, so an ID that the flow lists several times disappears
    // at once.
    for (const WorldUnitRecord& unit : _unitPresets) std::erase(missing, unit.ID());
    return missing;
}

// Follows the order of the unit presets, not of the waves. An enemy to which two required IDs are
// mapped is listed twice.
std::vector<EnemyDefinition*> AStageDefinition::GetAllUsedEnemyDefinitions(int missionIndex) const {
    std::vector<EnemyID*> required = GetRequiredEnemyIds();
    std::vector<EnemyDefinition*> used;
    for (const WorldUnitRecord& unit : _unitPresets) {
        bool isRequired = std::ranges::find(required, unit.ID()) != required.end();
        EnemyDefinition* enemy = isRequired ? unit.GetEnemyDefinition(missionIndex) : nullptr;
        if (enemy) used.push_back(enemy);
    }
    return used;
}

AStageDefinition::EnemySpawns AStageDefinition::GetEnemySpawns(int missionIndex) const {
    EnemySpawns spawns;
    for (int wave = 0; _flow && wave < _flow->WaveCount(); ++wave) {
        const WavePreset* preset = _flow->GetWavePreset(wave);
        if (!preset) continue;
        for (const EnemyDispersion& group : preset->Enemies) {
            auto unit = std::ranges::find(_unitPresets, group.EnemyType.Get(), &WorldUnitRecord::ID);
            // The check of EnemyType matters because a group without a type would otherwise match
            // a record without an ID. Groups whose ID has no record are left out.
            EnemyDefinition* enemy = group.EnemyType && unit != _unitPresets.end() ? unit->GetEnemyDefinition(missionIndex) : nullptr;
            // Groups aren't merged: two groups of 10 equal enemies give two pairs, so add up the
            // counts to get a total.
            if (enemy) spawns.emplace_back(enemy, group.Count);
        }
    }
    return spawns;
}

std::vector<AccumulatedAffinity> AStageDefinition::GetAccumulatedAffinities(int missionIndex) const {
    return UnitAffinityAccumulator::AccumulateAffinities(GetEnemySpawns(missionIndex), Biome());
}

std::optional<AccumulatedAffinity> AStageDefinition::GetMostSignificantWeakness(int missionIndex) const {
    EnemySpawns spawns = GetEnemySpawns(missionIndex), bosses;
    std::ranges::copy_if(spawns, std::back_inserter(bosses), [](const auto& spawn) { return spawn.first->IsBoss(); });
    // Bosses are tried alone first, then all enemies together. Without a boss, the first pass
    // works on an empty list and the second one decides.
    for (const EnemySpawns& enemies : {bosses, spawns}) {
        std::vector<AccumulatedAffinity> affinities = UnitAffinityAccumulator::AccumulateAffinities(enemies, Biome());
        auto weakness = std::ranges::find_if(affinities, &AccumulatedAffinity::IsWeakness);
        // Takes the first weakness in the accumulator's order, so the choice depends on how that
        // list is sorted. An entry that concerns no enemies doesn't count.
        if (weakness != affinities.end() && weakness->TotalEnemyCount > 0) return *weakness;
    }
    return std::nullopt;
}

TowerChanceTablePreset* AStageDefinition::BuriedTowers(int waveIndex) const {
    TowerChanceTablePreset* preset = nullptr;
    for (const TowerChanceTableWaveRangeElement& element : _buriedTowers) {
        // The last element that has begun wins. With elements from waves 3 and 8, wave 5 uses the
        // first, and wave 2 gives null; unlike the mapping of enemies, there is no fallback to the
        // first element. An element without a preset also gives null from its wave on.
        if (element.Index <= waveIndex) preset = element.TowerChancePreset.Get();
    }
    return preset;
}

void TowerChanceTableWaveRangeElement::Describe(Engine::TypeBuilder<TowerChanceTableWaveRangeElement>& type) {
    // Content that still uses the former names remains readable, so keep them when renaming a key
    // again.
    type.Field("fromWave", &TowerChanceTableWaveRangeElement::Index).FormerName("index").AtLeast(0);
    type.Field("towers", &TowerChanceTableWaveRangeElement::TowerChancePreset).FormerName("towerChancePreset");
}

void BiomeDefinition::Describe(Engine::TypeBuilder<BiomeDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field<&BiomeDefinition::_visual>();
}
static const Engine::Described<BiomeDefinitionsTranslator> described;

void SingleWorldUnitMapping::Describe(Engine::TypeBuilder<SingleWorldUnitMapping>& type) { type.Both<&SingleWorldUnitMapping::_enemyDefinition>(); }

void RangeWorldUnitMapping::WorldEnemyRangeEntry::Describe(Engine::TypeBuilder<WorldEnemyRangeEntry>& type) {
    type.Both<&WorldEnemyRangeEntry::Enemy, &WorldEnemyRangeEntry::FromMission>();
}
void RangeWorldUnitMapping::Describe(Engine::TypeBuilder<RangeWorldUnitMapping>& type) { type.Both<&RangeWorldUnitMapping::_enemyRangeEntries>(); }
// Declares that fromMission must rise, which the search in GetEnemyDefinition relies on. The
// strings have to match the names of the members.
static const Engine::RulesOf<RangeWorldUnitMapping> rangeWorldUnitMappingRules({.rising = {{"enemyRangeEntries", "fromMission"}}});

void WorldUnitRecord::Describe(Engine::TypeBuilder<WorldUnitRecord>& type) {
    type.Both<&WorldUnitRecord::_enemyID, &WorldUnitRecord::_unitMapping>();
}

void AStageDefinition::Describe(Engine::TypeBuilder<AStageDefinition>& type) {
    using Self = AStageDefinition;
    type.Base<SavedDefinition>();
    type.Fields<&Self::_backgroundScrollerPreset, &Self::_biome>();
    type.Both<&Self::_unitPresets>();
    type.BothCapitalized<&Self::_flow>().field.Needed(
        "No enemies appear. Set a flow, such as { \"$type\": \"ClassicLevelFlowDefinition\", \"waves\": [ … ] }.");
    type.Field<&Self::_mutators>();
    // The default is the largest int, so a stage that doesn't set this has practically no limit.
    type.Field<&Self::_towerCountLimit>().AtLeast(1);
    type.Field<&Self::_bonusCells>().AtLeast(0);
    type.Field<&Self::_buriedTowers>();
}

}  // namespace Entities::Level
