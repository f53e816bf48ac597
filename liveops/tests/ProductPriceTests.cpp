/*
 * Checks how offers present store prices: the discount between two products, the ribbon that shows
 * it next to the full price, and the text of a price display in several store states. Store plays
 * the purchasing service, and its flags and product ids decide what the code under test sees. A
 * test creates it on the stack, registers its address as the IPurchasingManager service, reads
 * prices through the offer classes and unregisters it. Unregistering has to come before the test
 * returns, because the service would otherwise refer to a destroyed object.
 */
#include "engine/content/Assets.h"
#include "engine/objects/Instantiate.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/tests/EconomyTest.h"
#include "liveops/offers/OfferDisplay.h"
#include "liveops/offers/PricingData.h"
#include "liveops/offers/ProductPriceDisplay.h"
#include "services/purchasing/IPurchasingManager.h"

namespace Orvo::UniversalOffers {
namespace {

using namespace Purchasing;
using enum ProductPriceDisplay::ProductPriceState;

// A store with one product or none.
class Store : public Engine::Tracked, public IPurchasingManager {
public:
    bool Initialized() const override { return isOpen; }
    Engine::Signal<>& OnStateChange() override { return changed; }
    void InitializePurchasing() override {}
    // Knows three ids, "gems" (4.99 EUR), "many gems" (9.99 EUR) and "gems elsewhere" (999 JPY).
    // For another id it returns null, which is how the tests get a missing product. The text and
    // the decimal price are set separately, because displays show the one and discounts are
    // calculated from the other.
    StoreProductRef GetProduct(const std::string& productID) const override {
        auto sell = [&](const char* price, const char* text, const char* currency = "EUR") {
            return std::make_shared<StoreProduct>(
                StoreProduct{{.Id = productID, .StoreSpecificId = "store." + productID},
                             {.LocalizedPriceString = text, .LocalizedPrice = DataStructures::Decimal::Parse(price), .IsoCurrencyCode = currency}});
        };
        // The amount is far above 4.99, so a comparison that ignored the currency would report a
        // discount of more than 99 percent instead of 0.
        if (productID == "gems elsewhere") return sell("999", "¥999", "JPY");
        return productID == "gems" ? sell("4.99", "4,99 €") : productID == "many gems" ? sell("9.99", "9,99 €") : nullptr;
    }
    std::vector<std::string> GetProductIDs() const override { return {"gems"}; }
    bool InitiatePurchase(const std::string&) override { return false; }
    bool IsPurchaseInProgress(const std::string&) override { return isSelling; }
    bool IsProductDeferred(const std::string& productId) const override { return isDeferred && productId == "gems"; }
    bool MayBePaid(const std::string&) override { return isSelling; }
    bool IsAnyPurchaseOpen() override { return isSelling; }
    bool RestoringTransactions() const override { return false; }
    Engine::Task<bool> RestoreTransactions() override { co_return false; }
    bool PurchaseProcessingDeferred() const override { return false; }
    void ProcessPendingPurchases() override {}
    void RetryPendingPurchases() override {}
    std::optional<SubscriptionStatus> GetSubscriptionStatus(const std::string&) const override { return std::nullopt; }
    bool IsSubscriptionActive(const std::string&) const override { return false; }
    Engine::Signal<const SubscriptionStatus&>& OnSubscriptionStatusChanged() override { return subscription; }
    void ChangeSubscription(const std::string&, const std::string&) override {}
    Engine::Signal<const std::string&, const StoreProduct&>& OnInitiatingPurchaseEvent() override { return initiating; }
    Engine::Signal<const StoreProduct&, bool, bool, PurchaseFailureReason>& OnPurchaseResultEvent() override { return result; }
    Engine::Signal<const StoreProduct&, const StoreOrder&>& OnPurchaseClaimedEvent() override { return claimed; }
    Engine::Signal<const StoreProduct&>& OnPurchaseDeferredEvent() override { return deferred; }
    Engine::Signal<const StoreProduct&>& OnPurchaseUnansweredEvent() override { return deferred; }
    Engine::Signal<const std::string&>& OnBillingUnavailableEvent() override { return unavailable; }
    std::string PendingPurchase() const override { return "waits"; }
    std::string UnavailableTitle() const override { return ""; }
    std::string UnavailableDescription() const override { return ""; }
    std::string UnavailablePrice() const override { return "closed"; }
    std::string MissingProductTitle() const override { return ""; }
    std::string MissingProductDescription() const override { return ""; }
    std::string MissingProductPrice() const override { return "unknown"; }
    std::string PurchaseInProgressText() const override { return "is sold"; }
    std::string MissingAccountText() const override { return ""; }
    IAPPriceConversions* PriceConversions() const override { return nullptr; }
    void RegisterLogger(IIAPLogger&) override {}
    void Log(Engine::LogLevel, const std::string&) override {}

    // Public, so that a test can change the state of the store between two reads. No signal goes
    // out when they change, so a display has to be made to read them again.
    bool isOpen = true, isSelling = false, isDeferred = false;

private:
    Engine::Signal<> changed;
    Engine::Signal<const SubscriptionStatus&> subscription;
    Engine::Signal<const std::string&, const StoreProduct&> initiating;
    Engine::Signal<const StoreProduct&, bool, bool, PurchaseFailureReason> result;
    Engine::Signal<const StoreProduct&, const StoreOrder&> claimed;
    Engine::Signal<const StoreProduct&> deferred;
    Engine::Signal<const std::string&> unavailable;
};

class ProductPriceTest : public Currencies::EconomyTest {};

TEST_F(ProductPriceTest, CalculatesTheDiscountFromStorePrices) {
    Store store;
    Core::AGame::RegisterService<IPurchasingManager>(&store);
    // The first product is the one offered, and the price of the second counts as the full price.
    auto discount = [](const char* product, const char* full) {
        return OfferDisplay::Discount(PricingData(ProductID(product)), PricingData(ProductID(full)));
    };
    // 1 - 4.99 / 9.99 is about 0.5005, which is reported as the whole number 50.
    EXPECT_EQ(discount("gems", "many gems"), 50);
    EXPECT_EQ(discount("gems", "gems"), 0);
    // The store has no product "gone", and without a full price there is no discount.
    EXPECT_EQ(discount("gems", "gone"), 0);
    EXPECT_EQ(discount("gems", "gems elsewhere"), 0) << "Prices in different currencies can't be compared";
    Core::AGame::UnregisterService<IPurchasingManager>(&store);
}

TEST_F(ProductPriceTest, DecorationShowsTheFullPriceAndTheDiscount) {
    Write("templates/ribbon",
          R"({"name": "Ribbon", "components": ["RectTransform", {"$type": "ToggleStageObject", "on": ["#Ribbon/Shown"]}], "children": [
        {"name": "Shown", "components": ["RectTransform", "Text"]},
        {"name": "Price", "components": ["RectTransform", "Text", {"$type": "ProductPriceDisplay", "priceText": "#Ribbon/Price"}]}]})");
    auto& ribbon = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/ribbon"));
    // The order follows the children of the template: texts[0] belongs to Shown, which the toggle
    // switches on and off, and texts[1] to Price.
    std::vector<Engine::Text*> texts = ribbon.GetComponentsInChildren<Engine::Text>(true);
    OfferDecoratorPreset preset;
    preset.Toggle = ribbon.GetComponent<StateControls::AToggleableBehaviour>();
    preset.Text = texts[0];
    preset.Price = ribbon.GetComponentInChildren<ProductPriceDisplay>();
    Store store;
    Core::AGame::RegisterService<IPurchasingManager>(&store);
    // Each row has the discounted product, the expected discount text and the expected price,
    // where "hidden" means that the toggle is off. An empty product still shows the price with an
    // empty discount text, but an unknown product, or one that costs as much as the full price,
    // hides the ribbon.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"gems", "50%", "9,99 €"}, {"", "", "9,99 €"}, {"gone", "hidden", ""}, {"many gems", "hidden", ""}};
    for (const auto& [product, discount, price] : cases) {
        OfferVisualBundle visual;
        visual.Decorators.push_back({.PricedProduct = "many gems", .DiscountedProduct = product});
        // The same preset serves all rows, so it also has to undo the previous one: "gone" must
        // hide what the row before it left visible.
        preset.Apply(visual);
        bool isShown = texts[0]->GetObject().IsActive();
        EXPECT_EQ(isShown ? texts[0]->GetText() : "hidden", discount) << product;
        if (isShown) EXPECT_EQ(texts[1]->GetText(), price) << product;
    }
    Core::AGame::UnregisterService<IPurchasingManager>(&store);
}

TEST_F(ProductPriceTest, ShowsTheStorePriceOrWhyItIsMissing) {
    Write("templates/price",
          R"({"name": "Price", "components": ["RectTransform", "Text", {"$type": "ProductPriceDisplay", "priceText": "#Price"}]})");
    auto& price = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/price"));
    auto& display = *price.GetComponent<ProductPriceDisplay>();
    Store store;
    Core::AGame::RegisterService<IPurchasingManager>(&store);
    // Setting the product makes the display read the store again. The last three calls pass the
    // same id with different flags, so SetProduct must not skip an unchanged id.
    auto show = [&](const char* product) {
        display.SetProduct(product);
        return std::pair(display.CurrentPriceState(), price.GetComponent<Engine::Text>()->GetText());
    };
    EXPECT_EQ(show("gems"), std::pair(Initialized, std::string("4,99 €")));
    EXPECT_EQ(show("coal"), std::pair(NotFound, std::string("unknown")));
    // A blank id is reported as unavailable although the store is open, whereas the unknown id
    // "coal" is not found.
    EXPECT_EQ(show(" "), std::pair(Unavailable, std::string("closed")));
    // The flags add up from here on, which tests their precedence: a deferred purchase wins over
    // one in progress, and a closed store wins over both.
    store.isSelling = true;
    EXPECT_EQ(show("gems"), std::pair(Pending, std::string("is sold")));
    store.isDeferred = true;
    EXPECT_EQ(show("gems"), std::pair(Pending, std::string("waits")));
    store.isOpen = false;
    EXPECT_EQ(show("gems"), std::pair(Unavailable, std::string("closed")));
    Core::AGame::UnregisterService<IPurchasingManager>(&store);
}

}  // namespace
}  // namespace Orvo::UniversalOffers
