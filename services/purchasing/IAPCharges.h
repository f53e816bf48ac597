#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"

namespace Orvo::Purchasing {

// What the stores and the states keep of a price, in percent.
class IAPChargesDefinition : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<IAPChargesDefinition>& type);
    double GetPriceWithoutCharges(double price, const std::string& currencyIsoCode) const;

private:
    float _googlePlayCut = 30;
    std::map<std::string, float> _taxCuts;  // by currency: "EUR"
};

// What one unit of each currency is worth in euros, so that prices can be summed up. The rate of the dollar is among them.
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
