#pragma once

#include <optional>

#include "engine/math/Vector.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/time/DateTime.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/saving/DirtyFlag.h"

namespace Engine {
class Transform;
}

namespace Orvo::Currencies {

class CurrencyPocket;
class Wallet;

struct CurrencyChange {
    double ChangeDelta = 0;  // below 0 for what was spent
    double CurrentValue = 0;
    double Counted = 0;  // so much of it was earned or spent, for whoever counts that
};
using CurrencySignal = Utils::SafeSignal<CurrencyPocket&, const CurrencyChange&>;

// What happens in wallets while one of these lasts is heard of when the last one ends, change by change. So nobody comes between
// things that belong together.
class HeldCurrencyNews {
public:
    HeldCurrencyNews();
    HeldCurrencyNews(const HeldCurrencyNews&) = delete;
    ~HeldCurrencyNews();

    // How many changes wait to be told. Nobody will ever hear of those between two such counts.
    static std::size_t Count();
    static void Forget(std::size_t from, std::size_t to);
};

// What changes while one of these lasts was neither earned nor spent, such as when pockets take over another save. Nor is a price that may yet be
// given back; when it no longer is, CurrencyPocket::CountSpent says so.
class UncountedChanges {
public:
    UncountedChanges();
    UncountedChanges(const UncountedChanges&) = delete;
    ~UncountedChanges();
};

// Something that a pocket has already and that its displays don't show yet. They do so once: when this is applied, when its
// fly-in lands, or when nobody remembers it any more. So the player never sees less than he has for longer than a show lasts.
class CurrencyPocketChangeEntry {
public:
    // Without a pocket it is invalid: no wallet could hold that currency. What isn't owned may as well never be shown.
    explicit CurrencyPocketChangeEntry(CurrencyPocket* pocket = nullptr, const CurrencyChange& change = {}, bool isOwned = true);
    // One show for two changes of the same pocket.
    CurrencyPocketChangeEntry(std::shared_ptr<CurrencyPocketChangeEntry> first, std::shared_ptr<CurrencyPocketChangeEntry> second);
    CurrencyPocketChangeEntry(const CurrencyPocketChangeEntry&) = delete;
    ~CurrencyPocketChangeEntry();

    CurrencyPocket* Pocket() const { return _pocket.Get(); }
    const CurrencyChange& Change() const { return _change; }
    // False once it has been shown.
    bool IsValid() const;

    void ApplyToDisplayValue();

private:
    Engine::Ref<CurrencyPocket> _pocket;
    CurrencyChange _change;
    bool _isOwned = false;
    std::vector<std::shared_ptr<CurrencyPocketChangeEntry>> _parts;
};
using CurrencyUpdate = std::shared_ptr<CurrencyPocketChangeEntry>;

// Shows changes as they fly in. It applies the update when that has landed.
class ICurrencyFlyIn {
public:
    virtual ~ICurrencyFlyIn() = default;
    // From a place on the canvas above all windows, or from wherever it likes. False when it can't show it now.
    virtual bool TryAnimate(CurrencyUpdate update, std::optional<Engine::Vector3> from, float delay) = 0;
};

// What a wallet holds of one currency. The displayed value follows the real one, at once or when the show is over.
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

    // These stop at 0 and at the largest number, and tell what has really changed.
    double Set(double value, DirtyFlag flag);
    double Add(double amount, DirtyFlag flag) { return Set(_value + amount, flag); }
    // The display still has to follow.
    CurrencyUpdate AddSilent(double amount, DirtyFlag flag);
    void AddToDisplayValue(double amount);
    void CountSpent(double amount);

    CurrencySignal SignalOnCurrencyChange;
    CurrencySignal SignalOnCurrencyDisplayValueChange;

    // The newest one that can show a change does.
    void AddFlyIn(ICurrencyFlyIn& flyIn);
    void RemoveFlyIn(ICurrencyFlyIn& flyIn);
    bool TryAnimate(const CurrencyUpdate& update, std::optional<Engine::Vector3> from, float delay);

protected:
    virtual void OnValueChanged() {}
    void Save(DirtyFlag flag) const;

private:
    friend class HeldCurrencyNews;
    void Tell(const CurrencyChange& change, const CurrencyChange& shown);
    double Limited(double value) const;
    void Change(double value, double hidden, DirtyFlag flag);

    Wallet& _wallet;
    Engine::Ref<ABaseCurrencyDefinition> _definition;
    double _value;
    double _hidden = 0;  // so much of the value isn't shown yet
    std::vector<Engine::Ref<ICurrencyFlyIn>> _flyIns;
};

// One that fills up by itself. What has grown is computed from the moment when the running increment began, so it doesn't
// matter whether the game was open.
class RegenCurrencyPocket : public CurrencyPocket {
public:
    RegenCurrencyPocket(Wallet& wallet, CurrencyDefinitionRegenInt& definition, double value, std::optional<DateTime> since);

    // Adds what has fallen due.
    void Regenerate();
    // The running increment is due now.
    void ForceRegenerate();
    bool IsRegenerating() const { return _since.has_value(); }
    std::optional<DateTime> Since() const { return _since; }
    // As another save has it. What has grown there since comes with the next frame.
    void TakeOver(double value, std::optional<DateTime> since);
    TimeSpan TimeToNext() const;  // zero while it doesn't grow

protected:
    void OnValueChanged() override { StartOrStop(); }

private:
    void StartOrStop();

    CurrencyDefinitionRegenInt& _regen;
    std::optional<DateTime> _since;
};

// Shows what a pocket has gained, from where it was found.
class CurrencyPocketExtensionMethods {
public:
    static void Animate(const CurrencyUpdate& update, std::optional<Engine::Vector3> from = {}, float delay = 0);
    static void Animate(const CurrencyUpdate& update, const Engine::Transform* from, float delay = 0);
    // From where it is seen on the screen.
    static void AnimateFromScreenPos(const CurrencyUpdate& update, const Engine::Vector3& screenPosition, bool clampToZPlane = true,
                                     float delay = 0);
};

}  // namespace Orvo::Currencies
