#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "services/Fwd.h"
#include "services/ads/BaseAdsManager.h"

namespace Orvo::Adverts {

// Defines which adverts paying players see when they request a video.
enum class InterstitialsAsRewardedVideoMode { NotActive = 0, PreferInterstitial = 1, OnlyInterstitial = 2 };

class OptimizedAdManagerConfig : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<OptimizedAdManagerConfig>& type);

    bool UseRewardedInterstitialAsRewardedVideo = true;
    float WaitForRewardedVideoTimeout = 10;
    float WaitForRewardedInterstitialTimeout = 5;
    InterstitialsAsRewardedVideoMode ForceShowInterstitials = InterstitialsAsRewardedVideoMode::NotActive;
};

// Shows the rewarded advert with the highest revenue, either a video or a rewarded interstitial. Both are reported as videos. If no
// interstitial or no advert at all is left, waits some seconds for the next, so that it can choose between both types again.
class MultiSourceECPMOptimizedAdsManager : public MultiSourceAdsManager {
public:
    static void Describe(Engine::TypeBuilder<MultiSourceECPMOptimizedAdsManager>& type);

    bool PreferInterstitialAdsEnabled() const { return _preferInterstitialAds; }
    void SetPreferInterstitialAdsEnabled(bool prefer);

protected:
    bool HasLiveAd(AdType type) const override;
    bool ShowLiveAd(AdType type, const std::string& location) override;
    void OnLoadedChange(AdType type) override;
    void OnVisibleChange(AdType type, const std::string& location, const AdInfoRef& ad, bool isVisible) override;
    void OnCompleted(AdType type, const std::string& location, const AdInfoRef& ad) override;
    void OnFailedToDisplay(AdType type, const std::string& location, const AdInfoRef& ad) override;

private:
    struct Choice {
        IFullScreenAds* part;
        AdInfoRef ad;
        RewardedAdOptimizationType reason;
    };
    // Returns the adverts that can be shown for a request of this type, best first.
    std::vector<Choice> FindChoices(AdType type) const;
    const OptimizedAdManagerConfig& Config() const;
    double& WaitEnd(AdType type) { return type == AdType::RewardedVideo ? _videoWaitEnd : _interstitialWaitEnd; }
    Engine::Task<> NotifyLoadedAfter(double seconds);

    Engine::Ref<OptimizedAdManagerConfig> _config;
    bool _preferInterstitialAds = false;
    double _videoWaitEnd = 0, _interstitialWaitEnd = 0;  // unscaled time at which the wait ends
};

}  // namespace Orvo::Adverts
