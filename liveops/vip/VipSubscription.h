#pragma once

#include "liveops/vip/VipManager.h"
#include "services/Fwd.h"
#include "services/purchasing/PurchaseListener.h"
#include "services/purchasing/Subscriptions.h"

namespace Entities::Vip {

// A membership by subscription. The player is a member until the end of the paid period that the store has reported last.
class VipSubscription : public Orvo::Purchasing::Subscriptions::ASingleSubscriptionManager {
public:
    static void Describe(Engine::TypeBuilder<VipSubscription>& type);
    std::string ProductId() const override { return _product.ID(); }

protected:
    void OnCreate() override;
    void OnStatusRecomputed(const Orvo::Purchasing::SubscriptionStatus* active) override;

private:
    void ListenTo(VipManager& vip);
    void UpdateEnd();
    void ListenToServer(Orvo::EngineGameServices::ABackend& backend);
    void GrantUntil(const Orvo::DateTime& end) const;
    void UpdateAds();
    void OnAds(Orvo::Adverts::IAds&) { UpdateAds(); }
    void ListenToStore(Orvo::Purchasing::IPurchasingManager& store);
    void OnStoreChanged();
    void AskForRenewal();

    Orvo::Purchasing::ProductID _product;
    VipType _vipType = VipType::Basic;
    bool _removesAds = false;  // whether subscribers see no unrequested ads, on each of their devices
};

// Resolves purchases of a product that makes the player a member. The purchase may also remove unrequested ads permanently.
class VipPurchaseResolver : public Orvo::Purchasing::RewardlessPurchaseResolver {
public:
    static void Describe(Engine::TypeBuilder<VipPurchaseResolver>& type);
    bool CanClaim(const Orvo::Purchasing::StoreProduct& product, int quantity) override;

protected:
    bool ApplyReward(const Orvo::Purchasing::StoreProduct& product, int quantity) override;

private:
    bool _removeAdsOnPurchase = false;
};

}  // namespace Entities::Vip
