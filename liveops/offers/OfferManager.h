#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/offers/PurchasedOfferCounter.h"

namespace Entities::WorldProgress {
class WorldManager;
}

namespace Orvo::UniversalOffers {

class BegunPurchasesVariable;

// Has all offers follow what they depend on, and remembers what was bought. PurchaseOffer sells them.
class OfferManager : public Loader::ALoadableServiceManager<OfferManager> {
public:
    static void Describe(Engine::TypeBuilder<OfferManager>& type);

    // After each purchase that has succeeded. It is counted already.
    Utils::SafeSignal<const PurchaseContext&> OfferPurchased;
    // After each that has not, and says why. The player has paid nothing, and keeps the videos that he has watched.
    Utils::SafeSignal<const PurchaseContext&> OfferFailed;

    // By the IDs of offers; a sale has one of its own.
    PurchasedOfferCounterVariable& PurchasedOffers() const { return *_purchasedOffers; }
    // Ever, or since it was last reset.
    bool IsOfferPurchased(std::string_view offerID, bool includePurchaseReset = false) const;
    // What is sold once can be sold once more, at any of its prices.
    void ResetOfferPurchased(std::string_view offerID);
    // Those of the current period, for offers that come again.
    PurchasedOfferCounterVariable& PeriodicOffers() const { return *_periodicOffers; }

    int WatchedVideos(std::string_view offerID) const { return _watchedVideos->Count(offerID); }

    // These are the purchases'.
    void CountVideos(const std::string& offerID, int by);
    BegunPurchasesVariable* BegunPurchases() const { return _begunPurchases.Get(); }
    void OnPurchaseEnded(const PurchaseContext& purchase);

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback) override;
    bool OnLoadedCalledManually() const override { return true; }
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;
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
    Engine::Ref<BegunPurchasesVariable> _begunPurchases;
};

}  // namespace Orvo::UniversalOffers
