#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/saving/variables/AVariable.h"
#include "liveops/offers/OfferManager.h"

namespace Entities::Shop {

using Orvo::UniversalOffers::OfferManager;
using Orvo::UniversalOffers::PricingType;

// A stamp for each purchase, gifts included, but for those that are paid with stamps.
class PurchaseStamps : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PurchaseStamps>& type) { type.Field<&PurchaseStamps::_stamps>(); }

protected:
    void OnCreate() override { Orvo::Core::AGame::WhenService<OfferManager>().Then({this, &PurchaseStamps::OnOffers}); }

private:
    void OnOffers(OfferManager& offers) { offers.OfferPurchased.AddListener({this, &PurchaseStamps::OnPurchased}); }
    void OnPurchased(const Orvo::UniversalOffers::PurchaseContext& purchase) {
        if (_stamps && purchase.Pricing.Type() != PricingType::Variable) _stamps->SetValue(_stamps->GetValue() + 1);
    }

    Engine::Ref<Orvo::DataStructures::AVariable<int>> _stamps;
};
static const Engine::Described<PurchaseStamps> described;

}  // namespace Entities::Shop
