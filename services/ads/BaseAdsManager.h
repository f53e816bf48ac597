#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "services/ads/IAds.h"
#include "services/consent/IConsentManager.h"

namespace Orvo::Adverts {

// Shows adverts of several networks, in the order that the subclass defines, and forwards their signals to the game. The game doesn't wait
// for networks that fail or respond too late. Their adverts are used once they are available. No network starts before the player was asked for
// consent.
class BaseAdsManager : public Loader::ALoadableServiceManager<IAds, Consent::IConsentManager>, public IAds {
public:
    static void Describe(Engine::TypeBuilder<BaseAdsManager>& type);

    bool IsReady(AdType type) const override { return !IsRemoved(type) && HasLiveAd(type); }
    bool IsVisible(AdType type) const override;
    bool ShowIfReady(AdType type, const std::string& location, bool ignoreRemoveAds) override;
    AdSignals& Signals(AdType type) override { return _signals[static_cast<std::size_t>(type)]; }
    bool IsOfferWallTurnedOff() const override { return IsRemoved(AdType::OfferWall); }
    void KeepReward(const std::string& location) override;
    bool HasReward(const std::string& location) override { return std::ranges::count(EarnedRewards(), location) > 0; }
    bool TakeReward(const std::string& location) override;

    void PreloadBanner(const std::string& placement, BannerPosition position, BannerSize size) override;
    bool IsBannerReady(BannerPosition position, BannerSize size) const override;
    bool ShowBannerIfReady(const std::string& placement, BannerPosition position, BannerSize size) override;
    void HideBanner(BannerPosition position) override;
    void DestroyBanner() override;
    bool IsBannerSetToVisible() const override;
    float GetBannerHeight() const override;

    bool HasRemoveAds() const override { return _hasRemoveAds || IsSubscriber() || _forceRemoveAds; }
    void SetHasRemoveAds(bool hasRemoveAds) override;
    void SetSubscription(const std::string& productId, bool isActive) override;
    bool ForceRemoveAds() const override { return _forceRemoveAds; }
    void SetForceRemoveAds(bool force) override;
    bool IsDeveloper() const override { return _isDeveloper; }
    void SetIsDeveloper(bool isDeveloper) override;

    Engine::Task<std::vector<OfferWallReport>> GetOfferWallCurrencyUpdates() override;
    // Dispatches for all types of adverts again whether one is available.
    void ForceAdsAvailabilityUpdate();
    // Override these functions to mute the game. They are called when an advert opens and closes, unless the settings keep the sound on for adverts
    // of this type, and when an advert inside the game world starts and stops playing sound.
    virtual void MuteSoundsAndMusic() {}
    virtual void UnmuteSoundsAndMusic() {}

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void RegisterService() override;
    void UnregisterService() override;
    void OnDestroy() override;

    bool IsSubscriber() const { return !_subscriptions.empty(); }
    // Notifies listeners that HasRemoveAds may have changed.
    void OnRemoveAdsChanged();
    // Returns whether the player has removed adverts of this type: by default those that appear automatically.
    virtual bool IsRemoved(AdType type) const;
    // Returns the networks whose offer wall may open.
    virtual std::vector<AAdverts*> GetAdvertsWithOfferWall() const { return GetAdverts(); }
    std::vector<IFullScreenAds*> PartsOf(AdType type) const;
    bool TryShow(IFullScreenAds& part, const std::string& location);
    virtual bool HasLiveAd(AdType type) const;
    virtual bool ShowLiveAd(AdType type, const std::string& location);

    // Called when an advert of any network has changed its state.
    virtual void OnLoadedChange(AdType type) { Signals(type).AvailabilityChange.Dispatch(IsReady(type)); }
    virtual void OnVisibleChange(AdType type, const std::string& location, const AdInfoRef& ad, bool isVisible);
    virtual void OnCompleted(AdType type, const std::string& location, const AdInfoRef& ad);
    virtual void OnFailedToDisplay(AdType type, const std::string& location, const AdInfoRef& ad);

private:
    std::vector<std::string>& EarnedRewards() { return _earnedRewards ? _earnedRewards->GetValue()->List : _earnedInThisRun; }
    bool ShouldMute(AdType type) const;
    void ConnectSignals(AAdverts& adverts);
    void ConnectSignals(IFullScreenAds& part);
    void SetMuted(bool isMuted);
    void AnnounceBanner(bool willBeVisible);
    void SetAdsContext(AdsContext context);
    static void SetCurrentAdInfo(const AdInfoRef& ad);

    bool _muteOnRewardedVideo = true;
    bool _muteOnRewardedInterstitial = true;
    bool _muteOnAppOpen = true;
    bool _muteOnInterstitial = true;
    bool _muteOnOfferWall = true;
    bool _releaseResourcesBeforeShowingAd = true;
    float _loadTimeout = 10;
    Engine::Ref<Saving::PersistentStringListVariable> _earnedRewards;

    std::vector<Engine::Ref<AAdverts>> _networks;  // the networks whose signals are connected
    std::array<AdSignals, AdTypeCount> _signals;
    std::vector<std::string> _earnedInThisRun;
    bool _hasRemoveAds = false;
    std::set<std::string> _subscriptions;  // the active subscriptions that remove adverts
    bool _forceRemoveAds = false;
    bool _isDeveloper = false;
    bool _isMuted = false;
};

// Uses one network.
class SingleAdsManager : public BaseAdsManager {
public:
    static void Describe(Engine::TypeBuilder<SingleAdsManager>& type);
    std::vector<AAdverts*> GetAdverts() const override { return _adverts ? std::vector{_adverts.Get()} : std::vector<AAdverts*>(); }

private:
    Engine::Ref<AAdverts> _adverts;
};

// Uses several networks. The first one with an available advert shows it.
class MultiSourceAdsManager : public BaseAdsManager {
public:
    static void Describe(Engine::TypeBuilder<MultiSourceAdsManager>& type);
    std::vector<AAdverts*> GetAdverts() const override;

private:
    std::vector<Engine::Ref<AAdverts>> _adverts;
};

// Uses an available advert of the networks with first priority, then of those with medium priority, then of the others. Networks with medium priority
// take turns. If one network has shown an advert, all are informed.
class PriorityAdsManager : public BaseAdsManager {
public:
    static void Describe(Engine::TypeBuilder<PriorityAdsManager>& type);
    std::vector<AAdverts*> GetAdverts() const override;

protected:
    std::vector<AAdverts*> GetAdvertsWithOfferWall() const override;
    void OnVisibleChange(AdType type, const std::string& location, const AdInfoRef& ad, bool isVisible) override;

private:
    std::vector<Engine::Ref<AAdverts>> _firstPriority, _middleRoundRobin, _backFill;
    Engine::Ref<AAdverts> _advertsWithOfferWall;  // the only network whose offer wall opens; null: any network
    std::size_t _turn = 0;
};

}  // namespace Orvo::Adverts
