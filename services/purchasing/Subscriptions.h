#pragma once

#include "framework/core/events/SafeSignal.h"
#include "services/purchasing/IPurchasingManager.h"

namespace Orvo::Purchasing::Subscriptions {

// Tracks the subscriptions of one feature, of which the player has one at a time. Subclasses can cache the last state until the store
// reports the current one.
class ASubscriptionManager : public Engine::Component {
public:
    virtual const std::vector<std::string>& ProductIds() const = 0;

    bool IsActive() const { return _active.IsActive; }
    const SubscriptionStatus& Active() const { return _active; }  // has an empty product ID if none is active
    SubscriptionStatus StatusOf(const std::string& productId) const;
    bool HandlesProduct(const std::string& productId) const;

    Utils::SafeSignal<> OnActivated, OnRenewed, OnExpired, OnChanged;

protected:
    void OnCreate() override;
    IPurchasingManager* Purchasing() const { return _purchasing.Get(); }
    void SetKnownStatus(const SubscriptionStatus& status);

    // Returns the active subscription. If several are active, decides which of them counts. Returns null if none is active.
    virtual const SubscriptionStatus* PickActive() const;
    virtual void OnStatusRecomputed(const SubscriptionStatus* active) {}
    virtual void OnSubscriptionActivated(const SubscriptionStatus& status) {}
    virtual void OnSubscriptionRenewed(const SubscriptionStatus& status) {}
    virtual void OnSubscriptionExpired() {}
    virtual void LoadCachedState() {}
    virtual void SaveCachedState() {}

private:
    void Bind(IPurchasingManager& purchasing);
    void HandleStatusChanged(const SubscriptionStatus& status);
    void Recompute();

    Engine::Ref<IPurchasingManager> _purchasing;
    std::map<std::string, SubscriptionStatus> _statuses;  // by product ID
    SubscriptionStatus _active;
};

class ASingleSubscriptionManager : public ASubscriptionManager {
public:
    virtual std::string ProductId() const = 0;
    const std::vector<std::string>& ProductIds() const override;
    SubscriptionStatus Status() const { return StatusOf(ProductId()); }
    void Purchase();

private:
    mutable std::vector<std::string> _ids;
};

// Tiered plans, each of which includes the previous ones. The highest active one counts.
template <class TTier>
class ATieredSubscriptionManager : public ASubscriptionManager {
public:
    virtual const std::vector<TTier>& TiersLowToHigh() const = 0;
    virtual std::string ProductIdForTier(TTier tier) const = 0;

    const std::vector<std::string>& ProductIds() const override {
        if (_ids.empty()) {
            for (TTier tier : TiersLowToHigh()) _ids.push_back(ProductIdForTier(tier));
        }
        return _ids;
    }
    std::optional<TTier> ActiveTier() const {
        for (TTier tier : TiersLowToHigh()) {
            if (IsActive() && ProductIdForTier(tier) == Active().ProductId) return tier;
        }
        return std::nullopt;
    }
    int IndexOfTier(TTier tier) const {
        const auto& tiers = TiersLowToHigh();
        auto found = std::find(tiers.begin(), tiers.end(), tier);
        return found == tiers.end() ? -1 : static_cast<int>(found - tiers.begin());
    }
    bool IsAtLeast(TTier tier) const {
        std::optional<TTier> active = ActiveTier();
        return active && IndexOfTier(*active) >= IndexOfTier(tier);
    }
    void RequestChangeTier(TTier target) {
        if (Purchasing()) Purchasing()->ChangeSubscription(Active().ProductId, ProductIdForTier(target));
    }

private:
    mutable std::vector<std::string> _ids;
};

// The pages of the stores on which players manage their subscriptions.
namespace SubscriptionStoreLinks {

std::string GetManageSubscriptionsUrl(const std::string& productId, std::string_view store);

}  // namespace SubscriptionStoreLinks

}  // namespace Orvo::Purchasing::Subscriptions
