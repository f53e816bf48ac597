/*
 * Adds the game's own rules to the general advert manager: it saves whether adverts were removed,
 * counts watched adverts and decides whether a placement may give its reward. The overridden
 * callbacks update their counter first and then pass the call on to the base class, which must
 * still receive it.
 */
#include "services/ads/placements/AdsManager.h"

#include "engine/audio/Audio.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "services/ads/placements/MonetizationManager.h"

namespace Entities::Monetization {

using namespace Orvo::Adverts;
using Orvo::Core::AGame;
using Orvo::Saving::DirtyFlag;

static void Count(const Engine::Ref<Orvo::Saving::PersistentIntVariable>& counter) {
    // The counters are optional; without a variable, nothing is counted.
    if (!counter) return;
    ++*counter;
    counter->SetDirty(DirtyFlag::OnEndOfFrame);
}

void AdsManager::SetHasRemoveAds(bool hasRemoveAds) {
    // Setting the same value again does nothing, so the removal is announced only when it really
    // changes.
    if (!_hasRemoveAdsVariable || _hasRemoveAdsVariable->GetValue() == hasRemoveAds) return;
    _hasRemoveAdsVariable->SetValue(hasRemoveAds);
    _hasRemoveAdsVariable->SetDirty(DirtyFlag::OnEndOfFrame);
    // The variable is already set here, so listeners that ask for it get the new value.
    // OnRemoveAdsChanged also runs when adverts come back.
    if (hasRemoveAds) Orvo::Core::Announce("Adverts were removed", AdsRemovedEvent());
    OnRemoveAdsChanged();
}

bool AdsManager::GrantsRewardAt(const std::string& location) {
    auto* placements = AGame::Service<MonetizationManager>();
    // Without a MonetizationManager there are no limits to check. If HasReward is true, the limits
    // aren't asked either.
    return !placements || HasReward(location) || (placements->CanShowRewardedAd() && placements->CanShowAdPlacement(location));
}

void AdsManager::OnVisibleChange(AdType type, const std::string& location, const AdInfoRef& ad, bool isVisible) {
    // Counts when the advert appears; the second call, when it disappears, must not count again.
    if (isVisible && type == AdType::Interstitial) Count(_interstitialAdsWatched);
    MultiSourceECPMOptimizedAdsManager::OnVisibleChange(type, location, ad, isVisible);
}

void AdsManager::OnCompleted(AdType type, const std::string& location, const AdInfoRef& ad) {
    Count(_rewardedAdsWatched);
    MultiSourceECPMOptimizedAdsManager::OnCompleted(type, location, ad);
}

void AdsManager::MuteSoundsAndMusic() { Engine::Audio::IsMuted = true; }
void AdsManager::UnmuteSoundsAndMusic() { Engine::Audio::IsMuted = false; }

// Conditions

bool HasRemoveAdsRequirement::GetValue() const {
    auto* ads = AGame::Service<IAds>();
    // Counts as not removed while there is no advert service.
    return ads && ads->HasRemoveAds();
}
void HasRemoveAdsRequirement::RegisterListeners() {
    // The service may start after this condition, so the listener is added once it is available.
    WhenService<IAds>([this](IAds& ads) { ListenTo(ads.HasRemoveAdsChangeSignal); });
}

void AdsManager::Describe(Engine::TypeBuilder<AdsManager>& type) {
    type.Base<MultiSourceECPMOptimizedAdsManager>();
    type.Field<&AdsManager::_hasRemoveAdsVariable>().Needed("Players can't remove adverts. Set a PersistentBoolVariable.");
    type.Fields<&AdsManager::_rewardedAdsWatched, &AdsManager::_interstitialAdsWatched>();
}
static const Engine::Described<HasRemoveAdsRequirement> described;

}  // namespace Entities::Monetization
