#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "liveops/quests/QuestDefinition.h"

namespace Orvo::QuestSystem {

class AQuestCategoryDefinition;
class QuestCategoryInstance;

// A quest that a player has, with its progress and its reward. It can only progress while it is in a category.
class AQuestInstance : public Saving::APersistentSaveNode, public std::enable_shared_from_this<AQuestInstance> {
public:
    static void Describe(Engine::TypeBuilder<AQuestInstance>& type);
    AQuestInstance() = default;
    explicit AQuestInstance(AQuestDefinition& definition);

    AQuestDefinition* Definition() const { return _definition.Get(); }
    bool IsValid() const { return _definition && _definition->IsValid(); }
    bool IsVisible() const { return IsValid() && _definition->IsVisible(); }
    // Returns the category in which the quest can progress. Returns null while that category is locked. Completed quests can still be claimed then.
    QuestCategoryInstance* Category() const;
    bool CanProgress() const;

    virtual bool IsCompleted() const = 0;
    virtual bool IsClaimed() const = 0;
    virtual bool IsClaimable() const { return IsCompleted() && !IsClaimed(); }
    virtual float Progress() const = 0;  // from 0 to 1
    virtual std::string ProgressText() const = 0;
    virtual Localization::EngineLocalizedString Title() const;

    // Returns the other categories whose claimed quests this quest counts.
    virtual std::vector<Engine::Ref<AQuestCategoryDefinition>> CountsClaimsIn() const { return {}; }
    // Counts claims in other categories of which this quest hasn't been notified. category is the quest's own category, which calls this before it
    // removes the quest.
    virtual void CountLastClaims(const QuestCategoryInstance& category) {}

    // Returns the reward of the quest. If the quest has several goals, returns the reward of the first goal that isn't claimed.
    virtual Rewards::Reward Reward() const = 0;
    // Returns all rewards that can be claimed now.
    virtual Rewards::Reward RewardsDue() const { return IsClaimable() ? Reward() : nullptr; }
    // Claims the reward. If this returns true, the reward is granted and marked as claimed. Without metadata, a window only shows it if
    // no counter does.
    virtual bool TryClaim(const Rewards::VisualSourcePosition& source = {}, const Rewards::ClaimMetaData& metaData = nullptr) = 0;

    // Returns the player's total play time in seconds when the player got the quest.
    std::int64_t TimeReceived() const { return _received; }
    // True until the player has seen the quest.
    bool IsNew() const { return _isNew; }
    void MarkAsSeen();

    // The following functions are for the category.
    void Enter(QuestCategoryInstance& category);
    void Leave();

protected:
    virtual void StartListening() {}
    virtual void StopListening() {}
    void OnProgressed();
    // Grants the reward. The caller must mark it as claimed first, because listeners are notified.
    bool Pay(const Rewards::Reward& reward, const Rewards::VisualSourcePosition& source, const Rewards::ClaimMetaData& metaData);

private:
    Engine::Ref<AQuestDefinition> _definition;
    bool _isNew = true;
    std::int64_t _received = 0;  // when the player got the quest, in seconds of play time
    std::optional<std::int64_t> _completed;

    Engine::Ref<QuestCategoryInstance> _category;
};
using Quest = std::shared_ptr<AQuestInstance>;
using Quests = std::vector<Quest>;

struct EventQuestCompleted : Core::IEvent {
    QuestSystem::Quest Quest;
    Engine::Ref<AQuestCategoryDefinition> Category;
};
// Sent when the reward of a quest was claimed or sent by letter. If the quest has several steps, sent for each step that the player claims, but only
// once for all steps that are sent by letter.
struct EventQuestRewardClaimed : Core::IEvent {
    QuestSystem::Quest Quest;
    Engine::Ref<AQuestCategoryDefinition> Category;
    Rewards::Reward Reward;
    bool IsSentByLetter = false;  // true if the player hadn't claimed the reward in time
};
// Sent when the player has swapped a quest.
struct EventQuestReplaced : Core::IEvent {
    QuestSystem::Quest OldQuest, NewQuest;
    Engine::Ref<AQuestCategoryDefinition> Category;
};

}  // namespace Orvo::QuestSystem
