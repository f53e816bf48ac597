#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "game/meta/Fwd.h"
#include "liveops/offers/OfferPurchase.h"
#include "services/remotedata/RemoteDataManager.h"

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

// Initializes all offers, which remote data can change, and stores what the player has bought. PurchaseOffer sells offers.
class OfferManager : public Loader::ALoadableServiceManager<OfferManager, Timer::ITimerManager, RemoteData::RemoteDataManager> {
public:
    static void Describe(Engine::TypeBuilder<OfferManager>& type);

    // Sent after each successful purchase. The purchase is already counted.
    Utils::SafeSignal<const PurchaseContext&> OfferPurchased;
    // Sent after each failed purchase, with the reason. The player has paid nothing, and watched ads still count.
    Utils::SafeSignal<const PurchaseContext&> OfferFailed;

    // The number of purchases of each offer, by offer ID. A sale has its own ID.
    PurchasedOfferCounterVariable& PurchasedOffers() const { return *_purchasedOffers; }
    // Returns true if the player has bought the offer. If includePurchaseReset is true, ignores purchases before the last reset.
    bool IsOfferPurchased(std::string_view offerID, bool includePurchaseReset = false) const;
    // Allows an offer that can be bought once to be bought again, at any of its prices.
    void ResetOfferPurchased(std::string_view offerID);
    // Purchases of the current period, for periodic offers.
    PurchasedOfferCounterVariable& PeriodicOffers() const { return *_periodicOffers; }

    int WatchedVideos(std::string_view offerID) const { return _watchedVideos->Count(offerID); }

    // Only the code that carries out purchases calls the following functions.
    void CountVideos(const std::string& offerID, int count);
    void OnPurchaseEnded(const PurchaseContext& purchase);

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback) override;
    bool OnLoadedCalledManually() const override { return true; }
    void OnDestroy() override;

private:
    void OnSaveReplaced();
    void OnWorld(Entities::WorldProgress::WorldManager& world);
    void OnFrontierMoved();
    std::vector<Engine::Ref<PurchasedOfferCounterVariable>> Counters() const;

    Engine::Ref<PurchasedOfferCounterVariable> _purchasedOffers;
    Engine::Ref<OfferPurchaseResetVariable> _purchaseResets;
    Engine::Ref<PurchasedOfferCounterVariable> _periodicOffers;
    Engine::Ref<PurchasedOfferCounterVariable> _watchedVideos;
};

}  // namespace Orvo::UniversalOffers
