#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/saving/containers/ReplaceableVariable.h"

namespace Orvo::UniversalOffers {

struct PurchasedOfferCounter {
    static void Describe(Engine::TypeBuilder<PurchasedOfferCounter>& type);
    std::string OfferID;
    int PurchaseCount = 0;
    DataStructures::UDateTime LastPurchaseTimeStamp;  // UTC
    DataStructures::UDateTime TimeBefore;             // the previous LastPurchaseTimeStamp, restored if the purchase fails
};

// Counts events, such as purchases, for each offer ID, and stores the time of the last event. Each change is saved at the end of the frame.
class PurchasedOfferCounterVariable : public Saving::NotifiesWhenReplaced<Saving::APersistentListVariable<PurchasedOfferCounter>> {
public:
    int Count(std::string_view offerID);
    // `at` is the time to store, in UTC.
    void Add(const std::string& offerID, int count, const DateTime& at = DateTime::UtcNow());
    void Reset(std::string_view offerID);
    // Returns the time of the offer's last event, or nullopt if there was none. A reset of the count keeps the time.
    std::optional<DateTime> LastTime(std::string_view offerID);

private:
    PurchasedOfferCounter* Find(std::string_view offerID);
};

// Stores how many purchases of an offer no longer count, so that an offer that can be bought once can be bought again. Uses counts instead of times,
// because players may change the clock.
class OfferPurchaseResetVariable : public PurchasedOfferCounterVariable {
public:
    void RegisterOfferReset(const std::string& offerID, int purchaseCount);
};

}  // namespace Orvo::UniversalOffers
