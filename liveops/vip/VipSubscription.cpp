#include "liveops/vip/VipSubscription.h"

#include "engine/content/Preferences.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "services/ads/IAds.h"

namespace Entities::Vip {

using Orvo::Adverts::IAds;
using Orvo::Core::AGame;

void VipSubscription::OnCreate() {
    ASingleSubscriptionManager::OnCreate();
    AGame::WhenService<VipManager>().Then({this, &VipSubscription::ListenTo});
    AGame::WhenService<IAds>().Then({this, &VipSubscription::OnAds});
}

void VipSubscription::ListenTo(VipManager& vip) {
    vip.VipChanged.AddListener({this, &VipSubscription::AskForRenewal});
    vip.VipChanged.AddListener({this, &VipSubscription::UpdateAds});
    UpdateEnd(vip);
    AGame::WhenService<Orvo::Purchasing::IPurchasingManager>().Then({this, &VipSubscription::ListenToStore});
}

void VipSubscription::ListenToStore(Orvo::Purchasing::IPurchasingManager& store) {
    store.OnInitiatingPurchaseEvent().AddListener({this, &VipSubscription::OnPurchaseBegun});
    store.OnStateChange().AddListener({this, &VipSubscription::OnStoreChanged});
    OnStoreChanged();
}

// The last subscription must have ended, even if its store isn't available on this device and hasn't reported that.
void VipSubscription::OnPurchaseBegun(const std::string& productID, const Orvo::Purchasing::StoreProduct&) {
    auto* vip = AGame::Service<VipManager>();
    if (vip && productID == ProductId() && !IsActive()) vip->EndRenewal(_vipType);
}

void VipSubscription::OnStoreChanged() {
    auto* vip = AGame::Service<VipManager>();
    if (!vip || !Purchasing()) return;
    vip->SetAwaited(_vipType, Purchasing()->MayBePaid(ProductId()));
    // If the clock was ahead when the store reported the subscription, the paid period seemed to be over.
    if (IsActive() && !vip->IsSubscribed(_vipType)) UpdateEnd(*vip);
}

void VipSubscription::OnStatusRecomputed(const Orvo::Purchasing::SubscriptionStatus*) {
    if (auto* vip = AGame::Service<VipManager>()) UpdateEnd(*vip);
    UpdateAds();
}

// Uses the saved membership, because the stores of the player's other devices don't list this subscription.
void VipSubscription::UpdateAds() {
    auto* ads = AGame::Service<IAds>();
    auto* vip = AGame::Service<VipManager>();
    if (ads && vip && _removesAds) ads->SetSubscription(ProductId(), vip->IsSubscribed(_vipType));
}

// If the store returns no end, uses tomorrow, because the store is asked again at the next start.
void VipSubscription::UpdateEnd(VipManager& vip) {
    std::string key = "SubscribedUntil " + ProductId();  // a setting of the device, because the stores of other devices don't list this subscription
    if (IsActive()) {
        Orvo::DateTime end = Active().ExpiryUtc.value_or(Orvo::Timer::TimerUtils::UtcNow() + std::chrono::days(1));
        vip.ExtendUntil(_vipType, end);
        Engine::Preferences::SetString(key, end.ToText());
    } else if (Status().IsKnown) {
        auto end = Orvo::DateTime::Parse(Engine::Preferences::GetString(key));
        // Without `end`, the store of another device may have the subscription. Its paid period must end first.
        if (end || !vip.IsSubscribed(_vipType)) vip.EndRenewal(_vipType);
        // The store lists subscriptions that the player has cancelled until they end.
        bool isRefunded = end && *end > Orvo::Timer::TimerUtils::UtcNow() && !Status().ExpiryUtc;
        if (isRefunded) vip.Revoke(_vipType, *end);
        Engine::Preferences::Delete(key);
    }
}

// Asks the store when the paid period ends while the game is open, because the subscription is probably renewed.
void VipSubscription::AskForRenewal() {
    bool hasEnded = IsActive() && Active().ExpiryUtc && *Active().ExpiryUtc <= Orvo::Timer::TimerUtils::UtcNow();
    if (hasEnded && Purchasing()) Purchasing()->RetryPendingPurchases();
}

bool VipPurchaseResolver::CanClaim(const Orvo::Purchasing::StoreProduct&, int) { return !_removeAdsOnPurchase || AGame::IsServiceRegistered<IAds>(); }

bool VipPurchaseResolver::ApplyReward(const Orvo::Purchasing::StoreProduct&, int) {
    if (!_removeAdsOnPurchase) return true;
    auto* ads = AGame::Service<IAds>();
    if (ads) ads->SetHasRemoveAds(true);
    return ads;
}

void VipSubscription::Describe(Engine::TypeBuilder<VipSubscription>& type) {
    type.Field("productID", &VipSubscription::_product);
    type.Fields<&VipSubscription::_vipType, &VipSubscription::_removesAds>();
}
void VipPurchaseResolver::Describe(Engine::TypeBuilder<VipPurchaseResolver>& type) { type.Field<&VipPurchaseResolver::_removeAdsOnPurchase>(); }

}  // namespace Entities::Vip
