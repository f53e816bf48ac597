#pragma once

#include "liveops/offers/IBaseOffer.h"

namespace Orvo::UniversalOffers {

// A list from which one offer is drawn. A higher frequency means a higher chance.
class OfferRollTableDefinition : public Saving::SavedDefinition {
public:
    struct Record {
        static void Describe(Engine::TypeBuilder<Record>& type);
        Engine::Ref<ABaseOfferDefinitionProvider> Offer;
        float Frequency = 1;
    };
    static void Describe(Engine::TypeBuilder<OfferRollTableDefinition>& type);

    // Draws one of the offers that pass the filter. Returns null if none passes.
    template <std::predicate<ABaseOfferDefinitionProvider&> Filter>
    ABaseOfferDefinitionProvider* TryGenerateOffer(Filter&& filter) const {
        std::vector<const Record*> candidates;
        for (const Record& record : _records) {
            if (record.Offer && filter(*record.Offer)) candidates.push_back(&record);
        }
        return Draw(candidates);
    }

    template <std::predicate<ABaseOfferDefinitionProvider&> Filter>
    bool ContainsAny(Filter&& filter) const {  // returns true if at least one offer passes the filter
        return std::ranges::any_of(_records, [&](const Record& record) { return record.Offer && filter(*record.Offer); });
    }

private:
    static ABaseOfferDefinitionProvider* Draw(const std::vector<const Record*>& records);

    std::vector<Record> _records;  // the offers, with their probabilities
};

class OfferRollTableDefinitionsTranslator : public Saving::DefinitionsTranslator<OfferRollTableDefinition, OfferRollTableDefinitionsTranslator> {};

}  // namespace Orvo::UniversalOffers
