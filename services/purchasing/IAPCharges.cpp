/*
 * Works out what remains of a price after store commission and tax, and converts prices to euros
 * or US dollars. These are separate calculations: the net price stays in its own currency, and a
 * conversion deducts nothing. Dollars are reached by way of euros, so they need two usable rates.
 */
#include "services/purchasing/IAPCharges.h"

#include "engine/Application.h"
#include "engine/types/Type.h"
#include "framework/core/platform/PlatformNames.h"

namespace Orvo::Purchasing {

// Applies the cuts one after the other instead of adding them: a price of 10 with a store cut of
// 30 and a tax of 20 gives 10 * 0.7 * 0.8 = 5.6. Any platform other than iOS uses _googlePlayCut,
// and a currency without an entry counts as untaxed.
double IAPChargesDefinition::GetPriceWithoutCharges(double price, const std::string& currencyIsoCode) const {
    auto shareAfterCut = [](float cut) { return 1 - cut / 100; };
    auto tax = _taxCuts.find(currencyIsoCode);
    bool isIos = Engine::Application::Platform == Utils::PlatformNames::Ios;
    return price * shareAfterCut(isIos ? _appStoreCut : _googlePlayCut) * shareAfterCut(tax == _taxCuts.end() ? 0 : tax->second);
}

std::optional<double> IAPPriceConversions::TryGetPriceInEUR(double price, const std::string& currencyIsoCode) const {
    auto rate = _conversionRates.find(currencyIsoCode);
    // Written as a negation so that NaN is rejected along with zero and negative rates.
    if (rate == _conversionRates.end() || !(rate->second > 0)) return std::nullopt;
    return rate->second * price;
}

std::optional<float> IAPPriceConversions::EurToUsdRate() const {
    auto dollar = _conversionRates.find("USD");
    if (dollar == _conversionRates.end() || !(dollar->second > 0)) return std::nullopt;
    // The table holds euros per dollar, so the reciprocal is needed: 0.8 gives 1.25.
    return 1 / dollar->second;
}

std::optional<double> IAPPriceConversions::TryGetPriceInUSD(double price, const std::string& currencyIsoCode) const {
    std::optional<double> euros = TryGetPriceInEUR(price, currencyIsoCode);
    std::optional<float> rate = EurToUsdRate();
    if (!euros || !rate) return std::nullopt;
    return *euros * *rate;
}

void IAPChargesDefinition::Describe(Engine::TypeBuilder<IAPChargesDefinition>& type) {
    type.Field<&IAPChargesDefinition::_googlePlayCut>().Between(0, 100);
    type.Field<&IAPChargesDefinition::_appStoreCut>().Between(0, 100);
    type.Field<&IAPChargesDefinition::_taxCuts>().Between(0, 100);
}

void IAPPriceConversions::Describe(Engine::TypeBuilder<IAPPriceConversions>& type) { type.Field<&IAPPriceConversions::_conversionRates>(); }

}  // namespace Orvo::Purchasing
