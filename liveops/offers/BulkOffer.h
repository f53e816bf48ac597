#pragma once

#include "framework/economy/currencies/CurrencyPocket.h"
#include "liveops/offers/OfferDefinitionProvider.h"

namespace Orvo::UniversalOffers {

// Sells several units at once: as many as the player can pay, within limits. Its pricing is that of one unit. A sale of this offer sells single
// units.
class BulkOfferDefinitionProvider : public OfferDefinitionProvider {
public:
    static void Describe(Engine::TypeBuilder<BulkOfferDefinitionProvider>& type);
    void Initialize() override;
    void Disable() override;
    void OnFrontierMoved() override;

    const PricingData& Pricing() const override { return _units > 0 ? _pricingOfAll : OfferDefinitionProvider::Pricing(); }
    int Units() const override { return std::max(_units, 1); }
    Rewards::Reward GenerateReward() const override;

private:
    const Currencies::CurrencyAmount* UnitPrice() const;
    Currencies::CurrencyPocket* PricePocket() const;
    int AffordableUnits() const;
    void SetUnits(int units);
    void OnCurrencyChanged(Currencies::CurrencyPocket&, const Currencies::CurrencyChange&);

    int _minCount = 2;    // the minimum number of units per purchase
    int _maxCount = 100;  // the maximum number of units per purchase
    int _units = 0;  // 0 before the game has loaded
    PricingData _pricingOfAll;
};

}  // namespace Orvo::UniversalOffers
