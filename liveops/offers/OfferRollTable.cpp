/*
 * Picks one offer at random from records that the templates in the header have already filtered,
 * and describes how the table and its records are loaded.
 */
#include "liveops/offers/OfferRollTable.h"

#include "engine/types/Type.h"
#include "framework/core/random/WeightedRandomBag.h"

namespace Orvo::UniversalOffers {

ABaseOfferDefinitionProvider* OfferRollTableDefinition::Draw(const std::vector<const Record*>& records) {
    // With frequencies 3 and 1, the first offer is drawn in about three of four calls.
    Utils::WeightedRandomBag<const Record*> bag(records, [](const Record* record) { return record->Frequency; });
    if (records.empty()) return nullptr;
    const Record* drawn = bag.GetRandom();
    return drawn ? drawn->Offer.Get() : records.front()->Offer.Get();  // if all frequencies are 0, uses the first offer
}

void OfferRollTableDefinition::Record::Describe(Engine::TypeBuilder<Record>& type) {
    type.BothCapitalized<&Record::Offer>().field.Needed();
    // Zero is allowed and keeps an offer in the list without a chance of its own while another
    // candidate has a higher frequency.
    type.Field<&Record::Frequency>().AtLeast(0);
    type.Saved("Freq", &Record::Frequency);
}
void OfferRollTableDefinition::Describe(Engine::TypeBuilder<OfferRollTableDefinition>& type) {
    type.Base<SavedDefinition>();
    type.BothCapitalized<&OfferRollTableDefinition::_records>();
}
static const Engine::Described<OfferRollTableDefinitionsTranslator> rollTables;

}  // namespace Orvo::UniversalOffers
