#include "services/ads/networks/AdUnit.h"

#include "engine/tasks/FrameWaits.h"
#include "framework/core/text/Debug.h"
#include "services/ads/networks/NetworkAdverts.h"

namespace Orvo::Adverts {

// Loading

bool AdUnit::IsLoaded() const { return _next && !_onScreen && _adverts.Network().IsReady(_id); }

void AdUnit::Load() {
    if (_isLoading || _onScreen || IsLoaded()) return;
    _id = _adverts.UnitID(_format);
    _next = nullptr;
    _isLoading = true;
    ++_attempt;
    GiveUpLoading(this, _attempt);
    if (!Engine::Guarded("Loading an advert", [this] { _adverts.Network().Load(_format, _id); })) OnLoadFailed("An error in the network");
}

Engine::Task<> AdUnit::GiveUpLoading(Engine::Ref<AdUnit> self, int attempt) {
    co_await Engine::UnscaledSeconds(LongestLoad);
    if (self && self->_isLoading && self->_attempt == attempt) self->OnLoadFailed("No answer");
}

void AdUnit::OnLoadFailed(const std::string& error) {
    if (!std::exchange(_isLoading, false)) return;
    double pause = std::exp2(std::min(++_failures, 6));
    Debug::LogWarning(fmt::format("[Ads] {} failed to load, will retry in {} seconds. Error: {}", _id, pause, error));
    TryAgain(this, _attempt, pause);
}

Engine::Task<> AdUnit::TryAgain(Engine::Ref<AdUnit> self, int attempt, double seconds) {
    co_await Engine::UnscaledSeconds(seconds);  // unscaled time, because the game is often paused when an advert is needed
    if (self && self->_attempt == attempt) self->Load();
}

// Showing

bool AdUnit::Show(const std::string& location, NetworkAds& kind) {
    if (!IsLoaded()) {
        Load();
        return false;
    }
    static int lastShow = 0;
    int show = ++lastShow;
    _onScreen = show;
    _isDisplayed = false;
    _next->Placement = location;
    _showings[show] = {&kind, location, std::exchange(_next, nullptr)};
    if (_showings.size() > Remembered) _showings.erase(_showings.begin());
    GiveUpShowing(this, show);
    kind.Open();
    if (!Engine::Guarded("Showing an advert", [&] { _adverts.Network().Show(_id, location, show); })) End(show, "An error in the network");
    return true;
}

Engine::Task<> AdUnit::GiveUpShowing(Engine::Ref<AdUnit> self, int show) {
    co_await Engine::UnscaledSeconds(LongestWayToScreen);
    if (self && self->_onScreen == show && !self->_isDisplayed) self->End(show, "It was never displayed");
    co_await Engine::UnscaledSeconds(LongestVideo);
    if (self && self->_onScreen == show) self->End(show, "It never closed");
}

void AdUnit::OnDisplayed(int show) {
    if (_onScreen != show || std::exchange(_isDisplayed, true)) return;
    Showing showing = _showings[show];
    if (showing.kind) showing.kind->NotifySeen(showing.location, showing.ad);
}

void AdUnit::Pay(int show) {
    auto found = _showings.find(show);
    if (found == _showings.end() || std::exchange(found->second.isPaid, true)) return;
    Showing showing = found->second;
    if (showing.kind) showing.kind->Signals.Completed.Dispatch(showing.location, showing.ad);
}

void AdUnit::End(int show, const std::string& error) {
    if (_onScreen != show) return;
    if (error.empty()) OnDisplayed(show);  // some networks report the end of a showing, but not its start
    _onScreen = 0;
    Showing showing = _showings[show];
    if (!error.empty()) {
        Debug::LogWarning(fmt::format("[Ads] {} for '{}' wasn't shown: {}\n{}", _id, showing.location, error, showing.ad->PrintInfo("\n")));
        if (showing.kind) showing.kind->Signals.FailedToDisplay.Dispatch(showing.location, showing.ad);
    } else if (showing.kind && showing.kind->Type() == AdType::RewardedInterstitial) {
        Pay(show);  // rewarded interstitials have no separate report of the reward
    }
    if (showing.kind) showing.kind->Close(showing.location, showing.ad);
    _adverts.NotifyLoadedChange(_format);
    if (_adverts.AutoLoad()) Load();
}

void AdUnit::NotifyRevenueOrClick(const AdEvent& event) {
    auto found = _showings.find(event.Show);
    if (found == _showings.end() || !found->second.kind) return;
    Showing showing = found->second;
    AdSignals& signals = showing.kind->Signals;
    if (event.What == AdEvent::Kind::Clicked) return signals.Clicked.Dispatch(showing.location, showing.ad);
    showing.ad->Revenue = _adverts.InDollars(event.Ad.Revenue);
    signals.RevenuePaid.Dispatch(showing.location, showing.ad);
}

void AdUnit::Handle(const AdEvent& event) {
    switch (event.What) {
        case AdEvent::Kind::Loaded:
            _isLoading = false;
            _failures = 0;
            _next = std::make_shared<AdInfo>(event.Ad);
            _next->Revenue = _adverts.InDollars(event.Ad.Revenue);
            return _adverts.NotifyLoadedChange(_format);
        case AdEvent::Kind::LoadFailed: return OnLoadFailed(event.Error);
        case AdEvent::Kind::Displayed: return OnDisplayed(event.Show);
        case AdEvent::Kind::DisplayFailed: return End(event.Show, event.Error.empty() ? "No reason given" : event.Error);
        case AdEvent::Kind::RewardEarned: return Pay(event.Show);
        case AdEvent::Kind::Hidden: return End(event.Show, "");
        case AdEvent::Kind::RevenuePaid:
        case AdEvent::Kind::Clicked: return NotifyRevenueOrClick(event);
        case AdEvent::Kind::Initialized: return;
    }
}

}  // namespace Orvo::Adverts
