#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "game/meta/Fwd.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/offers/PurchasedOfferCounter.h"
#include "services/remotedata/RemoteDataManager.h"

namespace Orvo::UniversalOffers {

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
    // With includePurchaseReset, ignores purchases before the last reset.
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
