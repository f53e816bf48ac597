#pragma once

#include "services/ads/networks/NetworkAdverts.h"

namespace Orvo::Adverts {

// The IDs of a game's ad units. An ID is empty if the format isn't used.
struct AdUnitIDs {
    static void Describe(Engine::TypeBuilder<AdUnitIDs>& type);
    const std::string& Of(AdFormat format) const;

    std::string RewardedAds, InterstitialAds, AppOpenAds, BannerAds;
};

// Supports all formats. Uses separate ad units on devices that are set to receive adverts of fewer networks (REDUCED_NETWORKS_KEY).
class ApplovinMaxAdverts : public ANetworkAdverts {
public:
    static constexpr const char* REDUCED_NETWORKS_KEY = "SelectiveAdverts_ReducedNetworks";
    static void Describe(Engine::TypeBuilder<ApplovinMaxAdverts>& type);
    static bool HasReducedNetworks();
    static void SetHasReducedNetworks(bool isReduced);

    std::string UnitID(AdFormat format) const override { return (HasReducedNetworks() ? _selectiveUnitIDs : _unitIDs).Of(format); }

private:
    AdUnitIDs _unitIDs, _selectiveUnitIDs;
};

// Supports interstitials and videos. Its revenue is in millionths of a dollar. Developers see test adverts.
class GoogleMobileAdverts : public ANetworkAdverts {
public:
    static void Describe(Engine::TypeBuilder<GoogleMobileAdverts>& type);

    std::string UnitID(AdFormat format) const override;
    double InDollars(double revenue) const override { return revenue / 1'000'000; }

private:
    AdUnitIDs _unitIDs, _testUnitIDs;
    bool _useTestIdsWhenIsDeveloper = true;
};

}  // namespace Orvo::Adverts
