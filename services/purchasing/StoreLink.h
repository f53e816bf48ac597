#pragma once

#include "framework/core/game/Subscriptions.h"
#include "services/account/IPlayerAccount.h"
#include "services/purchasing/IAPLogger.h"
#include "services/purchasing/StoreController.h"

namespace Orvo::Purchasing {

// The connection to one store. Keeps the lists of its products and orders up to date, and repeats each request until the store answers.
class StoreLink : public Engine::Tracked {
public:
    // Maximum time in seconds between a payment and the moment when the store lists the order.
    static constexpr double LongestListingDelay = 60;

    // Settings for designers. They are members of IAPManager, which derives from this class. Its data sheet uses their names, so they must not be
    // renamed. After the maximum number of attempts, the store counts as unavailable, but it is still asked again.
    struct Settings {
        bool _setStoreAccountTokens = true;
        int _productFetchMaxAttempts = 5;
        float _customStoreResolveTimeoutSeconds = 10;
        int _storeConnectMaxAttempts = 3;
        float _initializationTimeoutSeconds = 45;
    };
    // Destroying the owner also ends running requests. The store is a component of the same object.
    StoreLink(Engine::Component& owner, IStoreController& store, const Settings& settings, PurchaseLog& log);

    IStoreController& Store() const { return *_store; }
    const std::vector<StoreProductRef>& Products() const { return _products; }
    StoreProductRef FindProduct(const std::string& id) const;
    // Returns the open orders, and all orders of permanent products and subscriptions.
    const std::vector<StoreOrder>& Orders() const { return _orders; }
    // Returns whether the store has ever reported its orders.
    bool AreOrdersLoaded() const { return _areOrdersLoaded; }

    // Asks the store once for its products and orders. Returns false if it doesn't answer.
    Engine::Task<bool> TryUpdate();
    // Repeats TryUpdate until the store answers.
    Engine::Task<> Update();
    // Prepares a purchase. Throws a PurchaseError if the player can't buy now.
    Engine::Task<> SignIn();
    // Adds an order, or replaces its last state.
    void Receive(const StoreOrder& order);
    // Confirms an order, after its products are granted and saved. Returns false if that fails. Then the order must be confirmed again.
    Engine::Task<bool> Confirm(StoreOrder order);

    Engine::Signal<StoreLink&> Connected;
    Engine::Signal<StoreLink&> ProductsLoaded;
    Engine::Signal<StoreLink&> OrdersLoaded;
    Engine::Signal<StoreLink&, const StoreOrder&> OrderReceived;  // dispatched by Receive
    Engine::Signal<StoreLink&, const std::string&> Unavailable;   // the first connection has failed, or the connection was lost

private:
    friend Engine::TaskOwner& OwnerOf(const StoreLink& link) { return OwnerOf(static_cast<const Engine::Object&>(link._owner)); }

    Engine::Task<> Load();
    Engine::Task<> LoadOrders();
    // Removes the order, and an earlier one for the same products that waited for an approval, because the store may change the ID of an approved order.
    void Remove(const StoreOrder& order);
    template <class T>
    Engine::Task<T> WithTimeout(Engine::Task<T> answer);
    void ListenToAccount(Accounts::IPlayerAccount& account);
    void SendAccountTokens(const std::string& playerId);
    void OnStoreDisconnected(const std::string& message);

    Engine::Component& _owner;
    Engine::Ref<IStoreController> _store;
    const Settings& _settings;
    PurchaseLog& _log;
    std::vector<StoreProductRef> _products;
    std::vector<StoreOrder> _orders;
    std::vector<std::string> _changes;        // the transaction of each order that was received or confirmed, in this sequence
    std::map<std::string, double> _unlisted;  // when each order was received that the store hasn't listed since, in seconds of real time
    bool _isConnected = false, _areOrdersLoaded = false;
    std::string _problem;  // why the last request has failed; empty if it has succeeded
    bool _isUpdating = false;
    int _requestedUpdate = 0, _completedUpdate = 0;  // numbers of the last requested update, and of the last one that the store has answered
    Core::Subscriptions _subscriptions;
};

}  // namespace Orvo::Purchasing
