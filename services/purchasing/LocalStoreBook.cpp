/*
 * Keeps the orders and payment counts of one store in memory and in a JSON file. Every change goes
 * through Change, and ChangeOrder adds the search for a single order. Approve turns a deferred
 * order into a pending one, and Confirm then deletes it or marks it as confirmed. Two books of the
 * same store don't notice each other's changes: the last one to write decides what the whole file
 * contains.
 */
#include "services/purchasing/LocalStoreBook.h"

#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "engine/json/JsonSerializer.h"
#include "engine/types/Type.h"
#include "framework/core/text/StringHelper.h"

namespace Orvo::Purchasing {

std::filesystem::path LocalStoreBook::FilePath(std::string_view store) {
    return Engine::Paths::PersistentData() / (store.empty() ? "store.json" : fmt::format("store-{}.json", store));
}

LocalStoreBook LocalStoreBook::Read(std::string_view store) {
    std::optional<std::string> text = Engine::ReadFile(FilePath(store));
    // A store without a file starts with an empty book. The store's name isn't saved, so it must
    // be set after reading, or changes would go to another file.
    LocalStoreBook book = text ? Engine::JsonSerializer().Read<LocalStoreBook>(*text) : LocalStoreBook();
    book._store = store;
    return book;
}

template <class F>
void LocalStoreBook::Change(F change) {
    // The callback must edit only the copy it gets, as edits to this object are overwritten at the
    // end. Pointers from Find become invalid here.
    LocalStoreBook changed = *this;
    change(changed);
    Engine::WriteFile(FilePath(_store), Engine::JsonSerializer().Write(changed, Engine::JsonLayout::Indented));
    *this = std::move(changed);
}

template <class F>
void LocalStoreBook::ChangeOrder(const std::string& transactionID, F change) {
    Change([&](LocalStoreBook& book) {
        auto order = std::ranges::find(book._orders, transactionID, &LocalOrder::TransactionID);
        // An unknown ID is no error: nothing changes, but the file is still written.
        if (order != book._orders.end()) change(book, *order);
    });
}

const LocalOrder* LocalStoreBook::Find(const std::string& transactionID) const {
    auto found = std::ranges::find(_orders, transactionID, &LocalOrder::TransactionID);
    return found == _orders.end() ? nullptr : &*found;
}

LocalOrder LocalStoreBook::Add(LocalOrder order) {
    order.TransactionID = "LOCAL-" + Utils::StringHelper::GetGloballyUniqueID(20);
    Change([&](LocalStoreBook& book) {
        book._orders.push_back(order);
        // A deferred order isn't paid yet, so Approve counts it later.
        if (order.State == OrderState::Pending) ++book._charged[order.ProductId];
    });
    return order;
}

void LocalStoreBook::Approve(const std::string& transactionID) {
    ChangeOrder(transactionID, [](LocalStoreBook& book, LocalOrder& order) {
        // Without this check, a repeated approval would count the payment again and restart the
        // period.
        if (order.State != OrderState::Deferred) return;
        order.State = OrderState::Pending;
        if (order.ExpiresAt) {
            order.StartsAt = DateTime::UtcNow();
            order.ExpiresAt = *order.StartsAt + std::chrono::days(order.Days);
        }
        ++book._charged[order.ProductId];
    });
}

bool LocalStoreBook::Confirm(const std::string& transactionID, ProductType type) {
    // ChangeOrder doesn't tell whether it found the order, so this has to be checked first.
    if (!Find(transactionID)) return false;
    if (type == ProductType::Consumable) {
        Remove(transactionID);
        return true;
    }
    ChangeOrder(transactionID, [](LocalStoreBook&, LocalOrder& order) { order.State = OrderState::Confirmed; });
    return true;
}

void LocalStoreBook::Remove(const std::string& transactionID) {
    Change([&](LocalStoreBook& book) { std::erase_if(book._orders, [&](const LocalOrder& order) { return order.TransactionID == transactionID; }); });
}

void LocalStoreBook::Renew(const std::string& transactionID) {
    ChangeOrder(transactionID, [](LocalStoreBook& book, LocalOrder& order) {
        TimeSpan period = std::chrono::days(order.Days);
        // Needs an expiry and a period above zero. With periods of 30 days and an expiry 65 days
        // ago, 65 / 30 + 1 gives 3 periods, so the new expiry is 25 days from now and 3 payments
        // are counted. The lower limit of 0 keeps an expiry far in the future from moving back.
        auto periods = std::max<std::int64_t>((DateTime::UtcNow() - *order.ExpiresAt) / period + 1, 0);
        order.ExpiresAt = *order.ExpiresAt + period * periods;
        book._charged[order.ProductId] += static_cast<int>(periods);
    });
}

void LocalStoreBook::EndSubscription(const std::string& transactionID) {
    ChangeOrder(transactionID, [](LocalStoreBook&, LocalOrder& order) { order.IsEnded = true; });
}

void LocalOrder::Describe(Engine::TypeBuilder<LocalOrder>& type) {
    using Self = LocalOrder;
    type.Saved("transaction", &Self::TransactionID);
    type.Saved("product", &Self::ProductId);
    type.Saved<&Self::State>();
    type.Saved<&Self::ListedAt>().SkipNone();
    type.Saved<&Self::StartsAt>().SkipNone();
    type.Saved<&Self::ExpiresAt>().SkipNone();
    type.Saved<&Self::Days>();
    type.Saved("ended", &Self::IsEnded);
}

void LocalStoreBook::Describe(Engine::TypeBuilder<LocalStoreBook>& type) { type.Saved<&LocalStoreBook::_charged, &LocalStoreBook::_orders>(); }

}  // namespace Orvo::Purchasing
