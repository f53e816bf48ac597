#pragma once

#include "framework/economy/currencies/CurrencyPocket.h"
#include "liveops/seasons/battlepass/BattlePassSeasonTemplate.h"

namespace Entities::Level {
class ILevelableProfileManager;
struct RunEndedEvent;
}  // namespace Entities::Level
namespace Orvo::QuestSystem {
class AQuestCategoryDefinition;
struct EventQuestRewardClaimed;
}  // namespace Orvo::QuestSystem

// What earns points for a pass in this game.
namespace Entities::Seasonality {

using Orvo::Seasonality::ABattlePassPointsListener;
using Orvo::Seasonality::BattlePassSeasonModule;

class RunWonPointsListener : public ABattlePassPointsListener {
public:
    static void Describe(Engine::TypeBuilder<RunWonPointsListener>& type);
    void Initialize(BattlePassSeasonModule&) override;
    void Terminate() override;

private:
    void OnRunEnded(const Level::RunEndedEvent& event);
    int _pointsPerRun = 1;
};

class CurrencySpentPointsListener : public ABattlePassPointsListener {
public:
    static void Describe(Engine::TypeBuilder<CurrencySpentPointsListener>& type);
    void Initialize(BattlePassSeasonModule&) override;
    void Terminate() override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;

private:
    void OnCurrencyChange(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange& change);
    Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition> _currencyDefinition;
    float _currencyMultiplier = 1;  // points for one of it
    Engine::Ref<Orvo::Currencies::CurrencyPocket> _pocket;
};

// A point for each level of the player's profile, also for those that he has already.
class ProfileLevelPointsListener : public ABattlePassPointsListener {
public:
    void Initialize(BattlePassSeasonModule& pass) override;
    void Terminate() override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;

private:
    void OnLevelChanged(int level);
    int _lastKnownLevel = 0;
};

// What claimed quests are worth.
class QuestPointsListener : public ABattlePassPointsListener {
public:
    static void Describe(Engine::TypeBuilder<QuestPointsListener>& type);
    void Initialize(BattlePassSeasonModule&) override;
    void Terminate() override;

private:
    void OnQuestRewardClaimed(const Orvo::QuestSystem::EventQuestRewardClaimed& event);
    std::vector<Engine::Ref<Orvo::QuestSystem::AQuestCategoryDefinition>> _categories;
};

}  // namespace Entities::Seasonality
