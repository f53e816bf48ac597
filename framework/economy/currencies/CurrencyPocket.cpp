/*
 * Keeps the real value of a currency together with the part that isn't displayed yet, and tells
 * listeners when the value or the display changes. Set, AddSilent and AddToDisplayValue end in
 * Change, which stores the numbers, saves, and then notifies at once or queues the event while a
 * delay is active. AddSilent returns an entry that later passes the hidden part to the display.
 * The queue and both scope counters are shared by all pockets.
 */
#include "framework/economy/currencies/CurrencyPocket.h"

#include "engine/objects/Transform.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/economy/currencies/Wallet.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::Currencies {

namespace {

struct DelayedEvent {
    Engine::Ref<CurrencyPocket> pocket;
    CurrencyChange change, shown;
};
std::vector<DelayedEvent> delayedEvents;
int delayCount = 0;
int uncountedScopes = 0;

}  // namespace

CurrencyPocketChangeEntry::CurrencyPocketChangeEntry(CurrencyPocket* pocket, const CurrencyChange& change, bool isOwned)
    : _pocket(pocket), _change(change), _isOwned(isOwned) {}

CurrencyPocketChangeEntry::CurrencyPocketChangeEntry(CurrencyUpdate first, CurrencyUpdate second) {
    // Neither argument may be null. A change of +10 to 110 and one of +5 to 115 give a ChangeDelta
    // of 15 and a CurrentValue of 115. _isOwned stays false, because the parts handle their own
    // release.
    for (CurrencyUpdate& part : std::array{std::move(first), std::move(second)}) {
        if (!part->IsValid()) continue;
        _pocket = part->Pocket();
        _change.CurrentValue = _parts.empty() ? part->_change.CurrentValue : _change.CurrentValue + part->_change.ChangeDelta;
        _change.ChangeDelta += part->_change.ChangeDelta;
        _parts.push_back(std::move(part));
    }
}

CurrencyPocketChangeEntry::~CurrencyPocketChangeEntry() {
    if (_isOwned) ApplyToDisplayValue();
}

bool CurrencyPocketChangeEntry::IsValid() const {
    if (_parts.empty()) return Pocket() != nullptr;
    return std::ranges::any_of(_parts, &CurrencyPocketChangeEntry::IsValid, &CurrencyUpdate::operator*);
}

void CurrencyPocketChangeEntry::ApplyToDisplayValue() {
    for (const CurrencyUpdate& part : _parts) part->ApplyToDisplayValue();
    // Clears the pocket before the display changes, so that a second call, even from a listener,
    // adds nothing. A combined entry adds nothing itself, because its parts have just done so.
    CurrencyPocket* pocket = std::exchange(_pocket, nullptr).Get();
    if (pocket && _parts.empty()) pocket->AddToDisplayValue(_change.ChangeDelta);
}

// _definition must stay declared before _value, because Limited reads it during construction.
CurrencyPocket::CurrencyPocket(Wallet& wallet, ABaseCurrencyDefinition& definition, double value)
    : _wallet(wallet), _definition(&definition), _value(Limited(value)) {}

double CurrencyPocket::Limited(double value) const { return std::max(0.0, CurrencyAmount(_definition.Get(), value).ExactValue()); }

double CurrencyPocket::Set(double value, DirtyFlag flag) {
    double before = _value;
    value = Limited(value);
    Change(value, _hidden, flag);
    // Uses the local value, because a listener may already have changed _value again. With 30
    // owned, Set(-20) stores 0 and returns -30.
    return value - before;
}

CurrencyUpdate CurrencyPocket::AddSilent(double amount, DirtyFlag flag) {
    double after = Limited(_value + amount);
    // Holds the change after clamping, so that the entry can't show more than was really added.
    // Adding 20 to 100 gives a value of 120 with 20 hidden, so the display stays at 100.
    CurrencyChange change{after - _value, after};
    auto update = std::make_shared<CurrencyPocketChangeEntry>(this, change);
    Change(after, _hidden + change.ChangeDelta, flag);
    return update;
}

void CurrencyPocket::AddToDisplayValue(double amount) { Change(_value, _hidden - amount, DirtyFlag::NoChange); }

// Updates the value and the save before any listener is notified. Exceptions of listeners are logged, so that they can't interrupt a payment.
void CurrencyPocket::Change(double value, double hidden, DirtyFlag flag) {
    double shownBefore = ExactDisplayValue();
    double delta = value - _value;
    CurrencyChange change{delta, value, uncountedScopes > 0 ? 0 : delta};
    _value = value;
    _hidden = hidden;
    CurrencyChange shown{ExactDisplayValue() - shownBefore, ExactDisplayValue()};

    if (change.ChangeDelta != 0) {
        // Must run between storing the value and saving. A regenerating pocket decides here, from
        // the new value, whether its timer runs, and Save then writes that start time.
        OnValueChanged();
        Save(flag);
    }
    if (delayCount == 0) Notify(change, shown);
    else delayedEvents.push_back({this, change, shown});
}

// The change is 0 and only Counted is set, so neither the balance nor the display moves.
void CurrencyPocket::CountSpent(double amount) { Notify({0, _value, -amount}, {}); }

void CurrencyPocket::Notify(const CurrencyChange& change, const CurrencyChange& shown) {
    // A listener may destroy this pocket, so self is checked after a dispatch before members are
    // used again.
    Engine::Ref<CurrencyPocket> self(this);
    Engine::Ref<Wallet> wallet(&_wallet);
    if (change.ChangeDelta != 0 || change.Counted != 0) {
        SignalOnCurrencyChange.Dispatch(*this, change);
        if (self) wallet->SignalOnCurrencyChange.Dispatch(*this, change);
    }
    if (shown.ChangeDelta == 0 || !self) return;
    SignalOnCurrencyDisplayValueChange.Dispatch(*this, shown);
    if (self) wallet->SignalOnCurrencyDisplayValueChange.Dispatch(*this, shown);
}

UncountedChanges::UncountedChanges() { ++uncountedScopes; }
UncountedChanges::~UncountedChanges() { --uncountedScopes; }

DelayedCurrencyEvents::DelayedCurrencyEvents() { ++delayCount; }

DelayedCurrencyEvents::~DelayedCurrencyEvents() {
    if (--delayCount > 0) return;
    // Takes the events out of the shared list first, because listeners may change currencies and
    // start a new delay during the loop.
    for (const DelayedEvent& event : std::exchange(delayedEvents, {})) {
        if (event.pocket) event.pocket->Notify(event.change, event.shown);
    }
}

std::size_t DelayedCurrencyEvents::Count() { return delayedEvents.size(); }
// Drops only notifications; values and saves stay changed. Forget(2, 5) removes events 2 to 4, and
// event 5 moves to index 2.
void DelayedCurrencyEvents::Forget(std::size_t from, std::size_t to) {
    delayedEvents.erase(delayedEvents.begin() + from, delayedEvents.begin() + to);
}

void CurrencyPocket::Save(DirtyFlag flag) const { _wallet.Save(*this, flag); }

void CurrencyPocket::AddFlyIn(ICurrencyFlyIn& flyIn) {
    RemoveFlyIn(flyIn);
    _flyIns.emplace_back(&flyIn);
}

void CurrencyPocket::RemoveFlyIn(ICurrencyFlyIn& flyIn) {
    std::erase_if(_flyIns, [&](const auto& candidate) { return !candidate || candidate == &flyIn; });
}

bool CurrencyPocket::TryAnimate(const CurrencyUpdate& update, std::optional<Engine::Vector3> from, float delay) {
    // Iterates over a copy, so that a fly-in can add or remove fly-ins while it is being asked.
    auto flyIns = _flyIns;
    return std::any_of(flyIns.rbegin(), flyIns.rend(), [&](const auto& flyIn) { return flyIn && flyIn->TryAnimate(update, from, delay); });
}

RegenCurrencyPocket::RegenCurrencyPocket(Wallet& wallet, CurrencyDefinitionRegenInt& definition, double value, std::optional<DateTime> since)
    : CurrencyPocket(wallet, definition, value), _regen(definition), _since(since) {
    StartOrStop();
}

void RegenCurrencyPocket::TakeOver(double value, std::optional<DateTime> since) {
    // Comes before Set, which saves the start time along with the value and would otherwise write
    // the old one.
    _since = since;
    Set(value, DirtyFlag::NoChange);
}

void RegenCurrencyPocket::StartOrStop() {
    // Regenerate divides by the interval, so there must be no start time if the interval is 0 or
    // less. A start time that is already running is kept, so spending more doesn't lose progress.
    if (ExactValue() >= _regen.RegenMax() || _regen.RegenInterval() <= TimeSpan::zero()) _since.reset();
    else if (!_since) _since = DateTime::UtcNow();
}

void RegenCurrencyPocket::Regenerate() {
    std::optional<DateTime> before = _since;
    StartOrStop();
    DateTime now = DateTime::UtcNow();
    // If the clock was set back, restarts the current increment. Otherwise the player would wait until the clock reaches the old time.
    if (_since && now < *_since) _since = now;
    std::int64_t due = _since ? (now - *_since) / _regen.RegenInterval() : 0;
    // With an interval of 10 minutes, a start at 12:00 and a current time of 12:25, due is 2 and
    // the start moves to 12:20, so the remaining 5 minutes still count. The start moves before
    // Add, because Add saves it.
    if (due > 0) {
        *_since = *_since + _regen.RegenInterval() * due;
        double missingAmount = _regen.RegenMax() - ExactValue();
        Add(std::min(missingAmount, static_cast<double>(due) * _regen.RegenIncrement()), DirtyFlag::OnApplicationPause);
    } else if (_since != before) {
        Save(DirtyFlag::OnApplicationPause);
    }
}

void RegenCurrencyPocket::ForceRegenerate() {
    if (!_since) return;
    // Makes exactly one increment due. The next one starts from now, and the progress of the
    // current one is dropped.
    _since = DateTime::UtcNow() - _regen.RegenInterval();
    Regenerate();
}

TimeSpan RegenCurrencyPocket::TimeToNext() const {
    if (!_since) return {};
    // An overdue increment gives zero, and a clock that was set back gives no more than one
    // interval.
    return std::clamp(_regen.RegenInterval() - (DateTime::UtcNow() - *_since), TimeSpan::zero(), _regen.RegenInterval());
}

void CurrencyPocketExtensionMethods::Animate(const CurrencyUpdate& update, std::optional<Engine::Vector3> from, float delay) {
    if (!update || !update->IsValid()) return;
    if (!update->Pocket()->TryAnimate(update, from, delay)) update->ApplyToDisplayValue();
}

void CurrencyPocketExtensionMethods::Animate(const CurrencyUpdate& update, const Engine::Transform* from, float delay) {
    Animate(update, from ? std::optional(from->Position()) : std::nullopt, delay);
}

void CurrencyPocketExtensionMethods::AnimateFromScreenPos(const CurrencyUpdate& update, const Engine::Vector3& screenPosition, bool clampToZPlane,
                                                          float delay) {
    auto* windows = Core::AGame::Service<View::WindowManager>();
    if (windows) Animate(update, windows->TransformScreenPositionToTopUI(screenPosition, clampToZPlane), delay);
    else Animate(update, std::nullopt, delay);
}

}  // namespace Orvo::Currencies
