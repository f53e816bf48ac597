#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/economy/currencies/CurrencyPocket.h"

namespace Entities::WorldProgress {
class WorldManager;
}

// Parts of a price that aren't the same each day. They come on top of what the offer's pricing says.
namespace Orvo::UniversalOffers {

class AChangingPrice : public Engine::Tracked {
public:
    virtual ~AChangingPrice() = default;
    virtual Currencies::CurrencyAmount Price() const = 0;
    // How often it can still be paid, of how often at most; empty where it doesn't say.
    virtual std::optional<std::pair<int, int>> Uses() const { return std::nullopt; }
    Engine::Signal<> Changed;

    // These are the offer's.
    virtual void Enable() = 0;
    virtual void Disable() = 0;
    virtual void OnPeriodOver() {}
};

// Some of a currency that grows by itself. What there is of it is how often the offer can be bought.
class RegenCurrencyPrice : public AChangingPrice {
public:
    static void Describe(Engine::TypeBuilder<RegenCurrencyPrice>& type);
    Currencies::CurrencyAmount Price() const override { return {_currency.Get(), static_cast<double>(_amount)}; }
    std::optional<std::pair<int, int>> Uses() const override;
    void Enable() override;
    void Disable() override;
    // The running increment comes at once, and bonuses for its growth end.
    void OnPeriodOver() override;

private:
    Currencies::CurrencyPocket* Pocket() const;
    void OnCurrencyChanged(Currencies::CurrencyPocket&, const Currencies::CurrencyChange&) { Changed.Dispatch(); }

    Engine::Ref<Currencies::CurrencyDefinitionRegenInt> _currency;
    int _amount = 1;
};

enum class PricedStage { Current, HighestCompleted };

// The energy that a stage costs, so that the offer keeps its worth while the player gets further.
class StageEnergyPrice : public AChangingPrice {
public:
    static void Describe(Engine::TypeBuilder<StageEnergyPrice>& type);
    Currencies::CurrencyAmount Price() const override;
    void Enable() override;
    void Disable() override;

private:
    void OnWorld(Entities::WorldProgress::WorldManager& world);
    void OnStageChanged() { Changed.Dispatch(); }

    Engine::Ref<Currencies::ABaseCurrencyDefinition> _currency;
    PricedStage _stage = PricedStage::Current;
    int _multiplier = 1;
};

}  // namespace Orvo::UniversalOffers
