#pragma once

#include "framework/core/definitions/ToggleableField.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "game/level/draft/skills/SkillGeneration.h"
#include "game/level/fight/run/SkillChoice.h"
#include "game/level/fight/stages/AStageDefinition.h"

namespace Orvo::Saving {
class PersistentIntVariable;
}

namespace Entities::Level {

class EnemyClassDefinition;
class RunInstance;

// Whether the next card that an elite turns over is free.
struct EliteRevealRule {
    static void Describe(Engine::TypeBuilder<EliteRevealRule>& type);
    bool ForcesAdAfterFreeReveal(bool previousRevealWasFree) const { return previousRevealWasFree && ForceAdIfPreviousRevealWasFree; }
    // The player's reveals of all times count.
    float GetCurrentChanceForFreeReveal(int currentReveals, bool previousRevealWasFree) const;

    float FreeChance = 0;
    int GuaranteedAfterReveals = 0;  // every so many; never below 1
    bool ForceAdIfPreviousRevealWasFree = false;
};

// Other rules for some stages.
struct StageEliteRevealOverride {
    static void Describe(Engine::TypeBuilder<StageEliteRevealOverride>& type);
    bool AppliesTo(StageDiffMode diffMode) const { return std::ranges::find(DiffModes, diffMode) != DiffModes.end(); }

    int MinStageNumber = 0;
    int MaxStageNumber = 0;
    std::vector<StageDiffMode> DiffModes{StageDiffMode::Normal, StageDiffMode::Hard};
    std::vector<EliteRevealRule> EliteRevealRules;
};

// The settings of all skill choices.
class SkillConfig : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<SkillConfig>& type);
    using Amount = Orvo::Currencies::CurrencyAmount;
    template <class T>
    using Toggleable = Orvo::Utils::ToggleableField<T>;

    bool HasCurrencyRerollLimit() const { return CurrencyRerollsPerRun >= 0; }
    // The last price goes on for ever.
    int GetCurrencyRerollCost(int currencyRerollsUsed) const;
    const SkillGenerationParams& GetSkillGenerationParams(SkillChoiceType type) const { return ParamsFor(type, DefaultSkillGenerationParams); }
    const SkillGenerationParams& GetRerollSkillGenerationParams(SkillChoiceType type) const { return ParamsFor(type, RerollSkillGenerationParams); }
    const std::vector<EliteRevealRule>& GetEliteRevealSettingsForRun(const RunInstance* run) const;

    int FreeRerollsPerRun = 0;
    int AdRerollsPerRun = 3;
    int CurrencyRerollsPerRun = -1;  // no limit
    std::vector<int> CurrencyRerollCosts{1};
    Toggleable<float> SkillChoiceDelay{1.5f};
    float SecondsBetweenChoices = 0;  // at least, of those that come by themselves
    std::vector<Engine::Ref<EnemyClassDefinition>> BlockSkillChoiceDuringDeathAnimClasses;
    Toggleable<float> EliteSkillChoiceWaitTime{1.5f};
    Amount EliteSkillChoiceTakeAllCost;
    Amount EliteSkillChoiceLowOnRerollsThreshold;
    std::string EliteSkillChoiceUnlockForAdPlacement;
    Toggleable<Amount> EliteSkillChoiceUnlockForCurrencyCost;
    std::vector<EliteRevealRule> EliteRevealPerIndexSettings;  // by card, the first one turned first
    Engine::Ref<Orvo::Saving::PersistentIntVariable> EliteSkillChoiceRevealsCountVariable;
    std::vector<StageEliteRevealOverride> EliteRevealStageOverrides;
    bool OfferCompletedTierComponents = false;
    SkillGenerationParams DefaultSkillGenerationParams;
    SkillGenerationParams RerollSkillGenerationParams;
    SkillGenerationParams EliteClaimAllSkillGenerationParams;
    SkillGenerationParams EliteRevealSkillGenerationParams;
    SkillGenerationParams ChallengeDefaultSkillGenerationParams;
    SkillGenerationParams ChallengeRerollSkillGenerationParams;

private:
    const SkillGenerationParams& ParamsFor(SkillChoiceType type, const SkillGenerationParams& usual) const;
};

}  // namespace Entities::Level
