/*
 * Stands in for an advertising SDK by answering the same calls with events about invented adverts.
 * Loading waits a random time and stores an advert for the ad unit. Showing plays a video window,
 * or only waits for its duration, and reports each stage through OnEvent. Both paths share the map
 * of loaded adverts, from which events also take their advert. The banner is a game object that
 * must be placed before it can be shown, and a background task reloads it until it is destroyed.
 * The selected trouble makes single steps fail, stay silent or come late.
 */
#include "services/ads/networks/SimulatedAdNetwork.h"

#include "engine/Screen.h"
#include "engine/Time.h"
#include "engine/math/Random.h"
#include "engine/objects/Instantiate.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Slider.h"
#include "framework/core/game/AGame.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/ErrorWindow.h"
#include "framework/ui/window/WindowController.h"
#include "framework/ui/window/WindowManager.h"
#include "services/ads/BannerUtil.h"

namespace Orvo::Adverts {

using Kind = AdEvent::Kind;

// The first entry wins if a format is listed twice. An unlisted format gets the default values,
// with a duration of 3 seconds. They are static because the function returns a reference.
const SimulatedAdFormat& SimulatedAds::Of(AdFormat format) const {
    static const SimulatedAdFormat defaults;
    auto found = std::ranges::find(Formats, format, &SimulatedAdFormat::Format);
    return found == Formats.end() ? defaults : *found;
}

// Without a data sheet the defaults apply. They have neither a video nor a banner, so videos are
// only waited for and no banner is created.
const SimulatedAds& SimulatedAdNetwork::Settings() const {
    static const SimulatedAds defaults;
    return _settings ? *_settings : defaults;
}

// The advert is looked up when the event is sent. Events that should carry it must therefore be
// sent before it is erased from _loaded.
void SimulatedAdNetwork::Notify(Kind kind, const std::string& unit, int showingNumber) {
    if (!OnEvent) return;
    AdEvent event{.What = kind, .Unit = unit, .Show = showingNumber};
    if (auto loaded = _loaded.find(unit); loaded != _loaded.end()) event.Ad = loaded->second;
    if (kind == Kind::LoadFailed) event.Error = "No fill";
    OnEvent(event);
}

// The event is sent during this call, so OnEvent must be set before. With the trouble Absent the
// caller gets no answer at all, not even an error.
void SimulatedAdNetwork::Initialize(const std::string&) {
    if (_trouble != AdTrouble::Absent) Notify(Kind::Initialized, "");
}

// Lists the ad units and whether they have an advert.
void SimulatedAdNetwork::ShowTestWindow() {
    std::string units;
    for (const auto& [unit, format] : _formats) units += fmt::format("{}: {}\n", unit, IsReady(unit) ? "loaded" : "empty");
    auto* windows = Core::AGame::Service<View::WindowManager>();
    if (windows) windows->OpenErrorWindow(View::BaseErrorWindowContext{.errorMessage = units, .windowTitle = Settings().NetworkName});
}

// Simulates the loading of an advert. Uses its own random numbers, so that adverts don't affect random results in the game.
Engine::Task<> SimulatedAdNetwork::Fetch(AdFormat format, std::string unit) {
    const SimulatedAdFormat& settings = Settings().Of(format);
    float loadTime = Engine::Random::Separately([&] { return settings.VirtualLoadTime.RandomValue(); });
    double revenue = Engine::Random::Separately([&] { return settings.SimulatedRevenueLimits.RandomValue(); });
    // This entry outlives the advert, so the test window can list the unit as empty after its
    // advert was shown.
    _formats[unit] = format;
    if (loadTime > 0) co_await Engine::UnscaledSeconds(loadTime);
    // The trouble is read after the wait, so a change made during loading still affects this
    // attempt. A failure leaves an advert that the unit already had in place.
    if (_trouble == AdTrouble::NoAdverts) co_return Notify(Kind::LoadFailed, unit);
    AdInfo& ad = _loaded[unit];
    // Loading again reuses the entry of the unit. The reset removes the old placement, which is
    // only set when an advert is shown.
    ad = {};
    ad.AdUnitIdentifier = unit;
    ad.CreativeIdentifier = fmt::format("film{}", ++_count);
    ad.AdFormat = Engine::EnumText(format);
    ad.NetworkName = Settings().NetworkName;
    // Converts dollars to the network's unit: with 1000000 units per dollar, a random value of
    // 0.02 is reported as 20000.
    ad.Revenue = revenue * Settings().RevenueUnit;
    ad.RevenuePrecision = "N/A";
    Notify(Kind::Loaded, unit);
}

// The placement is stored in the advert first, so that the events sent by Play contain it. A unit
// without an advert fails at once, whatever the trouble is.
void SimulatedAdNetwork::Show(const std::string& unit, const std::string& placement, int showingNumber) {
    auto loaded = _loaded.find(unit);
    if (loaded == _loaded.end()) return Notify(Kind::DisplayFailed, unit, showingNumber);
    loaded->second.Placement = placement;
    Play(_formats[unit], unit, showingNumber);
}

Engine::Task<> SimulatedAdNetwork::Play(AdFormat format, std::string unit, int showingNumber) {
    // This copy keeps one showing consistent if the trouble is changed while the video runs. In
    // the two cases that end early, the advert stays loaded.
    AdTrouble trouble = _trouble;
    if (trouble == AdTrouble::NeverDisplays) co_return;
    if (trouble == AdTrouble::DisplayFails) {
        Notify(Kind::DisplayFailed, unit, showingNumber);
        co_return;
    }
    Notify(Kind::Displayed, unit, showingNumber);
    Notify(Kind::RevenuePaid, unit, showingNumber);
    // Displayed and RevenuePaid need the advert, so it is erased only after them. Erasing it
    // before the video starts lets the next one load meanwhile without being removed at the end.
    _loaded.erase(unit);
    auto click = [=, this] { Notify(Kind::Clicked, unit, showingNumber); };
    // ShowVideo has to be the first operand, because the others would skip the video for
    // interstitials. Only a rewarded advert watched to its end can pay.
    bool isWatched = co_await ShowVideo(format, {this, click}) && format == AdFormat::Rewarded && trouble != AdTrouble::ClosesEarly;
    // A reward normally comes before Hidden. PaysLate moves it to 4 seconds after Hidden, and
    // PaysTwice sends it both before and after.
    if (isWatched && trouble != AdTrouble::PaysLate) Notify(Kind::RewardEarned, unit, showingNumber);
    Notify(Kind::Hidden, unit, showingNumber);
    if (trouble == AdTrouble::PaysLate) co_await Engine::UnscaledSeconds(4);
    if (isWatched && (trouble == AdTrouble::PaysLate || trouble == AdTrouble::PaysTwice)) Notify(Kind::RewardEarned, unit, showingNumber);
}

// Returns whether the video was watched to its end. A window closed without an answer counts as
// not watched. Without a window nobody can close the video, so the result is true.
Engine::Task<bool> SimulatedAdNetwork::ShowVideo(AdFormat format, Engine::Action<> clicked) {
    float duration = Settings().Of(format).Duration;
    if (Settings().Video && Core::AGame::Service<View::WindowManager>()) {
        co_return (co_await View::AskPlayer(Settings().Video.Get(), VideoAd{duration, std::move(clicked)})).value_or(false);
    }
    co_await Engine::UnscaledSeconds(duration);
    co_return true;
}

// Window

// Shows a simulated video ad. It counts as watched only if the player doesn't close it early.
class VideoAdWindow : public View::WindowController<VideoAd> {
public:
    static void Describe(Engine::TypeBuilder<VideoAdWindow>& type) {
        type.Base<View::BaseWindowController>();
        type.Fields<&VideoAdWindow::_progress, &VideoAdWindow::_picture>();
    }

protected:
    void OnCreate() override {
        WindowController::OnCreate();
        if (_picture) _picture->Clicked.AddListener({this, &VideoAdWindow::OnClicked});
    }
    void OnWindowOpened() override {
        WindowController::OnWindowOpened();
        _video = Run();
    }
    void OnWindowClosing() override {
        // Stops the countdown of a video that is closed early. Otherwise Run would continue and
        // report it as watched.
        _video.Cancel();
        WindowController::OnWindowClosing();
    }

private:
    Engine::Task<> Run() {
        float duration = CurrentContext().Duration;
        // Unscaled time keeps the video running if the game's time is slowed or stopped. A
        // duration of 0 skips the loop, and with it the division, and closes the window as
        // watched.
        for (double watched = 0; watched < duration; watched += Engine::Time::UnscaledDelta()) {
            if (_progress) _progress->SetValue(static_cast<float>(watched) / duration);
            co_await Engine::NextFrame();
        }
        CloseWindow(true);
    }

    void OnClicked() { CurrentContext().Clicked(); }

    Engine::Ref<Engine::Slider> _progress;
    Engine::Ref<Engine::Button> _picture;
    Engine::Task<> _video;
};

// Banner

void SimulatedAdNetwork::PlaceBanner(const std::string& unit, BannerPosition position) {
    if (!_banner) CreateBanner(unit);
    auto* strip = _banner ? _banner->GetComponentInChildren<Engine::Button>(true) : nullptr;
    if (!strip) return;
    auto& rect = Engine::RectTransform::Of(strip->GetObject());
    // Anchors and pivot get the same vertical value, so the strip lies against the edge of the
    // screen area and its height extends inwards. Horizontal values are kept.
    float edge = position == BannerPosition::Top ? 1 : 0;
    rect.SetAnchors({rect.AnchorMin().x, edge}, {rect.AnchorMax().x, edge});
    rect.SetPivot({rect.Pivot().x, edge});
}

// Only stores the look. The color is applied when the banner is created, so this must be called
// before the first PlaceBanner.
void SimulatedAdNetwork::SetBannerLook(const std::string&, bool isAdaptive, const Engine::Color& background) {
    _isBannerAdaptive = isAdaptive;
    _bannerBackground = background;
}

float SimulatedAdNetwork::BannerHeight() const {
    // Converts density-independent pixels, of which there are 160 per inch: a height of 50 on a
    // screen with 320 dpi gives 100 pixels. If the result is 0, the normal banner height is used.
    float adapted = _isBannerAdaptive ? Settings().AdaptiveBannerHeight * Engine::Screen::Dpi() / 160 : 0;
    return adapted > 0 ? adapted : BannerUtil::GetBannerHeight(BannerSize::Normal);
}

void SimulatedAdNetwork::CreateBanner(const std::string& unit) {
    if (!Settings().Banner) return;
    // The banner becomes a child of the network's object, because BannerStrip looks for the
    // network among its parents.
    _banner = &Engine::Instantiate(*Settings().Banner, &GetObject());
    _banner->SetActive(false);
    auto* strip = _banner->GetComponentInChildren<Engine::Button>(true);
    if (strip) strip->Clicked.AddListener({this, [=, this] { Notify(Kind::Clicked, unit); }});
    if (auto* background = strip ? strip->GetComponent<Engine::Image>() : nullptr) background->SetColor(_bannerBackground);
    _refresh = RefreshBanner(unit);
}

void SimulatedAdNetwork::ShowBanner(const std::string& unit) {
    // Showing a visible banner again does nothing, so its revenue isn't reported twice.
    if (!_banner || _banner->IsActive()) return;
    _banner->SetActive(true);
    Notify(Kind::RevenuePaid, unit);
}

void SimulatedAdNetwork::HideBanner(const std::string&) {
    if (_banner) _banner->SetActive(false);
}

void SimulatedAdNetwork::DestroyBanner(const std::string& unit) {
    // The refresh task loops forever and would go on loading adverts for the removed banner.
    _refresh.Cancel();
    _loaded.erase(unit);
    if (_banner) Engine::Destroy(_banner.Get());
    _banner = nullptr;
}

Engine::Task<> SimulatedAdNetwork::RefreshBanner(std::string unit) {
    for (;;) {
        // Waiting at least 1 second keeps a duration of 0 from turning this into a loop without
        // pauses. The loop also runs while refreshing is off, so that it can be turned on again
        // later.
        co_await Engine::UnscaledSeconds(std::max(Settings().Of(AdFormat::Banner).Duration, 1.0f));
        if (!_bannerRefreshes) continue;
        co_await Fetch(AdFormat::Banner, unit);
        if (_banner && _banner->IsActive()) Notify(Kind::RevenuePaid, unit);
    }
}

// Runs whenever the banner is activated, so a changed look affects the height at the next showing.
// Pixels are divided by the canvas scale: 100 pixels at a scale of 2 are 50 units.
void BannerStrip::OnEnable() {
    Component::OnEnable();
    const Engine::Canvas* canvas = Engine::Canvas::Of(GetObject());
    auto& rect = Engine::RectTransform::Of(GetObject());
    auto* network = GetObject().GetComponentInParent<SimulatedAdNetwork>();
    float pixels = network ? network->BannerHeight() : BannerUtil::GetBannerHeight(BannerSize::Normal);
    float height = pixels / (canvas ? canvas->ScaleFactor() : 1);
    rect.SetSizeDelta({rect.SizeDelta().x, height});
}

// Descriptions

void SimulatedAdFormat::Describe(Engine::TypeBuilder<SimulatedAdFormat>& type) {
    type.Fields<&SimulatedAdFormat::Format, &SimulatedAdFormat::VirtualLoadTime, &SimulatedAdFormat::SimulatedRevenueLimits>();
    type.Field<&SimulatedAdFormat::Duration>().AtLeast(0);
}
void SimulatedAds::Describe(Engine::TypeBuilder<SimulatedAds>& type) {
    using Self = SimulatedAds;
    type.Fields<&Self::NetworkName, &Self::Formats, &Self::RevenueUnit, &Self::Video, &Self::Banner>();
    type.Field<&Self::AdaptiveBannerHeight>().Between(0, 250);
}
void SimulatedAdNetwork::Describe(Engine::TypeBuilder<SimulatedAdNetwork>& type) {
    type.Fields<&SimulatedAdNetwork::_settings, &SimulatedAdNetwork::_trouble>();
}

static const Engine::Described<BannerStrip> described;

}  // namespace Orvo::Adverts
