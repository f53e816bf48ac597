#include "engine/types/Type.h"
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
    static void Describe(Engine::TypeBuilder<SaleTriggerSeasonModule>& type) {
        type.SaveName("SaleTriggerSeasonModule").Base<TimedSeasonModule>();
        type.Both<&SaleTriggerSeasonModule::_records>().field.Needed();
    }

protected:
    void OnStateChanged(bool isActive) override {
        for (const SaleRecord& record : _records) {
            if (record.OfferProvider && record.SaleTrigger) record.SaleTrigger->Set(*record.OfferProvider, *this, isActive);
        }
        TimedSeasonModule::OnStateChanged(isActive);
    }

private:
    std::vector<SaleRecord> _records;  // the sales that are active while the module is active
};

void SaleTriggerSeasonModule::SaleRecord::Describe(Engine::TypeBuilder<SaleRecord>& type) {
    type.Both<&SaleRecord::OfferProvider>().field.Needed();
    type.Both<&SaleRecord::SaleTrigger>().field.Needed();
}

}  // namespace Orvo::Seasonality
