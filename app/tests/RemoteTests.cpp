/*
 * Checks what the game does with remote configuration: it must apply valid values, keep broken
 * ones away from prices and rewards, and show the result in windows, badges and reminders. The
 * tests pass JSON values under their keys to Start, which writes them to a file before it loads
 * the game, so they take the game's own way of loading. Afterwards, the tests read assets and
 * services, or touch objects by name as a player would. A test that calls Start twice replaces the
 * configuration but keeps the player's progress.
 */
#include <gmock/gmock.h>

#include "app/tests/GameTest.h"
#include "engine/content/Files.h"
#include "engine/content/Preferences.h"
#include "engine/input/Input.h"
#include "engine/ui/Text.h"
#include "framework/core/game/AGame.h"
#include "framework/core/platform/DesktopPlatform.h"
#include "framework/economy/rewards/UnknownRewards.h"
#include "framework/scheduling/taskqueue/TaskQueueDefinition.h"
#include "framework/stats/features/FeatureDefinition.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowDefinition.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/progression/TowerUpgradePricing.h"
#include "game/meta/world/WorldManager.h"
#include "liveops/offers/OfferDefinitionProvider.h"
#include "liveops/quests/CountingQuests.h"
#include "liveops/quests/QuestCategoryInstance.h"
#include "liveops/quests/QuestViews.h"
#include "liveops/specialpacks/SpecialPacks.h"
#include "liveops/trackoffers/TrackOffers.h"
#include "services/ads/IAds.h"
#include "services/ads/placements/MonetizationManager.h"
#include "services/ads/skips/SkipitsManager.h"
#include "services/clientupdates/ClientUpdateManager.h"
#include "services/cloud/backend/DeviceWorld.h"
#include "services/news/NewsManager.h"
#include "services/notifications/FileNotificationDevice.h"
#include "services/purchasing/offers/BaseOfferManager.h"
#include "services/remotedata/RemoteDataViews.h"
#include "services/sharing/ShareGameManager.h"
#include "workshop/Touchables.h"

namespace {

using namespace Engine;
using Orvo::Core::AGame;
using Orvo::View::WindowManager;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// The game with remote configuration.
class RemoteConfiguration : public App::GameTest {
protected:
    // Writes down the addresses that the game wants to open instead of opening them, and reports
    // success, so that a test can compare them.
    class Platform : public Orvo::Utils::DesktopPlatform {
    public:
        Task<bool> OpenUrl(std::string url) override {
            Opened.push_back(std::move(url));
            co_return true;
        }
        std::vector<std::string> Opened;
    };

    RemoteConfiguration() : GameTest("steered-game") {
        accepted = LogLevel::Exception;
        frame = 1.0 / 30;
        Orvo::Utils::IPlatform::SetCurrent(&platform);
        // The answers are stored before a test loads the game. BlocksAVersionThatIsTooOld expects
        // the update window as the only open one, so an unanswered question would get in the way.
        for (const char* question : {"PP&ToSConsent", "LocalConsentAnswer", "PAConsent"}) Preferences::SetInt(question, 1);
    }
    // The order matters. The listener goes first because it writes to `refused` through `this`;
    // its ID is still -1 if the test didn't listen. The application ends while the platform is
    // still set, and the platform is unset before the member that it points to is destroyed.
    ~RemoteConfiguration() override {
        Log::RemoveListener(_listener);
        application.reset();
        Assets::Forget();  // reloads the assets that remote data have changed
        Orvo::Utils::IPlatform::SetCurrent(nullptr);
    }
    // Adds all messages about remote values that the game doesn't use to `refused`.
    void ListenToRefused() {
        // Ends each message with a line break, so tests can search for one or compare the whole
        // with an empty text. Call this once in a test: a second call would overwrite the ID, and
        // the destructor would remove only the newer listener.
        _listener = Log::AddListener([this](const LogEntry& entry) {
            if (entry.level > LogLevel::Info && entry.text.find("[RemoteData]") != std::string::npos) refused += entry.text + "\n";
        });
    }
    // The file must be written before Load. A second call in the same test starts from the game's
    // own values again, not from those of the first call: in ChangesPacksAndExchangesOnlyAsAWhole,
    // a duration of 48 falls back to 24.
    void Start(std::map<std::string, Json> config) {
        Orvo::EngineGameServices::DeviceWorld world;
        world.Config = std::move(config);
        world.Write(Orvo::EngineGameServices::DeviceWorld::DefaultFile());
        Load();
        Play(3);
    }
    static std::vector<std::string> OpenWindows() {
        std::vector<std::string> ids;
        for (auto* window : AGame::Service<WindowManager>()->OpenedWindows()) ids.push_back(window->ID());
        return ids;
    }
    // Touches the first object with this name among those that can be touched at the moment, so
    // false also serves as a check that a button is out of reach. The loop must end after Play,
    // because the list was made before it and may be outdated.
    bool Tap(const std::string& name) {
        for (const auto& [object, place] : App::FindTouchables()) {
            if (object->Name() != name) continue;
            Input::Tap(place);
            Play(1);
            return true;
        }
        return false;
    }

    Platform platform;
    // Stays empty if ListenToRefused wasn't called, so a comparison with an empty text means
    // something only after that call.
    std::string refused;

private:
    int _listener = -1;
};

// A required version can't be put off, unlike the recommended one in
// AppliesRemoteDataAfterAnUpdateIsPostponed: Later can't be tapped, closing the window by force
// brings it back, and the game stays unloaded.
TEST_F(RemoteConfiguration, BlocksAVersionThatIsTooOld) {
    Start({{"clientVersions", {{"RequiredVer", {{"Maj", 1}}}}}});
    EXPECT_THAT(OpenWindows(), ElementsAre("update"));
    EXPECT_FALSE(Tap("Later"));
    EXPECT_TRUE(Tap("Get"));
    EXPECT_THAT(platform.Opened, ElementsAre("https://hexwatch.example/get"));
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    Play(1);
    EXPECT_THAT(OpenWindows(), ElementsAre("update"));
    EXPECT_FALSE(AGame::IsLoaded());
}

TEST_F(RemoteConfiguration, ExitsWithAnErrorIfItIsTooOldAndHeadless) {
    Application::HasPlayer = false;
    Start({{"clientVersions", {{"RequiredVer", {{"Maj", 1}}}}}});
    Application::HasPlayer = true;
    EXPECT_TRUE(application->HasQuit());
    // The exchange reads the status and sets it back to 0 in one step. Otherwise, the expected 1
    // would stay behind for whatever runs next in this process. HasPlayer is static too, so it has
    // been set back above.
    EXPECT_EQ(std::exchange(Application::ExitStatus, 0), 1);
}

TEST_F(RemoteConfiguration, ShowsTheDownloadStateOfAnUpdate) {
    Start({});
    auto& updates = *AGame::Service<Orvo::ClientUpdates::ClientUpdateManager>();
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    Assets::Load<Orvo::View::WindowDefinition>("data/windows/settings")->OpenWindow();
    Play(1);
    EXPECT_FALSE(Tap("Update"));
    updates.SetDownload(Orvo::ClientUpdates::UpdateState::Downloading, 0.4f);
    Play(0.5);
    // The result is ignored, since the button may or may not react while the download runs. What
    // counts is that no address is opened.
    Tap("Update");
    EXPECT_THAT(platform.Opened, IsEmpty()) << "The update isn't downloaded yet";
    updates.SetDownload(Orvo::ClientUpdates::UpdateState::AwaitingInstall);
    Play(0.5);
    EXPECT_TRUE(Tap("Update"));
    EXPECT_THAT(platform.Opened, ElementsAre("https://hexwatch.example/get"));
    updates.SetDownload(Orvo::ClientUpdates::UpdateState::None);
    Play(0.5);
    EXPECT_FALSE(Tap("Update"));
}

TEST_F(RemoteConfiguration, AppliesRemoteSettingsForVideoAds) {
    // The condition asks for 8, which a player without any progress doesn't reach, so this
    // placement grants nothing. `revive` has no such condition here and keeps granting its reward.
    Json later{{"placement_id", "doubleReward"}, {"show_condition", {{"$type", "WorldUnlckReq"}, {"_ActivationVal", 8}}}};
    Start({{"placements", {{"revive", {{"useLimitConfig", {{"maxUses", 8}}}}}}}, {"places", {{"entries", Json::array({later})}}}});
    EXPECT_EQ(Entities::Monetization::MonetizationManager::Find("revive")->GetRemainingUses(), 8);
    auto& ads = *AGame::Service<Orvo::Adverts::IAds>();
    EXPECT_FALSE(ads.GrantsRewardAt("doubleReward"));
    EXPECT_TRUE(ads.GrantsRewardAt("revive"));
}

// Parses lines such as "| `key`, `other` | description: `{"a": 1}`, `{"b": 2}` |".
std::multimap<std::string, Json> ExamplesOfThePage() {
    // A multimap keeps several examples of a key in the order of the page.
    // AcceptsTheExamplesInTheDocumentation relies on this when it picks the first or the last one.
    std::multimap<std::string, Json> examples;
    std::istringstream page(ReadFile("docs/remotedata.md").value());
    for (std::string line; std::getline(page, line);) {
        std::vector<std::string> keys;
        std::size_t used = 0;
        std::istringstream pieces(line.starts_with("| `") ? line : "");
        for (std::string text, code; std::getline(pieces, text, '`') && std::getline(pieces, code, '`');) {
            // Splitting at backquotes yields text and code in turn. Code without a brace at its
            // start is a key. The first example belongs to the first key and so on, and surplus
            // examples go to the last key: with two keys and three examples, the second key gets
            // two. A row must name a key before its first example, because the index is calculated
            // from the number of keys.
            if (!code.starts_with('{')) keys.push_back(code);
            else examples.emplace(keys[std::min(used++, keys.size() - 1)], Json::parse(code));
        }
    }
    return examples;
}

TEST_F(RemoteConfiguration, AppliesAllKindsOfPricesAndDecorations) {
    ListenToRefused();
    // The three offers use different forms of prices: units of a variable, a sale with dates, and
    // a periodic offer with a currency of its own. The sale lasts from 2020 to 2100, so it runs
    // whatever the clock says. The decorations come once with a context and once without.
    Start({{"offers", Json::parse(R"({
        "coins_bag": {"Pricing": {"Type": 5, "Variable": "data/variables/stamps", "VariablePrice": 2}, "Visual": {"Decors": [
            {"dec": "data/shop/bestValue", "ctx": {"$type": "TextDecoratorContext", "text": "Only today"}}]}},
        "coins_purse": {"Variants": [{"$type": "OneTimeSaleVariant", "ID": "autumn", "Start": "2020-10-01T00:00:00", "End": "2100-11-01T00:00:00",
            "Pricing": {"Type": 1, "Price": {"Crc": "gems", "Amt": 3}}, "Visual": {"Decors": [{"dec": "data/shop/bestValue"}]}}]},
        "patrol": {"Variants": [{"$type": "DynamicPeriodicOfferVariant", "ID": "now", "EnergyCrc": "energy",
            "Pricing": {"Type": 6, "Price": {"Crc": "gems", "Amt": 3}}, "Reward": {"$type": "CrcRewPres", "Crc": "coins", "Amt": 500}}]}})")}});
    auto offer = [](const char* id) { return Assets::Load<Orvo::UniversalOffers::ABaseOfferDefinitionProvider>(id)->GetCurrentBaseOffer(); };
    auto* bag = offer("data/shop/coins/bag");
    EXPECT_EQ(bag->Pricing().Variable(), Assets::Load<Orvo::DataStructures::AVariable<int>>("data/variables/stamps"));
    EXPECT_TRUE(bag->Prices().empty()) << "The stamps replace the usual price in gems";
    ASSERT_EQ(bag->VisualBundle().Decorators.size(), 1u);
    EXPECT_EQ(bag->VisualBundle().Decorators[0].Text.ToString(), "Only today");
    EXPECT_EQ(offer("data/shop/coins/purse")->Prices().front().Value(), 3);
    EXPECT_EQ(offer("data/shop/coins/purse")->VisualBundle().Decorators.size(), 1u);
    // The variant names a price in gems and also an energy currency. The energy wins, and exactly
    // one price is left, so the player doesn't pay in both.
    EXPECT_EQ(offer("data/patrol/offer")->Prices().front().Definition()->UniqueID(), "energy");
    EXPECT_EQ(offer("data/patrol/offer")->Prices().size(), 1u);
    EXPECT_EQ(offer("data/patrol/offer")->Pricing().VideoCount(), 1);
    EXPECT_EQ(refused, "");
}

// Broken values have two outcomes. If a price can't be understood, the offer keeps its usual one,
// which is therefore read before Start. If a reward can't be understood, the offer isn't
// available, because granting the old reward or a part of the new one would be wrong.
TEST_F(RemoteConfiguration, UnknownNamesChangeNoPriceAndLetRewardsWait) {
    auto offer = [](const char* id) { return Assets::Load<Orvo::UniversalOffers::ABaseOfferDefinitionProvider>(id)->GetAllOffers().front(); };
    auto waits = [&](const char* id) { return HasUnknownParts(offer(id)->GenerateReward()) && !offer(id)->IsAvailable(); };
    auto price = [&](const char* id) {
        const auto& amount = offer(id)->Prices().front();
        return fmt::format("{} {}", amount.Value(), amount.Definition()->UniqueID());
    };
    const std::string usualPrice = price("data/shop/coins/bag"), usualPriceOfPatrol = price("data/patrol/offer"),
                      usualPriceOfEnergy = price("data/shop/energy/much");
    ListenToRefused();
    // Broken parts stand beside correct ones. For `coins_bag`, the second price is valid, and for
    // `patron`, the first one, but neither may be applied alone. `quiet_nights` has errors in its
    // price and in its reward, so it is checked for both outcomes below.
    Start({{"offers", Json::parse(R"({
               "coins_bag": {"Pricing": {"Price": {"Crc": "gmes", "Amt": 3}, "Prices": [{"Crc": "gems", "Amt": 2}]}},
               "patron": {"Pricing": {"Type": 1, "Prices": [{"Crc": "gems", "Amt": 2}, {"Crc": "gmes", "Amt": 3}]}},
               "patrol": {"Variants": [{"$type": "DynamicPeriodicOfferVariant", "ID": "now", "EnergyCrc": "enrgy", "Pricing": {"Type": 3}}]},
               "coins_purse": {"Reward": {"Crc": "unknown", "Amt": 500}},
               "chests_plain": {"Reward": {"$type": "TowMatRandRewPres", "Amt": 5, "elems": ["light"]}},
               "passes_for_gems": {"Reward": {"Crc": ["gems"], "Amt": 500}},
               "quiet_nights": {"Pricing": {"Type": 1, "Price": "gems"}, "Reward": {"$type": "CrcRewPers", "Crc": "gems", "Amt": 500}},
               "energy_much": {"Variants": [{"$type": "RegenCurrencyPeriodicOfferVariant", "ID": "now", "Currency": "energy", "RegenPrice": 5,
                   "AdditionalCrcs": [{"Crc": "energy", "Amt": -5}]}]}})")},
           {"towers", {{"crossbow", {{"upgradePricing", "towr"}}}}},
           {"starterPack", Json::parse(R"({"firstPurchaseOffers": [
               {"$type": "CrcRewPres", "Crc": "unknown", "Amt": 5}, {"$type": "CrcRewPres", "Crc": "gems", "Amt": 5}]})")}});
    EXPECT_EQ(price("data/shop/coins/bag"), usualPrice);
    for (const char* id : {"data/shop/patron", "data/shop/quiet"})
        EXPECT_EQ(offer(id)->Pricing().Type(), Orvo::UniversalOffers::PricingType::RealCurrency) << id;
    EXPECT_EQ(price("data/patrol/offer"), usualPriceOfPatrol);
    // If the amounts were simply added, 5 energy and -5 energy would make a price of 0.
    EXPECT_EQ(price("data/shop/energy/much"), usualPriceOfEnergy) << "A negative price must not make the offer free";
    EXPECT_TRUE(waits("data/shop/coins/purse")) << "The new amount must not be granted in the previous currency";
    EXPECT_TRUE(waits("data/shop/passes")) << "The currency is a list";
    EXPECT_TRUE(waits("data/shop/chests/plain")) << "Otherwise, all towers would count as allowed";
    EXPECT_TRUE(waits("data/shop/quiet"));
    EXPECT_TRUE(Assets::Load<Entities::Level::ATowerDefinition>("data/towers/crossbow")->UpgradePricing()->IsValid());
    // The reward in an unknown currency still counts. If it were dropped, the gems would move from
    // the second place to the first.
    EXPECT_EQ(Assets::Load<Entities::Economy::TrackOfferRewardsDefinition>("data/trackOffers/starter")->TotalRewards(), 2);
    // The message names the key, the misspelt word, a similar known name and the path within the
    // value, so that the author of the configuration can find the place.
    EXPECT_THAT(refused, HasSubstr("offers.coins_bag: There is no ABaseCurrencyDefinition 'gmes'. Did you mean 'gems'? Path 'Pricing.Price.Crc'"));
    EXPECT_THAT(refused, HasSubstr("offers.quiet_nights: There is no type 'CrcRewPers'. Did you mean 'CrcRewPres'?"));
}

TEST_F(RemoteConfiguration, AcceptsTheExamplesInTheDocumentation) {
    std::multimap<std::string, Json> examples = ExamplesOfThePage();
    ASSERT_GE(examples.size(), 10u);
    ListenToRefused();
    auto message = [] {
        return Assets::Load<Entities::ShareGame::ShareGameConfig>("data/sharing/config")->ShareMessage.GetCurrentPlatformData().ToString();
    };
    Start({examples.begin(), examples.end()});  // uses only the first example of each key
    EXPECT_THAT(message(), testing::StartsWith("I play Hexwatch. Come and hold"));
    EXPECT_EQ(Assets::Load<Orvo::Skipits::SkipitsOfferConfig>("data/ads/skipsOffer")->Cooldown, std::chrono::days(3));
    EXPECT_EQ(Assets::Load<Orvo::UniversalOffers::OfferDefinitionProvider>("data/shop/coins/bag")->Pricing().Prices().front().Value(), 30);
    // In reverse order, the map keeps the last example of each key instead of the first. For the
    // bag, this changes the price from 30 to 20. If a key had three examples, the one in the
    // middle would not be tried.
    Start({examples.rbegin(), examples.rend()});
    EXPECT_EQ(message(), "Come!");
    EXPECT_EQ(Assets::Load<Orvo::UniversalOffers::OfferDefinitionProvider>("data/shop/coins/bag")->GetCurrentBaseOffer()->Prices().front().Value(),
              20);
    EXPECT_EQ(refused, "");
}

TEST_F(RemoteConfiguration, LetsPlayersTakeTheRewardsOfLockedQuests) {
    using namespace Orvo::QuestSystem;
    auto quests = [](const char* category) {
        return Assets::Load<AQuestCategoryDefinition>(std::string("data/quests/") + category)->RunningCategory().CurrentQuests();
    };
    Start({});
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(14);
    Play(1);
    for (const char* category : {"daily", "road"}) As<ACountingQuest>(quests(category).front().get())->RaiseTo(1000);
    Play(1);
    // The second start loads the same player with a configuration that locks one category and
    // changes how the other one gets its quests. The quests that were completed before must
    // survive this.
    Start({{"quests", Json::parse(R"({"daily": {"unlock_req": {"$type": "ConstantBooleanRequirement", "_ActivationRule": "IsFalse"}},
                                      "road": {"gen_strategy": {"$type": "qgen_none"}}})")}});
    while (Tap("Continue")) Play(1);  // the presentations of new features
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    Assets::Load<Orvo::View::WindowDefinition>("data/windows/quests")->OpenWindow();
    Play(1);
    EXPECT_TRUE(Tap("Take"));
    Play(1);
    EXPECT_TRUE(quests("daily").front()->IsClaimed());
    EXPECT_FALSE(quests("daily").back()->CanProgress());
    EXPECT_TRUE(Tap("Deeds"));
    auto& window = AGame::Service<WindowManager>()->GetTopWindow()->GetWindowController()->GetObject();
    for (auto* text : window.GetComponentsInChildren<Text>())
        EXPECT_THAT(text->GetText(), testing::Not(HasSubstr("{"))) << "The road has no progress";
    auto isOnRoad = [](const AQuestDisplay* row) { return row->GetObject().IsActiveInHierarchy() && row->GetObject().Parent()->Name() == "Row"; };
    EXPECT_GT(quests("road").size(), 1);
    EXPECT_EQ(std::ranges::count_if(window.GetComponentsInChildren<AQuestDisplay>(), isOnRoad), 1) << "The road only has room for one quest";
}

TEST_F(RemoteConfiguration, UnlocksQuestsWhenOthersAreCompleted) {
    using namespace Orvo::QuestSystem;
    ListenToRefused();
    Start({{"quests", Json::parse(R"({"road": {"unlock_req": {"$type": "QuestCategoryCompleted", "_Category": "weekly"}},
        "errand": {"unlock_req": {"$type": "QuestCategoryGroupCompleted", "_CategoryGroup": "data/quests/firstDay"}}})")}});
    auto category = [](const char* id) { return Assets::Load<AQuestCategoryDefinition>(std::string("data/quests/") + id); };
    // `road` waits for one category, and `errand` for a group, for which the daily quests must be
    // enough. Each is checked before and after, so a condition that is met from the start would be
    // noticed.
    for (auto [completed, unlocked] : {std::pair("weekly", "road"), {"daily", "errand"}}) {
        EXPECT_FALSE(category(unlocked)->IsUnlocked()) << unlocked;
        // Quests(...) makes a list of its own for the loop, since claiming may change the one in
        // the category.
        for (const auto& quest : Quests(category(completed)->RunningCategory().CurrentQuests())) {
            As<ACountingQuest>(quest.get())->RaiseTo(1000000);
            EXPECT_TRUE(quest->TryClaim({}));
        }
        EXPECT_TRUE(category(unlocked)->IsUnlocked()) << unlocked;
    }
    // The category counts as unlocked right after the last claim, but its quests are expected only
    // after some more frames.
    Play(0.1);
    EXPECT_FALSE(category("road")->RunningCategory().CurrentQuests().empty());
    EXPECT_EQ(refused, "");
}

TEST_F(RemoteConfiguration, ChangesPacksAndExchangesOnlyAsAWhole) {
    auto pack = [] { return Assets::Load<Orvo::SpecialOffers::SpecialPacksConfig>("data/shop/packs/specials")->Offers.front(); };
    auto exchange = [] {
        return AGame::Service<Orvo::Offers::BaseOfferManager>()->GetVirtualCurrencyOffer("coins_for_blueprints")->GetPrice().Value();
    };
    // Correct values come first. They prove that the keys reach the pack and the exchange, so the
    // second part can't pass just because nothing is ever applied.
    Start({{"packs", Json::parse(R"({"offerGens": {"bundle_road": {"duration": 48}}})")},
           {"exchange", Json::parse(R"({"offers": {"coins_for_blueprints": {"Price": {"Crc": "blueprints", "Amt": 5}}}})")}});
    EXPECT_EQ(pack().HourDuration, 48);
    EXPECT_EQ(exchange(), 5);
    ListenToRefused();
    // The duration of 48 is still valid, but it comes with a reward in an unknown currency, so the
    // whole change is dropped and the pack returns to 24. Likewise, the exchange returns from 5 to
    // its own 3 instead of taking the amount 1 in the old currency.
    Start(
        {{"packs", Json::parse(R"({"offerGens": {"bundle_road": {"duration": 48, "reward": {"$type": "CrcRewPres", "Crc": "unknown", "Amt": 5}}}})")},
         {"exchange", Json::parse(R"({"offers": {"coins_for_blueprints": {"Price": {"Crc": "unknown", "Amt": 1}}}})")}});
    EXPECT_EQ(pack().HourDuration, 24) << "Players would pay for an unknown currency";
    EXPECT_EQ(exchange(), 3);
    EXPECT_THAT(refused, HasSubstr("The offer needs a price above 0 and a reward."));
}

TEST_F(RemoteConfiguration, ListsLettersByTheirDatesAndConditions) {
    // `over` and `always` have the same dates in the past and differ only in `hasLimitedDuration`,
    // so `always` shows that dates don't count without that flag. `later` stays hidden as a whole,
    // although its first reward is correct.
    Start({{"letters", Json::parse(R"({"News": [
        {"ID": "now", "TimeConfig": {"endTime": "2100-01-01T00:00:00", "startTime": "2020-01-01T00:00:00", "hasLimitedDuration": true}},
        {"ID": "later", "Components": [{"$type": "RewardPresetNewsComponent", "rewardPresets": [
            {"Preset": {"$type": "CrcRewPres", "Crc": "gems", "Amt": 5}}, {"Preset": {"$type": "TowMatRewPres", "Tower": "catapult", "Amt": 5}}]}]},
        {"ID": "misspelt", "Components": [{"$type": "RewardPresetNewsComponent", "rewardPresets": [
            {"Preset": {"$type": "CrcRewPres", "Crc": "gems", "Amnt": 5}}]}]},
        {"ID": "over", "TimeConfig": {"endTime": "2021-01-01T00:00:00", "startTime": "2020-01-01T00:00:00", "hasLimitedDuration": true}},
        {"ID": "always", "TimeConfig": {"endTime": "2021-01-01T00:00:00", "startTime": "2020-01-01T00:00:00", "hasLimitedDuration": false}},
        {"ID": "unlocked", "UnlockCondition": {"$type": "WorldUnlckReq", "_ActivationVal": 0}},
        {"ID": "locked", "UnlockCondition": {"$type": "WorldUnlckReq", "_ActivationVal": 9}}]})")}});
    std::vector<std::string> letters;
    for (const auto& each : AGame::Service<Orvo::News::NewsManager>()->NewsInstances()) letters.push_back(each->ID());
    // If fewer than three letters were listed, this would add empty IDs, and the comparison would
    // fail. If `over` were listed by mistake, it would push `unlocked` out.
    letters.resize(3);  // removes the game's own letters
    EXPECT_THAT(letters, ElementsAre("now", "always", "unlocked"));
}

TEST_F(RemoteConfiguration, AppliesRemoteDataAfterAnUpdateIsPostponed) {
    // Set before Start, because the content is loaded there. The two letters show whether a remote
    // letter is added or replaces one: `midwinter2026` exists on both sides, `welcome` only here.
    changeContent = [] {
        using Orvo::News::NewsTextConfig;
        Assets::Load<Orvo::News::NewsConfig>("data/news/config")->News = {{.ID = "midwinter2026", .Text = NewsTextConfig::Plain("Soon!", "", "")},
                                                                          {.ID = "welcome", .Text = NewsTextConfig::Plain("Welcome!", "", "")}};
    };
    auto letter = [](const char* id, const char* name, const Json& title) { return Json{{"ID", id}, {"TextConfig", {{name, title}}}}; };
    Start({{"clientVersions", {{"RecommendVer", {{"Maj", 1}}}}},
           {"homeWeather", "snow"},
           {"letters", {{"News", {letter("party", "title", "Come!"), letter("midwinter2026", "titleLoc", {{"Fallback", "Late!"}})}}}}});
    EXPECT_FALSE(AGame::IsLoaded());
    EXPECT_TRUE(Tap("Later"));
    Play(4);
    ASSERT_TRUE(AGame::IsLoaded());
    EXPECT_THAT(platform.Opened, IsEmpty());
    std::vector<std::string> letters;
    for (const auto& each : AGame::Service<Orvo::News::NewsManager>()->NewsInstances()) {
        letters.push_back(each->Entry().Text.Title.ToString());
    }
    letters.resize(3);  // removes the other letters, which features of the game have sent
    EXPECT_THAT(letters, ElementsAre("Come!", "Late!", "Welcome!")) << "Remote letters are added, and replace letters with the same ID";
    auto* weather = Scene::Find("Home")->FindComponent<Orvo::RemoteData::RemoteDataPrefabSwitcher>();
    ASSERT_TRUE(weather && weather->ActiveInstance());
    EXPECT_EQ(weather->ActiveInstance()->Name(), "Snow");
}

TEST_F(RemoteConfiguration, NothingPointsToClosedPlaces) {
    Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::January / 10 / 2025); });  // a date on which a season is running
    // The pass with open places proves that the badges, features and reminders do appear under
    // these conditions. Without it, the pass with closed places could succeed for the wrong
    // reason.
    for (bool isOpen : {true, false}) {
        Json sections = Json::array();
        for (const char* section : {"gifts", "deals", "errands", "season", "chain", "cards", "exchange"})
            sections.push_back({{"sectionName", section}, {"isUnlocked", isOpen}});
        Json quests =
            Json::parse(isOpen ? "{}" : R"({"daily": {"unlock_req": {"$type": "ConstantBooleanRequirement", "_ActivationRule": "IsFalse"}}})");
        Start({{"shop", {{"shopSections", sections}}}, {"patrol", {{"enabled", isOpen}}}, {"quests", quests}});
        Assets::Load<Orvo::TaskQueue::TaskQueueDefinition>("data/taskQueues/home")->PushSuspend();
        AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(60);
        Assets::Load<Orvo::DataStructures::AVariable<int>>("data/variables/stamps")->SetValue(10);
        Play(0.1);
        for (const char* badge : {"gift", "deals", "stamps", "stall", "chain", "chainFree"}) {
            auto* holder = Assets::Load<Orvo::NotificationIcons::GlobalNotificationHolder>("data/badges/" + std::string(badge));
            EXPECT_EQ(holder->OwnNotificationEnabled(), isOpen) << badge;
        }
        for (const char* feature : {"patrol", "exchange", "cardPacks"})
            EXPECT_EQ(Assets::Load<Entities::Features::FeatureDefinition>("data/features/" + std::string(feature))->IsOpen(), isOpen) << feature;
        // The reminders are expected in the file once the game is paused. It is read before the
        // game resumes, because resuming may change it.
        Application::Pause(true);
        std::string reminders = *ReadFile(Orvo::Notifications::FileNotificationDevice::FilePath());
        Application::Pause(false);
        for (const char* reminder : {"A gift waits", "The patrol is back", "Quests are left"})
            EXPECT_EQ(reminders.find(reminder) != std::string::npos, isOpen) << reminder;
    }
}

}  // namespace
