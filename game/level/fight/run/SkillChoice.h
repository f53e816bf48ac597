#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "game/level/fight/Fwd.h"

namespace Entities::Level {

enum class LevelSkillChoiceTrigger { OnLevelUp = 0, OnBattleStart = 1, OnScheduledTime = 2 };
enum class SkillChoiceType { DefaultOnLevelUp = 0, BattleStart = 1, EliteClaimAll = 2, EliteReveal = 3, ScheduledTime = 4 };

// The part of a choice that is still open after the player has seen its cards. It is saved, so that a restart offers the same cards again.
struct DealtCards {
    static void Describe(Engine::TypeBuilder<DealtCards>& type);
    std::vector<std::shared_ptr<ASkillInstance>> Cards;  // the cards that the player can still take; empty if this round wasn't dealt yet
    int Round = 0;                                       // counted from 0
    int SelectedInRound = 0;                             // number of cards that the player has already taken in this round
    bool IsRevealFree = false;  // for hidden cards after the first one: whether the player can reveal the next one without a video ad
};

// The parameters of the window in which the player chooses skills.
struct SkillChoiceWindowContext {
    static void Describe(Engine::TypeBuilder<SkillChoiceWindowContext>& type);

    Level::SkillChoiceType SkillChoiceType = Level::SkillChoiceType::DefaultOnLevelUp;
    int SkillOptionCount = 3;
    int RoundCount = 1;
    int ChoicesPerRound = 1;
    bool RequireVideoAd = false;
    float TimeStopDuration = -1;  // seconds until the time has stopped; -1 uses the default
    // The card that was shown when the player bought this choice. It is among the first cards unless the player already has it.
    std::shared_ptr<ASkillInstance> PromisedSkill;
    DealtCards Dealt;  // set if the game was closed during the choice
};

// The result of the window in which the player chooses skills.
struct SkillChoiceWindowResult {
    std::vector<std::shared_ptr<ASkillInstance>> SelectedSkills;
    bool ClaimAllClicked = false;
    float CardFlightDuration = 0;
};

// A choice that the player has earned, but not made yet. It is saved with an unfinished level.
struct PromisedSkillChoice {
    static void Describe(Engine::TypeBuilder<PromisedSkillChoice>& type);
    SkillChoiceWindowContext Context;
    std::string Source;
    bool IsMade = false;
    bool ComesByItself = false;  // if true, the window opens automatically, but only if enough enemies are left to use the skill
};

// Defines when a level offers skills, and how many.
struct LevelSkillChoiceEntry {
    static void Describe(Engine::TypeBuilder<LevelSkillChoiceEntry>& type);
    SkillChoiceWindowContext BuildWindowContext() const;
    static SkillChoiceType TriggerToChoiceType(LevelSkillChoiceTrigger trigger);

    LevelSkillChoiceTrigger Trigger = LevelSkillChoiceTrigger::OnLevelUp;
    int SkillOptionCount = 3;
    int RoundCount = 1;
    int ChoicesPerRound = 1;
    bool RequireVideoAd = false;
    // Times at which skills are offered, in seconds since the start of the run, ascending; only for the trigger OnScheduledTime.
    std::vector<float> TriggerTimes;
};

// All choices of a level, at most one for each trigger.
class LevelSkillChoiceSet {
public:
    static void Describe(Engine::TypeBuilder<LevelSkillChoiceSet>& type);
    LevelSkillChoiceSet() = default;
    LevelSkillChoiceSet(std::initializer_list<LevelSkillChoiceEntry> entries) {
        for (const LevelSkillChoiceEntry& entry : entries) TryAdd(entry);
    }

    // Adds the entry. Returns false if there is already an entry for its trigger.
    bool TryAdd(const LevelSkillChoiceEntry& entry);
    // Returns the first entry for this trigger, or null. Further entries in data are ignored.
    const LevelSkillChoiceEntry* Get(LevelSkillChoiceTrigger trigger) const;
    bool Has(LevelSkillChoiceTrigger trigger) const { return Get(trigger); }
    std::vector<LevelSkillChoiceTrigger> GetDuplicateTriggers() const;
    const std::vector<LevelSkillChoiceEntry>& Entries() const { return _entries; }

private:
    std::vector<LevelSkillChoiceEntry> _entries;
};

enum class SkillChoiceRerollType { Free = 0, Currency = 1, Ad = 2 };

// Sent when the player has replaced the offered cards.
struct EventSkillChoiceRerollUsed : Orvo::Core::IEvent {
    SkillChoiceRerollType RerollType = SkillChoiceRerollType::Free;
    int SkillChoiceIndex = 0;
    Orvo::Currencies::CurrencyAmount Cost;  // empty unless the player paid for it
};

// Sent when the player has paid for the cards in a locked chest, or for those of the trader.
struct EventCardsPaid : Orvo::Core::IEvent {
    std::string Placement;  // "skill_choice" or "magic_button"
    Orvo::Currencies::CurrencyAmount Cost;
};

// Sent after a choice in which the player could buy all cards.
struct EventTakeAllSkillChoice : Orvo::Core::IEvent {
    std::string Source;
    std::string Result;  // "1" if the player took all cards, otherwise "0"
    Orvo::Currencies::CurrencyAmount Cost;
};

}  // namespace Entities::Level
