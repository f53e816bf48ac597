/*
 * Sends deep links to a running game and checks where the player ends up. Links come in on several
 * ways: through the local socket, as the link that started the game, from the attribution SDK, or
 * straight to the link manager. The fixture starts a game with much progress and a fixed date, and
 * describes the result as the screen followed by the open windows. Further tests look at links
 * that must wait for a night or an ad, at actions registered while the game runs, and at random
 * links.
 */
#include <random>

#include "app/tests/GameTest.h"
#include "engine/content/Assets.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/meta/world/WorldManager.h"
#include "game/meta/world/WorldProgressSaveData.h"
#include "liveops/seasons/luckydraw/LuckyDrawController.h"
#include "services/ads/IAds.h"
#include "services/attribution/SingularManager.h"
#include "services/deeplinks/BaseDeepLinkManager.h"
#include "services/deeplinks/LinkSocket.h"
#include "services/deeplinks/ViewDeepLinkSteps.h"
#include "workshop/Shortcuts.h"

namespace {

using namespace Engine;
using namespace Entities::Level;
using Entities::WorldProgress::WorldManager;
using Orvo::Core::AGame;
using Orvo::DeepLinking::LinkSocket;
using Orvo::View::ScreenManager;

// The running game, and a program that sends links to it.
class LinksIntoTheGame : public App::GameTest {
protected:
    // The log settings, the frame length and the clock are set before Start(), so they already
    // apply while the game loads. The progress is set before the tutorials are skipped.
    LinksIntoTheGame() : GameTest("the-linked-game") {
        accepted = LogLevel::Warning;
        expected.push_back("[DeepLink]");
        frame = 1.0 / 30;
        Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::January / 10 / 2025); });  // a date on which a season is running
        Start();
        // This much progress unlocks the hard difficulty, which one of the tests selects. That
        // test later lowers the value to 0 to lock it again.
        AGame::Service<WorldManager>()->SetHighestStageIndexCompleted(14);
        auto settled = App::SkipTutorials();
        // The task only advances while frames are played. The limit of 100 rounds, 10 seconds of
        // game time, keeps a task that doesn't finish from blocking the tests.
        for (int i = 0; i < 100 && !settled.IsDone(); ++i) Play(0.1);
        Play(3);  // some windows open automatically
    }
    void Start() {
        Load();
        Play(3);
    }
    // Returns the current screen and the open windows.
    std::string Place() {
        // The result looks like "Home shop", or "Shop" without windows. As the tests compare the
        // whole text, a window that was left open is noticed too.
        std::string location = AGame::Service<ScreenManager>()->CurrentScreenID();
        for (auto* window : AGame::Service<Orvo::View::WindowManager>()->OpenedWindows()) location += " " + window->ID();
        return location;
    }
    std::string OpenLink(const std::string& link) {
        // The return value tells whether a game took the link. What the link did is only visible
        // after some frames, hence the three seconds before the place is read.
        EXPECT_TRUE(LinkSocket::SendToRunningGame("hexwatch://go?" + link));
        Play(3);
        return Place();
    }
};

// Each link starts from the place where the one before it ended, so the order of these lines
// matters. For example, the pass is opened from Base to show that the link first returns to Home.
TEST_F(LinksIntoTheGame, OpenTheirTargetFromAnyScreen) {
    // The section has capitals and encoded spaces around it, and the window must open all the
    // same.
    EXPECT_EQ(OpenLink("act=shop&section=%20COINS%20"), "Home shop");
    EXPECT_EQ(OpenLink("act=shopScreen&section=coins"), "Shop");
    EXPECT_EQ(OpenLink("act=window&id=settings"), "Home settings") << "A window was open";
    EXPECT_EQ(OpenLink("act=window&id=quests"), "Home quests");
    EXPECT_EQ(OpenLink("act=base"), "Base");
    EXPECT_EQ(OpenLink("act=pass"), "Home passes") << "The link must return to Home from another screen";
    EXPECT_EQ(OpenLink("act=pass&module=none"), "Home passes") << "There is no such pass, so the player must stay";
    // The test stops if this fails, because the next lines use the window on top without checking
    // it.
    ASSERT_EQ(OpenLink("act=season&module=luckyDraw"), "Home wheel");
    auto* wheel = AGame::Service<Orvo::View::WindowManager>()->GetTopWindow()->GetWindowController();
    EXPECT_TRUE(wheel->GetObject().GetComponentInChildren<Entities::Seasonality::LuckyDrawController>());
    EXPECT_EQ(OpenLink("act=season&module=season.letter"), "Home wheel") << "This module has no window";
    EXPECT_EQ(OpenLink("act=offer&offer=specials_coins"), "Home specialOffer");
    EXPECT_EQ(OpenLink("act=base"), "Base");
    EXPECT_EQ(OpenLink("act=offer&offer=ended"), "Base") << "An offer that has ended";
    EXPECT_EQ(OpenLink("act=code"), "Home promoCode");
    EXPECT_EQ(OpenLink("act=window&id=startAnew"), "Home") << "Links must not open this window";
    auto* attribution = AGame::Service<Orvo::External::Singular::SingularManager>()->GetObject().GetComponent<Orvo::External::AAttributionSdk>();
    // The SDK delivers the parameters already split, so this way doesn't pass through the parsing
    // of a link.
    attribution->LinkResolved.Dispatch({{"act", "base"}});
    Play(3);
    EXPECT_EQ(Place(), "Base") << "The link of the ad that led to the installation is opened";
    LinkSocket::FirstLink = "hexwatch://go?act=letters";
    Start();
    Play(2);
    EXPECT_EQ(Place(), "Home letters") << "The link that started the game is opened";
    // The game has to end before the next block, which sends a link while only the door is open.
    application.reset();
    {
        // The door accepts links before a game exists and stays open until the end of the block.
        // The link is sent before Start(), so it must be kept while the game loads. After the
        // block both the game and the door are gone, and sending fails.
        auto door = LinkSocket::Open();
        EXPECT_TRUE(LinkSocket::SendToRunningGame("hexwatch://go?act=window&id=settings"));
        Start();
        Play(2);
        EXPECT_EQ(Place(), "Home settings") << "A link that arrives during loading is opened later";
        application.reset();
    }
    EXPECT_FALSE(LinkSocket::SendToRunningGame("hexwatch://go?act=letters")) << "No game is running";
}

// Opens the current screen, with the parameters of the link.
struct OpenAgain : Orvo::DeepLinking::AScreenDeepLinkSubAction {
    Target FindTarget(const Orvo::DeepLinking::LinkData& data) override {
        Target target{Assets::Load<Orvo::View::ScreenDefinition>("data/screens/home"), {}};
        // The parameter is only added if the link has it, since at() throws for a missing key.
        // Without it the list stays empty, which the test below uses as the case where nothing
        // changes.
        if (data.contains("word")) target.Params.emplace_back(data.at("word"));
        return target;
    }
};

// The target is the screen that is already open. Without parameters the step must finish without a
// change of screen; with the parameter the screen changes exactly once, so that it can receive the
// word.
TEST_F(LinksIntoTheGame, PassParametersToAScreenThatIsOpen) {
    int changes = 0;
    AGame::Service<ScreenManager>()->OnScreenChangedSignal.AddListener([&](const auto&) { ++changes; });
    OpenAgain step;
    auto without = step.Execute({});
    Play(3);
    EXPECT_EQ(changes, 0);
    auto with = step.Execute({{"word", "hello"}});
    Play(3);
    EXPECT_EQ(changes, 1);
    EXPECT_TRUE(without.IsDone() && with.IsDone());
}

TEST_F(LinksIntoTheGame, RunActionsThatFeaturesRegister) {
    auto& links = *AGame::Service<Orvo::DeepLinking::BaseDeepLinkManager>();
    std::string said;
    // The coroutine captures nothing and takes all it needs as parameters. Parameters live in its
    // frame until it ends, while captures would belong to the lambda object, which may be gone
    // when the next frame continues here.
    auto sayLater = [](std::string& said, Orvo::DeepLinking::LinkData data) -> Task<> {
        co_await NextFrame();
        said += data["word"];
    };
    auto say = [&](bool isOnce) {
        return Orvo::DeepLinking::DynamicDeepLinkAction{isOnce, [&](Orvo::DeepLinking::LinkData data) { return sayLater(said, std::move(data)); }};
    };
    expected.push_back("already registered");
    EXPECT_FALSE(links.RegisterDynamicAction("shop", say(false))) << "The content already defines an action with this name";
    EXPECT_TRUE(links.RegisterDynamicAction("say", say(false)));
    EXPECT_FALSE(links.RegisterDynamicAction("say", say(false)));
    EXPECT_TRUE(links.RegisterDynamicAction("sayOnce", say(true)));
    // Traced: a and b are said, c as well because "say" stays registered, but d isn't, because
    // "sayOnce" was used up by b. After "say" is removed, e has no action, which leaves "abc".
    for (const char* link : {"act=say&word=a", "act=sayOnce&word=b", "act=say&word=c", "act=sayOnce&word=d"}) OpenLink(link);
    links.UnregisterDynamicAction("say");
    OpenLink("act=say&word=e");
    EXPECT_EQ(said, "abc");
}

// Links that arrive during a night must neither open their window nor end the night. After
// CloseLevel() the waiting link is carried out.
TEST_F(LinksIntoTheGame, WaitForTheEndOfANight) {
    auto& levels = *AGame::Service<LevelManager>();
    levels.StartLevel(std::make_shared<StageLevelContext>(AGame::Service<WorldManager>()->GetStageDefinition(0, StageDiffMode::Normal), 0));
    for (int i = 0; i < 3; ++i) EXPECT_EQ(OpenLink("act=letters").find("letters"), std::string::npos);
    OpenLink("act=offer&offer=ended");  // must not replace the link that waits
    EXPECT_TRUE(levels.IsLevelOpen());
    levels.CloseLevel();
    Play(6);
    EXPECT_EQ(Place(), "Home letters");
}

// A window that opens automatically would otherwise be closed by the link after a moment, and not open again.
TEST_F(LinksIntoTheGame, ComeBeforeTheWindowsThatOpenAutomatically) {
    auto& levels = *AGame::Service<LevelManager>();
    levels.StartLevel(std::make_shared<StageLevelContext>(AGame::Service<WorldManager>()->GetStageDefinition(0, StageDiffMode::Normal), 0));
    OpenLink("act=letters");
    // The clock moves on by nine hours during the night, so the patrol's window is due at the same
    // moment as the waiting link. The letters must win, and the patrol has to open once they are
    // closed.
    Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::January / 10 / 2025) + std::chrono::hours(9); });
    levels.CloseLevel();
    Play(6);
    EXPECT_EQ(Place(), "Home letters");
    AGame::Service<Orvo::View::WindowManager>()->CloseAllWindows();
    Play(3);
    EXPECT_EQ(Place(), "Home patrol") << "The patrol's bag is full";
}

// The link arrives half a second into the video. It must not cut the video short, so the test
// expects the one reward as well as the letters afterwards.
TEST_F(LinksIntoTheGame, WaitForTheEndOfAVideoAd) {
    using namespace Orvo::Adverts;
    auto& films = *AGame::Service<IAds>();
    int rewards = 0;
    films.Signals(AdType::RewardedVideo).Completed.AddListener([&](const std::string&, const AdInfoRef&) { ++rewards; });
    ASSERT_TRUE(films.ShowRewardedVideoIfReady("sample"));
    Play(0.5);
    EXPECT_EQ(Place(), "Home video");
    OpenLink("act=letters");
    Play(6);
    EXPECT_EQ(rewards, 1);
    EXPECT_EQ(Place(), "Home letters");
}

TEST_F(LinksIntoTheGame, SelectADifficultyOnlyIfItIsUnlocked) {
    auto& world = *AGame::Service<WorldManager>();
    // The mode is read without regard to capitals, and a number works too: 0 below selects the
    // normal difficulty.
    OpenLink("act=mode&mode=hArD");
    EXPECT_EQ(world.CurrentStageDiffMode(), StageDiffMode::Hard);
    EXPECT_TRUE(world.IsStageDiffModeUnlocked(StageDiffMode::Hard, world.GetCurrentStage()->StageIndex()));
    OpenLink("act=mode&mode=0");
    EXPECT_EQ(world.CurrentStageDiffMode(), StageDiffMode::Normal);
    world.SaveData().SetHighestCompletedStageIndex(0);
    // Read after the progress was lowered, so that the comparison only shows what the refused link
    // does.
    int stage = world.GetCurrentStage()->StageIndex();
    OpenLink("act=mode&mode=hard");
    EXPECT_EQ(world.CurrentStageDiffMode(), StageDiffMode::Normal);
    EXPECT_EQ(world.GetCurrentStage()->StageIndex(), stage);
}

class RandomLinks : public LinksIntoTheGame, public testing::WithParamInterface<unsigned> {};
// The parameter is the seed of the dice. The end of the range is excluded, so the seeds are 0, 1,
// 2 and 3.
INSTANTIATE_TEST_SUITE_P(Dice, RandomLinks, testing::Range(0u, 4u));

TEST_P(RandomLinks, DoNotChangeBalancesOrBlockTheGame) {
    auto money = [] {
        std::string text;
        for (const char* id : {"coins", "gems"}) {
            auto* currency = Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>(std::string("data/currencies/") + id);
            text += fmt::format("{} {} ", id, AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(currency)->Value());
        }
        return text;
    };
    std::string before = money();
    // The standard fixes the numbers this generator gives for a seed, so a failing run can be
    // repeated. A remainder is used to pick words, because the results of the standard
    // distributions may differ between libraries.
    std::mt19937 dice(GetParam());
    auto draw = [&](std::initializer_list<const char*> words) { return std::string(std::data(words)[dice() % words.size()]); };
    for (int i = 0; i < 250; ++i) {
        Orvo::DeepLinking::LinkData link{
            {"act", draw({"shop", "pass", "season", "offer", "code", "mode", "window", "letters", "base", "", "\n", "{}"})}};
        // Adds none, one or two parameters; a name drawn twice keeps the last value. The value is
        // drawn before the name, since the right side of an assignment is evaluated first. Among
        // the values are a number too large for 64 bits and a byte that isn't valid UTF-8.
        for (int more = dice() % 3; more > 0; --more) {
            link[draw({"section", "module", "id", "window", "offer", "mode", "act "})] = draw(
                {"", " ", "coins", "pass", "luckyDraw", "chain", "settings", "claim", "hard", "normal", "-1", "99999999999999999999", "%s{}\xff"});
        }
        AGame::Service<Orvo::DeepLinking::BaseDeepLinkManager>()->OnDeepLinkReceived(link);
        // From 0 to 7 frames pass, so the next link may arrive in the same frame or while the last
        // one is still being carried out.
        for (int frames = dice() % 8; frames > 0; --frames) application->Frame(1.0 / 30);
    }
    // Lets the last links finish. The balances must be the same as before, and an ordinary link
    // must still work.
    Play(8);
    EXPECT_EQ(money(), before);
    EXPECT_EQ(OpenLink("act=letters"), "Home letters");
}

}  // namespace
