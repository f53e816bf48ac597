/*
 * Picks the settings that apply to a skill choice: the chance of a free reveal, the reroll price,
 * the card generation parameters and the reveal rules of a stage. The lookups only read configured
 * fields and their arguments, so the caller has to supply the running counts. The Describe
 * functions register those fields, and many use explicit names that differ from the member names.
 */
#include "game/level/draft/skills/SkillConfig.h"

#include "engine/types/Type.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/EnemyDefinition.h"

namespace Entities::Level {

float EliteRevealRule::GetCurrentChanceForFreeReveal(int currentReveals, bool previousRevealWasFree) const {
    // Checked first, so a forced ad beats even a guaranteed free reveal.
    if (ForcesAdAfterFreeReveal(previousRevealWasFree)) return 0;
    // The check for at least 1 must stay in front, because it keeps the modulo from dividing by
    // zero. With a value of 3, the counts 0, 3 and 6 give a chance of 1, and 4 gives FreeChance.
    bool isGuaranteed = GuaranteedAfterReveals >= 1 && currentReveals % GuaranteedAfterReveals == 0;
    return isGuaranteed ? 1 : FreeChance;
}

int SkillConfig::GetCurrencyRerollCost(int currencyRerollsUsed) const {
    // Without this exit, the upper bound of the clamp below would be -1.
    if (CurrencyRerollCosts.empty()) return 1;
    // With prices {1, 3, 5}, 0 used rerolls cost 1, 2 cost 5, and 7 still cost 5.
    return CurrencyRerollCosts[std::clamp(currencyRerollsUsed, 0, static_cast<int>(CurrencyRerollCosts.size()) - 1)];
}

// Both elite types ignore the defaults, so their rerolls use the same parameters as their first
// cards.
const SkillGenerationParams& SkillConfig::ParamsFor(SkillChoiceType type, const SkillGenerationParams& defaults) const {
    switch (type) {
        case SkillChoiceType::EliteReveal: return EliteRevealSkillGenerationParams;
        case SkillChoiceType::EliteClaimAll: return EliteClaimAllSkillGenerationParams;
        default: return defaults;
    }
}

const std::vector<EliteRevealRule>& SkillConfig::GetEliteRevealSettingsForRun(const RunInstance* run) const {
    std::optional<StageDiffMode> mode = run ? run->LevelContext().CampaignMode() : std::nullopt;
    // Covers a null run too, so run can be dereferenced below.
    if (!mode) return EliteRevealPerIndexSettings;
    int stage = run->LevelContext().StageNumber();
    for (const StageEliteRevealOverride& stageOverride : EliteRevealStageOverrides) {
        bool applies = stageOverride.MinStageNumber <= stage && stage <= stageOverride.MaxStageNumber && stageOverride.AppliesTo(*mode);
        // The first match in list order wins: with ranges 1-10 and 5-20, stage 7 gets the first. A
        // match without rules is skipped, so a later one can still apply.
        if (applies && !stageOverride.EliteRevealRules.empty()) return stageOverride.EliteRevealRules;
    }
    return EliteRevealPerIndexSettings;
}

void EliteRevealRule::Describe(Engine::TypeBuilder<EliteRevealRule>& type) {
    type.Both<&EliteRevealRule::FreeChance>().Between(0, 1);
    type.Both<&EliteRevealRule::GuaranteedAfterReveals, &EliteRevealRule::ForceAdIfPreviousRevealWasFree>();
}

void StageEliteRevealOverride::Describe(Engine::TypeBuilder<StageEliteRevealOverride>& type) {
    using Self = StageEliteRevealOverride;
    type.Both("minStageNum", &Self::MinStageNumber);
    type.Both("maxStageNum", &Self::MaxStageNumber);
    type.Field<&Self::DiffModes>();
    type.Saved<&Self::DiffModes>().Replace();
    type.Both("eliteRevealEntries", &Self::EliteRevealRules);
}

void SkillConfig::Describe(Engine::TypeBuilder<SkillConfig>& type) {
    using Self = SkillConfig;
    type.Both<&Self::FreeRerollsPerRun, &Self::AdRerollsPerRun, &Self::CurrencyRerollsPerRun>();
    type.Field<&Self::CurrencyRerollCosts>();
    type.Saved<&Self::CurrencyRerollCosts>().Replace();
    type.Both<&Self::SkillChoiceDelay>();
    // SkillChoiceQueue treats 0 as no pause.
    type.Field<&Self::SecondsBetweenChoices>().AtLeast(0);
    type.Field<&Self::BlockSkillChoiceDuringDeathAnimClasses>();
    type.Both<&Self::EliteSkillChoiceWaitTime>();
    type.Both("eliteTakeAllCost", &Self::EliteSkillChoiceTakeAllCost);
    type.Both("eliteLowOnRerollsThreshold", &Self::EliteSkillChoiceLowOnRerollsThreshold);
    type.Both("eliteSkillChoiceForAdPlacement", &Self::EliteSkillChoiceUnlockForAdPlacement).field.Names("ad placement");
    type.Both<&Self::EliteSkillChoiceUnlockForCurrencyCost>();
    type.Field("eliteRevealEntries", &Self::EliteRevealPerIndexSettings);
    type.Saved("eliteRevealEntries", &Self::EliteRevealPerIndexSettings).Replace();
    type.Fields<&Self::EliteSkillChoiceRevealsCountVariable, &Self::EliteRevealStageOverrides>();
    type.Saved<&Self::EliteRevealStageOverrides>().Replace();
    type.Both<&Self::OfferCompletedTierComponents>();
    type.Both("defaultSkillGenParams", &Self::DefaultSkillGenerationParams);
    type.Both("rerollSkillGenParams", &Self::RerollSkillGenerationParams);
    type.Both("eliteClaimAllSkillGenParams", &Self::EliteClaimAllSkillGenerationParams);
    type.Both("eliteRevealSkillGenParams", &Self::EliteRevealSkillGenerationParams);
    type.Both("challengeDefaultSkillGenParams", &Self::ChallengeDefaultSkillGenerationParams);
    type.Both("challengeRerollSkillGenParams", &Self::ChallengeRerollSkillGenerationParams);
}

}  // namespace Entities::Level
