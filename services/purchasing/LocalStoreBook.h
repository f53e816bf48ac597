#pragma once

#include <filesystem>
#include <map>

#include "engine/types/TypeFwd.h"
#include "framework/core/time/DateTime.h"
#include "services/purchasing/StoreOrder.h"

namespace Orvo::Purchasing {

// An order in the books of the local store.
struct LocalOrder {
    static void Describe(Engine::TypeBuilder<LocalOrder>& type);
    std::string TransactionID;
    std::string ProductId;
    OrderState State = OrderState::Pending;
    std::optional<DateTime> StartsAt, ExpiresAt;  // of a subscription
    bool IsEnded = false;  // and isn't renewed
};

// What the local store remembers, in a file of its own. A change that the file doesn't take hasn't happened.
class LocalStoreBook {
public:
    static void Describe(Engine::TypeBuilder<LocalStoreBook>& type);
    // Each store has its own.
    static std::filesystem::path FilePath(std::string_view store = "");
    static LocalStoreBook Read(std::string_view store = "");

    // Adds an order, which the player pays unless it is deferred.
    LocalOrder Add(LocalOrder order);
    // The player has approved it, and pays.
    void Approve(const std::string& transactionID);
    // False for one that isn't there. What is used up is forgotten, the rest is his.
    bool Confirm(const std::string& transactionID, ProductType type);
    void Remove(const std::string& transactionID);
    // The player pays a subscription for as many periods as it takes to reach beyond now.
    void Renew(const std::string& transactionID, TimeSpan period);
    void EndSubscription(const std::string& transactionID);

    const std::vector<LocalOrder>& Orders() const { return _orders; }
    const LocalOrder* Find(const std::string& transactionID) const;
    // How often each product was paid for, ever.
    const std::map<std::string, int>& Charged() const { return _charged; }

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
