#pragma once

#include <set>

#include "services/purchasing/APurchaseListener.h"
#include "services/purchasing/IAPCharges.h"
#include "services/purchasing/PurchaseSignals.h"
#include "services/purchasing/PurchasingHistory.h"

namespace Orvo::Purchasing {

std::string IdOf(const CartItem& item);
std::string ProductsOf(const StoreOrder& order, const char* otherwise);

// Grants orders that are paid. It knows nothing of stores: what it has granted and saved, whoever brought the order may confirm.
class OrderDesk {
public:
    using Listeners = std::vector<Engine::Ref<APurchaseListener>>;
    // Of its owner, which has these fields and ends what is being granted when it goes.
    OrderDesk(const Engine::Object& owner, PurchaseSignals& signals, const Listeners& listeners,
              const Engine::Ref<PurchasingHistorySaveVariable>& history, const Engine::Ref<IAPPriceConversions>& prices)
        : _owner(owner), _signals(signals), _listeners(listeners), _history(history), _prices(prices) {}

    Listeners ListenersTo(const std::string& productID) const;

    // An order that comes again while it is being granted or saved.
    bool IsServing(const StoreOrder& order) const { return _inHand.contains(order.TransactionID); }
    // True when the player has all of it, and the disk knows.
    Engine::Task<bool> Serve(StoreOrder order);
    // Counts it as bought.
    void Register(const std::string& productID);

private:
    friend Engine::TaskOwner& OwnerOf(const OrderDesk& desk) { return OwnerOf(desk._owner); }

    void Log(Engine::LogLevel level, const std::string& message) const { _signals.Log.Write(level, message); }
    PurchasingHistorySaveData& History() const { return *_history->GetValue(); }
    bool CanClaim(const CartItem& item);
    bool Grant(const StoreOrder& order);
    bool GrantItem(const StoreOrder& order, const CartItem& item);
    bool Claim(const StoreOrder& order, const CartItem& item);
    void Track(const StoreProduct& product);
    bool TrySave();

    const Engine::Object& _owner;
    PurchaseSignals& _signals;
    const Listeners& _listeners;
    const Engine::Ref<PurchasingHistorySaveVariable>& _history;
    const Engine::Ref<IAPPriceConversions>& _prices;
    std::set<std::string> _inHand;  // transactions that are being granted or saved
};

}  // namespace Orvo::Purchasing
