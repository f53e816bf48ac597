#pragma once

#include <set>

#include "services/purchasing/APurchaseListener.h"
#include "services/purchasing/IAPCharges.h"
#include "services/purchasing/PurchasingHistory.h"

namespace Orvo::Purchasing {

class IAPManager;

std::string IdOf(const CartItem& item);
std::string ProductsOf(const StoreOrder& order, const char* otherwise);

// Grants orders that are paid. It knows nothing of stores: what it has granted and saved, whoever brought the order may confirm.
class OrderDesk {
public:
    using Listeners = std::vector<Engine::Ref<APurchaseListener>>;
    // Of its manager, which has these fields.
    OrderDesk(IAPManager& manager, const Listeners& listeners, const Engine::Ref<PurchasingHistorySaveVariable>& history,
              const Engine::Ref<IAPPriceConversions>& prices)
        : _manager(manager), _listeners(listeners), _history(history), _prices(prices) {}

    Listeners ListenersTo(const std::string& productID) const;

    // An order that comes again while it is being granted or saved.
    bool IsServing(const StoreOrder& order) const { return _inHand.contains(order.TransactionID); }
    // True when the player has all of it, and the disk knows.
    Engine::Task<bool> Serve(StoreOrder order);

private:
    friend Engine::TaskOwner& OwnerOf(const OrderDesk& desk);

    void Log(Engine::LogLevel level, const std::string& message) const;
    PurchasingHistorySaveData& History() const { return *_history->GetValue(); }
    bool CanClaim(const CartItem& item);
    bool Grant(const StoreOrder& order);
    bool Claim(const StoreOrder& order, const CartItem& item);
    void Track(const StoreProduct& product);
    bool TrySave();

    IAPManager& _manager;
    const Listeners& _listeners;
    const Engine::Ref<PurchasingHistorySaveVariable>& _history;
    const Engine::Ref<IAPPriceConversions>& _prices;
    std::set<std::string> _inHand;  // transactions that are being granted or saved
};

}  // namespace Orvo::Purchasing
