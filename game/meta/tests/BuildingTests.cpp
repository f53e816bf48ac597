/*
 * Runs a player's base end to end: buildings are described as JSON text, loaded through the
 * engine's assets, and then built, upgraded, claimed from and skipped while the test moves a fake
 * wall clock. The fixture writes the data first and then calls Restart, which loads the services
 * anew from data and save, so a second Restart plays the part of closing and opening the game.
 * Later lets time pass in the running game, whereas changing wallClock before Restart lets it pass
 * while the game is closed. Tests usually call Frame before Restart, so that changes due at the
 * end of the frame are saved. Small fakes for the shop, requirements, a module and a claimer
 * supply late answers, switches and exceptions.
 */
#include <regex>

#include "framework/economy/IShopping.h"
#include "framework/economy/tests/EconomyTest.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "framework/stats/unlockables/SharedRequirement.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/level/fight/attributes/StatOwners.h"
#include "game/meta/buildings/BuildingRequirements.h"
#include "game/meta/buildings/ConstructionModule.h"
#include "game/meta/buildings/MapBuildingManager.h"
#include "game/meta/buildings/OfflineEarningsModule.h"
#include "game/meta/buildings/SkipGenerationModules.h"
#include "game/meta/buildings/TalentModule.h"
#include "game/meta/buildings/UpgradingModule.h"
#include "services/notifications/LocalNotificationPreset.h"

namespace Entities::Buildings {
namespace {

using namespace std::literals;
using Orvo::Core::AGame;

// Delays the answer to the confirmation of a price until the test provides it.
class Shopkeeper : public Engine::Tracked, public Orvo::Currencies::IShopping {
public:
    using Answer = Orvo::Currencies::PurchaseConfirmResult;
    // Records each currency with a space after its ID, so a test can compare the whole sequence of
    // opened shops with one string.
    bool OpenShop(Orvo::Currencies::ABaseCurrencyDefinition* currency) override {
        opened += currency->UniqueID() + " ";
        return true;
    }
    // Every question adds its own unanswered completion, so several purchases can wait at the same
    // time. The caller continues only when the test sets the answer.
    Engine::Task<Answer> ConfirmPrice(std::vector<CurrencyAmount>, Orvo::Currencies::Goods) override { return answers.emplace_back().GetTask(); }

    std::string opened;
    std::deque<Engine::Completion<Answer>> answers;
};

// Starts at 100 maximum health, so whatever exceeds 100 in a test is the sum of the building and
// talent bonuses.
struct Wanderer : Level::WithStats<Engine::Tracked, Level::Stat<Level::IMaxHealthVariableOwner, 100>> {};

// The player's base with a mill that costs 30 coins and 10 minutes. Each further level costs 20 coins and an hour. The mill earns 10 coins per hour,
// and 5 more for each level.
class Base : public Orvo::Currencies::EconomyTest {
protected:
    // All data must be written before Restart at the end, because Restart loads them. Tests that
    // need other data overwrite an asset and restart again.
    Base() {
        Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
            {"type": "CurrencyGlobalData", "asset": "data/known"}]})");
        WriteMill("");
        // The tower constructs itself, so the base has one building of level 1 without a payment.
        // The null in its modifier list must be tolerated, and the entry after it must still
        // count.
        Write(
            "data/tower",
            R"({"$type": "BuildingDefinition", "uniqueID": "tower", "modules": [{"$type": "ConstructionModule", "autoConstr": true}, {"$type": "UpgradingModule"},
            {"$type": "ModifierBuildingModule", "modifiers": [null, {"$type": "FloatLevelableModifierTemplate<MaxHealthModifier>", "type": "Flat", "levelData": [{"level": 1, "increment": 7}]}]}]})");
        Write("data/broken", R"({"$type": "BuildingDefinition", "uniqueID": "broken", "modules": [{"$type": "BrokenModule"}]})");
        Write("data/save", R"({"$type": "MapBuildingVariable", "saveID": "buildings", "dataContainerDefinition": "data/progress"})");
        Write("data/badge", R"({"$type": "GlobalNotificationHolder"})");
        Write("data/base", R"({"$type": "MapBuildingConfig", "notificationHolder": "data/badge"})");
        // The broken building comes first on purpose: if its exception ended the loading, the mill
        // and the tower would be missing too.
        Write("templates/base", R"({"components": [{"$type": "LocalTimerManager", "updateInterval": 1}, "ModifierManager",
            {"$type": "MapBuildingManager", "data": "data/save", "buildings": ["data/broken", "data/mill", "data/tower"], "config": "data/base"}]})");
        Restart();
    }
    // The text in more is inserted after the last field of the ConstructionModule, so it has to be
    // empty or begin with a comma. Doubled braces are literal braces for fmt. Callers restart
    // afterwards to work with the new data.
    void WriteMill(const std::string& more, int maxLevel = 4) {
        Write("data/mill", fmt::format(R"({{"$type": "BuildingDefinition", "uniqueID": "mill", "modules": [
            {{"$type": "OfflineEarningsModule", "generationIntervalCount": 8,
                "generationIntervalCountMultipliers": [{{"requirement": {{"$type": "MemberRequirement"}}, "multiplier": 1.5}}], "rewards": [
                {{"$type": "CurrencyOfflineEarningsEntry", "id": "c", "currency": "data/coins", "amountPerInterval": {{"$type": "LinearFunction", "increment": 5, "yShift": 5}}}}]}},
            {{"$type": "ModifierBuildingModule", "modifiers": [
                {{"$type": "FloatLevelableModifierTemplate<MaxHealthModifier>", "type": "Flat", "levelData": [{{"level": 1, "increment": 10}}]}}]}},
            {{"$type": "UpgradingModule", "upgradeConfig": {{"$type": "IncrementalUpgradingConfig", "maxLevel": {},
                "costs": [{{"currency": "data/coins", "levelData": [{{"level": 1, "increment": 20}}]}}], "upgradeTime": {{"levelData": [{{"level": 1, "increment": "01:00:00"}}]}}}}}},
            {{"$type": "ConstructionModule", "constructionCost": [{{"currency": "data/coins", "amount": 30}}], "constructionDuration": "00:10:00"{}}}]}})",
                                       maxLevel, more));
    }
    // The economy has to be up before the base is loaded on top of it. The map pointer is fetched
    // anew each time, so a pointer to the manager from before a restart must not be used. Called
    // from the constructor, this version runs, not an override of a derived test.
    void Restart() override {
        EconomyTest::Restart();
        auto& services = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/base"));
        for (auto* service : services.GetComponents<Orvo::Loader::ILoadable>()) service->Load({});
        map = AGame::Service<MapBuildingManager>();
    }
    // Moves the clock in one jump, not minute by minute, so several intervals or timers can be due
    // at once. A negative time turns the clock back, and zero just runs the two frames.
    void Later(std::chrono::seconds time) {
        wallClock += time;
        Frame();
        Frame();
    }
    // Claims the earnings, and closes the base while the claim is still running.
    void ClaimAndClose() {
        // The listener runs in the middle of the payment, so the manager is gone before the claim
        // returns. The claim must still report success, and the state after Restart must show that
        // it was booked. Something must be claimable, or the listener is not reached.
        Money().GetCurrencyPocket(coins)->SignalOnCurrencyChange.AddListener(
            [this](Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) { Engine::DestroyNow(&map->GetObject()); });
        Orvo::Rewards::IGlobalRewardClaimer::Result result;
        Orvo::Rewards::Reward claimed;
        EXPECT_TRUE(Earnings().ClaimAllRewardsSilent(result, claimed));
        Frame();
        Restart();
    }
    // Pays for the mill and completes its construction.
    void BuildMill() {
        // Adds exactly the price, so the balance is the same before and after this helper. Tests
        // that start without coins therefore have none after it.
        Money().AddCurrency({coins, 30});
        // With true the price is charged. Tests without coins pass false to start a construction
        // or an upgrade for nothing.
        Construction().TryStartConstruction(true);
        Later(10min);
        // A failed ASSERT leaves this helper but not the test that called it, which then goes on
        // with an unfinished mill.
        ASSERT_EQ(Upgrading().CurrentLevel(), 1);
    }

    template <class T>
    T& Module() {
        // Looks the module up at each call, so the result also fits after a restart. The pointer
        // is not checked: the mill's data must contain the module.
        return *Engine::Assets::Load<BuildingDefinition>("data/mill")->TryGetBuildingModule<T>();
    }
    ConstructionModule& Construction() { return Module<ConstructionModule>(); }
    UpgradingModule& Upgrading() { return Module<UpgradingModule>(); }
    OfflineEarningsModule& Earnings() { return Module<OfflineEarningsModule>(); }
    bool IsBadgeOn() { return Engine::Assets::Load<Orvo::NotificationIcons::GlobalNotificationHolder>("data/badge")->OwnNotificationEnabled(); }

    MapBuildingManager* map = nullptr;
};

// Fails while its building is being initialized, which stands for one building with bad data among
// good ones.
class BrokenModule : public ABuildingModule {
public:
    static void Describe(Engine::TypeBuilder<BrokenModule>& type) { type.Base<ABuildingModule>(); }
    std::string UniqueID() const override { return "BrokenModule"; }
    void Initialize(BuildingDefinition&) override { throw std::runtime_error("It is broken"); }
};
// Describes the type to the engine before the tests run, so that JSON can name it in "$type". The
// other fakes below do the same.
static const Engine::Described<BrokenModule> broken;

// Takes the place of the normal claimer in one test, to make a payout fail after the claim has
// begun.
struct BrokenClaimer : Orvo::Rewards::ARewardClaimer<Orvo::Rewards::CurrencyIntRewardInstance> {
    static void Describe(Engine::TypeBuilder<BrokenClaimer>&) {}
    bool Claim(Orvo::Rewards::CurrencyIntRewardInstance&, Orvo::Rewards::ClaimResultContext&) override { throw std::runtime_error("It is broken"); }
};
static const Engine::Described<BrokenClaimer> brokenClaimer;

class GateRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<GateRequirement>& type) { type.Base<ABoolRequirement>(); }
    // Static, so a test can switch requirements that were created from JSON and that it has no
    // pointer to. The value outlives a test, so each test that uses it sets it to false first.
    static inline bool isOpen = false;
    // Nothing is announced when isOpen changes. Tests dispatch the signal of the shared definition
    // themselves and so decide when the change is noticed.
    void RegisterListeners() override {}
    void UnregisterListeners() override {}

protected:
    bool GetValue() const override { return isOpen; }
};
static const Engine::Described<GateRequirement> gate;

class MemberRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<MemberRequirement>& type) { type.Base<ABoolRequirement>(); }
    // Stores the value before it dispatches, so listeners that evaluate the requirement see the
    // new state. An instance must have registered its listeners before, because the signal pointer
    // is null until then.
    static void Set(bool isMember) {
        _isMember = isMember;
        _changed->Dispatch();
    }
    // Remembers the signal of the instance that registered last; Set reaches that one alone.
    void RegisterListeners() override { _changed = &StateChangedSignal(); }
    void UnregisterListeners() override {}

protected:
    bool GetValue() const override { return _isMember; }

private:
    static inline bool _isMember = false;
    static inline Engine::Signal<>* _changed = nullptr;
};
static const Engine::Described<MemberRequirement> member;

// The listener below acts inside the payment, when the coins are already gone but the call that
// took them has not returned. The state must by then forbid a second start.
TEST_F(Base, ChargesOnceAndBuildsWhileTheGameIsClosed) {
    EXPECT_TRUE(map->IsUnlocked());
    EXPECT_EQ(map->GetTotalBuildingLevel(), 1) << "The tower is free, and the broken building is ignored";
    EXPECT_FALSE(IsBadgeOn());
    // 70 coins cover the construction for 30 and leave 40, enough for two upgrades at 20. A
    // purchase that is wrongly charged twice would therefore show in the balance rather than fail
    // for lack of money.
    Money().AddCurrency({coins, 70});
    EXPECT_TRUE(IsBadgeOn());
    // A listener of the payment tries to start the construction again.
    Money().GetCurrencyPocket(coins)->SignalOnCurrencyChange.AddListener(
        [&](Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) {
            Construction().TryStartConstruction(true);
            Upgrading().TryStartUpgrade(true);
        });
    Construction().TryStartConstruction(true);
    EXPECT_EQ(Balance(coins), 40);
    // 40 coins are left, but the mill is under construction and offers nothing to buy.
    EXPECT_FALSE(IsBadgeOn());
    // Gives changes that are saved at the end of the frame the chance to be written before the
    // restart reads them.
    Frame();
    Restart();
    EXPECT_EQ(Construction().CurrentState(), ConstructionState::UnderConstruction);
    wallClock -= 24h * 365;  // the clock was a year ahead and is corrected
    Restart();
    EXPECT_EQ(Construction().CurrentState(), ConstructionState::UnderConstruction);
    // Eleven minutes on the corrected clock cover the full ten of the construction. The player
    // must not wait for the year by which the clock was wrong.
    wallClock += 11min;
    Restart();
    EXPECT_EQ(Construction().CurrentState(), ConstructionState::Constructed);
    EXPECT_EQ(Upgrading().CurrentLevel(), 1);

    Upgrading().TryStartUpgrade(true);
    // The 20 coins left after the first call would pay for this one as well, so it has to be
    // refused because an upgrade is running.
    Upgrading().TryStartUpgrade(true);
    EXPECT_EQ(Balance(coins), 20);
    Later(-24h);
    EXPECT_EQ(Upgrading().CurrentLevel(), 1) << "The clock was turned back";
    Frame();
    Restart();
    EXPECT_EQ(Upgrading().CurrentLevel(), 1);
    // One full hour from the corrected time is enough. The day by which the clock went back is not
    // added to the wait.
    Later(1h);
    EXPECT_EQ(Upgrading().CurrentLevel(), 2);
    // Level 2 of the mill and level 1 of the tower.
    EXPECT_EQ(map->GetTotalBuildingLevel(), 3);
    Frame();
    Restart();
    EXPECT_EQ(Upgrading().CurrentLevel(), 2);
}

// The save then says that something is paid and in progress, but no timer would ever finish it.
// Loading must complete it at once, for the construction as well as for the upgrade.
TEST_F(Base, CompletesPaidConstructionIfItsTimerIsLost) {
    Money().AddCurrency({coins, 100});
    Construction().TryStartConstruction(true);
    AGame::Service<Orvo::Timer::ITimerManager>()->Clear();
    Frame();
    Restart();
    EXPECT_EQ(Upgrading().CurrentLevel(), 1);
    Upgrading().TryStartUpgrade(true);
    AGame::Service<Orvo::Timer::ITimerManager>()->Clear();
    Frame();
    Restart();
    EXPECT_EQ(Upgrading().CurrentLevel(), 2);
}

TEST_F(Base, ChecksAPurchaseAgainAfterTheConfirmation) {
    BuildMill();
    Shopkeeper shop;
    // Registered only after BuildMill, whose payment must go through without a question. From here
    // on each paid action waits for an answer.
    AGame::RegisterService<Orvo::Currencies::IShopping>(&shop);
    // The balance is 0, so the price of 20 cannot be paid and the shop for the missing currency
    // opens instead of a question.
    Upgrading().TryStartUpgrade(true);
    EXPECT_EQ(shop.opened, "coins ");
    Money().AddCurrency({coins, 100});
    Money().AddCurrency({gems, 100});
    auto answer = [&](Shopkeeper::Answer answer = Shopkeeper::Answer::Confirmed) {
        // Takes the waiting questions out first. A question that is asked in reaction to an answer
        // goes into the emptied queue and stays open for the next call.
        auto waiting = std::exchange(shop.answers, {});
        for (auto& question : waiting) question.Set(answer);
        Frame();
    };
    Upgrading().TryStartUpgrade(true);
    answer(Shopkeeper::Answer::Denied);
    EXPECT_EQ(Balance(coins), 100);
    // Both calls are accepted because nothing has been charged yet, so two questions wait. The
    // first confirmation takes 20 of 100 coins; the second must find the upgrade already running.
    Upgrading().TryStartUpgrade(true);
    Upgrading().TryStartUpgrade(true);
    answer();
    EXPECT_EQ(Balance(coins), 80) << "Two confirmations must charge only once";

    wallClock += 1s;
    // 59 minutes and 59 seconds remain, and a full minute costs one gem.
    EXPECT_EQ(Upgrading().CurrentSkipCost().Value(), 59) << "Part of a minute is free";
    Upgrading().TrySkipUpgrade();
    // The player hesitates for 20 minutes. At the confirmation 39 minutes and 59 seconds remain,
    // so 39 gems are charged and not the 59 that were asked for: 100 - 39 = 61.
    wallClock += 20min;
    answer();
    EXPECT_EQ(Balance(gems), 61);
    Frame();
    EXPECT_EQ(Upgrading().CurrentLevel(), 2);

    Upgrading().TryStartUpgrade(true);
    answer();
    // This question stays open while the upgrade from level 2, which takes two hours, ends by
    // itself.
    Upgrading().TrySkipUpgrade();
    Later(3h);
    EXPECT_EQ(Upgrading().CurrentLevel(), 3);
    answer();
    EXPECT_EQ(Balance(gems), 61) << "The upgrade was completed before the confirmation";
    // The shop is a local object, so the registration must end before it is destroyed.
    AGame::UnregisterService<Orvo::Currencies::IShopping>(&shop);
}

TEST_F(Base, SumsUpTheStatBonusesOfItsBuildings) {
    Wanderer wanderer;
    AGame::Service<Orvo::Modifiers::ModifierManager>()->AddReceiver(wanderer);
    // 100 of its own and 7 from the tower. The mill adds 10 at level 1 and 20 at level 2, which
    // gives the 117 and 127 below.
    EXPECT_EQ(wanderer.MaxHealth(), 107);
    BuildMill();
    EXPECT_EQ(wanderer.MaxHealth(), 117);
    Upgrading().TryStartUpgrade(false);
    Later(1h);
    EXPECT_EQ(wanderer.MaxHealth(), 127);
    // The manager must let go of the receiver before this local object goes out of scope.
    AGame::Service<Orvo::Modifiers::ModifierManager>()->RemoveReceiver(wanderer);
}

TEST_F(Base, EarnsCurrencyWhileTheGameIsClosed) {
    EXPECT_FALSE(Earnings().IsClaimable());
    BuildMill();
    auto amount = [this] { return Earnings().GetDataForRewardEntry(*Earnings().Rewards().front()).CurrentAmount; };
    // The storage holds 8 intervals of 10 coins, which makes 80.
    EXPECT_EQ(amount(), 40) << "Half of the storage is filled at the start";
    wallClock += 2h;
    Restart();
    EXPECT_EQ(amount(), 60);
    // A week would bring far more than fits, so the amount stops at 80.
    wallClock += 24h * 7;
    Restart();
    EXPECT_EQ(amount(), 80);
    EXPECT_TRUE(Earnings().IsAllGenerated());
    EXPECT_FALSE(AGame::Service<Orvo::Timer::ITimerManager>()->GetActiveTimerInfo("mill_OfflineEarnings_GenInterval"))
        << "A full storage has no timer";

    int before = Balance(coins);
    Orvo::Rewards::IGlobalRewardClaimer::Result result;
    Orvo::Rewards::Reward claimed;
    // Tries to claim again while the coins of the first claim are being paid. The storage must
    // already count as taken, or the 80 coins would be paid twice.
    Money().GetCurrencyPocket(coins)->SignalOnCurrencyChange.AddListener(
        [&](Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) {
            Orvo::Rewards::IGlobalRewardClaimer::Result other;
            Orvo::Rewards::Reward more;
            EXPECT_FALSE(Earnings().ClaimAllRewardsSilent(other, more));
        });
    EXPECT_TRUE(Earnings().ClaimAllRewardsSilent(result, claimed));
    EXPECT_EQ(Balance(coins), before + 80);
    EXPECT_FALSE(Earnings().ClaimAllRewardsSilent(result, claimed));
    Frame();
    Restart();
    EXPECT_EQ(Balance(coins), before + 80);
    EXPECT_EQ(amount(), 0);
    int changes = 0;
    Earnings().StateChanged.AddListener([&] { ++changes; });
    // Three intervals pass in one jump. They are booked together, so listeners hear of one change
    // and not of three.
    Later(3h);
    EXPECT_EQ(amount(), 30);
    EXPECT_EQ(changes, 1);
    // The 30 coins not yet claimed are lost, and counting begins anew at the corrected time: one
    // hour later there are 10.
    wallClock -= 24h;
    Restart();
    EXPECT_EQ(amount(), 0) << "The clock was turned back";
    Later(1h);
    EXPECT_EQ(amount(), 10);
}

// An interrupted claim must neither pay twice nor leave the generation stopped. The storage was
// full and had no interval timer, so earning has to start again after the restart.
TEST_F(Base, ContinuesToEarnIfItIsDestroyedDuringAClaim) {
    BuildMill();
    Later(24h);
    ClaimAndClose();
    EXPECT_FALSE(Earnings().IsClaimable());
    Later(2h);
    EXPECT_EQ(Earnings().GetDataForRewardEntry(*Earnings().Rewards().front()).CurrentAmount, 20);
    ClaimAndClose();
    // An empty storage needs all 8 intervals of an hour; the timer runs one second longer.
    EXPECT_EQ(AGame::Service<Orvo::Timer::ITimerManager>()->GetRemainingTimeSpan("mill_OfflineEarnings_GenFull"), 8h + 1s);
}

TEST_F(Base, EarnsAgainIfAnUpdateRemovesWhatTheFullStoreContains) {
    BuildMill();
    Later(24h);
    ASSERT_TRUE(Earnings().IsAllGenerated());
    std::string mill = Engine::Content::Read("data/mill").dump();
    // Amounts are saved under the ID of their entry, so the renamed entry starts empty. The
    // pattern has no space after the colon: it fits the compact text from dump, not the spaced
    // text that WriteMill wrote.
    Write("data/mill", std::regex_replace(mill, std::regex(R"("id":"c")"), R"("id":"new")"));
    Engine::Assets::Forget();
    Restart();
    // The saved 80 coins belong to an ID that the data no longer know. They must not be offered,
    // nor block the storage as if it were full, but they stay in the save.
    EXPECT_FALSE(Earnings().IsClaimable());
    Later(3h);
    EXPECT_EQ(Earnings().GetDataForRewardEntry(*Earnings().Rewards().front()).CurrentAmount, 30);
    Write("data/mill", mill);
    Engine::Assets::Forget();
    Restart();
    EXPECT_EQ(Earnings().GetDataForRewardEntry(*Earnings().Rewards().front()).CurrentAmount, 80) << "An older version still knows them";
}

// The mill has level 0 before it is built, and the function 5 * level + 5 would then give 5 per
// hour, or 40 in the storage. The display must count with level 1, which gives 80.
TEST_F(Base, ShowsBeforeTheConstructionHowMuchTheFirstLevelHolds) {
    auto most = [this] { return Earnings().GetDataForRewardEntry(*Earnings().Rewards().front()).MaxAmount; };
    int before = most();
    BuildMill();
    EXPECT_EQ(before, most());
}

TEST_F(Base, RaisesTheEarningLimitWhenItsRequirementIsMet) {
    BuildMill();
    auto amount = [this] { return Earnings().GetDataForRewardEntry(*Earnings().Rewards().front()).CurrentAmount; };
    // The multiplier 1.5 raises the limit from 8 to 12 intervals. Four were filled at the start,
    // so 8 hours remain.
    MemberRequirement::Set(true);
    EXPECT_EQ(AGame::Service<Orvo::Timer::ITimerManager>()->GetRemainingTimeSpan("mill_OfflineEarnings_GenFull"), 8h + 1s)
        << "4 of 12 hours were a present";
    MemberRequirement::Set(false);
    // With the 4 intervals from the start this makes 14, more than either limit: 8 hold 80 coins
    // and 12 hold 120.
    Later(10h);
    EXPECT_EQ(amount(), 80);
    MemberRequirement::Set(true);
    EXPECT_EQ(amount(), 120) << "It was full, and goes on";
    // Also puts the static value back to false for the tests that follow.
    MemberRequirement::Set(false);
    EXPECT_TRUE(Earnings().IsAllGenerated());
    EXPECT_EQ(amount(), 120) << "Nothing is taken back";
}

TEST_F(Base, NotifiesWhenNoMoreSkipsAreAvailableToday) {
    Write("data/tower", R"({"$type": "BuildingDefinition", "uniqueID": "tower", "modules": [{"$type": "SkipGenerationWithAdModule"},
        {"$type": "CurrencyGeneratorModule", "currencyAmount": {"currency": "data/gems", "levelData": [{"level": 1, "increment": 3}]},
            "upgrades": [{"generationTime": "01:00:00", "storageLimit": 4}]}, {"$type": "UpgradingModule"}, {"$type": "ConstructionModule", "autoConstr": true}]})");
    Restart();
    auto& skip = *Engine::Assets::Load<BuildingDefinition>("data/tower")->TryGetBuildingModule<SkipGenerationWithAdModule>();
    bool isShown = skip.IsSkipAvailable();
    EXPECT_TRUE(isShown);
    // Asks again inside the signal, as a button would. The skip must be booked before the signal
    // is sent, or the button would stay visible.
    skip.StateChanged.AddListener([&] { isShown = skip.IsSkipAvailable(); });
    skip.TrySkipNow();
    // The storage has room for 4 portions and holds fewer, so the used skip of the day is the
    // reason, not a full storage.
    EXPECT_FALSE(isShown) << "The button would do nothing";
    Frame();
    Restart();
    EXPECT_FALSE(Engine::Assets::Load<BuildingDefinition>("data/tower")->TryGetBuildingModule<SkipGenerationWithAdModule>()->IsSkipAvailable());
}

// A generator that makes 3 gems per hour and stores up to 4 portions.
TEST_F(Base, GeneratesRewardsUpToTheStorageLimit) {
    // Here more follows the list of upgrades in the CurrencyGeneratorModule, and again must begin
    // with a comma. The function also restarts, so references to modules from before must be
    // fetched again.
    auto write = [this](const std::string& more) {
        Write(
            "data/tower",
            fmt::format(
                R"({{"$type": "BuildingDefinition", "uniqueID": "tower", "modules": [{{"$type": "SkipGenerationWithCurrencyModule", "currency": "data/coins"}},
            {{"$type": "CurrencyGeneratorModule", "currencyAmount": {{"currency": "data/gems", "levelData": [{{"level": 1, "increment": 3}}]}},
                "upgrades": [{{"generationTime": "01:00:00", "storageLimit": 4}}]{}}}, {{"$type": "UpgradingModule"}}, {{"$type": "ConstructionModule", "autoConstr": true}}]}})",
                more));
        Restart();
    };
    write("");
    auto mine = []() -> CurrencyGeneratorModule& {
        return *Engine::Assets::Load<BuildingDefinition>("data/tower")->TryGetBuildingModule<CurrencyGeneratorModule>();
    };
    EXPECT_EQ(mine().GeneratedStorageCount(), 1) << "The first portion is free";
    // The first hour adds a portion; the other 30 minutes count towards the next one.
    Later(90min);
    EXPECT_EQ(mine().GeneratedStorageCount(), 2);
    EXPECT_TRUE(mine().TryClaimReward(0));
    // One portion is left after the claim, so index 1 is out of range and must be refused without
    // a payment.
    EXPECT_FALSE(mine().TryClaimReward(1));
    EXPECT_EQ(Balance(gems), 3);
    Frame();
    // One portion is stored and at most 2 may be added while the game is closed, so a whole day
    // leads to 3, although 4 would fit.
    write(R"(, "limitBackgroundGeneration": true, "limitBackgroundGenerationCount": 2)");
    wallClock += 24h;
    Restart();
    EXPECT_EQ(mine().GeneratedStorageCount(), 3);
    EXPECT_EQ(mine().RemainingGenerationTime(), Orvo::TimeSpan(30min)) << "The generation interval must not restart";
    wallClock -= 48h;
    Restart();
    EXPECT_EQ(mine().GeneratedStorageCount(), 3) << "The clock was turned back";
    EXPECT_EQ(mine().RemainingGenerationTime(), Orvo::TimeSpan(1h));

    Money().AddCurrency({coins, 10});
    auto& skip = *Engine::Assets::Load<BuildingDefinition>("data/tower")->TryGetBuildingModule<SkipGenerationWithCurrencyModule>();
    // No frame runs, so the portion is due but not yet booked. A skip sold now would cost coins
    // for nothing.
    wallClock += 1h;
    EXPECT_FALSE(skip.IsSkipAvailable()) << "The portion is already finished";
    wallClock -= 1h;
    skip.TrySkipNow();
    // The first call costs 2 of the 10 coins; the second must change nothing.
    skip.TrySkipNow();
    Later(0s);
    EXPECT_EQ(Balance(coins), 8);
    EXPECT_EQ(mine().GeneratedStorageCount(), 4);
    EXPECT_FALSE(mine().IsGenerationInProgress()) << "All places are full";

    Orvo::Rewards::IGlobalRewardClaimer::Result result;
    Orvo::Rewards::Reward claimed;
    int reported = 0;
    AGame::GlobalEventAggregator().Register<CurrencyGeneratorClaimedEvent>([&](const auto& event) { reported = event.TotalCurrencyInInventory; });
    EXPECT_TRUE(mine().ClaimAllRewardsSilent(result, claimed));
    EXPECT_FALSE(mine().ClaimAllRewardsSilent(result, claimed));
    // The 3 gems from before and 4 portions of 3.
    EXPECT_EQ(Balance(gems), 15);
    EXPECT_EQ(reported, 15) << "Analytics contain the new balance";
    EXPECT_EQ(mine().RemainingGenerationTime(), Orvo::TimeSpan(1h));
    skip.TrySkipNow();
    EXPECT_EQ(Balance(coins), 8) << "Only one skip per day is allowed";
    Frame();
    write(R"(, "hasExpiration": true, "expirationTime": "02:00:00")");
    Later(1h);
    EXPECT_EQ(mine().GeneratedStorageCount(), 1);
    // Portions are made after 1, 2 and 3 hours. The first is then two hours old and gone, which
    // leaves 2.
    Later(2h);
    EXPECT_EQ(mine().GeneratedStorageCount(), 2) << "The first portion has expired";
    Later(1h);
    EXPECT_TRUE(mine().TryClaimReward(0));
    // Claiming index 0 moves the later portions forward, so index 0 is a different portion each
    // time. Timers are named after the place, so its time has to be set again. More than 90 of 120
    // minutes can be left only for the portion of the last hour.
    EXPECT_TRUE(mine().TryClaimReward(0));
    EXPECT_GT(AGame::Service<Orvo::Timer::ITimerManager>()->GetRemainingTimeSpan(mine().GetExpirationTimerId(0)), 90min)
        << "The place shows the time of the portion that has moved there";
}

// The badge module stands before the modules whose state it shows. It must still find the waiting
// rewards when a save is loaded, though those modules come later in the list.
TEST_F(Base, ShowsTheBadgeOfABuildingWhoseBadgeIsListedFirst) {
    Write("data/towerBadge", R"({"$type": "GlobalNotificationHolder"})");
    Write("data/tower", R"({"$type": "BuildingDefinition", "uniqueID": "tower", "modules": [
        {"$type": "BuildingNotificationHolderModule", "notificationHolder": "data/towerBadge"},
        {"$type": "ConstructionModule", "autoConstr": true}, {"$type": "UpgradingModule"},
        {"$type": "CurrencyGeneratorModule", "currencyAmount": {"currency": "data/gems", "levelData": [{"level": 1, "increment": 3}]},
            "upgrades": [{"generationTime": "01:00:00", "storageLimit": 4}]}]})");
    Restart();
    Later(1h);
    Restart();
    EXPECT_TRUE(Engine::Assets::Load<Orvo::NotificationIcons::GlobalNotificationHolder>("data/towerBadge")->OwnNotificationEnabled());
}

TEST_F(Base, AnUpgradeDoesNotChangeTheRunningGenerationTime) {
    Write("data/tower", R"({"$type": "BuildingDefinition", "uniqueID": "tower", "modules": [{"$type": "ConstructionModule", "autoConstr": true},
        {"$type": "UpgradingModule", "upgradeConfig": {"$type": "IncrementalUpgradingConfig", "maxLevel": 2}},
        {"$type": "CurrencyGeneratorModule", "currencyAmount": {"currency": "data/gems", "levelData": [{"level": 1, "increment": 3}]},
            "upgrades": [{"generationTime": "01:00:00", "storageLimit": 4}, {"generationTime": "03:00:00", "storageLimit": 4}]}]})");
    Restart();
    auto& tower = *Engine::Assets::Load<BuildingDefinition>("data/tower");
    auto& mine = *tower.TryGetBuildingModule<CurrencyGeneratorModule>();
    Later(30min);
    // Happens in the middle of an interval. The hour that began at level 1 ends after the next 30
    // minutes; the three hours of level 2 apply from the following portion.
    tower.TryGetBuildingModule<UpgradingModule>()->TryStartUpgrade(false);
    Later(30min);
    EXPECT_EQ(mine.CurrentLevel(), 2);
    EXPECT_EQ(mine.GeneratedStorageCount(), 2);
    EXPECT_EQ(mine.RemainingGenerationTime(), Orvo::TimeSpan(3h)) << "Only the next one takes longer";
}

TEST_F(Base, KeepsGeneratedRewardsIfClaimingFails) {
    // Replaces the economy with one whose claimer throws. The exception must end as a failed
    // claim, and both portions must remain for another try.
    Write(
        "templates/economy",
        R"({"components": [{"$type": "BaseCurrencyManager", "save": "data/wallets"}, {"$type": "GlobalRewardClaimer", "claimers": [{"$type": "BrokenClaimer"}]}]})");
    Write(
        "data/tower",
        R"({"$type": "BuildingDefinition", "uniqueID": "tower", "modules": [{"$type": "ConstructionModule", "autoConstr": true}, {"$type": "UpgradingModule"},
        {"$type": "CurrencyGeneratorModule", "currencyAmount": {"currency": "data/gems", "levelData": [{"level": 1, "increment": 3}]},
            "upgrades": [{"generationTime": "01:00:00", "storageLimit": 4}]}]})");
    Restart();
    auto& mine = *Engine::Assets::Load<BuildingDefinition>("data/tower")->TryGetBuildingModule<CurrencyGeneratorModule>();
    Later(1h);
    EXPECT_EQ(mine.GeneratedStorageCount(), 2);
    EXPECT_FALSE(mine.ClaimAllRewards());
    EXPECT_EQ(mine.GeneratedStorageCount(), 2);
}

// A manipulated save in the cloud can contain impossible values. The game must correct them.
TEST_F(Base, CorrectsImpossibleSaveValues) {
    Engine::JsonSerializer serializer;
    BuildMill();
    auto& data = Engine::Assets::Load<BuildingDefinition>("data/mill")->GetOrCreateDataModule<OfflineEarningsData>();
    // The result below is the 40 coins from the start and 10 for the hour. Neither negative number
    // may take anything away or delay the next coins.
    serializer.Populate(R"({"generatedIntervals": -1000000, "generatedAmounts": {"c": -5}})", data);
    Later(1h);
    EXPECT_EQ(Earnings().GetDataForRewardEntry(*Earnings().Rewards().front()).CurrentAmount, 50);
    auto& level = Engine::Assets::Load<BuildingDefinition>("data/mill")->GetOrCreateDataModule<BuildingUpgradeData>();
    // A mill that has been constructed has at least level 1, so loading raises the impossible
    // value to 1.
    serializer.Populate(R"({"lvl": -5})", level);
    Frame();
    Restart();
    EXPECT_EQ(Upgrading().CurrentLevel(), 1);
}

TEST_F(Base, KeepsLevelsOfANewerVersion) {
    BuildMill();
    Money().AddCurrency({coins, 200});
    Upgrading().TryStartUpgrade(true);
    Later(1h);
    // This is the step from level 2 to 3. It costs 40 coins, takes two hours and is still running
    // when the older data are loaded.
    Upgrading().TryStartUpgrade(true);
    Frame();
    // The limit of 1 lowers the level that is shown, but not the one that is saved. Levels that
    // were paid for come back with the limit of 4.
    WriteMill("", 1);
    Restart();
    EXPECT_EQ(Upgrading().CurrentLevel(), 1);
    Later(2h);  // the upgrade that the player has paid for ends in the older version
    EXPECT_EQ(Upgrading().CurrentLevel(), 1);
    WriteMill("");
    Restart();
    EXPECT_EQ(Upgrading().CurrentLevel(), 3);
    EXPECT_FALSE(Upgrading().IsUpgradeInProgress());
}

TEST_F(Base, KeepsTheDataOfUnknownModules) {
    BuildMill();
    auto* save = Engine::Assets::Load<MapBuildingVariable>("data/save");
    std::string text = *save->TrySerializeData();
    const std::string start = R"("dataModules":[)", data = start + R"({"$type":"OfALaterVersion","sails":4},)";
    // Puts the unknown module in front of the others in the last building of the save. The check
    // at the end looks for the same text, so its fields and its place must both survive loading
    // and saving.
    text.replace(text.rfind(start), start.size(), data);
    save->TryLoadDataFromExternalString(text, DirtyFlag::OnEndOfFrame);
    Frame();
    Restart();
    EXPECT_EQ(Upgrading().CurrentLevel(), 1);
    EXPECT_NE(Engine::Assets::Load<MapBuildingVariable>("data/save")->TrySerializeData()->find(data), std::string::npos);
}

TEST_F(Base, AppliesRemoteChangesToBuildings) {
    auto& mill = *Engine::Assets::Load<BuildingDefinition>("data/mill");
    auto* construction = &Construction();
    Engine::JsonSerializer serializer;
    // Keys that name a module change that module in place, so pointers to it stay valid. A key
    // without a matching module adds one, for which "$type" is needed.
    serializer.Populate(R"({"modules": {"ConstructionModule": {"autoConstr": true}, "TalentModule": {"$type": "TalentBuildingModule"}}})", mill);
    EXPECT_EQ(&Construction(), construction);
    EXPECT_EQ(construction->ConstructionCost().size(), 1u) << "Fields that the data don't contain stay unchanged";
    EXPECT_NE(mill.TryGetBuildingModule<TalentModule>(), nullptr);
    EXPECT_NE(serializer.Write(mill).find(R"("autoConstr":true)"), std::string::npos);
}

TEST_F(Base, UnlocksAndUpgradesTalentsByBuildingLevel) {
    for (auto [id, bonus] : {std::pair("strong", 5), {"late", 100}}) {
        Write("data/"s + id, fmt::format(R"({{"$type": "ModifierTalentDefinition", "uniqueID": "{}", "modifier":
            {{"$type": "FloatLevelableModifierTemplate<MaxHealthModifier>", "type": "Flat", "levelData": [{{"level": 1, "increment": {}}}]}}}})",
                                         id, bonus));
    }
    Write("data/tower", R"({"$type": "BuildingDefinition", "uniqueID": "tower", "modules": [{"$type": "ConstructionModule", "autoConstr": true},
        {"$type": "UpgradingModule"}, {"$type": "TalentModule", "upgradeCost": [{"currency": "data/coins", "amount": 10}, {"currency": "data/coins", "amount": 20}],
        "talents": [{"talent": "data/strong", "unlockAtLevel": 1}, {"talent": "data/late", "unlockAtLevel": 2}]}]})");
    Restart();
    auto school = []() -> TalentModule& { return *Engine::Assets::Load<BuildingDefinition>("data/tower")->TryGetBuildingModule<TalentModule>(); };
    auto strong = []() -> ASkinTalentDefinition& { return *Engine::Assets::Load<ASkinTalentDefinition>("data/strong"); };
    Wanderer wanderer;
    AGame::Service<Orvo::Modifiers::ModifierManager>()->AddReceiver(wanderer);
    // The strong talent gives 5 at its first level, for free. The late one needs tower level 2, so
    // its 100 must be missing.
    EXPECT_EQ(wanderer.MaxHealth(), 105);
    EXPECT_FALSE(school().TryUpgradeTalent(strong()));
    // Two prices make three levels: 10 and 20 coins lead to level 3, which gives 3 * 5 = 15
    // health, and 5 coins are left.
    Money().AddCurrency({coins, 35});
    EXPECT_TRUE(school().IsNotificationEnabled());
    EXPECT_TRUE(school().TryUpgradeTalent(strong()));
    EXPECT_TRUE(school().TryUpgradeTalent(strong()));
    EXPECT_FALSE(school().TryUpgradeTalent(strong())) << "It is at its highest level";
    EXPECT_EQ(wanderer.MaxHealth(), 115);
    EXPECT_EQ(Balance(coins), 5);
    AGame::Service<Orvo::Modifiers::ModifierManager>()->RemoveReceiver(wanderer);
    Frame();
    Restart();
    EXPECT_EQ(school().GetTalentLevel(strong()), 3);

    Engine::Json tower = Engine::Content::Read("data/tower");
    // Raises the level for the talent in the list at index 0 above the tower's level 1. New
    // players would have to wait for it, but bought levels keep it active.
    tower["modules"][2]["talents"][0]["unlockAtLevel"] = 2;
    Write("data/tower", tower.dump());
    Restart();
    EXPECT_EQ(school().GetActiveTalents(), std::vector{&strong()}) << "The player has paid for it";
}

TEST_F(Base, SkipsEachFurtherMinuteForLess) {
    // The price is the number of minutes to the power of 0.5, rounded down: 60 minutes cost 7 gems
    // (7.7), and the last 9 cost 3.
    Write("data/base", R"({"$type": "MapBuildingConfig", "skipPriceExponent": 0.5})");
    Restart();
    BuildMill();
    Money().AddCurrency({coins, 20});
    Upgrading().TryStartUpgrade(true);
    EXPECT_EQ(Upgrading().CurrentSkipCost().Value(), 7);
    Later(51min);
    EXPECT_EQ(Upgrading().CurrentSkipCost().Value(), 3);
}

TEST_F(Base, NotifiesOnceWhenTheMapIsUnlocked) {
    GateRequirement::isOpen = false;
    Write("data/shared", R"({"$type": "SharedRequirementDefinition", "uniqueID": "shared", "requirement": {"$type": "GateRequirement"}})");
    Write("data/base", R"({"$type": "MapBuildingConfig", "unlockReq": {"$type": "SharedRequirement", "definition": "data/shared"}})");
    Restart();
    MapUnlockedRequirement isMapOpen;
    int told = 0;
    isMapOpen.StateChangedSignal().AddListener([&] { ++told; });
    isMapOpen.RegisterListeners();
    EXPECT_FALSE(isMapOpen.Evaluate());
    auto* shared = Engine::Assets::Load<Orvo::Unlockables::SharedRequirementDefinition>("data/shared");
    // The first pass dispatches with the gate closed, the second with it open, and the third
    // repeats the signal without a change. Only the second may unlock the map and tell the
    // listener.
    for (int i = 0; i < 3; ++i) {
        shared->StateChangedSignal()->Dispatch();
        EXPECT_EQ(map->IsUnlocked(), i > 0);
        GateRequirement::isOpen = true;
    }
    EXPECT_TRUE(isMapOpen.Evaluate());
    EXPECT_EQ(told, 1);
    EXPECT_EQ(Construction().CurrentState(), ConstructionState::ReadyForConstruction);
}

TEST_F(Base, KeepsOtherListenersOfASharedRequirementWhenUnlocked) {
    GateRequirement::isOpen = false;
    Write("data/shared", R"({"$type": "SharedRequirementDefinition", "uniqueID": "shared", "requirement": {"$type": "GateRequirement"}})");
    WriteMill(R"(, "unlockRequirement": {"$type": "SharedRequirement", "definition": "data/shared"})");
    // The constructor has already loaded a mill without this requirement. Another save ID keeps
    // that state from deciding whether the mill is locked.
    Write("data/save", R"({"$type": "MapBuildingVariable", "saveID": "another", "dataContainerDefinition": "data/progress"})");
    Restart();
    EXPECT_EQ(Construction().CurrentState(), ConstructionState::Locked);
    int told = 0;
    auto* shared = Engine::Assets::Load<Orvo::Unlockables::SharedRequirementDefinition>("data/shared");
    shared->StateChangedSignal()->AddListener([&] { ++told; });
    GateRequirement::isOpen = true;
    // The mill needs the signal no longer once it is unlocked. When it stops listening, the
    // listener of this test must stay, even though that happens during the dispatch.
    shared->StateChangedSignal()->Dispatch();
    EXPECT_EQ(Construction().CurrentState(), ConstructionState::ReadyForConstruction);
    EXPECT_EQ(told, 1);
    shared->StateChangedSignal()->Dispatch();
    EXPECT_EQ(told, 2);
}

// An entry describes the step from its level to the next. Steps to 5 and 10 are breakthroughs with
// their own prices, 1000 and 2000; the other steps cost 10 times the level, and each lasts as many
// minutes as its level.
TEST(UpgradingConfig, UsesSeparatePricesForBreakthroughs) {
    IncrementalUpgradingConfig config;
    Engine::JsonSerializer().Populate(
        R"({"maxLevel": 10, "hasBreakthrough": true, "upgradeTime": {"levelData": [{"level": 1, "increment": {"TimeSpan": "00:01:00"}}]},
        "costs": [{"levelData": [{"level": 1, "increment": 10}]}], "breakthroughCosts": [{"levelData": [{"level": 1, "increment": 1000}]}]})",
        config);
    for (auto [level, cost] : {std::pair(1, 10), {3, 30}, {4, 1000}, {5, 50}, {9, 2000}}) {
        auto entry = config.TryGetEntryForLevel(level);
        EXPECT_EQ(entry->Costs.front().Value(), cost) << level;
        EXPECT_EQ(Orvo::TimeSpan(entry->BuildTime), std::chrono::minutes(level));
    }
    // There is no step from 0, which is the construction, nor from the highest level, 10.
    EXPECT_FALSE(config.TryGetEntryForLevel(0));
    EXPECT_FALSE(config.TryGetEntryForLevel(10));
}

TEST_F(Base, RemindsOfAllConstructionsAndUpgrades) {
    Write("data/reminder",
          R"({"$type": "TimerSyncedNotificationPreset", "title": {"fallback": "Done"}, "text": {"fallback": "Done"}, "timerIDs": ["x"]})");
    Write("data/base", R"({"$type": "MapBuildingConfig", "reminder": "data/reminder"})");
    Restart();
    // Asks the preset as if its notification were being planned again. Without a schedule the
    // result is zero, which stands for no reminder.
    auto remainingTime = [] {
        Orvo::Notifications::LocalNotificationPreset::CustomData data;
        auto schedule = Engine::Assets::Load<Orvo::Notifications::TimerSyncedNotificationPreset>("data/reminder")->OnRescheduleRequest(data);
        return schedule ? Orvo::TimeSpan(schedule->FirstTriggerAfterTime) : Orvo::TimeSpan::zero();
    };
    EXPECT_EQ(remainingTime(), 0min);
    // The timer "x" in the preset is never started here, so the 10 and 60 minutes can only come
    // from the timers of the mill, which the base adds to the reminder.
    Construction().TryStartConstruction(false);
    EXPECT_EQ(remainingTime(), 10min);
    Later(10min);
    Upgrading().TryStartUpgrade(false);
    EXPECT_EQ(remainingTime(), 60min);
}

}  // namespace
}  // namespace Entities::Buildings
