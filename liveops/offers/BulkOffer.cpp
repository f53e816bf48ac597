/*
 * Sells a bundle whose size follows what the player can pay. AffordableUnits works out the size,
 * and SetUnits stores it together with the matching total price. This happens on initialization,
 * when the frontier moves, and when the variable or currency used for payment changes. Until the
 * first SetUnits, the offer behaves like a single unit. Calculations start from the base class's
 * pricing, because this class's own Pricing() returns the total.
 */
#include "engine/types/Type.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/rewards/Chests.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "liveops/offers/OfferDefinitionProvider.h"
#include "liveops/offers/PricingData.h"

namespace Orvo::UniversalOffers {

// Sells several units at once: as many as the player can pay, but at least _minCount and at most _maxCount. Designers set the price of one unit. A
// sale of this offer sells single units.
class BulkOfferDefinitionProvider : public OfferDefinitionProvider {
public:
    static void Describe(Engine::TypeBuilder<BulkOfferDefinitionProvider>& type);
    void Initialize() override;
    void OnFrontierMoved() override;

    // The total is empty until SetUnits has run, so the price of one unit stands in until then.
    const PricingData& Pricing() const override { return _units > 0 ? _pricingOfAll : OfferDefinitionProvider::Pricing(); }
    int Units() const override { return std::max(_units, 1); }
    Rewards::Reward GenerateReward() const override;

protected:
    void OnVariableChanged(DataStructures::AVariable<int>& variable) override;

private:
    const Currencies::CurrencyAmount* UnitPrice() const;
    Currencies::CurrencyPocket* PricePocket() const;
    int AffordableUnits() const;
    void SetUnits(int units);
    void OnCurrencyChanged(Currencies::CurrencyPocket&, const Currencies::CurrencyChange&);

    int _minCount = 2;    // the minimum number of units per purchase
    int _maxCount = 100;  // the maximum number of units per purchase
    int _units = 0;       // the number of units that the next purchase sells; 0 before the game has loaded
    // The unit price times _units. Only SetUnits writes the two, so they stay in step.
    PricingData _pricingOfAll;
};

using Rewards::Reward;

// Returns the first price, or null if there is none or it is below 1. AffordableUnits divides by
// it, so zero must not get through.
const Currencies::CurrencyAmount* BulkOfferDefinitionProvider::UnitPrice() const {
    const auto& prices = OfferDefinitionProvider::Pricing().Prices();
    return prices.empty() || prices.front().Value() < 1 ? nullptr : &prices.front();
}

Currencies::CurrencyPocket* BulkOfferDefinitionProvider::PricePocket() const {
    return UnitPrice() ? Currencies::ICurrencyManager::PocketOf(UnitPrice()->Definition()) : nullptr;
}

int BulkOfferDefinitionProvider::AffordableUnits() const {
    const PricingData& pricing = OfferDefinitionProvider::Pricing();
    int affordable = 0;
    // A price in a variable takes precedence over one in a currency. The divisor is at least 1, so
    // a variable price of 0 can't cause a division by zero.
    if (auto* variable = pricing.Variable()) affordable = variable->GetValue() / std::max(1, pricing.VariablePrice());
    else if (Currencies::CurrencyPocket* pocket = PricePocket()) affordable = pocket->Value() / UnitPrice()->Value();
    // With limits of 2 and 100 and a unit price of 50, a balance of 730 gives 14 units and 9000
    // gives 100. A balance of 60 pays for one unit but still gives 2, so the result can be more
    // than the player can afford.
    return std::max(_minCount, std::min(affordable, _maxCount));
}

void BulkOfferDefinitionProvider::SetUnits(int units) {
    _units = units;
    // Multiplies the base pricing, not Pricing(), which would already include the previous count.
    // For 3 units at 50 the total is 150, and a change to 4 must give 200, not 600.
    _pricingOfAll = OfferDefinitionProvider::Pricing().Times(units);
}

void BulkOfferDefinitionProvider::OnVariableChanged(DataStructures::AVariable<int>& variable) {
    // Updated first, so the base class handles the change with the new count and total.
    SetUnits(AffordableUnits());
    OfferDefinitionProvider::OnVariableChanged(variable);
}

void BulkOfferDefinitionProvider::OnCurrencyChanged(Currencies::CurrencyPocket&, const Currencies::CurrencyChange&) {
    // Many changes leave the count alone: at 50 per unit, going from 730 to 745 still gives 14
    // units, so no state change is sent.
    if (int units = AffordableUnits(); units != _units) {
        SetUnits(units);
        DispatchStateChanged();
    }
}

void BulkOfferDefinitionProvider::Initialize() {
    // The count and total must be set before the base class initializes the offer.
    SetUnits(AffordableUnits());
    OfferDefinitionProvider::Initialize();
    // Without a valid currency price there is no pocket to listen to.
    if (auto* pocket = PricePocket()) _subscriptions.Listen(pocket->SignalOnCurrencyChange, {this, &BulkOfferDefinitionProvider::OnCurrencyChanged});
}

void BulkOfferDefinitionProvider::OnFrontierMoved() {
    SetUnits(AffordableUnits());
    OfferDefinitionProvider::OnFrontierMoved();
}

Reward BulkOfferDefinitionProvider::GenerateReward() const {
    Reward first = GenerateSingleReward();
    if (auto* chests = Engine::As<Rewards::ChestRewardInstance>(first.get())) {
        // Chests need only one reward object with a larger amount: 3 chests per unit and 5 units
        // give 15.
        chests->SetAmount(chests->Amount() * Units());
        return first;
    }
    Rewards::MultiRewardInstance bundle(Rewards::RewardList{first});
    // Starts at 1 because the first unit's reward is already in the bundle. Each further unit gets
    // its own generated reward, and the currencies are merged at the end.
    for (int i = 1; i < Units(); ++i) bundle.AddReward(GenerateSingleReward());
    return Rewards::CurrencyRewardsExtensionMethods::FlattenAndSimplifyCurrencies(std::make_shared<Rewards::MultiRewardInstance>(std::move(bundle)));
}

void BulkOfferDefinitionProvider::Describe(Engine::TypeBuilder<BulkOfferDefinitionProvider>& type) {
    type.Base<OfferDefinitionProvider>();
    // With a minimum of at least 1, AffordableUnits can't return 0, so Pricing() gives the total
    // after the first SetUnits.
    type.Field<&BulkOfferDefinitionProvider::_minCount>().FormerName("minOpenCount").AtLeast(1);
    type.Field<&BulkOfferDefinitionProvider::_maxCount>().FormerName("maxOpenCount").AtLeast(1);
}

}  // namespace Orvo::UniversalOffers
