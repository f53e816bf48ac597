#pragma once

#include "framework/core/loader/ILoadable.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/economy/rewards/RewardLadder.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "game/startup/NavigationDestinations.h"

namespace Engine {
class Sprite;
}
namespace Orvo::QuestSystem {

class AQuestCounter;
class AQuestInstance;
class QuestDisplay;

// A task that players are paid for. Whenever one gets it, he has an instance of it in the category that gave it.
class AQuestDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<AQuestDefinition>& type);

    virtual std::shared_ptr<AQuestInstance> CreateInstance() = 0;
    // Services that it listens to.
    virtual void PopulateDependencies(Loader::ServiceTypes& dependencies) const {}

    const Localization::EngineLocalizedString& Title() const { return _title; }
    Engine::Sprite* Picture() const { return _picture.Get(); }
    // Lists show it in this instead of their usual row.
    QuestDisplay* Display() const { return _display.Get(); }
    // What it is worth where quests lead to further rewards.
    int Points() const { return _points; }

    // Whether players may get it now.
    bool IsAvailable() const { return Conditions::ConditionExtensions::TryEvaluate(_availability); }
    // Who has it sees it only then...
    bool IsVisible() const { return Conditions::ConditionExtensions::TryEvaluate(_visibility); }
    // ... and gets on with it only then.
    bool CanProgress() const { return Conditions::ConditionExtensions::TryEvaluate(_progression); }
    // Its followers hear when either may have changed.
    void AddFollower(const Engine::Action<>& follower);
    void RemoveFollower(const Engine::Action<>& follower);

    // Where it is done.
    bool HasValidNavigation() const;
    void Navigate() const;

private:
    Localization::EngineLocalizedString _title;  // may name its {VALUE}
    Engine::Ref<Engine::Sprite> _picture;
    Engine::Ref<QuestDisplay> _display;
    int _points = 10;
    std::shared_ptr<Conditions::ICondition> _availability;
    std::shared_ptr<Unlockables::IRequirement> _visibility, _progression;
    Entities::Global::NavigationDestinations _navigation;
};

// Stands for one that saves still name and designers have taken away.
class InvalidatedQuestDefinition : public AQuestDefinition {
public:
    std::shared_ptr<AQuestInstance> CreateInstance() override { return nullptr; }
};

class QuestDefinitionsTranslator : public Saving::DefinitionsTranslator<AQuestDefinition, QuestDefinitionsTranslator, InvalidatedQuestDefinition> {};

// The usual one: do something so many times.
class QuestDefinition : public AQuestDefinition {
public:
    static void Describe(Engine::TypeBuilder<QuestDefinition>& type);
    std::shared_ptr<AQuestInstance> CreateInstance() override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

    int Goal() const { return _goal; }
    const AQuestCounter* Counter() const { return _counter.get(); }
    bool HasReward() const { return _reward != nullptr; }
    Rewards::Reward GenerateReward() const { return Rewards::LadderStep{_goal, _reward}.GenerateReward(); }

private:
    int _goal = 1;
    std::shared_ptr<AQuestCounter> _counter;
    std::shared_ptr<Rewards::ARewardPreset> _reward;
};

// One count that pays again and again.
class ALadderQuestDefinition : public AQuestDefinition {
public:
    static void Describe(Engine::TypeBuilder<ALadderQuestDefinition>& type);
    const Rewards::RewardLadder::Steps& Steps() const { return _steps; }  // they rise

private:
    void SortSteps();
    Rewards::RewardLadder::Steps _steps;
};

// For the first ten, for fifty, for a hundred.
class AchievementDefinition : public ALadderQuestDefinition {
public:
    static void Describe(Engine::TypeBuilder<AchievementDefinition>& type);
    std::shared_ptr<AQuestInstance> CreateInstance() override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

    const AQuestCounter* Counter() const { return _counter.get(); }

private:
    std::shared_ptr<AQuestCounter> _counter;
};

}  // namespace Orvo::QuestSystem
