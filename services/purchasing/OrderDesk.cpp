/*
 * Turns paid orders into products in the player's save. GrantAndSave leads through the steps: the
 * history tells whether the order was already processed, Grant checks that all missing items can
 * be claimed, GrantItem hands them out one by one through the listeners, and TrySave is repeated
 * until it succeeds. The result tells whether the order may be confirmed; after false, it stays
 * open for another delivery. The history lists the granted products of each order, which keeps a
 * repeated delivery from granting them twice.
 */
#include "services/purchasing/OrderDesk.h"

#include "engine/tasks/FrameWaits.h"
#include "framework/core/text/Log.h"
#include "framework/economy/rewards/Grant.h"
#include "framework/saving/SavingManager.h"
#include "framework/saving/containers/DataContainerStorage.h"
#include "services/account/IPlayerAccount.h"

namespace Orvo::Purchasing {

using enum Engine::LogLevel;

// Counts an item as at least one, even if the store reports a quantity of 0.
static int QuantityOf(const CartItem& item) { return std::max(1, item.Quantity); }
static std::string NameOf(const APurchaseListener& listener) {
    return fmt::format("'{}' ({})", listener.GetObject().Name(), Core::TypeExtensions::GetTypeName(&listener));
}

// A listener that throws here is left out, and the others are still asked. The result is a
// separate list, so the loops over it go on if a listener call changes the registered ones.
OrderDesk::Listeners OrderDesk::ListenersTo(const std::string& productID) const {
    Listeners listening;
    for (const auto& listener : _listeners) {
        Engine::Guarded("A purchase listener", [&] {
            if (listener && listener->IsListeningToId(productID)) listening.push_back(listener);
        });
    }
    return listening;
}

static bool IsPlayerLeaving() {
    auto* account = Core::AGame::Service<Accounts::IPlayerAccount>();
    return account && account->IsLeaving();
}

// Saves the products and the record of this order in one step, before the order is confirmed to the store. If the game ends in between, the
// store delivers the order again, and the record shows what is left to do.
Engine::Task<bool> OrderDesk::GrantAndSave(StoreOrder order) {
    const std::string& transaction = order.TransactionID;
    if (transaction.empty()) {
        Log(Error, fmt::format("Order for '{}' has NO transaction id - refusing to grant (it cannot be deduplicated). It stays unconfirmed. Fix the "
                               "store implementation so every order carries a transaction id.",
                               ProductsOf(order)));
        co_return false;
    }
    while (IsPlayerLeaving()) co_await Engine::UnscaledSeconds(1);
    if (Saving::AJsonDocDataStorage::WritesNothing) {
        Log(Warning, fmt::format("Order '{}' can't be saved before the next start - the store delivers it again then", transaction));
        co_return false;
    }
    // Stays false if anything below throws, so such an order isn't confirmed.
    bool isGranted = false;
    Engine::Guarded("Granting the order " + transaction, [&] {
        isGranted = History().HasTransactionBeenProcessed(transaction);
        if (!isGranted) return void(isGranted = Grant(order));
        Log(Warning, fmt::format("Order '{}' was already granted previously - confirming only, not re-granting", transaction));
        if (ContainsPermanentProduct(order)) History().RegisterTransactionProcessed(transaction, true);
    });
    while (isGranted && !TrySave()) co_await Engine::UnscaledSeconds(1);
    // True is returned only after a successful save, so a confirmed order can't be missing from
    // the disk.
    co_return isGranted;
}

// Returns the items that aren't granted yet. An order may contain the same product several times.
static std::vector<const CartItem*> UngrantedItems(const StoreOrder& order, std::vector<std::string> granted) {
    std::vector<const CartItem*> ungrantedItems;
    // Each granted entry cancels out one item. With two gems and a sword in the cart and gems
    // granted once, the second gems and the sword remain. The pointers refer to the order's cart,
    // so the order must outlive them.
    for (const CartItem& item : order.Cart) {
        auto earlier = std::ranges::find(granted, IdOf(item));
        if (earlier != granted.end()) granted.erase(earlier);
        else ungrantedItems.push_back(&item);
    }
    return ungrantedItems;
}

bool OrderDesk::Grant(const StoreOrder& order) {
    Log(Info, fmt::format("ProcessOrder for {} cart item(s) (transaction: {})", order.Cart.size(), order.TransactionID));
    std::vector<const CartItem*> ungrantedItems = UngrantedItems(order, History().GrantedProducts(order.TransactionID));
    // Checks all items before the first one is granted, so that an order isn't handed out in part
    // when a refusal can be foreseen. If nothing is left to grant, both loops are skipped and the
    // order counts as complete.
    for (const CartItem* item : ungrantedItems) {
        if (CanClaim(*item)) continue;
        Log(Warning, fmt::format("Order '{}' is not fully claimable yet (product '{}' x{}) - staying pending, nothing granted", order.TransactionID,
                                 IdOf(*item), QuantityOf(*item)));
        return false;
    }

    bool isComplete = true;
    // The operator &= doesn't stop at a failure, so the remaining items still get their turn. What
    // was granted stays in the history, and the next delivery only tries the rest.
    for (const CartItem* item : ungrantedItems) isComplete &= GrantItem(order, *item);
    if (isComplete) {
        Log(Info, fmt::format("All {} cart item(s) in order '{}' claimed - confirming order", order.Cart.size(), order.TransactionID));
        History().RegisterTransactionProcessed(order.TransactionID, ContainsPermanentProduct(order));
    } else
        Log(Error, fmt::format("Order '{}' passed the claim check but a claim failed - it stays unconfirmed, and what is missing is tried again. "
                               "Investigate the affected listener/resolver.",
                               order.TransactionID));
    _signals.PurchaseEnded.Dispatch(isComplete);
    return isComplete;
}

bool OrderDesk::GrantItem(const StoreOrder& order, const CartItem& item) {
    // Numbers equal items of an order: if gems were granted once, the next key ends in gems:2. It
    // has to be counted before Claim adds its own entry.
    auto unit = std::ranges::count(History().GrantedProducts(order.TransactionID), IdOf(item)) + 1;
    Rewards::Grant grant(fmt::format("order:{}:{}:{}", order.TransactionID, IdOf(item), unit), order.Receipt);
    if (!grant.IsNew()) {
        Log(Info, fmt::format("'{}' was granted on another device, and this save already contains it", IdOf(item)));
        // Only the record is completed here. No listener is called, as the product would otherwise
        // be granted twice.
        History().AddGrantedProduct(order.TransactionID, IdOf(item));
        return true;
    }
    bool isClaimed = Claim(order, item);
    if (isClaimed) {
        // The item has been granted by now, so an error in the statistics must not turn it into a
        // failure.
        Engine::Guarded("Tracking a purchase", [&] { Track(*item.Product); });
        _signals.PurchaseClaimed.Dispatch(*item.Product, order);
    }
    // The first flag says that the player paid, the second that the product was granted. A failed
    // claim is therefore still reported as a purchase.
    _signals.PurchaseResult.Dispatch(*item.Product, true, isClaimed, PurchaseFailureReason::Unknown);
    return isClaimed;
}

bool OrderDesk::CanClaim(const CartItem& item) {
    Listeners listeners = ListenersTo(IdOf(item));
    for (const auto& listener : listeners) {
        if (!listener) continue;
        bool canClaim = false;
        std::string listenerName = NameOf(*listener);
        // A listener that throws counts as unable to claim, and the next one is asked. Claim is
        // stricter, because there a part may already have been granted.
        Engine::Guarded(listenerName, [&] { canClaim = listener->CanProcessPurchase(*item.Product, QuantityOf(item)); });
        Log(Info, fmt::format("[CanClaim] '{}' x{} via listener {}: {}", IdOf(item), QuantityOf(item), listenerName,
                              canClaim ? "CLAIMABLE" : "not claimable"));
        if (canClaim) return true;
    }
    if (listeners.empty())
        Log(Error, fmt::format("[CanClaim] No listener is listening to '{}' - product cannot be claimed. Add a listener entry to the IAPManager.",
                               IdOf(item)));
    else
        Log(Warning, fmt::format("[CanClaim] '{}' x{} - no listener can claim it right now; order stays pending and is re-delivered later.",
                                 IdOf(item), QuantityOf(item)));
    return false;
}

bool OrderDesk::Claim(const StoreOrder& order, const CartItem& item) {
    std::string id = IdOf(item);
    int quantity = QuantityOf(item);
    // Fetched before any listener runs, so that RemoveShown gets the entry that was there when the
    // claim began.
    std::shared_ptr<ShownPurchase> shown = _device.Shown(id);
    for (const auto& listener : ListenersTo(id)) {
        if (!listener) continue;
        std::string listenerName = NameOf(*listener);
        Log(Info, fmt::format("[Claim] Attempting to grant '{}' x{} via listener {}", id, quantity, listenerName));
        // Records the product before it is granted, so that any save during the call contains both.
        History().AddGrantedProduct(order.TransactionID, id);
        bool isGranted = false;
        bool hasEndedNormally = Engine::Guarded(listenerName, [&] { isGranted = listener->ProcessPurchase(*item.Product, quantity); });
        if (isGranted) {
            Log(Info, fmt::format("[Claim] '{}' x{} GRANTED by listener {}", id, quantity, listenerName));
            _device.RemoveShown(id, shown);
            return true;
        }
        // Takes the early record back, or the next delivery would treat the product as granted and
        // the player would never get it.
        History().RemoveGrantedProduct(order.TransactionID, id);
        Log(Warning, fmt::format("[Claim] Listener {} FAILED to grant '{}' x{}{}", listenerName, id, quantity,
                                 hasEndedNormally ? " - trying next listener" : ""));
        if (!hasEndedNormally) break;  // the listener may have granted a part before it threw, so no other one is asked
    }
    Log(Error, fmt::format("[Claim] '{}' x{} could not be granted by any listener - see the per-listener/resolver errors above.", id, quantity));
    return false;
}

void OrderDesk::Register(const std::string& productID) {
    History().RegisterProductPurchased(productID);
    _signals.ProductPurchased.Dispatch(productID);
}

void OrderDesk::Track(const StoreProduct& product) {
    // Comes first, so that the purchase is registered even if no price conversion is available.
    Register(product.Definition.Id);
    Rewards::Grant::Include(std::make_shared<BoughtProductReward>(product.Definition.Id));
    if (!_prices) return Log(Error, "PriceConversions not assigned");
    auto price = static_cast<double>(product.Metadata.LocalizedPrice);
    // Without a known rate, the total spend stays as it is.
    if (auto dollars = _prices->TryGetPriceInUSD(price, product.Metadata.IsoCurrencyCode)) {
        History().SetCumulativeSpendInUsd(History().CumulativeSpendInUsd() + static_cast<float>(*dollars));
    }
}

// Returns whether everything is written to the disk: first the products, which may be in any file, then the order's record, then that of the device.
bool OrderDesk::TrySave() {
    // An exception from any file gives false, and GrantAndSave then repeats the whole sequence a
    // second later.
    return !Saving::AJsonDocDataStorage::WritesNothing && Engine::Guarded("Saving a purchase", [this] {
        Saving::DataContainerStorage& historyFile = _history->ContainerDefinition()->Storage();
        for (Saving::AJsonDocDataStorageDirty* storage : Saving::SavingManager::Instance().DataStorages()) {
            // The history's file is left for last, so that the disk can't hold a record of
            // products that weren't saved.
            if (storage != &historyFile) storage->SaveChanges();
        }
        historyFile.SaveChanges();
        _device.Save();
    });
}

}  // namespace Orvo::Purchasing
