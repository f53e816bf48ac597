#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/stats/control_expressions/OpenOfferWall.h"
#include "services/ads/AAdverts.h"

namespace Orvo::Adverts {

// The type of the ad that covers the screen now, or None.
enum class AdsContext { None = 0, RewardedVideo = 1, RewardedInterstitial = 2, Interstitial = 3, OfferWall = 4 };

// Shows adverts of all networks. Features that reward the player for a video use a VideoButton or WatchVideo.
class IAds : public ControlExpressions::IOfferWall {
public:
    // Returns whether an advert can be shown now. A rewarded interstitial can replace a video.
    virtual bool IsReady(AdType type) const = 0;
    virtual bool IsVisible(AdType type) const = 0;
    // Shows an advert, if no other one is visible. Returns false if none will be shown; none of the AdSignals is dispatched then. location is
    // the place in the game that requests it.
    virtual bool ShowIfReady(AdType type, const std::string& location, bool ignoreRemoveAds = false) = 0;
    // Returns whether the location grants a reward now. It may have conditions and a usage limit. Rewards that were already earned are granted
    // in any case.
    virtual bool GrantsRewardAt(const std::string& location) { return true; }
    // Returns the signals for adverts of this type. Those of AdType::OfferWall are never dispatched: use the OnOfferWall signals below.
    virtual AdSignals& Signals(AdType type) = 0;

    bool IsRewardedVideoReady() const { return IsReady(AdType::RewardedVideo); }
    bool ShowRewardedVideoIfReady(const std::string& location) { return ShowIfReady(AdType::RewardedVideo, location); }
    bool ShowInterstitialIfReady(const std::string& location, bool ignoreRemoveAds = false) {
        return ShowIfReady(AdType::Interstitial, location, ignoreRemoveAds);
    }
    bool IsOfferWallReady() const override { return IsReady(AdType::OfferWall); }
    bool ShowOfferWallIfReady(std::string_view placementID) override { return ShowIfReady(AdType::OfferWall, std::string(placementID)); }

    // These functions store, check and remove a reward that the player has earned at a location, but that isn't granted yet. Such rewards are part of
    // the player's save. The next call of WatchVideo for the location removes the reward and returns true.
    virtual void KeepReward(const std::string& location) = 0;
    virtual bool HasReward(const std::string& location) = 0;
    virtual bool TakeReward(const std::string& location) = 0;

    virtual void PreloadBanner(const std::string& placement, BannerPosition position, BannerSize size) = 0;
    virtual bool IsBannerReady(BannerPosition position, BannerSize size) const = 0;
    virtual bool ShowBannerIfReady(const std::string& placement, BannerPosition position, BannerSize size) = 0;
    virtual void HideBanner(BannerPosition position) = 0;
    virtual void DestroyBanner() = 0;
    virtual bool IsBannerSetToVisible() const = 0;
    // Returns the height of the requested banner in pixels, or the usual height if the network doesn't report one.
    virtual float GetBannerHeight() const = 0;

    // Returns whether adverts that appear automatically are removed, by a purchase, by a subscription or by ForceRemoveAds.
    virtual bool HasRemoveAds() const = 0;
    virtual void SetHasRemoveAds(bool hasRemoveAds) = 0;
    // Sets whether the player has this subscription, which removes adverts. This isn't saved, so it must be set after each start.
    virtual void SetSubscription(const std::string& productId, bool isActive) = 0;
    // Returns whether adverts are removed regardless of purchases. Video buttons are disabled then, too.
    virtual bool ForceRemoveAds() const = 0;
    virtual void SetForceRemoveAds(bool force) = 0;
    // Returns whether the player is a developer. Developers see the networks' test adverts.
    virtual bool IsDeveloper() const = 0;
    virtual void SetIsDeveloper(bool isDeveloper) = 0;

    // Requests the player's earnings from all offer walls. Throws if there is no offer wall, or if none of them answers.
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
    // Dispatched with the video's location when the player has paid to skip the video.
    Utils::SafeSignal<std::string> RewardedVideoWatchSkippedSignal;
    // Dispatched with true before a banner is requested, and with false before it is hidden or destroyed.
    Utils::SafeSignal<bool> OnBannerBeforeVisibilityChangedSignal;
    Utils::SafeSignal<bool> OnBannerSetToVisibleChangeSignal;
    Utils::SafeSignal<AdInfoRef> OnBannerRevenuePaidSignal;
    Utils::SafeSignal<AdInfoRef> OnBannerClickedSignal;
    Utils::SafeSignal<bool> OnOfferWallLoadedChangeSignal;
    Utils::SafeSignal<bool> OnOfferWallVisibleChangeSignal;
    Utils::SafeSignal<OfferWallReport> OnOfferWallCurrencyChangeSignal;
};

// Dispatched when the player has earned the reward of a video, or has skipped it.
struct EventVideoWatched : Core::IEvent {
    std::string LocationID;
};

}  // namespace Orvo::Adverts
