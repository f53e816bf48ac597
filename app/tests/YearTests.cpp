/*
 * Plays the game over simulated weeks and checks that quests can be finished and that their
 * rewards and reminders behave. The shared base lets the wall clock read `now`, which the tests
 * move forward by days or minutes; Play then runs the frames in which the game reacts, and the
 * checks follow. One test records four won nights and replays their events day after day until the
 * quests are done. Another checks which weekly quests are on offer on each weekday. The last one
 * pauses, resumes and restarts the game in changing time zones and compares letters, daily resets
 * and reminders from visit to visit.
 */
#include <nlohmann/json.hpp>
#include <random>
#include <ranges>

#include "app/tests/TheGame.h"
#include "engine/content/Files.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/scheduling/timers/UniqueLoginDaysHandler.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "liveops/board/BoardEventModule.h"
#include "liveops/challenges/CheckpointChallengeModule.h"
#include "liveops/quests/CountingQuests.h"
#include "liveops/quests/QuestManager.h"
#include "liveops/seasonoffers/SeasonOffers.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"
#include "liveops/vip/VipManager.h"
#include "services/news/NewsComponents.h"
#include "services/news/NewsManager.h"
#include "services/notifications/FileNotificationDevice.h"
#include "workshop/Chores.h"

namespace {

using namespace App;
using namespace Entities::Level;
using namespace Orvo::QuestSystem;
using namespace std::chrono;
using Entities::WorldProgress::WorldManager;
using Orvo::Core::AGame;
using Orvo::Saving::DirtyFlag;
using Orvo::Seasonality::BattlePassSeasonModule;
using Orvo::Seasonality::SeasonalityManager;
using Orvo::Timer::ITimerManager;

// An experienced player, and a clock that the test can set.
class Calendar : public TheGame {
protected:
    Calendar() {
        frame = 1.0 / 30;
        // Replaces the clock that SameStart sets before each test, which follows the frames. From
        // here on the date follows `now`, so a test decides when a day passes.
        Time::SetWallClock([this] { return now; });
        StartAgainFromTheBeginning();  // because the existing save may be newer than the date of this test
        // Records stages 0 to 59 as won. The first test continues at 60, so the two loops must
        // meet without a gap.
        for (int stage = 0; stage < 60; ++stage) AGame::Service<WorldManager>()->RecordResult({stage, StageDiffMode::Normal, true, 1, 100});
        UnlockMenu(60);
        Play(1);
        CloseWhatCame();
    }
    ~Calendar() override {
        application.reset();  // ends the game first, because it uses the clock of this test
        // Removes the time zone that a test may have chosen, so that it doesn't stay in the
        // process for the next test.
        Fly(nullptr);
    }
    // Sets the time zone of the whole process, or removes the setting if zone is null. The C
    // library only has to notice the change after tzset, so both steps belong together.
    static void Fly(const char* zone) {
        zone ? setenv("TZ", zone, true) : unsetenv("TZ");
        tzset();
    }
    static void CloseWhatCame() { AGame::Service<WindowManager>()->CloseAllWindowsImmediately(); }

    // The weekly test takes day 0 for a Monday, so another starting date must be a Monday too, or
    // its weekday arithmetic has to change.
    Time::WallTime now = sys_days(December / 21 / 2026) + 9h;  // a Monday on which all events are running
};

// Keeps its own instance of each quest it has taken on, so that progress adds up over all
// simulated days, even when a quest is no longer on offer.
class QuestsOfTheContent : public Calendar {
protected:
    // Does everything in a night that quests count: the player rejects the first cards once, kills one enemy of each kind, and doubles the reward with
    // a video ad.
    void HoldNight() {
        Play(4);
        Tap(Level(), "Go");
        // Waits at most 5 seconds, in ten steps of half a second, and stops as soon as a window is
        // open.
        for (int i = 0; i < 10 && !TopWindow(); ++i) Play(0.5);
        Play(1.5);
        // The window or its button may be absent. Then nothing is tapped and the night goes on
        // with the drafts.
        if (StageObject* others = TopWindow() ? Find(*TopWindow(), "Again") : nullptr) Tap(*others, "Again", 1);
        AnswerDrafts();
        // This shared reference keeps the run alive until the end of the method, although its
        // level is closed before that.
        auto run = CurrentLevel::Run()->shared_from_this();
        // One kill per definition also advances quests that count only a certain kind of enemy,
        // whichever kinds this stage would send.
        for (const auto& enemy : EnemyDefinitionsTranslator::Instance()->GetDefinitions()) run->RegisterKill(*enemy);
        run->ForceWin();
        Play(5);
        if (StageObject* video = TopWindow() ? Find(*TopWindow(), "Double") : nullptr) Tap(*video, "Double", 1);
        CloseWhatCame();
        auto* levels = AGame::Service<LevelManager>();
        // The level may have closed already when its windows were closed, so this asks first.
        if (levels->IsLevelOpen()) levels->CloseLevel();
        Play(3);
        CloseWhatCame();
    }
    void FillPurse() {
        for (const char* currency : {"coins", "blueprints"}) Pocket(currency).Add(200000, DirtyFlag::OnEndOfFrame);
        for (const char* currency : {"gems", "energy", "fireflies", "dice"}) Pocket(currency).Add(100, DirtyFlag::OnEndOfFrame);
        auto* loadout = AGame::Service<Entities::Loadout::LoadoutManager>();
        for (auto* tower : loadout->AllUnlockedTowers()) loadout->AddMaterials(*tower, 100);
    }
    // Fails if an offer is never sold out, because UseDiceAndDraws would buy it forever.
    void BuySeasonOffers() {
        constexpr int MaxPurchases = 100;
        for (const auto& season : AGame::Service<SeasonalityManager>()->Seasons()) {
            auto* stall = season->TryGetModule<Entities::Seasonality::OffersModule>();
            if (!stall) continue;
            for (const auto& offer : stall->GetOffers()) {
                int bought = 0;
                // Buys until the offer is sold out or a purchase is refused for whatever reason,
                // such as a lack of currency. The 99th purchase still passes and the 100th fails.
                // The assertion only leaves this method, so the caller must check for fatal
                // failures itself.
                while (offer->IsAvailable() && TryPurchaseOffer(*offer) == Orvo::UniversalOffers::OfferPurchaseFailureReason::None)
                    ASSERT_LT(++bought, MaxPurchases) << offer->OfferID();
            }
        }
    }
    void TakeOn(AQuestDefinition& definition) {
        // A quest that was taken on earlier keeps its instance and progress. One that isn't
        // available yet is skipped and gets another chance on the next simulated day.
        if (quests.contains(definition.UniqueID()) || !definition.IsAvailable()) return;
        Quest quest = quests[definition.UniqueID()] = definition.CreateInstance();
        // Each quest runs in the category of the deeds, whichever category its definition belongs
        // to.
        quest->Enter(Assets::Load<AQuestCategoryDefinition>("data/quests/deeds")->RunningCategory());
    }
    // Accepts all quests that are available now.
    void TakeOn() {
        for (const auto& definition : QuestDefinitionsTranslator::Instance()->GetDefinitions()) TakeOn(*definition);
    }
    // A quest whose reward hasn't been claimed yet counts as done too, so the result doesn't
    // depend on claiming.
    static bool IsDone(const Quest& quest) { return quest->IsCompleted() || quest->IsClaimable(); }
    bool AllDone() const {
        // The sizes are compared first because all_of is also true for an empty map. With 50
        // definitions and 49 finished quests, the missing one still makes this false.
        return quests.size() == QuestDefinitionsTranslator::Instance()->GetDefinitions().size() &&
               std::ranges::all_of(quests | std::views::values, IsDone);
    }
    std::map<std::string, Quest> quests;
};

TEST_F(QuestsOfTheContent, CanAllBeCompletedByPlaying) {
    Orvo::Timer::UniqueLoginDaysHandler::ContinueFrom(95, 0);
    AGame::Service<Entities::Vip::VipManager>()->TryHandleVipPurchase(Entities::Vip::VipType::Premium);
    Assets::Load<Orvo::Saving::PersistentIntVariable>("data/ads/videosWatched")->SetValue(3);
    TakeOn(*Assets::Load<AQuestDefinition>("data/quests/daily/gear"));  // it isn't offered any more when the following nights are won
    // Adds stages 60 to 364, so that 365 stages are won together with those of the constructor.
    // TakeOn comes afterwards to find the quests that this progress makes available.
    for (int stage = 60; stage < 365; ++stage) AGame::Service<WorldManager>()->RecordResult({stage, StageDiffMode::Normal, true, 1, 100});
    TakeOn();
    std::vector<RunEndedEvent> nights;
    // Copies each event when a run ends. The replay below triggers the same type of event, so this
    // listener also runs then and `nights` keeps growing.
    AGame::GlobalEventAggregator().Register<RunEndedEvent>([&](const RunEndedEvent& event) { nights.push_back(event); });
    auto* levels = AGame::Service<LevelManager>();
    // Stage 4 is won twice in normal mode and once in hard mode, so that quests about either mode
    // find a matching event.
    for (StageDiffMode mode : {StageDiffMode::Normal, StageDiffMode::Normal, StageDiffMode::Hard}) {
        levels->PlayAsync(std::make_shared<StageLevelContext>(AGame::Service<WorldManager>()->GetStageDefinition(4, mode), 4, mode));
        HoldNight();
    }
    auto* challenge = AGame::Service<SeasonalityManager>()->TryGetActiveModule<Entities::Seasonality::CheckpointChallengeModule>();
    ASSERT_TRUE(challenge && challenge->TryStartRun());
    HoldNight();
    // The replay must loop over this copy. Looping over `nights` would break, because the listener
    // appends to that vector during the loop and may move its elements.
    const std::vector<RunEndedEvent> alike = nights;
    // Three nights from the loop and one from the challenge. Each must have sent exactly one
    // event, or the replay would count too little or too much.
    ASSERT_EQ(alike.size(), 4u);

    // Ends early once every definition has a finished quest. Otherwise it gives up after 30 days
    // and the loop below the days names what is left.
    for (int day = 0; day < 30 && !AllDone(); ++day, now += days(1)) {  // several days, because the quests of a day are random
        Play(0.3);
        CloseWhatCame();
        // Refilled each day before anything is spent, so that quests about spending can't get
        // stuck on an empty purse.
        FillPurse();
        if (auto* pass = AGame::Service<SeasonalityManager>()->TryGetActiveModule<BattlePassSeasonModule>()) {
            for (const auto& track : pass->Tracks()) pass->TryUnlockTrack(track.TrackDefinition.Get());
        }
        // Comes after unlocking the tracks and before the replay, so that quests that became
        // available today already count today's nights.
        TakeOn();
        for (const RunEndedEvent& night : alike) {
            // Four nights spend 20 energy a day, which the 100 from FillPurse cover.
            AGame::Service<Orvo::Currencies::ICurrencyManager>()->SpendCurrency({&Pocket("energy").Definition(), 5});
            // Four recorded nights, 20 times each, make 80 ended runs a day, so that high goals
            // are reached within the 30 days.
            for (int i = 0; i < 20; ++i) AGame::GlobalEventAggregator().Trigger(night);
        }
        ClaimStarChests();
        BuyChests();
        SpendOnTowers();
        SpendOnGear();
        SpendOnBuildings();
        if (auto* board = AGame::Service<SeasonalityManager>()->TryGetActiveModule<Entities::Seasonality::BoardEventModule>())
            board->OpenBoardEventWindow();
        Play(0.5);
        // A fatal failure inside the method would only end that method. This ends the test as
        // well, before UseDiceAndDraws starts.
        ASSERT_NO_FATAL_FAILURE(BuySeasonOffers());
        UseDiceAndDraws();
        ClaimQuestRewards();
    }
    // Goes through the definitions rather than the accepted quests, so that a quest that was never
    // offered is reported too. These failures don't stop the loop, and one run lists them all.
    for (const auto& definition : QuestDefinitionsTranslator::Instance()->GetDefinitions()) {
        auto quest = quests.find(definition->UniqueID());
        if (quest == quests.end()) ADD_FAILURE() << definition->UniqueID() << " was never offered";
        else
            EXPECT_TRUE(IsDone(quest->second)) << definition->UniqueID() << " is at " << quest->second->ProgressText()
                                               << ". If it counts something that this test doesn't do yet, add that to HoldNight()";
    }
}

TEST_F(Calendar, OffersOnlyWeeklyQuestsThatCanStillBeCompleted) {
    auto* seasons = AGame::Service<SeasonalityManager>();
    auto* pass = seasons->TryGetActiveModule<BattlePassSeasonModule>();
    ASSERT_NE(pass, nullptr);
    for (const auto& track : pass->Tracks()) pass->TryUnlockTrack(track.TrackDefinition.Get());
    auto quest = [](const std::string& id) { return Assets::Load<AQuestDefinition>("data/quests/weekly/" + id); };
    constexpr int QuestsPerDay = 4;
    // Two weeks, so that each weekday is checked twice.
    for (int day = 0; day < 14; ++day, now += days(1)) {
        Play(2);
        CloseWhatCame();
        SCOPED_TRACE(day % 7);                                                                           // 0 is Monday
        // Counts only the days after today: Monday leaves 4 * 6 = 24 quests, Saturday 4 and Sunday
        // 0. With a goal of 10, the quest may be offered until Thursday, when 12 are left, but not
        // on Friday with 8.
        int wanted = As<QuestDefinition>(quest("quests"))->Goal(), left = QuestsPerDay * (6 - day % 7);  // today's quests may be finished already
        EXPECT_TRUE(left >= wanted || !quest("quests")->IsAvailable()) << "Only " << left << " daily quests are left";
        // The season must last more than another day. On its last day, the lantern quest must not
        // be available.
        bool hasTime = pass->ParentSeason()->EndDate() > Orvo::Timer::TimerUtils::UtcNow() + days(1);
        EXPECT_TRUE(hasTime || !quest("lantern")->IsAvailable()) << "Fireflies disappear at the end of the season";
    }
}

class Months : public Calendar {
protected:
    // Returns the rewards that the player has earned and not taken.
    static std::set<std::string> Earnings() {
        // A set is sorted, which std::ranges::includes needs when the test compares two visits.
        std::set<std::string> letters;
        for (const auto& letter : AGame::Service<Orvo::News::NewsManager>()->NewsInstances()) {
            if (letter->ID().starts_with("quests_") && Orvo::News::ARewardNewsComponent::TryGetUnclaimed(*letter)) letters.insert(letter->ID());
        }
        return letters;
    }
    static void DoSomeQuests() {
        // Loops over a copy, so that the loop stays valid if completing a quest changes the
        // manager's list.
        for (const auto& category : std::vector(AGame::Service<QuestManager>()->QuestCategories())) {
            if (category->RunningCategory().CurrentQuests().empty()) continue;
            // Raises only the first quest of each category, and only if it counts something. The
            // largest int reaches any goal without knowing it.
            if (auto* quest = As<ACountingQuest>(category->RunningCategory().CurrentQuests().front().get()))
                quest->RaiseTo(std::numeric_limits<int>::max());
        }
    }
    void CheckReminders() {
        Json told = Json::parse(*ReadFile(Orvo::Notifications::FileNotificationDevice::FilePath()));
        for (const auto& [id, reminder] : told["waiting"].items()) {
            auto title = reminder["title"].get<std::string>();
            // Ten characters are enough to tell the texts apart: "What you do today" is stored as
            // "What you d". The test cuts its expected texts to the same length, so both numbers
            // must change together.
            reminders.insert(reminder["text"].get<std::string>().substr(0, 10));
            Orvo::DateTime at = *Orvo::DateTime::Parse(reminder["at"].get<std::string>());
            // The remainder of a day is the time of day, cut to whole minutes. 9:00 and 21:29 are
            // allowed, 8:59 and 21:30 aren't.
            auto hour = duration_cast<minutes>(at.ticks % days(1));
            EXPECT_TRUE(hour >= 9h && hour < 21h + 30min) << title << " " << at.ToText();
            // This reminder must arrive before the daily quests are replaced, because afterwards
            // it would speak of quests that are gone.
            if (title == "Quests are left")
                EXPECT_LT(at - Orvo::DateTime::Now(), AGame::Service<ITimerManager>()->GetRemainingTimeSpan("Quests_daily"));
        }
    }
    std::set<std::string> reminders;  // the first words of each reminder that was scheduled
};

// Plays the months in which summer time begins and ends.
TEST_F(Months, KeepEarningsAndBringNoRemindersAtNight) {
    // A fixed seed gives the same visits and flights in each run, even with another
    // --gtest_random_seed.
    std::mt19937 random(7);
    // Central Europe is listed twice, so half of the flights go there. In 2027 it changes its
    // clocks on March 28 and October 31, New York on March 14 and November 7, all within the two
    // periods played. India has no summer time.
    const char* zones[]{"CET-1CEST,M3.5.0,M10.5.0/3", "CET-1CEST,M3.5.0,M10.5.0/3", "EST5EDT,M3.2.0,M11.1.0", "IST-5:30"};
    std::set<std::string> earned;
    std::set<year_month_day> seen;
    auto* daily = Assets::Load<AQuestCategoryDefinition>("data/quests/daily");
    int before = daily->RunningCategory().ResetsCount(), visit = 0;
    // The current date counts as seen without a reset. After three later dates, the set has 4
    // entries and the count has risen by 3, hence the + 1 in the check.
    seen.insert(Orvo::DateTime::Now().Date());
    for (auto month : {sys_days(March / 12 / 2027), sys_days(October / 15 / 2027)}) {
        // The next visit comes 200 to 3799 minutes later, which is between 3 hours 20 minutes and
        // more than two and a half days. Some visits share a date and others skip whole days. The
        // first failure ends the loop, because later visits would only repeat it.
        for (now = month + 9h; now < month + days(30) && !HasFailure(); now += minutes(random() % (60 * 60) + 200)) {
            if (++visit % 5 == 0) Fly(zones[random() % std::size(zones)]);
            SCOPED_TRACE(fmt::format("visit {}: {}", visit, Orvo::DateTime::Now().ToText()));
            // Each 15th visit starts the game again instead of resuming it. 15 is a multiple of 5,
            // so a time zone is drawn just before each restart.
            if (visit % 15 == 0) {
                Start();
                // The pointer is fetched again for the new game, while `before` stays: the number
                // of resets has to survive the restart.
                daily = Assets::Load<AQuestCategoryDefinition>("data/quests/daily");
            } else {
                Application::Pause(false);
            }
            Play(0.3);
            CloseWhatCame();
            auto date = Orvo::DateTime::Now().Date();
            // A flight to the west can turn the date back: 2:00 on the 5th in India is still the
            // 4th in New York. Such a date must not count as new, even if no visit fell on it
            // before.
            if (date > *seen.rbegin()) seen.insert(date);
            EXPECT_EQ(daily->RunningCategory().ResetsCount() - before + 1, std::ssize(seen)) << "The daily quests must be replaced once per day";
            auto letters = Earnings();
            // Nothing in this test claims a letter, so each one from the previous visit must still
            // be there. New ones may join them.
            EXPECT_TRUE(std::ranges::includes(letters, earned)) << "A letter with earnings is gone";
            earned = letters;
            // Every third visit leaves the quests alone, so that reminders are also checked for a
            // player who hasn't finished them.
            if (visit % 3) DoSomeQuests();
            Play(0.1);
            Application::Pause(true);
            CheckReminders();
        }
    }
    EXPECT_GT(earned.size(), 10u);
    for (const char* text : {"What you do today", "Still yours to take"}) EXPECT_TRUE(reminders.contains(std::string(text, 10))) << text;
    // The last visit left the game paused, so it is resumed before the fixture ends it.
    Application::Pause(false);
}

}  // namespace
