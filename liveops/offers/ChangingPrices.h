#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/game/Subscriptions.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "game/meta/Fwd.h"

// Parts of a price that change over time. They are added to the offer's pricing.
namespace Orvo::UniversalOffers {

class AChangingPrice : public Engine::Tracked {
public:
    virtual ~AChangingPrice() = default;
    virtual Currencies::CurrencyAmount Price() const = 0;
    // Returns how often the price can still be paid, and the maximum. Returns nullopt if this price has no limit.
    virtual std::optional<std::pair<int, int>> Uses() const { return std::nullopt; }
    Engine::Signal<> Changed;

    // Only the offer that has this price calls the following functions.
    virtual void Enable() = 0;
    void Disable() { _subscriptions.End(); }
    virtual void OnPeriodOver() {}

protected:
    Core::Subscriptions _subscriptions;
};

// A price in a currency that regenerates. The available amount limits how often the offer can be bought.
class RegenCurrencyPrice : public AChangingPrice {
public:
    static void Describe(Engine::TypeBuilder<RegenCurrencyPrice>& type);
    RegenCurrencyPrice() = default;
    RegenCurrencyPrice(Currencies::CurrencyDefinitionRegenInt* currency, int amount) : _currency(currency), _amount(amount) {}
    Currencies::CurrencyAmount Price() const override { return {_currency.Get(), static_cast<double>(_amount)}; }
    std::optional<std::pair<int, int>> Uses() const override;
    void Enable() override;
    // Grants the next regenerated amount at once, and removes bonuses from the currency's maximum.
    void OnPeriodOver() override;

private:
    Currencies::CurrencyPocket* Pocket() const;
    void OnCurrencyChanged(Currencies::CurrencyPocket&, const Currencies::CurrencyChange&) { Changed.Dispatch(); }

    Engine::Ref<Currencies::CurrencyDefinitionRegenInt> _currency;  // the currency to pay with
    int _amount = 1;                                                // the price of one purchase
};

enum class PricedStage { Current, HighestCompleted };

// A price that is equal to the energy cost of a stage, so that the offer keeps its value while the player advances.
class StageEnergyPrice : public AChangingPrice {
public:
    static void Describe(Engine::TypeBuilder<StageEnergyPrice>& type);
    StageEnergyPrice() = default;
    explicit StageEnergyPrice(Currencies::ABaseCurrencyDefinition* currency) : _currency(currency) {}
    Currencies::CurrencyAmount Price() const override;
    void Enable() override;

private:
    void OnWorld(Entities::WorldProgress::WorldManager& world);
    void OnStageChanged() { Changed.Dispatch(); }

    Engine::Ref<Currencies::ABaseCurrencyDefinition> _currency;  // the currency to pay with, usually energy
    PricedStage _stage = PricedStage::Current;                   // the stage whose energy cost is used
    int _multiplier = 1;                                         // multiplies the energy cost of the stage
};

}  // namespace Orvo::UniversalOffers
