#pragma once

#include "liveops/offers/OfferSales.h"
#include "liveops/seasons/ASeasonModule.h"

namespace Orvo::Seasonality {

// Reduces the price of some offers for a part of the season.
class SaleTriggerSeasonModule : public TimedSeasonModule {
public:
    struct SaleRecord {
        static void Describe(Engine::TypeBuilder<SaleRecord>& type);
        Engine::Ref<UniversalOffers::ABaseOfferDefinitionProvider> OfferProvider;
        Engine::Ref<UniversalOffers::SaleTriggerDefinition> SaleTrigger;  // identifies one of the offer's sales
    };
    static void Describe(Engine::TypeBuilder<SaleTriggerSeasonModule>& type);

protected:
    void OnStateChanged(bool isActive) override;

private:
    std::vector<SaleRecord> _records;  // the sales that are active during the season
};

}  // namespace Orvo::Seasonality
