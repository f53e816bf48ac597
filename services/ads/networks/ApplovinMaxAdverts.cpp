/*
 * Chooses the ad unit ID for each format and converts revenue to dollars for two adapters of
 * ANetworkAdverts. One picks between two sets of IDs by a setting stored on the device, the other
 * by whether the player is a developer. The choice is made at each call, so a changed setting
 * needs no restart.
 */
#include "services/ads/networks/ApplovinMaxAdverts.h"

#include "engine/content/Preferences.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "services/ads/IAds.h"

namespace Orvo::Adverts {

const std::string& AdUnitIDs::Of(AdFormat format) const {
    switch (format) {
        case AdFormat::Rewarded: return RewardedAds;
        case AdFormat::AppOpen: return AppOpenAds;
        case AdFormat::Banner: return BannerAds;
        default: return InterstitialAds;
    }
}

bool ApplovinMaxAdverts::HasReducedNetworks() { return Engine::Preferences::GetInt(REDUCED_NETWORKS_KEY) == 1; }

void ApplovinMaxAdverts::SetHasReducedNetworks(bool isReduced) {
    // Stored as 1 or 0. HasReducedNetworks takes any value other than 1 as false.
    Engine::Preferences::SetInt(REDUCED_NETWORKS_KEY, isReduced);
    Engine::Preferences::Save();
}

// The adapter of a network that supports interstitials and videos. It reports revenue in millionths of a US dollar, and has separate ad units with
// test adverts for developers.
class GoogleMobileAdverts : public ANetworkAdverts {
public:
    static void Describe(Engine::TypeBuilder<GoogleMobileAdverts>& type) {
        type.Base<ANetworkAdverts>();
        type.Fields<&GoogleMobileAdverts::_unitIDs, &GoogleMobileAdverts::_testUnitIDs, &GoogleMobileAdverts::_useTestIdsWhenIsDeveloper>();
    }

    std::string UnitID(AdFormat format) const override {
        auto* ads = Core::AGame::Service<IAds>();
        // Test adverts need all three conditions. Without an ads service the normal IDs are used.
        return (_useTestIdsWhenIsDeveloper && ads && ads->IsDeveloper() ? _testUnitIDs : _unitIDs).Of(format);
    }
    // For example, a reported 12,500 becomes 0.0125 dollars.
    double ToDollars(double revenue) const override { return revenue / 1'000'000; }

private:
    AdUnitIDs _unitIDs;
    // Fills the first two members in their order of declaration: rewarded, then interstitial. The
    // other two stay empty, so unless the data sets them, developers get no app open adverts or
    // banners.
    AdUnitIDs _testUnitIDs{"ca-app-pub-3940256099942544/5224354917", "ca-app-pub-3940256099942544/1033173712"};  // published by the network
    bool _useTestIdsWhenIsDeveloper = true;
};

void AdUnitIDs::Describe(Engine::TypeBuilder<AdUnitIDs>& type) {
    type.Fields<&AdUnitIDs::RewardedAds, &AdUnitIDs::InterstitialAds, &AdUnitIDs::AppOpenAds, &AdUnitIDs::BannerAds>();
}
void ApplovinMaxAdverts::Describe(Engine::TypeBuilder<ApplovinMaxAdverts>& type) {
    type.Base<ANetworkAdverts>();
    type.Fields<&ApplovinMaxAdverts::_unitIDs, &ApplovinMaxAdverts::_selectiveUnitIDs>();
}

}  // namespace Orvo::Adverts
