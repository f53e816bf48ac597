#include "services/purchasing/stores/XsollaStore.h"

#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "services/purchasing/ProductID.h"
#include "services/purchasing/stores/XsollaAccountService.h"

namespace Orvo::Purchasing {

using DataStructures::Decimal;

template <class T>
static auto Within(double seconds, const Engine::Task<T>& work) {
    return Engine::Until(
        [work, giveUpAt = Engine::Time::RealSinceStart() + seconds] { return work.IsDone() || Engine::Time::RealSinceStart() >= giveUpAt; });
}

Engine::Task<> XsollaStore::Connect(RetryPolicy) {
    _sdk = GetComponent<IXsollaSdk>();
    _account = GetComponent<XsollaAccountService>();
    if (!_sdk || !_sdk->HasSettings() || !_account)
        throw std::runtime_error("Xsolla settings asset (Resources/XsollaSDKSettings) not found or empty.");
    _sdk->Restored.AddListener({this, &XsollaStore::Deliver});
    _account->Activate();
    _account->OnSignedOut.AddListener({this, &XsollaStore::OnSignedOut});
    if (XsollaAccountService::HasAccountLogin()) {
        Engine::Task<> refreshing = _account->Refresh();
        co_await Within(AccountRestoreTimeout, refreshing);
        if (!refreshing.IsDone()) {
            DebugLite::LogWarning(
                fmt::format("[XsollaStore] Account sign-in restore did not answer within {:.0f}s - connecting on the device-id session "
                            "instead.",
                            AccountRestoreTimeout));
        }
    }
    StoreConnected.Dispatch();
}

// Products

void XsollaStore::FetchProducts(std::vector<ProductDefinition> definitions, RetryPolicy) {
    _definitions.clear();
    std::vector<std::string> skus;
    for (ProductDefinition& definition : definitions) {
        if (definition.Type == ProductType::Subscription) continue;  // the SDK doesn't report when a subscription ends
        std::string sku = ProductID(definition.StoreSpecificId).ID();
        if (sku.empty()) {
            DebugLite::LogWarning(fmt::format("[XsollaStore] Product '{}' has an empty store id - skipped for Xsolla.", definition.Id));
            continue;
        }
        if (sku != definition.StoreSpecificId) {
            DebugLite::LogError(
                fmt::format("[XsollaStore] Product '{}' store id '{}' had surrounding whitespace - trimmed to '{}'. Fix the source id.",
                            definition.Id, definition.StoreSpecificId, sku));
        }
        if (_definitions.emplace(sku, std::move(definition)).second) skus.push_back(sku);
    }
    SendProducts(std::move(skus));
}

Engine::Task<> XsollaStore::SendProducts(std::vector<std::string> skus) {
    std::string error;
    try {
        _identity = _account->CurrentAccessToken();
        TakeProducts(co_await _sdk->Initialize(*_identity, std::move(skus)));
    } catch (const std::exception& problem) {
        error = problem.what();
    }
    if (error.empty()) {
        ProductsFetched.Dispatch(std::vector(_products));
        co_return;
    }
    _identity.reset();
    DebugLite::LogError("[XsollaStore] Products fetch failed: " + error);
    ProductsFetchFailed.Dispatch(error, {});
}

void XsollaStore::TakeProducts(const std::vector<XsollaProduct>& products) {
    _products.clear();
    for (const XsollaProduct& sold : products) {
        auto definition = _definitions.find(ProductID(sold.Sku).ID());
        if (definition == _definitions.end()) continue;
        Decimal price = Decimal::FromMillionths(sold.PriceMicros);
        ProductMetadata metadata{.LocalizedTitle = sold.Title,
                                 .LocalizedDescription = sold.Description,
                                 .LocalizedPriceString = sold.FormattedPrice,
                                 .LocalizedPrice = price,
                                 .IsoCurrencyCode = sold.Currency};
        if (metadata.LocalizedPriceString.empty()) metadata.LocalizedPriceString = fmt::format("{} {}", price.ToString(), sold.Currency);
        _products.push_back(std::make_shared<StoreProduct>(StoreProduct{definition->second, std::move(metadata)}));
    }
    for (const XsollaPurchase& purchase : std::exchange(_unknown, {})) Deliver(purchase);
}

StoreProductRef XsollaStore::GetProduct(const std::string& id) const {
    auto found = std::ranges::find_if(_products, [&](const StoreProductRef& product) { return product->Definition.Id == id; });
    return found == _products.end() ? nullptr : *found;
}

// Buying

Engine::Task<> XsollaStore::Sell(StoreProductRef product) {
    auto attempt = std::make_shared<Attempt>(Attempt{product});
    if (!_identity) {
        Fail(*attempt, PurchaseFailureReason::StoreNotConnected, "Xsolla client is not initialized");
        co_return;
    }
    ++_attempts;
    Engine::Task<> buying = Buy(attempt);
    co_await Within(PurchaseTimeout, buying);
    --_attempts;
    Fail(*attempt, PurchaseFailureReason::Unknown,
         fmt::format("Xsolla purchase '{}' produced no result within {:.0f}s (login, client init or Pay Station never called back).",
                     product->Definition.StoreSpecificId, PurchaseTimeout));
}

void XsollaStore::Fail(Attempt& attempt, PurchaseFailureReason reason, std::string details) {
    if (std::exchange(attempt.IsReported, true)) return;
    PurchaseFailed.Dispatch(
        {.State = OrderState::Failed, .Cart = {{attempt.Product, 1}}, .FailureReason = reason, .FailureDetails = std::move(details)});
}

Engine::Task<> XsollaStore::Buy(std::shared_ptr<Attempt> attempt) {
    try {
        if (!_loginResolved && co_await _account->EnsureSignedInForPurchase() == XsollaPurchaseLogin::AccountUnavailable) {
            Fail(
                *attempt, PurchaseFailureReason::UserNotAuthenticated,
                "Xsolla account session could not be re-established; the purchase was aborted rather than billed to the anonymous device-id identity. "
                "Sign in again and retry.");
            co_return;
        }
        _loginResolved = true;
        co_await UseIdentity();
        if (attempt->IsReported) co_return;  // the purchase was already reported as failed, so the player must not be charged
        XsollaPurchase purchase = co_await _sdk->Purchase(ProductID(attempt->Product->Definition.StoreSpecificId).ID());
        attempt->IsReported = true;
        Deliver(purchase);
    } catch (const XsollaError& error) {
        bool isCancelled = error.Code == XsollaErrorCode::Cancelled;
        Fail(*attempt, isCancelled ? PurchaseFailureReason::UserCancelled : PurchaseFailureReason::StoreNotConnected,
             fmt::format("{} - {}", static_cast<int>(error.Code), error.what()));
    } catch (const std::exception& error) {
        Fail(*attempt, PurchaseFailureReason::Unknown, error.what());
    }
}

Engine::Task<> XsollaStore::UseIdentity() {
    if (_identity == _account->CurrentAccessToken()) co_return;
    Engine::Task<std::string> initializing = InitializeClient();
    co_await Within(ClientInitTimeout, initializing);
}

Engine::Task<std::string> XsollaStore::InitializeClient() {
    auto before = std::exchange(_identity, _account->CurrentAccessToken());
    std::vector<std::string> skus;
    for (const auto& [sku, definition] : _definitions) skus.push_back(sku);
    try {
        co_await _sdk->Initialize(*_identity, std::move(skus));
    } catch (const XsollaError& error) {
        _identity = before;  // the SDK still uses the previous account, so the next purchase tries again
        std::string problem = fmt::format("Client re-init failed: {} - {}", static_cast<int>(error.Code), error.what());
        DebugLite::LogWarning("[XsollaStore] " + problem);
        co_return problem;
    }
    co_return "";
}

void XsollaStore::OnSignedOut() {
    if (_identity && _attempts == 0) InitializeClient();
}

// Paid orders

void XsollaStore::Deliver(const XsollaPurchase& purchase) {
    std::string sku = ProductID(purchase.Sku).ID();
    auto product = std::ranges::find_if(_products, [&](const auto& known) { return ProductID(known->Definition.StoreSpecificId).ID() == sku; });
    if (product == _products.end()) {
        DebugLite::LogWarning(fmt::format("[XsollaStore] '{}' was paid for, but isn't known yet. It is kept.", sku));
        _unknown.push_back(purchase);
        return;
    }
    std::string transaction = purchase.TransactionId.empty() ? std::to_string(purchase.OrderId) : purchase.TransactionId;
    StoreOrder order{.Cart = {{*product, std::max(1, purchase.Quantity)}}, .TransactionID = transaction, .Receipt = purchase.Receipt};
    _open[transaction] = order;
    PurchasePending.Dispatch(order);
}

std::vector<StoreOrder> XsollaStore::GetPurchases() const {
    std::vector<StoreOrder> orders;
    for (const auto& [transaction, order] : _open) orders.push_back(order);
    return orders;
}

void XsollaStore::FetchPurchases() { PurchasesFetched.Dispatch(GetPurchases(), {}); }

Engine::Task<> XsollaStore::Confirm(StoreOrder order) {
    const CartItem* item = order.Cart.empty() ? nullptr : &order.Cart.front();
    if (item && item->Product && item->Product->Definition.Type == ProductType::Consumable) {
        std::string sku = ProductID(item->Product->Definition.StoreSpecificId).ID();
        try {
            co_await _sdk->Consume(sku, std::max(1, item->Quantity), order.TransactionID);
        } catch (const XsollaError& error) {
            DebugLite::LogWarning(fmt::format("[XsollaStore] ConsumeProduct '{}' failed: {}", sku, error.what()));
        }
    }
    _open.erase(order.TransactionID);
    order.State = OrderState::Confirmed;
    PurchaseConfirmed.Dispatch(order);
}

Engine::Task<> XsollaStore::Restore(Engine::Action<bool, const std::string&> completed) {
    std::string problem = co_await InitializeClient();
    completed(problem.empty(), problem);
}

Engine::Task<Engine::Ref<IStoreController>> XsollaStoreProvider::ResolveStoreAsync(std::stop_token) {
    if (!_rules.Choose(XsollaStore::Name)) co_return nullptr;
    auto* sdk = GetComponent<IXsollaSdk>();
    if (sdk && sdk->HasSettings()) co_return GetComponent<XsollaStore>();
    DebugLite::LogError("[XsollaStoreProvider] Xsolla settings asset (Resources/XsollaSDKSettings) is missing or empty - not registering the Xsolla "
                        "store; the native store will be used.");
    co_return nullptr;
}

void XsollaStoreProvider::Describe(Engine::TypeBuilder<XsollaStoreProvider>& type) { type.Field<&XsollaStoreProvider::_rules>(); }
static const Engine::Described<XsollaStore> described;

}  // namespace Orvo::Purchasing
