#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "liveops/offers/OfferManager.h"

namespace Orvo::UniversalOffers {

using Core::AGame;

// True if the player has ever bought the offer at its usual price. A purchase in a sale only counts if the offer can be bought once.
class OfferPurchasedRequirement : public Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<OfferPurchasedRequirement>& type) {
        type.FormerName("IsOfferPurchasedCondition").Base<ABoolRequirement>();
        type.Both<&OfferPurchasedRequirement::_offer>();
    }
    void RegisterListeners() override {
        if (_offer) ListenTo(_offer->OnStateChangedSignal);
        WhenService<OfferManager>();
    }

protected:
    bool GetValue() const override {
        auto* offers = AGame::Service<OfferManager>();
        return offers && _offer && offers->IsOfferPurchased(_offer->UniqueID());
    }

private:
    Engine::Ref<ABaseOfferDefinitionProvider> _offer;  // the offer that must have been bought
};

}  // namespace Orvo::UniversalOffers
