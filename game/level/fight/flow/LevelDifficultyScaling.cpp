/*
 * Turns lists of templates into bonuses for the enemies of a run. The preset combines a part by
 * stage index and a part by item power, both calculated once, with a part by wave, calculated anew
 * at each request. Several parts are wrapped in a compound that hands out copies of their bonuses.
 * SetWave passes the wave down to the parts before it signals listeners, who can then fetch the
 * new list.
 */
#include "game/level/fight/flow/LevelDifficultyScaling.h"

#include "engine/content/AssetReview.h"
#include "engine/content/FieldRules.h"
#include "engine/types/Type.h"
#include "framework/stats/modifiers/IModifier.h"
#include "framework/stats/modifiers/NumberedID.h"
#include "game/level/fight/attributes/ModifierConstraints.h"
#include "game/level/fight/attributes/StatModifiers.h"
#include "game/level/fight/flow/LevelFlow.h"

namespace Entities::Level {

using Orvo::Modifiers::ModifierList;

namespace {

ModifierList MakeEnemyModifiers(const LevelableTemplates& templates, const std::string& id, int level, Orvo::Modifiers::IModifierProvider* provider) {
    ModifierList modifiers;
    for (const auto& scaling : templates) {
        if (!scaling) continue;
        // The number is the count of bonuses made so far, so null templates leave no gap. If the
        // second of three templates is null, the others get 0 and 1.
        std::string modifierID = Orvo::Modifiers::NumberedID(id, modifiers.size());
        modifiers.push_back(scaling->GetModifier(std::move(modifierID), level, std::make_shared<EnemyModifierApplyConstraint>(), provider));
    }
    return modifiers;
}

}  // namespace

StaticLevelDifficultyScaling::StaticLevelDifficultyScaling(const LevelableTemplates& templates, const std::string& id, int level, float healthWeight)
    : _modifiers(MakeEnemyModifiers(templates, id, level, this)) {
    for (const auto& modifier : _modifiers) {
        // The value is a percentage on top of 100, so the weight is applied to the whole, and 100
        // is taken off again. A bonus of 50 with weight 0.8 becomes 150 * 0.8 - 100 = 20.
        if (auto* health = dynamic_cast<MaxHealthModifier*>(modifier.get())) health->SetValue((100 + health->Value()) * healthWeight - 100);
    }
}

ModifierList PerWaveLevelDifficultyScaling::GetCurrentModifiers() {
    return MakeEnemyModifiers(_modifiersPerWave, "WaveDifficulty", _waveIndex, this);
}

void PerWaveLevelDifficultyScaling::SetWave(int waveIndex) {
    // Stored before the signal, so that a listener that asks for the bonuses during the dispatch
    // gets those of the new wave.
    _waveIndex = waveIndex;
    ModifiersUpdatedSignal().Dispatch(*this);
}

ModifierList CompoundLevelDifficultyScaling::GetCurrentModifiers() {
    ModifierList modifiers;
    for (const auto& scaling : _scalings) {
        // The copies get this object as their provider, because listeners know the compound and
        // not its parts.
        for (const auto& modifier : scaling->GetCurrentModifiers()) modifiers.push_back(modifier->GetCopy(this));
    }
    return modifiers;
}

// Sets the wave for all scalings. Listeners are only notified once, because only this object is registered as a provider of bonuses.
void CompoundLevelDifficultyScaling::SetWave(int waveIndex) {
    // The parts need the new wave before the signal below, since GetCurrentModifiers asks them
    // again. Static parts ignore the call.
    for (const auto& scaling : _scalings) scaling->SetWave(waveIndex);
    ModifiersUpdatedSignal().Dispatch(*this);
}

std::shared_ptr<ALevelDifficultyScaling> ItemPowerBasedDifficultyConfig::GetModifiersForItemPower(int itemPower) const {
    // Leaves the health weight at 1, because the stage part of a run already contains the weight
    // of the flow.
    return std::make_shared<StaticLevelDifficultyScaling>(_itemPowerBasedModifiers, "PlayerItemPowerBasedDifficulty", itemPower);
}

std::shared_ptr<ALevelDifficultyScaling> WorldLevelDifficultyScalingPreset::GetModifiersForStageIndex(int index,
                                                                                                      const ALevelFlowDefinition* flow) const {
    return std::make_shared<StaticLevelDifficultyScaling>(_modifiers, "StageDifficulty", index, flow ? flow->HealthWeightIn(index, _isHard) : 1);
}

std::shared_ptr<ALevelDifficultyScaling> WorldLevelDifficultyScalingPreset::CreateForRun(int stageIndex, const ALevelFlowDefinition* flow,
                                                                                         int itemPower) const {
    std::vector scalings{GetModifiersForStageIndex(stageIndex, flow)};
    if (!_modifiersPerWave.empty()) scalings.push_back(std::make_shared<PerWaveLevelDifficultyScaling>(_modifiersPerWave));
    if (!_itemPower.IsEmpty()) scalings.push_back(_itemPower.GetModifiersForItemPower(itemPower));
    return scalings.size() == 1 ? scalings.front() : std::make_shared<CompoundLevelDifficultyScaling>(std::move(scalings));
}

int WorldLevelDifficultyScalingPreset::NeededTowerLevel(int stageIndex) const {
    if (_nightsOfTowerLevels.empty() || stageIndex < 0) return 0;
    // Entries are night numbers from 1, but stageIndex counts from 0. With the nights 5 and 12,
    // index 3 needs level 1, index 4 (night 5) level 2, and index 11 level 3.
    return 1 + static_cast<int>(std::ranges::count_if(_nightsOfTowerLevels, [&](int night) { return night <= stageIndex + 1; }));
}

// Checks that enemies have health and cause damage in every night.
void WorldLevelDifficultyScalingPreset::FindMistakes(const Engine::AssetReview& review) const {
    constexpr int LastStage = 1000;     // no player gets further
    if (!_itemPower.IsEmpty()) return;  // bonuses by equipment may make up for missing health and damage
    int number = 0;
    for (const auto& bonus : _modifiers) {
        // Null entries are counted too, so that the reported position matches the list.
        const std::string location = fmt::format("modifiers[{}].levelData", number++);
        auto removesStat = [&](int stage) {
            auto modifier = bonus->GetModifier("", stage);
            auto* value = Engine::As<Orvo::Modifiers::AFloatValueModifier>(modifier.get());
            return value && value->Type() == Orvo::ValueScalingType::AdditivePercentage && value->Value() <= -100;
        };
        // Searches for the first stage at which the bonus takes away 100% or more. If that is
        // stage 24, the message names night 25. A null bonus ends the loop before it is used.
        int stage = 0;
        while (bonus && stage < LastStage && !removesStat(stage)) ++stage;
        if (bonus && stage < LastStage) review.Report(fmt::format("From night {} on, the stat is 0. Reduce it less.", stage + 1), location);
    }
}

void PerWaveLevelDifficultyScaling::Describe(Engine::TypeBuilder<PerWaveLevelDifficultyScaling>& type) {
    type.Field<&PerWaveLevelDifficultyScaling::_modifiersPerWave>();
}
void ItemPowerBasedDifficultyConfig::Describe(Engine::TypeBuilder<ItemPowerBasedDifficultyConfig>& type) {
    type.Field("modifiers", &ItemPowerBasedDifficultyConfig::_itemPowerBasedModifiers);
}
void WorldLevelDifficultyScalingPreset::Describe(Engine::TypeBuilder<WorldLevelDifficultyScalingPreset>& type) {
    using Self = WorldLevelDifficultyScalingPreset;
    type.BothCapitalized<&Self::_modifiers>();
    type.Fields<&Self::_isHard, &Self::_modifiersPerWave, &Self::_itemPower, &Self::_nightsOfTowerLevels>();
}
static const Engine::Reviewed<WorldLevelDifficultyScalingPreset>
    reviewedDifficulty([](const WorldLevelDifficultyScalingPreset& difficulty, Engine::AssetReview& review) { difficulty.FindMistakes(review); });
// The first entry belongs to level 2, the next one to level 3, so the nights have to rise.
// NeededTowerLevel only counts entries and doesn't depend on their order.
static const Engine::RulesOf<WorldLevelDifficultyScalingPreset> rules({.rising = {{"nightsOfTowerLevels", "", true}}});

}  // namespace Entities::Level
