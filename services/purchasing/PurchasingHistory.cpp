/*
 * Keeps the saved record of the player's purchases and stops a store order from being granted
 * twice. An order takes three steps: AddGrantedProduct notes each product handed out,
 * RegisterTransactionProcessed ends the order and drops those notes, and
 * RegisterTransactionConfirmed removes the ID's protection against the length limit. Changes mark
 * the data dirty with OnEndOfFrame. The condition and the reward claimer don't touch this data
 * directly, but go through the IPurchasingHistoryTracker service.
 */
#include "services/purchasing/PurchasingHistory.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/stats/unlockables/ARequirement.h"

namespace Orvo::Purchasing {

using Saving::DirtyFlag;

// Needs a count above zero, whereas HasAnyProductBeenClaimed accepts any entry in the map. The
// lookup with find adds no entry, so asking about an unknown product can't change that answer.
bool PurchasingHistorySaveData::HasProductBeenClaimed(const std::string& productId) const {
    auto found = _products.find(productId);
    return found != _products.end() && found->second.ClaimCount > 0;
}

void PurchasingHistorySaveData::RegisterProductPurchased(const std::string& productId) {
    ++_products[productId].ClaimCount;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void PurchasingHistorySaveData::SetCumulativeSpendInUsd(float spend) {
    _cumulativeSpendInUSD = spend;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

// Three places are searched because each forgets differently: the list is cut to MaxTransactions,
// the unconfirmed set loses an ID on confirmation, and the set of permanent purchases loses none.
bool PurchasingHistorySaveData::HasTransactionBeenProcessed(const std::string& transactionId) const {
    return _transactionsForGood.contains(transactionId) || _unconfirmedTransactions.contains(transactionId) ||
           std::ranges::find(_processedTransactionIds, transactionId) != _processedTransactionIds.end();
}

void PurchasingHistorySaveData::RegisterTransactionProcessed(const std::string& transactionId, bool isForGood) {
    // A permanent purchase passes even if its ID is known, so that the ID can move from the
    // limited list to the set that is never cut.
    if (transactionId.empty() || (!isForGood && HasTransactionBeenProcessed(transactionId))) return;
    if (isForGood) {
        std::erase(_processedTransactionIds, transactionId);
        _transactionsForGood.insert(transactionId);
    } else {
        _processedTransactionIds.push_back(transactionId);
        _unconfirmedTransactions.insert(transactionId);
    }
    // Drops the oldest IDs from the front: of 257 entries, one goes and 256 stay. A dropped ID
    // that is still unconfirmed is recognized through _unconfirmedTransactions.
    if (_processedTransactionIds.size() > MaxTransactions) {
        _processedTransactionIds.erase(_processedTransactionIds.begin(), _processedTransactionIds.end() - MaxTransactions);
    }
    _grantedProducts.erase(transactionId);
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void PurchasingHistorySaveData::RegisterTransactionConfirmed(const std::string& transactionId) {
    if (_unconfirmedTransactions.erase(transactionId) > 0) SetDirty(DirtyFlag::OnEndOfFrame);
}

std::vector<std::string> PurchasingHistorySaveData::GrantedProducts(const std::string& transactionId) const {
    auto found = _grantedProducts.find(transactionId);
    return found == _grantedProducts.end() ? std::vector<std::string>() : found->second;
}

void PurchasingHistorySaveData::AddGrantedProduct(const std::string& transactionId, const std::string& productId) {
    _grantedProducts[transactionId].push_back(productId);
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void PurchasingHistorySaveData::RemoveGrantedProduct(const std::string& transactionId, const std::string& productId) {
    auto transaction = _grantedProducts.find(transactionId);
    if (transaction == _grantedProducts.end()) return;
    std::vector<std::string>& products = transaction->second;
    // Searches from the end, so only the latest of several equal entries goes: removing a from [a,
    // b, a] leaves [a, b]. A reverse iterator's base() is one element further on, hence the
    // std::next.
    if (auto last = std::find(products.rbegin(), products.rend(), productId); last != products.rend()) products.erase(std::next(last).base());
    // `products` refers into this entry and must not be used after the erase.
    if (products.empty()) _grantedProducts.erase(transaction);
    SetDirty(DirtyFlag::OnEndOfFrame);
}

std::string PurchasingHistorySaveData::PrintDebugInfo() const {
    std::string text = fmt::format("Cumulative spend USD: {}\n", _cumulativeSpendInUSD);
    for (const auto& [id, entry] : _products) text += fmt::format("Product ID: {}, Claims: {}\n", id, entry.ClaimCount);
    return text;
}

// Met if the player has ever bought something for real money.
class HasPlayerMadeIAPCondition : public Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<HasPlayerMadeIAPCondition>& type) { type.SaveName("HasPlayerMadeIAP").Base<ABoolRequirement>(); }
    void RegisterListeners() override {
        WhenService<IPurchasingHistoryTracker>([this](IPurchasingHistoryTracker& history) { ListenTo(history.ProductPurchased()); });
    }

protected:
    bool GetValue() const override {
        auto* history = Core::AGame::Service<IPurchasingHistoryTracker>();
        return history && history->HasAnyProductBeenClaimed();
    }
};

class BoughtProductRewardClaimer : public Rewards::ARewardClaimer<BoughtProductReward> {
protected:
    bool Claim(BoughtProductReward& reward, Rewards::ClaimResultContext&) override {
        if (auto* history = Core::AGame::Service<IPurchasingHistoryTracker>()) history->RegisterProductPurchased(reward.Product());
        return true;
    }
};

void BoughtProductReward::Describe(Engine::TypeBuilder<BoughtProductReward>& type) {
    type.SaveName("BoughtProdRew").Base<ARewardInstance>();
    type.Saved("prod", &BoughtProductReward::_product);
}

void PurchasingHistoryProductEntry::Describe(Engine::TypeBuilder<PurchasingHistoryProductEntry>& type) {
    type.Saved("ClaimCnt", &PurchasingHistoryProductEntry::ClaimCount).AtLeast(0);
}

void PurchasingHistorySaveData::Describe(Engine::TypeBuilder<PurchasingHistorySaveData>& type) {
    using Self = PurchasingHistorySaveData;
    // These keys are the names in the save. Members can be renamed freely, but a changed key no
    // longer matches existing saves.
    type.Saved("iapCounter", &Self::_products);
    type.Saved("cumSpendUsd", &Self::_cumulativeSpendInUSD).Between(0, 1e9);
    type.Saved("processedTxns", &Self::_processedTransactionIds).Replace();
    type.Saved("ownedTxns", &Self::_transactionsForGood).Replace();
    type.Saved("granted", &Self::_grantedProducts).Replace();
    type.Saved("unconfirmed", &Self::_unconfirmedTransactions).Replace();
}
static const Engine::Described<BoughtProductRewardClaimer, PurchasingHistorySaveVariable> described;

}  // namespace Orvo::Purchasing
