/*
 * Drives the whole game and checks whether what is on the stage is up to date. Look turns a window
 * or screen into lines of text with contents, colors and grey buttons. ChangeBehindWindows and
 * ChangeBehindScreens take named changes; for each, they record the open view, open it anew,
 * record it again and let Compare report lines that only one side has. The changes of a list add
 * up in one running game, so their order matters.
 */
#include <map>
#include <set>

#include "app/tests/TheGame.h"
#include "devtools/WindowSamples.h"
#include "engine/content/AssetLoading.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Image.h"
#include "engine/ui/Selectable.h"
#include "framework/core/localization/Locale.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/meta/world/WorldManager.h"
#include "liveops/vip/VipManager.h"
#include "services/rating/RateAppManager.h"
#include "workshop/Chores.h"

namespace {

using namespace App;
namespace Locale = Orvo::Localization::Locale;

// Checks that open windows and screens follow all changes: after a change, an open window must look the same as a window that is opened again.
class OpenWindows : public TheGame {
protected:
    // The clock is set before Start, so that the game begins on the fixed date. The function reads
    // the member at each call, so a test that adds days to it moves the time of the running game.
    OpenWindows() {
        Time::SetWallClock([this] { return now; });
        Start();
        UnlockMenu(30);
        SeeWhatOpened();
        expected.insert(expected.end(), {"example.com", "already visually claimed"});
        frame = 0.05;
    }
    ~OpenWindows() override { application.reset(); }  // ends the game first, because it uses the clock of this test

    using Changes = std::vector<std::pair<std::string, std::function<void()>>>;
    using Looks = std::map<std::string, std::vector<std::string>>;

    // Makes a change while all windows are open, and reports which of them look different when they are opened again.
    void ChangeBehindWindows(const Changes& changes) {
        std::map<std::string, Orvo::Core::Param> samples;
        for (const auto& window : Orvo::View::WindowDefinitionsProvider::Instance()->GetDefinitions()) {
            if (!OfNights.contains(window->ID()) && !Restless.contains(window->ID()))
                samples[window->ID()] = Orvo::Debugging::WindowSamples::For(window->ID());
        }
        std::map<std::string, Ref<Orvo::View::WindowDetail>> open;
        auto openAll = [&] {
            AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
            Play(0.2);
            for (const auto& [id, with] : samples) open[id] = WindowManager::GetWindowDefinitionFromID(id)->OpenWindow(with);
            Play(0.8);
        };
        auto look = [&] {
            Looks looks;
            for (const auto& [id, detail] : open) {
                // A window that has closed gets no entry, because looks[id] is evaluated only
                // here. Compare then doesn't check it if it was missing from the kept looks.
                if (detail && detail->IsOpeningOrOpened() && detail->GetWindowController())
                    Look(detail->GetWindowController()->GetObject(), "", looks[id]);
            }
            return looks;
        };
        auto isOther = [&](Orvo::View::WindowDetail* window) {
            return std::ranges::none_of(open, [&](const auto& entry) { return entry.second == window; });
        };
        openAll();
        // Without this check, the tests would pass even if hardly any window had opened, because
        // there would be little to compare.
        EXPECT_GT(look().size(), 100u);
        for (const auto& [what, change] : changes) {
            change();
            Play(0.8);
            for (int i = 0; i < 5 && CloseAny(isOther); ++i) Play(3);  // windows open one after another, and rewards are animated
            // The kept look must be taken before openAll closes these windows. Those that it opens
            // already show this change, and they are the ones that stay open during the next
            // change.
            Looks kept = look();
            openAll();
            Compare(kept, look(), what);
        }
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    }
    // Runs the whole list for each of the six screens, so a change must still have an effect when
    // it is repeated. With isAway, home is shown during the change and the screen is entered again
    // before the kept look is taken.
    void ChangeBehindScreens(const Changes& changes, bool isAway = false) {
        auto* screens = AGame::Service<Orvo::View::ScreenManager>();
        auto go = [&](const std::string& id) {
            screens->ChangeScreen(*Assets::Load<Orvo::View::ScreenDefinition>("data/screens/" + id));
            Play(1.5);
            for (int i = 0; i < 5 && CloseAny([](auto*) { return true; }); ++i) Play(1.5);
        };
        for (const std::string id : {"towers", "base", "equipment", "collection", "armory", "shop"}) {
            auto look = [&] {
                Looks looks;
                Look(*screens->ActiveScreen()->LoadedScene()->Roots().front(), "", looks[id]);
                return looks;
            };
            go(id);
            for (const auto& [what, change] : changes) {
                if (isAway) go("home");
                change();
                Play(0.8);
                for (int i = 0; i < 5 && CloseAny([](auto*) { return true; }); ++i) Play(1.5);
                if (isAway) go(id);
                Looks kept = look();
                // A screen that was left can stay loaded, and would then be shown again as it was.
                // Going home first makes it inactive, so that the release can drop it and the next
                // visit loads it anew.
                go("home");
                screens->ReleasePreloadedInactiveScreens();
                go(id);
                Compare(kept, look(), what);
            }
        }
    }
    // Takes fresh by value, because operator[] adds an empty list for a missing id. Then each kept
    // line counts as a difference, which reports a window that didn't open again.
    static void Compare(const Looks& kept, Looks fresh, const std::string& what) {
        for (const auto& [id, lines] : kept) EXPECT_EQ(Differences(lines, fresh[id]), "") << id << " when " << what;
    }
    template <class Test>
    static bool CloseAny(Test test) {
        auto* windows = AGame::Service<WindowManager>();
        bool isAnyClosed = false;
        // Walks over a copy, because closing windows can change the list of the manager. A window
        // that fails the test isn't closed, and |= doesn't stop at the first success, so the
        // remaining windows are tried too.
        for (auto* window : std::vector(windows->OpenedWindows())) isAnyClosed |= test(window) && windows->CloseWindowImmediately(*window);
        return isAnyClosed;
    }
    // Goes depth first and skips an inactive object with everything below it. A pure red label
    // Price in Panel gives "/Panel/Price says 50 in 1.0 0.0 0.0".
    static void Look(const StageObject& object, const std::string& path, std::vector<std::string>& lines) {
        if (!object.IsActive()) return;
        std::string line = path + "/" + object.Name();
        auto* text = object.GetComponent<Text>();
        auto* image = object.GetComponent<Image>();
        auto* button = object.GetComponent<Selectable>();
        std::string seen;
        // Compares colors, because prices that the player can't pay are red. Ignores those of names: an open leaderboard doesn't recolor a new member.
        auto colorOf = [&](const Graphic& graphic) {
            const Color& color = graphic.GetColor();
            return object.Name() == "Name" ? "" : fmt::format(" in {:.1f} {:.1f} {:.1f}", color.r, color.g, color.b);
        };
        if (text && text->IsEnabled()) seen += " says " + text->GetText() + colorOf(*text);
        if (image && image->IsEnabled() && image->ShownSprite()) seen += " shows " + IdOfAsset(image->ShownSprite()) + colorOf(*image);
        if (button && !button->Interactable()) seen += " is grey";
        lines.push_back(line + seen);
        // Children get the path without the contents, so a changed text doesn't make every line
        // below it differ too.
        for (const auto& child : object.Children()) Look(*child, line, lines);
    }
    // Ignores the position of lines and how often they repeat: a, a, b against b, a gives an empty
    // string. A changed text appears twice, once as kept and once as fresh.
    static std::string Differences(const std::vector<std::string>& kept, const std::vector<std::string>& fresh) {
        std::string differences;
        auto print = [&](const auto& lines, const auto& others, const char* whose) {
            for (const auto& line : lines) {
                if (std::ranges::find(others, line) == others.end()) differences += whose + line;
            }
        };
        print(kept, fresh, "\nkept: ");
        print(fresh, kept, "\nfresh: ");
        return differences;
    }
    static void SetMoney(double amount) {
        for (const auto& currency : Orvo::Currencies::CurrencyDefinitionsTranslator::Instance()->GetDefinitions()) {
            auto* pocket = AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(currency.Get());
            if (pocket) pocket->Set(amount, Orvo::Saving::DirtyFlag::OnEndOfFrame);
        }
    }

    // A season, a dice round and a challenge begin on this day.
    Time::WallTime now = std::chrono::sys_days(std::chrono::February / 1 / 2027) + std::chrono::hours(12);
    // The ids here and in the next set must match those of the window definitions exactly, or the
    // window is compared after all.
    static inline const std::set<std::string> OfNights{"magicButton",      "skillChoice",       "skillChoiceElite",
                                                       "skillChoiceMulti", "skillTierUnlocked", "towerInfo"};
    // These windows aren't compared, because they are animated, depend on chance, or can only be used once.
    static inline const std::set<std::string> Restless{"afterLevel", "claim",         "luckyWheel",  "patrol", "publicProfile",
                                                       "revive",     "runeCombining", "runeMerging", "video"};
};

TEST_F(OpenWindows, UpdateWhenBalancesChange) {
    // Skips all lessons, because one of them would grant the currency that the player lacks in this test.
    AGame::Service<Orvo::Tutorials::TutorialsManager>()->SetAllTutorialFlagsCompleted(true);
    // The balance falls to 0 first, so that 5000 checks the way from poor to rich. Each screen
    // goes through the pair again, starting from 5000.
    Changes changes{{"money goes", [] { SetMoney(0); }}, {"money comes", [] { SetMoney(5000); }}};
    ChangeBehindWindows(changes);
    ChangeBehindScreens(changes);
}

// Screens of the menu stay loaded during a night. When the player returns, they must show the new progress.
TEST_F(OpenWindows, ScreensShowNewProgressAfterANight) {
    // Keeps its count between calls, because the same stored function runs once for each screen:
    // night becomes 70, 110, 150, 190, 230 and 270, so each screen has new progress to show.
    auto win = [night = 30]() mutable { AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(night += 40); };
    ChangeBehindScreens({{"forty nights are won", win}}, true);
}

TEST_F(OpenWindows, UpdateWhenTheLanguageChanges) {
    Changes changes{{"he reads German", [] { Locale::Select("de"); }}, {"he reads English", [] { Locale::Select("en"); }}};
    ChangeBehindWindows(changes);
    ChangeBehindScreens(changes);
}

TEST_F(OpenWindows, UpdateWhenRewardsAreClaimedElsewhere) {
    SetMoney(3000);
    now += std::chrono::days(1);
    Play(1);
    ChangeBehindWindows({{"all is taken", [] {
                              ClaimStarChests();
                              ClaimQuestRewards();
                              ClaimFreeOffers();
                              App::ClaimOpenRewards();
                          }}});
}

// The steps move one clock and add up: beginning at noon on 1 February, the windows are compared
// on 2, 4, 8, 10 and 26 February. A step inserted between them shifts the later ones, whose names
// may then no longer fit.
TEST_F(OpenWindows, UpdateWhenOffersAndSeasonsEnd) {
    ChangeBehindWindows({{"a membership begins",
                          [] {
                              for (auto tier : {Entities::Vip::VipType::Basic, Entities::Vip::VipType::Premium})
                                  AGame::Service<Entities::Vip::VipManager>()->TryHandleVipPurchase(tier);
                          }},
                         {"a day passes", [this] { now += std::chrono::days(1); }},
                         {"the early price ends", [this] { now += std::chrono::days(2); }},
                         {"the round ends", [this] { now += std::chrono::days(4); }},
                         {"the exchange ends", [this] { now += std::chrono::days(2); }},
                         {"the season ends", [this] { now += std::chrono::days(16); }}});
}

// The report after a battle must offer the next night as soon as the player has enough energy, for example from the shop.
TEST_F(TheGame, OffersTheNextNightOnlyIfThereIsEnoughEnergy) {
    auto setEnergy = [this](double energy) {
        Pocket("energy").Set(energy, Orvo::Saving::DirtyFlag::OnEndOfFrame);
        Play(0.2);
    };
    UnlockMenu();
    BeginNight();
    Entities::Level::CurrentLevel::Run()->Surrender();
    Play(5);
    StageObject& report = *TopWindow();
    // Alternates the amounts to see the button disappear and return while the same report stays
    // open. The last one must be 50, because Next is tapped afterwards.
    for (double energy : {0., 50., 0., 50.}) {
        setEnergy(energy);
        EXPECT_EQ(Find(report, "Next")->IsActive(), energy > 0);
    }
    Tap(report, "Next", 0);
    setEnergy(0);  // the energy was spent on another device
    Play(6);
    EXPECT_EQ(AGame::Service<Orvo::View::ScreenManager>()->CurrentScreenID(), "Home");
    ASSERT_NE(TopWindow(), nullptr) << "A window explains why no night has begun";
}

// Only currencies have counters to which they can fly.
TEST_F(TheGame, ShowsTheRewardForARatingInAWindowIfItIsNotMoney) {
    auto& rating = *AGame::Service<Orvo::RateApp::RateAppManager>();
    rating.TryClaimReward(rating.GenerateReward());
    Play(1);
    EXPECT_EQ(TopWindow(), nullptr);
    // The reset lets the same manager give a second reward within this test. This one comes from
    // the hero generator and must open a window, whereas the first had to arrive without one.
    rating.ResetState();
    rating.TryClaimReward(Assets::Load<Orvo::Rewards::ARewardGenerator>("data/seasons/pass/hero")->TryGenerateReward(true));
    Play(1);
    EXPECT_EQ(TopWindow()->Name(), "Claim(Clone)");
}

}  // namespace
