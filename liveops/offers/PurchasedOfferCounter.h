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
    DataStructures::UDateTime TimeBefore;             // comes back when that purchase fails
};

// Counts something by the IDs of offers, and when that was last. Each change is saved at the end of the frame.
class PurchasedOfferCounterVariable : public Saving::TellsWhenReplaced<Saving::APersistentListVariable<PurchasedOfferCounter>> {
public:
    int Count(std::string_view offerID);
    void Add(const std::string& offerID, int by);
    void Reset(std::string_view offerID);
    // None when that was never counted.
    std::optional<DateTime> LastTime(std::string_view offerID);

private:
    PurchasedOfferCounter* Find(std::string_view offerID);
};

// How many purchases of an offer no longer count, so that what is sold once can be sold once more. It isn't told by the clock, which
// players turn.
class OfferPurchaseResetVariable : public PurchasedOfferCounterVariable {
public:
    void RegisterOfferReset(const std::string& offerID, int purchaseCount);
};

}  // namespace Orvo::UniversalOffers
