#pragma once

#include "framework/core/definitions/ToggleableField.h"
#include "framework/core/time/UDateTime.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/scheduling/timers/Period.h"
#include "liveops/quests/QuestDefinition.h"

namespace Orvo::QuestSystem {

class AQuestGenerateStrategy;
class QuestCategoryInstance;

// Defines which quests a reset removes. Unclaimed rewards of removed quests are sent by letter.
enum class QuestClearingStrategy { None = 0, ClearAll = 1, KeepClaimable = 2, ClearClaimed = 3, ClearAllIncludingArchive = 4 };

// Defines quests that belong together, such as daily quests: which quests exist, which of them the player gets, and when they are replaced.
class AQuestCategoryDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<AQuestCategoryDefinition>& type);
    ~AQuestCategoryDefinition() override;

    // Returns the running category of this definition.
    QuestCategoryInstance& RunningCategory() const { return *_runningCategory; }

    const Localization::EngineLocalizedString& LocalizedName() const { return _name; }
    // While the category is locked, its quests don't count, but completed ones can be claimed.
    bool IsUnlocked() const { return Conditions::ConditionExtensions::TryEvaluate(_unlockRequirement); }
    Unlockables::IRequirement* UnlockRequirement() const { return _unlockRequirement.get(); }
    bool CanQuestsProgress() const { return Conditions::ConditionExtensions::TryEvaluate(_progressionRequirement); }
    Unlockables::IRequirement* ProgressionRequirement() const { return _progressionRequirement.get(); }
    const std::vector<Engine::Ref<AQuestDefinition>>& Definitions() const { return _quests; }
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const;

    // Returns a strategy that gives all quests, unless designers have set another one.
    const AQuestGenerateStrategy& GenerateStrategy() const;
    // Returns the number of quests that remote data have set for a random choice, or nullopt.
    std::optional<int> GenerateAmount() const { return _generateContext.Amount; }
    // Returns true if quests may be added at any time, because no strategy is set or the strategy has chains.
    bool AddsQuestsAnytime() const;
    bool GivesOthersOnCompletion() const;
    // Returns the strategy that replaces a swapped quest, or null if quests can't be swapped.
    const AQuestGenerateStrategy* SwapStrategy() const;
    QuestClearingStrategy ClearingStrategy() const { return _clearingStrategy; }
    bool RemovesClaimedQuests() const { return _removeClaimedQuests; }
    int ArchiveSize() const { return _archiveSize; }
    bool KeepsSwappedQuests() const { return _keepSwappedQuests; }
    // Returns the time to save as the last reset if the quests are reset now.
    virtual DateTime CountReset(const std::optional<DateTime>& last) const { return Timer::Period::Count(last); }

protected:
    explicit AQuestCategoryDefinition(std::unique_ptr<QuestCategoryInstance> runningCategory);

private:
    struct GenerateContext {
        static void Describe(Engine::TypeBuilder<GenerateContext>& type);
        std::optional<int> Amount;
    };

    Localization::EngineLocalizedString _name;                           // the title of the category
    std::shared_ptr<Unlockables::IRequirement> _unlockRequirement;       // the player only gets quests of this category while this is met
    std::shared_ptr<Unlockables::IRequirement> _progressionRequirement;  // the quests only count while this is met
    std::vector<Engine::Ref<AQuestDefinition>> _quests;                  // all quests from which the player's quests are chosen
    std::shared_ptr<AQuestGenerateStrategy> _generateStrategy;           // chooses the player's quests; all quests if null
    std::shared_ptr<AQuestGenerateStrategy> _swapStrategy;  // chooses the replacement if the player swaps a quest; null if that isn't possible
    QuestClearingStrategy _clearingStrategy = QuestClearingStrategy::KeepClaimable;  // which quests remain when new ones come
    GenerateContext _generateContext;                                                // only set by remote data
    std::optional<bool> _allowsSwaps;  // only set by remote data; if null, quests can be swapped if there is a _swapStrategy
    // If true, adds new quests as soon as a quest is completed.
    bool _regenerateOnQuestCompletion = false;
    bool _removeClaimedQuests = false;  // removes quests after their reward was claimed
    int _archiveSize = 50;              // the number of past quests that are remembered, so that they aren't repeated soon
    bool _keepSwappedQuests = true;     // if true, quests that the player has swapped count as past quests, too

    std::unique_ptr<QuestCategoryInstance> _runningCategory;
};

// A category that gives the player each of its quests once. The quests stay permanently. Quests that an update adds are given, too.
class PermanentQuestCategoryDefinition : public AQuestCategoryDefinition {
public:
    PermanentQuestCategoryDefinition();
};

// Base class for categories that replace their quests regularly.
class ATimedQuestCategoryDefinition : public AQuestCategoryDefinition {
public:
    static void Describe(Engine::TypeBuilder<ATimedQuestCategoryDefinition>& type);
    ATimedQuestCategoryDefinition();

    // ID of the timer that counts down to the next reset.
    std::string TimerID() const { return "Quests_" + UniqueID(); }
    TimeSpan Duration() const { return _duration; }
    bool AllowsNoQuests() const { return _allowNoQuests; }
    // Returns the time of the reset that follows last, in UTC. Returns nullopt if there is no next reset. last is passed by value, because the
    // function may cause the save to be replaced.
    virtual std::optional<DateTime> NextResetAfter(DateTime last) const = 0;

private:
    DataStructures::UTimeSpan _duration = std::chrono::days(1);  // the time between two resets
    bool _allowNoQuests = false;                                 // if false, an empty category is reset as soon as quests are available
};

// Resets its quests at fixed times, such as each midnight or each Monday.
class PeriodicQuestCategoryDefinition : public ATimedQuestCategoryDefinition {
public:
    static void Describe(Engine::TypeBuilder<PeriodicQuestCategoryDefinition>& type);
    std::optional<DateTime> NextResetAfter(DateTime last) const override { return Cycle().EndFor(last); }
    DateTime CountReset(const std::optional<DateTime>& last) const override { return Cycle().CountCycle(last); }

private:
    Timer::Period Cycle() const { return Timer::Period::Cycle(Duration(), _cyclesStart); }
    DataStructures::UDateTime _cyclesStart;  // the time of the first reset; midnight if not set
};

// Resets its quests a fixed duration after the last reset.
class RelativeQuestCategoryDefinition : public ATimedQuestCategoryDefinition {
public:
    static void Describe(Engine::TypeBuilder<RelativeQuestCategoryDefinition>& type);
    std::optional<DateTime> NextResetAfter(DateTime last) const override;

private:
    void SetFirstDuration(const Utils::ToggleableField<DataStructures::UTimeSpan>& duration) { _firstDuration = duration.ToNullable(); }
    std::optional<DataStructures::UTimeSpan> _firstDuration;  // the time before the first reset; duration if not set
};

class QuestCategoryDefinitionsTranslator
    : public Saving::DefinitionsTranslator<AQuestCategoryDefinition, QuestCategoryDefinitionsTranslator, PeriodicQuestCategoryDefinition> {};

}  // namespace Orvo::QuestSystem
