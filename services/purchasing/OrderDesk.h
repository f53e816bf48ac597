#pragma once

#include "services/purchasing/APurchaseListener.h"
#include "services/purchasing/DevicePurchases.h"
#include "services/purchasing/IAPCharges.h"
#include "services/purchasing/PurchaseSignals.h"
#include "services/purchasing/PurchasingHistory.h"

namespace Orvo::Purchasing {

// Grants paid orders. Doesn't access the store: the caller confirms the order if GrantAndSave returns true.
class OrderDesk {
public:
    using Listeners = std::vector<Engine::Ref<APurchaseListener>>;
    // The arguments are members of the owner. Destroying the owner also ends running orders.
    OrderDesk(const Engine::Object& owner, PurchaseSignals& signals, const Listeners& listeners,
              const Engine::Ref<PurchasingHistorySaveVariable>& history, DevicePurchases& device, const Engine::Ref<IAPPriceConversions>& prices)
        : _owner(owner), _signals(signals), _listeners(listeners), _history(history), _device(device), _prices(prices) {}

    Listeners ListenersTo(const std::string& productID) const;

    // Grants the order. Returns true if everything is granted and saved.
    Engine::Task<bool> GrantAndSave(StoreOrder order);
    // Adds the product to the purchase history.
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
    DevicePurchases& _device;
    const Engine::Ref<IAPPriceConversions>& _prices;
};

}  // namespace Orvo::Purchasing
