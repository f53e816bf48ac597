#pragma once

#include <set>

#include "engine/callbacks/Action.h"
#include "engine/objects/Component.h"
#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/numbers/MinMaxPair.h"
#include "framework/ui/Fwd.h"
#include "services/ads/networks/IAdNetwork.h"

namespace Orvo::Adverts {

// Simulated errors of a network, for designers and tests.
enum class AdTrouble {
    None = 0,
    Absent = 1,     // the network never starts
    NoAdverts = 2,  // no advert can be loaded
    DisplayFails = 3,
    NeverDisplays = 4,
    PaysTwice = 5,
    PaysLate = 6,     // the reward is reported some seconds after the video has closed
    ClosesEarly = 7,  // the video closes before the reward is earned
};

// The simulated adverts of one format: loading time and duration in seconds, and revenue.
struct SimulatedAdFormat {
    static void Describe(Engine::TypeBuilder<SimulatedAdFormat>& type);

    AdFormat Format = AdFormat::Rewarded;
    DataStructures::MinMaxPair VirtualLoadTime;
    DataStructures::MinMaxPair SimulatedRevenueLimits;
    float Duration = 3;
};

class SimulatedAds : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<SimulatedAds>& type);
    const SimulatedAdFormat& Of(AdFormat format) const;

    std::string NetworkName = "MockAds";
    std::vector<SimulatedAdFormat> Formats;
    double RevenueUnit = 1;  // number of the network's revenue units per US dollar, such as 1000000
    Engine::Ref<View::WindowDefinition> Video;
    Engine::Ref<Engine::StageObject> Banner;
    float AdaptiveBannerHeight = 0;  // height of banners that adapt to the screen, in density-independent pixels; 0: the usual height of a banner
};

// Simulates an advertising network. Its videos are a window of the game. Without a window only their duration is simulated.
class SimulatedAdNetwork : public Engine::Component, public IAdNetwork {
public:
    static void Describe(Engine::TypeBuilder<SimulatedAdNetwork>& type);
    AdTrouble Trouble() const { return _trouble; }
    void SetTrouble(AdTrouble trouble) { _trouble = trouble; }
    bool HasConsent() const { return _hasConsent; }
    const std::string& UserId() const { return _userId; }

    void SetHasUserConsent(bool hasConsent) override { _hasConsent = hasConsent; }
    void SetUserId(const std::string& id) override { _userId = id; }
    void SetExtraParameter(const std::string&, const std::string&) override {}
    void Initialize(const std::string& key) override;
    void SetMuted(bool isMuted) override { _isMuted = isMuted; }
    bool IsMuted() const override { return _isMuted; }
    void ShowTestWindow() override;
    void Load(AdFormat format, const std::string& unit) override { Fetch(format, unit); }
    bool IsReady(const std::string& unit) const override { return _loaded.contains(unit); }
    void Show(const std::string& unit, const std::string& placement, int showingNumber) override;
    void PlaceBanner(const std::string& unit, BannerPosition position) override;
    void SetBannerLook(const std::string& unit, bool isAdaptive, const Engine::Color& background) override;
    float GetBannerHeight(const std::string& unit) const override { return BannerHeight(); }
    float BannerHeight() const;
    void SetBannerAutoRefresh(const std::string& unit, bool refreshes) override { _bannerRefreshes = refreshes; }
    void ShowBanner(const std::string& unit) override;
    void HideBanner(const std::string& unit) override;
    void DestroyBanner(const std::string& unit) override;

private:
    void CreateBanner(const std::string& unit);
    const SimulatedAds& Settings() const;
    void Notify(AdEvent::Kind kind, const std::string& unit, int showingNumber = 0);
    Engine::Task<> Fetch(AdFormat format, std::string unit);
    Engine::Task<> Play(AdFormat format, std::string unit, int showingNumber);
    Engine::Task<bool> ShowVideo(AdFormat format, Engine::Action<> clicked);
    Engine::Task<> RefreshBanner(std::string unit);

    Engine::Ref<SimulatedAds> _settings;
    AdTrouble _trouble = AdTrouble::None;

    bool _hasConsent = false;
    std::string _userId;
    bool _isMuted = false;                  // has no effect, because the simulated adverts have no sound
    std::map<std::string, AdInfo> _loaded;  // loaded adverts by the ID of their ad unit
    std::map<std::string, AdFormat> _formats;
    int _count = 0;
    Engine::Ref<Engine::StageObject> _banner;
    bool _bannerRefreshes = true;
    bool _isBannerAdaptive = true;
    Engine::Color _bannerBackground{0, 0, 0, 1};
    Engine::Task<> _refresh;
};

struct VideoAd {
    float Duration = 3;
    Engine::Action<> Clicked;
};

// Sets the height of its rectangle to that of the network's banner.
class BannerStrip : public Engine::Component {
protected:
    void OnEnable() override;
};

}  // namespace Orvo::Adverts
