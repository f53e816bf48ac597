/*
 * Checks how a deal is settled: its condition is tested, the price is taken, the goods are
 * delivered, and only then do listeners hear of the changes. If a step fails, the balances are as
 * before and nobody is notified. MakeDeal does this at once, while OfferDeal first asks the
 * registered IShopping service and keeps the button disabled until the answer arrives.
 */
#include "engine/ui/Button.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/deals/Deal.h"
#include "framework/economy/tests/EconomyTest.h"

namespace Orvo::Currencies {
namespace {

using enum DealResult;

class DealTest : public EconomyTest {
protected:
    DealTest() { Money().AddCurrency({coins, 100}); }
    std::vector<CurrencyAmount> Costs(int amount) { return {{coins, static_cast<double>(amount)}}; }
};

TEST_F(DealTest, TakesNoPaymentIfTheDealFails) {
    Money().SetCurrency({energy, 29});
    int received = 0;
    // Added after the setup, so that only changes made by deals are counted.
    Money().SignalOnCurrencyChange().AddListener([&](CurrencyPocket&, const CurrencyChange&) { ++received; });
    // The two coin prices add up to exactly the 100 coins that the player has.
    std::vector<CurrencyAmount> both{{coins, 60}, {energy, 5}, {coins, 40}};
    EXPECT_EQ(MakeDeal({both, [] { return false; }}), Refused);
    EXPECT_EQ(MakeDeal({both, {}, [] { return false; }}), Refused);
    EXPECT_EQ(MakeDeal({both, {}, []() -> bool { throw std::runtime_error("no"); }}), Refused);
    EXPECT_EQ(MakeDeal({Costs(101), {}, [] { return true; }}), TooExpensive);
    EXPECT_EQ(Balance(coins), 100);
    EXPECT_EQ(Balance(energy), 29);
    EXPECT_EQ(received, 0) << "Failed deals must not notify listeners";
    EXPECT_EQ(MakeDeal({both}), Done);
    EXPECT_EQ(Balance(coins), 0);
    // The two coin prices arrive as one change, and the energy as another.
    EXPECT_EQ(received, 2);
}

TEST_F(DealTest, NotifiesOfThePaymentAfterTheGoodsAreDelivered) {
    int owned = 0;
    Deal deal{Costs(60), [&] { return owned == 0; },
              [&] {
                  EXPECT_EQ(Balance(coins), 40) << "The payment comes before the delivery";
                  Money().AddCurrency({gems, 5});
                  return ++owned > 0;
              }};
    std::vector<std::string> news;
    Money().SignalOnCurrencyChange().AddListener([&](CurrencyPocket& pocket, const CurrencyChange& change) {
        news.push_back(fmt::format("{} {} {}", pocket.Definition().UniqueID(), change.ChangeDelta, owned));
        // Tries the same deal from within its own notification. As the goods are already
        // delivered, the condition fails; otherwise the listener would buy again and again.
        EXPECT_EQ(MakeDeal(deal), Refused) << "The offer is already sold";
    });
    EXPECT_EQ(MakeDeal(deal), Done);
    // Both changes were announced when `owned` was already 1. The gems from the delivery wait
    // behind the payment.
    EXPECT_THAT(news, testing::ElementsAre("coins -60 1", "gems 5 1"));
}

// Asks for confirmation of each price. The test sets the answer.
struct AskingShop : Engine::Tracked, IShopping {
    // Counts the calls and returns true, as the count is above zero by then.
    bool OpenShop(ABaseCurrencyDefinition*) override { return ++opened; }
    Engine::Task<PurchaseConfirmResult> ConfirmPrice(std::vector<CurrencyAmount>, Orvo::Currencies::Goods) override {
        // Each question needs a fresh completion, because the last one may already have been set.
        // The task stays pending until the test sets an answer.
        answer = {};
        return answer.GetTask();
    }
    int opened = 0;
    Engine::Completion<PurchaseConfirmResult> answer;
};

TEST_F(DealTest, DisablesTheButtonUntilThePurchaseIsConfirmedOrDenied) {
    AskingShop shop;
    Core::AGame::RegisterService<IShopping>(&shop);
    auto& button = Engine::StageObject::Create("Button").AddComponent<Engine::Button>();
    int bought = 0;
    bool isOpen = true;
    Engine::Task<DealResult> deal;
    auto tap = [&](int price) {
        // Without this, one click would also start the offers of earlier taps.
        button.Clicked.RemoveAllListeners();
        button.Clicked.AddListener(
            [&, price] { deal = OfferDeal(button, {Costs(price), [&] { return isOpen; }, [&] { return ++bought > 0; }}, &button); });
        button.Click();
    };
    tap(101);
    // With 100 coins the price is out of reach, so the shop opens and no confirmation is awaited.
    EXPECT_EQ(deal.Result(), TooExpensive);
    EXPECT_EQ(shop.opened, 1);

    tap(50);
    button.SetInteractable(false);
    button.SetInteractable(true);  // simulates the view of the button, which may enable the button during a purchase
    EXPECT_FALSE(button.IsInteractable());
    shop.answer.Set(PurchaseConfirmResult::Confirmed);
    EXPECT_EQ(deal.Result(), Done);
    EXPECT_EQ(Balance(coins), 50);

    tap(50);
    shop.answer.Set(PurchaseConfirmResult::Denied);
    EXPECT_EQ(deal.Result(), Declined);
    tap(50);
    isOpen = false;  // the offer ends while the player is asked for a confirmation
    shop.answer.Set(PurchaseConfirmResult::Confirmed);
    // The condition is tested again after the answer, not just when the button is tapped.
    EXPECT_EQ(deal.Result(), Refused);
    EXPECT_TRUE(button.IsInteractable());

    isOpen = true;
    tap(50);
    Engine::DestroyNow(&button.GetObject());
    shop.answer.Set(PurchaseConfirmResult::Confirmed);
    EXPECT_EQ(bought, 1) << "A destroyed button must not buy anything";
    // The shop is a local object, so the service must not outlive this test.
    Core::AGame::UnregisterService<IShopping>(&shop);
}

}  // namespace
}  // namespace Orvo::Currencies
