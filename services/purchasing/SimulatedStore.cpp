/*
 * Provides what the simulated stores share: product lookup, price texts, the question to the
 * player, and a sale that can go wrong in a chosen way. Sell asks the player, lets the derived
 * store write the order through `charge`, and then returns, delays or loses the answer according
 * to _trouble. Errors before `charge` leave nothing paid; those after it leave an order that only
 * ListedOrders can reveal. _unlistedOrders links the two methods: it hides a paid order while its
 * answer is outstanding.
 */
#include "services/purchasing/SimulatedStore.h"

#include "engine/callbacks/Busy.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Text.h"
#include "framework/core/text/StringHelper.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/WindowController.h"

namespace Orvo::Purchasing {

const LocalStoreProduct* LocalStoreCatalog::Find(const std::string& id, std::string_view store) const {
    // The first match wins, so if an ID occurs twice, the entry for a single store must stand
    // before the one for all stores. The returned pointer refers into _products and is valid only
    // as long as that list is unchanged.
    auto found = std::ranges::find_if(
        _products, [&](const LocalStoreProduct& product) { return product.ID == id && (product.OnlyIn.empty() || product.OnlyIn == store); });
    return found == _products.end() ? nullptr : &*found;
}

std::string LocalStoreCatalog::PriceText(const LocalStoreProduct& product) const {
    std::string price = product.Price.ToString(2);
    // Relies on a point in the text, because replace throws if find has no result. With a decimal
    // comma, 4.99 becomes "4,99", and without _priceText the result is "4,99 EUR".
    price.replace(price.find('.'), 1, Utils::StringHelper::GetDecimalSeparator());
    return _priceText.IsEmpty() ? fmt::format("{} {}", price, _currency)
                                : Localization::EngineLocalizedString(_priceText).WithLocalizedParameter("PRICE", price);
}

StoreProduct LocalStoreCatalog::QuestionToEnd(StoreProduct product) const {
    // LocalStoreWindow shows these two fields, so the same window can ask about ending a
    // subscription. The button's text takes the place of the price, and the title stays.
    product.Metadata.LocalizedDescription = _endText.ToString();
    product.Metadata.LocalizedPriceString = _endButton.ToString();
    return product;
}

Engine::Task<> ASimulatedStore::WaitForAnswer() const {
    co_await Engine::UnscaledSeconds(_answerSeconds);
    // Waits until _trouble is changed from outside. The next line reads it again, so a change from
    // Silent to Unreachable throws.
    if (_trouble == StoreTrouble::Silent) co_await Engine::While([this] { return _trouble == StoreTrouble::Silent; });
    if (_trouble == StoreTrouble::Unreachable) throw PurchaseError(PurchaseFailureReason::StoreNotConnected, "There is no connection to the store");
}

Engine::Task<bool> ASimulatedStore::AskPlayer(StoreProduct product) {
    if (!_dialog) co_return true;
    Engine::Busy asking(_isAsking);
    // A window that closes without a result counts as a refusal.
    co_return (co_await View::AskPlayer(_dialog.Get(), product)).value_or(false);
}

Engine::Task<LocalOrder> ASimulatedStore::Sell(StoreProduct product, std::function<LocalOrder(LocalOrder)> charge) {
    using enum StoreTrouble;
    if (_isAsking) throw PurchaseError(PurchaseFailureReason::ExistingPurchasePending, "The store is already asking the player");
    if (!co_await AskPlayer(std::move(product))) throw PurchaseError(PurchaseFailureReason::UserCancelled, "Nothing was charged");
    // Copied after the player's answer: a change made while the window is open still counts, but a
    // later one can't alter this sale halfway.
    StoreTrouble trouble = _trouble;
    if (trouble == Refuse) throw PurchaseError(PurchaseFailureReason::PaymentDeclined, "Nothing was charged");
    LocalOrder order{.State = trouble == Defer ? OrderState::Deferred : OrderState::Pending};
    // Set before `charge`, so that the order in the book carries the time too. With 20 seconds, an
    // order paid at 12:00:00 is listed from 12:00:20.
    if (trouble == ListLate) order.ListedAt = DateTime::UtcNow() + ToTimeSpan(std::chrono::duration<double>(_lateListingSeconds));
    order = charge(std::move(order));
    if (trouble == ListLate) throw PurchaseError(PurchaseFailureReason::UserCancelled, "The page was closed", true);
    // Unlike a PurchaseError without mayBePaid, these other exceptions tell the caller that the
    // player may have paid.
    if (trouble == Disconnect) throw ConnectionLost();
    if (trouble == RefusePaid) throw std::runtime_error("The payment has failed");
    if (trouble == AnswerLate || trouble == DeliverAfterRestart) _unlistedOrders.insert(order.TransactionID);
    if (trouble == AnswerLate) co_await Engine::UnscaledSeconds(_lateAnswerSeconds);
    else if (trouble == LoseAnswer || trouble == DeliverAfterRestart) co_await Engine::Until([] { return false; });
    _unlistedOrders.erase(order.TransactionID);
    co_return order;
}

std::vector<LocalOrder> ASimulatedStore::ListedOrders(const LocalStoreBook& book) const {
    std::vector<LocalOrder> orders = book.Orders();
    // Filters a copy, so hidden orders remain in the book and appear once their ID is released or
    // their time has come.
    std::erase_if(orders, [this](const LocalOrder& order) {
        return _unlistedOrders.contains(order.TransactionID) || (order.ListedAt && *order.ListedAt > DateTime::UtcNow());
    });
    return orders;
}

// Asks the player to confirm a purchase, and explains that nothing is charged.
class LocalStoreWindow : public View::WindowController<StoreProduct> {
public:
    static void Describe(Engine::TypeBuilder<LocalStoreWindow>& type) {
        type.Base<View::BaseWindowController>();
        type.Field<&LocalStoreWindow::_title>().Needed();
        type.Field<&LocalStoreWindow::_description>().Needed();
        type.Field<&LocalStoreWindow::_price>().Needed();
    }

protected:
    void PrepareToOpenWindow(const StoreProduct& product) override {
        _title->SetText(product.Metadata.LocalizedTitle);
        _description->SetText(product.Metadata.LocalizedDescription);
        _price->SetText(product.Metadata.LocalizedPriceString);
    }

private:
    Engine::Ref<Engine::Text> _title, _description, _price;
};

void LocalStoreProduct::Describe(Engine::TypeBuilder<LocalStoreProduct>& type) {
    using Self = LocalStoreProduct;
    type.Field("ID", &Self::ID).Needed();
    type.Fields<&Self::Title, &Self::Description, &Self::Price>();
    type.Field<&Self::Days>().Between(1, 3650);
    type.Field<&Self::OnlyIn>();
}

void LocalStoreCatalog::Describe(Engine::TypeBuilder<LocalStoreCatalog>& type) {
    using Self = LocalStoreCatalog;
    type.Fields<&Self::_currency, &Self::_endText, &Self::_endButton, &Self::_products>();
    // Must be the same name that PriceText passes as its parameter.
    type.Field<&Self::_priceText>().Placeholders({"PRICE"});
}

void ASimulatedStore::Describe(Engine::TypeBuilder<ASimulatedStore>& type) {
    using Self = ASimulatedStore;
    // Catalog() dereferences this without a check, whereas a missing _dialog merely makes
    // AskPlayer agree.
    type.Field<&Self::_catalog>().Needed();
    type.Fields<&Self::_dialog, &Self::_trouble, &Self::_answerSeconds, &Self::_lateAnswerSeconds, &Self::_lateListingSeconds>();
}

}  // namespace Orvo::Purchasing
