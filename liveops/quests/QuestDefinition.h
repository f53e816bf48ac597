#pragma once

#include "engine/objects/Component.h"
#include "framework/core/loader/ILoadable.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/economy/rewards/RewardLadder.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "game/common/NavigationDestinations.h"

namespace Orvo::QuestSystem {

class AQuestCounter;
class AQuestInstance;

// A row that shows a quest in a list.
class AQuestDisplay : public Engine::Component {
public:
    virtual void Show(const std::shared_ptr<AQuestInstance>& quest) = 0;
    // Returns true if the row still shows the reward that the player has just claimed.
    virtual bool ShowsClaimed() const = 0;
    // Called when the category has no quest for this row any more. Returns false if the row should be hidden.
    virtual bool TryShowExpired() { return false; }
};

// A task with a reward. When a player gets the quest, its category creates an instance of it.
class AQuestDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<AQuestDefinition>& type);

    virtual std::shared_ptr<AQuestInstance> CreateInstance() = 0;
    // Returns what the quest counts, or null.
    virtual const AQuestCounter* Counter() const { return nullptr; }
    // Adds the services that the quest listens to.
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const;

    const Localization::EngineLocalizedString& Title() const { return _title; }
    Engine::Sprite* Picture() const { return _picture.Get(); }
    // If set, lists show the quest in this display instead of their usual row.
    AQuestDisplay* Display() const { return _display.Get(); }
    // Points for reward ladders, see QuestPointTrack.h.
    int Points() const { return _points; }

    // Returns true if players may get the quest now.
    bool IsAvailable() const { return Conditions::ConditionExtensions::TryEvaluate(_availability); }
    // Returns true if a player who has the quest can see it now.
    bool IsVisible() const { return Conditions::ConditionExtensions::TryEvaluate(_visibility); }
    // Returns true if a player who has the quest can progress now.
    bool CanProgress() const { return Conditions::ConditionExtensions::TryEvaluate(_progression); }
    // Calls follower when the result of IsVisible or CanProgress may have changed, until the subscriptions end.
    void AddFollower(const Engine::Action<>& follower, Core::Subscriptions& subscriptions) const;

    bool HasValidNavigation() const;
    // Opens the place where the player can do the quest.
    void Navigate() const;

private:
    Localization::EngineLocalizedString _title;               // the title, in which {VALUE} stands for the goal
    Engine::Ref<Engine::Sprite> _picture;                     // the icon of the quest
    Engine::Ref<AQuestDisplay> _display;                      // replaces the template of the quest's row; optional
    int _points = 10;                                         // points for the ladders and passes that count the quest's category
    std::shared_ptr<Conditions::ICondition> _availability;    // the player only gets the quest if this is met
    std::shared_ptr<Unlockables::IRequirement> _visibility;   // the quest is hidden while this isn't met
    std::shared_ptr<Unlockables::IRequirement> _progression;  // the quest only counts while this is met
    Entities::Global::NavigationDestinations _navigation;     // where the quest's button leads
};

// Replaces a definition that designers have removed, but that saves still refer to.
class InvalidatedQuestDefinition : public AQuestDefinition {
public:
    std::shared_ptr<AQuestInstance> CreateInstance() override { return nullptr; }
};

class QuestDefinitionsTranslator : public Saving::DefinitionsTranslator<AQuestDefinition, QuestDefinitionsTranslator, InvalidatedQuestDefinition> {};

// The usual quest: do something a number of times.
class QuestDefinition : public AQuestDefinition {
public:
    static void Describe(Engine::TypeBuilder<QuestDefinition>& type);
    std::shared_ptr<AQuestInstance> CreateInstance() override;
    const AQuestCounter* Counter() const override { return _counter.get(); }

    int Goal() const;
    bool HasReward() const { return _reward != nullptr; }
    Rewards::Reward GenerateReward() const { return Rewards::LadderStep{Goal(), _reward}.GenerateReward(); }

private:
    std::optional<int> _goal;                         // the count that completes the quest; 1 if not set
    double _goalNights = 0;                           // if above 0, the goal is the pay for this number of won nights (see PayScale)
    std::shared_ptr<AQuestCounter> _counter;          // the event that is counted
    std::shared_ptr<Rewards::ARewardPreset> _reward;  // what the player gets
};

// A quest with one count and several goals, each with a reward.
class ALadderQuestDefinition : public AQuestDefinition {
public:
    static void Describe(Engine::TypeBuilder<ALadderQuestDefinition>& type);
    const Rewards::RewardLadder::Steps& Steps() const { return _steps; }  // in ascending order

private:
    void SortSteps();
    Rewards::RewardLadder::Steps _steps;  // the rewards, each with its goal
};

// A quest that counts events of one kind and rewards several goals, for example the first 10, 50 and 100 defeated enemies.
class AchievementDefinition : public ALadderQuestDefinition {
public:
    static void Describe(Engine::TypeBuilder<AchievementDefinition>& type);
    std::shared_ptr<AQuestInstance> CreateInstance() override;
    const AQuestCounter* Counter() const override { return _counter.get(); }

private:
    std::shared_ptr<AQuestCounter> _counter;  // the event that is counted
};

}  // namespace Orvo::QuestSystem
