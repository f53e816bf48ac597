#pragma once

#include "framework/core/events/SignalWithEOF.h"
#include "liveops/quests/QuestCategoryData.h"
#include "liveops/quests/QuestCategoryDefinition.h"

namespace Orvo::Timer {
class MomentTimer;
}

namespace Orvo::QuestSystem {

class QuestManager;

// Where a quest stands in a row of quests that follow each other.
struct QuestChainPlace {
    int Index, Length;
};

// A category at work, from Begin to End; before and after it has no quests. Whoever hears of one of its quests may end it, reset it or take its save away.
class QuestCategoryInstance : public Engine::Tracked {
public:
    explicit QuestCategoryInstance(AQuestCategoryDefinition& definition) : _definition(definition) {}
    ~QuestCategoryInstance() override;
    AQuestCategoryDefinition& Definition() const { return _definition; }

    // It has begun, and isn't locked.
    bool IsInitialized() const { return _isInitialized; }
    bool CanProgress() const { return _isInitialized && _definition.LetsProgress(); }

    const Quests& CurrentQuests() const { return _data->CurrentQuests; }
    const std::vector<Engine::Ref<AQuestDefinition>>& Archive() const { return _data->History().Archive; }
    // How many there were before the current ones.
    int ArchivedCount() const { return std::max(_data->History().ArchivedCount, static_cast<int>(Archive().size())); }
    // Whether the player had or has it, where each comes only once.
    bool WasGiven(const Engine::Ref<AQuestDefinition>& quest) const { return _data->History().Given && _data->History().Given->contains(quest); }
    int ResetsCount() const { return _data->ResetsCount; }
    // What is saved of another category, whether that one has begun or not.
    const QuestCategoryData& DataOf(const AQuestCategoryDefinition& other) const;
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
    std::string SwapTimerID() const { return _definition.UniqueID() + "SwapTimer"; }

    // These are the manager's.
    void Begin(QuestManager& manager);
    bool HasBegun() const { return static_cast<bool>(_manager); }
    // Quests that the player may have by now join the others, where they all come sooner or later.
    virtual void TakeWhatHasOpened() {}
    // It is another time than before.
    virtual void OnNextResetChanged() {}
    void End();
    // Takes all quests away, and forgets that there were any. Gives what was earned and not claimed.
    Rewards::Reward Forget(QuestManager& manager);
    void SendByLetter(const Rewards::Reward& unclaimed) const;
    void TakeDataAnew();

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
    QuestCategoryData& Data() const { return *_data; }
    // Those that may join the others now. After a reset that is also one that the player has done and not claimed yet.
    void GenerateQuests(bool isReset);
    void OnQuestsChanged();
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
    void FollowRequirements(bool follow);
    void DispatchStateUpdated() { StateUpdated.Dispatch(); }

    AQuestCategoryDefinition& _definition;
    Engine::Ref<QuestManager> _manager;
    std::shared_ptr<QuestCategoryData> _data = std::make_shared<QuestCategoryData>();  // an empty one outside its time
    std::shared_ptr<Orvo::Timer::MomentTimer> _swapTimer;
    bool _isInitialized = false;
    bool _waitsForOthers = false;
};

class PermanentQuestCategory : public QuestCategoryInstance {
public:
    using QuestCategoryInstance::QuestCategoryInstance;
    void TakeWhatHasOpened() override;

protected:
    void OnInitializing() override;
    bool GivesEachOnce() const override { return true; }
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
    std::optional<DateTime> NextReset() const;

    ATimedQuestCategoryDefinition& _definition;
    std::shared_ptr<Orvo::Timer::MomentTimer> _timer;
};

}  // namespace Orvo::QuestSystem
