/*
 * Picks the rewards and stars that a stage gives in each difficulty mode, and finds a stage by its
 * index in a campaign. Campaign stages take their stars from their own two references, but their
 * run reward generator from the shared GameplayGlobalData. GenerateRunReward asks the virtual
 * GetRunRewardGenerator for that generator, so a subclass can change the source without changing
 * the rules for short runs. The Describe methods register the fields under their asset and save
 * names, and the static objects beside them add checks on the finished assets.
 */
#include "game/meta/world/StageDefinitions.h"

#include "engine/content/AssetReview.h"
#include "engine/content/FieldRules.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/currencies/CurrencyPrices.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "game/level/draft/progression/InGameLevelDefinition.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/run/RunRewards.h"

namespace Entities::WorldProgress {

using Orvo::Rewards::Reward;

const StarRequirementDefinition* CampaignStageDefinition::GetStarChestRequirements(StageDiffMode diffMode) const {
    switch (diffMode) {
        case StageDiffMode::Normal: return _starChestRequirements.Get();
        case StageDiffMode::Hard: return _hardModeStarChestRequirements.Get();
    }
    // Reached only by a value that is neither Normal nor Hard, such as a number cast to the enum.
    throw std::out_of_range("diffMode");
}

std::vector<float> CampaignStageDefinition::StarHealthFractions(StageDiffMode mode) const {
    std::vector<float> fractions;
    const StarRequirementDefinition* stars = GetStarChestRequirements(mode);
    // The null check is part of the loop condition, so a mode without stars gives an empty vector.
    // The order of the entries is kept, so index i here is the same star as entry i.
    for (int i = 0; stars && i < std::ssize(stars->Entries()); ++i) fractions.push_back(stars->Entries()[i].HealthFractionRequirement);
    return fractions;
}

const Orvo::Rewards::ARewardGenerator* CampaignStageDefinition::GetRunRewardGenerator(StageDiffMode mode) const {
    const auto* settings = Level::GameplayGlobalData::Instance();
    return settings ? settings->GetRunRewardGenerator(mode) : nullptr;
}

Reward CampaignStageDefinition::GenerateRunReward(const Level::RunRewardContext& context, StageDiffMode mode) const {
    const auto* settings = Level::GameplayGlobalData::Instance();
    // The minimum time comes from the global data. Without that data no run counts as too short,
    // but then the default generator is null as well.
    bool isTooShort = settings && std::chrono::duration<float>(context.ElapsedTime) < Orvo::TimeSpan(settings->DefeatRewardMinSurvivedTime);
    const Orvo::Rewards::ARewardGenerator* generator = GetRunRewardGenerator(mode);
    Reward reward;
    // A win is rewarded however short it was; the minimum time only holds back the other results.
    // With a minimum of 30 seconds, a defeat after 20 gives nothing, while a win after 20 still
    // reaches the generator.
    if (generator && (context.RunResult == Level::RunResultType::Win || !isTooShort)) reward = generator->TryGenerateReward(true, &context);
    // A generator may return null, as ScaledCurrencyRewardDefinition does on a wrong context. The
    // empty bundle replaces it, so that callers can use the result without a null check.
    return reward ? reward : std::make_shared<Orvo::Rewards::MultiRewardInstance>();
}

Reward TestStageDefinition::GenerateRunReward(const Level::RunRewardContext&, StageDiffMode) const {
    return std::make_shared<Orvo::Rewards::EmptyRewardInstance>();
}

AStageDefinition* StageGroup::GetStageDefinition(int index) const {
    // HasStage also rejects an index past the end when there are no looping stages. The modulo
    // below relies on this, because it would otherwise divide by zero.
    if (!HasStage(index)) throw std::out_of_range(fmt::format("{} has no stage {}", Name(), index));
    if (index < std::ssize(_stages)) return _stages[index].Get();
    // Counts on from the end of the normal stages and wraps around. With 10 stages and 3 looping
    // ones, index 14 gives (14 - 10) % 3 = 1, the second looping stage.
    return _loopingStages[(index - _stages.size()) % _loopingStages.size()].Get();
}

// Generates an amount of a currency that grows with the tier in the context, such as the stage number.
class ScaledCurrencyRewardDefinition : public Orvo::Rewards::AModifiedRewardPreset {
public:
    static void Describe(Engine::TypeBuilder<ScaledCurrencyRewardDefinition>& type) {
        type.SaveName("ScaledCurrency").Base<AModifiedRewardPreset>();
        type.Field("pricing", &ScaledCurrencyRewardDefinition::_levelPricingDefinition).FormerName("levelPricingDefinition").Needed();
        type.Saved("PricingDefinition", &ScaledCurrencyRewardDefinition::_levelPricingDefinition);
    }
    Orvo::Rewards::Reward TryGenerateReward(bool, const Orvo::Rewards::IRewardGeneratorContext* context) const override {
        // The amount depends on the tier, so a context of another type can't be used, and neither
        // can a missing pricing definition. Both cases log an error and return null.
        auto* tiered = Engine::As<const Orvo::Rewards::TieredBundleGeneratorContext>(context);
        if (!tiered || !_levelPricingDefinition) {
            Debug::LogError("Missing tiered bundle generator context");
            return nullptr;
        }
        return Finish(std::make_shared<Orvo::Rewards::CurrencyIntRewardInstance>(_levelPricingDefinition->GetPrice(tiered->Tier)), context);
    }

private:
    Engine::Ref<Orvo::Currencies::ALevelPricingDefinition> _levelPricingDefinition;  // the amount for each stage
};

void StarRequirementEntry::Describe(Engine::TypeBuilder<StarRequirementEntry>& type) {
    type.Field("health", &StarRequirementEntry::HealthFractionRequirement).FormerName("healthFractionRequirement").Between(0, 1);
    type.Field("chest", &StarRequirementEntry::ChestDefinition)
        .FormerName("chestDefinition")
        .Needed("The player can't claim a reward for this star. Set a chest, such as data/world/chests/plain.");
    type.Saved("HealthFractionRequirement", &StarRequirementEntry::HealthFractionRequirement);
    type.Saved("ChestDefinition", &StarRequirementEntry::ChestDefinition);
}
void StarRequirementDefinition::Describe(Engine::TypeBuilder<StarRequirementDefinition>& type) {
    type.BothCapitalized<&StarRequirementDefinition::_entries>();
}
// Declares that the health requirement rises from entry to entry, so the last star is the hardest
// one. StageDisplay uses the last star to show a stage as cleared.
static const Engine::RulesOf<StarRequirementDefinition> starRequirementDefinitionRules({.rising = {{"entries", "health"}}});
static const Engine::Reviewed<StarRequirementDefinition> reviewedStars([](const StarRequirementDefinition& stars, Engine::AssetReview& review) {
    if (stars.Entries().size() > 3) review.Report("Players only see three stars. Remove the others.", "entries");
});

void CampaignStageDefinition::Describe(Engine::TypeBuilder<CampaignStageDefinition>& type) {
    using Self = CampaignStageDefinition;
    type.Base<AStageDefinition>();
    type.Field<&Self::_starChestRequirements>().FormerName("starRequirements");
    type.Fields<&Self::_hardModeStarChestRequirements, &Self::_overrideInGameLevelingDefinition>();
    type.Saved<&Self::_starChestRequirements, &Self::_hardModeStarChestRequirements>();
}
void DpsTestStageDefinition::Describe(Engine::TypeBuilder<DpsTestStageDefinition>& type) {
    type.Base<TestStageDefinition>();
    type.Field<&DpsTestStageDefinition::_testRules>();
}
static const Engine::Reviewed<CampaignStageDefinition> reviewedStage([](const CampaignStageDefinition& stage, Engine::AssetReview& review) {
    // Only the stars of Normal mode are demanded; Hard mode may have none. Test stages derive from
    // CampaignStageDefinition, so they have to be exempted here.
    bool hasStars = stage.GetStarChestRequirements(StageDiffMode::Normal) || Engine::Is<const TestStageDefinition>(&stage);
    if (!hasStars) review.Report("The stage has no stars. Set starChestRequirements, such as data/world/stars/meadow.", "starChestRequirements");
});

void StageGroup::Describe(Engine::TypeBuilder<StageGroup>& type) {
    type.Base<SavedDefinition>();
    type.Field<&StageGroup::_stages>().FormerName("worlds");
    type.Field("loop", &StageGroup::_loopingStages).FormerName("loopingStages").FormerName("loopingWorlds");
    type.Saved<&StageGroup::_stages>();
    type.Saved("loop", &StageGroup::_loopingStages);
}

// Lists the types that don't declare a Describe method of their own.
static const Engine::Described<TestStageDefinition, ChallengeStageDefinition, StageDefinitionsTranslator, StageGroupsTranslator> described;
}  // namespace Entities::WorldProgress
