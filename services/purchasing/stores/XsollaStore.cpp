/*
 * Sells through the Xsolla SDK on behalf of the player's account or, with an empty token, of the
 * device. XsollaStoreProvider decides whether this store is used at all; Connect must then succeed
 * before products, orders or purchases are requested, because it sets the SDK and account pointers
 * that they use. Token supplies the access token for loading and confirming, renewing it if
 * needed, while SignIn prepares the account before a purchase. SKUs are compared in the trimmed
 * form of ProductID throughout.
 */
#include "services/purchasing/stores/XsollaStore.h"

#include "engine/Time.h"
#include "engine/content/AssetReview.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "services/purchasing/ProductID.h"
#include "services/purchasing/stores/XsollaAccountService.h"

namespace Orvo::Purchasing {

using DataStructures::Decimal;
using enum PurchaseFailureReason;

bool XsollaStore::IsAvailable() const {
    // Looks up the component instead of using _sdk, because the provider asks before Connect has
    // set it.
    auto* sdk = GetComponent<IXsollaSdk>();
    return sdk && sdk->HasSettings();
}

Engine::Task<> XsollaStore::Connect() {
    // _account is set last and marks the store as connected. A second call therefore adds no
    // second listener, and a failed call can be repeated.
    if (_account) co_return;
    _sdk = GetComponent<IXsollaSdk>();
    if (!_sdk || !_sdk->HasSettings() || !GetComponent<XsollaAccountService>())
        throw std::runtime_error("Xsolla settings asset (Resources/XsollaSDKSettings) not found or empty.");
    _account = GetComponent<XsollaAccountService>();
    _account->OnChanged.AddListener({this, &XsollaStore::OnAccountChanged});
}

std::string XsollaStore::AccountId() const { return _account && _account->IsSignedIn() ? _account->Current().UserId : ""; }

// The account's orders and prices differ from those of the device.
void XsollaStore::OnAccountChanged() {
    // OnChanged also fires when an operation starts or ends. Comparing the IDs filters that out:
    // signing in as "7" changes "" to "7" and dispatches StoreChanged once, however often
    // OnChanged fires.
    std::string before = std::exchange(_lastAccountId, AccountId());
    if (before != _lastAccountId) StoreChanged.Dispatch();
}

Engine::Task<std::string> XsollaStore::Token() {
    // Without an account login, nothing is renewed and the device is used right away.
    if (!XsollaAccountService::HasAccountLogin() || _account->IsSignedIn()) co_return _account->CurrentAccessToken();
    Engine::Task<> refreshing = _account->Refresh();
    double giveUpAt = Engine::Time::RealSinceStart() + AccountRestoreTimeout;
    // The refresh isn't awaited directly, because a task of the SDK may never finish and would
    // block the caller. It goes on after the timeout; if it still succeeds, OnAccountChanged
    // reports the new account.
    if (!refreshing.IsDone()) co_await Engine::Until([=] { return refreshing.IsDone() || Engine::Time::RealSinceStart() >= giveUpAt; });
    if (!refreshing.IsDone()) {
        DebugLite::LogWarning(
            fmt::format("[XsollaStore] Account sign-in restore did not answer within {:.0f}s - connecting on the device-id session instead.",
                        AccountRestoreTimeout));
    }
    co_return _account->CurrentAccessToken();
}

// Products

static std::string SkuOf(const ProductDefinition& definition) { return ProductID(definition.StoreSpecificId).ID(); }

// Decides whether a product is offered here. Spaces around a store ID are only logged as an error:
// " gems " is still sold as "gems". An ID that is empty after trimming leaves no SKU to ask for,
// so the product is dropped.
static bool IsSold(const ProductDefinition& definition) {
    if (definition.Type == ProductType::Subscription) return false;  // the SDK doesn't report when a subscription ends
    std::string sku = SkuOf(definition);
    if (sku.empty()) DebugLite::LogWarning(fmt::format("[XsollaStore] Product '{}' has an empty store id - skipped for Xsolla.", definition.Id));
    else if (sku != definition.StoreSpecificId)
        DebugLite::LogError(fmt::format("[XsollaStore] Product '{}' store id '{}' had surrounding whitespace - trimmed to '{}'. Fix the source id.",
                                        definition.Id, definition.StoreSpecificId, sku));
    return !sku.empty();
}

static StoreProduct ToProduct(const ProductDefinition& definition, const XsollaProduct& product) {
    // 4990000 micros become a price of 4.99. The SDK's own text is preferred for display;
    // otherwise the number is followed by the currency code.
    Decimal price = Decimal::FromMillionths(product.PriceMicros);
    return {
        definition,
        {.LocalizedTitle = product.Title,
         .LocalizedDescription = product.Description,
         .LocalizedPriceString = product.FormattedPrice.empty() ? fmt::format("{} {}", price.ToString(), product.Currency) : product.FormattedPrice,
         .LocalizedPrice = price,
         .IsoCurrencyCode = product.Currency}};
}

Engine::Task<std::vector<StoreProduct>> XsollaStore::LoadProducts(std::vector<ProductDefinition> definitions) {
    // Must come before the SKUs are collected, so that the SDK isn't asked for products that can't
    // be sold.
    std::erase_if(definitions, [](const ProductDefinition& definition) { return !IsSold(definition); });
    std::vector<std::string> skus;
    for (const ProductDefinition& definition : definitions) skus.push_back(SkuOf(definition));
    std::vector<StoreProduct> products;
    for (const XsollaProduct& xsollaProduct : co_await _sdk->GetProducts(co_await Token(), std::move(skus))) {
        // The result follows the order of the SDK's answer. Products that nobody asked for are
        // skipped, and those missing from the answer are missing from the result. If two
        // definitions share an SKU, the first one gets the product.
        auto definition = std::ranges::find(definitions, ProductID(xsollaProduct.Sku).ID(), &SkuOf);
        if (definition != definitions.end()) products.push_back(ToProduct(*definition, xsollaProduct));
    }
    co_return products;
}

// Orders

static StoreOrder ToOrder(const XsollaPurchase& purchase, const StoreProductRef& product, std::string accountId) {
    // A quantity of 0 or less counts as 1. An order without a transaction ID is known by its
    // number, so OrderId 12 becomes "12".
    return {.Cart = {{product, std::max(1, purchase.Quantity)}},
            .TransactionID = purchase.TransactionId.empty() ? std::to_string(purchase.OrderId) : purchase.TransactionId,
            .Receipt = purchase.Receipt,
            .AccountId = std::move(accountId)};
}

// Also returns the orders of this device, because the player may have bought something before signing in.
Engine::Task<std::vector<StoreOrder>> XsollaStore::LoadOrders(std::vector<StoreProductRef> products) {
    std::string token = co_await Token();
    // Fails rather than returning only the device's orders, which would look as if the account had
    // none.
    if (token.empty() && XsollaAccountService::HasAccountLogin()) throw std::runtime_error("The account can't be signed in");
    std::vector<StoreOrder> orders;
    // An empty owner stands for the device. Without an account it is the only one; otherwise the
    // account comes first.
    for (const std::string& owner : token.empty() ? std::vector{token} : std::vector{token, std::string()}) {
        for (const XsollaPurchase& purchase : co_await _sdk->GetPurchases(owner)) {
            auto product = std::ranges::find(products, ProductID(purchase.Sku).ID(), [](const auto& sold) { return SkuOf(sold->Definition); });
            // An order whose SKU isn't among the products is still returned, with a null product.
            // The empty AccountId of a device's order tells Confirm later to consume it without a
            // token.
            StoreOrder order = ToOrder(purchase, product == products.end() ? nullptr : *product, owner.empty() ? "" : AccountId());
            if (ContainsPermanentProduct(order)) order.State = OrderState::Confirmed;  // nothing is left to do in this store
            orders.push_back(std::move(order));
        }
    }
    co_return orders;
}

Engine::Task<bool> XsollaStore::SignIn() {
    // If the player has signed in since choosing to be a guest, for example with the button, the
    // account is checked again.
    if (_isGuest && !XsollaAccountService::HasAccountLogin()) co_return true;  // the player is asked once per session
    XsollaPurchaseLogin login = co_await _account->EnsureSignedInForPurchase();
    if (login == XsollaPurchaseLogin::AccountUnavailable) {
        throw PurchaseError(UserNotAuthenticated,
                            "Xsolla account session could not be re-established; the purchase was aborted rather than billed to the anonymous "
                            "device-id identity. Sign in again and retry.");
    }
    // A guest may buy as well, so the result is true for both remaining cases.
    _isGuest = login == XsollaPurchaseLogin::Guest;
    co_return true;
}

Engine::Task<StoreOrder> XsollaStore::Purchase(PurchaseRequest request) {
    // Remembered before the checkout opens, because the account may change while the player is
    // paying. The order belongs to the account whose token started it.
    std::string account = AccountId();
    try {
        co_return ToOrder(co_await _sdk->Purchase(_account->CurrentAccessToken(), SkuOf(request.Product->Definition)), request.Product, account);
    } catch (const XsollaError& error) {
        // The player may have paid before the checkout was closed or the connection was lost.
        throw PurchaseError(error.Code == XsollaErrorCode::Cancelled ? UserCancelled : StoreNotConnected,
                            fmt::format("{} - {}", static_cast<int>(error.Code), error.what()), true);
    }
}

// Connect sets _sdk before _account, so a connected store has both. A busy account counts too,
// because its login window may be open.
bool XsollaStore::IsAskingPlayer() const { return _account && (_account->IsBusy() || _sdk->IsAskingPlayer()); }

Engine::Task<> XsollaStore::Confirm(StoreOrder order) {
    // Permanent products must not be consumed: the SDK reports only purchases that aren't
    // consumed, and LoadOrders needs them to find out what the player owns.
    if (ContainsPermanentProduct(order)) co_return;
    // The cart needs at least one item, with a product. ToOrder puts exactly one into it.
    const CartItem& item = order.Cart.front();
    std::string token = order.AccountId.empty() ? "" : co_await Token();
    co_await _sdk->Consume(token, SkuOf(item.Product->Definition), std::max(1, item.Quantity), order.TransactionID);
}

Engine::Task<Engine::Ref<IStoreController>> XsollaStoreProvider::ResolveStoreAsync(std::stop_token) {
    // Rules that exclude this store are a normal case and log nothing, unlike the missing parts
    // below.
    if (!_rules.ShouldUse(XsollaStore::Name)) co_return nullptr;
    auto* store = GetComponent<XsollaStore>();
    auto* account = GetComponent<XsollaAccountService>();
    if (account && store && store->IsAvailable()) {
        // Done only once the store is sure to be returned, so the sign-in button stays hidden if
        // Xsolla isn't used.
        account->Activate();
        co_return store;
    }
    const char* missing = store ? "Xsolla settings asset (Resources/XsollaSDKSettings) is missing or empty" : "The XsollaStore component is missing";
    DebugLite::LogError(fmt::format("[XsollaStoreProvider] {} - not registering the Xsolla store; the native store will be used.", missing));
    co_return nullptr;
}

void XsollaStoreProvider::Describe(Engine::TypeBuilder<XsollaStoreProvider>& type) { type.Field<&XsollaStoreProvider::_rules>(); }
static const Engine::Described<XsollaStore> described;
static const Engine::NeedsComponent<XsollaStoreProvider, XsollaStore> providerNeedsStore;

}  // namespace Orvo::Purchasing
