/*
 * Plays the part of a real store: it sells the products of its catalog and keeps their orders in a
 * LocalStoreBook, which is read anew from its file when it is needed. A purchase waits for the
 * simulated answer, then ThrowIfNotForSale rejects what is still open or owned, and Sell gets
 * Charge as the callback that writes the order. Confirm later deletes the order or marks it as
 * kept. Subscriptions have no timer, so LoadOrders renews those that are due before it lists
 * anything. The web shop reuses all this under its own store name, and so with its own file.
 */
#include "services/purchasing/LocalStore.h"

#include "engine/Log.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/platform/IPlatform.h"
#include "services/purchasing/stores/StoreDevice.h"

namespace Orvo::Purchasing {

using enum PurchaseFailureReason;

std::string LocalStore::StoreName() const {
    // A wanted store that isn't in this list falls back to Name, so a mistyped name can't start a
    // new file of orders.
    static constexpr std::array others = {"GooglePlay", "AppleAppStore", "MacAppStore", "Nutaku"};
    const std::string& storeName = StoreDevice::Current().WantedStore;
    return std::ranges::find(others, storeName) == others.end() ? Name : storeName;
}

// The web shop's StoreName, for example, leads to store-PaymentProvider.json. The result is a
// snapshot, and a change to it writes all of it back, so get a new one after a co_await instead of
// keeping it.
LocalStoreBook LocalStore::Book() const {
    std::string name = StoreName();
    return LocalStoreBook::Read(name == Name ? _ordersName : name);
}

void LocalStore::OnCreate() { Localization::Locale::Changed().AddListener({&StoreChanged, &Engine::Signal<>::Dispatch}); }

Engine::Task<> LocalStore::Connect() {
    co_await WaitForAnswer();
    if (Trouble() == StoreTrouble::Defer) co_return;
    LocalStoreBook book = Book();
    // Approve ignores orders that aren't deferred. Orders() returns a copy, so the loop goes on
    // undisturbed while Approve replaces the book's own list.
    for (const LocalOrder& order : book.Orders()) book.Approve(order.TransactionID);
}

Engine::Task<std::vector<StoreProduct>> LocalStore::LoadProducts(std::vector<ProductDefinition> definitions) {
    co_await WaitForAnswer();
    std::vector<StoreProduct> products;
    for (const ProductDefinition& definition : definitions) {
        const LocalStoreProduct* localProduct = Catalog().Find(definition.StoreSpecificId, StoreName());
        // A product that this store doesn't sell is left out, so the result can be shorter than
        // the definitions.
        if (!localProduct) continue;
        ProductMetadata metadata{.LocalizedTitle = localProduct->Title,
                                 .LocalizedDescription = localProduct->Description,
                                 .LocalizedPriceString = Catalog().PriceText(*localProduct),
                                 .LocalizedPrice = localProduct->Price,
                                 .IsoCurrencyCode = Catalog().Currency()};
        // The pointer serves as a yes or no. LocalWebShop returns itself, so its products also get
        // a web price, with the same text as the normal one.
        metadata.HasWebshop = PaymentProviders();
        if (metadata.HasWebshop) metadata.WebshopPriceString = metadata.LocalizedPriceString;
        products.push_back({definition, std::move(metadata)});
    }
    co_return products;
}

// Orders

StoreOrder LocalStore::ToOrder(const LocalOrder& order, const StoreProductRef& product) {
    StoreOrder storeOrder{.State = order.State,
                          .Cart = {{product, 1}},
                          .TransactionID = order.TransactionID,
                          .Receipt = fmt::format(R"({{"local": "{}"}})", order.TransactionID)};
    if (order.ExpiresAt) {
        // Reads the clock once, so that both comparisons agree. A subscription that follows
        // another one starts in the future: it is neither subscribed nor expired yet. An ended one
        // can still be subscribed, until its period is over.
        DateTime now = DateTime::UtcNow();
        storeOrder.PurchasedProductInfo.push_back({.ProductId = order.ProductId,
                                                   .IsSubscribed = order.StartsAt.value_or(now) <= now,
                                                   .IsExpired = *order.ExpiresAt <= now,
                                                   .ExpireDate = order.ExpiresAt,
                                                   .PaidSince = order.StartsAt,
                                                   .IsAutoRenewing = !order.IsEnded,
                                                   .IsCancelled = order.IsEnded});
    }
    return storeOrder;
}

Engine::Task<std::vector<StoreOrder>> LocalStore::LoadOrders(std::vector<StoreProductRef> products) {
    co_await WaitForAnswer();
    // Has to come before Book() reads the file, or a subscription that is due would be listed as
    // expired.
    RenewSubscriptions();
    std::vector<StoreOrder> orders;
    for (const LocalOrder& order : ListedOrders(Book())) {
        // An order for a product that wasn't asked for is returned all the same, with a null
        // product in its cart.
        auto product = std::ranges::find_if(products, [&](const auto& sold) { return sold->Definition.Id == order.ProductId; });
        orders.push_back(ToOrder(order, product == products.end() ? nullptr : *product));
    }
    co_return orders;
}

// Looks for an order that forbids another one for the same product. An unconfirmed order does, and
// so does a confirmed one that has no end or ends in the future. The order that the request
// replaces is skipped, or changing it would be rejected as a duplicate.
void LocalStore::ThrowIfNotForSale(const PurchaseRequest& request) const {
    for (const LocalOrder& order : ListedOrders(Book())) {
        bool isReplaced = request.ReplacedOrder && request.ReplacedOrder->TransactionID == order.TransactionID;
        if (order.ProductId != request.Product->Definition.Id || isReplaced) continue;
        if (order.State != OrderState::Confirmed) throw PurchaseError(ExistingPurchasePending, "An earlier order is still open", true);
        if (!order.ExpiresAt || *order.ExpiresAt > DateTime::UtcNow()) throw PurchaseError(DuplicateTransaction, "The player owns it", true);
    }
}

Engine::Task<StoreOrder> LocalStore::Purchase(PurchaseRequest request) {
    co_await WaitForAnswer();
    ThrowIfNotForSale(request);
    try {
        // The callback refers to the request, which stays in this coroutine's frame until Sell is
        // done.
        StoreOrder order =
            ToOrder(co_await Sell(*request.Product, [&](LocalOrder order) { return Charge(request, std::move(order)); }), request.Product);
        if (Trouble() == StoreTrouble::AnswerTwice) ReportTwice(order);
        co_return order;
    } catch (const ConnectionLost& problem) {
        StoreDisconnected.Dispatch(problem.what());
        throw;
    }
}

// Purchase doesn't await this, so the second report can come after it has returned. The order is
// passed by value because Purchase's own copy may be gone by then.
Engine::Task<> LocalStore::ReportTwice(StoreOrder order) {
    OrderReported.Dispatch(order);
    co_await Engine::NextFrame();
    OrderReported.Dispatch(order);
}

LocalOrder LocalStore::Charge(const PurchaseRequest& request, LocalOrder order) const {
    const ProductDefinition& product = request.Product->Definition;
    LocalStoreBook book = Book();
    order.ProductId = product.Id;
    if (product.Type != ProductType::Subscription) return book.Add(std::move(order));

    if (auto expired = FindRenewingOrder(product.Id)) book.Remove(expired->TransactionID);  // it hasn't been renewed yet
    order.Days = Catalog().Find(product.StoreSpecificId, StoreName())->Days;
    order.StartsAt = DateTime::UtcNow();
    const std::string replacedTransaction = request.ReplacedOrder ? request.ReplacedOrder->TransactionID : "";
    bool isImmediate = request.ReplacementMode == SubscriptionReplacementMode::WithTimeProration;
    // Points into the book's list, which Add replaces, so it may only be used before that. It is
    // null if no order is replaced.
    const LocalOrder* current = book.Find(replacedTransaction);
    // A change without proration begins when the current period ends: if that is June 10, a new
    // period of 30 days lasts until July 10. The old order then stays until its end, but isn't
    // renewed.
    if (current && !isImmediate) order.StartsAt = current->ExpiresAt;
    order.ExpiresAt = *order.StartsAt + std::chrono::days(order.Days);
    // The new order is added before the old one is removed or ended. If the second write fails,
    // the player has both orders instead of none.
    order = book.Add(std::move(order));
    if (isImmediate) book.Remove(replacedTransaction);
    else book.EndSubscription(replacedTransaction);
    return order;
}

Engine::Task<> LocalStore::Confirm(StoreOrder order) {
    bool isPermanent = ContainsPermanentProduct(order);
    // The book only tells consumables from the rest, so NonConsumable stands for whatever must be
    // kept. The order is settled before the wait, so it stays confirmed even if the wait throws.
    if (!Book().Confirm(order.TransactionID, isPermanent ? ProductType::NonConsumable : ProductType::Consumable))
        throw PurchaseError(PurchaseMissing, "There is no such order");
    co_await WaitForAnswer();
}

// Subscriptions

void LocalStore::RenewSubscriptions() const {
    LocalStoreBook book = Book();
    for (const LocalOrder& order : book.Orders()) {
        bool isDue = order.State == OrderState::Confirmed && !order.IsEnded && order.ExpiresAt && *order.ExpiresAt <= DateTime::UtcNow();
        if (!isDue) continue;
        // Each order is guarded on its own, so that a failed write doesn't keep the others from
        // being renewed. With Refuse, the subscription keeps its past expiry and isn't tried
        // again.
        Engine::Guarded("Renewing a subscription", [&] {
            if (Trouble() == StoreTrouble::Refuse) book.EndSubscription(order.TransactionID);
            else book.Renew(order.TransactionID);
        });
    }
}

// Also finds a subscription that has expired but wasn't renewed yet, which Charge relies on to
// remove it. One that was ended isn't found.
std::optional<LocalOrder> LocalStore::FindRenewingOrder(const std::string& productId) const {
    for (const LocalOrder& order : Book().Orders()) {
        if (order.ProductId == productId && order.ExpiresAt && !order.IsEnded) return order;
    }
    return std::nullopt;
}

Engine::Task<> LocalStore::AskWhetherToEnd(StoreProductRef product) {
    if (IsAsking() || !co_await AskPlayer(Catalog().QuestionToEnd(*product))) co_return;
    // Looks for the order only after the answer, as the book may have changed while the question
    // was open. StoreChanged is sent even if nothing was left to end.
    if (auto order = FindRenewingOrder(product->Definition.Id)) Book().EndSubscription(order->TransactionID);
    StoreChanged.Dispatch();
}

// The web shop

Engine::Task<StoreOrder> LocalWebShop::Purchase(PurchaseRequest request) {
    // A copy keeps the running check alive if SetComplianceCheck replaces the member meanwhile.
    ComplianceCheck check = _check;
    if (check && !co_await check(StoreOrder{.Cart = {{request.Product, 1}}})) throw PurchaseError(NotSupported, "This player may not buy here");
    // The request shares its product with other code, so the provider's name is added to the
    // description of a copy.
    auto describedProduct = std::make_shared<StoreProduct>(*request.Product);
    if (!request.PaymentProvider.empty() && request.PaymentProvider != OwnPages)
        describedProduct->Metadata.LocalizedDescription += " - " + request.PaymentProvider;
    request.Product = std::move(describedProduct);
    co_return co_await LocalStore::Purchase(std::move(request));
}

Engine::Task<> LocalWebShop::OpenStartPage() {
    if (!co_await Utils::IPlatform::Current().OpenUrl(_address)) throw std::runtime_error("No browser could open " + _address);
}

void LocalStore::Describe(Engine::TypeBuilder<LocalStore>& type) {
    type.Base<ASimulatedStore>();
    type.Field<&LocalStore::_ordersName>();
}

void LocalWebShop::Describe(Engine::TypeBuilder<LocalWebShop>& type) {
    type.Base<LocalStore>();
    type.Fields<&LocalWebShop::_providers, &LocalWebShop::_address>();
}

}  // namespace Orvo::Purchasing
