#pragma once

#include "services/ads/networks/NetworkAdverts.h"

namespace Orvo::Adverts {

// The IDs of a game's units; empty for a format that it doesn't show.
struct AdUnitIDs {
    static void Describe(Engine::TypeBuilder<AdUnitIDs>& type);
    const std::string& Of(AdFormat format) const;

    std::string RewardedAds, InterstitialAds, AppOpenAds, BannerAds;
};

// Sells all formats. Devices that are set to reduced networks have units of their own.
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

// Sells interstitials and videos, and counts what they pay in millionths. Developers see its test adverts.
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
