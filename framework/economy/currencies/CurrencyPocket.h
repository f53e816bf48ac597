#pragma once

#include <optional>

#include "engine/math/Vector.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/time/DateTime.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/saving/DirtyFlag.h"

namespace Orvo::Currencies {

class CurrencyPocket;
class Wallet;

struct CurrencyChange {
    double ChangeDelta = 0;  // negative if currency was spent
    double CurrentValue = 0;
    double Counted = 0;  // the part of ChangeDelta that statistics count as earned or spent
};
using CurrencySignal = Utils::SafeSignal<CurrencyPocket&, const CurrencyChange&>;

// Delays all currency change events while an instance exists. The events are sent in order when the last instance is destroyed, so that listeners
// can't interrupt related changes.
class DelayedCurrencyEvents {
public:
    DelayedCurrencyEvents();
    DelayedCurrencyEvents(const DelayedCurrencyEvents&) = delete;
    ~DelayedCurrencyEvents();

    // Count returns the number of delayed events. Forget removes the events from index `from` up to, but not including, index `to`, so that they are
    // never sent. Both indices are earlier results of Count.
    static std::size_t Count();
    static void Forget(std::size_t from, std::size_t to);
};

// While an instance exists, currency changes don't count as earned or spent. Used when another save is loaded, and for prices that may still be
// refunded. CurrencyPocket::CountSpent counts such a price once it is final.
class UncountedChanges {
public:
    UncountedChanges();
    UncountedChanges(const UncountedChanges&) = delete;
    ~UncountedChanges();
};

// A change that is already part of the pocket's value, but not yet of its displayed value. The displayed value is updated only once: when the change
// is applied, when its fly-in animation ends, or when the last reference to this entry is released. So an interrupted animation can't leave a wrong
// value on the screen.
class CurrencyPocketChangeEntry {
public:
    // If pocket is null, the entry is invalid and changes nothing. Wallets return an invalid entry if they can't hold the currency. If isOwned is
    // false, releasing the entry doesn't update the displayed value.
    explicit CurrencyPocketChangeEntry(CurrencyPocket* pocket = nullptr, const CurrencyChange& change = {}, bool isOwned = true);
    // Combines two changes of the same pocket into one animation. A change that is already displayed is left out.
    CurrencyPocketChangeEntry(std::shared_ptr<CurrencyPocketChangeEntry> first, std::shared_ptr<CurrencyPocketChangeEntry> second);
    CurrencyPocketChangeEntry(const CurrencyPocketChangeEntry&) = delete;
    ~CurrencyPocketChangeEntry();

    CurrencyPocket* Pocket() const { return _pocket.Get(); }
    const CurrencyChange& Change() const { return _change; }
    // Returns true while the change still has to be added to the displayed value. Returns false for an entry without a pocket.
    bool IsValid() const;

    void ApplyToDisplayValue();

private:
    Engine::Ref<CurrencyPocket> _pocket;
    CurrencyChange _change;
    bool _isOwned = false;
    std::vector<std::shared_ptr<CurrencyPocketChangeEntry>> _parts;
};
using CurrencyUpdate = std::shared_ptr<CurrencyPocketChangeEntry>;

// Animates changes of a currency, and applies each update when its animation ends.
class ICurrencyFlyIn {
public:
    virtual ~ICurrencyFlyIn() = default;
    // Starts the animation at the position `from` on the topmost UI canvas, or at a default position if `from` is empty. Returns false if the change
    // can't be animated now.
    virtual bool TryAnimate(CurrencyUpdate update, std::optional<Engine::Vector3> from, float delay) = 0;
};

// The amount of one currency in a wallet. The displayed value follows the real value immediately, or after an animation.
class CurrencyPocket : public Engine::Tracked {
public:
    using DirtyFlag = Saving::DirtyFlag;

    CurrencyPocket(Wallet& wallet, ABaseCurrencyDefinition& definition, double value);

    ABaseCurrencyDefinition& Definition() const { return *_definition; }
    Wallet& Owner() const { return _wallet; }

    int Value() const { return Amount().Value(); }
    double ExactValue() const { return _value; }
    CurrencyAmount Amount() const { return {_definition.Get(), _value}; }
    int DisplayValue() const { return DisplayAmount().Value(); }
    double ExactDisplayValue() const { return std::max(0.0, _value - _hidden); }
    CurrencyAmount DisplayAmount() const { return {_definition.Get(), ExactDisplayValue()}; }

    // Set and Add clamp the new value between 0 and the highest valid amount, and return the actual change.
    double Set(double value, DirtyFlag flag);
    double Add(double amount, DirtyFlag flag) { return Set(_value + amount, flag); }
    // Adds the amount without changing the displayed value. Apply the returned update to show it.
    CurrencyUpdate AddSilent(double amount, DirtyFlag flag);
    void AddToDisplayValue(double amount);
    void CountSpent(double amount);

    CurrencySignal SignalOnCurrencyChange;
    CurrencySignal SignalOnCurrencyDisplayValueChange;

    // Adds a fly-in, which animates changes of this currency. The fly-in that was added last is tried first. If it can't animate a change, the one
    // that was added before it is tried, and so on.
    void AddFlyIn(ICurrencyFlyIn& flyIn);
    void RemoveFlyIn(ICurrencyFlyIn& flyIn);
    bool TryAnimate(const CurrencyUpdate& update, std::optional<Engine::Vector3> from, float delay);

protected:
    virtual void OnValueChanged() {}
    void Save(DirtyFlag flag) const;

private:
    friend class DelayedCurrencyEvents;
    void Notify(const CurrencyChange& change, const CurrencyChange& shown);
    double Limited(double value) const;
    void Change(double value, double hidden, DirtyFlag flag);

    Wallet& _wallet;
    Engine::Ref<ABaseCurrencyDefinition> _definition;
    double _value;
    double _hidden = 0;  // the part of the value that isn't displayed yet
    std::vector<Engine::Ref<ICurrencyFlyIn>> _flyIns;
};

// A pocket that regenerates. The gain is calculated from the start time of the current increment, so that it also covers the time while the game
// was closed.
class RegenCurrencyPocket : public CurrencyPocket {
public:
    RegenCurrencyPocket(Wallet& wallet, CurrencyDefinitionRegenInt& definition, double value, std::optional<DateTime> since);

    // Adds all increments that are due.
    void Regenerate();
    // Completes the current increment immediately.
    void ForceRegenerate();
    bool IsRegenerating() const { return _since.has_value(); }
    std::optional<DateTime> Since() const { return _since; }
    // Replaces the amount by `value`, and the start time of the current increment by `since`. Both are from another save. Increments that are already
    // due are added in the next frame.
    void TakeOver(double value, std::optional<DateTime> since);
    TimeSpan TimeToNext() const;  // zero if the currency isn't regenerating

protected:
    void OnValueChanged() override { StartOrStop(); }

private:
    void StartOrStop();

    CurrencyDefinitionRegenInt& _regen;
    std::optional<DateTime> _since;
};

// Animates a gain from its source to the currency counter. Without a counter, the displayed value is updated immediately.
namespace CurrencyPocketExtensionMethods {

void Animate(const CurrencyUpdate& update, std::optional<Engine::Vector3> from = {}, float delay = 0);
void Animate(const CurrencyUpdate& update, const Engine::Transform* from, float delay = 0);
// Animates a gain that starts at a position on the screen. The position is converted to the topmost UI canvas, on which the animation is played.
void AnimateFromScreenPos(const CurrencyUpdate& update, const Engine::Vector3& screenPosition, bool clampToZPlane = true, float delay = 0);

}  // namespace CurrencyPocketExtensionMethods

}  // namespace Orvo::Currencies
