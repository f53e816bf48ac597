#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/economy/Fwd.h"
#include "services/purchasing/APurchaseListener.h"
#include "services/purchasing/IPurchasingManager.h"

namespace Orvo::Purchasing {

// Defines what a product grants. Designers assign one to each product of a PurchaseListener.
class APurchaseRewardResolver : public Core::EnhancedDataSheet {
public:
    virtual void OnPurchaseInitiated(const std::string& productID) {}
    virtual void OnPurchaseFailed(const StoreProduct& product) {}
    virtual bool CanClaim(const StoreProduct& product, int quantity) { return true; }
    // Grants the content of the product and returns true. If any part can't be granted, grants nothing and returns false.
    virtual bool OnPurchaseCompleteUnvalidated(const StoreProduct& product, int quantity) = 0;
};

// Grants rewards, such as gems, a chest or a bundle. If it defines none, grants those of the product's offer (offers/BaseOfferManager.h).
class GlobalCurrencyRewardResolver : public APurchaseRewardResolver {
public:
    static void Describe(Engine::TypeBuilder<GlobalCurrencyRewardResolver>& type);
    void OnPurchaseInitiated(const std::string& productID) override;
    bool OnPurchaseCompleteUnvalidated(const StoreProduct& product, int quantity) override;

private:
    std::vector<std::shared_ptr<Rewards::IRewardInstance>> GenerateRewards(const std::string& productID, int quantity) const;

    Engine::Ref<Rewards::ARewardGenerator> _reward;
    bool _openClaimWindow = true;                                // if false, the reward is shown by an animation
    Engine::Ref<View::WindowDefinition> _claimWindowDefinition;  // replaces the usual window for rewards
};

// For products that unlock something instead of granting rewards:
//
//     bool VipResolver::ApplyReward(const StoreProduct&, int quantity) { return vip->Prolong(quantity * _period); }
class RewardlessPurchaseResolver : public APurchaseRewardResolver {
public:
    bool OnPurchaseCompleteUnvalidated(const StoreProduct& product, int quantity) final { return ApplyReward(product, quantity); }

protected:
    virtual bool ApplyReward(const StoreProduct& product, int quantity) = 0;
};

struct RewardForPurchase {
    static void Describe(Engine::TypeBuilder<RewardForPurchase>& type);
    ProductID Product;
    Engine::Ref<APurchaseRewardResolver> RewardResolver;
};

// Grants products by a list that assigns a resolver to each of them.
class PurchaseListener : public APurchaseListener {
public:
    static void Describe(Engine::TypeBuilder<PurchaseListener>& type);

    bool IsListeningToId(const std::string& id) const override { return GetPurchaseRewardForProduct(id); }
    void OnPurchaseInitiated(const std::string& productID) override;
    void OnPurchaseFailed(const StoreProduct& product, PurchaseFailureReason reason) override;
    bool CanProcessPurchase(const StoreProduct& product, int quantity) override;
    bool ProcessPurchase(const StoreProduct& product, int quantity) override;

    const RewardForPurchase* GetPurchaseRewardForProduct(const std::string& productID) const;
    Utils::SafeSignal<const StoreProduct&, const RewardForPurchase&> OnProductClaimedEvent;

private:
    APurchaseRewardResolver* ResolverFor(const std::string& productID) const;
    // Returns the resolver that grants the product. If there is none, logs an error and returns null.
    APurchaseRewardResolver* ResolverToClaim(const char* attempt, const std::string& productID) const;

    std::vector<RewardForPurchase> _purchaseDefinitions;
};

}  // namespace Orvo::Purchasing
