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

// Sources of points for a battle pass in this game.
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
    int _pointsPerRun = 1;  // points for each won night
};

class CurrencySpentPointsListener : public ABattlePassPointsListener {
public:
    static void Describe(Engine::TypeBuilder<CurrencySpentPointsListener>& type);
    void Initialize(BattlePassSeasonModule&) override;
    void Terminate() override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;

private:
    void OnCurrencyChange(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange& change);
    Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition> _currencyDefinition;  // the currency whose spending gives points
    float _currencyMultiplier = 1;  // points per unit of the currency
    Engine::Ref<Orvo::Currencies::CurrencyPocket> _pocket;
};

// Gives one point for each profile level, including levels that the player already has.
class ProfileLevelPointsListener : public ABattlePassPointsListener {
public:
    void Initialize(BattlePassSeasonModule& pass) override;
    void Terminate() override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;

private:
    void OnLevelChanged(int level);
    int _lastKnownLevel = 0;
};

// Gives the points of claimed quests.
class QuestPointsListener : public ABattlePassPointsListener {
public:
    static void Describe(Engine::TypeBuilder<QuestPointsListener>& type);
    void Initialize(BattlePassSeasonModule&) override;
    void Terminate() override;

private:
    void OnQuestRewardClaimed(const Orvo::QuestSystem::EventQuestRewardClaimed& event);
    std::vector<Engine::Ref<Orvo::QuestSystem::AQuestCategoryDefinition>> _categories;  // the categories whose quests give their points
};

}  // namespace Entities::Seasonality
