#include "game/level/draft/skills/SkillConfig.h"

#include "engine/types/Type.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/EnemyDefinition.h"

namespace Entities::Level {

float EliteRevealRule::GetCurrentChanceForFreeReveal(int currentReveals, bool previousRevealWasFree) const {
    if (ForcesAdAfterFreeReveal(previousRevealWasFree)) return 0;
    bool isGuaranteed = GuaranteedAfterReveals >= 1 && currentReveals % GuaranteedAfterReveals == 0;
    return isGuaranteed ? 1 : FreeChance;
}

int SkillConfig::GetCurrencyRerollCost(int currencyRerollsUsed) const {
    if (CurrencyRerollCosts.empty()) return 1;
    return CurrencyRerollCosts[std::clamp(currencyRerollsUsed, 0, static_cast<int>(CurrencyRerollCosts.size()) - 1)];
}

const SkillGenerationParams& SkillConfig::ParamsFor(SkillChoiceType type, const SkillGenerationParams& usual) const {
    switch (type) {
        case SkillChoiceType::EliteReveal: return EliteRevealSkillGenerationParams;
        case SkillChoiceType::EliteClaimAll: return EliteClaimAllSkillGenerationParams;
        default: return usual;
    }
}

const std::vector<EliteRevealRule>& SkillConfig::GetEliteRevealSettingsForRun(const RunInstance* run) const {
    std::optional<StageDiffMode> mode = run ? run->LevelContext().CampaignMode() : std::nullopt;
    if (!mode) return EliteRevealPerIndexSettings;
    int stage = run->LevelContext().StageNumber();
    for (const StageEliteRevealOverride& other : EliteRevealStageOverrides) {
        bool applies = other.MinStageNumber <= stage && stage <= other.MaxStageNumber && other.AppliesTo(*mode);
        if (applies && !other.EliteRevealRules.empty()) return other.EliteRevealRules;
    }
    return EliteRevealPerIndexSettings;
}

void EliteRevealRule::Describe(Engine::TypeBuilder<EliteRevealRule>& type) {
    type.Both("freeChance", &EliteRevealRule::FreeChance);
    type.Both("guaranteedAfterReveals", &EliteRevealRule::GuaranteedAfterReveals);
    type.Both("forceAdIfPreviousRevealWasFree", &EliteRevealRule::ForceAdIfPreviousRevealWasFree);
}

void StageEliteRevealOverride::Describe(Engine::TypeBuilder<StageEliteRevealOverride>& type) {
    type.Both("minStageNum", &StageEliteRevealOverride::MinStageNumber);
    type.Both("maxStageNum", &StageEliteRevealOverride::MaxStageNumber);
    type.Field("diffModes", &StageEliteRevealOverride::DiffModes);
    type.Saved("diffModes", &StageEliteRevealOverride::DiffModes).Replace();
    type.Both("eliteRevealEntries", &StageEliteRevealOverride::EliteRevealRules);
}

void SkillConfig::Describe(Engine::TypeBuilder<SkillConfig>& type) {
    type.Both("freeRerollsPerRun", &SkillConfig::FreeRerollsPerRun);
    type.Both("adRerollsPerRun", &SkillConfig::AdRerollsPerRun);
    type.Both("currencyRerollsPerRun", &SkillConfig::CurrencyRerollsPerRun);
    type.Field("currencyRerollCosts", &SkillConfig::CurrencyRerollCosts);
    type.Saved("currencyRerollCosts", &SkillConfig::CurrencyRerollCosts).Replace();
    type.Both("skillChoiceDelay", &SkillConfig::SkillChoiceDelay);
    type.Field("secondsBetweenChoices", &SkillConfig::SecondsBetweenChoices).AtLeast(0);
    type.Field("blockSkillChoiceDuringDeathAnimClasses", &SkillConfig::BlockSkillChoiceDuringDeathAnimClasses);
    type.Both("eliteSkillChoiceWaitTime", &SkillConfig::EliteSkillChoiceWaitTime);
    type.Both("eliteTakeAllCost", &SkillConfig::EliteSkillChoiceTakeAllCost);
    type.Both("eliteLowOnRerollsThreshold", &SkillConfig::EliteSkillChoiceLowOnRerollsThreshold);
    type.Both("eliteSkillChoiceForAdPlacement", &SkillConfig::EliteSkillChoiceUnlockForAdPlacement);
    type.Both("eliteSkillChoiceUnlockForCurrencyCost", &SkillConfig::EliteSkillChoiceUnlockForCurrencyCost);
    type.Field("eliteRevealEntries", &SkillConfig::EliteRevealPerIndexSettings);
    type.Saved("eliteRevealEntries", &SkillConfig::EliteRevealPerIndexSettings).Replace();
    type.Field("eliteSkillChoiceRevealsCountVariable", &SkillConfig::EliteSkillChoiceRevealsCountVariable);
    type.Field("eliteRevealStageOverrides", &SkillConfig::EliteRevealStageOverrides);
    type.Saved("eliteRevealStageOverrides", &SkillConfig::EliteRevealStageOverrides).Replace();
    type.Both("offerCompletedTierComponents", &SkillConfig::OfferCompletedTierComponents);
    type.Both("defaultSkillGenParams", &SkillConfig::DefaultSkillGenerationParams);
    type.Both("rerollSkillGenParams", &SkillConfig::RerollSkillGenerationParams);
    type.Both("eliteClaimAllSkillGenParams", &SkillConfig::EliteClaimAllSkillGenerationParams);
    type.Both("eliteRevealSkillGenParams", &SkillConfig::EliteRevealSkillGenerationParams);
    type.Both("challengeDefaultSkillGenParams", &SkillConfig::ChallengeDefaultSkillGenerationParams);
    type.Both("challengeRerollSkillGenParams", &SkillConfig::ChallengeRerollSkillGenerationParams);
}
static const Engine::Described<SkillConfig> described;

}  // namespace Entities::Level
