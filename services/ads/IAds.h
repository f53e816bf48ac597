#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/stats/control_expressions/OpenOfferWall.h"
#include "services/ads/AAdverts.h"

namespace Orvo::Adverts {

// What fills the screen now.
enum class AdsContext { None = 0, RewardedVideo = 1, RewardedInterstitial = 2, Interstitial = 3, OfferWall = 4 };

// All adverts of the game, whichever network they come from. A feature that gives something for a video uses a VideoButton or WatchVideo.
class IAds : public ControlExpressions::IOfferWall {
public:
    // Whether one can be shown now. An interstitial that rewards can stand in for a video.
    virtual bool IsReady(AdType type) const = 0;
    virtual bool IsVisible(AdType type) const = 0;
    // One at a time. False when nothing will be seen, and then no signal is about this call. The location is the place in the game for
    // which it is asked.
    virtual bool ShowIfReady(AdType type, const std::string& location, bool ignoreRemoveAds = false) = 0;
    // Some places in the game pay for so many videos a day only. What was earned there they still give.
    virtual bool PaysAt(const std::string& location) { return true; }
    // Not for the offer wall.
    virtual AdSignals& Signals(AdType type) = 0;

    bool IsRewardedVideoReady() const { return IsReady(AdType::RewardedVideo); }
    bool ShowRewardedVideoIfReady(const std::string& location) { return ShowIfReady(AdType::RewardedVideo, location); }
    bool ShowInterstitialIfReady(const std::string& location, bool ignoreRemoveAds = false) {
        return ShowIfReady(AdType::Interstitial, location, ignoreRemoveAds);
    }
    bool IsOfferWallReady() const override { return IsReady(AdType::OfferWall); }
    bool ShowOfferWallIfReady(std::string_view placementID) override { return ShowIfReady(AdType::OfferWall, std::string(placementID)); }

    // Rewards that were earned and not given yet, by their locations. They are saved with the player's progress; WatchVideo takes them.
    virtual void KeepReward(const std::string& location) = 0;
    virtual bool HasReward(const std::string& location) = 0;
    virtual bool TakeReward(const std::string& location) = 0;

    virtual void PreloadBanner(const std::string& placement, BannerPosition position, BannerSize size) = 0;
    virtual bool IsBannerReady(BannerPosition position, BannerSize size) const = 0;
    virtual bool ShowBannerIfReady(const std::string& placement, BannerPosition position, BannerSize size) = 0;
    virtual void HideBanner(BannerPosition position) = 0;
    virtual void DestroyBanner() = 0;
    virtual bool IsBannerSetToVisible() const = 0;

    // Who has paid for it sees no adverts but those that he asks for himself: videos for a reward, and the offer wall.
    virtual bool HasRemoveAds() const = 0;
    virtual void SetHasRemoveAds(bool hasRemoveAds) = 0;
    // The same whether he has paid or not, and no videos either.
    virtual bool ForceRemoveAds() const = 0;
    virtual void SetForceRemoveAds(bool force) = 0;
    // Networks show developers their test adverts.
    virtual bool IsDeveloper() const = 0;
    virtual void SetIsDeveloper(bool isDeveloper) = 0;

    // Throws where there is no offer wall, or when it doesn't answer.
    virtual Engine::Task<std::vector<OfferWallReport>> GetOfferWallCurrencyUpdates() = 0;

    virtual std::vector<AAdverts*> GetAdverts() const = 0;
    template <class T>
    T* GetFirstAdvert() const {
        for (AAdverts* adverts : GetAdverts()) {
            if (T* fitting = Engine::As<T>(adverts)) return fitting;
        }
        return nullptr;
    }

    Utils::SafeSignal<AdsContext> AdsContextChangedSignal;
    Utils::SafeSignal<bool> HasRemoveAdsChangeSignal;
    Utils::SafeSignal<bool> ForceRemoveAdsChangeSignal;
    Utils::SafeSignal<std::string> RewardedVideoWatchSkippedSignal;  // paid for instead; with its location
    Utils::SafeSignal<bool> OnBannerSetToVisibleChangeSignal;
    Utils::SafeSignal<AdInfoRef> OnBannerRevenuePaidSignal;
    Utils::SafeSignal<AdInfoRef> OnBannerClickedSignal;
    Utils::SafeSignal<bool> OnOfferWallLoadedChangeSignal;
    Utils::SafeSignal<bool> OnOfferWallVisibleChangeSignal;
    Utils::SafeSignal<OfferWallReport> OnOfferWallCurrencyChangeSignal;
};

// A video has earned its reward, wherever, or a token spared it.
struct EventVideoWatched : Core::IEvent {
    std::string LocationID;
};

}  // namespace Orvo::Adverts
