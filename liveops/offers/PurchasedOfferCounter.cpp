/*
 * Keeps one entry for each offer ID in a saved list, made by the first Add for that ID. Reads of
 * an unknown ID give 0 or nullopt and add nothing. Changes go through Add and Reset, which mark
 * the variable dirty.
 */
#include "liveops/offers/PurchasedOfferCounter.h"

#include "engine/types/Type.h"

namespace Orvo::UniversalOffers {

using Saving::DirtyFlag;

// The pointer leads into the list, so an Add that grows the list can invalidate it.
PurchasedOfferCounter* PurchasedOfferCounterVariable::Find(std::string_view offerID) {
    auto& counters = GetValue()->List;
    auto found = std::ranges::find(counters, offerID, &PurchasedOfferCounter::OfferID);
    return found == counters.end() ? nullptr : &*found;
}

int PurchasedOfferCounterVariable::Count(std::string_view offerID) {
    PurchasedOfferCounter* counter = Find(offerID);
    return counter ? counter->PurchaseCount : 0;
}

void PurchasedOfferCounterVariable::Add(const std::string& offerID, int count, const DateTime& at) {
    PurchasedOfferCounter* counter = Find(offerID);
    if (!counter) counter = &GetValue()->List.emplace_back(PurchasedOfferCounter{.OfferID = offerID});
    // The count stops at zero: 1 with -3 added becomes 0.
    counter->PurchaseCount = std::max(counter->PurchaseCount + count, 0);
    // After purchases at 10:00 and 11:00, TimeBefore is 10:00, and a negative count puts it back.
    // Only one step is kept, so a second negative count leaves the time at 10:00.
    if (count > 0) counter->TimeBefore = std::exchange(counter->LastPurchaseTimeStamp, at);
    else counter->LastPurchaseTimeStamp = counter->TimeBefore;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void PurchasedOfferCounterVariable::Reset(std::string_view offerID) {
    PurchasedOfferCounter* counter = Find(offerID);
    if (!counter || counter->PurchaseCount == 0) return;
    counter->PurchaseCount = 0;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

std::optional<DateTime> PurchasedOfferCounterVariable::LastTime(std::string_view offerID) {
    PurchasedOfferCounter* counter = Find(offerID);
    return counter ? std::optional(counter->LastPurchaseTimeStamp.UTC()) : std::nullopt;
}

void OfferPurchaseResetVariable::RegisterOfferReset(const std::string& offerID, int purchaseCount) {
    // purchaseCount is a total, not a step. With 2 already forgotten and a total of 3, this adds
    // 1; a repeated call adds nothing.
    int forgotten = purchaseCount - Count(offerID);
    if (forgotten > 0) Add(offerID, forgotten);
}

void PurchasedOfferCounter::Describe(Engine::TypeBuilder<PurchasedOfferCounter>& type) {
    type.Saved("ID", &PurchasedOfferCounter::OfferID);
    type.Saved("Count", &PurchasedOfferCounter::PurchaseCount).AtLeast(0);
    type.Saved("ts", &PurchasedOfferCounter::LastPurchaseTimeStamp);
}
static const Engine::Described<PurchasedOfferCounterVariable, OfferPurchaseResetVariable> described;

}  // namespace Orvo::UniversalOffers
