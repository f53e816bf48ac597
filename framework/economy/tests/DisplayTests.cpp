/*
 * Checks the displays of rewards, generators, chances, prices and balances, and the windows and
 * flying chunks that appear when a reward is claimed. The fixtures write templates and presets as
 * JSON, Make() instantiates further objects from component lists, and a controller then creates
 * displays for the reward it is given. What the player would see is mostly read back as a list of
 * texts. Claims change the balance first, and the displayed value follows as windows close or
 * chunks arrive, so those tests must let frames pass before they compare.
 */
#include "engine/input/Input.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "framework/core/pools/StageObjectPools.h"
#include "framework/economy/displays/ClaimWindow.h"
#include "framework/economy/displays/CurrencyRewardDisplays.h"
#include "framework/economy/tests/EconomyTest.h"
#include "framework/ui/widgets/buttons/ButtonLook.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::Rewards {
namespace {

using Engine::StageObject;

// Displays rewards as texts. The displays are defined in JSON, as in content.
class DisplayTest : public Currencies::EconomyTest {
protected:
    // Writes one set of displays for each kind of controller: data/instances for rewards,
    // data/generators for generators and data/definitions for reward definitions. A test can
    // replace one of these files as long as it does so before the file is first loaded. Names such
    // as "#Amount" refer to an object within the same template.
    DisplayTest() {
        Write("templates/amount", R"({"name": "Amount", "components": ["RectTransform", "Text",
            {"$type": "CurrencyDisplay", "text": "#Amount"}, {"$type": "CurrencyRewardInstanceDisplay", "currencyDisplay": "#Amount"}]})");
        // The small pool size matters to the test of pooled displays, which returns three displays
        // and expects two to be kept.
        Write("data/amount", R"({"$type": "RewardDisplayPreset", "displayPrefab": "templates/amount", "pooled": true, "maxPoolSize": 2})");
        Write("data/instances", R"({"$type": "AvailableRewardDisplays", "displays": ["data/amount"]})");
        // All texts of this display share one Text component. A range fills firstFormat with its
        // lowest and highest amount, such as "2-5".
        Write("templates/range", R"({"name": "Range", "components": ["RectTransform", "Text", {"$type": "CurrencyRewardPresetDisplay",
            "valueDisplay": {"exactAmountText": "#Range", "firstText": "#Range", "firstFormat": "{0}-{1}"}}]})");
        Write("data/generators", R"({"$type": "RewardGeneratorDisplayPreset", "generatorRecordDisplays": ["templates/range"],
            "generatorDisplays": [{"$type": "BundleDisplayConfig"}]})");
        // The CurrencyDisplay has no text of its own here, so the Text shows nothing but the
        // chance.
        Write("templates/chance", R"({"name": "Chance", "components": ["RectTransform", "Text",
            {"$type": "CurrencyDisplay"}, {"$type": "CurrencyRewardDefinitionDisplay", "currencyDisplay": "#Chance", "probabilityText": "#Chance"}]})");
        Write(
            "templates/list",
            R"({"name": "List", "components": ["RectTransform", {"$type": "MultiRewardDefinitionDisplay", "weightedDivider": "templates/divider"}]})");
        Write("templates/divider", R"({"name": "Divider", "components": ["RectTransform", {"$type": "Text", "text": "or"}]})");
        Write("data/chance", R"({"$type": "RewardDisplayPreset", "displayPrefab": "templates/chance"})");
        Write("data/list", R"({"$type": "RewardDisplayPreset", "displayPrefab": "templates/list"})");
        Write("data/definitions", R"({"$type": "AvailableRewardDisplays", "displays": ["data/list", "data/chance"]})");
    }
    // Creates an object named "Made", so that the given components can refer to it as "#Made". The
    // counter gives each template its own path, which keeps a second call from getting the
    // template of the first.
    StageObject& Make(const std::string& components) {
        std::string id = fmt::format("templates/made{}", ++made);
        // The closing brackets are added here. A caller can therefore end the component list
        // itself and open a "children" list, which it must leave unclosed.
        Write(id, R"({"name": "Made", "components": ["RectTransform", )" + components + "]}");
        return Engine::Instantiate(*Engine::Assets::Load<StageObject>(id));
    }
    Reward Coins(int amount) { return std::make_shared<CurrencyIntRewardInstance>(coins, amount); }
    // Returns the texts of all displays, in their order.
    static std::vector<std::string> Texts(const StageObject& root) {
        std::vector<std::string> texts;
        for (auto* text : root.GetComponentsInChildren<Engine::Text>()) texts.push_back(text->GetText());
        return texts;
    }
    int made = 0;
};

using testing::ElementsAre;

TEST_F(DisplayTest, ShowsEachPartOfARewardWithPooledDisplays) {
    StageObject& pool = Make(R"({"$type": "RewardDisplaysPool"})");
    StageObject& object = Make(R"({"$type": "RewardInstanceDisplayController", "availableDisplays": "data/instances", "parentTransform": "#Made"})");
    auto& controller = *object.GetComponent<RewardInstanceDisplayController>();
    // The reward is nested and has an empty part. The display must flatten it to 1, 2 and 3,
    // without a gap for the empty one.
    auto nested = std::make_shared<MultiRewardInstance>(RewardList{Coins(2), std::make_shared<EmptyRewardInstance>(), Coins(3)});
    controller.SetRewardInstance(std::make_shared<MultiRewardInstance>(RewardList{Coins(1), nested}));
    EXPECT_THAT(Texts(object), ElementsAre("1", "2", "3"));
    // A child that no reward display created, such as a divider. CleanDisplay must remove it too.
    StageObject::Create("Line").SetParent(&object, false);
    // Sets the same anchors as a layout would.
    for (const auto& display : object.Children()) Engine::RectTransform::Of(*display).SetAnchors({0, 1}, {0, 1});

    controller.CleanDisplay();
    // Cleaned objects may remain until the frame ends, so the children are counted after it.
    Frame();
    EXPECT_TRUE(object.Children().empty());
    EXPECT_EQ(pool.Children().size(), 2u) << "the pool keeps at most two displays";
    controller.SetRewardInstance(Coins(7));
    EXPECT_THAT(Texts(object), ElementsAre("7"));
    // The display comes from the pool and still had the anchors set above. They must be reset to
    // the center, or the reused display would appear in the wrong place.
    EXPECT_EQ(Engine::RectTransform::Of(*object.Children().front()).AnchorMin(), Engine::Vector2(0.5f, 0.5f));
    // One of the two pooled displays is in use again.
    EXPECT_EQ(pool.Children().size(), 1u);
}

TEST_F(DisplayTest, ShowsThePossibleAmountsOfAGenerator) {
    // The second record grants 0 coins, so no text may appear for it.
    Write("data/inner", R"({"$type": "BundleDefinition", "records": [
        {"preset": {"$type": "RangeCurrencyRewardPreset", "currency": "data/coins", "minAmount": 2, "maxAmount": 5}},
        {"preset": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 0}}]})");
    Write("data/outer", R"({"$type": "BundleDefinition", "records": [
        {"preset": {"$type": "CurrencyRewardPreset", "currency": "data/gems", "amount": 1500}},
        {"preset": {"$type": "BundleRewardPreset", "generator": "data/inner"}}]})");
    StageObject& object = Make(R"({"$type": "RewardGeneratorDisplayController", "displays": "data/generators",
        "fallbackRewardInstancePreset": "data/instances", "parentTransform": "#Made"})");
    object.GetComponent<RewardGeneratorDisplayController>()->DisplayRewardGenerator(*Engine::Assets::Load<ARewardGenerator>("data/outer"));
    // The fixed amount uses the format for exact amounts and the range its own. The range is found
    // although it is in a generator within the generator.
    EXPECT_THAT(Texts(object), ElementsAre("1,500 x", "2-5"));
}

TEST_F(DisplayTest, CanLeaveFixedAmountsToAnotherDisplay) {
    // With onlyRanges the display turns down fixed amounts, so that a controller can choose
    // another display for them.
    StageObject& object = Make(R"({"$type": "CurrencyRewardPresetDisplay", "onlyRanges": true})");
    auto& display = *object.GetComponent<CurrencyRewardPresetDisplay>();
    EXPECT_FALSE(display.CanDisplayReward(CurrencyRewardPreset()));
    EXPECT_TRUE(display.CanDisplayReward(RangeCurrencyRewardPreset()));
}

TEST_F(DisplayTest, ShowsEachCurrencyAndItemOfAGeneratorOnce) {
    // Has no displays for records, unlike data/generators, so all records are shown by the
    // fallback for reward instances.
    Write("data/instancesOnly", R"({"$type": "RewardGeneratorDisplayPreset", "generatorDisplays": [{"$type": "BundleDisplayConfig"}]})");
    Write("templates/chest",
          R"({"name": "Chest", "components": ["RectTransform", "Text", {"$type": "ChestRewardInstanceDisplay", "amountText": "#Chest"}]})");
    Write("data/chestDisplay", R"({"$type": "RewardDisplayPreset", "displayPrefab": "templates/chest"})");
    Write("data/both", R"({"$type": "AvailableRewardDisplays", "displays": ["data/amount", "data/chestDisplay"]})");
    Write("data/chest", R"({"$type": "ChestDefinition"})");
    Write("data/dawn",
          R"({"$type": "BundleDefinition", "records": [{"preset": {"$type": "CurrencyRewardPreset", "currency": "data/gems", "amount": 7}}]})");
    // Gems and chests each appear in two places, once as a direct record and once more in a later
    // record or in the nested bundle. The second chest record leaves out its amount and counts as
    // one.
    Write("data/night", R"({"$type": "BundleDefinition", "records": [
        {"preset": {"$type": "CurrencyRewardPreset", "currency": "data/gems", "amount": 5}},
        {"preset": {"$type": "ChestRewardPreset", "chest": "data/chest", "amount": 2}},
        {"preset": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 3}},
        {"preset": {"$type": "ChestRewardPreset", "chest": "data/chest"}},
        {"preset": {"$type": "BundleRewardPreset", "generator": "data/dawn", "modifier": {"$type": "CurrencyRewardMultiplierModifier", "multiplier": 2}}}]})");
    StageObject& object = Make(R"({"$type": "RewardGeneratorDisplayController", "displays": "data/instancesOnly",
        "fallbackRewardInstancePreset": "data/both", "parentTransform": "#Made"})");
    auto& controller = *object.GetComponent<RewardGeneratorDisplayController>();
    for (int i = 0; i < 2; ++i) {  // the second round checks that CleanDisplay resets everything
        controller.CleanDisplay();
        Frame();
        controller.DisplayRewardGenerator(*Engine::Assets::Load<ARewardGenerator>("data/night"));
        // The gems are 5 + 2 * 7 = 19, because the modifier doubles the nested 7. The chests are 2
        // + 1 = 3, and the coins are 3.
        EXPECT_THAT(Texts(object), ElementsAre("19", "3", "3"));
    }
}

TEST_F(DisplayTest, ShowsTheChancesOfARewardDefinition) {
    // Makes parts that differ only in how they are drawn, since just their chances are compared.
    auto part = [&](RandomMode mode, float probability) {
        auto definition = std::make_shared<CurrencyIntRewardDefinition>(coins, 1);
        definition->RandomMode = mode;
        definition->Probability = probability;
        return definition;
    };
    // Weights are relative to their sum, here 1 + 2 + 0 = 3, which gives 33.33% and 66.67%. The
    // percentage is shown as it is, and 0.3333 is converted to 33.33%.
    auto all = std::make_shared<MultiRewardDefinition>(
        RewardDefinitionList{part(RandomMode::WeightedChance, 1), part(RandomMode::PercentChance, 12.5f), part(RandomMode::WeightedChance, 2),
                             part(RandomMode::WeightedChance, 0), part(RandomMode::ZeroToOneChance, 0.3333f), part(RandomMode::WithoutRandom, 1)});
    StageObject& object =
        Make(R"({"$type": "RewardDefinitionDisplayController", "availableDisplays": "data/definitions", "parentTransform": "#Made"})");
    object.GetComponent<RewardDefinitionDisplayController>()->SetRewardDefinition(all);
    // Parts that are drawn independently come first, and the certain one has an empty text. The
    // weighted parts follow with "or" between them. The part with weight 0 can't be drawn, so it
    // gets neither a text nor a divider.
    EXPECT_THAT(Texts(object), ElementsAre("12.5%", "33.33%", "", "33.33%", "or", "66.67%"));
}

TEST_F(DisplayTest, AppliesAStateIfADisplayOfTheChosenKindChanges) {
    // The target selects which kind of display may trigger the state. The two rows in which target
    // and kind differ must leave the text alone.
    for (auto [target, kind, isApplied] : {std::tuple{"Both", "Instance", true},
                                           {"Both", "Definition", true},
                                           {"RewardInstance", "Instance", true},
                                           {"RewardInstance", "Definition", false},
                                           {"RewardDefinition", "Instance", false}}) {
        // The doubled braces are literal braces for fmt. Only the kind and the target are filled
        // in.
        StageObject& object =
            Make(fmt::format(R"("Text", {{"$type": "CurrencyDisplay"}}, {{"$type": "CurrencyReward{}Display", "currencyDisplay": "#Made"}},
            {{"$type": "RewardDisplayUpdatedAction", "targetDisplay": "{}", "statePreset": {{
                "objects": [{{"target": "#Made:Text", "values": [{{"$type": "GlyphtextTextTextPreset", "value": "new"}}]}}]}}}})",
                             kind, target));
        auto& display = *object.GetComponent<ARewardDisplay>();
        // Sends the signal directly, so that no reward has to be shown first.
        display.OnDisplayChanged.Dispatch(display);
        EXPECT_EQ(object.GetComponent<Engine::Text>()->GetText() == "new", isApplied) << target << kind;
    }
}

TEST_F(DisplayTest, ShowsNoChanceForAListThatIsAlwaysGranted) {
    // Replaces the list template of the fixture before anything has loaded it. The toggle switches
    // the "Chance" child on when the list has a chance to show.
    Write("templates/list", R"({"name": "List", "components": ["RectTransform", {"$type": "ToggleStageObject", "on": ["#List/Chance"]},
        {"$type": "MultiRewardDefinitionDisplay", "customMainTransform": "#List", "probabilityToggle": "#List:ToggleStageObject"}],
        "children": [{"name": "Chance", "components": ["RectTransform"]}]})");
    StageObject& object =
        Make(R"({"$type": "RewardDefinitionDisplayController", "availableDisplays": "data/definitions", "parentTransform": "#Made"})");
    auto all = std::make_shared<MultiRewardDefinition>(RewardDefinitionList{std::make_shared<CurrencyIntRewardDefinition>(coins, 1)});
    // Reuses the same definition and controller, so the second round also shows that the toggle is
    // set anew for each display.
    for (auto [mode, isRandom] : {std::pair(RandomMode::WithoutRandom, false), {RandomMode::PercentChance, true}}) {
        all->RandomMode = mode;
        object.GetComponent<RewardDefinitionDisplayController>()->SetRewardDefinition(all);
        // The last child belongs to the latest call. The display of the round before may still be
        // there, because no frame has passed.
        EXPECT_EQ(object.Children().back()->FindChild("Chance")->IsActive(), isRandom);
    }
}

// Adds a window manager with its three canvases and a claim window. The summary and the details
// use the same "Rewards" object, so Watch can read both in one place.
class ClaimWindowTest : public DisplayTest {
protected:
    ClaimWindowTest() {
        Write("templates/windows",
              R"({"name": "Windows", "components": [{"$type": "WindowManager", "topUI": "#Windows/Top", "mainUI": "#Windows/Main",
            "bottomUI": "#Windows/Bottom"}], "children": [{"name": "Bottom", "components": ["RectTransform", "Canvas"]},
            {"name": "Main", "components": ["RectTransform", "Canvas"]}, {"name": "Top", "components": ["RectTransform", "Canvas"]}]})");
        Write("templates/claim",
              R"({"name": "Claim", "components": ["RectTransform", {"$type": "ClaimWindowController", "closeButtons": ["#Claim/Close"],
            "summaryDisplay": "#Claim/Rewards", "detailedDisplay": "#Claim/Rewards"}],
            "children": [{"name": "Close", "components": ["RectTransform", "Image", "Button"]}, {"name": "Rewards", "components": ["RectTransform",
                {"$type": "RewardInstanceDisplayController", "availableDisplays": "data/instances", "parentTransform": "#Claim/Rewards"}]}]})");
        Write("data/claim", R"({"$type": "WindowDefinition", "ID": "claim", "templateObjectReference": "templates/claim"})");
        Make(R"({"$type": "RewardDisplaysPool"})");
        Engine::Instantiate(*Engine::Assets::Load<StageObject>("templates/windows")).GetComponent<View::WindowManager>()->Load({});
        Frames();
    }
    // Lets a tenth of a second pass in small steps, so that windows can open or close and
    // animations can advance.
    void Frames() {
        for (int i = 0; i < 5; ++i) Frame(0.02);
    }
    // Returns what the window shows before each tap on its close button, until it closes.
    std::vector<std::string> Watch(const Reward& reward, ClaimWindowBehavior behavior) {
        auto metaData = std::make_shared<OpenWindowClaimMetaData>(behavior);
        metaData->ClaimWindowOverride = Engine::Assets::Load<View::WindowDefinition>("data/claim");
        EXPECT_TRUE(Claimer().TryClaim(reward, metaData));
        std::vector<std::string> seen;
        // The limit ends the test if a window never closes. The surplus entries then make the
        // comparison fail.
        for (int i = 0; i < 6; ++i) {
            Frames();
            auto* window = Core::AGame::Service<View::WindowManager>()->GetTopWindow();
            if (!window) return seen;
            StageObject& root = window->GetWindowController()->GetObject();
            std::string text;
            // Joins the parts of one window with spaces, so a summary of 3 coins and 4 gems reads
            // "3 4".
            for (const std::string& part : Texts(*root.FindChild("Rewards"))) text += (text.empty() ? "" : " ") + part;
            seen.push_back(text);
            root.FindChild("Close")->GetComponent<Engine::Button>()->Click();
        }
        return seen;
    }
};

TEST_F(ClaimWindowTest, ShowsASummaryOrSinglePopupsAsConfigured) {
    // Creates a new reward for each claim, so that no claim sees one that was already granted.
    auto both = [&] {
        return std::make_shared<MultiRewardInstance>(RewardList{Coins(1), Coins(2), std::make_shared<CurrencyIntRewardInstance>(gems, 4)});
    };
    // The 1 and 2 coins are merged into one display, in the summary as well as in single popups.
    EXPECT_THAT(Watch(both(), ClaimWindowBehavior::ShowOnlySummary), ElementsAre("3 4"));
    EXPECT_THAT(Watch(both(), ClaimWindowBehavior::ShowOnlyPopup), ElementsAre("3", "4"));
    EXPECT_THAT(Watch(both(), ClaimWindowBehavior::ShowBoth), ElementsAre("3", "4", "3 4"));
    EXPECT_THAT(Watch(Coins(5), ClaimWindowBehavior::ShowOnlySummary), ElementsAre("5"));
    // An empty reward still opens the window, which then shows no texts.
    EXPECT_THAT(Watch(std::make_shared<EmptyRewardInstance>(), ClaimWindowBehavior::ShowOnlySummary), ElementsAre(""));
    // Three claims of 3 coins and one of 5 make 14. The displayed value has caught up after all
    // windows are closed.
    EXPECT_EQ(Money().GetCurrencyPocket(coins)->DisplayValue(), 14);
}

TEST_F(ClaimWindowTest, ClosesTheBriefWindowAtTheNextTouch) {
    // This window has no close button and stays open for one second.
    Write("templates/claim", R"({"name": "Claim", "components": ["RectTransform", {"$type": "SimpleClaimWindowController", "secondsShown": 1,
        "summaryDisplay": "#Claim/Rewards"}], "children": [{"name": "Rewards", "components": ["RectTransform",
            {"$type": "RewardInstanceDisplayController", "availableDisplays": "data/instances", "parentTransform": "#Claim/Rewards"}]}]})");
    auto metaData = std::make_shared<OpenWindowClaimMetaData>(ClaimWindowBehavior::ShowSimpleClaimSummary);
    metaData->ClaimWindowOverride = Engine::Assets::Load<View::WindowDefinition>("data/claim");
    Claimer().TryClaim(Coins(5), metaData);
    Frames();
    auto& windows = *Core::AGame::Service<View::WindowManager>();
    EXPECT_NE(windows.GetTopWindow(), nullptr);
    // Only about a tenth of a second has passed, and a further tenth follows, so the window can't
    // have closed by its timer. The touch is at a corner, as it needn't hit anything.
    Engine::Input::Tap({1, 1});
    Frames();
    EXPECT_EQ(windows.GetTopWindow(), nullptr);
}

TEST_F(ClaimWindowTest, BuysNothingIfThePriceChangesOrDisappearsWhileThePlayerIsAsked) {
    Write("templates/ask", R"({"name": "Ask", "components": ["RectTransform", "BaseWindowController"]})");
    Write("data/ask", R"({"$type": "WindowDefinition", "ID": "ask", "templateObjectReference": "templates/ask"})");
    Write("data/question", R"({"$type": "ConfirmationWindowSetup"})");
    // The button is a child, so that hiding the parent view hides it while the question is open.
    StageObject& view = Make(R"("ParentViewBehaviourEnable"], "children": [{"name": "Buy", "components": ["RectTransform", "Image", "Button",
        {"$type": "PurchaseWithCurrencyButton", "button": "#Made/Buy", "question": "data/question", "questionWindow": "data/ask"}]})");
    auto& purchase = *view.GetComponentInChildren<Currencies::PurchaseWithCurrencyButton>();
    int bought = 0;
    purchase.SignalOnPurchaseSuccess.AddListener([&] { ++bought; });
    Money().AddCurrency({coins, 100});
    // Clicks at a price of 10, changes the price or hides the view while the question is open, and
    // then confirms. The view is shown again at the end, so that the next call can click.
    auto buy = [&](double priceWhileAsked, bool isShownWhileAsked) {
        purchase.SetPurchaseCost({coins, 10});
        purchase.GetComponent<Engine::Button>()->Click();
        // The question needs a few frames to open. Without them there would be no top window to
        // confirm below.
        Frames();
        purchase.SetPurchaseCost({coins, priceWhileAsked});
        view.SetActive(isShownWhileAsked);
        Core::AGame::Service<View::WindowManager>()->GetTopWindow()->GetWindowController()->CloseWindow(true);
        Frames();
        view.SetActive(true);
    };
    // The player could afford 50 of 100 coins, so this purchase fails because of the changed price
    // alone. In the next one only the visibility changes.
    buy(50, true);
    buy(10, false);
    EXPECT_EQ(bought, 0);
    // With nothing changed the same steps buy once, which shows that the earlier attempts weren't
    // stopped by the setup.
    buy(10, true);
    EXPECT_EQ(bought, 1);
    EXPECT_EQ(Balance(coins), 90);
}

TEST_F(ClaimWindowTest, UpdatesTheDisplayedValueIfTheCounterIsDestroyedFirst) {
    Write("templates/chunk", R"({"name": "Chunk", "components": ["RectTransform"]})");
    StageObject& counter = Make(R"("ParentViewBehaviourEnable"], "children": [{"name": "Counter", "components": ["RectTransform",
        {"$type": "CurrencyController", "currency": "data/coins", "chunk": "templates/chunk"}]})");
    Reward kept = Coins(5);  // keeps a reference to the reward, as its owner may do
    EXPECT_TRUE(Claimer().TryClaim(kept, std::make_shared<FlyInClaimMetaData>()));
    Frames();
    auto& pocket = *Money().GetCurrencyPocket(coins);
    // The chunks are still on their way to the counter, so the display hasn't changed yet.
    EXPECT_EQ(pocket.DisplayValue(), 0);
    // Destroys the counter in flight, so it can't count the chunks on arrival. The coins must
    // reach the displayed value all the same, within the second that follows.
    Engine::DestroyNow(&counter);
    for (int i = 0; i < 10; ++i) Frames();
    EXPECT_EQ(pocket.DisplayValue(), 5);
}

TEST_F(ClaimWindowTest, LimitsFlyingChunksIfManyRewardsAreClaimed) {
    Write("templates/chunk", R"({"name": "Chunk", "components": ["RectTransform"]})");
    Make(R"("ParentViewBehaviourEnable"], "children": [{"name": "Counter", "components": ["RectTransform",
        {"$type": "CurrencyController", "currency": "data/coins", "chunk": "templates/chunk"}]})");
    for (int i = 0; i < 1000; ++i) Claimer().TryClaim(Coins(1), std::make_shared<FlyInClaimMetaData>());
    Frames();
    auto& pocket = *Money().GetCurrencyPocket(coins);
    // After a tenth of a second, 100 coins are still flying, one for each chunk. The other 900
    // claims were displayed without a chunk of their own, which keeps the number of objects small.
    EXPECT_EQ(pocket.DisplayValue(), 900);
    // Two more seconds are enough for the remaining chunks to arrive.
    for (int i = 0; i < 20; ++i) Frames();
    EXPECT_EQ(pocket.DisplayValue(), 1000);
}

TEST_F(ClaimWindowTest, UsesTheChunkTemplateOfEachCounterIfNamesAreEqual) {
    Utils::StageObjectPools pools;
    Core::AGame::RegisterService(&pools);
    // Neither template sets a name, and both files are called "chunk". Pools that told templates
    // apart by name alone would mix them up. Only the gem has an Image, by which the test
    // recognizes it.
    Write("templates/coin/chunk", R"({"components": ["RectTransform"]})");
    Write("templates/gem/chunk", R"({"components": ["RectTransform", "Image"]})");
    Make(R"("ParentViewBehaviourEnable"], "children": [
        {"name": "Coins", "components": ["RectTransform", {"$type": "CurrencyController", "currency": "data/coins", "chunk": "templates/coin/chunk"}]},
        {"name": "Gems", "components": ["RectTransform", {"$type": "CurrencyController", "currency": "data/gems", "chunk": "templates/gem/chunk"}]})");
    // Chunks fly in the top layer, above the other windows, so they are looked up there and not
    // below their counters.
    auto& layer = Core::AGame::Service<View::WindowManager>()->TopUI()->GetObject();
    Claimer().TryClaim(Coins(1), std::make_shared<FlyInClaimMetaData>());
    Frames();
    // Without this check, an Image that was there from the start could be mistaken for the gem.
    EXPECT_EQ(layer.GetComponentsInChildren<Engine::Image>().size(), 0u);
    Claimer().TryClaim(std::make_shared<CurrencyIntRewardInstance>(gems, 1), std::make_shared<FlyInClaimMetaData>());
    Frames();
    EXPECT_EQ(layer.GetComponentsInChildren<Engine::Image>().size(), 1u);
    // The pools are local, so they must be unregistered before they are destroyed.
    Core::AGame::UnregisterService(&pools);
}

TEST_F(DisplayTest, UpdatesTheShownMaximumOfARegeneratingCurrency) {
    StageObject& object = Make(R"("ParentViewBehaviourEnable", "Text"], "children": [{"name": "Energy", "components": ["RectTransform",
        {"$type": "RegenDisplay", "currency": "data/energy", "maximum": "#Made"}]})");
    Money().AddCurrency({energy, 20});  // fills the energy, so that it doesn't regenerate
    Frame();
    EXPECT_THAT(Texts(object), ElementsAre("/30"));
    // The balance doesn't change here, so the display must notice the new maximum by itself.
    Engine::As<Currencies::CurrencyDefinitionRegenInt>(energy)->SetRegenMax(40);
    Frame();
    EXPECT_THAT(Texts(object), ElementsAre("/40"));
}

TEST_F(DisplayTest, CountsToTheBalanceIfAListenerSpendsPartOfAGain) {
    StageObject& object =
        Make(R"("ParentViewBehaviourEnable", "Text", {"$type": "CurrencyDisplay", "text": "#Made"}], "children": [{"name": "Counter",
        "components": ["RectTransform", {"$type": "CurrencyController", "currency": "data/coins", "display": "#Made"}]})");
    Money().SignalOnCurrencyChange().AddListener([this](Currencies::CurrencyPocket&, const Currencies::CurrencyChange& change) {
        // Spending sends a negative change to this same listener. The condition ignores it, or the
        // listener would call itself until the coins run out.
        if (change.ChangeDelta > 0) Money().TrySpendCurrency({coins, 4});
    });
    Money().AddCurrency({coins, 10});
    for (int i = 0; i < 50; ++i) Frame(0.02);
    // The counter must end at 10 - 4 = 6. If it counted to the gain that started it, it would stop
    // at 10.
    EXPECT_THAT(Texts(object), ElementsAre("6"));
}

TEST_F(DisplayTest, ChangesTheColorOfAPriceWhileThePlayerCantPayIt) {
    // Four colors are possible: white or #888 if the price is affordable, and #f00 or #f88 if it
    // isn't. The second of each pair applies while the button looks unavailable.
    StageObject& object = Make(R"({"$type": "Text", "color": "#fff"}, {"$type": "CurrencyDisplay", "text": "#Made"},
        {"$type": "ButtonLook", "idleWords": "#888"}, {"$type": "UnaffordableColor", "price": "#Made", "color": "#f00", "idleColor": "#f88"})");
    auto color = [&] { return object.GetComponent<Engine::Text>()->GetColor().ToHex(); };
    Money().AddCurrency({coins, 5});
    object.GetComponent<Currencies::CurrencyDisplay>()->SetAmount({coins, 8});
    EXPECT_EQ(color(), "#ff0000");
    // The balance is now exactly 8, which is enough. The color must change with the balance,
    // although the price is the same.
    Money().AddCurrency({coins, 3});
    EXPECT_EQ(color(), "#ffffff");
    auto* button = object.GetComponent<CustomUI::ButtonLook>();
    button->SetUseful(false);
    object.GetComponent<Currencies::CurrencyDisplay>()->SetAmount({coins, 9});
    EXPECT_EQ(color(), "#ff8888") << "The button looks unavailable";
    // The price of 9 is affordable again, so the text returns to the idle color of the button, not
    // to its original white.
    Money().AddCurrency({coins, 1});
    EXPECT_EQ(color(), "#888888");
    object.GetComponent<Currencies::CurrencyDisplay>()->SetAmount({coins, 10});
    // The price of 10 is still one coin too high. Only the look of the button changes, and the
    // color must follow from idle red to full red.
    button->SetUseful(true);
    EXPECT_EQ(color(), "#ff0000");
    Money().AddCurrency({coins, 1});
    EXPECT_EQ(color(), "#ffffff");
    // Keeps the returned service, so that it can be registered again below for whatever still
    // needs the wallets.
    auto* wallets = Core::AGame::UnregisterService<Currencies::ICurrencyManager>();
    button->SetUseful(false);  // buttons can also change while the game restarts and has no wallets
    Core::AGame::RegisterService(wallets);
}

}  // namespace
}  // namespace Orvo::Rewards
