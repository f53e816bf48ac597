/*
 * Counts purchases in a variable, one stamp at a time. OnCreate subscribes to three sources:
 * purchases of offers, claims of store products, and consumed offers of the event aggregator. The
 * first two pass a filter before they reach Add, while the third adds its stamp directly.
 */
#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/saving/variables/AVariable.h"
#include "liveops/offers/OfferManager.h"
#include "services/purchasing/IPurchasingManager.h"
#include "services/purchasing/offers/OfferButtons.h"

namespace Entities::Shop {

using Orvo::Core::AGame;
using Orvo::Purchasing::IPurchasingManager;
using Orvo::Purchasing::StoreProduct;
using Orvo::UniversalOffers::OfferDefinitionsTranslator;
using Orvo::UniversalOffers::OfferManager;
using Orvo::UniversalOffers::PricingType;

// Gives a stamp for each purchase, also for free offers. Purchases that are paid with stamps give none.
class PurchaseStamps : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PurchaseStamps>& type) { type.Field<&PurchaseStamps::_stamps>(); }

protected:
    void OnCreate() override {
        // The manager's signal is subscribed to in OnOffers, once WhenService hands over the
        // manager. The store works the same way.
        AGame::WhenService<OfferManager>().Then({this, &PurchaseStamps::OnOffers});
        AGame::WhenService<IPurchasingManager>().Then({this, &PurchaseStamps::OnStore});
        AGame::GlobalEventAggregator().Register<Orvo::Offers::OfferConsumedEvent>({this, &PurchaseStamps::OnExchanged});
    }

private:
    void Add() {
        // Without a variable, purchases go uncounted.
        if (_stamps) _stamps->SetValue(_stamps->GetValue() + 1);
    }
    void OnOffers(OfferManager& offers) { offers.OfferPurchased.AddListener({this, &PurchaseStamps::OnPurchased}); }
    void OnPurchased(const Orvo::UniversalOffers::PurchaseContext& purchase) {
        // Decides by the pricing type alone and doesn't compare the variable that pays with
        // _stamps.
        if (purchase.Pricing.Type() != PricingType::Variable) Add();
    }
    void OnExchanged(const Orvo::Offers::OfferConsumedEvent&) { Add(); }
    void OnStore(IPurchasingManager& store) { store.OnPurchaseClaimedEvent().AddListener({this, &PurchaseStamps::OnClaimed}); }
    // Ignores products that an offer sells, because OnPurchased adds their stamps.
    void OnClaimed(const StoreProduct& product, const Orvo::Purchasing::StoreOrder&) {
        // A product that an offer sells can reach both handlers. OnPurchased adds 1 and this adds
        // 0, so the purchase gives one stamp instead of two.
        if (!OfferDefinitionsTranslator::TryGetOfferByProductID(product.Definition.Id)) Add();
    }

    Engine::Ref<Orvo::DataStructures::AVariable<int>> _stamps;
};

}  // namespace Entities::Shop
