/*
 * Checks how offers that give gems are picked, granted after a purchase, exchanged for coins and
 * changed by remote data. The fixture writes two offer generators and an offer manager as JSON,
 * restarts the game and then instantiates the manager, so each test begins with the same offers.
 * Tests reach them through the BaseOfferManager service, a purchase resolver or an exchange
 * button, and read the outcome from offers and balances. Everything is tied together by offer IDs,
 * so the IDs in the JSON and in the tests have to agree.
 */
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/saving/SaveSerializer.h"
#include "services/purchasing/PurchaseListener.h"
#include "services/purchasing/offers/OfferButtons.h"
#include "services/purchasing/tests/PurchasingTest.h"

namespace Orvo::Offers {
namespace {

using Currencies::CurrencyAmount;

class SimpleOfferTest : public Purchasing::PurchasingTest {
protected:
    // A virtual call in a constructor runs this class's version, so an override in a derived
    // fixture wouldn't be used here.
    SimpleOfferTest() { Restart(); }
    void Restart() override {
        Write("data/packs", R"({"$type": "BasicOfferGenerator",
            "realCurrencyOffers": [{"ID": "gems1", "reward": {"$type": "CurrencyRewardPreset", "currency": "data/gems", "amount": 500}},
                {"ID": "gems2", "reward": {"$type": "CurrencyRewardPreset", "currency": "data/gems", "amount": 150}}],
            "virtualCurrencyOffers": [
                {"ID": "few", "price": {"currency": "data/coins", "amount": 60}, "reward": {"$type": "CurrencyRewardPreset", "currency": "data/gems", "amount": 100}},
                {"ID": "more", "price": {"currency": "data/coins", "amount": 90}, "reward": {"$type": "CurrencyRewardPreset", "currency": "data/gems", "amount": 150}}]})");
        Write("data/lucky", R"({"$type": "BasicOfferGenerator", "realCurrencyOffers": [{"ID": "gems3", "reward":
            {"$type": "RangeCurrencyRewardPreset", "currency": "data/gems", "minAmount": 1, "maxAmount": 1000000}}]})");
        // data/lucky is left out of currencyOfferGenerators. The test of missing amounts expects
        // IDs from data/packs alone, and a random amount would make its answers unstable.
        Write("templates/offers", R"({"name": "Offers", "components": [
            {"$type": "BaseOfferManager", "offerGenerators": ["data/packs", "data/lucky"], "currencyOfferGenerators": ["data/packs"]}]})");
        PurchasingTest::Restart();
        Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/offers"));
    }
};

TEST_F(SimpleOfferTest, SelectsTheBestOfferForAMissingAmount) {
    auto* offers = Core::AGame::Service<BaseOfferManager>();
    // For 120 gems, "few" is too small with 100, so "more" with 150 is picked. For 151 only gems1
    // with 500 is enough. Nothing covers 600, and the largest offer is still returned instead of
    // none.
    std::pair<int, const char*> cases[] = {{20, "few"}, {120, "more"}, {151, "gems1"}, {600, "gems1"}};
    for (const auto& [need, id] : cases) EXPECT_EQ(offers->TryGetCurrencyOffer({gems, double(need)})->OfferID(), id) << need;
    // None of the offers gives coins, so there is nothing to find and nothing to display.
    EXPECT_FALSE(offers->TryGetCurrencyOffer({coins, 1}));
    EXPECT_FALSE(offers->DisplayOffer({{coins, 1}}));
}

TEST_F(SimpleOfferTest, GrantsTheRewardOfTheProductsOffer) {
    Write("data/offered", R"({"$type": "GlobalCurrencyRewardResolver", "openClaimWindow": false})");
    auto* resolver = Engine::Assets::Load<Purchasing::GlobalCurrencyRewardResolver>("data/offered");
    Purchasing::StoreProduct product, unknown;
    product.Definition.Id = "gems2";
    unknown.Definition.Id = "coins";
    // The product's ID selects the offer and the second argument multiplies its reward: 2 times
    // 150 gems makes 300.
    EXPECT_TRUE(resolver->OnPurchaseCompleteUnvalidated(product, 2));
    EXPECT_EQ(Balance(gems), 300);
    EXPECT_FALSE(resolver->OnPurchaseCompleteUnvalidated(unknown, 1));
}

TEST_F(SimpleOfferTest, GrantsTheRandomRewardThatWasShown) {
    // The service is fetched on each call, because Restart instantiates another manager.
    auto shown = [&] { return Core::AGame::Service<BaseOfferManager>()->GetRealCurrencyOffer("gems3")->AmountOf(gems); };
    int before = shown();
    Frames();
    Restart();
    EXPECT_EQ(shown(), before);
    Write("data/offered", R"({"$type": "GlobalCurrencyRewardResolver", "openClaimWindow": false})");
    Purchasing::StoreProduct product;
    product.Definition.Id = "gems3";
    EXPECT_TRUE(Engine::Assets::Load<Purchasing::GlobalCurrencyRewardResolver>("data/offered")->OnPurchaseCompleteUnvalidated(product, 1));
    EXPECT_EQ(Balance(gems), before);
    // The range spans a million amounts, so an equal second draw is very unlikely and a different
    // amount shows that the purchase used up the first one.
    EXPECT_NE(shown(), before) << "The next reward is drawn again";
}

TEST_F(SimpleOfferTest, ExchangesCurrencyOnlyIfThePlayerCanPay) {
    Write("templates/exchange", R"({"name": "Exchange", "components": ["RectTransform", "Image", "Button", "CurrencyDisplay",
        {"$type": "VCOfferExchangeButton", "exchangeOfferID": "few", "priceDisplay": "#Exchange", "openClaimWindow": false}], "children": []})");
    Core::AGame::Service<Currencies::ICurrencyManager>()->SetCurrency({coins, 160});
    auto& button = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/exchange"));
    button.GetComponent<VCOfferExchangeButton>()->OnShowView(nullptr);
    // Each exchange costs 60 coins and gives 100 gems: 160 becomes 100, then 40. The third click
    // can't be paid with 40 coins and must change neither balance.
    for (auto [coinsLeft, gemsBought] : {std::pair(100, 100), {40, 200}, {40, 200}}) {
        button.GetComponent<Engine::Button>()->Clicked.Dispatch();
        Frames();
        EXPECT_EQ(Balance(coins), coinsLeft);
        EXPECT_EQ(Balance(gems), gemsBought);
    }
}

TEST_F(SimpleOfferTest, RemoteDataCanChangeAnExchangeButNotMakeItFree) {
    // Problems go to an empty handler, so a bad change doesn't stop the test, and only the state
    // of the offer tells what was accepted.
    auto remote = Saving::SaveSerializer::Tolerant(Saving::SaveSerializer::Global(), [](const Engine::JsonProblem&) {});
    // The changes are applied one after another to the same loaded asset, so the order counts. The
    // first two are accepted and lead to a price of 30 for 80 gems. The others must leave exactly
    // that: a price of -5 or null also discards the 900 gems that come with it, and a new ID
    // doesn't rename the offer.
    const std::tuple<const char*, int, int> cases[] = {
        {R"({"Price": {"Crc": "coins", "Amt": 40}})", 40, 100},
        {R"({"Price": {"Crc": "coins", "Amt": 30}, "RewDef": {"Amt": 80}})", 30, 80},
        {R"({"Price": {"Crc": "coins", "Amt": -5}, "RewDef": {"Amt": 900}})", 30, 80},
        {R"({"Price": null, "RewDef": {"Amt": 900}})", 30, 80},
        {R"({"Nights": -1, "RewDef": null})", 30, 80},
        {R"({"ID": "more"})", 30, 80},
    };
    for (const auto& [change, price, gemsOffered] : cases) {
        remote.PopulateTree({{"offers", {{"few", Engine::Json::parse(change)}}}}, *Engine::Assets::Load<BasicOfferGenerator>("data/packs"));
        const auto* offer = Core::AGame::Service<BaseOfferManager>()->GetVirtualCurrencyOffer("few");
        ASSERT_TRUE(offer) << change;
        EXPECT_EQ(offer->GetPrice(), CurrencyAmount(coins, price)) << change;
        EXPECT_EQ(offer->AmountOf(gems), gemsOffered) << change;
    }
    // With 0 gems the offer is still found, but it creates no reward, so the test looks for a null
    // result instead of an amount.
    remote.PopulateTree({{"offers", {{"few", {{"RewDef", {{"Amt", 0}}}}}}}}, *Engine::Assets::Load<BasicOfferGenerator>("data/packs"));
    EXPECT_FALSE(Core::AGame::Service<BaseOfferManager>()->GetVirtualCurrencyOffer("few")->CreateReward()) << "Players would pay for nothing";
}

TEST_F(SimpleOfferTest, SellsTheLargerOfferWhileThePlayerCanPay) {
    Write("templates/exchange", R"({"name": "Exchange", "components": ["RectTransform", "Image", "Button", "CurrencyDisplay",
        {"$type": "VCOfferExchangeButton", "exchangeOfferID": "few", "largerOfferID": "more", "priceDisplay": "#Exchange", "openClaimWindow": false}]})");
    auto& button = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/exchange"));
    button.GetComponent<VCOfferExchangeButton>()->OnShowView(nullptr);
    // The coins are set after the button was shown, so the button can't rely on the balance it saw
    // at that time.
    Core::AGame::Service<Currencies::ICurrencyManager>()->SetCurrency({coins, 160});
    // The first click buys "more" for 90 of 160 coins. The remaining 70 are too few for it but
    // enough for "few" at 60, which brings the gems to 250. With 10 coins left, the third click
    // does nothing.
    for (auto [coinsLeft, gemsBought] : {std::pair(70, 150), {10, 250}, {10, 250}}) {
        button.GetComponent<Engine::Button>()->Clicked.Dispatch();
        Frames();
        EXPECT_EQ(Balance(coins), coinsLeft);
        EXPECT_EQ(Balance(gems), gemsBought);
    }
}

}  // namespace
}  // namespace Orvo::Offers
