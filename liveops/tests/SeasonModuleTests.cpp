/*
 * Checks what modules do during and after a season: pay for leftover currency, send letters,
 * trigger sales, schedule notifications, run timers and keep data. A test writes its season as
 * JSON, calls Restart to build the game from it, moves the time and compares balances, letters or
 * states. Later lets time pass while the game runs, whereas a change of wallClock followed by
 * Restart stands for a game that was closed meanwhile. What a season needs must be written before
 * that Restart.
 */
#include "engine/types/Type.h"
#include "framework/core/presentation/Toggles.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/stats/unlockables/ManualToggleRequirement.h"
#include "framework/stats/unlockables/SharedRequirement.h"
#include "liveops/offers/IBaseOffer.h"
#include "liveops/seasons/SeasonController.h"
#include "liveops/seasons/SeasonNotifications.h"
#include "liveops/seasons/modules/PersistenceProviderModule.h"
#include "liveops/seasons/modules/SeasonCompensation.h"
#include "liveops/seasons/modules/SeasonTabs.h"
#include "liveops/tests/SeasonsTest.h"
#include "services/news/NewsComponents.h"
#include "services/news/NewsManager.h"

namespace Orvo::Seasonality {
namespace {

using namespace std::literals;
using std::chrono::days;

// An entry that the persistence test stores under a module ID. Saved makes the stage part of the
// save data, so it can be read back after a restart.
struct BestStage : APersistenceProviderEntry {
    static void Describe(Engine::TypeBuilder<BestStage>& type) { type.Saved<&BestStage::stage>(); }
    int stage = 0;
};
const Engine::Described<BestStage> bestStage;

struct Desk : Engine::Component {
    static void Describe(Engine::TypeBuilder<Desk>& type) { type.Field<&Desk::task>(); }
    std::shared_ptr<TaskQueue::AQueueableTask> task;
};
const Engine::Described<Desk> desk;

class SeasonModuleTest : public SeasonsTest {
protected:
    // A season of two days from 1 January on.
    void WriteFair(const std::string& modules) {
        WriteSeason("fair", R"({"$type": "UniqueSeasonPreset", "id": "fair", "start": "2026-01-01T00:00:00Z", "duration": "2.00:00:00"})", modules);
    }
    // Builds the JSON of a currency module of the given type. It pays 5 coins for a gem and leaves
    // a balance of 1 gem, so 30 gems bring 150 coins. The text in more is put between two fields
    // and must end with a comma. This name hides SeasonsTest::Money, so calls to that one have to
    // name the base class.
    static std::string Money(const std::string& type, const std::string& more = "") {
        return R"({"$type": ")" + type + R"(", "id": "data/diary", )" + more +
               R"("currencies": [{"currency": "data/gems", "compensateOnReset": true, "resetToAmount": 1,
            "compensation": {"records": [{"preset": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 5}}]}}]})";
    }
    void Give(int count) { SeasonsTest::Money().AddCurrency({gems, static_cast<double>(count)}); }
    // Replaces the template of the managers by one with a news manager. It only writes files, so a
    // Restart must follow before letters can be sent.
    void BringLetters() {
        Write("data/newsSave", R"({"$type": "NewsDataVariable", "saveID": "news", "dataContainerDefinition": "data/progress"})");
        Write("data/letter", R"({"$type": "WindowDefinition", "ID": "letter"})");
        Write("data/news", R"({"$type": "NewsConfig", "window": "data/letter"})");
        Write(
            "templates/seasons",
            R"({"components": [{"$type": "LocalTimerManager", "updateInterval": 1}, {"$type": "NewsManager", "newsData": "data/newsSave", "config": "data/news"},
            {"$type": "SeasonalityManager", "data": "data/seasonsSave"}]})");
    }
    // Lets a season end with 30 gems left. Returns the task that compensates them.
    TaskQueue::AQueueableTask& LeaveGemsToATask() {
        WriteFair(Money("ResetCurrencyOnSeasonEndModule", R"("clearManually": true, "compensationAvailableDuration": "0.00:00:00", )"));
        Write("data/window", R"({"$type": "WindowDefinition", "ID": "end"})");
        Write(
            "templates/desk",
            R"({"components": [{"$type": "Desk", "task": {"$type": "TryClearSeasonCurrenciesAndCompensate", "compensationWindow": "data/window"}}]})");
        Restart();
        // The Desk component owns the task through its shared_ptr, so the returned reference is
        // valid only as long as the instantiated object lives.
        auto& task = *Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/desk")).GetComponent<Desk>()->task;
        Give(30);
        Later(days(2));
        return task;
    }
    static const std::vector<News::Letter>& Letters() { return Core::AGame::Service<News::NewsManager>()->NewsInstances(); }
    SeasonModuleID* ID() { return Engine::Assets::Load<SeasonModuleID>("data/diary"); }
};

// The game may be killed at any moment, so the compensation and the record that it was paid must be in the same save.
TEST_F(SeasonModuleTest, CompensatesRemainingCurrencyOnce) {
    WriteFair(Money("ResetCurrencyOnSeasonEndModule"));
    Restart();
    Give(30);
    Frame();
    wallClock += days(3);
    Restart();
    EXPECT_EQ(Balance(gems), 1);
    EXPECT_EQ(Balance(coins), 150);
    Give(20);  // from a reward that the player claimed after the season's end
    // The first pass pays for the 20 new gems only: 150 + 20 * 5 = 250. The gem that the reset
    // left isn't paid again. The second pass finds nothing new, so both balances must stay as they
    // are.
    for (int i = 0; i < 2; ++i) {
        Frame();
        wallClock += days(10);
        Restart();
        EXPECT_EQ(Balance(gems), 1);
        EXPECT_EQ(Balance(coins), 250);
    }
}

// A reset lowers the balance just as a purchase does. The listener sums the counted part of the
// changes, which must stay 0 although 29 gems go.
TEST_F(SeasonModuleTest, DoesNotCountRemovedCurrencyAsSpent) {
    WriteFair(Money("ResetCurrencyOnSeasonEndModule"));
    Restart();
    Give(30);
    double spent = 0;
    SeasonsTest::Money().GetCurrencyPocket(gems)->SignalOnCurrencyChange.AddListener(
        [&](Currencies::CurrencyPocket&, const Currencies::CurrencyChange& change) { spent -= change.Counted; });
    Later(days(2));
    EXPECT_EQ(Balance(gems), 1);
    EXPECT_EQ(spent, 0);
}

// Runs start every 22 days, 2 of the season and 20 of cooldown. The first move therefore reaches
// run 1 on 23 January, and the way back makes run 0 current again after it has already ended once.
// Its second end on 3 January must still pay.
TEST_F(SeasonModuleTest, CompensatesTheCurrentSeasonIfTheClockWasAhead) {
    WriteSeason(
        "race",
        R"({"$type": "PeriodicSeasonPreset", "id": "race", "start": "2026-01-01T00:00:00Z", "duration": "2.00:00:00", "cooldown": "20.00:00:00"})",
        Money("ResetCurrencyOnSeasonEndModule"));
    Restart();
    Later(days(22));
    wallClock -= days(22);
    Restart();
    // Sets the exact balance, so that whatever the first end left doesn't change the expected 150
    // coins.
    SeasonsTest::Money().SetCurrency({gems, 30});
    Later(days(3));
    EXPECT_EQ(Balance(gems), 1);
    EXPECT_EQ(Balance(coins), 150);
}

TEST_F(SeasonModuleTest, KeepsTheCurrencyIfTheModuleHasNoID) {
    WriteSeason("race", R"({"$type": "PeriodicSeasonPreset", "id": "race", "start": "2026-01-01T00:00:00Z"})",
                R"({"$type": "ResetCurrencyOnSeasonEndModule", "currencies": [{"currency": "data/gems"}]}, {"$type": "Diary", "id": "data/diary"})");
    Restart();
    Give(30);
    for (int i = 0; i < 3; ++i) Later(days(1));
    EXPECT_EQ(Balance(gems), 30);
    // Runs are numbered from 0 and last one day here. The start of race:3 proves that three runs
    // have really ended, so the unchanged balance isn't due to a season that stood still.
    EXPECT_NE(News().find("race:3 start"), std::string::npos);
}

TEST_F(SeasonModuleTest, TaskResetsTheCurrencyIfClearManuallyIsSet) {
    TaskQueue::AQueueableTask& task = LeaveGemsToATask();
    EXPECT_EQ(Balance(gems), 30);
    for (int i = 0; i < 2; ++i) {
        task.Execute({});
        EXPECT_EQ(Balance(gems), 1);
        EXPECT_EQ(Balance(coins), 150);
    }
}

// The payment itself sets off the listener, which runs the task again before the first run has
// returned. The nested run must find nothing left to pay, so the debt has to be settled or marked
// before the coins are added.
TEST_F(SeasonModuleTest, PaysOnceIfAListenerStartsTheTaskAgain) {
    TaskQueue::AQueueableTask& task = LeaveGemsToATask();
    int calls = 0;
    SeasonsTest::Money().GetCurrencyPocket(coins)->SignalOnCurrencyChange.AddListener(
        [&](Currencies::CurrencyPocket&, const Currencies::CurrencyChange&) {
            // The limit ends the recursion if the task does pay each time. The test then fails on
            // the balance instead of overflowing the stack.
            if (++calls < 5) task.Execute({});
        });
    task.Execute({});
    EXPECT_EQ(Balance(coins), 150);
    EXPECT_EQ(Balance(gems), 1);
}

TEST_F(SeasonModuleTest, LetterLastsItsFullTimeIfThePlayerReturnsLate) {
    WriteFair(Money("ResetCurrencyWithNewsOnSeasonEndModule"));
    Restart();
    Give(30);
    Frame();
    wallClock += days(12);  // three days after the end of the overtime
    Restart();
    EXPECT_EQ(Balance(gems), 30) << "Without a news manager, no letter can be sent";

    // From 13 January the clock goes back to 2 January, inside the season, and then forward again.
    // This gives the season a second end, now with a news manager.
    BringLetters();
    wallClock -= days(11);
    Restart();
    wallClock += days(11);
    Restart();
    ASSERT_EQ(Letters().size(), 1u);
    News::Letter letter = Letters().front();
    // The number in the ID counts the ends of the run. The first end counts too, although it sent
    // no letter.
    EXPECT_EQ(letter->ID(), "fair_diary_2") << "The season has continued after its first end";
    // The seven days count from the sending, not from the end of the season ten days earlier.
    EXPECT_EQ(letter->TimeToShow(), days(7));
    // The gems are taken when the letter is sent, but the coins wait in it until the player claims
    // them.
    EXPECT_EQ(Balance(gems), 1);
    EXPECT_EQ(Balance(coins), 0);
    Frame();
    wallClock += days(6);
    Restart();
    letter = Letters().front();
    EXPECT_TRUE(letter->TryGetComponent<News::ARewardNewsComponent>()->InvokeAction(letter));
    EXPECT_EQ(Balance(coins), 150);
}

// The clock was ahead, so that the season seemed to end, and was corrected later. When the season really ends, the player must get another letter.
TEST_F(SeasonModuleTest, SendsAnotherLetterIfTheSeasonEndsAgain) {
    BringLetters();
    WriteFair(Money("ResetCurrencyWithNewsOnSeasonEndModule"));
    Restart();
    // In a round the balance is filled up to 30 gems, the season ends and the clock returns to 1
    // January. The first Give adds 30 gems and the later ones 29, since the reset left 1. An end
    // is worth 30 * 5 = 150 coins, so the total grows by that amount.
    for (int coinsPaid : {150, 300, 450}) {
        Give(30 - static_cast<int>(Balance(gems)));
        Frame();
        wallClock += days(3);
        Restart();
        // Works on a copy, since claiming may change the manager's list during the loop. Letters
        // of earlier rounds that are still there are claimed again and must not pay twice.
        for (const News::Letter& letter : std::vector(Letters())) letter->TryGetComponent<News::ARewardNewsComponent>()->InvokeAction(letter);
        EXPECT_EQ(Balance(coins), coinsPaid);
        Frame();
        wallClock -= days(3);
        if (coinsPaid == 300) {  // the clock is first set to a date before the season
            wallClock -= days(7);
            Restart();
            Frame();
            wallClock += days(7);
        }
        Restart();
    }
}

TEST_F(SeasonModuleTest, SendsASecondLetterForCurrencyEarnedAfterTheEnd) {
    BringLetters();
    Write("data/shop", R"({"$type": "SeasonModuleID", "uniqueID": "shop"})");
    // The shop module lasts until 10 January, seven days longer than the season, and gems can
    // still be earned in that time. The first letter covers the 30 gems left on 3 January, the
    // second the 10 that came afterwards.
    WriteFair(Money("ResetCurrencyWithNewsOnSeasonEndModule") +
              R"(, {"$type": "TimedSeasonModule", "id": "data/shop", "end": {"anchor": "End", "distance": "7.00:00:00"}})");
    Restart();
    Give(30);
    Later(days(2));
    Give(10);
    Later(days(7));
    EXPECT_EQ(Letters().size(), 2u);
    EXPECT_EQ(Balance(gems), 1);
}

TEST_F(SeasonModuleTest, SendsALetterWhenItsModuleStarts) {
    BringLetters();
    WriteSeason(
        "fair", R"({"$type": "UniqueSeasonPreset", "id": "fair", "start": "2026-01-02T00:00:00Z", "duration": "2.00:00:00"})",
        R"({"$type": "SeasonalityNewsModule", "id": "data/diary", "end": {"anchor": "End"}, "newsText": {"title": "Fair/Title"}, "isPopup": true})");
    Restart();
    EXPECT_TRUE(Letters().empty());
    Later(days(1));
    ASSERT_EQ(Letters().size(), 1u);
    EXPECT_EQ(Letters()[0]->Entry().Text.Title.GetTerm(), "Fair/Title");
    // The letter is sent on 2 January when the module starts and lasts until the module ends with
    // the season on 4 January.
    EXPECT_EQ(Letters()[0]->TimeToShow(), days(2));
    Later(days(2));
    EXPECT_EQ(Letters().size(), 1u);
}

TEST_F(SeasonModuleTest, SendsItsLetterWhenThePlayerUnlocksTheSeason) {
    BringLetters();
    Write("data/open", R"({"$type": "SharedRequirementDefinition", "requirement": {"$type": "ManualToggleRequirement"}})");
    WriteFair(R"({"$type": "SeasonalityNewsModule", "id": "data/diary", "end": {"anchor": "End"}, "newsText": {"title": "Fair/Title"}})");
    Engine::Json season = Engine::Content::Read("data/fair");
    season["opening"] = {{"$type", "SharedRequirement"}, {"definition", "data/open"}};
    Write("data/fair", season.dump());
    Restart();
    EXPECT_TRUE(Letters().empty());
    auto& open = *Engine::Assets::Load<Unlockables::SharedRequirementDefinition>("data/open");
    // The cast relies on the type named in data/open. No time passes between this call and the
    // check, so the change of the requirement itself must send the letter.
    static_cast<Entities::Utils::ManualToggleRequirement&>(*open.Requirement()).SetEnabledValue(true);
    EXPECT_EQ(Letters().size(), 1u);
}

TEST_F(SeasonModuleTest, TriggersASaleWhileTheModuleIsActive) {
    Write("data/early", R"({"$type": "SaleTriggerDefinition", "uniqueID": "early"})");
    Write(
        "data/lamp",
        R"({"$type": "OfferDefinitionProvider", "uniqueID": "lamp", "variants": [{"$type": "TriggeredSaleOfferVariant", "trigger": "data/early"}]})");
    WriteFair(
        R"({"$type": "SaleTriggerSeasonModule", "id": "data/diary", "end": {"anchor": "End"}, "records": [{"offerProvider": "data/lamp", "saleTrigger": "data/early"}]})");
    Restart();
    auto offer = [] { return Engine::Assets::Load<UniversalOffers::ABaseOfferDefinitionProvider>("data/lamp")->GetCurrentBaseOffer()->OfferID(); };
    EXPECT_EQ(offer(), "lamp_early");
    Restart();
    EXPECT_EQ(offer(), "lamp_early");
    Later(days(2));
    EXPECT_EQ(offer(), "lamp");
}

TEST_F(SeasonModuleTest, SchedulesNotificationsForStartAndEnd) {
    WriteFair(R"({"$type": "TimedSeasonModule", "id": "data/diary", "start": {"distance": "12:00:00"}, "end": {"anchor": "End"}})");
    Write(
        "data/end",
        R"({"$type": "SeasonalityNotificationPreset", "title": {"fallback": "The fair"}, "text": {"fallback": "Come"}, "uniqueID": 1, "customData": {"link": "season"},
        "scheduler": {"$type": "EndOfSeasonNotificationScheduler", "timeBeforeEnd": "06:00:00"}})");
    Write(
        "data/begin",
        R"({"$type": "SeasonalityNotificationPreset", "title": {"fallback": "The fair"}, "text": {"fallback": "Come"}, "uniqueID": 2, "scheduler": {"$type": "TimedSeasonModuleNotificationScheduler", "moduleID": "data/diary"}})");
    auto next = [](const char* preset) {
        Notifications::LocalNotificationPreset::CustomData data;
        auto setup = Engine::Assets::Load<Notifications::LocalNotificationPreset>(preset)->OnRescheduleRequest(data);
        return setup ? std::optional(setup->FirstTrigger.UTC() - DateTime(std::chrono::January / 1 / 2026)) : std::nullopt;
    };
    Restart();
    // The season ends 48 hours after its start, and 48 - 6 = 42.
    EXPECT_EQ(next("data/end"), 42h);
    EXPECT_EQ(next("data/begin"), 12h);
    SetOpen("fair", false);
    Restart();
    EXPECT_EQ(next("data/end"), std::nullopt) << "An operator has closed the season";
    SetOpen("fair", true);
    // Hour 43 is past the notice at hour 42, though the season runs until hour 48. A notification
    // whose time has gone by must not be scheduled late.
    wallClock += 43h;
    Restart();
    EXPECT_EQ(next("data/end"), std::nullopt);
    EXPECT_EQ(next("data/begin"), std::nullopt) << "The module has already started";
}

TEST_F(SeasonModuleTest, RequirementUpdatesWhenASeasonStartsOrEnds) {
    WriteSeason(
        "fair",
        R"({"$type": "UniqueSeasonPreset", "id": "fair", "start": "2026-01-02T00:00:00Z", "duration": "1.00:00:00", "announceSeason": true, "announceOffset": "1.00:00:00"})");
    Restart();
    SeasonModuleActiveRequirement isOn(ID());
    int changes = 0;
    isOn.StateChangedSignal().AddListener([&] { ++changes; });
    isOn.RegisterListeners();
    // The offset of one day puts the announcement on 1 January, so the season is already announced
    // here. That must not count as active.
    EXPECT_FALSE(isOn.Evaluate());
    Later(days(1));
    EXPECT_TRUE(isOn.Evaluate());
    EXPECT_EQ(changes, 1);
    Later(days(1));
    EXPECT_FALSE(isOn.Evaluate());
    EXPECT_EQ(changes, 2);
}

// The game may stay open for days, so the module must begin and end without a restart.
TEST_F(SeasonModuleTest, TimedModuleStartsAndEndsWithoutARestart) {
    WriteFair(
        R"({"$type": "TimedSeasonModule", "id": "data/diary", "start": {"distance": "12:00:00"}, "end": {"anchor": "End", "distance": "-12:00:00"}})");
    Write("templates/tag", R"({"name": "Tag", "components": ["RectTransform", "ParentViewBehaviourEnable", "ToggleStageObject",
        {"$type": "DisplayIfTimedModuleActive", "moduleID": "data/diary", "toggle": "#Tag:ToggleStageObject"}]})");
    Restart();
    auto& tag = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/tag"));
    // The module is active from hour 12 to hour 36, which is 12 hours before the end at hour 48.
    // The checks come at hours 0, 12 and 36, so both edges are hit exactly.
    for (bool isOn : {false, true, false}) {
        EXPECT_EQ(seasons->TryGetActiveUniqueModule<TimedSeasonModule>(ID()) != nullptr, isOn);
        EXPECT_EQ(tag.GetComponent<StateControls::ToggleStageObject>()->State(), isOn);
        Later(isOn ? 24h : 12h);
    }
}

// The remaining time must be that of the current run, although the module of the next run already exists and uses the same timer.
TEST_F(SeasonModuleTest, TimedModuleReportsTheRemainingTimeOfTheCurrentRun) {
    WriteSeason("race", R"({"$type": "PeriodicSeasonPreset", "id": "race", "start": "2026-01-01T00:00:00Z", "duration": "2.00:00:00"})",
                R"({"$type": "TimedSeasonModule", "id": "data/diary", "end": {"anchor": "End"}})");
    Restart();
    auto remainingTime = [&] { return Core::AGame::Service<Timer::ITimerManager>()->GetRemainingTimeSpan(ID()->UniqueID()); };
    // The next run ends on 5 January. If its module had taken over the timer, this would be four
    // days.
    EXPECT_EQ(remainingTime(), days(2));
    Later(days(2));
    EXPECT_EQ(remainingTime(), days(2));
}

TEST_F(SeasonModuleTest, KeepsModuleDataAfterTheSeasonEnds) {
    Write("data/memory", R"({"$type": "SeasonPersistenceProviderDataVariable", "saveID": "memory", "dataContainerDefinition": "data/progress"})");
    WriteSeason("race", R"({"$type": "PeriodicSeasonPreset", "id": "race", "start": "2026-01-01T00:00:00Z"})",
                R"({"$type": "PersistenceProviderModule", "id": "data/diary", "data": "data/memory"})");
    Restart();
    auto provider = [&] { return seasons->TryGetActiveUniqueModule<PersistenceProviderModule>(ID()); };
    EXPECT_FALSE(provider()->HasEntry(ID()));
    provider()->GetOrCreateEntry<BestStage>(ID())->stage = 7;
    std::string run = provider()->ParentSeason()->IDText();
    Frame();
    wallClock += days(1);
    Restart();
    // The provider now belongs to the next run, which proves that the entry wasn't just found in
    // the old one.
    EXPECT_NE(provider()->ParentSeason()->IDText(), run);
    ASSERT_TRUE(provider()->TryGetEntry<BestStage>(ID()));
    EXPECT_EQ(provider()->TryGetEntry<BestStage>(ID())->stage, 7);
    EXPECT_EQ(provider()->GetOrCreateEntry<BestStage>(nullptr), nullptr);
}

}  // namespace
}  // namespace Orvo::Seasonality
