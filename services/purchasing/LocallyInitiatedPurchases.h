#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/saving/variables/DevicePrefsVariables.h"
#include "services/purchasing/IPurchasingManager.h"

namespace Orvo::Purchasing {

// Distinguishes purchases that were made on this device from restored ones and those from other devices.
class ILocallyInitiatedPurchases : public Core::IService {
public:
    virtual Engine::Signal<const StoreProduct&, const StoreOrder&>& OnLocallyInitializedPurchaseClaimed() = 0;
    virtual Engine::Signal<const StoreProduct&, const StoreOrder&>& OnRestorePurchaseClaimed() = 0;
    virtual bool IsLocallyInitiatedPurchase(const std::string& productID) = 0;
};

// Saves which purchases were started on this device, until they are granted or fail.
class LocallyInitiatedPurchasesTracker : public Core::AServiceManager<ILocallyInitiatedPurchases>, public ILocallyInitiatedPurchases {
public:
    static void Describe(Engine::TypeBuilder<LocallyInitiatedPurchasesTracker>& type);

    Engine::Signal<const StoreProduct&, const StoreOrder&>& OnLocallyInitializedPurchaseClaimed() override { return _locallyClaimed; }
    Engine::Signal<const StoreProduct&, const StoreOrder&>& OnRestorePurchaseClaimed() override { return _restored; }
    bool IsLocallyInitiatedPurchase(const std::string& productID) override;

protected:
    void OnCreate() override;

private:
    void OnPurchasing(IPurchasingManager& purchasing);
    void OnInitiated(const std::string& productID, const StoreProduct& product);
    void OnResult(const StoreProduct& product, bool isPurchased, bool isGranted, PurchaseFailureReason reason);
    void OnClaimed(const StoreProduct& product, const StoreOrder& order);
    void Change(std::vector<std::string> ids);
    // Removes the product from the list of purchases that were started on this device. Returns false if the list doesn't contain it.
    bool Remove(const std::string& productID);

    Engine::Ref<DataStructures::DevicePrefsStringListVariable> _purchaseIDs;
    Utils::SafeSignal<const StoreProduct&, const StoreOrder&> _locallyClaimed, _restored;
};

}  // namespace Orvo::Purchasing
