/*
 * Runs the windows around a battle frame by frame and checks their effects: the window after a
 * level, the revive window, slow motion and the trader's button. LevelWindows writes currency
 * assets and registers a reward claimer, video ads and a time scale manager that the tests can
 * steer. A test adds its windows and assets first, calls StartWithVideos, opens a window with a
 * context and then clicks its parts or lets time pass. Closing a window stores its result in
 * `answer` and sets `hasClosed`, which most checks read.
 */
#include "engine/Time.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/presentation/Toggles.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/ui/screen/LoadingOverlay.h"
#include "framework/ui/tests/WindowTest.h"
#include "game/level/fight/pace/AutoPlayManager.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/view/ui/AfterLevelWindow.h"
#include "game/level/view/ui/MagicButton.h"
#include "game/level/view/ui/ReviveWindow.h"
#include "services/ads/buttons/VideoButton.h"
#include "services/ads/tests/Videos.h"

namespace Entities::Level {
namespace {

using Orvo::Adverts::IAds;
using Orvo::Adverts::VideoButton;
using Orvo::Adverts::Videos;
using Orvo::Core::AGame;
using Orvo::Rewards::CurrencyIntRewardInstance;
using Orvo::Rewards::Reward;
using Orvo::StateControls::AToggleableBehaviour;
using Orvo::View::WindowReturnData;

// Grants each silent claim unless `refuses` is set, and counts the claims that are presented to
// the player.
struct Claimer : Engine::Component, Orvo::Rewards::IGlobalRewardClaimer {
    static void Describe(Engine::TypeBuilder<Claimer>&) {}
    bool CanBeFullyClaimed(const Reward&) const override { return !refuses; }
    // Fails on purpose, so a window gets its reward from this claimer through the silent claim
    // alone.
    bool TryClaim(const Reward&, Orvo::Rewards::ClaimMetaData, bool) override { return false; }
    bool TryClaimSilently(const Reward& reward, Result& result, bool) override {
        // A refusal leaves the reward unclaimed and `result` untouched.
        if (refuses) return false;
        reward->SetClaimed(true);
        result = std::make_shared<Orvo::Rewards::ClaimResultContext>();
        return true;
    }
    // Counts a presentation only if it comes with the result of a claim.
    void PerformVisualClaim(const Result& result, const Orvo::Rewards::VisualSourcePosition&) override { shown += result != nullptr; }
    void PerformInstantClaim(const Result&) override {}
    void OpenClaimWindow(Orvo::Rewards::ClaimWindowContext) override {}
    bool refuses = false;
    int shown = 0;
};

class LevelWindows : public Orvo::View::WindowTest {
protected:
    LevelWindows() {
        // Set in the constructor because it must be known before Start. The text begins with a
        // comma because it continues an existing JSON list.
        otherGlobalData = R"(, {"type": "CurrencyGlobalData", "asset": "data/known"})";
        content.Write("data/coins.json", R"({"$type": "CurrencyDefinitionInt", "uniqueID": "coins"})");
        content.Write("data/known.json", R"({"$type": "CurrencyGlobalData", "softCurrency": "data/coins"})");
    }
    // Start comes first, then the services. The Services object owns the components; the fixture
    // and the registry are handed plain pointers to them.
    void StartWithVideos() {
        Start();
        Engine::StageObject& services = Engine::StageObject::Create("Services");
        AGame::RegisterService<Orvo::Rewards::IGlobalRewardClaimer>(claimer = &services.AddComponent<Claimer>());
        AGame::RegisterService<IAds>(videos = &services.AddComponent<Videos>());
        services.AddComponent<TimeScaleManager>();
    }
    // Clears the last answer, so a window opened earlier in the test can't satisfy a later check.
    // The callback writes to the fixture when the window closes, and Run lets the opening finish.
    void Open(const std::string& id, const Orvo::Core::Param& context) {
        answer = {};
        hasClosed = false;
        windows->OpenWindowOnRoot(&Definition(id), context, [this](const WindowReturnData& result) {
            answer = result;
            hasClosed = true;
        });
        Run();
    }
    // Finds a component on the named child, or on the window itself if the name is empty. The
    // window must be open and the child present, because the results are dereferenced directly.
    template <class T>
    T& Part(const std::string& id, std::string_view name = "") {
        Engine::StageObject& window = windows->GetOpenedWindow(Definition(id))->GetWindowController()->GetObject();
        return *(name.empty() ? window : *window.FindChild(name)).GetComponent<T>();
    }
    // Advances in frames of 0.05 seconds. A remainder, even a tiny one from rounding, costs
    // another whole frame, so the tests keep some distance from exact limits.
    void Wait(double seconds) {
        for (; seconds > 0; seconds -= 0.05) application.Frame(0.05);
    }
    // Creates a new reward on each call, so claiming one doesn't mark another as claimed.
    static Reward Coins(int amount) {
        return std::make_shared<CurrencyIntRewardInstance>(Engine::Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/coins"), amount);
    }

    Claimer* claimer = nullptr;
    Videos* videos = nullptr;
    WindowReturnData answer;
    bool hasClosed = false;
};

TEST_F(LevelWindows, DoubleTheShownRewardOnlyIfItWasClaimed) {
    AddWindow(
        "end",
        R"({"$type": "AfterLevelWindowController", "victoryToggle": "#end/Won", "starsToggleState": ["#end/A", "#end/B"], "nextStageButton": "#end/Next",
        "toggleDoubleRewardButtonAvailable": "#end/Offer", "doubleRewardVideoButton": "#end/Video", "rewardDisplay": "#end/Rewards"})",
        R"({"name": "Won", "components": ["ToggleGraphic"]}, {"name": "A", "components": ["ToggleGraphic"]}, {"name": "B", "components": ["ToggleGraphic"]},
              {"name": "Next", "components": ["RectTransform", "Button"]}, {"name": "Offer", "components": ["ToggleGraphic"]}, {"name": "Video", "components": ["VideoButton"]},
              {"name": "Rewards", "components": [{"$type": "RewardInstanceDisplayController", "availableDisplays": "data/displays", "parentTransform": "#end/Rewards"}]})");
    content.Write("data/displays.json", R"({"$type": "AvailableRewardDisplays"})");
    StartWithVideos();
    int doubled = 0;
    // Counts the event globally, because the doubling is announced to the rest of the game and not
    // through the window's result.
    AGame::GlobalEventAggregator().Register<EventStageRewardsDoubled>([&](const EventStageRewardsDoubled&) { ++doubled; });

    AfterLevelWindowContext run;
    run.ResultType = RunResultType::Win;
    run.AchievedStars = 1;
    // The amounts belong together: 100 is the reward, 200 is displayed when it is doubled, and the
    // remainder of 100 is what the video still has to grant.
    run.Reward = Coins(100);
    run.DoubleRewardForDisplay = Coins(200);
    run.DoubleRewardRemainderToClaim = Coins(100);
    // The reward itself was already claimed before the window opened; this result lets the window
    // present it later.
    run.RewardClaimResultContext = std::make_shared<Orvo::Rewards::ClaimResultContext>();
    Open("end", run);
    EXPECT_TRUE(Part<AToggleableBehaviour>("end", "Won").State());
    EXPECT_TRUE(Part<AToggleableBehaviour>("end", "A").State());
    // One star switches on the first toggle and leaves the second off.
    EXPECT_FALSE(Part<AToggleableBehaviour>("end", "B").State());
    auto& offer = Part<AToggleableBehaviour>("end", "Offer");
    EXPECT_TRUE(offer.State());
    // Opening the window must not present the reward yet; that happens by the time it has closed.
    EXPECT_EQ(claimer->shown, 0);

    // If the claim is refused after the video, no doubling may be announced, and the offer stays
    // so that the player can try again.
    claimer->refuses = true;
    auto& video = Part<VideoButton>("end", "Video");
    video.SignalVideoWatched.Dispatch();
    EXPECT_EQ(doubled, 0);
    EXPECT_TRUE(offer.State());
    claimer->refuses = false;
    // The signal is sent twice on purpose: the second must not claim or announce the remainder
    // again.
    video.SignalVideoWatched.Dispatch();
    video.SignalVideoWatched.Dispatch();
    EXPECT_EQ(doubled, 1);
    EXPECT_FALSE(offer.State());

    Part<Engine::Button>("end", "Next").Click();
    Run();
    ASSERT_TRUE(hasClosed);
    EXPECT_EQ(claimer->shown, 2);  // the reward and the part that doubling adds, once each
    const auto* next = answer.TryCastResult<AfterLevelWindowResult>();
    // The button asks for the next stage, but as the player's choice and not as an automatic
    // start.
    EXPECT_TRUE(next && next->StartNextStage && !next->AutoNextStage);
}

TEST_F(LevelWindows, AcceptNoTouchAfterANightBeforeStarsAndRewardAreShown) {
    AddWindow(
        "end", R"({"$type": "AfterLevelWindowController", "nextStageButton": "#end/Next", "rewardSummaryRevealController": "#end/Rewards"})",
        R"({"name": "Next", "components": ["RectTransform", "Button"]}, {"name": "Rewards", "components": [{"$type": "RewardSummaryRevealController",
              "effectRoot": "#end/Rewards"}], "children": [{"name": "Coins"}, {"name": "Card"}]})");
    StartWithVideos();
    AfterLevelWindowContext run;
    run.ResultType = RunResultType::Win;
    run.AchievedStars = 3;
    Open("end", run);
    auto& next = Part<Engine::Button>("end", "Next");
    // The last child of the summary. Its full size shows that the reveal has finished.
    auto& card = *Part<Engine::Transform>("end", "Rewards").GetObject().FindChild("Card");
    // Clicks before each frame while the button is locked, and none of these clicks may close the
    // window. The limit of 100 frames, 5 seconds, ends the loop if the button never unlocks, and
    // the last check then fails.
    for (int i = 0; i < 100 && !next.IsInteractable(); ++i) {
        next.Click();
        Wait(0.05);
        EXPECT_FALSE(hasClosed);
    }
    EXPECT_EQ(card.GetTransform().LocalScale().x, 1);
    next.Click();
    Run();
    EXPECT_TRUE(hasClosed);
}

// Uses one wallet for the global and all created wallets, which is enough for the services that
// ask for a currency manager.
struct Purse : Engine::Component, Orvo::Currencies::ICurrencyManager {
    static void Describe(Engine::TypeBuilder<Purse>&) {}
    Orvo::Currencies::Wallet& GlobalWallet() override { return wallet; }
    Orvo::Currencies::Wallet* TryGetCustomWallet(const std::string&) override { return nullptr; }
    Orvo::Currencies::Wallet& GetOrCreateCustomWallet(const std::string&) override { return wallet; }
    Orvo::Currencies::Wallet wallet{""};
};
// A challenge with a fixed number of further floors. Tower(1) leads to Tower(0), and that one has
// no next context, so the chain ends.
struct Tower : StageLevelContext {
    explicit Tower(int floors) : StageLevelContext(nullptr, 0), floorsAbove(floors) {}
    bool IsChallenge() const override { return true; }
    std::shared_ptr<ALevelContext> CreateNextContext() const override { return floorsAbove > 0 ? std::make_shared<Tower>(floorsAbove - 1) : nullptr; }
    int floorsAbove;
};

TEST_F(LevelWindows, StartTheNextStageAutomaticallyUnlessAnAdOrWindowIsOpen) {
    AddWindow("end", R"({"$type": "AfterLevelWindowController", "doubleRewardVideoButton": "#end/Video"})",
              R"({"name": "Video", "components": ["RectTransform", "Button", {"$type": "VideoButton", "button": "#end/Video"}]})");
    AddWindow("letter", R"("BaseWindowController")", "");
    StartWithVideos();
    Engine::StageObject& services = Engine::StageObject::Create("More services");
    AGame::RegisterService<Orvo::Currencies::ICurrencyManager>(&services.AddComponent<Purse>());
    services.AddComponent<AutoPlayManager>().SetAutoNextStageActive(true);
    application.Frame(0.05);

    AfterLevelWindowContext run;
    run.ResultType = RunResultType::Win;
    // No floors above, so even a long wait with auto play on must not close the window.
    run.LevelContext = std::make_shared<Tower>(0);
    Open("end", run);
    Wait(30);
    EXPECT_FALSE(hasClosed) << "There is no next stage";
    windows->CloseAllWindows();
    Run();

    run.LevelContext = std::make_shared<Tower>(1);
    Open("end", run);
    // Uses up part of the countdown without reaching its end.
    Wait(8);
    // Keeps the ad open until End is called, so the 30 seconds that follow pass entirely behind
    // it.
    videos->endsByItself = false;
    Part<Engine::Button>("end", "Video").Click();
    Wait(30);
    EXPECT_FALSE(hasClosed) << "A video ad is open";
    videos->End(true);
    windows->OpenWindowOnRoot(&Definition("letter"));
    Wait(30);
    EXPECT_FALSE(hasClosed) << "Another window is open";
    windows->CloseWindow(Definition("letter"));
    // Three seconds are enough now but eight weren't before, so the countdown went on from where
    // it stopped: neither the 60 seconds behind the ad and the letter were counted, nor were the
    // first eight lost.
    Wait(3);
    // Must hold before the next line, which dereferences the result of the closed window.
    ASSERT_TRUE(hasClosed);
    EXPECT_TRUE(answer.TryCastResult<AfterLevelWindowResult>()->AutoNextStage);

    // The context still has a next floor, so the defeat alone keeps the window open.
    run.ResultType = RunResultType::Loss;
    Open("end", run);
    Wait(30);
    EXPECT_FALSE(hasClosed) << "The player decides whether to spend energy on another attempt";
}

TEST_F(LevelWindows, StayOpenAfterTheReviveCountdown) {
    AddWindow("revive",
              R"({"$type": "ReviveWindowController", "countdownSeconds": 3, "countdownNumber": "#revive/Number", "reviveVideoButton": "#revive/Video",
        "countdownExpiredToggle": "#revive/Over"})",
              R"({"name": "Number", "components": ["Text"]}, {"name": "Over", "components": ["ToggleGraphic"]},
        {"name": "Video", "components": ["RectTransform", "Button", {"$type": "VideoButton", "button": "#revive/Video"}]})");
    content.Write("data/config.json", R"({"$type": "ReviveConfig"})");
    StartWithVideos();
    Open("revive", Engine::Assets::Load<ReviveConfig>("data/config"));
    auto& number = Part<Engine::Text>("revive", "Number");
    EXPECT_EQ(number.GetText(), "3");
    // 1.5 of 3 seconds are left, and the number is rounded up to 2.
    Wait(1.5);
    EXPECT_EQ(number.GetText(), "2");
    // This ad ends without having been watched, so it must not revive the player.
    videos->watches = false;
    Part<Engine::Button>("revive", "Video").Click();
    // Without the pause, 1.5 - 0.9 = 0.6 seconds would be left and the number would be 1.
    Wait(0.9);
    EXPECT_EQ(number.GetText(), "2");  // the countdown pauses during the video ad
    // Long enough for the rest of the ad and the remaining 1.5 seconds. The number stops at 0 and
    // the window only switches its toggle.
    Wait(3.6);
    EXPECT_EQ(number.GetText(), "0");
    EXPECT_TRUE(Part<AToggleableBehaviour>("revive", "Over").State());
    // Even after the countdown has run out, a watched video still closes the window with a
    // revival.
    videos->watches = true;
    Part<Engine::Button>("revive", "Video").Click();
    Wait(1.2);
    ASSERT_TRUE(hasClosed);
    EXPECT_TRUE(answer.TryCastResult<ReviveWindowResult>()->Revive);
}

TEST_F(LevelWindows, RestoreTheGameSpeedAfterSlowMotion) {
    StartWithVideos();
    auto& time = *AGame::Service<TimeScaleManager>();
    time.SetCurrentTimeScaleBySpeedup(2);
    time.SlowDown(0.1f, 0.5f);
    // Slow motion multiplies the chosen speed instead of replacing it: 2 * 0.1 = 0.2.
    EXPECT_FLOAT_EQ(Engine::Time::Scale(), 0.2f);
    Wait(0.3);
    // After 0.3 of the 0.5 seconds the speed must not have returned yet. After 0.6 it must be the
    // chosen 2, not the normal 1.
    EXPECT_LT(Engine::Time::Scale(), 1.5);
    Wait(0.3);
    EXPECT_EQ(Engine::Time::Scale(), 2);
}

TEST_F(LevelWindows, PauseTheBattleOnlyWhileTheTraderWindowIsOpen) {
    AddWindow("trader", R"({"$type": "MagicButtonWindow"})");
    // A chance of 1 makes the button appear for certain, so the test doesn't depend on a random
    // number.
    content.Write("data/offer.json", R"({"$type": "MagicButtonConfig", "Enabled": true, "DisplayChance": 1, "MinSpawnWave": 2, "MaxSpawnWave": 3})");
    // The definition of this window exists but its template doesn't, so opening it fails.
    content.Write("data/missing.json", R"({"$type": "WindowDefinition", "ID": "missing", "templateObjectReference": "templates/nowhere"})");
    // Writes two buttons that differ just in the window they open.
    for (const char* window : {"trader", "missing"}) {
        content.Write(fmt::format("templates/{}Button.json", window),
                      fmt::format(R"({{"name": "Magic", "components": [{{"$type": "MagicButtonController", "magicButtonConfig": "data/offer",
            "magicButtonWindow": "data/{}", "button": "#Magic/Button"}}], "children": [{{"name": "Button", "components": ["RectTransform", "Button"]}}]}})",
                                  window));
    }
    StartWithVideos();
    auto& time = *AGame::Service<TimeScaleManager>();
    auto run = std::make_shared<RunInstance>(std::make_shared<StageLevelContext>());
    // Creates a button from its template, connects it to the shared run and returns the clickable
    // child, whose activity shows whether the offer is visible.
    auto make = [&](const char* id) -> Engine::Button& {
        auto& magic = *Engine::Instantiate(Engine::Assets::GetTemplate(id)).GetComponent<MagicButtonController>();
        magic.Initialize(*run);
        return *magic.GetObject().FindChild("Button")->GetComponent<Engine::Button>();
    };
    Engine::Button &button = make("templates/traderButton"), &broken = make("templates/missingButton");
    // Wave 1 is below MinSpawnWave, wave 2 is the first in the range from 2 to 3.
    run->WaveStarted().Dispatch(1);
    EXPECT_FALSE(button.GetObject().IsActive());
    run->WaveStarted().Dispatch(2);
    EXPECT_TRUE(button.GetObject().IsActive());
    // Appearing is recorded in the run with the wave, 2, and a 0 at the end as long as the offer
    // is unused.
    EXPECT_EQ(run->MagicButtonResult, "MagicButton:2:0");

    // The failed window can never be closed, so a pause set for it would never end.
    broken.Click();  // this button's window can't be loaded
    Run();
    EXPECT_FALSE(time.IsPaused());
    button.Click();
    Run();
    EXPECT_TRUE(time.IsPaused());
    // Closed without a result: the battle goes on and the offer remains available.
    windows->CloseWindow(Definition("trader"));
    Run();
    EXPECT_FALSE(time.IsPaused());
    EXPECT_TRUE(button.GetObject().IsActive());
    button.Click();
    Run();
    // Closed with a choice: the offer is used up, the button disappears and the recorded 0 becomes
    // 2.
    windows->CloseWindow(Definition("trader"), MagicButtonType::Currency);
    Run();
    EXPECT_FALSE(time.IsPaused());
    EXPECT_FALSE(button.GetObject().IsActive());
    EXPECT_EQ(run->MagicButtonResult, "MagicButton:2:2");

    // If the run is restored after a restart, the trader's button must appear again, unless the player has already used it.
    run->LevelContext().CurrentWaveIndex = 5;
    for (bool wasUsed : {true, false}) {
        // Has to be set before the button is made, because Initialize hands the run with this
        // record to the new controller.
        run->MagicButtonResult = wasUsed ? "MagicButton:2:2" : "MagicButton:2:0";
        Engine::Button& again = make("templates/traderButton");
        // Repeats the waves up to the restored one. Wave 5 lies beyond MaxSpawnWave, so an unused
        // offer must also stay visible after its range has passed, and a used one must not return
        // at wave 2 or 3.
        for (int wave : {2, 3, 5}) run->WaveStarted().Dispatch(wave);
        EXPECT_EQ(again.GetObject().IsActive(), !wasUsed);
    }
}

}  // namespace
}  // namespace Entities::Level
