/*
 * Simulates one visit of a player to the game and prints what came of it as lines of text on
 * stdout. The constructor sets the chance and the clock; Play then waits for the services,
 * registers listeners, does chores, fights nights, plays challenges, prints and quits. The
 * listeners collect earnings and spending in the background, and whoever triggers rewards must set
 * _source first, because earnings are booked under it. _isFighting links the two sides of a
 * battle: the starting method sets it, EndNight polls it and OnRunEnded clears it.
 */
#include "workshop/Visit.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <chrono>
#include <cstdio>
#include <set>

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/content/Assets.h"
#include "engine/math/Random.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/deals/Deal.h"
#include "framework/stats/features/FeatureDefinition.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/fight/pace/AutoPlayManager.h"
#include "game/level/fight/run/ASkillDefinition.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelAnalytics.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/meta/buildings/TalentModule.h"
#include "game/meta/buildings/UpgradingModule.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/profile/LocalProfileManager.h"
#include "game/meta/skins/GachaSkins.h"
#include "game/meta/skins/SkinManager.h"
#include "game/meta/world/WorldManager.h"
#include "liveops/challenges/CheckpointChallengeModule.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/offers/PricingData.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"
#include "services/ads/IAds.h"
#include "services/ads/skips/SkipitsManager.h"
#include "services/purchasing/IPurchasingManager.h"
#include "services/purchasing/display/PurchaseController.h"
#include "workshop/Chores.h"
#include "workshop/Shortcuts.h"
#include "workshop/Touchables.h"

namespace App {

using namespace Entities;
using namespace Entities::Level;
using Entities::WorldProgress::WorldManager;
using Orvo::Core::AGame;
using Orvo::Purchasing::IPurchasingManager;
using Orvo::Purchasing::PurchaseDefinition;
using Orvo::View::WindowManager;

namespace {

// Minutes never reaches this limit in practice, so such a visit goes on until a night can't be
// started.
constexpr double Endless = 1e9;
// The values after the name are the limit in minutes, then watchesVideos, buys, wearsGear and
// isQuick.
constexpr Visit::Kind Kinds[] = {
    {"eager", Endless, false, false, true},        // spends all energy
    {"busy", 6, false, false, true},               // plays for six minutes in each visit
    {"weekend", Endless, false, false, true},      // spends all energy; tools/month only lets this player play on Saturdays and Sundays
    {"watcher", Endless, true, false, true},       // watches video ads
    {"buyer", Endless, false, true, true},         // buys the cheapest offer each week
    {"plain", Endless, false, false, false},       // never uses equipment and runes
    {"quick", Endless, false, false, true, true},  // like eager, but chance decides each night after some seconds
};
constexpr int VisitsInADay = 3, HoursOfVisits[VisitsInADay] = {8, 13, 20};
constexpr double HomeSeconds = 20;     // the time that a player spends at Home after each night, which isn't simulated
constexpr double LongestNight = 3600;  // ends a night that takes longer than an hour
constexpr int FrameRate = 30;          // the frame rate of slow phones; it is sufficient, because nobody watches

// The reference points into the static table, so it stays valid as long as the program runs. An
// unknown name throws, which ends the constructor of Visit before it touches the random numbers or
// the clock.
const Visit::Kind& FindKind(const std::string& name) {
    for (const Visit::Kind& kind : Kinds) {
        if (kind.name == name) return kind;
    }
    throw std::invalid_argument(fmt::format("There is no player {}; tools/month names them", name));
}

// Returns the date and time of a visit. The first visit is on a day on which a season and a challenge begin. The dice board follows a week later.
Engine::Time::WallTime Begin(int visit) {
    using namespace std::chrono;
    // Visits count from 1. Visit 5 gives 4 / 3 = 1 day after the first and 4 % 3 = 1, the second
    // hour in the list, so it begins at 13:00 on the second day.
    return sys_days(January / 4 / 2027) + days((visit - 1) / VisitsInADay) + hours(HoursOfVisits[(visit - 1) % VisitsInADay]);
}

// Compares the beginning of the name, so a window with a longer name matches, too. Without any
// window the result is false.
bool IsOnTop(std::string_view window) {
    const Engine::StageObject* top = TopWindow();
    return top && top->Name().starts_with(window);
}

// Returns the average over the unlocked towers, or 0 if there are none, which avoids a division by
// zero.
double LevelOfTowers() {
    double levels = 0;
    auto towers = AGame::Service<Loadout::LoadoutManager>()->AllUnlockedTowers();
    for (const ATowerDefinition* tower : towers) levels += tower->CurrentLoadoutLevel();
    return towers.empty() ? 0 : levels / static_cast<double>(towers.size());
}

// Chooses the weapon by the seed, so that it is the same in all visits of one player.
void ChooseWeapon(int seed) {
    auto& loadout = *AGame::Service<Loadout::LoadoutManager>();
    auto* category = TowerCategoryDefinitionTranslator::Instance()->HeroTower();
    auto weapons = loadout.AllUnlockedTowers();
    std::erase_if(weapons, [&](const ATowerDefinition* tower) { return tower->Category() != category; });
    // Seeds count from 1 and wrap around at the end of the list: with 4 weapons, seed 1 takes
    // index 0 and seed 6 takes 5 % 4 = 1. Without a weapon in this category, slot 0 stays as it
    // is.
    if (!weapons.empty()) loadout.SetTowerEquipped(0, *weapons[(seed - 1) % weapons.size()]);
}

// Returns the weapon and all built towers with their share of the damage.
std::string DescribeTowers(const RunInstance& run) {
    // The set merges skills that belong to the same tower. It sorts by address, so the order of
    // the towers in the output means nothing.
    std::set<ATowerDefinition*> towers{AGame::Service<Loadout::LoadoutManager>()->HeroTower()};
    for (const auto& skill : run.CurrentSkills()) towers.insert(skill->Tower());
    // Skills without a tower leave a null pointer here, which the loop below would dereference.
    towers.erase(nullptr);
    auto* analytics = AGame::Service<LevelAnalyticsController>();
    // Without analytics the total is 0, and the check for a positive total then keeps the loop
    // from using the null pointer. Each share is printed as 0 in that case.
    float total = analytics ? analytics->LevelAggregativeStats()->TotalDamageDealt() : 0;
    std::vector<std::string> descriptions;
    for (const ATowerDefinition* tower : towers)
        descriptions.push_back(
            fmt::format("{}:{:.2f}", tower->UniqueID(), total > 0 ? analytics->LevelAggregativeStats()->GetTowerDamageDealt(*tower) / total : 0));
    return fmt::format("{}", fmt::join(descriptions, ","));
}

// Builds the key under which _money holds the cards of a tower. CountCards and PrintMoney must use
// the same one.
std::string CardsOf(const ATowerDefinition& tower) { return tower.UniqueID() + "Cards"; }

void PrintOpen(std::string_view kind, std::string_view id) { fmt::print("open {}/{}\n", kind, id); }

}  // namespace

Visit::Visit(const Options& options) : _kind(FindKind(options.player)), _number(options.visit), _seed(options.seed), _ownSave(options.save.empty()) {
    // Gives each visit of each player its own sequence of random numbers that can be repeated:
    // seed 2 and visit 15 make 2015. Numbers from 1000 on would run into those of the next seed.
    Engine::Random::Seed(options.seed * 1000 + _number);
    SetClock(_number);
}

void Visit::SetClock(int number) {
    // The start is computed once and copied into the function, which therefore doesn't depend on
    // the life of the Visit. The clock moves on with the unscaled time of the engine, so dates in
    // the game agree with the time that Minutes counts.
    Engine::Time::SetWallClock([begin = Begin(number)] {
        return begin + std::chrono::duration_cast<Engine::Time::WallTime::duration>(std::chrono::duration<double>(Engine::Time::UnscaledNow()));
    });
}

// The coroutine and the listeners that it registers keep references to self, so self must live
// until the game has quit.
Engine::Task<> Visit::Play(Visit& self) {
    StartAtHome();
    AllowAutoPlay();
    co_await Engine::Until(AGame::IsLoaded);
    // The code below dereferences services such as LevelManager and SkinManager without a check
    // for null, so it must not run before they are registered.
    co_await AGame::WaitForService<LevelManager>();
    co_await AGame::WaitForService<Orvo::Currencies::ICurrencyManager>();
    co_await AGame::WaitForService<WindowManager>();
    co_await AGame::WaitForService<WorldManager>();
    co_await AGame::WaitForService<Loadout::LoadoutManager>();
    co_await AGame::WaitForService<Equipment::SocketedEquipmentManager>();
    co_await AGame::WaitForService<Skins::SkinManager>();
    co_await AGame::WaitForService<Orvo::Seasonality::SeasonalityManager>();
    Engine::Application::TargetFrameRate = FrameRate;
    co_await SkipTutorials();
    AGame::Service<AutoPlayManager>()->SetAutoPlayActive(true);
    ChooseWeapon(self._seed);
    if (!self._kind.watchesVideos) AGame::UnregisterService<Orvo::Adverts::IAds>();
    AGame::UnregisterService<Orvo::Skipits::SkipitsManager>();  // this service would ask the player to pay instead of watching a video
    // The listeners come after the tutorials, so that what those bring isn't reported, and before
    // the first chores, whose rewards count.
    AGame::GlobalEventAggregator().Register<RunEndedEvent>([&self](const RunEndedEvent& event) { self.OnRunEnded(event); });
    AGame::Service<Orvo::Currencies::ICurrencyManager>()->SignalOnCurrencyChange().AddListener(
        Engine::Action<Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&>(
            [&self](Orvo::Currencies::CurrencyPocket& pocket, const Orvo::Currencies::CurrencyChange& change) { self.OnMoney(pocket, change); }));
    self.CountCards();
    self.CountShards();
    co_await self.DoChores();
    // A week has 21 visits, so this is true for visits 2, 23, 44 and so on: the second visit on
    // the first day of each week.
    if (self._kind.buys && self._number % (7 * VisitsInADay) == 2) co_await self.BuyCheapest();
    while (self.Minutes() < self._kind.minutes && co_await self.FightNextNight()) co_await self.DoChores();
    // If the nights have used up the minutes, PlayChallenge returns at once. A player with a limit
    // gets to a challenge only if a night couldn't start before the time was over.
    co_await self.PlayChallenge();
    self.Print();
    Engine::Application::Quit();
}

Engine::Task<> Visit::BuyCheapest() {
    // The offer is fixed by this path and isn't looked up by price.
    auto* cheapest = Engine::Assets::Load<PurchaseDefinition>("data/store/handful");
    auto* store = AGame::Service<IPurchasingManager>();
    _source = "store";
    if (cheapest && store && store->InitiatePurchase(cheapest->Product.ID())) {
        // The waits give the window with the question time to appear, and the purchase time to
        // finish, while _source is still "store".
        co_await Engine::UnscaledSeconds(2);
        Tap("Yes");
        co_await Engine::UnscaledSeconds(5);
        co_await CloseAutomaticWindows();
    }
    _source = "nights";
}

// Rewards are claimed before anything is spent, so that they can be used in the same round. What
// the chests bring at the end waits for the next call.
Engine::Task<> Visit::DoChores() {
    // Leaves _source set after the task. The upgrades below thus run under "luck", which matters
    // only if they earn something, because spending isn't split by source.
    auto runTask = [this](std::string_view source, auto task) {
        _source = source;
        task();
    };
    runTask("stars", ClaimStarChests);
    runTask("quests", ClaimQuestRewards);
    runTask("gifts", ClaimFreeOffers);
    runTask("rounds", ClaimOpenRewards);
    runTask("challenges", ClaimChallengeRewards);
    // WatchVideos must be awaited, which runTask can't do, so the source is set by hand. It still
    // applies while the dice board opens.
    _source = "films";
    if (_kind.watchesVideos) co_await WatchVideos();
    co_await OpenDiceBoard();
    runTask("luck", UseDiceAndDraws);
    SpendOnTowers();
    SpendOnBuildings();
    SpendOnHeroes();
    ActivateAbilitiesAutomatically();
    if (_kind.wearsGear) SpendOnGear();
    runTask("chests", BuyChests);
    // The source changes back after the windows are closed, so that rewards which arrive meanwhile
    // count for the chests.
    co_await CloseAutomaticWindows();
    _source = "nights";
}

Engine::Task<> Visit::WatchVideos() const {
    using namespace Orvo::UniversalOffers;
    // Takes the current offer of each provider once per call. If a provider has another one
    // afterwards, it has to wait for the next chores.
    for (const auto& provider : OfferDefinitionsTranslator::Instance()->GetDefinitions()) {
        IBaseOffer* offer = provider ? provider->GetCurrentBaseOffer() : nullptr;
        if (offer && offer->Pricing().Type() == PricingType::Advert && provider->IsRequirementMet() && offer->IsAvailable())
            co_await PurchaseOffer(*offer, "visit");
    }
}

// Plays about every fourth night on hard, if one is unlocked. The number of the visit shifts the count, so that short visits include hard nights,
// too.
Engine::Task<bool> Visit::FightNextNight() {
    auto& world = *AGame::Service<WorldManager>();
    int nextHardStage = world.GetHighestCompletedStageIndex(StageDiffMode::Hard) + 1;
    // In visit 1 the third night is hard (1 + 2 = 3), then the seventh; in visit 3 it is the first
    // (3 + 0 = 3). If the next hard stage is locked, a normal night takes its place.
    bool isHard = (_number + _nights) % 4 == 3 && world.IsStageDiffModeUnlocked(StageDiffMode::Hard, nextHardStage);
    StageDiffMode mode = isHard ? StageDiffMode::Hard : StageDiffMode::Normal;
    int stage = isHard ? nextHardStage : world.HighestStageIndexCompleted() + 1;
    // Must come before the start. Set afterwards, it could overwrite the false of a run that has
    // ended in the meantime, and EndNight would wait until its deadline.
    _isFighting = true;
    auto result = co_await LevelManager::PlayAsync(std::make_shared<StageLevelContext>(world.GetStageDefinition(stage, mode), stage, mode));
    // The night didn't start, for example because its price couldn't be paid. The false ends the
    // loop in Play.
    if (result != Orvo::Currencies::DealResult::Done) co_return false;
    co_await EndNight();
    ++_nights;
    co_return true;
}

// Plays all floors of an attempt.
Engine::Task<> Visit::PlayChallenge() {
    auto* seasons = AGame::Service<Orvo::Seasonality::SeasonalityManager>();
    // Each round is one attempt. The module is fetched again each time, because the clock moves on
    // and the season may be over.
    for (;;) {
        auto* challenge = seasons->TryGetActiveModule<Seasonality::CheckpointChallengeModule>();
        // TryStartRun must stay last: it starts the attempt, so the other conditions have to be
        // checked before it.
        if (Minutes() >= _kind.minutes || !challenge || !challenge->HasAttemptAvailable() || !challenge->TryStartRun()) co_return;
        PrintOpen("challenge", challenge->ParentSeason()->Definition()->UniqueID());
        _isFighting = true;
        co_await EndNight();
        co_await DoChores();
    }
}

// Ends the battle with a random result. Players who fight until the end win about as often, and keep as much health.
static void DecideNight(RunInstance& run) {
    constexpr int KillsOfAKind = 15, Kinds = 8;
    const auto& enemies = EnemyDefinitionsTranslator::Instance()->GetDefinitions();
    // Registers 120 kills, as the battle stops too early for real ones. At stage number 3 they go
    // to the definitions 3 to 10, 15 each, and the index wraps around at the end of the list.
    for (int i = 0; i < Kinds * KillsOfAKind; ++i) run.RegisterKill(*enemies[(run.LevelContext().StageNumber() + i % Kinds) % enemies.size()]);
    if (run.LevelContext().CampaignMode() == StageDiffMode::Hard) return run.ForceWin();  // hundreds of nights behind, so the hero isn't hurt
    // With values spread evenly from 0 to 1, about 13 of 100 nights are lost. Levels without a
    // campaign mode, such as challenges, take this path as well.
    if (Engine::Random::Value() > 0.87f) return run.SurrenderSignal().Dispatch();
    // The fourth power makes big losses rare: 0.5 costs 0.8 * 0.0625 = 5% of the health, 0.9 about
    // 52%. The hero keeps at least 20%. The health has to be set before the win, because
    // OnRunEnded reports what is left.
    float lostHealth = 0.8f * std::pow(Engine::Random::Value(), 4.0f);
    run.Player()->OverrideHealth(run.Player()->MaxHealth().CurrentValue() * (1 - lostHealth));
    run.ForceWin();
}

Engine::Task<> Visit::EndNight() {
    // One deadline covers all floors of a challenge together.
    double deadline = Engine::Time::UnscaledNow() + LongestNight;
    std::string decidedRun;
    while (_isFighting) {
        co_await Engine::UnscaledSeconds(0.5);
        auto* run = _kind.isQuick ? CurrentLevel::Run() : nullptr;
        // The exchange remembers the run and is true only the first time, so each run is decided
        // once, while a next floor with a new ID gets its own decision. It stands last, so that a
        // run isn't marked before its three seconds are over.
        if (run && run->Player() && run->ElapsedTime > 3 && std::exchange(decidedRun, run->ID()) != run->ID()) DecideNight(*run);
        if (IsOnTop("Revive")) Tap(_kind.watchesVideos ? "Video" : "Decline");
        if (Engine::Time::UnscaledNow() < deadline) continue;
        Engine::Log::Error("A night doesn't end");
        // The exit code 1 tells the caller that the visit failed; the report isn't printed.
        Engine::Application::Quit(1);
    }
    co_await Engine::UnscaledSeconds(1);
    // Waits for the video only if the button was there to tap.
    if (_kind.watchesVideos && Tap("Double")) co_await Engine::UnscaledSeconds(8);
    // Windows can follow one another after a battle, so closing repeats until the next level could
    // start.
    do co_await CloseAutomaticWindows();
    while (!AGame::Service<LevelManager>()->CanStartLevel());
    co_await Engine::UnscaledSeconds(1);  // in this time, Home opens some windows automatically
    co_await CloseAutomaticWindows();
}

void Visit::OnRunEnded(const RunEndedEvent& event) {
    const RunInstance& run = *event.Run;
    const ALevelContext& level = run.LevelContext();
    auto mode = level.CampaignMode();
    // Levels without a campaign mode print the ID of their group instead of "hard" or "normal".
    // Then follow the stage, the result, the seconds, the remaining health, the average tower
    // level and the damage shares.
    fmt::print("night {} {} {} {:.0f} {:.2f} {:.1f} {}\n", mode ? *mode == StageDiffMode::Hard ? "hard" : "normal" : level.StageGroupAnalyticsID(),
               level.StageNumber(), run.IsWin() ? "won" : "lost", run.ElapsedTime, level.RemainingPlayerHpPct, LevelOfTowers(), DescribeTowers(run));
    // After a won floor with another one to come this stays true, so EndNight goes on waiting. A
    // defeat or the last floor ends the wait.
    _isFighting = run.IsWin() && level.HasNextFloor();
}

void Visit::OnMoney(Orvo::Currencies::CurrencyPocket& pocket, const Orvo::Currencies::CurrencyChange& change) {
    // Gains and losses add up separately: +50 and then -30 give 50 earned and 30 spent, not 20.
    Flow& flow = _money[pocket.Definition().UniqueID()];
    (change.ChangeDelta > 0 ? flow.earned : flow.spent) += std::abs(change.ChangeDelta);
    if (change.ChangeDelta > 0) _earned[{pocket.Definition().UniqueID(), _source}] += change.ChangeDelta;
}

// Reports the cards of each tower like a currency.
void Visit::CountCards() {
    // Starts with the negative stock, from which PrintMoney works out the earned cards. All towers
    // get an entry, including locked ones, because a tower may be unlocked during the visit and
    // PrintMoney expects to find it.
    for (ATowerDefinition* tower : Loadout::LoadoutManager::AllTowers()) _money[CardsOf(*tower)].earned = -tower->MaterialCount();
    AGame::GlobalEventAggregator().Register<Loadout::EventLoadoutTowerUpgraded>(
        [this](const Loadout::EventLoadoutTowerUpgraded& event) { _money[CardsOf(*event.Tower)].spent += event.MaterialCost; });
}

static std::vector<Skins::AGachaSkinDefinition*> AllSkins() {
    std::vector<Skins::AGachaSkinDefinition*> allSkins;
    for (const auto& each : AGame::Service<Skins::SkinManager>()->SkinModules()) {
        if (auto* module = Engine::As<Skins::AGachaSkinModule>(each.Get()))
            std::ranges::copy(module->GetAllGachaSkins(), std::back_inserter(allSkins));
    }
    return allSkins;
}

// Reports the shards of all skins together, like a currency.
void Visit::CountShards() {
    for (auto* skin : AllSkins()) {
        // The signal carries no amount, so each listener keeps the last balance of its skin and
        // takes the difference: from 10 to 25 is 15 earned, then down to 5 is 20 spent. It needs
        // "mutable" to update its copy.
        skin->OnCurrencyChanged.AddListener([this, skin, before = skin->GachaCurrency()]() mutable {
            int change = skin->GachaCurrency() - std::exchange(before, skin->GachaCurrency());
            (change > 0 ? _money["shards"].earned : _money["shards"].spent) += std::abs(change);
            if (change > 0) _earned[{"shards", _source}] += change;
        });
    }
}

// Adds the time at Home that isn't simulated: 300 seconds and 3 nights make 360 seconds, or 6
// minutes, which ends the visit of a busy player. Challenges don't add to _nights.
double Visit::Minutes() const { return (Engine::Time::UnscaledNow() + _nights * HomeSeconds) / 60; }

static void PrintPlaces() {
    auto& world = *AGame::Service<WorldManager>();
    // Prints one line per stage, so a biome that several stages share appears repeatedly.
    for (const auto& stage : world.UnlockedStageInstances()) {
        if (auto* biome = stage->Definition()->Biome()) PrintOpen("place", biome->UniqueID());
    }
    for (const auto& feature : Features::FeatureDefinitionsProvider::Instance()->GetDefinitions()) {
        if (feature->MayBeUnlocked()) PrintOpen("feature", feature->UniqueID());
    }
}

// Each "level" line holds the current sum and the highest possible one. Gear, runes and profile
// print 0 in place of the latter. The two sums are reused, so they must be reset before each
// group.
static void PrintLevels() {
    int levels = 0, maxLevels = 0;
    auto* loadout = AGame::Service<Loadout::LoadoutManager>();
    // Locked towers are left out of both sums, so the maximum grows when a tower is unlocked.
    for (ATowerDefinition* tower : loadout->AllUnlockedTowers()) {
        PrintOpen("tower", tower->UniqueID());
        levels += tower->CurrentLoadoutLevel();
        maxLevels += tower->MaxLoadoutLevel();
    }
    fmt::print("level towers {} {}\n", levels, maxLevels);
    levels = maxLevels = 0;
    for (auto* skin : AllSkins()) {
        levels += skin->StarLevel();
        maxLevels += skin->MaxStarLevel();
    }
    fmt::print("level stars {} {}\n", levels, maxLevels);
    levels = maxLevels = 0;
    int talentLevels = 0, maxTalentLevels = 0;
    for (const auto& building : Buildings::BuildingTranslator::Instance()->GetDefinitions()) {
        if (auto* talents = building->TryGetBuildingModule<Buildings::TalentModule>()) {
            for (const auto& entry : talents->TalentEntries()) {
                // The maximum includes talents that aren't active yet, while the current sum below
                // counts active ones only.
                maxTalentLevels += talents->MaxTalentLevel();
                if (Engine::Holds(talents->GetActiveTalents(), entry.TalentDefinition.Get()))
                    talentLevels += talents->GetTalentLevel(*entry.TalentDefinition);
            }
        }
        auto* module = building->TryGetBuildingModule<Buildings::UpgradingModule>();
        // Talents are counted above this line, so that a building without upgrades still adds its
        // own.
        if (!module) continue;
        if (module->CurrentLevel() > 0) PrintOpen("building", building->UniqueID());
        levels += module->CurrentLevel();
        maxLevels += module->MaxLevel();
    }
    fmt::print("level buildings {} {}\nlevel talents {} {}\n", levels, maxLevels, talentLevels, maxTalentLevels);
    levels = 0;
    auto* equipment = AGame::Service<Equipment::SocketedEquipmentManager>();
    for (auto* item : Equipment::SocketedEquipmentManager::AllEquipmentTypeDefinitions()) levels += equipment->GetEquipmentByType(*item).Level();
    // For runes, the number is how many the player has, not a sum of levels.
    fmt::print("level gear {} 0\nlevel runes {} 0\n", levels, equipment->AllGems().size());
    for (const auto& each : AGame::Service<Skins::SkinManager>()->SkinModules()) {
        for (const auto& skin : each->AvailableSkins()) {
            if (skin->IsUnlocked()) PrintOpen("skin", skin->UniqueID());
        }
    }
    if (auto* profile = AGame::Service<Profile::LocalProfileManager>()) fmt::print("level profile {} 0\n", profile->Data().ProfileLevel());
    auto* seasons = AGame::Service<Orvo::Seasonality::SeasonalityManager>();
    if (auto* pass = seasons->TryGetActiveModule<Orvo::Seasonality::BattlePassSeasonModule>())
        fmt::print("level pass {} {}\n", pass->CurrentTier(), pass->Template().TotalTrackTiers());
}

void Visit::Print() {
    fmt::print("minutes {:.1f}\n", Minutes());
    PrintMoney();
    PrintPlaces();
    PrintLevels();
    // Play quits right afterwards, and text that is still in the buffer could be lost if stdout
    // goes to a file or pipe.
    std::fflush(stdout);
}

void Visit::PrintMoney() {
    auto& currencies = *AGame::Service<Orvo::Currencies::ICurrencyManager>();
    for (const auto& definition : Orvo::Currencies::CurrencyDefinitionsTranslator::Instance()->GetDefinitions()) {
        auto flow = _money.find(definition->UniqueID());
        // A currency that didn't change in this visit has no entry and prints 0 for both.
        auto [earned, spent] = flow == _money.end() ? Flow() : flow->second;
        auto* pocket = currencies.GetCurrencyPocket(definition.Get());
        if (pocket) fmt::print("money {} {:.0f} {:.0f} {}\n", definition->UniqueID(), earned, spent, pocket->Value());
    }
    for (ATowerDefinition* tower : AGame::Service<Loadout::LoadoutManager>()->AllUnlockedTowers()) {
        auto [earned, spent] = _money.at(CardsOf(*tower));
        // Earned is the stock now, plus the spent cards, minus the stock at the start: with 10 at
        // first, 30 spent and 5 left, -10 + 5 + 30 = 25.
        fmt::print("money {} {:.0f} {:.0f} {}\n", CardsOf(*tower), earned + tower->MaterialCount() + spent, spent, tower->MaterialCount());
    }
    int shards = 0;
    for (auto* skin : AllSkins()) shards += skin->GachaCurrency();
    fmt::print("money shards {:.0f} {:.0f} {}\n", _money["shards"].earned, _money["shards"].spent, shards);
    // Tower cards have no "source" lines, since CountCards doesn't record where they come from.
    for (const auto& [from, amount] : _earned) fmt::print("source {} {} {:.0f}\n", from.first, from.second, amount);
}

}  // namespace App
