#include "liveops/vip/VipSubscription.h"

#include "engine/content/Preferences.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/Grant.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "services/ads/IAds.h"
#include "services/cloud/backend/ABackend.h"

namespace Entities::Vip {

using Orvo::Adverts::IAds;
using Orvo::Core::AGame;
using Orvo::EngineGameServices::ABackend;

// Returns the end of a subscription if the store doesn't report one. The store is asked again at the next start.
static Orvo::DateTime Tomorrow() {
    return Orvo::Timer::TimerUtils::GetNextCycleExpiration(ABackend::Now(), std::chrono::days(1)) + std::chrono::days(1);
}

void VipSubscription::OnCreate() {
    ASingleSubscriptionManager::OnCreate();
    AGame::WhenService<VipManager>().Then({this, &VipSubscription::ListenTo});
    AGame::WhenService<IAds>().Then({this, &VipSubscription::OnAds});
    AGame::WhenService<ABackend>().Then({this, &VipSubscription::ListenToServer});
}

void VipSubscription::ListenToServer(ABackend& backend) { backend.ServerTimeCorrected.AddListener({this, &VipSubscription::UpdateEnd}); }

void VipSubscription::ListenTo(VipManager& vip) {
    vip.VipChanged.AddListener({this, &VipSubscription::AskForRenewal});
    vip.VipChanged.AddListener({this, &VipSubscription::UpdateAds});
    UpdateEnd();
    AGame::WhenService<Orvo::Purchasing::IPurchasingManager>().Then({this, &VipSubscription::ListenToStore});
}

void VipSubscription::ListenToStore(Orvo::Purchasing::IPurchasingManager& store) {
    store.OnStateChange().AddListener({this, &VipSubscription::OnStoreChanged});
    OnStoreChanged();
}

void VipSubscription::OnStoreChanged() {
    auto* vip = AGame::Service<VipManager>();
    if (vip && Purchasing()) vip->SetAwaited(_vipType, Purchasing()->MayBePaid(ProductId()));
}

void VipSubscription::OnStatusRecomputed(const Orvo::Purchasing::SubscriptionStatus*) {
    UpdateEnd();
    UpdateAds();
}

// Uses the saved membership, because the stores of the player's other devices don't list this subscription.
void VipSubscription::UpdateAds() {
    auto* ads = AGame::Service<IAds>();
    auto* vip = AGame::Service<VipManager>();
    if (ads && vip && _removesAds) ads->SetSubscription(ProductId(), vip->IsSubscribed(_vipType));
}

void VipSubscription::UpdateEnd() {
    auto* vip = AGame::Service<VipManager>();
    if (!vip) return;
    std::string key = "SubscribedUntil " + ProductId();  // the end that this device has reported
    auto reported = Orvo::DateTime::Parse(Engine::Preferences::GetString(key));
    // If the device's clock is ahead, the store may report a running subscription as expired.
    if (IsActive() || Status().ExpiryUtc > ABackend::Now()) {
        Orvo::DateTime end = Status().ExpiryUtc.value_or(Tomorrow());
        if (reported && end < *reported) vip->EndSubscription(_vipType, *reported, end);
        if (!vip->IsSubscribedUntil(_vipType, end)) GrantUntil(end);
        Engine::Preferences::SetString(key, end.ToText());
        Engine::Preferences::Save();
    } else if (reported && Status().IsKnown && ABackend::IsNowCertain()) {  // a wrong clock could turn the end into a refund
        vip->EndSubscription(_vipType, *reported, Status().ExpiryUtc.value_or(ABackend::Now()));
        Engine::Preferences::Delete(key);
    }
}

// Stores the end in a grant, because grants reach all saves of the player.
void VipSubscription::GrantUntil(const Orvo::DateTime& end) const {
    auto membership = std::make_shared<VipRewardInstance>();
    membership->VipType = _vipType;
    membership->SubscribedUntil = end;
    membership->PaidSince = Status().PaidSinceUtc;
    if (Purchasing()) membership->Store = Purchasing()->GetStoreName(ProductId());
    Orvo::Rewards::Grant grant(fmt::format("circle:{}:{}", Engine::EnumText(_vipType), end.ToText()));
    if (auto* claimer = AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>()) claimer->TryClaim(membership);
}

// Asks the store when the paid period ends while the game is open, because the subscription is probably renewed.
void VipSubscription::AskForRenewal() {
    bool hasEnded = IsActive() && Active().ExpiryUtc && *Active().ExpiryUtc <= ABackend::Now();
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
