/*
 * Answers the calls of the Xsolla SDK from a local catalog and local order books. Logging in sets
 * a flag in the preferences, and both login functions end by building a token from that flag. For
 * purchases, the token only matters by being empty or not, which selects the order book. Purchase
 * adds an order to that book, GetPurchases lists it, and Consume confirms it.
 */
#include "services/purchasing/stores/LocalXsollaSdk.h"

#include "engine/Time.h"
#include "engine/content/Preferences.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/saving/Crypt.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/WindowDefinition.h"
#include "services/purchasing/ProductCatalog.h"

namespace Orvo::Purchasing {

static constexpr const char* SignedIn = "LocalXsollaSignedIn";

// Builds three parts separated by dots, like a JWT, but only the middle one carries data; the
// first and last are fixed text, so there is no signature. Base64 is changed to its URL form,
// without padding: the claims {} become "e30=" and then "local.e30.token".
std::string LocalXsollaSdk::MakeToken(std::string_view claims) {
    std::string payload = Saving::ToBase64(claims);
    std::ranges::replace(payload, '+', '-');
    std::ranges::replace(payload, '/', '_');
    std::erase(payload, '=');
    return "local." + payload + ".token";
}

Engine::Task<std::string> LocalXsollaSdk::SilentLogin() {
    co_await WaitForAnswer();
    if (Engine::Preferences::GetInt(SignedIn) != 1) co_return MakeToken(R"({"type": "device", "sub": "this device"})");
    // Unix time in seconds plus 86400, counted from this call, so each login gives an account
    // token that lasts one more day.
    auto tomorrow = std::chrono::duration_cast<std::chrono::seconds>(Engine::Time::UtcNow().time_since_epoch()).count() + 24 * 60 * 60;
    co_return MakeToken(fmt::format(R"({{"type": "xsolla_login", "username": "{}", "sub": "1", "exp": {}}})", _accountName, tomorrow));
}

// Without a login window, the login succeeds at once. Closing the window without an answer counts
// as a refusal. A refusal doesn't clear the flag, so a player who was already signed in still gets
// the account token.
Engine::Task<std::string> LocalXsollaSdk::ShowLogin() {
    bool isSignedIn = !_loginWindow || (co_await View::AskPlayer(_loginWindow.Get())).value_or(false);
    if (isSignedIn) Engine::Preferences::SetInt(SignedIn, 1);
    co_return co_await SilentLogin();
}

void LocalXsollaSdk::ClearToken() { Engine::Preferences::Delete(SignedIn); }

Engine::Task<std::vector<XsollaProduct>> LocalXsollaSdk::GetProducts(std::string, std::vector<std::string> skus) {
    co_await WaitForAnswer();
    std::vector<XsollaProduct> products;
    for (const std::string& sku : skus) {
        // Unknown SKUs are left out, so the result can be shorter than the request. Match products
        // by SKU, not by position.
        const LocalStoreProduct* localProduct = Catalog().Find(sku, "Xsolla");
        if (localProduct)
            products.push_back({sku, localProduct->Title, localProduct->Description, localProduct->Price.Millionths(),
                                Catalog().PriceText(*localProduct), Catalog().Currency()});
    }
    co_return products;
}

Engine::Task<std::vector<XsollaPurchase>> LocalXsollaSdk::GetPurchases(std::string accessToken) {
    co_await WaitForAnswer();
    LocalStoreBook book = Book(accessToken);
    std::vector<XsollaPurchase> purchases;
    for (const LocalOrder& order : ListedOrders(book)) {
        if (order.State == OrderState::Deferred) book.Approve(order.TransactionID);  // the order is listed the next time
        else purchases.push_back({.Sku = order.ProductId, .TransactionId = order.TransactionID});
    }
    co_return purchases;
}

// Compares with the ID that the product has in this store, not with the game's own product ID. An
// unknown SKU counts as not consumable.
static bool IsConsumable(const std::string& sku) {
    auto isIt = [&](const ProductDefinition& product) { return product.StoreSpecificId == sku && product.Type == ProductType::Consumable; };
    return std::ranges::any_of(CustomProductCatalog::GetCompleteCatalog("Xsolla"), isIt);
}

Engine::Task<XsollaPurchase> LocalXsollaSdk::Purchase(std::string accessToken, std::string sku) {
    co_await WaitForAnswer();
    const LocalStoreProduct* localProduct = Catalog().Find(sku, "Xsolla");
    // A consumable can be bought again while an earlier order is still listed. Anything else
    // counts as owned as soon as an order for it is listed.
    bool isOwned = std::ranges::count(ListedOrders(Book(accessToken)), sku, &LocalOrder::ProductId) > 0 && !IsConsumable(sku);
    if (!localProduct || isOwned) throw XsollaError(XsollaErrorCode::Unknown, isOwned ? "The player owns it" : "There is no such product");
    StoreProduct product{.Metadata = {.LocalizedTitle = localProduct->Title,
                                      .LocalizedDescription = localProduct->Description,
                                      .LocalizedPriceString = Catalog().PriceText(*localProduct)}};
    try {
        // The product passed to Sell has only texts and no ID, so the SKU is written into the
        // order here, before it is stored. Capturing by reference works because this coroutine
        // waits until Sell has finished.
        LocalOrder order = co_await Sell(product, [&](LocalOrder paidOrder) {
            paidOrder.ProductId = sku;
            return Book(accessToken).Add(std::move(paidOrder));
        });
        // The condition never becomes true, so a deferred purchase doesn't return from here. The
        // game gets it from GetPurchases after the approval.
        if (order.State == OrderState::Deferred) co_await Engine::Until([] { return false; });
        co_return XsollaPurchase{.Sku = sku, .TransactionId = order.TransactionID};
    } catch (const PurchaseError& error) {
        // Only a cancellation keeps its meaning. Other reasons become Unknown, with the message
        // kept.
        throw XsollaError(error.Reason == PurchaseFailureReason::UserCancelled ? XsollaErrorCode::Cancelled : XsollaErrorCode::Unknown, error.what());
    }
}

Engine::Task<> LocalXsollaSdk::Consume(std::string accessToken, std::string, int, std::string transactionId) {
    co_await WaitForAnswer();
    // The transaction ID alone selects the order; the SKU and the quantity are ignored.
    if (!Book(accessToken).Confirm(transactionId, ProductType::Consumable)) throw XsollaError(XsollaErrorCode::Unknown, "There is no such order");
}

void LocalXsollaSdk::Describe(Engine::TypeBuilder<LocalXsollaSdk>& type) {
    type.Base<ASimulatedStore>();
    type.Fields<&LocalXsollaSdk::_loginWindow, &LocalXsollaSdk::_accountName>();
}

}  // namespace Orvo::Purchasing
