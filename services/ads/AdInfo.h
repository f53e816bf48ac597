#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/time/DateTime.h"

namespace Orvo::Adverts {

// The reason why this advert was chosen for a reward.
enum class RewardedAdOptimizationType {
    Undefined = 0,
    NoOptimization = 1,             // the video had the highest revenue
    InterstitialPreference = 2,     // interstitials are preferred for this player
    InterstitialFallback = 3,       // no video was available, so an interstitial was shown
    InterstitialBetterRevenue = 4,  // an interstitial had a higher revenue than the videos
    VideoFallback = 5,              // an interstitial was preferred, but none was available
};

// Describes one advert with the data of its network, and measures how long it was visible.
class AdInfo {
public:
    std::string AdUnitIdentifier;
    std::string CreativeIdentifier;
    std::string AdFormat;
    std::string Placement;  // location in the game
    std::string NetworkName;
    std::string NetworkPlacement;
    double Revenue = 0;  // in US dollars
    std::string RevenuePrecision;
    std::vector<std::pair<std::string, std::string>> Details;  // data that only this network provides
    std::optional<RewardedAdOptimizationType> Optimization;

    // Starts to measure how long the advert is visible. Further calls have no effect.
    void OnAdShow();
    void UpdateAdDuration();
    int AdDuration() const { return _adDuration; }
    // Returns the seconds since the advert was shown, rounded up, or -1 if it wasn't shown.
    int GetCurrentAdDuration() const;

    std::string PrintInfo(std::string_view divider) const;

private:
    std::optional<DateTime> _adShowTime;
    int _adDuration = 0;
};
using AdInfoRef = std::shared_ptr<AdInfo>;

}  // namespace Orvo::Adverts
