#include "engine/types/Type.h"
#include "liveops/offers/PeriodicOfferSelector.h"

// Remote data use these classes for common variants of periodic offers. Designers' data define the same with the extraPrices of a variant.
namespace Orvo::UniversalOffers {

// Costs as much energy as the current stage, which replaces the currencies of its own price. Videos must still be watched.
class DynamicPeriodicOfferVariant : public PeriodicOfferVariant {
public:
    static void Describe(Engine::TypeBuilder<DynamicPeriodicOfferVariant>& type) {
        type.Base<PeriodicOfferVariant>();
        type.Saved("EnergyCrc", &DynamicPeriodicOfferVariant::_energy);
        type.AfterRead(&DynamicPeriodicOfferVariant::SetUpPrice);
    }

private:
    void SetUpPrice() {
        PricingData otherPrice = Pricing().IsEmpty() ? PricingData(std::vector<Currencies::CurrencyAmount>()) : Pricing().WithPrices({});
        if (_energy) SetPrice(std::move(otherPrice), std::make_shared<StageEnergyPrice>(_energy->Get()));
    }
    std::optional<Engine::Ref<Currencies::ABaseCurrencyDefinition>> _energy;  // contains null if the currency is unknown
};

// Costs an amount of a currency that regenerates, and optionally other currencies.
class RegenCurrencyPeriodicOfferVariant : public PeriodicOfferVariant {
public:
    static void Describe(Engine::TypeBuilder<RegenCurrencyPeriodicOfferVariant>& type) {
        type.Base<PeriodicOfferVariant>();
        type.Saved("Currency", &RegenCurrencyPeriodicOfferVariant::_currency);
        type.Saved("RegenPrice", &RegenCurrencyPeriodicOfferVariant::_amount).AtLeast(1);
        type.Saved("AdditionalCrcs", &RegenCurrencyPeriodicOfferVariant::_otherPrices);
        type.AfterRead(&RegenCurrencyPeriodicOfferVariant::SetUpPrice);
    }

private:
    void SetUpPrice() {
        if (_currency) SetPrice(PricingData(_otherPrices), std::make_shared<RegenCurrencyPrice>(_currency->Get(), _amount));
    }
    std::optional<Engine::Ref<Currencies::CurrencyDefinitionRegenInt>> _currency;  // contains null if the currency is unknown
    int _amount = 1;
    std::vector<Currencies::CurrencyAmount> _otherPrices;
};

}  // namespace Orvo::UniversalOffers
