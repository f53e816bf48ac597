#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/time/DateTime.h"

namespace Orvo::Adverts {

// Why it was this one, of all that the player might have watched for his reward.
enum class RewardedAdOptimizationType {
    Undefined = 0,
    NoOptimization = 1,             // the video paid most
    InterstitialPreference = 2,     // interstitials are preferred for this player
    InterstitialFallback = 3,       // there was no video
    InterstitialBetterRevenue = 4,  // an interstitial paid more than the videos
    VideoFallback = 5,              // an interstitial was preferred, but there was none
};

// One advert, as its network describes it, and how long it was seen.
class AdInfo {
public:
    std::string AdUnitIdentifier;
    std::string CreativeIdentifier;
    std::string AdFormat;
    std::string Placement;  // where in the game it was shown
    std::string NetworkName;
    std::string NetworkPlacement;
    double Revenue = 0;  // in US dollars
    std::string RevenuePrecision;
    std::vector<std::pair<std::string, std::string>> Details;  // what only its own network tells
    std::optional<RewardedAdOptimizationType> Optimization;

    // From the first call on it counts as seen.
    void OnAdShow();
    void UpdateAdDuration();
    int AdDuration() const { return _adDuration; }
    // In whole seconds, of which each that has begun counts; -1 before it was seen.
    int GetCurrentAdDuration() const;

    std::string PrintInfo(std::string_view divider) const;

private:
    std::optional<DateTime> _adShowTime;
    int _adDuration = 0;
};
using AdInfoRef = std::shared_ptr<AdInfo>;

}  // namespace Orvo::Adverts
