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

// What becomes of adverts of one kind. The text is the place in the game for which the advert was asked.
struct AdSignals {
    Utils::SafeSignal<bool> AvailabilityChange;  // whether there is one to be shown
    Utils::SafeSignal<std::string, AdInfoRef, bool> VisibleChange;
    Utils::SafeSignal<std::string, AdInfoRef> Completed;  // its reward is earned; once for each, also after it has closed
    Utils::SafeSignal<std::string, AdInfoRef> FailedToDisplay;
    Utils::SafeSignal<std::string, AdInfoRef> RevenuePaid;
    Utils::SafeSignal<std::string, AdInfoRef> Clicked;
};

// The parts of a network are components beside its adapter. They call and are called on the main thread alone.

// Adverts of one kind that fill the screen.
class IFullScreenAds {
public:
    virtual ~IFullScreenAds() = default;
    virtual AdType Type() const = 0;
    virtual void Load() = 0;
    virtual bool IsLoaded() const = 0;
    virtual bool IsVisible() const = 0;
    // The one that would be shown next.
    virtual AdInfoRef CurrentAdInfo() const = 0;
    // False when nothing will be seen.
    virtual bool ShowIfReady(const std::string& location) = 0;
    // Somebody has shown one of this kind, whichever the network.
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
    // It is wanted, and seen as soon as there is one.
    virtual bool IsSetToVisible() const = 0;

    Utils::SafeSignal<bool> SetToVisibleChange;
    Utils::SafeSignal<AdInfoRef> RevenuePaid;
    Utils::SafeSignal<AdInfoRef> Clicked;
};

// What the player has in a currency of an offer wall, all in all and since it last told.
struct OfferWallCurrencyUpdate {
    std::string CurrencyID;
    std::int64_t Change = 0;
    std::int64_t Total = 0;
};
// What a game has paid out for one wall is counted in a wallet of that wall.
struct OfferWallReport {
    std::string WalletID;
    std::vector<OfferWallCurrencyUpdate> Updates;
};

// Tasks of other advertisers, for which the player gets something.
class IOfferWallAds {
public:
    virtual ~IOfferWallAds() = default;
    virtual bool IsLoaded() const = 0;
    virtual bool IsVisible() const = 0;
    virtual bool ShowIfReady(const std::string& placementID) = 0;
    // Throws when the wall doesn't say. The report also comes by the signal.
    virtual Engine::Task<OfferWallReport> GetCurrencyUpdate() = 0;

    Utils::SafeSignal<bool> AvailabilityChange;
    Utils::SafeSignal<bool> VisibleChange;
    Utils::SafeSignal<OfferWallReport> CurrencyChange;
};

// Connects one advertising network. Its parts stand on the same object; one that is disabled counts as missing.
class AAdverts : public Engine::Component {
public:
    // Ends when the network is there. It may fail, and it may take for ever.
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
