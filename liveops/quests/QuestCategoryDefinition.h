#pragma once

#include "framework/core/time/UDateTime.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/scheduling/timers/Period.h"
#include "liveops/quests/QuestDefinition.h"

namespace Orvo::QuestSystem {

class AQuestGenerateStrategy;
class QuestCategoryInstance;

// What a reset takes away. What the player could still have claimed of that comes to him by letter.
enum class QuestClearingStrategy { None = 0, ClearAll = 1, KeepClaimable = 2, ClearClaimed = 3, ClearAllIncludingArchive = 4 };

// The sheet of quests that belong together, such as those of a day: which there are, which of them the player gets, and when he gets others.
class AQuestCategoryDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<AQuestCategoryDefinition>& type);
    ~AQuestCategoryDefinition() override;

    // The same at work.
    QuestCategoryInstance& AtWork() const { return *_atWork; }

    const Localization::EngineLocalizedString& LocalizedName() const { return _name; }
    // Where it is locked its quests rest.
    bool IsUnlocked() const { return Conditions::ConditionExtensions::TryEvaluate(_unlockRequirement); }
    Unlockables::IRequirement* UnlockRequirement() const { return _unlockRequirement.get(); }
    bool LetsProgress() const { return Conditions::ConditionExtensions::TryEvaluate(_progressionRequirement); }
    Unlockables::IRequirement* ProgressionRequirement() const { return _progressionRequirement.get(); }
    const std::vector<Engine::Ref<AQuestDefinition>>& Definitions() const { return _quests; }
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const;

    // All, unless designers choose.
    const AQuestGenerateStrategy& GenerateStrategy() const;
    // All, or those whose turn it is: then some may join the others at any time.
    bool GivesWhatIsNext() const;
    bool GivesOthersOnCompletion() const;
    // None where quests can't be swapped.
    const AQuestGenerateStrategy* SwapStrategy() const { return _swapStrategy.get(); }
    QuestClearingStrategy ClearingStrategy() const { return _clearingStrategy; }
    bool RemovesClaimedQuests() const { return _removeClaimedQuests; }
    int ArchiveSize() const { return _archiveSize; }
    bool KeepsSwappedQuests() const { return _keepSwappedQuests; }
    // Returns what to save as the last reset if the quests are reset now.
    virtual DateTime CountReset(const std::optional<DateTime>& last) const { return Timer::Period::Count(last); }

protected:
    explicit AQuestCategoryDefinition(std::unique_ptr<QuestCategoryInstance> atWork);

private:
    Localization::EngineLocalizedString _name;
    std::shared_ptr<Unlockables::IRequirement> _unlockRequirement, _progressionRequirement;
    std::vector<Engine::Ref<AQuestDefinition>> _quests;
    std::shared_ptr<AQuestGenerateStrategy> _generateStrategy;
    std::shared_ptr<AQuestGenerateStrategy> _swapStrategy;
    QuestClearingStrategy _clearingStrategy = QuestClearingStrategy::KeepClaimable;
    bool _regenerateOnQuestCompletion = false;
    bool _removeClaimedQuests = false;
    int _archiveSize = 50;
    bool _keepSwappedQuests = true;  // in the archive

    std::unique_ptr<QuestCategoryInstance> _atWork;
};

// The player has each of its quests once, for good. Those that an update brings join the others.
class PermanentQuestCategoryDefinition : public AQuestCategoryDefinition {
public:
    PermanentQuestCategoryDefinition();
};

// Has others again and again.
class ATimedQuestCategoryDefinition : public AQuestCategoryDefinition {
public:
    static void Describe(Engine::TypeBuilder<ATimedQuestCategoryDefinition>& type);
    ATimedQuestCategoryDefinition();

    // Counts down to the next reset.
    std::string TimerID() const { return "Quests_" + UniqueID(); }
    TimeSpan Duration() const { return _duration; }
    bool AllowsNoQuests() const { return _allowNoQuests; }
    // In UTC; none for never. It gets a copy, since whoever it asks may have another save put in place of this one.
    virtual std::optional<DateTime> NextResetAfter(DateTime last) const = 0;

private:
    DataStructures::UTimeSpan _duration = std::chrono::days(1);
    bool _allowNoQuests = false;  // otherwise it resets itself as soon as there may be some
};

// At fixed times: each midnight, or each Monday.
class PeriodicQuestCategoryDefinition : public ATimedQuestCategoryDefinition {
public:
    static void Describe(Engine::TypeBuilder<PeriodicQuestCategoryDefinition>& type);
    std::optional<DateTime> NextResetAfter(DateTime last) const override { return Cycle().EndFor(last); }
    DateTime CountReset(const std::optional<DateTime>& last) const override { return Cycle().CountCycle(last); }

private:
    Timer::Period Cycle() const { return Timer::Period::Cycle(Duration(), _cyclesStart); }
    DataStructures::UDateTime _cyclesStart;
};

// So long after the reset before.
class RelativeQuestCategoryDefinition : public ATimedQuestCategoryDefinition {
public:
    static void Describe(Engine::TypeBuilder<RelativeQuestCategoryDefinition>& type);
    std::optional<DateTime> NextResetAfter(DateTime last) const override;

private:
    std::optional<DataStructures::UTimeSpan> _firstDuration;
};

class QuestCategoryDefinitionsTranslator
    : public Saving::DefinitionsTranslator<AQuestCategoryDefinition, QuestCategoryDefinitionsTranslator, PeriodicQuestCategoryDefinition> {};

}  // namespace Orvo::QuestSystem
