/*
 * Runs the cycle of one ad unit: load, show, end and load again. Requests go out through the
 * network, and its answers come back through Handle, which passes them to the private steps. The
 * attempt number identifies a load and the showing number a showing, so that old timers and
 * repeated events are ignored. If the network stays silent, timers take the same paths as a
 * reported failure.
 */
#include "services/ads/networks/AdUnit.h"

#include "engine/tasks/FrameWaits.h"
#include "framework/core/text/Debug.h"
#include "services/ads/networks/NetworkAdverts.h"

namespace Orvo::Adverts {

// Loading

bool AdUnit::IsLoaded() const { return _next && !_visibleShowing && _adverts.Network().IsReady(_id); }

void AdUnit::Load() {
    if (_isLoading || _visibleShowing || IsLoaded()) return;
    // Read again for each load, because the ID can change while the game runs.
    _id = _adverts.UnitID(_format);
    _next = nullptr;
    _isLoading = true;
    ++_attempt;
    // The timer remembers this attempt's number. If a newer load has started when it fires, the
    // numbers differ and it does nothing.
    FailIfLoadingTooLong(this, _attempt);
    if (!Engine::Guarded("Loading an advert", [this] { _adverts.Network().Load(_format, _id); })) OnLoadFailed("An error in the network");
}

Engine::Task<> AdUnit::FailIfLoadingTooLong(Engine::Ref<AdUnit> self, int attempt) {
    co_await Engine::UnscaledSeconds(MaxLoadSeconds);
    if (self && self->_isLoading && self->_attempt == attempt) self->OnLoadFailed("No answer");
}

void AdUnit::OnLoadFailed(const std::string& error) {
    // Only the first failure of a load counts. If the timer has already given up, a late report
    // from the network doesn't plan a second retry.
    if (!std::exchange(_isLoading, false)) return;
    // The pause doubles with each failure in a row: 2 seconds after the first, 4 after the second,
    // and 64 from the sixth on.
    double pause = std::exp2(std::min(++_failures, 6));
    bool willRetry = _adverts.TryLoadOnFailedShowRequest(_format);
    std::string next = willRetry ? fmt::format("will retry in {} seconds", pause) : "won't retry";
    Debug::LogWarning(fmt::format("[Ads] {} failed to load, {}. Error: {}", _id, next, error));
    if (willRetry) LoadLater(this, _attempt, pause);
}

Engine::Task<> AdUnit::LoadLater(Engine::Ref<AdUnit> self, int attempt, double seconds) {
    co_await Engine::UnscaledSeconds(seconds);  // unscaled time, because the game is often paused when an advert is needed
    // If another load was started during the pause, it has raised _attempt, and this retry is
    // dropped.
    if (self && self->_attempt == attempt) self->Load();
}

// Showing

bool AdUnit::Show(const std::string& location, NetworkAds& kind) {
    if (!IsLoaded()) {
        if (_adverts.TryLoadOnFailedShowRequest(_format)) Load();
        return false;
    }
    // All ad units share this counter, because an event with a showing number is passed to each of
    // them and must match only one. It starts at 1, as 0 means that nothing is visible.
    static int lastShow = 0;
    int showingNumber = ++lastShow;
    _visibleShowing = showingNumber;
    _isDisplayed = false;
    _next->Placement = location;
    _showings[showingNumber] = {&kind, location, std::exchange(_next, nullptr)};
    // The map is sorted by number, so the first entry is the oldest. The 21st showing removes the
    // first.
    if (_showings.size() > MaxStoredShowings) _showings.erase(_showings.begin());
    EndIfShowingTooLong(this, showingNumber);
    kind.OnShowingRequested();
    // End needs the stored showing and its number, so both are set before the network is called.
    if (!Engine::Guarded("Showing an advert", [&] { _adverts.Network().Show(_id, location, showingNumber); }))
        End(showingNumber, "An error in the network");
    // True means that the showing was requested, even if it has just failed. Failures are reported
    // through FailedToDisplay.
    return true;
}

Engine::Task<> AdUnit::EndIfShowingTooLong(Engine::Ref<AdUnit> self, int showingNumber) {
    co_await Engine::UnscaledSeconds(MaxSecondsUntilDisplayed);
    if (self && self->_visibleShowing == showingNumber && !self->_isDisplayed) self->End(showingNumber, "It was never displayed");
    // This wait follows the first one, so a showing that was displayed but never closed is ended
    // about 310 seconds after the request.
    co_await Engine::UnscaledSeconds(MaxVideoSeconds);
    if (self && self->_visibleShowing == showingNumber) self->End(showingNumber, "It never closed");
}

void AdUnit::OnDisplayed(int showingNumber) {
    if (_visibleShowing != showingNumber || std::exchange(_isDisplayed, true)) return;
    Showing showing = _showings[showingNumber];
    if (showing.kind) showing.kind->OnShowingDisplayed(showing.location, showing.ad);
}

void AdUnit::GrantReward(int showingNumber) {
    auto found = _showings.find(showingNumber);
    // Ended showings are still found here, so a late reward is granted. isPaid stops a second one
    // for the same showing.
    if (found == _showings.end() || std::exchange(found->second.isPaid, true)) return;
    // Works on a copy, so that a listener that causes _showings to change can't invalidate it.
    Showing showing = found->second;
    if (showing.kind) showing.kind->Signals.Completed.Dispatch(showing.location, showing.ad);
}

void AdUnit::End(int showingNumber, const std::string& error) {
    if (_visibleShowing != showingNumber) return;
    // Must come before _visibleShowing is reset, because OnDisplayed ignores showings that aren't
    // the visible one.
    if (error.empty()) OnDisplayed(showingNumber);  // some networks report the end of a showing, but not its start
    // Reset before any signal of the end is dispatched, so a repeated end is ignored and a
    // listener can already load the next advert.
    _visibleShowing = 0;
    Showing showing = _showings[showingNumber];
    if (!error.empty()) {
        Debug::LogWarning(fmt::format("[Ads] {} for '{}' wasn't shown: {}\n{}", _id, showing.location, error, showing.ad->PrintInfo("\n")));
        if (showing.kind) showing.kind->Signals.FailedToDisplay.Dispatch(showing.location, showing.ad);
    } else if (showing.kind && showing.kind->Type() == AdType::RewardedInterstitial) {
        GrantReward(showingNumber);  // rewarded interstitials have no separate report of the reward
    }
    if (showing.kind) showing.kind->OnShowingEnded(showing.location, showing.ad);
    _adverts.NotifyLoadedChange(_format);
    if (_adverts.AutoLoad(_format)) Load();
}

void AdUnit::NotifyRevenueOrClick(const AdEvent& event) {
    auto found = _showings.find(event.Show);
    if (found == _showings.end() || !found->second.kind) return;
    Showing showing = found->second;
    AdSignals& signals = showing.kind->Signals;
    if (event.What == AdEvent::Kind::Clicked) return signals.Clicked.Dispatch(showing.location, showing.ad);
    // The AdInfo is shared, so whoever kept it from an earlier signal of this showing also sees
    // the new revenue.
    showing.ad->Revenue = _adverts.ToDollars(event.Ad.Revenue);
    signals.RevenuePaid.Dispatch(showing.location, showing.ad);
}

void AdUnit::Handle(const AdEvent& event) {
    switch (event.What) {
        case AdEvent::Kind::Loaded:
            _isLoading = false;
            _failures = 0;
            _next = std::make_shared<AdInfo>(event.Ad);
            _next->Revenue = _adverts.ToDollars(event.Ad.Revenue);
            return _adverts.NotifyLoadedChange(_format);
        case AdEvent::Kind::LoadFailed: return OnLoadFailed(event.Error);
        case AdEvent::Kind::Displayed: return OnDisplayed(event.Show);
        // End takes an empty error as a normal end, which could grant a reward. A failure without
        // a reason therefore needs a text.
        case AdEvent::Kind::DisplayFailed: return End(event.Show, event.Error.empty() ? "No reason given" : event.Error);
        case AdEvent::Kind::RewardEarned: return GrantReward(event.Show);
        case AdEvent::Kind::Hidden: return End(event.Show, "");
        case AdEvent::Kind::RevenuePaid:
        case AdEvent::Kind::Clicked: return NotifyRevenueOrClick(event);
        case AdEvent::Kind::Initialized: return;
    }
}

}  // namespace Orvo::Adverts
