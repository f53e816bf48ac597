/*
 * Turns game events, currency changes and the passing of days into progress of quests. Most
 * counters receive an event through EventCounter, which adds whatever their Count returns. Those
 * that must not count the same thing twice record a key with AddOnce and return 0 instead.
 * Counters with _includeEarlier also read the player's existing state when they start to listen.
 * Progress can remove a quest from its category, so code that still needs the quest afterwards
 * first takes a shared pointer to it.
 */
#include "liveops/quests/QuestCounters.h"

#include "engine/types/Type.h"
#include "framework/economy/currencies/BaseCurrencyManager.h"
#include "framework/economy/rewards/Chests.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/scheduling/timers/UniqueLoginDaysHandler.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/SkillChoice.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/meta/equipment/GemMergeManager.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/world/WorldManager.h"
#include "liveops/quests/QuestCategoryInstance.h"
#include "services/ads/IAds.h"

namespace Entities::Quests {

using Level::RunEndedEvent;
using Level::StageDiffMode;
using Loadout::LoadoutManager;
using Orvo::Core::AGame;
using Orvo::Currencies::ICurrencyManager;
namespace TimerUtils = Orvo::Timer::TimerUtils;
using WorldProgress::WorldManager;

bool EnemiesDefeated::Counts(const Level::EnemyDefinition& enemy) const {
    // A list that is set but empty matches nothing, which differs from a list that isn't set. If
    // both are set, matching one of them is enough.
    if (!_classes && !_enemies) return true;
    auto isSameEnemy = [&](const auto& candidate) { return candidate.Get() == &enemy; };
    return (_classes && std::ranges::count(*_classes, enemy.EnemyClass())) || (_enemies && std::ranges::any_of(*_enemies, isSameEnemy));
}

int EnemiesDefeated::Count(const RunEndedEvent& event) {
    int defeated = 0;
    if (!event.Run) return 0;
    for (const auto& [enemy, kills] : event.Run->EnemyKills()) {
        if (enemy && Counts(*enemy)) defeated += kills;
    }
    return defeated;
}

int RunsCompleted::Count(const RunEndedEvent& event) {
    // The bool becomes 0 or 1. An event without a run passes only if neither _filter nor _result
    // is set, because both need the run.
    bool isWanted = !_filter || (event.Run && _filter->Matches(&event.Run->LevelContext()));
    return isWanted && (!_result || (event.Run && event.Run->Result == *_result));
}

void StagesCompleted::Listen() {
    EventCounter::Listen();
    if (_includeEarlier) AGame::WhenService<WorldManager>().Then({this, &StagesCompleted::CountEarlier});
}

void StagesCompleted::CountEarlier(WorldManager& world) {
    // Keeps the quest alive during the loop, since each AddEarlier may complete it and so remove
    // it from its category.
    auto self = Quest().shared_from_this();
    for (const auto& stage : WorldManager::Stages(world.StageInstances())) {
        auto& normal = stage->GetModeInstance(StageDiffMode::Normal);
        bool isWanted = _stages.empty() || std::ranges::count(_stages, stage->StageNumber());
        // Star rewards are indexed from 0, so _minStars = 2 checks index 1. With 0, a completed
        // stage is enough, and the check is skipped because the index would be -1.
        if (isWanted && normal.IsCompleted() && (_minStars < 1 || normal.IsStarRewardUnlocked(_minStars - 1)))
            Quest().AddEarlier(stage->StageNumber());
    }
}

std::optional<int> StagesCompleted::Goal() const {
    // The set drops duplicates, because a stage counts only once: stages 3, 3 and 5 give a goal of
    // 2, which the player can reach.
    return _stages.empty() ? std::nullopt : std::optional(static_cast<int>(std::set(_stages.begin(), _stages.end()).size()));
}

void StagesCompleted::FillTitle(Orvo::Localization::EngineLocalizedString& title) const {
    // Uses the same set as Goal, so the title names each stage once in ascending order: 5, 3, 3
    // becomes "3, 5".
    if (!_stages.empty()) title.SetParameterValue("VALUE", fmt::format("{}", fmt::join(std::set(_stages.begin(), _stages.end()), ", ")));
}

int StagesCompleted::Count(const RunEndedEvent& event) {
    if (!event.Run || !event.Run->IsWin() || !event.Run->LevelContext().CampaignMode() || event.AchievedStars < _minStars) return 0;
    int number = event.Run->LevelContext().StageNumber();
    // The stage number is the key that stops a second win on the same stage from counting. The
    // function returns 0 because OnEvent adds the result on top of this.
    if (_stages.empty() || std::ranges::count(_stages, number)) Quest().AddOnce(number);
    return 0;
}

int HardStagesPlayed::Count(const RunEndedEvent& event) { return event.Run && event.Run->LevelContext().CampaignMode() == StageDiffMode::Hard; }

void StarChestsClaimed::Listen() {
    EventCounter::Listen();
    if (_includeEarlier) AGame::WhenService<WorldManager>().Then({this, &StarChestsClaimed::CountEarlier});
}

void StarChestsClaimed::CountEarlier(WorldManager& world) {
    int claimed = 0;
    for (const auto& stage : world.StageInstances()) claimed += stage->ClaimedStarRewardsCountAcrossAllModes();
    // This is a total over all stages and modes, not an increase. Add would count chests again
    // that are already part of the progress.
    Quest().RaiseTo(claimed);
}

int ChestsOpened::Count(const Orvo::Rewards::EventChestClaimed& event) {
    if (_chests.empty()) return event.OpenCount;
    // If a chest is listed twice, the first entry decides. Opening 3 chests with a Worth of 2
    // counts 6, and a chest that isn't listed counts 0.
    auto found = std::ranges::find(_chests, event.ChestDefinition, &ChestWorth::Chest);
    return found == _chests.end() ? 0 : event.OpenCount * found->Worth;
}

void TowersUpgraded::Listen() {
    EventCounter::Listen();
    if (_includeEarlier) AGame::WhenService<LoadoutManager>().Then({this, &TowersUpgraded::CountEarlier});
}

void TowersUpgraded::CountEarlier(LoadoutManager& loadout) {
    int upgrades = 0;
    // Towers start at level 1, so the level minus 1 is the number of upgrades. Towers at levels 1,
    // 4 and 2 give 0 + 3 + 1 = 4.
    for (const auto* tower : loadout.AllUnlockedTowers()) upgrades += tower->CurrentLoadoutLevel() - 1;
    Quest().RaiseTo(upgrades);
}

int TowerMaterialsSpent::Count(const Loadout::EventLoadoutTowerUpgraded& event) { return std::abs(event.MaterialCost); }

int GemsMerged::Count(const Equipment::EventGemsMerged& event) { return event.RewardCount; }

int GemsEquipped::Count(const Equipment::EventGemEquipped& event) {
    // The key is the ID of the single gem, not its type, so two gems of the same kind count
    // separately.
    if (event.Gem) Quest().AddOnce(event.Gem->InstanceID());
    return 0;
}

void EquipmentLevels::Listen() {
    _subscriptions.ListenToEvent<Equipment::EventEquipmentLeveledUp>({this, &EquipmentLevels::OnLeveledUp});
    _subscriptions.ListenToEvent<Equipment::EventQuickUpgradeUsed>({this, &EquipmentLevels::OnQuickUpgrade});
}
// One event may span several levels: from 3 to 7 counts 4.
void EquipmentLevels::OnLeveledUp(const Equipment::EventEquipmentLeveledUp& event) { Quest().Add(event.ToLevel - event.FromLevel); }
void EquipmentLevels::OnQuickUpgrade(const Equipment::EventQuickUpgradeUsed& event) { Quest().Add(event.LevelsAdded); }

// Listen asks for the pocket at once instead of waiting with WhenService, so the manager has to be
// declared as a dependency.
void ACurrencyCounter::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const { dependencies.insert(typeid(ICurrencyManager)); }
void ACurrencyCounter::Listen() {
    auto* pocket = ICurrencyManager::PocketOf(_currency.Get());
    if (pocket) _subscriptions.Listen(pocket->SignalOnCurrencyChange, {this, &ACurrencyCounter::OnChanged});
}
void ACurrencyCounter::OnChanged(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange& change) {
    // Limits the value before the cast, because converting a double beyond the range of int is
    // undefined behavior. A change of -30 gives 30 in CurrencySpent and -30 in CurrencyEarned,
    // which the next line ignores. Fractions are cut off.
    double count = std::min<double>(Count(change.Counted), std::numeric_limits<int>::max());
    if (count > 0) Quest().Add(static_cast<int>(count));
}

void QuestsClaimed::Listen() {
    EventCounter::Listen();
    Quest().CountClaims(true);
}
int QuestsClaimed::Count(const Orvo::QuestSystem::EventQuestRewardClaimed& event) {
    // Progress comes from CountClaims and not from the event, hence the 0 below. The argument is
    // false if this quest can't progress or is itself the quest that was claimed.
    Quest().CountClaims(Quest().CanProgress() && event.Quest.get() != &Quest());
    return 0;
}

void ADayCounter::Listen() {
    AGame::AddApplicationPauseHandler(*this);
    _midnight.emplace(_clock, Engine::Action<>(this, &ADayCounter::CheckDate));
    // Counts today right away, as the timer would first report the next day.
    CountDay();
}
// The destructor calls this too, so it must also work after an earlier Stop or if Listen never
// ran.
void ADayCounter::Stop() {
    AGame::RemoveApplicationPauseHandler(*this);
    _midnight.reset();
}
void ADayCounter::OnApplicationPause(bool paused) {
    if (!paused) CheckDate();
}
// Counts the current day for the quest. If the quest's category is due for new quests, replaces them first, because the new day must not count for
// yesterday's quests.
void ADayCounter::CheckDate() {
    // ResetIfDue may remove this quest, and the counter with it, while this function is still
    // running.
    auto quest = Quest().shared_from_this();
    if (quest->Category()) quest->Category()->ResetIfDue();
    // Needs a second check, because a quest that the reset has removed must not count the new day.
    if (quest->Category()) CountDay();
}

void DaysPlayed::Listen() {
    using Orvo::Timer::UniqueLoginDaysHandler;
    if (_includeEarlier) UniqueLoginDaysHandler::CheckForLogin();  // while the game starts, today may not be counted yet
    ADayCounter::Listen();
    // Must follow ADayCounter::Listen, which counts today. With _daysGiven = 3, progress goes to 1
    // and is then raised to 3. In the reverse order, today would come on top and make 4. The
    // larger number wins, so given days and earlier login days aren't summed.
    Quest().RaiseTo(std::max(_daysGiven, _includeEarlier ? UniqueLoginDaysHandler::LoginDaysCounter() : 0));
}
void DaysPlayed::CountDay() { Quest().AddOnceIn(Orvo::Timer::Period::Day(Clock())); }

void WeekdaysPlayed::CountDay() {
    auto day = TimerUtils::GetDayOfWeek(TimerUtils::GetCurrentDateTime(Clock()));
    // The key is the weekday's number, from 1 for Monday to 7 for Sunday, so a second Monday
    // doesn't count again.
    if (Orvo::Timer::DayOfWeekFlagsExtensions::Contains(_days, day)) Quest().AddOnce(day.iso_encoding());
}

void EnemiesDefeated::Describe(Engine::TypeBuilder<EnemiesDefeated>& type) { type.Fields<&EnemiesDefeated::_classes, &EnemiesDefeated::_enemies>(); }
void RunsCompleted::Describe(Engine::TypeBuilder<RunsCompleted>& type) { type.Fields<&RunsCompleted::_result, &RunsCompleted::_filter>(); }
void StagesCompleted::Describe(Engine::TypeBuilder<StagesCompleted>& type) {
    type.Field<&StagesCompleted::_stages>();
    // The upper limit keeps the index _minStars - 1 in CountEarlier between 0 and 2.
    type.Field<&StagesCompleted::_minStars>().Between(0, 3);
    type.Field<&StagesCompleted::_includeEarlier>();
    type.Check([](const StagesCompleted& counter) {
        // An empty list passes, as it stands for all stages.
        return std::ranges::any_of(counter._stages, [](int stage) { return stage < 1; }) ? "Stage numbers must be greater than 0." : "";
    });
}
void StarChestsClaimed::Describe(Engine::TypeBuilder<StarChestsClaimed>& type) { type.Field<&StarChestsClaimed::_includeEarlier>(); }
void ChestsOpened::ChestWorth::Describe(Engine::TypeBuilder<ChestWorth>& type) {
    type.Field<&ChestWorth::Chest>().Needed();
    type.Field<&ChestWorth::Worth>().AtLeast(1);
}
void ChestsOpened::Describe(Engine::TypeBuilder<ChestsOpened>& type) { type.Field<&ChestsOpened::_chests>(); }
void TowersUpgraded::Describe(Engine::TypeBuilder<TowersUpgraded>& type) { type.Field<&TowersUpgraded::_includeEarlier>(); }
void ACurrencyCounter::Describe(Engine::TypeBuilder<ACurrencyCounter>& type) { type.Field<&ACurrencyCounter::_currency>().Needed(); }
void QuestsClaimed::Describe(Engine::TypeBuilder<QuestsClaimed>& type) { type.Field<&QuestsClaimed::_categories>().Needed(); }
void ADayCounter::Describe(Engine::TypeBuilder<ADayCounter>& type) { type.Field<&ADayCounter::_clock>(); }
void DaysPlayed::Describe(Engine::TypeBuilder<DaysPlayed>& type) {
    type.Base<ADayCounter>();
    type.Fields<&DaysPlayed::_daysGiven, &DaysPlayed::_includeEarlier>();
}
void WeekdaysPlayed::Describe(Engine::TypeBuilder<WeekdaysPlayed>& type) {
    type.Base<ADayCounter>();
    type.Field<&WeekdaysPlayed::_days>();
}
// These classes have no Describe of their own, so they are listed here by name.
static const Engine::Described<HardStagesPlayed, SkillChoicesRerolled, StageRewardsDoubled, VideosWatched, TowerMaterialsSpent, TowerPerksUnlocked,
                               GemsMerged, GemsEquipped, EquipmentLevels, CurrencyEarned, CurrencySpent>
    described;

}  // namespace Entities::Quests
