/*
 * Checks how a player gets past a video ad by paying with tokens or other currency, and what
 * happens when that isn't possible. The fixture writes the assets, and Open adds a configuration,
 * restarts the game and loads the services; tests then ask SkipitsManager directly or click
 * buttons built from templates. Answers arrive as tasks that advance with Frame, so a test has to
 * step frames before it reads a result that depends on a window or a delay. Assets must be written
 * before the code that loads them runs, which is why tests replace the sale window before they
 * call Open.
 */
#include "engine/ui/Button.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/tests/EconomyTest.h"
#include "framework/ui/window/WindowManager.h"
#include "services/ads/skips/CurrencySkipVideoButton.h"
#include "services/ads/tests/Videos.h"

namespace Orvo::Skipits {
namespace {

// Each gem skips one video.
class SkipsTest : public Currencies::EconomyTest {
protected:
    SkipsTest() {
        Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
            {"type": "Orvo.View.WindowDefinitionsProvider", "asset": "data/windows"}]})");
        Write("data/windows", R"({"$type": "WindowDefinitionsProvider", "definitions": ["data/sale"]})");
        // The template named here is not written by the fixture, so the sale window can't open by
        // default. Tests that need the window write templates/sale and point this definition to
        // it.
        Write("data/sale", R"({"$type": "WindowDefinition", "ID": "sale", "templateObjectReference": "templates/notThere"})");
        Write("data/shown", R"({"$type": "PersistentDateTimeVariable", "saveID": "shown", "dataContainerDefinition": "data/progress"})");
        Write("data/offer", R"({"$type": "SkipitsOfferConfig", "lastOfferShownTime": "data/shown", "offerWindow": "data/sale"})");
        Write("templates/bubble", R"({"name": "Bubble", "components": ["RectTransform", "ParentViewBehaviour",
            {"$type": "SkipitsBubbleController", "videoButton": "#Bubble/Video", "skipCurrencyButton": "#Bubble/Pay"}],
            "children": [{"name": "Video", "components": ["RectTransform", "Button"]}, {"name": "Pay", "components": ["RectTransform", "Button"]}]})");
    }
    // Takes JSON fields without the outer braces and places them in the skip configuration.
    // Skipping is switched on by default, but that field is left out if the text itself begins
    // with enableSkipits, since the key would otherwise appear twice. A caller that sets this
    // field must therefore put it first.
    void Open(const std::string& config) {
        std::string enabled = config.starts_with(R"("enableSkipits")") ? "" : R"("enableSkipits": true, )";
        Write("data/skips", R"({"$type": "SkipitsConfig", "offer": "data/offer", )" + enabled + config + "}");
        // One canvas serves as top, main and bottom layer, as these tests don't depend on the
        // order of windows.
        Write("templates/skips", R"({"name": "Skips", "components": [{"$type": "SkipitsManager", "config": "data/skips", "currency": "data/gems"},
            {"$type": "WindowManager", "topUI": "#Skips/Top", "mainUI": "#Skips/Top", "bottomUI": "#Skips/Top"}],
            "children": [{"name": "Top", "components": ["RectTransform", "Canvas"]}]})");
        Restart();
        auto& object = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/skips"));
        for (auto* service : object.GetComponents<Loader::ILoadable>()) service->Load({});
        Frame();
    }
    // Asks to skip the video at the door and steps up to 50 frames until the answer is there. It
    // suits cases that end without input from the player; tests with an open window hold the task
    // themselves and close the window in between.
    SkipResult Ask() {
        Engine::Task<SkipResult> answer = SkipitsManager::TryToSkip("door", nullptr);
        for (int i = 0; i < 50 && !answer.IsDone(); ++i) Frame();
        return answer.Result();
    }
};

TEST_F(SkipsTest, ShowsTheVideoIfTheTokenOfferCannotOpen) {
    Open(R"("showInsufficientSkipCurrency": false)");
    auto* offer = Engine::Assets::Load<SkipitsOfferConfig>("data/offer");
    // The offer has to be due at the start, or the last check would say nothing about the failed
    // attempt. An offer that could not open must not use up its cooldown.
    ASSERT_TRUE(offer->IsDue());
    EXPECT_EQ(Ask(), SkipResult::Video);
    EXPECT_TRUE(offer->IsDue()) << "The window of the offer was never shown";
}

TEST_F(SkipsTest, OffersNoTokensForAVideoThatPaysLess) {
    Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
        {"type": "PriceList", "asset": "data/prices"}, {"type": "Orvo.View.WindowDefinitionsProvider", "asset": "data/windows"}]})");
    // A token is worth 5 and one unit of energy 0.5. A video with 9 energy pays 4.5, less than the
    // token, so the answer is the video at once. With 10 energy it pays 5.0, and an equal value is
    // already enough for the offer.
    Write("data/prices", R"({"$type": "PriceList", "prices": [{"things": ["data/gems"], "gems": 5}, {"things": ["data/energy"], "gems": 0.5}]})");
    Write("templates/sale", R"({"name": "Sale", "components": ["RectTransform", "WindowController"]})");
    Write("data/sale", R"({"$type": "WindowDefinition", "ID": "sale", "templateObjectReference": "templates/sale"})");
    Open(R"("showInsufficientSkipCurrency": false)");
    // The multiplication turns the whole number into a double, which the braces would not accept
    // without a cast.
    auto reward = [&](int amount) { return Rewards::CurrencyRewardsExtensionMethods::ToRewardInstance({energy, 1.0 * amount}); };
    EXPECT_EQ(SkipitsManager::TryToSkip("door", nullptr, reward(9)).Result(), SkipResult::Video);
    EXPECT_FALSE(SkipitsManager::TryToSkip("door", nullptr, reward(10)).IsDone()) << "The window with the tokens is open";
}

TEST_F(SkipsTest, SpendsABoughtTokenAfterTheConfiguredDelay) {
    Write("templates/sale", R"({"name": "Sale", "components": ["RectTransform", "WindowController"]})");
    Write("data/sale", R"({"$type": "WindowDefinition", "ID": "sale", "templateObjectReference": "templates/sale"})");
    Write("data/offer",
          R"({"$type": "SkipitsOfferConfig", "lastOfferShownTime": "data/shown", "offerWindow": "data/sale", "applySkipitDelaySeconds": 3})");
    Open(R"("showInsufficientSkipCurrency": false)");
    // Steps of a tenth of a second let delays run as in a real game. Rounding can add one more
    // frame, so the checks below keep about a second of distance from the moment that matters.
    auto pass = [&](double seconds) {
        for (; seconds > 0; seconds -= 0.1) Frame(0.1);
    };
    Engine::Task<SkipResult> answer = SkipitsManager::TryToSkip("door", nullptr);
    pass(1);
    // The gem arrives while the sale window is open, like a purchase, and the window is closed
    // afterwards.
    Money().SetCurrency({gems, 1});
    Core::AGame::Service<View::WindowManager>()->CloseWindow(*Engine::Assets::Load<View::WindowDefinition>("data/sale"));
    // The delay of 3 seconds counts from the closing of the window. After 2 seconds the task still
    // waits and the gem is still held; after 4 seconds the skip is done and the gem is spent.
    pass(2);
    EXPECT_FALSE(answer.IsDone());
    EXPECT_EQ(Balance(gems), 1);
    pass(2);
    ASSERT_TRUE(answer.IsDone());
    EXPECT_EQ(answer.Result(), SkipResult::Skip);
    EXPECT_EQ(Balance(gems), 0);
}

TEST_F(SkipsTest, ShowsNoVideoToAPlayerWhoClosesTheTokenOffer) {
    Write("templates/sale", R"({"name": "Sale", "components": ["RectTransform", "WindowController"]})");
    Write("data/sale", R"({"$type": "WindowDefinition", "ID": "sale", "templateObjectReference": "templates/sale"})");
    Write("data/offer", R"({"$type": "SkipitsOfferConfig", "lastOfferShownTime": "data/shown", "offerWindow": "data/sale"})");
    Open(R"("showInsufficientSkipCurrency": false)");
    // The result passed on closing decides the answer. Closing without a value means that the
    // player wants neither the token nor the video, while an explicit false leads to the video.
    for (auto [result, expected] : {std::pair(Core::Param(), SkipResult::Nothing), {Core::Param(false), SkipResult::Video}}) {
        // Thirty days take the clock past the cooldown of the offer, so that the second round gets
        // a window too.
        wallClock += std::chrono::days(30);
        Engine::Task<SkipResult> answer = SkipitsManager::TryToSkip("door", nullptr);
        // The window needs some frames to open before it can be closed, and the task needs some
        // more to finish after that.
        for (int i = 0; i < 10; ++i) Frame(0.1);
        Core::AGame::Service<View::WindowManager>()->CloseWindow(*Engine::Assets::Load<View::WindowDefinition>("data/sale"), result);
        for (int i = 0; i < 10; ++i) Frame(0.1);
        ASSERT_TRUE(answer.IsDone());
        EXPECT_EQ(answer.Result(), expected);
    }
}

TEST_F(SkipsTest, OffersTokensEachTimeIfThereIsNoCooldown) {
    Open(R"("showInsufficientSkipCurrency": false)");
    auto* offer = Engine::Assets::Load<SkipitsOfferConfig>("data/offer");
    // An offer shown just now is not due under the default cooldown. With an empty cooldown the
    // same time no longer holds it back.
    offer->LastOfferShownTime->SetValue(DateTime::UtcNow());
    EXPECT_FALSE(offer->IsDue());
    offer->Cooldown = {};
    EXPECT_TRUE(offer->IsDue());
}

TEST_F(SkipsTest, SpendsATokenOnlyIfTheConfigurationAllowsIt) {
    // With enableChoice off, the one gem is spent without a question, from 1 to 0. Where currency
    // skips are disabled by force or skipping is off, the video is the answer and the gem stays. A
    // CompoundRequirement without contents counts as met here, so the skip is free, even while
    // enableSkipits is false.
    for (auto [config, answer, remainingGems] :
         {std::tuple(R"("enableChoice": false)", SkipResult::Skip, 0),
          {R"("forceDisableCurrencySkip": true)", SkipResult::Video, 1},
          {R"("enableSkipits": false)", SkipResult::Video, 1},
          {R"("freeSkipRequirement": {"$type": "CompoundRequirement"})", SkipResult::Skip, 1},
          {R"("enableSkipits": false, "freeSkipRequirement": {"$type": "CompoundRequirement"})", SkipResult::Skip, 1}}) {
        Open(config);
        // The balance is set after Open, because Open restarts the game for each row.
        Money().SetCurrency({gems, 1});
        EXPECT_EQ(Ask(), answer) << config;
        EXPECT_EQ(Balance(gems), remainingGems) << config;
    }
}

TEST_F(SkipsTest, AcceptsTokensWhileAdsAreDisabled) {
    Open(R"("showInsufficientSkipCurrency": false)");
    auto& videos = Engine::StageObject::Create("Videos").AddComponent<Adverts::Videos>();
    videos.Load({});
    Write("templates/button", R"({"components": ["RectTransform", "ParentViewBehaviourEnable", "Button", "VideoButtonWithSkip"]})");
    auto& object = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/button"));
    auto& touched = *object.GetComponent<Engine::Button>();
    auto& button = *object.GetComponent<VideoButtonWithSkip>();
    int paid = 0;
    button.SignalVideoWatched.AddListener([&] { ++paid; });
    Frame();
    // While ads run, the button works without tokens, as the video can be shown. Once ads are
    // removed by force, a token is the one way left, so the button follows the balance. No frame
    // passes between the change and the check, so the button has to react at once.
    for (auto [isForced, tokens, isTouchable] : {std::tuple(false, 0.0, true), {true, 0, false}, {true, 1, true}}) {
        videos.SetForceRemoveAds(isForced);
        Money().SetCurrency({gems, tokens});
        EXPECT_EQ(touched.IsInteractable(), isTouchable) << isForced << tokens;
    }
    // The skip spends the token and still pays the reward of the video. With the balance back at 0
    // and ads still disabled, the button must switch itself off.
    button.ShowAd();
    EXPECT_EQ(paid, 1);
    EXPECT_EQ(Balance(gems), 0);
    EXPECT_FALSE(touched.IsInteractable());
}

TEST_F(SkipsTest, SkipsAVideoForCurrencyOnlyIfTheVideoWouldPay) {
    using enum VideoWithSkipType;
    Open(R"("enableChoice": false)");
    auto& videos = Engine::StageObject::Create("Videos").AddComponent<Adverts::Videos>();
    videos.Load({});
    // Builds a door button for one pair of settings. The pair is part of the asset name, so that
    // templates with different settings don't overwrite one another. The price has two parts, 2
    // gems and 1 coin, and the player needs both.
    auto make = [&](const char* enabled, const char* insufficient) -> Adverts::CurrencySkipVideoButton& {
        std::string id = fmt::format("templates/{}{}", enabled, insufficient);
        Write(id, fmt::format(R"({{"name": "Door", "components": ["RectTransform", "ParentViewBehaviourEnable", "Button",
            {{"$type": "CurrencySkipVideoButton", "skipButton": "#Door", "videoButton": "#Door/Film", "skipEnabled": "{}", "showInsufficientSkipCurrency": "{}",
              "infoBubblePrefab": "templates/bubble", "skipPrices": [{{"currency": "data/gems", "amount": 2}}, {{"currency": "data/coins", "amount": 1}}]}}],
            "children": [{{"name": "Film", "components": ["RectTransform", {{"$type": "VideoButton", "locationID": "door"}}]}}]}})",
                              enabled, insufficient));
        return *Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>(id)).GetComponent<Adverts::CurrencySkipVideoButton>();
    };
    // The gems suffice in every row, so the coin alone decides whether the player can pay.
    Money().SetCurrency({gems, 2});
    // While ads run, a player who can pay gets a choice and one who can't gets the video, unless
    // insufficient currency is to be shown as well. Without ads the video drops out, so Choice
    // becomes Skip and Video becomes Disabled. The setting OnAdsDisabled applies just in the rows
    // where ads are removed by force, which is why the last row stays with the video although the
    // player holds both currencies.
    for (auto [enabled, insufficient, isForced, held, state] : {std::tuple("Always", "Never", false, 1, Choice),
                                                                {"Always", "Never", false, 0, Video},
                                                                {"Always", "Always", false, 0, Choice},
                                                                {"Always", "Never", true, 1, Skip},
                                                                {"Always", "Never", true, 0, Disabled},
                                                                {"Always", "OnAdsDisabled", true, 0, Skip},
                                                                {"Never", "Always", true, 1, Disabled},
                                                                {"OnAdsDisabled", "Always", false, 1, Video}}) {
        videos.SetForceRemoveAds(isForced);
        Money().SetCurrency({coins, static_cast<double>(held)});
        EXPECT_EQ(make(enabled, insufficient).CurrentSkipState(), state) << enabled << insufficient << isForced << held;
    }

    // Collects the signals in the order in which they arrive, so one string shows both whether the
    // reward was paid and whether a video was skipped.
    std::string told;
    videos.SetForceRemoveAds(true);
    videos.RewardedVideoWatchSkippedSignal.AddListener([&](const std::string& location) { told += location + " spared "; });
    auto& button = make("Always", "Never");
    auto& video = *button.GetObject().GetComponentInChildren<Adverts::VideoButton>();
    video.SignalVideoWatched.AddListener([&] { told += "paid "; });
    // The video button is refreshed first, so that the click meets the state the test has just
    // set. Returning the text also empties it, and the next press starts from nothing.
    auto press = [&] {
        video.UpdateState();
        button.GetComponent<Engine::Button>()->Click();
        Frame();
        return std::exchange(told, "");
    };
    Money().SetCurrency({coins, 0});
    EXPECT_EQ(press(), "") << "The player has gems, but no coin";
    Money().SetCurrency({coins, 1});
    videos.pays = false;
    EXPECT_EQ(press(), "") << "The placement has reached its limit";
    videos.pays = true;
    // A reward is already waiting for this location. The first press hands it out without a skip
    // signal and must leave the currency alone, as the next press needs the full price.
    videos.KeepReward("door");
    EXPECT_EQ(press(), "paid ") << "The video was already watched, so nothing must be paid";
    EXPECT_EQ(press(), "paid door spared ");
    // The sum is 0 only if the last press took both parts of the price, the 2 gems and the coin.
    EXPECT_EQ(Balance(gems) + Balance(coins), 0);
}

TEST_F(SkipsTest, LetsThePlayerPayInsteadOfWatchingInAGameWithoutTokens) {
    // This interface has window and bubble managers but no SkipitsManager, so the button has to
    // work on its own price and bubble.
    Write("templates/ui", R"({"name": "UI", "components": [{"$type": "WindowManager", "topUI": "#UI/Top", "mainUI": "#UI/Top", "bottomUI": "#UI/Top"},
        {"$type": "InfoBubbleManager", "bubblesRoot": "#UI/Top"}], "children": [{"name": "Top", "components": ["RectTransform", "Canvas"]}]})");
    Write("templates/door", R"({"name": "Door", "components": ["RectTransform", "ParentViewBehaviourEnable", "Button",
        {"$type": "CurrencySkipVideoButton", "skipButton": "#Door", "videoButton": "#Door/Film", "skipPrices": [{"currency": "data/gems", "amount": 2}],
         "infoBubblePrefab": "templates/bubble"}],
        "children": [{"name": "Film", "components": ["RectTransform", {"$type": "VideoButton", "locationID": "door"}]}]})");
    Restart();
    auto& ui = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/ui"));
    auto& top = *ui.FindChild("Top");
    for (auto* service : ui.GetComponents<Loader::ILoadable>()) {
        service->Load({});
        Frame();
    }
    Engine::StageObject::Create("Videos").AddComponent<Adverts::Videos>().Load({});
    // The door is placed below the canvas that is also the root of the bubbles, so the search
    // further down finds the bubble there.
    auto& door = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/door"), &top);
    int paid = 0;
    door.GetComponentInChildren<Adverts::VideoButton>()->SignalVideoWatched.AddListener([&] { ++paid; });
    Money().SetCurrency({gems, 2});
    Frame();
    // The first click opens the bubble with the two ways to go on and takes no currency yet; the
    // payment follows from its Pay button.
    door.GetComponent<Engine::Button>()->Click();
    Frame();
    auto* bubble = top.GetComponentInChildren<SkipitsBubbleController>();
    ASSERT_TRUE(bubble);
    bubble->GetObject().FindChild("Pay")->GetComponent<Engine::Button>()->Click();
    // The payment and the reward get a second of frames to complete.
    for (int i = 0; i < 10; ++i) Frame(0.1);
    EXPECT_EQ(paid, 1);
    EXPECT_EQ(Balance(gems), 0);
}

// Offers to skip the video ad for one gem.
class Sale : public Adverts::ASkipVideoOfferController {
public:
    // The type has no fields to read from JSON, so the template names just its type and the test
    // sets the static members instead.
    static void Describe(Engine::TypeBuilder<Sale>&) {}
    // Answers at once without a window. If the offer is declined, the first request comes back
    // unchanged and the video follows. If it is taken, the request keeps the location but carries
    // a price of one gem, which the caller then has to charge.
    Engine::Task<Adverts::SkipVideoOfferResult> TryShowOffer(std::vector<Adverts::SkipRequestContext> options) override {
        if (!IsTaken) co_return {.Shown = true, .SelectedSkipRequest = options.front()};
        co_return {.Shown = true, .SelectedSkipRequest = Adverts::SkipRequestContext{options.front().LocationID, {{Gems.Get(), 1}}}};
    }
    // The button creates its own Sale from the template, so the test steers it through static
    // members instead of a pointer. Gems has to be set before the offer is taken, as the price
    // refers to it.
    static inline bool IsTaken = false;
    static inline Engine::Ref<Currencies::ABaseCurrencyDefinition> Gems;
};
// Stands at namespace scope so that it exists before a test loads a template that names this type.
const Engine::Described<Sale> sale;

TEST_F(SkipsTest, CanShowAnOfferBeforeTheVideo) {
    Open(R"("enableChoice": false)");
    auto& videos = Engine::StageObject::Create("Videos").AddComponent<Adverts::Videos>();
    videos.Load({});
    // With skipEnabled at Never the button itself sells no skip, so a gem can be spent through the
    // offer alone.
    Write("templates/door", R"({"name": "Door", "components": ["RectTransform", "ParentViewBehaviourEnable", "Button",
        {"$type": "CurrencySkipVideoButton", "skipButton": "#Door", "videoButton": "#Door/Film", "skipEnabled": "Never", "skipVideoOfferController": {"$type": "Sale"}}],
        "children": [{"name": "Film", "components": ["RectTransform", {"$type": "VideoButton", "locationID": "door"}]}]})");
    auto& door = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/door"));
    int paid = 0;
    door.GetComponentInChildren<Adverts::VideoButton>()->SignalVideoWatched.AddListener([&] { ++paid; });
    Money().SetCurrency({gems, 1});
    Sale::Gems = gems;
    // The declined offer comes first, because it leaves the one gem for the round in which the
    // offer is taken.
    for (bool isTaken : {false, true}) {
        Sale::IsTaken = isTaken;
        door.GetComponent<Engine::Button>()->Click();
        Frame();
        EXPECT_EQ(videos.IsVisible(Adverts::AdType::RewardedVideo), !isTaken);
        // Three seconds give the video time to end and pay in the first round; in the second no
        // video is visible.
        for (int i = 0; i < 30; ++i) Frame(0.1);
        // The reward comes once in both rounds, and the exchange resets the count for the next
        // one.
        EXPECT_EQ(std::exchange(paid, 0), 1) << isTaken;
        EXPECT_EQ(Balance(gems), isTaken ? 0 : 1);
    }
}

}  // namespace
}  // namespace Orvo::Skipits
