#pragma once

#include "services/ads/networks/NetworkAdverts.h"

namespace Orvo::Adverts {

// The IDs of a game's ad units. An ID is empty if the format isn't used.
struct AdUnitIDs {
    static void Describe(Engine::TypeBuilder<AdUnitIDs>& type);
    const std::string& Of(AdFormat format) const;

    std::string RewardedAds, InterstitialAds, AppOpenAds, BannerAds;
};

// The adapter of a network that supports all formats. Devices can be set to receive adverts of fewer networks (REDUCED_NETWORKS_KEY). Such
// devices use separate ad units.
class ApplovinMaxAdverts : public ANetworkAdverts {
public:
    static constexpr const char* REDUCED_NETWORKS_KEY = "SelectiveAdverts_ReducedNetworks";
    static void Describe(Engine::TypeBuilder<ApplovinMaxAdverts>& type);
    static bool HasReducedNetworks();
    // Takes effect with the next advert that is loaded.
    static void SetHasReducedNetworks(bool isReduced);

    std::string UnitID(AdFormat format) const override { return (HasReducedNetworks() ? _selectiveUnitIDs : _unitIDs).Of(format); }

private:
    AdUnitIDs _unitIDs, _selectiveUnitIDs;
};

}  // namespace Orvo::Adverts
