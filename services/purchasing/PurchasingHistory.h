#pragma once

#include <map>
#include <set>

#include "framework/core/game/IService.h"
#include "framework/economy/rewards/IRewardInstance.h"
#include "framework/saving/containers/PersistentVariables.h"

namespace Orvo::Purchasing {

// Provides what the player has ever bought.
class IPurchasingHistoryTracker : public Core::IService {
public:
    virtual bool HasProductBeenClaimed(const std::string& productId) = 0;
    virtual bool HasAnyProductBeenClaimed() = 0;
    virtual void RegisterProductPurchased(const std::string& productId) = 0;
    virtual float GetCumulativeSpendInUsd() = 0;
    virtual Engine::Signal<const std::string&>& ProductPurchased() = 0;
};

struct PurchasingHistoryProductEntry {
    static void Describe(Engine::TypeBuilder<PurchasingHistoryProductEntry>& type);
    int ClaimCount = 0;
};

// The player's purchases. They are saved in the same file as the player's progress, so that granted products and their records are saved
// together.
class PurchasingHistorySaveData : public Saving::APersistentVariableSaveObjectDirty {
public:
    static constexpr std::size_t MaxTransactions = 256;
    static void Describe(Engine::TypeBuilder<PurchasingHistorySaveData>& type);

    bool HasProductBeenClaimed(const std::string& productId) const;
    bool HasAnyProductBeenClaimed() const { return !_products.empty(); }
    void RegisterProductPurchased(const std::string& productId);

    float CumulativeSpendInUsd() const { return _cumulativeSpendInUSD; }
    void SetCumulativeSpendInUsd(float spend);

    bool HasTransactionBeenProcessed(const std::string& transactionId) const;
    // Records that the transaction is complete, so that it isn't granted again. If there are too many records, the oldest are deleted. If isForGood
    // is true, the record is always kept, because the store may restore permanent purchases at any time.
    void RegisterTransactionProcessed(const std::string& transactionId, bool isForGood = false);

    // Returns the products of an unfinished transaction that are already granted.
    std::vector<std::string> GrantedProducts(const std::string& transactionId) const;
    void AddGrantedProduct(const std::string& transactionId, const std::string& productId);
    void RemoveGrantedProduct(const std::string& transactionId, const std::string& productId);

    // Records that the store confirmed the order. Only the records of such transactions may be deleted.
    void RegisterTransactionConfirmed(const std::string& transactionId);

    std::string PrintDebugInfo() const;

private:
    std::map<std::string, PurchasingHistoryProductEntry> _products;
    float _cumulativeSpendInUSD = 0;
    std::vector<std::string> _processedTransactionIds;  // oldest first
    std::set<std::string> _unconfirmedTransactions;     // a part of _processedTransactionIds, which may have forgotten them
    std::set<std::string> _transactionsForGood;
    std::map<std::string, std::vector<std::string>> _grantedProducts;
};

// Records a purchase in another save of the same player, which receives its rewards through the account.
class BoughtProductReward : public Rewards::ARewardInstance, public Rewards::IHiddenRewardInstance {
public:
    static void Describe(Engine::TypeBuilder<BoughtProductReward>& type);
    BoughtProductReward() = default;
    explicit BoughtProductReward(std::string product) : _product(std::move(product)) { SetClaimed(true); }
    const std::string& Product() const { return _product; }
    Rewards::Reward GetCopy() const override { return std::make_shared<BoughtProductReward>(*this); }

private:
    std::string _product;
};

class PurchasingHistorySaveVariable : public Saving::APersistentVariableDirty<PurchasingHistorySaveData> {};

}  // namespace Orvo::Purchasing
