/*
 * Checks the sale of offers from the data sheet to the player's balance: prices and sales,
 * purchase limits, periodic offers, video ads, remote data, the cards that show offers, and the
 * daily shop. A typical test writes its sheets, calls Restart to load them, gives the player some
 * currency, buys with TryPurchaseOffer or PurchaseOffer, and compares the balances and the failure
 * reason. Where progress has to survive, the test runs a frame, restarts the game and asks again.
 * Time moves only as far as a test moves it, so the expected days and hours can be worked out from
 * noon on 1 May. DailyShopTest adds the deals of a day to this setup, and ShopTorture plays with
 * them until the game is killed.
 */
#include <unistd.h>

#include "engine/Log.h"
#include "engine/Screen.h"
#include "engine/input/Input.h"
#include "engine/json/JsonSerializer.h"
#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/rewards/Chests.h"
#include "framework/economy/rewards/PayScale.h"
#include "framework/saving/SaveSerializer.h"
#include "framework/saving/tests/KilledGame.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "framework/stats/unlockables/ManualToggleRequirement.h"
#include "framework/stats/unlockables/SharedRequirement.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "liveops/offers/OfferDefinitionProvider.h"
#include "liveops/offers/OfferDisplay.h"
#include "liveops/offers/PassingOffers.h"
#include "liveops/offers/PricingData.h"
#include "liveops/offers/ResoldOffer.h"
#include "liveops/shop/DailyShopManager.h"
#include "liveops/shop/ShopManager.h"
#include "liveops/tests/OfferTest.h"
#include "services/ads/skips/SkipitsManager.h"
#include "services/analytics/tests/ReceivedAnalytics.h"

namespace Orvo::UniversalOffers {
namespace {

using Entities::DailyShop::DailyShopManager;
using std::chrono::days, std::chrono::hours, std::chrono::minutes;
using testing::ElementsAre;
using enum OfferPurchaseFailureReason;

// Follows two offers through the same days. The first has a single sale from 13:00 to 15:00 on 1
// May, the second a sale that returns every week. The listener is attached to the first offer
// only, so the changes of the weekly price must not raise the counter.
TEST_F(OfferTest, AppliesSalePricesDuringTheScheduledTime) {
    const std::string once = R"(, "reward": )" + Gives("coins", 100) + R"(, "variants": [{"$type": "OneTimeSaleVariant", "id": "may", )" +
                             Price("gems", 7) + R"(, "start": "2024-05-01T13:00:00", "end": "2024-05-01T15:00:00"}])";
    const std::string weekly =
        R"(, "reward": )" + Gives("coins", 100) + R"(, "variants": [{"$type": "PeriodicSaleVariant", "id": "weekend", )" + Price("gems", 5) +
        R"(, "start": "2024-04-06T00:00:00", "end": "2024-05-12T12:00:00", "duration": "2.00:00:00", "cooldown": "7.00:00:00"}])";
    WriteOffer("once", Price("gems", 10), once);
    WriteOffer("weekly", Price("gems", 10), weekly);
    Restart();
    // The sale is the last of the provider's offers, after the one at the usual price. Its summary
    // shows dates without times, so a sale that starts and ends on the same day shows this day
    // twice.
    EXPECT_EQ(Engine::As<ASaleVariant>(Provider("once").GetAllOffers().back())->GetSummary(), "may - Once (01.05.2024 - 01.05.2024)");
    int changes = 0;
    Provider("once").OnStateChangedSignal.AddListener([&] { ++changes; });
    struct Case {
        TimeSpan later;
        int once, weekly, changes;
    };
    // The steps lead to 12:59, 13:01 and 15:01 on 1 May, then to 15:01 on 4, 5, 6, 11, 12 and 18
    // May. The cooldown of 7 days counts from the start of a sale, not from its end: from 6 April
    // the sales start on 13, 20 and 27 April, 4 May and 11 May, and last two days. The sale of 11
    // May would run until 13 May, but the end at noon on 12 May cuts it short, and none starts on
    // 18 May.
    for (const Case& step : {Case{minutes(59), 10, 10, 0},
                             {minutes(2), 7, 10, 1},
                             {hours(2), 10, 10, 2},
                             {days(3), 10, 5, 2},
                             {days(1), 10, 5, 2},
                             {days(1), 10, 10, 2},
                             {days(5), 10, 5, 2},
                             {days(1), 10, 10, 2},
                             {days(6), 10, 10, 2}}) {
        Later(step.later);
        EXPECT_THAT((std::array{PriceOf("once"), PriceOf("weekly"), changes}), ElementsAre(step.once, step.weekly, step.changes))
            << "on " << Timer::TimerUtils::Now().ToText();
    }
}

// An offer that throws because of a mistake in its data.
struct BrokenOffer : OfferDefinitionProvider {
    static void Describe(Engine::TypeBuilder<BrokenOffer>& type) { type.Base<OfferDefinitionProvider>(); }
    // Runs while the offers are loaded. The other offers of the same test have to be sold
    // nevertheless, so the exception must not end the loading of the whole list.
    void Initialize() override { throw std::runtime_error("a mistake"); }
};
// Registers the type under its name, so that a sheet can ask for it with "$type": "BrokenOffer".
const Engine::Described<BrokenOffer> broken;

// Covers two kinds of mistakes with opposite results. An offer whose price can't be read must not
// be sold, because a missing price would otherwise mean that it costs nothing. An offer with an
// extreme duration is still sold once, and must neither overflow nor renew itself by accident.
TEST_F(OfferTest, RefusesInvalidPricesAndToleratesInvalidDurations) {
    WriteOffer("broken", Price("gems", 10), R"(, "reward": )" + Gives("coins", 100), "BrokenOffer");
    const std::string selector = "PeriodicOfferSelectorDefinitionProvider";
    const std::string gift = R"("variants": [{"id": "free", "pricing": {"type": "Free"}, "reward": )" + Gives("coins", 1) + "}]";
    // 5,000,000 days are more than 13,000 years, so the end of this period lies far beyond the
    // year 9999. The sum of the start and the duration therefore must not be taken as an ordinary
    // date.
    WriteOffer("never", R"("duration": "5000000.00:00:00", )" + gift, "", selector);
    WriteOffer("cooldown", R"("duration": "5000000.00:00:00", "useCyclicalExpiration": false, )" + gift, "", selector);
    WriteOffer("noTime", R"("duration": "00:00:00", )" + gift, "", selector);
    // An offer with a misspelt price must not be free.
    WriteOffer("noPrice", R"("pricing": {"type": "VirtualCurrency", "price": 5})", R"(, "reward": )" + Gives("coins", 100));
    WriteOffer("noAmount", R"("pricing": {"type": "VirtualCurrency", "prices": [{"currency": "data/gems", "amout": 5}]})",
               R"(, "reward": )" + Gives("coins", 100));
    WriteOffer("noCurrency", Price("gemz", 5), R"(, "reward": )" + Gives("coins", 100));
    Restart();
    // The test accepts any failure reason, since it only matters that nothing is sold.
    for (std::string name : {"noPrice", "noAmount", "noCurrency"}) EXPECT_NE(TryPurchaseOffer(Offer(name)), None) << name;
    for (int start = 0; start < 2; ++start) {
        // On the first start, each gift can be taken once. Then 365 * 200 days pass, which is
        // still far less than the long durations, so the gifts must count as taken on the second
        // start. The same holds for the duration of zero: it means that the offer isn't renewed,
        // not that it is renewed at once.
        for (std::string name : {"never", "cooldown", "noTime"}) EXPECT_EQ(TryPurchaseOffer(Offer(name)), start == 0 ? None : Unknown) << name;
        Frame();
        wallClock += days(start == 0 ? 365 * 200 : 0);
        Restart();
    }
}

TEST_F(OfferTest, SellsOffersIfTheSaveContainsADateInTheYear9999) {
    WriteOffer("gift", R"("variants": [{"id": "free", "pricing": {"type": "Free"}, "reward": )" + Gives("coins", 1) + "}]", "",
               "PeriodicOfferSelectorDefinitionProvider");
    Restart();
    auto& counter = Core::AGame::Service<OfferManager>()->PeriodicOffers();
    // The saved purchase lies one hour before the end of the year 9999, so adding even a single
    // day leads past that year. The name "gift_free" is made of the IDs of the offer and its
    // variant, which is how the counter tells variants apart.
    counter.GetValue()->List = {{"gift_free", 1, DateTime(std::chrono::December / 31 / 9999, hours(23), DateTimeKind::Utc)}};
    counter.SetDirty(Saving::DirtyFlag::Immediate);
    Restart();
    Money().AddCurrency({gems, 10});
    // An unrelated offer is bought first, to show that the odd date doesn't disturb the others.
    // The gift itself is available again in spite of its purchase in the future, and is then taken
    // for today.
    EXPECT_EQ(TryPurchaseOffer(Offer("purse")), None);
    EXPECT_EQ(TryPurchaseOffer(Offer("gift")), None);
    EXPECT_EQ(TryPurchaseOffer(Offer("gift")), Unknown);
}

TEST_F(OfferTest, SellsAOneTimeOfferOnceIfTheSavedCountIsNegative) {
    WriteOffer("starter", Price("gems", 10), R"(, "oneTimePurchase": true, "reward": )" + Gives("coins", 100));
    Restart();
    auto& counter = Core::AGame::Service<OfferManager>()->PurchasedOffers();
    // If the count were used as it is, the first purchase would raise it from -3 to -2, and the
    // offer would still look unsold. A negative count therefore has to be treated like zero before
    // the purchase is added, so that the second attempt fails.
    counter.GetValue()->List = {{"starter", -3}};
    counter.SetDirty(Saving::DirtyFlag::Immediate);
    Restart();
    Money().AddCurrency({gems, 100});
    EXPECT_EQ(TryPurchaseOffer(Offer("starter")), None);
    EXPECT_EQ(TryPurchaseOffer(Offer("starter")), Unknown);
}

// The first purchase takes the free variant, and the following three take the one for a gem. The
// last variant stays on sale because of useInfiniteOffers, so no attempt may fail. A limit of 0
// stands for "no limit", and it is already reported while the free variant is current.
TEST_F(OfferTest, SellsTheLastVariantWithoutLimitIfConfigured) {
    WriteOffer("barrel",
               R"("useInfiniteOffers": true, "variants": [{"id": "free", "pricing": {"type": "Free"}, "reward": )" + Gives("coins", 1) +
                   R"(}, {"id": "dear", )" + Price("gems", 1) + R"(, "reward": )" + Gives("coins", 1) + "}]",
               "", "PeriodicOfferSelectorDefinitionProvider");
    Restart();
    Money().AddCurrency({gems, 100});
    for (int time = 0; time < 4; ++time) {
        EXPECT_EQ(Offer("barrel").Uses().Limit, 0) << "There is nothing to count down";
        EXPECT_EQ(TryPurchaseOffer(Offer("barrel")), None);
    }
}

// The card belongs to the daily offer but falls back to the purse when the daily offer can't be
// bought. It does so for two different reasons here: at first the player has no gem, and at the
// end both uses are spent.
TEST_F(OfferTest, ShowsTheRemainingUsesOfTheDisplayedOffer) {
    WriteOffer("daily", R"("variants": [{"id": "a", "usageCountLimit": 2, )" + Price("gems", 1) + R"(, "reward": )" + Gives("coins", 1) + "}]", "",
               "PeriodicOfferSelectorDefinitionProvider");
    Write("templates/card", R"({"name": "Card", "components": ["RectTransform", "ParentViewBehaviourEnable", "OfferDisplay", "Text",
        {"$type": "PeriodicOfferController", "offerDefinition": "data/daily", "altOffers": ["data/purse"], "usesText": "#Card"}]})");
    Restart();
    auto& card = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/card"));
    EXPECT_EQ(card.GetComponent<OfferDisplay>()->Offer()->OfferID(), "purse") << "The player can't pay the daily offer";
    Money().AddCurrency({gems, 50});
    // The text is read before each purchase, so it shows 2/2, then 1/2 after one purchase and
    // nothing after two. The third purchase is refused, and its result is of no interest. No frame
    // runs in between, so the card has to update its text during the purchase.
    for (const char* uses : {"2/2", "1/2", ""}) {
        EXPECT_EQ(card.GetComponent<Engine::Text>()->GetText(), uses);
        TryPurchaseOffer(*Provider("daily").GetCurrentBaseOffer());
    }
    EXPECT_EQ(card.GetComponent<OfferDisplay>()->Offer()->OfferID(), "purse");
}

// With useInfiniteOffers, the last variant starts again as soon as its two uses are spent, and a
// counter of the uses would have nothing to tell. The text therefore has to stay at "2/2 left"
// before each of the four purchases, of which none may fail.
TEST_F(OfferTest, CountsAllUsesOfAnEndlessVariant) {
    WriteOffer("barrel",
               R"("useInfiniteOffers": true, "variants": [{"id": "a", "usageCountLimit": 2, "pricing": {"type": "Free"}, "reward": )" +
                   Gives("coins", 1) + "}]",
               "", "PeriodicOfferSelectorDefinitionProvider");
    Write("templates/card", R"({"name": "Card", "components": ["RectTransform", "ParentViewBehaviourEnable", "OfferDisplay", "Text",
        {"$type": "PeriodicOfferController", "offerDefinition": "data/barrel", "counters": [{"text": "#Card", "showTotal": true, "suffix": " left"}]}]})");
    Restart();
    auto& card = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/card"));
    for (int time = 0; time < 4; ++time) {
        EXPECT_EQ(card.GetComponent<Engine::Text>()->GetText(), "2/2 left");
        EXPECT_EQ(TryPurchaseOffer(Offer("barrel")), None);
    }
}

// The offer is free, so only its requirement can disable the button. The balance goes from 0 to 10
// and back, which checks both directions, and 10 is exactly the required amount, so the limit
// itself counts as enough. The offer is set once, and the card must follow the balance without
// being told again.
TEST_F(OfferTest, DisabledButtonIsEnabledWhenTheRequirementIsMet) {
    WriteOffer("hat", R"("pricing": {"type": "Free"})",
               R"(, "requirement": {"$type": "HasEnoughCurrencyRequirement",
        "currencyAmount": {"currency": "data/gems", "amount": 10}}, "reward": )" +
                   Gives("coins", 1));
    Write(
        "templates/card",
        R"({"name": "Card", "components": ["RectTransform", "ParentViewBehaviourEnable", "Button", {"$type": "OfferDisplay", "purchaseButton": "#Card"}]})");
    Restart();
    auto& card = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/card"));
    card.GetComponent<OfferDisplay>()->SetInstance(&Offer("hat"));
    for (double balance : {0, 10, 0}) {
        Money().SetCurrency({gems, balance});
        Frame();
        EXPECT_EQ(card.GetComponent<Engine::Button>()->IsInteractable(), balance == 10);
    }
}

// The reward has a type that the game doesn't know, as data for a newer version might have. Such
// an offer is not available, but neither has it been bought, so the card as a whole has to
// disappear instead of switching its IsAvailable child. The purse shows that the same card stays
// visible for a valid offer, even though the player has no gems to pay for it.
TEST_F(OfferTest, HidesAnOfferWithAnUnknownRewardInsteadOfShowingItAsBought) {
    WriteOffer("future", R"("pricing": {"type": "Free"})", R"(, "reward": {"$type": "UnknownRewardPreset"})");
    Write("templates/card", R"({"name": "Card", "components": ["RectTransform", "ParentViewBehaviourEnable",
        {"$type": "OfferDisplay", "availableToggle": "#Card/IsAvailable"}],
        "children": [{"name": "IsAvailable", "components": ["ToggleStageObject"]}]})");
    Restart();
    for (const char* name : {"purse", "future"}) {
        auto& card = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/card"));
        card.GetComponent<OfferDisplay>()->SetInstance(&Offer(name));
        Frame();
        EXPECT_EQ(card.IsActive(), name == std::string("purse")) << name;
    }
}

// Remote data use the names and references of saves.
TEST_F(OfferTest, RemoteDataCanChangeTheRulesOfTheShop) {
    // Registers the roll tables and the pages of offer chains as well. The changes below name a
    // table by its ID "deals" and an offer by its ID "purse", not by the path of a sheet, so these
    // sheets have to be known when the references are resolved.
    Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
        {"type": "CurrencyGlobalData", "asset": "data/known"}, {"type": "OfferDefinitionsTranslator", "asset": "data/offers"},
        {"type": "OfferRollTableDefinitionsTranslator", "asset": "data/tables"}, {"type": "OfferChainPageDefinitionsTranslator", "asset": "data/pages"}]})");
    Write("data/tables", R"({"$type": "OfferRollTableDefinitionsTranslator", "definitions": ["data/table"]})");
    Write("data/table", R"({"$type": "OfferRollTableDefinition", "uniqueID": "deals", "records": [{"offer": "data/purse"}]})");
    Write("data/pages", R"({"$type": "OfferChainPageDefinitionsTranslator", "definitions": ["data/page"]})");
    Write("data/page", R"({"$type": "OfferChainPageDefinition", "uniqueID": "first"})");
    Restart();
    Engine::JsonSerializer remote(Saving::SaveSerializer::CreateSettings());
    // Elements left over from the sheet would make a written list longer than the list in the
    // change, and the comparison below would fail.
    remote.settings.replaceLists = true;
    const std::pair<const char*, const char*> changes[] = {
        {"ShopConfig", R"({"unlockCond": null, "shopSections": [{"sectionName": "coins", "isUnlocked": false}]})"},
        {"DailyShopConfig",
         R"({"DailyDealsRefreshTime": {"TimeSpan": "12:00:00"}, "DailyDealsTracks": [{"OfferRollTable": "deals", "SwapCondition": null, "ConditionalTrack": null}]})"},
        {"OfferRollTableDefinition", R"({"Records": [{"Offer": "purse", "Freq": 2.0}]})"},
        {"VipConfig", R"({"VipDuration": {"TimeSpan": "7.00:00:00"}, "ReminderTime": {"TimeSpan": "02:00:00"}})"},
        {"VipTierPreset", R"({"AdditionalMaxEnergy": 7, "Offer": "purse", "MaxUnclaimedDays": 3})"},
        {"PatrolEarningsConfig", R"({"enabled": true, "UnlockReq": null})"},
        {"SpecialOfferDefinition", R"({"OfferDisplayCount": 3, "fallbackOfferDefinition": "purse"})"},
        {"OfferChainPageDefinition", R"({"offers": ["purse", "purse"]})"},
    };
    for (const auto& [type, change] : changes) {
        // Each sheet starts almost empty. The daily shop gets a track first, so that the change
        // has to replace an existing list there.
        Write(fmt::format("data/{}", type),
              fmt::format(R"({{"$type": "{}"{}}})", type,
                          type == std::string("DailyShopConfig") ? R"(, "tracks": [{"offerRollTable": "data/table"}])" : ""));
        auto& sheet = *Engine::Assets::Load<Engine::DataSheet>(fmt::format("data/{}", type));
        const Engine::Json changed = Engine::Json::parse(change);
        remote.PopulateTree(changed, sheet);
        // Writes the whole sheet back and compares only the names that occur in the change. A name
        // that the sheet doesn't know would be missing in the written text, and a reference that
        // can't be resolved would come back with another value, so both show up as a difference.
        const Engine::Json written = Engine::Json::parse(remote.Write(sheet));
        for (const auto& [name, value] : changed.items()) EXPECT_EQ(written.value(name, Engine::Json()), value) << type << "." << name;
    }
}

// A sale in the short notation of saves, with "Crc" and "Amt" for the currency and amount of a
// price. It lasts from midnight on 1 May to midnight on 3 May, so it is already running when a
// test starts at noon.
static Engine::Json SaleAt(int gems, const std::string& id = "weekend") {
    return {{"$type", "OneTimeSaleVariant"},
            {"ID", id},
            {"Start", "2024-05-01T00:00:00"},
            {"End", "2024-05-03T00:00:00"},
            {"Pricing", {{"Type", 1}, {"Prices", {{{"Crc", "gems"}, {"Amt", gems}}}}}}};
}

// Changes two kinds of offers while the game is running: an ordinary one gets a new reward, sales
// and a doubled first purchase, and a periodic one gets a new variant in place of its old one. No
// Restart follows, so the changes have to apply to the offers that are already loaded.
TEST_F(OfferTest, RemoteDataCanStartASaleAndChangeTheReward) {
    WriteOffer("bucket", "", R"("variants": [{"id": "first", )" + Price("gems", 1) + R"(, "reward": )" + Gives("water", 1) + "}]",
               "PeriodicOfferSelectorDefinitionProvider");
    Restart();
    int refused = 0;
    // The tolerant serializer reports a problem in the data and carries on with the rest, so an
    // invalid sale in the list doesn't prevent the valid one from being used.
    auto remote = Saving::SaveSerializer::Tolerant(Saving::SaveSerializer::Global(), [&](const Engine::JsonProblem&) { ++refused; });
    remote.settings.replaceLists = true;
    const Engine::Json reward{{"$type", "CrcRewPres"}, {"Crc", "coins"}, {"Amt", 500}};
    remote.PopulateTree({{"Reward", reward}, {"DoubleFirstPurchase", true}, {"Variants", {SaleAt(0), SaleAt(7), SaleAt(6, "")}}}, Provider("purse"));
    remote.PopulateTree({{"UseInfiniteOffers", true}, {"Variants", {{{"ID", "night"}, {"Pricing", SaleAt(3)["Pricing"]}, {"Reward", reward}}}}},
                        Provider("bucket"));
    Money().AddCurrency({gems, 20});
    // The sale for 7 gems applies, which leaves 20 - 7 = 13 gems. The new reward of 500 coins is
    // given once, because a purchase in a sale isn't doubled.
    EXPECT_EQ(TryPurchaseOffer(Offer("purse")), None);
    EXPECT_THAT(Purse(), ElementsAre(500, 13));
    // The new variant costs 3 gems and gives the same 500 coins, so the purse holds 1000 coins and
    // 13 - 3 = 10 gems.
    EXPECT_EQ(TryPurchaseOffer(Offer("bucket")), None);
    EXPECT_THAT(Purse(), ElementsAre(1000, 10));
    // At noon on 4 May the sale has been over for a day and a half. The offer costs 10 gems again,
    // which takes the last ones, and as the first purchase at the usual price it gives 2 * 500
    // coins.
    Later(std::chrono::days(3));
    EXPECT_EQ(TryPurchaseOffer(Offer("purse")), None);
    EXPECT_THAT(Purse(), ElementsAre(2000, 0)) << "The usual price, and the first purchase without a sale";
}

// A price can be sent as a single "Price", as a list of "Prices" or as both. The single price
// comes first in the result, followed by the list, and an empty list doesn't remove it.
TEST_F(OfferTest, RemoteDataCanUseAllKindsOfPrices) {
    WriteOffer("bucket", "", R"("variants": [{"id": "first", )" + Price("gems", 1) + R"(, "reward": )" + Gives("water", 1) + "}]",
               "PeriodicOfferSelectorDefinitionProvider");
    Restart();
    Engine::JsonSerializer remote(Saving::SaveSerializer::CreateSettings());
    remote.settings.replaceLists = true;
    const std::pair<const char*, std::vector<int>> changes[] = {
        {R"({"Price": {"Crc": "gems", "Amt": 4}})", {4}},
        {R"({"Price": {"Crc": "gems", "Amt": 5}, "Prices": []})", {5}},
        {R"({"Price": {"Crc": "gems", "Amt": 6}, "Prices": [{"Crc": "coins", "Amt": 7}]})", {6, 7}},
        {R"({"Type": 4})", {}},
    };
    // The changes are applied to the same offer one after another, so each also has to replace
    // what the one before has left. The first one replaces the 10 gems of the sheet by 4, and the
    // last one leaves no price in a currency at all.
    for (const auto& [change, expected] : changes) {
        remote.PopulateTree(Engine::Json{{"Pricing", Engine::Json::parse(change)}}, Provider("purse"));
        std::vector<int> prices;
        for (const auto& price : Offer("purse").Prices()) prices.push_back(price.Value());
        EXPECT_EQ(prices, expected) << change;
    }
    remote.Populate(R"({"Variants": [{"$type": "RegenCurrencyPeriodicOfferVariant", "ID": "well", "Currency": "energy", "RegenPrice": 2,
        "AdditionalCrcs": [{"Crc": "gems", "Amt": 3}], "Reward": {"$type": "CrcRewPres", "Crc": "coins", "Amt": 500}}]})",
                    Provider("bucket"));
    Provider("bucket").Initialize();
    // The energy comes first and the additional currencies follow, so the front of the list is the
    // 2 energy and the back is the 3 gems.
    EXPECT_EQ(PriceOf("bucket"), 2);
    EXPECT_EQ(Offer("bucket").Prices().back().Value(), 3);
}

// A player must be able to rely on a price even if the remote data are wrong. The five values are
// an empty list, an amount of zero, a negative amount, an amount without a currency and a number
// instead of a list. All are sent to the same offer, so none may leave a trace that would make the
// next one look valid.
TEST_F(OfferTest, KeepsItsPriceIfTheRemotePriceIsInvalid) {
    Restart();
    auto remote = Saving::SaveSerializer::Tolerant(Saving::SaveSerializer::Global(), [](const Engine::JsonProblem&) {});
    for (const char* prices : {"[]", R"([{"Crc": "gems", "Amt": 0}])", R"([{"Crc": "gems", "Amt": -5}])", R"([{"Amt": 5}])", "5"}) {
        remote.PopulateTree(Engine::Json{{"Pricing", {{"Prices", Engine::Json::parse(prices)}}}}, Provider("purse"));
        EXPECT_TRUE(Offer("purse").Pricing().IsComplete()) << prices;
        EXPECT_EQ(PriceOf("purse"), 10) << prices;
    }
}

// The button stays usable after a purchase, so the second click of the same frame has to be
// ignored by the card. In the next frame a click counts again: 50 gems become 40 after the first
// two clicks and 30 after the third.
TEST_F(OfferTest, BuysOnceIfTheButtonIsClickedTwiceInAFrame) {
    WriteOffer("box", Price("gems", 10), R"(, "reward": )" + Gives("coins", 1));
    Write(
        "templates/card",
        R"({"name": "Card", "components": ["RectTransform", "ParentViewBehaviourEnable", "Button", {"$type": "OfferDisplay", "purchaseButton": "#Card"}]})");
    Restart();
    Money().AddCurrency({gems, 50});
    auto& card = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/card"));
    card.GetComponent<OfferDisplay>()->SetInstance(Provider("box").GetCurrentBaseOffer());
    Frame();
    auto& button = *card.GetComponent<Engine::Button>();
    for (int i = 0; i < 2; ++i) button.Click();
    EXPECT_EQ(Balance(gems), 40);
    Frame();
    button.Click();
    EXPECT_EQ(Balance(gems), 30);
}

// The card shows another offer right after a purchase, as in a list that moves up. A player who
// taps twice quickly means the first offer, and must not pay for the second one without having
// seen it.
TEST_F(OfferTest, ADoubleTapDoesNotBuyTheOfferThatFollows) {
    for (const char* name : {"box", "crate"}) WriteOffer(name, Price("gems", 10), R"(, "reward": )" + Gives("coins", 1));
    Write("templates/card", R"({"name": "Card", "components": ["RectTransform", "Canvas", "ParentViewBehaviourEnable", "Image", "Button",
        {"$type": "OfferDisplay", "purchaseButton": "#Card"}]})");
    Restart();
    Money().AddCurrency({gems, 50});
    auto& display = *Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/card")).GetComponent<OfferDisplay>();
    display.SetInstance(Provider("box").GetCurrentBaseOffer());
    // Lets 0.2 seconds pass and then taps the centre of the screen. Unlike a call of Click, this
    // takes the way through the input, just as the finger of a player would.
    auto touch = [&] {
        Frame(0.2);
        Engine::Input::Tap(Engine::Screen::Size() / 2.f);
        return Balance(gems);
    };
    EXPECT_EQ(touch(), 40);
    // The next tap comes 0.2 seconds after this change and is ignored, so the balance stays at 40.
    // The one after it comes 0.4 seconds after the change and buys the crate. The card therefore
    // has to accept taps again somewhere between these two times.
    display.SetInstance(Provider("crate").GetCurrentBaseOffer());
    EXPECT_EQ(touch(), 40);
    EXPECT_EQ(touch(), 30);
}

// The value of STARS belongs to the offer, but it has to reach texts that are set in three
// different ways: the name that the display fills in, the ribbon of a decorator, and the text
// "Below", which the display has no reference to and which fetches its own translation.
TEST_F(OfferTest, InsertsOfferParametersIntoAllTextsOfACard) {
    Write("texts/en", R"({"Card": {"Name": "{STARS} stars", "Ribbon": "For {STARS}", "Below": "Only {STARS}!"}})");
    Write("data/ribbon", R"({"$type": "OfferDecoratorDefinition"})");
    WriteOffer("stamps", R"("visual": {"name": "Card/Name", "parameters": [{"key": "STARS", "value": "10"}],
        "decorators": [{"decorator": "data/ribbon", "text": "Card/Ribbon"}]})",
               "");
    Write("templates/card", R"({"name": "Card", "components": ["RectTransform", "ParentViewBehaviourEnable",
            {"$type": "OfferDisplay", "nameText": "#Card/Name", "decoratorPresets": [{"decorator": "data/ribbon", "text": "#Card/Ribbon"}]}],
        "children": [{"name": "Name", "components": ["Text"]}, {"name": "Ribbon", "components": ["Text"]},
            {"name": "Below", "components": ["Text", {"$type": "LocalizeStringEvent", "string": "Card/Below"}]}]})");
    Restart();
    auto& card = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/card"));
    auto show = [&] {
        card.GetComponent<OfferDisplay>()->SetInstance(Provider("stamps").GetCurrentBaseOffer());
        Frame();
        std::string texts;
        // The texts are collected in the order of the children, so the result lists the name, the
        // ribbon and the text below.
        for (auto* text : card.GetComponentsInChildren<Engine::Text>()) texts += text->GetText() + ", ";
        return texts;
    };
    EXPECT_EQ(show(), "10 stars, For 10, Only 10!, ");
}

// The requirement can be created and asked before there is a shop, and is then not met. Its
// listener has to hear of the shop when it appears, exactly once, because nothing else would make
// a waiting screen ask again.
TEST_F(OfferTest, ShopRequirementUpdatesWhenTheShopIsCreated) {
    Restart();
    Entities::Shop::ShopUnlockedRequirement requirement;
    int received = 0;
    requirement.RegisterListeners();
    requirement.StateChangedSignal().AddListener([&] { ++received; });
    EXPECT_FALSE(requirement.Evaluate());
    Write("templates/shop", R"({"components": ["ShopManager"]})");
    Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/shop"));
    EXPECT_TRUE(requirement.Evaluate());
    EXPECT_EQ(received, 1);
    // The requirement lives on the stack of this test, so it has to stop listening before it is
    // destroyed.
    requirement.UnregisterListeners();
}

// The configuration names both sections twice with opposite values, and the first entry decides:
// "coins" is locked and "gems" is open, as isUnlocked counts as true when it is left out. Only
// "gems" has a sheet of its own, but "coins" has to stay locked even so. A section without any
// entry, such as "chests", is open.
TEST_F(OfferTest, FirstEntryOfAShopSectionCountsEvenWithoutItsSheet) {
    Restart();
    Write("data/shop", R"({"$type": "ShopConfig", "shopSections": [{"sectionName": "coins", "isUnlocked": false}, {"sectionName": "coins"},
        {"sectionName": "gems"}, {"sectionName": "gems", "isUnlocked": false}]})");
    Write("data/gemsSection/gems", R"({"$type": "ShopSectionID"})");
    Write("templates/shop", R"({"components": [{"$type": "ShopManager", "config": "data/shop", "sections": ["data/gemsSection/gems"]}]})");
    Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/shop"));
    auto& shop = *Core::AGame::Service<Entities::Shop::ShopManager>();
    EXPECT_FALSE(shop.IsSectionUnlocked("coins"));
    EXPECT_TRUE(shop.IsSectionUnlocked("gems"));
    EXPECT_TRUE(shop.IsSectionUnlocked("chests"));
}

// Stands for something that can switch a sale on. It is Tracked, so that a trigger can notice when
// it is destroyed and stop counting it.
struct Season : Engine::Tracked {};

// Two followers share the requirement of one section. Removing the second must take away only that
// one, so the gems that meet the requirement are reported to the screen and not to the window.
TEST_F(OfferTest, ShopSectionKeepsNotifyingAListenerIfAnotherIsRemoved) {
    Write(
        "data/section",
        R"({"$type": "ShopSectionID", "requirement": {"$type": "HasEnoughCurrencyRequirement", "currencyAmount": {"currency": "data/gems", "amount": 10}}})");
    auto* isUnlocked = Engine::Assets::Load<Entities::Shop::ShopSectionID>("data/section")->Requirement();
    int screen = 0, window = 0;
    Engine::Action<> tellScreen([&] { ++screen; }), tellWindow([&] { ++window; });
    isUnlocked->AddFollower(tellScreen);
    isUnlocked->AddFollower(tellWindow);
    isUnlocked->RemoveFollower(tellWindow);
    Money().AddCurrency({gems, 10});
    EXPECT_EQ(std::pair(screen, window), std::pair(1, 0));
    // The follower is a local variable, so it must be removed before the test ends. The gems added
    // afterwards show that it is no longer called.
    isUnlocked->RemoveFollower(tellScreen);
    Money().AddCurrency({gems, 10});
    EXPECT_EQ(screen, 1);
}

// Several seasons can use the same trigger, and the sale lasts as long as at least one of them
// keeps it on. The trigger therefore has to remember who switched it on, because a single flag
// would end the sale with the first season that leaves.
TEST_F(OfferTest, SaleIsActiveWhileAnySeasonTriggersIt) {
    WriteOffer("fair", Price("gems", 10),
               R"(, "reward": )" + Gives("coins", 100) + R"(, "variants": [{"$type": "TriggeredSaleOfferVariant", "trigger": "data/trigger", )" +
                   Price("gems", 4) + "}]");
    Restart();
    auto& trigger = *Engine::Assets::Load<SaleTriggerDefinition>("data/trigger");
    int changes = 0;
    trigger.StateChanged.AddListener([&] { ++changes; });
    Season season;
    auto fair = std::make_unique<Season>();
    // Set returns whether it changed anything. Switching on for the same season a second time
    // changes nothing, and neither does switching off twice. Of the five calls, three have an
    // effect, which is also the number of signals.
    EXPECT_TRUE(trigger.Set(Provider("fair"), season, true));
    EXPECT_FALSE(trigger.Set(Provider("fair"), season, true));
    EXPECT_TRUE(trigger.Set(Provider("fair"), *fair, true));
    EXPECT_TRUE(trigger.Set(Provider("fair"), season, false));
    EXPECT_FALSE(trigger.Set(Provider("fair"), season, false));
    EXPECT_EQ(changes, 3);
    EXPECT_EQ(PriceOf("fair"), 4);
    // The variant has no ID of its own, so its name is made of the ID of the offer and the ID of
    // the trigger, which are both "fair". The price before the sale stays available as the full
    // price.
    EXPECT_EQ(Offer("fair").OfferID(), "fair_fair");
    EXPECT_EQ(Offer("fair").FullPricing()->Prices().front().Value(), 10);
    // The last season is destroyed without switching the trigger off. The sale has to end
    // nevertheless, or it would last until the next start of the game.
    fair = nullptr;
    EXPECT_EQ(PriceOf("fair"), 10);
}

// The offer is sold once, and a reset makes it available once more without deleting the earlier
// purchase. Its cheaper variant depends on another purchase: the price falls from 10 to 7 gems
// once the purse has been bought.
TEST_F(OfferTest, OneTimeOfferCanBeBoughtAgainAfterAReset) {
    WriteOffer("starter", Price("gems", 10),
               R"(, "oneTimePurchase": true, "reward": )" + Gives("coins", 100) +
                   R"(, "variants": [{"$type": "ConditionalSaleVariant", "id": "cheap", )" + Price("gems", 7) +
                   R"(, "requirement": {"$type": "OfferPurchasedRequirement", "offer": "data/purse"}}])");
    Restart();
    Money().AddCurrency({gems, 100});
    EXPECT_EQ(PriceOf("starter"), 10);
    EXPECT_EQ(TryPurchaseOffer(Offer("purse")), None);
    EXPECT_EQ(PriceOf("starter"), 7);
    auto* sale = Engine::As<ASaleVariant>(&Offer("starter"));
    ASSERT_TRUE(sale);
    EXPECT_EQ(sale->GetSummary(), "cheap - Conditional (OfferPurchasedRequirement)");
    // In each round the clock goes back a day between the purchase and the reset, so the reset
    // bears an earlier date than the purchase it cancels. A comparison of the two dates would
    // leave the offer sold. The attempt after the Restart checks that the purchase was saved and
    // isn't forgotten because of the clock.
    for (int time = 0; time < 3; ++time) {
        EXPECT_EQ(TryPurchaseOffer(Offer("starter")), None);
        Frame();
        Later(-days(1));  // sets the clock back
        Restart();
        EXPECT_EQ(TryPurchaseOffer(Offer("starter")), Unknown);
        Core::AGame::Service<OfferManager>()->ResetOfferPurchased("starter");
    }
    EXPECT_TRUE(Core::AGame::Service<OfferManager>()->IsOfferPurchased("starter")) << "The reset must not delete the purchase history";
}

// The limit belongs to the offer and not to one of its prices. The test tries to get around it in
// two ways: with a purchase inside another purchase, and by removing the variant under which the
// offer was sold.
TEST_F(OfferTest, OneTimeOfferIsSoldOnceAtAnyPrice) {
    WriteOffer("starter", Price("gems", 10),
               R"(, "oneTimePurchase": true, "reward": )" + Gives("coins", 100) + R"(, "variants": [{"$type": "OneTimeSaleVariant", "id": "may", )" +
                   Price("gems", 7) + R"(, "start": "2024-05-01T00:00:00", "end": "2024-05-02T00:00:00"}])");
    WriteOffer("first", Price("gems", 1), R"(, "doubleFirstPurchase": true, "reward": )" + Gives("coins", 10));
    Restart();
    Money().AddCurrency({gems, 100});
    // A listener of the price or the reward tries to buy the same offer again, at most twice.
    int greed = 2;
    // Paying and giving the reward both change a currency, so this listener runs in the middle of
    // the purchase. The counter is lowered before the nested attempt, which keeps the attempts
    // from calling each other without end. The offer has to be marked as bought before the first
    // of these changes, or the player would pay and receive twice.
    Money().SignalOnCurrencyChange().AddListener([&](Currencies::CurrencyPocket&, const Currencies::CurrencyChange&) {
        if (greed-- > 0) TryPurchaseOffer(Offer("starter"));
    });
    EXPECT_EQ(TryPurchaseOffer(Offer("starter")), None);
    // A single purchase at the sale price: 100 coins, and 100 - 7 = 93 gems.
    EXPECT_THAT(Purse(), ElementsAre(100, 93));
    Frame();
    // An update of the game removes the discount. The offer must still count as bought.
    WriteOffer("starter", Price("gems", 10), R"(, "oneTimePurchase": true, "reward": )" + Gives("coins", 100));
    Restart();
    EXPECT_EQ(TryPurchaseOffer(Offer("starter")), Unknown);
    // The first purchase gives twice the 10 coins and the second one gives them once, so 100 coins
    // become 120 and then 130.
    for (int coins : {120, 130}) {
        EXPECT_EQ(TryPurchaseOffer(Offer("first")), None);
        // The loop variable hides the currency of the same name, which is why this line needs
        // "this".
        EXPECT_EQ(Balance(this->coins), coins);
    }
}

// The offer at its full price and its sale variant can be bought in parallel, because an ad takes
// time. A one-time offer must still be given only once. The second part checks that the doubled
// first purchase treats the two prices differently.
TEST_F(OfferTest, SharesTheOneTimeLimitBetweenSaleAndFullPrice) {
    const std::string sale =
        R"(, "variants": [{"$type": "TriggeredSaleOfferVariant", "trigger": "data/trigger", )" + Price("gems", 4) + "}], \"reward\": ";
    WriteOffer("once", R"("pricing": {"type": "Advert"}, "oneTimePurchase": true)", sale + Gives("coins", 100));
    WriteOffer("first", Price("gems", 5), R"(, "doubleFirstPurchase": true)" + sale + Gives("coins", 10));
    Restart();
    Money().AddCurrency({gems, 100});
    auto& trigger = *Engine::Assets::Load<SaleTriggerDefinition>("data/trigger");
    Season season;
    // Starts the purchase at the full price, which is an ad, and leaves it open. While the ad
    // runs, the sale begins and the offer is bought for 4 gems. When the ad ends, the limit has to
    // be checked again, so this purchase fails and the reward stays at 100 coins.
    auto video = PurchaseOffer(Offer("once"), "test");
    trigger.Set(Provider("once"), season, true);
    EXPECT_EQ(TryPurchaseOffer(Offer("once")), None);
    EndVideo(true);
    EXPECT_TRUE(video.Result().HasFailed()) << "The offer was bought while the video was shown";
    EXPECT_EQ(Balance(coins), 100);

    std::string given;
    // The purchase in the sale gives 10 coins and doesn't use up the bonus. The next one, at the
    // full price, is the first of its kind and gives 20, and the last one gives 10 again.
    for (bool isOn : {true, false, false}) {
        trigger.Set(Provider("first"), season, isOn);
        int before = Balance(coins);
        EXPECT_EQ(TryPurchaseOffer(Offer("first")), None);
        given += std::to_string(Balance(coins) - before) + " ";
    }
    EXPECT_EQ(given, "10 20 10 ") << "The first purchase at full price is doubled";
}

// Asks for a confirmation of each purchase. The test answers.
struct AskingShop : Engine::Tracked, Currencies::IShopping {
    bool OpenShop(Currencies::ABaseCurrencyDefinition*) override { return true; }
    void ShowNotSold() override { ++refused; }
    Engine::Task<Currencies::PurchaseConfirmResult> ConfirmPrice(std::vector<Currencies::CurrencyAmount>, Currencies::Goods asked) override {
        goods = std::move(asked);
        // Starts a new answer for each question, since the previous one may already have been set.
        // The purchase waits for the returned task until the test sets the answer.
        return (answer = {}).GetTask();
    }
    int refused = 0;
    Currencies::Goods goods;
    Engine::Completion<Currencies::PurchaseConfirmResult> answer;
};

// The player agrees to the price that the question showed. If the sale ends before the answer, the
// offer costs 10 gems instead of 4, and the purchase has to be refused instead of taking the
// higher price.
TEST_F(OfferTest, DoesNotChargeMoreThanTheConfirmedPrice) {
    WriteOffer("box", Price("gems", 10),
               R"(, "variants": [{"$type": "TriggeredSaleOfferVariant", "trigger": "data/trigger", )" + Price("gems", 4) +
                   "}], \"reward\": " + Gives("coins", 1));
    Write(
        "templates/card",
        R"({"name": "Card", "components": ["RectTransform", "ParentViewBehaviourEnable", "Button", {"$type": "OfferDisplay", "purchaseButton": "#Card"}]})");
    Restart();
    Money().AddCurrency({gems, 50});
    AskingShop shop;
    Core::AGame::RegisterService<Currencies::IShopping>(&shop);
    struct Stall : AResoldOffer {
        using AResoldOffer::AResoldOffer;
        // The stall passes on the offer of its provider, and is open at any time, so that only the
        // price and the life of the stall decide the result.
        bool IsOpen() const override { return true; }
    } stall(&Provider("box"));
    auto& card = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/card"));
    auto& trigger = *Engine::Assets::Load<SaleTriggerDefinition>("data/trigger");
    Season season;
    // In the first round the sale ends while the question is open: nothing is paid, and the player
    // is told so. In the second round it lasts, so 50 - 4 = 46 gems remain, and the number of
    // refusals stays at 1.
    for (bool lasts : {false, true}) {
        trigger.Set(Provider("box"), season, true);
        card.GetComponent<OfferDisplay>()->SetInstance(&stall);
        Frame();
        card.GetComponent<Engine::Button>()->Click();
        EXPECT_TRUE(shop.goods.Reward) << "The question must show what is bought";
        trigger.Set(Provider("box"), season, lasts);
        shop.answer.Set(Currencies::PurchaseConfirmResult::Confirmed);
        Frame();
        EXPECT_EQ(Balance(gems), lasts ? 46 : 50);
        EXPECT_EQ(shop.refused, 1);
    }
    auto deal = std::make_unique<Stall>(&Provider("box"));
    card.GetComponent<OfferDisplay>()->SetInstance(deal.get());
    for (int i = 0; i < 60; ++i) Frame();
    card.GetComponent<Engine::Button>()->Click();
    // The deal is destroyed while the question is open. The card and the purchase still know it,
    // so both have to notice that it is gone before they use it. The answer then leads to a
    // message and not to a purchase.
    deal = nullptr;
    shop.answer.Set(Currencies::PurchaseConfirmResult::Confirmed);
    EXPECT_EQ(shop.refused, 2) << "Tells the player that the deal was replaced";
    // The shop is a local variable, so the game must not keep it as a service after the test.
    Core::AGame::UnregisterService<Currencies::IShopping>(&shop);
}

// The gift has a free variant that can be taken once and a cheap one that can be bought twice, so
// a day allows 1 + 2 = 3 purchases. The test moves through several days and checks that this
// number is neither exceeded nor reduced by changes of the clock.
TEST_F(OfferTest, RenewsPeriodicOffersOncePerDay) {
    WriteOffer("gift",
               R"("notification": {"holder": "data/news"}, "variants": [{"id": "free", "pricing": {"type": "Free"}, "reward": )" + Gives("coins", 1) +
                   R"(},
        {"id": "cheap", "usageCountLimit": 2, )" +
                   Price("gems", 1) + R"(, "reward": )" + Gives("coins", 1) + "}]",
               "", "PeriodicOfferSelectorDefinitionProvider");
    Restart();
    Money().AddCurrency({gems, 100});
    auto& news = *Engine::Assets::Load<NotificationIcons::GlobalNotificationHolder>("data/news");
    // Takes the gift until it is refused and returns how often that worked. The limit of 9 ends
    // the loop even if the offer should never run out.
    auto takeAll = [&] {
        int taken = 0;
        while (taken < 9 && TryPurchaseOffer(Offer("gift")) == None) ++taken;
        return taken;
    };
    EXPECT_TRUE(news.OwnNotificationEnabled());
    EXPECT_EQ(Offer("gift").Uses().Limit, 3) << "The player sees both variants as one offer";
    EXPECT_EQ(takeAll(), 3);
    EXPECT_EQ(Offer("gift").Uses().Remaining, 0);
    EXPECT_FALSE(news.OwnNotificationEnabled());
    // When everything is taken, the provider goes back to the first variant, which is the one that
    // will be available next.
    EXPECT_EQ(Offer("gift").OfferID(), "gift_free");
    // From noon, 11 hours lead to 23:00, which is still the same day, and one more hour leads to
    // midnight. The offer is renewed at the change of the day, not 24 hours after a purchase.
    Later(hours(11));
    EXPECT_EQ(takeAll(), 0);
    Later(hours(1));
    EXPECT_TRUE(news.OwnNotificationEnabled());
    EXPECT_EQ(takeAll(), 3);
    // A day earlier is a day on which the gift was already taken, and so is the day after the
    // clock is set right. A new day counts only if it lies after the last one on which the gift
    // was renewed.
    Later(-days(1));
    EXPECT_EQ(takeAll(), 0) << "The clock was turned back";
    Later(days(1));
    EXPECT_EQ(takeAll(), 0) << "The clock is back on the same day";
    Frame();
    // The clock moves while the game is closed, so the renewal has to happen on loading and not
    // only by a timer.
    wallClock += days(400);
    Restart();
    EXPECT_EQ(takeAll(), 3);
    Later(days(1));
    // The context keeps the time at which the purchase began. It is completed a day later, when
    // the offer has been renewed, so it counts for the day before, and the three purchases of the
    // new day remain.
    PurchaseContext late(Offer("gift"), "test");
    Later(days(1));
    CompletePurchase(late);
    EXPECT_EQ(takeAll(), 3) << "A purchase started yesterday doesn't count today";
}

// A change of the time zone moves the local date without any time passing. The gift must not be
// renewed twice for what is a single day, but it should be available when a new day has begun
// where the player is now.
TEST_F(OfferTest, RenewsPeriodicOffersOncePerDayAcrossTimeZones) {
    WriteOffer("gift", R"("variants": [{"id": "free", "pricing": {"type": "Free"}, "reward": )" + Gives("coins", 1) + "}]", "",
               "PeriodicOfferSelectorDefinitionProvider");
    struct Flight {
        TimeSpan boughtAt;  // after midnight
        const char* zone;
        TimeSpan later;
        OfferPurchaseFailureReason answer;
    };
    // In these names, the number is the hours west of UTC. In the first case the gift is taken at
    // 00:05, which is 15:05 on the day before in "WEST9". Ten hours later it is 01:05 there, after
    // a midnight, but the date is the one of the purchase, so the gift is refused. In the second
    // case it is taken at 23:00, which is already 02:00 on the next day in "EAST-3", so it is
    // available again.
    for (const Flight& flight : {Flight{minutes(5), "WEST9", hours(10), Unknown}, Flight{hours(23), "EAST-3", minutes(5), None}}) {
        Restart();
        // Goes on to a midnight that the test hasn't reached before, so that the second case
        // starts with a gift that isn't taken.
        wallClock = std::chrono::ceil<days>(wallClock) + days(1);
        Later(flight.boughtAt);
        EXPECT_EQ(TryPurchaseOffer(Offer("gift")), None);
        setenv("TZ", flight.zone, true);
        tzset();
        Later(flight.later);
        EXPECT_EQ(TryPurchaseOffer(Offer("gift")), flight.answer) << "in " << flight.zone << " it is " << Timer::TimerUtils::Now().ToText();
        // The time zone belongs to the whole process, so it must be set back for the next case and
        // for the other tests.
        setenv("TZ", "UTC", true);
        tzset();
    }
}

// Two ads pay for the offer. An ad that is watched to its end counts, even if the game is closed
// before the second one, and an ad that is broken off adds nothing but doesn't take away what was
// counted.
TEST_F(OfferTest, SellsAnOfferAfterTheRequiredNumberOfVideoAds) {
    WriteOffer("film", R"("pricing": {"type": "Advert", "advertCount": 2}, "reward": )" + Gives("coins", 5), "");
    Restart();
    // Starts a purchase and tries a second one while the ad is running, which must be refused
    // without a second ad. The return value is the state after the ad has ended.
    auto watch = [&](bool toItsEnd) {
        auto purchase = PurchaseOffer(Offer("film"), "test");
        EXPECT_EQ(PurchaseOffer(Offer("film"), "test").Result().FailureReason, ExistingPurchasePending);
        EXPECT_FALSE(purchase.IsDone());
        EndVideo(toItsEnd);
        return purchase.Result().State;
    };
    // The states are: one of two ads watched, one broken off, and after the Restart the second one
    // watched, which completes the purchase. The count then starts at zero again, so one more ad
    // leaves the purchase pending, and the coins are given only once.
    EXPECT_EQ(watch(true), PurchaseState::Pending);
    EXPECT_EQ(watch(false), PurchaseState::Failed);
    Frame();
    Restart();
    EXPECT_EQ(watch(true), PurchaseState::Success);
    EXPECT_EQ(watch(true), PurchaseState::Pending);
    EXPECT_EQ(Balance(coins), 5);
}

// Without ads, an offer that costs an ad can't be paid, so its button is disabled, while a free
// offer isn't affected. What counts is the number of ads still to be watched: once the single ad
// has been counted, the offer needs no further one and can be bought although ads are turned off.
TEST_F(OfferTest, SellsNothingForVideoAdsWhileTheyAreTurnedOff) {
    WriteOffer("film", R"("pricing": {"type": "Advert"}, "reward": )" + Gives("coins", 5), "");
    WriteOffer("gift", R"("pricing": {"type": "Free"}, "reward": )" + Gives("coins", 5), "");
    Write(
        "templates/card",
        R"({"name": "Card", "components": ["RectTransform", "ParentViewBehaviourEnable", "Button", {"$type": "OfferDisplay", "purchaseButton": "#Card"}]})");
    Restart();
    auto& card = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/card"));
    auto canBuy = [&](const char* offer) {
        card.GetComponent<OfferDisplay>()->SetInstance(&Offer(offer));
        Frame();
        return card.GetComponent<Engine::Button>()->IsInteractable();
    };
    EXPECT_TRUE(canBuy("film"));
    videos->pays = false;
    EXPECT_FALSE(canBuy("film"));
    EXPECT_TRUE(canBuy("gift"));
    Core::AGame::Service<OfferManager>()->CountVideos("film", 1);
    EXPECT_TRUE(canBuy("film")) << "The player has already watched the ad";
}

// The offer is set only once, before the loop. The card therefore has to listen to the signal of
// the ads, because nothing else tells it to update its button.
TEST_F(OfferTest, CardUpdatesWhenVideoAdsBecomeAvailable) {
    WriteOffer("film", R"("pricing": {"type": "Advert"}, "reward": )" + Gives("coins", 5), "");
    Write(
        "templates/card",
        R"({"name": "Card", "components": ["RectTransform", "ParentViewBehaviourEnable", "Button", {"$type": "OfferDisplay", "purchaseButton": "#Card"}]})");
    Restart();
    auto& card = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/card"));
    card.GetComponent<OfferDisplay>()->SetInstance(&Offer("film"));
    for (bool isAvailable : {false, true}) {
        videos->pays = isAvailable;
        videos->Signals(Adverts::AdType::RewardedVideo).AvailabilityChange.Dispatch(isAvailable);
        Frame();
        EXPECT_EQ(card.GetComponent<Engine::Button>()->IsInteractable(), isAvailable);
    }
}

// The price is an ad and half the pay of a night, and the reward is the pay of two nights. Both
// depend on the night that the player has reached, which changes while the ad is running.
TEST_F(OfferTest, KeepsPriceAndRewardOfAPurchaseIfProgressChanges) {
    WritePayScale();
    WriteOffer("chart", R"("pricing": {"type": "AdvertVirtualCurrency", "nights": 0.5}, "reward": {"$type": "CurrencyRewardPreset", "nights": 2})",
               "");
    Restart();
    Money().AddCurrency({coins, 1000});
    std::optional<Rewards::PayScale::AtNight> reached(1);
    // The purchase begins at night 1, where a night pays 100 coins. Its price is therefore 0.5 *
    // 100 = 50 coins and its reward 2 * 100 = 200.
    auto purchase = PurchaseOffer(Offer("chart"), "test");
    // At night 101 a night pays 1100 coins, so the offer now costs 550. The purchase under way
    // must keep its old price and reward, and ends with 1000 - 50 + 200 = 1150 coins.
    reached.emplace(101);
    EXPECT_EQ(PriceOf("chart"), 550);
    EndVideo(true);
    EXPECT_EQ(purchase.Result().State, PurchaseState::Success);
    EXPECT_EQ(Balance(coins), 1000 - 50 + 200);
}

// The player can pay a gem to skip a video ad, unless the offer requires the ad.
TEST_F(OfferTest, SkipsAVideoAdForAGemUnlessTheOfferRequiresTheAd) {
    // Each offer is named after its own setting for skipping ads, which makes the purchases below
    // easier to follow.
    for (const char* skip : {"NoOverride", "Video", "Skip"})
        WriteOffer(skip, fmt::format(R"("pricing": {{"type": "Advert", "adSkip": "{}"}}, "reward": {})", skip, Gives("coins", 5)), "");
    Write("data/skips", R"({"$type": "SkipitsConfig", "enableSkipits": true, "showInsufficientSkipCurrency": false})");
    Write("templates/skips", R"({"components": [{"$type": "SkipitsManager", "config": "data/skips", "currency": "data/gems"}]})");
    Restart();
    // Restart loads only the services of its own template, so this one has to be loaded here.
    Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/skips")).GetComponent<Skipits::SkipitsManager>()->Load({});
    Money().SetCurrency({gems, 2});
    // The first of the two gems replaces the ad, so the purchase is complete at once. The offer
    // with "Video" then shows its ad although a gem is left, and the gem isn't touched. Two
    // purchases give 10 coins.
    EXPECT_EQ(PurchaseOffer(Offer("NoOverride"), "test").Result().State, PurchaseState::Success);
    auto small = PurchaseOffer(Offer("Video"), "test");
    EXPECT_FALSE(small.IsDone());
    EndVideo(true);
    EXPECT_EQ(small.Result().State, PurchaseState::Success);
    EXPECT_THAT(Purse(), ElementsAre(10, 1));
    EXPECT_EQ(PurchaseOffer(Offer("Skip"), "test").Result().State, PurchaseState::Success);
    EXPECT_THAT(Purse(), ElementsAre(15, 0));
    // Without a gem, the offer shows its ad as usual instead of failing. The ad is broken off
    // here, so nothing is sold.
    auto withoutGem = PurchaseOffer(Offer("Skip"), "test");
    EXPECT_FALSE(withoutGem.IsDone());
    EndVideo(false);
    EXPECT_EQ(withoutGem.Result().State, PurchaseState::Failed);
}

// A bulk offer chooses its number of units by the balance of the player, up to maxCount, and
// multiplies both price and reward by it.
TEST_F(OfferTest, SellsAsManyAtOnceAsThePlayerCanPay) {
    WriteOffer("sacks", Price("gems", 2), R"(, "maxCount": 5, "reward": )" + Gives("coins", 10), "BulkOfferDefinitionProvider");
    Write("data/tools", R"({"$type": "BundleDefinition", "uniqueID": "tools"})");
    Write("data/crate", R"({"$type": "ChestDefinition", "uniqueID": "crate", "rewardGenerator": "data/tools"})");
    WriteOffer("crates", Price("gems", 2), R"(, "maxCount": 5, "reward": {"$type": "ChestRewardPreset", "chest": "data/crate", "amount": 2})",
               "BulkOfferDefinitionProvider");
    WriteOffer("salt", Price("gems", 3),
               R"(, "reward": )" + Gives("coins", 10) + R"(, "variants": [{"$type": "ConditionalSaleVariant", "id": "fair", )" + Price("gems", 2) +
                   "}]",
               "BulkOfferDefinitionProvider");
    Restart();
    // At 2 gems per unit, 7 gems pay for 3 units, and 100 gems would pay for 50, but maxCount
    // allows 5. With 0 gems the offer still shows 2 units, its smallest number here, although the
    // player can't pay them.
    for (auto [balance, units] : {std::pair(0, 2), {5, 2}, {7, 3}, {100, 5}}) {
        Money().SetCurrency({gems, static_cast<double>(balance)});
        EXPECT_THAT((std::array{Offer("sacks").Units(), PriceOf("sacks")}), ElementsAre(units, 2 * units)) << balance;
    }
    // Five units cost 5 * 2 = 10 gems and give 5 * 10 = 50 coins. The 90 gems that are left also
    // pay for five units of crates, with two chests in each, which makes 10 chests.
    EXPECT_EQ(TryPurchaseOffer(Offer("sacks")), None);
    EXPECT_THAT(Purse(), ElementsAre(50, 90));
    EXPECT_EQ(Engine::As<Rewards::ChestRewardInstance>(Offer("crates").GenerateFullReward().get())->Amount(), 10);
    EXPECT_EQ(Offer("salt").FullPricing()->Prices().front().Value(), 3) << "a sale sells single units";
}

// Here a number in a variable pays for the offer instead of a currency. It starts at 17, and a
// unit costs 3, so the first purchase takes 5 units for 15 and gives 50 coins. The 2 that are left
// don't pay for another unit, but because of minCount the offer still shows one, and the purchase
// fails for lack of funds.
TEST_F(OfferTest, SellsAsManyAtOnceAsAVariablePays) {
    Write("data/card", R"({"$type": "IntVariable", "initialValue": 17})");
    WriteOffer("stamps", R"("pricing": {"type": "Variable", "variable": "data/card", "variablePrice": 3})",
               R"(, "minCount": 1, "reward": )" + Gives("coins", 10), "BulkOfferDefinitionProvider");
    Restart();
    int before = static_cast<int>(Balance(coins));
    for (OfferPurchaseFailureReason answer : {None, InsufficientFunds}) EXPECT_EQ(TryPurchaseOffer(Offer("stamps")), answer);
    EXPECT_EQ(Balance(coins), before + 50);
    EXPECT_EQ(Engine::Assets::Load<DataStructures::AVariable<int>>("data/card")->GetValue(), 2);
    EXPECT_EQ(Offer("stamps").Units(), 1);
}

// Players could take the reward again and again.
TEST_F(OfferTest, IsNeverFreeIfAVariablePaysForIt) {
    Write("data/card", R"({"$type": "IntVariable", "initialValue": 17})");
    // A price of 0 in the sheet makes the offer invalid, so it isn't sold. The price of 3 is
    // valid, and the remote value of 0 must not replace it.
    for (int price : {0, 3}) {
        WriteOffer("stamps" + std::to_string(price),
                   fmt::format(R"("pricing": {{"type": "Variable", "variable": "data/card", "variablePrice": {}}})", price),
                   R"(, "reward": )" + Gives("coins", 10));
    }
    Restart();
    EXPECT_EQ(TryPurchaseOffer(Offer("stamps0")), Unknown);
    auto remote = Saving::SaveSerializer::Tolerant(Saving::SaveSerializer::Global(), [](const Engine::JsonProblem&) {});
    remote.Populate(R"({"Pricing": {"VariablePrice": 0}})", Provider("stamps3"));
    EXPECT_EQ(Offer("stamps3").Pricing().VariablePrice(), 3);
}

// Neither of the two offers has a limit of its own in its sheet. What ends the purchases is the
// price: 2 energy pay for two errands, and a card with the value 7 pays for two stamps at 3 each
// and keeps 1.
TEST_F(OfferTest, LimitsPurchasesByEnergyAndVariablePrices) {
    Write("data/card", R"({"$type": "PersistentIntVariable", "saveID": "card", "dataContainerDefinition": "data/progress", "defaultValue": 7})");
    WriteOffer("errand",
               R"("variants": [{"id": "run", "pricing": {"type": "VirtualCurrency"}, "reward": )" + Gives("coins", 10) +
                   R"(, "extraPrices": [{"$type": "RegenCurrencyPrice", "currency": "data/energy"}]}])",
               "", "PeriodicOfferSelectorDefinitionProvider");
    WriteOffer("stamps", R"("pricing": {"type": "Variable", "variable": "data/card", "variablePrice": 3})", R"(, "reward": )" + Gives("coins", 1));
    Restart();
    Money().SetCurrency({energy, 2});
    for (OfferPurchaseFailureReason answer : {None, None, Unknown}) EXPECT_EQ(TryPurchaseOffer(Offer("errand")), answer);
    EXPECT_EQ(Balance(coins), 20);
    for (OfferPurchaseFailureReason answer : {None, None, InsufficientFunds}) EXPECT_EQ(TryPurchaseOffer(Offer("stamps")), answer);
    EXPECT_EQ(Balance(coins), 22);
    // The variable has a default value of 7. If the payment were lost, the card would be back at 7
    // after the Restart, and the stamps could be bought again.
    Frame();
    Restart();
    EXPECT_EQ(TryPurchaseOffer(Offer("stamps")), InsufficientFunds) << "The payment must be saved";
}

// Counts how often it is evaluated.
struct CountingRequirement : Unlockables::ARequirement {
    static void Describe(Engine::TypeBuilder<CountingRequirement>&) {}
    void RegisterListeners() override {}
    void UnregisterListeners() override {}
    // Reports a requirement that is met, so the notification isn't held back by it and the number
    // of calls depends only on how often offers are updated.
    Unlockables::RequirementState EvaluateState() const override { return ++asked, Unlockables::RequirementState::Of(true); }
    // Shared by all instances, because each offer below creates a requirement of its own and the
    // test needs the total.
    inline static int asked = 0;
};
const Engine::Described<CountingRequirement> counting;

// There are 300 offers for gems and one for coins. Ten changes of the coins should update only the
// last one, which makes 10 evaluations. If each offer were updated on each change, there would be
// 3010, and a large shop would slow down every reward.
TEST_F(OfferTest, UpdatesOnlyOffersPricedInTheChangedCurrency) {
    const std::string notification =
        R"(, "notification": {"holder": "data/news", "pricingTypes": ["VirtualCurrency"], "requirement": {"$type": "CountingRequirement"}}, "reward": )";
    for (int i = 0; i < 300; ++i) WriteOffer(fmt::format("offer{}", i), Price("gems", 10), notification + Gives("coins", 100));
    WriteOffer("forCoins", Price("coins", 10), notification + Gives("gems", 1));
    Restart();
    Money().AddCurrency({gems, 100});
    // Loading and the first gems have already caused evaluations, so the count starts here.
    CountingRequirement::asked = 0;
    for (int i = 0; i < 10; ++i) Money().AddCurrency({coins, 10});
    EXPECT_EQ(CountingRequirement::asked, 10);
}

// A purchase is counted when it begins and taken back with -1 if it fails. The time has to be
// taken back as well, since it decides when a periodic offer is renewed. This needs the time
// before the last purchase, so it isn't enough to keep only the latest one.
TEST_F(OfferTest, RestoresTheLastPurchaseTimeIfAPurchaseFails) {
    Restart();
    auto& counter = Core::AGame::Service<OfferManager>()->PeriodicOffers();
    counter.Add("gift", 1);
    auto first = counter.LastTime("gift");
    Later(hours(1));
    counter.Add("gift", 1);
    EXPECT_NE(counter.LastTime("gift"), first);
    counter.Add("gift", -1);
    EXPECT_EQ(counter.LastTime("gift"), first);
}

// A passing offer resells one of several others at a discount, for a limited time and after a
// delay. Which one comes next depends on how the earlier ones were received.
TEST_F(OfferTest, SelectsPassingOffersByTheirPastSales) {
    Write("data/passingSave", R"({"$type": "PassingOffersVariable", "saveID": "passing", "dataContainerDefinition": "data/progress"})");
    WriteOffer("barrel", Price("gems", 50), R"(, "reward": )" + Gives("coins", 1000));
    WriteOffer(
        "passing", R"("data": "data/passingSave", "minDelay": "10:00:00")",
        R"(, "offers": [{"offer": "data/purse", "duration": "02:00:00", "percentDiscount": 25}, {"offer": "data/barrel", "percentDiscount": 50}])",
        "PassingOfferDefinitionProvider");
    Restart();
    Money().AddCurrency({gems, 100});
    auto& passing = static_cast<PassingOfferDefinitionProvider&>(Provider("passing"));
    // A discount of 25 percent on 10 gems gives 7.5, which is rounded to 8. The offer that is
    // resold keeps its own price of 10.
    EXPECT_THAT((std::array{PriceOf("passing"), PriceOf("purse")}), ElementsAre(8, 10));
    Later(hours(2));
    EXPECT_EQ(passing.GetCurrentBaseOffer(), nullptr) << "The offer has expired";
    EXPECT_THAT(passing.Weights(), ElementsAre(2 / 3.f, 0));
    Frame();
    // Together with the two hours before, this makes 10 hours, which is exactly minDelay. The
    // delay therefore counts from the start of the previous offer and not from its end. The purse
    // comes again, as its weight is the only one above zero.
    Later(hours(8));
    Restart();
    auto& again = static_cast<PassingOfferDefinitionProvider&>(Provider("passing"));
    EXPECT_EQ(TryPurchaseOffer(Offer("passing")), None);
    EXPECT_THAT(Purse(), ElementsAre(100, 92));
    EXPECT_EQ(again.GetCurrentBaseOffer(), nullptr);
    EXPECT_THAT(again.Weights(), ElementsAre(0, 2)) << "After a purchase, the more expensive offer is preferred";
    Frame();
    // The saved times now lie 30 days ahead. Waiting for them would leave the player without an
    // offer for a month, so a new one has to appear at once. It is the barrel, at half of its 50
    // gems.
    wallClock -= days(30);
    Restart();
    EXPECT_EQ(PriceOf("passing"), 25) << "The clock had been ahead";
}

// Both bundles define DAYS, and the values of the offer come before those of the variant, which
// can therefore add names but not change a value.
TEST(OfferVisualBundle, AVariantOnlyAddsParameters) {
    OfferVisualBundle offer, variant;
    offer.Parameters = {{"DAYS", "3", {}}};
    variant.Parameters = {{"DAYS", "9", {}}};
    EXPECT_EQ(offer.OverriddenBy(variant).Parameters.front().Value(), "3") << "The first parameter of each name counts";
}

TEST(FakeRewardMultiplier, ChangesOnlyTheDisplayedAmount) {
    auto modifier = Engine::JsonSerializer().Read<std::unique_ptr<Rewards::ARewardModifier>>(
        R"({"$type": "Orvo.UniversalOffers.FakeRewardMultiplierModifier", "Mult": 2.5})");
    // 3 * 2.5 is 7.5, and the amount shown is rounded down to 7, so the card doesn't promise more
    // than the exact product.
    double shown = 3;
    modifier->TryModifyDisplayValue(shown, nullptr);
    EXPECT_EQ(shown, 7);
}

// One purchase leads to two events, one for the reward and one for the price, in this order. Both
// carry the place that was passed to PurchaseOffer. The list must match completely, so the gems
// given by the test must not appear as an event of their own.
TEST_F(OfferTest, ReportsPurchasesToAnalytics) {
    Restart();
    auto& analytics = Analytics::ListenToAnalytics();
    Money().AddCurrency({gems, 10});
    EXPECT_EQ(PurchaseOffer(Offer("purse"), "home").Result().State, PurchaseState::Success);
    Frame();
    EXPECT_THAT(
        analytics.received,
        ElementsAre(
            R"(economy_earn {"source":"offer","claim_method":"currency","source_id":"purse","location_id":"home","rewards":"coins:100","coins_amount":100})",
            R"(economy_spend {"sink":"offer_purchase","sink_id":"purse","location_id":"home","gems_amount":10})"));
}

// Three offers, two of which are the deals of a day.
class DailyShopTest : public OfferTest {
protected:
    // The two offers give a random number of coins between 1 and 1,000,000, so two draws are very
    // unlikely to be equal. This lets the tests recognise new deals by their amounts. There are
    // three tracks but only two offers, and each can be drawn once, so a day has two deals. The
    // second parameter holds the prices of the refreshes, which derived tests can replace.
    explicit DailyShopTest(std::filesystem::path saves = {},
                           const std::string& refreshes = R"("refreshForVirtualCurrencyPrices": [{"currency": "data/gems", "amount": 10}])")
        : OfferTest(std::move(saves)) {
        WriteOffer("bag", Price("gems", 5),
                   R"(, "reward": {"$type": "RangeCurrencyRewardPreset", "currency": "data/coins", "minAmount": 1, "maxAmount": 1000000})");
        WriteOffer("box", Price("gems", 5),
                   R"(, "reward": {"$type": "RangeCurrencyRewardPreset", "currency": "data/coins", "minAmount": 1, "maxAmount": 1000000})");
        Write("data/table", R"({"$type": "OfferRollTableDefinition", "records": [{"offer": "data/bag"}, {"offer": "data/box", "frequency": 3}]})");
        // Replaces the template of the base class, so that Restart also creates and loads the
        // daily shop.
        Write("templates/offers", R"({"components": [{"$type": "LocalTimerManager", "updateInterval": 1},
            {"$type": "OfferManager", "purchasedOffers": "data/bought", "periodicOffers": "data/periodic", "watchedVideos": "data/videos"},
            {"$type": "DailyShopManager", "data": "data/deals", "config": "data/dealsConfig", "newOffersNotificationHolder": "data/news"}]})");
        Write("data/dealsConfig", R"({"$type": "DailyShopConfig", "tracks": [{"offerRollTable": "data/table"}, {"offerRollTable": "data/table"},
            {"offerRollTable": "data/table"}], )" +
                                      refreshes + "}");
    }
    static DailyShopManager& Shop() { return *Core::AGame::Service<DailyShopManager>(); }
    // Returns the amounts of the rewards in the order of the deals. Comparing two results shows
    // whether the deals were drawn again, so the rewards must be of a kind that has an amount.
    static std::vector<int> Deals() {
        std::vector<int> amounts;
        for (const auto& deal : Shop().CurrentOffers()) amounts.push_back(Engine::As<Rewards::IHasAmount>(deal->RewardInstance().get())->Amount());
        return amounts;
    }
};

// Runs from noon to 23:00 and then to midnight. Until midnight, the deals, the sold one among them
// and the badge that was marked as seen must stay as they are, even after a Restart. At midnight
// there are new deals, the badge is lit, and the same place in the list can be bought again.
TEST_F(DailyShopTest, KeepsDealsForADayAndSellsEachOnce) {
    Restart();
    Money().AddCurrency({gems, 100});
    std::vector<int> deals = Deals();
    ASSERT_EQ(deals.size(), 2u) << "Each offer is drawn at most once";
    auto buy = [&](int index) { return TryPurchaseOffer(*Shop().CurrentOffers()[index]); };
    EXPECT_EQ(buy(1), None);
    EXPECT_EQ(buy(1), Unknown);
    EXPECT_THAT(Purse(), ElementsAre(deals[1], 95));
    Shop().MarkOffersSeen();
    Frame();
    Later(hours(11));
    Restart();
    auto isBadgeLit = [] { return Engine::Assets::Load<NotificationIcons::GlobalNotificationHolder>("data/news")->OwnNotificationEnabled(); };
    EXPECT_FALSE(isBadgeLit());
    EXPECT_EQ(Deals(), deals);
    EXPECT_EQ(buy(1), Unknown);
    Later(hours(1));
    EXPECT_TRUE(isBadgeLit());
    EXPECT_NE(Deals(), deals);
    EXPECT_EQ(buy(1), None);

    // The clock first goes back 10 days and then forward by the same time, and the deals have to
    // stay in both cases, as no new day has begun for the shop. After 400 days there are new ones.
    // They were drawn just after midnight, so they last for 23 hours and 59 minutes and are
    // replaced a minute later.
    for (TimeSpan jump : {-days(10), days(10), days(400)}) {
        deals = Deals();
        Frame();
        wallClock += std::chrono::duration_cast<Engine::Time::WallTime::duration>(jump);
        Restart();
        if (jump < days(400)) {
            EXPECT_EQ(Deals(), deals) << "The clock was turned back, and has caught up";
            continue;
        }
        EXPECT_NE(Deals(), deals);
        Later(hours(23));
        deals = Deals();
        Later(minutes(59));
        EXPECT_EQ(Deals(), deals);
        Later(minutes(1));
        EXPECT_NE(Deals(), deals);
    }
}

// A deal is drawn with a fixed price and a fixed full price, and both have to stay when the player
// reaches a later night or restarts the game. Otherwise a deal would become dearer during its day.
TEST_F(DailyShopTest, DealKeepsItsPricesWhileThePlayerAdvances) {
    WritePayScale();
    WriteOffer("bag", R"("pricing": {"type": "VirtualCurrency", "nights": 1})",
               R"(, "reward": )" + Gives("gems", 1) + R"(, "variants": [{"$type": "OneTimeSaleVariant", "id": "cheaper",
                   "pricing": {"type": "VirtualCurrency", "nights": 0.5}, "start": "2024-01-01T00:00:00", "end": "2025-01-01T00:00:00"}])");
    Write("data/table", R"({"$type": "OfferRollTableDefinition", "records": [{"offer": "data/bag"}]})");
    // Set before the Restart, since the first deals are drawn there. At night 1 the full price is
    // 100 coins and the sale price half of it.
    std::optional<Rewards::PayScale::AtNight> reached(1);
    Restart();
    auto prices = [] {
        const auto& deal = *Shop().CurrentOffers().at(0);
        return std::pair(deal.Prices().at(0).Value(), deal.FullPricing()->Prices().at(0).Value());
    };
    EXPECT_EQ(prices(), std::pair(50, 100));
    reached.emplace(101);
    EXPECT_EQ(prices(), std::pair(50, 100));
    Frame();
    Restart();
    EXPECT_EQ(prices(), std::pair(50, 100));
    // The next day brings a new draw, which uses the pay of night 101: 1100 coins, and 550 in the
    // sale.
    Later(days(1));
    EXPECT_EQ(prices(), std::pair(550, 1100));
}

// A day allows two refreshes, one for an ad and then one for 10 gems. As long as the one for an ad
// is open, the one for gems is refused, even though the player could pay for it.
TEST_F(DailyShopTest, RefreshesDealsForAVideoAdFirstAndThenForGems) {
    Restart();
    Money().AddCurrency({gems, 15});
    std::vector<int> deals = Deals();
    EXPECT_FALSE(Shop().RefreshForVirtualCurrency());
    videos->pays = false;
    EXPECT_FALSE(Shop().IsRefreshForAdAvailable());
    videos->pays = true;
    Shop().RefreshForAd();
    EndVideo(true);
    // Compares the former deals with the current ones and keeps the current ones for the next
    // comparison.
    EXPECT_NE(std::exchange(deals, Deals()), Deals());
    EXPECT_TRUE(Shop().RefreshForVirtualCurrency());
    EXPECT_NE(std::exchange(deals, Deals()), Deals());
    // One refresh was paid with gems, so 15 - 10 = 5 are left. Now both refreshes are used, and
    // further attempts for gems or an ad have no effect until midnight.
    EXPECT_EQ(Balance(gems), 5);
    EXPECT_EQ(Shop().RefreshRemaining(), 0);
    EXPECT_FALSE(Shop().RefreshForVirtualCurrency());
    Shop().RefreshForAd();
    Later(hours(12));
    EXPECT_EQ(Shop().RefreshRemaining(), 2);
    deals = Deals();
    // The ad starts just after midnight and ends a day later. The player gets the refresh that was
    // promised, but it is charged to the day on which the ad began, so both refreshes of the new
    // day remain.
    Shop().RefreshForAd();
    Later(hours(24));
    EXPECT_NE(std::exchange(deals, Deals()), Deals());
    EndVideo(true);
    EXPECT_NE(deals, Deals());
    EXPECT_EQ(Shop().RefreshRemaining(), 2) << "The video started before midnight, so it doesn't count today";
}

// The rewards are zero coins, so neither offer is worth selling and a refresh would find no deal.
// The shop has to notice this before it shows an ad or takes gems, because the player would get
// nothing in return.
TEST_F(DailyShopTest, TakesNothingForARefreshWithoutAnyOffer) {
    for (const char* offer : {"bag", "box"}) WriteOffer(offer, Price("gems", 5), R"(, "reward": )" + Gives("coins", 0));
    Restart();
    Money().AddCurrency({gems, 15});
    EXPECT_FALSE(Shop().IsRefreshForAdAvailable());
    Shop().RefreshForAd();
    EXPECT_FALSE(videos->IsVisible(Adverts::AdType::RewardedVideo));
    EXPECT_FALSE(Shop().RefreshForVirtualCurrency());
    EXPECT_EQ(Balance(gems), 15);
}

// Four offers compete for three places, so one of them isn't shown. A draw that ignored this could
// bring the same three again, and the player would have paid for no change. The offer that was
// left out has to be among the new deals.
TEST_F(DailyShopTest, IncludesANewDealAfterARefresh) {
    WriteOffer("sack", Price("gems", 5), R"(, "reward": )" + Gives("coins", 7));
    WriteOffer("crate", Price("gems", 5), R"(, "reward": )" + Gives("coins", 8));
    Write(
        "data/table",
        R"({"$type": "OfferRollTableDefinition", "records": [{"offer": "data/bag"}, {"offer": "data/box"}, {"offer": "data/sack"}, {"offer": "data/crate"}]})");
    Restart();
    Money().AddCurrency({gems, 10});
    // The sets ignore the order of the deals, so a mere exchange of places wouldn't pass as a
    // change.
    std::set<std::string> before, after;
    for (const auto& deal : Shop().CurrentOffers()) before.insert(deal->OfferID());
    ASSERT_EQ(before.size(), 3u);
    Shop().RefreshForAd();
    EndVideo(true);
    for (const auto& deal : Shop().CurrentOffers()) after.insert(deal->OfferID());
    EXPECT_EQ(after.size(), 3u);
    EXPECT_NE(after, before) << "An offer that wasn't shown before has priority";
}

TEST_F(DailyShopTest, DealSharesThePurchaseLimitOfItsOffer) {
    WriteOffer("bag", Price("gems", 5), R"(, "oneTimePurchase": true, "reward": )" + Gives("coins", 100));
    WriteOffer("box", R"("variants": [{"id": "free", "pricing": {"type": "Free"}, "reward": )" + Gives("coins", 1) + "}]", "",
               "PeriodicOfferSelectorDefinitionProvider");
    Restart();
    Money().AddCurrency({gems, 100});
    // Finds a deal by its ID. The deal must exist, since the result of the search is dereferenced
    // directly.
    auto deal = [](const std::string& id) -> IBaseOffer& {
        return **std::ranges::find(Shop().CurrentOffers(), id, [](const auto& each) { return each->OfferID(); });
    };
    // The limit works in both directions. The bag is bought outside the shop, and its deal is sold
    // too. The gift is taken as a deal, where its ID is that of the variant, "box_free", and is
    // then no longer available outside.
    EXPECT_EQ(TryPurchaseOffer(Offer("bag")), None);
    EXPECT_EQ(TryPurchaseOffer(deal("bag")), Unknown) << "The offer is sold once in all places";
    EXPECT_EQ(TryPurchaseOffer(deal("box_free")), None);
    EXPECT_EQ(TryPurchaseOffer(Offer("box")), Unknown) << "The daily gift was already claimed";
    // The bag was sold elsewhere, so its deal disappears. The gift was sold as a deal of today and
    // stays in the list as sold.
    Shop().FillUp();
    ASSERT_EQ(Shop().CurrentOffers().size(), 1u) << "A deal that can't be bought any more is removed";
    EXPECT_TRUE(Shop().CurrentOffers()[0]->IsSold());
}

// The reward is 0 or 1 coin. The offer itself is available only when a draw gives 1, but the deal
// has kept the reward with which it was drawn, so checking it must not depend on a new draw.
TEST_F(DailyShopTest, KeepsADealAvailableIfANewDrawWouldGrantNothing) {
    WriteOffer("bag", Price("gems", 5),
               R"(, "reward": {"$type": "RangeCurrencyRewardPreset", "currency": "data/coins", "minAmount": 0, "maxAmount": 1})");
    Write("data/table", R"({"$type": "OfferRollTableDefinition", "records": [{"offer": "data/bag"}]})");
    Restart();
    int useless = 0;
    for (int i = 0; i < 50; ++i) {
        useless += !Offer("bag").IsAvailable();
        EXPECT_TRUE(Shop().CurrentOffers().at(0)->IsAvailable());
    }
    // Without at least one draw of 0, the loop wouldn't have shown any difference between the
    // offer and its deal.
    EXPECT_GT(useless, 0);
}

// The shop and its offers wait for the same requirement, so both hear of the change through the
// same signal. The badge must be right after it, whichever of them is told first. No frame or
// Restart follows the change, so the shop can't leave the update for later.
TEST_F(DailyShopTest, ShowsTheBadgeAsSoonAsTheDealsAreUnlocked) {
    Write("data/open", R"({"$type": "SharedRequirementDefinition", "requirement": {"$type": "ManualToggleRequirement"}})");
    Write("data/dealsConfig", R"({"$type": "DailyShopConfig", "tracks": [{"offerRollTable": "data/table"}],
        "unlockRequirement": {"$type": "SharedRequirement", "definition": "data/open"}})");
    for (const char* offer : {"bag", "box"})
        WriteOffer(offer, Price("gems", 5),
                   R"(, "requirement": {"$type": "SharedRequirement", "definition": "data/open"}, "reward": )" + Gives("coins", 7));
    Restart();
    auto& badge = *Engine::Assets::Load<NotificationIcons::GlobalNotificationHolder>("data/news");
    EXPECT_FALSE(badge.OwnNotificationEnabled());
    auto& open = *Engine::Assets::Load<Unlockables::SharedRequirementDefinition>("data/open");
    static_cast<Entities::Utils::ManualToggleRequirement&>(*open.Requirement()).SetEnabledValue(true);
    EXPECT_TRUE(badge.OwnNotificationEnabled());
}

// The deals are drawn at 00:05. In "WEST9" it is then 15:05 on the day before, and ten hours later
// 01:05 on the day for which the deals were drawn, so they must stay. Back in UTC it is 10:05, and
// 15 hours later 01:05 on the next day, which brings new deals.
TEST_F(DailyShopTest, KeepsTheDealsIfTheTimeZoneChanges) {
    Restart();
    wallClock = std::chrono::ceil<days>(wallClock) + std::chrono::minutes(5);
    Later(std::chrono::seconds(1));
    std::vector<int> deals = Deals();
    setenv("TZ", "WEST9", true);
    tzset();
    Later(std::chrono::hours(10));  // by now, midnight has also passed in the new time zone
    EXPECT_EQ(Deals(), deals);
    setenv("TZ", "UTC", true);
    tzset();
    Later(std::chrono::hours(15));
    EXPECT_NE(Deals(), deals);
}

// The store may need a night to confirm a payment. Then today's deal must not count as sold.
TEST_F(DailyShopTest, PurchaseStartedYesterdayDoesNotSellTodaysDeal) {
    Restart();
    const auto& deal = Shop().CurrentOffers()[0];
    PurchaseContext purchase;
    purchase.OfferID = deal->OfferID();
    // Sends the signal of a completed purchase directly, with a chosen beginning. With the same
    // ID, a purchase from yesterday must leave today's deal unsold, and one from now must mark it
    // as sold.
    for (TimeSpan ago : {TimeSpan(days(1)), TimeSpan()}) {
        purchase.BegunAt = Timer::TimerUtils::UtcNow() - ago;
        Core::AGame::Service<OfferManager>()->OfferPurchased.Dispatch(purchase);
        EXPECT_EQ(deal->IsSold(), ago == TimeSpan());
    }
}

// The reward of the bag is random, so a check may have to draw it to see whether it is worth
// anything. The random state has to be the same afterwards, or merely looking at an offer would
// change what the player draws next.
TEST_F(DailyShopTest, CheckingAvailabilityDoesNotChangeTheRandomState) {
    Restart();
    auto chance = Engine::Random::GetState();
    EXPECT_TRUE(Offer("bag").IsAvailable());
    EXPECT_TRUE(Shop().CurrentOffers()[0]->IsAvailable());
    EXPECT_EQ(Engine::Random::GetState(), chance);
}

// A player buys everything. The player's items, the counters and the remaining offers must match, even if the game is killed.
class ShopTorture : public DailyShopTest {
protected:
    // Large enough for a long game: the wealth pays for many purchases, and a day allows 1000
    // refreshes for one gem each.
    static constexpr int wealth = 1000000, refreshes = 1000;
    // Lists the price of one gem 1000 times, once before the loop and 999 times in it. With no
    // refresh for an ad, the ones for gems are available from the start.
    static std::string Refreshes() {
        std::string prices = R"({"currency": "data/gems", "amount": 1})";
        for (int i = 1; i < refreshes; ++i) prices += R"(, {"currency": "data/gems", "amount": 1})";
        return R"("refreshForAdvertCount": 0, "refreshForVirtualCurrencyPrices": [)" + prices + "]";
    }

    // Keeps the saves in memory where the system offers /dev/shm, because the game saves very
    // often here. The process ID keeps runs at the same time apart. The rewards are fixed at 50
    // coins, since Check has to calculate the balance from the number of purchases.
    ShopTorture() : DailyShopTest(std::filesystem::exists("/dev/shm") ? fmt::format("/dev/shm/shop-torture-{}", getpid()) : "", Refreshes()) {
        Engine::Log::PrintFrom(Engine::LogLevel::Exception);
        for (std::string name : {"bag", "box"}) WriteOffer(name, Price("gems", 5), R"(, "reward": )" + Gives("coins", 50));
        Restart();
        Money().AddCurrency({gems, wealth});
        Frame();
    }
    // Removes the saves, which would otherwise stay in memory after the test, and sets the log
    // level back, because it applies to the whole process.
    ~ShopTorture() override {
        std::filesystem::remove_all(Engine::Paths::PersistentData());
        Engine::Log::PrintFrom(Engine::LogLevel::Info);
    }

    // Returns the number of purchases, or -1 if something was lost or doubled.
    int Check() {
        // Compares the counters with the balances. For example, 3 purses, 4 deals and 1 refresh
        // must give 3 * 100 + 4 * 50 = 500 coins and leave 1000000 - 30 - 20 - 1 = 999949 gems.
        // Each draw brings two deals, so one refresh allows at most 2 * (1 + 1) = 4 of them. A
        // fifth would mean that a deal was sold twice.
        auto& bought = Core::AGame::Service<OfferManager>()->PurchasedOffers();
        int purses = bought.Count("purse"), deals = bought.Count("bag") + bought.Count("box"), refreshed = refreshes - Shop().RefreshRemaining();
        bool isRight = Balance(coins) == 100 * purses + 50 * deals && Balance(gems) == wealth - 10 * purses - 5 * deals - refreshed;
        return isRight && deals <= 2 * (refreshed + 1) ? purses + deals : -1;
    }
    [[noreturn]] void PlayUntilKilled(const Saving::KilledGame::Report& report) {
        for (;;) {
            // Reports before the first purchase of a run, so the save left by the killed game is
            // checked as it was loaded.
            report(Check());
            TryPurchaseOffer(Offer("purse"));
            // Goes through a list of its own, so that a purchase can change the deals of the shop
            // during the loop. The full name is needed because Deals alone means the function of
            // the test class.
            for (const auto& deal : Entities::DailyShop::Deals(Shop().CurrentOffers())) TryPurchaseOffer(*deal);
            Shop().RefreshForVirtualCurrency();
            Frame(0.02);
        }
    }
};

TEST_F(ShopTorture, NeitherLosesNorDuplicatesPurchasesIfTheGameIsKilled) {
    // Each run begins with a Restart, which loads the progress from the save, and then plays until
    // it is killed at some point between or during its purchases.
    Saving::KilledGame::PlayAndKill(60, [this](const auto& report) {
        Restart();
        PlayUntilKilled(report);
    });
}

}  // namespace
}  // namespace Orvo::UniversalOffers
