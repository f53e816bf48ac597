#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"

namespace Orvo::Purchasing {

// The share of the price that stores and taxes take, in percent.
class IAPChargesDefinition : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<IAPChargesDefinition>& type);
    double GetPriceWithoutCharges(double price, const std::string& currencyIsoCode) const;

private:
    float _googlePlayCut = 30;
    float _appStoreCut = 30;                // replaces _googlePlayCut on iOS
    std::map<std::string, float> _taxCuts;  // taxes in percent, by the currency of the price, such as "EUR"
};

// The value of one unit of each currency in euros, used to add up prices. Must include the US dollar.
class IAPPriceConversions : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<IAPPriceConversions>& type);

    std::optional<double> TryGetPriceInEUR(double price, const std::string& currencyIsoCode) const;
    std::optional<double> TryGetPriceInUSD(double price, const std::string& currencyIsoCode) const;
    std::optional<float> EurToUsdRate() const;

private:
    std::map<std::string, float> _conversionRates;
};

}  // namespace Orvo::Purchasing
