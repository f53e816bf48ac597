#pragma once

#include "engine/types/TypeFwd.h"
#include "framework/core/events/IEvent.h"
#include "framework/economy/currencies/CurrencyAmount.h"

namespace Entities::Level {

class ASkillInstance;

enum class LevelSkillChoiceTrigger { OnLevelUp = 0, OnBattleStart = 1, OnScheduledTime = 2 };
enum class SkillChoiceType { DefaultOnLevelUp = 0, BattleStart = 1, EliteClaimAll = 2, EliteReveal = 3, ScheduledTime = 4 };

// What a window for choosing skills is opened with.
struct SkillChoiceWindowContext {
    static void Describe(Engine::TypeBuilder<SkillChoiceWindowContext>& type);

    Level::SkillChoiceType SkillChoiceType = Level::SkillChoiceType::DefaultOnLevelUp;
    int SkillOptionCount = 3;
    int RoundCount = 1;
    int ChoicesPerRound = 1;
    bool RequireVideoAd = false;
    float TimeStopDuration = -1;  // the usual one
    // The card that the player was shown when buying this choice. The first cards include it unless the player has it by then.
    std::shared_ptr<ASkillInstance> PromisedSkill;
};

// And what it gives back.
struct SkillChoiceWindowResult {
    std::vector<std::shared_ptr<ASkillInstance>> SelectedSkills;
    bool ClaimAllClicked = false;
    float CardFlightDuration = 0;
};

// One that the player has a right to, from then on until he has made it.
struct PromisedSkillChoice {
    static void Describe(Engine::TypeBuilder<PromisedSkillChoice>& type);
    SkillChoiceWindowContext Context;
    std::string Source;
    bool IsMade = false;
    bool ComesByItself = false;  // then only while there is enough to use it for
};

// When a level offers a choice, and what it looks like.
struct LevelSkillChoiceEntry {
    static void Describe(Engine::TypeBuilder<LevelSkillChoiceEntry>& type);
    SkillChoiceWindowContext BuildWindowContext() const;
    static SkillChoiceType TriggerToChoiceType(LevelSkillChoiceTrigger trigger);

    LevelSkillChoiceTrigger Trigger = LevelSkillChoiceTrigger::OnLevelUp;
    int SkillOptionCount = 3;
    int RoundCount = 1;
    int ChoicesPerRound = 1;
    bool RequireVideoAd = false;
    std::vector<float> TriggerTimes;  // seconds of the run, each waited for after the one before
};

class LevelSkillChoiceSet {
public:
    static void Describe(Engine::TypeBuilder<LevelSkillChoiceSet>& type);
    LevelSkillChoiceSet() = default;
    LevelSkillChoiceSet(std::initializer_list<LevelSkillChoiceEntry> entries) {
        for (const LevelSkillChoiceEntry& entry : entries) TryAdd(entry);
    }

    // False when there is one for its trigger already.
    bool TryAdd(const LevelSkillChoiceEntry& entry);
    // The first for this trigger; the others, which only data can bring, never take effect.
    const LevelSkillChoiceEntry* Get(LevelSkillChoiceTrigger trigger) const;
    bool Has(LevelSkillChoiceTrigger trigger) const { return Get(trigger); }
    std::vector<LevelSkillChoiceTrigger> GetDuplicateTriggers() const;
    const std::vector<LevelSkillChoiceEntry>& Entries() const { return _entries; }

private:
    std::vector<LevelSkillChoiceEntry> _entries;
};

enum class SkillChoiceRerollType { Free = 0, Currency = 1, Ad = 2 };

// The player wanted other cards.
struct EventSkillChoiceRerollUsed : Orvo::Core::IEvent {
    SkillChoiceRerollType RerollType = SkillChoiceRerollType::Free;
    int SkillChoiceIndex = 0;
    Orvo::Currencies::CurrencyAmount Cost;  // nothing unless it was paid for
};

// He could have taken all cards of an elite.
struct EventTakeAllSkillChoice : Orvo::Core::IEvent {
    std::string Source;
    std::string Result;  // "1" when he did, else "0"
    Orvo::Currencies::CurrencyAmount Cost;
};

}  // namespace Entities::Level
