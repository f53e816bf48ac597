#pragma once

#include "framework/core/definitions/ToggleableField.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "game/level/draft/skills/SkillGeneration.h"
#include "game/level/fight/run/SkillChoice.h"
#include "game/level/fight/stages/AStageDefinition.h"

namespace Entities::Level {

class EnemyClassDefinition;
class RunInstance;

// Defines whether the next card of an elite's reward is revealed for free.
struct EliteRevealRule {
    static void Describe(Engine::TypeBuilder<EliteRevealRule>& type);
    bool ForcesAdAfterFreeReveal(bool previousRevealWasFree) const { return previousRevealWasFree && ForceAdIfPreviousRevealWasFree; }
    // Returns the chance (0 to 1) that the next reveal is free. currentReveals is the number of cards that the player has revealed in all runs.
    float GetCurrentChanceForFreeReveal(int currentReveals, bool previousRevealWasFree) const;

    float FreeChance = 0;
    int GuaranteedAfterReveals = 0;  // if set to n, every n-th reveal is free; no effect below 1
    bool ForceAdIfPreviousRevealWasFree = false;
};

// Replaces the reveal rules in some stages.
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
    // Returns the price of the next reroll. If the list of prices is too short, the last one applies to all further rerolls.
    int GetCurrencyRerollCost(int currencyRerollsUsed) const;
    const SkillGenerationParams& GetSkillGenerationParams(SkillChoiceType type) const { return ParamsFor(type, DefaultSkillGenerationParams); }
    const SkillGenerationParams& GetRerollSkillGenerationParams(SkillChoiceType type) const { return ParamsFor(type, RerollSkillGenerationParams); }
    const std::vector<EliteRevealRule>& GetEliteRevealSettingsForRun(const RunInstance* run) const;

    int FreeRerollsPerRun = 0;                 // the number of free rerolls in a run
    int AdRerollsPerRun = 3;                   // the number of rerolls for video ads in a run
    int CurrencyRerollsPerRun = -1;            // number of rerolls for currency in a run; a negative number means no limit
    std::vector<int> CurrencyRerollCosts{1};   // the price of each further reroll; the last one is repeated
    Toggleable<float> SkillChoiceDelay{1.5f};  // seconds between the event that causes a draft, such as a new level, and the draft's window
    float SecondsBetweenChoices = 0;           // minimum pause between choices that open automatically
    std::vector<Engine::Ref<EnemyClassDefinition>> BlockSkillChoiceDuringDeathAnimClasses;  // drafts wait for the death animations of these classes
    // Seconds between the reward for an elite enemy and the window with its cards.
    Toggleable<float> EliteSkillChoiceWaitTime{1.5f};
    Amount EliteSkillChoiceTakeAllCost;  // the price for taking all cards of a chest
    // If the player has less of the currency than this, the reroll button warns that little is left.
    Amount EliteSkillChoiceLowOnRerollsThreshold;
    std::string EliteSkillChoiceUnlockForAdPlacement;          // ID of the ad placement whose video ads open locked chests
    Toggleable<Amount> EliteSkillChoiceUnlockForCurrencyCost;  // the price for opening a locked chest; off if it can't be bought
    std::vector<EliteRevealRule> EliteRevealPerIndexSettings;  // the rules for free reveals, one for each card in the order of the reveals
    Engine::Ref<Orvo::Saving::PersistentIntVariable> EliteSkillChoiceRevealsCountVariable;  // counts the revealed cards in all runs
    std::vector<StageEliteRevealOverride> EliteRevealStageOverrides;                        // other rules for revealing cards in some stages
    bool OfferCompletedTierComponents = false;                    // also offers skills of tiers that the tower has completed
    SkillGenerationParams DefaultSkillGenerationParams;           // the cards of usual drafts
    SkillGenerationParams RerollSkillGenerationParams;            // the cards after a reroll
    SkillGenerationParams EliteClaimAllSkillGenerationParams;     // the cards of chests in which all cards can be bought
    SkillGenerationParams EliteRevealSkillGenerationParams;       // the cards of chests with hidden cards
    SkillGenerationParams ChallengeDefaultSkillGenerationParams;  // the cards of drafts in challenges
    SkillGenerationParams ChallengeRerollSkillGenerationParams;   // the cards after a reroll in challenges

private:
    const SkillGenerationParams& ParamsFor(SkillChoiceType type, const SkillGenerationParams& defaults) const;
};

}  // namespace Entities::Level
