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

std::string GoogleMobileAdverts::UnitID(AdFormat format) const {
    auto* ads = Core::AGame::Service<IAds>();
    return (_useTestIdsWhenIsDeveloper && ads && ads->IsDeveloper() ? _testUnitIDs : _unitIDs).Of(format);
}

void AdUnitIDs::Describe(Engine::TypeBuilder<AdUnitIDs>& type) {
    type.Fields<&AdUnitIDs::RewardedAds, &AdUnitIDs::InterstitialAds, &AdUnitIDs::AppOpenAds, &AdUnitIDs::BannerAds>();
}
void ApplovinMaxAdverts::Describe(Engine::TypeBuilder<ApplovinMaxAdverts>& type) {
    type.Base<ANetworkAdverts>();
    type.Fields<&ApplovinMaxAdverts::_unitIDs, &ApplovinMaxAdverts::_selectiveUnitIDs>();
}
void GoogleMobileAdverts::Describe(Engine::TypeBuilder<GoogleMobileAdverts>& type) {
    type.Base<ANetworkAdverts>();
    type.Fields<&GoogleMobileAdverts::_unitIDs, &GoogleMobileAdverts::_testUnitIDs, &GoogleMobileAdverts::_useTestIdsWhenIsDeveloper>();
}

}  // namespace Orvo::Adverts
