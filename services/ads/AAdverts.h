#pragma once

#include "engine/objects/Component.h"
#include "engine/tasks/Task.h"
#include "framework/core/events/SafeSignal.h"
#include "services/ads/AdInfo.h"

namespace Orvo::Adverts {

enum class AdType { Interstitial = 0, RewardedVideo = 1, RewardedInterstitial = 2, Popup = 3, OfferWall = 4, AppOpen = 5 };
inline constexpr std::size_t AdTypeCount = 6;
enum class BannerPosition { None = 0, All = 1, Top = 2, Bottom = 3, TopLeft = 4, TopRight = 5, BottomLeft = 6, BottomRight = 7, Center = 8 };
enum class BannerSize { Undefined = 0, Small = 1, Normal = 2, Large = 3, Smart = 4 };

// The signals for adverts of one type. The string is the location: the place in the game that requested the advert.
struct AdSignals {
    Utils::SafeSignal<bool> AvailabilityChange;  // dispatches true when an advert becomes available, and false when none is left
    Utils::SafeSignal<std::string, AdInfoRef, bool> VisibleChange;
    Utils::SafeSignal<std::string, AdInfoRef> Completed;  // the reward is earned; dispatched once per advert, possibly after it has closed
    Utils::SafeSignal<std::string, AdInfoRef> FailedToDisplay;
    Utils::SafeSignal<std::string, AdInfoRef> RevenuePaid;
    Utils::SafeSignal<std::string, AdInfoRef> Clicked;
};

// The following interfaces are the parts of an advertising network. They are components of the same object as its AAdverts, and only used on the main
// thread.

// Full-screen adverts of one type.
class IFullScreenAds {
public:
    virtual ~IFullScreenAds() = default;
    virtual AdType Type() const = 0;
    virtual void Load() = 0;
    virtual bool IsLoaded() const = 0;
    virtual bool IsVisible() const = 0;
    // Returns the advert that would be shown next.
    virtual AdInfoRef CurrentAdInfo() const = 0;
    // Shows the loaded advert. Returns false if there is none to show.
    virtual bool ShowIfReady(const std::string& location) = 0;
    // PriorityAdsManager calls this when any network has shown an advert of this type.
    virtual void OnAdShown(const std::string& location) {}

    AdSignals Signals;
};

class IBannerAds {
public:
    virtual ~IBannerAds() = default;
    virtual void Preload(const std::string& placement, BannerPosition position, BannerSize size) = 0;
    virtual bool IsLoaded(BannerPosition position, BannerSize size) const = 0;
    virtual bool ShowIfReady(const std::string& placement, BannerPosition position, BannerSize size) = 0;
    virtual void Hide(BannerPosition position) = 0;
    virtual void DestroyBanner() = 0;
    // Returns whether the game has requested the banner and not hidden it since. The banner appears as soon as an advert is loaded for it.
    virtual bool IsSetToVisible() const = 0;
    // Returns the height in pixels, or 0 if the network doesn't report it.
    virtual float GetBannerHeight() const { return 0; }

    Utils::SafeSignal<bool> SetToVisibleChange;
    Utils::SafeSignal<AdInfoRef> RevenuePaid;
    Utils::SafeSignal<AdInfoRef> Clicked;
};

// The player's earnings in a currency of an offer wall: the total, and the change since the last report.
struct OfferWallCurrencyUpdate {
    std::string CurrencyID;
    std::int64_t Change = 0;
    std::int64_t Total = 0;
};
// The earnings on one offer wall. WalletID identifies the wallet in which the game counts what it has already paid out for this wall.
struct OfferWallReport {
    std::string WalletID;
    std::vector<OfferWallCurrencyUpdate> Updates;
};

// An offer wall: tasks of other advertisers that earn rewards for the player.
class IOfferWallAds {
public:
    virtual ~IOfferWallAds() = default;
    virtual bool IsLoaded() const = 0;
    virtual bool IsVisible() const = 0;
    virtual bool ShowIfReady(const std::string& placementID) = 0;
    // Requests the player's current earnings from the offer wall. The result is also dispatched by CurrencyChange. Throws if the offer wall doesn't
    // answer.
    virtual Engine::Task<OfferWallReport> GetCurrencyUpdate() = 0;

    Utils::SafeSignal<bool> AvailabilityChange;
    Utils::SafeSignal<bool> VisibleChange;
    Utils::SafeSignal<OfferWallReport> CurrencyChange;
};

// The adapter of one advertising network. Its parts are components of the same object. Disabled parts are ignored.
class AAdverts : public Engine::Component {
public:
    // Returns when the network is ready. It may throw or never finish.
    virtual Engine::Task<> Load() { co_return; }

    IFullScreenAds* FullScreen(AdType type) const { return _fullScreen[static_cast<std::size_t>(type)].Get(); }
    IBannerAds* Banner() const { return _banner.Get(); }
    IOfferWallAds* OfferWall() const { return _offerWall.Get(); }

protected:
    void OnCreate() override;

private:
    template <class T>
    class Part {
    public:
        Part(T* part = nullptr) : _component(Engine::As<Engine::Component>(part)), _part(part) {}
        T* Get() const { return _component && _component->IsEnabled() ? _part : nullptr; }

    private:
        Engine::Ref<Engine::Component> _component;
        T* _part;
    };

    std::array<Part<IFullScreenAds>, AdTypeCount> _fullScreen;
    Part<IBannerAds> _banner;
    Part<IOfferWallAds> _offerWall;
};

}  // namespace Orvo::Adverts
