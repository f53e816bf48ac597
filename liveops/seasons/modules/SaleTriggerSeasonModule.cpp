#include "liveops/seasons/modules/SaleTriggerSeasonModule.h"

#include "engine/types/Type.h"

namespace Orvo::Seasonality {

void SaleTriggerSeasonModule::OnStateChanged(bool isActive) {
    for (const SaleRecord& record : _records) {
        if (record.OfferProvider && record.SaleTrigger) record.SaleTrigger->Set(*record.OfferProvider, *this, isActive);
    }
    TimedSeasonModule::OnStateChanged(isActive);
}

void SaleTriggerSeasonModule::SaleRecord::Describe(Engine::TypeBuilder<SaleRecord>& type) {
    type.Both<&SaleRecord::OfferProvider, &SaleRecord::SaleTrigger>();
}
void SaleTriggerSeasonModule::Describe(Engine::TypeBuilder<SaleTriggerSeasonModule>& type) {
    type.SaveName("SaleTriggerSeasonModule").Base<TimedSeasonModule>();
    type.Both<&SaleTriggerSeasonModule::_records>();
}

}  // namespace Orvo::Seasonality
