#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "services/ads/BaseAdsManager.h"

namespace Orvo::Purchasing {
class IPurchasingManager;
}

namespace Orvo::Adverts {

// What players who have paid get to see when they ask for a video.
enum class InterstitialsAsRewardedVideoMode { NotActive = 0, PreferInterstitial = 1, OnlyInterstitial = 2 };

class OptimizedAdManagerConfig : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<OptimizedAdManagerConfig>& type);

    bool UseRewardedInterstitialAsRewardedVideo = true;
    float WaitForRewardedVideoTimeout = 10;
    float WaitForRewardedInterstitialTimeout = 5;
    InterstitialsAsRewardedVideoMode ForceShowInterstitials = InterstitialsAsRewardedVideoMode::NotActive;
};

// Shows whichever rewarded advert pays most, a video or an interstitial that rewards; whoever asked hears of it as of a video. When
// there is none of one kind any more, it waits some seconds for the next, so that it can choose between both again.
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
    // What can be shown now to who asks for that kind, the best first.
    std::vector<Choice> FindChoices(AdType type) const;
    const OptimizedAdManagerConfig& Config() const;
    double& WaitFor(AdType type) { return type == AdType::RewardedVideo ? _waitsForVideo : _waitsForInterstitial; }
    Engine::Task<> TellAfter(double seconds);

    Engine::Ref<OptimizedAdManagerConfig> _config;
    bool _preferInterstitialAds = false;
    double _waitsForVideo = 0, _waitsForInterstitial = 0;  // until when
};

// Has players who pay see interstitials where others see videos, if the settings say so.
class InterstitialsForPayingUserController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<InterstitialsForPayingUserController>& type);

protected:
    void OnCreate() override;

private:
    void OnServices(Purchasing::IPurchasingManager& purchasing, IAds&);
    void Prefer() const;

    float _cumulativeSpendThresholdInUsd = 4.5f;
};

}  // namespace Orvo::Adverts
