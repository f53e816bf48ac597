#include "services/purchasing/LocalStore.h"

#include "engine/Log.h"
#include "engine/callbacks/Busy.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Text.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/platform/IPlatform.h"
#include "framework/core/text/StringHelper.h"
#include "framework/ui/window/AskPlayer.h"
#include "services/purchasing/stores/StoreDevice.h"

namespace Orvo::Purchasing {

namespace Locale = Localization::Locale;

const LocalStoreProduct* LocalStoreCatalog::Find(const std::string& id, std::string_view store) const {
    auto found = std::ranges::find_if(
        _products, [&](const LocalStoreProduct& product) { return product.ID == id && (product.OnlyIn.empty() || product.OnlyIn == store); });
    return found == _products.end() ? nullptr : &*found;
}

std::string LocalStoreCatalog::PriceText(const LocalStoreProduct& product) const {
    std::string price = product.Price.ToString(2);
    price.replace(price.find('.'), 1, Utils::StringHelper::GetDecimalSeparator());
    return _priceText.IsEmpty() ? fmt::format("{} {}", price, _currency)
                                : Localization::EngineLocalizedString(_priceText).WithLocalizedParameter("PRICE", price);
}

StoreProduct LocalStoreCatalog::QuestionToEnd(StoreProduct product) const {
    product.Metadata.LocalizedDescription = _endText.ToString();
    product.Metadata.LocalizedPriceString = _endButton.ToString();
    return product;
}

std::string LocalStore::StoreName() const {
    static constexpr std::array others = {"GooglePlay", "AppleAppStore", "MacAppStore", "Nutaku"};
    const std::string& wanted = StoreDevice::Current().WantedStore;
    return std::ranges::find(others, wanted) == others.end() ? Name : wanted;
}

void LocalStore::OnCreate() { Locale::Changed().AddListener({this, &LocalStore::TranslateProducts}); }

Engine::Task<> LocalStore::Connect(RetryPolicy policy) {
    for (int retry = 0; co_await Engine::UnscaledSeconds(_answerSeconds), !IsReachable(); ++retry) {
        if (retry >= policy.MaxRetries) {
            KeepTrying();
            throw std::runtime_error("There is no connection to the store");
        }
        co_await Engine::UnscaledSeconds(policy.DelayBefore(retry));
    }
    Enter();
}

void LocalStore::Enter() {
    std::string name = StoreName();
    _book = LocalStoreBook::Read(name == Name ? _ordersName : name);
    for (const LocalOrder& order : std::vector(_book.Orders())) {
        if (order.State == OrderState::Deferred) Engine::Guarded("LocalStore", [&] { _book.Approve(order.TransactionID); });
    }
    _isConnected = true;
    StoreConnected.Dispatch();
}

void LocalStore::Disconnect() {
    _isConnected = false;
    KeepTrying();
    StoreDisconnected.Dispatch("The connection to the store was lost");
}

Engine::Task<> LocalStore::KeepTrying() {
    int retry = 0;
    do co_await Engine::UnscaledSeconds(_reconnectPolicy.DelayBefore(retry++));
    while (!IsReachable());
    Enter();
}

void LocalStore::FetchProducts(std::vector<ProductDefinition> definitions, RetryPolicy policy) { SendProducts(std::move(definitions), policy); }

Engine::Task<> LocalStore::SendProducts(std::vector<ProductDefinition> definitions, RetryPolicy policy) {
    for (int retry = 0; co_await Engine::UnscaledSeconds(_answerSeconds), !IsReachable(); ++retry) {
        if (retry < policy.MaxRetries) {
            co_await Engine::UnscaledSeconds(policy.DelayBefore(retry));
            continue;
        }
        ProductsFetchFailed.Dispatch("There is no connection to the store", definitions);
        co_return;
    }
    _definitions = std::move(definitions);
    TranslateProducts();
}

// Creates new products instead of changing the existing ones, because other code may still use them.
void LocalStore::TranslateProducts() {
    if (_definitions.empty() || !_catalog) return;
    _products.clear();
    for (const ProductDefinition& definition : _definitions) {
        const LocalStoreProduct* sold = _catalog->Find(definition.StoreSpecificId, StoreName());
        if (!sold) continue;
        ProductMetadata metadata{.LocalizedTitle = sold->Title,
                                 .LocalizedDescription = sold->Description,
                                 .LocalizedPriceString = _catalog->PriceText(*sold),
                                 .LocalizedPrice = sold->Price,
                                 .IsoCurrencyCode = _catalog->Currency()};
        metadata.HasWebshop = PaymentProviders();
        if (metadata.HasWebshop) metadata.WebshopPriceString = metadata.LocalizedPriceString;
        _products.push_back(std::make_shared<StoreProduct>(StoreProduct{definition, std::move(metadata)}));
    }
    ProductsFetched.Dispatch(std::vector(_products));
}

StoreProductRef LocalStore::GetProduct(const std::string& id) const {
    auto found = std::find_if(_products.begin(), _products.end(), [&](const StoreProductRef& product) { return product->Definition.Id == id; });
    return found == _products.end() ? nullptr : *found;
}

StoreOrder LocalStore::ToOrder(const LocalOrder& order) const {
    StoreProductRef product = GetProduct(order.ProductId);
    StoreOrder told{.State = order.State,
                    .Cart = {{product, 1}},
                    .TransactionID = order.TransactionID,
                    .Receipt = fmt::format(R"({{"local": "{}"}})", order.TransactionID)};
    if (order.ExpiresAt) {
        DateTime now = DateTime::UtcNow();
        told.PurchasedProductInfo.push_back({.ProductId = order.ProductId,
                                             .IsSubscribed = order.StartsAt.value_or(now) <= now,
                                             .IsExpired = *order.ExpiresAt <= now,
                                             .ExpireDate = order.ExpiresAt,
                                             .IsAutoRenewing = !order.IsEnded,
                                             .IsCancelled = order.IsEnded});
    }
    return told;
}

std::vector<StoreOrder> LocalStore::GetPurchases() const {
    std::vector<StoreOrder> orders;
    for (const LocalOrder& order : _book.Orders()) {
        if (!_heldBack.contains(order.TransactionID)) orders.push_back(ToOrder(order));
    }
    return orders;
}

Engine::Task<> LocalStore::SendPurchases() {
    co_await Engine::UnscaledSeconds(_answerSeconds);
    if (!_isConnected || !IsReachable()) {
        PurchasesFetchFailed.Dispatch("There is no connection to the store");
        co_return;
    }
    RenewSubscriptions();
    std::vector<StoreOrder> pending, confirmed;
    for (StoreOrder& order : GetPurchases()) {
        if (order.State == OrderState::Pending) pending.push_back(std::move(order));
        else if (order.State == OrderState::Confirmed) confirmed.push_back(std::move(order));
    }
    PurchasesFetched.Dispatch(pending, confirmed);
    for (const StoreOrder& order : pending) PurchasePending.Dispatch(order);
}

std::optional<PurchaseFailureReason> LocalStore::ReasonToRefuse(const StoreProduct& product, const Change& change) const {
    using enum PurchaseFailureReason;
    if (!_isConnected || !IsReachable()) return StoreNotConnected;
    if (_isAsking) return ExistingPurchasePending;
    for (const LocalOrder& order : _book.Orders()) {
        if (order.ProductId != product.Definition.Id || (change && change->first.TransactionID == order.TransactionID)) continue;
        if (order.State != OrderState::Confirmed) return ExistingPurchasePending;
        if (!order.ExpiresAt || *order.ExpiresAt > DateTime::UtcNow()) return DuplicateTransaction;
    }
    return std::nullopt;
}

Engine::Task<std::optional<LocalStore::Refusal>> LocalStore::AskAll(StoreProductRef product, Change change) {
    using enum PurchaseFailureReason;
    if (auto reason = ReasonToRefuse(*product, change)) co_return Refusal{*reason, "The store can't sell it now"};
    if (!co_await MaySell(product)) co_return Refusal{NotSupported, "This player may not buy here"};
    if (!co_await AskPlayer(*product)) co_return Refusal{UserCancelled, "Nothing was charged"};
    if (_trouble == StoreTrouble::Refuse) co_return Refusal{PaymentDeclined, "Nothing was charged"};
    co_return std::nullopt;
}

Engine::Task<> LocalStore::Sell(StoreProductRef product, Change change) {
    co_await Engine::UnscaledSeconds(_answerSeconds);
    std::optional<Refusal> refusal = co_await AskAll(product, change);
    StoreTrouble trouble = _trouble;
    LocalOrder order;
    if (!refusal) {
        try {
            order = NewOrder(*product, change);
            if (trouble == StoreTrouble::Defer) order.State = OrderState::Deferred;
            const LocalOrder* runOut = FindRenewed(order.ProductId);  // an expired subscription that hasn't been renewed yet
            if (runOut) _book.Remove(std::string(runOut->TransactionID));
            order = _book.Add(std::move(order));
            if (change && change->second == SubscriptionReplacementMode::WithTimeProration) _book.Remove(change->first.TransactionID);
            else if (change) _book.EndSubscription(change->first.TransactionID);
        } catch (const std::exception& problem) {
            refusal = {PurchaseFailureReason::Unknown, problem.what()};
        }
    }
    if (refusal) {
        PurchaseFailed.Dispatch(
            {.State = OrderState::Failed, .Cart = {{product, 1}}, .FailureReason = refusal->Reason, .FailureDetails = std::move(refusal->Details)});
    } else if (trouble == StoreTrouble::Defer) {
        PurchaseDeferred.Dispatch(ToOrder(order));
    } else {
        Deliver(ToOrder(order), trouble);
    }
}

Engine::Task<> LocalStore::Deliver(StoreOrder order, StoreTrouble trouble) {
    _heldBack.insert(order.TransactionID);
    if (trouble == StoreTrouble::DeliverAfterRestart) co_return;
    if (trouble == StoreTrouble::AnswerLate) co_await Engine::UnscaledSeconds(_lateAnswerSeconds);
    _heldBack.erase(order.TransactionID);
    if (trouble == StoreTrouble::Disconnect) {
        Disconnect();
        co_return;
    }
    PurchasePending.Dispatch(order);
    if (trouble != StoreTrouble::AnswerTwice) co_return;
    PurchasePending.Dispatch(order);
    co_await Engine::NextFrame();
    PurchasePending.Dispatch(order);
}

LocalOrder LocalStore::NewOrder(const StoreProduct& product, const Change& change) const {
    LocalOrder order{.ProductId = product.Definition.Id};
    const LocalStoreProduct* sold = _catalog->Find(product.Definition.StoreSpecificId, StoreName());
    if (product.Definition.Type != ProductType::Subscription || !sold) return order;
    order.StartsAt = DateTime::UtcNow();
    if (change && change->second == SubscriptionReplacementMode::Deferred) {
        const LocalOrder* current = _book.Find(change->first.TransactionID);
        if (current && current->ExpiresAt) order.StartsAt = current->ExpiresAt;
    }
    order.ExpiresAt = *order.StartsAt + std::chrono::days(sold->Days);
    return order;
}

Engine::Task<bool> LocalStore::AskPlayer(StoreProduct product) {
    if (!_dialog) co_return true;
    Engine::Busy asking(_isAsking);
    co_return (co_await View::AskPlayer(_dialog.Get(), product)).value_or(false);
}

void LocalStore::RenewSubscriptions() {
    for (const LocalOrder& order : std::vector(_book.Orders())) {
        StoreProductRef product = GetProduct(order.ProductId);
        const LocalStoreProduct* sold = product ? _catalog->Find(product->Definition.StoreSpecificId, StoreName()) : nullptr;
        bool isDue = order.State == OrderState::Confirmed && !order.IsEnded && order.ExpiresAt && *order.ExpiresAt <= DateTime::UtcNow();
        if (!sold || !isDue) continue;
        Engine::Guarded("LocalStore", [&] {
            if (_trouble == StoreTrouble::Refuse) _book.EndSubscription(order.TransactionID);
            else _book.Renew(order.TransactionID, std::chrono::days(sold->Days));
        });
    }
}

const LocalOrder* LocalStore::FindRenewed(const std::string& productId) const {
    auto isIt = [&](const LocalOrder& order) { return order.ProductId == productId && order.ExpiresAt && !order.IsEnded; };
    auto found = std::ranges::find_if(_book.Orders(), isIt);
    return found == _book.Orders().end() ? nullptr : &*found;
}

Engine::Task<> LocalStore::AskWhetherToEnd(std::string productId) {
    StoreProductRef product = GetProduct(productId);
    if (!product || _isAsking || !co_await AskPlayer(_catalog->QuestionToEnd(*product))) co_return;
    if (const LocalOrder* order = FindRenewed(productId)) _book.EndSubscription(std::string(order->TransactionID));
    FetchPurchases();
}

void LocalStore::UpgradeDowngradeSubscription(const StoreOrder& current, const StoreProductRef& target, SubscriptionReplacementMode mode) {
    Sell(target, std::pair(current, mode));
}

Engine::Task<> LocalStore::Confirm(StoreOrder order) {
    order.State = OrderState::Confirmed;
    StoreProductRef product = order.Cart.empty() ? nullptr : order.Cart.front().Product;
    auto fail = [&](PurchaseFailureReason reason, std::string details) {
        order.State = OrderState::Failed;
        order.FailureReason = reason;
        order.FailureDetails = std::move(details);
    };
    try {
        bool isThere = _book.Confirm(order.TransactionID, product ? product->Definition.Type : ProductType::Consumable);
        if (!isThere) fail(PurchaseFailureReason::PurchaseMissing, "There is no such order");
    } catch (const std::exception& error) {
        fail(PurchaseFailureReason::Unknown, error.what());
    }
    co_await Engine::UnscaledSeconds(_answerSeconds);
    PurchaseConfirmed.Dispatch(order);
}

Engine::Task<> LocalStore::Restore(Engine::Action<bool, const std::string&> completed) {
    co_await Engine::UnscaledSeconds(_answerSeconds);
    bool isReachable = _isConnected && IsReachable();
    for (StoreOrder& order : isReachable ? GetPurchases() : std::vector<StoreOrder>()) {
        if (order.State == OrderState::Deferred) continue;
        order.State = OrderState::Pending;
        PurchasePending.Dispatch(order);
    }
    completed(isReachable, isReachable ? "" : "There is no connection to the store");
}

StoreProductRef LocalWebShop::Find(const std::string& catalogListingId) const {
    auto products = GetProducts();
    auto found = std::ranges::find_if(products, [&](const auto& product) { return product->Definition.StoreSpecificId == catalogListingId; });
    return found == products.end() ? nullptr : *found;
}

Engine::Task<bool> LocalWebShop::MaySell(StoreProductRef product) {
    ComplianceCheck check = _check;
    co_return !check || co_await check(StoreOrder{.Cart = {{product, 1}}});
}

Engine::Task<> LocalWebShop::RedirectToWebshop(std::string catalogListingId) {
    if (StoreProductRef product = Find(catalogListingId)) co_await Sell(product);
    else if (!co_await Utils::IPlatform::Current().OpenUrl(_address)) throw std::runtime_error("No browser could open " + _address);
}

void LocalWebShop::PurchaseVia(const std::string& catalogListingId, const std::string& paymentProvider) {
    StoreProductRef product = Find(catalogListingId);
    if (!product) return;
    auto shown = std::make_shared<StoreProduct>(*product);
    shown->Metadata.LocalizedDescription += " - " + paymentProvider;
    Sell(shown);
}

void LocalStoreWindow::PrepareToOpenWindow(const StoreProduct& product) {
    _title->SetText(product.Metadata.LocalizedTitle);
    _description->SetText(product.Metadata.LocalizedDescription);
    _price->SetText(product.Metadata.LocalizedPriceString);
}

void LocalStoreProduct::Describe(Engine::TypeBuilder<LocalStoreProduct>& type) {
    using Self = LocalStoreProduct;
    type.Field("ID", &Self::ID).Needed();
    type.Fields<&Self::Title, &Self::Description, &Self::Price>();
    type.Field<&Self::Days>().Between(1, 3650);
    type.Field<&Self::OnlyIn>();
}

void LocalStoreCatalog::Describe(Engine::TypeBuilder<LocalStoreCatalog>& type) {
    using Self = LocalStoreCatalog;
    type.Fields<&Self::_currency, &Self::_priceText, &Self::_endText, &Self::_endButton, &Self::_products>();
}

void LocalStore::Describe(Engine::TypeBuilder<LocalStore>& type) {
    using Self = LocalStore;
    type.Field<&Self::_catalog>().Needed();
    type.Fields<&Self::_dialog, &Self::_trouble, &Self::_answerSeconds, &Self::_lateAnswerSeconds, &Self::_ordersName>();
}

void LocalWebShop::Describe(Engine::TypeBuilder<LocalWebShop>& type) {
    type.Base<LocalStore>();
    type.Fields<&LocalWebShop::_providers, &LocalWebShop::_address>();
}

void LocalStoreWindow::Describe(Engine::TypeBuilder<LocalStoreWindow>& type) {
    type.Base<View::BaseWindowController>();
    type.Field<&LocalStoreWindow::_title>().Needed();
    type.Field<&LocalStoreWindow::_description>().Needed();
    type.Field<&LocalStoreWindow::_price>().Needed();
}

}  // namespace Orvo::Purchasing
