#pragma once

#include "framework/core/events/SignalWithEOF.h"
#include "framework/core/time/UDateTime.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/scheduling/timers/Period.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "liveops/quests/QuestInstance.h"

namespace Orvo::Timer {
class MomentTimer;
}

namespace Orvo::QuestSystem {

class AQuestGenerateStrategy;
class QuestManager;

// What a reset takes away. What the player could still have claimed of that comes to him by letter.
enum class QuestClearingStrategy { None = 0, ClearAll = 1, KeepClaimable = 2, ClearClaimed = 3, ClearAllIncludingArchive = 4 };

// Where a quest stands in a row of quests that follow each other.
struct QuestChainPlace {
    int Index, Length;
};

// The quests that a category had. It may grow long and seldom changes.
struct QuestHistory {
    using Definition = Engine::Ref<AQuestDefinition>;
    static void Describe(Engine::TypeBuilder<QuestHistory>& type);

    std::vector<Definition> Archive;              // those that went lately, the latest last
    int ArchivedCount = 0;                        // all that ever went
    std::optional<std::set<Definition>> Given;    // since the last reset, where each comes only once
};

// What is saved of a category.
class QuestCategoryData : public Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<QuestCategoryData>& type);
    QuestCategoryData() { AddDirtyFlagChangeListener({this, &QuestCategoryData::OnDirty}); }
    void OnRegistered() override { RegisterNodes(CurrentQuests); }
    void OnUnregistered() override { UnregisterNodes(CurrentQuests); }
    void Insert(std::size_t index, const Quest& quest);
    void Remove(const Quest& quest);
    void MoveToArchive(const Quest& quest, int archiveSize);
    bool Has(const Quest& quest) const { return std::ranges::count(CurrentQuests, quest); }
    const QuestHistory& History() const { return _history; }
    QuestHistory& ChangeHistory();

    // Adds itself as it stands in the save. Only what has changed since is written anew.
    void AppendTo(std::string& save, const Engine::JsonSerializer& serializer);

    Quests CurrentQuests;
    int ResetsCount = 0;
    std::int64_t QuestsClaimed = 0, PointsClaimed = 0;  // ever
    std::optional<DataStructures::UDateTime> LastReset, LastSwap;
    std::optional<DataStructures::UDateTime> NextReset;  // in older saves, in place of the last one

private:
    void OnDirty(Saving::DirtyFlag) { _text.clear(); }
    void ReadHistory(QuestHistory history) { _history = std::move(history); }
    void ReadArchive(std::vector<QuestHistory::Definition> archive) { _history.Archive = std::move(archive); }
    void ReadNextReset(DataStructures::UDateTime next) { NextReset = next; }

    QuestHistory _history;
    std::string _text, _historyText;
};

// Quests that belong together, such as those of a day: which there are, which of them the player gets, and when he gets others.
// Whoever hears of one of its quests may end it, reset it or take its save away.
class AQuestCategoryDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<AQuestCategoryDefinition>& type);
    ~AQuestCategoryDefinition() override;

    const Localization::EngineLocalizedString& LocalizedName() const { return _name; }
    // Where it is locked its quests rest.
    bool IsUnlocked() const { return Conditions::ConditionExtensions::TryEvaluate(_unlockRequirement); }
    bool IsInitialized() const { return _isInitialized; }
    bool CanProgress() const { return _isInitialized && Conditions::ConditionExtensions::TryEvaluate(_progressionRequirement); }

    // Empty until the quest manager has it.
    const Quests& CurrentQuests() const;
    const std::vector<Engine::Ref<AQuestDefinition>>& Archive() const;
    // How many there were before the current ones.
    int ArchivedCount() const { return _data ? std::max(_data->History().ArchivedCount, static_cast<int>(Archive().size())) : 0; }
    // Whether the player had or has it, where each comes only once.
    bool WasGiven(const Engine::Ref<AQuestDefinition>& quest) const {
        return _data && _data->History().Given && _data->History().Given->contains(quest);
    }
    int ResetsCount() const { return _data ? _data->ResetsCount : 0; }
    // What is saved of another category, whether that one has begun or not.
    const QuestCategoryData& DataOf(const AQuestCategoryDefinition& other) const;
    const std::vector<Engine::Ref<AQuestDefinition>>& Definitions() const { return _quests; }
    // As players see them: of each chain just one, what can be claimed first, what is claimed last.
    Quests ShownQuests() const;
    std::optional<QuestChainPlace> PlaceInChain(const AQuestInstance& quest) const;
    // There is nothing left to do. One whose definition is gone doesn't count.
    bool IsCompletedAndClaimed() const;

    // Also for every change of a quest.
    Core::SignalWithEOF<> StateUpdated;

    // Others in place of those that go.
    virtual void ResetQuests(std::optional<QuestClearingStrategy> clearing = std::nullopt);
    // The same where their time is over.
    virtual void ResetIfDue() {}
    // One quest a day may be changed for another.
    bool CanSwapQuest() const;
    void SwapQuest(const Quest& quest);
    // Counts down until then.
    std::string SwapTimerID() const { return UniqueID() + "SwapTimer"; }

    // These are the manager's.
    void Begin(QuestManager& manager);
    bool HasBegun() const { return static_cast<bool>(_manager); }
    // Quests that the player may have by now join the others, where they all come sooner or later.
    virtual void TakeWhatHasOpened() {}
    void End();
    // Takes all quests away, and forgets that there were any. Gives what was earned and not claimed.
    Rewards::Reward Forget(QuestManager& manager);
    void SendByLetter(const Rewards::Reward& unclaimed) const;
    void TakeDataAnew();
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const;

    // These are the quests'.
    void OnQuestCompleted();
    void CountClaim(const AQuestInstance& quest);
    void OnRewardClaimed(const Quest& quest);
    Quest NextInChain(const AQuestInstance& quest) const;

protected:
    // Where it sees to it that it has the right quests, before any of them goes on.
    virtual void OnInitializing() = 0;
    virtual void OnTerminating() {}
    // Whether one that is gone comes again only with a reset.
    virtual bool GivesEachOnce() const { return false; }
    bool IsLinked() const { return static_cast<bool>(_data); }
    QuestCategoryData& Data() const { return *_data; }
    // Those that may join the others now. After a reset that is also one that the player has done and not claimed yet.
    void GenerateQuests(bool isReset);
    void OnQuestsChanged();
    // All, or those whose turn it is: then some may join the others at any time.
    bool GivesWhatIsNext() const;
    bool KeepsClaimedQuests() const { return !_removeClaimedQuests; }
    // What is claimed in other categories, or goes by letter now, counts for these quests before they go.
    void ResetWhatTheseCount();

private:
    void RefreshUnlockState();
    void Initialize();
    void Terminate();
    using Claims = std::vector<EventQuestRewardClaimed>;
    Claims Clear(QuestClearingStrategy clearing);
    Claims ClearLostQuests();
    void TakeDue(const Quest& quest, Claims& unclaimed);
    void SendByLetter(Claims claims) const;
    void MarkAsGiven();
    void OnSwapTimer() { StateUpdated.Dispatch(); }

    Localization::EngineLocalizedString _name;
    std::shared_ptr<Unlockables::IRequirement> _unlockRequirement;
    std::shared_ptr<Conditions::ICondition> _progressionRequirement;
    std::vector<Engine::Ref<AQuestDefinition>> _quests;
    std::shared_ptr<AQuestGenerateStrategy> _generateStrategy;  // without one the player gets all
    std::shared_ptr<AQuestGenerateStrategy> _swapStrategy;  // none where quests can't be swapped
    QuestClearingStrategy _clearingStrategy = QuestClearingStrategy::KeepClaimable;
    bool _regenerateOnQuestCompletion = false;
    bool _removeClaimedQuests = false;
    int _archiveSize = 50;
    bool _keepSwappedQuests = true;  // in the archive

    Engine::Ref<QuestManager> _manager;
    std::shared_ptr<QuestCategoryData> _data;
    std::shared_ptr<Orvo::Timer::MomentTimer> _swapTimer;
    bool _isInitialized = false;
    bool _waitsForOthers = false;
};

// The player has each of its quests once, for good. Those that an update brings join the others.
class PermanentQuestCategoryDefinition : public AQuestCategoryDefinition {
public:
    static void Describe(Engine::TypeBuilder<PermanentQuestCategoryDefinition>& type) { type.Base<AQuestCategoryDefinition>(); }

    void TakeWhatHasOpened() override;

protected:
    void OnInitializing() override;
    bool GivesEachOnce() const override { return true; }
};

// Resets itself again and again.
class ATimedQuestCategoryDefinition : public AQuestCategoryDefinition {
public:
    static void Describe(Engine::TypeBuilder<ATimedQuestCategoryDefinition>& type);
    ~ATimedQuestCategoryDefinition() override;
    // Counts down to the next reset.
    std::string TimerID() const { return "Quests_" + UniqueID(); }
    void ResetQuests(std::optional<QuestClearingStrategy> clearing = std::nullopt) override;
    void ResetIfDue() override;

protected:
    TimeSpan Duration() const { return _duration; }
    // In UTC; none for never. It gets a copy, since whoever it asks may have another save put in place of this one.
    virtual std::optional<DateTime> NextResetAfter(DateTime last) const = 0;
    // For who learns that it is another time than before.
    void OnNextResetChanged();
    void OnInitializing() override;
    void OnTerminating() override;

private:
    bool IsDue() const;
    std::optional<DateTime> NextReset() const;

    DataStructures::UTimeSpan _duration = std::chrono::days(1);
    bool _allowNoQuests = false;  // otherwise it resets itself as soon as there may be some
    std::shared_ptr<Orvo::Timer::MomentTimer> _timer;
};

// At fixed times: each midnight, or each Monday.
class PeriodicQuestCategoryDefinition : public ATimedQuestCategoryDefinition {
public:
    static void Describe(Engine::TypeBuilder<PeriodicQuestCategoryDefinition>& type);

protected:
    std::optional<DateTime> NextResetAfter(DateTime last) const override { return Timer::Period::Cycle(Duration(), _cyclesStart).EndFor(last); }

private:
    DataStructures::UDateTime _cyclesStart;
};

// So long after the reset before.
class RelativeQuestCategoryDefinition : public ATimedQuestCategoryDefinition {
public:
    static void Describe(Engine::TypeBuilder<RelativeQuestCategoryDefinition>& type);

protected:
    std::optional<DateTime> NextResetAfter(DateTime last) const override;

private:
    std::optional<DataStructures::UTimeSpan> _firstDuration;
};

class QuestCategoryDefinitionsTranslator
    : public Saving::DefinitionsTranslator<AQuestCategoryDefinition, QuestCategoryDefinitionsTranslator, PeriodicQuestCategoryDefinition> {};

}  // namespace Orvo::QuestSystem
