#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "liveops/quests/QuestDefinition.h"

namespace Orvo::QuestSystem {

class AQuestCategoryDefinition;
class QuestCategoryInstance;

// A quest that a player has: how far he is with it and what he gets. It goes on while it is in a category.
class AQuestInstance : public Saving::APersistentSaveNode, public std::enable_shared_from_this<AQuestInstance> {
public:
    static void Describe(Engine::TypeBuilder<AQuestInstance>& type);
    AQuestInstance() = default;
    explicit AQuestInstance(AQuestDefinition& definition);

    AQuestDefinition* Definition() const { return _definition.Get(); }
    bool IsValid() const { return _definition && _definition->IsValid(); }
    bool IsVisible() const { return IsValid() && _definition->IsVisible(); }
    QuestCategoryInstance* Category() const { return _category.Get(); }
    bool CanProgress() const;

    virtual bool IsCompleted() const = 0;
    virtual bool IsClaimed() const = 0;
    virtual bool IsClaimable() const { return IsCompleted() && !IsClaimed(); }
    virtual float Progress() const = 0;  // from 0 to 1
    virtual std::string ProgressText() const = 0;
    virtual Localization::EngineLocalizedString Title() const;

    // Other categories whose claimed quests it counts.
    virtual std::vector<Engine::Ref<AQuestCategoryDefinition>> CountsClaimsIn() const { return {}; }
    // Also those of which it hasn't heard, before it goes.
    virtual void CountLastClaims(const QuestCategoryInstance& category) {}

    // What it pays next.
    virtual Rewards::Reward Reward() const = 0;
    // All that could be claimed now.
    virtual Rewards::Reward RewardsDue() const { return IsClaimable() ? Reward() : nullptr; }
    // The player has his reward, and that is marked, when it answers true. Without metadata it is shown in passing.
    virtual bool TryClaim(const Rewards::VisualSourcePosition& source = {}, const Rewards::ClaimMetaData& metaData = nullptr) = 0;

    // Until the player has seen it.
    bool IsNew() const { return _isNew; }
    void MarkAsSeen();

    // These are the category's.
    void Enter(QuestCategoryInstance& category);
    void Leave();

protected:
    virtual void StartListening() {}
    virtual void StopListening() {}
    void OnProgressed();
    // Its mark is set by then, since others hear of the reward.
    bool Pay(const Rewards::Reward& reward, const Rewards::VisualSourcePosition& source, const Rewards::ClaimMetaData& metaData);

private:
    Engine::Ref<AQuestDefinition> _definition;
    bool _isNew = true;
    std::int64_t _received = 0;  // after so many seconds in the game
    std::optional<std::int64_t> _completed;

    Engine::Ref<QuestCategoryInstance> _category;
};
using Quest = std::shared_ptr<AQuestInstance>;
using Quests = std::vector<Quest>;

struct EventQuestCompleted : Core::IEvent {
    QuestSystem::Quest Quest;
    Engine::Ref<AQuestCategoryDefinition> Category;
};
// Also for each step of a quest that has several.
struct EventQuestRewardClaimed : Core::IEvent {
    QuestSystem::Quest Quest;
    Engine::Ref<AQuestCategoryDefinition> Category;
    Rewards::Reward Reward;
    bool IsSentByLetter = false;  // he hadn't claimed it when its time was over
};
// The player wanted another one.
struct EventQuestReplaced : Core::IEvent {
    QuestSystem::Quest OldQuest, NewQuest;
    Engine::Ref<AQuestCategoryDefinition> Category;
};

}  // namespace Orvo::QuestSystem
