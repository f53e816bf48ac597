/*
 * Holds the waves of a level and answers questions about them. GetWavePreset maps a wave index to
 * a preset, either from a list that is played once or from one that repeats after a fixed start.
 * AllWaves gives the presets without repetition by index, and the lists of enemy types and the
 * total experience are built on it. FindSpawnableEnemy translates the placeholder of a group into
 * the enemy of a mission. The Describe methods set the names and limits of the data.
 */
#include "game/level/fight/flow/LevelFlow.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/flow/EnemyWarningUIController.h"
#include "game/level/fight/flow/SpawnAnticipation.h"
#include "game/level/fight/units/AAnimator.h"
#include "game/level/fight/units/EnemyDefinition.h"

namespace Entities::Level {

namespace {

const WavePreset* OutOfRange(int waveIndex) {
    Debug::LogError(fmt::format("Wave index {} is out of range.", waveIndex));
    return nullptr;
}

// Leaves out null entries, so a position in the result may differ from the wave index. The
// pointers don't own the waves, and are valid only while the flow keeps them.
std::vector<const WavePreset*> Plain(const std::vector<std::shared_ptr<WavePreset>>& waves) {
    std::vector<const WavePreset*> plainWaves;
    for (const auto& wave : waves) {
        if (wave) plainWaves.push_back(wave.get());
    }
    return plainWaves;
}

}  // namespace

EnemyDefinition* FindSpawnableEnemy(const std::vector<WorldUnitRecord>& units, const EnemyID* id, int missionIndex) {
    auto record = std::ranges::find(units, id, &WorldUnitRecord::ID);
    // The check of id is needed in addition to the search, because a null id could match a record
    // without an ID.
    EnemyDefinition* enemy = id && record != units.end() ? record->GetEnemyDefinition(missionIndex) : nullptr;
    return enemy && !enemy->ForceSpawningDisabled() ? enemy : nullptr;
}

std::vector<EnemyID*> ALevelFlowDefinition::GetContainingEnemyTypes() const {
    std::vector<EnemyID*> types;
    for (const WavePreset* wave : AllWaves()) {
        for (const EnemyDispersion& group : wave->Enemies) {
            EnemyID* type = group.EnemyType.Get();
            // Keeps the order in which the types first appear, and skips groups without a type.
            if (type && !Engine::Holds(types, type)) types.push_back(type);
        }
    }
    return types;
}

const WavePreset* ClassicLevelFlowDefinition::GetWavePreset(int waveIndex) const {
    return waveIndex >= 0 && waveIndex < WaveCount() ? WavePresets[waveIndex].get() : OutOfRange(waveIndex);
}

int ClassicLevelFlowDefinition::GetTotalXp(const std::vector<WorldUnitRecord>& units, int missionIndex) const {
    int total = 0;
    for (const WavePreset* wave : AllWaves()) {
        for (const EnemyDispersion& group : wave->Enemies) {
            const EnemyDefinition* enemy = FindSpawnableEnemy(units, group.EnemyType.Get(), missionIndex);
            // Groups whose enemy can't spawn in this mission add nothing. 10 enemies with 3 XP and
            // 5 with 8 XP give 70.
            if (enemy) total += group.Count * enemy->XpReward();
        }
    }
    return total;
}

std::shared_ptr<ClassicLevelFlowDefinition> ClassicLevelFlowDefinition::CreateTruncated(int lastWaveIndex) const {
    auto copy = std::make_shared<ClassicLevelFlowDefinition>(*this);
    // Only the copy's list is cut; the waves themselves are shared with this flow. The index is
    // inclusive: with 10 waves, 3 keeps four waves and -1 none. The upper limit keeps resize from
    // adding null waves for an index such as 50.
    copy->WavePresets.resize(std::clamp(lastWaveIndex + 1, 0, WaveCount()));
    return copy;
}

std::vector<const WavePreset*> ClassicLevelFlowDefinition::AllWaves() const { return Plain(WavePresets); }

const WavePreset* EndlessLevelFlowDefinition::GetWavePreset(int waveIndex) const {
    int predefined = static_cast<int>(PredefinedWavePresets.size()), repeating = static_cast<int>(RepeatingWavePresets.size());
    if (waveIndex >= 0 && waveIndex < predefined) return PredefinedWavePresets[waveIndex].get();
    // The check for 0 must come first, because the remainder can't be calculated without repeating
    // waves. With 3 predefined and 2 repeating waves, the indices 3, 4, 5 and 6 give the repeating
    // waves 0, 1, 0 and 1.
    return waveIndex < 0 || repeating == 0 ? OutOfRange(waveIndex) : RepeatingWavePresets[(waveIndex - predefined) % repeating].get();
}

std::vector<const WavePreset*> EndlessLevelFlowDefinition::AllWaves() const {
    auto waves = Plain(PredefinedWavePresets), repeating = Plain(RepeatingWavePresets);
    waves.insert(waves.end(), repeating.begin(), repeating.end());
    return waves;
}

void EnemyDispersion::Describe(Engine::TypeBuilder<EnemyDispersion>& type) {
    using Self = EnemyDispersion;
    type.Fields<&Self::EnemyType, &Self::Range>();
    type.Field<&Self::Count>().Between(0, 1000);
    type.Fields<&Self::SpawnInLine, &Self::OverrideSpawnInLinePointOffset>();
    type.Field<&Self::SpawnInLinePointOffset>().AtLeast(0);
    type.Fields<&Self::SpawnInLineOrder, &Self::LimitMaxSizeOfWave>();
    // A fraction of the group, so 1 allows all its enemies to spawn at once.
    type.BothCapitalized<&Self::PreferableMaxSize>().Between(0, 1);
    type.Fields<&Self::OverrideSpawnPointType, &Self::SpawnZones, &Self::SpawnAnimation, &Self::AnticipationDefinition>();
    type.Field<&Self::AnticipationScale>().AtLeast(0);

    type.Saved<&Self::EnemyType>();
    type.Saved("Range", &Self::Range);
    type.Saved("Count", &Self::Count);
    type.Saved("SpawnInLine", &Self::SpawnInLine);
    type.Saved("OvrdInLineOffset", &Self::OverrideSpawnInLinePointOffset);
    type.Saved("InLinePointOffset", &Self::SpawnInLinePointOffset);
    type.Saved("InLineOrder", &Self::SpawnInLineOrder);
    type.Saved("LimitMaxSizeOfWave", &Self::LimitMaxSizeOfWave);
    type.Saved("SpawnPtOvrd", &Self::OverrideSpawnPointType);
    type.Saved("SpawnZones", &Self::SpawnZones);
    type.Saved("SpawnAnim", &Self::SpawnAnimation);
    type.Saved("AnticipDef", &Self::AnticipationDefinition);
    type.Saved("AnticipScale", &Self::AnticipationScale);
}

void BossSpawnConfig::Describe(Engine::TypeBuilder<BossSpawnConfig>& type) {
    type.Saved("EnemyType", &BossSpawnConfig::EnemyType);
    type.Saved("TimeToSpawn", &BossSpawnConfig::TimeToSpawn).AtLeast(0);
}

void WavePreset::Describe(Engine::TypeBuilder<WavePreset>& type) {
    using Self = WavePreset;
    type.Field<&Self::Duration>().Between(0, 3600);
    type.Fields<&Self::Enemies, &Self::EnemyClassWarning>();
    type.Saved("Duration", &Self::Duration);
    type.Saved("Enemies", &Self::Enemies);
    // The saved name differs from the member's, so a search for the member's name in saved data
    // finds nothing.
    type.Saved("ShowWaveWarning", &Self::EnemyClassWarning);
}

void RestOfWave::Describe(Engine::TypeBuilder<RestOfWave>& type) {
    // Has no lower limit, unlike the duration, because the default of -1 lies below the first
    // index.
    type.Saved<&RestOfWave::Wave>();
    type.Saved<&RestOfWave::Duration>().AtLeast(0);
    type.Saved<&RestOfWave::Groups>();
}

void LateGroup::Describe(Engine::TypeBuilder<LateGroup>& type) {
    // Wave and index refer to a group by its position and don't copy it, so they depend on the
    // order of waves and groups in the flow.
    type.Saved("w", &LateGroup::Wave);
    type.Saved("i", &LateGroup::Index);
    type.Saved("n", &LateGroup::Count).AtLeast(0);
    type.Saved<&LateGroup::Age>().AtLeast(0);
}

float ALevelFlowDefinition::HealthWeightIn(int missionIndex, bool isHard) const {
    if (HealthWeights.empty()) return 1;
    auto nextWeight = std::ranges::find_if(HealthWeights, [&](const HealthWeight& entry) { return entry.FromMission > missionIndex; });
    // The entry before the first later one applies, which requires a sorted list. With weights
    // from missions 3, 5 and 10, mission 7 uses the second, and mission 12 the last, because the
    // search reaches the end. Mission 1 has no earlier entry and uses the first.
    const HealthWeight& currentWeight = nextWeight == HealthWeights.begin() ? *nextWeight : *std::prev(nextWeight);
    return isHard ? currentWeight.OnHard.value_or(currentWeight.Weight) : currentWeight.Weight;
}

void HealthWeight::Describe(Engine::TypeBuilder<HealthWeight>& type) {
    // The lower limit keeps some health: a weight of 0 would turn any health bonus into -100% in
    // StaticLevelDifficultyScaling, while 0.01 turns a bonus of 0 into -99%.
    type.Field<&HealthWeight::Weight>().Between(0.01, 10);
    type.Field<&HealthWeight::OnHard>().Between(0.01, 10);
    type.Field<&HealthWeight::FromMission>().AtLeast(0);
}

void ALevelFlowDefinition::Describe(Engine::TypeBuilder<ALevelFlowDefinition>& type) {
    type.Field<&ALevelFlowDefinition::HealthWeights>();
    type.Field<&ALevelFlowDefinition::DefaultSpawnTick>().AtLeast(0);
    type.BothCapitalized<&ALevelFlowDefinition::RandomTickDeviation>().AtLeast(0);
    type.Saved("SpawnTickTime", &ALevelFlowDefinition::DefaultSpawnTick);
}

void ClassicLevelFlowDefinition::Describe(Engine::TypeBuilder<ClassicLevelFlowDefinition>& type) {
    type.Base<ALevelFlowDefinition>();
    type.Field("waves", &ClassicLevelFlowDefinition::WavePresets)
        .FormerName("wavePresets")
        .Needed("No enemies appear. Set waves, such as [{ \"duration\": 14, \"enemies\": [ … ] }].");
    type.Saved("WavePresets", &ClassicLevelFlowDefinition::WavePresets);
}

void EndlessLevelFlowDefinition::Describe(Engine::TypeBuilder<EndlessLevelFlowDefinition>& type) {
    type.Base<ALevelFlowDefinition>();
    type.Both<&EndlessLevelFlowDefinition::PredefinedWavePresets, &EndlessLevelFlowDefinition::RepeatingWavePresets>();
}

}  // namespace Entities::Level
