#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/events/SignalWithEOF.h"
#include "framework/core/game/Subscriptions.h"
#include "framework/scheduling/Fwd.h"
#include "liveops/quests/QuestCategoryData.h"
#include "liveops/quests/QuestCategoryDefinition.h"

namespace Orvo::QuestSystem {

class QuestManager;

// The position of a quest in a chain of quests.
struct QuestChainPlace {
    int Index, Length;
};

// A running category. It has quests only between Begin and End. Listeners to its quests may end it, reset it or cause its save to be replaced.
class QuestCategoryInstance : public Engine::Tracked {
public:
    explicit QuestCategoryInstance(AQuestCategoryDefinition& definition) : _definition(definition) {}
    ~QuestCategoryInstance() override;
    AQuestCategoryDefinition& Definition() const { return _definition; }

    // Returns true if the category has begun and is unlocked.
    bool IsInitialized() const { return _isInitialized; }
    bool CanProgress() const { return _isInitialized && _definition.CanQuestsProgress(); }

    const Quests& CurrentQuests() const { return _data->CurrentQuests; }
    const std::vector<Engine::Ref<AQuestDefinition>>& Archive() const { return _data->History().Archive; }
    // Returns the number of former quests.
    int ArchivedCount() const { return std::max(_data->History().ArchivedCount, static_cast<int>(Archive().size())); }
    // Returns true if the player has or had the quest, in a category that gives each quest only once.
    bool WasGiven(const Engine::Ref<AQuestDefinition>& quest) const { return _data->History().Given && _data->History().Given->contains(quest); }
    int ResetsCount() const { return _data->ResetsCount; }
    // Returns the saved data of another category, even if that category isn't running.
    const QuestCategoryData& DataOf(const AQuestCategoryDefinition& other) const;
    // Returns the quests as lists show them: claimable quests first, claimed quests last, and only one quest of each chain.
    Quests ShownQuests() const;
    std::optional<QuestChainPlace> PlaceInChain(const AQuestInstance& quest) const;
    // Returns true if all quests are completed and claimed, and there is at least one. Ignores quests whose definition was removed.
    bool IsCompletedAndClaimed() const;

    // Sent when the list of quests or any of the quests has changed.
    Core::SignalWithEOF<> StateUpdated;
    Utils::SafeSignal<> QuestsWillReset;  // sent before a reset removes quests
    Utils::SafeSignal<> QuestsReset;      // sent when a reset has added the new quests

    // Removes quests and adds new ones. clearing defines which quests are removed. If it is nullopt, uses the strategy of the category's definition.
    virtual void ResetQuests(std::optional<QuestClearingStrategy> clearing = std::nullopt);
    // Resets the quests if their time is over.
    virtual void ResetIfDue() {}
    // Removes all quests without adding new ones. A category with reset times adds new ones at its next reset, or at the next start of the game if its
    // definition doesn't allow an empty list.
    void ClearQuests();
    void ClearArchive();
    // Returns true if the player can swap a quest now. Only one swap per day is possible.
    bool CanSwapQuest() const;
    void SwapQuest(const Quest& quest);
    // ID of the timer that counts down to the next swap.
    std::string SwapTimerID() const { return _definition.UniqueID() + "SwapTimer"; }

    // The following functions are for QuestManager.
    void Begin(QuestManager& manager);
    bool HasBegun() const { return static_cast<bool>(_manager); }
    // Adds quests that have become available, if the category gives all of its quests sooner or later.
    virtual void AddUnlockedQuests() {}
    // Called when the time of the next reset has changed.
    virtual void OnNextResetChanged() {}
    void End();
    // Removes all quests and the history from the save. Returns the rewards that were earned and not claimed.
    Rewards::Reward DeleteProgress(QuestManager& manager);
    void SendByLetter(const Rewards::Reward& unclaimed) const;
    void ReloadData();

    // The following functions are for quests.
    void OnQuestCompleted();
    void CountClaim(const AQuestInstance& quest);
    void OnRewardClaimed(const Quest& quest);
    Quest NextInChain(const AQuestInstance& quest) const;

protected:
    // Called before any quest becomes active, so that the category can update its quests.
    virtual void OnInitializing() = 0;
    virtual void OnTerminating() {}
    // Returns true if a former quest can only return after a reset.
    virtual bool AddsEachOnce() const { return false; }
    QuestCategoryData& Data() const { return *_data; }
    QuestManager* Manager() const { return _manager.Get(); }
    // Adds the quests that may be given now. After a reset, they may include a quest that the player has completed but not claimed yet.
    void GenerateQuests(bool isReset);
    // Adds further quests between two resets, if the strategy of the category chooses any.
    void AddQuests();
    void ListenToStrategy();
    void OnQuestsChanged();
    // Resets other categories that are due and whose claimed quests are counted by quests of this category. So claims from before such a reset still
    // count.
    void ResetCountedCategories();

private:
    void RefreshUnlockState();
    void Initialize();
    void Terminate();
    using Claims = std::vector<EventQuestRewardClaimed>;
    Claims Clear(QuestClearingStrategy clearing);
    Claims ArchiveRemovedQuests();
    void CollectRewards(const Quest& quest, Claims& unclaimed);
    void SendByLetter(Claims claims) const;
    void MarkAsGiven();
    void ListenToRequirements();
    void DispatchStateUpdated() { StateUpdated.Dispatch(); }

    AQuestCategoryDefinition& _definition;
    Engine::Ref<QuestManager> _manager;
    std::shared_ptr<QuestCategoryData> _data = std::make_shared<QuestCategoryData>();  // empty while the category isn't running
    std::shared_ptr<Orvo::Timer::MomentTimer> _swapTimer;
    Core::Subscriptions _subscriptions;  // active from Begin to End
    bool _isInitialized = false;
    bool _isResettingOthers = false;
};

class PermanentQuestCategory : public QuestCategoryInstance {
public:
    using QuestCategoryInstance::QuestCategoryInstance;
    void AddUnlockedQuests() override;

protected:
    void OnInitializing() override;
    bool AddsEachOnce() const override { return true; }
};

class TimedQuestCategory : public QuestCategoryInstance {
public:
    explicit TimedQuestCategory(ATimedQuestCategoryDefinition& definition) : QuestCategoryInstance(definition), _definition(definition) {}
    void ResetQuests(std::optional<QuestClearingStrategy> clearing = std::nullopt) override;
    void ResetIfDue() override;
    void OnNextResetChanged() override;

protected:
    void OnInitializing() override;
    void OnTerminating() override { _timer = nullptr; }

private:
    bool IsDue() const;
    void KeepQuests();
    std::optional<DateTime> NextReset() const;

    ATimedQuestCategoryDefinition& _definition;
    std::shared_ptr<Orvo::Timer::MomentTimer> _timer;
};

}  // namespace Orvo::QuestSystem
