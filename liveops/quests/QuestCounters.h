#pragma once

#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/core/game/IApplicationPauseHandler.h"
#include "framework/core/time/DateTime.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/scheduling/timers/DayOfWeekFlags.h"
#include "framework/scheduling/timers/MidnightTimer.h"
#include "game/level/fight/run/RunRewards.h"
#include "game/meta/Fwd.h"
#include "liveops/quests/CountingQuests.h"

// The counters for quests of this game.
namespace Entities::Quests {

using Orvo::QuestSystem::AQuestCategoryDefinition;
using Orvo::QuestSystem::AQuestCounter;

// Counts events of one type. Override Count if an event may count more or less than 1:
//
//     class BoardSteps : public EventCounter<BoardRollEvent> {
//         int Count(const BoardRollEvent& event) override { return event.Steps; }
//     };
template <class TEvent>
class EventCounter : public AQuestCounter {
protected:
    void Listen() override { this->_subscriptions.template ListenToEvent<TEvent>({this, &EventCounter::OnEvent}); }
    virtual int Count(const TEvent& event) { return 1; }

private:
    void OnEvent(const TEvent& event) {
        auto quest = Quest().shared_from_this();  // Add may remove the quest from its category
        int count = Count(event);
        Quest().Add(count);
    }
};

class EnemiesDefeated : public EventCounter<Level::RunEndedEvent> {
public:
    static void Describe(Engine::TypeBuilder<EnemiesDefeated>& type);

protected:
    int Count(const Level::RunEndedEvent& event) override;

private:
    bool Counts(const Level::EnemyDefinition& enemy) const;
    // Only counts enemies that are in _enemies or whose class is in _classes. If neither list is set, counts all enemies.
    std::optional<std::vector<Engine::Ref<Level::EnemyClassDefinition>>> _classes;
    std::optional<std::vector<Engine::Ref<Level::EnemyDefinition>>> _enemies;
};

class RunsCompleted : public EventCounter<Level::RunEndedEvent> {
public:
    static void Describe(Engine::TypeBuilder<RunsCompleted>& type);

protected:
    int Count(const Level::RunEndedEvent& event) override;

private:
    std::optional<Level::RunResultType> _result = Level::RunResultType::Win;  // only counts runs with this result; all if null
    std::shared_ptr<Level::IRunFilter> _filter;                               // only counts runs that pass this filter; all if null
};

// Counts certain stages, each once. The goal is the number of these stages. {VALUE} in the title names the stages.
class StagesCompleted : public EventCounter<Level::RunEndedEvent> {
public:
    static void Describe(Engine::TypeBuilder<StagesCompleted>& type);
    std::optional<int> Goal() const override;
    void FillTitle(Orvo::Localization::EngineLocalizedString& title) const override;

protected:
    void Listen() override;
    int Count(const Level::RunEndedEvent& event) override;

private:
    void CountEarlier(WorldProgress::WorldManager& world);

    std::vector<int> _stages;      // the numbers of the stages that count, from 1; empty means all stages
    int _minStars = 0;             // only counts stages with at least this number of stars
    bool _includeEarlier = false;  // if true, also counts stages that the player won before getting the quest
};

// Counts runs in Hard mode with any result. Counts at the end of a run, because a run that never began returns its price.
class HardStagesPlayed : public EventCounter<Level::RunEndedEvent> {
protected:
    int Count(const Level::RunEndedEvent& event) override;
};

class SkillChoicesRerolled : public EventCounter<Level::EventSkillChoiceRerollUsed> {};

class StageRewardsDoubled : public EventCounter<Level::EventStageRewardsDoubled> {};

class VideosWatched : public EventCounter<Orvo::Adverts::EventVideoWatched> {};

class StarChestsClaimed : public EventCounter<WorldProgress::EventStarChestClaimed> {
public:
    static void Describe(Engine::TypeBuilder<StarChestsClaimed>& type);

protected:
    void Listen() override;

private:
    void CountEarlier(WorldProgress::WorldManager& world);
    bool _includeEarlier = false;  // if true, also counts chests that the player opened before getting the quest
};

class ChestsOpened : public EventCounter<Orvo::Rewards::EventChestClaimed> {
public:
    static void Describe(Engine::TypeBuilder<ChestsOpened>& type);

protected:
    int Count(const Orvo::Rewards::EventChestClaimed& event) override;

private:
    struct ChestWorth {
        static void Describe(Engine::TypeBuilder<ChestWorth>& type);
        Engine::Ref<Orvo::Rewards::ChestDefinition> Chest;  // a type of chest that counts
        int Worth = 1;                                      // how much an opened chest of this type counts towards the quest's progress
    };
    std::vector<ChestWorth> _chests;  // if empty, each chest counts as 1
};

// Counts the upgrades of all towers that the player has.
class TowersUpgraded : public EventCounter<Loadout::EventLoadoutTowerUpgraded> {
public:
    static void Describe(Engine::TypeBuilder<TowersUpgraded>& type);

protected:
    void Listen() override;

private:
    void CountEarlier(Loadout::LoadoutManager& loadout);
    bool _includeEarlier = false;  // if true, also counts upgrades that the player made before getting the quest
};

class TowerMaterialsSpent : public EventCounter<Loadout::EventLoadoutTowerUpgraded> {
protected:
    int Count(const Loadout::EventLoadoutTowerUpgraded& event) override;
};

class TowerPerksUnlocked : public EventCounter<Loadout::EventLoadoutPerkUnlocked> {};

class GemsMerged : public EventCounter<Equipment::EventGemsMerged> {
protected:
    int Count(const Equipment::EventGemsMerged& event) override;
};

// Counts the gems that the player equips. Each gem counts once.
class GemsEquipped : public EventCounter<Equipment::EventGemEquipped> {
protected:
    int Count(const Equipment::EventGemEquipped& event) override;
};

class EquipmentLevels : public AQuestCounter {
public:
    bool CarriesOverSurplus() const override { return true; }

protected:
    void Listen() override;

private:
    void OnLeveledUp(const Equipment::EventEquipmentLeveledUp& event);
    void OnQuickUpgrade(const Equipment::EventQuickUpgradeUsed& event);
};

class ACurrencyCounter : public AQuestCounter {
public:
    static void Describe(Engine::TypeBuilder<ACurrencyCounter>& type);
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;
    bool CarriesOverSurplus() const override { return true; }

protected:
    void Listen() override;
    virtual double Count(double change) const = 0;

private:
    void OnChanged(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange& change);
    Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition> _currency;  // the currency that is counted
};
class CurrencyEarned : public ACurrencyCounter {
protected:
    double Count(double change) const override { return change; }
};
class CurrencySpent : public ACurrencyCounter {
protected:
    double Count(double change) const override { return -change; }
};

// Counts claimed quests of other categories.
class QuestsClaimed : public EventCounter<Orvo::QuestSystem::EventQuestRewardClaimed> {
public:
    static void Describe(Engine::TypeBuilder<QuestsClaimed>& type);
    std::vector<Engine::Ref<AQuestCategoryDefinition>> CountsClaimsIn() const override { return _categories; }

protected:
    void Listen() override;
    int Count(const Orvo::QuestSystem::EventQuestRewardClaimed& event) override;

private:
    std::vector<Engine::Ref<AQuestCategoryDefinition>> _categories;  // only counts quests of these categories
};

// Base class for counters of days. They check the date when the quest starts to listen, at each midnight, and when the game returns from the
// background.
class ADayCounter : public AQuestCounter, public Orvo::Core::IApplicationPauseHandler {
public:
    static void Describe(Engine::TypeBuilder<ADayCounter>& type);
    explicit ADayCounter(Orvo::DateTimeKind clock) : _clock(clock) {}
    ~ADayCounter() override { Stop(); }
    void Stop() override;
    void OnApplicationPause(bool paused) override;

protected:
    void Listen() override;
    virtual void CountDay() = 0;
    Orvo::DateTimeKind Clock() const { return _clock; }

private:
    void CheckDate();
    Orvo::DateTimeKind _clock;  // whether days begin at midnight in UTC or in local time
    std::optional<Orvo::Timer::MidnightTimer> _midnight;
};

// Counts the days on which the player has played. Each day counts once, and only if it is later than the last counted day.
class DaysPlayed : public ADayCounter {
public:
    DaysPlayed() : ADayCounter(Orvo::DateTimeKind::Local) {}
    static void Describe(Engine::TypeBuilder<DaysPlayed>& type);

protected:
    void Listen() override;
    void CountDay() override;

private:
    int _daysGiven = 0;            // number of days that the player has from the start, including the first day
    bool _includeEarlier = false;  // if true, also counts days on which the player played before getting the quest
};

// Counts certain weekdays on which the player has played. The goal is the number of these weekdays.
class WeekdaysPlayed : public ADayCounter {
public:
    WeekdaysPlayed() : ADayCounter(Orvo::DateTimeKind::Utc) {}
    static void Describe(Engine::TypeBuilder<WeekdaysPlayed>& type);
    std::optional<int> Goal() const override { return std::popcount(static_cast<unsigned>(_days)); }

protected:
    void CountDay() override;

private:
    Orvo::Timer::DayOfWeekFlags _days = Orvo::Timer::DayOfWeekFlags::None;  // the weekdays that count, each of them once
};

}  // namespace Entities::Quests
