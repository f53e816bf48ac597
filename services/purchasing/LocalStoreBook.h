#pragma once

#include <filesystem>
#include <map>

#include "engine/Fwd.h"
#include "framework/core/time/DateTime.h"
#include "services/purchasing/StoreOrder.h"

namespace Orvo::Purchasing {

// An order of the local store.
struct LocalOrder {
    static void Describe(Engine::TypeBuilder<LocalOrder>& type);
    std::string TransactionID;
    std::string ProductId;
    OrderState State = OrderState::Pending;
    std::optional<DateTime> ListedAt;  // if set, the store doesn't list the order before

    // Only for subscriptions.
    std::optional<DateTime> StartsAt, ExpiresAt;
    int Days = 30;         // length of a period
    bool IsEnded = false;  // the subscription isn't renewed
};

// The orders of a simulated store. Each change is written to a file first. If that fails, the function throws and nothing has changed.
class LocalStoreBook {
public:
    static void Describe(Engine::TypeBuilder<LocalStoreBook>& type);
    // Returns the file of a store. Each store has its own.
    static std::filesystem::path FilePath(std::string_view store = "");
    static LocalStoreBook Read(std::string_view store = "");

    // Adds an order, which the player pays unless it is deferred.
    LocalOrder Add(LocalOrder order);
    // Marks a deferred order as approved and paid. A subscription begins now.
    void Approve(const std::string& transactionID);
    // Confirms an order, and returns false if it doesn't exist. Orders of consumables are deleted, others are kept.
    bool Confirm(const std::string& transactionID, ProductType type);
    void Remove(const std::string& transactionID);
    // Renews a subscription for as many periods as needed to include the current time.
    void Renew(const std::string& transactionID);
    void EndSubscription(const std::string& transactionID);

    std::vector<LocalOrder> Orders() const { return _orders; }
    const LocalOrder* Find(const std::string& transactionID) const;
    // Returns how often each product was ever paid for.
    std::map<std::string, int> Charged() const { return _charged; }

private:
    template <class F>
    void Change(F change);
    template <class F>
    void ChangeOrder(const std::string& transactionID, F change);

    std::string _store;
    std::vector<LocalOrder> _orders;
    std::map<std::string, int> _charged;
};

}  // namespace Orvo::Purchasing
