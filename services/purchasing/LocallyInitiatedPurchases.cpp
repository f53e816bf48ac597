/*
 * Keeps a saved list of product IDs, one entry for each purchase started on this device. An entry
 * is added when a purchase is initiated, and removed when it fails or is claimed. Whether a claim
 * finds an entry decides which of the two signals is sent.
 */
#include "services/purchasing/LocallyInitiatedPurchases.h"

#include "engine/types/Type.h"

namespace Orvo::Purchasing {

using Tracker = LocallyInitiatedPurchasesTracker;

void Tracker::OnCreate() { Core::AGame::WhenService<IPurchasingManager>().Then({this, &Tracker::OnPurchasing}); }

// Adds the listeners before the service is registered, so that it already tracks purchases when other code finds it.
void Tracker::OnPurchasing(IPurchasingManager& purchasing) {
    purchasing.OnInitiatingPurchaseEvent().AddListener({this, &Tracker::OnInitiated});
    purchasing.OnPurchaseResultEvent().AddListener({this, &Tracker::OnResult});
    purchasing.OnPurchaseClaimedEvent().AddListener({this, &Tracker::OnClaimed});
    AServiceManager::OnCreate();
}

bool Tracker::IsLocallyInitiatedPurchase(const std::string& productID) {
    const std::vector<std::string>& ids = _purchaseIDs->GetValue();
    return std::find(ids.begin(), ids.end(), productID) != ids.end();
}

void Tracker::Change(std::vector<std::string> ids) {
    _purchaseIDs->SetValue(std::move(ids));
    // Saved at once, so that the entry is still there if the game ends before the purchase is
    // claimed.
    _purchaseIDs->SaveValue();
}

bool Tracker::Remove(const std::string& productID) {
    std::vector<std::string> ids = _purchaseIDs->GetValue();
    auto first = std::find(ids.begin(), ids.end(), productID);
    if (first == ids.end()) return false;
    // Removes one entry only: after two purchases of the same product, the second claim still
    // finds its own.
    ids.erase(first);
    Change(std::move(ids));
    return true;
}

void Tracker::OnInitiated(const std::string& productID, const StoreProduct&) {
    std::vector<std::string> ids = _purchaseIDs->GetValue();
    ids.push_back(productID);
    Change(std::move(ids));
}

void Tracker::OnResult(const StoreProduct& product, bool isPurchased, bool, PurchaseFailureReason) {
    // A purchase that was paid but not granted keeps its entry, because its claim may follow
    // later.
    if (!isPurchased) Remove(product.Definition.Id);
}

// The entry is gone before the signal is sent, so listeners can't ask IsLocallyInitiatedPurchase
// about this purchase any more.
void Tracker::OnClaimed(const StoreProduct& product, const StoreOrder& order) {
    (Remove(product.Definition.Id) ? _locallyClaimed : _restored).Dispatch(product, order);
}

void Tracker::Describe(Engine::TypeBuilder<Tracker>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&Tracker::_purchaseIDs>().Needed();
}

}  // namespace Orvo::Purchasing
