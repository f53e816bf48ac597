/*
 * Calculates prices that depend on a regenerating currency or on a stage's energy cost. Prices are
 * worked out when asked for, and Changed only tells the offer to ask again. Enable connects a
 * price to its source, the currency's pocket or the world, and Disable ends those subscriptions.
 */
#include "liveops/offers/ChangingPrices.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/meta/world/WorldManager.h"
#include "game/meta/world/WorldProgressSaveData.h"

namespace Orvo::UniversalOffers {

using Core::AGame;
using Entities::Level::GameplayGlobalData;
using Entities::WorldProgress::WorldManager;

Currencies::CurrencyPocket* RegenCurrencyPrice::Pocket() const { return Currencies::ICurrencyManager::PocketOf(_currency.Get()); }

// Returns the uses left and the maximum, both rounded down. For an amount of 5, a balance of 23
// and a maximum of 60, that is 4 and 12. A missing pocket or currency gives 0, not an unlimited
// price.
std::optional<std::pair<int, int>> RegenCurrencyPrice::Uses() const {
    Currencies::CurrencyPocket* pocket = Pocket();
    return std::pair(pocket ? pocket->Value() / _amount : 0, _currency ? _currency->RegenMax() / _amount : 0);
}

void RegenCurrencyPrice::Enable() {
    if (auto* pocket = Pocket()) _subscriptions.Listen(pocket->SignalOnCurrencyChange, {this, &RegenCurrencyPrice::OnCurrencyChanged});
}

void RegenCurrencyPrice::OnPeriodOver() {
    // The base values are reset first, so that the forced regeneration below works with them.
    if (_currency) _currency->ResetBaseValues();
    // The cast gives null for a missing pocket or one that doesn't regenerate, and then nothing is
    // granted.
    if (auto* pocket = dynamic_cast<Currencies::RegenCurrencyPocket*>(Pocket())) pocket->ForceRegenerate();
}

// The world may not be available yet, so the listener is added once its manager is.
void StageEnergyPrice::Enable() { _subscriptions.WhenService<WorldManager>({this, &StageEnergyPrice::OnWorld}); }

void StageEnergyPrice::OnWorld(WorldManager& world) {
    _subscriptions.Listen(world.CurrentStageChangedSignal, {this, &StageEnergyPrice::OnStageChanged});
    // Price() returns 0 while there is no world, so the offer must be told to ask again even
    // though no stage has changed.
    OnStageChanged();
}

Currencies::CurrencyAmount StageEnergyPrice::Price() const {
    auto* world = AGame::Service<WorldManager>();
    auto* settings = GameplayGlobalData::Instance();
    // Without the world or the settings the cost is unknown, and the price is 0 for the time
    // being.
    if (!world || !settings) return {_currency.Get(), 0};
    int stage = _stage == PricedStage::Current ? world->SaveData().CurrentStageIndex() : world->HighestStageIndexCompleted();
    // The stage index is raised to at least 0 in case it is negative. With a multiplier of 2 and a
    // stage cost of 5, the price is 10.
    return {_currency.Get(), static_cast<double>(_multiplier) * settings->StageEnergyCostConfig.GetEnergyCostForStage(std::max(stage, 0))};
}

void RegenCurrencyPrice::Describe(Engine::TypeBuilder<RegenCurrencyPrice>& type) {
    type.BothCapitalized<&RegenCurrencyPrice::_currency>().field.Needed("The price has no currency. Set one, such as data/currencies/energy.");
    // Uses() divides by this amount, so it must not be 0.
    type.Field<&RegenCurrencyPrice::_amount>().AtLeast(1);
    type.Saved("RegenPrice", &RegenCurrencyPrice::_amount);
}
void StageEnergyPrice::Describe(Engine::TypeBuilder<StageEnergyPrice>& type) {
    type.Field<&StageEnergyPrice::_currency>().Needed("The price has no currency. Set one, such as data/currencies/energy.");
    type.BothCapitalized<&StageEnergyPrice::_stage>();
    // A multiplier of 0 is allowed and makes this part of the price 0.
    type.BothCapitalized<&StageEnergyPrice::_multiplier>().AtLeast(0);
    type.Saved("EnergyCrc", &StageEnergyPrice::_currency);
}

}  // namespace Orvo::UniversalOffers
