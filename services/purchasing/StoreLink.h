#pragma once

#include "framework/core/game/Subscriptions.h"
#include "services/account/IPlayerAccount.h"
#include "services/purchasing/PurchaseSignals.h"
#include "services/purchasing/StoreController.h"

namespace Orvo::Purchasing {

// Manages the connection to the store: finds the store, connects, sends it the player's ID, and loads the products.
class StoreLink : public Engine::Tracked {
public:
    // The settings by designers. They are members of IAPManager, which derives from this class. Its data sheet uses their names, so they must not be
    // renamed.
    struct Settings {
        bool _setStoreAccountTokens = true;
        int _productFetchMaxAttempts = 5;
        float _customStoreResolveTimeoutSeconds = 10;
        int _storeConnectMaxAttempts = 3;
        float _initializationTimeoutSeconds = 45;
    };
    // The store is a component of the owner's object.
    StoreLink(Engine::Component& owner, const Settings& settings, PurchaseSignals& signals)
        : _owner(owner), _settings(settings), _signals(signals), _log(signals.Log) {}

    // Returns when the store has answered, or after a timeout. The connection is retried in the background.
    Engine::Task<> Open();
    void Close() { _subscriptions.End(); }

    enum class State { Closed, Connecting, Failed, Open };
    bool IsClosed() const { return _state == State::Closed; }
    // Returns whether the first attempt to connect to the store has ended, even if it has failed.
    bool HasStarted() const { return _state >= State::Failed; }
    // Returns the store, or null if it hasn't been found yet.
    IStoreController* Store() const { return _store.Get(); }

    Engine::Signal<IStoreController&> Found;  // dispatched when the store is found, before the connection to it
    Engine::Signal<> Opened;                  // dispatched each time the products are loaded

private:
    friend Engine::TaskOwner& OwnerOf(const StoreLink& link) { return OwnerOf(static_cast<const Engine::Object&>(link._owner)); }

    Engine::Task<> Connect();
    Engine::Task<Engine::Ref<IStoreController>> ChooseStore();
    void Fail(const std::string& reason, bool recoverable);
    void ListenToAccount(Accounts::IPlayerAccount& account);
    void SendPlayerToStore(const std::string& playerId);
    void OnStoreConnected();
    void OnStoreDisconnected(const std::string& message);
    void OnProductsFetched(const std::vector<StoreProductRef>& products);
    void OnProductsFetchFailed(const std::string& reason, const std::vector<ProductDefinition>& failed);

    Engine::Component& _owner;
    const Settings& _settings;
    PurchaseSignals& _signals;
    PurchaseLog& _log;
    Engine::Ref<IStoreController> _store;
    State _state = State::Closed;
    Core::Subscriptions _subscriptions;
};

}  // namespace Orvo::Purchasing
