#pragma once

#include "liveops/vip/VipManager.h"
#include "services/purchasing/PurchaseListener.h"
#include "services/purchasing/Subscriptions.h"

namespace Entities::Vip {

// A membership that the store renews: whoever subscribes to the product belongs to the circle for as long as the store says.
class VipSubscription : public Orvo::Purchasing::Subscriptions::ASingleSubscriptionManager {
public:
    static void Describe(Engine::TypeBuilder<VipSubscription>& type);
    std::string ProductId() const override { return _product.ID(); }

protected:
    void OnCreate() override;
    void OnDestroy() override;
    void OnStatusRecomputed(const Orvo::Purchasing::SubscriptionStatus* active) override;

private:
    void TellOf(VipManager& vip);

    Orvo::Purchasing::ProductID _product;
    VipType _vipType = VipType::Basic;
};

// For a product that makes the player a member. It may also free him of adverts that come unasked, and that for good.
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
