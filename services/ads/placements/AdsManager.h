/*
 * Answers whether this player is spared adverts, and hooks into the moments when adverts appear
 * and complete. The protected overrides are called by the base manager and are not meant for
 * outside callers. The saved variables hold the lasting state, while a forced removal or a
 * subscription is asked for anew on each call. HasRemoveAdsRequirement makes a yes-or-no
 * requirement available to unlock rules.
 */
#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "services/ads/MultiSourceECPMOptimizedAdsManager.h"

namespace Entities::Monetization {

// This game's adverts. Saves whether the player has removed them, and how many were shown.
class AdsManager : public Orvo::Adverts::MultiSourceECPMOptimizedAdsManager {
public:
    static void Describe(Engine::TypeBuilder<AdsManager>& type);

    // One of the three reasons is enough: a subscriber whose saved flag is false still gets true.
    // Without the variable, the saved purchase counts as false instead of failing.
    bool HasRemoveAds() const override { return ForceRemoveAds() || IsSubscriber() || (_hasRemoveAdsVariable && _hasRemoveAdsVariable->GetValue()); }
    void SetHasRemoveAds(bool hasRemoveAds) override;
    bool GrantsRewardAt(const std::string& location) override;

protected:
    void OnVisibleChange(Orvo::Adverts::AdType type, const std::string& location, const Orvo::Adverts::AdInfoRef& ad, bool isVisible) override;
    void OnCompleted(Orvo::Adverts::AdType type, const std::string& location, const Orvo::Adverts::AdInfoRef& ad) override;
    void MuteSoundsAndMusic() override;
    void UnmuteSoundsAndMusic() override;

private:
    Engine::Ref<Orvo::Saving::PersistentBoolVariable> _hasRemoveAdsVariable;
    Engine::Ref<Orvo::Saving::PersistentIntVariable> _rewardedAdsWatched;
    Engine::Ref<Orvo::Saving::PersistentIntVariable> _interstitialAdsWatched;
};

struct AdsRemovedEvent : Orvo::Core::IEvent {};

class HasRemoveAdsRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    void RegisterListeners() override;

protected:
    bool GetValue() const override;
};

}  // namespace Entities::Monetization
